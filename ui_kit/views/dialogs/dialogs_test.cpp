/*
 * Puts up dialogs in an empty window and answers them by key, pointer, cancellation, the end of
 * the window or a test function. keep() starts a question without blocking the test and writes the
 * result into an optional once it comes, so an empty optional means that the question is still
 * open. The pointer given to keep() must stay valid until then, also when it is the window's end
 * that brings the answer.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

const QByteArray emptyWindow =
    "import QtQuick\nimport Orvo.Kit\nRectangle { width: 800; height: 600; color: Theme.bg0 }";

/// Runs a task and keeps what it returned.
template <class T>
Task<> keep(Task<T> task, std::optional<T>* result) {
  *result = co_await task;
}

struct Dialogs : testing::Test {
  ViewDriver view{emptyWindow};
};

TEST_F(Dialogs, AQuestionIsAnsweredWithEveryKeyAndButton) {
  struct {
    const char* what;
    std::function<void()> act;
    bool answer;
  } const cases[] = {
      {"its button", [&] { view.click("answerDelete"); }, true},
      {"Enter", [&] { view.key(Qt::Key_Return); }, true},
      {"the keypad's Enter", [&] { view.key(Qt::Key_Enter); }, true},
      {"Cancel", [&] { view.click("answerCancel"); }, false},
      {"Cancel by key",
       [&] {
         for (const auto key : {Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Return}) view.key(key);
       },
       false},
      {"Escape", [&] { view.key(Qt::Key_Escape); }, false},
      {"the close button", [&] { view.click("dialogClose"); }, false},
      {"a click on the dimmed window", [&] { view.click(QPoint(5, 5)); }, false},
  };
  for (const auto& c : cases) {
    std::optional<bool> answer;
    keep(UIHelpers::showConfirmBottomSheet(
             {.title = "Delete recording?", .description = "It goes to the trash.", .actionText = "Delete"}),
         &answer);
    ASSERT_FALSE(answer) << c.what;
    c.act();
    // An optional without a value isn't equal to false, so a dialog that ignores the input fails
    // even where a no is expected.
    EXPECT_EQ(answer, c.answer) << c.what;
  }
}

TEST_F(Dialogs, AQuestionThatIsTakenBackIsANo) {
  CancellationSource export_;
  std::optional<bool> answer;
  keep(UIHelpers::showConfirmBottomSheet(
           {.title = "Cancel export?", .actionText = "Cancel export", .retract = export_.token()}),
       &answer);
  view.shoot("question-dark");
  export_.cancel();
  EXPECT_EQ(answer, false);
}

// No fixture here: the window has to go in the inner block, while `answer` lives on to receive the
// no.
TEST(Dialog, IsANoWhenItsWindowGoes) {
  std::optional<bool> answer;
  {
    const ViewDriver view(emptyWindow);
    keep(UIHelpers::showConfirmBottomSheet({.title = "Delete?", .actionText = "Delete"}), &answer);
    EXPECT_FALSE(answer);
  }
  EXPECT_EQ(answer, false);
}

TEST_F(Dialogs, AnEnterThatIsStillHeldAnswersNothing) {
  std::optional<bool> answer;
  keep(UIHelpers::showConfirmBottomSheet({.title = "Delete?", .actionText = "Delete"}), &answer);
  // The last argument marks the press as an auto-repeat, as from a key held down since before the
  // dialog opened.
  QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, {}, {}, true);
  QCoreApplication::sendEvent(&view.window(), &held);
  EXPECT_FALSE(answer);
  // Ends the question while `answer` still lives; the fixture's window goes after the test body,
  // and keep() would then write to a dead variable.
  view.key(Qt::Key_Escape);
}

TEST_F(Dialogs, AQuestionTakesNoClickBeforeItCouldBeRead) {
  std::optional<bool> answer;
  keep(UIHelpers::showConfirmBottomSheet({.title = "Delete?", .actionText = "Delete"}), &answer);
  // A click() on these places answers in the cases above; a press and release right after opening
  // must not.
  for (const QPoint place : {view.middle("answerDelete"), view.middle("dialogClose"), QPoint(5, 5)}) {
    view.press(place);
    view.release(place);
    EXPECT_FALSE(answer);
  }
  view.click("answerDelete");
  EXPECT_EQ(answer, true);
}

TEST_F(Dialogs, WhatDestroysNeverLiesWhereTheLastClickWas) {
  // The outer optional is empty while the question is open, the inner one when it was left without
  // a choice.
  std::optional<std::optional<int>> first, second;
  const auto ask = [](std::optional<std::optional<int>>* answer, bool isDestructive) {
    keep(UIHelpers::showConfirmActions<int>(
             "Log out?", "What happens to your library?",
             {{"Keep", 0, true}, {"Remove", 1, false, isDestructive}, {"Cancel", 2}}),
         answer);
  };
  ask(&first, false);
  const QPoint clicked = view.middle("answerRemove");
  view.click(clicked);
  ASSERT_EQ(first, std::optional<int>(1));
  // The same buttons again, but now "Remove" destroys, so it must not come to lie under the same
  // point.
  ask(&second, true);
  view.shoot("question-beside-the-last-click-dark");
  view.click(clicked);  // As slowly as you like.
  EXPECT_NE(second, std::optional<int>(1));
}

TEST_F(Dialogs, ChoicesCarryTheirValues) {
  const auto ask = [](std::optional<std::optional<QString>>* answer, bool dismissible = true) {
    answer->reset();
    keep(UIHelpers::showConfirmActions<QString>(
             "Changed elsewhere", "Which version?",
             {{"Keep", "keep", true}, {"Remove", "remove", false, true}, {"Later", "later"}}, dismissible),
         answer);
  };
  std::optional<std::optional<QString>> answer;
  ask(&answer);
  view.click("answerRemove");
  EXPECT_EQ(answer, std::optional<QString>("remove"));
  ask(&answer);
  view.key(Qt::Key_Return);
  EXPECT_EQ(answer, std::optional<QString>("keep"));
  ask(&answer);
  view.key(Qt::Key_Escape);
  ASSERT_TRUE(answer);
  EXPECT_FALSE(*answer);
  // Without `dismissible`, Escape and a click beside the dialog leave the question open.
  ask(&answer, false);
  view.key(Qt::Key_Escape);
  view.click(QPoint(5, 5));
  EXPECT_FALSE(answer);
  view.click("answerLater");
  EXPECT_EQ(answer, std::optional<QString>("later"));
}

TEST_F(Dialogs, ATextQuestionTakesNoBlankAndReplacesWhatStoodThere) {
  std::optional<std::optional<QString>> answer;
  keep(UIHelpers::showTextInputModal({.title = "Rename", .label = "Name", .initialValue = "First"}), &answer);
  // The blanks replace "First"; added to it, they would leave a text that Enter submits.
  view.type("  ");
  view.key(Qt::Key_Return);
  view.click("dialogSubmit");
  EXPECT_FALSE(answer);
  view.click("dialogField");
  view.type("cut ");
  view.key(Qt::Key_Return);
  EXPECT_EQ(answer, std::optional<QString>("cut"));
}

TEST_F(Dialogs, ATestAnswersInPlaceOfAPerson) {
  const auto answers = UIHelpers::answerWith([](const QString& title) -> std::optional<QString> {
    // "Yes" equals the button's label and so counts as yes; nothing, as for the other title,
    // counts as no.
    if (title == "Sure?") return "Yes";
    return std::nullopt;
  });
  std::optional<bool> sure, other;
  keep(UIHelpers::showConfirmBottomSheet({.title = "Sure?", .actionText = "Yes"}), &sure);
  keep(UIHelpers::showConfirmBottomSheet({.title = "Other?", .actionText = "Yes"}), &other);
  EXPECT_EQ(sure, true);
  EXPECT_EQ(other, false);
}

}  // namespace
