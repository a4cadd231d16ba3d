/*
 * Checks what an edit sounds like by the samples that come out. Most recordings are ramps whose
 * value is the number of the frame, so one sample tells both which recorded frame is played and
 * how loud. The tests change an edit through Editor, take a snapshot and read it through a new
 * EditSound; they compare the result with calculated numbers or, sample for sample, with another
 * reading. Blocks of uneven length check that a read does not depend on where it begins.
 */
#include "engine/edit/sound/edit_sound.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <fstream>
#include <functional>
#include <numbers>
#include <random>

#include "testing/temporary_folder.h"

namespace engine {
namespace {

/// A sound whose frame i has the value i / 2^20 on the left and its negative on the right.
std::shared_ptr<const WavReader> ramp(const TemporaryFolder& folder, uint32_t frames, int32_t right = -1) {
  const std::filesystem::path path = folder.path(QStringLiteral("ramp.wav")).toStdString();
  const WavHeader header = makeWavHeader({}, frames);
  std::string bytes(header.begin(), header.end());
  // The samples have 24 bits, and i * 8 / 2^23 is i / 2^20. The three low bytes are written as
  // they lie in memory, lowest first. A ramp has to stay below 2^20 frames to fit; the longest one
  // here has 672000.
  for (int32_t i = 0; i < int32_t(frames); ++i) {
    for (const int32_t sample : {i * 8, right * i * 8})
      bytes.append(reinterpret_cast<const char*>(&sample), 3);
  }
  replaceFile(path, bytes);
  return std::make_shared<WavReader>(path);
}

// Reads the whole edit as it is now in a single block. Left and right alternate, so frame f is at
// f * 2.
std::vector<float> heardOf(const Editor& editor) {
  const EditSound sound(editor.snapshot());
  std::vector<float> samples(sound.frames() * 2);
  sound.read(0, sound.frames(), samples.data());
  return samples;
}

TEST(EditSound, PlaysTheUnitsInTheirOrderWithGainsFadesAndMusic) {
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = 48000, .sound = ramp(folder, 48000)});
  std::vector<Unit> units;
  for (uint32_t i = 0; i < 4; ++i) {
    // Each unit starts where the one before it ends, so the four make one run without fades.
    units.push_back(material->addUnit({.source = source, .start = i * 12000, .frames = 12000}));
  }
  Editor editor(material, EditList::of(units));
  // Reads a single frame on its own and scales it back to the number of the recorded frame. The
  // right side must mirror the left, whatever gain is applied.
  const auto at = [&](const Editor& edit, int64_t frame) {
    float sample[2];
    EditSound(edit.snapshot()).read(frame, 1, sample);
    EXPECT_EQ(sample[0], -sample[1]);
    return sample[0] * (1 << 20);
  };
  // Units that follow each other in the recording have no seam.
  for (const int64_t frame : {0, 11999, 12000, 47999}) EXPECT_NEAR(at(editor, frame), frame, 0.01);
  // Frames before and behind the edit can be read and are silent.
  EXPECT_EQ(at(editor, -1), 0);
  EXPECT_EQ(at(editor, 48000), 0);
  // Where only the gain changes, the sound glides.
  editor.setGain({2, 2}, -20);
  EXPECT_NEAR(at(editor, 23999), 23999, 0.01);
  // The glide takes 240 frames from 24000 on. Frame 24120 is 120.5 / 240 of the way from 1 to 0.1,
  // measured in the middle of the frame.
  EXPECT_NEAR(at(editor, 24120), 24120 * (1 - 0.9 * 120.5 / 240), 1);
  EXPECT_NEAR(at(editor, 24240), 2424, 0.01);
  editor.undo();

  editor.erase(Editor::kRaw, {1, 1});
  // The silence comes behind the last of the three units that remain, from 36000 on, so 40000 lies
  // in it.
  editor.addSilence(1, 2, 1000);
  EXPECT_NEAR(at(editor, 11000), 11000, 0.01);
  // The cut is at 12000 and the fade before it takes 240 frames, so 119.5 of them are left at
  // 11880. Behind the cut the recording goes on at 24000, hence 24120 for the frame 12120.
  EXPECT_NEAR(at(editor, 11880), 11880 * 119.5 / 240, 1) << "halfway down before the cut";
  EXPECT_NEAR(at(editor, 12120), 24120 * 120.5 / 240, 1) << "halfway up after it";
  EXPECT_NEAR(at(editor, 13000), 25000, 0.01);
  EXPECT_EQ(at(editor, 40000), 0);

  editor.changeMix([&](Mix& mix) {
    mix.masterDb = -20;  // Heard behind the effects.
    // Plays the recorded frames 12000 to 24000 from 36000 on, in the silence, so nothing but music
    // is heard there: at 40000 it is frame 16000.
    mix.music.push_back({.id = QStringLiteral("m"),
                         .source = source,
                         .timelineStart = 0.75,
                         .sourceIn = 0.25,
                         .sourceOut = 0.5});
  });
  EXPECT_NEAR(at(editor, 13000), 25000, 0.01);
  EXPECT_NEAR(at(editor, 40000), 16000, 0.01);
  EXPECT_NEAR(at(editor, 36120), 12120 * 120.5 / 240, 1) << "music that was trimmed begins without a click";

  // Read in parts it is the same.
  const EditSound sound(editor.snapshot());
  std::vector<float> whole(sound.frames() * 2), parts(whole.size());
  sound.read(0, sound.frames(), whole.data());
  // 997 divides neither the units nor the fades, so the blocks begin at ever other places in them.
  // The comparison is exact, which needs glides that are calculated from their place in the edit.
  for (uint64_t from = 0; from < sound.frames(); from += 997) {
    const uint64_t count = std::min<uint64_t>(997, sound.frames() - from);
    sound.read(int64_t(from), count, &parts[from * 2]);
  }
  EXPECT_TRUE(whole == parts);
}

TEST(EditSound, PutsEachSpeakerInAPlaceAtTheSamePower) {
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  // On the left only.
  const uint32_t source = material->addSource({.frames = 48000, .sound = ramp(folder, 48000, 0)});
  const uint16_t speaker = material->speakerNumber(QStringLiteral("a"));
  const Unit word = material->addUnit({.source = source, .frames = 24000, .speaker = speaker});
  // Has the same speaker as the word, so a difference between the two can only come from
  // kImported.
  const Unit added = material->addUnit(
      {.source = source, .start = 24000, .frames = 24000, .speaker = speaker, .flags = kImported});
  Editor editor(material, EditList::of(std::vector{word, added}));
  // Sets the angle first and reads after it. The angle is stored even while isSpatial is off.
  const auto at = [&](float angle, int64_t frame) {
    editor.changeMix([&](Mix& mix) { mix.speakerAngles[speaker] = angle; });
    float sample[2];
    EditSound(editor.snapshot()).read(frame, 1, sample);
    return std::pair(double(sample[0]) * (1 << 20), double(sample[1]) * (1 << 20));
  };
  EXPECT_EQ(at(45, 20000), std::pair(20000.0, 0.0)) << "the switch is off";
  editor.changeMix([](Mix& mix) { mix.isSpatial = true; });
  EXPECT_EQ(at(0, 20000), std::pair(20000.0, 0.0)) << "nobody has moved this one";
  for (const float angle : {-60.0f, 15.0f, 45.0f}) {
    const auto [left, right] = at(angle, 20000);
    // The sound is on the left only: 20000 there folds to 10000 on both sides, and the gains have
    // to make up for that to keep the power of the recording.
    EXPECT_NEAR(std::hypot(left, right), 20000, 1);
    // 45 degrees become 67.5 on the quarter circle, whose tangent is 2.414: that is 7.66 dB
    // between the sides.
    if (angle == 45) EXPECT_NEAR(20 * std::log10(right / left), 7.66, 0.01);
  }
  EXPECT_EQ(at(45, 40000), std::pair(40000.0, 0.0)) << "added sounds stay as they are";
  // The parts are exchanged in a copy of the snapshot, so the editor keeps its own. The first unit
  // then counts as music, though the speaker still stands at 45 degrees.
  Snapshot separated = editor.snapshot();
  auto parts = std::make_shared<SoundParts>();
  parts->wordless.set({placeIn(source, 0), placeIn(source, 24000)}, {});
  separated.parts = parts;
  float sample[2];
  EditSound(separated).read(20000, 1, sample);
  EXPECT_EQ(std::pair(sample[0] * (1 << 20), sample[1]), std::pair(20000.0f, 0.0f)) << "so does music";
}

TEST(EditSound, APlaceFitsWhoeverHasTheNameNowAlsoAfterAReadThatFailed) {
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  // One recording is the same on both sides and the other is on the left only, so they need
  // different gains after folding.
  const uint32_t middle = material->addSource({.frames = 24000, .sound = ramp(folder, 24000, 1)});
  const uint32_t left = material->addSource({.frames = 24000, .sound = ramp(folder, 24000, 0)});
  const uint16_t speaker = material->speakerNumber(QStringLiteral("a"));
  Editor editor(material, EditList::of(std::vector{
                              material->addUnit({.source = middle, .frames = 24000, .speaker = speaker}),
                              material->addUnit({.source = left, .frames = 24000, .speaker = speaker})}));
  const auto name = [&](uint32_t word, const char* id) {
    editor.assignSpeaker(editor.active().id, {word, word}, QString::fromLatin1(id));
  };
  // The power of both sides together, which must be that of the recording wherever the speaker
  // stands.
  const auto powerAt = [&](int64_t frame) {
    float sample[2];
    EditSound(editor.snapshot()).read(frame, 1, sample);
    return std::hypot(sample[0], sample[1]) * (1 << 20);
  };
  name(0, "b");
  editor.changeMix([&](Mix& mix) {
    mix.isSpatial = true;
    mix.speakerAngles[material->speakerNumber(QStringLiteral("b"))] = 45;
  });
  // Both sides are 20000, which makes 20000 times the root of 2, and the place keeps it.
  EXPECT_NEAR(powerAt(20000), 20000 * std::numbers::sqrt2, 1);
  // Now "b" speaks the second word instead of the first. A gain kept from the first would no
  // longer fit.
  name(0, "c");
  name(1, "b");
  const std::string file = folder.path(QStringLiteral("ramp.wav")).toStdString();
  const std::string content = readFile(file);
  // An EditSound is made while its recording is cut short. Opening the file for reading as well
  // keeps the stream below from emptying it before the content is put back.
  std::filesystem::resize_file(file, 1000);
  EditSound(editor.snapshot());
  std::ofstream(file, std::ios::in | std::ios::binary) << content;
  // Frame 44000 is frame 20000 of the second word, which is on the left only. With the folded gain
  // of the first recording it would be about 14142.
  EXPECT_NEAR(powerAt(44000), 20000, 1);
}

TEST(EditSound, ABreathIsLoweredAndCutWithoutTouchingAWord) {
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = 48000, .sound = ramp(folder, 48000)});
  std::vector<Unit> units = {
      material->addUnit({.source = source, .frames = 12000}),
      material->addUnit(
          {.source = source, .start = 12000, .frames = 24000, .text = 24000, .flags = kSilence}),
      material->addUnit({.source = source, .start = 36000, .frames = 12000})};
  Editor editor(material, EditList::of(units));
  const auto at = [&](int64_t frame) {
    float sample[2];
    EditSound(editor.snapshot()).read(frame, 1, sample);
    return sample[0] * (1 << 20);
  };
  // Finds the breath anew, because cutting it changes its place and length. It must stay a single
  // one, even when nothing of it is heard.
  const auto place = [&] {
    const auto places = placesOfBreaths(editor.list(), *editor.state().breaths);
    EXPECT_EQ(places.size(), 1u);
    return places.at(0);
  };
  editor.setBreaths({{source, {{18000, 30000, 0.9f}}}});
  editor.changeBreaths(Editor::kRaw, [](BreathMix& mix) { mix.gainDb = -20; });
  // The breath lies at 18000 to 30000. The frames right before and behind it are untouched, since
  // both glides lie inside the breath.
  for (const int64_t frame : {11999, 17999, 30000, 36000, 47999}) EXPECT_NEAR(at(frame), frame, 0.01);
  EXPECT_NEAR(at(24000), 2400, 0.01);

  // What is cut comes from the middle of the breath, and what follows moves up.
  editor.treatBreath(1, place(), 4000, {});
  EXPECT_EQ(editor.list().frames(), 40000u);
  EXPECT_EQ(place().frames, 4000u);
  // 8000 of its 12000 frames are gone, so 36000, the first frame of the word, is heard at 28000.
  EXPECT_NEAR(at(28000), 36000, 0.01);
  // 2000 frames of the breath remain on each side of the cut at 20000. Frame 19880 is lowered to
  // 1988 and lies in the fade before the cut.
  EXPECT_NEAR(at(19880), 1988 * 119.5 / 240, 1) << "no louder beside the cut";
  editor.treatBreath(1, place(), 0, {});
  EXPECT_EQ(editor.list().frames(), 36000u);
  EXPECT_EQ(place().frames, 0u);
  for (const int64_t frame : {24000, 35999}) EXPECT_NEAR(at(frame), frame + 12000, 0.01);
  // The whole length is asked for again, and with it the gain of this one breath becomes -40
  // instead of the -20 of the mix.
  editor.treatBreath(1, place(), 12000, {.gainDb = -40});
  EXPECT_EQ(editor.list().size(), 3u);
  EXPECT_EQ(editor.list()[1], units[1]) << "the pause is as it was recorded";
  EXPECT_NEAR(at(24000), 240, 0.01);

  // A step brings back how breaths are heard, and nothing else of the mix.
  editor.changeMix([](Mix& mix) { mix.masterDb = -3; });
  editor.undo();
  EXPECT_EQ(editor.active().mix->masterDb, 0);
  editor.changeMixes([](Mix& mix) { mix.masterDb = -3; });
  // Takes back the three treatments of the breath. The general -20 dB is an earlier step and still
  // holds, until the next undo.
  for (int step = 0; step < 3; ++step) editor.undo();
  EXPECT_EQ(editor.list().frames(), 48000u);
  EXPECT_NEAR(at(24000), 2400, 0.01);
  editor.undo();
  EXPECT_NEAR(at(24000), 24000, 0.01);
  EXPECT_EQ(editor.active().mix->masterDb, -3);
  editor.redo();
  EXPECT_NEAR(at(24000), 2400, 0.01);

  // It turns out to be music.
  const PlaceRange music = {placeIn(source, 20000), placeIn(source, 48000)};
  editor.setMusic(source, {&music, 1}, {});
  EXPECT_NEAR(at(24000), 24000, 0.01);
}

TEST(EditSound, IsTheSameToTheSampleWhateverItsWordsAreCalled) {
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = 90000, .sound = ramp(folder, 90000)});
  std::vector<Unit> units;
  uint32_t start = 0;
  // The six units make up the 90000 frames without a gap; the one of 24000 becomes the pause.
  for (const uint32_t frames : {9000, 15000, 24000, 7000, 12000, 23000}) {
    Unit unit = {.source = source, .start = start, .frames = frames, .text = frames};
    if (frames == 24000) unit.flags = kSilence;
    // A silence carries its length in `text`, a word the number of its text.
    if (!unit.is(kSilence)) unit.text = material->textNumber(QStringLiteral("word%1").arg(frames));
    units.push_back(material->addUnit(unit));
    start += frames;
  }
  Editor editor(material, EditList::of(units));
  // The breath lies in the pause, and the level below begins and ends in the middle of a word.
  // Both must stay at their place in the sound when the borders of the words change.
  editor.setBreaths({{source, {{30000, 40000, 0.9f}}}});
  editor.changeBreaths(Editor::kRaw, [](BreathMix& mix) { mix.gainDb = -20; });
  editor.changeMix(
      [&](Mix& mix) { mix.levels.speech.set({placeIn(source, 5000), placeIn(source, 60000)}, -6); });
  const std::vector<float> before = heardOf(editor);
  // One, two, three or all six units are replaced, with and without the pause among them, by one
  // to seven words. So there are cases with more words than before and cases with fewer.
  for (const auto& [first, last] : {std::pair(0u, 0u), {0u, 1u}, {1u, 3u}, {3u, 5u}, {0u, 5u}}) {
    for (const char* text :
         {"one", "turnips and", "each of these", "many more words than there were before"}) {
      SCOPED_TRACE(testing::Message() << text << " for the units from " << first << " to " << last);
      ASSERT_TRUE(editor.proposeText({first, last}, QString::fromLatin1(text)));
      // It must hold for the proposal as well as after it has been settled.
      EXPECT_TRUE(heardOf(editor) == before);
      editor.settleAll(1, true);
      EXPECT_TRUE(heardOf(editor) == before);
      // One undo for the settling and one for the proposal, so that the next case starts from the
      // same list.
      editor.undo();
      editor.undo();
    }
  }
}

TEST(EditSound, AWordHasAllTheSoundThatItTookOver) {
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = 96000, .sound = ramp(folder, 96000)});
  std::vector<Unit> units;
  for (uint32_t i = 0; i < 8; ++i) {
    Unit unit = {.source = source, .start = i * 12000, .frames = 12000, .text = 12000, .flags = kSilence};
    // Unit 4 is the only pause; the others are words with a text of their own.
    if (i != 4) unit.text = material->textNumber(QStringLiteral("w%1").arg(i)), unit.flags = 0;
    units.push_back(material->addUnit(unit));
  }
  struct Case {
    const char* what;
    std::function<void(Editor&)> prepare;  ///< composition 1, with something between w1 and what follows
  };
  // Each example breaks the sound or the level behind w1 in another way, so that the new word has
  // to be made of parts that do not simply go on.
  for (const Case& example : std::vector<Case>{
           {"a word was deleted", [](Editor& edit) { edit.erase(1, {2, 2}); }},
           {"one has a gain of its own", [](Editor& edit) { edit.setGain({2, 2}, -6); }},
           {"a silence was put in", [](Editor& edit) { edit.addSilence(1, 1, 300); }},
           {"another was moved there", [&](Editor& edit) { edit.moveUnit(1, units[6].id, 2); }},
           {"a pause was shortened",
            [](Editor& edit) { edit.erase(1, {2, 3}), edit.resizeSilence(1, 2, 120); }},
       }) {
    SCOPED_TRACE(example.what);
    Editor editor(material, EditList::of(units));
    editor.createComposition(std::nullopt);
    example.prepare(editor);
    // If a silence follows w1, the word behind it is taken too: the new word then spans something
    // on both sides of the silence.
    const uint32_t last = editor.list()[2].is(kSilence) ? 3 : 2;
    const std::vector<float> before = heardOf(editor);
    // The borders of the new word in the edit. They are taken before the change, since its length
    // must not change.
    const uint64_t start = editor.list().frameOf(1), end = editor.list().frameOf(last + 1);
    ASSERT_TRUE(editor.proposeText({1, last}, QStringLiteral("word")));
    EXPECT_TRUE(heardOf(editor) == before);
    editor.settleAll(1, true);
    EXPECT_TRUE(heardOf(editor) == before);
    EXPECT_EQ(editor.list().frameOf(2), end) << "it is one word";

    // Works on an editor of its own, so the steps of the first one stay countable for the undos
    // below.
    Editor levelled(editor.state());
    // First a gain of 0 for the whole word, as a part may have had its own. The -20 dB after it
    // must then give a tenth everywhere.
    levelled.setGain({1, 1}, 0);
    const std::vector<float> asRecorded = heardOf(levelled);
    levelled.setGain({1, 1}, -20);
    const std::vector<float> quiet = heardOf(levelled);
    // Leaves out the first 300 frames, where the level still glides over from the word before.
    for (uint64_t frame = start + 300; frame < end; ++frame)
      ASSERT_NEAR(quiet[frame * 2], asRecorded[frame * 2] / 10, 1e-6) << "all of it has the gain";

    // It is moved, copied and deleted as a whole.
    const uint64_t id = editor.list()[1].id;
    // The copy goes behind unit 0, so it is heard where the original was and the original moves to
    // index 2.
    editor.copyUnits(1, {&id, 1}, 0);
    EXPECT_EQ(editor.list().frames(), before.size() / 2 + (end - start));
    const std::vector<float> twice = heardOf(editor);
    // The frames keep away from the ends of the word, where the copy has other neighbours and may
    // fade.
    for (const uint64_t frame : {start + 1000, start + 11000, end - 1000})
      EXPECT_EQ(twice[frame * 2], before[frame * 2]) << "of the copy";
    editor.erase(1, {1, 2});
    EXPECT_EQ(editor.list().frames(), before.size() / 2 - (end - start));
    // Takes back the deletion, the copy, the settling and the proposal. The two redos after it
    // bring the word back, but not its copy.
    for (int step = 0; step < 4; ++step) editor.undo();
    EXPECT_TRUE(heardOf(editor) == before);
    for (int step = 0; step < 2; ++step) editor.redo();
    EXPECT_TRUE(heardOf(editor) == before);
  }
}

TEST(EditSound, ALevelStaysWithTheCopyThatItWasSetFor) {
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = 48000, .sound = ramp(folder, 48000)});
  std::vector<Unit> units;
  // Four units in a row, the third of them a pause from 24000 to 36000. The breath below covers
  // its middle, which is where levelOf listens.
  for (uint32_t i = 0; i < 4; ++i) {
    Unit unit = {.source = source, .start = i * 12000, .frames = 12000};
    if (i == 2) unit.text = unit.frames, unit.flags = kSilence;
    units.push_back(material->addUnit(unit));
  }
  Editor editor(material, EditList::of(units));
  editor.setBreaths({{source, {{26000, 34000, 0.9f}}}});
  const auto levelOf = [&](uint32_t unit) {  // in its middle
    float sample[2];
    EditSound(editor.snapshot()).read(int64_t(editor.list().frameOf(unit)) + 6000, 1, sample);
    // Divides what is heard by the recorded frame that belongs there, so the result is the gain in
    // whole decibels.
    return std::lround(20 * std::log10(sample[0] * (1 << 20) / float(editor.list()[unit].start + 6000)));
  };
  // Sets the level on the places of this unit in the list. A copy has places of its own, though it
  // plays the same recorded frames.
  const auto setSpeech = [&](uint32_t unit, float decibels) {
    editor.changeMix(
        [&](Mix& mix) { setLevel(mix.levels.speech, placesOf(editor.list(), unit, unit + 1), decibels); });
  };
  setSpeech(1, -6);
  const std::vector<uint64_t> ids = {units[1].id, units[2].id};
  editor.copyUnits(Editor::kRaw, ids, 3);  // 0 1 2 3 1' 2'
  EXPECT_EQ(levelOf(4), -6) << "a copy sounds like what it was made of";
  // Changes the copy alone: both directions are checked, that it takes the new level and that the
  // original keeps the old one.
  setSpeech(4, -20);
  EXPECT_EQ(levelOf(1), -6);
  EXPECT_EQ(levelOf(4), -20);
  const auto breaths = placesOfBreaths(editor.list(), *editor.state().breaths);
  ASSERT_EQ(breaths.size(), 2u);
  // The second breath is that of the copied pause. Its length stays as it is and only its gain
  // changes, so the original must still be at 0.
  editor.treatBreath(1, breaths[1], breaths[1].frames, {.gainDb = -12});
  EXPECT_EQ(levelOf(2), 0);
  EXPECT_EQ(levelOf(5), -12);

  editor.moveUnit(1, editor.list()[4].id, 0);  // 1' 0 1 2 3 2'
  EXPECT_EQ(levelOf(0), -20) << "it goes where the copy goes";
  EXPECT_EQ(levelOf(2), -6);
  editor.erase(1, {2, 2});
  // The step is kept by its id, because another one follows before it is taken back.
  const int64_t erased = editor.history().undoSteps().back().id;
  setSpeech(0, -10);
  // Takes back the deletion alone. The -10 dB that were set after it have to survive, and the word
  // returns with its -6.
  editor.undo(erased);
  EXPECT_EQ(levelOf(0), -10);
  EXPECT_EQ(levelOf(2), -6) << "what comes back is as it was";
}

TEST(EditSound, ACopyGoesOnWithoutASeamLikeItsOriginal) {
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = 24000, .sound = ramp(folder, 24000)});
  const std::vector units = {material->addUnit({.source = source, .frames = 12000}),
                             material->addUnit({.source = source, .start = 12000, .frames = 12000})};
  Editor editor(material, EditList::of(units));
  // A level at the beginning of the word makes sure that the copy has something of its own to
  // bring along.
  editor.changeMix([&](Mix& mix) { mix.levels.speech.set({placeIn(source, 0), placeIn(source, 100)}, -6); });
  const uint64_t first = units[0].id;
  editor.copyUnits(Editor::kRaw, {&first, 1}, 0);
  const std::vector<float> heard = heardOf(editor);
  // By 12400 the fade at the start of the copy and the glide behind its first 100 frames are over.
  // The range goes across 24000, where the copy ends and the second unit begins: a fade there
  // would show as a dip.
  for (size_t frame = 12400; frame < 36000; ++frame)
    ASSERT_NEAR(heard[frame * 2] * (1 << 20), frame - 12000, 0.01)
        << "the copy, then what follows the original";
}

/// The player reads it in small blocks, and an export in large ones.
TEST(EditSound, ALevelGlidesAlikeInWhateverPartsItIsRead) {
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = 24000, .sound = ramp(folder, 24000)});
  const Unit word = material->addUnit({.source = source, .frames = 24000});
  Editor editor(material, EditList::of({&word, 1}));
  // The level changes in the middle of a single unit, so this is a glide between shares of the
  // sound and not one between units.
  editor.changeMix(
      [&](Mix& mix) { mix.levels.speech.set({placeIn(source, 12000), placeIn(source, 24000)}, -20); });
  const std::vector<float> whole = heardOf(editor);
  const EditSound sound(editor.snapshot());
  // With 7 and 100 frames the glide of 240 is spread over several blocks, and a block can begin
  // inside it. With 480 it fits into one.
  for (const size_t block : {7, 100, 480}) {
    std::vector<float> blocks(whole.size());
    for (size_t from = 0; from < 24000; from += block)
      sound.read(int64_t(from), std::min(block, 24000 - from), &blocks[from * 2]);
    EXPECT_TRUE(blocks == whole) << block;
  }
}

TEST(EditSound, AWordsLevelGlidesIntoThePausesBesideIt) {
  constexpr uint32_t kSecond = kWorkingRate;
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = 5 * kSecond, .sound = ramp(folder, 5 * kSecond)});
  const auto unit = [&](uint32_t second, uint16_t flags) {
    return material->addUnit({.source = source,
                              .start = second * kSecond,
                              .frames = kSecond,
                              .text = flags ? kSecond : 0,
                              .flags = flags});
  };
  // Five units of a second each: words at 0, 2 and 4, pauses at 1 and 3.
  Editor editor(material, EditList::of(std::vector{unit(0, 0), unit(1, kSilence), unit(2, 0),
                                                   unit(3, kSilence), unit(4, 0)}));
  editor.setGain({2, 2}, 6);
  const std::vector<float> heard = heardOf(editor);
  const auto levelAt = [&](double second) {
    const auto frame = size_t(second * kSecond);
    return 20 * std::log10(heard[frame * 2] * (1 << 20) / float(frame));
  };
  // The glides take 300 ms of each pause, from 1.7 to 2 and from 3 to 3.3, so 1.69 and 3.31 lie
  // just outside them.
  for (const double second : {0.9, 1.0, 1.69, 3.31, 4.1}) EXPECT_NEAR(levelAt(second), 0, 0.01) << second;
  for (const double second : {2.0, 2.5, 2.99}) EXPECT_NEAR(levelAt(second), 6, 0.01) << second;
  // The factor goes from 1 to 2 in 0.3 seconds, about 0.1 in each 0.03. At the quiet end that is
  // 0.83 dB, so a limit of 1 lets the glide pass but no jump.
  for (double second = 0.5; second < 4.5; second += 0.01)
    ASSERT_LT(std::abs(levelAt(second + 0.03) - levelAt(second)), 1) << second;

  std::vector<float> parts(heard.size());
  const EditSound sound(editor.snapshot());
  // 4801 is one more than ten blocks of 480, so the borders wander through the glides.
  for (uint64_t from = 0; from < sound.frames(); from += 4801)
    sound.read(int64_t(from), std::min<uint64_t>(4801, sound.frames() - from), &parts[from * 2]);
  EXPECT_TRUE(heard == parts);
}

TEST(EditSound, APauseGetsShorterInItsMiddle) {
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = 72000, .sound = ramp(folder, 72000)});
  const std::vector units = {
      material->addUnit({.source = source, .frames = 12000}),
      material->addUnit(
          {.source = source, .start = 12000, .frames = 48000, .text = 48000, .flags = kSilence}),
      material->addUnit({.source = source, .start = 60000, .frames = 12000})};
  Editor editor(material, EditList::of(units));
  const std::vector<float> before = heardOf(editor);
  // The recorded frame that is heard at a place.
  const auto at = [&](int64_t frame) {
    float sample[2];
    EditSound(editor.snapshot()).read(frame, 1, sample);
    return std::lround(sample[0] * (1 << 20));
  };
  // 500 ms are 24000 of the 48000 frames. The pause keeps 12000 from each end, and behind its
  // middle everything is heard 24000 frames earlier.
  editor.resizeSilence(Editor::kRaw, 1, 500);
  EXPECT_EQ(at(23000), 23000) << "it begins as it was recorded";
  for (const int64_t frame : {25000, 35999, 36000, 47999})
    EXPECT_EQ(at(frame), frame + 24000) << "and so it ends";
  // 120 ms are 5760 frames, so the shift becomes 48000 - 5760 = 42240. The pause now ends at
  // 17760, and its last 4800 frames come from right before the word; 13300 lies well within them.
  editor.resizeSilence(1, 1, 120);
  for (const int64_t frame : {13300, 17759})
    EXPECT_EQ(at(frame), frame + 42240) << "100 ms before the word stay";
  // Cuts 240 frames near the beginning of the pause, which adds 240 to the shift and leaves the
  // sound before the word alone.
  editor.cutTime(1, 0.255, 0.26);
  for (const int64_t frame : {13300, 17519})
    EXPECT_EQ(at(frame), frame + 42480) << "a cut takes what it is told";
  editor.undo();
  // The pause gets its recorded length back, and no trace of the cut in its middle may remain.
  editor.resizeSilence(1, 1, 1000);
  EXPECT_TRUE(heardOf(editor) == before);
}

TEST(EditSound, APauseThatWasMadeLongerGoesOnWithItsRoomAlone) {
  constexpr uint32_t kTenth = kWorkingRate / 10;
  const TemporaryFolder folder;
  const auto material = std::make_shared<Material>();
  std::minstd_rand random;
  std::string bytes;
  // Appends noise of a given level. Evenly spread values have a root mean square of their peak
  // divided by the root of 3, which the factor makes up for. The generator has its default seed,
  // so the noise is the same in each run.
  const auto add = [&](uint32_t tenths, double decibels) {
    const double peak = std::sqrt(3) * std::pow(10, decibels / 20);
    for (uint32_t i = 0; i < tenths * kTenth * 2; ++i) {
      const auto sample = int32_t(peak * (random() / 1073741824.0 - 1) * (1 << 23));
      bytes.append(reinterpret_cast<const char*>(&sample), 3);
    }
  };
  // Five tenths of a second of speech, a pause of eight, and speech again. The pause is quiet but
  // for two louder tenths, which are the ones that must not be repeated.
  add(5, -20), add(1, -44), add(2, -30), add(5, -44), add(5, -20);  // A breath lies in the pause.
  const WavHeader header = makeWavHeader({}, 18 * kTenth);
  const std::filesystem::path path = folder.path(QStringLiteral("speech.wav")).toStdString();
  replaceFile(path, std::string(header.begin(), header.end()) + bytes);
  const uint32_t source =
      material->addSource({.frames = 18 * kTenth, .sound = std::make_shared<WavReader>(path)});
  const auto unit = [&](uint32_t start, uint32_t tenths, uint16_t flags) {
    return material->addUnit({.source = source,
                              .start = start * kTenth,
                              .frames = tenths * kTenth,
                              .text = flags ? tenths * kTenth : 0,
                              .flags = flags});
  };
  Editor editor(material, EditList::of(std::vector{unit(0, 5, 0), unit(5, 8, kSilence), unit(13, 5, 0)}));
  const std::vector<float> recorded = heardOf(editor);
  // Measures the power in windows of 480 frames, with both channels 960 samples. The 2.5 dB allow
  // for the chance in so little noise and are far less than the 14 dB between breath and room.
  const auto expectRoom = [&](double decibels, double from, double to) {
    const std::vector<float> heard = heardOf(editor);
    for (auto frame = size_t(from * kWorkingRate); frame + 480 <= size_t(to * kWorkingRate); frame += 480) {
      double power = 0;
      for (size_t i = frame * 2; i < (frame + 480) * 2; ++i) power += heard[i] * heard[i] / 960;
      ASSERT_NEAR(10 * std::log10(power), decibels, 2.5) << double(frame) / kWorkingRate;
    }
  };
  // The pause grows from 0.8 to 3 seconds, so the second word begins at 3.5. From 0.8 on, behind
  // the breath, there must be nothing but room.
  editor.resizeSilence(Editor::kRaw, 1, 3000);
  expectRoom(-44, 0.8, 3.49);
  const std::vector<float> heard = heardOf(editor);
  EXPECT_TRUE(std::equal(&heard[0], &heard[12 * kTenth * 2], &recorded[0])) << "what was recorded stays";
  // The edit is 22 tenths longer, so what was at 14 is now at 36. Both comparisons keep a tenth
  // away from the ends of the added room, where the sounds fade.
  EXPECT_TRUE(std::equal(&heard[36 * kTenth * 2], heard.data() + heard.size(), &recorded[14 * kTenth * 2]));
  std::vector<float> blocks(heard.size());
  for (size_t from = 0; from < heard.size() / 2; from += 480)
    EditSound(editor.snapshot()).read(int64_t(from), 480, &blocks[from * 2]);
  EXPECT_TRUE(blocks == heard);

  // The cut lies in the added room, so both sides of it have to go on with room. The word behind
  // now begins at 3.0 seconds.
  editor.cutTime(1, 1.6, 2.1);
  expectRoom(-44, 0.8, 1.59);
  expectRoom(-44, 1.61, 2.99);
  // A level on the places of the pause must reach the added room as well: -44 and -20 make -64.
  editor.changeMix([&](Mix& mix) {
    mix.levels.speech.set({placeIn(source, 5 * kTenth), placeIn(source, 13 * kTenth)}, -20);
  });
  expectRoom(-64, 1.61, 2.99);
  editor.addSilence(1, 0, 500);
  const std::vector<float> inserted = heardOf(editor);
  // Five tenths of a second with two channels make 10 * kTenth samples, and each has to be exactly
  // 0.
  EXPECT_EQ(std::count(&inserted[5 * kTenth * 2], &inserted[10 * kTenth * 2], 0.f), 10 * kTenth)
      << "a silence that was put in has none";
}

TEST(EditSound, ASpeakersLevelLeavesMusicAloneAndReachesItsVoiceWithoutAJump) {
  constexpr uint32_t kSecond = kWorkingRate;
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = 14 * kSecond, .sound = ramp(folder, 14 * kSecond)});
  const uint16_t speaker = material->speakerNumber(QStringLiteral("a"));
  const auto unit = [&](uint32_t from, uint32_t to, uint16_t flags) {
    const uint32_t frames = (to - from) * kSecond;
    return material->addUnit({.source = source,
                              .start = from * kSecond,
                              .frames = frames,
                              .text = flags ? frames : 0,
                              .speaker = speaker,
                              .flags = flags});
  };
  Editor editor(material,
                EditList::of(std::vector{unit(0, 5, kSilence), unit(5, 9, 0), unit(9, 14, kSilence)}));
  const PlaceRange all = {placeIn(source, 0), placeIn(source, 14 * kSecond)};
  // The music runs through the whole recording and is alone before 5 and after 9 seconds. In
  // between somebody speaks over it.
  const std::array alone = {PlaceRange{all.start, all.start + 5 * kSecond},
                            PlaceRange{all.start + 9 * kSecond, all.end}};
  editor.setMusic(source, {&all, 1}, alone);
  editor.separateMusic({&all, 1});
  editor.changeMix([&](Mix& mix) { mix.speakerDb[speaker] = -20; });

  const std::vector<float> heard = heardOf(editor);
  // The ramp gives the number of the frame, so this is the factor that the sound was given: 1 for
  // music, 0.1 for the voice.
  const auto shareAt = [&](double second) {
    const auto frame = size_t(second * kSecond);
    return heard[frame * 2] * (1 << 20) / float(frame);
  };
  // The level glides within the music, from 4.7 to 5 seconds, and back from 9 to about 9.3.
  for (const double second : {0.1, 4.69, 9.31, 13.9}) EXPECT_NEAR(shareAt(second), 1, 1e-3) << second;
  for (const double second : {5.01, 7.0, 8.99}) EXPECT_NEAR(shareAt(second), 0.1, 1e-3) << second;
  // 0.9 in 0.3 seconds is 0.03 in each hundredth, just under the limit, so any jump would be
  // noticed.
  for (double second = 0.1; second < 13.9; second += 0.01)
    ASSERT_LT(std::abs(shareAt(second + 0.01) - shareAt(second)), 0.031) << second;

  const EditSound sound(editor.snapshot());
  float samples[960];
  // The units of music carry the speaker's number too, but readHeard reports 0 for them.
  EXPECT_EQ(sound.readHeard(2 * kSecond, 480, samples).number, 0) << "nobody speaks in the music";
  EXPECT_EQ(sound.readHeard(7 * kSecond, 480, samples).number, speaker);

  // Read in parts it is the same.
  std::vector<float> parts(heard.size());
  for (uint64_t from = 0; from < sound.frames(); from += 4801)
    sound.read(int64_t(from), std::min<uint64_t>(4801, sound.frames() - from), &parts[from * 2]);
  EXPECT_TRUE(heard == parts);

  // A word's own level, given by hand or by levelling, ends with the word.
  editor.setGain({1, 1}, -60);
  const std::vector<float> muted = heardOf(editor);
  // The word's own -60 dB come in at its first frame and are gone one fade behind its last one.
  // Outside of that the music must be the same to the sample, glides included.
  constexpr size_t kVoice = size_t(5 * kSecond) * 2, kMusic = (9 * kSecond + kFadeFrames) * 2;
  EXPECT_TRUE(std::equal(muted.begin(), muted.begin() + kVoice, heard.begin()));
  EXPECT_TRUE(std::equal(muted.begin() + kMusic, muted.end(), heard.begin() + kMusic));
}

TEST(EditSound, MusicThatHasALevelStaysWhereItWasFirstHeard) {
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = 480'000, .sound = ramp(folder, 480'000)});
  Editor editor(material,
                EditList::of(std::vector{material->addUnit({.source = source, .frames = 480'000})}));
  // Finds music in a range and separates it; the result is how many clips were separated.
  const auto find = [&](uint64_t from, uint64_t to) {
    const PlaceRange music = {placeIn(source, from), placeIn(source, to)};
    editor.setMusic(source, {&music, 1}, {&music, 1});
    return editor.separateMusic({&music, 1});
  };
  EXPECT_EQ(find(100'000, 300'000), 1u);
  // The wider range replaces the first as long as no level depends on it.
  EXPECT_EQ(find(90'000, 310'000), 1u) << "nobody has turned anything down";
  editor.changeMix([&](Mix& mix) {
    for (const auto& clip : editor.state().parts->clips.all()) mix.levels.music.set(clip.range, -20);
  });
  const std::vector<float> heard = heardOf(editor);
  // Now the clip has a level, so a still wider range separates nothing and the sound stays as it
  // is.
  EXPECT_EQ(find(50'000, 400'000), 0u);
  EXPECT_TRUE(heardOf(editor) == heard);
}

TEST(EditSound, EndsWhereItBeganWhenAllIsTakenBack) {
  const TemporaryFolder folder;
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = 480'000, .sound = ramp(folder, 480'000)});
  std::vector<Unit> units;
  for (uint32_t i = 0; i < 40; ++i) {
    Unit unit = {.source = source, .start = i * 12000, .frames = 12000};
    unit.set(kSilence, i % 4 == 3);
    if (unit.is(kSilence)) unit.text = unit.frames;
    units.push_back(material->addUnit(unit));
  }
  Editor editor(material, EditList::of(units));
  editor.createComposition({});
  // A fixed seed, so a failure comes back with the same steps.
  std::mt19937 random(3);
  // The sound after n steps is at index n, with the untouched edit at 0. The undos and redos below
  // rely on it.
  std::vector<std::vector<float>> sounds = {heardOf(editor)};
  while (sounds.size() < 150) {
    const uint32_t size = editor.list().size(), unit = uint32_t(random() % size);
    const double second = double(random() % 1000) / 1000 * secondsOf(editor.list().frames());
    switch (random() % 6) {
      case 0:
        // Keeps enough units in the list for the other changes.
        if (size > 20) editor.erase(1, {unit, unit});
        break;
      case 1:
        editor.cutTime(1, second, second + double(random() % 300) / 1000);
        break;
      case 2: {
        const uint64_t ids[] = {editor.list()[unit].id};
        editor.copyUnits(1, ids, random() % size);
        break;
      }
      case 3:
        if (editor.list()[unit].is(kSilence)) editor.resizeSilence(1, unit, 1 + random() % 500);
        break;
      case 4:
        editor.setGain({unit, unit}, float(random() % 12) - 6);
        break;
      default: {
        Unit changed = editor.list()[unit];
        changed.setPace({uint32_t(50 + random() % 150)});
        // Changes pace and isSoft together, so that runs break and soft sounds are mixed with
        // others.
        changeSound(changed, [&](Unit& sound) { sound.isSoft = random() % 2; });
        const Editor::Draft draft = {{{unit, unit}}, {{unit + 1, {changed}}}};
        editor.propose("change_speed", {&draft, 1}, StepKind::ChangeSpeed);
        // The proposal is a step of its own and is recorded here; the settling is picked up behind
        // the switch.
        sounds.push_back(heardOf(editor));
        editor.settleAll(1, random() % 4 != 0);
      }
    }
    // Some changes do nothing, such as a cut of no length, and make no step. A sound is recorded
    // only if there is one step more than before.
    if (editor.history().undoSteps().size() == sounds.size()) sounds.push_back(heardOf(editor));
  }
  ASSERT_EQ(editor.history().undoSteps().size() + 1, sounds.size());
  // Starts at the last sound but one, since the edit is already in the last state. Each undo must
  // give the earlier sound exactly and not just nearly.
  for (size_t step = sounds.size() - 1; step-- > 0;) {
    editor.undo();
    ASSERT_TRUE(heardOf(editor) == sounds[step]) << step;
  }
  for (size_t step = 1; step < sounds.size(); ++step) {
    editor.redo();
    ASSERT_TRUE(heardOf(editor) == sounds[step]) << step;
  }
}

}  // namespace
}  // namespace engine
