// Game servers at work, beside a backend that this program plays.
//
//   ./run demo                       four of those in the folders beside this file
//   ./run demo COMMAND...            yours, which gets the backend's address as its last word
//   ./run demo --by-file COMMAND...  one that finds it in kyt_sdk_local_conf.xml: it runs in a
//                                    folder that has such a file
//
// The library's files of your game stay in build/demo/game_root/: its log is there, and settings
// and words that you put there count. Ctrl-C ends the game, and the demo still tells how it went.
#include <spawn.h>
#include <string.h>
#include <sys/wait.h>

#include <csignal>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <optional>
#include <sstream>
#include <string>
#include <vector>

#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/os/file/file.h"
#include "derivuz/kyt_sdk/protocol/dp/client_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/punishment.ksb.h"
#include "examples/chat_backend.h"
#include "examples/messages.h"
#include "testing/backend/file_announcer.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/files/folder_files.h"
#include "testing/files/operators_file.h"
#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"

namespace {

constexpr char kLog[] = "C:\\TEMP\\kyt_sdk.log";
constexpr char kVocabulary[] = "C:\\TEMP\\kytsdk_cfg\\vocabulary.txt";

void say(const std::string& text) {
  printf("backend  %s\n", text.c_str());
  fflush(stdout);
}

template <size_t kSize>
uint16_t fill(uint8_t (&bytes)[kSize], const std::string& text) {
  return static_cast<uint16_t>(text.copy(reinterpret_cast<char*>(bytes), kSize));
}

std::string tell_phone(const WireMessage& heard, const std::string& text) {
  SendToSdk data;
  data.construct();
  data.to_busi_id_ = 1;  // a player's client
  data.data_len_ = fill(data.data_, text);
  return reply(heard, commands::kDataForClient, data);
}

// The text follows the last zero of the packet's head.
std::string phone_says(const WireMessage& packet) {
  const std::string text = packet.body.substr(packet.body.rfind('\0') + 1);
  return text.empty() ? "The phone has sent a packet" : "The phone says \"" + text + "\"";
}

std::string on_login(const WireMessage& login) {
  say("I hear that " + login.player->account + " is online, and ask her phone how she plays");
  return tell_phone(login, "How do you play?");
}

std::string on_client_packet(const WireMessage& packet) {
  say(phone_says(packet) + ". I have her punished");
  PunishClientReq order;
  order.construct();
  order.punish_type_ = 1;  // the demo's games do the same for every mode
  order.punish_reason_len_ = fill(order.punish_reason_, "too fast");
  return reply(packet, commands::kPunishClient, order);
}

std::string on_punished(const WireMessage&) {
  say("I hear that it was done");
  return {};
}

std::string on_logout(const WireMessage& logout) {
  say("I hear that " + logout.player->account + " is offline");
  return {};
}

// Makes the backend answer a game whose player does no wrong.
void trust_players(StandInBackend& backend) {
  backend.answer(commands::kAddUser, [](const WireMessage& login) {
    say("I hear that " + login.player->account + " is online");
    return std::string();
  });
  backend.answer(commands::kChannelData, [](const WireMessage& packet) {
    say(phone_says(packet) + ". I answer");
    return tell_phone(packet, "Carry on");
  });
}

// Makes the backend announce a new vocabulary as soon as it hears of aimbots. The library asks for
// new files a few seconds after its start, and then every half a minute. OPERATING.md tells what
// the numbers beside a word mean.
void ban_what_is_heard_of(StandInBackend& backend, FileAnnouncer& files) {
  backend.answer(commands::kTextRequest, [&files](const WireMessage&) {
    say("I hear of aimbots. I put a new vocabulary on my web server, and announce it");
    files.announce("vocabulary.txt", "12 bad 1\n12 aimbot 1\n");
    return std::string();
  });
}

using Command = std::vector<std::string>;

// Returns what went wrong, if anything did.
std::string run(Command command) {
  std::vector<char*> words;
  for (std::string& word : command) words.push_back(word.data());
  words.push_back(nullptr);
  pid_t process = 0;
  int status = 0;
  const int error = posix_spawnp(&process, words[0], nullptr, nullptr, words.data(), environ);
  if (error != 0) return command[0] + " can't be run: " + strerror(error);
  waitpid(process, &status, 0);
  if (status == 0) return {};
  if (WIFEXITED(status)) return "the game's exit code is " + std::to_string(WEXITSTATUS(status));
  const int signal = WTERMSIG(status);
  return "signal " + std::to_string(signal) + " has ended the game: " + strsignal(signal);
}

void show_errors_of_the_log() {
  std::istringstream log(content_of(kLog));
  for (std::string line; std::getline(log, line);)
    if (line.find("[ERROR]") != line.npos || line.find("[FATAL]") != line.npos) puts(line.c_str());
}

// Runs the game. Returns whether it succeeded, and the backend heard nothing wrong.
bool show(const std::string& title, Command game, const StandInBackend& backend) {
  printf("%s\n\n", title.c_str());
  fflush(stdout);
  game.push_back(backend.ip());
  std::string trouble = run(game);
  if (trouble.empty() && !backend.faults().empty()) trouble = backend.faults().front();
  if (!trouble.empty()) {
    show_errors_of_the_log();
    printf("\nThat went wrong: %s", trouble.c_str());
  }
  printf("\n");
  return trouble.empty();
}

// Goes to a folder that has an operator's file. What the command names by a relative path is still
// found there.
void move_to_operators_file(const StandInBackend& backend, Command* game) {
  for (std::string& word : *game)
    if (std::filesystem::is_regular_file(word)) word = std::filesystem::absolute(word);
  std::filesystem::current_path(QOL_OS::drive_root());
  write_operators_file(backend.ip());
}

bool show_yours(Command game, const StandInBackend& backend) {
  if (game.size() > 1 && game.front() == "--by-file") {
    game.erase(game.begin());
    move_to_operators_file(backend, &game);
  }
  return show("Your game finds a backend at " + backend.ip() + ", and writes its log to\n" +
                  QOL_OS::native_path(kLog),
              game, backend);
}

// The folder of your game's files stays from run to run. Only its log begins anew.
void use_lasting_root() {
  setenv("KYT_SDK_ROOT", GAME_ROOT, 1);
  QOL_OS::remove(kLog);
}

}  // namespace

int main(int count, char** arguments) try {
  std::signal(SIGINT, [](int) {});
  const Command yours(arguments + 1, arguments + count);
  std::optional<TempRoot> root;
  if (yours.empty()) {
    root.emplace();
  } else {
    use_lasting_root();
  }
  if (content_of(kVocabulary).empty()) write_vocabulary("vocabulary.txt", "12 bad 1\n");

  StandInBackend backend;
  backend.keep_no_messages();
  backend.answer(commands::kAddUser, on_login);
  backend.answer(commands::kChannelData, on_client_packet);
  backend.answer(commands::kPunishResult, on_punished);
  backend.answer(commands::kDeleteUser, on_logout);
  judge_texts(backend, say);
  HttpServer web;
  FileAnnouncer files(backend, web);

  if (!yours.empty()) return show_yours(yours, backend) ? 0 : 1;
  if (!show("A game server and a backend talk through libkyt_sdk.so.", {GAME_SERVER}, backend))
    return 1;
  if (!show("Another game has its players' words checked.", {CHAT_SERVER}, backend)) return 1;
  trust_players(backend);
  if (!show("A third takes no callbacks, and fetches its packets.", {POLLING_SERVER}, backend))
    return 1;
  ban_what_is_heard_of(backend, files);
  if (!show("A fourth gets new words while it runs.", {LOBBY_SERVER}, backend)) return 1;
  printf("The games are in the folders of examples/.\n");
  return 0;
} catch (const std::exception& error) {  // such as another program that has the backend's port
  printf("That went wrong: %s\n", error.what());
  return 1;
}
