/*
 * Checks how short follow-ups are completed, how a level is turned back and how a question about
 * the last deed is recognised. The follow-ups run through one table: each row gives the earlier
 * request and what is said behind it, and followUp has to return the full request or nothing. The
 * other two tests call levelTakenBack and asksWhatWasDone directly. No state is kept from one case
 * to the next.
 */
#include "backend/assistant/language/follow_up.h"

#include <gtest/gtest.h>

namespace {

TEST(FollowUp, CompletesARequestWithTheOneBefore) {
  struct Case {
    const char* before;
    int edits;  ///< that the history can take back
    const char* said;
    const char* meant;  ///< Empty: it stands for itself.
  };
  // The edit count shapes the expected words. With 1 edit a correction starts with “undo”, with 0
  // a level is moved from where it now stands: 3 dB were given and 5 are wanted, so 2 dB louder.
  constexpr Case cases[] = {
      {"Make Bob 3 dB louder", 0, "the same for Ann", "Make Ann 3 dB louder"},
      {"Make Bob 3 dB louder", 0, "do that with speaker 3 too", "Make speaker 3 3 dB louder"},
      {"Make Bob 3 dB louder", 0, "no, I meant Ann", "Make Bob 3 dB quieter, then Make Ann 3 dB louder"},
      {"Make Bob 3 dB louder", 0, "too much, half of it", "Make Bob 1.5 dB quieter"},
      {"Make Bob 3 dB louder", 0, "better 5 dB", "Make Bob 2 dB louder"},
      {"Make Bob 3 dB louder", 0, "still too quiet", "Make Bob 3 dB louder"},
      {"Set the player volume to 40", 0, "make it 60", "Set the player volume to 60"},
      {"Rename Speaker 3 to Tom", 0, "sorry, his name is Tim", "rename Tom to Tim"},
      {"Rename Speaker 3 to Tom", 0, "sorry, wrong window", ""},
      {"Shorten pauses over 1 second to half a second", 1, "still too long, make them 0.3",
       "undo, then Shorten pauses over 1 second to 0.3 seconds"},
      {"Shorten the long pauses", 1, "that was too much", "undo, then Shorten the long pauses to 1 seconds"},
      {"Delete \"Basically\"", 1, "put it back", "undo"},
      {"Delete \"Basically\"", 1, "and \"damn\" too", "Delete \"damn\""},
      {"Delete \"Basically\"", 1, "and thanks", ""},
      {"Delete \"Basically\"", 1, "remove the ums", ""},
      {"Delete \"Basically\"", 1, "Ann", ""},
      {"Play from 0:30", 0, "put it back", ""},
      {"Delete \"Basically\"", 1, "it was better before", "undo"},
      {"Delete the last \"thanks\"", 1, "no, I wanted the first", "undo, then Delete the first \"thanks\""},
      {"Delete the second sentence", 1, "the third sentence", ""},
      {"Mute Ann's breaths", 1, "now do that for everybody else", "Mute Bob's breaths"},
      {"Make Bob 3 dB louder", 0, "he needs another 2 dB", "Make Bob 2 dB louder"},
      {"Make Bob 3 dB louder", 0, "Ann needs another 2 dB", ""},
  };
  for (const auto& [before, edits, said, meant] : cases) {
    // The field settings stays 0 here, even behind requests that change a level.
    const LastRequest last = {before, "Done.", edits};
    // Nothing becomes an empty string, so that it can be compared with the empty texts of the
    // table.
    EXPECT_EQ(followUp(said, last, {"Ann Lee", "Bob"}).value_or(QString()), meant) << before << ": " << said;
  }
}

TEST(FollowUp, TurnsALevelBackOnlyWhereItKnowsFromWhere) {
  const auto takenBack = [](const char* text, int settings) {
    return levelTakenBack({.text = text, .settings = settings}).value_or(QString());
  };
  EXPECT_EQ(takenBack("Make Bob 2 dB louder", 1), "Make Bob 2 dB quieter");
  // A level that was set outright doesn't tell what it was before, so there is no opposite to
  // name.
  EXPECT_EQ(takenBack("Turn Bob up to 0 dB", 1), QString());
  // Two settings were changed, and one opposite level couldn't take back both.
  EXPECT_EQ(takenBack("Rename Ann to Eve and make Bob louder", 2), QString());
}

TEST(FollowUp, KnowsWhoAsksWhatWasDone) {
  EXPECT_TRUE(asksWhatWasDone("What did you just change?"));
  EXPECT_TRUE(asksWhatWasDone("Did it work?"));
  EXPECT_FALSE(asksWhatWasDone("What did Ann say?"));
}

}  // namespace
