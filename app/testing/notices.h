#pragma once

#include "ui_kit/views/toasts/orvo_toast.h"

/// What the user is told now.
inline QStringList notices() {
  QStringList messages;
  for (const ToastNotice& notice : OrvoToast::instance().rows()) messages << notice.message;
  return messages;
}
