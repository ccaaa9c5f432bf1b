// Where the library's files go.
//
// The code, the settings and the log name the library's files by drive paths, such as
// C:\TEMP\kytsdk_cfg\. On Linux, all drives are one folder, the drive root: C:\TEMP\a\b and
// D:\TEMP\a\b are both <root>/TEMP/a/b. C:\Temp is the same folder as C:\TEMP.
//
// The drive root is KYT_SDK_ROOT if that variable is set, or else .kyt_sdk in the home folder of
// the process's user. A set-uid program ignores its environment, which another user has chosen.
#pragma once

#include <string>
#include <string_view>

namespace QOL_OS {

// Returns the drive root. It is found only once: a game may change its environment later, and
// reading that at the same time can crash. Throws std::bad_alloc if the system has no memory or no
// descriptor left to find the home folder.
std::string drive_root();

// Lets a test set a root of its own. Null brings the process's root back. Returns the root that was
// set before, or null. The text is not copied: it must live as long as the process.
const char* set_drive_root(const char* root);

// Returns the path by which the system knows a file. The functions of os/ call it on every path
// that they get. Call it before you give a path to any other function. A native absolute path stays
// as it is, so calling it twice does no harm.
std::string native_path(std::string_view path);

}  // namespace QOL_OS
