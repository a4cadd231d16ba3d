/*
 * Tests the chat from its text helpers up to ChatContent as a whole. The helpers get literal
 * input, while the ChatContentTest cases change the state of an EditorAssistantCubit and compare
 * the rows right after. Time passes only when a test advances its TestClock, so pauses and typing
 * can be checked to the millisecond. kinds() writes the rows as one letter each, which lets a
 * whole chat be compared as a short string.
 */
#include <gtest/gtest.h>

#include <QQuickTextDocument>
#include <QTextBlock>

#include "app/state/editor_actions/testing/recording_assistant.h"
#include "app/views/assistant/chat/chat_content.h"
#include "testing/print_text.h"
#include "testing/test_clock.h"
#include "testing/view_driver.h"

using namespace std::chrono_literals;

TEST(ReplyText, EndsWithWhatCouldBeDoneNext) {
  // A list is cut out only together with its heading, and the text after it stays in the body. A
  // heading without a list, or a list without a heading, leaves the content as it was.
  const struct {
    const char* content;
    ReplyText split;
  } cases[] = {
      {"Done.\n\nHere are some ideas:\n1. Trim the end.\n2. Even it out",
       {"Done.", {"Trim the end", "Even it out"}}},
      {"Next steps: 1. Export\n\nBye", {"Bye", {"Export"}}},
      {"Suggested edits: none", {"Suggested edits: none", {}}},
      {"1. One\n2. Two", {"1. One\n2. Two", {}}},
  };
  for (const auto& [content, expected] : cases) {
    const ReplyText found = ReplyText::split(content);
    EXPECT_EQ(found.body, expected.body);
    EXPECT_EQ(found.suggestions, expected.suggestions) << content;
  }
  // Case, hyphen, doubled spaces and end marks make no difference when a request is compared with
  // a suggestion.
  EXPECT_EQ(normalizeSuggestionLabel(" Re-do  IT!! "), "re do it");
}

TEST(ReplyText, OfMegabytesOnlyTheBeginningIsShown) {
  // Ten characters 400,000 times: 4 million in all.
  const ReplyText reply = ReplyText::split(QStringLiteral("Suggested ").repeated(400'000));
  // At most 10,000 characters and the ellipsis.
  EXPECT_LE(reply.body.size(), 10'001);
  EXPECT_TRUE(reply.body.endsWith(u'…'));
}

TEST(CompletedEdits, AreNumberedByCategory) {
  const auto done = [](const char* name, Json args, Json result) {
    // The results made here carry group ids. "delete_read" below has none and isn't listed.
    result["group_ids"] = {"1"};
    return ToolExecution{.id = name,
                         .name = name,
                         .args = args,
                         .result = result,
                         .completedAt = QDateTime::currentDateTime()};
  };
  QList<ToolExecution> executions{
      done("delete_phrases", {{"target_text", "so"}}, {{"deleted_count", 3}}),
      done("delete_fillers", Json::object(), {{"description", "Removed 2 fillers"}}),
      done("delete_between", Json::object(), {{"description", "Deleted \"city.\"."}}),
      done("set_master_gain", Json::object(), {{"description", "Louder"}}),
      done("delete_between", {{"target_snippet", "the end"}}, {{"deleted_count", 1}}),
      done("replace_text", {{"target_text", "a"}, {"replacement_text", "b"}}, Json::object()),
      done("delete_x", Json::object(), {{"success", false}})};
  // A copy of the first one under the same id, which then fails. With "delete_x" that makes two
  // failures, yet one "Failed" line is expected.
  executions += executions[0];
  executions.last().error = "failed";
  executions += ToolExecution{.id = "read",
                              .name = "delete_read",
                              .result = Json{{"description", "Nothing"}},
                              .completedAt = QDateTime::currentDateTime()};
  QStringList lines;
  for (const CompletedEdit& edit : completedEdits(executions))
    lines << QString("%1 %2: %3").arg(edit.number).arg(edit.category, edit.description);
  // Sorted by category, not by time: the fillers were removed second but come fifth, and the
  // numbers run on across categories. A count and target make a sentence of their own, with
  // "occurrence" for 1; otherwise the description is used, without the period inside its quotes.
  // The change of gain isn't listed.
  EXPECT_EQ(lines, (QStringList{"1 Content Removal: Removed \"so\" (3 occurrences)",
                                "2 Content Removal: Deleted \"city\".",
                                "3 Content Removal: Removed \"the end\" (1 occurrence)",
                                "4 Content Removal: Failed", "5 Filler Word Removal: Removed 2 fillers",
                                "6 Text Replacement: Replaced \"a\" with \"b\""}));
}

TEST(MarkdownText, AReplyThatBeginsWithAHebrewNameStaysInOrder) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.AssistantViews
    MarkdownText { width: 300; markdown: "שרה speaks the most." })");
  const auto* document = view.root()->property("textDocument").value<QQuickTextDocument*>();
  // The first letter is Hebrew, which by the usual rule for text direction would turn the whole
  // paragraph right to left.
  EXPECT_EQ(document->textDocument()->firstBlock().textDirection(), Qt::LeftToRight);
  EXPECT_EQ(view.root()->property("effectiveHorizontalAlignment").toInt(), Qt::AlignLeft);
}

TEST(ThinkingLabels, ChangeAtASteadyPace) {
  TestClock clock;
  ThinkingLabels labels(clock);
  QStringList shown;
  QObject::connect(&labels, &ThinkingLabels::changed, [&] { shown << labels.label(); });
  // Five tools at the same instant: "a" shows at once, "b" is passed over, and the last three get
  // their turns within the next 3 seconds.
  for (const char* tool : {"a", "b", "c", "d", "e"}) labels.show(ThinkingStep::Executing, tool);
  clock.advance(3s);
  EXPECT_EQ(shown, (QStringList{"a", "c", "d", "e"}));
  // Nothing new for a long while brings up the general label.
  clock.advance(12s);
  EXPECT_EQ(labels.label(), "Still working...");
  // The same tool once more is enough to replace that label.
  labels.show(ThinkingStep::Executing, "e");
  clock.advance(800ms);
  EXPECT_EQ(labels.label(), "e");
  // Idle clears the label without any wait, and the steps below show at once too.
  labels.show(ThinkingStep::Idle, {});
  EXPECT_EQ(labels.label(), "");
  labels.show(ThinkingStep::Executing, {});
  EXPECT_EQ(labels.label(), "Working...");
  labels.show(ThinkingStep::Error, {});
  EXPECT_EQ(labels.label(), "Something went wrong");
}

TEST(ActionCatalog, SortsWhatItKnows) {
  const auto titles = [](const AskUserRequest& catalog) {
    QStringList lines;
    for (const ActionCatalogSection& section : actionCatalogSections(catalog))
      lines << section.title + "/" + section.icon + "/" + QString::number(section.options.size());
    return lines;
  };
  // 1 + 1 + 2 makes four, so no option gets lost, not even the second one that differs just in
  // case. "Actions" comes last.
  EXPECT_EQ(titles(AskUserRequest::actionCatalog(
                {"undo", "Smooth out speech mistakes", "Remove filler words", "remove filler words"})),
            (QStringList{"Editing & Cleanup/cut/1", "Speech Enhancement/speech_enhancement/1",
                         "Actions/magic_wand/2"}));
  // `plain` is copied before the prompt is set, so it has the same options but no prompt.
  AskUserQuestion edits = AskUserQuestion::choice("a", {"x", "y"}, AskUserSurface::Catalog), plain = edits,
                  empty;
  edits.prompt = " Edit speech ";
  // The prompt is trimmed and becomes the title. The question without one goes under "Actions",
  // and the empty one gives no section.
  EXPECT_EQ(titles({"c", {edits, empty, plain}}),
            (QStringList{"Edit speech/speech_enhancement/2", "Actions/magic_wand/2"}));
}

namespace {

/// What stands in the chat while the test plays the assistant.
struct ChatContentTest : testing::Test {
  // Declared first and so destroyed last: the assistant and the content run their timers on it.
  TestClock clock;
  std::shared_ptr<QuietOutput> quiet = std::make_shared<QuietOutput>();
  std::shared_ptr<EditorAssistantCubit> assistant = EditorAssistantCubit::create(
      TranscriptEditCubit::create("r"), std::make_shared<AudioSettingsCubit>(quiet, quiet), {.clock = clock});
  ChatContent content;

  void SetUp() override { content.setAssistant(assistant.get()); }
  void TearDown() override { assistant->close(); }
  template <class Change>
  void update(Change change) {
    // Reaches ChatContent::update() through stateChanged before it returns, so a test can look at
    // the rows on its next line.
    assistant->core().update(change);
  }
  // The cast holds because ChatContent::rows() hands out its own KeyedListModel<ChatRow>.
  const std::vector<ChatRow>& rows() { return static_cast<KeyedListModel<ChatRow>*>(content.rows())->rows(); }
  QString kinds() {
    QString kinds;
    // One letter per kind in the order of the enum: welcome, user, reply, thinking, ask.
    for (const ChatRow& row : rows()) kinds += "wurta"[int(row.kind)];
    return kinds;
  }
};

}  // namespace

TEST_F(ChatContentTest, ShowsEachThingInItsTime) {
  EXPECT_EQ(kinds(), "");
  update([](EditorAssistantState& state) { state.sessionHydrated = true; });
  // The ask row is there although no request has come yet.
  EXPECT_EQ(kinds(), "wa");
  update([](EditorAssistantState& state) {
    state.inlineAsk = AskUserRequest::suggestions({"Undo", "Tidy up"});
    state.messages = {EditorChatMessage::user("undo!")};
    state.isProcessing = true;
    state.thinkingStep = ThinkingStep::Thinking;
  });
  // The suggestions are known already but wait for the turn to end.
  EXPECT_EQ(kinds(), "ut");
  update([](EditorAssistantState& state) {
    state.messages += EditorChatMessage::assistant("Half");
    state.messages.last().isComplete = false;
  });
  EXPECT_EQ(kinds(), "ut") << "a reply that is being written is hidden";
  update([](EditorAssistantState& state) {
    state.messages.last().isComplete = true;
    state.isProcessing = false;
    state.thinkingStep = ThinkingStep::Idle;
  });
  // They come without the pause of a follow-up question, as this request is a legacy one.
  EXPECT_EQ(kinds(), "ura");
  // "undo!" has used up "Undo", which leaves "Tidy up".
  EXPECT_EQ(rows()[2].question.options.size(), 1);
  EXPECT_TRUE(rows()[2].asChips);
  ASSERT_TRUE(rows()[1].reveal);
  EXPECT_EQ(rows()[1].reveal->shownCharacters(), 0);
  clock.advance(45ms);
  // 15 ms a character: 3 of the 4 in "Half" after 45 ms. At 60 ms the reply is whole, which -1
  // stands for.
  EXPECT_EQ(rows()[1].reveal->shownCharacters(), 3);
  clock.advance(15ms);
  EXPECT_EQ(rows()[1].reveal->shownCharacters(), -1);
}

TEST_F(ChatContentTest, NobodyThinksWhileTheUserIsAsked) {
  update([](EditorAssistantState& state) {
    state.sessionHydrated = true;
    state.messages = {EditorChatMessage::user("put this back")};
    state.inlineAsk = AskUserRequest{"1", {AskUserQuestion::choice("q", {"Undo"}, AskUserSurface::Inline)}};
  });
  // The user spoke last and the step is Idle, but the inline question keeps the Thinking row away.
  EXPECT_EQ(kinds(), "ua");
}

TEST_F(ChatContentTest, EditsComeBeforeTheReply) {
  update([](EditorAssistantState& state) {
    state.sessionHydrated = state.isProcessing = true;
    state.thinkingStep = ThinkingStep::Executing;
    state.messages = {EditorChatMessage::user("cut")};
    // Has to be seen during the turn: the next change empties this list, and the reveal counts
    // edits only if there were executions before.
    state.toolExecutions = {ToolExecution{.id = "1", .completedAt = QDateTime::currentDateTime()}};
  });
  update([](EditorAssistantState& state) {
    state.messages += EditorChatMessage::assistant("Cut.");
    state.messages.last().toolExecutions = std::exchange(state.toolExecutions, {});
    state.inlineAsk =
        AskUserRequest{"followup", {AskUserQuestion::choice("q", {"More"}, AskUserSurface::FollowUp)}};
    state.isProcessing = false;
    state.thinkingStep = ThinkingStep::Idle;
  });
  ASSERT_TRUE(rows()[1].reveal->showsEditsOnly());
  clock.advance(350ms);
  EXPECT_EQ(rows()[1].reveal->shownEdits(), 1);
  clock.advance(300ms);
  EXPECT_FALSE(rows()[1].reveal->showsEditsOnly());
  // The reply is no longer held by its edits, but the follow-up question still has its own wait
  // ahead.
  EXPECT_EQ(kinds(), "ur");
  // As long as kBeforeFollowUp, which began to run when the edits had been shown.
  clock.advance(800ms);
  EXPECT_EQ(kinds(), "ura");
}

TEST_F(ChatContentTest, OneMessageIsOneRow) {
  update([](EditorAssistantState& state) {
    state.sessionHydrated = true;
    for (int i = 0; i < 100; i++)
      state.messages += {EditorChatMessage::user("u"), EditorChatMessage::assistant("a")};
  });
  int changes = 0, others = 0;
  QObject::connect(
      content.rows(), &QAbstractItemModel::dataChanged,
      [&](const QModelIndex& from, const QModelIndex& to) { changes += to.row() - from.row() + 1; });
  QObject::connect(content.rows(), &QAbstractItemModel::rowsInserted, [&] { others++; });
  QObject::connect(content.rows(), &QAbstractItemModel::modelReset, [&] { others++; });
  // Users and replies alternate, so index 7 is a reply. The rows are rebuilt in full, yet the
  // model must report just this one and neither insert nor reset.
  update([](EditorAssistantState& state) { state.chatThumbsByMessageId[state.messages[7].id] = "positive"; });
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(others, 0);
}
