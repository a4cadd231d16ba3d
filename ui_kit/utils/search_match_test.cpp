#include "ui_kit/utils/search_match.h"

#include <gtest/gtest.h>

#include "ui_kit/tokens/text_styles.h"

TEST(SearchMatch, ALabelThatIsTooLongEndsInAnEllipsisWhereverItIsCut) {
  const QFont font = TextStyles::instance().bodyMediumM.font;
  const QString label = "Interview with an inventor", query = "in";
  const double whole = SearchMatch::widthOf(label, query, font);
  EXPECT_EQ(SearchMatch::pieces(label, query, font, whole), highlightSearchMatch(label, query));
  for (double width = 20; width < whole; width++) {
    const QStringList pieces = SearchMatch::pieces(label, query, font, width);
    const QString shown = pieces.join("");
    ASSERT_EQ(pieces.size() % 2, 1) << width;
    ASSERT_TRUE(shown.endsWith(u'…') && label.startsWith(shown.chopped(1))) << shown.toStdString();
    const double taken = SearchMatch::widthOf(shown, query, font);
    ASSERT_LE(taken, width + 1) << shown.toStdString();
    ASSERT_GE(taken, width - 20) << shown.toStdString();
  }
}
