/*
 * Shows a new choice at once, in the service and in the published state, then stores it as text
 * and puts the old value back if storing throws.
 */
#include "app/state/analytics/analytics_setting_cubit.h"

#include "core/reports/logger.h"
#include "ui_kit/views/toasts/orvo_toast.h"

AnalyticsSettingCubit::AnalyticsSettingCubit(UserSettingsRepository settings, AnalyticsService& service)
    : Cubit(service.isEnabled()), settings_(std::move(settings)), service_(service) {
  watch_ = settings_.watchValue(
      [this](const std::optional<QString>& value) { publish(AnalyticsService::enabledFromSetting(value)); });
}

void AnalyticsSettingCubit::show(bool enabled) {
  service_.setEnabled(enabled);
  publish(enabled);
}

Task<> AnalyticsSettingCubit::setEnabled(bool enabled) {
  const auto self = alive(this);
  // Read before show() overwrites the state; the catch needs it to go back.
  const bool before = this->enabled();
  show(enabled);
  try {
    co_await settings_.setValue(enabled ? QStringLiteral("true") : QStringLiteral("false"));
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("AnalyticsSettingCubit: could not save"), error);
    show(before);
    OrvoToast::show(QStringLiteral("Your choice could not be saved. Please try again."),
                    {.type = OrvoToastType::Error});
  }
}

void AnalyticsSettingCubit::close() {
  // Cancelled before the base closes, because the watch's callback publishes through this cubit.
  watch_.cancel();
  CubitBase::close();
}
