/*
 * Handles each accepted connection from its first byte to its close. The head is only peeked at
 * and offered to takeOver; if that declines, the library reads the same bytes again through a
 * stream with a deadline. A RequestRefused thrown on the way becomes a short JSON answer. The
 * deadline belongs to the thread, which is how senderIsKnown() can lift it without being handed
 * the stream.
 */
#include "backend/server/http_server.h"

#include <poll.h>
#include <sys/socket.h>

#include <QDeadlineTimer>
#include <thread>

using namespace std::chrono_literals;

namespace {

constexpr qsizetype kLongestHead = 16 << 10;
constexpr auto kForStrangers = 5s;

/// For the request that this thread reads.
thread_local QDeadlineTimer patience;

// Checks the deadline before each read, so many small reads can't add up to more time. Writes
// aren't limited by it.
class RequestStream : public httplib::Stream {
 public:
  explicit RequestStream(httplib::Stream& stream) : stream_(stream) {
    // Pool threads serve many requests; without this reset a stranger would inherit the endless
    // patience granted to the request before.
    patience.setRemainingTime(kForStrangers);
  }

  ssize_t read(char* to, size_t size) override { return patience.hasExpired() ? -1 : stream_.read(to, size); }
  ssize_t write(const char* from, size_t size) override { return stream_.write(from, size); }
  bool is_readable() const override { return stream_.is_readable(); }
  bool is_writable() const override { return stream_.is_writable(); }
  void get_remote_ip_and_port(std::string& ip, int& port) const override {
    stream_.get_remote_ip_and_port(ip, port);
  }
  void get_local_ip_and_port(std::string& ip, int& port) const override {
    stream_.get_local_ip_and_port(ip, port);
  }
  socket_t socket() const override { return stream_.socket(); }

 private:
  httplib::Stream& stream_;
};

}  // namespace

// Works only on the thread that reads the request, and lasts until that thread's next
// RequestStream.
void HttpServer::senderIsKnown() { patience = QDeadlineTimer(QDeadlineTimer::Forever); }

QByteArray HttpServer::peekHead(socket_t socket) const {
  QByteArray head(kLongestHead, Qt::Uninitialized);
  const QDeadlineTimer limit(std::chrono::seconds{read_timeout_sec_});
  // A browser opens connections ahead of need and may never use them.
  while (svr_sock_ != INVALID_SOCKET && !limit.hasExpired()) {
    pollfd readable{socket, POLLIN, 0};
    // The short wait lets the loop notice within about 50 ms that the server is stopping.
    if (poll(&readable, 1, 50) <= 0) continue;
    const ssize_t size = recv(socket, head.data(), size_t(head.size()), MSG_PEEK);
    if (size <= 0) break;
    // A complete head comes back without its blank line and so has at most 16,380 bytes. A length
    // of exactly kLongestHead therefore means that no end was found.
    if (const qsizetype end = head.first(size).indexOf("\r\n\r\n"); end >= 0) return head.first(end);
    if (size == head.size()) return head;
    std::this_thread::sleep_for(1ms);  // What was only peeked at keeps the connection readable.
  }
  return {};
}

void HttpServer::refuse(httplib::Stream& stream, const RequestRefused& refused) {
  const std::string text = R"({"error":")" + refused.reason + R"("})";
  stream.write_format(
      "HTTP/1.1 %d Refused\r\nContent-Type: application/json\r\nContent-Length: %zu\r\n"
      "Connection: close\r\n\r\n%s",
      refused.status, text.size(), text.c_str());
  // A close with unread bytes would take the answer back. Whoever goes on sending loses it.
  shutdown(stream.socket(), SHUT_WR);
  // Reads from the library's own stream, since the sender's patience may already have run out.
  const QDeadlineTimer limit(2s);
  char unread[16 << 10];
  while (!limit.hasExpired() && stream.read(unread, sizeof unread) > 0) continue;
}

bool HttpServer::process_and_close_socket(socket_t socket) {
  const QByteArray head = peekHead(socket);
  // Also called with an empty head. On true the socket belongs to the taker and must not be closed
  // here.
  if (takeOver && takeOver(socket, head)) return true;
  const auto answer = [&](httplib::Stream& stream) {
    bool closed = false;
    try {
      if (head.size() == kLongestHead) throw RequestRefused{431, "head_too_long"};
      RequestStream request(stream);
      return process_request(request, true, closed, admit);
    } catch (const RequestRefused& refused) {
      refuse(stream, refused);
      return true;
    }
  };
  const bool answered = !head.isEmpty() && httplib::detail::process_client_socket(
                                               socket, read_timeout_sec_, read_timeout_usec_,
                                               write_timeout_sec_, write_timeout_usec_, answer);
  shutdown(socket, SHUT_RDWR);
  httplib::detail::close_socket(socket);
  return answered;
}
