#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>
#include <QQmlComponent>
#include <QQuickItem>
#include <limits>

#include "ui_kit/views/overlay/overlay_manager.h"
#include "ui_kit/views/overlay/overlay_surface.h"
#include "ui_kit/window/key_router.h"

/// A surface that opens beside an anchor and goes where that goes, also when the window gets larger. Its
/// content is made when it opens and is gone when it has closed:
///
///   OrvoButton {
///       onClicked: menu.toggle()
///       PickerPopover { id: menu; PopoverBackground { ... } }
///   }
class PickerPopover : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_CLASSINFO("DefaultProperty", "content")
  Q_PROPERTY(QQmlComponent* content MEMBER content_ NOTIFY changed)
  /// The view beside which it opens; without one, the view in which it is declared.
  Q_PROPERTY(QQuickItem* anchor MEMBER anchor_ NOTIFY changed)
  /// A place in window coordinates, in place of the anchor's own. It moves along with the anchor.
  Q_PROPERTY(QRectF targetRect READ targetRect WRITE setTargetRect RESET resetTargetRect NOTIFY changed)
  Q_PROPERTY(Alignment alignment MEMBER alignment_ NOTIFY changed)
  /// Upwards: it opens above the anchor where there is room.
  Q_PROPERTY(QPointF offset MEMBER offset_ NOTIFY changed)
  Q_PROPERTY(double minimumWidth MEMBER minimumWidth_ NOTIFY changed)
  Q_PROPERTY(double maximumWidth MEMBER maximumWidth_ NOTIFY changed)
  /// How much of the window's height it may take.
  Q_PROPERTY(double heightFraction MEMBER heightFraction_ NOTIFY changed)
  /// Between the popover and the window's edges.
  Q_PROPERTY(double margin MEMBER margin_ NOTIFY changed)
  /// The views behind stay usable, and a press outside closes this popover alone. Otherwise a click outside
  /// closes everything that is open, and does nothing else; a wheel turned outside closes it and scrolls on.
  Q_PROPERTY(bool tapRegion MEMBER tapRegion_ NOTIFY changed)
  /// While it isn't, presses on it reach the views behind it.
  Q_PROPERTY(bool enabled READ isEnabled WRITE setEnabled NOTIFY changed)
  /// Belongs to another control, like a select box's menu: it is on no stack, and closes when the view behind
  /// it scrolls.
  Q_PROPERTY(bool standalone MEMBER standalone_ NOTIFY changed)
  /// One that was asked for by key has the focus in its first row.
  Q_PROPERTY(bool isMenu MEMBER isMenu_ NOTIFY changed)
  Q_PROPERTY(bool shown READ isShown NOTIFY shownChanged)

 public:
  enum Alignment { TopLeft, TopRight, CenterRight, Center };
  Q_ENUM(Alignment)

  explicit PickerPopover(QObject* parent = nullptr) : QObject(parent) {}
  ~PickerPopover() override;

  bool isShown() const { return surface_ != nullptr; }
  bool isEnabled() const { return enabled_; }
  void setEnabled(bool enabled);
  Q_INVOKABLE virtual void show();
  Q_INVOKABLE void dismiss();
  /// For the button that owns the popover: the press that closed it does not open it again.
  Q_INVOKABLE void toggle();
  /// Moves a popover that stands beside a place, not an anchor.
  Q_INVOKABLE void updateTargetPosition(QPointF topLeft);

  /// Closes the newest until `count` are left.
  static void dismissAbove(int count);
  /// Closes every popover, the oldest first.
  static void dismissAll();
  static int shownCount();

  QRectF targetRect() const { return targetRect_.value_or(QRectF()); }
  void setTargetRect(QRectF rect);
  void resetTargetRect();
  void setAnchor(QQuickItem* anchor) { anchor_ = anchor; }
  void setContent(QQmlComponent* content) { content_ = content; }
  /// A view as from viewFile(), and values for its properties.
  void setContent(const QUrl& view, QVariantMap properties);
  void setAlignment(Alignment alignment) { alignment_ = alignment; }

 Q_SIGNALS:
  void changed();
  void shownChanged();
  void closed();

 protected:
  QQuickItem* anchor() const;
  QQuickWindow* window() const;
  virtual QQuickItem* makeContent(QQuickItem* parent);
  /// The popover counts as shown until this surface closes.
  void adopt(OverlaySurface* surface);

  QQmlComponent* content_ = nullptr;
  QVariantMap contentProperties_;
  Alignment alignment_ = Center;
  QPointF offset_ = {0, 8};
  double minimumWidth_ = 300;
  double maximumWidth_ = std::numeric_limits<double>::infinity();
  double heightFraction_ = 0.7;
  double margin_ = 16;
  bool isMenu_ = false;

 private:
  friend class PopoverSurface;
  void surfaceClosed();
  bool hasBarrier() const { return !tapRegion_ && !standalone_; }
  bool isOutside(QPointF scenePosition) const;
  /// Escape, Tab, Up and Down reach an open popover before the view that has the focus. Up and Down alone,
  /// when the views behind it stay usable.
  bool useKey(const QKeyEvent& event, bool typing);
  void keepTarget();
  void follow();
  QRectF anchorRect();

  QPointer<QQuickItem> anchor_;
  std::optional<QRectF> targetRect_;
  QRectF targetOnAnchor_;
  QRectF lastRect_;
  bool tapRegion_ = false;
  bool standalone_ = false;
  bool enabled_ = true;
  OverlaySurface* surface_ = nullptr;
  OverlayManager::Handle handle_;
  KeyRouter::Registration keys_;
  int closedByPress_ = -1;
};

/// Surrounds what belongs to the open popovers without being one, like their toolbar: a press inside it is
/// not a press outside them.
class PopoverRegion : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT

 public:
  explicit PopoverRegion(QQuickItem* parent = nullptr);
  ~PopoverRegion() override;
};
