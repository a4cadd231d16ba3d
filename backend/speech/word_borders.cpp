#include "backend/speech/word_borders.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <utility>

#include "backend/speech/pronunciation.h"
#include "backend/speech/sphinx_decoder.h"
#include "backend/speech/voice_print.h"

namespace {

/// The quick search gives up the only way through some stretches, such as one that ends within a word. The
/// second one follows every way.
constexpr double kBeams[] = {1e-200, 0};
constexpr double kVoiceChance = 1e-5;
constexpr qint64 kDrawnOut = 500, kShortestHesitation = 230, kLongestHesitation = 1500;  // ms
constexpr ptrdiff_t kMostInARow = 2;
constexpr double kMostVariety = 140;  // Of "um"; a word has 150 and more.

constexpr const char* kHesitations[] = {"um", "uh"};
/// Music and noise are likest to these sounds of speech: without them the next word would be found there.
constexpr const char* kSounds[] = {"+AA", "+IY", "+UW", "+ER", "+N", "+L", "+S", "+F", "+T"};

/// Whether the decoder found a voice that says none of the words.
bool isMereVoice(const char* said) {
  return said[0] == kSounds[0][0] || std::strcmp(said, kVoice) == 0 ||
         std::ranges::any_of(kHesitations, [&](const char* one) { return std::strcmp(said, one) == 0; });
}

/// When nothing better is known.
QList<SpokenWord> evenlySpread(QList<SpokenWord> words, qint64 length) {
  for (qsizetype i = 0; i < words.size(); i++) {
    words[i].start = length * i / words.size();
    words[i].end = length * (i + 1) / words.size();
  }
  return words;
}

/// Hesitations that are too short or too long, and many in a row: they are music, or a noise. What changes
/// its sound is a word that was missed, or placed elsewhere.
void removeOthers(QList<SpokenWord>& words, SpeechView stretch) {
  const auto hesitates = [](const SpokenWord& word) { return word.text == u"uh"; };
  words.removeIf([&](const SpokenWord& word) {
    const qint64 length = word.end - word.start;
    return hesitates(word) && (length < kShortestHesitation || length > kLongestHesitation);
  });
  for (auto at = words.begin(); (at = std::find_if(at, words.end(), hesitates)) != words.end();) {
    const auto end = std::find_if_not(at, words.end(), hesitates);
    at = end - at > kMostInARow ? words.erase(at, end) : end;
  }
  words.removeIf([&](const SpokenWord& word) {
    return hesitates(word) && printsOfWords(stretch, {word}).front().variety() > kMostVariety;
  });
}

}  // namespace

WordBorders::WordBorders() : decoder_(sphinxDecoder("-bestpath", "no")) {
  for (const char* const sound : kSounds) ps_add_word(decoder_.get(), sound, sound + 1, FALSE);
}

QList<SpokenWord> WordBorders::placed(SpeechView stretch, const WrittenSpeech& speech) {
  if (speech.words.isEmpty()) return {};
  QList<QByteArray> said;
  for (const SpokenWord& word : speech.words) said += knownFor(word.text);
  if (std::ranges::none_of(kBeams, [&](double beam) { return decode(stretch, said, speech, beam); }))
    return evenlySpread(speech.words, std::ssize(stretch) / kSpeechSamplesPerMs);

  QList<SpokenWord> result;
  qsizetype next = 0;
  std::optional<qint64> drawnOut;  // Where the voice ends that goes on behind a word.
  for (ps_seg_t* segment = ps_seg_iter(decoder_.get()); segment; segment = ps_seg_next(segment)) {
    const char* const name = ps_seg_word(segment);
    int first = 0, last = 0;
    ps_seg_frames(segment, &first, &last);
    const qint64 start = first * kMsPerFrame, end = (last + 1) * kMsPerFrame;
    const auto goesOn = std::exchange(drawnOut, {});
    const bool follows = !result.isEmpty() && goesOn.value_or(result.last().end) == start;
    if (isMereVoice(name)) {
      // It may have been thought of before the word that it follows.
      const bool hesitates = std::ranges::any_of(
          speech.hesitations, [&](qsizetype word) { return word == next || word == next - 1; });
      if (hesitates && follows && result.last().text == u"uh")
        result.last().end = end;
      else if (hesitates)
        result.append({QStringLiteral("uh"), start, end});
      else if (follows && end - result.last().end <= kDrawnOut)
        drawnOut = end;
    } else if (std::strchr("<[(", name[0])) {  // silence, noise
      if (goesOn) result.last().end = *goesOn;
    } else {
      result.append(speech.words[next++]);
      result.last().start = start;
      result.last().end = end;
    }
  }
  removeOthers(result, stretch);
  return result;
}

QByteArray WordBorders::knownFor(const QString& written) {
  ps_decoder_t* const decoder = decoder_.get();
  const auto isKnown = [&](const QByteArray& word) {
    char* const sounds = ps_lookup_word(decoder, word.constData());
    ckd_free(sounds);
    return sounds != nullptr;
  };
  const auto isLetter = [](QChar sign) { return sign.isLetterOrNumber(); };
  const auto first = std::ranges::find_if(written, isLetter);
  const auto last = std::find_if(written.rbegin(), std::reverse_iterator(first), isLetter).base();
  const QByteArray plain = QString(first, last - first).toLower().toUtf8();
  if (isKnown(plain)) return plain;
  const SaidWord said = saidFor(written);
  if (!isKnown(said.text))
    ps_add_word(decoder, said.text.constData(), said.sounds.isEmpty() ? "AH" : said.sounds.constData(),
                FALSE);
  return said.text;
}

bool WordBorders::decode(SpeechView stretch, const QList<QByteArray>& words, const WrittenSpeech& speech,
                         double beam) {
  ps_decoder_t* const decoder = decoder_.get();
  for (const char* const name : {"-beam", "-pbeam", "-wbeam"})
    cmd_ln_set_float_r(ps_get_config(decoder), name, beam);
  logmath_t* const logarithms = ps_get_logmath(decoder);
  const int count = int(words.size());
  fsg_model_t* const sequence = fsg_model_init("words", logarithms, 1, count + 1);
  const auto add = [&](int from, int to, const char* word, double chance) {
    fsg_model_trans_add(sequence, from, to, logmath_log(logarithms, chance),
                        fsg_model_word_add(sequence, word));
  };
  // One after the other, with a voice wherever that fits better, and a hesitation where there may be one.
  for (int i = 0; i <= count; i++) add(i, i, kVoice, kVoiceChance);
  for (int i = 0; i < count; i++) add(i, i + 1, words[i].constData(), 1);
  // Music and noise stand between words only where somebody would write a sign. Anywhere else they would tear
  // a sentence apart.
  for (int i = 0; i <= count; i++)
    if (i == 0 || i == count || !speech.words[i - 1].text.back().isLetterOrNumber())
      for (const char* const sound : kSounds) add(i, i, sound, 1);
  for (const qsizetype word : speech.hesitations)
    for (const char* const hesitation : kHesitations) add(int(word), int(word), hesitation, 1);
  sequence->final_state = count;
  const bool isKnown = ps_set_fsg(decoder, "words", sequence) == 0 && ps_set_search(decoder, "words") == 0;
  fsg_model_free(sequence);
  if (!isKnown) return false;
  ps_start_stream(decoder);
  ps_start_utt(decoder);
  ps_process_raw(decoder, stretch.data(), stretch.size(), FALSE, TRUE);
  ps_end_utt(decoder);
  return ps_get_hyp(decoder, nullptr);
}
