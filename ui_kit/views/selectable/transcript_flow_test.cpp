/*
 * Checks the flow against two references: line breaks against a plain QTextLayout, and a flow that
 * was changed step by step, or took over a prepared text, against one that got the final state
 * directly. The remaining tests use short transcripts to check the way from points to words and
 * back, odd input, and fields. Expected points come from the flow's own rectangles, so they don't
 * depend on the exact widths of the font.
 */
#include "ui_kit/views/selectable/transcript_flow.h"

#include <gtest/gtest.h>

#include <QTextLayout>
#include <random>

#include "ui_kit/views/editor/model/testing/long_transcript.h"
#include "ui_kit/views/editor/model/testing/words.h"

namespace {

// Sizes are in pixels, so that the resolution of the screen has no influence on the widths.
TranscriptFlow::Style style() {
  TranscriptFlow::Style style;
  style.font = QFont("Noto Sans");
  style.font.setPixelSize(16);
  style.labelFont = style.font;
  style.labelFont.setPixelSize(10);
  return style;
}

std::vector<int> lineStarts(const TranscriptFlow& flow) {
  std::vector<int> starts;
  for (const auto& line : flow.lines()) starts.push_back(line.start);
  return starts;
}

// A failed ASSERT leaves just this function. A caller that has to stop as well wraps the call in
// ASSERT_NO_FATAL_FAILURE.
void expectSame(const TranscriptFlow& flow, const TranscriptFlow& other) {
  ASSERT_EQ(flow.rendered().text(), other.rendered().text());
  ASSERT_EQ(flow.rendered().spans(), other.rendered().spans());
  ASSERT_EQ(lineStarts(flow), lineStarts(other));
  ASSERT_EQ(flow.height(), other.height());
}

std::vector<int> startsByTextLayout(const QString& text, qreal width) {
  QTextLayout layout(text, style().font);
  QTextOption option;
  option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
  layout.setTextOption(option);
  layout.beginLayout();
  std::vector<int> starts;
  for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
    // The width has to be set before the next createLine, because it decides where this line ends
    // and the next one starts.
    line.setLineWidth(width);
    starts.push_back(line.textStart());
  }
  layout.endLayout();
  return starts;
}

}  // namespace

TEST(TranscriptFlow, BreaksLinesWhereAFullTextLayoutBreaksThem) {
  QStringList texts = {
      "He said “well—maybe”, then 3,000.50 or 10/20 and and/or https://a.example/b?c=d&e=f twenty-five "
      "(really) don’t café ÅÄÖ 100% $5 #tag e.g. U.S.A. word…word",
      "Привет как дела сегодня всё хорошо спасибо большое до свидания",
      "今日は 天気が いいですね。 明日も 晴れる でしょう、 と 言いました",
      "AV To Te Yo W. LT AVAVAV Toyota fi ffl office",
      "شكرا جزيلا على كل شيء اليوم كان رائعا جدا",
      "a Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft b",
      "so 👩‍👩‍👧 said 👍🏽 and 🎉",
  };
  QString talk;
  // Silences are left out, since a pause takes room that the plain layout knows nothing of.
  for (const auto& unit : longTranscript(1).first(3000))
    talk += unit.isSilence ? QString() : unit.text + u' ';
  // Without this the last blank would make split give an empty word at the end.
  texts << talk.trimmed();
  for (const QString& text : texts) {
    QList<TranscriptUnitRecord> units;
    for (const QString& word : text.split(u' ')) units << TranscriptUnitRecord{.text = word};
    TranscriptFlow flow(style());
    flow.setTranscript(ShownTranscript(makeTranscript(units)));
    // Begins at 160 because the flow makes narrower columns that wide, while QTextLayout would
    // not. The steps grow with the width: 160, 173, 187 and so on.
    for (int width = 160; width <= 900; width += width / 12) {
      flow.setWidth(width);
      EXPECT_EQ(lineStarts(flow), startsByTextLayout(text, width)) << width << text.left(30).toStdString();
    }
  }
}

// The fixed seed gives the same 2,500 steps in each run, so the step that a failure prints can be
// reached again.
TEST(TranscriptFlow, AfterAnyChangeItIsTheSameAsOneThatWasMadeAnew) {
  std::mt19937 random(3);
  QList<TranscriptUnitRecord> units = unitsOf(
      "a: one two 0.5s three | four -um- +five+ six b: seven *eight* *nine* ten-eleven | twelve 2s -2s-2 "
      "+0.1s+2 "
      "a: thirteen fourteen");
  const QList<TranscriptUnitRecord> pool = units;
  TranscriptFlow flow(style());
  // Below the narrowest column, so both flows break at 160.
  flow.setWidth(120);
  quint64 id = 100;
  for (int step = 0; step < 2500; ++step) {
    for (auto edits = 1 + random() % 5; edits > 0; --edits) {
      // Can also be the place behind the last unit. Removing and marking don't apply there, and a
      // unit is inserted instead.
      const auto at = qsizetype(random() % quint64(units.size() + 1));
      const int kind = int(random() % 3);
      if (kind == 0 && at < units.size()) {
        units.removeAt(at);
      } else if (kind == 1 && at < units.size()) {
        units[at].isPendingDelete = !units[at].isPendingDelete;
        // With just three groups, words far apart often share one, so an edit of one word can
        // change how a distant pause looks.
        units[at].groupId = units[at].isPendingDelete ? 1 + random() % 3 : 0;
      } else if (units.size() < 60) {
        units.insert(at, pool[qsizetype(random() % quint64(pool.size()))]);
        // The copy has the id of the unit in the pool; markers and edits need one of its own.
        units[at].id = ++id;
      }
    }
    const ShownTranscript transcript(makeTranscript(units));
    flow.setTranscript(transcript);
    QHash<UnitId, float> markers;
    for (int word = 0; word < transcript.wordCount(); ++word)
      if (random() % 8 == 0) markers[transcript.word(word).unitId] = float(random() % 3 * 8);
    flow.setMarkers(markers);
    TranscriptFlow fresh(style());
    fresh.setWidth(120);
    // The other way round than above: here the markers wait in an empty flow until the words come.
    // The order must make no difference.
    fresh.setMarkers(markers);
    fresh.setTranscript(transcript);
    ASSERT_NO_FATAL_FAILURE(expectSame(flow, fresh)) << step;
  }
}

// One flow takes over the text from before the cut and applies the cut to it; the other lays out
// the new text directly.
TEST(TranscriptFlow, ATextThatWasLaidOutInPartsIsTheSameAlsoAfterAnEdit) {
  const ShownTranscript before(makeTranscript(longTranscript(40))), now = without(before, 40, 2000);
  TranscriptFlow flow(style()), other(style());
  const auto prepared = std::make_shared<TranscriptFlow>(style());
  while (prepared->prepareMore(before)) {
  }
  flow.setPrepared(prepared);
  for (TranscriptFlow* each : {&flow, &other}) {
    each->setWidth(300);
    // Set before there is a word, so in the first flow this marker has to survive the takeover.
    each->setMarkers({{now.word(1000).unitId, 8}});
    // One difference for both: the answer compares with the empty transcript, not with the
    // prepared one.
    EXPECT_EQ(each->setTranscript(now).size(), 1u);
  }
  expectSame(flow, other);
}

TEST(TranscriptFlow, FindsWordsUnderAPointAndTheGapsBetweenThem) {
  TranscriptFlow flow(style());
  flow.setWidth(400);
  // Words 0 to 6 are one, two, three, the pause, four, five and six; "two" is to be deleted, and
  // "five" begins the second segment.
  flow.setTranscript(transcriptOf("a: one -two- three 1s four b: five six"));
  const auto middle = [&](int word) { return flow.wordRect(word).center(); };
  for (const int word : {0, 2, 3, 4, 5, 6}) EXPECT_EQ(flow.wordAt(middle(word)), word);

  // What is to be deleted isn't there for a selection, but it is an edit.
  EXPECT_EQ(flow.editedWordAt(middle(1)), 1);
  // Words 0 and 2 are equally far from word 1, so the side of the point decides.
  EXPECT_EQ(flow.nearestWord(middle(1)), 0);
  EXPECT_EQ(flow.editedWordAt(middle(2)), std::nullopt);

  // Beside the text only the nearest word is found, however far.
  EXPECT_EQ(flow.wordAt({390, middle(4).y()}), std::nullopt);
  EXPECT_EQ(flow.nearestWord({390, middle(4).y()}), 4);
  // Far below the text the last line counts, and x = 0 is at its first word.
  EXPECT_EQ(flow.nearestWord({0, flow.height() + 500}), 5);
  EXPECT_EQ(flow.nearestWord({0, -500}), 0);

  const auto gap = flow.gapAt({flow.wordRect(5).right() - 1, middle(5).y()});
  EXPECT_EQ(gap->before, 6);
  EXPECT_NEAR(gap->caret.x(), (flow.wordRect(5).right() + flow.wordRect(6).left()) / 2, 0.01);
  EXPECT_EQ(flow.gapAt({0, middle(0).y()})->before, 0);
  // Behind the last word the gap's number is the count of words, 7.
  EXPECT_EQ(flow.gapAt({399, middle(6).y()})->before, 7);

  // Also between letters that are joined.
  flow.setTranscript(transcriptOf("a: one -coffee- two"));
  const QRectF word = flow.wordRect(1);
  // Goes through the word pixel by pixel, so also over the places within the joined letters.
  for (qreal x = word.left() + 1; x < word.right(); x++)
    EXPECT_EQ(flow.editedWordAt({x, word.center().y()}), 1) << x;
}

// Each query has to answer before there is any line. The words after that are one without text,
// one written from right to left, one that holds an object character and a line break, and one far
// wider than the column.
TEST(TranscriptFlow, AnEmptyTranscriptAndOddWordsAreAsGoodAsOthers) {
  TranscriptFlow flow(style());
  EXPECT_EQ(flow.nearestWord({5, 5}), std::nullopt);
  EXPECT_TRUE(flow.boxes({0, 3}, 0, 100).empty());
  flow.setTranscript(
      ShownTranscript(makeTranscript({{.text = "", .speakerId = "a"},
                                      {.text = "שלום", .speakerId = "b"},
                                      {.text = "a\uFFFCb\nc", .speakerId = "b"},
                                      {.text = QString(500, 'w'), .speakerId = "b"},
                                      {.speakerId = "c", .isImported = true, .importFilename = "x"}})));
  // 1 and 0 are what a view may have before it is placed; both become the narrowest column.
  for (const qreal width : {300.0, 1.0, 0.0}) {
    flow.setWidth(width);
    for (const int word : {1, 2}) EXPECT_GT(flow.wordRect(word).width(), 5) << word;
  }
  // The object character within a word is plain text and must not be taken for a span.
  EXPECT_EQ(flow.rendered().spans().size(), 0u);
  // The three speakers make three segments, so 2 is the imported one, which has neither head nor
  // lines.
  EXPECT_EQ(flow.segment(2).bottom - flow.segment(2).top, flow.style().importHeight);
}

TEST(TranscriptFlow, AFieldTakesTheWordsPlaceAndGivesItBack) {
  TranscriptFlow flow(style());
  flow.setTranscript(transcriptOf("one two three four"));
  const qreal four = flow.wordRect(3).left();
  flow.setField({1, 3}, 200);
  EXPECT_NEAR(flow.spanRect(1, InlineSpan::Field).width(), 200, 0.1);
  // The field alone is 200 wide, and "one" stands before it.
  EXPECT_GT(flow.wordRect(3).left(), 200);
  // An edit before the field moves it; one of its words ends it.
  flow.setTranscript(transcriptOf("zero one two three four"));
  EXPECT_TRUE(flow.field().isEmpty());
  flow.setTranscript(transcriptOf("one two three four"));
  flow.setField({1, 3}, 200);
  flow.setField({}, 0);
  // Compared exactly: without the field, the text must be what it was at first.
  EXPECT_EQ(flow.wordRect(3).left(), four);
}
