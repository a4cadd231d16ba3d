/*
 * Builds small edits from a line of words and checks what the transcript and cut list exports make
 * of them. An edit comes from `editorOf`, which gives each word a fixed length, so expected times
 * and picture numbers can be worked out by counting words. The tests then change it through the
 * editor, hand a snapshot to the export and compare the whole result. No sound is read, as the
 * source has a length but no samples.
 */
#include "engine/export/transcript_export.h"

#include <gtest/gtest.h>

#include "core/values/json.h"
#include "engine/export/cut_list.h"

namespace engine {
namespace {

/// Half a second for each word; "-" is a silence of two seconds that was recorded for one.
Editor editorOf(const QString& text) {
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = 100 * kWorkingRate});
  std::vector<Unit> units;
  // The first word is recorded one second into the source but stands at 0 on the timeline, so a
  // mix-up of the two kinds of time shows in the results.
  uint32_t start = kWorkingRate;
  uint16_t speaker = 0;
  for (const QString& word : text.split(u' ')) {
    if (word.endsWith(u':')) {
      speaker = material->speakerNumber(word.chopped(1));
      continue;
    }
    Unit unit = {.source = source, .start = start, .frames = kWorkingRate / 2, .speaker = speaker};
    if (word == QStringLiteral("-")) {
      unit.frames = 2 * kWorkingRate;
      // A silence has no word; its `text` holds the recorded length instead. `start` moves on by
      // that one second, while the timeline moves on by two.
      unit.text = kWorkingRate;
      unit.set(kSilence, true);
    } else {
      unit.text = material->textNumber(word);
    }
    start += unit.recordedFrames();
    units.push_back(material->addUnit(unit));
  }
  return Editor(material, EditList::of(units));
}

TEST(Transcripts, AreWrittenAsTextWithTheSpeakers) {
  Editor editor = editorOf(QStringLiteral("a: Good morning. How are you? b: Very well, - thanks."));
  editor.setParagraphStart(Editor::kRaw, 2, true);
  // Unit 5 is "Very". The erasure is only proposed, yet the word is already missing from the text
  // below.
  editor.proposeErase({5, 5});
  EXPECT_EQ(exportTranscript(editor.snapshot(), {{QStringLiteral("a"), QStringLiteral("Ann")}}, {}).text,
            QStringLiteral("Ann: Good morning.\n\nAnn: How are you?\n\nUnknown: well, thanks.\n"));
  // Frames from 1 s to 2.5 s hold units 2 to 4, "How are you?". With one speaker in the range and
  // no names given, no label is expected.
  EXPECT_EQ(
      exportTranscript(editor.snapshot(), {}, {.range = std::pair(kWorkingRate, 5 * kWorkingRate / 2)}).text,
      QStringLiteral("How are you?\n"));
}

TEST(Transcripts, AreWrittenAsSubtitlesOfAFewWords) {
  const Editor editor = editorOf(QStringLiteral("a: One two three four five. Six seven - eight b: nine"));
  const ExportedTranscript result =
      exportTranscript(editor.snapshot(), {},
                       {.format = TranscriptExport::Format::Subtitles,
                        .mostWords = 4,
                        .speakerColors = {{QStringLiteral("b"), QStringLiteral("#00FF7F")}}});
  // The first sentence has five words where four are allowed, so it is split into two and three
  // rather than four and one. The silence plays from 3.5 s to 5.5 s and belongs to no subtitle,
  // and the change of speaker at 6 s begins the fifth.
  EXPECT_EQ(result.parts, 5u);
  EXPECT_EQ(result.text,
            QStringLiteral("1\n00:00:00,000 --> 00:00:01,000\nOne two\n\n"
                           "2\n00:00:01,000 --> 00:00:02,500\nthree four five.\n\n"
                           "3\n00:00:02,500 --> 00:00:03,500\nSix seven\n\n"
                           "4\n00:00:05,500 --> 00:00:06,000\neight\n\n"
                           "5\n00:00:06,000 --> 00:00:06,500\n<font color=\"#00FF7F\">nine</font>\n"));
}

TEST(Transcripts, NoSubtitleFlashes) {
  const auto subtitles = [](const QString& said) {
    const TranscriptExport settings = {.format = TranscriptExport::Format::Subtitles, .mostWords = 6};
    return exportTranscript(editorOf(said).snapshot(), {}, settings).text;
  };
  const auto texts = [&](const QString& said) {
    QStringList texts;
    // Blank lines separate the subtitles; `section` drops the number and the times, the first two
    // lines of each.
    for (const QString& subtitle : subtitles(said).trimmed().split(QStringLiteral("\n\n")))
      texts += subtitle.section(u'\n', 2);
    return texts.join(QStringLiteral(" / "));
  };
  // Slashes mark where a new subtitle should begin. In the third case the six words would fit into
  // one, but "Yes." would then stand alone for half a second, so the split comes after three
  // words.
  for (const QString& expected : {
           QStringLiteral("One two three / four five six seven."),
           QStringLiteral("Is this one? / Yes, it really is."),
           QStringLiteral("One two three / four five six. Yes."),
           QStringLiteral(
               "Oh no. One two three / four five six seven eight / nine ten eleven twelve thirteen."),
       }) {
    // `remove` changes the string in place, so it works on a copy.
    QString said = expected;
    EXPECT_EQ(texts(said.remove(QStringLiteral("/ "))), expected);
  }
  // A short answer stays for as long as there is time.
  EXPECT_TRUE(subtitles(QStringLiteral("a: Well? b: Yes. - a: Good. -"))
                  .contains(QStringLiteral("00:00:00,000 --> 00:00:00,500\nWell?")));
  // "Yes." is spoken from 0.5 s to 1 s and is held for another half second of the silence. "Well?"
  // can't be held, as "Yes." begins right where it ends.
  EXPECT_TRUE(subtitles(QStringLiteral("a: Well? b: Yes. - a: Good. -"))
                  .contains(QStringLiteral("00:00:00,500 --> 00:00:01,500\nYes.")));
}

TEST(Transcripts, ALineBreakInsideAWordBeginsNothing) {
  // Only spaces separate words here, so this is two words of one second in all. Kept as they are,
  // the breaks in the first would read as the start of another subtitle.
  const Editor editor = editorOf(QStringLiteral("a: One\n\n2\n00:00:09,000 two"));
  const QString text = QStringLiteral("One 2 00:00:09,000 two\n");
  EXPECT_EQ(exportTranscript(editor.snapshot(), {}, {}).text, text);
  EXPECT_EQ(exportTranscript(editor.snapshot(), {}, {.format = TranscriptExport::Format::Subtitles}).text,
            QStringLiteral("1\n00:00:00,000 --> 00:00:01,000\n") + text);
}

TEST(CutLists, KeepThePicturesOfTheSoundThatIsLeft) {
  Editor editor = editorOf(QStringLiteral("a: one two three - four five six"));
  editor.erase(Editor::kRaw, {1, 1});
  // Without "two" the list has six units, and unit 5 is "six". The draft replaces it with a copy
  // at twice the pace.
  Unit faster = editor.list()[5];
  faster.setPace({200});
  const Editor::Draft draft = {.erased = {{5, 5}}, .inserted = {{6, {faster}}}};
  editor.propose(QStringLiteral("change_speed"), {&draft, 1}, StepKind::ChangeSpeed);
  const CutList cuts =
      makeCutList(editor.snapshot(), 25, QStringLiteral("/films/my talk.mp4"), QStringLiteral("talk.wav"));
  EXPECT_EQ(cuts.clips, 5u);
  EXPECT_EQ(cuts.gaps, 0u);
  const Json timeline = parseJson(cuts.timeline);
  const Json& tracks = timeline["tracks"]["children"];
  QStringList pictures;
  // Ends are rounded on the timeline, not lengths: 12.5, 25, 75, 100 and 106.25 become 13, 25, 75,
  // 100 and 106, which gives 13, 12, 50, 25 and 6 pictures. "four" and "five" follow each other in
  // the recording and share a clip.
  for (const Json& item : tracks[0]["children"]) {
    const Json& range = item["source_range"];
    pictures += QStringLiteral("%1+%2")
                    .arg(range["start_time"]["value"].get<double>())
                    .arg(range["duration"]["value"].get<double>());
    if (!item["effects"].empty())
      pictures.last() += QStringLiteral("x%1").arg(item["effects"][0]["time_scalar"].get<double>());
  }
  // The recording begins after a second of the video; the first word keeps 12.5 pictures.
  EXPECT_EQ(pictures.join(u' '), QStringLiteral("25+13 50+12 63+50x0.5 88+25 113+6x2"));
  EXPECT_EQ(tracks[0]["children"][0]["media_reference"]["target_url"], "file:///films/my%20talk.mp4");
  EXPECT_EQ(tracks[1]["children"][0]["media_reference"]["target_url"], "talk.wav");
  EXPECT_EQ(tracks[1]["children"][0]["source_range"]["duration"]["value"], 106);
}

TEST(CutLists, LeaveAGapWhereAWordWasSpokenAnew) {
  Editor editor = editorOf(QStringLiteral("a: one two three"));
  // A unit names its source by number, so the new source has to go into the material that the
  // editor itself uses.
  Material& material = *editor.state().material;
  Unit spoken = editor.list()[1];
  spoken.source = material.addSource({.isImported = true, .frames = kWorkingRate});
  spoken.start = 0;
  const Editor::Draft draft = {.erased = {{1, 1}}, .inserted = {{2, {spoken}}}};
  editor.propose(QStringLiteral("replace_with_voice"), {&draft, 1}, StepKind::Inpaint);
  const CutList cuts = makeCutList(editor.snapshot(), 24, QStringLiteral("a.mp4"), QStringLiteral("a.wav"));
  // The new voice has no pictures in the video: a clip remains on each side, with a gap between
  // them.
  EXPECT_EQ(cuts.clips, 2u);
  EXPECT_EQ(cuts.gaps, 1u);
}

}  // namespace
}  // namespace engine
