/*
 * Keeps one view inset by the padding and derives the box's implicit size from the view's. A
 * changed implicit size goes through measure(), which ends in layOut(); a changed geometry goes to
 * layOut() alone.
 */
#include "ui_kit/views/content_box.h"

void ContentBox::setContent(QQuickItem* content) {
  if (content == content_) return;
  // The old view leaves the scene but isn't deleted.
  if (content_) content_->setParentItem(nullptr);
  content_ = content;
  if (content) {
    content->setParentItem(this);
    content->setZ(1);
    connect(content, &QQuickItem::implicitWidthChanged, this, &ContentBox::measure);
    connect(content, &QQuickItem::implicitHeightChanged, this, &ContentBox::measure);
    measure();
  }
  Q_EMIT contentChanged();
}

void ContentBox::setPadding(int padding) {
  if (padding == padding_) return;
  padding_ = padding;
  measure();
  layOut();
  Q_EMIT paddingChanged();
}

void ContentBox::measure() {
  if (content_)
    setImplicitSize(content_->implicitWidth() + 2 * padding_, content_->implicitHeight() + 2 * padding_);
  layOut();
}

void ContentBox::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  layOut();
}

void ContentBox::layOut() {
  if (!content_) return;
  content_->setPosition({double(padding_), double(padding_)});
  // A width of 10 with a padding of 8 gives 0, not -6.
  content_->setSize({std::max(0., width() - 2 * padding_), std::max(0., height() - 2 * padding_)});
}
