// The self check: can the text check find dirty words here, without the backend? Ask before you
// let players write, or from a health check.
//
//   const KytSdkSelfCheckInterf* checks = kyt_sdk_get_self_check_interf();  // after the start
//   ...
//   const KytSdkSelfCheckResult state = checks->check_uic_plugin_ready();
//   if (state.code != KYT_SDK_SELF_CHECK_READY) puts(state.text);
#ifndef KYT_SDK_SELF_CHECK_H
#define KYT_SDK_SELF_CHECK_H

#include "declarations.h"

KYT_SDK_BEGIN_DECLARATIONS

enum KytSdkSelfCheckCode {
  KYT_SDK_SELF_CHECK_READY = 0,        // or the settings have switched the self check off
  KYT_SDK_SELF_CHECK_NO_FOLDER = 403,  // C:\TEMP\kytsdk_cfg\ can't be read and written
  KYT_SDK_SELF_CHECK_NO_WORDS = 501,   // the vocabulary can't be read, is empty, or is being loaded
  KYT_SDK_SELF_CHECK_NO_TEXT_CHECK = 502,  // no getter of the text check has succeeded
  KYT_SDK_SELF_CHECK_FAILED = 503  // the check itself has failed: after a release, for example
};

typedef struct KytSdkSelfCheckResult {
  int32_t code;
  char text[256];  // says the same in words
} KytSdkSelfCheckResult;

typedef struct KytSdkSelfCheckInterf {
  KytSdkSelfCheckResult (*check_uic_plugin_ready)(void);
} KytSdkSelfCheckInterf;

// Returns null before the library was started.
const KytSdkSelfCheckInterf* kyt_sdk_get_self_check_interf(void);

KYT_SDK_END_DECLARATIONS

#endif
