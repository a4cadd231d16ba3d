#include "engine/tools/sound_tools.h"

#include <cmath>

#include "core/values/new_id.h"
#include "engine/edit/sound/edit_sound.h"
#include "engine/media/stretcher.h"

namespace engine {

namespace {

constexpr size_t kPart = 4800;
constexpr uint32_t kSampleBytes = kWorkingFrameBytes / kWorkingChannels;

/// The words that may get another sound, in runs of one speaker without anything between them.
std::vector<std::vector<Unit>> freeRuns(const HeardEdit& edit, const Stretch& target,
                                        ToolPlan* plan = nullptr) {
  std::vector<std::vector<Unit>> runs;
  bool isOpen = false;
  edit.list().forEach(target.first, target.last + 1, [&](const Unit& unit, uint32_t, uint64_t) {
    const bool isFree = unit.group == 0 && !unit.is(kMusic) && unit.frames > 0;
    if (!isFree && plan != nullptr && !unit.is(kPendingDelete)) {
      plan->skippedPending += unit.group != 0;
      plan->skippedMusic += unit.group == 0 && unit.is(kMusic);
    }
    if (isFree && (!isOpen || runs.back().back().speaker != unit.speaker)) runs.emplace_back();
    if (isFree) runs.back().push_back(unit);
    isOpen = isFree;
  });
  return runs;
}

/// Appends sound to a WAV file in the working form.
class SoundWriter {
 public:
  explicit SoundWriter(File& file) : file_(file) {}

  uint64_t frames() const { return frames_; }
  void write(const float* samples, size_t frames) {
    bytes_.resize(frames * kWorkingFrameBytes + 2);
    packSamples(samples, frames * kWorkingChannels, kSampleBytes, bytes_.data());
    file_.write(bytes_.data(), frames * kWorkingFrameBytes, kWavHeaderBytes + frames_ * kWorkingFrameBytes);
    frames_ += frames;
  }
  void finish() {
    const WavHeader header = makeWavHeader({}, frames_);
    file_.write(header.data(), header.size(), 0);
  }

 private:
  File& file_;
  std::vector<uint8_t> bytes_;
  uint64_t frames_ = 0;
};

/// Without the gains, which the new words get from the old ones.
EditSound plainSoundOf(std::vector<Unit> units, Snapshot sound) {
  for (Unit& unit : units) unit.gainDb = 0;
  auto mix = std::make_shared<Mix>();
  mix->levels = sound.mix->levels;
  mix->breaths = sound.mix->breaths;
  sound.list = EditList::of(units);
  sound.mix = std::move(mix);
  return EditSound(std::move(sound));
}

void copy(const EditSound& sound, SoundWriter& writer, Job& job) {
  std::vector<float> samples(kPart * kWorkingChannels);
  for (uint64_t at = 0; at < sound.frames(); at += kPart) {
    job.throwIfCancelled();
    const size_t count = size_t(std::min<uint64_t>(kPart, sound.frames() - at));
    sound.readSpeech(int64_t(at), count, samples.data());
    writer.write(samples.data(), count);
  }
}

void stretch(const EditSound& sound, double speed, uint64_t frames, SoundWriter& writer, Job& job) {
  const auto stretcher = makeStretcher(speed);
  std::vector<float> samples(kPart * kWorkingChannels);
  const uint64_t end = writer.frames() + frames;
  uint64_t read = 0;
  while (writer.frames() < end) {
    job.throwIfCancelled();
    if (read < sound.frames()) {
      const size_t count = size_t(std::min<uint64_t>(kPart, sound.frames() - read));
      sound.readSpeech(int64_t(read), count, samples.data());
      stretcher->putSamples(samples.data(), unsigned(count));
      read += count;
      if (read == sound.frames()) stretcher->flush();
    }
    const size_t wanted = size_t(std::min<uint64_t>(kPart, end - writer.frames()));
    size_t count = stretcher->receiveSamples(samples.data(), unsigned(wanted));
    if (count == 0 && read == sound.frames()) {  // It may round the length down.
      std::fill(samples.begin(), samples.end(), 0.0f);
      count = wanted;
    }
    if (count > 0) writer.write(samples.data(), count);
  }
}

}  // namespace

RenderedWords renderWords(const HeardEdit& edit, const Stretch& target, const Snapshot& snapshot,
                          double speed, const std::filesystem::path& folder, Job& job) {
  RenderedWords words;
  std::vector<std::vector<Unit>> runs = freeRuns(edit, target);
  if (runs.empty()) return words;
  words.sound = {.id = newId(), .unitsId = newId(), .isImported = true};
  std::filesystem::create_directories(folder);
  const auto path = folder / (words.sound.id.toStdString() + ".wav");
  PendingFile pending(path);
  SoundWriter writer(pending.file());
  for (std::vector<Unit>& units : runs) {
    RenderedWords::Run run;
    const uint64_t start = writer.frames();
    uint64_t before = 0;
    const auto at = [&](uint64_t frame) { return start + uint64_t(std::llround(double(frame) / speed)); };
    for (const Unit& unit : units) {
      const uint64_t from = at(before);
      const uint64_t to = std::max(at(before += unit.frames), from + 1);
      if (to > UINT32_MAX) throw EngineError("The sound would be too long");
      Unit after = unit;
      after.start = uint32_t(from);
      after.frames = uint32_t(to - from);
      after.set(kHasPieces, false);
      if (after.is(kSilence)) after.text = after.frames;
      if (unit.is(kImported)) words.sound.name = edit.edit().material->source(unit.source).name;
      run.after.push_back(after);
    }
    const EditSound sound = plainSoundOf(units, snapshot);
    if (speed == 1) {
      copy(sound, writer, job);
    } else {
      stretch(sound, speed, run.after.back().start + run.after.back().frames - start, writer, job);
    }
    run.before = std::move(units);
    words.runs.push_back(std::move(run));
  }
  writer.finish();
  pending.commit();
  words.sound.sound = std::make_shared<const WavReader>(path);
  words.sound.frames = words.sound.sound->frames();
  return words;
}

std::optional<ToolPlan> planRendered(const HeardEdit& edit, const Stretch& target, const RenderedWords& words,
                                     uint32_t source) {
  ToolPlan plan;
  const std::vector<std::vector<Unit>> runs = freeRuns(edit, target, &plan);
  const auto isSame = [](const std::vector<Unit>& units, const RenderedWords::Run& run) {
    return units == run.before;
  };
  if (!std::ranges::equal(runs, words.runs, isSame)) return std::nullopt;
  if (runs.empty()) return plan;
  Editor::Draft draft;
  const auto& levels = edit.edit().mix->words;
  const auto levelled = levels ? std::make_shared<WordLevels>(*levels) : nullptr;
  for (const RenderedWords::Run& run : words.runs) {
    const uint32_t first = *edit.list().indexOf(run.before.front().id);
    const uint32_t last = *edit.list().indexOf(run.before.back().id);
    std::vector<Unit> after = run.after;
    for (Unit& unit : after) unit.source = source;
    for (size_t i = 0; levels && i < after.size(); ++i)
      levelled->gains.set(WordLevels::placeOf(after[i]), levels->gainOf(run.before[i]));
    draft.erased.push_back({first, last});
    draft.inserted.push_back({last + 1, std::move(after)});
  }
  plan.drafts.push_back(std::move(draft));
  plan.words = levelled;
  return plan;
}

ToolPlan planGains(const HeardEdit& edit, const std::map<uint32_t, float>& gains) {
  ToolPlan plan;
  plan.kind = StepKind::Other;
  Editor::Draft draft;
  edit.list().forEach(0, gains.empty() ? 0 : edit.list().size(),
                      [&](const Unit& unit, uint32_t index, uint64_t) {
                        const auto gain = gains.find(unit.id);
                        if (gain == gains.end() || unit.group != 0 || unit.gainDb == gain->second) return;
                        Unit levelled = unit;
                        changeSound(levelled, [&](Unit& sound) { sound.gainDb = gain->second; });
                        draft.erased.push_back({index, index});
                        draft.inserted.push_back({index + 1, {levelled}});
                      });
  if (!draft.erased.empty()) plan.drafts.push_back(std::move(draft));
  return plan;
}

}  // namespace engine
