// Where the library's files go.
//
// Paths such as C:\TEMP\kytsdk_cfg\ name places below one folder, the drive root:
// KYT_SDK_ROOT when that is set, else .kyt_sdk in the home folder of the process's
// user. A set-uid program takes neither from its environment: somebody else has chosen that.
// C:\TEMP\a\b is <root>/TEMP/a/b, and C:\Temp is the same folder.
#pragma once

#include <string>
#include <string_view>

namespace QOL_OS {

// Found once: the game may change its environment later, and who reads that meanwhile can crash.
// std::bad_alloc when the system lacks the memory or the descriptors to find the home folder.
std::string drive_root();

// Tests put a folder of their own in its place; null brings the process's back. Its path stays
// readable for good. Gives the one that was set before.
const char* set_drive_root(const char* root);

// The path that the system knows a file by. The functions of os/ call it on every
// path they are given; call it yourself before handing a path to anybody else.
// Native absolute paths pass unchanged, so calling it twice does no harm.
std::string native_path(std::string_view path);

}  // namespace QOL_OS
