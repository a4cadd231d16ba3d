/*
 * Opens the menus and level popups of the timeline and hands what is chosen in them to the
 * delegate. Every popover goes through show(), which closes the others and notes what this one is
 * about and on which transcript its times count. A level popup starts from the level in levels_,
 * asks the delegate for the current one, and sends changes back through previewLevel() and
 * commitLevel(), which go by about_. keepOnly() and separateMusic() carry noted times over to the
 * present transcript before they use them.
 */
#include "ui_kit/views/editor/timeline/menus/timeline_menus.h"

#include "core/waiting/finish.h"
#include "ui_kit/views/content_box.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

/// For a menu's action: nobody waits for it, and it tells itself when it fails.
void start(Task<EditResult> edit) { launch(finish(std::move(edit)), "an edit on the timeline"); }

}  // namespace

TimelineMenus::TimelineMenus(QQuickItem* timeline, TimelineDelegate* delegate,
                             std::shared_ptr<TimelineLevels> levels)
    : timeline_(timeline), delegate_(delegate), levels_(std::move(levels)) {
  // about_ outlives its popup, so levelView_ tells whether one is still there to be updated.
  connect(delegate, &TimelineDelegate::levelChanged, this, [this](const LevelTarget& target) {
    if (levelView_ && about_ == target) launch(readLevel(), "reading a level");
  });
}

void TimelineMenus::show(TimelinePopover* popover, std::optional<LevelTarget> about) {
  // The old popover is dismissed while about_ is still its own, so a level it commits in closing
  // goes to the right target. A popover without a target then clears about_.
  OverlayManager::instance().dismissAll();
  open_ = popover;
  about_ = std::move(about);
  openedOn_ = delegate_->transcript();
  popover->show();
}

void TimelineMenus::showSpeaker(const VideoTimelineSpeakerSegment& segment, QRectF pill, QPointF place) {
  const QString id = segment.speakerId;
  if (id.isEmpty()) return;
  // The pill is only painted; an item takes its place for what opens beside it.
  delete pill_;
  // It stays when the menu closes, because `change` hands it to the delegate after that; the next
  // speaker's menu or the timeline deletes it.
  pill_ = new QQuickItem(timeline_);
  pill_->setPosition(pill.topLeft());
  pill_->setSize(pill.size());
  // The actions run after this call has returned, so they hold copies. The middle of the span
  // stands for the segment: 10 to 14 s gives 12 s.
  const auto change = [this, segment] {
    delegate_->changeSpeaker(segment.speakerId, (segment.span.start + segment.span.end) / 2, pill_);
  };
  const auto unlink = [this, id] { start(delegate_->deleteSpeaker(id)); };
  std::vector<TimelineAction> actions{{QStringLiteral("plus"), strings_.addSpeaker, change}};
  const auto adjust = [this, segment, place] { showSpeakerLevel(segment, place); };
  if (!segment.isUnassigned)
    actions = {{QStringLiteral("speaker_action_pencil"), strings_.changeSpeaker, change},
               {QStringLiteral("filter_settings_sort"), strings_.adjust, adjust},
               {QStringLiteral("close"), strings_.unlinkVoice, unlink}};
  // The three labels go along with the one-row menu too, so that its card has room for the same
  // texts.
  show(TimelinePopover::menu(timeline_, inWindow(place), std::move(actions), false,
                             {strings_.changeSpeaker, strings_.adjust, strings_.unlinkVoice}),
       LevelTarget{LevelTarget::Speaker, id});
}

void TimelineMenus::showClip(const ClipPiece& piece, QPointF place) {
  Q_EMIT delegate_->clipChosen();
  // The level popup opens at once, and the delete keys explain instead of deleting. Setting this
  // after the popup shows is early enough, as deletion_ is read when a key comes.
  if (piece.sound.kind != TimelineSound::BackgroundMusic) {
    showClipLevel(piece, place).setDeletion([] {
      OrvoToast::show(QStringLiteral("This is part of the recording. Turn it down instead."));
    });
    return;
  }
  const QString id = piece.sound.id;
  const auto duplicate = [this, id] { start(delegate_->duplicateBackgroundClip(id)); };
  const auto remove = [this, id] { start(delegate_->deleteBackgroundClip(id)); };
  const auto adjust = [this, piece, place] { showClipLevel(piece, place); };
  show(TimelinePopover::menu(timeline_, inWindow(place),
                             {{QStringLiteral("volume_full"), strings_.adjust, adjust},
                              {QStringLiteral("copy"), strings_.duplicate, duplicate},
                              {QStringLiteral("trash"), strings_.deleteButton, remove, true}},
                             true),
       piece.level);
}

void TimelineMenus::showSpeakerLevel(const VideoTimelineSpeakerSegment& segment, QPointF place) {
  showLevel({LevelTarget::Speaker, segment.speakerId}, "SpeakerGainPopup",
            {{"speakerName", segment.label},
             {"speakerColor", segment.color},
             {"isUnassigned", segment.isUnassigned}},
            place);
}

TimelinePopover& TimelineMenus::showClipLevel(const ClipPiece& piece, QPointF place) {
  const char* icon = !piece.isNoise()       ? "music_note"
                     : piece.isPlainNoise() ? "volume_leveling"
                                            : "adjust_noise";
  return showLevel(
      piece.level, "ChannelGainPopup",
      {{"label", piece.isNoise() ? strings_.backgroundNoise : strings_.backgroundMusic}, {"icon", icon}},
      place);
}

TimelinePopover& TimelineMenus::showLevel(const LevelTarget& target, const char* view, QVariantMap properties,
                                          QPointF place) {
  properties["gainDb"] = levels_->of(target).value;
  // `view` is kept as a bare pointer and read when the content is made, so pass a literal.
  const auto make = [this, view, properties](QQuickItem* parent) -> QQuickItem* {
    QQmlComponent popup(engineOf(parent->window()),
                        viewFile(QStringLiteral("EditorPlayer"), QLatin1String(view)));
    levelView_ = createView(popup, parent, properties);
    connect(levelView_, SIGNAL(previewed(double)), this, SLOT(previewLevel(double)));
    connect(levelView_, SIGNAL(committed(double)), this, SLOT(commitLevel(double)));
    // levelView_ stays the inner view even when a surface is put around it, since that is the one
    // that is told the level.
    if (qobject_cast<ContentBox*>(levelView_)) return levelView_;
    // It brings no surface of its own.
    QQmlComponent surface(engineOf(parent->window()),
                          viewFile(QStringLiteral("Kit"), QStringLiteral("PopoverBackground")));
    return createView(surface, parent, {{"padding", 1}, {"content", QVariant::fromValue(levelView_.data())}});
  };
  auto* popover = new TimelinePopover(timeline_, inWindow(place), make);
  popover->setProperty("tapRegion", false);  // Who lets go of a level wants to hear it where it is.
  // Shown first: readLevel() needs about_, which show() sets, and the view that making the content
  // leaves in levelView_.
  show(popover, target);
  launch(readLevel(), "reading a level");
  return *popover;
}

Task<> TimelineMenus::readLevel() {
  // What is needed later is copied before the wait: by then another popup may be open, or this
  // object gone. The level reaches `levels` even if the view has closed.
  const QPointer view = levelView_;
  const auto levels = levels_;
  const LevelTarget target = *about_;
  const auto level = co_await delegate_->readLevel(target);
  if (!level) co_return;
  levels->preview(target, *level);
  if (view) QMetaObject::invokeMethod(view, "show", Q_ARG(double, level->value));
}

void TimelineMenus::previewLevel(double gainDb) {
  if (!about_) return;
  levels_->preview(*about_, {gainDb});
  delegate_->previewLevel(*about_, {gainDb});
}

void TimelineMenus::commitLevel(double gainDb) {
  if (about_) start(delegate_->commitLevel(*about_, {gainDb}));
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
  // close() leaves music_ and openedOn_ as they are. If the music is no longer to be found, no
  // edit starts.
  close();
  // An edit that was under way may have moved it.
  if (const auto music = delegate_->transcript().timeNow(music_, openedOn_))
    start(delegate_->separateMusic(*music));
}

void TimelineMenus::showRange(QPointF place) {
  if (!delegate_->mark().range()) return;
  show(TimelinePopover::menu(
      timeline_, inWindow(place),
      {{QStringLiteral("play"), strings_.playSelection, [this] { delegate_->playRange(); }},
       {QStringLiteral("trash"), strings_.deleteButton, [this] { start(delegate_->cutMarkedRange()); },
        true}}));
}

void TimelineMenus::close() {
  // The popover deletes itself once closed, which empties open_.
  if (open_) open_->dismiss();
}

void TimelineMenus::letGo() {
  // about_ goes first, so a level committed while the popup closes finds no target and is dropped.
  about_.reset();
  close();
}

void TimelineMenus::keepOnly(const std::function<bool(const LevelTarget&)>& exists) {
  if (!about_) return;
  if (about_->kind == LevelTarget::LayerRange) {
    // The range and the transcript it counts on move together, or the next call would shift it
    // from the wrong one. A range that is gone becomes empty, and `exists` decides on that.
    const TranscriptSnapshot before = std::exchange(openedOn_, delegate_->transcript());
    about_->range = openedOn_.timeNow(about_->range, before).value_or(TimeRange());
  }
  if (!exists(*about_)) letGo();
}
