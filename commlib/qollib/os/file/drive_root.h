// Where the library's files go.
//
// Paths such as C:\TEMP\kytsdk_cfg\ name places below one folder, the drive root:
// KYT_SDK_ROOT when that is set, else .kyt_sdk in the home folder of the process's
// user. C:\TEMP\a\b is <root>/TEMP/a/b, and C:\Temp is the same folder.
#pragma once

#include <string>
#include <string_view>

namespace QOL_OS {

// std::bad_alloc when the system lacks the memory or the descriptors to find the home folder.
std::string drive_root();

// The path that the system knows a file by. The functions of os/ call it on every
// path they are given; call it yourself before handing a path to anybody else.
// Native absolute paths pass unchanged, so calling it twice does no harm.
std::string native_path(std::string_view path);

}  // namespace QOL_OS
