#include "derivuz/kyt_sdk/plugins/ticket/key_sealer.h"

#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

#include <algorithm>
#include <cerrno>
#include <new>
#include <string>

#include "commlib/qollib/text/encoders.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"

namespace kyt_sdk_impl {
namespace {

// OpenSSL's last error. All errors are removed from the thread's queue: the game may use OpenSSL,
// too, and would take them for its own.
struct OpenSslError {
  OpenSslError() {
    ERR_error_string_n(code, text, sizeof(text));
    ERR_clear_error();
  }

  const unsigned long code = ERR_peek_last_error();
  char text[256];
};

std::string pem_block(std::string_view body) {
  constexpr size_t kLineLength = 64;
  std::string block = "-----BEGIN PUBLIC KEY-----\n";
  for (size_t at = 0; at < body.size(); at += kLineLength)
    (block += body.substr(at, kLineLength)) += '\n';
  return block + "-----END PUBLIC KEY-----\n";
}

std::optional<uint8_t> parse_mask(std::string_view digits) {
  uint8_t mask = 0;
  size_t size = sizeof(mask);
  if (QOL_LIB::hex_decode(digits.data(), digits.size(), &mask, &size) != 0 || size == 0) return {};
  return mask;
}

}  // namespace

void TicketKeySealer::FreeContext::operator()(EVP_PKEY_CTX* context) const {
  EVP_PKEY_CTX_free(context);
}

TicketKeySealer::TicketKeySealer(std::string_view public_key, std::string_view mask)
    : mask_(parse_mask(mask)) {
  errno = 0;
  const std::optional<Failure> failure = set_up_rsa(public_key);
  if (!failure) return;
  const int cause = errno;
  const OpenSslError error;
  // The caller tries again after an exception. Otherwise it would keep this sealer, which has only
  // the mask, though the public key may be fine.
  if (cause == ENOMEM) throw std::bad_alloc();
  SDK_LOG(kLogError,
          "ticket plugin init fail, ret=%d, %s, err_code=%lu, err_msg=%s. The key file has no "
          "usable ticket_public_key: %s",
          failure->result, failure->step, error.code, error.text,
          mask_ ? "its ticket_mask seals" : "without a ticket_mask either, every ticket fails");
  count(KytSdkStatId::kTicketPublicKeyUnusable, failure->result);
}

std::optional<TicketKeySealer::Failure> TicketKeySealer::set_up_rsa(std::string_view public_key) {
  const std::string pem = pem_block(public_key);
  const std::unique_ptr<BIO, decltype(&BIO_free)> text(
      BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size())), BIO_free);
  if (!text) return Failure{kPublicKeyWithoutBuffer, "BIO_new_mem_buf fail"};

  const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
      PEM_read_bio_PUBKEY(text.get(), nullptr, nullptr, nullptr), EVP_PKEY_free);
  if (!key) return Failure{kPublicKeyUnreadable, "PEM_read_bio_PUBKEY fail"};

  Context context(EVP_PKEY_CTX_new(key.get(), nullptr));
  if (!context) return Failure{kPublicKeyWithoutContext, "EVP_PKEY_CTX_new fail"};
  if (EVP_PKEY_encrypt_init(context.get()) <= 0)
    return Failure{kPublicKeyCannotEncrypt, "EVP_PKEY_encrypt_init fail"};
  if (EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING) <= 0)
    return Failure{kPublicKeyWithoutPadding, "EVP_PKEY_CTX_set_rsa_padding fail"};
  rsa_ = std::move(context);
  return {};
}

bool TicketKeySealer::seal(std::string_view key, TicketData* ticket) const {
  if (rsa_) {
    ticket->key_encrypt_mode_ = kRsa;
    const int32_t result = rsa_encrypt_key(key, ticket);
    if (result == 0) return true;
    count(KytSdkStatId::kTicketKeysNotEncrypted, result);
  }
  ticket->key_encrypt_mode_ = kMask;
  const int32_t result = xor_encrypt_key(key, ticket);
  if (result != 0) count(KytSdkStatId::kTicketKeysNotMasked, result);
  return result == 0;
}

int32_t TicketKeySealer::rsa_encrypt_key(std::string_view key, TicketData* ticket) const {
  const auto fail = [](int32_t result, const char* step) {
    const OpenSslError error;
    SDK_LOG_LIMITED(kLogError, "%s, err_code=%lu, err_msg=%s", step, error.code, error.text);
    return result;
  };
  const auto* const plain = reinterpret_cast<const uint8_t*>(key.data());
  const Context context(EVP_PKEY_CTX_dup(rsa_.get()));
  size_t length = 0;
  if (!context || EVP_PKEY_encrypt(context.get(), nullptr, &length, plain, key.size()) <= 0)
    return fail(1, "cal rsa encrypted len fail");
  if (length > sizeof(ticket->ticket_key_)) {
    SDK_LOG_LIMITED(kLogError, "rsa_outlen=%zu, ticket_key_size=%zu", length,
                    sizeof(ticket->ticket_key_));
    return 2;
  }
  if (EVP_PKEY_encrypt(context.get(), ticket->ticket_key_, &length, plain, key.size()) <= 0)
    return fail(3, "encrypt data with RSA fail");
  ticket->ticket_key_len_ = static_cast<uint16_t>(length);
  return 0;
}

int32_t TicketKeySealer::xor_encrypt_key(std::string_view key, TicketData* ticket) const {
  if (!mask_ || key.size() > sizeof(ticket->ticket_key_)) return -1;
  std::ranges::transform(key, ticket->ticket_key_, [&](char byte) { return byte ^ *mask_; });
  ticket->ticket_key_len_ = static_cast<uint16_t>(key.size());
  return 0;
}

}  // namespace kyt_sdk_impl
