#include "backend/hearing/sphinx_recognizer.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "backend/hearing/hesitation.h"
#include "backend/hearing/sphinx_decoder.h"
#include "backend/speech/cepstra.h"
#include "backend/text/written_words.h"

namespace {

constexpr size_t kPhrasePause = kSpeechRate * 8 / 10, kLongestPhrase = 15 * kSpeechRate;
const QString kHesitation = QStringLiteral("uh");

/// The decoder tells the variants of a word apart by a number.
QString wordOf(const char* spoken) { return written(QString::fromUtf8(spoken).section(u'(', 0, 0)); }

}  // namespace

SphinxRecognizer::SphinxRecognizer()
    : decoder_(sphinxDecoder("-maxhmmpf", "10000", "-lm", SPEECH_MODELS "/en-us/en-us.lm.bin")) {}

QList<SpokenWord> SphinxRecognizer::words(SpeechView stretch) {
  ps_decoder_t* decoder = decoder_.get();
  ps_get_feat(decoder)->cmn = CMN_BATCH;  // Sound that came in pieces has changed it for good.
  ps_start_stream(decoder);
  ps_start_utt(decoder);
  ps_process_raw(decoder, stretch.data(), stretch.size(), FALSE, TRUE);
  ps_end_utt(decoder);
  QList<SpokenWord> result;
  for (ps_seg_t* segment = ps_seg_iter(decoder); segment; segment = ps_seg_next(segment)) {
    const char* spoken = ps_seg_word(segment);
    int first = 0, last = 0;
    ps_seg_frames(segment, &first, &last);
    const int start = first * kMsPerFrame, end = (last + 1) * kMsPerFrame;
    // The language model hardly knows hesitations: they come as a voice without a word.
    const bool hesitates = std::strcmp(spoken, kVoice) == 0 && isHesitation(stretch, start, end);
    if ((std::strchr("<[+", spoken[0]) && !hesitates) || isNobody(stretch, start, end)) continue;
    const double chance =
        logmath_exp(ps_get_logmath(decoder), ps_seg_prob(segment, nullptr, nullptr, nullptr));
    result.append({hesitates ? kHesitation : wordOf(spoken), start, end, 0,
                   std::round(std::min(chance, 1.0) * 100) / 100});
  }
  return result;
}

QString SphinxRecognizer::hear(SpeechView sound) {
  if (sound.empty()) return joined(dictated_, guess_);
  if (phrase_.empty()) ps_start_utt(decoder_.get());
  phrase_.insert(phrase_.end(), sound.begin(), sound.end());
  ps_process_raw(decoder_.get(), sound.data(), sound.size(), FALSE, FALSE);
  const QString guess = QString::fromUtf8(ps_get_hyp(decoder_.get(), nullptr));
  unchanged_ = guess.isEmpty() || guess != guess_ ? 0 : unchanged_ + sound.size();
  guess_ = guess;
  // Phrase by phrase: memory, and the wait for the final text, grow with a phrase's length.
  if (unchanged_ >= kPhrasePause || phrase_.size() >= kLongestPhrase) dictated_ = finish();
  return joined(dictated_, guess_);
}

QString SphinxRecognizer::finish() {
  QString text = std::exchange(dictated_, {});
  const SpeechSamples phrase = std::exchange(phrase_, {});
  if (!phrase.empty()) ps_end_utt(decoder_.get());
  unchanged_ = 0;
  // Heard once more as a whole, a phrase has a fifth fewer errors.
  if (!std::exchange(guess_, {}).isEmpty())
    for (const SpokenWord& word : words(phrase))
      if (word.text != kHesitation) text = joined(text, word.text);
  return text;
}
