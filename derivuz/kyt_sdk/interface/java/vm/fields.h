// Reads and writes the fields of Java objects by their names.
//
//   FieldReader fields(env, request);
//   const uint32_t level = fields.number("role_level");
//   const Copy name = fields.text("role_name");
//   if (!fields.ok()) return kHostCallFailed;
//
//   FieldWriter verdict(env, verdict_class);
//   if (!verdict.number("lable", 100).text("check_desc", "clean").ok()) return kCallFailed;
//
// After the first failure, a reader or writer does nothing more, and ok() is false. The failure is
// logged, unless there was no object at all. Neither leaves a Java exception pending. Java's arrays
// and texts are copied, so the VM can move them at any time.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "derivuz/kyt_sdk/interface/java/vm/references.h"
#include "derivuz/kyt_sdk/uic/engine/characters/text_encoding.h"

namespace kyt_sdk_impl::java {

inline constexpr char kStringSignature[] = "Ljava/lang/String;";

// A copy of a String or a byte[]. If Java has null there, the copy is empty.
struct Copy {
  bool is_null = true;
  size_t length = 0;  // in bytes, or in 16-bit units if the copy is UTF-16

  // The string's last character is a NUL. With the one that each std::string has behind its end,
  // these are the two bytes that end a text in UTF-16.
  std::string bytes = std::string(1, '\0');

  const char* c_str() const { return bytes.c_str(); }
};

Copy copy_of(JNIEnv* env, jstring text, TextEncoding encoding = TextEncoding::kUtf8);

// The base of FieldReader and FieldWriter.
class Fields {
 public:
  // Returns whether there is an object, and whether all went well with its fields so far.
  bool ok() const { return ok_; }

  JNIEnv* env() const { return env_; }
  jobject get() const { return object_; }

  // Returns whether the object has a field. If it hasn't, nothing is logged, and ok() stays true.
  bool has(const char* name, const char* signature) const;

 protected:
  Fields(JNIEnv* env, jobject object);
  Fields(JNIEnv* env, jobject object, jclass known_class);

  jfieldID find(const char* name, const char* signature);

  JNIEnv* const env_;
  const jobject object_;
  const Local<jclass> found_class_;
  const jclass class_;
  bool ok_;
};

class FieldReader : public Fields {
 public:
  FieldReader(JNIEnv* env, jobject object) : Fields(env, object) {}

  uint32_t number(const char* name);       // a Java int
  uint64_t long_number(const char* name);  // a Java long
  Copy text(const char* name, TextEncoding encoding = TextEncoding::kUtf8);
  Copy bytes(const char* name);
  Local<jobject> object(const char* name, const char* signature);
};

class FieldWriter : public Fields {
 public:
  FieldWriter(JNIEnv* env, jobject object) : Fields(env, object) {}

  // Makes an object of the class. Set the same fields in the same order on all objects of a
  // KeptClass, since it keeps the ids of the fields in that order.
  FieldWriter(JNIEnv* env, const KeptClass& kept) : FieldWriter(env, kept, kept.make(env)) {}

  FieldWriter& number(const char* name, uint32_t value);
  FieldWriter& long_number(const char* name, uint64_t value);
  FieldWriter& text(const char* name, const char* text,  // null is empty
                    TextEncoding encoding = TextEncoding::kUtf8);
  FieldWriter& bytes(const char* name, const void* bytes, size_t length);
  FieldWriter& object(const char* name, const KeptClass& its_class, jobject value);

 private:
  FieldWriter(JNIEnv* env, const KeptClass& kept, Local<jobject> made);

  jfieldID next_field(const char* name, const char* signature);
  FieldWriter& set(jfieldID field, jobject value);

  Local<jobject> made_;
  KeptClass::FieldIds* known_ids_ = nullptr;
  size_t fields_set_ = 0;
};

}  // namespace kyt_sdk_impl::java
