/*
 * Turns the results of the version check into dialogs. State changes reach follow(), which takes
 * back the dialog for the previous result and picks the view for the new one; show() then launches
 * open(), which awaits the modal. A cancellation token ties that wait to the result it tells of.
 * Failed checks go another way and become a toast.
 */
#include "app/views/shell/updates/version_check_listener.h"

#include "app/services/config/app_version.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/toasts/orvo_toast.h"
#include "ui_kit/window/window_services.h"

namespace {
constexpr double dialogWidth = 420;
}

VersionCheckListener::VersionCheckListener(VersionCheckCubit* cubit) : cubit_(cubit) {
  connect(cubit_, &CubitBase::stateChanged, this, &VersionCheckListener::follow);
  connect(cubit_, &VersionCheckCubit::checkFailed, this, [] {
    OrvoToast::show(QStringLiteral("Check your internet connection and try again."),
                    {.type = OrvoToastType::Error, .title = QStringLiteral("Couldn't check for updates")});
  });
}

void VersionCheckListener::follow() {
  using enum VersionCheckStatus;
  const VersionCheckState& state = cubit_->state();
  // A check that is still running leaves the present dialog alone, and so does a result equal to
  // the one told last.
  if (state.status == Loading || state == told_) return;
  told_ = state;
  dialog_.cancel();
  // The next dialog gets a token of its own, apart from the one just cancelled.
  dialog_ = {};
  if (state.status == Maintenance)
    show("MaintenanceModal", {{"text", cubit_->maintenanceMessage()}});
  else if (state.status == HardBlock)
    show("VersionMismatchModal", {});
  else if (state.status == SoftUpdate)
    show("UpdateAvailableBanner",
         {{"currentVersion", AppVersion::ensure()}, {"latestVersion", cubit_->latestVersion()}});
  else if (state.status == NoUpdateNeeded)
    show("NoUpdateNeededModal", {});
}

void VersionCheckListener::show(const char* view, QVariantMap properties) {
  launch(
      open(this, viewFile("ShellViews", QString::fromLatin1(view)), std::move(properties), dialog_.token()),
      "A dialog about versions");
}

// The wait may outlast the listener, so this is static and looks at `self` only after the awaits
// of a round.
Task<> VersionCheckListener::open(QPointer<VersionCheckListener> self, QUrl view, QVariantMap properties,
                                  Cancellation retract) {
  do {
    if (!WindowServices::currentWindow()) co_return;
    co_await UIHelpers::showAdaptiveModal(view, properties, dialogWidth, false, retract);
    co_await nextTurn();
    // Whoever closed the dialog about maintenance: it is back at once.
  } while (self && !retract.isCancelled() && self->told_.status == VersionCheckStatus::Maintenance);
}
