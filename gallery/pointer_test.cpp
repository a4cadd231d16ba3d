/*
 * Puts the pointer on single controls, waits for what appears there and saves a picture of it.
 * Each picture has a view of its own, so no hover carries over to the next. Apart from the last
 * waveform picture, all use the theme as they find it.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"

// What only shows under the pointer, saved for people to look at.
TEST(GalleryUnderThePointer, Pictures) {
  const auto picture = [](const char* section, const char* item, const char* name) {
    ViewDriver view("Gallery", section);
    view.hover(item);
    QTest::qWait(300);
    view.shoot(name);
  };
  picture("ValuesSection", "handle", "pointer-slider-dark");
  picture("ValuesSection", "zoomSlider", "pointer-zoom-dark");
  picture("PeopleSection", "role", "pointer-role-dark");
  picture("FieldsSection", "filled", "pointer-field-dark");
  {
    ViewDriver view("Gallery", "CardsSection");
    view.hover("card");
    // The button may not exist before the card is hovered, so find() is asked before item() is
    // used.
    ASSERT_TRUE(view.waitFor([&] { return view.find("actions") && view.item("actions")->isVisible(); }));
    view.shoot("pointer-card-dark");
    view.click("actions");
    view.shoot("pointer-card-menu-dark");
  }
  ViewDriver view("Gallery", "WaveformSection");
  QTest::mouseMove(&view.window(), QPoint(32 + 246 - 32, 211));
  view.shoot("pointer-waveform-dark");
  Theme::instance().setDark(false);
  QTest::mouseMove(&view.window(), QPoint(800, 171));
  view.shoot("pointer-waveform-light");
  Theme::instance().setDark(true);
}
