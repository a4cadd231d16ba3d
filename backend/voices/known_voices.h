#pragma once

#include <mutex>

#include "backend/voices/voice_print.h"
#include "core/sqlite/connection.h"

/// About 0 for one voice, mostly above 0.45 for two. It doesn't grow with the amount of speech.
double voiceDistance(const VoicePrint& one, const VoicePrint& other);

/// The voices that each account's recordings have, so that a speaker keeps an id from one recording to the
/// next. They never leave the back end, and are never compared across accounts. Called from many threads.
class KnownVoices {
 public:
  explicit KnownVoices(const QString& file);

  /// One id for each speaker of a recording, all different: that of a known voice, or a new one when in
  /// doubt. A recording that is heard again gets the same ids.
  QStringList idsOf(const QString& owner, const QString& recordingId,
                    const std::vector<VoicePrint>& speakers);
  void forget(const QString& owner);
  void forget(const QString& owner, const QString& id);

 private:
  std::mutex mutex_;
  Connection connection_;
};
