// The ciphers for the packets of players' clients, and for tickets.
//
//   ky_local_rc6_crypt(key, kEncipher, data, length);
//   ky_local_rc6_crypt(key, kDecipher, data, length);  // as it was
//
// All functions have the same parameters, and several threads may call them at the same time. They
// change the data in place, and its length stays the same. The key is a text, of which only the
// first 16 characters count. Never change what the functions do: players' clients and the backend
// have the same ciphers.
#pragma once

#include <cstddef>

enum CipherDirection : int { kDecipher = 0, kEncipher = 1 };

// Encipher each whole block of 16 bytes with RC6 or MARS. The bytes that are left at the end are
// XORed with a mask that depends only on the key.
void ky_local_rc6_crypt(const char* key, int direction, void* data, size_t length);
void ky_local_mars_crypt(const char* key, int direction, void* data, size_t length);

// Replaces each byte value with another one. The key decides which. This is easy to break, and only
// hides the data from a quick look.
void ky_local_subst_crypt(const char* key, int direction, void* data, size_t length);

// The type of these functions, for a table of ciphers.
using KyLocalCrypt = void (*)(const char* key, int direction, void* data, size_t length);
