#pragma once

#include <QHash>

#include "app/services/engine/file_state.h"
#include "core/state/preferences.h"

/// What is still to be done about one import. The back end makes a recording's row, and it may arrive here
/// long after the import has ended, or only in the next run of the program.
struct ImportNote {
  /// `Waiting`: the back end couldn't be asked for a recording yet, and the note has a name of its own.
  enum class Outcome { Running, Uploaded, Failed, Removed, Waiting };

  Outcome outcome = Outcome::Running;
  QString folderId = {};  ///< Where the row is still to be put.
  /// What is being sent, in case the program ends before the account has its own copy.
  std::optional<FileState> source = {};
  bool isSourceTemporary = false;

  bool waitsForRow() const {
    return outcome != Outcome::Waiting && (outcome != Outcome::Running || !folderId.isEmpty());
  }
};

/// An account's notes on imports, by recording, among the program's preferences.
class ImportNotes {
 public:
  ImportNotes(Preferences& preferences, QString ownerId)
      : preferences_(preferences), ownerId_(std::move(ownerId)) {}

  /// One that can't be read counts as none.
  std::optional<ImportNote> of(const QString& recordingId) const;
  QHash<QString, ImportNote> all() const;
  /// The files that imports still send.
  QStringList sources() const;
  /// Files that have no recording yet: only these notes know of them.
  bool isAnyWaiting() const;
  /// Whoever removes his library from this computer leaves no names of his files behind.
  void forgetFiles();

  void keep(const QString& recordingId, const ImportNote& note);
  /// Does nothing without a note.
  void change(const QString& recordingId, const std::function<void(ImportNote&)>& edit);
  void forget(const QString& recordingId);

 private:
  Preferences& preferences_;
  QString ownerId_;
};
