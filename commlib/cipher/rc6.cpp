#include "commlib/cipher/rc6.h"

#include <algorithm>
#include <bit>

namespace ky_cipher {
namespace {

using std::rotl;
using std::rotr;

// In each round, two words are mixed. Another word is XORed with the result, and a third word is
// rotated by the result's lowest five bits.
uint32_t mix(uint32_t word) { return rotl(word * (2 * word + 1), 5); }

int rotation(uint32_t mixed) { return static_cast<int>(mixed & 31); }

}  // namespace

Rc6::Rc6(const Key& key) {
  // The designers took these two constants from the number e and from the golden ratio.
  uint32_t next = 0xB7E15163;
  for (uint32_t& round_key : round_keys_) {
    round_key = next;
    next += 0x9E3779B9;
  }

  Words words = load_words(key.data());
  uint32_t a = 0, b = 0;
  for (size_t step = 0; step < 3 * round_keys_.size(); ++step) {
    uint32_t& round_key = round_keys_[step % round_keys_.size()];
    uint32_t& word = words[step % words.size()];
    a = round_key = rotl(round_key + a + b, 3);
    b = word = rotl(word + a + b, rotation(a + b));
  }
}

void Rc6::encipher(uint8_t* block) const {
  auto [a, b, c, d] = load_words(block);
  const uint32_t* key = round_keys_.data();
  b += *key++;
  d += *key++;
  for (int round = 0; round < kRounds; ++round) {
    const uint32_t t = mix(b), u = mix(d);
    const uint32_t new_d = rotl(a ^ t, rotation(u)) + *key++;
    const uint32_t new_b = rotl(c ^ u, rotation(t)) + *key++;
    a = b;
    b = new_b;
    c = d;
    d = new_d;
  }
  store_words({a + key[0], b, c + key[1], d}, block);
}

void Rc6::decipher(uint8_t* block) const {
  auto [a, b, c, d] = load_words(block);
  const uint32_t* key = round_keys_.data() + round_keys_.size();
  c -= *--key;
  a -= *--key;
  for (int round = 0; round < kRounds; ++round) {
    const uint32_t t = mix(a), u = mix(c);
    const uint32_t old_c = rotr(b - *--key, rotation(t)) ^ u;
    const uint32_t old_a = rotr(d - *--key, rotation(u)) ^ t;
    b = a;
    a = old_a;
    d = c;
    c = old_c;
  }
  store_words({a, b - key[-2], c, d - key[-1]}, block);
}

}  // namespace ky_cipher
