// Writes vocabularies into the configuration folder of a test's drive root, as the
// tool that makes them does.
#pragma once

#include <string>

// The key file, with keys made for tests.
void write_test_keys();

// Replace C:\TEMP\kytsdk_cfg\NAME as a whole.
void write_vocabulary(const std::string& name, const std::string& text);
void write_encrypted_vocabulary(const std::string& name, const std::string& text);

// The bytes of an encrypted vocabulary.
std::string encrypt_vocabulary(std::string text);
