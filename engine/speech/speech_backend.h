#pragma once

#include <mutex>

#include "bridge/wire/wire_ports.h"
#include "core/wire/speech_messages.h"
#include "engine/media/job.h"

namespace engine {

/// The back end that speaks corrections. Any thread.
class SpeechBackend {
 public:
  /// `provider` gives a new token once the present one is refused.
  void set(const QString& address, const std::optional<QString>& token, const TokenProvider& provider);

  /// Waits for the answer. Throws CancelledError with `kSpeechCancelled` soon after the job is cancelled, and
  /// EngineError, with `kSpeechOffline` when the back end can't be reached.
  SpeechAnswer speak(const SpeechRequest& request, const Job& job);

 private:
  struct Settings {
    QString address;
    std::optional<QString> token;
    TokenProvider provider;
  };
  Settings settings();
  static std::optional<QString> freshToken(const TokenProvider& provider, const Job& job);

  std::mutex mutex_;
  Settings settings_;
};

}  // namespace engine
