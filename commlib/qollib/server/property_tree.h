// QOL_Property_Tree: texts under keys, in a tree of named nodes. An INI file fills it.
//
//   QOL_Property_Tree settings;
//   read_ini_file("bus.ini", &settings);                    // [COMMCFG]
//   settings.get_uint("COMMCFG", "RECVPIPELEN", &length);   // RECVPIPELEN = 4194304
//
// A path names nodes with "|" between them; the empty one is this node. Of several values of one
// key, and several nodes of one name, the first counts. Results are 0, or -1 when the path or the
// key is missing.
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
  int add_node(std::string_view path, std::string_view name);

  int set_string(std::string_view path, std::string_view key, std::string_view value);
  int set_bool(std::string_view path, std::string_view key, bool flag);
  int set_int(std::string_view path, std::string_view key, int number);

  int get_string(std::string_view path, std::string_view key, std::string* value) const;
  // As strncpy: a value of `length` bytes or more gets no terminator.
  int get_str(std::string_view path, std::string_view key, char* buffer, size_t length) const;
  // A value that is no number gives 0, and leaves the number as it is.
  int get_int(std::string_view path, std::string_view key, int* number) const;
  int get_uint(std::string_view path, std::string_view key, unsigned* number) const;
  // True for TRUE in any case and for 1; false for all else, a missing key included.
  int get_bool(std::string_view path, std::string_view key, bool* flag) const;

 private:
  const char* find_value(std::string_view path, std::string_view key) const;

  std::map<std::string, std::string, std::less<>> properties_;
  std::map<std::string, std::unique_ptr<QOL_Property_Tree>, std::less<>> children_;
};

// Each [section] becomes a child of `store`; keys before the first are its own. Lines that begin
// with # or ; are comments. -1 when the file can't be read.
int read_ini_file(std::string_view file_name, QOL_Property_Tree* store);
