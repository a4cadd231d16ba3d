#pragma once

#include <QHash>
#include <functional>

#include "app/services/editor/editor_undo_service.h"
#include "app/state/editing/session/edit_scope.h"
#include "core/waiting/clock.h"
#include "core/waiting/shared_result.h"

/// What was done in a recording and can be taken back, in the order in which it was asked for: steps of the
/// engine's history, what is no step, and what is still on its way. Each composition has its own.
class Deeds {
 public:
  struct Deed {
    qint64 asked = 0;  ///< When. Later ones have greater numbers.
    quint64 composition = 0;
    qint64 takenBack = 0;  ///< When, by the same numbers. 0: it holds.
    qint64 step = 0;       ///< In the engine's history. 0: it is none.
    /// The version of the edit from which on a step is seen that the user hasn't asked for.
    quint64 version = 0;
    /// What is no step: takes it back, and does it again. What is on its way is called off for good.
    std::function<Task<>()> change = {};
    bool isOnItsWay = false;
    qint64 knownFrom = 0;  ///< By the clock, for what is no step.
  };

  /// Something that takes its time: an undo calls it off as long as this lives. What is done with `scope`
  /// from now on belongs to it, and is cancelled with it.
  class Request : public CancellationSource {
   public:
    /// The user doesn't know of it for so long.
    Request(Deeds& deeds, EditScope& scope, Milliseconds unknown = {});
    ~Request();
    /// What took its time is there, and only has to come into its place: who waits for all goes on.
    void arrive() { ended_.set(); }
    Request(const Request&) = delete;
    Request& operator=(const Request&) = delete;

   private:
    friend class Deeds;
    Deeds& deeds_;
    const qint64 asked_;
    const SharedResult<> ended_;
    const Cancellation::Registration outer_;
  };

  /// `changed` hears of what is no step.
  Deeds(Clock& clock, std::function<void()> changed) : clock_(clock), changed_(std::move(changed)) {}

  /// For what is asked for now. Edits that are asked for with one number are one step.
  qint64 now() { return ++now_; }
  /// Something was done that is no step.
  void add(std::function<Task<>()> change) { add({.asked = now(), .change = std::move(change)}); }

  /// Whether something takes its time, and is still wanted.
  bool isAnyOnItsWay() const;
  /// Ends when all has come that was asked for so far, or was given up.
  Task<> finished() const;
  /// Calls off all that is on its way.
  void callOff();

  /// The newest of what holds, and was seen in this version of the edit or known at this time of the clock.
  std::optional<Deed> last(quint64 seenVersion, qint64 time) const;
  /// What was taken back last, unless something was asked for since.
  std::optional<Deed> next() const;
  /// Takes it back, or does it again, but for its step: of that it ends what is still on its way.
  Task<> change(Deed deed, qint64 asked);

  /// The step that what comes of it is a part of. 0: none yet, but other things were taken back since. None:
  /// it is new.
  std::optional<qint64> continuedBy(qint64 asked) const;
  /// Nothing was asked for or taken back since.
  bool isLatest(qint64 asked) const;

  // ---- For the session

  /// What the engine has now. What has changed came by itself, unless file() follows.
  void read(quint64 composition, const HistoryLists& steps, quint64 version);
  void file(const EditScope& scope, qint64 asked);
  /// An edit of the original has made another composition, which goes on with it.
  void moveOn(quint64 from, quint64 to);
  void clear() { deeds_.clear(); }

 private:
  void add(Deed deed);
  void forget(qint64 asked);
  template <class Has>
  bool any(Has has) const;

  Clock& clock_;
  const std::function<void()> changed_;
  qint64 now_ = 0;
  quint64 composition_ = 0;
  QHash<qint64, Deed> deeds_;   ///< By their steps; the others by their negative numbers.
  QList<qint64> changedSteps_;  ///< They are new, or were just taken back.
  QList<Request*> requests_;
};
