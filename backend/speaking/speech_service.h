#pragma once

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

/// Gives what there is of a speaker: nothing where the account has no such recording.
using VoiceSamples =
    std::function<VoiceSample(const QString& owner, const QString& recordingId, const QString& speakerId)>;

/// Speaks replaced words anew: POST /api/speech/ takes a SpeechRequest and gives a SpeechAnswer, in the
/// speaker's own voice where enough is known of it. It keeps the voices that it needed last, in memory only.
class SpeechService : public BackendService {
 public:
  explicit SpeechService(const BackendContext& context, VoiceSamples samples = {})
      : context_(context), samples_(std::move(samples)) {}
  void addRoutes(httplib::Server& server) override;
  void forgetUser(const QString& userId) override;
  void forgetFile(const QString& userId, const QString& fileId) override;

 private:
  struct LearntVoice {
    OwnVoice voice;
    QList<SpokenWord> words, recorded;  ///< As in its sample.
  };
  using Learning = std::shared_future<std::shared_ptr<const LearntVoice>>;

  /// Null where too little is known of it.
  std::shared_ptr<const LearntVoice> voiceFor(const QString& owner, const SpeechRequest& request);
  std::optional<SpeechAnswer> speakAsRecorded(const QString& owner, const SpeechRequest& request);

  const BackendContext& context_;
  const VoiceSamples samples_;
  std::mutex mutex_;
  std::deque<std::pair<QStringList, Learning>> voices_;  ///< By account, recording and speaker.
};
