#pragma once

#include "app/state/editing/playback/transport.h"
#include "app/state/editing/sound/levels.h"

/// Treatments of the whole recording, which can be switched off again.
class Treatments : public SoundController {
 public:
  Treatments(EditSession& session, Transport& transport);

  // ---- Word levelling: every word about as loud as the others

  /// Switching it on begins with the usual amount.
  Task<EditResult> setWordVolumeCorrectionEnabled(EditScope scope, bool enabled);
  /// 0 to 1; nothing is the usual amount. Switches it on.
  Task<EditResult> setWordVolumeCorrectionAmount(EditScope scope, std::optional<double> amount);

  // ---- Plosive repair

  Task<EditResult> setPlosiveRepairEnabled(EditScope scope, bool enabled);
  void requestPlosiveRepairCancel();
  /// Waits for something that may render the repair anew. After half a second the editor is busy with it.
  Task<> showPlosiveRepair(EditScope scope, Task<> render);

  // ---- Auto level: every speaker as loud as the others

  /// NothingToDo also when no fader moved.
  Task<EditResult> setAutoLevelEnabled(EditScope scope, bool enabled);

 private:
  Task<StateChange> readLevelling(EditScope scope);
  Task<EditResult> levelWords(EditScope scope, bool enabled, std::optional<double> amount);
  Task<> takeBack(EditTurn turn, std::optional<quint64> made);

  void showPlosiveSwitch(bool enabled);
  void cancelPlosiveRender();

  Transport& transport_;
  Deeds::Request* plosives_ = nullptr;  ///< The switch that is still being prepared.
};
