#include "engine/project/project_file.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include <atomic>
#include <thread>

#include "core/values/new_id.h"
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
    std::atomic<bool> isWritten = false;
    std::jthread correcting([&] {
      while (!isWritten) material->textNumber(QString::number(material->textCount()));
    });
    const uint32_t before = material->textCount();
    while (material->textCount() == before) std::this_thread::yield();
    const QByteArray file = encodeProject(editor.state());
    isWritten = true;
    ASSERT_EQ(decodeProject(file).original.frames(), 48000u);
  }
}

TEST(ProjectFile, TakesMemoryForTheUnitsThatItHoldsNotForThoseThatItClaims) {
  auto material = std::make_shared<Material>();
  material->restoreUnits(60'000'000, {});
  const uint32_t source = material->addSource({.id = QStringLiteral("recording"), .frames = 48000});
  const Unit unit = material->addUnit({.source = source, .frames = 48000});
  ASSERT_EQ(unit.id, 60'000'001u);
  const QByteArray file = encodeProject(Editor(material, EditList::of({&unit, 1})).state());
  const auto usedMegabytes = [] {
    const auto memory = mallinfo2();
    return (memory.uordblks + memory.hblkhd) >> 20;
  };
  const auto before = usedMegabytes();
  const EditorState state = decodeProject(file);
  EXPECT_LT(usedMegabytes(), before + 10);
  EXPECT_EQ(state.material->bornUnit(unit.id), unit);
  EXPECT_EQ(state.material->bornUnit(5), std::nullopt);
  EXPECT_EQ(state.material->addUnit(unit).id, unit.id + 1);
}

TEST(ProjectFile, CanBeReadAfterACutInsideAnInsertedSilence) {
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.id = QStringLiteral("recording"), .frames = 48000});
  const Unit unit = material->addUnit({.source = source, .frames = 48000});
  Editor editor(material, EditList::of({&unit, 1}));
  editor.addSilence(Editor::kRaw, 0, 1000);
  editor.cutTime(1, 0.5, 1.5);
  const EditorState state = decodeProject(encodeProject(editor.state()));
  EXPECT_EQ(state.compositions[1].list.frames(), 48000u);
  EXPECT_EQ(state.compositions[1].list[1], editor.list()[1]);
}

TEST(ProjectFile, KeepsTheGainsOfLevelledWords) {
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.id = QStringLiteral("recording"), .frames = 48000});
  const Unit unit = material->addUnit({.source = source, .frames = 48000, .gainDb = -2});
  Editor editor(material, EditList::of({&unit, 1}));
  WordLevels levels{.amount = 0.5f};
  levels.gains.append(soundOf(unit), 3);
  editor.levelWords(Editor::kRaw, std::make_shared<const WordLevels>(levels));
  const EditorState state = decodeProject(encodeProject(editor.state()));
  EXPECT_EQ(state.compositions[0].mix->words, nullptr);
  const auto& mix = *state.compositions[1].mix;
  ASSERT_NE(mix.words, nullptr);
  EXPECT_EQ(mix.words->amount, 0.5f);
  EXPECT_EQ(mix.gainOf(unit), 1);
}

TEST(ProjectFile, IsDamagedWhenUnitsComeAgainAndAgain) {
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.id = QStringLiteral("recording"), .frames = 48000});
  const Unit unit = material->addUnit({.source = source, .frames = 48000});
  const std::vector leaves(1000, EditList::of({&unit, 1}).entries()[0].leaf);
  EXPECT_THROW(decodeProject(encodeProject(Editor(material, EditList::ofLeaves(leaves)).state())),
               EngineError);
}

TEST(ProjectFile, IsDamagedWhenItLeadsOutOfTheProjectOrHoldsSenselessNumbers) {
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
  EXPECT_TRUE(isRead(newId(), newId(), 1));
  EXPECT_FALSE(isRead(QStringLiteral("../sound"), newId(), 1));
  EXPECT_FALSE(isRead(newId(), QStringLiteral("/tmp/units"), 1));
  EXPECT_FALSE(isRead(newId(), newId(), NAN));
  EXPECT_FALSE(isRead(newId(), newId(), 1, NAN));
  EXPECT_FALSE(isRead(newId(), newId(), 1, 1, uint64_t(UINT32_MAX) + 1));
}

TEST(ProjectFile, CanBeReadWhenTopicsBeginAmongPeopleWhoTalkAtOnce) {
  const Transcript talk{"en", 1000, {"a"}, {{"two", 500, 900}, {"one", 100, 600}}, {{0, "B"}, {1, "A"}}};
  const Editor editor = makeEditor({.id = QStringLiteral("recording"), .frames = 48000}, talk);
  const EditorState state = decodeProject(encodeProject(editor.state()));
  EXPECT_EQ(state.material->topics().front().title, "A");
}

TEST(ProjectFile, OfAnOlderVersionSoundsAsItDid) {
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.id = QStringLiteral("recording"), .frames = 96000});
  const std::vector units = {
      material->addUnit({.source = source, .frames = 48000}),
      material->addUnit(
          {.source = source, .start = 48000, .frames = 48000, .text = 48000, .flags = kSilence})};
  Editor editor(material, EditList::of(units));
  editor.resizeSilence(Editor::kRaw, 1, 500);
  QByteArray file = encodeProject(editor.state());
  const auto pauseOf = [&] { return decodeProject(file).compositions[1].list[1]; };
  EXPECT_TRUE(pauseOf().lacksMiddle());
  ASSERT_EQ(file[11], 6);
  file[11] = 4;  // Then a pause was shortened by its end.
  EXPECT_EQ(soundOf(pauseOf()), (PlaceRange{placeIn(source, 48000), placeIn(source, 72000)}));
  EXPECT_FALSE(pauseOf().lacksMiddle());
}

}  // namespace
}  // namespace engine
