#pragma once

#include "ui_kit/views/editor/word_timing/word_timing_edit.h"
#include "ui_kit/views/picture_item.h"
#include "ui_kit/views/waveform/waveform_reveal.h"

/// A word's name as it stands above the strip.
struct StripLabel {
  Q_GADGET
  QML_VALUE_TYPE(stripLabel)
  Q_PROPERTY(double x MEMBER x)
  Q_PROPERTY(double width MEMBER width)
  Q_PROPERTY(QString text MEMBER text)
  Q_PROPERTY(bool isTarget MEMBER isTarget)
  Q_PROPERTY(double opacity MEMBER opacity)

 public:
  double x = 0, width = 0;
  QString text;
  bool isTarget = false;
  double opacity = 1;

  bool operator==(const StripLabel&) const = default;
};

/// The waveform around a word, with the word marked. Its boundaries and labels are views above it, which
/// stand where it says.
class TimingStripArea : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(WordTimingEdit* edit READ edit WRITE setEdit NOTIFY editChanged REQUIRED)
  Q_PROPERTY(bool loading READ loading NOTIFY moved)
  Q_PROPERTY(bool failed READ failed NOTIFY moved)
  Q_PROPERTY(bool panning READ panning NOTIFY moved)
  Q_PROPERTY(double startX READ startX NOTIFY moved)
  Q_PROPERTY(double endX READ endX NOTIFY moved)
  Q_PROPERTY(QList<StripLabel> labels READ labels NOTIFY moved)

 public:
  explicit TimingStripArea(QQuickItem* parent = nullptr);

  WordTimingEdit* edit() const { return edit_; }
  void setEdit(WordTimingEdit* edit);
  bool loading() const { return edit_ && edit_->waveform().state().loading; }
  bool failed() const { return edit_ && edit_->waveform().state().failed; }
  bool panning() const { return edit_ && edit_->pan(); }
  double startX() const { return scale().x(target().start); }
  double endX() const { return scale().x(target().end); }
  QList<StripLabel> labels() const;

  /// Makes a boundary the one that the arrow keys move.
  Q_INVOKABLE void focusHandle(bool start);
  Q_INVOKABLE void moveHandle(bool start, double x);

 Q_SIGNALS:
  void editChanged();
  void moved();

 protected:
  void paint(QPainter& painter) const override;
  void geometryChange(const QRectF& now, const QRectF& before) override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;

 private:
  TimingScale scale() const;
  /// The word as it is shown, which while the strip pans lies between the old and the new one.
  TimingSpan target() const;
  StripLabel place(const TimingLabel& label, double opacity) const;
  void change();

  QPointer<WordTimingEdit> edit_;
  WaveformReveal reveal_;
};
