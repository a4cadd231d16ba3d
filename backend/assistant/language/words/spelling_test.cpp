/*
 * Checks whole requests by their joined keys, with a few names given. One test expects slips to be
 * put right, the other expects names, proper words and unclear cases to stay. Both depend on the
 * shared lexicon and the English frequencies, so new phrases can tip a case.
 */
#include "backend/assistant/language/words/spelling.h"

#include <gtest/gtest.h>

namespace {

std::string keysOf(const char* request) {
  QStringList keys;
  for (const Word& word : meantWords(QString::fromUtf8(request), {"Ann Lee", "Bob", "Jorgos"}))
    keys << word.key;
  // A comma has an empty key, which is why some expected texts have two blanks in a row.
  return keys.join(u' ').toStdString();
}

TEST(Spelling, PutsSlipsOfTheKeyboardRight) {
  const std::pair<const char*, const char*> cases[] = {
      {"cna you jsut remvoe teh ums adn uhs plase", "can you just remove the ums and uhs please"},
      {"cuy thr lsst tow minites", "cut the last two minutes"},
      {"delte frmo teh strat", "delete from the start"},
      {"trun bbo down, nad bobbs micorphone", "turn bob down  and bobs microphone"},
      {"theums shuold be goen", "the ums should be gone"},
      {"bob is to loud, turn of the music", "bob is too loud  turn off the music"},
      {"i can't here ann, she is so quite", "i can't hear ann  she is so quiet"},
      {"definately the bit were the hole show is broken",
       "definitely the bit where the whole show is broken"},
  };
  for (const auto& [written, meant] : cases) EXPECT_EQ(keysOf(written), meant);
  EXPECT_EQ(asSaid("the sourdoh", {"the", "sourdough", "starter"}), "the sourdough");
}

/// Words of the language, names, and what could be one thing as well as another.
TEST(Spelling, LeavesWhatMayBeMeantAsItStands) {
  for (const char* request : {"cut the hat", "remove the bread but not the hut", "delete what jorgos says",
                              "say sourdough and crumb", "the maps and the bands", "this is Tim",
                              "call her anne", "pkay", "go on to the form"})
    EXPECT_EQ(keysOf(request), QString::fromUtf8(request).toLower().toStdString());
  // Both are one neighbouring key away, "p" for "o" and "k" for "l", so only usualness orders
  // them, and neither is clearly ahead.
  EXPECT_EQ(meantWords("pkay this").first().rivals, QStringList({"okay", "play"}));
}

}  // namespace
