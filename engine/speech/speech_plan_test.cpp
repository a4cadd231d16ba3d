#include "engine/speech/speech_plan.h"

#include <gtest/gtest.h>

#include "engine/edit/words/spoken_units.h"
#include "engine/media/engine_error.h"
#include "engine/speech/takes.h"
#include "testing/temporary_folder.h"

namespace engine {
namespace {

/// Words of half a second; "|" is a silence, and a word in capitals is another speaker's.
Editor editorOf(const QString& text, std::shared_ptr<const WavReader> sound = {}) {
  const auto material = std::make_shared<Material>();
  const uint32_t source =
      material->addSource({.id = QStringLiteral("r"), .frames = 48'000'000, .sound = std::move(sound)});
  const uint16_t ann = material->speakerNumber("ann"), ben = material->speakerNumber("ben");
  std::vector<Unit> units;
  for (const QString& word : text.split(u' ')) {
    Unit unit = {.source = source, .start = uint32_t(units.size()) * 24000, .frames = 24000, .speaker = ann};
    if (word == u"|")
      unit.set(kSilence, true);
    else
      unit.text = material->textNumber(word);
    if (word.size() > 1 && word == word.toUpper()) unit.speaker = ben;
    units.push_back(material->addUnit(unit));
  }
  return Editor(material, EditList::of(units));
}

/// The edit after the plan, with the new speech in brackets and what is deleted left out.
QString outcomeOf(Editor& editor, const SpeechPlan& plan) {
  Material& material = *editor.state().material;
  Editor::Draft draft = plan.draft;
  if (!plan.request.text.isEmpty())
    draft.inserted.push_back({plan.place, {{.text = material.textNumber('[' + plan.request.text + ']')}}});
  editor.propose("replace_with_voice", {&draft, 1}, StepKind::Inpaint);
  QStringList words;
  editor.list().forEach(0, editor.list().size(), [&](const Unit& unit, uint32_t, uint64_t) {
    if (!unit.is(kPendingDelete)) words += unit.is(kSilence) ? "|" : material.text(unit.text);
  });
  return words.join(u' ');
}

TEST(SpeechPlan, OnlyWhatDiffersIsSpoken) {
  const struct {
    const char* text;
    const char* result;
    int replaced;
  } cases[] = {{"We saw nine birds today.", "So. We saw [nine] birds | today. Then home", 1},
               {"we saw birds", "So. we saw [birds] Then home", 3},
               {"We saw ten, today!", "So. We saw ten, | today! Then home", 1},
               {"We saw ten very old birds today.", "So. We saw ten [very old] birds | today. Then home", 0},
               {"We saw ten birds today.", "So. [We saw ten birds today.] Then home", 5},
               {"we saw ten birds today!", "So. we saw ten birds | today! Then home", 0},
               {"They left", "So. [They left] Then home", 5}};
  for (const auto& [text, result, replaced] : cases) {
    Editor editor = editorOf("So. We saw ten birds | today. Then home");
    const auto plan = planSpeech(editor, {1, 6}, text);
    ASSERT_TRUE(plan);
    EXPECT_EQ(plan->replacedWords, uint32_t(replaced)) << text;
    EXPECT_EQ(outcomeOf(editor, *plan).toStdString(), result) << text;
  }
}

TEST(SpeechPlan, APauseGivesWayToWords) {
  Editor editor = editorOf("One two | | three");
  const auto plan = planSpeech(editor, {2, 3}, "and a half").value();
  EXPECT_EQ(editor.state().material->speaker(plan.like.speaker), "ann");
  EXPECT_EQ(plan.request.before, "One two");
  EXPECT_EQ(plan.request.after, "three");
  EXPECT_EQ(outcomeOf(editor, plan), "One two [and a half] three");
}

TEST(SpeechPlan, TellsTheSentenceAroundAndTheSpeakersOwnWords) {
  const Editor editor = editorOf("One. two three NO four five | six seven. eight");
  const auto plan = planSpeech(editor, {4, 4}, "fourth").value();
  EXPECT_EQ(plan.request.before, "two three NO");
  EXPECT_EQ(plan.request.after, "five six seven.");
  EXPECT_EQ(plan.around.size(), 7);  // All but the other speaker's and the replaced one.
  EXPECT_EQ(editor.state().material->speaker(plan.like.speaker), "ann");
  EXPECT_THROW(planSpeech(editor, {4, 4}, QString(1001, u'a')), EngineError);
  EXPECT_THROW(planSpeech(editor, {4, 4}, " "), EngineError);
  EXPECT_THROW(planSpeech(editor, {4, 99}, "a"), EngineError);
}

TEST(SpeechPlan, TellsHowTheOldWordsWereSaid) {
  // Each word has a value of its own.
  const TemporaryFolder folder;
  const std::filesystem::path file = folder.path("r.wav").toStdString();
  constexpr uint32_t kWord = kWorkingRate / 2, kWords = 5;
  std::vector<float> samples(size_t(2) * kWord * kWords);
  for (size_t i = 0; i < samples.size(); ++i) samples[i] = 0.1f * float(i / 2 / kWord);
  std::string bytes(kWavHeaderBytes + samples.size() * 3 + 2, 0);
  std::ranges::copy(makeWavHeader({}, samples.size() / 2), bytes.begin());
  packSamples(samples.data(), samples.size(), 3, reinterpret_cast<uint8_t*>(&bytes[kWavHeaderBytes]));
  replaceFile(file, bytes);

  Editor editor = editorOf("zero one two three four", std::make_shared<WavReader>(file));
  Material& material = *editor.state().material;
  const auto expectOld = [&](const SpeechPlan& plan, int first, int last) {
    const SpeechRequest request = withSound(plan, material, {0});
    EXPECT_EQ(request.oldWords.second - request.oldWords.first, (last - first + 1) * 500);
    const auto valueAt = [&](qint64 ms) {
      qint16 value = 0;
      std::memcpy(&value, request.old.constData() + ms * 96, sizeof value);
      return std::lround(value / 3276.7);
    };
    EXPECT_EQ(valueAt(request.oldWords.first), first);
    EXPECT_EQ(valueAt(request.oldWords.second - 1), last);
    EXPECT_EQ(request.old.size() / 96, (std::min(last + 1, 4) - std::max(first - 1, 0) + 1) * 500);
  };
  expectOld(*planSpeech(editor, {4, 4}, "fourth"), 4, 4);
  expectOld(*planSpeech(editor, {0, 1}, "first"), 0, 1);
  const SpeechPlan plan = *planSpeech(editor, {2, 2}, "second");
  expectOld(plan, 2, 2);

  // So it is for a later take.
  const uint32_t take = material.addSource({.name = "0", .isImported = true, .frames = kWord});
  Editor::Draft draft = plan.draft;
  draft.inserted.push_back(
      {plan.place, {{.source = take, .frames = kWord, .text = material.textNumber("second")}}});
  const uint64_t group = editor.propose("a", {&draft, 1}, StepKind::Inpaint).front();
  expectOld(planAnotherTake(editor, group), 2, 2);

  // And for a word that is spoken anew once more, alone or with others.
  editor.settleGroup(group, true);
  expectOld(*planSpeech(editor, {2, 2}, "other"), 2, 2);
  expectOld(*planSpeech(editor, {2, 3}, "some others"), 2, 3);
}

TEST(Takes, BelongToWhatACorrectionHasSpoken) {
  Editor editor = editorOf("One two | three four");
  Material& material = *editor.state().material;
  const auto isOffered = [&](const std::vector<std::pair<uint32_t, uint32_t>>& erased,
                             const std::vector<Unit>& inserted) {
    const Editor::Draft draft = {erased, {{erased.back().second + 1, inserted}}};
    const uint64_t group = editor.propose("a", {&draft, 1}, StepKind::Inpaint).front();
    const auto span = spokenBy(group, editor.list(), material);
    Takes takes;
    if (span) {
      EXPECT_EQ(planAnotherTake(editor, group).request.text, "second");
      EXPECT_EQ(takes.of(group, editor).replacedWords, 1u);
    }
    editor.settleGroup(group, true);
    return span.has_value();
  };
  // Such a sound was made for words at another speed, and held the pauses between them.
  const uint32_t faster = material.addSource({.isImported = true, .frames = 48000});
  std::vector<Unit> sentence;
  for (uint32_t i = 0; i < 3; ++i) {
    sentence.push_back(editor.list()[i]);
    sentence.back().source = faster;
    sentence.back().start = i * 12000;
  }
  EXPECT_FALSE(isOffered({{0, 2}}, sentence));

  const uint32_t take = material.addSource({.name = "0", .isImported = true, .frames = 24000});
  const Unit spoken = {.source = take, .frames = 24000, .text = material.textNumber("second")};
  EXPECT_TRUE(isOffered({{1, 1}}, {spoken}));

  // Corrected once more, but only in writing.
  Unit renamed = editor.list()[1], beside = editor.list()[3];
  renamed.text = beside.text = material.textNumber("other");
  EXPECT_FALSE(isOffered({{1, 1}, {3, 3}}, {renamed, beside}));
}

TEST(Takes, WordsShareTheWholeSound) {
  Material material;
  const uint32_t source = material.addSource({.frames = 48000});
  const auto units = unitsOf({{"-", 0, 0}, {"one", 20, 300}, {"...", 300, 300}, {"two", 400, 990}}, source,
                             material, {.speaker = 3, .gainDb = 2});
  ASSERT_EQ(units.size(), 2);
  EXPECT_EQ(material.text(units[0].text), "- one ...");
  EXPECT_EQ(units[0].start, 0u);
  EXPECT_EQ(units[0].frames, units[1].start);
  EXPECT_EQ(units[1].start + units[1].frames, 48000u);
  EXPECT_EQ(units[1].speaker, 3);
  EXPECT_EQ(units[1].gainDb, 2);
}

}  // namespace
}  // namespace engine
