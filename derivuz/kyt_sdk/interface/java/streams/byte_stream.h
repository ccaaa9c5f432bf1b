// Java's form of the server API passes each record in a yufsdk.YufSdkByteStream: the bytes of the C
// record in an array.
//
//   return with_streams(env, __yuf_sdk_server_get_ticket, player, ticket);
//
// calls the C function with copies of the records. Those that it takes as const are inputs, which
// must fill their stream exactly. The others are outputs: what was filled of them is copied to the
// start of their stream's array, and the rest of that stays as it is.
#pragma once

#include <memory>
#include <tuple>
#include <type_traits>

#include "derivuz/kyt_sdk/interface/java/vm/references.h"
#include "include/kyt_sdk/server_api.h"

namespace kyt_sdk_impl::java {

enum StreamError : int32_t {
  kNoEnvironment = 20002,
  kNoVm = 20003,
  kNoObject = 20004,
  kNoStreamClass = 20005,
  kNoStreamData = 20006,
  kNoStreamOffset = 20007,
  kNoStreamCapacity = 20008,
  kWrongStreamLength = 20009,
};

// What the log calls a stream that can't be read, and one whose size is wrong; and its record.
struct StreamNames {
  const char* unreadable;
  const char* wrong_size;
  const char* record;
};

// Whoever passes a record gives these.
template <class Record>
extern const StreamNames kStreamNames;

class YufSdkByteStreamJni {
 public:
  // Both answer 0 or a StreamError.
  int32_t read_input(JNIEnv* env, jobject stream, const StreamNames& names, void* record,
                     size_t size);
  int32_t open_output(JNIEnv* env, jobject stream, const StreamNames& names, size_t size);

  void write(const YufSdkServerPacketList& list);
  void write(const YufSdkLightFeatureResponse& feature);
  void write(const YufSdkTicket& ticket);

 private:
  int32_t construct(JNIEnv* env, jobject stream);
  int32_t open(JNIEnv* env, jobject stream, const StreamNames& names, size_t size, bool is_input);
  void write_part(const void* record, size_t offset, size_t size);

  JNIEnv* env_ = nullptr;
  Local<jobject> array_;
  int32_t len_ = 0;
  int32_t offset_ = 0;
  int32_t capacity_ = 0;
};

// A stream and our copy of its record, which is const for an input. The copy of an output isn't
// cleared, as some have 200 KB: whatever a function answers, it has set the lengths in its outputs.
template <class Argument>
class RecordStream {
  using Record = std::remove_const_t<Argument>;
  static constexpr bool kIsInput = std::is_const_v<Argument>;

 public:
  int32_t open(JNIEnv* env, jobject stream) {
    return kIsInput ? stream_.read_input(env, stream, kStreamNames<Record>, get(), sizeof(Record))
                    : stream_.open_output(env, stream, kStreamNames<Record>, sizeof(Record));
  }

  Record* get() { return record_.get(); }

  void close() {
    if constexpr (!kIsInput) stream_.write(*record_);
  }

 private:
  YufSdkByteStreamJni stream_;
  std::unique_ptr<Record> record_ = std::make_unique_for_overwrite<Record>();
};

// The function's result, or the error of the first stream that is wrong.
template <class... Arguments, class... Objects>
int32_t with_streams(JNIEnv* env, int32_t (*function)(Arguments*...), Objects... objects) {
  if (!env) return kNoEnvironment;
  std::tuple<RecordStream<Arguments>...> streams;
  const auto call = [&](auto&... stream) {
    int32_t result = 0;
    if (((result = stream.open(env, objects)) || ...)) return result;
    result = function(stream.get()...);
    (stream.close(), ...);
    return result;
  };
  return std::apply(call, streams);
}

}  // namespace kyt_sdk_impl::java
