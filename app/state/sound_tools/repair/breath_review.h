#pragma once

#include "app/state/sound_tools/repair/breath_tool.h"
#include "app/state/sound_tools/repair/shown_breath.h"

/// One breath that a marker or a popover shows, as it is treated now. One that is gone goes on being shown,
/// but nothing can be done with it.
class BreathReview : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(BreathTool* breaths MEMBER tool_ WRITE setTool NOTIFY inputsChanged)
  /// Which one it is: see AnnotationMarker.
  Q_PROPERTY(QString unitId MEMBER unitId_ NOTIFY inputsChanged)
  Q_PROPERTY(QString key MEMBER key_ NOTIFY inputsChanged)
  Q_PROPERTY(ShownBreath breath READ breath NOTIFY changed)
  Q_PROPERTY(bool enabled READ isEnabled NOTIFY changed)

 public:
  explicit BreathReview(QObject* parent = nullptr);

  void setTool(BreathTool* tool);
  const ShownBreath& breath() const { return shown_; }
  bool isEnabled() const { return isFound_ && tool_ && tool_->isEnabled(); }

  /// Opens the review of a breath that is there.
  Q_INVOKABLE void select() const;
  /// Plays it with what is around it.
  Q_INVOKABLE void preview() const;
  /// An action of BreathOccurrence::allows.
  Q_INVOKABLE void treat(const QString& action) const;

 Q_SIGNALS:
  void inputsChanged();
  void changed();
  /// Another breath is shown from now on.
  void replaced();

 private:
  void follow();

  QPointer<BreathTool> tool_;
  QString unitId_, key_;
  std::optional<BreathOccurrence> known_;
  ShownBreath shown_;
  bool isFound_ = false;
};
