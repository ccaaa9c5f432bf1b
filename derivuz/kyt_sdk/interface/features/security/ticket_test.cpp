// Opens tickets in the same way as the backend does.
#include "derivuz/kyt_sdk/interface/features/security/ticket.h"

#include <openssl/err.h>
#include <openssl/rsa.h>
#include <openssl/x509.h>

#include <fstream>
#include <set>

#include "commlib/cipher/ky_local.h"
#include "commlib/qollib/hash/crc.h"
#include "commlib/qollib/text/encoders.h"
#include "commlib/qollib/text/hex_text.h"
#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/interface/features/testing/feature_road.h"
#include "derivuz/kyt_sdk/protocol/ticket.ksb.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

// The tests get tickets through the game's table and then play the backend. tickets_with() writes
// the key file and restarts the plugin, bytes_of() undoes the base64 of the ticket's text, and
// BackendKey recovers the key inside, with which the record is deciphered and compared with the
// player. kMask has to match the "ticket_mask 5a" lines, since open_key() undoes mode 1 with it.
constexpr uint8_t kMask = 0x5A;

class BackendKey {
 public:
  // The encrypted key is as long as the modulus: 1024 bits give 128 bytes, and 2056 bits give 257.
  explicit BackendKey(unsigned bits = 1024) : key_(EVP_RSA_gen(bits), EVP_PKEY_free) {}

  std::string line_of_key_file() const {
    // i2d_PUBKEY moves `end` behind what it wrote, so `bytes` still points to the start for the
    // encoding.
    uint8_t bytes[1024], *end = bytes;
    const int length = i2d_PUBKEY(key_.get(), &end);
    // EVP_EncodeBlock writes no line breaks and ends the text with a NUL. Even 1024 bytes would
    // become 1368 characters and the NUL, which fits.
    char text[2048];
    EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text), bytes, length);
    return "ticket_public_key " + std::string(text) + "\n";
  }

  std::string open_key(const TicketData& ticket) const {
    // In mode 1 this copy is unmasked in place. In mode 0 it is only the output buffer, since the
    // plain key is never longer than the encrypted one.
    std::string key(ticket.ticket_key_, ticket.ticket_key_ + ticket.ticket_key_len_);
    if (ticket.key_encrypt_mode_ == 1) {
      for (char& byte : key) byte ^= kMask;
      return key;
    }
    const std::unique_ptr<EVP_PKEY_CTX, decltype(&EVP_PKEY_CTX_free)> context(
        EVP_PKEY_CTX_new(key_.get(), nullptr), EVP_PKEY_CTX_free);
    EVP_PKEY_decrypt_init(context.get());
    EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING);
    // Goes in as the size of the buffer and comes out as the length of the plain key, to which the
    // result is cut.
    size_t length = key.size();
    EXPECT_EQ(EVP_PKEY_decrypt(context.get(), reinterpret_cast<uint8_t*>(key.data()), &length,
                               ticket.ticket_key_, ticket.ticket_key_len_),
              1);
    return key.substr(0, length);
  }

 private:
  std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key_;
};

// Writes these keys into the key file, and starts the plugin again, since it reads the file at its
// start.
const KytSdkTicketInterf& tickets_with(const TempRoot& root, const std::string& keys) {
  // The stream is a temporary, so the file is written and closed at the end of this statement,
  // before init() reads it.
  std::ofstream(root.path() + "/kytsdk_keys.txt") << keys;
  KytSdkFramework::set_auth_token("123456789");  // its CRC-32 is CBF43926
  KytSdkTicketPlugin::instance().finish();
  KytSdkTicketPlugin::instance().init(nullptr);
  return *kyt_sdk_get_ticket_interf(nullptr);
}

std::string bytes_of(const YufSdkTicket& ticket) {
  // The length of a ticket includes the terminating NUL.
  EXPECT_EQ(ticket.ticket_len, strlen(ticket.ticket) + 1);
  std::string bytes(1024, '\0');
  size_t length = bytes.size();
  EXPECT_EQ(QOL_LIB::base64_decode(ticket.ticket, ticket.ticket_len, bytes.data(), &length), 0);
  return bytes.substr(0, length);
}

// Compares the whole struct, so bytes left behind the end of the text also count as not empty.
bool is_empty(const YufSdkTicket& ticket) {
  constexpr YufSdkTicket kEmpty = {};
  return memcmp(&ticket, &kEmpty, sizeof(ticket)) == 0;
}

FEATURE_TEST(Ticket, TheBackendOpensItInBothModes) {
  const BackendKey backend;
  const std::string mask = "ticket_mask 5a\n";
  const struct {
    const char* what;
    std::string keys;
    int mode, key_length, errors;
  } kCases[] = {
      {"the public key", backend.line_of_key_file(), 0, 128, 0},
      {"the public key and a mask", backend.line_of_key_file() + mask, 0, 128, 0},
      {"the mask alone", mask, 1, 16, 1},
      {"a key that can't be read", "ticket_public_key AAAA\n" + mask, 1, 16, 1},
      {"a key that is too long for a ticket", BackendKey(2056).line_of_key_file() + mask, 1, 16, 1},
  };
  // Lives across all cases, so that a key repeated in a later case is noticed.
  std::set<std::string> keys;
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.what);
    const LogLines log;
    YufSdkTicket text;
    ASSERT_EQ(tickets_with(root_, c.keys).get_ticket(&kAnn, &text), 0);
    // Has to be taken in each round, because sent() expects exactly one message since the last
    // call.
    const WireMessage copy = sent();
    EXPECT_EQ(way_of(copy), "4330001 to 5500 through 20039");
    EXPECT_EQ(copy.body, bytes_of(text));

    auto ticket = unpacked_record<TicketData>(bytes_of(text));
    // The unary plus passes a promoted copy of the field, which is printed as a number even if the
    // field is a single byte.
    EXPECT_EQ(+ticket.key_encrypt_mode_, c.mode);
    EXPECT_EQ(+ticket.ticket_key_len_, c.key_length);
    const std::string key = backend.open_key(ticket);
    EXPECT_TRUE(keys.insert(key).second) << "each ticket has its own key";
    // Deciphers in place. The checksum is that of the plain record, so it can be compared only
    // after this.
    ky_local_rc6_crypt(key.c_str(), kDecipher, ticket.ticket_, ticket.ticket_len_);
    const std::span plain(ticket.ticket_, size_t{ticket.ticket_len_});
    EXPECT_EQ(QOL_LIB::checksum(plain), +ticket.ticket_crc_);
    const auto [account, time, random] = unpacked_record<TicketInfo>({plain.begin(), plain.end()});
    // The world id 70000 arrives uncut. Ann's channel 8 and role 9 are not in the ticket, which
    // has 0 for both.
    hear(account.account_id_.account_, account.game_id_, account.world_id_, account.channel_id_,
         account.role_id_, time);
    EXPECT_EQ(heard(), Texts{"Ann 77 70000 0 0 1700000000"});
    // These 32 bits make 8 hex digits. With the 8 digits of the CRC, the key has the 16 characters
    // that mode 1 shows as its length.
    const uint32_t half = random;
    // Both halves of the key are numbers, byte by byte from the lowest one: first the token's CRC.
    EXPECT_EQ(key, "2639F4CB" + QOL_LIB::hex_text(&half, sizeof(half), true));

    // Counts the error lines, and makes sure that no line of the log has the key, its random half
    // or the start of the ticket.
    int errors = 0;
    for (const std::string& line : log.lines()) {
      errors += line.starts_with("4 ");
      for (const std::string& secret : {key, std::to_string(half), std::string(text.ticket, 24)})
        EXPECT_EQ(line.find(secret), std::string::npos) << line;
    }
    EXPECT_EQ(errors, c.errors);
    EXPECT_EQ(ERR_peek_error(), 0u) << "the game would take this for an error of its own";
    EXPECT_EQ(bill(1300), "|yuf ticket|" + std::to_string(text.ticket_len) + "|0|" +
                              std::to_string(c.mode) + "|" + std::to_string(c.key_length) + "|" +
                              std::to_string(ticket.ticket_crc_) + "|" +
                              std::to_string(plain.size()));
  }
}

FEATURE_TEST(Ticket, IsIssuedOnceTheKeysHaveCome) {
  const auto get = kyt_sdk_get_ticket_interf(nullptr)->get_ticket;
  YufSdkTicket ticket;
  EXPECT_EQ(get(&kAnn, &ticket), 2);
  std::ofstream(root_.path() + "/kytsdk_keys.txt") << "ticket_mask 5A\n";
  // wait() also calls proc() of the plugins, so the keys are picked up without a new start, and
  // the function fetched before stays usable.
  wait(std::chrono::seconds(5));
  EXPECT_EQ(get(&kAnn, &ticket), 0);
}

// A global, because OpenSSL takes plain function pointers, and a lambda with captures can't become
// one.
bool openssl_has_memory = true;

// If there is no memory for the public key when the keys are read, the start has to fail.
// Otherwise, all later tickets would be sealed with the mask, which is weaker.
FEATURE_TEST(Ticket, IsSealedWithThePublicKeyAlsoAfterAStartWithoutMemory) {
  const auto allocate = [](size_t size, const char*, int) {
    if (openssl_has_memory) return malloc(size);
    errno = ENOMEM;
    return static_cast<void*>(nullptr);
  };
  // OpenSSL accepts other memory functions only before its first allocation, so this has to come
  // before BackendKey.
  ASSERT_EQ(CRYPTO_set_mem_functions(
                allocate, [](void* block, size_t size, auto...) { return realloc(block, size); },
                [](void* block, auto...) { free(block); }),
            1);
  const BackendKey backend;
  std::ofstream(root_.path() + "/kytsdk_keys.txt")
      << backend.line_of_key_file() << "ticket_mask 5A\n";
  openssl_has_memory = false;
  EXPECT_EQ(kyt_sdk_get_ticket_interf(nullptr), nullptr);
  openssl_has_memory = true;
  YufSdkTicket text;
  // The second call has to start the plugin anew after the failed one. Mode 0 then shows that the
  // public key was read, though the file has a mask too.
  ASSERT_EQ(kyt_sdk_get_ticket_interf(nullptr)->get_ticket(&kAnn, &text), 0);
  EXPECT_EQ(+unpacked_record<TicketData>(bytes_of(text)).key_encrypt_mode_, 0);
}

FEATURE_TEST(Ticket, IsEmptyWhenThereIsNone) {
  YufSdkTicket ticket;
  const auto get = [&](const std::string& keys) {
    // Filled with other bytes first, so that an empty ticket can only come from the call.
    memset(&ticket, 'x', sizeof(ticket));
    const int32_t result = tickets_with(root_, keys).get_ticket(&kAnn, &ticket);
    EXPECT_TRUE(is_empty(ticket));
    return result;
  };
  for (const char* keys : {"", "ticket_mask 5\n", "ticket_mask 5A5A\n", "ticket_mask xy\n"})
    EXPECT_EQ(get(keys), 2) << keys;
  // One for each key file of the loop above, counted under the result 2.
  EXPECT_EQ(counted(KytSdkStatId::kTicketsNotGenerated, 2), 4u);
  close_interface(kInterfaceTicket);
  EXPECT_EQ(get("ticket_mask 5A\n"), 0);
  EXPECT_TRUE(nothing_sent());

  // Opens the interface again. Otherwise the next call would return 0 before the broken link
  // mattered.
  close_interface(0);
  break_link();
  EXPECT_EQ(get("ticket_mask 5A\n"), 2);
  // Calls the inner function, not the table's. The ticket was empty before, so what is in it now
  // comes from this call.
  EXPECT_EQ(get_ticket({"Ann", 6, 1, 77, 5}, &ticket), 2);
  EXPECT_FALSE(is_empty(ticket)) << "the server API's game keeps the ticket";

  const auto member = kyt_sdk_get_ticket_interf(nullptr)->get_ticket;
  EXPECT_EQ(member(nullptr, &ticket), 1);
  EXPECT_EQ(member(&kAnn, nullptr), 1);
}

}  // namespace
}  // namespace kyt_sdk_impl
