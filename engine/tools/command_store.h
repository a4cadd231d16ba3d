#pragma once

#include <QString>
#include <filesystem>

#include "core/values/json.h"

namespace engine {

/// What became of the assistant's commands to one recording. A command is admitted once; whoever asks again
/// hears its state and, when it is done, its receipt. One file each, which outlives the process. A command
/// that was on its way when a session ended is "unknown" for good: it may have taken effect.
class CommandStore {
 public:
  /// The edit at the moment of an action.
  struct Present {
    Json context;  ///< "execution_session_id", "composition_id", "revision"
    uint64_t savedRevision = 0;
  };

  CommandStore(const std::filesystem::path& projectFolder, const QString& recordingId);

  /// Does what "action" says and answers it. An action that finds another state changes nothing.
  Json answer(const Json& command, const Present& present);

 private:
  Json begin(const Json& command, const Present& present);
  Json complete(const Json& command, const Present& present);
  Json observe(const Json& command, const Present& present);
  Json persist(const Json& command, const Present& present);
  Json acknowledge(const Json& command, const Present& present);
  Json outbox(const Present& present);

  std::filesystem::path fileOf(const QString& operation) const;
  /// The operation's file once its receipt is acknowledged: only an old command, delivered again, needs to be
  /// read there.
  std::filesystem::path acknowledgedFileOf(const QString& operation) const;
  /// Null for an operation that nobody began.
  Json load(const std::filesystem::path& file, const Present& present) const;
  Json stored(const Json& command, const Present& present) const;
  void store(const QString& operation, const Json& entry) const;

  const std::filesystem::path folder_;
};

}  // namespace engine
