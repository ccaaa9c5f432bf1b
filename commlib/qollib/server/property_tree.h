// QOL_Property_Tree: a tree of named nodes, each of which has texts under keys. It can be read from
// an INI file.
//
//   QOL_Property_Tree settings;
//   read_ini_file("bus.ini", &settings);                    // [COMMCFG]
//   settings.get_uint("COMMCFG", "RECVPIPELEN", &length);   // RECVPIPELEN = 4194304
//
// In a path, "|" stands between the names of nodes, so no name may have one. The empty path is this
// node itself. Functions return 0, or -1 if the path or the key doesn't exist.
#pragma once

#include <cstddef>
#include <map>
#include <memory>
#include <string>
#include <string_view>

class QOL_Property_Tree {
 public:
  int find_node(std::string_view path, const QOL_Property_Tree** node) const;
  int find_node(std::string_view path, QOL_Property_Tree** node);

  // These never replace anything: if the node or the key exists already, it stays as it is, and the
  // result is 0 all the same.
  int add_node(std::string_view path, std::string_view name);
  int set_string(std::string_view path, std::string_view key, std::string_view value);
  int set_bool(std::string_view path, std::string_view key, bool flag);
  int set_int(std::string_view path, std::string_view key, int number);

  int get_string(std::string_view path, std::string_view key, std::string* value) const;
  // Copies the value as strncpy() does: there is no NUL behind a value of `length` bytes or more.
  int get_str(std::string_view path, std::string_view key, char* buffer, size_t length) const;
  // If the value is not a number, these return 0 and leave `number` as it is.
  int get_int(std::string_view path, std::string_view key, int* number) const;
  int get_uint(std::string_view path, std::string_view key, unsigned* number) const;
  // Sets `flag` to true if the value is TRUE, in upper or lower case letters, or begins with the
  // number 1. Sets it to false for all other values, and also if the key doesn't exist.
  int get_bool(std::string_view path, std::string_view key, bool* flag) const;

 private:
  const char* find_value(std::string_view path, std::string_view key) const;

  std::map<std::string, std::string, std::less<>> properties_;
  std::map<std::string, std::unique_ptr<QOL_Property_Tree>, std::less<>> children_;
};

// Reads a file into `store`. Each [section] becomes a child of `store`, and keys before the first
// section go to `store` itself. Lines that begin with # or ; are comments. Returns -1 if the file
// can't be read.
int read_ini_file(std::string_view file_name, QOL_Property_Tree* store);
