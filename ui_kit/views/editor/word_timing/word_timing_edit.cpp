/*
 * Holds the adjustment of one word: its boundaries and volume, the previews, the step to another
 * word and the questions before changes are saved or dropped. Previews, steps, loads and questions
 * are coroutines, so the state may have moved on when they resume; previews therefore carry a
 * ticket from previews_, and others look at isClosed() again. A step leads to wordChanged and so
 * to showNextWord(), which takes up the new word at once and leaves a pan waiting until
 * loadWaveform() has its waveform. One frame timer, in move(), serves both the pan and the
 * playhead.
 */
#include "ui_kit/views/editor/word_timing/word_timing_edit.h"

#include <QEasingCurve>
#include <algorithm>
#include <cmath>

#include "ui_kit/theme/motion.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

using namespace std::chrono_literals;

namespace {

constexpr int panMs = 280;
constexpr int farthestPan = 3000;             // Between two windows, in milliseconds.
constexpr int keyStep = 10, fineKeyStep = 1;  // What an arrow key moves a boundary by, in milliseconds.

/// Marks a step to another word as running while it lives.
template <class Mark>
struct WhileItRuns {
  // The parameter hides the member and has been moved from, hence this->mark.
  explicit WhileItRuns(Mark mark) : mark(std::move(mark)) { this->mark(true); }
  // Clears the mark on an early co_return and on an exception too. A copy would clear it a second
  // time, so copying is deleted.
  ~WhileItRuns() { mark(false); }
  WhileItRuns(const WhileItRuns&) = delete;
  Mark mark;
};

}  // namespace

// The waveform is built from the member actions_, since the parameter has been moved from by then.
// That relies on actions_ being declared before waveform_.
WordTimingEdit::WordTimingEdit(std::shared_ptr<FixWordTimingDialogActions> actions,
                               FixWordTimingDialogStrings strings, Clock& clock)
    : strings_(std::move(strings)),
      actions_(std::move(actions)),
      clock_(clock),
      waveform_(std::make_shared<StripWaveform>(actions_, clock)) {
  connect(actions_.get(), &FixWordTimingDialogActions::wordChanged, this, &WordTimingEdit::showNextWord);
  adoptWord();
}

WordTimingEdit::~WordTimingEdit() { close(); }

// Runs once, whether called by the owner or by the destructor. The cubit closes first, so that
// coroutines which resume later find isClosed() true, and the invalidated tickets keep a waiting
// preview from starting.
void WordTimingEdit::close() {
  if (isClosed()) return;
  Cubit::close();
  waveform_->close();
  previews_.invalidate();
  motion_.reset();
  previewEnd_.reset();
  actions_->endGainPreview();
}

// The tolerance lets a volume that was set back with a rounding error count as unchanged.
bool WordTimingEdit::gainChanged() const { return std::abs(state().gainDb - state().savedGainDb) > 1e-6; }

FixWordTimingResult WordTimingEdit::result() const {
  return {.start = Milliseconds(state().target.start),
          .end = Milliseconds(state().target.end),
          .timingChanged = timingChanged(),
          .gain = {state().gainDb},
          .gainChanged = gainChanged()};
}

// Replaces the whole state, so that the focused boundary and the preview fall back to their
// defaults. stepping alone is carried over: the new word can arrive while step() still waits, and
// step() clears the mark itself. Tickets are invalidated first, or a preview of the former word
// could start its end timer for this one.
void WordTimingEdit::adoptWord() {
  previews_.invalidate();
  previewEnd_.reset();
  playingSince_.reset();
  played_ = 0;
  const FixTimingWord word = actions_->word();
  const TimingSpan target{int(word.start.count()), int(word.end.count())};
  update([&](WordTimingState& state) {
    state = {.word = word,
             .strip = TimingStrip(word),
             .target = target,
             .savedTarget = target,
             .gainDb = word.gain.value,
             .savedGainDb = word.gain.value,
             .canStepBack = actions_->hasPrevious(),
             .canStepForward = actions_->hasNext(),
             .stepping = state.stepping};
  });
}

// Boundaries and volume

void WordTimingEdit::focusHandle(TimingHandle handle) {
  update([=](WordTimingState& state) { state.focused = handle; });
}

void WordTimingEdit::moveHandle(TimingHandle handle, int ms) {
  update([=](WordTimingState& state) {
    // The limit is worked out against the present target, so one boundary can't pass the other.
    const int to = state.strip.clamp(handle, ms, state.target);
    (handle == TimingHandle::Start ? state.target.start : state.target.end) = to;
  });
}

void WordTimingEdit::setGainDb(double gainDb) {
  // An equal value stops here, so that a control writing back what it was given doesn't ask for
  // another preview.
  if (isClosed() || gainDb == state().gainDb) return;
  update([=](WordTimingState& state) { state.gainDb = gainDb; });
  actions_->previewGain({gainDb});
}

bool WordTimingEdit::useKey(int key, int modifiers, bool repeated) {
  // On macOS Qt reports Command as ControlModifier and Control as MetaModifier, so either one
  // counts.
  const bool primary = modifiers & (Qt::ControlModifier | Qt::MetaModifier);
  // Holding a key down must not toggle a preview or step again and again; a held arrow key may go
  // on moving the boundary below.
  if (!repeated) {
    if (key == Qt::Key_Space) return toggleCutPreview(), true;
    if (primary && key == Qt::Key_S) return focusHandle(TimingHandle::Start), true;
    if (primary && key == Qt::Key_E) return focusHandle(TimingHandle::End), true;
    if (primary && key == Qt::Key_Left) return stepBack(), true;
    if (primary && key == Qt::Key_Right) return stepForward(), true;
  }
  if ((key != Qt::Key_Left && key != Qt::Key_Right) || !state().focused) return false;
  const TimingHandle handle = *state().focused;
  // With the start at 1000, Left asks for 990 and Shift+Left for 999. moveHandle() then applies
  // the limits.
  const int by = (modifiers & Qt::ShiftModifier ? fineKeyStep : keyStep) * (key == Qt::Key_Left ? -1 : 1);
  moveHandle(handle, (handle == TimingHandle::Start ? state().target.start : state().target.end) + by);
  return true;
}

// Previews

std::optional<double> WordTimingEdit::playheadMs() const {
  if (preview() != WordPreview::Cut && preview() != WordPreview::CutPaused) return std::nullopt;
  // In a word from 1000 to 1400 that resumed at a quarter, 100 ms later the sum is 0.25 + 100 /
  // 400 and the playhead is at 1200. While the engine has yet to begin, playingSince_ is empty and
  // the playhead rests at played_. The cap at 1 covers an end timer that fires late.
  const double more =
      playingSince_ && previewMs_ > 0 ? double(clock_.elapsed() - *playingSince_) / previewMs_ : 0;
  return state().target.start + std::min(1., played_ + more) * state().target.length();
}

void WordTimingEdit::toggleCutPreview() {
  if (preview() == WordPreview::Cut) {
    // The position has to be taken before stopPreview() clears playingSince_. It is kept as a part
    // of the word rather than as a time, so it still fits when a boundary moves during the pause.
    const double at = *playheadMs() - state().target.start;
    played_ = at / std::max(1, state().target.length());
    launch(stopPreview(WordPreview::CutPaused), "pausing a word's preview");
  } else {
    launch(playCut(preview() == WordPreview::CutPaused ? played_ : 0), "previewing a word");
  }
}

void WordTimingEdit::toggleContextPreview() {
  if (preview() == WordPreview::InContext)
    launch(stopPreview(WordPreview::None), "stopping a word's preview");
  else
    launch(playInContext(), "previewing a word in its context");
}

Task<> WordTimingEdit::playCut(double from) {
  auto self = alive(this);
  const TimingSpan target = state().target;
  const int offset = int(std::lround(from * target.length()));
  // Paused at the very end, there is nothing left to play.
  if (offset >= target.length()) co_return co_await stopPreview(WordPreview::None);
  // To be read before startPreview() overwrites the state.
  const bool interrupts = preview() == WordPreview::InContext;
  const auto ticket = previews_.next();
  startPreview(WordPreview::Cut, from);
  try {
    if (interrupts) co_await actions_->stopPreview();
    if (ticket.isCurrent())
      co_await actions_->previewRange(Milliseconds(target.start + offset), Milliseconds(target.end));
  } catch (...) {
    // With a stale ticket the state belongs to a newer preview and is left alone; the error is
    // passed on either way.
    if (ticket.isCurrent()) endPreview();
    throw;
  }
  // The playhead starts here, not when the preview was asked for. Resuming a 400 ms word at a
  // quarter gives a whole run of 400 and 300 remaining.
  if (ticket.isCurrent()) previewPlays(target.length(), target.length() - offset);
}

Task<> WordTimingEdit::playInContext() {
  auto self = alive(this);
  const bool interrupts = preview() != WordPreview::None;
  const auto ticket = previews_.next();
  startPreview(WordPreview::InContext, 0);
  std::optional<Milliseconds> length;
  try {
    if (interrupts) co_await actions_->stopPreview();
    if (ticket.isCurrent()) length = co_await actions_->previewInContext();
  } catch (...) {
    if (ticket.isCurrent()) endPreview();
    throw;
  }
  if (!ticket.isCurrent()) co_return;
  // No length, or a length of zero, means that nothing plays, so the preview ends at once.
  if (length.value_or(0ms) > 0ms)
    previewPlays(int(length->count()), int(length->count()));
  else
    endPreview();
}

Task<> WordTimingEdit::stopPreview(WordPreview then) {
  auto self = alive(this);
  // State and ticket change before the wait, so the display follows at once and a preview still
  // about to start gives up.
  previews_.invalidate();
  endPreview(then);
  co_await actions_->stopPreview();
}

void WordTimingEdit::startPreview(WordPreview preview, double from) {
  endPreview(preview);
  // Must follow endPreview(), which sets played_ back to 0.
  played_ = from;
}

void WordTimingEdit::previewPlays(int lengthMs, int remainingMs) {
  previewMs_ = lengthMs;
  playingSince_ = clock_.elapsed();
  previewEnd_ = clock_.startTimer(Milliseconds(remainingMs), [this] { endPreview(); });
  // A preview in context has no playhead, so it needs no frames.
  if (preview() == WordPreview::Cut) move();
}

void WordTimingEdit::endPreview(WordPreview then) {
  previewEnd_.reset();
  playingSince_.reset();
  // A pause keeps the part already played, from which toggleCutPreview() resumes.
  if (then != WordPreview::CutPaused) played_ = 0;
  update([=](WordTimingState& state) { state.preview = then; });
}

/// Tells of every frame for as long as something moves.
void WordTimingEdit::move() {
  if (motion_) return;
  motion_ = clock_.every(16ms, [this] {
    if (pan_ && pan_->since && clock_.elapsed() - *pan_->since >= panMs) pan_.reset();
    // The last tick stops the timer but still emits moved(), so the final position gets drawn.
    if (!pan_ && !playingSince_) motion_.reset();
    Q_EMIT moved();
  });
}

// The next word

double WordTimingEdit::panProgress() const {
  if (!pan_) return 1;
  // Until its waveform has come, a pan stands at 0 and the strip still shows the former word. Once
  // it runs, 70 of 280 ms is a quarter of the time but eases to 0.0625.
  if (!pan_->since) return 0;
  const double part = std::min(1., double(clock_.elapsed() - *pan_->since) / panMs);
  return QEasingCurve(QEasingCurve::InOutCubic).valueForProgress(part);
}

void WordTimingEdit::stepBack() {
  if (canStepBack()) launch(step(false), "stepping to the previous word");
}
void WordTimingEdit::stepForward() {
  if (canStepForward()) launch(step(true), "stepping to the next word");
}

Task<> WordTimingEdit::step(bool forward) {
  auto self = alive(this);
  // A running pan blocks a further step; one that still waits for its waveform doesn't.
  if (state().stepping || (pan_ && pan_->since)) co_return;
  const WhileItRuns running(
      [this](bool runs) { update([=](WordTimingState& state) { state.stepping = runs; }); });
  if (hasChanges() && !co_await mayLeaveWord()) co_return;
  // The question may have been open while the dialog was closed.
  if (!isClosed()) co_await (forward ? actions_->stepNext() : actions_->stepPrevious());
}

void WordTimingEdit::showNextWord() {
  if (isClosed()) return;
  const WordTimingState before = state();
  adoptWord();
  const TimingSpan from = before.strip.window(), to = state().strip.window();
  // Overlapping windows give a negative distance. From 850 to 1550 and 4000 to 4700 it is 2450,
  // which pans; with the second window at 5000 it is 3450, and the strip jumps.
  const bool isNear = std::max(from.start, to.start) - std::min(from.end, to.end) < farthestPan;
  pan_.reset();
  // Without a width loadWaveform() returns at once, and the pan would be left waiting at 0.
  if (isNear && stripWidth_ > 0 && !Motion::instance().reduced()) pan_ = Pan{before.strip, before.target};
  waveform_->forget();
  launch(loadWaveform(), "loading a word's waveform");
}

Task<bool> WordTimingEdit::mayLeaveWord() {
  auto self = alive(this);
  const auto answer = co_await UIHelpers::showConfirmActions<bool>(
      strings_.applyBeforeStepTitle, strings_.applyBeforeStepMessage,
      {{.label = strings_.discardAction, .value = false},
       {.label = strings_.applyAction, .value = true, .isPrimary = true}});
  if (!answer || isClosed()) co_return false;
  if (!*answer) co_return true;
  const EditResult saved = co_await actions_->apply(result());
  if (saved != EditResult::Applied && saved != EditResult::NothingToDo) co_return false;
  // What was applied is now the saved state, so if the step then fails, the word stays without
  // unsaved changes.
  update([](WordTimingState& state) {
    state.savedTarget = state.target;
    state.savedGainDb = state.gainDb;
  });
  co_return true;
}

// The strip

void WordTimingEdit::setStripWidth(double width) {
  // Written this way round, the test also turns away NaN. Small changes add up, since the
  // comparison is with the last width taken: from 300, 300.4 is ignored and 300.6 loads.
  if (!(width > 0) || std::abs(width - stripWidth_) < 0.5) return;
  stripWidth_ = width;
  launch(loadWaveform(), "loading a word's waveform");
}

Task<> WordTimingEdit::loadWaveform() {
  auto self = alive(this);
  if (stripWidth_ <= 0) co_return;
  const TimingSpan window = state().strip.window();
  TimingSpan stretch = window;
  if (pan_) {
    const TimingSpan& before = pan_->strip.window();
    // The pan passes over both windows, so the waveform has to cover both. The resolution comes
    // from the new window alone: 350 pixels for 700 ms make 500 per second.
    stretch = {std::min(before.start, window.start), std::max(before.end, window.end)};
  }
  if (!co_await waveform_->load(stretch, stripWidth_ * 1000 / window.length()) || isClosed() || !pan_)
    co_return;
  // A failed load drops the pan, and the strip goes straight to the new word.
  if (waveform_->state().failed)
    pan_.reset();
  else
    pan_->since = clock_.elapsed();
  move();
}

// The end

void WordTimingEdit::save() { launch(askAndSave(), "saving a word's timing"); }

Task<> WordTimingEdit::askAndSave() {
  auto self = alive(this);
  if (!hasChanges()) co_return;
  // Another volume can be set back at any time; a boundary can't.
  if (timingChanged() &&
      !co_await UIHelpers::showConfirmBottomSheet({.title = strings_.confirmSaveTitle,
                                                   .description = strings_.confirmSaveMessage,
                                                   .actionText = strings_.save,
                                                   .cancelText = strings_.cancel}))
    co_return;
  finish(true);
}

void WordTimingEdit::leave() { launch(askAndLeave(), "leaving a word's timing"); }

Task<> WordTimingEdit::askAndLeave() {
  auto self = alive(this);
  // Empty means that the person stays, false closes without saving, true saves. It starts as
  // false, so without changes the dialog closes unasked.
  std::optional<bool> save = false;
  if (hasChanges())
    save = co_await UIHelpers::showConfirmActions<bool>(
        strings_.saveBeforeCloseTitle, strings_.saveBeforeCloseMessage,
        {{.label = strings_.discardAction, .value = false},
         {.label = strings_.save, .value = true, .isPrimary = true}});
  if (save) finish(*save);
}

// Records the decision in the state and applies nothing itself, unlike mayLeaveWord().
void WordTimingEdit::finish(bool save) {
  update([=](WordTimingState& state) {
    state.finished = true;
    state.isToBeSaved = save;
  });
}
