// TicketKeySealer enciphers the key of a ticket, so that only the backend can read it: with the
// backend's public RSA key or, if that isn't possible, with a mask that both sides know.
//
//   const TicketKeySealer sealer(read_key("ticket_public_key"), read_key("ticket_mask"));
//   if (sealer.seal(key, &ticket)) ...
//
// Several threads may call seal() at once.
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

  // `public_key` is the body of a PEM block, and `mask` two hexadecimal digits. One or both may be
  // missing or wrong; a public key that can't be used is logged. Throws std::bad_alloc if there is
  // no memory for the key.
  TicketKeySealer(std::string_view public_key, std::string_view mask);

  bool has_a_key() const { return rsa_ || mask_; }

  // Writes the sealed key, its length and the mode into the ticket. Returns false if neither way
  // works.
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

  Context rsa_;  // null without a usable public key; each call of seal() uses a copy of its own
  std::optional<uint8_t> mask_;
};

}  // namespace kyt_sdk_impl
