#pragma once

#include <QString>
#include <functional>
#include <optional>

#include "core/waiting/task.h"

/// How storage, sync and the end of the program ask the engine to let go of a recording, without knowing the
/// engine service. The start fills the hooks; until then nothing is open and there is nothing to do.
class EditorHandleInvalidator {
 public:
  struct Hooks {
    std::function<Task<>(QString recordingId)> invalidate = {};
    std::function<Task<>(QString recordingId)> disposeForRecording = {};
    std::function<Task<std::optional<QString>>()> currentlyLoadedRecordingId = {};
    std::function<Task<>()> disposeAll = {};
    std::function<Task<bool>(QString recordingId)> hasPendingWork = {};
    std::function<Task<>(QString recordingId)> clearPendingSaves = {};
  };

  static void install(Hooks hooks) { installed() = std::move(hooks); }

  /// Makes the engine forget what it holds of the recording, which was reset.
  static Task<> invalidateForRecording(QString recordingId) {
    if (const auto hook = installed().invalidate) co_await hook(recordingId);
  }
  /// Closes the engine's project if it is this recording's, whose files are about to go.
  static Task<> disposeForRecording(QString recordingId) {
    if (const auto hook = installed().disposeForRecording) co_await hook(recordingId);
  }
  static Task<std::optional<QString>> currentlyLoadedRecordingId() {
    if (const auto hook = installed().currentlyLoadedRecordingId) co_return co_await hook();
    co_return std::nullopt;
  }
  static Task<> disposeAll() {
    if (const auto hook = installed().disposeAll) co_await hook();
  }
  /// Whether edits of the recording still wait to be saved.
  static Task<bool> hasPendingWork(QString recordingId) {
    if (const auto hook = installed().hasPendingWork) co_return co_await hook(recordingId);
    co_return false;
  }
  /// Drops what waits to be saved: the recording is deleted for good.
  static Task<> clearPendingSaves(QString recordingId) {
    if (const auto hook = installed().clearPendingSaves) co_await hook(recordingId);
  }

 private:
  static Hooks& installed() {
    static Hooks hooks;
    return hooks;
  }
};
