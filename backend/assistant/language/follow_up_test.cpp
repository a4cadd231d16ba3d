#include "backend/assistant/language/follow_up.h"

#include <gtest/gtest.h>

namespace {

TEST(FollowUp, CompletesARequestWithTheOneBefore) {
  struct Case {
    const char* before;
    const char* said;
    const char* meant;  ///< Empty: it stands for itself.
  };
  constexpr Case cases[] = {
      {"Make Bob 3 dB louder", "the same for Ann", "Make Ann 3 dB louder"},
      {"Make Bob 3 dB louder", "Ann too", "Make Ann 3 dB louder"},
      {"Make Bob 3 dB louder", "no, I meant Ann", "Make Bob 3 dB quieter, then Make Ann 3 dB louder"},
      {"Make Bob 3 dB louder", "too much, half of it", "Make Bob 1.5 dB quieter"},
      {"Make Bob 3 dB louder", "better 5 dB", "Make Bob 2 dB louder"},
      {"Make Bob 3 dB louder", "a bit more", "Make Bob 3 dB louder"},
      {"Shorten pauses over 1 second to half a second", "still too long, make them 0.3",
       "undo, then Shorten pauses over 1 second to 0.3 seconds"},
      {"Delete \"Basically\"", "put it back", "undo"},
      {"Delete \"Basically\"", "it was better before", "undo"},
      {"Delete the last \"thanks\"", "no, I wanted the first", "undo, then Delete the first \"thanks\""},
      {"Delete the second sentence", "the third sentence", ""},
      {"Mute Ann's breaths", "now do that for everybody else", "Mute Bob's breaths"},
      {"Make Bob 3 dB louder", "he needs another 2 dB", "Make Bob 2 dB louder"},
      {"Make Bob 3 dB louder", "Ann needs another 2 dB", ""},
      {"Delete \"Basically\"", "remove the ums", ""},
      {"Delete \"Basically\"", "Ann", ""},
      {"Make Bob 3 dB louder", "remove Ann", ""},
  };
  for (const auto& [before, said, meant] : cases) {
    const LastRequest last = {before, "Done.", 1};
    EXPECT_EQ(followUp(said, last, {"Ann Lee", "Bob"}).value_or(QString()), meant) << before << ": " << said;
  }
}

TEST(FollowUp, TurnsALevelBackOnlyWhereItKnowsFromWhere) {
  const auto takenBack = [](const char* text, int settings) {
    return levelTakenBack({.text = text, .settings = settings}).value_or(QString());
  };
  EXPECT_EQ(takenBack("Make Bob 2 dB louder", 1), "Make Bob 2 dB quieter");
  EXPECT_EQ(takenBack("Turn Bob up to 0 dB", 1), QString());
  EXPECT_EQ(takenBack("Rename Ann to Eve and make Bob louder", 2), QString());
}

TEST(FollowUp, KnowsWhoAsksWhatWasDone) {
  EXPECT_TRUE(asksWhatWasDone("What did you just change?"));
  EXPECT_TRUE(asksWhatWasDone("Did it work?"));
  EXPECT_FALSE(asksWhatWasDone("What did Ann say?"));
}

}  // namespace
