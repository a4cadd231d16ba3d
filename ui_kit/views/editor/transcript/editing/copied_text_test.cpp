#include "ui_kit/views/editor/transcript/editing/copied_text.h"

#include <gtest/gtest.h>

TEST(CopiedText, IsSpokenWithoutTheNamesOfItsSpeakers) {
  EXPECT_EQ(textToSpeak("[Ann]\nHello  there.\n\n [Bob Smith] \nHi [laughs]"), "Hello there. Hi [laughs]");
  EXPECT_EQ(textToSpeak(" [Ann]\n \n"), "");
  EXPECT_EQ(textToSpeak("[]"), "[]");
}

TEST(CopiedText, IsQuotedUpToAWordsEnd) {
  const QString word = "abcdefgh ";  // Nine letters with its blank.
  const struct {
    QString text, quote;
  } cases[] = {{"  ", ""},
               {" two\n words ", "\"two words\""},
               {QString(48, u'a'), "\"" + QString(48, u'a') + "\""},
               {QString(49, u'a'), "\"" + QString(48, u'a') + "…\""},
               {word.repeated(6), "\"" + word.repeated(5).trimmed() + "…\""},
               {QString(47, u'a') + "🎙 on air", "\"" + QString(47, u'a') + "…\""}};
  for (const auto& [text, quote] : cases) EXPECT_EQ(quoteForNotice(text), quote);
}
