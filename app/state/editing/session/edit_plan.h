#pragma once

#include <QString>
#include <exception>
#include <functional>

#include "app/state/editing/session/busy_state.h"
#include "app/state/editing/session/edit_scope.h"
#include "bridge/transcript/transcript_unit.h"
#include "core/state/edit_result.h"
#include "core/values/units.h"

struct TranscriptEditState;

/// Changes the state in the same step as the next refresh.
using StateChange = std::function<void(TranscriptEditState& next)>;

/// What an operation needs of the editor. Each also needs what stands before it.
enum class EditNeeds {
  Open,      ///< The recording is open and shown.
  Analyzed,  ///< Its audio isn't being analysed.
  Idle,      ///< Nothing keeps the editor busy, and no other composition is on its way.
  Alone,     ///< No file is being added.
};

/// Why another composition is the active one after an edit.
enum class CompositionChange {
  Made,     ///< An edit of the original made it.
  Created,  ///< It was asked for.
  Chosen,
  Undone,  ///< A step of the history leads there.
  Redone,
};

/// What EditSession::edit does around an edit.
struct EditPlan {
  /// The operation, for the log.
  const char* name = "";

  /// What it is about, by the indices of `state().transcript` at the moment of the call. When its turn comes
  /// the same units are found again; it is refused when they are gone or others have come between them.
  std::optional<UnitRange> units = {};
  /// The stretch of time that it is about. Refused when the edit has changed meanwhile.
  std::optional<TimeRange> time = {};

  std::optional<BusyReason> busy = {};
  /// It is refused while that isn't so. Edits needn't be idle: they wait for each other.
  EditNeeds needs = EditNeeds::Analyzed;

  /// For the usage statistics, when something changed. Empty: not counted.
  QString feature = {};
  /// Told to the user when their edit fails. Empty: nothing is, and the caller tells.
  QString failure = {};

  /// Playback that was inside the range goes on one unit before it, so that the joint is heard.
  bool resumesOneUnitBefore = false;
  /// What it says when another composition is the active one afterwards. One that was asked for or chosen
  /// cancels the edits that wait.
  CompositionChange composition = CompositionChange::Made;
  bool choosesComposition() const {
    return composition == CompositionChange::Created || composition == CompositionChange::Chosen;
  }
  /// Called after the edit, when the state is published anew.
  StateChange publish = {};
  /// As of its scope. EditSession::edit() sets it.
  qint64 asked = 0;
};

/// An edit that has its turn.
struct EditTurn {
  /// For everything that the edit calls.
  EditScope scope;
  /// What the engine's "AndCommit" operations ask for.
  quint64 compositionId = 0;
  /// Where `EditPlan::units` are now.
  UnitRange units;

  /// An edit is never cut in two: the engine answers until the recording is closed, also when nobody wants
  /// the result any more. A body of several calls asks here, where it can stop cleanly.
  void throwIfCancelled() const { scope.cancellation.throwIfCancelled(); }
};

/// The edit itself. It may throw; EditResult::NothingToDo is as good an answer as Applied.
using EditBody = std::function<Task<EditResult>(EditTurn turn)>;

/// What became of an edit.
struct EditOutcome {
  EditResult result = EditResult::Applied;
  /// Why it was refused or cancelled, or what failed.
  QString reason = {};
  std::exception_ptr failure = {};
  /// The project has changed, also when the edit failed half-way.
  bool hasChanged = false;
  /// False: it is done, but the state couldn't be read again.
  bool isShown = true;
};
