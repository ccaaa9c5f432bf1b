// node node_game.js ADD_ON init|initAsia: prints what wrong starts, a start and unloads answer.
'use strict';
const sdk = require(process.argv[2]);
const start = sdk[process.argv[3]];
console.log([sdk.unload(), start(), start(1234, null), start(1234, '.'), sdk.unload()].join(' '));
