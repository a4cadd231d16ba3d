/*
 * Checks avatars from the inside out: first the static helpers for initials and image cutting,
 * then the pixels that a whole avatar paints. Tests that load a picture put the avatar in a window
 * and wait, since loading starts there and ends later; the one for drawn letters needs no window
 * and asks for the picture directly. The last test drives a role badge with the pointer.
 */
#include "ui_kit/views/people/avatar.h"

#include <gtest/gtest.h>

#include "testing/temporary_folder.h"
#include "testing/view_driver.h"

TEST(Avatar, TakesTheInitialsThatAPersonWould) {
  // Middle words are passed over, and the accent in the last case is a character of its own that
  // must stay with its letter.
  const std::pair<QString, QString> cases[] = {{"ada", "AD"},
                                               {"a", "A"},
                                               {"grace brewster hopper", "GH"},
                                               {"  ", ""},
                                               {"", ""},
                                               {" ludwig  van ", "LV"},
                                               {"e\u0301lodie b", "E\u0301B"}};
  for (const auto& [name, initials] : cases) EXPECT_EQ(Avatar::initials(name), initials);
}

TEST(Avatar, CutsTheMiddleOutOfAnImage) {
  TemporaryFolder folder;
  QImage wide(300, 100, QImage::Format_RGB32);
  wide.fill(Qt::red);
  // The middle square is exactly the blue part, columns 100 to 199. Were the whole image squeezed
  // to 50 wide, column 3 would come from about column 18, which is red.
  for (int x = 100; x < 200; x++)
    for (int y = 0; y < 100; y++) wide.setPixelColor(x, y, Qt::blue);
  const QString path = folder.path() + "/wide.png";
  ASSERT_TRUE(wide.save(path));
  const QImage cut = Avatar::loadImage(path, 50);
  EXPECT_EQ(cut.size(), QSize(50, 50));
  EXPECT_EQ(cut.pixelColor(3, 25), QColor(Qt::blue));
  EXPECT_TRUE(Avatar::loadImage(path + "x", 50).isNull());
  // The short side is 1, not above 2000, so the file is read as it is, and a single pixel from its
  // middle is enlarged.
  const QString strip = folder.path() + "/strip.png";  // Made large before it is cut, it takes 500 GB.
  ASSERT_TRUE(wide.scaled(32000, 1).save(strip));
  EXPECT_EQ(Avatar::loadImage(strip, 2000).size(), QSize(2000, 2000));
}

TEST(Avatar, ShowsItsImageAndTheInitialsWhereThatCannotBeRead) {
  TemporaryFolder folder;
  QImage blue(80, 80, QImage::Format_RGB32);
  blue.fill(Qt::blue);
  const QString path = folder.path() + "/blue.png";
  ASSERT_TRUE(blue.save(path));
  ViewDriver view(
      "import QtQuick\nimport Orvo.Kit\nAvatar { size: AvatarSize.Xl; name: 'Ada'; color: '#59B982' }",
      {{"imagePath", path}});
  auto* avatar = qobject_cast<Avatar*>(view.root());
  const auto shows = [&](QColor color) {
    // Column 20 is the centre of the 40 pixels and row 5 lies above the letters, so this pixel
    // shows either the image or the plain identity colour.
    return view.waitFor([&] { return avatar->picture(1).pixelColor(20, 5) == color; });
  };
  EXPECT_TRUE(shows(Qt::blue));
  avatar->setImagePath(path + "x");
  EXPECT_TRUE(shows(QColor("#59B982")));
}

TEST(Avatar, DrawsWhiteInitialsForAnUnlinkedSpeakerInsideItsRing) {
  Avatar avatar;
  const auto has = [&](QColor color) {
    // The middle row crosses the stem of the "I" and both sides of the ring. Four times the size
    // gives the stem pixels of the pure colour, not just blended edges.
    const QImage picture = avatar.picture(4);
    for (int x = 0; x < picture.width(); x++)
      if (picture.pixelColor(x, picture.height() / 2) == color) return true;
    return false;
  };
  avatar.setProperty("color", QColor("#59B982"));
  avatar.setProperty("isSpeaker", true);
  avatar.setProperty("name", "I");
  EXPECT_FALSE(has("#FEFEFE"));
  avatar.setProperty("unlinked", true);
  EXPECT_TRUE(has("#FEFEFE"));
  EXPECT_FALSE(has(Qt::red));
  avatar.setProperty("ringColor", QColor(Qt::red));
  EXPECT_TRUE(has(Qt::red));
}

TEST(OrvoRoleBadge, TurnsIntoASwitchUnderThePointer) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item { OrvoRoleBadge { objectName: "role"; x: 50; y: 50; isHost: false; canToggle: true; onToggled: isHost = !isHost } })",
                  {}, QSize(200, 100));
  const QQuickItem *badge = view.item("role"), *knob = view.item("knob");
  view.hover("role");
  EXPECT_TRUE(view.waitFor([&] { return knob->isVisible() && knob->x() == 4; }));
  view.click("role");
  // The knob starts 4 from the left edge and must end 4 from the right one, wherever the badge's
  // width puts that.
  EXPECT_TRUE(view.waitFor([&] { return qFuzzyCompare(knob->x() + knob->width() + 4, badge->width()); }));
}
