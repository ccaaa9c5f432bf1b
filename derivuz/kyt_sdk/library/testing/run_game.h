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

// Every function of the library works on 64 KiB, as a game shows that is run behind this. The
// sanitisers need more.
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
inline constexpr char kSmallStack[] = "";
#else
inline constexpr char kSmallStack[] = "ulimit -s 64; ";
#endif

// The words must need no quotes. `before` is for the shell.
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
