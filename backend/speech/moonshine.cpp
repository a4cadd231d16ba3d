#include "backend/speech/moonshine.h"

#include <QRegularExpression>
#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>

#include "core/files/files.h"
#include "core/reports/logger.h"

namespace {

constexpr size_t kShortest = kSpeechRate * 3 / 2;   // In less it repeats itself.
constexpr size_t kLeastForToken = kSpeechRate / 8;  // Nobody speaks faster.

constexpr int kHeads = 8;
constexpr qsizetype kVocabulary = 32000;
constexpr qint64 kStart = 1, kEnd = 2, kFirstByte = 3, kBytes = 256;
constexpr qint64 kSigns[] = {29889, 29892, 29973, 29991};  // . , ? !
const QByteArray kSpace = "\u2581";

bool isSign(qint64 id) { return std::ranges::find(kSigns, id) != std::end(kSigns); }

/// Of its eight layers those that tell the sounds of speech best, and the voices.
constexpr char kStates[] = "/layers.4/Add_1_output_0", kVoiceStates[] = "/layers.2/Add_1_output_0";

/// How many tokens at the end only repeat those before, again and again.
template <class Token>
size_t repeated(const std::vector<Token>& tokens) {
  constexpr size_t longest = 20, times = 3, shortest = 24;
  for (size_t length = 1; length <= longest && length < tokens.size(); length++) {
    const auto [last, before] =
        std::mismatch(tokens.rbegin(), tokens.rend() - ptrdiff_t(length), tokens.rbegin() + ptrdiff_t(length),
                      [](const Token& one, const Token& other) { return one.id == other.id; });
    const auto same = size_t(last - tokens.rbegin());
    if (same + length >= std::max(length * times, shortest)) return same;
  }
  return 0;
}

/// Of music, noise and silence it makes "So", "You", "Thank you for watching!" or a song, with notes around
/// it.
bool isInvented(const QList<SpokenWord>& words) {
  return words.size() < 2 || std::ranges::any_of(
                                 words,
                                 [](const SpokenWord& word) {
                                   return word.text == u"watching!" || word.text.contains(u'\u266a');
                                 });
}

std::vector<float> samplesOf(SpeechView sound) {
  std::vector<float> samples(std::max(sound.size(), kShortest));
  std::ranges::transform(sound, samples.begin(), [](qint16 sample) { return float(sample) / 32768; });
  return samples;
}

}  // namespace

const Moonshine* Moonshine::installed() {
  static const auto shared = []() -> std::unique_ptr<const Moonshine> {
    try {
      return std::make_unique<const Moonshine>(qEnvironmentVariable("TAMBREL_RECOGNIZER", RECOGNIZER));
    } catch (const std::exception& error) {
      AppLogger::warning("The trained recogniser is missing: an older one hears, and gets more words wrong",
                         error);
      return nullptr;
    }
  }();
  return shared.get();
}

Moonshine::Moonshine(const QString& folder, Size size)
    : size_(size),
      encoder_(folder + "/libonnxruntime.so", folder + "/encoder_model.onnx", {kStates, kVoiceStates}),
      decoder_(folder + "/libonnxruntime.so", folder + "/decoder_model_merged.onnx"),
      vocabulary_(readFile(folder + "/vocabulary.txt").split('\n')) {
  if (vocabulary_.size() < kVocabulary) throw std::runtime_error("The recogniser's vocabulary is incomplete");
  for (qint64 id = kVocabulary; id-- > 0;) ids_[vocabulary_[id]] = id;
  for (const std::string time : {"past_key_values.", "present."})
    for (const std::string of : {".decoder", ".encoder"})
      for (int layer = 0; layer < size.layers; layer++)
        for (const char* part : {".key", ".value"})
          names_.push_back(time + std::to_string(layer) + of + part);
}

WrittenSpeech Moonshine::hear(SpeechView sound) const {
  std::vector<float> samples = samplesOf(sound);
  const auto heard =
      encoder_.run({"input_values"}, {OnnxModel::tensorOf(samples, {1, qint64(samples.size())})},
                   {"last_hidden_state", kStates, kVoiceStates});
  WrittenSpeech speech = written(tokensOf(samples, heard[0]));
  speech.states = heard[1], speech.voiceStates = heard[2];
  return speech;
}

OnnxModel::Tensor Moonshine::statesOf(SpeechView sound) const { return encoded(sound, {kStates})[0]; }
OnnxModel::Tensor Moonshine::voiceStatesOf(SpeechView sound) const {
  return encoded(sound, {kVoiceStates})[0];
}

std::vector<OnnxModel::Tensor> Moonshine::encoded(SpeechView sound,
                                                  const std::vector<const char*>& states) const {
  std::vector<float> samples = samplesOf(sound);
  return encoder_.run({"input_values"}, {OnnxModel::tensorOf(samples, {1, qint64(samples.size())})}, states);
}

std::vector<qint64> Moonshine::idsOf(const QString& text) const {
  QList<QByteArray> pieces;
  for (const QString& word : text.simplified().split(u' ', Qt::SkipEmptyParts)) {
    pieces.append(kSpace);
    for (const QChar sign : word) pieces.append(QString(sign).toUtf8());
  }
  // The most usual pair of pieces becomes one, as long as there is any.
  for (;;) {
    qint64 best = kVocabulary;
    qsizetype place = 0;
    for (qsizetype i = 0; i + 1 < pieces.size(); i++)
      if (const qint64 id = ids_.value(pieces[i] + pieces[i + 1], kVocabulary); id < best)
        best = id, place = i;
    if (best == kVocabulary) break;
    pieces[place] += pieces.takeAt(place + 1);
  }
  std::vector<qint64> ids;
  for (const QByteArray& piece : pieces)
    if (const auto known = ids_.constFind(piece); known != ids_.cend())
      ids.push_back(*known);
    else
      for (const char byte : piece) ids.push_back(kFirstByte + quint8(byte));
  return ids;
}

double Moonshine::clarityOf(const QString& text, SpeechView sound, const QString& before,
                            OnnxModel::Tensor& states) const {
  const auto heard = encoded(sound, {"last_hidden_state", kStates});
  states = heard[1];
  std::vector<qint64> ids = idsOf(before);
  ids.insert(ids.begin(), kStart);
  const size_t first = ids.size();
  for (const qint64 id : idsOf(text)) ids.push_back(id);
  bool remembers = false;
  float noMemory = 0;
  std::vector<const char*> inputs{"input_ids", "encoder_hidden_states", "use_cache_branch"};
  std::vector values{OnnxModel::tensorOf(std::span(ids), {1, qint64(ids.size())}), heard[0],
                     OnnxModel::tensorOf(std::span(&remembers, 1), {1})};
  for (size_t i = 0; i < names_.size() / 2; i++) {
    inputs.push_back(names_[i].c_str());
    values.push_back(OnnxModel::tensorOf(std::span(&noMemory, 0), {0, kHeads, 1, size_.width}));
  }
  const auto results = decoder_.run(inputs, values, {"logits"});
  const auto scores = OnnxModel::floatsOf(results[0]);
  double clarity = 0;
  for (size_t i = first; i < ids.size(); i++) {
    if (isSign(ids[i])) continue;
    const auto here = scores.subspan((i - 1) * scores.size() / ids.size()).first(kVocabulary);
    const float highest = *std::ranges::max_element(here);
    double all = 0;
    for (const float score : here) all += std::exp(double(score - highest));
    for (const qint64 id : kSigns) all -= std::exp(double(here[size_t(id)] - highest));
    clarity += double(here[size_t(ids[i])] - highest) - std::log(all);
  }
  return clarity;
}

Moonshine::Token Moonshine::likeliest(std::span<const float> scores, bool mayEnd) const {
  const auto known = scores.first(kVocabulary);
  const auto bestOf = [&](bool mayBeSign) {
    qint64 best = kStart;
    for (qint64 id = kStart; id < kVocabulary; id++)
      if (known[size_t(id)] > known[size_t(best)] && (mayEnd || id != kEnd) && (mayBeSign || !isSign(id)))
        best = id;
    return best;
  };
  qint64 best = bestOf(true);
  const float highest = known[size_t(best)];
  const auto chance = [&](qint64 id) { return std::exp(double(known[size_t(id)] - highest)); };
  double all = 0, signs = 0;
  for (qint64 id = 0; id < kVocabulary; id++) all += chance(id);
  // Where it doubts which word it heard, each has a small chance: together they may have more than a sign.
  for (const qint64 id : kSigns) signs += chance(id);
  if (isSign(best) && signs < all / 2) best = bestOf(false);
  return {best, chance(best) / all};
}

std::vector<Moonshine::Token> Moonshine::tokensOf(std::span<float> sound,
                                                  const OnnxModel::Tensor& heard) const {
  qint64 last = kStart;
  bool remembers = false, isDoubtful = false;
  const std::span noMemory(sound.data(), 0);
  std::vector<const char*> inputs{"input_ids", "encoder_hidden_states", "use_cache_branch"},
      outputs{"logits"};
  std::vector values{OnnxModel::tensorOf(std::span(&last, 1), {1, 1}), heard,
                     OnnxModel::tensorOf(std::span(&remembers, 1), {1})};
  const size_t parts = names_.size() / 2;
  const ptrdiff_t known = std::ssize(values);
  for (size_t i = 0; i < parts; i++) {
    inputs.push_back(names_[i].c_str());
    outputs.push_back(names_[parts + i].c_str());
    values.push_back(OnnxModel::tensorOf(noMemory, {0, kHeads, 1, size_.width}));
  }
  std::vector<Token> tokens;
  while (last != kEnd && tokens.size() < sound.size() / kLeastForToken && !(isDoubtful && repeated(tokens))) {
    const auto results = decoder_.run(inputs, values, outputs);
    const auto scores = OnnxModel::floatsOf(results[0]);
    tokens.push_back(likeliest(scores, true));
    if (tokens[0].id == kEnd) {
      // So it does where nobody speaks, but now and then where somebody does.
      isDoubtful = true;
      tokens[0] = likeliest(scores, false);
    }
    last = tokens.back().id;
    std::copy(results.begin() + 1, results.end(), values.begin() + known);
    outputs.resize(1 + parts / 2);  // What it remembers of the sound stays the same.
    remembers = true;
  }
  // Who says something again and again comes to an end. It doesn't, where it is caught in a loop.
  if (last != kEnd) tokens.resize(tokens.size() - repeated(tokens));
  return isDoubtful && isInvented(written(tokens).words) ? std::vector<Token>() : tokens;
}

WrittenSpeech Moonshine::written(const std::vector<Token>& tokens) const {
  WrittenSpeech result;
  QByteArray word;
  double chance = 1;
  const auto end = [&] {
    // It forgets a space now and then.
    static const QRegularExpression gap(QStringLiteral("(?<=\\p{L}[,;])(?=\\p{L})"));
    for (const QString& text : QString::fromUtf8(std::exchange(word, {})).split(gap)) {
      QString said;
      for (const QChar sign : text)
        if (sign.isLetterOrNumber()) said += sign.toLower();
      const bool hesitates =
          said == u"uh" || said == u"um" || said == u"ugh" || said == u"er" || said == u"erm";
      // Mere signs stand for music, or a pause.
      if (!said.isEmpty() && !hesitates) result.words.append({text, 0, 0, 0, std::round(chance * 100) / 100});
    }
    chance = 1;
  };
  for (const Token& token : tokens) {
    QByteArray piece = token.id == kEnd ? kSpace : vocabulary_[token.id];
    if (token.id >= kFirstByte && token.id < kFirstByte + kBytes)
      piece = QByteArray(1, char(token.id - kFirstByte));
    if (piece.startsWith(kSpace)) end();
    word += piece.replace(kSpace, "");
    chance = std::min(chance, token.chance);
  }
  end();
  return result;
}
