#pragma once

#include <optional>

#include "bridge/handles/orvo_editor_handle.h"
#include "core/state/observable.h"
#include "core/waiting/clock.h"
#include "ui_kit/views/toasts/orvo_toast.h"

/// What everybody can see of an export. One runs at a time, and outlives the dialog that started it.
class ExportStatus {
 public:
  Observable<double> progress{0};  ///< 0 to 1.
  /// Being prepared or written: no other export may start.
  Observable<bool> isExporting{false};
  /// The dialog has chosen the place and the writing hasn't begun.
  Observable<bool> isPreparing{false};

  void beginPreparing() { set(true, true); }
  /// The last one has written all of its file.
  bool hasSucceeded() const { return hasSucceeded_; }
  /// The preparations came to nothing.
  void cancelExportUi() { end(0); }

 protected:
  explicit ExportStatus(Clock& clock) : clock_(clock) {}

  /// From now on the engine writes, and a notice shows how far it is.
  void begin(const QString& message, LoadingToastOptions options);
  void showNotice();
  void hideNotice() { notice_.reset(); }
  /// Follows the engine's progress, which is this share of the whole.
  void follow(OrvoEditorHandle editor, double share = 1);
  /// Leaves the progress where it is, unless it is given: 1 when the file is written.
  void end(std::optional<double> finalProgress = {});

 private:
  void set(bool exporting, bool preparing);
  Task<> look(OrvoEditorHandle editor, double share);
  void advance(double to);

  Clock& clock_;
  bool hasSucceeded_ = false;
  QString message_;
  LoadingToastOptions options_;
  std::optional<OrvoLoadingToast> notice_;
  Clock::Timer poll_;
};

/// Tells that an export came to nothing, and what to do where the file can't be written.
void tellExportFailed(const QString& what, const std::exception& failure);
/// Shows an exported file in the file manager; a failure is told.
void openExportLocation(const QString& path);
