// The ciphers that hide packets from players and tickets from everybody but the backend.
//
//   ky_local_rc6_crypt(key, kEncipher, data, length);
//   ky_local_rc6_crypt(key, kDecipher, data, length);  // as it was
//
// All have one shape and may run on any number of threads: they change the data in place and
// keep its length. The key is a text, of which the first 16 characters count. Whoever sits at
// the other end must do exactly the same.
#pragma once

#include <cstddef>

enum CipherDirection : int { kDecipher = 0, kEncipher = 1 };

// RC6 and MARS on each whole block of 16 bytes. The rest is XORed with the encipherment of a
// block that never changes.
void ky_local_rc6_crypt(const char* key, int direction, void* data, size_t length);
void ky_local_mars_crypt(const char* key, int direction, void* data, size_t length);

// Puts another byte in the place of each, by a permutation made from the key. It hides data
// from a glance, no more.
void ky_local_subst_crypt(const char* key, int direction, void* data, size_t length);

// Any of them, for a table of ciphers.
using KyLocalCrypt = void (*)(const char* key, int direction, void* data, size_t length);
