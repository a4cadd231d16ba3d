/*
 * Keeps one count of an engine object in a `Reference` that all copies of a handle share.
 * Disposing of any copy clears the address there, so the others are disposed too.
 */
#include "bridge/wire/engine_handle.h"

#include <utility>

#include "bridge/wire/bridge_errors.h"

struct EngineHandle::Reference {
  ~Reference() { release(); }

  void release() {
    // The address is cleared before the count is given back, so the destructor does nothing after
    // a `dispose`.
    if (quint64 old = std::exchange(address, 0)) counts.decrement(reinterpret_cast<void*>(old));
  }

  quint64 address = 0;
  qint32 sizeHint = 0;
  HandleCounts counts;
};

EngineHandle::EngineHandle(quint64 address, qint32 sizeHint, HandleCounts counts)
    : reference_(std::make_shared<Reference>()) {
  reference_->address = address;
  reference_->sizeHint = sizeHint;
  reference_->counts = counts;
}

void EngineHandle::dispose() {
  if (reference_) reference_->release();
}

quint64 EngineHandle::address() const { return reference_ ? reference_->address : 0; }

qint32 EngineHandle::sizeHint() const { return reference_ ? reference_->sizeHint : 0; }

quint64 EngineHandle::share() const {
  if (isDisposed()) throw DisposedHandleError();
  reference_->counts.increment(reinterpret_cast<void*>(reference_->address));
  return reference_->address;
}
