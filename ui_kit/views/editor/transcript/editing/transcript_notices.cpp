/*
 * Turns what became of transcript edits into toasts. Messages about the clipboard share one key
 * and replace each other, while the others are shown independently. Results of spoken edits first
 * pass mustBeTold(), then being offline is reported ahead of any other cause, and what remains
 * gets the message of its kind. Only the texts for being offline come from the strings given to
 * the constructor.
 */
#include "ui_kit/views/editor/transcript/editing/transcript_notices.h"

#include "ui_kit/views/editor/transcript/editing/copied_text.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

void show(OrvoToastType type, const QString& title, const QString& message) {
  OrvoToast::show(message, {.type = type, .title = title});
}

/// Each takes the place of the one before: what counts is what the clipboard did last.
void showClipboard(OrvoToastType type, const QString& message) {
  OrvoToast::show(message, {.type = type, .dedupeKey = QStringLiteral("clipboard")});
}

QString counted(int count, const QString& thing) {
  // One gives "1 word", while 0 and 3 give "0 words" and "3 words". Only nouns that take a plain s
  // fit. `thing` and the ending are filled in together, so a percent sign in `thing` is not taken
  // for a place to fill.
  return QStringLiteral("%1 %2%3").arg(count).arg(thing, count == 1 ? QString() : QStringLiteral("s"));
}

bool mustBeTold(const SpeechResult& result) {
  // isTold keeps a result that was already reported from being shown twice. Outcomes other than
  // Failed and Refused pass in silence.
  return !result.isTold && (result.outcome == EditResult::Failed || result.outcome == EditResult::Refused);
}

}  // namespace

void TranscriptNotices::musicInSelection() {
  show(OrvoToastType::Warning, QStringLiteral("Background music in selection"),
       QStringLiteral("Right-click the music to Separate music & speech, then try again."));
}
void TranscriptNotices::resetNeedsWholePhrase() {
  show(OrvoToastType::Error, {}, QStringLiteral("Select the complete edited phrase to reset it."));
}
void TranscriptNotices::pendingEdit() {
  show(OrvoToastType::Warning, QStringLiteral("Pending edit in selection"),
       QStringLiteral("Apply or discard it, then try again."));
}

void TranscriptNotices::copied(int words, const QString& text) {
  // A copied pause has no words, and "Copied 0 words" would tell nothing.
  if (words <= 0) return;
  const QString quote = quoteForNotice(text);
  // The colon comes only with a quote: "Copied 2 words: ..." or just "Copied 2 words".
  showClipboard(OrvoToastType::Success, QStringLiteral("Copied ") + counted(words, QStringLiteral("word")) +
                                            (quote.isEmpty() ? QString() : QStringLiteral(": ") + quote));
}
void TranscriptNotices::copiedSound(const QString& name) {
  // Without a name to quote, trimming takes off the blank that is left behind "Copied".
  showClipboard(OrvoToastType::Success, (QStringLiteral("Copied ") + quoteForNotice(name)).trimmed());
}
void TranscriptNotices::pasted(const QString& text) {
  showClipboard(OrvoToastType::Info, (QStringLiteral("Pasted ") + quoteForNotice(text)).trimmed());
}
void TranscriptNotices::nothingToPaste() {
  showClipboard(OrvoToastType::Info, QStringLiteral("Nothing to paste"));
}
void TranscriptNotices::pasteTooLong(int maximumWords) {
  const QString limit = counted(maximumWords, QStringLiteral("word"));
  // A limit of 5 has its own wording. Any other goes through counted(), so 8 gives "up to 8 words
  // here" and 1 gives "up to 1 word here".
  show(OrvoToastType::Warning, QStringLiteral("Paste too long"),
       maximumWords == 5 ? QStringLiteral("You can paste up to 5 words via TTS")
                         : QStringLiteral("You can paste up to %1 here via TTS").arg(limit));
}

void TranscriptNotices::offline() const {
  show(OrvoToastType::Error, strings_.youreOffline, strings_.voiceCorrectionOffline);
}

void TranscriptNotices::correctionEnded(const SpeechResult& result) const {
  if (!mustBeTold(result)) return;
  // Asked before the general message, because being offline is a cause the user can do something
  // about.
  if (result.isOffline) return offline();
  show(OrvoToastType::Error, QStringLiteral("Correction failed"),
       QStringLiteral("Could not apply that change"));
}
void TranscriptNotices::takesEnded(const SpeechResult& result) const {
  if (!mustBeTold(result)) return;
  if (result.isOffline) return offline();
  // Unlike a failed correction, a failed new take leaves audio to fall back on, so the message
  // says that the previous one stays.
  show(OrvoToastType::Error, QStringLiteral("Could not regenerate audio"),
       QStringLiteral("The new take was not produced. The previous one is unchanged"));
}
void TranscriptNotices::pasteEnded(const SpeechResult& result) const {
  if (!mustBeTold(result)) return;
  if (result.isOffline) return offline();
  // The limit comes from the result and may differ from the one the clipboard checks beforehand. A
  // refusal without a limit had another cause and gets the general message below.
  if (result.outcome == EditResult::Refused && result.maximumWords > 0)
    return pasteTooLong(result.maximumWords);
  show(OrvoToastType::Error, QStringLiteral("Inpaint paste failed"),
       QStringLiteral("Could not generate spoken audio for the pasted text"));
}

void TranscriptNotices::notAllCorrected(int failed, int matches) {
  show(OrvoToastType::Error, QStringLiteral("Some words were not corrected"),
       QStringLiteral("%1 of %2 could not be changed").arg(failed).arg(matches));
}

void TranscriptNotices::occurrencesSkipped(const CorrectAllMatcher::Scan& scan, bool nothingChanged) {
  const QString title = nothingChanged ? QStringLiteral("Nothing was changed")
                                       : QStringLiteral("Some occurrences were left unchanged");
  // Each kind of obstacle adds one reason however often it occurred, and several are joined:
  // "their music has not been separated, and they sit in a music-locked section".
  QStringList reasons;
  if (scan.skippedMusic > 0) reasons << QStringLiteral("their music has not been separated");
  if (scan.skippedLocked > 0) reasons << QStringLiteral("they sit in a music-locked section");
  if (scan.skippedInterrupted > 0) reasons << QStringLiteral("a pause or music sits inside the words");
  // What was found less what could be corrected: 7 occurrences with 4 matches give "3 occurrences
  // could not be corrected because ...". The number is shown only if there is a reason to go with
  // it.
  const int skipped = scan.occurrences() - int(scan.matches.size());
  show(OrvoToastType::Info, title,
       reasons.isEmpty() ? QStringLiteral("Nothing else in this transcript matches that wording")
                         : QStringLiteral("%1 could not be corrected because %2")
                               .arg(counted(skipped, QStringLiteral("occurrence")),
                                    reasons.join(QStringLiteral(", and "))));
}
