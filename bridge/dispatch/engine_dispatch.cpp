/*
 * Receives calls by number, finds the registered answer and runs it on its lane. `start` wraps the
 * bytes in an `EngineCall`, reads the receiver and passes both to `run`; the answer then replies
 * through that call, at once or later. The exported functions at the end are thin entries to this
 * path and to the memory, callbacks and handle counts that both sides share.
 */
#include "bridge/dispatch/engine_dispatch.h"

#include "bridge/dispatch/engine_side.h"
#include "bridge/dispatch/exports.h"
#include "bridge/interface_hash.h"
#include "bridge/operations/operation_table.h"

EngineDispatch& EngineDispatch::instance() {
  static auto* engine = new EngineDispatch;  // never destroyed, like its lanes
  return *engine;
}

EngineDispatch::EngineDispatch() {
  // Each operation gets an entry without an answer first, so calling one that nobody has added
  // fails with its name instead of passing for unknown.
  for (const OperationInfo* operation : allOperations()) entries_[operation->id].operation = operation;
  on<engine_operation::installPanicHook>(Lane::Immediate, [this] {
    std::lock_guard lock(panicMutex_);
    recordsPanics_ = true;
  });
  on<engine_operation::takeLastPanic>(Lane::Immediate, [this] {
    std::lock_guard lock(panicMutex_);
    // Reading clears it: a panic is handed out once.
    return std::exchange(lastPanic_, std::nullopt);
  });
}

void EngineDispatch::add(const OperationInfo& operation, Lane lane, Answer answer) {
  // A synchronous caller takes the reply as soon as `start` returns, so its work can't wait in
  // another lane.
  if (operation.mode == OperationMode::Sync) lane = Lane::Immediate;
  entries_[operation.id] = {&operation, lane, std::make_shared<Answer>(std::move(answer))};
}

void EngineDispatch::recordPanic(const QString& message) {
  std::lock_guard lock(panicMutex_);
  // Until the hook is installed, panics still reach their callers but aren't kept here.
  if (recordsPanics_) lastPanic_ = message;
}

void EngineDispatch::run(const Entry& entry, const std::shared_ptr<EngineCall>& call) {
  if (!entry.answer) {
    call->fail(QStringLiteral("The engine can't do this yet: %1").arg(QLatin1String(call->operation().name)));
    return;
  }
  std::shared_ptr<void> object;
  // Throws for a disposed handle, which the guard in `start` turns into the answer.
  if (call->operation().hasReceiver) object = EngineObject::behind(call->receiver()).value;
  auto answer = entry.answer;  // stays alive while it runs, also when it is replaced meanwhile
  // The lane may run this after `start` has returned, beyond the reach of its guard, so the work
  // gets a guard of its own.
  lanes_->run(entry.lane, object, [call, answer] { call->guard([&] { (*answer)(call); }); });
}

std::shared_ptr<EngineCall> EngineDispatch::start(qint32 operation, qint64 channel, quint8* bytes,
                                                  qint32 length) {
  static constexpr OperationInfo unknown{
      0, "", "an unknown operation", OperationMode::Async, OperationError::NoError, false, ReservedOptions()};
  // Static, because the call keeps a reference to its operation and may outlive this function.
  static const Entry nothing{&unknown, Lane::Immediate, nullptr};
  // The range is checked before the lookup: 0, negative numbers and `operationIdLimit` itself
  // never index the entries.
  bool known = operation > 0 && operation < operationIdLimit && entries_[operation].operation;
  const Entry& entry = known ? entries_[operation] : nothing;
  auto call = std::make_shared<EngineCall>(*entry.operation, channel, bytes, length);
  call->guard([&] {
    call->readReceiver();
    run(entry, call);
  });
  return call;
}

void EngineDispatch::call(qint32 operation, qint64 channel, quint8* bytes, qint32 length) {
  // The returned pointer is dropped. The call lives on only if a lane or an answer holds it;
  // otherwise it ends here and replies that it was given up.
  start(operation, channel, bytes, length);
}

WireBuffer EngineDispatch::callNow(qint32 operation, quint8* bytes, qint32 length) {
  // Channel 0 makes the call keep its answer for `takeReply`. Were it still unanswered at this
  // point, the caller would get an empty buffer.
  return start(operation, 0, bytes, length)->takeReply();
}

void EngineDispatch::shutDown() {
  for (const auto& cancel : endings_) cancel();
  EngineSide::instance().shutDown();
  lanes_->shutDown(1000);
}

HandleCounts EngineObject::counts() {
  return {[](void* object) { ++static_cast<EngineObject*>(object)->count; },
          [](void* object) {
            // Whoever gives back the last count deletes the object, so its address must not be
            // used after that.
            auto* counted = static_cast<EngineObject*>(object);
            if (--counted->count == 0) delete counted;
          }};
}

EngineObject& EngineObject::behind(const EngineHandle& handle) {
  if (handle.isDisposed()) throw DisposedHandleError();
  // The handle's address is that of the `EngineObject` itself, so the cast holds only for handles
  // made from one.
  return *reinterpret_cast<EngineObject*>(handle.address());
}

// The entry points. They stand here so that whoever links the dispatch exports them too.
extern "C" {

// The unnamed number is the buffer's capacity. Only the length says how much was written.
void orvo_engine_call(qint32 operation, qint64 channel, quint8* arguments, qint32, qint32 length) {
  EngineDispatch::instance().call(operation, channel, arguments, length);
}

EngineReply orvo_engine_call_now(qint32 operation, quint8* arguments, qint32, qint32 length) {
  WireBuffer reply = EngineDispatch::instance().callNow(operation, arguments, length);
  return {reply.bytes, reply.length};
}

// Replies grow through `orvo_engine_resize_buffer`, that is by realloc, which is why plain `free`
// fits.
void orvo_engine_release_reply(EngineReply reply) { std::free(reply.bytes); }

quint8* orvo_engine_new_buffer(qint32 capacity) { return static_cast<quint8*>(std::malloc(capacity)); }

quint8* orvo_engine_resize_buffer(quint8* bytes, qint32, qint32 newCapacity) {
  // One function covers growing and freeing: a capacity of 16 reallocates, while 0 frees and
  // returns null.
  if (newCapacity > 0) return static_cast<quint8*>(std::realloc(bytes, newCapacity));
  std::free(bytes);
  return nullptr;
}

qint32 orvo_engine_content_hash() { return engineInterfaceHash(); }

qint32 orvoeditor_codegen_content_hash() { return engineInterfaceHash(); }

void orvo_engine_deliver_callback_output(qint32 call, quint8* bytes, qint32, qint32 length) {
  EngineSide::instance().deliver(call, bytes, length);
  // The bytes came with the call and are freed here, so `deliver` can't keep a pointer to them.
  std::free(bytes);
}

void* orvo_engine_wrap_callable(void* callable, qint64 callbackChannel) {
  // The token stays valid until `orvo_engine_release_callable`; unwrapping only reads it.
  return new WrappedCallable{callable, callbackChannel};
}

void* orvo_engine_unwrap_callable(void* token) { return static_cast<WrappedCallable*>(token)->callable; }

void orvo_engine_release_callable(void* token) { delete static_cast<WrappedCallable*>(token); }

void orvo_engine_set_post(EnginePostBytes post) { EngineSide::instance().setPost(post); }

qint32 orvo_engine_set_messaging(const EngineMessaging* messaging) {
  EngineSide::instance().setMessaging(messaging);
  return 0;
}

EngineShutdown orvo_engine_shutdown_hook() {
  return [](void*) { EngineDispatch::instance().shutDown(); };
}

// Makes the two exported counters of a handle type, such as
// `engine_increment_strong_count_WaveformCache`. They differ only in name, as the count lies in
// `EngineObject`.
#define COUNT_ENTRIES(HANDLE)                                                                             \
  void engine_increment_strong_count_##HANDLE(void* object) { EngineObject::counts().increment(object); } \
  void engine_decrement_strong_count_##HANDLE(void* object) { EngineObject::counts().decrement(object); }
COUNT_ENTRIES(OrvoEditorHandle)
COUNT_ENTRIES(MultitrackSession)
COUNT_ENTRIES(WaveformCache)
}
