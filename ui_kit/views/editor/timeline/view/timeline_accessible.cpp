#include "ui_kit/views/editor/timeline/view/timeline_accessible.h"

#include <QQuickWindow>
#include <algorithm>

#include "ui_kit/views/editor/timeline/view/video_timeline_area.h"

namespace {

QRect onScreen(const QQuickItem& item, const QRectF& place) {
  if (!item.window()) return {};
  return item.mapRectToScene(place).toRect().translated(item.window()->mapToGlobal(QPoint()));
}

class BoxAccessible : public QAccessibleInterface, public QAccessibleActionInterface {
 public:
  BoxAccessible(QPointer<VideoTimelineArea> timeline, int index)
      : timeline_(std::move(timeline)), index_(index) {}

  int index() const { return index_; }
  bool isValid() const override { return box().has_value(); }
  QObject* object() const override { return nullptr; }
  QAccessibleInterface* parent() const override {
    return timeline_ ? QAccessible::queryAccessibleInterface(timeline_) : nullptr;
  }
  QAccessibleInterface* child(int) const override { return nullptr; }
  QAccessibleInterface* childAt(int, int) const override { return nullptr; }
  int childCount() const override { return 0; }
  int indexOfChild(const QAccessibleInterface*) const override { return -1; }
  QString text(QAccessible::Text kind) const override {
    const auto shown = box();
    return shown && kind == QAccessible::Name ? shown->name : QString();
  }
  void setText(QAccessible::Text, const QString&) override {}
  QRect rect() const override {
    const auto shown = box();
    return shown ? onScreen(*timeline_, shown->place) : QRect();
  }
  QAccessible::Role role() const override { return QAccessible::Button; }
  QAccessible::State state() const override { return {}; }
  void* interface_cast(QAccessible::InterfaceType type) override {
    return type == QAccessible::ActionInterface ? static_cast<QAccessibleActionInterface*>(this) : nullptr;
  }

  QStringList actionNames() const override { return {pressAction()}; }
  void doAction(const QString& action) override {
    const auto shown = box();
    if (shown && action == pressAction()) timeline_->click(shown->place.center());
  }
  QStringList keyBindingsForAction(const QString&) const override { return {}; }

 private:
  std::optional<VideoTimelineArea::Box> box() const {
    if (!timeline_) return std::nullopt;
    const auto boxes = timeline_->boxes();
    return index_ < int(boxes.size()) ? std::optional(boxes[size_t(index_)]) : std::nullopt;
  }

  QPointer<VideoTimelineArea> timeline_;
  int index_;
};

QAccessibleInterface* make(const QString& type, QObject* object) {
  auto* timeline =
      type == QLatin1String("VideoTimelineArea") ? qobject_cast<VideoTimelineArea*>(object) : nullptr;
  return timeline ? new TimelineAccessible(timeline) : nullptr;
}

}  // namespace

void TimelineAccessible::install() {
  static const bool isInstalled = (QAccessible::installFactory(make), true);
  Q_UNUSED(isInstalled);
}

TimelineAccessible::TimelineAccessible(VideoTimelineArea* timeline) : QAccessibleObject(timeline) {}

TimelineAccessible::~TimelineAccessible() {
  for (const QAccessible::Id box : boxes_) QAccessible::deleteAccessibleInterface(box);
}

VideoTimelineArea& TimelineAccessible::timeline() const { return *static_cast<VideoTimelineArea*>(object()); }

QAccessibleInterface* TimelineAccessible::parent() const {
  for (QQuickItem* item = timeline().parentItem(); item; item = item->parentItem())
    if (QAccessibleInterface* around = QAccessible::queryAccessibleInterface(item)) return around;
  return QAccessible::queryAccessibleInterface(timeline().window());
}

std::vector<QAccessibleInterface*> TimelineAccessible::views() const {
  std::vector<QAccessibleInterface*> found;
  for (const QQuickItem* child : timeline().childItems())
    for (QQuickItem* view : child->childItems())  // The collapsed bar is made when it shows.
      if (auto* shown = view->isVisible() ? QAccessible::queryAccessibleInterface(view) : nullptr)
        found.push_back(shown);
  return found;
}

int TimelineAccessible::childCount() const { return int(timeline().boxes().size() + views().size()); }

QAccessibleInterface* TimelineAccessible::child(int index) const {
  const int painted = int(timeline().boxes().size());
  if (index < 0 || index >= childCount()) return nullptr;
  if (index >= painted) return views()[size_t(index - painted)];
  while (int(boxes_.size()) <= index)
    boxes_.push_back(
        QAccessible::registerAccessibleInterface(new BoxAccessible(&timeline(), int(boxes_.size()))));
  return QAccessible::accessibleInterface(boxes_[size_t(index)]);
}

int TimelineAccessible::indexOfChild(const QAccessibleInterface* child) const {
  if (const auto* box = dynamic_cast<const BoxAccessible*>(child)) return box->index();
  const auto all = views();
  const auto found = std::ranges::find(all, child);
  return found == all.end() ? -1 : int(timeline().boxes().size()) + int(found - all.begin());
}

QString TimelineAccessible::text(QAccessible::Text kind) const {
  return kind == QAccessible::Name ? QStringLiteral("Timeline") : QString();
}

QRect TimelineAccessible::rect() const { return onScreen(timeline(), timeline().boundingRect()); }
