// A small game server in JavaScript, to be copied. kyt_sdk/host_languages.h is the manual.
//
//   cc -shared -fPIC add_on.c -o kyt_sdk.node $(pkg-config --cflags --libs kyt_sdk)
//   node node_server.js
//
// If the library is installed in a prefix of your own, set PKG_CONFIG_PATH and LD_LIBRARY_PATH.
//
// Game id, token and backend come from kyt_sdk_local_conf.xml in the working folder:
// kyt_sdk/start_by_file.h shows one. JavaScript can only start and stop the library.
'use strict';
const sdk = require('./kyt_sdk.node');

const GAME_ID = 1234;
const BACKEND_UNREACHABLE = 5043001;
const INVALID_ARGUMENT = 50431201;

// This may take some seconds, and Node.js handles no event meanwhile: do it before players come.
const started = sdk.init(GAME_ID, __dirname);
if (started === BACKEND_UNREACHABLE) {
  console.log('No backend answers. The library keeps trying');
} else if (started !== 0) {
  console.error(
      started === INVALID_ARGUMENT ?
          'No kyt_sdk_local_conf.xml in this folder names game, token and backend' :
          `The start answered ${started}: see ~/.kyt_sdk/TEMP/kyt_sdk.log`);
  process.exit(1);
}
console.log('The library runs');

process.on('exit', () => {
  if (sdk.unload() === 0) console.log('The library has stopped');
});

// A real game listens for its players here.
setTimeout(() => console.log('The game is over'), 100);
