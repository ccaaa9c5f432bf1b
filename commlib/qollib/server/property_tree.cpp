/*
 * Each call walks down the tree by a path, one name per level, and then works on the single node
 * it reaches. Values are kept as text: the setters for numbers and flags format them first, and
 * the getters parse them again on each call. All getters share one lookup, which tells a missing
 * key from an empty value by a null pointer. The INI reader uses the same public calls, so the
 * rule that the first entry stays also decides what a file with duplicates gives.
 */
#include "commlib/qollib/server/property_tree.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <utility>

#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/text/text.h"

namespace {

// The parameter is a copy, so trim() gets a writable buffer and the caller's text stays as it was.
std::string trimmed(std::string text) { return QOL_LIB::trim(text.data()); }

}  // namespace

// Takes the first name off the path and lets that child look for the rest: "A|B|C" looks up "A"
// here and passes on "B|C". `*node` is written only on success.
int QOL_Property_Tree::find_node(std::string_view path, const QOL_Property_Tree** node) const {
  if (path.empty()) {
    *node = this;
    return 0;
  }
  const size_t bar = path.find('|');
  const auto child = children_.find(path.substr(0, bar));
  if (child == children_.end()) return -1;
  return std::as_const(*child->second)
      .find_node(bar == path.npos ? "" : path.substr(bar + 1), node);
}

// The cast is legal because this object isn't const here, and add_node() creates the children as
// non-const objects.
int QOL_Property_Tree::find_node(std::string_view path, QOL_Property_Tree** node) {
  const QOL_Property_Tree* found;
  if (std::as_const(*this).find_node(path, &found) != 0) return -1;
  *node = const_cast<QOL_Property_Tree*>(found);
  return 0;
}

int QOL_Property_Tree::add_node(std::string_view path, std::string_view name) {
  QOL_Property_Tree* node;
  if (find_node(path, &node) != 0) return -1;
  // If the name is taken, emplace() drops the new node, and the old one keeps its keys and
  // children.
  node->children_.emplace(name, std::make_unique<QOL_Property_Tree>());
  return 0;
}

int QOL_Property_Tree::set_string(std::string_view path, std::string_view key,
                                  std::string_view value) {
  QOL_Property_Tree* node;
  if (find_node(path, &node) != 0) return -1;
  node->properties_.emplace(key, value);
  return 0;
}

int QOL_Property_Tree::set_bool(std::string_view path, std::string_view key, bool flag) {
  return set_string(path, key, flag ? "TRUE" : "FALSE");
}

int QOL_Property_Tree::set_int(std::string_view path, std::string_view key, int number) {
  return set_string(path, key, std::to_string(number));
}

// The pointer refers to the text inside the map. It stays valid as long as the node does, since no
// method replaces or removes a value.
const char* QOL_Property_Tree::find_value(std::string_view path, std::string_view key) const {
  const QOL_Property_Tree* node;
  if (find_node(path, &node) != 0) return nullptr;
  const auto property = node->properties_.find(key);
  return property == node->properties_.end() ? nullptr : property->second.c_str();
}

int QOL_Property_Tree::get_string(std::string_view path, std::string_view key,
                                  std::string* value) const {
  const char* text = find_value(path, key);
  if (text) *value = text;
  return text ? 0 : -1;
}

int QOL_Property_Tree::get_str(std::string_view path, std::string_view key, char* buffer,
                               size_t length) const {
  const char* text = find_value(path, key);
  // A value shorter than `length` is filled up with NULs to `length` bytes, so the buffer must
  // really have that size.
  if (text) strncpy(buffer, text, length);
  return text ? 0 : -1;
}

int QOL_Property_Tree::get_int(std::string_view path, std::string_view key, int* number) const {
  const char* text = find_value(path, key);
  if (text) sscanf(text, "%d", number);
  return text ? 0 : -1;
}

int QOL_Property_Tree::get_uint(std::string_view path, std::string_view key,
                                unsigned* number) const {
  const char* text = find_value(path, key);
  if (text) sscanf(text, "%u", number);
  return text ? 0 : -1;
}

// Unlike the other getters, this one writes its result on failure too. "12" gives false, because
// the whole number is compared with 1.
int QOL_Property_Tree::get_bool(std::string_view path, std::string_view key, bool* flag) const {
  const char* text = find_value(path, key);
  *flag = text && (QOL_LIB::strcasecmp(text, "TRUE") == 0 || strtol(text, nullptr, 10) == 1);
  return text ? 0 : -1;
}

int read_ini_file(std::string_view file_name, QOL_Property_Tree* store) {
  std::ifstream file(QOL_OS::native_path(file_name));
  std::string section;
  for (std::string line; std::getline(file, line);) {
    // Trimming comes first, so that blanks or a carriage return at the ends don't hide a comment
    // sign or a bracket.
    line = trimmed(line);
    if (line.starts_with('#') || line.starts_with(';')) continue;
    // One character can't be both brackets, so the line has at least two and the subtraction can't
    // wrap.
    if (line.starts_with('[') && line.ends_with(']')) {
      section = trimmed(line.substr(1, line.size() - 2));
      store->add_node("", section);
    }
    // The first equals sign divides the line, so "k==1" gives the value "=1". Lines without one
    // are skipped.
    if (const size_t sign = line.find('='); sign != line.npos) {
      store->set_string(section, trimmed(line.substr(0, sign)), trimmed(line.substr(sign + 1)));
    }
  }
  // A file that didn't open, or failed while being read, ends the loop without reaching its end.
  // What was read before the failure stays in `store`.
  return file.eof() ? 0 : -1;
}
