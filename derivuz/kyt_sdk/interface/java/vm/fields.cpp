// Only one thread uses a reader or a writer. But the writers of all threads share the ids in the
// KeptClass. A writer that finds no id there looks it up and stores it. Two writers may do so at
// once, since both find the same id. It is good as long as the class is loaded, and the KeptClass
// keeps the class loaded.
#include "derivuz/kyt_sdk/interface/java/vm/fields.h"

#include <utility>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/interface/java/vm/text.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"

namespace kyt_sdk_impl::java {

Copy copy_of(JNIEnv* env, jstring text, TextEncoding encoding) {
  if (!text) return {};
  const jsize length = env->GetStringLength(text);
  std::u16string units(length, u'\0');
  env->GetStringRegion(text, 0, length, reinterpret_cast<jchar*>(units.data()));
  std::string bytes = encode(std::move(units), encoding);
  return {false, bytes.size() / unit_size(encoding), std::move(bytes) + '\0'};
}

Fields::Fields(JNIEnv* env, jobject object)
    : env_(env),
      object_(object),
      found_class_(env && object ? local(env, env->GetObjectClass(object)) : nullptr),
      class_(found_class_.get()),
      ok_(class_) {}

Fields::Fields(JNIEnv* env, jobject object, jclass known_class)
    : env_(env), object_(object), class_(known_class), ok_(object) {}

bool Fields::has(const char* name, const char* signature) const {
  if (!ok_) return false;
  if (env_->GetFieldID(class_, name, signature)) return true;
  env_->ExceptionClear();
  return false;
}

jfieldID Fields::find(const char* name, const char* signature) {
  if (!ok_) return nullptr;
  if (const jfieldID field = env_->GetFieldID(class_, name, signature)) return field;
  env_->ExceptionClear();
  SDK_LOG_LIMITED(kLogError, "fail to get filed id of %s, sig: %s", name, signature);
  ok_ = false;
  return nullptr;
}

uint32_t FieldReader::number(const char* name) {
  const jfieldID field = find(name, "I");
  return field ? env_->GetIntField(object_, field) : 0;
}

uint64_t FieldReader::long_number(const char* name) {
  const jfieldID field = find(name, "J");
  return field ? env_->GetLongField(object_, field) : 0;
}

Local<jobject> FieldReader::object(const char* name, const char* signature) {
  const jfieldID field = find(name, signature);
  if (!field) return nullptr;
  Local<jobject> value = local(env_, env_->GetObjectField(object_, field));
  if (!value) SDK_LOG(kLogDebug, "filed_id(%s) is null", name);
  return value;
}

Copy FieldReader::text(const char* name, TextEncoding encoding) {
  return copy_of(env_, static_cast<jstring>(object(name, kStringSignature).get()), encoding);
}

Copy FieldReader::bytes(const char* name) {
  const Local<jobject> value = object(name, "[B");
  const auto array = static_cast<jbyteArray>(value.get());
  if (!array) return {};
  const size_t length = env_->GetArrayLength(array);
  Copy copy = {false, length, std::string(length + 1, '\0')};
  env_->GetByteArrayRegion(array, 0, length, reinterpret_cast<jbyte*>(copy.bytes.data()));
  return copy;
}

FieldWriter::FieldWriter(JNIEnv* env, const KeptClass& kept, Local<jobject> made)
    : Fields(env, made.get(), kept.get()), made_(std::move(made)), known_ids_(&kept.field_ids()) {}

// Returns the id of the field that is set next. To look a field up takes longer than to set it, so
// the ids are kept.
jfieldID FieldWriter::next_field(const char* name, const char* signature) {
  if (!ok_ || !known_ids_) return find(name, signature);
  std::atomic<jfieldID>& known = known_ids_->at(fields_set_++);
  if (!known) known = find(name, signature);
  return known;
}

FieldWriter& FieldWriter::set(jfieldID field, jobject value) {
  if (field && value) {
    env_->SetObjectField(object_, field, value);
  } else {
    ok_ = false;
  }
  return *this;
}

FieldWriter& FieldWriter::number(const char* name, uint32_t value) {
  if (const jfieldID field = next_field(name, "I")) env_->SetIntField(object_, field, value);
  return *this;
}

FieldWriter& FieldWriter::long_number(const char* name, uint64_t value) {
  if (const jfieldID field = next_field(name, "J")) env_->SetLongField(object_, field, value);
  return *this;
}

FieldWriter& FieldWriter::text(const char* name, const char* text, TextEncoding encoding) {
  const jfieldID field = next_field(name, kStringSignature);
  if (!field) return *this;
  const size_t size = text ? UserText::length(encoding, text) * unit_size(encoding) : 0;
  const std::u16string units = decode({text, size}, encoding);
  const Local<jstring> value =
      local(env_, env_->NewString(reinterpret_cast<const jchar*>(units.data()), units.size()));
  if (!value) SDK_LOG_LIMITED(kLogError, "fail to new utf string");
  return set(field, value.get());
}

FieldWriter& FieldWriter::bytes(const char* name, const void* bytes, size_t length) {
  const jfieldID field = next_field(name, "[B");
  if (!field) return *this;
  const Local<jbyteArray> array = local(env_, env_->NewByteArray(bytes ? length : 0));
  if (!array) {
    SDK_LOG_LIMITED(kLogError, "fail to new byte array with len: %zu", length);
  } else if (bytes && length > 0) {
    env_->SetByteArrayRegion(array.get(), 0, length, static_cast<const jbyte*>(bytes));
  }
  return set(field, array.get());
}

FieldWriter& FieldWriter::object(const char* name, const KeptClass& its_class, jobject value) {
  return set(next_field(name, its_class.signature().c_str()), value);
}

}  // namespace kyt_sdk_impl::java
