#include <gtest/gtest.h>

#include "gallery/state/gallery_sections.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"

// Loads every section without a warning and saves it as gallery-<section>-<theme>.png for people to look at.
TEST(GallerySections, Pictures) {
  struct {
    const char* name;
    bool dark;
    int palette;
  } const themes[] = {{"dark", true, 0}, {"light", false, 0}, {"purple", false, 3}};
  ASSERT_FALSE(GallerySections::names().isEmpty());
  for (const QString& section : GallerySections::names()) {
    ViewDriver view("Gallery", section + "Section");
    for (const auto& theme : themes) {
      Theme::instance().apply(theme.dark, BrandThemePalette::all[theme.palette]);
      view.shoot(QStringLiteral("gallery-%1-%2").arg(section.toLower(), theme.name));
    }
  }
  Theme::instance().apply(true, BrandThemePalette::all[0]);
}

TEST(GallerySections, TheWindowShowsTheSectionThatIsClicked) {
  ViewDriver view("Gallery", "GalleryPage");
  view.click("sectionSwitches");
  EXPECT_TRUE(view.waitFor([&] { return view.root()->property("shown") == "Switches"; }));
  view.shoot("gallery-window-dark");
}
