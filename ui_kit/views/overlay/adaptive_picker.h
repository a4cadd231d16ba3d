#pragma once

#include "ui_kit/views/overlay/picker_popover.h"

/// A picker below its anchor: at most 360 high. Where the anchor has no place on screen even after the next
/// frame, it opens as a sheet at the bottom of the window; where the anchor is gone by then, it only says
/// `closed`.
class AdaptivePicker : public PickerPopover {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(double width MEMBER width_ NOTIFY changed)

 public:
  explicit AdaptivePicker(QObject* parent = nullptr);

  void setWidth(double width) { width_ = width; }
  void show() override;

 protected:
  QQuickItem* makeContent(QQuickItem* parent) override;

 private:
  bool anchorIsLaidOut() const;
  void showAfterFrame();
  void showSheet();
  /// Puts the picker's view into its frame.
  void fill(const QQuickItem* frame);

  double width_ = 0;
  bool waiting_ = false;
};
