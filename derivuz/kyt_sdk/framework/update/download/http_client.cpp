#include "derivuz/kyt_sdk/framework/update/download/http_client.h"

#include <curl/curl.h>

#include <algorithm>
#include <chrono>
#include <memory>
#include <utility>

#include "commlib/qollib/os/net/socket.h"
#include "commlib/qollib/os/process.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"

namespace kyt_sdk_impl::KytSdkHttpClient {
namespace {

size_t write_body(char* bytes, size_t, size_t count, void* write) {
  return (*static_cast<const Writer*>(write))({bytes, count}) ? count : 0;
}

// Unlike libcurl's own sockets, these aren't inherited by the game's child processes.
curl_socket_t open_socket(void*, curlsocktype, curl_sockaddr* address) {
  return QOL_OS::socket(address->family, address->socktype, address->protocol);
}

// libcurl refuses a limit of more than 24 days, and no download would start.
long time_limit(uint32_t seconds) {
  constexpr std::chrono::seconds kLongest = std::chrono::days(24);
  return std::min<long>(seconds, kLongest.count());
}

bool set_options(CURL* transfer, const std::string& url, const Writer& write) {
  bool all_set = true;
  const auto set = [&](CURLoption option, auto value) {
    all_set &= curl_easy_setopt(transfer, option, value) == CURLE_OK;
  };
  set(CURLOPT_URL, url.c_str());
  set(CURLOPT_PROTOCOLS_STR, "http,https");
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_QUICK_EXIT, 1L);  // a transfer that is given up doesn't wait for the name server
  set(CURLOPT_CONNECTTIMEOUT, time_limit(KytSdkFramework::get_http_connect_timeout()));
  set(CURLOPT_TIMEOUT, time_limit(KytSdkFramework::get_http_request_timeout()));
  set(CURLOPT_OPENSOCKETFUNCTION, open_socket);
  set(CURLOPT_WRITEFUNCTION, write_body);
  set(CURLOPT_WRITEDATA, &write);
  if (const char* authorities = QOL_OS::getenv("SSL_CERT_FILE"); authorities && *authorities) {
    set(CURLOPT_CAINFO, authorities);
    set(CURLOPT_CAPATH, static_cast<const char*>(nullptr));
  }
  return all_set;
}

curl_off_t bytes_arrived(CURL* transfer) {
  curl_off_t bytes = 0;
  curl_easy_getinfo(transfer, CURLINFO_SIZE_DOWNLOAD_T, &bytes);
  return bytes;
}

// Returns for how long a server may be silent: a minute, or as long as a download may take if that
// is longer. The minute is for downloads without a limit: a silent server must not keep the thread
// from its other work, such as to look up the proxies' addresses.
QOL_Time_Value longest_silence() {
  return QOL_Time_Value(std::max(60L, time_limit(KytSdkFramework::get_http_request_timeout())));
}

// Does the same as curl_easy_perform(), but ends when the thread is interrupted, or when the server
// is silent for too long.
CURLcode perform(CURL* transfer) {
  const std::unique_ptr<CURLM, decltype(&curl_multi_cleanup)> driver(curl_multi_init(),
                                                                     curl_multi_cleanup);
  if (curl_multi_add_handle(driver.get(), transfer) != CURLM_OK) return CURLE_FAILED_INIT;
  const QOL_Time_Value patience = longest_silence();
  QOL_Time_Value deadline = QOL_OS::get_uptime() + patience;
  curl_off_t arrived = 0;
  int running = 0;
  while (curl_multi_perform(driver.get(), &running) == CURLM_OK && running > 0 &&
         QOL_OS::get_uptime() < deadline && !QOL_OS::interrupted()) {
    curl_multi_poll(driver.get(), nullptr, 0, QOL_OS::kInterruptionLook.count(), nullptr);
    const curl_off_t before = std::exchange(arrived, bytes_arrived(transfer));
    if (arrived != before) deadline = QOL_OS::get_uptime() + patience;
  }
  int further_messages = 0;
  const CURLMsg* const end = curl_multi_info_read(driver.get(), &further_messages);
  const bool is_silent = QOL_OS::get_uptime() >= deadline;
  const CURLcode result = end         ? end->data.result
                          : is_silent ? CURLE_OPERATION_TIMEDOUT
                                      : CURLE_ABORTED_BY_CALLBACK;
  curl_multi_remove_handle(driver.get(), transfer);
  return result;
}

}  // namespace

int32_t download_file(const std::string& url, const Writer& write, bool* timed_out) {
  const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> transfer(curl_easy_init(),
                                                                     curl_easy_cleanup);
  if (!transfer || !set_options(transfer.get(), url, write)) {
    SDK_LOG(kLogError, "fail to init libcurl");
    return kHttpNotStarted;
  }
  const CURLcode result = perform(transfer.get());
  if (result == CURLE_OK) return 0;
  *timed_out = result == CURLE_OPERATION_TIMEDOUT;
  SDK_LOG(kLogError, "curl_easy_perform() failed: %s", curl_easy_strerror(result));
  return kDownloadFailed;
}

std::string server_of(const std::string& url) {
  const size_t scheme_end = url.find("://");
  return scheme_end == url.npos ? "" : url.substr(0, url.find('/', scheme_end + 3));
}

// Hides everything up to the last '@', since the URL may be malformed, with a '/' in its password.
std::string without_login(std::string url) {
  const size_t end = url.rfind('@');
  if (end == url.npos) return url;
  const size_t scheme_end = url.find("://");
  const size_t start = scheme_end == url.find(':') && scheme_end < end ? scheme_end + 3 : 0;
  return url.replace(start, end - start, "***");
}

}  // namespace kyt_sdk_impl::KytSdkHttpClient
