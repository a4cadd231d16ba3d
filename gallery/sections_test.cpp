/*
 * Opens gallery pages, brings them into a state with the pointer, a key or a palette, and hands
 * them to shoot(). That first looks for buttons without an accessible name and then saves the page
 * in dark and in light. All tests share one theme instance, which the fixture's destructor puts
 * back to dark with the first palette.
 */
#include <gtest/gtest.h>

#include <QAccessible>

#include "gallery/state/gallery_sections.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"

// These load every section, which fails at any warning, and save it for people to look at.
struct GalleryPictures : testing::Test {
  // In the destructor and not at the end of each test, so that it also runs after an ASSERT has
  // left a test early.
  ~GalleryPictures() override { Theme::instance().apply(true, BrandThemePalette::all[0]); }

  /// The buttons in sight that a screen reader can't name.
  static QStringList namelessButtons(const QQuickItem* in) {
    QStringList found;
    for (const QQuickItem* item : in->childItems()) {
      // Skips the item with all that is inside it, so buttons in a hidden part are not reported.
      if (!item->isVisible()) continue;
      auto* shown = QAccessible::queryAccessibleInterface(const_cast<QQuickItem*>(item));
      if (shown && shown->role() == QAccessible::Button && shown->text(QAccessible::Name).isEmpty())
        found << item->metaObject()->className() + (u' ' + item->objectName());
      // Goes on below a button too, since one control may contain another.
      found << namelessButtons(item);
    }
    return found;
  }
  /// As gallery-NAME-dark.png and gallery-NAME-light.png.
  static void shoot(ViewDriver& view, const QString& name) {
    const QStringList nameless = namelessButtons(view.window().contentItem());
    EXPECT_TRUE(nameless.isEmpty()) << name.toStdString() << ": " << nameless.join(", ").toStdString();
    for (const bool dark : {true, false}) {
      Theme::instance().setDark(dark);
      view.shoot(QStringLiteral("gallery-%1-%2").arg(name, dark ? "dark" : "light"));
    }
  }
};

TEST_F(GalleryPictures, OfEverySection) {
  // With no names the loop below would run zero times and the test would pass without having
  // loaded anything.
  ASSERT_FALSE(GallerySections::names().isEmpty());
  for (const QString& section : GallerySections::names()) {
    ViewDriver view("Gallery", section + "Section");
    shoot(view, section.toLower());
  }
}

TEST_F(GalleryPictures, OfEveryPalette) {
  ViewDriver view("Gallery", "AccentsSection");
  for (const BrandThemePalette& palette : BrandThemePalette::all) {
    Theme::instance().apply(true, palette);
    shoot(view, QStringLiteral("accents-%1").arg(palette.name));
  }
}

TEST_F(GalleryPictures, OfWhatShowsUnderThePointer) {
  // The picture is named after the item alone, in lower case: {"Values", "zoomSlider"} opens
  // ValuesSection and gives hover-zoomslider-dark and hover-zoomslider-light. Two cases with the
  // same item would therefore share their names.
  const struct {
    const char *section, *item;
  } cases[] = {{"Values", "handle"},      {"Values", "zoomSlider"}, {"Values", "increase"},
               {"People", "role"},        {"Fields", "filled"},     {"Cards", "card"},
               {"Cards", "ownMenu"},      {"Cards", "row"},         {"Toolbars", "delete"},
               {"Toolbars", "adjust"},    {"Switches", "auto"},     {"Waveform", "lane"},
               {"Waveform", "flat"},      {"Buttons", "Neutral0"},  {"Buttons", "Neutral2"},
               {"Menus", "actionRename"}, {"Choice", "segmentOff"}};
  for (const auto& [section, item] : cases) {
    ViewDriver view("Gallery", QStringLiteral("%1Section").arg(section));
    view.hover(item);
    // The wait comes from the theme, so it follows a change of the tooltip's delay.
    QTest::qWait(Theme::instance().tooltipWait);
    shoot(view, QStringLiteral("hover-%1").arg(item).toLower());
  }
}

TEST_F(GalleryPictures, OfACardsMenu) {
  ViewDriver view("Gallery", "CardsSection");
  view.rightClick("card");
  shoot(view, "card-menu");
}

TEST_F(GalleryPictures, OfTheNumbersThatCtrlShows) {
  ViewDriver view("Gallery", "ToolbarsSection");
  // Pressed without a release, so that Ctrl stays down while both pictures are taken.
  QTest::keyPress(&view.window(), Qt::Key_Control);
  ASSERT_TRUE(view.waitFor([&] { return view.item("numbered")->property("showing").toBool(); }));
  shoot(view, "quick-keys");
  QTest::keyRelease(&view.window(), Qt::Key_Control);
}

TEST_F(GalleryPictures, OfTheWindowWithTheSectionAndThePaletteThatWereClicked) {
  ViewDriver view("Gallery", "GalleryPage");
  view.click("sectionSwitches");
  view.click("palette3");
  EXPECT_EQ(view.root()->property("shown"), "Switches");
  EXPECT_EQ(Theme::instance().palette(), 3);
  shoot(view, "window");
}
