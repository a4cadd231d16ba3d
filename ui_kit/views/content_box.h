#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>
#include <QQuickItem>

/// The base of surfaces: one view inside, with room around it. The surface is as large as the view asks for,
/// and the view fills what the surface is given.
class ContentBox : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_CLASSINFO("DefaultProperty", "content")
  Q_PROPERTY(QQuickItem* content READ content WRITE setContent NOTIFY contentChanged)
  Q_PROPERTY(int padding READ padding WRITE setPadding NOTIFY paddingChanged)

 public:
  explicit ContentBox(QQuickItem* parent = nullptr) : QQuickItem(parent) {}

  QQuickItem* content() const { return content_; }
  void setContent(QQuickItem* content);
  int padding() const { return padding_; }
  void setPadding(int padding);

 Q_SIGNALS:
  void contentChanged();
  void paddingChanged();

 protected:
  void geometryChange(const QRectF& now, const QRectF& before) override;

 private:
  void measure();
  void layOut();

  QPointer<QQuickItem> content_;
  int padding_ = 0;
};
