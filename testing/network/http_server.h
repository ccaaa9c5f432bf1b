// HttpServer: a web server on a loopback address of its own, for tests and for the demo.
//
//   HttpServer web(HttpServer::kHttps);
//   web.trust();
//   download(web.serve("words.txt", "12 bad 1\n"));
//
// What it doesn't have is answered with 404.
#pragma once

#include <atomic>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

#include "testing/network/loopback_tcp.h"

struct ssl_ctx_st;

class HttpServer {
 public:
  enum Scheme { kHttp, kHttps };

  // With kHttps it signs itself a certificate, for its own address unless another is given.
  explicit HttpServer(Scheme scheme = kHttp, const std::string& certified_ip = "");
  ~HttpServer();

  // Makes the certificate the one authority of this process and its children: SSL_CERT_FILE, in
  // the drive root. Call it before the library's threads start.
  void trust() const;

  std::string url(const std::string& path) const;

  // These give the URL.
  std::string serve(const std::string& path, const std::string& content);
  std::string stall(const std::string& path);  // begins to answer, and never ends
  std::string redirect(const std::string& path, const std::string& to_url);

  // Requests so far.
  int requests() const { return requests_; }

 private:
  struct Page {
    std::string bytes;
    bool stalls = false;
  };

  std::string put(const std::string& path, Page page);
  Page find(const std::string& request);
  void accept_all();
  void answer(LoopbackSocket& peer);

  LoopbackListener listener_;
  std::string certificate_;
  std::shared_ptr<ssl_ctx_st> tls_;  // null with kHttp
  std::atomic<int> requests_{0};

  std::mutex mutex_;
  std::map<std::string, Page> pages_;  // guarded by the mutex

  struct Connection {
    LoopbackSocket socket;
    std::thread thread;
  };
  std::list<Connection> connections_;  // the acceptor's, while it runs
  std::atomic<bool> finished_{false};
  std::thread acceptor_;
};
