// Runs a program that plays a game server, in a process of its own with a library of its own.
//
//   GameRun run = run_game({GAME, "127.0.0.5", "release"});
//   EXPECT_EQ(run.exit_code, 0);
#pragma once

#include <stdio.h>
#include <sys/wait.h>

#include <initializer_list>
#include <string>

struct GameRun {
  int exit_code;  // or minus the number of the signal that ended the game
  std::string output;
};

// The library promises that each of its functions works on a stack of 64 KiB. This shell command,
// as `before`, gives a game stacks of that size. With the sanitisers, functions need more.
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
inline constexpr char kSmallStack[] = "";
#else
inline constexpr char kSmallStack[] = "ulimit -s 64; ";
#endif

// Runs these words as one shell command, so the shell splits a word that has a blank. `before` is a
// shell command that runs first.
inline GameRun run_game(std::initializer_list<std::string> words, const std::string& before = "") {
  std::string command = before + "exec";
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
