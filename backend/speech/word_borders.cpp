#include "backend/speech/word_borders.h"

#include <algorithm>
#include <cstring>

#include "backend/speech/hesitation.h"
#include "backend/speech/sphinx_decoder.h"

namespace {

constexpr int kPause = 2000, kShortestPause = 250, kAstray = 500, kDrawnOut = 500;  // ms
constexpr double kVoiceChance = 1e-5;

/// The words one after the other, and a voice wherever it fits better.
fsg_model_t* sequenceOf(const QList<SpokenWord>& words, logmath_t* logarithms) {
  const int count = int(words.size());
  fsg_model_t* sequence = fsg_model_init("words", logarithms, 1, count + 1);
  const int voice = fsg_model_word_add(sequence, kVoice);
  for (int i = 0; i <= count; i++) {
    fsg_model_trans_add(sequence, i, i, logmath_log(logarithms, kVoiceChance), voice);
    if (i < count)
      fsg_model_trans_add(sequence, i, i + 1, 0,
                          fsg_model_word_add(sequence, words[i].text.toUtf8().constData()));
  }
  sequence->final_state = count;
  return sequence;
}

/// Whether noise or music has drawn a word away from where it was heard.
bool isAstray(const QList<SpokenWord>& heard, const QList<SpokenWord>& placed) {
  return !std::ranges::all_of(heard, [&](const SpokenWord& word) {
    return std::ranges::any_of(placed, [&](const SpokenWord& place) {
      return place.text == word.text && std::abs(place.start - word.start) < kAstray &&
             std::abs(place.end - word.end) < kAstray;
    });
  });
}

}  // namespace

WordBorders::WordBorders()
    : decoder_(sphinxDecoder("-beam", "1e-80", "-pbeam", "1e-80", "-wbeam", "1e-60", "-bestpath", "no")) {}

QList<SpokenWord> WordBorders::placed(SpeechView stretch, const QList<SpokenWord>& words) {
  return placed(stretch, words, kPause);
}

QList<SpokenWord> WordBorders::placed(SpeechView stretch, const QList<SpokenWord>& words, int pause) {
  QList<SpokenWord> result;
  for (qsizetype first = 0, next = 0; first < words.size(); first = next) {
    next = first + 1;
    while (next < words.size() && words[next].start - words[next - 1].end < pause) next++;
    const QList<SpokenWord> phrase = words.sliced(first, next - first);
    const qint64 length = qint64(stretch.size()) / kSpeechSamplesPerMs,
                 start = std::clamp<qint64>(phrase.first().start - pause / 2, 0, length),
                 end = std::clamp<qint64>(phrase.last().end + pause / 2, start, length);
    const QList<SpokenWord> found = aligned(stretch, phrase, start, end);
    result += pause > kShortestPause && isAstray(phrase, found) ? placed(stretch, phrase, pause / 2) : found;
  }
  return result;
}

QList<SpokenWord> WordBorders::aligned(SpeechView stretch, const QList<SpokenWord>& words, qint64 from,
                                       qint64 to) {
  ps_decoder_t* decoder = decoder_.get();
  fsg_model_t* sequence = sequenceOf(words, ps_get_logmath(decoder));
  const bool isKnown = ps_set_fsg(decoder, "words", sequence) == 0 && ps_set_search(decoder, "words") == 0;
  fsg_model_free(sequence);
  if (!isKnown) return words;
  ps_start_stream(decoder);
  ps_start_utt(decoder);
  ps_process_raw(decoder, stretch.data() + from * kSpeechSamplesPerMs,
                 size_t(to - from) * kSpeechSamplesPerMs, FALSE, TRUE);
  ps_end_utt(decoder);
  QList<SpokenWord> result;
  qsizetype next = 0;
  std::optional<qint64> drawnOut;  // Where the voice ends that goes on behind a word.
  for (ps_seg_t* segment = ps_seg_iter(decoder); segment; segment = ps_seg_next(segment)) {
    const char* spoken = ps_seg_word(segment);
    int first = 0, last = 0;
    ps_seg_frames(segment, &first, &last);
    const qint64 start = from + first * kMsPerFrame, end = from + (last + 1) * kMsPerFrame;
    const auto goesOn = std::exchange(drawnOut, {});
    if (std::strcmp(spoken, kVoice) == 0) {
      if (isHesitation(stretch, start, end))
        result.append({QStringLiteral("uh"), start, end});
      else if (!result.isEmpty() && result.last().end == start && end - start <= kDrawnOut)
        drawnOut = end;
    } else if (std::strchr("<[(", spoken[0])) {  // silence, noise
      if (goesOn) result.last().end = *goesOn;
    } else if (next < words.size()) {
      result.append(words[next++]);
      result.last().start = start;
      result.last().end = end;
    }
  }
  return next == words.size() ? result : words;  // The path is lost when hardly a word is right.
}
