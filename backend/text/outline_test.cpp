/*
 * Joins three invented texts into one recording and checks that the outline finds the borders and
 * names the subjects. `append` makes words with times only, so `writtenText` has to find the
 * sentences by the pauses before `outlineOf` can cut at them. The test needs the model of English,
 * since the constructor of `English` throws without it.
 */
#include "backend/text/outline.h"

#include <gtest/gtest.h>

#include "backend/text/english.h"
#include "backend/text/written_text.h"

namespace {

constexpr const char* kBees =
    "The bees leave the hive at dawn. Each worker carries pollen back to the comb, and the queen lays her "
    "eggs "
    "there. In summer a colony makes more honey than it needs. The keeper opens the hive with smoke, lifts a "
    "frame and looks for the queen. When the nectar is gone, the swarm eats its own honey until spring. ";
constexpr const char* kTrains =
    "The locomotive pulled twelve wagons across the bridge. On the platform a conductor checked the "
    "timetable "
    "and waved his flag. Steam rose from the boiler while the driver waited for the signal. A second "
    "locomotive "
    "pushed from behind, since the railway climbs steeply after the tunnel. Every passenger on the platform "
    "heard the whistle. ";
constexpr const char* kBread =
    "Mix the flour with water and a little yeast. The dough has to rest before you knead it again. A hot "
    "oven "
    "gives the loaf its crust, and the baker sprays some steam. Sourdough needs no yeast but a day of "
    "patience. "
    "If the dough is too wet, add flour, and let the loaf cool before you slice it. ";

/// As the recogniser gives them: in lower case, with a pause where a sentence ends.
void append(QList<SpokenWord>& words, const char* text, int count) {
  const QStringList spoken = QString(text).split(' ', Qt::SkipEmptyParts);
  // The gap of 600 ms parts the texts even where the count stops in mid-sentence.
  qint64 time = words.isEmpty() ? 0 : words.last().end + 600;
  // A text starts again when it is used up: the 60 words about bees are each said at least eight
  // times in 500.
  for (int i = 0; i < count; i++) {
    QString word = spoken[i % spoken.size()];
    // Must be asked before the next line removes the full stop.
    const bool ends = word.endsWith('.');
    words.append({word.remove('.').remove(',').toLower(), time, time + 250});
    // Leaves a silence of 650 ms behind a sentence, above the 450 that `writtenText` asks for, and
    // 10 ms elsewhere.
    time += ends ? 900 : 260;
  }
}

}  // namespace

TEST(Outline, ThreeSubjectsAreThreeTopicsNamedByTheirWords) {
  QList<SpokenWord> words;
  for (const char* text : {kBees, kTrains, kBread}) append(words, text, 500);
  words = writtenText(words);
  const English english;
  const auto frequency = [&](const QString& word) { return english.frequency(word); };
  const Outline outline = outlineOf(words, frequency);
  ASSERT_EQ(outline.topics.size(), 3);
  const char* names[] = {"hive", "locomotive", "loaf"};
  for (int i = 0; i < 3; i++) {
    // Cuts fall only on places at least 30 words apart, so the borders can't be exact.
    EXPECT_NEAR(double(outline.topics[i].firstWord), 500 * i, 40);
    EXPECT_TRUE(outline.topics[i].title.contains(names[i], Qt::CaseInsensitive))
        << outline.topics[i].title.toStdString();
  }
  EXPECT_TRUE(outline.summary.startsWith("Key words: "));
  // 200 words are fewer than the shortest topic, which gives an empty outline.
  EXPECT_TRUE(outlineOf(words.first(200), frequency).title.isEmpty());
}
