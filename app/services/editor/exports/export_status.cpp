/*
 * Holds what the user sees of an export: the observable state, the notice and its progress.
 * begin() opens the notice, follow() starts a timer whose looks feed advance(), and end() stops
 * all of it. A look can outlast the export, so the presence of poll_ decides whether its result
 * still counts.
 */
#include "app/services/editor/exports/export_status.h"

#include <algorithm>

#include "app/l10n/out_of_space.h"
#include "app/services/files/file_reveal.h"
#include "bridge/wire/engine_failures.h"
#include "core/files/disk_full.h"

using namespace std::chrono_literals;

static constexpr char kUnwritablePlace[] =
    "The file can't be written there. Choose another folder, or close the program that uses the file.";

void ExportStatus::set(bool exporting, bool preparing) {
  progress.set(0);
  isPreparing.set(preparing);
  // Set last, so that whoever reacts to it finds the other two up to date.
  isExporting.set(exporting);
}

void ExportStatus::begin(const QString& message, LoadingToastOptions options) {
  // Kept so that showNotice() can build the notice again after hideNotice().
  message_ = message;
  options_ = std::move(options);
  options_.progressAnimationDuration = 200ms;
  set(true, false);
  showNotice();
}

void ExportStatus::showNotice() {
  notice_.emplace(message_, options_);
  notice_->setProgress(progress.value());
}

void ExportStatus::follow(OrvoEditorHandle editor, double share) {
  poll_ = clock_.every(100ms, [=, this] { launch(look(editor, share), "Export"); });
}

Task<> ExportStatus::look(OrvoEditorHandle editor, double share) {
  double done = 0;
  try {
    done = co_await editor.getExportProgress();
  } catch (const std::exception&) {  // The next look may tell.
    co_return;
  }
  // Clamped before the share is taken: 1.3 with a share of 0.95 gives 0.95.
  if (poll_) advance(std::clamp(done, 0.0, 1.0) * share);
}

void ExportStatus::advance(double to) {
  // Within an export the progress doesn't go back: 0.4 after 0.5 is dropped, and so is NaN.
  if (!(to > progress.value())) return;
  progress.set(to);
  if (notice_) notice_->setProgress(to);
}

void ExportStatus::end(std::optional<double> finalProgress) {
  poll_.reset();
  notice_.reset();
  if (finalProgress) progress.set(*finalProgress);
  // Nothing and 0 both count as no success. Set before isExporting, whose watchers may ask for it.
  hasSucceeded_ = finalProgress == 1;
  isPreparing.set(false);
  isExporting.set(false);
}

namespace {
Task<> reveal(QString path) {
  if (!co_await revealInFileManager(path))
    OrvoToast::show(QStringLiteral("Could not open the export location"), {.type = OrvoToastType::Error});
}
}  // namespace

void openExportLocation(const QString& path) { launch(reveal(path), "Export"); }

void tellExportFailed(const QString& what, const std::exception& failure) {
  // A full disk is asked about first, since such a failure can also say that the file can't be
  // written.
  const char* const reason = isDiskFull(failure)               ? kOutOfSpace
                             : isFailure(failure, kUnwritable) ? kUnwritablePlace
                                                               : nullptr;
  if (reason)
    OrvoToast::show(QString::fromUtf8(reason), {.type = OrvoToastType::Error, .title = what});
  else
    OrvoToast::show(what, {.type = OrvoToastType::Error});
}
