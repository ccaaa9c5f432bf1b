// Downloads files from http and https URLs. Redirects aren't followed.
//
// An https server must show a certificate for its name, signed by one of the system's authorities.
// If the variable SSL_CERT_FILE names a file, the authorities in this file count instead.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace kyt_sdk_impl::KytSdkHttpClient {

// Takes the next piece of a body. False ends the download.
using Writer = std::function<bool(std::string_view piece)>;

// Takes no longer than the setting curl_config_ allows. If request_timeout_ is 0 there, gives a
// silent server up after a minute. Ends early if the thread is interrupted. Returns 0,
// kHttpNotStarted or kDownloadFailed. Sets `*timed_out` if the time was up.
//
// The server's status code doesn't matter: an error page is written like a file. The caller notices
// by the file's id that it is the wrong one.
int32_t download_file(const std::string& url, const Writer& write, bool* timed_out);

// Scheme, host and port of a URL, with its user name and password if it has them: log lines must
// not show this text.
std::string server_of(const std::string& url);

// The URL without its user name and password, for log lines.
std::string without_login(std::string url);

}  // namespace kyt_sdk_impl::KytSdkHttpClient
