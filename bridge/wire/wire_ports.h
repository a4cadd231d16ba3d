// The two ways in which the engine speaks to the application on its own.
#pragma once

#include <QString>
#include <functional>
#include <memory>
#include <optional>

/// Answers with the current access token, or with none. Both sides hold one: the application makes it from a
/// function, the engine asks it.
class TokenProvider {
 public:
  using Answer = std::function<void(std::optional<QString> token, QString error)>;
  using Ask = std::function<void(Answer answer)>;

  TokenProvider() = default;
  TokenProvider(Ask ask) : ask_(std::make_shared<Ask>(std::move(ask))) {}

  explicit operator bool() const { return ask_ != nullptr; }
  /// `answer` is called once, on any thread. `error` is empty unless the application failed.
  void ask(Answer answer) const { (*ask_)(std::move(answer)); }
  /// Asks from a thread of the engine that may block. No token when the application failed.
  std::optional<QString> askAndWait() const;

 private:
  std::shared_ptr<Ask> ask_;
};

/// Where the items of a stream of numbers go. The engine keeps it and sends until it closes it, or until
/// `send` returns false because nobody listens any more.
class ChangeSink {
 public:
  using Post = bool (*)(qint64 channel, const quint8* bytes, qint32 length);

  ChangeSink() = default;
  explicit ChangeSink(qint64 channel, Post post = nullptr) : channel_(channel), post_(post) {}

  qint64 channel() const { return channel_; }
  bool send(quint64 value) const;
  /// Ends the stream with an error.
  void fail(const QString& message) const;
  void close() const;

 private:
  qint64 channel_ = 0;
  Post post_ = nullptr;
};
