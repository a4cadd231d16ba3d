#include "engine/edit/editor.h"

#include <gtest/gtest.h>

#include <array>
#include <ctime>
#include <functional>
#include <random>

#include "engine/media/engine_error.h"

namespace engine {
namespace {

constexpr uint32_t kWordFrames = 12000;

/// A recording of words "w0", "w1", ... of a quarter of a second each, with a silence after every fifth one.
Editor makeEditor(uint32_t words) {
  auto material = std::make_shared<Material>();
  const uint32_t source =
      material->addSource({.id = QStringLiteral("recording"), .frames = uint64_t(words) * 20000});
  std::vector<Unit> units;
  uint32_t start = 0;
  const auto add = [&](Unit unit) {
    unit.source = source;
    unit.start = start;
    unit.speaker = material->speakerNumber(QStringLiteral("speaker-a"));
    start += unit.frames;
    units.push_back(material->addUnit(unit));
  };
  for (uint32_t i = 0; i < words; ++i) {
    add({.frames = kWordFrames, .text = material->textNumber(QStringLiteral("w%1").arg(i))});
    if (i % 5 == 4) add({.frames = 4800, .text = 4800, .flags = kSilence});
  }
  return Editor(material, EditList::of(units));
}

std::vector<Unit> unitsOf(const EditList& list) {
  std::vector<Unit> units;
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t, uint64_t) { units.push_back(unit); });
  return units;
}

/// The words as one text: pending insertions as +word, pending deletions as -word, silences as their
/// milliseconds.
QString textOf(const Editor& editor) {
  QStringList words;
  for (const Unit& unit : unitsOf(editor.list())) {
    const QString word =
        unit.is(kSilence) ? QString::number(unit.frames / 48) : editor.state().material->text(unit.text);
    words += (unit.is(kPendingInsert) ? "+" : unit.is(kPendingDelete) ? "-" : "") + word;
  }
  return words.join(u' ');
}

/// Without the number of the copy that it is.
Unit ofOneSound(Unit unit) {
  unit.source = soundNumber(unit.source);
  return unit;
}

/// Whether each unit has a place of its own, so that a level reaches no other.
bool haveOwnPlaces(const std::vector<Unit>& units) {
  std::vector<PlaceRange> sounds;
  for (const Unit& unit : units)
    if (unit.source != 0) sounds.push_back(soundOf(unit));
  std::ranges::sort(sounds, {}, &PlaceRange::start);
  return std::ranges::adjacent_find(sounds, [](const PlaceRange& a, const PlaceRange& b) {
           return a.end > b.start;
         }) == sounds.end();
}

/// The same edits on a plain array, done as naively as possible.
struct PlainModel {
  std::vector<Unit> units;
  std::vector<std::vector<Unit>> undo, redo;

  void change(std::vector<Unit> next) {
    undo.push_back(std::exchange(units, std::move(next)));
    redo.clear();
    if (undo.size() > History::kSteps) undo.erase(undo.begin());
  }
  uint64_t frameOf(size_t index) const {
    uint64_t frame = 0;
    for (size_t i = 0; i < index; ++i) frame += units[i].heardFrames();
    return frame;
  }
};

TEST(Editor, TensOfThousandsOfRandomEditsAgreeWithAPlainModel) {
  Editor editor = makeEditor(2000);
  const uint64_t composition = editor.createComposition(QStringLiteral("Cut"));
  PlainModel model{unitsOf(editor.list()), {}, {}};
  Material& material = *editor.state().material;
  std::mt19937 random(7);
  const auto below = [&](size_t limit) { return uint32_t(random() % std::max<size_t>(1, limit)); };

  for (int step = 0; step < 20000; ++step) {
    std::vector<Unit> next = model.units;
    const uint32_t first = below(next.size());
    const uint32_t last =
        uint32_t(std::min<size_t>(next.size() - 1, first + below(step % 50 == 0 ? 400 : 6)));
    const uint32_t id = material.unitCount();
    switch (next.size() < 300 ? 1 : below(11)) {
      case 0:
        editor.erase(composition, {first, last});
        next.erase(next.begin() + first, next.begin() + last + 1);
        model.change(next);
        break;
      case 1: {
        // Copies go after the given index.
        std::vector<uint64_t> ids;
        std::vector<Unit> copies;
        for (uint32_t i = first; i <= last; ++i) {
          ids.push_back(next[i].id);
          copies.push_back(next[i]);
          copies.back().settle();
          copies.back().id = id + i - first;
        }
        const uint32_t after = below(next.size());
        editor.copyUnits(composition, ids, after);
        next.insert(next.begin() + after + 1, copies.begin(), copies.end());
        model.change(next);
        break;
      }
      case 2: {
        // It lands where it was dropped: before the unit that stood there.
        const uint32_t to = below(next.size() + 1);
        editor.moveUnit(composition, next[first].id, to);
        if (to == first || to == first + 1) break;
        next.insert(next.begin() + to, model.units[first]);
        next.erase(next.begin() + first + (to < first));
        model.change(next);
        break;
      }
      case 3:
        editor.addSilence(composition, first, 100);
        next.insert(next.begin() + first + 1,
                    Unit{.id = id, .frames = 4800, .speaker = next[first].speaker, .flags = kSilence});
        model.change(next);
        break;
      case 4: {
        const auto group = editor.proposeErase({first, last});
        if (!group) break;
        for (uint32_t i = first; i <= last; ++i) {
          if (next[i].group == 0) next[i].propose(uint32_t(*group), kPendingDelete);
        }
        model.change(next);
        break;
      }
      case 5: {
        const auto group = editor.proposeSilence(first, 50);
        next.insert(next.begin() + first + 1,
                    Unit{.id = id, .frames = 2400, .speaker = next[first].speaker, .flags = kSilence});
        next[first + 1].propose(uint32_t(*group), kPendingInsert);
        model.change(next);
        break;
      }
      case 6:
      case 7: {
        const auto groups = editor.pendingGroups();
        if (groups.empty()) break;
        const uint32_t group = groups[below(groups.size())].id;
        const bool accept = below(2) == 0;
        editor.settleGroup(composition, group, accept);
        std::erase_if(next, [&](const Unit& unit) {
          return unit.group == group && unit.is(accept ? kPendingDelete : kPendingInsert);
        });
        for (Unit& unit : next) {
          if (unit.group == group) unit.settle();
        }
        model.change(next);
        break;
      }
      case 8:
        for (uint32_t i = below(6); i > 0 && !model.undo.empty(); --i) {
          editor.undo();
          model.redo.push_back(std::exchange(model.units, model.undo.back()));
          model.undo.pop_back();
        }
        break;
      case 9:
        for (uint32_t i = below(6); i > 0 && !model.redo.empty(); --i) {
          editor.redo();
          model.undo.push_back(std::exchange(model.units, model.redo.back()));
          model.redo.pop_back();
        }
        if (model.redo.empty()) EXPECT_THROW(editor.redo(), EngineError);
        break;
      case 10: {
        const uint64_t start = model.frameOf(first);
        const uint64_t end = std::min(start + 1 + below(3 * kWordFrames), model.frameOf(next.size()));
        editor.cutTime(composition, double(start) / 48000, double(end) / 48000);
        std::vector<Unit> cut;
        uint64_t at = 0;
        uint32_t newId = id;
        for (size_t i = 0; i < next.size(); ++i) {
          const uint64_t heard = next[i].heardFrames();
          const uint64_t from = std::clamp(start, at, at + heard) - at;
          const uint64_t to = std::clamp(end, at, at + heard) - at;
          const bool isInside = from == to && at >= start && at + heard <= end && at + heard > at;
          const bool isHushed = heard == 0 && at > start && at < end;
          at += heard;
          if (isInside || isHushed) continue;
          if (from == to) {
            cut.push_back(next[i]);
            continue;
          }
          Unit before = next[i], after = next[i];
          before.crop(0, uint32_t(from));
          after.crop(uint32_t(to), uint32_t(heard - to));
          // A word is read where the longest part of it is heard, while that is most of the word.
          const bool isWord = !before.is(kSilence);
          Unit& keeper = isWord && after.frames > before.frames ? after : before;
          const uint32_t whole = material.bornUnit(next[i].id)->frames;
          const bool isRead = 2 * (before.frames + after.frames) >= whole;
          for (Unit* const rest : {&before, &after}) {
            if (isWord && !(isRead && rest == &keeper)) {
              rest->set(kSilence, true);
              rest->text = rest->frames;
            }
            const bool isSame = isWord ? isRead && rest == &keeper : rest == &before || before.frames == 0;
            if (rest->frames > 0 && !isSame) rest->id = newId++;
          }
          if (before.frames > 0) cut.push_back(before);
          if (after.frames > 0) cut.push_back(after);
        }
        if (start < end) model.change(cut);
        break;
      }
    }
    ASSERT_EQ(editor.list().size(), model.units.size()) << step;
    const uint32_t probe = below(model.units.size() + 1);
    ASSERT_EQ(editor.list().frameOf(probe), model.frameOf(probe)) << step;
    if (probe < model.units.size() && model.units[probe].heardFrames() > 0) {
      ASSERT_EQ(editor.list().indexAt(editor.list().frameOf(probe)), probe) << step;
      ASSERT_EQ(ofOneSound(editor.list()[probe]), ofOneSound(model.units[probe])) << step;
      ASSERT_EQ(editor.list().indexOf(model.units[probe].id), probe) << step;
    }
    if (step % 100 == 0) ASSERT_TRUE(haveOwnPlaces(unitsOf(editor.list()))) << step;
    if (step % 100 == 0)
      ASSERT_TRUE(std::ranges::equal(unitsOf(editor.list()), model.units, {}, ofOneSound, ofOneSound))
          << step;
    ASSERT_EQ(editor.history().undoSteps().size(), model.undo.size()) << step;
  }
}

TEST(Editor, AnEditOfTheOriginalMakesACompositionAndLeavesTheOriginalAsItWas) {
  Editor editor = makeEditor(4);
  const Editor::Committed first = editor.erase(Editor::kRaw, {1, 2});
  EXPECT_EQ(first.composition, 1u);
  EXPECT_EQ(textOf(editor), "w0 w3");
  // Sent before the answer to the first one had arrived: it must not start from the original again.
  EXPECT_EQ(editor.erase(Editor::kRaw, {0, 0}).composition, 1u);
  EXPECT_EQ(textOf(editor), "w3");
  EXPECT_EQ(editor.addSilence(1, 0, 100).composition, std::nullopt);
  EXPECT_EQ(editor.state().compositions.size(), 2u);

  editor.activate(Editor::kRaw);
  EXPECT_EQ(textOf(editor), "w0 w1 w2 w3");
  EXPECT_EQ(editor.erase(Editor::kRaw, {0, 0}).composition, 2u);
  editor.undo();
  EXPECT_EQ(textOf(editor), "w0 w1 w2 w3");
  EXPECT_THROW(editor.undo(), EngineError);
  EXPECT_EQ(editor.remove(2), 1u);
  EXPECT_THROW(editor.remove(Editor::kRaw), EngineError);
}

TEST(Editor, WhatWasProposedInTheOriginalMovesIntoTheNewComposition) {
  Editor editor = makeEditor(4);
  const auto one = editor.proposeErase({0, 0});
  const auto two = editor.proposeErase({2, 3});
  EXPECT_EQ(textOf(editor), "-w0 w1 -w2 -w3");
  EXPECT_EQ(editor.list().frames(), kWordFrames);
  EXPECT_EQ(editor.settleGroup(Editor::kRaw, *one, false).composition, std::nullopt);
  EXPECT_EQ(editor.settleGroup(Editor::kRaw, *two, true).composition, 1u);
  EXPECT_EQ(textOf(editor), "w0 w1");
  editor.undo();
  EXPECT_EQ(textOf(editor), "w0 w1 -w2 -w3");
  editor.undo();
  EXPECT_EQ(textOf(editor), "-w0 w1 -w2 -w3");
  editor.activate(Editor::kRaw);
  EXPECT_EQ(textOf(editor), "w0 w1 w2 w3");
}

TEST(Editor, OtherWordsKeepTheSound) {
  struct Case {
    Editor::Range range;
    const char* text;
    const char* result;
  };
  for (const Case& example : {
           Case{{0, 0}, "one", "-w0 +one w1 w2 w3 w4 100 w5"},
           Case{{0, 2}, "w0 x w2", "w0 -w1 +x w2 w3 w4 100 w5"},
           Case{{0, 2}, "all", "-w0 -w1 -w2 +all w3 w4 100 w5"},
           Case{{4, 6}, "five and six", "w0 w1 w2 w3 -w4 -100 -w5 +five +and +six"},
           Case{{4, 5}, "x", "w0 w1 w2 w3 -w4 +x 100 w5"},
           Case{{3, 6}, " ", "w0 w1 w2 -w3 + -w4 + 100 -w5 +"},
       }) {
    Editor editor = makeEditor(6);
    const uint64_t frames = editor.list().frames();
    EXPECT_TRUE(editor.proposeText(example.range, QString::fromLatin1(example.text)));
    EXPECT_EQ(textOf(editor), example.result);
    EXPECT_EQ(editor.list().frames(), frames) << example.text;
  }
  Editor editor = makeEditor(6);
  EXPECT_EQ(editor.proposeText({0, 1}, QStringLiteral("w0 w1")), std::nullopt);
  editor.proposeText({2, 2}, QStringLiteral("\"Two!\""));
  editor.settleAll(Editor::kRaw, true);
  editor.proposeText({2, 2}, QStringLiteral("three"), true);
  editor.settleAll(1, true);
  EXPECT_EQ(textOf(editor), "w0 w1 \"three!\" w3 w4 100 w5");
  editor.proposeErase({1, 1});
  EXPECT_EQ(editor.proposeText({0, 2}, QStringLiteral("other")), std::nullopt) << "it has a pending edit";
}

TEST(Editor, AParagraphOutlivesItsFirstWord) {
  const auto paragraphs = [](const Editor& editor) {
    QStringList words;
    for (const Unit& unit : unitsOf(editor.list())) {
      if (!unit.is(kParagraphStart)) continue;
      words += unit.is(kSilence) ? QStringLiteral("pause") : editor.state().material->text(unit.text);
    }
    return words.join(u' ');
  };
  Editor editor = makeEditor(600);
  editor.setParagraphStart(Editor::kRaw, 2, true);  // w2
  editor.setParagraphStart(1, 480, true);           // w400, far from it
  editor.erase(1, {2, 2});
  EXPECT_EQ(paragraphs(editor), "w3 w400");
  editor.cutTime(1, 0.5, 0.75);
  EXPECT_EQ(paragraphs(editor), "w4 w400");
  editor.erase(1, {2, 3});
  EXPECT_EQ(paragraphs(editor), "w5 w400") << "the silence behind it begins none";
  editor.erase(1, {1, 2});
  EXPECT_EQ(paragraphs(editor), "w400") << "a cut across the border joins them";
  editor.cutTime(1, editor.list().frameOf(474) / 48000.0 + 0.1, editor.list().frameOf(474) / 48000.0 + 0.2);
  EXPECT_EQ(paragraphs(editor).count(u"w400"), 1);

  const auto group = editor.proposeErase({474, 474});
  const QString before = paragraphs(editor);
  editor.settleGroup(*group, true);
  EXPECT_NE(paragraphs(editor), before);
  editor.undo();
  editor.settleGroup(*group, false);
  EXPECT_EQ(paragraphs(editor), before);
  editor.proposeText({474, 474}, QStringLiteral("other"));
  EXPECT_EQ(paragraphs(editor), before) << "a correction begins no second paragraph";
  editor.settleAll(1, true);
  EXPECT_EQ(paragraphs(editor), "other");
}

TEST(Editor, WhatIsProposedForAnotherBeginsNoSecondParagraph) {
  const auto paragraphs = [](const Editor& editor) {
    QStringList begins;
    for (uint32_t i = 0; i < editor.list().size(); ++i)
      if (editor.list()[i].is(kParagraphStart)) begins += QString::number(i);
    return begins.join(u' ').toStdString();
  };
  for (const bool isResized : {true, false}) {
    Editor editor = makeEditor(10);
    editor.setParagraphStart(Editor::kRaw, 5, true);  // the pause
    editor.setParagraphStart(1, 7, true);             // w6
    if (isResized) {
      editor.proposeSilenceSize(5, 50);
    } else {
      const Editor::Draft draft = {.erased = {{5, 7}},
                                   .inserted = {{8, {editor.list()[5], editor.list()[6], editor.list()[7]}}}};
      editor.propose(QStringLiteral("tool"), {&draft, 1}, StepKind::Replace);
    }
    EXPECT_EQ(paragraphs(editor), isResized ? "5 8" : "5 7 10") << "its own ones stay";
    editor.settleAll(1, true);
    EXPECT_EQ(paragraphs(editor), "5 7");
    editor.undo();
    editor.settleAll(1, false);
    EXPECT_EQ(paragraphs(editor), "5 7");
  }
}

TEST(Editor, AParagraphOutlivesACutFromThePauseBeforeItThroughItsFirstWord) {
  Editor editor = makeEditor(10);
  editor.setParagraphStart(Editor::kRaw, 6, true);  // w5, behind the silence
  const double pause = double(editor.list().frameOf(5)) / 48000;
  editor.cutTime(1, pause + 0.05, pause + 0.35);
  EXPECT_EQ(textOf(editor), "w0 w1 w2 w3 w4 50 w6 w7 w8 w9 100");
  EXPECT_TRUE(editor.list()[6].is(kParagraphStart));
}

TEST(Editor, AWordThatComesBackTakesItsParagraphWithIt) {
  Editor editor = makeEditor(10);
  editor.setParagraphStart(Editor::kRaw, 1, true);
  const uint64_t opening = editor.list()[1].id, other = editor.list()[3].id;
  const auto paragraphs = [&] {
    QStringList words;
    for (const Unit& unit : unitsOf(editor.list()))
      if (unit.is(kParagraphStart)) words += editor.state().material->text(unit.text);
    return words.join(u' ');
  };
  editor.erase(1, {1, 1});
  ASSERT_EQ(paragraphs(), "w2");
  editor.restoreWords(1, {&opening, 1}, 1, 1);
  EXPECT_EQ(paragraphs(), "w1");
  editor.setParagraphStart(1, 2, true);
  editor.erase(1, {1, 1});
  editor.restoreWords(1, {&opening, 1}, 1, 1);
  EXPECT_EQ(paragraphs(), "w1 w2") << "this one had begun a paragraph before";
  editor.replaceWithUnits(1, {1, 1}, {&other, 1});
  EXPECT_EQ(textOf(editor), "w0 w3 w2 w3 w4 100 w5 w6 w7 w8 w9 100");
  EXPECT_EQ(paragraphs(), "w3 w2") << "what is pasted over a word stands in its place";
  const uint64_t first = editor.list()[2].id;
  editor.copyUnits(1, {&first, 1}, 6);
  EXPECT_EQ(paragraphs(), "w3 w2") << "a copy goes on with the paragraph that it stands in";
  editor.copyUnits(1, {&first, 1}, 1);
  EXPECT_EQ(paragraphs(), "w3 w2 w2") << "but for one between two";

  editor = makeEditor(10);
  editor.setParagraphStart(Editor::kRaw, 1, true);
  const std::vector<uint64_t> moved = {editor.list()[1].id, editor.list()[2].id};
  editor.erase(1, {1, 2});
  editor.copyUnits(1, moved, 5);
  editor.restoreWords(1, moved, 1, 1);
  EXPECT_EQ(textOf(editor), "w0 w1 w2 w3 w4 100 w5 w6 w1 w2 w7 w8 w9 100");
  EXPECT_EQ(paragraphs(), "w1") << "also while they are elsewhere";
}

TEST(Editor, APauseThatIsMovedGoesOnWithWhoeverSpeaksThere) {
  Editor editor = makeEditor(10);
  editor.assignSpeaker(Editor::kRaw, {6, 11}, QStringLiteral("speaker-b"));
  editor.setParagraphStart(1, 5, true);
  const uint64_t pause = editor.list()[5].id;
  editor.copyUnits(1, {&pause, 1}, 7);
  EXPECT_EQ(textOf(editor), "w0 w1 w2 w3 w4 100 w5 w6 100 w7 w8 w9 100");
  EXPECT_EQ(editor.list()[8].speaker, editor.list()[7].speaker);
  EXPECT_FALSE(editor.list()[8].is(kParagraphStart));
}

TEST(Editor, APlaceInTheSoundIsFoundAgainAfterAnEdit) {
  Editor editor = makeEditor(1000);
  const EditList before = editor.list();
  constexpr uint64_t kCut = 600 * kWordFrames + 120 * 4800;  // w600 begins here.
  const auto placeOf = [&](uint64_t frame) { return before.placeIn(editor.list(), frame); };
  editor.erase(Editor::kRaw, {720, 722});
  for (const uint64_t frame : {uint64_t(7), kCut - 1, kCut}) EXPECT_EQ(placeOf(frame), frame);
  EXPECT_EQ(placeOf(kCut + 2 * kWordFrames), kCut) << "what was cut out leads to the seam";
  EXPECT_EQ(placeOf(kCut + 3 * kWordFrames + 5), kCut + 5);
  EXPECT_EQ(placeOf(before.frames()), editor.list().frames());
  EXPECT_EQ(editor.list().placeIn(before, kCut + 5), kCut + 3 * kWordFrames + 5);
  editor.undo();
  editor.proposeText({720, 720}, QStringLiteral("other"));
  EXPECT_EQ(placeOf(kCut + 500), kCut + 500) << "other words for the same sound";
  editor.undo();
  editor.erase(1, {1100, 1100});
  editor.erase(1, {0, 0});
  EXPECT_EQ(placeOf(kCut + 500), kCut + 500 - kWordFrames) << "changes on both sides at once";
  while (!editor.history().undoSteps().empty()) editor.undo();
  editor.cutTime(1, secondsOf(kCut), secondsOf(kCut + 2000));
  EXPECT_EQ(placeOf(kCut + 5000), kCut + 3000) << "behind a cut in its word";
  editor.undo();

  const auto erased = [](uint32_t index) { return Editor::Draft{.erased = {{index, index}}}; };
  editor.propose(QStringLiteral("cut"), std::array{erased(0), erased(720), erased(1100)}, StepKind::Delete);
  EXPECT_EQ(placeOf(kCut + 500), kCut - kWordFrames) << "one of several that are cut at once";
  editor.undo();
  Editor::Draft faster{.erased = {{0, before.size() - 1}}, .inserted = {{before.size(), unitsOf(before)}}};
  for (Unit& unit : faster.inserted[0].units) unit.frames /= 2;
  editor.propose(QStringLiteral("speed"), {&faster, 1}, StepKind::ChangeSpeed);
  EXPECT_EQ(placeOf(kCut + 500), (kCut + 500) / 2) << "the same word, at twice the speed";
}

TEST(Editor, EditsInOneCompoundAreOneStep) {
  Editor editor = makeEditor(6);
  editor.erase(Editor::kRaw, {0, 0});
  editor.beginCompound();
  editor.erase(1, {0, 0});
  editor.addSilence(1, 0, 100);
  editor.endCompound();
  editor.endCompound();
  EXPECT_EQ(editor.history().undoSteps().size(), 2u) << "a second end has nothing to join";
  editor.undo();
  EXPECT_EQ(textOf(editor), "w1 w2 w3 w4 100 w5");
  editor.redo();
  EXPECT_EQ(textOf(editor), "w2 100 w3 w4 100 w5");
}

TEST(Editor, AStepIsTakenBackFromUnderLaterOnesUnlessTheyBuildOnIt) {
  using Edit = std::function<void(Editor&)>;
  const auto erase = [](uint64_t first, uint64_t last) {
    return Edit([=](Editor& editor) { editor.erase(1, {first, last}); });
  };
  const auto proposeErase = [](uint64_t first, uint64_t last) {
    return Edit([=](Editor& editor) { editor.proposeErase({first, last}); });
  };
  const auto proposeText = [](uint64_t word, const char* text) {
    return Edit([=](Editor& editor) { editor.proposeText({word, word}, text); });
  };
  const struct {
    const char* what;
    Edit edit, later;
    QString both, laterAlone;
  } cases[] = {
      {"the word before a later proposal", erase(1, 1), proposeText(1, "x"), "w1 -w3 +x w4 100 w5 w6",
       "w1 w2 -w3 +x w4 100 w5 w6"},
      {"the first word", erase(0, 0), proposeErase(0, 1), "-w2 -w3 w4 100 w5 w6", "w1 -w2 -w3 w4 100 w5 w6"},
      {"the last word", erase(6, 6), erase(0, 4), "w5", "w5 w6"},
      {"words around others",
       [&](Editor& editor) {
         editor.beginCompound();
         for (const uint64_t word : {5, 3, 0}) editor.erase(1, {word, word});
         editor.endCompound();
       },
       proposeText(1, "x"), "w2 -w3 +x 100 w6", "w1 w2 -w3 +x w4 100 w5 w6"},
      {"a text", proposeText(1, "x"), erase(3, 3), "w1 -w2 +x w4 100 w5 w6", "w1 w2 w4 100 w5 w6"},
      {"a pause, and the words on both sides", [](Editor& editor) { editor.resizeSilence(1, 4, 50); },
       [&](Editor& editor) {
         editor.erase(1, {5, 5});
         editor.erase(1, {3, 3});
       },
       "w1 w2 w3 50 w6", "w1 w2 w3 100 w6"},
      {"a copy that was changed since: both go",
       [](Editor& editor) {
         const std::vector<uint64_t> copied = {editor.list()[0].id};
         editor.replaceWithUnits(1, {5, 5}, copied);
       },
       proposeErase(5, 5), "w1 w2 w3 w4 100 -w1 w6", "w1 w2 w3 w4 100 w5 w6"},
  };
  for (const auto& [what, edit, later, both, laterAlone] : cases) {
    SCOPED_TRACE(what);
    Editor editor = makeEditor(7);
    editor.erase(0, {0, 0});
    const QString before = textOf(editor);
    edit(editor);
    const int64_t step = editor.history().undoSteps().back().id;
    later(editor);
    ASSERT_EQ(textOf(editor), both);
    editor.undo(step);
    EXPECT_EQ(textOf(editor), laterAlone);
    while (textOf(editor) != before) editor.undo();
    while (!editor.history().redoSteps().empty()) editor.redo();
    EXPECT_EQ(textOf(editor), both);
    EXPECT_THROW(editor.undo(-1), EngineError);
  }
}

TEST(Editor, AStepIsTakenBackWithWhatCameForItLaterButForWhatOthersBuildOn) {
  for (const bool isBuiltOn : {false, true}) {
    SCOPED_TRACE(isBuiltOn);
    Editor editor = makeEditor(7);
    const auto newestStep = [&] { return editor.history().undoSteps().back().id; };
    editor.erase(0, {0, 0});
    editor.proposeText({0, 0}, QStringLiteral("x"));
    const int64_t first = newestStep();
    editor.erase(1, {3, 3});
    editor.continueCompound(first);
    editor.proposeText({3, 3}, QStringLiteral("y"));
    editor.endCompound();
    const int64_t last = newestStep();
    if (isBuiltOn) editor.settleGroup(1, editor.pendingGroups().front().id, true);
    const QString all = textOf(editor);
    EXPECT_EQ(all, isBuiltOn ? "x w2 -w4 +y 100 w5 w6" : "-w1 +x w2 -w4 +y 100 w5 w6");
    editor.undo(last);
    EXPECT_EQ(textOf(editor), isBuiltOn ? "x w2 w4 100 w5 w6" : "w1 w2 w4 100 w5 w6");
    editor.redo();
    EXPECT_EQ(textOf(editor), all);
    while (!editor.history().undoSteps().empty()) editor.undo();
    EXPECT_EQ(textOf(editor), "w0 w1 w2 w3 w4 100 w5 w6");
  }
}

TEST(Editor, WhatWasTakenBackCanBeMadeAgainAlsoWhenSomethingOlderCame) {
  Editor editor = makeEditor(7);
  editor.erase(0, {0, 0});
  editor.changeMix([](Mix& mix) { mix.masterDb = -3; });
  editor.erase(1, {3, 3});
  editor.erase(1, {0, 0});
  for (int i = 0; i < 3; ++i) editor.undo();
  const auto arrives = [&](uint64_t word, int64_t step) {
    editor.continueCompound(step);
    editor.proposeText({word, word}, QStringLiteral("x"));
    editor.endCompound();
  };
  arrives(1, 0);
  arrives(6, editor.history().undoSteps().back().id);
  EXPECT_EQ(textOf(editor), "w1 -w2 +x w3 w4 100 -w5 +x w6");
  for (int i = 0; i < 3; ++i) editor.redo();
  EXPECT_EQ(textOf(editor), "-w2 +x w3 100 -w5 +x w6");
  EXPECT_EQ(editor.active().mix->masterDb, -3);
  while (!editor.history().undoSteps().empty()) editor.undo();
  EXPECT_EQ(textOf(editor), "w0 w1 w2 w3 w4 100 w5 w6");

  // But not what was about the same words, nor anything that followed it.
  for (int i = 0; i < 3; ++i) editor.redo();
  editor.undo();
  const size_t left = editor.history().redoSteps().size();
  arrives(0, 0);
  EXPECT_LT(editor.history().redoSteps().size(), left);
  editor.erase(1, {4, 4});
  EXPECT_TRUE(editor.history().redoSteps().empty()) << "something new was done";
}

TEST(Editor, PartsOfARequestThatBuildOnEachOtherGoAndLeaveWhatWasEditedBetweenThem) {
  Editor editor = makeEditor(7);
  editor.erase(0, {0, 0});
  editor.proposeText({0, 0}, QStringLiteral("x"));
  const int64_t request = editor.history().undoSteps().back().id;
  editor.erase(1, {3, 3});
  editor.continueCompound(request);
  editor.settleAll(1, true);
  editor.endCompound();
  ASSERT_EQ(textOf(editor), "x w2 w4 100 w5 w6");
  editor.undo(request);
  EXPECT_EQ(textOf(editor), "w1 w2 w4 100 w5 w6");
}

TEST(Editor, NoiseIsSeparatedAndTakenBackInOneCompositionAlone) {
  Editor editor = makeEditor(4);
  editor.erase(Editor::kRaw, {0, 0});
  const uint64_t other = editor.duplicate(1, QStringLiteral("Other"), false);
  const std::vector<PlaceRange> places = placesOf(editor.list(), 0, 3);
  const auto isSeparated = [&] { return editor.unseparatedNoise(places).empty(); };
  EXPECT_EQ(editor.separateNoise(places), 1u);
  EXPECT_EQ(editor.separateNoise(places), 0u);
  EXPECT_EQ(editor.history().undoSteps().back().kind, StepKind::SeparateNoise);
  editor.changeMix([&](Mix& mix) { setLevel(mix.levels.noise, places, PartLevels::kRemoved); });
  EXPECT_EQ(editor.separateNoise(places), 1u) << "what was removed comes back";
  for (const bool isThere : {false, true, false}) {
    editor.undo();
    EXPECT_EQ(isSeparated(), isThere);
  }
  EXPECT_EQ(textOf(editor), "w1 w2 w3");
  editor.redo();
  EXPECT_TRUE(isSeparated());
  editor.activate(other);
  EXPECT_FALSE(isSeparated());
}

TEST(Editor, RestoredUnitsKeepTheirIdsAndWhatIsStillThereBecomesACopy) {
  Editor editor = makeEditor(4);
  editor.erase(Editor::kRaw, {1, 2});
  const uint64_t ids[] = {2, 3, 1};
  editor.restoreWords(1, ids, 1, 1);
  EXPECT_EQ(textOf(editor), "w0 w1 w2 w0 w3");
  EXPECT_EQ(editor.list()[0].id, 5u);
  EXPECT_EQ(editor.list()[1].id, 2u);
  EXPECT_EQ(editor.list()[3].id, 1u);
}

TEST(Editor, AUnitComesBackAsItWasTakenOut) {
  Editor editor = makeEditor(4);
  editor.assignSpeaker(Editor::kRaw, {1, 2}, QStringLiteral("speaker-b"));
  const Unit assigned = editor.list()[1];
  editor.erase(1, {1, 2});
  editor.erase(1, {0, 0});
  const uint64_t id = assigned.id;
  editor.restoreWords(1, {&id, 1}, 0, 0);
  EXPECT_EQ(editor.list()[0], assigned);
  editor.resetRange(1, {0, 0}, {&id, 1});
  EXPECT_EQ(editor.list()[0], editor.state().original[1]) << "unless it is put back to the recording";
}

TEST(Editor, ACorrectedWordTimingHoldsInEveryCompositionAndAfterUndo) {
  Editor editor = makeEditor(12);  // w4 ends at 1.25 s, then comes a silence of 0.1 s.
  editor.erase(Editor::kRaw, {0, 0});
  editor.erase(1, {0, 0});
  const WordTiming timing = editor.retime(2, 0.9, 1.35);
  EXPECT_EQ(textOf(editor), "w2 w3 w4 0 w5 w6 w7 w8 w9 100 w10 w11");
  EXPECT_EQ(timing.left(), WordTiming::Side::WordResized);
  EXPECT_EQ(timing.right(), WordTiming::Side::SilenceEmptied);
  editor.undo();
  EXPECT_EQ(editor.list()[3].frames, 21600u);
  EXPECT_EQ(editor.list()[2].frames, 7200u);
  EXPECT_EQ(editor.state().original.frames(), 12 * kWordFrames + 2 * 4800u);
  EXPECT_EQ(editor.state().material->bornUnit(5)->frames, 21600u);
  EXPECT_THROW(editor.retime(3, 0.5, 1.35), EngineError);
  EXPECT_THROW(editor.retime(3, 1.0, 1.0), EngineError);
}

TEST(Editor, ACorrectedWordTimingTakesNothingFromTheRecording) {
  Editor editor = makeEditor(6);
  const uint64_t frames = editor.list().frames();
  editor.assignSpeaker(Editor::kRaw, {1, 1}, QStringLiteral("speaker-b"));  // w1 gets another id.
  editor.erase(1, {2, 2});
  EXPECT_EQ(editor.timingBounds(1).latestEnd, 3 * kWordFrames) << "w2 is still there in the recording";
  EXPECT_EQ(editor.retime(1, 0.25, 0.6).right(), WordTiming::Side::WordResized);
  EXPECT_EQ(editor.list()[1].frames, 16800u);
  EXPECT_EQ(editor.state().original.frames(), frames);
  EXPECT_EQ(editor.state().original[1].frames, 16800u);

  const uint64_t last = editor.list().size() - 1;
  const uint64_t soundEnd = editor.state().material->source(1).frames;
  editor.retime(last, 1.4, 1000);
  EXPECT_EQ(uint64_t(editor.list()[last].start) + editor.list()[last].frames, soundEnd);
}

TEST(Editor, ACorrectedWordTimingHoldsForFasterWords) {
  Editor editor = makeEditor(6);
  std::vector<Unit> faster = {editor.list()[1], editor.list()[2]};
  for (Unit& word : faster) word.setPace({130});
  const Editor::Draft draft = {{{1, 2}}, {{3, faster}}};
  editor.propose(QStringLiteral("change_speed"), {&draft, 1}, StepKind::ChangeSpeed);
  editor.settleAll(Editor::kRaw, true);
  for (const auto& [seconds, frames] : {std::pair(0.6, 16800), {0.4, 7200}, {0.5, 12000}}) {
    editor.retime(1, 0.25, seconds);
    const Unit first = editor.list()[1], second = editor.list()[2];
    EXPECT_NEAR(first.frames, frames / 1.3, 3);
    EXPECT_EQ(first.start + first.frames, second.start) << "the next one gives way, or takes the rest";
    EXPECT_NEAR(second.soundEnd(), 3 * kWordFrames, 3);
    EXPECT_NEAR(editor.state().original[1].frames, frames, 3);
  }
}

TEST(Editor, ALengthenedSilenceDoesNotReachIntoTheNextWord) {
  Editor editor = makeEditor(6);
  editor.resizeSilence(Editor::kRaw, 5, 500);
  EXPECT_EQ(editor.list()[5].frames, 24000u);
  EXPECT_EQ(editor.list()[5].recordedFrames(), 4800u);
  EXPECT_THROW(editor.resizeSilence(1, 0, 500), EngineError);
  editor.proposeSilenceSize(5, 0);
  EXPECT_THROW(editor.resizeSilence(1, 5, 300), EngineError) << "nobody would see it";
}

TEST(Editor, ACutBesideTheBordersOfWordsLeavesNoTextWithoutItsWord) {
  Editor editor = makeEditor(10);
  editor.cutTime(Editor::kRaw, 0.29, 0.96);
  EXPECT_EQ(textOf(editor), "w0 40 40 w4 100 w5 w6 w7 w8 w9 100") << "w1 to w3 are gone but for 40 ms";
  const uint64_t gone = 2;
  editor.restoreWords(1, {&gone, 1}, 1, 1);
  EXPECT_EQ(textOf(editor), "w0 w1 40 w4 100 w5 w6 w7 w8 w9 100") << "and can come back, whole";
  editor.undo();
  editor.cutTime(1, 0.15, 0.25);
  EXPECT_EQ(textOf(editor), "w0 40 40 w4 100 w5 w6 w7 w8 w9 100") << "more of w0 is heard than not";
  editor.cutTime(1, 0.1, 0.15);
  EXPECT_EQ(textOf(editor), "100 40 40 w4 100 w5 w6 w7 w8 w9 100") << "of the word, not of what was left";
}

TEST(Editor, WhatACutTookComesBackAsItWas) {
  struct Case {
    double start, end;
    std::vector<uint64_t> missing;  ///< words that the text lacks
    uint64_t at;
  };
  for (const Case& cut : {
           Case{0.29, 0.96, {2, 3, 4}, 3},          // Little is left of w1 and w3.
           Case{0.40, 0.85, {3}, 2},                // Most of them is.
           Case{1.04, 1.45, {5}, 5},                // w4 goes, with the pause behind it.
           Case{1.30, 1.75, {7, 8}, 7},             // from the middle of that pause
           Case{1.15, 2.54, {7, 8, 9, 10, 11}, 6},  // from w4 to the end of w9, beside which a pause stays
       }) {
    Editor editor = makeEditor(10);
    editor.cutTime(Editor::kRaw, cut.start, cut.end);
    editor.restoreWords(1, cut.missing, cut.at, cut.at);
    EXPECT_TRUE(unitsOf(editor.list()) == unitsOf(editor.state().original))
        << cut.start << ": " << textOf(editor).toStdString();
  }
  // Two speakers' words come back one after the other.
  for (const bool isInOrder : {true, false}) {
    Editor editor = makeEditor(10);
    editor.cutTime(Editor::kRaw, 0.29, 0.96);
    const std::vector<uint64_t> first = {2}, second = {3, 4};
    if (isInOrder) editor.restoreWords(1, first, 3, 3);
    editor.restoreWords(1, second, 3, 3);
    if (!isInOrder) editor.restoreWords(1, first, 2, 2);
    EXPECT_TRUE(unitsOf(editor.list()) == unitsOf(editor.state().original)) << textOf(editor).toStdString();
  }
  Editor twoTurns = makeEditor(10);
  twoTurns.cutTime(Editor::kRaw, 0.40, 0.96);  // Little is left, and only of the second speaker's word.
  for (const uint64_t missing : {3, 4}) twoTurns.restoreWords(1, {&missing, 1}, missing, missing);
  EXPECT_TRUE(unitsOf(twoTurns.list()) == unitsOf(twoTurns.state().original))
      << textOf(twoTurns).toStdString();
  // What was cut before, or said of it since, stays so.
  Editor editor = makeEditor(10);
  editor.cutTime(Editor::kRaw, 0.47, 0.5);
  editor.cutTime(1, 0.4, 0.8);
  editor.assignSpeaker(1, {1, 1}, QStringLiteral("speaker-b"));
  const Unit cut = editor.list()[1];
  const uint64_t missing = 3;
  editor.restoreWords(1, {&missing, 1}, 2, 2);
  EXPECT_EQ(editor.list()[1].frames, 10560u);
  EXPECT_EQ(editor.list()[1].speaker, cut.speaker);
}

TEST(Editor, PausesThatWentAlongComeBackWithTheirWords) {
  const std::vector<uint64_t> word = {5};  // w4, before a pause
  const struct {
    const char *what, *text;
    std::function<void(Editor&)> cut;
    uint64_t at = 4;
  } cases[] = {
      {"with it", "w0 w1 w2 w3 w4 100 w5 w6 w7 w8 w9 100", [](Editor& editor) { editor.erase(1, {4, 5}); }},
      {"before it, by itself", "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9 100",
       [](Editor& editor) {
         editor.erase(1, {5, 5});
         editor.erase(1, {4, 4});
       }},
      {"for a shorter one, in the same review", "w0 w1 w2 w3 w4 50 w5 w6 w7 w8 w9 100",
       [](Editor& editor) {
         editor.proposeSilenceSize(5, 50);
         editor.proposeErase({4, 4});
         editor.settleAll(1, true);
       }},
      {"to another place", "w0 w4 100 w1 w2 w3 w4 100 w5 w6 w7 w8 w9 100",
       [](Editor& editor) {
         const std::vector<uint64_t> moved = {5, 6};
         editor.erase(1, {4, 5});
         editor.copyUnits(1, moved, 0);
       },
       6},
      {"with it, from where it had been moved", "w0 w1 w2 w3 w4 100 w5 w6 w7 w8 w9 100",
       [&](Editor& editor) {
         editor.erase(1, {4, 4});
         editor.copyUnits(1, word, 9);  // behind w9
         editor.erase(1, {10, 11});
       }},
  };
  for (const auto& [what, text, cut, at] : cases) {
    Editor editor = makeEditor(10);
    editor.createComposition({});
    cut(editor);
    editor.restoreWords(1, word, at, at);
    EXPECT_EQ(textOf(editor), text) << what;
  }
}

TEST(Editor, WordsComeBackInAnyOrderAsTheyStoodBesideEachOther) {
  Editor editor = makeEditor(10);
  for (const uint32_t start : {4, 6}) editor.setParagraphStart(Editor::kRaw, start, true);
  const std::vector<Unit> whole = unitsOf(editor.list());
  editor.erase(1, {4, 4});  // w4: the pause behind it begins the paragraph, and w5 none.
  editor.erase(1, {5, 6});
  const std::vector<uint64_t> first = {5}, second = {7, 8};
  editor.restoreWords(1, first, 4, 4);
  editor.restoreWords(1, second, 6, 6);
  EXPECT_TRUE(unitsOf(editor.list()) == whole);
}

TEST(Editor, WhatWasSetSinceWordsWentStaysWhenTheyComeBack) {
  for (const bool isProposed : {false, true}) {
    Editor editor = makeEditor(10);
    const std::vector<uint64_t> words = {4, 5};  // w3 and w4
    editor.erase(Editor::kRaw, {3, 4});
    if (isProposed) {
      editor.proposeSilenceSize(3, 50);
      editor.settleAll(1, true);
    } else {
      editor.resizeSilence(1, 3, 50);
    }
    editor.setParagraphStart(1, 4, true);
    editor.restoreWords(1, words, 3, 3);
    EXPECT_EQ(textOf(editor), "w0 w1 w2 w3 w4 50 w5 w6 w7 w8 w9 100");
    EXPECT_TRUE(editor.list()[6].is(kParagraphStart));
  }
}

TEST(Editor, APauseIsBackInItsPlaceOnceItsWordsAre) {
  Editor editor = makeEditor(10);
  editor.createComposition({});
  const auto move = [&](uint32_t from, uint32_t to) {
    const uint64_t word = editor.list()[from].id;
    editor.erase(1, {from, from});
    editor.copyUnits(1, {&word, 1}, to - 1);
  };
  move(7, 5);  // w6 before the pause behind w4
  move(4, 6);  // w4 behind it
  ASSERT_EQ(textOf(editor), "w0 w1 w2 w3 w6 100 w4 w5 w7 w8 w9 100");
  const uint64_t moved = editor.list()[4].id;
  editor.restoreWords(1, {&moved, 1}, 8, 8);
  editor.restoreWords(1, {}, 4, 5);
  EXPECT_EQ(textOf(editor), "w0 w1 w2 w3 w4 100 w5 w6 w7 w8 w9 100");
}

TEST(Editor, APauseThatAPassageTookAlongStaysWhenThatIsTakenBack) {
  Editor editor = makeEditor(10);
  editor.createComposition({});
  const auto move = [&](uint32_t first, uint32_t last, uint32_t behind) {
    std::vector<uint64_t> units;
    for (uint32_t i = first; i <= last; ++i) units.push_back(editor.list()[i].id);
    editor.erase(1, {first, last});
    editor.copyUnits(1, units, behind);
  };
  move(8, 8, 4);  // w7 and w8 to both sides of the pause behind w4
  move(9, 9, 6);
  move(5, 7, 8);  // and away with it
  ASSERT_EQ(textOf(editor), "w0 w1 w2 w3 w4 w5 w6 w9 100 w7 100 w8");
  const std::vector<uint64_t> words = {editor.list()[9].id, editor.list()[11].id};
  editor.restoreWords(1, {}, 9, 12);
  EXPECT_EQ(textOf(editor), "w0 w1 w2 w3 w4 100 w5 w6 w9 100");
  editor.restoreWords(1, words, 8, 8);
  EXPECT_EQ(textOf(editor), "w0 w1 w2 w3 w4 100 w5 w6 w7 w8 w9 100");
}

TEST(Editor, WhatIsLeftOfACopyStaysWhenItsOriginalComesBack) {
  Editor editor = makeEditor(4);
  const uint64_t original = editor.list()[1].id;
  editor.copyUnits(Editor::kRaw, {&original, 1}, 0);
  editor.cutTime(1, 0.3, 0.5);
  editor.addSilence(1, 1, 100);
  ASSERT_EQ(textOf(editor), "w0 50 100 w1 w2 w3");
  editor.removeUnit(1, original);
  editor.restoreWords(1, {&original, 1}, 3, 3);
  EXPECT_EQ(textOf(editor), "w0 50 100 w1 w2 w3");
}

TEST(Editor, WhatACutLeavesOnBothSidesIsOneWord) {
  Editor editor = makeEditor(3);
  editor.cutTime(Editor::kRaw, 0.3, 0.4);
  EXPECT_EQ(textOf(editor), "w0 w1 w2");
  EXPECT_EQ(editor.list().frames(), 3 * kWordFrames - 4800);
  editor.cutTime(1, 0.26, 0.28);  // before the first cut
  EXPECT_EQ(textOf(editor), "w0 w1 w2");
  const std::vector<PlaceRange> heard = placesOf(editor.list(), 1, 2);
  const auto place = [](uint32_t start, uint32_t end) {
    return PlaceRange{placeIn(1, start), placeIn(1, end)};
  };
  EXPECT_EQ(heard, (std::vector{place(12000, 12480), place(13440, 14400), place(19200, 24000)}));
  editor.cutTime(1, 0.27, 0.29);
  EXPECT_EQ(textOf(editor), "w0 10 10 90 w2") << "less than half of it";
}

TEST(Editor, APauseBehindTheFirstWordsOfATurnBeginsIt) {
  Editor editor = makeEditor(12);
  editor.setParagraphStart(Editor::kRaw, 4, true);  // w4, before the pause
  const uint64_t opening = editor.list()[4].id;
  const auto paragraphs = [&] {
    QStringList begins;
    for (uint32_t i = 0; i < editor.list().size(); ++i)
      if (editor.list()[i].is(kParagraphStart)) begins += QString::number(i);
    return begins.join(u' ');
  };
  editor.erase(1, {4, 4});
  EXPECT_EQ(paragraphs(), "4") << "the pause";
  editor.restoreWords(1, {&opening, 1}, 4, 4);
  EXPECT_EQ(paragraphs(), "4") << "the word";
  EXPECT_EQ(editor.list()[4].id, opening);
  editor.setParagraphStart(1, 6, true);  // w5, behind it
  editor.erase(1, {4, 4});
  EXPECT_EQ(paragraphs(), "4") << "no pause stands alone";
  editor.restoreWords(1, {&opening, 1}, 4, 4);
  EXPECT_EQ(paragraphs(), "4 6");

  editor.setParagraphStart(1, 10,
                           true);  // w9, the last sentence before another speaker, and the pause behind it
  editor.assignSpeaker(1, {12, 13}, QStringLiteral("speaker-b"));
  editor.erase(1, {10, 10});
  EXPECT_EQ(paragraphs(), "4 6") << "no pause stands alone at a turn's end";
}

TEST(Editor, ThePauseBehindATurnGoesWithAllOfItsWords) {
  Editor editor = makeEditor(15);
  editor.createComposition({});
  editor.assignSpeaker(1, {6, 11}, QStringLiteral("speaker-b"));  // w5 to w9, and the pause behind them
  const std::vector<Unit> whole = unitsOf(editor.list());
  const std::vector<uint64_t> words = {7, 8, 9, 10, 11};
  editor.erase(1, {6, 8});
  EXPECT_EQ(textOf(editor), "w0 w1 w2 w3 w4 100 w8 w9 100 w10 w11 w12 w13 w14 100");
  editor.erase(1, {6, 7});
  EXPECT_EQ(textOf(editor), "w0 w1 w2 w3 w4 100 w10 w11 w12 w13 w14 100");
  editor.restoreWords(1, words, 6, 6);
  EXPECT_TRUE(unitsOf(editor.list()) == whole) << textOf(editor).toStdString();
}

TEST(Editor, APassageThatHadThousandsOfSmallCutsComesBackAtOnce) {
  Editor editor = makeEditor(20000);
  editor.createComposition({});
  const std::vector<Unit> whole = unitsOf(editor.list());
  std::vector<uint64_t> words;
  for (uint32_t i = 9000; i < 18000; ++i)
    if (!whole[i].is(kSilence)) words.push_back(whole[i].id);
  const std::clock_t start = std::clock();
  for (uint32_t i = 0; i < 1900; ++i) {
    const uint32_t unit = *editor.list().indexOf(words[i * 3 + 1]);
    const double place = secondsOf(editor.list().frameOf(unit));
    if (i % 2 == 0) editor.erase(1, {unit, unit});
    if (i % 2 == 1) editor.cutTime(1, place + 0.02, place + 0.43);
  }
  editor.erase(1, {9000, *editor.list().indexOf(whole[18000].id) - 1});
  const std::clock_t cut = std::clock();
  editor.restoreWords(1, words, 9000, 9000);
  EXPECT_LT(std::clock() - cut, 3 * (cut - start));
  EXPECT_TRUE(unitsOf(editor.list()) == whole);
}

TEST(Editor, AddedMusicKeepsItsPlaceAgainstTheSpeech) {
  Editor editor = makeEditor(20);
  editor.createComposition(QStringLiteral("Cut"));
  const auto startOf = [&](uint64_t unit) {
    return secondsOf(editor.list().frameOf(*editor.list().indexOf(unit)));
  };
  const auto music = [&]() -> const MusicClip& { return editor.active().mix->music[0]; };
  const uint64_t word = editor.list()[13].id, second = editor.list()[14].id;
  editor.changeMixes([&](Mix& mix) {
    mix.music.push_back({.id = QStringLiteral("m"), .timelineStart = startOf(word) + 0.1, .sourceOut = 10});
  });
  const double before = music().timelineStart;
  const auto distance = [&] { return music().timelineStart - startOf(word); };
  editor.erase(1, {2, 4});
  EXPECT_NEAR(distance(), 0.1, 1e-9);
  editor.addSilence(1, 0, 700);
  editor.cutTime(1, 0.3, 0.9);
  editor.moveUnit(1, editor.list()[editor.list().size() - 1].id, 0);
  EXPECT_NEAR(distance(), 0.1, 1e-9);
  EXPECT_NE(music().timelineStart, before);

  // Its word goes, then more before it; all come back.
  const double there = music().timelineStart;
  editor.erase(1, {*editor.list().indexOf(word), *editor.list().indexOf(word)});
  EXPECT_NEAR(music().timelineStart, there - 0.1, 1e-9) << "where the word was";
  editor.erase(1, {1, 1});
  EXPECT_NEAR(music().timelineStart, startOf(second), 1e-9);
  while (!editor.history().undoSteps().empty()) editor.undo();
  EXPECT_NEAR(music().timelineStart, before, 1e-9);

  editor.changeMix([](Mix& mix) { mix.music[0].moveTo(0.6); });  // under w2
  editor.erase(1, {0, 1});
  EXPECT_NEAR(music().timelineStart, 0.1, 1e-9);
  editor.undo();
  EXPECT_NEAR(music().timelineStart, 0.6, 1e-9) << "a step of the words takes no music back, only along";

  // A cut inside the word above it, before and around its beginning.
  editor.cutTime(1, 0.52, 0.57);
  EXPECT_NEAR(music().timelineStart, 0.55, 1e-9);
  editor.cutTime(1, 0.53, 0.56);
  EXPECT_NEAR(music().timelineStart, 0.53, 1e-9);
  editor.undo();
  editor.undo();
  EXPECT_NEAR(music().timelineStart, 0.6, 1e-9);

  // Other words for those above it leave the sound alone, and so the music.
  for (const bool isTaken : {false, true}) {
    const Editor::GroupId group = editor.proposeText({1, 3}, QStringLiteral("few words"));
    EXPECT_NEAR(music().timelineStart, 0.6, 1e-9) << "they wait";
    editor.settleGroup(*group, isTaken);
    EXPECT_NEAR(music().timelineStart, 0.6, 1e-9) << isTaken;
  }

  // The same words twice as fast.
  const uint32_t size = editor.list().size();
  Editor::Draft faster{.erased = {{0, size - 1}}, .inserted = {{size, unitsOf(editor.list())}}};
  for (Unit& unit : faster.inserted[0].units) unit.frames /= 2;
  const uint64_t group = editor.propose(QStringLiteral("speed"), {&faster, 1}, StepKind::ChangeSpeed)[0];
  editor.settleGroup(group, true);
  EXPECT_NEAR(music().timelineStart, 0.3, 1e-9);
  editor.undo();
  editor.undo();
  EXPECT_NEAR(music().timelineStart, 0.6, 1e-9);
}

TEST(Editor, MusicThatLiesApartIsNotLaidOverEachOther) {
  Editor editor = makeEditor(20);
  editor.createComposition(QStringLiteral("Cut"));
  const auto add = [&](double start, double seconds) {
    editor.changeMix([&](Mix& mix) {
      mix.music.push_back(
          {.id = QString::number(mix.music.size()), .timelineStart = start, .sourceOut = seconds});
    });
  };
  add(2, 1);
  add(0, 1);
  add(2.5, 1);  // Somebody wants to hear it together with the first.
  const auto starts = [&] {
    std::vector<uint64_t> frames;
    for (const MusicClip& clip : editor.active().mix->music) frames.push_back(frameAt(clip.timelineStart));
    return frames;
  };
  const std::vector<uint64_t> before = starts();
  editor.cutTime(1, 0.5, 1.8);
  EXPECT_EQ(starts(), (std::vector<uint64_t>{48000, 0, 57600}));
  editor.cutTime(1, 0.2, 0.4);
  EXPECT_EQ(starts(), (std::vector<uint64_t>{48000, 0, 48000}));
  for (int i = 0; i < 2; ++i) editor.undo();
  EXPECT_EQ(starts(), before);
}

}  // namespace
}  // namespace engine
