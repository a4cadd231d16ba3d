#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <thread>

#include "backend/rows/account_rows.h"
#include "backend/server/service.h"
#include "backend/text/outline.h"
#include "backend/uploads/incoming_recordings.h"
#include "backend/voices/known_voices.h"
#include "core/wire/transcript.h"

class SpeechAudio;

/// Makes an uploaded file a recording: finds its words, speakers and topics, and adds its transcript and its
/// first audio version. Two at a time, so that a short one needn't wait for a long one; what was under way
/// when the program ended begins anew. While the disk is full a recording waits, and its row says so.
///
/// Where the back end takes seeds, POST /seed/outcomes says what becomes of the caller's next recordings, in
/// their order:
///   [{"status": "402", "error": "Too noisy"}, {"transcript": {...}}]
/// A failure has the status 201, 302, 402 or 900. A transcript, in the form of its file, takes the place of
/// what would be recognised.
class ProcessingService : public BackendService {
 public:
  ProcessingService(BackendContext& context, std::shared_ptr<AccountRows> rows,
                    std::shared_ptr<ObjectStore> objects, std::shared_ptr<IncomingRecordings> recordings,
                    std::chrono::milliseconds pauseWhenFull = std::chrono::seconds(30));
  ~ProcessingService() override { stop(); }

  void addRoutes(httplib::Server& server) override;
  void forgetUser(const QString& userId) override { voices_.forget(userId); }
  void forgetFile(const QString& userId, const QString& fileId) override { voices_.forget(userId, fileId); }
  void stop() override;

  /// Of what was said in it.
  static QString transcriptKeyOf(const IncomingRecording& recording);

 private:
  struct Outcome {
    QString status;  ///< Empty for a success.
    QString error;
    std::optional<Transcript> transcript;
  };
  static Outcome outcomeFrom(const Json& json);

  /// What is known of a recording's content.
  struct Content {
    Transcript transcript;
    QString title;
    QString summary;  ///< Empty for a short one.
  };

  void run();
  /// Waits for a recording and processes it. False when the program ends. Throws when its outcome can't be
  /// stored.
  bool processNext();
  /// Does `step` again until there is room for what it stores. False when the program ends before.
  bool onceThereIsRoom(const IncomingRecording& recording, const std::function<void()>& step);
  /// Throws only when the outcome can't be stored. False when the program's end broke it off.
  bool settle(const IncomingRecording& recording, const Outcome& outcome);
  bool process(const IncomingRecording& recording, const Outcome& outcome);
  Content transcribe(const IncomingRecording& recording, const Outcome& outcome);
  Content listenTo(SpeechAudio& audio, const IncomingRecording& recording);
  void publish(const IncomingRecording& recording, const Content& content);
  /// The program ends, or the user has deleted the recording.
  bool isUnwanted(const IncomingRecording& recording);
  Outcome takeOutcome(const QString& owner);

  BackendContext& context_;
  std::shared_ptr<AccountRows> rows_;
  std::shared_ptr<ObjectStore> objects_;
  std::shared_ptr<IncomingRecordings> recordings_;
  KnownVoices voices_;
  std::mutex mutex_;
  std::map<QString, std::deque<Outcome>> outcomes_;
  const std::chrono::milliseconds pauseWhenFull_;
  std::atomic<bool> stopping_ = false;
  std::condition_variable stopped_;
  std::mutex start_;  ///< Held while the next recording is waited for, so that outcomes keep their order.
  std::vector<std::thread> threads_;
};
