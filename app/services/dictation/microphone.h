#pragma once

#include <QByteArray>
#include <functional>
#include <memory>

#include "core/waiting/task.h"

/// Where a voice comes from.
class Microphone {
 public:
  /// Called on the thread that began the recording.
  struct Events {
    /// In the form that dictation takes: see core/wire/dictation.h.
    std::function<void(const QByteArray& sound)> heard;
    std::function<void()> lost;
  };
  virtual ~Microphone() = default;
  /// Records as long as the result lives. Null when none can be opened.
  virtual Task<std::shared_ptr<void>> record(Events events) = 0;
};

/// The one that the system prefers.
class SystemMicrophone : public Microphone {
 public:
  static SystemMicrophone& instance();
  Task<std::shared_ptr<void>> record(Events events) override;
};
