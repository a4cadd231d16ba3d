#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>

#include "core/waiting/generation.h"
#include "core/waiting/task.h"
#include "ui_kit/views/picture_item.h"

namespace AvatarSizes {
Q_NAMESPACE
QML_NAMED_ELEMENT(AvatarSize)
/// The diameter in pixels.
enum Value { Sm = 20, Md = 24, Xl = 40, Preview = 96, Display = 160, Xxl = 200 };
Q_ENUM_NS(Value)
}  // namespace AvatarSizes

/// The round picture of a person: their image, else what `add` and `unassigned` ask for, else their initials
/// on their colour, else a neutral figure. An image that can't be read gives way to the initials.
class Avatar : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString name MEMBER name_ NOTIFY inputsChanged)
  /// A file on this computer.
  Q_PROPERTY(QString imagePath READ imagePath WRITE setImagePath NOTIFY inputsChanged)
  Q_PROPERTY(AvatarSizes::Value size READ size WRITE setSize NOTIFY inputsChanged)
  /// The person's identity colour. Transparent: none is known.
  Q_PROPERTY(QColor color MEMBER color_ NOTIFY inputsChanged)
  Q_PROPERTY(bool unassigned MEMBER unassigned_ NOTIFY inputsChanged)
  /// A voice of the open recording: with small letters on its very colour.
  Q_PROPERTY(bool isSpeaker MEMBER isSpeaker_ NOTIFY inputsChanged)
  /// Nobody is known for this voice: its letters are white.
  Q_PROPERTY(bool unlinked MEMBER unlinked_ NOTIFY inputsChanged)
  /// Around the picture; transparent for none.
  Q_PROPERTY(QColor ringColor MEMBER ringColor_ NOTIFY inputsChanged)
  /// A dashed ring with a plus.
  Q_PROPERTY(bool add MEMBER add_ NOTIFY inputsChanged)

 public:
  explicit Avatar(QQuickItem* parent = nullptr);

  QString imagePath() const { return imagePath_; }
  void setImagePath(const QString& path);
  AvatarSizes::Value size() const { return size_; }
  void setSize(AvatarSizes::Value size);

  /// The first letters of the first and the last word, or the first two letters of a single one, in capitals.
  static QString initials(const QString& name);
  static int initialsHeight(double diameter);
  /// The middle of the image file, `side` pixels high and wide. Null when it can't be read.
  static QImage loadImage(const QString& path, int side);

 Q_SIGNALS:
  void inputsChanged();

 protected:
  void paint(QPainter& painter) const override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;
  void componentComplete() override;

 private:
  void reload();
  Task<> load(QString path, int side);
  void paintContent(QPainter& painter) const;
  void paintInitials(QPainter& painter) const;

  QString name_;
  QString imagePath_;
  AvatarSizes::Value size_ = AvatarSizes::Md;
  QColor color_ = Qt::transparent;
  bool unassigned_ = false;
  bool isSpeaker_ = false;
  bool unlinked_ = false;
  QColor ringColor_ = Qt::transparent;
  bool add_ = false;

  Generation loads_;
  QImage image_;
  bool imageFailed_ = false;
};
