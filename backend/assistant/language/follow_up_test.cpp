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
      {"Delete \"Basically\"", "remove the ums", ""},
      {"Delete \"Basically\"", "Ann", ""},
      {"Make Bob 3 dB louder", "remove Ann", ""},
  };
  for (const auto& [before, said, meant] : cases) {
    const LastRequest last = {before, "Done.", 1};
    EXPECT_EQ(followUp(said, last, {"Ann Lee", "Bob"}).value_or(QString()), meant) << before << ": " << said;
  }
}

TEST(FollowUp, KnowsWhoAsksWhatWasDone) {
  EXPECT_TRUE(asksWhatWasDone("What did you just change?"));
  EXPECT_FALSE(asksWhatWasDone("What did Ann say?"));
}

}  // namespace
