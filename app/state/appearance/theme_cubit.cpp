#include "app/state/appearance/theme_cubit.h"

#include "core/stored_preference.h"
#include "ui_kit/theme/system_appearance.h"
#include "ui_kit/theme/theme.h"

namespace {

const QString modeKey = QStringLiteral("theme_mode");
const QString colourKey = QStringLiteral("theme_colour");
const QStringList modeNames = {QStringLiteral("auto"), QStringLiteral("light"), QStringLiteral("dark")};

int colourNamed(const QString& name) {
  const BrandThemePalette* palette = BrandThemePalette::named(name);
  return palette ? int(palette - BrandThemePalette::all.data()) : 0;
}

}  // namespace

ThemeCubit::ThemeCubit(Preferences& preferences) : preferences_(preferences) {
  connect(this, &CubitBase::stateChanged, this, &ThemeCubit::apply);
  connect(&SystemAppearance::instance(), &SystemAppearance::darkChanged, this, &ThemeCubit::apply);
  apply();
}

bool ThemeCubit::isDark() const {
  return mode() == AppearanceMode::Auto ? SystemAppearance::instance().dark()
                                        : mode() == AppearanceMode::Dark;
}

void ThemeCubit::apply() { Theme::instance().apply(isDark(), BrandThemePalette::all.at(size_t(colour()))); }

void ThemeCubit::load() {
  const auto stored = [this](const QString& key) {
    return readPreference([&] { return preferences_.text(key); }, "Failed to load theme preference")
        .value_or(QString());
  };
  publish(
      {AppearanceMode(std::max(0, int(modeNames.indexOf(stored(modeKey))))), colourNamed(stored(colourKey))});
}

void ThemeCubit::setMode(AppearanceMode mode) {
  if (mode == this->mode()) return;
  update([mode](ThemeState& state) { state.mode = mode; });
  preferences_.setText(modeKey, modeNames.at(int(mode)));
}

void ThemeCubit::setColour(int colour) {
  if (colour == this->colour() || colour < 0 || size_t(colour) >= BrandThemePalette::all.size()) return;
  update([colour](ThemeState& state) { state.colour = colour; });
  preferences_.setText(colourKey, QString::fromLatin1(BrandThemePalette::all[size_t(colour)].name));
}
