#pragma once

#include <QtQml/qqmlregistration.h>

#include "core/cubit.h"
#include "core/preferences.h"

namespace AppearanceModes {
Q_NAMESPACE
QML_NAMED_ELEMENT(AppearanceMode)
enum class Value { Auto, Light, Dark };
Q_ENUM_NS(Value)
}  // namespace AppearanceModes
using AppearanceMode = AppearanceModes::Value;

struct ThemeState {
  AppearanceMode mode = AppearanceMode::Auto;
  /// The brand palette's place among all.
  int colour = 0;
  bool operator==(const ThemeState&) const = default;
};

/// Light, dark or as the system, and the brand colour. What it says shows at once in every view.
class ThemeCubit : public Cubit<ThemeState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the program's root")
  Q_PROPERTY(AppearanceModes::Value mode READ mode NOTIFY stateChanged)
  Q_PROPERTY(int colour READ colour NOTIFY stateChanged)

 public:
  explicit ThemeCubit(Preferences& preferences);

  AppearanceMode mode() const { return state().mode; }
  int colour() const { return state().colour; }
  bool isDark() const;

  void load();
  Q_INVOKABLE void setMode(AppearanceModes::Value mode);
  Q_INVOKABLE void setColour(int colour);

 private:
  void apply();
  Preferences& preferences_;
};
