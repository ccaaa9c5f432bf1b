/*
 * Serves prepared answers: put() stores the complete bytes of a response, and a request only
 * selects which of them are written. The acceptor thread gives each connection a thread of its
 * own, which runs answer() once. Pages can be added while the server runs, as put() and find()
 * share the mutex. With kHttps the same code reads and writes through a TLS layer above the
 * socket. The destructor must stop the acceptor before it touches the connections.
 */
#include "testing/network/http_server.h"

#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

#include <csignal>
#include <cstdlib>

#include "commlib/qollib/os/file/drive_root.h"
#include "testing/files/folder_files.h"

namespace {

// A developer's machine may have a web proxy, which couldn't reach our loopback addresses.
const int no_proxy = setenv("no_proxy", "*", 1);

// `status` may carry further header lines, as redirect() does with its Location. The length is
// that of the body alone: "12 bad 1\n" gives 9.
std::string response(const std::string& status, const std::string& body) {
  return "HTTP/1.1 " + status +
         "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
         body;
}

// Gives `tls` a certificate for this address, signed by itself. Returns it as PEM.
std::string certify(SSL_CTX* tls, const std::string& ip) {
  const std::shared_ptr<EVP_PKEY> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
  const std::shared_ptr<X509> owner(X509_new(), X509_free);
  X509* const certificate = owner.get();
  X509_set_version(certificate, X509_VERSION_3);
  // The certificate is valid from an hour ago until an hour from now, so a server that runs longer
  // fails its clients' checks.
  X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
  X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
  X509_NAME* const name = X509_get_subject_name(certificate);
  X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC,
                             reinterpret_cast<const unsigned char*>(ip.c_str()), -1, -1, 0);
  // Issuer and subject are the same, so a client can take this certificate as its own authority.
  X509_set_issuer_name(certificate, name);
  // For a URL with a numeric address, clients compare this extension, so the common name alone
  // wouldn't do.
  const std::shared_ptr<X509_EXTENSION> address(
      X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, ("IP:" + ip).c_str()),
      X509_EXTENSION_free);
  X509_add_ext(certificate, address.get(), -1);
  X509_set_pubkey(certificate, key.get());
  // The signature covers all the fields, so it must come after the last change to them.
  X509_sign(certificate, key.get(), EVP_sha256());
  SSL_CTX_use_certificate(tls, certificate);
  SSL_CTX_use_PrivateKey(tls, key.get());

  const std::shared_ptr<BIO> pem(BIO_new(BIO_s_mem()), BIO_free);
  PEM_write_bio_X509(pem.get(), certificate);
  char* text = nullptr;
  const size_t length = BIO_get_mem_data(pem.get(), &text);
  // Copies the text, which lies in the memory of `pem` and goes away with it.
  return {text, length};
}

}  // namespace

HttpServer::HttpServer(Scheme scheme, const std::string& certified_ip) {
  if (scheme == kHttps) {
    tls_.reset(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
    certificate_ =
        certify(tls_.get(), certified_ip.empty() ? listener_.address().ip_text() : certified_ip);
  }
  // Comes last, since the new thread reads tls_ without a lock.
  acceptor_ = std::thread([this] { accept_all(); });
}

HttpServer::~HttpServer() {
  // Set before the acceptor is woken, or it could see the old value and wait in accept() again.
  finished_ = true;
  listener_.stop_listening();
  acceptor_.join();
  for (Connection& connection : connections_) {
    // Wakes a thread that still reads, such as one with a stalled page. Otherwise the join could
    // wait for as long as the client keeps the connection.
    connection.socket.shutdown(SHUT_RDWR);
    connection.thread.join();
  }
}

void HttpServer::trust() const {
  write_files("C:\\", {{"authority.pem", certificate_}});
  setenv("SSL_CERT_FILE", QOL_OS::native_path("C:\\authority.pem").c_str(), 1);
}

std::string HttpServer::url(const std::string& path) const {
  const QOL_Sockaddr_In& address = listener_.address();
  return (tls_ ? "https://" : "http://") + address.ip_text() + ":" +
         std::to_string(address.port()) + "/" + path;
}

std::string HttpServer::serve(const std::string& path, const std::string& content) {
  return put(path, {response("200 OK", content)});
}

std::string HttpServer::stall(const std::string& path) {
  // The header promises 20000 bytes, but only the first 10000 of the response are kept, header
  // included. So the client goes on waiting for the rest.
  return put(path, {response("200 OK", std::string(20000, 'x')).substr(0, 10000), true});
}

std::string HttpServer::redirect(const std::string& path, const std::string& to_url) {
  return put(path, {response("302 Found\r\nLocation: " + to_url, "")});
}

std::string HttpServer::put(const std::string& path, Page page) {
  const std::lock_guard guard(mutex_);
  pages_[path] = std::move(page);
  return url(path);
}

HttpServer::Page HttpServer::find(const std::string& request) {
  // In "GET /words.txt HTTP/1.1" the slash is at 4, so start is 5. The next space is at 14, which
  // leaves the 9 characters "words.txt", the form that put() uses as key.
  const size_t start = request.find('/') + 1;
  const std::lock_guard guard(mutex_);
  const auto found = pages_.find(request.substr(start, request.find(' ', start) - start));
  // Returns a copy, so put() may replace the page while the old one is being sent.
  return found == pages_.end() ? Page{response("404 Not Found", "no such file")} : found->second;
}

void HttpServer::accept_all() {
  // If a client is killed while it gets its answer, the write causes a SIGPIPE, which would end the
  // test.
  sigset_t broken_pipe;
  sigemptyset(&broken_pipe);
  sigaddset(&broken_pipe, SIGPIPE);
  // Threads inherit this mask, so it also covers the connection threads that are started below.
  pthread_sigmask(SIG_BLOCK, &broken_pipe, nullptr);

  while (!finished_) {
    LoopbackSocket peer = listener_.accept();
    // No handle means that the wait timed out or the listener was stopped, and the loop condition
    // tells which.
    if (peer.get_handle() < 0) continue;
    // The thread keeps a reference to this element. A list leaves it in place when more
    // connections are added, which a vector wouldn't.
    Connection& connection = connections_.emplace_back();
    connection.socket = std::move(peer);
    connection.thread = std::thread([this, &connection] {
      answer(connection.socket);
      connection.socket.shutdown(SHUT_WR);
    });
  }
}

void HttpServer::answer(LoopbackSocket& peer) {
  // BIO_NOCLOSE leaves the handle to the Connection, which closes it in its own destructor.
  BIO* top = BIO_new_socket(peer.get_handle(), BIO_NOCLOSE);
  if (tls_) top = BIO_push(BIO_new_ssl(tls_.get(), /*client=*/0), top);
  const std::shared_ptr<BIO> stream(top, BIO_free_all);

  std::string request;
  char bytes[1024];
  while (request.find("\r\n\r\n") == request.npos) {
    const int count = BIO_read(top, bytes, sizeof(bytes));
    // The client has gone, or the TLS handshake failed. Such a connection isn't counted as a
    // request.
    if (count <= 0) return;
    request.append(bytes, count);
  }
  const Page page = find(request);
  // Counted before the write, so a client that has its answer already finds itself in requests().
  ++requests_;
  BIO_write(top, page.bytes.data(), static_cast<int>(page.bytes.size()));
  if (page.stalls)
    BIO_read(top, bytes, sizeof(bytes));  // waits until one side closes the connection
}
