// HttpServer: a web server on a loopback address of its own, for tests and for the demo.
//
//   HttpServer web(HttpServer::kHttps);
//   web.trust();
//   download(web.serve("words.txt", "12 bad 1\n"));
//
// A path that it doesn't know is answered with 404.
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

  // With kHttps, the server signs its own certificate. It is made out to the server's address, or
  // to `certified_ip` for a test of a wrong one.
  explicit HttpServer(Scheme scheme = kHttp, const std::string& certified_ip = "");
  ~HttpServer();

  // Makes this process and its children trust the server's certificate, and no other one: it is
  // written into the drive root, and SSL_CERT_FILE names it. Call this before the library's threads
  // start, as they read the environment.
  void trust() const;

  std::string url(const std::string& path) const;

  // These add a page, and return its URL. A page of stall() never comes whole: the server sends
  // half of it, and then waits until the connection is closed.
  std::string serve(const std::string& path, const std::string& content);
  std::string stall(const std::string& path);
  std::string redirect(const std::string& path, const std::string& to_url);

  // Returns how many requests have been answered so far.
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
  std::list<Connection> connections_;  // only the acceptor uses these as long as it runs
  std::atomic<bool> finished_{false};
  std::thread acceptor_;
};
