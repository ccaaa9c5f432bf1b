// What the declarations of the other headers need. There is nothing to use in here.
#ifndef KYT_SDK_DECLARATIONS_H
#define KYT_SDK_DECLARATIONS_H

#include <stdint.h>

// The headers declare C functions between these two macros. So a shared library exports those that
// it defines, even if it is built with -fvisibility=hidden.
#ifdef __cplusplus
#define KYT_SDK_BEGIN_DECLARATIONS \
  extern "C" {                     \
  _Pragma("GCC visibility push(default)")
#define KYT_SDK_END_DECLARATIONS \
  _Pragma("GCC visibility pop")  \
  }
#else
#define KYT_SDK_BEGIN_DECLARATIONS _Pragma("GCC visibility push(default)")
#define KYT_SDK_END_DECLARATIONS _Pragma("GCC visibility pop")
#endif

// A record whose members follow each other without gaps. Copy a member before you take a
// reference or a pointer to it.
#define KYT_SDK_PACKED __attribute__((packed))

#endif
