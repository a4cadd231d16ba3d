/*
 * Lets screen readers reach what the timeline paints. Qt asks the factory for an interface by
 * class name and gets a TimelineAccessible, whose children() gives out one BoxAccessible per
 * painted box and then the nested views. A BoxAccessible holds just an index and looks into the
 * timeline's present boxes when asked, so the same object may speak for another pill or clip after
 * a change.
 */
#include "ui_kit/views/editor/timeline/view/timeline_accessible.h"

#include <QQuickWindow>
#include <algorithm>

#include "ui_kit/views/accessible/part_accessible.h"
#include "ui_kit/views/editor/timeline/view/video_timeline_area.h"

namespace {

class BoxAccessible : public PartAccessible, public QAccessibleActionInterface {
 public:
  BoxAccessible(QPointer<VideoTimelineArea> timeline, int index)
      : timeline_(std::move(timeline)), index_(index) {}

  bool isValid() const override { return box().has_value(); }
  QAccessibleInterface* parent() const override {
    return timeline_ ? QAccessible::queryAccessibleInterface(timeline_) : nullptr;
  }
  QString text(QAccessible::Text kind) const override {
    const auto shown = box();
    return shown && kind == QAccessible::Name ? shown->name : QString();
  }
  QRect rect() const override {
    const auto shown = box();
    return shown ? ItemAccessible::onScreen(*timeline_, shown->place) : QRect();
  }
  QAccessible::Role role() const override { return QAccessible::Button; }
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
  // isValid(), text(), rect() and doAction() all ask here, so they agree with the present list.
  // With 3 boxes painted, index 3 finds none: that interface is then invalid, has no name and
  // ignores presses.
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
  // The comma expression gives the static a value, so the factory is installed once however often
  // this is called.
  static const bool isInstalled = (QAccessible::installFactory(make), true);
  Q_UNUSED(isInstalled);
}

TimelineAccessible::TimelineAccessible(VideoTimelineArea* timeline) : ItemAccessible(timeline) {}

TimelineAccessible::~TimelineAccessible() {
  // They were registered by hand in children(), so they have to leave Qt's cache by hand too.
  for (const QAccessible::Id box : boxes_) QAccessible::deleteAccessibleInterface(box);
}

VideoTimelineArea& TimelineAccessible::timeline() const { return *static_cast<VideoTimelineArea*>(object()); }

std::vector<QAccessibleInterface*> TimelineAccessible::children() const {
  std::vector<QAccessibleInterface*> found;
  for (size_t i = 0, painted = timeline().boxes().size(); i < painted; i++) {
    // Ids are added one by one and stay when fewer boxes are painted. With 3 ids and 5 boxes, i =
    // 3 and i = 4 register one each; back at 2 boxes, the other three wait to be used again.
    if (i == boxes_.size())
      boxes_.push_back(QAccessible::registerAccessibleInterface(new BoxAccessible(&timeline(), int(i))));
    found.push_back(QAccessible::accessibleInterface(boxes_[i]));
  }
  for (QAccessibleInterface* view : ItemAccessible::children()) found.push_back(view);
  return found;
}

QString TimelineAccessible::text(QAccessible::Text kind) const {
  return kind == QAccessible::Name ? QStringLiteral("Timeline") : QString();
}
