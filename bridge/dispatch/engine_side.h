// What the engine knows of the application: where to post, and the callbacks that it was given.
#pragma once

#include <map>
#include <mutex>

#include "bridge/entry_points.h"
#include "bridge/wire/wire_codec.h"

class EngineSide : public WireSide {
 public:
  static EngineSide& instance();

  HandleCounts countsOf(HandleKind kind) override;
  qint64 wrap(const TokenProvider& provider) override;
  TokenProvider unwrap(qint64 token) override;
  ChangeSink::Post post() override { return post_; }

  void setPost(EnginePostBytes post) { post_ = post; }
  void setMessaging(const EngineMessaging* messaging) { messaging_ = *messaging; }
  void deliver(qint32 call, const quint8* bytes, qint32 length);
  /// Nobody will answer any more: every open question fails.
  void shutDown();

 private:
  void ask(void* token, TokenProvider::Answer answer);

  EnginePostBytes post_ = nullptr;
  EngineMessaging messaging_{};
  std::mutex mutex_;
  std::map<qint32, TokenProvider::Answer> questions_;
  qint32 lastQuestion_ = 0;
};

/// What a token of the wrap entry points to.
struct WrappedCallable {
  void* callable;
  qint64 channel;
};
