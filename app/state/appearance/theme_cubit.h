#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>

#include "core/state/cubit.h"
#include "core/state/observable.h"
#include "core/state/preferences.h"

namespace AppearanceModes {
Q_NAMESPACE
QML_NAMED_ELEMENT(AppearanceMode)
enum class Value { Auto, Light, Dark };
Q_ENUM_NS(Value)
}  // namespace AppearanceModes
using AppearanceMode = AppearanceModes::Value;

/// Each selects the brand palette of its name.
namespace ThemeColours {
Q_NAMESPACE
QML_NAMED_ELEMENT(ThemeColour)
enum class Value { Blue, Green, Red, Purple, Orange, Pink, Yellow, Cyan, Grey };
Q_ENUM_NS(Value)
}  // namespace ThemeColours
using ThemeColour = ThemeColours::Value;

struct ThemeState {
  AppearanceMode mode = AppearanceMode::Auto;
  ThemeColour colour = ThemeColour::Blue;
  bool operator==(const ThemeState&) const = default;
};

/// Light, dark or as the system, and the brand colour. What it says shows at once in every view.
class ThemeCubit : public Cubit<ThemeState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the program's root")
  Q_PROPERTY(AppearanceModes::Value mode READ mode NOTIFY stateChanged)
  Q_PROPERTY(ThemeColours::Value colour READ colour NOTIFY stateChanged)

 public:
  /// `systemIsDark` is what the mode Auto follows.
  explicit ThemeCubit(Preferences& preferences, Observable<bool>& systemIsDark = desktopIsDark());
  /// What this computer's desktop says.
  static Observable<bool>& desktopIsDark();

  AppearanceMode mode() const { return state().mode; }
  ThemeColour colour() const { return state().colour; }
  bool isDark() const;

  void load();
  Q_INVOKABLE void setMode(AppearanceModes::Value mode);
  Q_INVOKABLE void setColour(ThemeColours::Value colour);

  // ---- What a choice of colour shows
  Q_INVOKABLE static QString nameOf(ThemeColours::Value colour);
  Q_INVOKABLE static QColor swatchOf(ThemeColours::Value colour);

 private:
  void apply();

  Preferences& preferences_;
  Observable<bool>& systemIsDark_;
  Subscription systemChanges_;
};
