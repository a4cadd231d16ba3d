#include "app/views/shell/listeners/full_disk_notice.h"

#include "app/l10n/out_of_space.h"
#include "core/files/waiting_for_room.h"
#include "ui_kit/views/toasts/orvo_toast.h"

/// Longer than whatever waits for room lets pass before it tries again.
constexpr std::chrono::seconds kOutlastsAPause{60};

Subscription tellOfFullDisk() {
  return waitingForRoom().listen([] {
    OrvoToast::show(QStringLiteral("Free up space. Your edits are then saved, and imports go on."),
                    {.type = OrvoToastType::Error,
                     .title = QString::fromUtf8(kOutOfSpaceTitle),
                     .autoCloseDuration = kOutlastsAPause});
  });
}
