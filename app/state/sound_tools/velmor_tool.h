#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>
#include <array>

#include "app/state/editing/transcript_edit_cubit.h"
#include "ui_kit/views/editor/panels/macros/velmor_knob_data.h"

/// The three macros of the effects. The first one that is turned up switches the effects on, the last one
/// that is turned down switches them off.
class VelmorTool : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by SoundTools")
  Q_PROPERTY(VelmorKnobData sublift READ sublift NOTIFY changed)
  Q_PROPERTY(VelmorKnobData exciter READ exciter NOTIFY changed)
  Q_PROPERTY(VelmorKnobData dravelor READ dravelor NOTIFY changed)
  Q_PROPERTY(bool canReset READ canReset NOTIFY changed)
  /// The recommended values are heard.
  Q_PROPERTY(bool automatic READ isAutomatic NOTIFY changed)

 public:
  explicit VelmorTool(std::shared_ptr<TranscriptEditCubit> editing);

  /// A hand takes up a knob. What it turns until it takes up another one is one step of the history.
  Q_INVOKABLE void takeUp();
  // For every step of a turn. From 0 to 1.
  Q_INVOKABLE void turnSublift(double amount) { turn(Sublift, amount); }
  Q_INVOKABLE void turnExciter(double amount) { turn(Exciter, amount); }
  Q_INVOKABLE void turnDravelor(double amount) { turn(MasterDravelor, amount); }
  Q_INVOKABLE void reset();
  /// Switching it off brings back the values from before, and whether the effects were on.
  Q_INVOKABLE void toggleAutomatic();
  /// The tool isn't shown any more: the values from before are forgotten.
  Q_INVOKABLE void forgetBefore() { before_.amounts = {}; }

  VelmorKnobData sublift() const;
  VelmorKnobData exciter() const;
  VelmorKnobData dravelor() const;
  bool canReset() const { return amounts() != Amounts(); }
  bool isAutomatic() const;

 Q_SIGNALS:
  void changed();

 private:
  enum Macro { Sublift, Exciter, MasterDravelor };
  using Amounts = std::array<double, 3>;
  struct Setting {
    Amounts amounts = {};
    bool isVelmorOn = false, isDravelorOn = false;
  };

  const EffectsState& effects() const { return editing_->state().sound.effects; }
  bool areBothOn() const { return effects().velmorEnabled && effects().dravelorEnabled; }
  /// Those in the hand before those that the effects have.
  Amounts amounts() const;
  void turn(Macro macro, double amount);
  void applyWaiting();
  static Task<> apply(std::shared_ptr<TranscriptEditCubit> editing, QPointer<VelmorTool> tool);

  const std::shared_ptr<TranscriptEditCubit> editing_;
  /// What the effects get once they are switched on.
  std::array<std::optional<double>, 3> waiting_;
  /// What comes back with them, in place of what the amounts ask for.
  std::optional<Setting> returning_;
  bool isSwitching_ = false;
  std::optional<Macro> held_;
  Setting before_;
};
