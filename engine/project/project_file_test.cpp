#include "engine/project/project_file.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include <atomic>
#include <thread>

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

}  // namespace
}  // namespace engine
