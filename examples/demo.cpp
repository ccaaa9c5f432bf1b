// Game servers at work, beside a backend that this program plays.
//
//   ./run demo                       those in the folders beside this file
//   ./run demo COMMAND...            another, which gets the backend's address as its last word
//   ./run demo --by-file COMMAND...  one that finds it in kyt_sdk_local_conf.xml: it runs in a
//                                    temporary folder that has such a file
#include <spawn.h>
#include <sys/wait.h>

#include <cstdio>
#include <filesystem>
#include <sstream>
#include <string>
#include <vector>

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
  data.to_busi_id_ = 1;
  data.data_len_ = fill(data.data_, text);
  return reply(heard, kDataForClient, data);
}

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
  order.punish_type_ = 1;
  order.punish_reason_len_ = fill(order.punish_reason_, "too fast");
  return reply(packet, kPunish, order);
}

std::string on_punished(const WireMessage&) {
  say("I hear that it was done");
  return {};
}

std::string on_logout(const WireMessage& logout) {
  say("I hear that " + logout.player->account + " is offline");
  return {};
}

// For the game whose player does no wrong.
void trust_players(StandInBackend& backend) {
  backend.answer(kLogin, [](const WireMessage& login) {
    say("I hear that " + login.player->account + " is online");
    return std::string();
  });
  backend.answer(kClientPacket, [](const WireMessage& packet) {
    say(phone_says(packet) + ". I answer");
    return tell_phone(packet, "Carry on");
  });
}

// The library asks for new files a few seconds after its start, and then every half a minute.
void ban_what_is_heard_of(StandInBackend& backend, FileAnnouncer& files) {
  backend.answer(kCheckText, [&files](const WireMessage&) {
    say("I hear of aimbots. I put a new vocabulary on my web server, and announce it");
    files.announce("vocabulary.txt", "12 bad 1\n12 aimbot 1\n");
    return std::string();
  });
}

using Command = std::vector<std::string>;

int run(Command command) {
  std::vector<char*> words;
  for (std::string& word : command) words.push_back(word.data());
  words.push_back(nullptr);
  pid_t process = 0;
  int status = 0;
  if (posix_spawnp(&process, words[0], nullptr, nullptr, words.data(), environ) != 0) {
    fprintf(stderr, "%s can't be run\n", words[0]);
    return 1;
  }
  waitpid(process, &status, 0);
  return WIFEXITED(status) ? WEXITSTATUS(status) : 1;
}

// The game says that its log knows more, but that goes with the demo's folder.
void show_errors_of_the_log() {
  std::istringstream log(content_of("C:\\TEMP\\kyt_sdk.log"));
  for (std::string line; std::getline(log, line);)
    if (line.find("[ERROR]") != line.npos || line.find("[FATAL]") != line.npos) puts(line.c_str());
}

// Whether the game, and what the backend heard of it, was all right.
bool show(const char* title, Command game, const StandInBackend& backend) {
  printf("%s\n\n", title);
  fflush(stdout);
  game.push_back(backend.ip());
  const bool all_well = run(game) == 0 && backend.faults().empty();
  if (!all_well) show_errors_of_the_log();
  printf(all_well ? "\n" : "\nThat went wrong.\n");
  return all_well;
}

// The files that the command names are still found afterwards.
void move_to_operators_file(const std::string& folder, const StandInBackend& backend,
                            Command* game) {
  for (std::string& word : *game)
    if (std::filesystem::is_regular_file(word)) word = std::filesystem::absolute(word);
  std::filesystem::current_path(folder);
  write_operators_file(backend.ip());
}

}  // namespace

int main(int count, char** arguments) {
  const TempRoot root;  // the library's files go there
  write_vocabulary("vocabulary.txt", "12 bad 1\n");
  StandInBackend backend;
  backend.answer(kLogin, on_login);
  backend.answer(kClientPacket, on_client_packet);
  backend.answer(kPunished, on_punished);
  backend.answer(kLogout, on_logout);
  judge_texts(backend, say);

  Command game(arguments + 1, arguments + count);
  if (game.size() > 1 && game.front() == "--by-file") {
    game.erase(game.begin());
    move_to_operators_file(root.path(), backend, &game);
  }
  if (game.empty()) game = {GAME_SERVER};
  if (!show("A game server and a backend talk through libkyt_sdk.so.", game, backend)) return 1;
  if (count > 1) return 0;
  if (!show("Another game has its players' words checked.", {CHAT_SERVER}, backend)) return 1;
  trust_players(backend);
  if (!show("A third takes no callbacks, and fetches its packets.", {POLLING_SERVER}, backend))
    return 1;
  HttpServer web;
  FileAnnouncer files(backend, web);
  ban_what_is_heard_of(backend, files);
  if (!show("A fourth gets new words while it runs.", {LOBBY_SERVER}, backend)) return 1;
  printf("The games are in the folders of examples/.\n");
  return 0;
}
