// A recording gets another mix of its tracks: the edit follows.
#include <gtest/gtest.h>

#include "engine/edit/sound/edit_sound.h"
#include "engine/project/project_content.h"
#include "engine/project/sound_file.h"
#include "engine/speech/speech_plan.h"
#include "testing/temporary_folder.h"

namespace engine {
namespace {

struct OtherMix : testing::Test {
  /// A second of noise, in two channels.
  std::filesystem::path noise(const char* name, float gain) const {
    const std::filesystem::path path = folder.path(QLatin1String(name)).toStdString();
    std::vector<float> samples(2 * kWorkingRate);
    // The value depends only on the index and the gain, so the same call writes the same file
    // again and another gain gives the same noise at another level. The factor beside the gain
    // stays within 1001/2000, about a half, so a gain of 1 can't clip.
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = gain * float(int(i * 7919 % 2003) - 1001) / 2000;
    std::string bytes(kWavHeaderBytes + kWorkingRate * kWorkingFrameBytes + 2, 0);
    std::ranges::copy(makeWavHeader({}, kWorkingRate), bytes.begin());
    packSamples(samples.data(), samples.size(), 3, reinterpret_cast<uint8_t*>(&bytes[kWavHeaderBytes]));
    replaceFile(path, bytes);
    return path;
  }
  ProjectPlace place(const char* audio) const {
    return {folder.path().toStdString(), QString::fromLatin1(audio)};
  }

  const TemporaryFolder folder;
};

// Mean power over both channels: half the amplitude is a quarter of the power, and 10 *
// log10(0.25) = -6.02. Pure silence would give minus infinity.
double decibels(const EditSound& sound, const Unit& unit, uint64_t at) {
  std::vector<float> samples(unit.frames * 2);
  sound.read(int64_t(at), unit.frames, samples.data());
  double power = 0;
  for (const float sample : samples) power += sample * sample;
  return 10 * std::log10(power / double(samples.size()));
}

TEST_F(OtherMix, ReachesWordsThatWereSpedUpOrSpokenAnew) {
  Transcript transcript{"en", 1000, {"a"}, {}};
  for (int i = 0; i < 5; ++i) transcript.words.append({"word", i * 200, i * 200 + 200, 0, 1});
  replaceFile(folder.path("words.json").toStdString(), transcript.toFile().toStdString());
  ProjectContent content =
      importRecording(noise("first.wav", 1), folder.path("words.json").toStdString(), place("first"));
  Editor& editor = content.editor;
  Material& material = *editor.state().material;

  Unit faster = editor.list()[0], softer = editor.list()[1];
  faster.setPace({150});
  softer.isSoft = 1;
  // The id matches the file name: write() finds take.wav in the folder and leaves it alone, and
  // loading looks for it there by its id.
  Source speech = {.id = "take",
                   .unitsId = "units",
                   .name = "0",
                   .isImported = true,
                   .sound = openSound(noise("take.wav", 0.5))};
  speech.frames = speech.sound->frames();
  // The fourth word is the recorded neighbour. Its level now is what levelSpeech() compares with
  // after another mix was loaded.
  speech.beside.set(placesOf(editor.list(), 3, 4).front(), {});
  speech.besideDb = *loudnessOf(speech.beside, material);
  const Unit spoken = {.source = material.addSource(speech), .frames = 9600, .text = editor.list()[2].text};
  const Editor::Draft draft = {{{0, 2}}, {{3, {faster, softer, spoken}}}};
  editor.propose("a", {&draft, 1}, StepKind::Other);
  editor.settleAll(0, true);
  const WireList<SavedFile> files = ProjectSave(content).write();

  // Both calls load the same saved project; "first" is the id it was imported with, so only
  // "second" counts as another mix. The project file is the last one because write() appends it
  // after the sounds.
  const auto levels = [&](const std::filesystem::path& audio, const char* id) {
    const ProjectContent loaded = loadProject(files.last().path.toStdString(), audio, {}, place(id));
    const EditSound sound(loaded.editor.snapshot());
    std::vector<double> levels;
    loaded.editor.list().forEach(
        0, 5, [&](const Unit& unit, uint32_t, uint64_t at) { levels.push_back(decibels(sound, unit, at)); });
    return levels;
  };
  const std::vector before = levels(noise("first.wav", 1), "first");
  const std::vector after = levels(noise("second.wav", 0.5), "second");
  ASSERT_EQ(after.size(), 5u);
  // The recorded words follow by their audio. The take's file is the same in both runs, so the
  // third word gets there only by the gain that levelSpeech() sets.
  for (size_t word = 0; word < 5; ++word) EXPECT_NEAR(after[word] - before[word], -6.02, 0.01) << word;
  EXPECT_NEAR(before[2] - before[3], -6.02, 0.1) << "as it was spoken";
}

}  // namespace
}  // namespace engine
