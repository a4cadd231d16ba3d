#include "backend/processing/speech_recognizer.h"

#include <pocketsphinx.h>
#include <sphinxbase/err.h>

#include <QThread>
#include <cmath>
#include <map>
#include <mutex>
#include <thread>

namespace {

constexpr int kFramesPerSecond = 100;

QString modelFile(const char* name) { return QStringLiteral(SPEECH_MODELS "/en-us/") + QLatin1String(name); }

/// As written: the recogniser tells variants apart by a number, and knows no capitals.
QString written(const char* spoken) {
  QString word = QString::fromUtf8(spoken).section(QLatin1Char('('), 0, 0);
  if (word == QLatin1String("i") || word.startsWith(QLatin1String("i'"))) word[0] = QLatin1Char('I');
  return word;
}

/// The decoder hears words in digital silence.
bool isMuted(const SpeechAudio::Samples& samples, int firstFrame, int lastFrame) {
  constexpr int samplesPerFrame = SpeechAudio::rate / kFramesPerSecond;
  const auto at = [&](int frame) {
    return samples.begin() + std::min<ptrdiff_t>(ptrdiff_t(frame) * samplesPerFrame, std::ssize(samples));
  };
  const auto from = at(firstFrame), to = at(lastFrame + 1);
  return std::count(from, to, 0) * 10 >= (to - from) * 9;
}

/// One decoder, for one thread.
class Recognizer {
 public:
  Recognizer() {
    err_set_logfp(nullptr);
    const QByteArray hmm = modelFile("en-us").toUtf8(), lm = modelFile("en-us.lm.bin").toUtf8(),
                     words = modelFile("cmudict-en-us.dict").toUtf8();
    // Left to itself the decoder drops silence before it counts frames: every later word would lie too early.
    settings_.reset(cmd_ln_init(nullptr, ps_args(), TRUE, "-remove_silence", "no", "-hmm", hmm.constData(),
                                "-lm", lm.constData(), "-dict", words.constData(), nullptr));
    decoder_.reset(settings_ ? ps_init(settings_.get()) : nullptr);
    if (!decoder_) throw std::runtime_error("The speech recognition's model can't be loaded");
  }

  QList<SpokenWord> words(const SpeechAudio::Samples& samples, qint64 firstSample) {
    ps_decoder_t* decoder = decoder_.get();
    ps_start_utt(decoder);
    ps_process_raw(decoder, samples.data(), samples.size(), FALSE, TRUE);
    ps_end_utt(decoder);
    const qint64 offset = firstSample * 1000 / SpeechAudio::rate;
    QList<SpokenWord> result;
    for (ps_seg_t* segment = ps_seg_iter(decoder); segment; segment = ps_seg_next(segment)) {
      const char* spoken = ps_seg_word(segment);
      if (strchr("<[+", spoken[0])) continue;  // silence, noise
      int first = 0, last = 0;
      ps_seg_frames(segment, &first, &last);
      if (isMuted(samples, first, last)) continue;
      const double chance =
          logmath_exp(ps_get_logmath(decoder), ps_seg_prob(segment, nullptr, nullptr, nullptr));
      result.append({written(spoken), offset + first * 1000 / kFramesPerSecond,
                     offset + (last + 1) * 1000 / kFramesPerSecond, 0,
                     std::round(std::min(chance, 1.0) * 100) / 100});
    }
    return result;
  }

 private:
  struct Free {
    void operator()(cmd_ln_t* value) const { cmd_ln_free_r(value); }
    void operator()(ps_decoder_t* value) const { ps_free(value); }
  };
  std::unique_ptr<cmd_ln_t, Free> settings_;
  std::unique_ptr<ps_decoder_t, Free> decoder_;
};

}  // namespace

QList<SpokenWord> recognizeSpeech(SpeechAudio& audio, const std::function<bool()>& isCancelled) {
  std::mutex mutex;
  std::map<qint64, QList<SpokenWord>> stretches;
  std::exception_ptr failure;
  const auto work = [&] {
    try {
      std::unique_ptr<Recognizer> recognizer;
      while (!isCancelled()) {
        qint64 start = 0;
        SpeechAudio::Samples samples;
        {
          const std::lock_guard lock(mutex);
          samples = audio.nextStretch(&start);
        }
        if (samples.empty()) return;
        if (!recognizer) recognizer = std::make_unique<Recognizer>();
        auto words = recognizer->words(samples, start);
        const std::lock_guard lock(mutex);
        stretches[start] = std::move(words);
      }
    } catch (...) {
      const std::lock_guard lock(mutex);
      failure = std::current_exception();
    }
  };
  std::vector<std::thread> threads;
  for (int i = 0; i < qBound(1, QThread::idealThreadCount() / 2, 4); i++) threads.emplace_back(work);
  for (std::thread& thread : threads) thread.join();
  if (failure) std::rethrow_exception(failure);
  QList<SpokenWord> result;
  for (const auto& [start, words] : stretches) result += words;
  return result;
}
