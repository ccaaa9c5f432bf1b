// What a .ksb file declares: first as the parser reads it, then completed by the checker.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "commlib/ksb/compiler/fault.h"
#include "commlib/ksb/runtime/access.h"

namespace ksbc {

using ksb::Kind;
using ksb::Shape;

struct Declaration;
struct Field;

// A number in a declaration, by value or by the name of a constant.
struct Amount {
  std::string written;
  uint64_t value = 0;
};

// Another field that this one depends on: its count, selector or size.
struct Reference {
  std::string path;     // "head_.cmd_"; empty when there is none
  uint32_t offset = 0;  // in memory, from the record's start
  const Field* field = nullptr;

  explicit operator bool() const { return !path.empty(); }
};

struct Default {
  bool is_text = false;
  std::string text;
  int64_t number = 0;
};

struct Field {
  Place place;
  std::string name;
  Kind kind = Kind::record;
  std::string type_name;  // of a record or union
  Amount text_size;
  Shape shape = Shape::single;
  Amount capacity{"1", 1};
  Reference count;
  Reference selector;
  Reference sized_by;
  uint32_t since = 1;
  std::optional<bool> prints_hex;
  std::optional<Default> initial;
  std::optional<std::string> note;

  // Members of a union only: the selectors that name it, both ends included.
  uint64_t first = 0;
  uint64_t last = 0;

  // True for "...Name": the fields of the record `type_name` come here.
  bool is_spread = false;

  // From here on: worked out by the checker.
  const Declaration* record = nullptr;
  uint32_t offset = 0;
  uint32_t size = 0;  // of one element

  bool is_number() const { return kind < Kind::text; }
  uint64_t bytes() const { return size * capacity.value; }
};

struct Declaration {
  enum What { record, union_, message, config, fields };
  What what = record;
  Place place;
  std::string name;
  std::vector<Field> members;
  Reference version_in;  // messages only
  Reference size_in;

  // From here on: worked out by the checker.
  uint64_t size = 0;
  uint32_t version = 1;
  size_t order = 0;  // 1 for the first that was checked, and so on; 0 before the check
};

struct Constant {
  Place place;
  std::string name;
  uint64_t value;
};

struct File {
  std::string path;  // from the project's root
  std::vector<std::shared_ptr<File>> imports;
  std::vector<Constant> constants;
  // After the check, each record stands behind the records that it holds, as C++ wants it.
  std::vector<std::unique_ptr<Declaration>> declarations;
  // The check moves declarations of "fields" here: they make no structure of their own.
  std::vector<std::unique_ptr<Declaration>> shared_fields;
};

}  // namespace ksbc
