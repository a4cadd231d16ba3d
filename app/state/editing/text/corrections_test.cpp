#include "app/state/editing/text/corrections.h"

#include "app/state/editing/open_recording.h"

namespace {

struct TextCorrections : OpenRecording {};

TEST_F(TextCorrections, WaitAsASelectedGroupAndTakeTheirTurn) {
  Corrections& corrections = editing->corrections();
  auto first = corrections.replaceAtIndices(me(), {0}, "Hello", false);
  auto second = corrections.replaceAtIndices(me(), {4}, "there", false);
  EXPECT_EQ(resultOf(std::move(first)).result, EditResult::Applied);
  const Replacement last = resultOf(std::move(second));
  EXPECT_EQ(last.result, EditResult::Applied);
  EXPECT_EQ(state().history.selectedGroupId, last.groupId);
  EXPECT_EQ(text(), "w0 Hello w1 w2 there w3 w4 w5 w6 w7 w8 w9");

  const Replacement again = resultOf(corrections.replaceAtIndices(me(), {0}, "Hi", false));
  EXPECT_EQ(again.result, EditResult::NothingToDo) << "the word has a pending edit";
  EXPECT_FALSE(state().busy.isBusy);
}

}  // namespace
