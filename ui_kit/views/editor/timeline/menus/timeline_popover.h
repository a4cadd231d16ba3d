#pragma once

#include "ui_kit/views/overlay/picker_popover.h"

/// One entry of a timeline's menu.
struct TimelineAction {
  QString icon, label;
  /// Called when the menu has closed.
  std::function<void()> run;
  bool isDeletion = false;  ///< TimelinePopover::setDeletion
};

/// Stands above a place in the window. Escape closes it, and so does a click outside, which still does what
/// it does there.
class TimelinePopover : public PickerPopover {
  Q_OBJECT

 public:
  using Make = std::function<QQuickItem*(QQuickItem* parent)>;
  TimelinePopover(QQuickItem* timeline, QRectF place, Make make);
  void show() override;
  /// While it is open, the keys that delete do this.
  void setDeletion(std::function<void()> deletion) { deletion_ = std::move(deletion); }

  /// A card of rows or, `horizontal`, a pill of buttons. A card is wide enough for `widthLabels` too.
  static TimelinePopover* menu(QQuickItem* timeline, QRectF place, std::vector<TimelineAction> actions,
                               bool horizontal = false, QStringList widthLabels = {});

 protected:
  QQuickItem* makeContent(QQuickItem* parent) override { return make_(parent); }

 private:
  Make make_;
  KeyRouter::Registration keys_;
  std::function<void()> deletion_;
};
