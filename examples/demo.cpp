// ./run demo [GAME_SERVER]: a game server at work, beside a backend that this program plays. It is
// the one in game_server/ unless another is given.
#include <spawn.h>
#include <sys/wait.h>

#include <cstdio>
#include <string>

#include "derivuz/kyt_sdk/protocol/dp/client_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/punishment.ksb.h"
#include "testing/stand_in_backend.h"
#include "testing/temp_root.h"

namespace {

void say(const std::string& text) {
  printf("backend  %s\n", text.c_str());
  fflush(stdout);
}

template <size_t kSize>
uint16_t fill(uint8_t (&bytes)[kSize], const std::string& text) {
  return static_cast<uint16_t>(text.copy(reinterpret_cast<char*>(bytes), kSize));
}

// A message about the player whom the one that was `heard` is about.
template <class Record>
std::string reply(const WireMessage& heard, uint32_t command, Record& record) {
  std::string body(sizeof(Record), '\0');
  size_t length = 0;
  record.pack_to_buffer(body.data(), body.size(), &length);
  return heard.reply(command, body.substr(0, length)).encode();
}

std::string on_login(const WireMessage& login) {
  say("I hear that " + login.player->account + " is online, and ask her phone how she plays");
  SendToSdk question;
  question.construct();
  question.to_busi_id_ = 1;
  question.data_len_ = fill(question.data_, "How do you play?");
  return reply(login, 300001, question);
}

std::string on_client_packet(const WireMessage& packet) {
  const std::string text = packet.body.substr(packet.body.rfind('\0') + 1);
  say("The phone says \"" + text + "\". I have her punished");
  PunishClientReq order;
  order.construct();
  order.punish_type_ = 1;
  order.punish_reason_len_ = fill(order.punish_reason_, "too fast");
  return reply(packet, 300003, order);
}

std::string on_punished(const WireMessage&) {
  say("I hear that it was done");
  return {};
}

std::string on_logout(const WireMessage& logout) {
  say("I hear that " + logout.player->account + " is offline");
  return {};
}

int run(std::string program, std::string argument) {
  char* const arguments[] = {program.data(), argument.data(), nullptr};
  pid_t process = 0;
  int status = 0;
  if (posix_spawn(&process, program.c_str(), nullptr, nullptr, arguments, environ) != 0) return 1;
  waitpid(process, &status, 0);
  return WIFEXITED(status) ? WEXITSTATUS(status) : 1;
}

}  // namespace

int main(int count, char** arguments) {
  const TempRoot root;  // the library's files go there
  StandInBackend backend;
  backend.answer(310039, on_login);
  backend.answer(313030, on_client_packet);
  backend.answer(300004, on_punished);
  backend.answer(310041, on_logout);
  printf("A game server and a backend talk through libkyt_sdk.so.\n\n");
  fflush(stdout);

  const int result = run(count > 1 ? arguments[1] : GAME_SERVER, backend.ip());
  const bool all_well = result == 0 && backend.faults().empty();
  printf(all_well ? "\nThe game is examples/game_server/game_server.c.\n" : "\nThat went wrong.\n");
  return all_well ? 0 : 1;
}
