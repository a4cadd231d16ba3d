#pragma once

#include "app/state/editing/edit_controller.h"
#include "core/waiting/generation.h"

class Effects;
class Transport;
class Treatments;

/// The named versions of the edit, and which of them is edited.
class Compositions : public EditController {
 public:
  Compositions(EditSession& session, Transport& transport, Effects& effects, Treatments& treatments);

  /// As the engine lists them.
  Task<QList<CommitInfo>> getCommits(EditScope scope);

  /// Of the current edit. It is edited from then on.
  Task<EditResult> createCommit(EditScope scope, QString name);
  /// Gives the copy's id. A copy of the current composition takes its place, with the pending edits.
  Task<std::optional<quint64>> duplicateCommit(EditScope scope, quint64 commitId, QString name,
                                               bool showCreatedToast = true);
  Task<EditResult> renameCommit(EditScope scope, quint64 commitId, QString name);
  Task<EditResult> deleteCommit(EditScope scope, quint64 commitId);
  /// Makes it the current one. When several are chosen in quick succession the last one counts, and the
  /// others are cancelled.
  Task<EditResult> restoreCommit(EditScope scope, quint64 commitId);
  /// From its start.
  Task<> playComposition(EditScope scope, quint64 commitId);

 private:
  Task<EditOutcome> restoreInTurn(EditScope scope, quint64 commitId, Generation::Ticket choice);
  void tell(const EditSession::CompositionEvent& event);
  void showCreated(quint64 commitId) const;
  QString nameOf(quint64 commitId, const QString& otherwise) const;

  Transport& transport_;
  Effects& effects_;
  Treatments& treatments_;
  Generation choices_;
  int restoring_ = 0;
  std::optional<qint64> switchShownAt_;
  Subscription changed_;
};
