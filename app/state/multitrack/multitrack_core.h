#pragma once

#include <list>

#include "app/services/analytics/analytics_service.h"
#include "app/services/lifecycle/quit_save_flusher.h"
#include "app/services/multitrack/preparation_service.h"
#include "app/state/multitrack/multitrack_peaks.h"
#include "app/state/multitrack/multitrack_state.h"
#include "core/waiting/async_mutex.h"

/// Proof that a function runs on the chain, which hands it to each step. What needs it can be called from
/// there alone, and a step calls it by name: it must never wait for another step.
class OnChain {
  friend class MultitrackCore;
  OnChain() = default;
};

/// What all parts of the multitrack state share: the state, the open preparation's service, and the chain on
/// which everything runs that changes the engine or what is stored, one step after another.
///
/// A task of a part begins with `const auto self = core_.alive();`, so that all of them outlive it.
class MultitrackCore : public Cubit<MultitrackState> {
  Q_OBJECT

 public:
  struct Services {
    AnalyticsService& analytics;
    QuitSaveFlusher& saves;
    Clock& clock;
    std::function<std::shared_ptr<PreparationService>(std::shared_ptr<MultitrackAttachmentQueue>)>
        makePreparations;
  };

  std::shared_ptr<void> alive() { return shared_from_this(); }
  const Services& services() const { return services_; }
  template <class Change>
  void update(Change&& change) {
    Cubit::update(std::forward<Change>(change));
  }
  using Cubit::publish;

  // ---- The open preparation

  /// Null while no account is connected.
  const std::shared_ptr<PreparationService>& service() const { return service_; }
  /// Disposed while nothing is open.
  MultitrackSession engine() const { return service_ ? service_->session() : MultitrackSession(); }
  /// Shows what the engine has after a change.
  Task<> refresh();
  /// Shows the revision that was stored.
  void showCurrent();
  /// The revision that the selection asked to open.
  QString openedRevision;
  /// A page mixes the selected preparation.
  bool isEditorOpen() const { return isEditorOpen_; }
  void setEditorOpen(bool isOpen) { isEditorOpen_ = isOpen; }
  MultitrackPeaks* peaks() const { return peaks_.get(); }

  // ---- The chain

  using Step = std::function<Task<>(OnChain)>;
  struct Outcome {
    std::exception_ptr failure;  ///< Null when the step succeeded.
  };
  /// Ends when the step has run, and keeps it until then. Its failure is shown, and given back. A step whose
  /// account was left doesn't run.
  Task<Outcome> run(Step step);
  /// Runs a step that stores a new name. When it fails, fields show the old one again.
  Task<> runRename(Step step);
  /// Changes that were made here went with what another device did: that stays until it is read.
  static void tellOfOtherDevice(const QString& title, const QString& text);
  static void tellOfMixElsewhere();
  /// Logs a failure and shows it.
  void fail(std::exception_ptr failure);
  /// Of the account: steps and results of one that was left don't count.
  Generation::Ticket connection() const { return connection_.current(); }

  // ---- What runs, for the user

  /// Something that runs, as the state shows it for as long as the mark lives.
  struct Work {
    MultitrackTask task = MultitrackTask::None;
    QString message = {};
    bool isBusy = false;
    bool isSaving = false;
  };
  class WorkMark {
   public:
    WorkMark(MultitrackCore& core, Work work);
    ~WorkMark();
    Q_DISABLE_COPY_MOVE(WorkMark)
    void say(const QString& message);

   private:
    std::shared_ptr<void> alive_;
    MultitrackCore& core_;
    std::list<Work>::iterator place_;
  };
  /// The selection can't be used before this has happened. None: it can.
  void waitFor(MultitrackTask task);
  double position() const { return position_; }
  void setPosition(double seconds);
  /// Below 0: nobody knows.
  double progress() const { return progress_.value_or(-1); }
  void setProgress(std::optional<double> fraction);

  // ---- Saving

  /// 10 seconds after the last change. A draft only when it is published.
  void scheduleSave(const QString& editedAt);
  Task<> flushSave(OnChain);
  bool hasPendingSave() const { return pendingSave_.has_value(); }
  void dropPendingSave();
  /// Throws "Multitrack changes could not be saved.".
  Task<> flushPendingChanges();

 Q_SIGNALS:
  void positionChanged();
  void progressChanged();
  /// A step has succeeded.
  void stepped();
  void failed();
  void renameFailed();
  void refreshed();

 protected:
  explicit MultitrackCore(Services services);
  void connectService(std::shared_ptr<PreparationService> service) { service_ = std::move(service); }
  /// Gives the service to be closed, and forgets all that belonged to it.
  std::shared_ptr<PreparationService> disconnectService();

 private:
  Task<Outcome> runStep(Step step, Generation::Ticket connection);
  void showWork();

  Services services_;
  AsyncMutex chain_{QStringLiteral("multitrack")};
  Generation connection_;
  std::shared_ptr<PreparationService> service_;
  std::shared_ptr<MultitrackPeaks> peaks_;
  bool isEditorOpen_ = false;
  std::list<Work> works_;
  MultitrackTask waitingFor_ = MultitrackTask::None;
  std::optional<QString> pendingSave_;  ///< When the last unsaved change was made.
  Clock::Timer saveTimer_;
  double position_ = 0;
  std::optional<double> progress_;
};
