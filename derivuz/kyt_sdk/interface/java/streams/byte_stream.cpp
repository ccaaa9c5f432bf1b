#include "derivuz/kyt_sdk/interface/java/streams/byte_stream.h"

#include <algorithm>
#include <cstddef>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/interface/java/vm/fields.h"

namespace kyt_sdk_impl::java {

int32_t YufSdkByteStreamJni::construct(JNIEnv* env, jobject stream) {
  const auto fail = [](const char* reason, StreamError error) {
    SDK_LOG_BARE_LIMITED(kLogError, "[kyt_sdk_impl::YufSdkByteStreamJni::construct] %s", reason);
    return error;
  };
  if (!stream) return fail("NULL obj", kNoObject);
  FieldReader fields(env, stream);
  if (!fields.ok()) return fail("Fail to get cls", kNoStreamClass);
  array_ = fields.object("data_", "[B");
  if (!fields.ok()) return fail("Fail to get bs data", kNoStreamData);
  offset_ = fields.number("offset_");
  if (!fields.ok()) return fail("Fail to get bs offset", kNoStreamOffset);
  capacity_ = fields.number("capacity_");
  if (!fields.ok()) return fail("Fail to get bs capacity", kNoStreamCapacity);

  env_ = env;
  len_ = array_ ? env->GetArrayLength(static_cast<jarray>(array_.get())) : 0;
  if (len_ == capacity_ && offset_ >= 0 && offset_ <= capacity_) return 0;
  SDK_LOG_LIMITED(kLogError, "length error, len_: %d, offset_: %d, capacity_: %d", len_, offset_,
                  capacity_);
  return kWrongStreamLength;
}

int32_t YufSdkByteStreamJni::open(JNIEnv* env, jobject stream, const StreamNames& names,
                                  size_t size, bool is_input) {
  if (const int32_t result = construct(env, stream); result != 0) {
    SDK_LOG_LIMITED(kLogError, "Fail to reflect %s", names.unreadable);
    return result;
  }
  const size_t written = offset_;
  const size_t free = capacity_ - offset_;
  if (is_input ? written == size : free >= size) return 0;
  SDK_LOG_LIMITED(kLogError,
                  "fail to reflect %s, len_: %d, offset_: %d, capacity_: %d, sizeof(%s): %zu",
                  names.wrong_size, len_, offset_, capacity_, names.record, size);
  return kWrongStreamLength;
}

int32_t YufSdkByteStreamJni::read_input(JNIEnv* env, jobject stream, const StreamNames& names,
                                        void* record, size_t size) {
  if (const int32_t result = open(env, stream, names, size, true); result != 0) return result;
  env->GetByteArrayRegion(static_cast<jbyteArray>(array_.get()), 0, size,
                          static_cast<jbyte*>(record));
  return 0;
}

int32_t YufSdkByteStreamJni::open_output(JNIEnv* env, jobject stream, const StreamNames& names,
                                         size_t size) {
  return open(env, stream, names, size, false);
}

void YufSdkByteStreamJni::write_part(const void* record, size_t offset, size_t size) {
  env_->SetByteArrayRegion(static_cast<jbyteArray>(array_.get()), offset, size,
                           static_cast<const jbyte*>(record) + offset);
}

void YufSdkByteStreamJni::write(const YufSdkServerPacketList& list) {
  constexpr size_t kFirst = offsetof(YufSdkServerPacketList, packets);
  write_part(&list, 0, kFirst);
  for (uint32_t i = 0; i < list.packet_cnt; ++i) {
    write_part(&list, kFirst + i * sizeof(YufSdkServerPacket),
               offsetof(YufSdkServerPacket, packet) + list.packets[i].packet_len);
  }
}

void YufSdkByteStreamJni::write(const YufSdkLightFeatureResponse& feature) {
  constexpr size_t kData = offsetof(YufSdkLightFeatureResponse, feature_data);
  constexpr size_t kName = offsetof(YufSdkLightFeatureResponse, feature_name);
  write_part(&feature, 0, kData + feature.feature_data_len);
  write_part(&feature, kName, sizeof(feature) - kName);
}

void YufSdkByteStreamJni::write(const YufSdkTicket& ticket) {
  const size_t with_nul = std::max(uint32_t{ticket.ticket_len}, 1u);
  write_part(&ticket, 0, offsetof(YufSdkTicket, ticket) + with_nul);
}

}  // namespace kyt_sdk_impl::java
