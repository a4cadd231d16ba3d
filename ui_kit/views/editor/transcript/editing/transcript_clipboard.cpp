/*
 * Moves words between the transcript and the system clipboard. A copy puts marked text on the
 * clipboard and hands the units to the delegate under the same id. A paste compares that id with
 * the delegate's last one: if they agree, the units go back in with their sound, otherwise the
 * clipboard's text is spoken. The clipboard's text is cached until it changes. Where a paste
 * without words goes depends on which came last, a seek or the choice of an edit.
 */
#include "ui_kit/views/editor/transcript/editing/transcript_clipboard.h"

#include <QClipboard>
#include <QGuiApplication>

#include "ui_kit/views/editor/model/correct_validation.h"
#include "ui_kit/views/editor/model/in_editor_copy_marker.h"
#include "ui_kit/views/editor/model/transcript_utils.h"
#include "ui_kit/views/editor/transcript/editing/copied_text.h"

TranscriptClipboard::TranscriptClipboard(TranscriptViewerDelegate& delegate,
                                         std::shared_ptr<TranscriptContent> content,
                                         std::shared_ptr<TranscriptSpeakers> speakers,
                                         TranscriptNotices notices)
    : delegate_(delegate),
      content_(std::move(content)),
      speakers_(std::move(speakers)),
      notices_(std::move(notices)) {
  // holdsOwnCopy() and both ways of pasting judge by this cache, so it has to go with each change,
  // or they would see an earlier copy.
  connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, [this] { text_.reset(); });
  connect(&delegate_, &TranscriptViewerDelegate::seeked, this, [this] { isPlayheadMeant_ = true; });
  connect(&delegate_, &TranscriptViewerDelegate::selectedGroupChanged, this,
          &TranscriptClipboard::meanSelectedEdit);
}

const QString& TranscriptClipboard::text() {
  // The returned reference points into text_, which the next change of the clipboard empties.
  // Derive what is needed before any co_await.
  if (!text_) text_ = QGuiApplication::clipboard()->text();
  return *text_;
}

bool TranscriptClipboard::holdsOwnCopy() {
  // The delegate is asked first, so that without copied units the clipboard isn't read at all.
  if (!delegate_.hasCopiedUnits()) return false;
  const auto copyId = extractCopyId(text());
  return copyId && *copyId == delegate_.lastCopyId();
}

bool TranscriptClipboard::holdsText() {
  const auto isBlank = [](QChar letter) { return letter.isSpace(); };
  const QString written = stripInEditorCopyMarker(text());
  // all_of is true of an empty string, so a clipboard with nothing but blanks or a copy marker
  // holds no text.
  return !std::ranges::all_of(written, isBlank);
}

// Copying

QString TranscriptClipboard::textOf(WordRange words) const {
  // Needs at least one word, because the last segment is found from words.end - 1.
  const ShownTranscript& shown = content_->shown();
  QString text, speaker;
  for (int i = shown.segmentOf(words.start); i <= shown.segmentOf(words.end - 1); i++) {
    const TranscriptSegment& segment = shown.segments()[i];
    // The part of the segment that lies in the range: words 5 to 12 and a segment of 8 to 20 give
    // 8 to 12.
    const WordRange part{std::max(words.start, segment.words.start), std::min(words.end, segment.words.end)};
    const QString said = segment.isImported ? QString() : TranscriptUtils::textOf(shown, part);
    // Skipped before `speaker` is set, so a speaker who goes on after an import gets no second
    // heading.
    if (said.isEmpty()) continue;
    const QString name = speakers_->name(segment.speakerId);
    if (!text.isEmpty()) text += QStringLiteral("\n\n");
    // The first text needs its own test: `speaker` starts empty, and so might a name be.
    if (text.isEmpty() || name != speaker) text += u'[' + name + QStringLiteral("]\n");
    speaker = name;
    text += said;
  }
  return text.trimmed();
}

void TranscriptClipboard::forget() { QGuiApplication::clipboard()->clear(); }

Task<EditResult> TranscriptClipboard::copy(WordRange words) {
  auto self = alive(this);
  // A copy, since the content may change during the co_await, and `words` counts in this
  // transcript.
  const ShownTranscript shown = content_->shown();
  const auto states = content_->newest(words);
  if (!states) {
    forget();
    co_return EditResult::Refused;
  }
  const QString text = textOf(words), copyId = generateCopyId();
  // Also of a pause, which has no text: what was copied before is not what one pastes.
  QGuiApplication::clipboard()->setText(embedCopyMarker(text, copyId, label_));
  const EditResult result = co_await delegate_.copyUnitsForStateRange(*states, copyId, text);
  // The editor may have been closed during the co_await, and then nothing is announced.
  if (result != EditResult::Applied || isClosed()) co_return result;
  if (shown.isImport(words)) {
    TranscriptNotices::copiedSound(shown.segments()[shown.segmentOf(words.start)].importFilename);
    co_return result;
  }
  int count = 0;
  // Pauses, words about to be deleted and words without a state don't count. If none is left,
  // copied() stays silent.
  shown.forEach(words, [&](const TranscriptWord& word, int) {
    count += !word.isSilence && !word.isPendingDelete && word.stateIndex >= 0;
  });
  TranscriptNotices::copied(count, textToSpeak(text.left(1000)));
  co_return result;
}

// Pasting

std::optional<qint64> TranscriptClipboard::endOfSelectedEdit() const {
  // Each step that finds nothing leads to nullopt, and the paste then goes behind the playhead.
  const auto group = isPlayheadMeant_ ? std::nullopt : delegate_.selectedGroupId();
  const auto edit = group ? TranscriptUtils::editFor(content_->shown(), *group) : std::nullopt;
  const auto states = edit ? content_->newest(edit->words) : std::nullopt;
  return states ? std::optional<qint64>(states->last()) : std::nullopt;
}

Task<EditResult> TranscriptClipboard::paste(WordRange words) {
  return holdsOwnCopy() ? pasteUnits(words) : pasteSpeech(words);
}

Task<EditResult> TranscriptClipboard::pasteUnits(WordRange words) {
  auto self = alive(this);
  const auto states = content_->newest(words);
  // No states has two meanings: an empty range is an insertion, but words that can't be found any
  // more must not turn into one.
  if (!states && !words.isEmpty()) co_return EditResult::Refused;
  // Read before the co_await, so the notice tells of this paste even if something else is copied
  // meanwhile.
  const QString preview = delegate_.copiedTextPreview();
  const EditResult result = co_await (states ? delegate_.pasteCopiedUnitsReplacing(*states)
                                             : delegate_.pasteCopiedUnitsAfter(endOfSelectedEdit()));
  if (result == EditResult::Applied && !isClosed())
    TranscriptNotices::pasted(textToSpeak(preview.left(1000)));
  co_return result;
}

Task<EditResult> TranscriptClipboard::pasteSpeech(WordRange words) {
  auto self = alive(this);
  if (TranscriptUtils::hasPendingEdit(content_->shown(), words)) {
    TranscriptNotices::pendingEdit();
    co_return EditResult::Refused;
  }
  const QString written = stripInEditorCopyMarker(text());
  // More than enough for five words: a clipboard can hold a whole book.
  constexpr int enough = 10'000;
  const QString beginning = textToSpeak(written.left(enough));
  if (!isWithinInpaintPasteLimit(beginning)) {
    TranscriptNotices::pasteTooLong(kMaxInpaintPasteWords);
    co_return EditResult::Refused;
  }
  // Up to 10,000 characters, `beginning` is already the whole text. A longer one gets here only if
  // its beginning held few enough words, for instance after a long run of blanks, so the whole is
  // converted and measured again.
  const QString spoken = written.size() <= enough ? beginning : textToSpeak(written);
  if (spoken.isEmpty()) {
    TranscriptNotices::nothingToPaste();
    co_return EditResult::NothingToDo;
  }
  if (!isWithinInpaintPasteLimit(spoken)) {
    TranscriptNotices::pasteTooLong(kMaxInpaintPasteWords);
    co_return EditResult::Refused;
  }
  const auto states = content_->newest(words);
  if (!states && !words.isEmpty()) {
    notices_.pasteEnded({.outcome = EditResult::Refused});
    co_return EditResult::Refused;
  }
  // Starts as Failed, so that an exception leaves an outcome that pasteEnded() reports.
  SpeechResult result{.outcome = EditResult::Failed};
  try {
    result = co_await (states ? delegate_.pasteInpaintReplacing(*states, spoken)
                              : delegate_.pasteInpaintAfter(endOfSelectedEdit(), spoken));
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("pasteInpaint failed"), error);
  }
  if (isClosed()) co_return result.outcome;  // With the editor, its delegate is gone.
  delegate_.reportIfFailed(QStringLiteral("pasteInpaint"), result);
  notices_.pasteEnded(result);
  co_return result.outcome;
}
