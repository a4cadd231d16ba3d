#pragma once

#include <QMap>
#include <QStringList>
#include <functional>

#include "app/state/editing/edit_controller.h"

/// Who speaks, and what they are called.
class Speakers : public EditController {
 public:
  using Names = QMap<QString, QString>;  ///< By speaker id.

  explicit Speakers(EditSession& session);

  /// In the order in which they first speak.
  QStringList transcriptSpeakerIds() const;
  /// The names that exports and the assistant use from now on, all of them. The engine gets them again with
  /// every load.
  Task<> syncSpeakerDisplayNames(EditScope scope, Names names);
  /// A speaker was linked to a person, or is no longer: views read the names again.
  void notifySpeakerLinksChanged();

  /// One has said who somebody is. That is no step of the history, but an undo takes it back in its place,
  /// and a redo says it again. `swap()` changes between who they are and who they were.
  void named(std::function<Task<>()> swap);
  bool canTakeNameBack() const { return !namings_.empty(); }
  /// The last one, if it is newer than this step of the history.
  Task<bool> takeNameBack(qint64 newestStep);
  bool canNameAgain() const;
  Task<bool> nameAgain();

 private:
  struct Naming {
    qint64 after = 0;  ///< The newest step of the history then.
    std::function<Task<>()> swap;
    qsizetype redoSteps = 0;  ///< That could be made again when it was taken back.
  };
  Task<> move(std::vector<Naming>& from, std::vector<Naming>& to);

  std::vector<Naming> namings_, takenBack_;
  std::optional<Names> names_;
  Subscription loaded_;
};
