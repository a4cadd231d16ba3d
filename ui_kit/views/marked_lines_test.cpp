/*
 * Checks that marks don't change the width of a text, that a cut text nearly fills its room and
 * that a cut falls between whole letters. MarkedLines is compared with itself under other pieces
 * or widths, so that no measured widths of a font have to be written down here.
 */
#include "ui_kit/views/marked_lines.h"

#include <gtest/gtest.h>

#include <QImage>
#include <QPainter>
#include <limits>

TEST(MarkedLines, AMarkLeavesEveryScriptAsItIs) {
  const TextStyle& look = TextStyles::instance().bodyMediumM;
  // So wide that nothing is cut, which makes width() the natural width of the text.
  const double room = std::numeric_limits<int>::max();
  const std::array<const char*, 3> names[] = {
      {"Inter", "vi", "ew"}, {"محم", "د ع", "لي"}, {"שלום ", "עול", "ם"}};
  for (const auto& [before, marked, after] : names) {
    const QString whole = QString(before) + marked + after;
    // Letters of one word join, also across a mark's edge.
    EXPECT_EQ(MarkedLines({{before}, {marked, {}, true}, {after}}, look, 1, room).width(),
              MarkedLines({{whole}}, look, 1, room).width())
        << whole.toStdString();
  }
}

TEST(MarkedLines, TheyEndInAnEllipsisWhereTheirRoomEnds) {
  const TextStyle& look = TextStyles::instance().bodyRegularS;
  const QList<MarkedLines::Piece> pieces = {{"An interview with "}, {"an inv", {}, true}, {"entor of boats"}};
  const double whole = MarkedLines(pieces, look, 1, std::numeric_limits<int>::max()).width();
  for (const double width : {20., 60., whole / 2, whole - 1}) {
    const MarkedLines cut(pieces, look, 1, width);
    EXPECT_LE(cut.width(), width) << width;
    // Fails if much more is cut off than the ellipsis needs.
    EXPECT_GT(cut.width(), width - 20) << width;
    EXPECT_EQ(cut.height(), look.lineHeight);
  }
  EXPECT_EQ(MarkedLines(pieces, look, 2, whole * 0.6).height(), 2 * look.lineHeight);
}

TEST(MarkedLines, NoLetterIsCutInHalf) {
  const TextStyle& look = TextStyles::instance().bodyRegularM;
  const auto picture = [&](const QString& text, double width) {
    QImage picture(200, 30, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    MarkedLines({{text, Qt::black}}, look, 1, width).draw(painter);
    return picture;
  };
  QString text;
  QList<QImage> whole;
  for (int i = 0; i < 5; i++)
    for (const char* letter : {"e\u0301", "W"}) {  // One with an accent of its own.
      // Collects each allowed result: the ellipsis alone, then behind one to nine whole letters. A
      // cut between the e and its accent matches none of them. The full ten letters aren't in the
      // list, so the widths below must be too small for them.
      whole << picture(text + u'…', std::numeric_limits<int>::max());
      text += QString::fromUtf8(letter);
    }
  for (int width = 20; width < 80; width++) EXPECT_TRUE(whole.contains(picture(text, width))) << width;
}
