/*
 * Builds one short made-up conversation and asks a passage finder about it. The cases check that a
 * description leads to the exact range of sentences, that things which come up score above one
 * half and others below it, and that a recording without sentences gives no passage at all. The
 * expected numbers are positions in the list that `talk` returns, so adding or moving a line there
 * shifts them.
 */
#include "backend/assistant/passage_finder.h"

#include <gtest/gtest.h>

namespace {

QList<SpokenSentence> talk() {
  const std::pair<const char*, const char*> lines[] = {{"Ada", "Three, two, one."},
                                                       {"Ada", "Hello and welcome to Rooftops."},
                                                       {"Max", "Good morning."},
                                                       {"Ada", "How did you become a chimney sweep?"},
                                                       {"Max", "My uncle pushed me into a chimney."},
                                                       {"Ada", "This episode is sponsored by Sootless."},
                                                       {"Ada", "Use the code BRUSH and get ten percent off."},
                                                       {"Max", "Sorry, that's my phone."},
                                                       {"Max", "It's my mother, hang on."},
                                                       {"Max", "Okay, it's off."},
                                                       {"Ada", "So what does a brush cost?"},
                                                       {"Max", "Forty euros."},
                                                       {"Ada", "Thanks for listening, goodbye!"}};
  QList<SpokenSentence> spoken;
  double at = 0;
  for (const auto& [speaker, text] : lines) {
    // Words are counted by their spaces, at 350 ms each: "Three, two, one." lasts 1050 ms, and
    // with the pause of 300 ms the next sentence starts at 1350.
    const double length = 350.0 * double(QString::fromLatin1(text).count(u' ') + 1);
    spoken << SpokenSentence{QString::fromLatin1(text), QString::fromLatin1(speaker), at, at + length};
    at += length + 300;
  }
  return spoken;
}

TEST(PassageFinder, FindsWhatADescriptionMeans) {
  const PassageFinder finder(talk());
  const struct {
    const char* description;
    // The end is the one behind the last, so 5 and 7 mean the two sentences about the sponsor, 5
    // and 6.
    qsizetype begin, end;
  } cases[] = {{"the ad", 5, 7},
               {"the bit where Max's phone rings", 7, 10},
               {"the phone thing", 7, 10},
               {"the line where Max says forty euros", 11, 12}};
  for (const auto& [description, begin, end] : cases) {
    // If nothing is found, this is an empty passage from 0 to 0, so the case fails with its
    // description instead of reading past the list.
    const Passage found = finder.find(QString::fromLatin1(description)).value(0);
    EXPECT_EQ(std::pair(found.begin, found.end), std::pair(begin, end)) << description;
  }
}

TEST(PassageFinder, KnowsWhatIsNotThere) {
  const PassageFinder finder(talk());
  for (const char* const there : {"the phone call", "the sponsor", "his uncle"})
    EXPECT_GT(finder.isThere(QString::fromLatin1(there)), 0.5) << there;
  for (const char* const missing : {"the goat story", "the bit about Norway", "the broken window"})
    EXPECT_LT(finder.isThere(QString::fromLatin1(missing)), 0.5) << missing;
}

TEST(PassageFinder, HasNothingInSilence) {
  EXPECT_TRUE(PassageFinder({}).find(QStringLiteral("the ad")).isEmpty());
  EXPECT_EQ(PassageFinder({}).isThere(QStringLiteral("the ad")), 0);
}

}  // namespace
