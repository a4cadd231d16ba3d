#include "ui_kit/views/scrolling/reveal.h"

#include <algorithm>

void reveal(const QQuickItem* item, const QRectF& part) {
  constexpr double room = 8;  // Between the part and the page's edges, where there is any.
  for (QQuickItem* page = item->parentItem(); page; page = page->parentItem()) {
    if (!page->inherits("QQuickFlickable")) continue;
    const QRectF place = item->mapRectToItem(page->property("contentItem").value<QQuickItem*>(), part);
    if (place.height() > page->height()) continue;
    const double before = page->property("contentY").toDouble();
    // Text that was just written may reach below what the page knows of its height.
    const double end = std::max(page->property("contentHeight").toDouble(), place.bottom());
    double y = before;
    if (place.top() < y) y = std::max(0., place.top() - room);
    if (place.bottom() > y + page->height()) y = std::min(end, place.bottom() + room) - page->height();
    if (y != before) page->setProperty("contentY", y);
  }
}
