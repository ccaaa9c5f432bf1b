// A small game server in JavaScript, to be copied. kyt_sdk/host_languages.h is the manual, and
// add_on.c says how kyt_sdk.node is built.
//
//   node node_server.js
//
// It finds its token and its backend in the file kyt_sdk_local_conf.xml of its working folder
// (kyt_sdk/start_by_file.h). All that JavaScript can do with the library is to start and stop it.
'use strict';
const sdk = require('./kyt_sdk.node');

const GAME_ID = 1234;
const BACKEND_UNREACHABLE = 5043001;  // the library runs, and goes on looking

// This may take some seconds, in which no event is handled: do it before players come.
const started = sdk.init(GAME_ID, __dirname);
if (started !== 0 && started !== BACKEND_UNREACHABLE) {
  console.error(`The start answered ${started}: the library's log says why`);
  process.exit(1);
}
console.log('The library runs');

process.on('exit', () => {
  if (sdk.unload() === 0) console.log('The library has stopped');
});

// A real game listens for its players here.
setTimeout(() => console.log('The game is over'), 100);
