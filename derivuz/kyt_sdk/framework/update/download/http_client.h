// Fetches what an http or https URL names. No redirect is followed.
//
// An https server must show a certificate for its name, signed by one of the system's authorities,
// or by one of those in the file SSL_CERT_FILE when that variable is set.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace kyt_sdk_impl::KytSdkHttpClient {

// Takes the next piece of a body. False ends the download.
using Writer = std::function<bool(std::string_view piece)>;

// Blocks for at most the times of curl_config_, or until the thread is interrupted. The body is
// written whatever the status is: the file's id tells whether it is the right one. 0,
// kHttpNotStarted or kDownloadFailed; `*timed_out` is set when the time was up.
int32_t download_file(const std::string& url, const Writer& write, bool* timed_out);

// Scheme, host and port of a URL.
std::string server_of(const std::string& url);

// A URL as log lines may show it.
std::string without_login(std::string url);

}  // namespace kyt_sdk_impl::KytSdkHttpClient
