#include "engine/speech/speech_plan.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "core/values/sentence_end.h"
#include "engine/edit/exchanges.h"
#include "engine/edit/words/spoken_units.h"
#include "engine/export/rate_converter.h"
#include "engine/media/engine_error.h"

namespace engine {

namespace {

constexpr size_t kContextWords = 4, kNeighbours = SpeechRequest::mostNeighbours / 2;
constexpr uint32_t kNearby = 1000;  ///< units in which neighbours are looked for
constexpr uint32_t kSpeechRate = 16000;
constexpr uint32_t kBesideOld = kWorkingRate / 2;  ///< frames on both sides of the old words

/// Equal for words that differ in case and punctuation only.
QString normal(const QString& word) {
  const auto [begin, end] = spokenPart(word);
  return word.mid(begin, end - begin).toLower();
}

bool isRecorded(const Unit& unit, const Material& material) {
  return unit.source != 0 && !unit.is(kSilence) && !material.source(unit.source).isImported &&
         unit.isOneStretch();
}

/// Adds how a word of the edit was recorded. One that was spoken anew is said as those that it took the place
/// of.
void addRecorded(std::vector<Unit>& words, const Editor& editor, uint32_t index) {
  const Material& material = *editor.state().material;
  const EditList &list = editor.list(), &recording = editor.state().original;
  if (isRecorded(list[index], material)) words.push_back(list[index]);
  if (!isSpokenAnew(list[index], material)) return;
  for (const Exchange& exchange : exchangesBetween(recording, list))
    if (exchange.newFirst <= index && index < exchange.newEnd)
      recording.forEach(exchange.first, exchange.end, [&](const Unit& word, uint32_t, uint64_t) {
        if (isRecorded(word, material)) words.push_back(word);
      });
}

/// How the old words of a plan were said, unless they are from several places.
void addOld(SpeechRequest& request, const SpeechPlan& plan, const Material& material) {
  if (plan.old.empty()) return;
  const Unit &first = plan.old.front(), &last = plan.old.back();
  const auto& sound = material.source(first.source).sound;
  const uint32_t start = first.soundStart(), end = last.soundEnd(),
                 from = start - std::min(start, kBesideOld);
  constexpr uint32_t kPerMs = kWorkingRate / 1000;
  if (!sound || first.source != last.source || end <= start || sound->frames() < end) return;
  const uint64_t count = std::min<uint64_t>(uint64_t(end) + kBesideOld, sound->frames()) - from;
  if (count > uint64_t(SpeechRequest::longestOld) * kPerMs) return;
  std::vector<float> both(count * kWorkingChannels);
  sound->readSamples(both.data(), from, count);
  std::vector<qint16> samples(count);
  for (size_t i = 0; i < count; i++)
    samples[i] = qint16(std::lround(std::clamp((both[2 * i] + both[2 * i + 1]) / 2, -1.f, 1.f) * 32767));
  request.old = QByteArray(reinterpret_cast<const char*>(samples.data()), qsizetype(samples.size()) * 2);
  request.oldWords = {(start - from) / kPerMs, (end - from) / kPerMs};
}

/// The edit's words on one side of a place, the nearest first.
template <class Use>
void eachWord(const EditList& list, uint32_t from, int step, Use use) {
  uint32_t index = from;
  for (uint32_t i = 0; i < kNearby && index < list.size(); ++i, index += uint32_t(step)) {
    const Unit& unit = list[index];
    if (!unit.is(kSilence) && !unit.is(kPendingDelete) && !use(unit)) return;
  }
}

/// Of the words nearest to a place those that are in its sentence. `texts` begins with the nearest.
QString sentencePart(const QStringList& texts, bool isBefore) {
  QStringList part;
  for (const QString& text : texts) {
    if (part.size() == qsizetype(kContextWords) || (isBefore && endsSentence(text))) break;
    part.append(text);
    if (!isBefore && endsSentence(text)) break;
  }
  if (isBefore) std::ranges::reverse(part);
  return part.join(u' ');
}

/// Fills in what the back end is told of the place. `left` and `right` are the words of the new text beside
/// it that are kept, the nearest first; beyond them stands what is around the range.
void describePlace(SpeechPlan& plan, const Editor& editor, UnitSpan replaced, QStringList left,
                   QStringList right, UnitSpan range) {
  const EditList& list = editor.list();
  const Material& material = *editor.state().material;
  const auto collect = [&](uint32_t from, int step, QStringList& texts) {
    eachWord(list, from, step, [&](const Unit& unit) {
      texts.append(material.text(unit.text));
      return texts.size() < qsizetype(kContextWords);
    });
  };
  collect(range.first - 1, -1, left);
  collect(range.end, 1, right);
  plan.request.before = sentencePart(left, true);
  if (!endsSentence(plan.request.text)) plan.request.after = sentencePart(right, false);
  const auto neighbours = [&](uint32_t from, int step) {
    std::vector<Unit> words;
    eachWord(list, from, step, [&](const Unit& unit) {
      if (isRecorded(unit, material) && unit.speaker == plan.like.speaker) words.push_back(unit);
      return words.size() < kNeighbours;
    });
    return words;
  };
  plan.around = neighbours(replaced.first - 1, -1);
  std::ranges::reverse(plan.around);
  plan.wordsBefore = plan.around.size();
  std::ranges::copy(neighbours(replaced.end, 1), std::back_inserter(plan.around));
  const QString whole = plan.request.before + plan.request.text + plan.request.after;
  if (whole.toUtf8().size() > SpeechRequest::longestText)
    throw EngineError("The text is too long to be spoken");
}

}  // namespace

std::optional<SpeechPlan> planSpeech(const Editor& editor, Editor::Range range, const QString& text) {
  const EditList& list = editor.list();
  const Material& material = *editor.state().material;
  const uint32_t last = list.checked(range.last);
  if (range.first > range.last) throw EngineError("The range ends before it begins");
  std::vector<uint32_t> words;  // their places
  for (auto i = uint32_t(range.first); i <= last; ++i) {
    if (list[i].group != 0) return std::nullopt;
    if (!list[i].is(kSilence)) words.push_back(i);
  }
  const QStringList wanted = text.simplified().split(u' ', Qt::SkipEmptyParts);
  if (wanted.isEmpty()) throw EngineError("There is no text to put there");

  const auto count = qsizetype(words.size()), wantedCount = wanted.size();
  const auto isKept = [&](qsizetype word, qsizetype wantedWord) {
    const QString now = normal(material.text(list[words[size_t(word)]].text));
    return !now.isEmpty() && now == normal(wanted[wantedWord]);
  };
  const qsizetype fewer = std::min(count, wantedCount);
  qsizetype left = 0, right = 0;
  while (left < fewer && isKept(left, left)) ++left;
  while (right < fewer - left && isKept(count - 1 - right, wantedCount - 1 - right)) ++right;
  const auto isUnchanged = [&] {
    return std::ranges::equal(
        words, wanted, {}, [&](uint32_t word) -> const QString& { return material.text(list[word].text); });
  };
  if (left == count && isUnchanged()) left = 0;  // Whoever asks for the same text wants to hear it anew.

  SpeechPlan plan;
  const auto respell = [&](qsizetype word, const QString& spelling) {
    const uint32_t index = words[size_t(word)];
    Unit unit = list[index];
    if (material.text(unit.text) == spelling) return;
    unit.text = editor.state().material->textNumber(spelling);
    plan.draft.erased.emplace_back(index, index);
    plan.draft.inserted.push_back({index + 1, {unit}});
  };
  for (qsizetype i = 0; i < left; ++i) respell(i, wanted[i]);
  for (qsizetype i = 1; i <= right; ++i) respell(count - i, wanted[wantedCount - i]);

  plan.replacedWords = uint32_t(count - left - right);
  UnitSpan replaced;
  if (plan.replacedWords > 0 || words.empty()) {
    replaced = words.empty() ? UnitSpan{uint32_t(range.first), last + 1}
                             : UnitSpan{words[size_t(left)], words[size_t(count - right - 1)] + 1};
    plan.draft.erased.emplace_back(replaced.first, replaced.end - 1);
    plan.like = list[replaced.first];
  } else {
    const uint32_t neighbour = left > 0 ? words[size_t(left - 1)] : words.front();
    replaced.first = replaced.end = left > 0 ? neighbour + 1 : neighbour;
    plan.like = list[neighbour];
  }
  for (uint32_t i = replaced.first; i < replaced.end; ++i) addRecorded(plan.old, editor, i);
  plan.place = replaced.end;
  plan.request.text = wanted.mid(left, wantedCount - left - right).join(u' ');
  QStringList before = wanted.first(left), after = wanted.last(right);
  std::ranges::reverse(before);
  describePlace(plan, editor, replaced, before, after, {uint32_t(range.first), last + 1});
  return plan;
}

SpeechPlan planAnotherTake(const Editor& editor, uint64_t group) {
  const EditList& list = editor.list();
  const Material& material = *editor.state().material;
  const auto span = spokenBy(group, list, material);
  if (!span) throw EngineError("There is no speech in the pending edit " + std::to_string(group));
  SpeechPlan plan;
  plan.place = span->first;
  plan.like = list[span->first];
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t index, uint64_t) {
    if (unit.group == group && unit.is(kPendingDelete)) addRecorded(plan.old, editor, index);
  });
  QStringList texts;
  for (uint32_t i = span->first; i < span->end; ++i) texts.append(material.text(list[i].text));
  plan.request.text = texts.join(u' ');
  describePlace(plan, editor, *span, {}, {}, *span);
  return plan;
}

std::optional<float> loudnessOf(const MarkedStretches& places, const Material& material) {
  double energy = 0;
  uint64_t frames = 0;
  std::vector<float> samples;
  for (const auto& place : places.all()) {
    const uint32_t source = sourceOf(place.range.start);
    const auto& sound = material.source(source).sound;
    if (!sound) continue;
    samples.resize(place.range.frames() * kWorkingChannels);
    sound->readSamples(samples.data(), place.range.start - placeIn(source, 0), place.range.frames());
    energy += std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0);
    frames += place.range.frames();
  }
  if (energy == 0) return std::nullopt;
  return float(10 * std::log10(energy / double(frames * kWorkingChannels)));
}

SpeechRequest withSound(const SpeechPlan& plan, const Material& material, const QList<int>& takes) {
  constexpr int64_t kReach = RateConverter::kReach;
  constexpr uint32_t kStep = kWorkingRate / kSpeechRate, kSamplesPerMs = kSpeechRate / 1000;
  const RateConverter converter(kSpeechRate);
  SpeechRequest request = plan.request;
  request.takes = takes;
  request.speaker = material.speaker(plan.like.speaker).value_or(QString());
  if (plan.wordsBefore > 0 && plan.wordsBefore < plan.around.size()) {
    const auto inMs = [](uint32_t frame) { return qint64(frame) / (kWorkingRate / 1000); };
    const qint64 before = inMs(plan.around[plan.wordsBefore - 1].soundEnd()),
                 after = inMs(plan.around[plan.wordsBefore].soundStart());
    if (after - before < SpeechRequest::longestSound) request.replaced = {before, after};
  }
  std::vector<qint16> samples;
  qsizetype letters = 0;
  for (const Unit& word : plan.around) {
    const uint32_t start = word.soundStart(), count = (word.soundEnd() - start) / kStep;
    letters += material.text(word.text).toUtf8().size();
    if (letters > SpeechRequest::longestText ||
        samples.size() + count > size_t(SpeechRequest::longestSound) * kSamplesPerMs)
      break;
    const auto& sound = material.source(word.source).sound;
    if (!sound || count == 0) continue;
    std::vector<float> source(size_t(count * kStep + 2 * kReach) * 2), target(size_t(count) * 2);
    const int64_t missing = std::max<int64_t>(0, kReach - int64_t(start));
    sound->readSamples(source.data() + missing * 2, uint64_t(int64_t(start) - kReach + missing),
                       source.size() / 2 - size_t(missing));
    converter.convert(source.data(), 0, count, target.data());
    const auto begin = qint64(samples.size()) / kSamplesPerMs;
    for (size_t i = 0; i < target.size(); i += 2)
      samples.push_back(qint16(std::lround(std::clamp((target[i] + target[i + 1]) / 2, -1.f, 1.f) * 32767)));
    request.neighbours.append({material.text(word.text), begin, qint64(samples.size()) / kSamplesPerMs});
    if (&word < &plan.around[0] + plan.wordsBefore) request.place = request.neighbours.last().end;
  }
  request.sound = QByteArray(reinterpret_cast<const char*>(samples.data()), qsizetype(samples.size()) * 2);
  addOld(request, plan, material);
  return request;
}

}  // namespace engine
