/*
 * Joins the transcript's surface to its delegate by building the parts between them and connecting
 * their signals. The parts are made once the item is complete, and only if delegate, sync and
 * surface were given. New data goes from the delegate into the content, whose change showContent()
 * passes on to the surface, speakers, topics, search and follower. Scrolls run through one owner
 * and advance frame by frame. An edit, import or failed correction that comes at a bad moment is
 * remembered and tried again later, mostly by showWhatWaited().
 */
#include "ui_kit/views/editor/transcript/editor_transcript_viewer_area.h"

#include <QQuickWindow>

#include "core/waiting/finish.h"
#include "ui_kit/theme/motion.h"
#include "ui_kit/views/editor/model/transcript_utils.h"
#include "ui_kit/views/editor/transcript/spoken_edit.h"
#include "ui_kit/window/speech.h"

using namespace std::chrono_literals;

namespace {
// How far playback may have gone past the end of the caret's word before endCaretElsewhere() takes
// the caret away.
constexpr Milliseconds kReaction = 2s;
}  // namespace

EditorTranscriptViewerArea::EditorTranscriptViewerArea(QQuickItem* parent)
    : QQuickItem(parent), clock_(SystemClock::instance()) {
  // The mark on undone words. Its value runs from 0 to 1 for a redo and, played backward, from 1
  // to 0 for an undo.
  undoMark_.setDuration(600);
  undoMark_.setStartValue(0.);
  undoMark_.setEndValue(1.);
  connect(&undoMark_, &QVariantAnimation::valueChanged, this, [this](const QVariant& value) {
    if (surface_) surface_->setUndone(undone_, value.toDouble());
  });
  // A forward run ends at 1, so the mark has to be taken off explicitly.
  connect(&undoMark_, &QVariantAnimation::finished, this, [this] {
    if (surface_) surface_->setUndone({}, 0);
  });
}

EditorTranscriptViewerArea::~EditorTranscriptViewerArea() {
  // makeParts() creates the parts together, so without content there is nothing to close.
  if (!content_) return;
  // The surface is not owned here and must let go of the actions before they are closed.
  if (surface_) surface_->setActions(nullptr);
  // Those that use others are closed before them: keys before actions, actions before corrections
  // and clipboard, and the content last, as most of them work on it.
  for (const std::shared_ptr<CubitBase>& part : std::initializer_list<std::shared_ptr<CubitBase>>{
           keys_, actions_, trims_, corrections_, clipboard_, topics_, pauseSounds_, speakers_, content_})
    part->close();
  // Others may still hold the content. Qt would cut its connections only in the QObject
  // destructor, when the members its handlers use are already gone.
  content_->disconnect(this);
}

// Putting together

void EditorTranscriptViewerArea::componentComplete() {
  QQuickItem::componentComplete();
  // Without these three no part is made, which is why methods that can be called anyway test for
  // null.
  if (!delegate_ || !sync_ || !surface_) return;
  makeParts();
  connectDelegate();
  connectSurface();
  // Connected only now, so takeInputs() can rely on the parts. Inputs set earlier are caught up on
  // by the call below.
  connect(this, &EditorTranscriptViewerArea::inputsChanged, this, &EditorTranscriptViewerArea::takeInputs);
  connect(this, &EditorTranscriptViewerArea::searchChanged, this, [this] { showSearch(true); });
  Q_EMIT partsMade();
  takeInputs();
  // Until review_ existed, the setters could only store these two, so both are handed over once
  // more.
  setAnnotations(givenAnnotations_);
  setAnnotationTarget(annotationTarget_);
}

// The order matters: each part is given those it works with, so they must exist before it. The
// content comes first because most others take it.
void EditorTranscriptViewerArea::makeParts() {
  const TranscriptNotices notices(strings_);
  content_ = std::make_shared<TranscriptContent>(*delegate_);
  // True while somebody aims at the words, while a pause is being adjusted, or when the next
  // transcript would lose an open correction. When such a state ends, showWhatWaited() calls
  // letIn() on the content.
  content_->keepsWords = [this](const ShownTranscript& next) {
    return surface_->use()->isAimedAt() || !pausePlace().isEmpty() || surface_->losesCorrection(next);
  };
  speakers_ = std::make_shared<TranscriptSpeakers>(*delegate_, strings_.unknownSpeaker);
  pauseSounds_ = std::make_shared<PauseSounds>(*delegate_, *surface_);
  clipboard_ = std::make_shared<TranscriptClipboard>(*delegate_, content_, speakers_, notices);
  corrections_ = std::make_shared<TextCorrections>(*delegate_, content_, notices);
  trims_ = std::make_shared<DeletionTrims>(*delegate_, content_);
  actions_ =
      std::make_shared<SelectionActions>(*delegate_, content_, clipboard_, corrections_, trims_, notices);
  keys_ = std::make_shared<KeyCommands>(*surface_, actions_, clipboard_);

  TranscriptFlow& flow = surface_->flow();
  // view_ and scroll_ are passed on dereferenced to the parts below, so they have to be made
  // first.
  view_ = std::make_unique<SurfaceScroll>(*surface_);
  scroll_ = std::make_unique<ScrollOwnership>(*view_, *sync_, clock_);
  follower_ = std::make_unique<PlayheadFollower>(*delegate_, flow, *view_, *scroll_, *sync_);
  review_ = std::make_unique<AnnotationReview>(flow, *view_, *scroll_);
  topics_ = std::make_shared<Topics>(speakers_, clock_);
  topicsView_ = std::make_unique<TopicsView>(topics_, speakers_, flow, *view_, *scroll_, *sync_);
  imports_ = std::make_unique<ImportDrag>(*delegate_, *surface_, content_, clock_);

  connect(content_.get(), &TranscriptContent::changed, this, &EditorTranscriptViewerArea::showContent);
  // A preview only redraws the words. Speakers, topics, search and playhead are left as they are,
  // unlike in showContent().
  connect(content_.get(), &TranscriptContent::previewed, this,
          [this] { surface_->setTranscript(content_->shown()); });
  connect(content_.get(), &CubitBase::stateChanged, this, &EditorTranscriptViewerArea::contentChanged);
  // An import that is waiting may find its words with any of these changes.
  connect(content_.get(), &CubitBase::stateChanged, this, &EditorTranscriptViewerArea::placeImport);
  connect(speakers_.get(), &CubitBase::stateChanged, this, [this] {
    speakersRevision_++;
    Q_EMIT speakersChanged();
  });
  connect(corrections_.get(), &CubitBase::stateChanged, this, &EditorTranscriptViewerArea::showProcessing);
  connect(keys_.get(), &KeyCommands::refused, this, &EditorTranscriptViewerArea::refused);
  connect(keys_.get(), &KeyCommands::wentTo, this, &EditorTranscriptViewerArea::revealForKeys);
  connect(follower_.get(), &PlayheadFollower::directionChanged, this,
          &EditorTranscriptViewerArea::playheadDirectionChanged);
  // A scroll advances only in drawFrame(), so one that begins in an idle window needs a frame to
  // be requested.
  const auto draw = [this] {
    if (window()) window()->update();
  };
  connect(scroll_.get(), &ScrollOwnership::movingChanged, this, draw);
  connect(scroll_.get(), &ScrollOwnership::ownerChanged, this, [this] {
    // A jump to a topic leads away from the place one was working at, just like a jump to a search
    // hit.
    if (scroll_->owner() == ScrollOwner::TopicJump) leavePlace();
  });

  connect(topics_.get(), &Topics::told, this, &EditorTranscriptViewerArea::topicsTold);
  connect(topicsView_.get(), &TopicsView::changed, this, &EditorTranscriptViewerArea::columnsChanged);
  connect(review_.get(), &AnnotationReview::changed, this, [this] {
    surface_->setMarkers(review_->markerWidths());
    Q_EMIT placesChanged();
  });
  connect(review_.get(), &AnnotationReview::reviewBegins, this, [this] { surface_->openEdit()->close(); });
  connect(review_.get(), &AnnotationReview::activated, this,
          &EditorTranscriptViewerArea::annotationActivated);
  connect(review_.get(), &AnnotationReview::dismissed, this,
          &EditorTranscriptViewerArea::annotationReviewDismissed);

  // The review is dismissed first, so that listeners outside find it gone.
  connect(actions_.get(), &SelectionActions::interactionBegan, this, [this] {
    review_->dismiss(true);
    Q_EMIT interactionBegan();
  });
  connect(actions_.get(), &SelectionActions::musicTooltipRequested, this,
          [this](QPointF place, int word) { Q_EMIT musicTooltipRequested(word, place); });
  connect(actions_.get(), &SelectionActions::speakerChangeRequested, this,
          &EditorTranscriptViewerArea::speakerChangeRequested);
  connect(actions_.get(), &SelectionActions::clipExportRequested, this, [this](const TimeRange& range) {
    Q_EMIT clipExportRequested(range.start.count(), range.end.count());
  });
}

void EditorTranscriptViewerArea::connectDelegate() {
  connect(delegate_, &TranscriptViewerDelegate::dataChanged, this, [this](auto event, bool arrives) {
    // Before the editor is ready nothing is loaded here. takeInputs() makes up for it as soon as
    // it is.
    if (editorReady_) content_->load(event, arrives);
    showPlayhead();
  });
  connect(delegate_, &TranscriptViewerDelegate::seeked, this,
          [this](Seconds position, std::optional<qint64> stateIndex) {
            showPlayhead();
            endCaretElsewhere();
            // The playhead goes to the beginning of a selection; who selects looks at its other end.
            const auto& selected = selectedTime_.value();
            // selectionChanged() itself sends the playhead to the first selected word. Without
            // this return, dragging a selection downwards would pull the view back to its
            // beginning.
            if (selected && std::abs((position - selected->start).count()) <= 0.05) return;
            // The delegate's index belongs to its newest transcript, while the surface may still
            // show an earlier one.
            const auto index = content_->shownIndexOf(stateIndex);
            const auto word = index ? content_->shown().wordOfState(*index) : std::nullopt;
            // A word that can be seen already needs no scroll, so the view stays where it is.
            if (word && isInSight({*word, *word + 1})) return follower_->stayAtSeek();
            surface_->selection().endCaret();  // The next key finds nothing that is out of sight.
            follower_->followSeek(position, index);
          });
  connect(delegate_, &TranscriptViewerDelegate::playbackTicked, this,
          [this](std::optional<qint64> stateIndex) {
            showPlayhead();
            // While nothing plays, an edit has moved it along with its sound.
            if (delegate_->isPlaying()) endCaretElsewhere();
            follower_->followPlayback(content_->shownIndexOf(stateIndex));
          });
  connect(delegate_, &TranscriptViewerDelegate::isPlayingChanged, this, [this] {
    showPlayhead();
    endCaretElsewhere();
  });
  connect(delegate_, &TranscriptViewerDelegate::speakerLinksChanged, this,
          [this] { speakers_->load(content_->shown(), true); });
  connect(delegate_, &TranscriptViewerDelegate::previewsChanged, surface_->openEdit(), &OpenEdit::refresh);
  connect(delegate_, &TranscriptViewerDelegate::pendingImportReady, this, [this] {
    importWaits_ = true;
    placeImport();
  });
  connect(delegate_, &TranscriptViewerDelegate::selectedGroupChanged, this,
          [this](std::optional<GroupId> group) {
            showPlayhead();
            showSelectedGroup(group);
          });
  connect(delegate_, &TranscriptViewerDelegate::topicScrollRequested, topicsView_.get(),
          &TopicsView::scrollTo);
  // Signals sent before these connections were made don't come again, so an import or a selected
  // group that is already there is picked up here.
  importWaits_ = delegate_->hasPendingImport();
  waitingGroup_ = delegate_->selectedGroupId();
  showPlayhead();
}

void EditorTranscriptViewerArea::connectSurface() {
  surface_->setActions(actions_.get());
  connect(&surface_->hand(), &TextHand::dragChanged, this, &EditorTranscriptViewerArea::showProcessing);
  // Queued, so that whatever waited comes in after the current input has been handled and not in
  // the middle of it.
  connect(surface_->use(), &TextUse::changed, this, &EditorTranscriptViewerArea::showWhatWaited,
          Qt::QueuedConnection);
  connect(surface_, &TranscriptSurface::scrolled, this, [this](TranscriptSurface::ScrolledBy by) {
    const bool byUser = by == TranscriptSurface::ScrolledBy::User;
    // The user's claim comes first, so the follower already finds the scroll in the user's hands.
    if (byUser) scroll_->claimForUser();
    follower_->scrolled(byUser);
  });
  // Lines have new places now, so all that is positioned by them is brought up to date.
  connect(surface_, &TranscriptSurface::placed, this, [this] {
    follower_->transcriptShown();
    topicsView_->update();
    pauseSounds_->lookForReaders();
    Q_EMIT placesChanged();
  });
  connect(surface_, &TranscriptSurface::pauseHovered, this, [this](int word) { pauseSounds_->look({word}); });
  connect(&Speech::instance(), &Speech::activeChanged, this, [this] { pauseSounds_->lookForReaders(); });
  connect(surface_->correction(), &InlineCorrection::openChanged, this, [this] {
    if (!surface_->correction()->isOpen()) return;
    // A scroll still under way would carry the correction off, so it ends before the words are
    // looked for.
    scroll_->cancel();
    const WordRange words = surface_->correction()->words();
    if (!isInSight(words)) revealForKeys(words.start);
  });
  connect(surface_->correction(), &InlineCorrection::failed, this, [this](UnitId first, UnitId last) {
    // Kept as unit ids, not as word numbers, because the transcript may change before
    // correctAgain() looks for them.
    failedWords_ = {first, last};
    QMetaObject::invokeMethod(this, &EditorTranscriptViewerArea::showWhatWaited, Qt::QueuedConnection);
  });
  connect(&surface_->selection(), &MultiSegmentSelectionController::selectionChanged, this,
          &EditorTranscriptViewerArea::selectionChanged);
  connect(&surface_->selection(), &MultiSegmentSelectionController::anchorChanged, this,
          &EditorTranscriptViewerArea::markChanged);
}

void EditorTranscriptViewerArea::takeInputs() {
  surface_->setStrings(menuStrings_);
  clipboard_->setLabel(copyLabel_);
  // Compared before the new padding is set. Only padding that grows can cover the open edit, so
  // only then is the edit brought back into sight.
  const bool coversMore = bottomPadding_ > follower_->bottomPadding();
  follower_->setBottomPadding(bottomPadding_);
  const auto open = coversMore ? surface_->openEdit()->edit() : std::nullopt;
  if (const auto edit = open ? TranscriptUtils::editFor(content_->shown(), *open) : std::nullopt)
    revealByItself(edit->words);
  // Runs on each change of any input, so the menu is closed and the annotations are handed over
  // again only if this one really changed.
  if (content_->showsChanges() != showChanges_) {
    surface_->menus()->hideContextMenu();
    content_->setShowsChanges(showChanges_);
    review_->setAnnotations(givenAnnotations_, showChanges_);
  }
  // Makes up for data that arrived before the editor was ready. Content that has loaded already is
  // not loaded again.
  if (editorReady_ && content_->isLoading()) content_->load();
}

void EditorTranscriptViewerArea::setAnnotations(std::vector<TranscriptUnitAnnotation> annotations) {
  givenAnnotations_ = std::move(annotations);
  if (review_) review_->setAnnotations(givenAnnotations_, showChanges_);
}

void EditorTranscriptViewerArea::setAnnotationTarget(
    const std::optional<TranscriptAnnotationTarget>& target) {
  annotationTarget_ = target;
  if (review_) review_->setTarget(target);
}

// Drawing

void EditorTranscriptViewerArea::itemChange(ItemChange change, const ItemChangeData& value) {
  if (change == ItemSceneChange) {
    // Frames of the window that was left must not drive the scroll any more. `value.window` is
    // null when the item is taken out of its scene.
    disconnect(frames_);
    if (value.window)
      frames_ =
          connect(value.window, &QQuickWindow::afterAnimating, this, &EditorTranscriptViewerArea::drawFrame);
  }
  QQuickItem::itemChange(change, value);
}

void EditorTranscriptViewerArea::drawFrame() {
  if (!scroll_ || !scroll_->isMoving()) return;
  scroll_->advance();
  // Each frame asks for the next only while there is movement, so an idle window isn't redrawn. A
  // waiting scroll asks for none and is taken up again by showWhatWaited().
  if (scroll_->isMoving() && !scroll_->isWaiting()) window()->update();
}

// Content

void EditorTranscriptViewerArea::showContent(std::optional<UndoRedoEventType> event) {
  const ShownTranscript& shown = content_->shown();
  // The difference and the spoken text compare with what the surface still shows, so both are made
  // before setTranscript() replaces it.
  const auto difference = shown.differenceFrom(surface_->transcript());
  if (Speech::instance().isActive() && surface_->transcript().wordCount() > 0)
    Speech::say(spokenEdit(surface_->transcript(), shown, event));
  surface_->hand().letGoOfDeletion();  // What was dragged belongs to other words now.
  if (!difference.isEmpty()) {         // So do the marks.
    undoMark_.stop();
    surface_->setUndone({}, 0);
  }
  surface_->keepSeen(content_->isAskedFor());
  surface_->setTranscript(shown);
  // The pause being adjusted may be gone or about to be deleted in the new transcript, and then
  // adjusting ends.
  if (adjustedPause_ && !adjustedWord()) setAdjustedPause(std::nullopt);
  showPlayhead();
  surface_->setProcessing(corrections_->processing());
  speakers_->load(shown);
  topics_->setTranscript(shown);
  // The index and the hits belong to the words before. If hitsFor_ were kept, find() would take
  // the unchanged query for answered and leave old word numbers marked.
  search_.reset();
  hitsFor_.reset();
  showSearch(false);
  follower_->transcriptShown();
  // The same words may lie at another time after an edit.
  selectedTime_.set(actions_->timeOf(surface_->selection().selection()));
  Q_EMIT markChanged();
  if (event) showUndone(difference, *event);
  // The edit of a group that was selected earlier may be shown only now.
  if (waitingGroup_) showSelectedGroup(waitingGroup_);
}

bool EditorTranscriptViewerArea::isSelecting() const {
  return surface_->hand().drag() == TextHand::Drag::Selection;
}

void EditorTranscriptViewerArea::showPlayhead() {
  surface_->setPlayhead(content_->shownIndexOf(delegate_->effectiveStateIndex()), delegate_->isPlaying(),
                        !delegate_->selectedGroupId());
}

void EditorTranscriptViewerArea::showProcessing() {
  // A selection being dragged isn't disturbed. The end of the drag calls this again through
  // dragChanged.
  if (!isSelecting()) surface_->setProcessing(corrections_->processing());
}

void EditorTranscriptViewerArea::placeImport() {
  if (!importWaits_ || empty()) return;
  // Cleared before placing, so that a change of the content caused by it doesn't place the import
  // twice.
  importWaits_ = false;
  imports_->placeWaiting();
}

void EditorTranscriptViewerArea::showUndone(const ShownTranscript::Difference& difference,
                                            UndoRedoEventType event) {
  if (difference.isEmpty() || empty()) return;
  undone_ = {difference.start, difference.newEnd};
  // Words removed at the end leave a start behind the last word. If the last 2 of 10 go, start and
  // newEnd are 8 and the last word is 7: the view goes to word 7, and as undone_ is empty, nothing
  // is marked.
  const int first = std::min(difference.start, content_->shown().wordCount() - 1);
  if (!isInSight({first, std::max(difference.newEnd, first + 1)})) reveal(first);
  if (undone_.isEmpty() || Motion::instance().reduced()) return;
  undoMark_.setDirection(event == UndoRedoEventType::Undo ? QAbstractAnimation::Backward
                                                          : QAbstractAnimation::Forward);
  undoMark_.start();
}

bool EditorTranscriptViewerArea::isInSight(WordRange words) const {
  // What lies under the bottom padding is covered and doesn't count as seen. Words that are only
  // partly visible do.
  const QRectF free = surface_->boundingRect().adjusted(0, 0, 0, -bottomPadding_);
  return surface_->placeOf(words).intersects(surface_->mapRectToScene(free));
}

void EditorTranscriptViewerArea::reveal(int word, ScrollOwner by) {
  // The target is worked out anew whenever the scroll asks, and from the unit's id, since the
  // transcript may change on the way. A unit that is gone gives no target. The line is brought to
  // the middle: at 1000 in a view 600 high, the view's top goes to 700.
  scroll_->reveal(
      [this, unit = content_->shown().word(word).unitId]() -> std::optional<double> {
        const auto now = surface_->transcript().wordOfUnit(unit);
        return now ? std::optional(surface_->flow().lineTop(*now) - view_->height() / 2) : std::nullopt;
      },
      200ms, by);
}

void EditorTranscriptViewerArea::revealForKeys(int word) {
  // They take over from the wheel. Whoever has scrolled away from the playhead still has.
  const bool isAway = sync_->isPlaybackFollowPaused();
  scroll_->endUserScroll();
  if (isAway) sync_->pausePlaybackFollow();
  // The line's place within the view. With a height of 600, padding of 100 and lines of 24, a line
  // may begin as low as 476. Arrow keys within that range don't move the view.
  const double y = surface_->flow().lineTop(word) - view_->top();
  const double lowest = view_->height() - bottomPadding_ - surface_->flow().style().lineHeight;
  if (y < 0 || y > lowest) reveal(word, ScrollOwner::Keys);
}

void EditorTranscriptViewerArea::find() {
  const QString query = searchQuery_.trimmed();
  // showSearch() comes here for each new active match too, and the same query needs no second
  // search. showContent() resets hitsFor_ to force one.
  if (hitsFor_ == query) return;
  // Built only when something is searched for, then kept for further queries until the transcript
  // changes.
  if (!query.isEmpty() && !search_) search_.emplace(content_->shown());
  hits_ = query.isEmpty() ? std::vector<SearchHit>() : search_->find(query);
  hitsFor_ = query;
  Q_EMIT searched();
}

void EditorTranscriptViewerArea::search(const QString& query, int activeMatch) {
  searchQuery_ = query;
  activeSearchMatch_ = activeMatch;
  Q_EMIT searchChanged();
}

void EditorTranscriptViewerArea::leavePlace() {
  surface_->correction()->interrupt();
  surface_->selection().endCaret();
  delegate_->selectGroup(std::nullopt);  // What is pasted next is meant for the new place.
}

void EditorTranscriptViewerArea::showSearch(bool scrolls) {
  find();
  // -1 stands for no active match.
  surface_->setSearchHits(hits_, hits_.empty() ? -1 : activeSearchMatch_);
  if (scrolls && !searchQuery_.isEmpty()) leavePlace();
  // New content only renews the marks. The view jumps when the search itself changed and the
  // active match is among the hits.
  if (!scrolls || activeSearchMatch_ < 0 || activeSearchMatch_ >= int(hits_.size())) return;
  scroll_->jump([this, word = hits_[activeSearchMatch_].word]() -> std::optional<double> {
    // The transcript may have become shorter since the word was found.
    if (word >= surface_->transcript().wordCount()) return std::nullopt;
    return surface_->flow().lineTop(word) - view_->height() / 2;
  });
}

void EditorTranscriptViewerArea::revealByItself(WordRange words) {
  if (isInSight(words)) return;
  reveal(words.start);
  if (scroll_->owner() == ScrollOwner::Reveal) scroll_->giveWay();
  surface_->selection().endOrigin();
}

void EditorTranscriptViewerArea::showSelectedGroup(std::optional<GroupId> group) {
  // Dropped first and set again below if the group still can't be shown.
  waitingGroup_.reset();
  surface_->setActiveGroup(group);
  OpenEdit* open = surface_->openEdit();
  if (!group) {
    // Only an edit that belongs to a group closes with the selection of groups. An open edit of
    // another kind stays.
    if (open->edit() && std::holds_alternative<GroupId>(*open->edit())) open->close();
    return;
  }
  const auto edit = TranscriptUtils::editFor(content_->shown(), *group);
  // Whoever has selected words works there.
  if (view_->holder() != ScrollOwner::None && surface_->selection().hasSelection()) return;
  const bool isOwn = trims_->isRetargeting();
  // Waits until the transcript shows the edit and the surface is free. An edit that is just being
  // retargeted here is shown at once, as it is the user who is moving it.
  if (!edit || !(isOwn || surface_->use()->isFree())) {
    waitingGroup_ = group;
    return;
  }
  review_->dismiss(true);
  if (!isOwn) revealByItself(edit->words);
  // The edit may be open already, for instance because its words were clicked, and isn't opened a
  // second time.
  if (open->edit() != EditId(*group))
    surface_->showEdit(*group,
                       delegate_->isGroupAwaited() ? OpenEdit::Comes::AsAwaited : OpenEdit::Comes::ByItself);
}

void EditorTranscriptViewerArea::showWhatWaited() {
  if (!surface_) return;
  // New content goes first, since the steps below look for their words in it.
  content_->letIn();
  // A waiting scroll has stopped asking for frames, so it needs one to go on.
  if (window() && scroll_->isMoving()) window()->update();
  if (failedWords_ && surface_->use()->isFree()) correctAgain();
  if (!waitingGroup_) return;
  if (surface_->openEdit()->edit() == EditId(*waitingGroup_))  // Its words were clicked.
    waitingGroup_.reset();
  else if (surface_->use()->isFree())
    showSelectedGroup(waitingGroup_);
}

/// Unless somebody has gone on elsewhere: then they find what they had typed when they come back.
void EditorTranscriptViewerArea::correctAgain() {
  // Taken out at once, so the correction is offered one time only, whether or not it can be
  // opened.
  const auto [start, end] = *std::exchange(failedWords_, std::nullopt);
  const auto first = content_->shown().wordOfUnit(start), last = content_->shown().wordOfUnit(end);
  MultiSegmentSelectionController& selection = surface_->selection();
  // Both ends must still exist and be in sight. A selection, a caret or running playback shows
  // that somebody has gone on.
  if (!first || !last || selection.hasSelection() || selection.anchor() || delegate_->isPlaying() ||
      !isInSight({*first, *last + 1}))
    return;
  selection.select({*first, *last + 1});
  surface_->beginCorrection();
}

void EditorTranscriptViewerArea::selectionChanged() {
  const WordRange words = surface_->selection().selection();
  // Whoever selects words is busy with them, so a group that waited no longer comes up.
  if (!words.isEmpty()) waitingGroup_.reset();
  selectedTime_.set(actions_->timeOf(words));
  Q_EMIT markChanged();
  // Moves the playhead to the first selected word. The seek this causes is recognised in
  // connectDelegate() and doesn't scroll.
  if (const auto states = content_->newest(words))
    launch(finish(delegate_->goToStateIndex(states->first)), "going to the selection");
}

void EditorTranscriptViewerArea::endCaretElsewhere() {
  MultiSegmentSelectionController& selection = surface_->selection();
  // The playhead's index counts in the delegate's transcript, the caret's word in the one shown.
  // They may differ, so the two are compared by unit id.
  const TranscriptSnapshot now = delegate_->transcript();
  const auto playhead = delegate_->effectiveStateIndex();
  if (selection.hasSelection() || !selection.anchor() || !playhead || *playhead >= now.size()) return;
  const TranscriptWord caret = surface_->transcript().word(selection.anchor()->start);
  const TranscriptUnit heard = now[quint32(*playhead)];
  // Who deletes a word that has just been heard is a little behind.
  const Milliseconds since = Milliseconds(heard.startMs()) - caret.end;
  const bool isJustHeard = delegate_->isPlaying() && since >= 0ms && since < kReaction;
  if (heard.id() != caret.unitId.value && !isJustHeard) selection.endCaret();
}

EditorMark::Kind EditorTranscriptViewerArea::markKind() const {
  const MultiSegmentSelectionController& selection = surface_->selection();
  return selection.hasSelection() ? EditorMark::Kind::Words
         : selection.anchor()     ? EditorMark::Kind::Caret
                                  : EditorMark::Kind::Nothing;
}

// For the views

TranscriptColumns EditorTranscriptViewerArea::columns() const {
  return TranscriptColumns::of(width(), topicsView_ && topicsView_->isShown(), maxContentWidth_,
                               horizontalPadding_);
}

void EditorTranscriptViewerArea::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  // The columns depend on the width alone, so a new height isn't reported.
  if (now.width() != before.width()) Q_EMIT columnsChanged();
}

TranscriptSpeaker EditorTranscriptViewerArea::speaker(const QString& speakerId) const {
  const auto contact = speakers_->contact(speakerId);
  return {speakers_->name(speakerId), speakers_->color(speakerId), contact ? contact->id : QString()};
}

int EditorTranscriptViewerArea::adjustPause(int word) {
  const TranscriptWord pause = content_->shown().word(word);
  // Remembered by its unit, so that it is found again if words before it come or go. The length
  // returned is where the adjusting starts.
  setAdjustedPause(pause.unitId);
  return int(pause.silence.count());
}

void EditorTranscriptViewerArea::resizeAdjustedPause(int milliseconds) {
  // Looked up before the pause is cleared, because adjustedWord() reads adjustedPause_. A negative
  // length ends the adjusting and changes nothing.
  const auto word = adjustedWord();
  setAdjustedPause(std::nullopt);
  if (word && milliseconds >= 0) surface_->resizePause(*word, Milliseconds(milliseconds));
}

void EditorTranscriptViewerArea::setAdjustedPause(std::optional<UnitId> pause) {
  adjustedPause_ = pause;
  surface_->setAdjustedPause(pause);
  // While a pause was being adjusted, keepsWords held new content back. It can come in now, but
  // only after the current call has finished.
  if (!pause)
    QMetaObject::invokeMethod(this, &EditorTranscriptViewerArea::showWhatWaited, Qt::QueuedConnection);
}

std::optional<int> EditorTranscriptViewerArea::adjustedWord() const {
  const auto word = adjustedPause_ ? content_->shown().wordOfUnit(*adjustedPause_) : std::nullopt;
  // A pause about to be deleted counts as gone, which makes showContent() end its adjusting.
  return word && !content_->shown().word(*word).isPendingDelete ? word : std::nullopt;
}

void EditorTranscriptViewerArea::placeCaret(int import) {
  const auto& segments = surface_->transcript().segments();
  // `import` is a position among the segments, and one behind the last is ignored.
  if (import < int(segments.size())) surface_->selection().notifyDragStart(segments[import].words);
}

QRectF EditorTranscriptViewerArea::pausePlace() const {
  const auto word = adjustedWord();
  // An empty rectangle says that no pause is being adjusted, and keepsWords relies on that.
  return word ? surface_->placeOf({*word, *word + 1}) : QRectF();
}

QRectF EditorTranscriptViewerArea::annotationPlace() const {
  const auto place = review_ ? review_->place() : std::nullopt;
  // The review gives places within the text column, so they are taken to the surface first and
  // then to the scene.
  return place ? surface_->mapRectToScene(surface_->fromColumn(*place)) : QRectF();
}

int EditorTranscriptViewerArea::playheadDirection() const {
  // Views may ask before the parts are made. They get 0 then, as they do when there is no
  // direction to point in.
  const auto direction = follower_ ? follower_->direction() : PlayheadFollower::Direction::None;
  return direction == PlayheadFollower::Direction::Up     ? -1
         : direction == PlayheadFollower::Direction::Down ? 1
                                                          : 0;
}
