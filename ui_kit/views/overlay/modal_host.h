#pragma once

#include "ui_kit/views/overlay/overlay_manager.h"
#include "ui_kit/views/overlay/overlay_surface.h"
#include "ui_kit/window/key_router.h"

/// A dialog or a sheet: it dims the window, and neither pointer nor keys reach what lies behind it.
class ModalHost : public OverlaySurface {
  Q_OBJECT

 public:
  enum class Position { Center, Bottom };

  /// `width` 0: as wide as the content. Dismissible: Escape and a click on the dimmed window end it without
  /// an answer; a content with a function `leave()` is asked in place of that, and may stay. The window
  /// behind it darkens to the opacity `barrier`, if the content has such a property.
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
  QSGNode* updatePaintNode(QSGNode* node, UpdatePaintNodeData*) override;

 private:
  bool keepFocus(const QKeyEvent& event);
  /// For the keys that no control of the dialog takes. False when the key is none that scrolls, or nothing
  /// moves.
  bool scroll(int key);
  void leave();

  double width_;
  bool dismissible_;
  Position position_;
  double barrier_ = 0.8;
  OverlayManager::Handle handle_;
  KeyRouter::Registration wall_;
  KeyRouter::Registration keys_;
  QMetaObject::Connection lettingGo_;
};
