#pragma once

#include "ui_kit/views/editor/model/page/editor_notices.h"
#include "ui_kit/views/toasts/orvo_toast.h"

/// Tells among the window's notices of something that takes long, or of a correction that failed.
class BusyToast : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// Given once.
  Q_PROPERTY(EditorNotices* notices MEMBER notices_ WRITE follow REQUIRED)
  /// Nothing in the editor can be clicked, until it ends or its notice is closed.
  Q_PROPERTY(bool blocksInput MEMBER blocksInput_ NOTIFY changed)

 public:
  using QObject::QObject;

  void follow(EditorNotices* notices);

 Q_SIGNALS:
  void changed();

 private:
  void update();
  void close();

  EditorNotices* notices_ = nullptr;
  bool blocksInput_ = false, isClosed_ = false, hasFailed_ = false;
  std::optional<OrvoLoadingToast> notice_;
};
