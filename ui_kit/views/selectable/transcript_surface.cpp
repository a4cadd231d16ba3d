/*
 * Shows a whole transcript as one scrolling item and turns pointer, wheel and input method events
 * into selections, corrections, pause changes and opened edits. The text layout lives in flow_,
 * and what stands out in it in colors_; setters change one of the two and ask for a polish.
 * updatePolish() then works out the lines in sight, has their pictures made, places the embedded
 * views and emits placed(), on which popovers and fields read their rectangles anew. Most changes
 * of layout go through steady_, which also remembers what stood on screen, so that a press can be
 * read by what it was aimed at. Changes of transcript reach the parts in a fixed order, because
 * word indexes differ between the old and the new one.
 */
#include "ui_kit/views/selectable/transcript_surface.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QQuickWindow>
#include <algorithm>
#include <cmath>
#include <numbers>

#include "ui_kit/theme/motion.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/tokens/text_styles.h"
#include "ui_kit/views/editor/model/pause_label.h"
#include "ui_kit/views/editor/model/transcript_utils.h"
#include "ui_kit/views/scrolling/scroll_thumb_area.h"
#include "ui_kit/views/selectable/surface/line_painter.h"
#include "ui_kit/views/selectable/surface/transcript_accessible.h"
#include "ui_kit/views/toasts/orvo_toast.h"
#include "ui_kit/window/window_services.h"

namespace {

// The tick of both timers here: the scrolling during a selection drag and the shaking of a word.
constexpr Milliseconds kFrame{16};
// Half a cycle in milliseconds: from dimmest to brightest. The way back takes as long again.
constexpr double kPulseLength = 800;
constexpr double kShakeLength = 400;
constexpr int kPauseTooltipWait = 300;

// Gives flow_ fonts from the start, without a scale. updateStyle() puts in the scaled ones and the
// line height once the component is complete.
TranscriptFlow::Style initialStyle() {
  TranscriptFlow::Style style;
  style.font = TextStyles::instance().transcriptM.font;
  style.labelFont = TextStyles::instance().bodyRegularXS.font;
  return style;
}

}  // namespace

// Members are built in the order in which the header declares them, not in the order of this list.
// hand_ refers to selection_, trim_ and pauseDrag_, and use_ to four parts, so those must stay
// declared ahead.
TranscriptSurface::TranscriptSurface(QQuickItem* parent)
    : ComposingItem(parent),
      clock_(SystemClock::instance()),
      flow_(initialStyle()),
      trim_(flow_),
      hand_(flow_, selection_, trim_, pauseDrag_, clock_),
      steady_(*this, flow_, clock_),
      correction_(clock_),
      menus_(selection_),
      openEdit_(clock_),
      use_(hand_, correction_, menus_, openEdit_) {
  TranscriptAccessible::install();
  setClip(true);
  // Without this flag Qt Quick doesn't call updatePaintNode(), and nothing would be drawn.
  setFlag(ItemHasContents);
  setFlag(ItemAcceptsInputMethod);
  setAcceptedMouseButtons(Qt::LeftButton | Qt::RightButton);
  // Lets childMouseEventFilter() see presses on the heads, chips and markers before they do.
  setFiltersChildMouseEvents(true);
  setAcceptHoverEvents(true);

  // The colours are taken from the theme in updatePolish(), so a polish is enough to change them.
  connect(&Theme::instance(), &Theme::changed, this, &QQuickItem::polish);
  connect(&selection_, &MultiSegmentSelectionController::changed, this, [this] {
    updateColors();
    // Whether input is enabled, and where, follows from the selection. The input method keeps its
    // old answers until it is told to ask again.
    QGuiApplication::inputMethod()->update(Qt::ImEnabled | Qt::ImCursorRectangle);
  });
  connect(&selection_, &MultiSegmentSelectionController::anchorChanged, this, &QQuickItem::polish);
  connect(&selection_, &MultiSegmentSelectionController::selectionChanged, this, [this] {
    menus_.dismissContextMenuKeepSelection();  // What it offers was for the words before.
    TranscriptAccessible::tellSelection(*this);
  });
  connect(&selection_, &MultiSegmentSelectionController::anchorChanged, this,
          [this] { TranscriptAccessible::tellSelection(*this); });
  connect(&hand_, &TextHand::menuRequested, &menus_, &SelectionMenus::open);
  connect(&hand_, &TextHand::editRequested, this, [this](EditId edit) { showEdit(edit); });
  connect(&hand_, &TextHand::musicRequested, this, [this](int word) {
    if (actions_) actions_->showMusicTooltip(mapToScene(pointerAt_), word);
  });
  // The timer exists just during a selection drag. For another kind of drag, or none, an empty
  // timer takes its place, which ends the scrolling.
  connect(&hand_, &TextHand::dragChanged, this, [this] {
    if (hand_.drag() == TextHand::Drag::Selection) {  // Also one that begins at a pause.
      colors_.hoveredPause = -1;
      setCursor(Qt::IBeamCursor);
    }
    dragScroll_ = hand_.drag() == TextHand::Drag::Selection
                      ? clock_.every(kFrame, [this] { scrollWhileSelecting(); })
                      : Clock::Timer();
  });
  connect(&menus_, &SelectionMenus::musicCut, this, &TranscriptSurface::showMusicNotice);
  connect(&menus_, &SelectionMenus::correctionRequested, this, [this] {
    beginCorrection();
    // A correction that opens has dismissed the menu in beginCorrection(). When it is refused or
    // there is nothing to correct, the menu goes here.
    if (!correction_.isOpen()) menus_.hideContextMenu();
  });
  connect(&menus_, &SelectionMenus::speakerChangeRequested, this, [this](WordRange words) {
    if (actions_) actions_->changeSpeaker(words, placeOf(words));
  });
  connect(&menus_, &SelectionMenus::pauseAdjustRequested, this, &TranscriptSurface::adjustPause);
  connect(&menus_, &SelectionMenus::chosen, this, &TranscriptSurface::goOn);
  // What opens must know its place before the next frame.
  connect(&menus_, &SelectionMenus::shownChanged, this, &TranscriptSurface::placed);
  connect(&openEdit_, &OpenEdit::changed, this, &TranscriptSurface::placed);
  connect(this, &TranscriptSurface::placed, this, [this] {
    if (openEdit_.isOpen()) openEdit_.stand(editPlace());
  });
  connect(&correction_, &InlineCorrection::openChanged, this, &TranscriptSurface::updateField);
  connect(&correction_, &InlineCorrection::refusalChanged, this, &TranscriptSurface::placed);
  connect(&correction_, &InlineCorrection::submitted, this, [this] { selection_.clear(); });
  connect(&openEdit_, &OpenEdit::changed, this, &TranscriptSurface::updateEmphasis);
  connect(&trim_, &TrimDrag::changed, this, &QQuickItem::polish);
  connect(&pauseDrag_, &PauseDrag::changed, this, &TranscriptSurface::updateColors);
  // All four paddings emit this signal, but just the left and the right one enter the width. The
  // width never falls below 0, even when the paddings are wider than the item.
  connect(this, &TranscriptSurface::paddingChanged, this, [this] {
    steady_.keep([this] { flow_.setWidth(std::max(0.0, width() - leftPadding_ - rightPadding_)); });
  });
}

TranscriptSurface::~TranscriptSurface() = default;

// Each part gets the same pointer. It may be null: this class checks it before each use.
void TranscriptSurface::setActions(TextActions* actions) {
  actions_ = actions;
  hand_.setActions(actions);
  menus_.setActions(actions);
  correction_.setActions(actions);
  openEdit_.setActions(actions);
  trim_.setActions(actions);
  pauseDrag_.setActions(actions);
}

void TranscriptSurface::setStrings(const TranscriptMenuStrings& strings) {
  menus_.setStrings(strings);
  correction_.setStrings(strings);
  openEdit_.setStrings(strings);
}

// What is shown

void TranscriptSurface::setTranscript(const ShownTranscript& next) {
  // Must come before steady_ takes the new transcript, since afterwards transcript() would already
  // be the new one and the comparison would find no change.
  if (!next.snapshot().isSame(transcript().snapshot())) hand_.letGoOfDeletion();
  // A copy, not a reference: transcript() refers to what flow_ holds, and that is replaced in the
  // next step.
  const ShownTranscript older = transcript();
  // The differences lead from old word indexes to new ones. The selection needs them to stay with
  // its words.
  const ShownTranscript::Differences differences = steady_.setTranscript(next);
  hand_.followWord(older);
  selection_.setTranscript(next, differences);
  menus_.setTranscript(next);
  correction_.follow(next, older, flow_.field());
  // An open edit that has no words left in the new transcript, for instance because it was decided
  // on, is closed. One that still has words is refreshed.
  if (openEdit_.edit() && next.wordsOf(*openEdit_.edit()).empty()) {
    openEdit_.close();
  } else if (openEdit_.isOpen()) {
    openEdit_.refresh();
  }
  // What was hovered refers to places in the older text. It is forgotten until the pointer moves
  // again.
  hoveredEdit_.reset();
  trim_.hover({});
  updateEmphasis();
  updateColors();
}

// Must be asked before setTranscript(), because it compares with what is shown now. Without an
// open correction the answer is false.
bool TranscriptSurface::losesCorrection(const ShownTranscript& next) const {
  return correction_.isOpen() && !flow_.fieldAfter(next.differencesFrom(transcript()));
}

// Takes the snapshot by value, since the coroutine goes on after its caller has returned. The
// layout is made in a flow of its own, a portion per turn of the event loop, and handed to flow_
// when it is complete.
Task<> TranscriptSurface::prepare(TranscriptSnapshot transcript) {
  const QPointer self(this);
  const auto flow = std::make_shared<TranscriptFlow>(flow_.style());
  const ShownTranscript shown(std::move(transcript));
  do {
    co_await nextTurn();
    // The item may have been destroyed during the wait. No member may be touched before this
    // check; what follows it runs in the same turn.
    if (!self) co_return;
  } while (flow->prepareMore(shown));
  flow_.setPrepared(flow);
}

void TranscriptSurface::updateColors() {
  const ShownTranscript& transcript = flow_.transcript();
  // While a correction is open its field stands for the selected words, so no selection is drawn.
  colors_.selection = correction_.isOpen() ? WordRange() : selection_.selection();
  const auto word = playhead_ && marksPlayhead_ ? transcript.wordOfState(*playhead_) : std::nullopt;
  // The playhead isn't marked on a word that is about to be deleted, nor on words that the
  // correction field covers. -1 then means that no word is marked.
  const bool isSeen = word && !transcript.word(*word).isPendingDelete && !correction_.words().contains(*word);
  colors_.playhead = isSeen ? *word : -1;
  colors_.resizedPause = pauseDrag_.pause();
  colors_.resizedLength = pauseDrag_.length();
  polish();
}

// A run that isn't a deletion is used as it is; otherwise the edit is looked up by its id. Whoever
// gives a run must give the id too, since the id is read whenever an edit is found. Applied
// changes get no emphasis, only pending groups do.
std::optional<TranscriptColors::Emphasis> TranscriptSurface::emphasisOf(
    std::optional<EditId> id, const std::optional<TextEdit>& run) const {
  const auto edit = run && !run->isDeletion ? run
                    : id                    ? TranscriptUtils::editFor(flow_.transcript(), *id)
                                            : std::nullopt;
  if (!edit || std::holds_alternative<ChangeId>(*id)) return {};
  const auto takes = actions_ ? actions_->takes(std::get<GroupId>(*id)) : std::nullopt;
  const WordRange corrected = TranscriptUtils::correctedWords(flow_.transcript(), *edit, takes);
  return TranscriptColors::Emphasis{*id, corrected, !corrected.isEmpty(), run ? run->words : WordRange()};
}

void TranscriptSurface::updateEmphasis() {
  // An open edit goes before the active group: the group shows again once the edit is closed.
  colors_.active = emphasisOf(openEdit_.isOpen() ? openEdit_.edit()
                              : activeGroup_     ? std::optional<EditId>(*activeGroup_)
                                                 : std::nullopt);
  colors_.hovered = hoveredEdit_ ? emphasisOf(hoveredEdit_->id, hoveredEdit_) : std::nullopt;
  polish();
}

void TranscriptSurface::setPlayhead(std::optional<qint64> stateIndex, bool isPlaying, bool isMarked) {
  // Kept as a state index, not as a word index. updateColors() looks the word up again in each new
  // transcript, so the mark stays right when words are added or removed before it.
  playhead_ = stateIndex;
  marksPlayhead_ = isMarked;
  colors_.isPlaying = isPlaying;
  updateColors();
}

// The caret wins over the playhead. A playhead at word 7 gives the range from 7 to 8, the end not
// included. Without either, or when the state has no word, there is no range.
std::optional<WordRange> TranscriptSurface::caretOrPlayhead() const {
  if (selection_.anchor()) return selection_.anchor();
  const auto word = playhead_ ? transcript().wordOfState(*playhead_) : std::nullopt;
  return word ? std::optional(WordRange{*word, *word + 1}) : std::nullopt;
}

void TranscriptSurface::setSearchHits(std::vector<SearchHit> hits, int active) {
  colors_.hits = std::move(hits);
  colors_.activeHit = active;
  polish();
}

void TranscriptSurface::setActiveGroup(std::optional<GroupId> group) {
  activeGroup_ = group;
  updateEmphasis();
}

void TranscriptSurface::setProcessing(std::vector<WordRange> words) {
  colors_.processing = std::move(words);
  polish();
}

void TranscriptSurface::setUndone(WordRange words, double opacity) {
  colors_.undone = words;
  colors_.undoneOpacity = opacity;
  polish();
}

void TranscriptSurface::setMarkers(QHash<UnitId, float> widths) {
  // Must come before the markers change the layout: a press that was aimed at the old picture is
  // then still understood.
  keepSeen(true);
  steady_.keep([&] { flow_.setMarkers(std::move(widths)); });
}

// Style

void TranscriptSurface::updateStyle() {
  // Starts from the present style, so that the heights of heads and import chips, which have their
  // own setters, are kept.
  TranscriptFlow::Style style = flow_.style();
  const auto scaled = [this](QFont font) {
    // Qt takes only pixel sizes above 0, hence the lower limit of 1. A font of 16 pixels at a
    // scale of 1.5 becomes 24, and with a line height factor of 1.8 its lines are 43.2 high.
    font.setPixelSize(std::max(1, qRound(font.pixelSize() * textScale_)));
    return font;
  };
  // Scales the font of the text styles, not the one in use, or each call would multiply the scales
  // before it.
  style.font = scaled(TextStyles::instance().transcriptM.font);
  style.labelFont = TextStyles::instance().bodyRegularXS.font;
  style.blankHeight = style.font.pixelSize();
  style.lineHeight = style.font.pixelSize() * lineHeight_;
  steady_.keep([&] { flow_.setStyle(style); });
  pictures_.invalidate();
  Q_EMIT styleChanged();
}

void TranscriptSurface::setTextScale(double scale) {
  // Written as a negation so that NaN is refused along with 0 and negative scales.
  if (scale == textScale_ || !(scale > 0)) return;
  textScale_ = scale;
  updateStyle();
}

void TranscriptSurface::setLineHeight(double factor) {
  if (factor == lineHeight_ || !(factor > 0)) return;
  lineHeight_ = factor;
  updateStyle();
}

void TranscriptSurface::setHeadHeight(double height) {
  TranscriptFlow::Style style = flow_.style();
  style.headHeight = height;
  steady_.keep([&] { flow_.setStyle(style); });
  Q_EMIT styleChanged();
}

void TranscriptSurface::setImportHeight(double height) {
  TranscriptFlow::Style style = flow_.style();
  style.importHeight = height;
  steady_.keep([&] { flow_.setStyle(style); });
  Q_EMIT styleChanged();
}

void TranscriptSurface::setHead(QQmlComponent* component) {
  views_.heads.setComponent(component);
  polish();
  Q_EMIT componentsChanged();
}

void TranscriptSurface::setImportChip(QQmlComponent* component) {
  views_.imports.setComponent(component);
  polish();
  Q_EMIT componentsChanged();
}

void TranscriptSurface::keepSegment(int segment) {
  views_.keptImport = segment;
  polish();
}

void TranscriptSurface::setMarker(QQmlComponent* component) {
  views_.markers.setComponent(component);
  polish();
  Q_EMIT componentsChanged();
}

// Painting

void TranscriptSurface::componentComplete() {
  ComposingItem::componentComplete();
  // Scale and line height from QML are set by now. This also brings in the default line height
  // when QML sets neither.
  updateStyle();
}

void TranscriptSurface::geometryChange(const QRectF& now, const QRectF& before) {
  ComposingItem::geometryChange(now, before);
  if (now.width() != before.width())
    steady_.keep([this] { flow_.setWidth(std::max(0.0, width() - leftPadding_ - rightPadding_)); });
  // A higher item may leave the offset beyond the new end of the content; scrollTo() clamps it. It
  // counts as a move of the view, so that a resize doesn't interrupt a correction.
  if (now.height() != before.height()) scrollTo(contentY_, ScrolledBy::View);
  polish();
}

void TranscriptSurface::itemChange(ItemChange change, const ItemChangeData& value) {
  ComposingItem::itemChange(change, value);
  if (change == ItemDevicePixelRatioHasChanged || change == ItemSceneChange) polish();
  // The window comes as null when the item leaves its scene. The hand of the old window is then
  // given up.
  if (change == ItemSceneChange)
    use_.setWindowsHand(value.window ? WindowServices::of(value.window).hand : nullptr);
}

void TranscriptSurface::updatePolish() {
  // The pixel ratio and the mapping to the scene need a window. itemChange() polishes again when
  // there is one.
  if (!window()) return;
  // Looks one overhang beyond both edges, so that a line whose text is just out of sight but whose
  // decoration reaches in is still painted.
  const double top = columnY(0) - lineOverhang;
  auto lines = colors_.linesBetween(flow_, top, columnY(height()) + lineOverhang, Theme::instance().roles());
  // Must be found out before the lines are moved into pictures_.show() below.
  const bool isProcessing = std::ranges::any_of(lines, &PlacedLine::pulses);
  // A picture begins one overhang above its line. The painter starts the text that much lower, so
  // the text still lands on its line.
  for (PlacedLine& line : lines) line.position += QPointF(leftPadding_, -lineOverhang);
  const double lineHeight = flow_.style().lineHeight;
  pictures_.show(
      std::move(lines), mapToScene({}), window()->effectiveDevicePixelRatio(),
      [&](int line) { return QSizeF(std::ceil(flow_.shaped(line)->width()), std::ceil(lineHeight)); },
      [&](QPainter& painter, const PlacedLine& line) {
        paintLine(painter, {lineOverhang, lineOverhang}, lineHeight, line.look, *flow_.shaped(line.line),
                  flow_.style().labelFont);
      });
  // The beat is listened to while a line in sight pulses, and each beat causes another polish.
  // Once the last such line is gone the connection is cut, and the item comes to rest. With
  // reduced motion it isn't made at all.
  if (isProcessing != bool(pulse_)) {
    disconnect(pulse_);
    if (isProcessing && !Motion::instance().reduced())
      pulse_ = connect(&Motion::instance(), &Motion::beat, this, &TranscriptSurface::updatePulse);
  }
  views_.place(*this);
  update();
  // Comes last, when lines and views have their places, because listeners read rectangles at once.
  Q_EMIT placed();
}

void TranscriptSurface::updatePulse() {
  // Runs from 0 to 2 over 1600 ms, and the cosine makes a smooth way up and down of it. At 0 ms
  // the pulse is 0.4, at 400 ms the turn is 0.5 and the pulse 0.7, at 800 ms it is 1, and at 1600
  // ms 0.4 again.
  const double turn = std::fmod(double(clock_.elapsed()), 2 * kPulseLength) / kPulseLength;
  const double eased = 0.5 - 0.5 * std::cos(turn * std::numbers::pi);
  colors_.pulse = 0.4 + 0.6 * eased;
  polish();
}

// Qt Quick calls this while it synchronizes the scene, with the GUI thread blocked. This is where
// scene graph nodes may be made and changed.
QSGNode* TranscriptSurface::updatePaintNode(QSGNode* node, UpdatePaintNodeData*) {
  return pictures_.updateNode(node, window());
}

// Places

QRectF TranscriptSurface::placeOf(WordRange words) {
  // Counts in the text column until it is cut to the item and mapped to the scene. An import has
  // no boxes of words, so its whole segment stands for it.
  QRectF all;
  if (transcript().isImport(words)) {
    const auto& place = flow_.segment(transcript().segmentOf(words.start));
    all = {0, place.top, flow_.width(), place.bottom - place.top};
  } else {
    for (const QRectF& box : flow_.boxes(words, columnY(0), columnY(height()))) all |= box;
  }
  const QRectF seen = fromColumn(all) & boundingRect();
  return all.isEmpty() || seen.isEmpty() ? QRectF() : mapRectToScene(seen);
}

QRectF TranscriptSurface::selectionPlace() {
  return placeOrEdge(selection_.selection());  // There the menu waits for its words.
}

QRectF TranscriptSurface::placeOrEdge(WordRange words) {
  const QRectF place = placeOf(words);
  // Empty words have no edge either; the empty rectangle goes back as it is.
  if (!place.isEmpty() || words.isEmpty()) return place;
  const bool isAbove = flow_.lineTop(words.start) < columnY(0);
  // One pixel in the middle of an edge, so that the rectangle isn't empty and can hold a popover.
  // In an item of 800 by 600, words further down give the point 400, 600.
  return mapRectToScene({width() / 2, isAbove ? 0 : height(), 1, 1});
}

QRectF TranscriptSurface::editPlace() {
  const auto edit =
      openEdit_.edit() ? TranscriptUtils::editFor(flow_.transcript(), *openEdit_.edit()) : std::nullopt;
  return edit ? placeOf(edit->words) : QRectF();
}

QRectF TranscriptSurface::fieldPlace() {
  return correction_.isOpen() ? fromColumn(flow_.spanRect(flow_.field().start, InlineSpan::Field)) : QRectF();
}

// The order is: open field, selection, caret, word under the playhead. placeOrEdge() answers in
// the scene, while this property counts in the item, hence the mapping back.
QRectF TranscriptSurface::typingPlace() {
  if (correction_.isOpen()) return fieldPlace();
  const WordRange words =
      selection_.hasSelection() ? selection_.selection() : caretOrPlayhead().value_or(WordRange());
  return mapRectFromScene(placeOrEdge(words));
}

QRectF TranscriptSurface::handlePlace(TrimDrag::Edge edge) const {
  // While an end is dragged, the struck words tell where it is.
  const auto place = trim_.isDragging() ? std::nullopt : trim_.handle(edge);
  return place ? fromColumn(*place) : QRectF();
}

void TranscriptSurface::showEdit(EditId edit, OpenEdit::Comes how) {
  const auto shown = TranscriptUtils::editFor(flow_.transcript(), edit);
  // The edit may have been decided on since it was asked for. Then nothing opens, and the menu
  // stays.
  if (!shown) return;
  menus_.dismissContextMenuKeepSelection();
  openEdit_.open(
      edit, shown->isDeletion ? QString() : TranscriptUtils::textOf(flow_.transcript(), shown->words), how);
}

// Corrections

bool TranscriptSurface::refusesOpenEdit(WordRange marked) const {
  // Refuses just when nothing is marked and a proposed edit was opened by hand. Besides answering,
  // it has the reason explained, so it shouldn't be called merely to ask.
  if (!marked.isEmpty() || !openEdit_.isOpenByHand() || openEdit_.isAppliedChange()) return false;
  if (actions_) actions_->explainPendingEdit();
  return true;
}

// True means that the request was dealt with, be it by a field, a hint or a silent refusal. To
// learn whether a field opened, ask correction_.isOpen().
bool TranscriptSurface::beginCorrection(std::optional<QString> typed) {
  const WordRange words = selection_.selection();
  if (correction_.isOpen()) return false;
  if (refusesOpenEdit(words)) return true;
  // Closed before the selection is examined, so an open edit goes away even when there turns out
  // to be nothing to correct.
  openEdit_.close();
  if (words.isEmpty()) return false;
  const auto segment = selection_.segment();
  // A selection that has no single segment can't be corrected in one field; a hint says so.
  if (!segment) {
    OrvoToast::show(menus_.strings().correctSingleSegmentHint, {.title = menus_.strings().correct});
    return true;
  }
  if (transcript().segments()[*segment].isMusicLocked) return true;
  std::optional<int> music;
  // Goes through all the words; the second condition keeps the first one with music, where the
  // notice is shown.
  transcript().forEach(words, [&](const TranscriptWord& word, int index) {
    if (word.hasMusic && !music) music = index;
  });
  if (music) {
    showMusicNotice(*music);
    return true;
  }
  // Words that already have a pending edit must be decided on before they can be corrected.
  if (TranscriptUtils::hasPendingEdit(transcript(), words)) {
    if (actions_) actions_->explainPendingEdit();
    return true;
  }
  menus_.dismissContextMenuKeepSelection();
  return correction_.begin(transcript(), words, std::move(typed));
}

void TranscriptSurface::showMusicNotice(int word) {
  if (actions_) actions_->showMusicTooltip(placeOf({word, word + 1}).center(), word);
}

void TranscriptSurface::updateField() {
  // The next field must not begin with the width of the last one.
  if (!correction_.isOpen()) fieldWidth_ = 0;
  steady_.keep([this] { flow_.setField(correction_.words(), fieldWidth_); });
  updateColors();
}

void TranscriptSurface::setFieldWidth(double width) {
  // Each width that is taken lays out the text again, so tiny differences are dropped: after 120,
  // a width of 120.3 changes nothing, while 120.5 does.
  if (std::abs(width - fieldWidth_) < 0.5 || !correction_.isOpen()) return;
  fieldWidth_ = width;
  steady_.keep([this] { flow_.setField(correction_.words(), fieldWidth_); });
}

void TranscriptSurface::shakeWord(int word) {
  if (Motion::instance().reduced()) return;
  const qint64 start = clock_.elapsed();
  // A second call replaces the timer, and the shaking starts over with the new word.
  shake_ = clock_.every(kFrame, [this, word, start] {
    const double t = double(clock_.elapsed() - start) / kShakeLength;
    colors_.shaken = t < 1 ? word : -1;
    // Five swings to and fro in 400 ms that die away: after 20 ms t is 0.05 and the distance 3 *
    // 0.95 = 2.85, and at the end it is 0.
    colors_.shakeDistance = float(std::sin(10 * std::numbers::pi * t) * 3 * (1 - t));
    if (t >= 1) shake_.reset();
    polish();
  });
}

void TranscriptSurface::adjustPause(int word) {
  // Asked again here, since the pause may have changed after the menu offered it.
  if (PauseDrag::canResize(transcript().word(word))) Q_EMIT pauseAdjustRequested(word);
}

void TranscriptSurface::resizePause(int word, Milliseconds length) {
  pauseDrag_.resize(word, flow_.transcript().word(word), length);
}

// Scrolling

void TranscriptSurface::scrollTo(double y, ScrolledBy by) {
  // The inner limit keeps the upper bound from falling below 0, which std::clamp forbids. With a
  // content of 2000 and a height of 600, 1700 becomes 1400; a content shorter than the item stays
  // at 0.
  y = std::clamp(y, 0.0, std::max(0.0, contentHeight() - height()));
  if (y == contentY_) return;
  // A person who scrolls aims at what comes into sight: the remembered picture no longer counts,
  // and the menu and the correction yield. Moves of the view leave all three alone.
  if (by == ScrolledBy::User) {
    steady_.seen().forget();
    menus_.dismissContextMenuKeepSelection();
    correction_.interrupt();
  }
  contentY_ = y;
  polish();
  Q_EMIT scrolled(by);
}

void TranscriptSurface::wheelEvent(QWheelEvent* event) {
  // With Ctrl held the event isn't accepted, so that it goes on to an item behind this one.
  event->setAccepted(!(event->modifiers() & Qt::ControlModifier));
  if (!event->isAccepted()) return;
  const double distance = WheelScrolling::distanceOf(*event).y();
  if (distance != 0) scrollTo(contentY_ - distance, ScrolledBy::User);
}

void TranscriptSurface::scrollWhileSelecting() {
  // What stands over the text at the bottom leaves room beside it: one selects there, too.
  const double step = hand_.scrollStep(pointerAt_.y(), height());
  if (step == 0) return;
  scrollTo(contentY_ + step, ScrolledBy::User);
  // The pointer may rest while the text moves below it, and no mouse event comes. The selection is
  // extended from here instead.
  moveHand();
}

// Pointer

std::vector<int> TranscriptSurface::pausesInSight() {
  std::vector<int> pauses;
  // Without lines there is none for lineAt() to find.
  if (flow_.lines().empty()) return pauses;
  for (int line = flow_.lineAt(columnY(0)); line <= flow_.lineAt(columnY(height())); ++line)
    for (const InlineSpan& span : flow_.spansOf(line))
      if (span.kind == InlineSpan::Pause && PauseDrag::canResize(flow_.transcript().word(span.word)))
        pauses.push_back(span.word);
  return pauses;
}

QString TranscriptSurface::pauseName(int word) const {
  const TranscriptWord pause = flow_.transcript().word(word);
  return pauseLabel(pause.silence) + (soundingPauses_.contains(pause.unitId)
                                          ? QStringLiteral(" without words")
                                          : QStringLiteral(" silence"));
}

void TranscriptSurface::addSoundingPauses(const QList<UnitId>& pauses) {
  for (const UnitId pause : pauses) {
    soundingPauses_.insert(pause);
    const auto word = transcript().wordOfUnit(pause);
    // The name of this pause has just changed from silence to sound without words. A tooltip on it
    // is renewed without waiting for the pointer to move.
    if (word && *word == colors_.hoveredPause) updateTooltip(word);
  }
}

QPointF TranscriptSurface::meantAt(QPointF place, Milliseconds time) {
  // A double click goes on with what stood there when it began.
  if (!hand_.mayClickAgain(time)) steady_.seen().forgetOld();
  // Gives a point in the text column: the one that was aimed at, if the text has moved just now,
  // otherwise the one that stands there.
  return steady_.seen().meant(place, toColumn({}));
}

bool TranscriptSurface::childMouseEventFilter(QQuickItem*, QEvent* event) {
  const bool isPress =
      event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
  if (!isPress || correction_.isOpen()) return false;  // Its field and its toolbar were asked for.
  const auto& press = static_cast<const QMouseEvent&>(*event);
  const QPointF place = mapFromScene(press.scenePosition());
  // When the press means what stands there now, the view below the pointer gets it. Otherwise the
  // text has moved under the pointer, and the press is taken from the view.
  if (meantAt(place, Milliseconds(press.timestamp())) == toColumn(place)) return false;
  QMouseEvent meant(press.type(), place, press.scenePosition(), press.globalPosition(), press.button(),
                    press.buttons(), press.modifiers(), press.pointingDevice());
  // The constructor doesn't take the time, but mousePressEvent() needs it to tell a double click
  // and to find what was meant.
  meant.setTimestamp(press.timestamp());
  // The moves and the release that follow must come here as well, not to the view that was under
  // the pointer.
  grabMouse();
  mousePressEvent(&meant);
  return true;
}

void TranscriptSurface::mousePressEvent(QMouseEvent* event) {
  if (hand_.isPressed()) return;  // Another button, while something may be in the hand.
  if (correction_.isOpen()) {
    // The text closes up behind the field. The press means what it was aimed at.
    keepSeen(true);
    // The order matters: cancelling changes the layout, and keepSeen() has to record it as it was
    // before.
    correction_.cancel();
  }
  forceActiveFocus(Qt::MouseFocusReason);
  updateTooltip({});  // The length of a pause changes in the hand.
  pressedAt_ = pointerAt_ = event->position();
  const Milliseconds time(event->timestamp());
  const QPointF point = meantAt(pointerAt_, time);
  if (event->button() == Qt::RightButton) return hand_.secondaryPress(point);
  // Keeps an item around this one, such as a Flickable, from taking over the drag. A right press
  // returns earlier and needs no such hold.
  setKeepMouseGrab(true);
  hand_.press(point, event->modifiers(), time);
}

void TranscriptSurface::mouseMoveEvent(QMouseEvent* event) {
  pointerAt_ = event->position();
  moveHand();
}

void TranscriptSurface::moveHand() {
  // The place is read in the column as it is scrolled now, but the distance is measured in the
  // item. So scrolling alone doesn't count as movement of the pointer.
  hand_.move(steady_.seen().meant(pointerAt_, toColumn({})), pointerAt_ - pressedAt_);
}

void TranscriptSurface::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  setKeepMouseGrab(false);
  hand_.release();
}

void TranscriptSurface::mouseUngrabEvent() {
  setKeepMouseGrab(false);
  // A lost grab isn't a release: what was in the hand is dropped, not carried out.
  hand_.cancel();
}

void TranscriptSurface::hoverMoveEvent(QHoverEvent* event) { hoverAt(event->position()); }

void TranscriptSurface::hoverAt(QPointF position) {
  // During a press the hand decides on cursor and highlights.
  if (hand_.isPressed()) return;
  pointerAt_ = position;
  const QPointF point = toColumn(position);
  const auto edited = flow_.editedWordAt(point);
  const auto edit =
      edited ? std::optional(TranscriptUtils::editAround(flow_.transcript(), *edited)) : std::nullopt;
  const bool isOnHandle = trim_.pointAt(point);
  // The trim handles stand at the ends of an edit. On one of them the highlight stays as it was.
  if (edit != hoveredEdit_ && !isOnHandle) {
    hoveredEdit_ = edit;
    updateEmphasis();
  }
  // While one types the text moves, and brings pauses under a pointer that rests.
  const auto pause = correction_.isOpen() ? std::nullopt : hand_.pauseAt(point);
  if (pause.value_or(-1) != colors_.hoveredPause) {
    colors_.hoveredPause = pause.value_or(-1);
    polish();
  }
  if (pause) Q_EMIT pauseHovered(*pause);
  updateTooltip(pause);
  // A pause or a handle can be dragged sideways, an edit can be clicked, and all else is text to
  // select.
  setCursor(pause || isOnHandle ? Qt::SizeHorCursor : edit ? Qt::ArrowCursor : Qt::IBeamCursor);
}

void TranscriptSurface::updateTooltip(std::optional<int> pause) {
  const QString text = pause ? pauseName(*pause) : QString();
  // Called at each move of the pointer. The same text ends here, so that the waiting time doesn't
  // start over.
  if (text == tooltip_) return;
  tooltip_ = text;
  WindowServices::of(window()).overlay->pointerRests(
      this, {.text = text,
             .above = true,
             .place = pause ? fromColumn(flow_.wordRect(*pause)) : QRectF(),
             .wait = kPauseTooltipWait});
}

void TranscriptSurface::goOn() {
  // A click after a key or a menu must count as a first one, not as the second of a double click.
  hand_.endClicks();
  use_.goOn();
}

void TranscriptSurface::leave() {
  // The field closes before the selection is cleared, and what was held back comes when both are
  // gone.
  correction_.cancel();
  selection_.clear();
  use_.goOn();
}

void TranscriptSurface::hoverLeaveEvent(QHoverEvent*) {
  // Cleared here without updateTooltip(), since the overlay learns from pointerLeft() that the
  // tooltip has to go.
  tooltip_.clear();
  if (window()) WindowServices::of(window()).overlay->pointerLeft(this);
  colors_.hoveredPause = -1;
  hoveredEdit_.reset();
  trim_.hover({});
  // Its polish also brings the change of the hovered pause to the screen.
  updateEmphasis();
}

// Input methods: a letter that is composed begins a correction, as a typed one does.

void TranscriptSurface::inputMethodEvent(QInputMethodEvent* event) {
  // Letters that are still being composed carry no commit string: they are accepted, but nothing
  // is emitted for them.
  if (!event->commitString().isEmpty()) Q_EMIT typed(event->commitString());
  event->accept();
}

QVariant TranscriptSurface::inputMethodQuery(Qt::InputMethodQuery query) const {
  // Letters are wanted while words are selected. During a correction they belong to its field.
  if (query == Qt::ImEnabled) return selection_.hasSelection() && !correction_.isOpen();
  if (query == Qt::ImCursorRectangle)
    return const_cast<TranscriptSurface*>(this)->mapRectFromScene(
        const_cast<TranscriptSurface*>(this)->selectionPlace());
  return ComposingItem::inputMethodQuery(query);
}
