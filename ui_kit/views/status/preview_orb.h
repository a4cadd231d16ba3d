#pragma once

#include <QtQml/qqmlregistration.h>

#include <QBasicTimer>
#include <QElapsedTimer>
#include <array>

#include "ui_kit/views/picture_item.h"

/// The small animated orb of a speech preview. Every seed has a look of its own. It turns fast while
/// `active`; at rest it moves a few times a second, and not at all where nobody sees it.
class PreviewOrb : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString seed READ seed WRITE setSeed NOTIFY changed)
  Q_PROPERTY(bool active READ active WRITE setActive NOTIFY changed)

 public:
  using Shape = std::array<double, 3>;

  explicit PreviewOrb(QQuickItem* parent = nullptr);

  QString seed() const { return seed_; }
  void setSeed(const QString& seed);
  bool active() const { return active_; }
  void setActive(bool active);
  bool isMoving() const { return ticker_.isActive(); }

  /// Three numbers from 0 to 1, the same in every run.
  static Shape shapeOf(const QString& seed);
  /// The orb at one moment of its turn, from 0 to 1. The turn ends where it began.
  static QImage draw(int side, double phase, const Shape& shape);
  QImage picture(double scale) const override { return draw(qRound(width() * scale), phase_, shape_); }

 Q_SIGNALS:
  void changed();

 protected:
  void timerEvent(QTimerEvent* event) override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;

 private:
  void restart();
  bool isOnScreen() const;

  QString seed_;
  bool active_ = false;
  Shape shape_ = shapeOf({});
  double phase_ = 0;
  QBasicTimer ticker_;
  QElapsedTimer sinceTick_;
  QMetaObject::Connection nextFrame_;  // While it waits out of sight.
};

/// How often each preview was made anew. The count is part of its orb's seed, so that it looks new too.
class PreviewOrbGenerations {
 public:
  static int of(const QString& key);
  static int bump(const QString& key);
};
