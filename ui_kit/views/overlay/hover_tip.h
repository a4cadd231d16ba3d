#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>
#include <optional>

/// Explains the part of a view that it covers, and takes nothing from what lies behind.
class HoverTip : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString text MEMBER text_ NOTIFY textChanged)
  /// Where the text wraps; 0 for nowhere.
  Q_PROPERTY(double maxWidth MEMBER maxWidth_ NOTIFY textChanged)
  /// Stands above the part where there is room.
  Q_PROPERTY(bool above MEMBER above_ NOTIFY textChanged)

 public:
  explicit HoverTip(QQuickItem* parent = nullptr);

  /// At once, for somebody who taps.
  Q_INVOKABLE void show() { explain(0); }

 Q_SIGNALS:
  void textChanged();

 protected:
  void hoverEnterEvent(QHoverEvent* event) override;
  void hoverLeaveEvent(QHoverEvent* event) override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;

 private:
  void explain(std::optional<int> wait);

  QString text_;
  double maxWidth_ = 0;
  bool above_ = false;
  bool isHovered_ = false;
};
