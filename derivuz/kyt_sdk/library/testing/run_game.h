// Runs a program that plays a game server, so that each has a process, and a library, of its own.
//
//   GameRun run = run_game({GAME, "127.0.0.5", "release"});
//   EXPECT_EQ(run.exit_code, 0);
#pragma once

#include <stdio.h>
#include <sys/wait.h>

#include <initializer_list>
#include <string>

struct GameRun {
  int exit_code;  // or the signal that ended it, below 0
  std::string output;
};

// The words must need no quotes.
inline GameRun run_game(std::initializer_list<std::string> words) {
  std::string command = "exec";
  for (const std::string& word : words) command += " " + word;
  FILE* const game = popen(command.c_str(), "r");
  GameRun run;
  char bytes[4096];
  while (const size_t length = fread(bytes, 1, sizeof(bytes), game))
    run.output.append(bytes, length);
  const int status = pclose(game);
  run.exit_code = WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
  return run;
}
