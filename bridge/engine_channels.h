// The mailboxes of the application to which the engine posts. It may do so on any thread.
#pragma once

#include <QtGlobal>
#include <functional>
#include <memory>

class EngineMailbox {
 public:
  virtual ~EngineMailbox() = default;
  /// The bytes are gone when it returns.
  virtual void receive(const quint8*, qint32) {}
  virtual void receiveNumbers(const qint64*, qint32) {}
};

namespace engine_channels {

enum class Lifetime { OneMessage, UntilClosed };

qint64 open(std::shared_ptr<EngineMailbox> mailbox, Lifetime lifetime);
void close(qint64 channel);

/// What the engine is given to post with. False: nobody has that channel open.
bool post(qint64 channel, const quint8* bytes, qint32 length);
bool postNumbers(qint64 channel, const qint64* numbers, qint32 count);

/// Runs work on the main thread, in the order in which it was handed over.
void onMainThread(std::function<void()> work);
/// Makes the calling thread the main thread.
void bindMainThread();

}  // namespace engine_channels
