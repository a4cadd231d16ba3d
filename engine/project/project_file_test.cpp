/*
 * Encodes the state of an editor, decodes it again and compares what comes back with what went in:
 * units, gains, cut words, topics and numbering. Other tests build states that no project may hold
 * and expect EngineError, or read files of earlier versions and check what they play. An edit made
 * through kRaw leaves composition 0 as it was and appears in composition 1, which is why edited
 * lists are looked up there. A second has 48,000 frames, and the first source that is added gets
 * the number 1.
 */
#include "engine/project/project_file.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include <atomic>
#include <thread>

#include "core/values/new_id.h"
#include "engine/edit/sound/part_shares.h"
#include "engine/edit/words/spoken_units.h"
#include "engine/media/engine_error.h"
#include "engine/project/recording.h"

namespace engine {
namespace {

TEST(ProjectFile, IsWholeAlthoughTheEditGoesOnWhileItIsWritten) {
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.id = QStringLiteral("recording"), .frames = 48000});
  const Unit unit = material->addUnit({.source = source, .frames = 48000});
  const Editor editor(material, EditList::of({&unit, 1}));
  for (int i = 0; i < 1000; ++i) material->textNumber(QString::number(i));
  for (int round = 0; round < 5; ++round) {
    // Declared before the thread that reads it, so that the thread, which joins in its destructor,
    // has ended before the flag goes.
    std::atomic<bool> isWritten = false;
    // The count itself serves as the text, so each text is a new one and the material keeps
    // growing while the file is written.
    std::jthread correcting([&] {
      while (!isWritten) material->textNumber(QString::number(material->textCount()));
    });
    // Waits for the first text of this round. Without that, encodeProject could be done before the
    // thread has started, and nothing would happen at the same time.
    const uint32_t before = material->textCount();
    while (material->textCount() == before) std::this_thread::yield();
    const QByteArray file = encodeProject(editor.state());
    // Has to come before the assertion, which leaves the test when it fails: the thread is joined
    // on the way out and would otherwise go on for ever.
    isWritten = true;
    ASSERT_EQ(decodeProject(file).original.frames(), 48000u);
  }
}

TEST(ProjectFile, TakesMemoryForTheUnitsThatItHoldsNotForThoseThatItClaims) {
  auto material = std::make_shared<Material>();
  // Claims sixty million units without handing over a single one, so the next unit gets the number
  // 60,000,001.
  material->restoreUnits(60'000'000, {});
  const uint32_t source = material->addSource({.id = QStringLiteral("recording"), .frames = 48000});
  const Unit unit = material->addUnit({.source = source, .frames = 48000});
  ASSERT_EQ(unit.id, 60'000'001u);
  const QByteArray file = encodeProject(Editor(material, EditList::of({&unit, 1})).state());
  // uordblks counts the bytes in use on the heap, hblkhd those of large blocks that are mapped
  // outside it. The shift by 20 makes megabytes of them.
  const auto usedMegabytes = [] {
    const auto memory = mallinfo2();
    return (memory.uordblks + memory.hblkhd) >> 20;
  };
  const auto before = usedMegabytes();
  const EditorState state = decodeProject(file);
  // A single byte for each claimed unit would already come to 57 megabytes. The limit is added to
  // the earlier value because the numbers are unsigned: a difference would wrap if less memory
  // were in use than before.
  EXPECT_LT(usedMegabytes(), before + 10);
  EXPECT_EQ(state.material->bornUnit(unit.id), unit);
  // A number within the claim that has no unit yields nothing. New units are still numbered behind
  // the claim, here 60,000,002, so that no number is given twice.
  EXPECT_EQ(state.material->bornUnit(5), std::nullopt);
  EXPECT_EQ(state.material->addUnit(unit).id, unit.id + 1);
}

TEST(ProjectFile, CanBeReadAfterACutInsideAnInsertedSilence) {
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.id = QStringLiteral("recording"), .frames = 48000});
  const Unit unit = material->addUnit({.source = source, .frames = 48000});
  Editor editor(material, EditList::of({&unit, 1}));
  editor.addSilence(Editor::kRaw, 0, 1000);
  // A second of silence stands beside a second of sound. The cut takes half of each, 24,000 +
  // 24,000 frames, and leaves 48,000 of the 96,000.
  editor.cutTime(1, 0.5, 1.5);
  const EditorState state = decodeProject(encodeProject(editor.state()));
  EXPECT_EQ(state.compositions[1].list.frames(), 48000u);
  EXPECT_EQ(state.compositions[1].list[1], editor.list()[1]);
}

TEST(ProjectFile, KeepsWordsOfSeveralStretches) {
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.id = QStringLiteral("recording"), .frames = 48000});
  const uint32_t text = material->textNumber(QStringLiteral("word"));
  const Unit unit = material->addUnit({.source = source, .frames = 48000, .text = text, .gainDb = -3});
  Editor editor(material, EditList::of({&unit, 1}));
  // Takes a tenth of a second out of the midst of the word. It stays one unit but now plays two
  // stretches, so the file has to keep the gap within it.
  editor.cutTime(Editor::kRaw, 0.5, 0.6);
  ASSERT_EQ(editor.list().size(), 1u);
  const QByteArray file = encodeProject(editor.state());
  const EditorState state = decodeProject(file);
  EXPECT_EQ(state.compositions[1].list[0], editor.list()[0]);
  EXPECT_EQ(placesOf(state.compositions[1].list, 0, 1).size(), 2u);
}

TEST(ProjectFile, BringsBackWhatWasCutBeforeItWasWritten) {
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.id = QStringLiteral("recording"), .frames = 96000});
  std::vector<Unit> units;
  for (uint32_t i = 0; i < 8; ++i) {
    // Each unit is a quarter of a second. A silence holds its length in the field where a word has
    // the number of its text.
    Unit unit = {.source = source, .start = i * 12000, .frames = 12000, .text = i == 3 ? 12000 : 0u};
    unit.set(kSilence, i == 3);
    unit.set(kParagraphStart, i == 0 || i == 4);
    units.push_back(material->addUnit(unit));
  }
  Editor editor(material, EditList::of(units));
  // Frames 40,800 to 64,800: the end of unit 3, all of unit 4 and the beginning of unit 5, counted
  // from 0. Unit 5 moves up to index 4 and takes over the start of the paragraph.
  editor.cutTime(Editor::kRaw, 0.85, 1.35);  // from the pause to the second word of the paragraph behind it
  ASSERT_TRUE(editor.list()[4].is(kParagraphStart));
  Editor reopened(decodeProject(encodeProject(editor.state())));
  EXPECT_FALSE(reopened.hasPendingGroups());
  const std::vector<uint64_t> words = {units[4].id};
  // Names only the word that is gone altogether. The pause and the word around it must get their
  // cut frames back too, and the start of the paragraph must return to unit 4, or the lists would
  // differ.
  reopened.restoreWords(1, words, 4, 4);
  std::vector<Unit> back;
  reopened.list().forEach(0, 8, [&](const Unit& unit, uint32_t, uint64_t) { back.push_back(unit); });
  EXPECT_EQ(back, units);
}

TEST(ProjectFile, KeepsTheGainsOfLevelledWords) {
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.id = QStringLiteral("recording"), .frames = 48000});
  const Unit unit = material->addUnit({.source = source, .frames = 48000, .gainDb = -2});
  Editor editor(material, EditList::of({&unit, 1}));
  WordLevels levels{.amount = 0.5f};
  // The gain is kept for a stretch of sound, not for the number of the unit.
  levels.gains.append(soundOf(unit), 3);
  editor.levelWords(Editor::kRaw, std::make_shared<const WordLevels>(levels));
  const EditorState state = decodeProject(encodeProject(editor.state()));
  EXPECT_EQ(state.compositions[0].mix->words, nullptr);
  const auto& mix = *state.compositions[1].mix;
  ASSERT_NE(mix.words, nullptr);
  EXPECT_EQ(mix.words->amount, 0.5f);
  // The word's own -2 dB and the levelled 3 dB add up to 1 dB. The amount is kept beside them and
  // not multiplied in.
  EXPECT_EQ(mix.gainOf(unit), 1);
}

TEST(ProjectFile, IsDamagedWhenUnitsComeAgainAndAgain) {
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.id = QStringLiteral("recording"), .frames = 48000});
  const Unit unit = material->addUnit({.source = source, .frames = 48000});
  // A thousand entries that name one and the same leaf. As a shared leaf is in the file once, the
  // file stays small while the list that it describes grows to 48 million frames.
  const std::vector leaves(1000, EditList::of({&unit, 1}).entries()[0].leaf);
  EXPECT_THROW(decodeProject(encodeProject(Editor(material, EditList::ofLeaves(leaves)).state())),
               EngineError);
}

TEST(ProjectFile, IsDamagedWhenItLeadsOutOfTheProjectOrHoldsSenselessNumbers) {
  // Puts the values in question into a second, imported source, into the unit and into the mix of
  // an otherwise ordinary project. Only EngineError counts as a refusal; anything else that is
  // thrown fails the test.
  const auto isRead = [](const QString& soundId, const QString& unitsId, float gainDb, float wordDb = 0,
                         uint64_t frames = 48000) {
    auto material = std::make_shared<Material>();
    const uint32_t source = material->addSource({.id = QStringLiteral("recording"), .frames = 48000});
    material->addSource({.id = soundId, .unitsId = unitsId, .isImported = true, .frames = frames});
    const Unit unit = material->addUnit({.source = source, .frames = 48000, .gainDb = wordDb});
    Editor editor(material, EditList::of({&unit, 1}));
    editor.changeMix([=](Mix& mix) { mix.masterDb = gainDb; });
    try {
      decodeProject(encodeProject(editor.state()));
      return true;
    } catch (const EngineError&) {
      return false;
    }
  };
  // With ids from newId and ordinary numbers the project is read, so the refusals below come from
  // what is changed there.
  EXPECT_TRUE(isRead(newId(), newId(), 1));
  EXPECT_FALSE(isRead(QStringLiteral("../sound"), newId(), 1));
  EXPECT_FALSE(isRead(newId(), QStringLiteral("/tmp/units"), 1));
  // Every ordered comparison with NaN is false: a check that asks only whether a number is too
  // small or too large would let it through.
  EXPECT_FALSE(isRead(newId(), newId(), NAN));
  EXPECT_FALSE(isRead(newId(), newId(), 1, NAN));
  // One more than 32 bits can count. The conversion comes before the addition, which would
  // otherwise wrap to 0.
  EXPECT_FALSE(isRead(newId(), newId(), 1, 1, uint64_t(UINT32_MAX) + 1));
}

TEST(ProjectFile, CanBeReadWhenTopicsBeginAmongPeopleWhoTalkAtOnce) {
  // Topics name their words by index: B begins at 500 ms and A at 100 ms, so makeEditor has to put
  // A first. The second word ends at 600 ms, before the first is over at 900 ms. It therefore
  // begins and ends at frame 43,200, and the project also holds a word without frames.
  const Transcript talk{"en", 1000, {"a"}, {{"two", 500, 900}, {"one", 100, 600}}, {{0, "B"}, {1, "A"}}};
  const Editor editor = makeEditor({.id = QStringLiteral("recording"), .frames = 48000}, talk);
  const EditorState state = decodeProject(encodeProject(editor.state()));
  EXPECT_EQ(state.material->topics().front().title, "A");
}

TEST(ProjectFile, IsDamagedWhenAUnitHasNoSuchSound) {
  // False means that the project was refused or that the copy got no source number of its own, so
  // the accepted units below are tested for both.
  const auto isRead = [](const Unit& unit) {
    auto material = std::make_shared<Material>();
    material->addSource({.id = QStringLiteral("recording"), .frames = 48000});
    const Unit added = material->addUnit(unit);
    try {
      Editor editor(decodeProject(encodeProject(Editor(material, EditList::of({&added, 1})).state())));
      // What is put in beside it is a copy of its own.
      const uint64_t id = added.id;
      editor.copyUnits(Editor::kRaw, {&id, 1}, 0);
      const uint32_t copy = editor.list()[1].source;
      // The copy stands behind its unit, at index 1. Its source must differ from the unit's and
      // also from the bare number of the sound, which would make it no copy.
      return copy != added.source && copy != soundNumber(copy);
    } catch (const EngineError&) {
      return false;
    }
  };
  constexpr uint32_t kSound = 1, kFrames = 48000;
  EXPECT_TRUE(isRead({.source = kSound, .frames = kFrames}));
  EXPECT_TRUE(isRead({.source = copyOf(kSound, 7), .frames = kFrames}));
  // Even when kMostSounds - 1 is taken as the number of a copy, a further copy must find another
  // one.
  EXPECT_TRUE(isRead({.source = copyOf(kSound, kMostSounds - 1), .frames = kFrames}));
  // Only sound 1 exists, with 48,000 frames. The first four name sound 2 or 0, directly or through
  // a copy. Then come ends outside the sound: 1 + 48,000 is one frame too far, and UINT32_MAX +
  // 48,000 wraps to 47,999 in 32 bits, which would look as if it fitted. A silence is also
  // measured by the length in its text, though its 10 frames fit: 1 + 48,000 is too far again, and
  // 1 + UINT32_MAX wraps to 0. The last is made of two units, the second of which lies in sound 2.
  for (const Unit& unit : std::vector<Unit>{
           {.source = 2, .frames = 1},
           {.source = copyOf(2, 7), .frames = 1},
           {.source = copyOf(0, 7), .frames = 1},
           {.source = copyOf(0, 7), .frames = 1, .flags = kSilence},
           {.source = copyOf(kSound, 7), .start = 1, .frames = kFrames},
           {.source = kSound, .start = UINT32_MAX, .frames = kFrames},
           {.source = kSound, .start = 1, .frames = 10, .text = kFrames, .flags = kSilence},
           {.source = kSound, .start = 1, .frames = 10, .text = UINT32_MAX, .flags = kSilence},
           withSoundOf(std::vector<Unit>{{.source = kSound, .frames = 1}, {.source = 2, .frames = 1}}, {}),
       })
    EXPECT_FALSE(isRead(unit)) << unit.source << ' ' << unit.start;
}

TEST(ProjectFile, OfTheSecondVersionIsReadAsItWasLeft) {
  // One word, a pause that was shortened by half, another word, and a quieter copy of the first.
  const EditorState state = decodeProject(QByteArray::fromBase64(
      "T1JWT1BST0oAAAACAAACc3gBrVFBCsIwENy01Qf4E+3d9CMeRIuI0IIUeu03evMLnnvJ1Sd4K/gBf6A72aQpIvbiwmYnO5mdkBBR"
      "REQLOlNOOyq57ulIBR1eLpjliFYNrzGyLHKUqi65QDynLQsKRjPXiRUDJKLpAlZWIDLw4HzirHIqGFl9rSwPG4SfyTAB9vspD7MR"
      "H5khqimP5Od8Y0a0XA8PBoPT8lqNSLRC6EeaZmE7IN0PUIB+unpr2wtDfXe1l/7nquiLvzLhGL+tn2mbf7+JfIjK1oMnOngb/02W"
      "eANl9kRn"));
  ASSERT_EQ(state.compositions.size(), 2u);
  const Composition& edit = state.compositions[1];
  std::vector<PlaceRange> sounds;
  edit.list.forEach(0, edit.list.size(), [&](const Unit& unit, uint32_t, uint64_t) {
    EXPECT_FALSE(unit.lacksMiddle());
    sounds.push_back(soundOf(unit));
  });
  const auto second = [](uint32_t start, uint32_t end) {
    return PlaceRange{placeIn(1, start), placeIn(1, end)};
  };
  // The pause was a second long, from 48,000 to 96,000, and its front half is left. The copy at
  // the end leads to the same stretch as the first word.
  EXPECT_EQ(sounds,
            (std::vector{second(0, 48000), second(48000, 72000), second(96000, 144000), second(0, 48000)}));
  EXPECT_EQ(edit.list[3].gainDb, -6);
  EXPECT_EQ(state.material->text(edit.list[2].text), "two");
  const Mix& mix = *edit.mix;
  EXPECT_EQ(mix.masterDb, -2);
  EXPECT_TRUE(mix.isSpatial && mix.levels.isPlain());
  EXPECT_EQ(mix.speakerAngles, (std::map<uint16_t, float>{{1, 30.f}}));
  EXPECT_EQ(mix.speakerDb, (std::map<uint16_t, float>{{1, 1.f}}));
}

TEST(ProjectFile, OfTheFourthVersionSoundsAsItDid) {
  // One word, and a pause of a second that was made half as long: then by its end.
  const EditorState state =
      decodeProject(QByteArray::fromBase64("T1JWT1BST0oAAAAEAAACZ3gBY2BgYGJgYBBiKGJIZUhmyAfSKQyZDHkM6f+"
                                           "hACgLBIzlYBLEAmJmIAZpYwJxQBgEGnZDaGQSpAgkD5KD"
                                           "YYg8TBdpZhyIRbYHbgaMAbKOgQHkcBCdbcQ/CUjBJEFCCGD/"
                                           "2NjYAcGFs+wfwJkQhv0HKH1y5swFQKb9TSj9ACKOTrIBAzENCKEAwzyY"
                                           "BBLNiM3JmM4eXE6GpABMVyL5C8EEALq9O0Q="));
  const Unit pause = state.compositions[1].list[1];
  // The pause began at 48,000 and ended at 96,000. What remains is a single stretch from its
  // start, with nothing taken out from within.
  EXPECT_EQ(soundOf(pause), (PlaceRange{placeIn(1, 48000), placeIn(1, 72000)}));
  EXPECT_FALSE(pause.lacksMiddle());
}

TEST(ProjectFile, OfTheEighthVersionKeepsWhatWasRenderedForItsWords) {
  // Three seconds. A word and the pause behind it wait to be replaced by a sound that was made 1.25 times as
  // fast.
  const EditorState state = decodeProject(QByteArray::fromBase64(
      "T1JWT1BST0oAAAAIAAAClXgBjZIxTgJREIb/ZYWgsVAqDmFBdu3XmxiCoIREDWhsOYUJnaV3sLH1CHSbcAE7S/j/mfdksxDCbGZm"
      "Z77/zb5sBkAKoIMphhjgifkOYzzifh2MlNbI5oznGKGPGV4onrI+wyulY9YzqRO2gORKUVOTnkKmQG/RG/RUhUuB+df2nW0zicTF"
      "ojvxUzZajbfEuPQ1a+77hp++MOm+bzi/NH7C+D/33e/jvG28GTkZgjs/NX7EHU3H4Mdi1n8UmeR/nwFGgdpuxSrPb2JRyUVZKfRa"
      "/Hqj+FksPlQvQy69X48tbsCIT7DqvO9rb+7exq8e/5a4vMt1euC2cJW4LbfcmmfmIdfrkNn0DbTaP2E="));
  const Editor editor(state);
  const EditList& list = editor.list();
  ASSERT_EQ(list.size(), 5u);
  // The word and the pause were two of the three seconds: 96,000 / 1.25 = 76,800 frames, which now
  // lie in sound 2. The second that was left alone adds 48,000.
  EXPECT_EQ(placesOf(list, 2, 4), (std::vector{PlaceRange{placeIn(2, 0), placeIn(2, 76800)}}));
  EXPECT_EQ(list.frames(), 76800u + 48000);
  // The pace is already in the rendered sound. A unit that still carried it would be sped up
  // twice.
  for (const uint32_t word : {2u, 3u, 4u}) EXPECT_TRUE(list[word].pace().isPlain() && !list[word].isSoft);
  EXPECT_EQ(spokenBy(list[2].group, list, *state.material), std::nullopt) << "nobody spoke that";
  EXPECT_TRUE(editor.active().mix->levels.repairsPlosives && editor.active().mix->speakerDbBefore);
}

TEST(ProjectFile, OfTheNinthVersionHasItsNoiseAndEachPieceOfMusicAtItsLevel) {
  // Two pieces of music at a level of -20 dB. A voice joins the second after ten seconds: it was as loud as
  // ever from there on. The noise between them is separated.
  const EditorState state = decodeProject(QByteArray::fromBase64(
      "T1JWT1BST0oAAAAJAAACFngBY2BgYPqPBBjAgOMUiGKEYiYYGyYAkmQ4xQHBYA5IBg5gHAgNMhwklW2ydzWQgknCVYMZ9o+NjR1QhS"
      "DiD9AE7T9ABOxPzpy5AMi0vwmlH0DE0Uk2hnyGNCCEAvsHMBYmDfXm7gagFCMD88qGAyZwRYwMLKkgDiMDezADkjhMAchX2HyGYSZY"
      "HcwsSDDjVwO0DwjwqyHeHIg7gX5DcgfIfDQAAKeJNjc="));
  // Asks for a single frame and adds up both shares: what counts is how loud the whole is, however
  // it is divided.
  const auto levelAt = [&](double second) {
    const SoundPlace place = placeIn(1, uint64_t(second * kWorkingRate));
    const auto shares = sharesIn({place, place + 1}, *state.parts, state.compositions[0].mix->levels);
    return shares[0].from.sound + shares[0].from.background;
  };
  // A level of -20 dB is a factor of 10^(-20 / 20) = 0.1. The times lie close to the borders: 4.99
  // is still music, while 5.0 is at full level again.
  for (const auto& [second, level] :
       {std::pair{0.99, 1.f}, {1.0, 0.1f}, {4.99, 0.1f}, {5.0, 1.f}, {9.99, 0.1f}, {10.0, 0.1f}})
    EXPECT_NEAR(levelAt(second), level, 1e-4) << second;
  EXPECT_TRUE(state.compositions[0].mix->levels.separatedNoise.covers(
      {placeIn(1, 5 * kWorkingRate), placeIn(1, 6 * kWorkingRate)}));
}

}  // namespace
}  // namespace engine
