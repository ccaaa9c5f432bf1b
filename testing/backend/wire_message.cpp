/*
 * Converts a WireMessage to the bytes of a frame and back. A frame is a light head, an optional
 * extension and an app frame, which in turn is a head, the body and an optional account. encode()
 * builds the inner parts first, since the outer lengths count them; decode() reads from the
 * outside in and throws where a length or a head contradicts the rest. The two must list the same
 * fields in the same order and widths. reply() builds the message that goes back to the sender.
 */
#include "testing/backend/wire_message.h"

#include <stdexcept>
#include <utility>

#include "testing/backend/wire_bytes.h"

namespace {

// Set in the light flags if an extension with its length stands between the light head and the app
// frame.
constexpr uint32_t kExtension = 0x08000000;
// Set in the app frame's options if an account and its length follow the body.
constexpr uint32_t kAccountTail = 0x00800000;
// The size of either head, with its own length field: each has 50 bytes, so a change to the fields
// of one must be matched here.
constexpr size_t kHead = 50;
constexpr size_t kReservedInAccount = 11;

std::string encode_player(const WirePlayer& player) {
  return WireWriter()
      .record_text(player.account)
      .number(player.account_type)
      .number(player.plat_id)
      .number(player.game_id)
      .number(player.world_id)
      .number(player.channel_id)
      .number(player.role_id)
      .text(std::string(kReservedInAccount, '\0'))
      .take();
}

// Reads what encode_player() writes. The account "Ann" takes 43 bytes: 8 for the text with its
// length and NUL, 24 for the numbers and 11 reserved. Bytes left over are a fault.
WirePlayer decode_player(std::string bytes) {
  WireReader reader(std::move(bytes), "the account");
  WirePlayer player;
  player.account = reader.record_text();
  player.account_type = reader.number<uint16_t>();
  player.plat_id = reader.number<uint16_t>();
  player.game_id = reader.number<uint32_t>();
  player.world_id = reader.number<uint32_t>();
  player.channel_id = reader.number<uint32_t>();
  player.role_id = reader.number<uint64_t>();
  reader.text(kReservedInAccount);
  reader.expect_end();
  return player;
}

}  // namespace

std::string WireMessage::encode() const {
  std::string data = body;
  if (player) {
    const std::string packed = encode_player(*player);
    // The length goes behind the account, because decode() has to find the account from the end.
    // It doesn't count its own four bytes: "hello" with an account of 43 bytes makes 52 bytes of
    // data.
    data += packed + WireWriter().number(static_cast<uint32_t>(packed.size())).take();
  }
  const std::string app_frame = WireWriter()
                                    .number(static_cast<uint32_t>(kHead + data.size()))
                                    .number(player ? options | kAccountTail : options)
                                    .number(command)
                                    .number(uin)
                                    .service(sender)
                                    .service(receiver)
                                    .service(proxy)
                                    .number(transaction_id)
                                    .number(backfill_transaction_id)
                                    .number(app_id)
                                    .number(uint32_t{0})
                                    .text(data)
                                    .take();
  std::string between;
  // An extension that is present but empty still sets the flag and writes a length of 0, so it
  // differs from none.
  if (extension) {
    between = WireWriter().number(static_cast<uint32_t>(extension->size())).text(*extension).take();
  }
  return WireWriter()
      .number(static_cast<uint32_t>(kHead + between.size() + app_frame.size()))
      .number(extension ? light_flags | kExtension : light_flags)
      .number(uint32_t{0})
      .number(uint16_t{1})
      .number(light_uin)
      .number(uint32_t{0})
      .service(light_sender)
      .service(sender)
      .service(light_receiver)
      .service(target)
      .number(uint32_t{0})
      .text(between)
      .text(app_frame)
      .take();
}

WireMessage WireMessage::decode(const std::string& frame) {
  WireMessage message;
  WireReader light(frame, "the frame");
  if (light.number<uint32_t>() != frame.size()) {
    throw std::runtime_error("the frame's length is wrong");
  }
  message.light_flags = light.number<uint32_t>();
  // encode() writes zeros here; whatever a frame holds in these four bytes is skipped unchecked.
  light.text(4);
  if (light.number<uint16_t>() != 1) throw std::runtime_error("the light head's version is not 1");
  message.light_uin = light.number<uint32_t>();
  light.text(4);
  message.light_sender = light.service();
  // The sender stands in both heads. This one is kept until the app head has been read, and the
  // two must agree.
  const WireService app_sender = light.service();
  message.light_receiver = light.service();
  message.target = light.service();
  light.text(4);
  if (message.light_flags & kExtension) message.extension = light.text(light.number<uint32_t>());

  const std::string app_frame = light.rest();
  WireReader app(app_frame, "the app frame");
  if (app.number<uint32_t>() != app_frame.size()) {
    throw std::runtime_error("the app frame's length is wrong");
  }
  message.options = app.number<uint32_t>();
  message.command = app.number<uint32_t>();
  message.uin = app.number<uint32_t>();
  message.sender = app.service();
  message.receiver = app.service();
  message.proxy = app.service();
  message.transaction_id = app.number<uint32_t>();
  message.backfill_transaction_id = app.number<uint32_t>();
  message.app_id = app.number<uint32_t>();
  app.text(4);
  message.body = app.rest();
  if (message.sender != app_sender) throw std::runtime_error("the heads name two senders");

  if (message.options & kAccountTail) {
    std::string& body = message.body;
    // Checked before the subtractions below, which would wrap around to a huge size for a body
    // under four bytes.
    if (body.size() < 4) throw std::runtime_error("no account at the end");
    const auto length = WireReader(body.substr(body.size() - 4), "").number<uint32_t>();
    if (length > body.size() - 4) throw std::runtime_error("the account is longer than the frame");
    // The account is copied out before the body is cut. With 52 bytes and a length of 43 it starts
    // at 5, and the body keeps its first 5 bytes.
    message.player = decode_player(body.substr(body.size() - 4 - length, length));
    body.resize(body.size() - 4 - length);
  }
  return message;
}

// Swaps sender and receiver in both heads and aims the reply at the sender. The asker's
// transaction id returns as `backfill_transaction_id`, by which the asker can match the reply: 5
// comes back as 5. The account is copied, too, while flags, options, extension and the reply's own
// transaction id keep their defaults.
WireMessage WireMessage::reply(uint32_t reply_command, std::string reply_body) const {
  WireMessage reply;
  reply.light_uin = light_uin;
  reply.light_sender = light_receiver;
  reply.light_receiver = light_sender;
  reply.target = sender;
  reply.command = reply_command;
  reply.uin = uin;
  reply.sender = receiver;
  reply.receiver = sender;
  reply.proxy = proxy;
  reply.backfill_transaction_id = transaction_id;
  reply.app_id = app_id;
  reply.body = std::move(reply_body);
  reply.player = player;
  return reply;
}
