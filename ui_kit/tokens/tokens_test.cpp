#include <gtest/gtest.h>

#include "ui_kit/theme/theme.h"
#include "ui_kit/tokens/app_colors.h"
#include "ui_kit/tokens/speaker_pill_style.h"

namespace {

QString hex(const QColor& color) { return color.name(QColor::HexArgb).toUpper(); }

struct Palettes : testing::Test {
  void SetUp() override { BrandThemePalette::activate(BrandThemePalette::all[0]); }
  void TearDown() override { SetUp(); }
};

}  // namespace

TEST_F(Palettes, EveryAccentHasItsDarkerShade) {
  const char* const shades[] = {"#FF2179E3", "#FF298F55", "#FFE1272E", "#FF773780", "#FFEE7813",
                                "#FFCE36A3", "#FFCC9300", "#FF128293", "#FF676767"};
  for (int i = 0; i < 9; i++) {
    BrandThemePalette::activate(BrandThemePalette::all[i]);
    EXPECT_EQ(hex(AppColorsExt::forBrightness(true).accentShade), shades[i]);
  }
  const AppColorsExt light = AppColorsExt::forBrightness(false);
  EXPECT_EQ(hex(light.warningText()), "#FF884B00");
  EXPECT_EQ(hex(light.infoText()), "#FF075E89");
  EXPECT_EQ(hex(light.constructiveText()), "#FF217444");
}

TEST_F(Palettes, TextOnAnAccentIsLightAndElsewhereReadable) {
  const std::pair<QRgb, QRgb> cases[] = {
      {0xFFEBA900, 0xFFFEFEFE}, {0xFFF5F5F5, 0xFF121212}, {0xFF767676, 0xFFFEFEFE}, {0xFF202020, 0xFFFEFEFE}};
  for (const auto& [background, foreground] : cases)
    EXPECT_EQ(BrandThemePalette::accessibleForegroundOn(QColor::fromRgba(background)).rgba(), foreground);
}

TEST_F(Palettes, SurfacesClimbOneStepAtATime) {
  const AppColorsExt roles = AppColorsExt::forBrightness(true);
  EXPECT_EQ(roles.hoverElevation(roles.bg4), roles.bg5);
  EXPECT_EQ(roles.hoverElevation(roles.bg5), roles.hoverBg);
  EXPECT_EQ(roles.hoverElevation(Qt::red), roles.hoverBg);
  EXPECT_EQ(roles.assistantControlFillPressed(), roles.bg4);
}

TEST_F(Palettes, AnOldRoleSetFollowsTheBrandButKeepsItsAccent) {
  const AppColorsExt roles = AppColorsExt::forBrightness(false);
  BrandThemePalette::activate(*BrandThemePalette::named("yellow"));
  EXPECT_EQ(roles.accent.rgba(), 0xFF3C89E6);
  EXPECT_EQ(roles.brandPrimary().rgba(), 0xFFEBA900);
  EXPECT_EQ(roles.brandOnSelection().rgba(), 0xFFAD7C00);
}

TEST_F(Palettes, AChangeOfBrightnessAndPaletteIsAnnouncedOnce) {
  int heard = 0;
  auto connection = QObject::connect(&Theme::instance(), &Theme::changed, [&] { heard++; });
  Theme::instance().apply(false, BrandThemePalette::all[3]);
  Theme::instance().apply(false, BrandThemePalette::all[3]);
  EXPECT_EQ(heard, 1);
  EXPECT_EQ(Theme::instance().palette(), 3);
  Theme::instance().apply(true, BrandThemePalette::all[0]);
  QObject::disconnect(connection);
}

TEST(SpeakerPalette, FoldsAnyColorOntoAHue) {
  const std::pair<QRgb, QRgb> cases[] = {
      {0xFF622E7A, 0xFFB571D6},  // Purple's own text, though brown is nearer.
      {0xFF000000, 0xFF59B982},
      {0xFFFFFFFF, 0xFFF6E26E},
      {0xFF808080, 0xFFBE8B7B},
      {0x80F6E26E, 0xFFF6E26E}};
  for (const auto& [color, identity] : cases)
    EXPECT_EQ(SpeakerPalette::canonicalIdentityColor(QColor::fromRgba(color)).rgba(), identity);
  const QColor yellow = QColor::fromRgba(0xFFF6E26E);
  EXPECT_EQ(SpeakerPalette::avatarTextForIdentityColor(false, yellow).rgba(), 0xFF6F5F00);
  EXPECT_EQ(SpeakerPalette::avatarTextForIdentityColor(true, yellow).rgba(), 0xFF4A431C);
  EXPECT_EQ(AppColors::speakerColorNames()[7].second, "Blue");
}

TEST(SpeakerPalette, NamesCanBeReadInBothThemes) {
  for (const bool dark : {false, true}) {
    const QColor page = AppColorsExt::forBrightness(dark).bg0;
    for (const SpeakerHue& hue : SpeakerPalette::hues) {
      const QColor identity = QColor::fromRgba(hue.identity);
      EXPECT_GT(contrast(SpeakerPalette::nameOn(page, identity), page), 4.5) << identity.name().toStdString();
      const auto pill = SpeakerPillStyle::assigned(dark, identity);
      EXPECT_GT(contrast(pill.text, pill.fill), dark ? 3 : 4.5) << identity.name().toStdString();
    }
  }
}
