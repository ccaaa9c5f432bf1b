#include "commlib/cipher/mars.h"

#include <algorithm>
#include <bit>

#include "commlib/cipher/mars_sbox.h"

namespace ky_cipher {
namespace {

using std::rotl;
using std::rotr;

constexpr int kMixingRounds = 8;
constexpr int kCoreRounds = 16;

// Look up a byte of `word` in the first and in the second half of the S-box. Byte 0 is the lowest.
uint32_t s0(uint32_t word, int byte) { return kMarsSbox[word >> 8 * byte & 255]; }
uint32_t s1(uint32_t word, int byte) { return kMarsSbox[256 + (word >> 8 * byte & 255)]; }

// After each round, the next word becomes the leading one, which changes the others.
void turn(Words& d) { d = {d[1], d[2], d[3], d[0]}; }
void turn_back(Words& d) { d = {d[3], d[0], d[1], d[2]}; }

void mix_forward(Words& d) {
  for (int round = 0; round < kMixingRounds; ++round) {
    d[1] = (d[1] ^ s0(d[0], 0)) + s1(d[0], 1);
    d[2] += s0(d[0], 2);
    d[3] ^= s1(d[0], 3);
    d[0] = rotr(d[0], 24);
    if (round % 4 == 0) d[0] += d[3];
    if (round % 4 == 1) d[0] += d[1];
    turn(d);
  }
}

void undo_mix_forward(Words& d) {
  for (int round = kMixingRounds - 1; round >= 0; --round) {
    turn_back(d);
    if (round % 4 == 0) d[0] -= d[3];
    if (round % 4 == 1) d[0] -= d[1];
    d[0] = rotl(d[0], 24);
    d[3] ^= s1(d[0], 3);
    d[2] -= s0(d[0], 2);
    d[1] = (d[1] - s1(d[0], 1)) ^ s0(d[0], 0);
  }
}

void mix_backward(Words& d) {
  for (int round = 0; round < kMixingRounds; ++round) {
    if (round % 4 == 2) d[0] -= d[3];
    if (round % 4 == 3) d[0] -= d[1];
    d[1] ^= s1(d[0], 0);
    d[2] -= s0(d[0], 3);
    d[3] = (d[3] - s1(d[0], 2)) ^ s0(d[0], 1);
    d[0] = rotl(d[0], 24);
    turn(d);
  }
}

void undo_mix_backward(Words& d) {
  for (int round = kMixingRounds - 1; round >= 0; --round) {
    turn_back(d);
    d[0] = rotr(d[0], 24);
    d[3] = (d[3] ^ s0(d[0], 1)) + s1(d[0], 2);
    d[2] += s0(d[0], 3);
    d[1] ^= s1(d[0], 0);
    if (round % 4 == 2) d[0] += d[3];
    if (round % 4 == 3) d[0] += d[1];
  }
}

// In a round of the core, the leading word and two round keys give these three numbers. Each
// changes one of the other words.
struct Expansion {
  uint32_t l, m, r;
};
Expansion expand(uint32_t word, const uint32_t* keys) {
  uint32_t m = word + keys[0];
  uint32_t l = kMarsSbox[m & 511];
  uint32_t r = rotl(rotl(word, 13) * keys[1], 5);
  m = rotl(m, static_cast<int>(r & 31));
  l ^= r;
  r = rotl(r, 5);
  l = rotl(l ^ r, static_cast<int>(r & 31));
  return {l, m, r};
}

// In the second half of the core, the caller swaps `a` and `c`.
void core_round(uint32_t& lead, uint32_t& a, uint32_t& b, uint32_t& c, const uint32_t* keys) {
  const Expansion e = expand(lead, keys);
  lead = rotl(lead, 13);
  a += e.l;
  b += e.m;
  c ^= e.r;
}

void undo_core_round(uint32_t& lead, uint32_t& a, uint32_t& b, uint32_t& c, const uint32_t* keys) {
  lead = rotr(lead, 13);
  const Expansion e = expand(lead, keys);
  a -= e.l;
  b -= e.m;
  c ^= e.r;
}

// Returns `factor` without long runs of equal bits, which would make the multiplication weak.
// Inside such runs, the bits that are set in `pattern` are inverted.
uint32_t without_long_runs(uint32_t factor, uint32_t pattern) {
  constexpr int kLongRun = 10;
  uint32_t inside = 0;
  for (int start = 0; start < 32;) {
    int end = start + 1;
    while (end < 32 && (factor >> end & 1) == (factor >> start & 1)) ++end;
    if (end - start >= kLongRun) {
      for (int bit = start + 1; bit < end - 1; ++bit) inside |= 1u << bit;
    }
    start = end;
  }
  return factor ^ (pattern & inside & ~3u);  // the factor stays odd
}

}  // namespace

Mars::Mars(const Key& key) {
  constexpr int kWords = 15;
  uint32_t t[kWords] = {};
  const Words words = load_words(key.data());
  std::copy(words.begin(), words.end(), t);
  t[words.size()] = words.size();

  for (uint32_t part = 0; part < 4; ++part) {
    for (uint32_t i = 0; i < kWords; ++i) {
      t[i] ^= rotl(t[(i + 8) % kWords] ^ t[(i + 13) % kWords], 3) ^ (4 * i + part);
    }
    for (int stir = 0; stir < 4; ++stir) {
      for (int i = 0; i < kWords; ++i) {
        t[i] = rotl(t[i] + kMarsSbox[t[(i + 14) % kWords] & 511], 9);
      }
    }
    for (int i = 0; i < 10; ++i) round_keys_[10 * part + i] = t[4 * i % kWords];
  }

  // expand() multiplies by every second key of the core. For these keys, the S-box has four
  // patterns, from word 265 on.
  for (int i = 5; i < 37; i += 2) {
    const uint32_t pattern = kMarsSbox[265 + (round_keys_[i] & 3)];
    round_keys_[i] = without_long_runs(round_keys_[i] | 3,
                                       rotl(pattern, static_cast<int>(round_keys_[i - 1] & 31)));
  }
}

void Mars::encipher(uint8_t* block) const {
  const uint32_t* keys = round_keys_.data();
  Words d = load_words(block);
  for (int i = 0; i < 4; ++i) d[i] += *keys++;
  mix_forward(d);
  for (int round = 0; round < kCoreRounds; ++round, keys += 2, turn(d)) {
    if (round < kCoreRounds / 2) {
      core_round(d[0], d[1], d[2], d[3], keys);
    } else {
      core_round(d[0], d[3], d[2], d[1], keys);
    }
  }
  mix_backward(d);
  for (int i = 0; i < 4; ++i) d[i] -= *keys++;
  store_words(d, block);
}

void Mars::decipher(uint8_t* block) const {
  const uint32_t* keys = round_keys_.data() + round_keys_.size();
  Words d = load_words(block);
  for (int i = 3; i >= 0; --i) d[i] += *--keys;
  undo_mix_backward(d);
  for (int round = kCoreRounds - 1; round >= 0; --round) {
    keys -= 2;
    turn_back(d);
    if (round < kCoreRounds / 2) {
      undo_core_round(d[0], d[1], d[2], d[3], keys);
    } else {
      undo_core_round(d[0], d[3], d[2], d[1], keys);
    }
  }
  undo_mix_forward(d);
  for (int i = 3; i >= 0; --i) d[i] -= *--keys;
  store_words(d, block);
}

}  // namespace ky_cipher
