#include "engine/project/recording.h"

#include <algorithm>

#include "core/values/sentence_end.h"
#include "engine/listening/moments.h"
#include "engine/media/engine_error.h"

namespace engine {

namespace {

/// A shorter silence belongs to the word before it.
constexpr uint32_t kShortestSilence = 50 * kFramesPerMillisecond;
constexpr uint32_t kParagraphSilence = 2000 * kFramesPerMillisecond;

uint32_t frameAt(qint64 milliseconds, uint32_t frames) {
  return milliseconds > frames / kFramesPerMillisecond ? frames
                                                       : uint32_t(milliseconds) * kFramesPerMillisecond;
}

/// Where somebody begins to speak whose first recognised word follows on a pause: others before it may have
/// been missed. The longest rest in the pause parts the two speakers.
uint32_t turnStart(const WavReader& sound, uint32_t pause, uint32_t word, uint32_t wordEnd) {
  constexpr uint32_t kStep = 2 * listening::kMoment;
  constexpr uint32_t kShortestRest = 150 * kFramesPerMillisecond;  // Within a word it is quiet for less.
  if (word - pause < kShortestRest) return word;
  const std::vector<float> moments = listening::momentsOf(sound, pause, word, kStep);
  const std::vector<float> voice = listening::momentsOf(sound, word, wordEnd, kStep);
  if (voice.empty()) return word;
  const float threshold = listening::voiceThreshold(std::ranges::max(voice), std::ranges::min(moments));
  uint32_t at = pause, rest = pause, longest = kShortestRest, start = word;
  for (const float moment : moments) {
    at += kStep;
    if (moment >= threshold) rest = at;
    if (at - rest < longest) continue;
    longest = at - rest;
    start = at;
  }
  return start + kShortestSilence > word ? word : start - kShortestSilence;
}

/// Appends units one after the other, so that together they are the whole sound.
class Cutter {
 public:
  Cutter(Material& material, uint32_t source, uint32_t frames)
      : material_(material), source_(source), frames_(frames) {}

  /// `mayPart` is false for a word in the midst of a sentence: however long the pause, it begins no
  /// paragraph.
  void addWord(const SpokenWord& word, uint16_t speaker, bool mayPart) {
    const uint32_t start = std::max(at_, frameAt(word.start, frames_));
    const uint32_t end = std::max(start, frameAt(word.end, frames_));
    const bool isTurn = units_.empty() || speaker != speaker_;
    const bool isParagraph = isTurn || (mayPart && start - at_ >= kParagraphSilence);
    if (const auto& sound = material_.source(source_).sound; isTurn && !units_.empty())
      addSilence(sound ? turnStart(*sound, at_, start, end) : start);
    speaker_ = speaker;
    const size_t before = units_.size();
    addSilence(start);
    Unit unit = {.text = material_.textNumber(word.text)};
    // The first word of a turn stands in one paragraph with the speaker's own silence before it.
    const bool hasSilenceBefore = isTurn && units_.size() > before;
    if (hasSilenceBefore) units_.back().set(kParagraphStart, true);
    unit.set(kParagraphStart, isParagraph && !hasSilenceBefore);
    add(unit, end);
  }

  void addSilence(uint32_t end) {
    const uint32_t frames = end - at_;
    if (frames == 0) return;
    if (frames < kShortestSilence && !units_.empty()) {
      units_.back().frames += frames;
      if (units_.back().is(kSilence)) units_.back().text += frames;
      at_ = end;
      return;
    }
    add({.text = frames, .flags = kSilence}, end);
  }

  EditList finish() {
    addSilence(frames_);
    for (Unit& unit : units_) unit = material_.addUnit(unit);
    return EditList::of(units_);
  }

 private:
  void add(Unit unit, uint32_t end) {
    unit.source = source_;
    unit.start = at_;
    unit.frames = end - at_;
    unit.speaker = speaker_;
    units_.push_back(unit);
    at_ = end;
  }

  Material& material_;
  const uint32_t source_;
  const uint32_t frames_;
  std::vector<Unit> units_;
  uint32_t at_ = 0;
  uint16_t speaker_ = 0;
};

}  // namespace

Editor makeEditor(Source recording, const Transcript& transcript) {
  if (recording.frames == 0) throw EngineError("The recording holds no audio");
  if (recording.frames > UINT32_MAX) throw EngineError("The recording is longer than 24 hours");
  const auto frames = uint32_t(recording.frames);
  auto material = std::make_shared<Material>();
  std::vector<uint16_t> speakers;
  for (const QString& id : transcript.speakers) speakers.push_back(material->speakerNumber(id));
  std::vector<Topic> topics;
  for (const SpokenTopic& topic : transcript.topics)
    topics.push_back({frameAt(transcript.words[topic.firstWord].start, frames), topic.title});
  std::ranges::sort(topics, {}, &Topic::start);  // People who talk at once can be out of order.
  material->setTopics(std::move(topics));
  const uint32_t source = material->addSource(std::move(recording));
  Cutter cutter(*material, source, frames);
  const auto ends = [](const SpokenWord& word) { return endsSentence(word.text); };
  const bool hasSentences = std::ranges::any_of(transcript.words, ends);
  bool mayPart = true;
  for (const SpokenWord& word : transcript.words) {
    cutter.addWord(word, speakers[size_t(word.speaker)], mayPart);
    mayPart = !hasSentences || ends(word);
  }
  return Editor(material, cutter.finish());
}

}  // namespace engine
