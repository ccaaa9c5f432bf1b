// TicketKeySealer seals the key of a ticket, so that the backend alone can read it: with its
// public RSA key or, where that can't be done, with a mask that both sides know.
//
//   const TicketKeySealer sealer(read_key("ticket_public_key"), read_key("ticket_mask"));
//   if (sealer.seal(key, &ticket)) ...
//
// Any number of threads may seal at once.
#pragma once

#include <openssl/types.h>

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>

#include "derivuz/kyt_sdk/protocol/ticket.ksb.h"

namespace kyt_sdk_impl {

class TicketKeySealer {
 public:
  enum Mode : uint8_t { kRsa = 0, kMask = 1 };

  // The body of a PEM block, and two hexadecimal digits. Either may be missing or wrong; a line
  // in the log tells of a public key that is. Throws std::bad_alloc when there is no memory for it.
  TicketKeySealer(std::string_view public_key, std::string_view mask);

  bool has_a_key() const { return rsa_ || mask_; }

  // Fills in the ticket's sealed key, its length and the mode. False when neither way works.
  bool seal(std::string_view key, TicketData* ticket) const;

 private:
  struct FreeContext {
    void operator()(EVP_PKEY_CTX* context) const;
  };
  using Context = std::unique_ptr<EVP_PKEY_CTX, FreeContext>;

  struct Failure {
    int32_t result;
    const char* step;
  };

  std::optional<Failure> set_up_rsa(std::string_view public_key);
  int32_t rsa_encrypt_key(std::string_view key, TicketData* ticket) const;
  int32_t xor_encrypt_key(std::string_view key, TicketData* ticket) const;

  Context rsa_;  // null without a usable public key; each ticket works on a copy
  std::optional<uint8_t> mask_;
};

}  // namespace kyt_sdk_impl
