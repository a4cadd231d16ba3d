/*
 * Shows the busy state, progress and failure of the editor's notices as a single toast. Each
 * signal leads to update(), which reads the whole state afresh, so it doesn't matter which part
 * changed. A failure takes precedence over busy work, both in the message and in what close()
 * does.
 */
#include "ui_kit/views/editor/shell/notices/busy_toast.h"

void BusyToast::follow(EditorNotices* notices) {
  notices_ = notices;
  connect(notices, &EditorNotices::busyChanged, this, &BusyToast::update);
  connect(notices, &EditorNotices::progressChanged, this, &BusyToast::update);
  connect(notices, &EditorNotices::failureChanged, this, &BusyToast::update);
  update();
}

void BusyToast::update() {
  const BusyNotice busy = notices_->busy();
  const QString failure = notices_->failure();
  // A closed notice stays hidden while the same busy state is shown; once that ends, the flag
  // clears and the next one appears.
  isClosed_ &= busy.shown;  // Each time anew.
  const bool isBusy = busy.shown && !isClosed_, hasFailed = !failure.isEmpty();
  blocksInput_ = isBusy && busy.blocksInput;
  Q_EMIT changed();
  // A failure is a notice of its own, and is said.
  if (std::exchange(hasFailed_, hasFailed) != hasFailed) notice_.reset();
  if (!isBusy && !hasFailed) return notice_.reset();
  const QString message = hasFailed ? failure : busy.label;
  if (!notice_) notice_.emplace(message, LoadingToastOptions{.onClose = [this] { close(); }});
  notice_->change([&](ToastNotice& notice) {
    notice.message = message;
    notice.type = hasFailed ? OrvoToastType::Error : OrvoToastType::Info;
    notice.progress = notices_->progress();
    notice.closable = hasFailed || busy.canCancel;
  });
}

void BusyToast::close() {
  if (hasFailed_) return notices_->dismissFailure();
  // Set before update(), which then hides the notice even if the work is still reported as busy.
  isClosed_ = true;
  notices_->cancel();
  update();
}
