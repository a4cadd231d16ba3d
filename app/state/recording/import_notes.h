#pragma once

#include <QHash>

#include "core/state/preferences.h"

/// What is still to be done about one import. It is kept before anything else is done, so that the import
/// goes on after any end of the program. The back end makes a recording's row, and it may arrive here long
/// after the import has ended, or only in the next run of the program.
struct ImportNote {
  /// `Waiting`: the back end hasn't told yet that it has made the recording.
  enum class Outcome { Running, Uploaded, Failed, Removed, Waiting };

  Outcome outcome = Outcome::Running;
  QString folderId = {};  ///< Where the row is still to be put.
  QString path = {};      ///< The chosen file, until the import has ended.
  QString title = {};

  /// Its file isn't at the back end yet.
  bool isUnderWay() const { return outcome == Outcome::Waiting || outcome == Outcome::Running; }
  bool waitsForRow() const { return !isUnderWay() || !folderId.isEmpty(); }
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
