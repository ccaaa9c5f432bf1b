// In Java, the functions of the server API take each record in a yufsdk.YufSdkByteStream. Its field
// data_ is an array with the bytes of the C record, capacity_ is the length of that array, and
// offset_ is the number of bytes that the game has written into it.
//
//   return with_streams(env, __yuf_sdk_server_get_ticket, player, ticket);
//
// calls the C function with copies of the records. The records that this function takes as const
// are inputs: offset_ must be exactly the record's size, but the array may be longer. All others
// are outputs. They are copied to the start of the array, but only the bytes that the function has
// filled. Their offset_ should be 0: a stream without room for the whole record behind offset_ is
// refused.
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

// Names for the log. Some streams have two names, one for each kind of error.
struct StreamNames {
  const char* unreadable;  // the stream's name if it can't be read
  const char* wrong_size;  // the stream's name if its size is wrong
  const char* record;
};

// Defined in server_api.cpp for each record.
template <class Record>
extern const StreamNames kStreamNames;

class YufSdkByteStreamJni {
 public:
  // The first function copies an input into `record`. The second one checks that the stream has
  // room for an output. Both return 0 or a StreamError.
  int32_t read_input(JNIEnv* env, jobject stream, const StreamNames& names, void* record,
                     size_t size);
  int32_t open_output(JNIEnv* env, jobject stream, const StreamNames& names, size_t size);

  // These copy an output into the stream's array, but only the bytes that the function has filled.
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

// A stream, and the copy of its record. `Argument` is const for an input.
//
// The copy of an output isn't cleared before the function is called, as some outputs have 200 KB.
// So the function must set the lengths in its outputs, also when it fails: close() relies on them.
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

// Calls the function with the records of the streams, and returns its result. If a stream is wrong,
// the function isn't called, and the result is the StreamError of the first such stream.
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
