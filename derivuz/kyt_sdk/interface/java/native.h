// JAVA_NATIVE makes the export behind a native method that takes up to three objects, and returns
// an int:
//
//   int32_t send_event(const Call& call, jobject event);
//   JAVA_NATIVE(Java_game_Events_Send, send_event, event)
//
// Nothing that the function throws reaches the VM.
#pragma once

#include <jni.h>

#include "derivuz/kyt_sdk/interface/at_edge.h"

namespace kyt_sdk_impl::java {

struct Call {
  JNIEnv* env;
  jobject self;
  const char* name;  // of the export, for the log
};

}  // namespace kyt_sdk_impl::java

#define JAVA_NATIVE(symbol, function, ...)                                                  \
  extern "C" JNIEXPORT jint symbol(JNIEnv* env,                                             \
                                   jobject self __VA_OPT__(JAVA_OBJECTS_3_(__VA_ARGS__))) { \
    return at_edge(                                                                         \
        [&] {                                                                               \
          return function(Call{env, self, #symbol} __VA_OPT__(, ) __VA_ARGS__);             \
        },                                                                                  \
        #symbol);                                                                           \
  }

// JAVA_OBJECTS_3_(player, info) is `, jobject player, jobject info`.
#define JAVA_OBJECTS_3_(first, ...) , jobject first __VA_OPT__(JAVA_OBJECTS_2_(__VA_ARGS__))
#define JAVA_OBJECTS_2_(first, ...) , jobject first __VA_OPT__(, jobject __VA_ARGS__)
