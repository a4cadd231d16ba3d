#pragma once

#include <deque>
#include <mutex>
#include <optional>
#include <string>

#include "engine/project/project_content.h"

namespace engine {

/// What could be taken back in an edit that was closed.
struct ClosedEdit {
  std::string file;  ///< The name of the project file that holds the edit.
  std::optional<QString> recordingId;
  Editor::Past past;
  uint32_t active = Editor::kRaw;  ///< The composition that was chosen last, which the file may not know.
  SoundCopies sounds;              ///< That no save has named, and that the past leads back to.
  /// Stored ones that only the past leads back to. Their files may go meanwhile: other computers don't know
  /// of it.
  std::map<QString, std::shared_ptr<const WavReader>> stored = {};
};

/// Those that were closed last. Whoever looks at another recording finds them again. Any thread.
class ClosedEdits {
 public:
  static ClosedEdits& instance();

  void keep(ClosedEdit edit);
  std::optional<ClosedEdit> find(const std::string& file) const;
  /// It is open again.
  void forgetFile(const std::string& file);
  /// Those of a recording, or all.
  void forget(const std::optional<QString>& recordingId);

 private:
  static constexpr size_t kMost = 8;

  mutable std::mutex mutex_;
  std::deque<ClosedEdit> edits_;
};

}  // namespace engine
