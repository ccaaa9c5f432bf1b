/*
 * Turns the tokens of one .ksb file into a Parsed by recursive descent. statement() looks at the
 * first word, and declaration() then reads member by member, down to types, arrays and modifiers.
 * They all share one position in the token list, which moves on as tokens are taken. Whatever
 * doesn't fit is thrown as a Fault; the loop in parse() notes it and goes on at a later statement,
 * so one run can report several faults. Names of declared types, constants and other fields are
 * only kept as written; whether they exist isn't asked here.
 */
#include "commlib/ksb/compiler/parser.h"

#include <algorithm>
#include <map>

#include "commlib/ksb/compiler/lexer.h"

namespace ksbc {
namespace {

// member() also uses these names, to notice a type that was written in front of the field's name.
const std::map<std::string, Kind> kNumbers = {
    {"u8", Kind::u8}, {"u16", Kind::u16}, {"u32", Kind::u32}, {"u64", Kind::u64},
    {"i8", Kind::i8}, {"i16", Kind::i16}, {"i32", Kind::i32}, {"i64", Kind::i64},
};

const std::map<std::string, Declaration::What> kDeclarations = {
    {"record", Declaration::record},   {"union", Declaration::union_},
    {"message", Declaration::message}, {"config", Declaration::config},
    {"fields", Declaration::fields},
};

// Good for one use, since parse() moves the result out. `faults` is held by reference and must
// outlive the parser.
class Parser {
 public:
  Parser(std::vector<Token> tokens, std::vector<std::string>& faults)
      : tokens_(std::move(tokens)), faults_(faults) {}

  Parsed parse() {
    while (now().kind != Token::end) {
      try {
        statement();
      } catch (const Fault& fault) {
        // A declaration that breaks off is dropped whole, because declaration() hands it to
        // parsed_ only after the closing brace.
        faults_.push_back(fault.what());
        skip_to_next_statement();
      }
    }
    return std::move(parsed_);
  }

 private:
  const Token& now() const { return tokens_[at_]; }
  const Token& next() const { return tokens_[std::min(at_ + 1, tokens_.size() - 1)]; }

  Token take() {
    Token token = now();
    // Stays on the end token, so that now() still has a token to read however often this is
    // called.
    if (token.kind != Token::end) ++at_;
    return token;
  }

  bool take_if(std::string_view spelling) {
    if (!now().is(spelling)) return false;
    ++at_;
    return true;
  }

  // Names the token before as well, if there is one: `const 5` reports that a name was expected
  // after const, not 5.
  [[noreturn]] void expected(const std::string& what) const {
    const std::string after = at_ ? " after " + quoted(tokens_[at_ - 1].spelling) : "";
    throw Fault(now().place, "expected " + what + after + ", not " + quoted(now().spelling));
  }

  void take_sign(std::string_view sign) {
    if (!take_if(sign)) expected(quoted(std::string(sign)));
  }

  std::string take_word(const std::string& what) {
    if (now().kind != Token::word) expected(what);
    return take().spelling;
  }

  std::string take_text(const std::string& what) {
    if (now().kind != Token::text) expected(what);
    return take().spelling;
  }

  uint64_t take_number(const std::string& what) {
    if (now().kind != Token::number) expected(what);
    return take().value;
  }

  // A number, or the name of a constant, which the checker looks up.
  Amount take_amount(const std::string& what) {
    if (now().kind != Token::number && now().kind != Token::word) expected(what);
    const Token token = take();
    return {token.spelling, token.value};
  }

  // Sets only the spelling, such as "head_.cmd_". resolve_references() and resolve_indicators()
  // follow it to a field and an offset.
  Reference take_path(const std::string& what) {
    Reference reference{take_word(what)};
    while (take_if(".")) reference.path += "." + take_word("a field's name");
    return reference;
  }

  // Whether a new declaration begins here. A field may be called "record" as well: then a colon
  // follows.
  bool starts_statement() const {
    static const char* const others[] = {"import", "const", "bytes"};
    // The word must also be the first on its line, so the same word further along a line ends
    // neither a body nor a skip.
    return now().starts_line && !next().is(":") &&
           (kDeclarations.contains(now().spelling) ||
            std::any_of(std::begin(others), std::end(others),
                        [&](const char* word) { return now().is(word); }));
  }

  void skip_to_next_statement() {
    do take();
    while (now().kind != Token::end && !starts_statement());
  }

  void statement() {
    if (now().is("import")) {
      parsed_.import_places.push_back(take().place);
      parsed_.imports.push_back(take_text("the path of a .ksb file in quotes"));
    } else if (take_if("const")) {
      const Place place = now().place;
      const std::string name = take_word("a name");
      take_sign("=");
      parsed_.constants.push_back({place, name, take_number("a number")});
    } else if (take_if("bytes")) {
      if (!take_if("print")) expected("'print'");
      // Holds until the next such statement. type() copies it into each byte field as that is
      // read, so fields further up keep what they had.
      bytes_print_hex_ = take_format();
    } else if (auto what = kDeclarations.find(now().spelling); what != kDeclarations.end()) {
      take();
      declaration(what->second);
    } else {
      throw Fault(now().place, quoted(now().spelling) +
                                   " starts nothing: expected record, union, message, config, "
                                   "fields, const, import or bytes");
    }
  }

  void declaration(Declaration::What what) {
    auto declared = std::make_unique<Declaration>();
    declared->what = what;
    declared->place = now().place;
    declared->name = take_word("a name");
    if (what == Declaration::message) indicators(*declared);
    // Extending is the same as spreading the other declaration's fields ahead of all members in
    // the braces.
    if (now().is("extends")) {
      const Place place = take().place;
      declared->members.push_back(spread(place));
    }
    take_sign("{");
    while (!take_if("}")) {
      // Without this test, a missing brace would make the next declaration look like a member, and
      // the fault would point there instead of at the one left open.
      if (now().kind == Token::end || starts_statement()) {
        throw Fault(declared->place, quoted(declared->name) + " has no closing '}'");
      }
      declared->members.push_back(what == Declaration::union_ ? case_member() : member());
    }
    parsed_.declarations.push_back(std::move(declared));
  }

  // "(version in head_.version_, size in head_.pkg_len_)"
  void indicators(Declaration& message) {
    take_sign("(");
    do {
      const bool is_version = now().is("version");
      if (!is_version && !now().is("size")) expected("'version in' or 'size in'");
      take();
      if (!take_if("in")) expected("'in'");
      (is_version ? message.version_in : message.size_in) = take_path("a field's name");
    } while (take_if(","));
    take_sign(")");
  }

  Field spread(const Place& place) {
    Field field;
    field.place = place;
    field.is_spread = true;
    field.type_name = take_word("the name of a record or of shared fields");
    return field;
  }

  Field member() {
    const Place place = now().place;
    if (take_if("...")) return spread(place);
    Field field;
    field.place = place;
    field.name = take_word("a field's name");
    // `u8 cnt_` ends up here and is answered with `cnt_: u8`. A field that is itself called u8
    // passes, since a colon follows it and not a word.
    if (kNumbers.contains(field.name) && now().kind == Token::word) {
      throw Fault(place, "the name comes first: " + quoted(now().spelling + ": " + field.name));
    }
    take_sign(":");
    // The type comes first because modifiers() builds on it: "if" looks at the shape, and "print"
    // replaces the format that type() gave to a byte.
    type(field);
    modifiers(field);
    return field;
  }

  // `3 =>` covers 3 to 3, `3..7 =>` covers 3 to 7, and `any =>` covers 0 to UINT64_MAX. Both ends
  // belong to the range.
  Field case_member() {
    uint64_t first = 0;
    uint64_t last = UINT64_MAX;
    if (!take_if("any")) {
      first = last = take_number("a selector, or 'any',");
      if (take_if("..")) last = take_number("the last selector");
    }
    take_sign("=>");
    Field field = member();
    field.first = first;
    field.last = last;
    return field;
  }

  void type(Field& field) {
    const std::string name = take_word("a type");
    if (name == "text") {
      field.kind = Kind::text;
      take_sign("[");
      field.text_size = take_amount("the size of the text");
      take_sign("]");
    } else if (auto number = kNumbers.find(name); number != kNumbers.end()) {
      field.kind = number->second;
    } else {
      field.type_name = name;
    }
    // The brackets after "text" are used up by now, so a second pair makes an array: `text[16][4]`
    // is four texts of size 16.
    if (take_if("[")) {
      array(field);
      take_sign("]");
    }
    const bool is_byte = field.kind == Kind::u8 || field.kind == Kind::i8;
    if (is_byte) field.prints_hex = bytes_print_hex_;
  }

  // "16", "MAX_NUM" or "cnt_ <= 16"
  void array(Field& field) {
    field.shape = Shape::fixed;
    // One token before the bracket is a fixed number of elements, as in `MAX_NUM]`. In `cnt_ <=
    // 16` or `head_.cnt_ <= 16` something else follows the first word, so that is a count with its
    // bound.
    if (now().kind == Token::number || next().is("]")) {
      field.capacity = take_amount("the number of elements");
      return;
    }
    field.shape = Shape::counted;
    field.count = take_path("the number of elements, or its count and bound");
    take_sign("<=");
    field.capacity = take_amount("the bound of " + quoted(field.count.path));
  }

  void modifiers(Field& field) {
    // A word before a colon is the name of the next field, even if that is called "note" or
    // "since".
    while (!next().is(":")) {
      if (take_if("selected")) {
        if (!take_if("by")) expected("'by'");
        field.selector = take_path("a field's name");
      } else if (take_if("sized")) {
        if (!take_if("by")) expected("'by'");
        field.sized_by = take_path("a field's name");
      } else if (take_if("if")) {
        if (field.shape != Shape::single) throw Fault(field.place, "an array can't have an 'if'");
        field.shape = Shape::optional;
        field.count = take_path("a field's name");
      } else if (take_if("since")) {
        field.since = take_number("a version");
      } else if (take_if("print")) {
        field.prints_hex = take_format();
      } else if (take_if("=")) {
        field.initial = initial();
      } else if (take_if("note")) {
        field.note = take_text("a text in quotes");
      } else if (now().kind == Token::word && !now().starts_line) {
        // A stray word on the same line is taken for a wrong modifier. On a new line it ends the
        // field, and the caller judges it.
        throw Fault(now().place, quoted(now().spelling) +
                                     " says nothing about a field: expected selected by, sized "
                                     "by, if, since, print, = or note");
      } else {
        return;
      }
    }
  }

  bool take_format() {
    if (take_if("hex")) return true;
    if (take_if("decimal")) return false;
    expected("'hex' or 'decimal'");
  }

  Default initial() {
    Default value;
    value.is_text = now().kind == Token::text;
    if (value.is_text) {
      value.text = take().spelling;
    } else {
      const bool negative = take_if("-");
      const uint64_t number = take_number("a number or a text in quotes");
      // Negates without a sign, where wrapping is defined: for -5, 0 - 5 gives 2^64 - 5, which the
      // cast turns into -5. The lowest int64_t works too, although its positive counterpart
      // wouldn't fit.
      value.number = static_cast<int64_t>(negative ? 0 - number : number);
    }
    return value;
  }

  std::vector<Token> tokens_;
  size_t at_ = 0;
  std::vector<std::string>& faults_;
  Parsed parsed_;
  // Each file has its own parser, so a file starts with hex again, whatever its imports chose.
  bool bytes_print_hex_ = true;
};

}  // namespace

// Faults in a statement are caught inside Parser. Only one from read_tokens() gets here, and then
// nothing of the file is kept. An empty result can also come from an empty file, so callers have
// to look at `faults`.
Parsed parse(const std::string& file, std::string_view content, std::vector<std::string>& faults) {
  try {
    return Parser(read_tokens(file, content), faults).parse();
  } catch (const Fault& fault) {
    faults.push_back(fault.what());
    return {};
  }
}

}  // namespace ksbc
