#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>
#include <cmath>
#include <limits>

#include "app/state/editing/sound/breaths.h"
#include "app/state/editing/transcript_edit_cubit.h"

namespace BreathStrengths {
Q_NAMESPACE
QML_NAMED_ELEMENT(BreathStrength)
/// As BreathReductionLevel.
enum Value { Off, Light, Medium, Strong, Custom, Mixed };
Q_ENUM_NS(Value)
}  // namespace BreathStrengths

/// How much the breaths of the recording are turned down, the scan that finds them, and the way from one to
/// the next.
class BreathTool : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by SoundTools")
  Q_PROPERTY(bool enabled READ isEnabled NOTIFY changed)
  Q_PROPERTY(BreathStrengths::Value strength READ strength NOTIFY changed)

  // The custom reduction. Both reach the recording when they are committed.
  Q_PROPERTY(int sensitivityPercent READ sensitivityPercent NOTIFY changed)
  Q_PROPERTY(int reductionDb READ reductionDb NOTIFY changed)
  /// How many breaths that sensitivity reaches.
  Q_PROPERTY(int reached READ reached NOTIFY changed)

  // The scan
  Q_PROPERTY(bool scanning READ isScanning NOTIFY changed)
  Q_PROPERTY(bool canCancelScan READ canCancelScan NOTIFY scanMoved)
  /// From 0 to 1; NaN while it isn't known.
  Q_PROPERTY(double scanProgress READ scanProgress NOTIFY scanMoved)
  Q_PROPERTY(QString scanPhase READ scanPhase NOTIFY scanMoved)
  Q_PROPERTY(QString scanPercent READ scanPercent NOTIFY scanMoved)
  Q_PROPERTY(QString scanRemaining READ scanRemaining NOTIFY scanMoved)
  Q_PROPERTY(QString cancelLabel READ cancelLabel NOTIFY scanMoved)
  Q_PROPERTY(bool scanCancelled READ wasScanCancelled NOTIFY changed)
  Q_PROPERTY(bool canRetryScan READ canRetryScan NOTIFY changed)
  Q_PROPERTY(QString error READ error NOTIFY changed)

  // The breaths that are reviewed
  Q_PROPERTY(bool foundNone READ foundNone NOTIFY changed)
  Q_PROPERTY(int count READ count NOTIFY changed)
  Q_PROPERTY(int currentIndex READ currentIndex NOTIFY changed)

 public:
  /// Stands before the id of a breath that was removed, in its annotation's key.
  static inline const QString removedKey = QStringLiteral("removed:");

  explicit BreathTool(std::shared_ptr<TranscriptEditCubit> editing);

  Q_INVOKABLE void chooseStrength(BreathStrengths::Value strength);
  Q_INVOKABLE void previewSensitivity(double percent);
  Q_INVOKABLE void previewReduction(double decibels);
  Q_INVOKABLE void commitCustom();
  Q_INVOKABLE void scan();
  Q_INVOKABLE void cancelScan() { editing_->breaths().requestBreathScanCancel(); }
  Q_INVOKABLE void showCurrent();
  Q_INVOKABLE void step(int by) { editing_->breaths().stepBreath(by); }

  const BreathState& breaths() const { return editing_->state().sound.breaths; }
  /// The breath with an annotation's unit and key, see BreathAnnotations. Also one that was removed.
  std::optional<BreathOccurrence> find(const QString& unitId, const QString& key) const;
  void preview(const BreathOccurrence& breath);
  void treat(const BreathOccurrence& breath, const QString& action);
  const std::shared_ptr<TranscriptEditCubit>& editing() const { return editing_; }

  bool isEnabled() const { return editing_->session().accepts(EditNeeds::Alone); }
  BreathStrengths::Value strength() const { return BreathStrengths::Value(breaths().breathPreset.level); }
  int sensitivityPercent() const { return int(std::lround(custom_.sensitivity * 100)); }
  int reductionDb() const { return int(std::lround(-custom_.gainDb)); }
  int reached() const { return breathsReachedAt(breaths().breaths, custom_.minConfidence); }

  bool isScanning() const { return editing_->state().busy.busyReason == BusyReason::scanningBreaths; }
  bool canCancelScan() const { return !isCancelling() && !progress().isFinalizing(); }
  double scanProgress() const {
    return progress().fraction.value_or(std::numeric_limits<double>::quiet_NaN());
  }
  QString scanPhase() const { return breathScanPhaseLabel(isCancelling(), progress()); }
  QString scanPercent() const { return breathScanPercentLabel(progress()); }
  QString scanRemaining() const { return breathScanRemainingLabel(isCancelling(), progress()); }
  QString cancelLabel() const;
  bool wasScanCancelled() const { return breaths().breathScanCancelled; }
  bool canRetryScan() const { return breaths().breathScanFailed && !isScanning(); }
  QString error() const { return breaths().breathError.value_or(QString()); }

  bool foundNone() const { return breaths().breathScanCompleted && !isScanning() && visible_.isEmpty(); }
  int count() const { return int(visible_.size()); }
  int currentIndex() const;

 Q_SIGNALS:
  void changed();
  void scanMoved();
  /// The strength has become a custom one.
  void customChosen();

 private:
  struct Custom {
    double gainDb = 0;
    double minConfidence = 0;
    double sensitivity = 0;  ///< From 0 to 1.
  };
  const BreathScanProgress& progress() const { return editing_->breaths().scanProgress().value(); }
  bool isCancelling() const { return breaths().breathScanCancelling; }
  void follow();
  void takeCustom();
  static Task<> commit(std::shared_ptr<TranscriptEditCubit> editing, Custom custom,
                       QPointer<BreathTool> tool);

  const std::shared_ptr<TranscriptEditCubit> editing_;
  BreathState known_;
  QList<BreathOccurrence> visible_;
  Custom custom_;
  bool isHeld_ = false;  ///< Somebody changes the custom values.
  Subscription scan_;
};
