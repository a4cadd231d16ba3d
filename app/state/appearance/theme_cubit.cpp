/*
 * Turns the chosen mode and colour, together with the system's darkness, into one call on the
 * shared theme. A change of the state or of the system's value leads to apply(), which works out
 * both anew. The setters publish first and store afterwards, and load() reads the same two keys
 * back.
 */
#include "app/state/appearance/theme_cubit.h"

#include "core/state/stored_preference.h"
#include "ui_kit/theme/system_appearance.h"
#include "ui_kit/theme/theme.h"

namespace {

const QString modeKey = QStringLiteral("theme_mode");
const QString colourKey = QStringLiteral("theme_colour");
// In the order of AppearanceMode, since load() and setMode() turn an index here into the enum and
// back.
const QStringList modeNames = {QStringLiteral("auto"), QStringLiteral("light"), QStringLiteral("dark")};

const BrandThemePalette& paletteOf(ThemeColour colour) { return BrandThemePalette::all.at(size_t(colour)); }

ThemeColour colourNamed(const QString& name) {
  const BrandThemePalette* palette = BrandThemePalette::named(name);
  // The distance from the start of the array is the colour's number, so enum and array must keep
  // one order.
  return palette ? ThemeColour(palette - BrandThemePalette::all.data()) : ThemeColour::Blue;
}

}  // namespace

ThemeCubit::ThemeCubit(Preferences& preferences, Observable<bool>& systemIsDark)
    : preferences_(preferences),
      systemIsDark_(systemIsDark),
      systemChanges_(systemIsDark.listen([this](bool) { apply(); })) {
  connect(this, &CubitBase::stateChanged, this, &ThemeCubit::apply);
  apply();
}

Observable<bool>& ThemeCubit::desktopIsDark() {
  SystemAppearance& desktop = SystemAppearance::instance();
  static Observable<bool> isDark(desktop.dark());
  // Being static, the connection is made on the first call only.
  static const auto following =
      connect(&desktop, &SystemAppearance::darkChanged, [&desktop] { isDark.set(desktop.dark()); });
  return isDark;
}

bool ThemeCubit::isDark() const {
  return mode() == AppearanceMode::Auto ? systemIsDark_.value() : mode() == AppearanceMode::Dark;
}

void ThemeCubit::apply() { Theme::instance().apply(isDark(), paletteOf(colour())); }

void ThemeCubit::load() {
  const auto stored = [this](const QString& key) {
    return readPreference([&] { return preferences_.text(key); }, "Failed to load theme preference")
        .value_or(QString());
  };
  // A name not in the list has index -1, which max lifts to 0, that is Auto. An unknown colour
  // gives Blue.
  publish(
      {AppearanceMode(std::max(0, int(modeNames.indexOf(stored(modeKey))))), colourNamed(stored(colourKey))});
}

void ThemeCubit::setMode(AppearanceMode mode) {
  if (mode == this->mode()) return;
  update([mode](ThemeState& state) { state.mode = mode; });
  preferences_.setText(modeKey, modeNames.at(int(mode)));
}

void ThemeCubit::setColour(ThemeColour colour) {
  if (colour == this->colour()) return;
  update([colour](ThemeState& state) { state.colour = colour; });
  preferences_.setText(colourKey, QString::fromLatin1(paletteOf(colour).name));
}

QString ThemeCubit::nameOf(ThemeColour colour) {
  const QString name = QString::fromLatin1(paletteOf(colour).name);
  return name.left(1).toUpper() + name.mid(1);
}

QColor ThemeCubit::swatchOf(ThemeColour colour) { return QColor::fromRgba(paletteOf(colour).swatch); }
