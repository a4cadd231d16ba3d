#include "ui_kit/views/accessible/heard_rows.h"

#include <algorithm>

#include "ui_kit/window/speech.h"

HeardRows::HeardRows(QObject* parent) : QObject(parent) {
  connect(&Speech::instance(), &Speech::activeChanged, this, &HeardRows::watch);
}

void HeardRows::setView(QQuickItem* view) {
  view_ = view;
  rows_ = view->property("contentItem").value<QQuickItem*>();
  connect(rows_, &QQuickItem::childrenChanged, this, &HeardRows::watch);
  watch();
  Q_EMIT viewChanged();
}

void HeardRows::watch() {
  if (!rows_ || !Speech::instance().isActive()) return;
  for (const QQuickItem* row : rows_->childItems())
    connect(row, &QQuickItem::yChanged, this, &HeardRows::sortSoon, Qt::UniqueConnection);
  sortSoon();
}

void HeardRows::sortSoon() {
  if (!std::exchange(sortsSoon_, true))
    QMetaObject::invokeMethod(this, &HeardRows::sort, Qt::QueuedConnection);
}

void HeardRows::sort() {
  sortsSoon_ = false;
  if (!rows_) return;
  const QList<QQuickItem*> now = rows_->childItems();
  QList<QQuickItem*> seen = now;
  std::ranges::sort(seen, {}, [&](QQuickItem* row) { return std::pair(row->y(), now.indexOf(row)); });
  if (seen == now) return;
  for (qsizetype i = 1; i < seen.size(); ++i) seen[i]->stackAfter(seen[i - 1]);
}
