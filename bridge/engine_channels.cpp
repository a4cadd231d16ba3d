/*
 * Gives the engine plain numbers to post to, each standing for a mailbox in one table behind one
 * lock. A post looks its number up under the lock and calls the mailbox after releasing it, on the
 * posting thread. Work for the main thread is queued on an object that bindMainThread creates
 * there, so that call has to come before onMainThread.
 */
#include "bridge/engine_channels.h"

#include <QObject>
#include <mutex>
#include <unordered_map>

namespace engine_channels {
namespace {

struct Channel {
  std::shared_ptr<EngineMailbox> mailbox;
  Lifetime lifetime;
};

// Never destroyed: the engine's threads may post until the very end.
struct Registry {
  std::mutex mutex;
  std::unordered_map<qint64, Channel> channels;
  qint64 last = 0;
  QObject* mainThread = nullptr;
};

Registry& registry() {
  static auto* all = new Registry;
  return *all;
}

std::shared_ptr<EngineMailbox> take(qint64 channel) {
  Registry& all = registry();
  std::lock_guard lock(all.mutex);
  auto found = all.channels.find(channel);
  if (found == all.channels.end()) return nullptr;
  // The copy keeps the mailbox alive while it receives, even if another thread closes the channel
  // meanwhile.
  auto mailbox = found->second.mailbox;
  // Erased under the same lock as the lookup, so of two simultaneous posts only one gets the
  // mailbox.
  if (found->second.lifetime == Lifetime::OneMessage) all.channels.erase(found);
  return mailbox;
}

}  // namespace

qint64 open(std::shared_ptr<EngineMailbox> mailbox, Lifetime lifetime) {
  Registry& all = registry();
  std::lock_guard lock(all.mutex);
  // Numbers start at 1 and aren't reused, which leaves 0 free to mean "no channel".
  all.channels.emplace(++all.last, Channel{std::move(mailbox), lifetime});
  return all.last;
}

void close(qint64 channel) {
  Registry& all = registry();
  std::unique_lock lock(all.mutex);
  auto closed = all.channels.extract(channel);
  lock.unlock();  // the mailbox may close other channels when it goes
}

bool post(qint64 channel, const quint8* bytes, qint32 length) {
  auto mailbox = take(channel);
  if (mailbox) mailbox->receive(bytes, length);
  return mailbox != nullptr;
}

bool postNumbers(qint64 channel, const qint64* numbers, qint32 count) {
  auto mailbox = take(channel);
  if (mailbox) mailbox->receiveNumbers(numbers, count);
  return mailbox != nullptr;
}

void onMainThread(std::function<void()> work) {
  QMetaObject::invokeMethod(registry().mainThread, std::move(work), Qt::QueuedConnection);
}

void bindMainThread() {
  if (!registry().mainThread) registry().mainThread = new QObject;
}

}  // namespace engine_channels
