#include "ui_kit/views/editor/timeline/menus/timeline_menus.h"

#include "ui_kit/views/editor/timeline/menus/tell_of_failure.h"
#include "ui_kit/views/overlay/create_view.h"

namespace {

/// For a menu's action: nobody waits for it.
void start(Task<EditResult> edit) {
  [](Task<EditResult> step) -> Task<> { co_await tellOfFailure(std::move(step)); }(std::move(edit));
}

}  // namespace

TimelineMenus::TimelineMenus(QQuickItem* timeline, TimelineDelegate* delegate, RangeSelection& range)
    : timeline_(timeline), delegate_(delegate), range_(range) {}

void TimelineMenus::show(TimelinePopover* popover, std::optional<LevelTarget> about) {
  OverlayManager::instance().dismissAll();
  open_ = popover;
  about_ = std::move(about);
  popover->show();
}

void TimelineMenus::showSpeaker(const VideoTimelineSpeakerSegment& segment, QRectF pill, QPointF place) {
  const QString id = segment.speakerId;
  if (id.isEmpty()) return;
  // The pill is only painted; an item takes its place for what opens beside it.
  delete pill_;
  pill_ = new QQuickItem(timeline_);
  pill_->setPosition(pill.topLeft());
  pill_->setSize(pill.size());
  const auto change = [this, id] { delegate_->changeSpeaker(id, pill_); };
  const auto unlink = [this, id] { start(delegate_->deleteSpeaker(id)); };
  std::vector<TimelineAction> actions{{QStringLiteral("plus"), strings_.addSpeaker, change}};
  if (!segment.isUnassigned)
    actions = {{QStringLiteral("speaker_action_pencil"), strings_.changeSpeaker, change},
               {QStringLiteral("close"), strings_.unlinkVoice, unlink}};
  show(TimelinePopover::menu(timeline_, inWindow(place), std::move(actions), false,
                             {strings_.changeSpeaker, strings_.adjust, strings_.unlinkVoice}),
       LevelTarget{LevelTarget::Speaker, id});
}

void TimelineMenus::showClip(const ClipPiece& piece, QPointF place) {
  if (piece.sound.kind != TimelineSound::BackgroundMusic) return;
  const QString id = piece.sound.id;
  const auto duplicate = [this, id] { start(delegate_->duplicateBackgroundClip(id)); };
  const auto remove = [this, id] { start(delegate_->deleteBackgroundClip(id)); };
  show(TimelinePopover::menu(timeline_, inWindow(place),
                             {{QStringLiteral("copy"), strings_.duplicate, duplicate},
                              {QStringLiteral("trash"), strings_.deleteButton, remove}},
                             true),
       piece.level);
}

void TimelineMenus::showMusic(TimeRange range, QPointF place) {
  music_ = range;
  show(new TimelinePopover(timeline_, inWindow(place), [this](QQuickItem* parent) {
    QQmlComponent view(engineOf(parent->window()),
                       viewFile(QStringLiteral("Kit"), QStringLiteral("MusicDetectedTooltip")));
    QQuickItem* offer = createView(view, parent,
                                   {{"title", strings_.musicDetectedTitle},
                                    {"description", strings_.musicDetectedDescription},
                                    {"actionText", strings_.separateMusic}});
    connect(offer, SIGNAL(separate()), this, SLOT(separateMusic()));
    return offer;
  }));
}

void TimelineMenus::separateMusic() {
  close();
  start(delegate_->separateMusic(music_));
}

void TimelineMenus::showRange(QPointF place) {
  if (!range_.owned()) return;
  show(TimelinePopover::menu(
      timeline_, inWindow(place),
      {{QStringLiteral("play"), strings_.playSelection, [this] { delegate_->playRange(); }},
       {QStringLiteral("trash"), strings_.deleteButton, [this] { deleteRange(); }}}));
}

void TimelineMenus::deleteRange() {
  close();
  start(range_.deleteOwned());
}

void TimelineMenus::close() {
  if (open_) open_->dismiss();
}

void TimelineMenus::keepOnly(const std::function<bool(const LevelTarget&)>& exists) {
  if (about_ && !exists(*about_)) close();
}
