#include "backend/processing/heard_speech.h"

#include <QSemaphore>
#include <QThread>
#include <map>
#include <mutex>
#include <thread>

#include "backend/hearing/speech_recognizer.h"
#include "backend/voices/heard_voices.h"
#include "backend/voices/speakers.h"

namespace {

struct HeardStretch {
  QList<SpokenWord> words;
  std::vector<VoicePrint> prints;  ///< One for each word.
};

/// How many stretches are heard at once, of all recordings together: each takes a core, and some 100 MB.
int mostAtOnce() { return qBound(1, QThread::idealThreadCount() / 2, 4); }

HeardStretch hear(SpeechRecognizer& recognizer, const SpeechSamples& samples, qint64 firstSample) {
  HeardStretch heard{recognizer.words(samples), {}};
  heard.prints = recognizer.prints(samples, heard.words);
  hearQuietVoices(heard.prints, heard.words, samples);
  for (SpokenWord& word : heard.words) {
    word.start += firstSample / kSpeechSamplesPerMs;
    word.end += firstSample / kSpeechSamplesPerMs;
  }
  return heard;
}

/// The one at which most of each word is said. Empty for a recording that isn't mixed of several.
std::vector<size_t> microphonesOf(const QList<SpokenWord>& words, const std::vector<MicrophoneTurn>& turns) {
  std::vector<size_t> microphones;
  for (const SpokenWord& word : turns.empty() ? QList<SpokenWord>() : words) {
    std::map<size_t, qint64> times;
    qint64 from = word.start;
    auto turn = std::ranges::upper_bound(turns, word.start, {}, &MicrophoneTurn::end);
    for (; turn != turns.end() && from < word.end; ++turn)
      times[turn->microphone] += std::min<qint64>(turn->end, word.end) - std::exchange(from, turn->end);
    const auto most = std::ranges::max_element(times, {}, [](const auto& time) { return time.second; });
    microphones.push_back(most == times.end() ? turns.back().microphone : most->first);
  }
  return microphones;
}

}  // namespace

HeardSpeech hearSpeech(SpeechAudio& audio, const std::function<bool()>& isCancelled,
                       const std::function<void(double)>& progressed) {
  std::mutex mutex;
  size_t samplesHeard = 0;
  std::map<qint64, HeardStretch> stretches;
  std::exception_ptr failure;
  static QSemaphore places(mostAtOnce());
  const auto work = [&] {
    try {
      std::unique_ptr<SpeechRecognizer> recognizer;
      while (!isCancelled()) {
        places.acquire();
        const QSemaphoreReleaser place(places);
        qint64 start = 0;
        SpeechSamples samples;
        {
          const std::lock_guard lock(mutex);
          samples = audio.nextStretch(SpeechRecognizer::stretchLength(), &start);
        }
        if (samples.empty()) return;
        if (!recognizer) recognizer = SpeechRecognizer::create();
        HeardStretch heard = hear(*recognizer, samples, start);
        const std::lock_guard lock(mutex);
        stretches[start] = std::move(heard);
        samplesHeard += samples.size();
        if (progressed) progressed(double(samplesHeard) / double(audio.milliseconds() * kSpeechSamplesPerMs));
      }
    } catch (...) {
      const std::lock_guard lock(mutex);
      failure = std::current_exception();
    }
  };
  std::vector<std::thread> threads;
  for (int i = 0; i < mostAtOnce(); i++) threads.emplace_back(work);
  for (std::thread& thread : threads) thread.join();
  if (failure) std::rethrow_exception(failure);
  HeardSpeech result;
  std::vector<VoicePrint> prints;
  for (const auto& [start, heard] : stretches) {
    if (!heard.words.isEmpty() && !result.words.isEmpty()) result.cuts.push_back(result.words.size());
    result.words += heard.words;
    prints.insert(prints.end(), heard.prints.begin(), heard.prints.end());
  }
  result.speakers =
      tellSpeakersApart(result.words, prints, result.cuts, microphonesOf(result.words, audio.microphones()));
  return result;
}
