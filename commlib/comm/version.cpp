/*
 * Appends the build's `KYT_VERSION` literal to a fixed prefix at compile time.
 */
#include "commlib/comm/version.h"

const char kBuildVersion[] = "derivuz-kyt_sdk-" KYT_VERSION;
