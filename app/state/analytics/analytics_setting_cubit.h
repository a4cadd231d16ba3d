#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/repositories/user_settings_repository.h"
#include "app/services/analytics/analytics_service.h"
#include "core/state/cubit.h"

/// The switch for usage analytics.
class AnalyticsSettingCubit : public Cubit<bool> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the account's scope")
  Q_PROPERTY(bool enabled READ enabled NOTIFY stateChanged)

 public:
  AnalyticsSettingCubit(UserSettingsRepository settings, AnalyticsService& service);

  bool enabled() const { return state(); }
  /// Goes back to what it was, and says so, when the choice can't be stored.
  Task<> setEnabled(bool enabled);
  Q_INVOKABLE void choose(bool enabled) { launch(setEnabled(enabled), "AnalyticsSettingCubit"); }
  void close() override;

 private:
  void show(bool enabled);

  UserSettingsRepository settings_;
  AnalyticsService& service_;
  WatchQuery watch_;
};
