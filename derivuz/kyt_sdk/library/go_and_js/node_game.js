// node node_game.js ADD_ON init|initAsia [FILE]: prints the results of an unload, two wrong starts,
// a right one and another unload. Before that unload it waits for FILE and prints its content, too.
'use strict';
const fs = require('fs');
const [addOn, startName, file] = process.argv.slice(2);
const sdk = require(addOn);
const start = sdk[startName];

async function contentOnceThere() {
  for (const end = Date.now() + 30000; !fs.existsSync(file) && Date.now() < end;)
    await new Promise((goOn) => setTimeout(goOn, 5));
  return fs.readFileSync(file);
}

async function main() {
  const answers = [sdk.unload(), start(), start(1234, null), start(1234, '.')];
  if (file) answers.push(await contentOnceThere());
  console.log([...answers, sdk.unload()].join(' '));
}

main();
