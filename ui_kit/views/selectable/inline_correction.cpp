/*
 * Runs one correction at a time: begin() opens it on some words, edits of the text decide what can
 * be sent, and sending, cancelling or interrupting closes it. It counts as open as long as words_
 * isn't empty, so what needs these words after close() has to copy them before. Answers come later
 * through coroutines, which check that they still matter. Text that couldn't be put in place is
 * kept under the units of the first and last word, for the next begin() on them.
 */
#include "ui_kit/views/selectable/inline_correction.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QPointer>

#include "core/waiting/finish.h"
#include "ui_kit/views/editor/model/correct_validation.h"
#include "ui_kit/views/editor/model/in_editor_copy_marker.h"
#include "ui_kit/views/editor/model/transcript_utils.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {
constexpr Milliseconds kReading{4000};
const QString kTooMany = QStringLiteral("You can correct up to 3 words\n");
constexpr qsizetype kLongestPaste = 1000;
}  // namespace

// True means that the request was dealt with, not that the field is open: too many words give a
// refusal and true.
bool InlineCorrection::begin(const ShownTranscript& transcript, WordRange words,
                             std::optional<QString> typed) {
  if (isOpen() || words.isEmpty()) return false;
  const QString text = TranscriptUtils::correctionText(transcript, words);
  if (text.isEmpty()) return false;
  if (!isWithinCorrectWordLimit(text)) {
    refuse(kTooMany + QStringLiteral("Select no more than three words at a time to make a correction."));
    return true;
  }
  words_ = words;
  ends_ = endsOf(transcript, words);
  segment_ = transcript.segmentOf(words.start);
  oldText_ = text;
  frame_ = CorrectAllMatcher::frameOf(transcript, words);
  const QString unmade = unmade_.value(ends_);
  // Text typed now goes before text that failed earlier. With neither, typed_ stays empty, and the
  // field opens with the old words selected.
  typed_ = typed || unmade.isEmpty() ? std::move(typed) : unmade;
  text_ = initialText();
  occurrences_.reset();
  launch(countOccurrences(), "counting the places of a correction");
  expectSpeech();
  Q_EMIT openChanged();
  Q_EMIT textChanged();
  return true;
}

Task<> InlineCorrection::countOccurrences() {
  if (!actions_) co_return;
  const auto opening = openings_.next();
  const int count = co_await actions_->correctAllOccurrences(oldText_);
  // close() makes this opening out of date, so a late count can't end up in the tooltip of other
  // words.
  if (!opening.isCurrent()) co_return;
  occurrences_ = count;
  Q_EMIT textChanged();
}

// The marks in spokenAnew_ are segment indexes of the older transcript, so they are translated
// through units even when nothing is open. A mark goes to the segments from the first surviving
// word to the last that have the first one's speaker: if segment 2 is split into 2 and 4 around
// somebody else's 3, only 2 and 4 are marked. With no word left, the mark goes.
void InlineCorrection::follow(const ShownTranscript& transcript, const ShownTranscript& older,
                              WordRange words) {
  for (const int segment : std::exchange(spokenAnew_, {})) {
    const WordRange before = older.segments()[segment].words;
    const auto segmentOf = [&](int word) {
      const auto now = transcript.wordOfUnit(older.word(word).unitId);
      return now ? transcript.segmentOf(*now) : -1;
    };
    int first = -1, last = -1;
    for (int i = before.start; i < before.end && first < 0; ++i) first = segmentOf(i);
    for (int i = before.end; i-- > before.start && last < first;) last = segmentOf(i);
    // Words of others may have come into it.
    for (int i = first; i >= 0 && i <= last; ++i)
      if (transcript.segments()[i].speakerId == transcript.segments()[first].speakerId) spokenAnew_.insert(i);
  }
  if (!isOpen()) return;
  if (words.isEmpty()) return interrupt();
  words_ = words;
  ends_ = endsOf(transcript, words);
  segment_ = transcript.segmentOf(words.start);
}

void InlineCorrection::setText(const QString& text) {
  if (text == text_) return;
  text_ = text;
  Q_EMIT textChanged();
}

void InlineCorrection::setRegenerateAudio(bool regenerate) {
  if (regenerate == regenerateAudio()) return;
  regenerate ? void(spokenAnew_.insert(segment_)) : void(spokenAnew_.remove(segment_));
  expectSpeech();
  Q_EMIT textChanged();
}

QString InlineCorrection::error() const {
  return validateReplacementText(text_, countSelectionWords(oldText_));
}

bool InlineCorrection::canSubmit() const {
  const QString text = text_.trimmed();
  return !text.isEmpty() && text != oldText_ && error().isEmpty();
}

QString InlineCorrection::allBlockedReason() const {
  if (!error().isEmpty()) return error();
  if (!canSubmit()) return strings_.correctAllTypeDifferent;
  return occursOnce() ? strings_.correctAllSingleOccurrence : strings_.correctAllNeedsRegenerationOff;
}

QString InlineCorrection::allTooltip() const {
  if (occursOnce()) return strings_.correctAllSingleOccurrence;
  if (regenerateAudio()) return strings_.correctAllNeedsRegenerationOff;
  return occurrences_ ? strings_.correctAllCountTooltip(*occurrences_) : QString();
}

void InlineCorrection::submit() {
  if (!isOpen() || !canSubmit() || !actions_) return;
  // Whoever only changes marks or capitals means them as they are.
  const bool areSameWords = CorrectAllMatcher::targetCores(text_) == CorrectAllMatcher::targetCores(oldText_);
  launch(correct(areSameWords ? text_ : frame_.around(text_.trimmed())), "correcting words");
}

// Takes its text by value and copies the members it needs, as close() empties words_ and another
// correction may begin during the wait. This object may be gone by then too, so `self` is checked
// before any member is touched.
Task<> InlineCorrection::correct(QString text) {
  const QPointer self(this);
  const QString typed = text_;
  const Ends ends = ends_;
  const WordRange words = words_;
  unmade_.remove(ends);
  close();
  auto correction = actions_->correct(words, text, regenerateAudio());
  Q_EMIT submitted();
  const EditResult result = co_await correction;
  if (!self || (result != EditResult::Failed && result != EditResult::Refused)) co_return;
  unmade_[ends] = typed;
  Q_EMIT failed(ends.first, ends.second);
}

void InlineCorrection::submitAll() {
  if (!isOpen() || !actions_) return;
  if (!canSubmitAll()) {
    OrvoToast::show(allBlockedReason(), {.title = strings_.all});
    return;
  }
  // close() leaves oldText_, text_ and the mark of the segment as they are, so the next line can
  // still read them.
  close();
  launch(finish(actions_->correctAll(oldText_, text_, regenerateAudio())), "correcting every occurrence");
  Q_EMIT submitted();
}

void InlineCorrection::cancel() {
  if (isOpen()) close();
}

void InlineCorrection::interrupt() {
  if (!isOpen()) return;
  close();
  Q_EMIT interrupted();
}

void InlineCorrection::close() {
  openings_.invalidate();
  endRefusal();
  words_ = {};
  Q_EMIT openChanged();
}

QString InlineCorrection::clipboardText() {
  // The text is cut before it is simplified, which bounds the work on a huge clipboard.
  // simplified() turns line breaks into spaces.
  return stripInEditorCopyMarker(QGuiApplication::clipboard()->text()).left(kLongestPaste).simplified();
}

void InlineCorrection::explainLimit(bool pasted) {
  refuse(kTooMany + (pasted
                         ? QStringLiteral("Paste no more than three words at a time to make a correction.")
                         : QStringLiteral("Type no more than three words at a time to make a correction.")));
}

void InlineCorrection::explainSelecting() {
  refuse(QStringLiteral("Nothing is selected\nDouble-click a word, or drag over a few, first."));
}

void InlineCorrection::explainTyping() {
  // A refusal that is still being read isn't replaced by this one.
  if (refusal_.isEmpty())
    refuse(QStringLiteral(
        "You were typing\nClick, or press an arrow key, before this key edits or plays again."));
}

bool InlineCorrection::takesPasted(const QString& text) {
  if (isWithinCorrectWordLimit(text)) return true;
  explainLimit(true);
  return false;
}

void InlineCorrection::refuse(const QString& why) {
  // The 4000 ms start again even for the same reason, while the signal comes only for another one.
  untilRead_ = clock_.startTimer(kReading, [this] { endRefusal(); });
  if (std::exchange(refusal_, why) != why) Q_EMIT refusalChanged();
}

void InlineCorrection::endRefusal() {
  untilRead_.reset();
  if (!std::exchange(refusal_, QString()).isEmpty()) Q_EMIT refusalChanged();
}

QValidator::State CorrectionValidator::validate(QString& input, int&) const {
  if (isWithinCorrectWordLimit(input)) return Acceptable;
  // Growth by more than one character counts as pasted: "a b c" to "a b c d" adds two, typing "d"
  // after "a b c " only one. Text that was too long before and hasn't changed is refused without a
  // signal.
  if (input != text_) Q_EMIT refused(input.size() > text_.size() + 1);
  return Invalid;
}
