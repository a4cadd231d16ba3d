#pragma once

#include <QThreadPool>
#include <atomic>
#include <deque>
#include <future>
#include <mutex>

#include "backend/server/service.h"
#include "backend/speaking/own_voice.h"

/// Some minutes of one speaker of a recording.
struct VoiceSample {
  SpeechSamples sound;         ///< With `kFullSamplesPerMs`.
  QList<SpokenWord> words;     ///< In milliseconds of the sound.
  QList<SpokenWord> recorded;  ///< The same in those of the recording.
};

/// Gives what there is of a speaker, up to about so many milliseconds: nothing where the account has no such
/// recording. It asks `goesOn` on the way, and ends early once that says no.
using VoiceSamples =
    std::function<VoiceSample(const QString& owner, const QString& recordingId, const QString& speakerId,
                              qint64 most, const std::function<bool()>& goesOn)>;

/// Speaks replaced words anew: POST /api/speech/ takes a SpeechRequest and gives a SpeechAnswer, in the
/// speaker's own voice where enough is known of it. It learns a voice from some minutes, so that nobody waits
/// for long, and then from many more: the more sounds there are, the clearer are new words. It keeps the
/// voices that it needed last, in memory only.
class SpeechService : public BackendService {
 public:
  explicit SpeechService(const BackendContext& context, VoiceSamples samples = {});
  ~SpeechService() override { stop(); }
  void addRoutes(httplib::Server& server) override;
  void forgetUser(const QString& userId) override;
  void forgetFile(const QString& userId, const QString& fileId) override;
  void stop() override;

 private:
  struct LearntVoice {
    OwnVoice voice;
    QList<SpokenWord> words, recorded;           ///< As in its sample.
    mutable std::atomic<bool> isEnough = false;  ///< Or more of it is being learnt.
  };
  using Voice = std::shared_ptr<const LearntVoice>;
  using Learning = std::shared_future<Voice>;

  /// Null where too little is known of it.
  Voice voiceFor(const QString& owner, const SpeechRequest& request);
  /// Puts a better one in the voice's place, if more words than those `known` were said, and unless it was
  /// forgotten meanwhile.
  void learnMore(const QStringList& id, qsizetype known);
  std::optional<SpeechAnswer> speakAsRecorded(const QString& owner, const SpeechRequest& request);

  /// False once it is to stop. Lets somebody who waits for words have them first.
  bool goesOn();

  const BackendContext& context_;
  const VoiceSamples samples_;
  std::mutex mutex_;
  std::deque<std::pair<QStringList, Learning>> voices_;  ///< By account, recording and speaker.
  std::atomic<bool> stopping_ = false;
  std::atomic<int> asked_ = 0, answered_ = 0;  ///< How many requests.
  QThreadPool workers_;
};
