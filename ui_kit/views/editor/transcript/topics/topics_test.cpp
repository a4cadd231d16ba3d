#include "ui_kit/views/editor/transcript/topics/topics.h"

#include <gtest/gtest.h>

#include "testing/test_clock.h"
#include "ui_kit/views/editor/model/testing/fake_transcript_viewer_delegate.h"
#include "ui_kit/views/editor/model/testing/words.h"
#include "ui_kit/views/editor/transcript/testing/fake_scrolled_view.h"
#include "ui_kit/views/editor/transcript/topics/topics_view.h"

using namespace std::chrono_literals;

namespace {

struct TopicsTest : testing::Test {
  TestClock clock;
  FakeTranscriptViewerDelegate delegate;
  std::shared_ptr<TranscriptSpeakers> speakers = std::make_shared<TranscriptSpeakers>(delegate, "Unknown");
  std::shared_ptr<Topics> topics = std::make_shared<Topics>(speakers, clock);

  /// "A/word" begins the topic A.
  ShownTranscript show(const QString& text) {
    QList<TranscriptUnitRecord> units = unitsOf(text);
    for (TranscriptUnitRecord& unit : units)
      if (const qsizetype slash = unit.text.indexOf(u'/'); slash > 0) {
        unit.topic = unit.text.left(slash);
        unit.text.remove(0, slash + 1);
      }
    const ShownTranscript shown(makeTranscript(units));
    topics->setTranscript(shown);
    return shown;
  }
  QString titles() {
    QStringList titles;
    for (const Topics::Topic& topic : topics->topics()) titles << topic.title + QString::number(topic.word);
    return titles.join(u' ');
  }
};

}  // namespace

TEST_F(TopicsTest, RunUpToTheNextOtherTitleThroughEveryEdit) {
  const struct {
    QString text, titles;
  } cases[] = {{"ann: A/one two bob: A/three B/four A/five", "A0 B3 A4"},
               {"ann: A/one two new bob: A/three B/four A/five", "A0 B4 A5"},
               {"ann: two new bob: A/three B/four A/five", "A2 B3 A4"},
               {"ann: two", ""}};
  for (const auto& [text, expected] : cases) {
    show(text);
    EXPECT_EQ(titles(), expected);
  }
}

TEST_F(TopicsTest, AreToldWithWhatIsSaidInThem) {
  delegate.contacts = {{"ann", {"1", "Ann"}}};
  std::vector<TranscriptTopic> told;
  QObject::connect(topics.get(), &Topics::told, [&](const auto& now) { told = now; });
  show("ann: zero A/one two bob: three B/four 1s five");
  EXPECT_TRUE(told.empty());
  clock.advance(1s);
  ASSERT_EQ(told.size(), 2u);
  EXPECT_EQ(told[0].charOffset, 5);
  EXPECT_EQ(told[0].previews,
            (std::vector<TranscriptTopic::Preview>{{"Unknown", "one two"}, {"Unknown", "three"}}));
  EXPECT_EQ(told[1].segment, 1);
  EXPECT_EQ(told[1].previews.front().text, "four five");
}

TEST_F(TopicsTest, TheirLabelsAreNotPlacedAmongWordsThatTheyDoNotKnow) {
  EditorScrollSync sync(clock);
  TranscriptFlow flow{TranscriptFlow::Style{}};
  FakeScrolledView view;
  ScrollOwnership scroll(view, sync, clock);
  TopicsView beside(topics, speakers, flow, view, scroll, sync);
  flow.setTranscript(show("ann: A/one bob: two cat: B/three"));
  beside.update();
  const QList<TopicLabelRow> labels = beside.labels();
  ASSERT_EQ(labels.size(), 2);

  flow.setTranscript(transcriptOf("ann: one two three"));
  beside.update();
  EXPECT_EQ(beside.labels(), labels);
  topics->setTranscript(flow.transcript());
  EXPECT_TRUE(beside.labels().isEmpty());
}

TEST(TopicLabels, TheOneThatIsReadStaysUntilTheNextPushesItAway) {
  using Labels = std::vector<TopicLabels::Label>;
  const struct {
    double offset;
    Labels labels;
    std::optional<int> current;
  } cases[] = {{0, {{0, 100}, {1, 400}}, {}},
               {82, {{0, 16}, {1, 318}}, 0},
               {350, {{0, -2}, {1, 50}, {2, 450}}, 0},
               {380, {{0, -32}, {1, 20}, {2, 420}}, 0},
               {384, {{1, 16}, {2, 416}}, 1}};
  for (const auto& [offset, labels, current] : cases) {
    const TopicLabels placed = TopicLabels::place({100, 400, 800}, offset, 420, 40);
    EXPECT_EQ(placed.labels, labels) << offset;
    EXPECT_EQ(placed.current, current) << offset;
  }
}
