// A reference to an object that lives in the engine.
#pragma once

#include <QtGlobal>
#include <memory>

enum class HandleKind { OrvoEditorHandle, MultitrackSession, WaveformCache };

/// How the references to one kind of engine object are counted.
struct HandleCounts {
  void (*increment)(void* object) = nullptr;
  void (*decrement)(void* object) = nullptr;
};

/// Owns one count of an engine object. Copies share it; it is given back by `dispose` or with the last copy.
class EngineHandle {
 public:
  /// Refers to nothing, like a disposed handle.
  EngineHandle() = default;
  /// Takes over one count of the object at `address`.
  EngineHandle(quint64 address, qint32 sizeHint, HandleCounts counts);

  /// Gives the count back now, for every copy. Doing it again does nothing.
  void dispose();
  bool isDisposed() const { return address() == 0; }
  explicit operator bool() const { return !isDisposed(); }

  quint64 address() const;
  /// Bytes that the object occupies in the engine, roughly.
  qint32 sizeHint() const;
  /// Adds a count for someone else and returns the address. Throws `DisposedHandleError`.
  quint64 share() const;

  friend bool operator==(const EngineHandle& a, const EngineHandle& b) {
    return a.reference_ == b.reference_;
  }

 private:
  struct Reference;
  std::shared_ptr<Reference> reference_;
};
