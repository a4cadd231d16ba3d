#include "ui_kit/views/people/avatar.h"

#include <gtest/gtest.h>

#include "testing/temporary_folder.h"

TEST(Avatar, TakesTheInitialsThatAPersonWould) {
  const std::pair<QString, QString> cases[] = {{"ada", "AD"},
                                               {"a", "A"},
                                               {"grace brewster hopper", "GB"},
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
  for (int x = 100; x < 200; x++)
    for (int y = 0; y < 100; y++) wide.setPixelColor(x, y, Qt::blue);
  const QString path = folder.path() + "/wide.png";
  ASSERT_TRUE(wide.save(path));
  const QImage cut = Avatar::loadImage(path, 50);
  EXPECT_EQ(cut.size(), QSize(50, 50));
  EXPECT_EQ(cut.pixelColor(3, 25), QColor(Qt::blue));
  EXPECT_TRUE(Avatar::loadImage(path + "x", 50).isNull());
}
