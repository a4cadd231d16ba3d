#pragma once

#include <optional>

#include "ui_kit/views/overlay/overlay_manager.h"
#include "ui_kit/views/overlay/overlay_surface.h"
#include "ui_kit/window/key_router.h"
#include "ui_kit/window/reading_time.h"

/// A dialog or a sheet: it dims the window, and neither pointer nor keys reach what lies behind it.
class ModalHost : public OverlaySurface {
  Q_OBJECT

 public:
  enum class Position { Center, Bottom };

  /// `width` 0: as wide as the content. Dismissible: Escape and a click on the dimmed window end it without
  /// an answer; a content with a function `leave()` is asked in place of that, and may stay. The window
  /// behind it darkens to the opacity `barrier`, if the content has such a property.
  /// One whose content has a true property `isQuestion` takes no click before it could be read, and its
  /// destructive button doesn't lie where the last click was.
  ModalHost(QQuickWindow* window, double width, bool dismissible, Position position = Position::Center);
  ~ModalHost() override;

  /// Closes every popover and menu, and opens the view that `component` makes. Null when it can't be made.
  static ModalHost* open(QQuickWindow* window, QQmlComponent& component, const QVariantMap& properties,
                         double width, bool dismissible = true, Position position = Position::Center);
  /// Closes all that are dismissible, without asking them.
  static void closeAll(QQuickWindow* window);

 protected:
  void place() override;
  void keyPressEvent(QKeyEvent* event) override;
  void clickedOutside() override;
  bool takesPress(const QEvent& press) const override;
  QSGNode* updatePaintNode(QSGNode* node, UpdatePaintNodeData*) override;

 private:
  bool keepFocus(const QKeyEvent& event);
  /// For the keys that no control of the dialog takes. False when the key is none that scrolls, or nothing
  /// moves.
  bool scroll(int key);
  void leave();
  void giveTimeToRead();
  /// Moves the content up, if its destructive button lies there.
  void evadeLastClick();

  double width_;
  bool dismissible_;
  Position position_;
  double barrier_ = 0.8;
  ReadingTime reading_;
  std::optional<QPointF> lastClick_;
  OverlayManager::Handle handle_;
  KeyRouter::Registration wall_;
  KeyRouter::Registration keys_;
  QMetaObject::Connection lettingGo_;
};
