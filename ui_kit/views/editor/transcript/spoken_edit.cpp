/*
 * Puts the difference between two transcripts into one sentence-like string. The words gone and
 * added are gathered over all differences first, so each kind is named once, as in "Undone.
 * Deleted: one two".
 */
#include "ui_kit/views/editor/transcript/spoken_edit.h"

namespace {

constexpr int kMostWords = 20;

/// Without those that only wait for their deletion.
QStringList wordsIn(const ShownTranscript& transcript, int start, int end) {
  QStringList words;
  transcript.forEach({start, end}, [&](const TranscriptWord& word, int) {
    // A word that is merely marked for deletion is left out here, so the marking itself reads as a
    // deletion.
    if (!word.isPendingDelete && !word.text.isEmpty()) words << word.text;
  });
  return words;
}

QString spoken(const char* what, const QStringList& words) {
  if (words.isEmpty()) return {};
  // 20 words are still read out; 21 become "21 words".
  return QString::fromLatin1(what) + u' ' +
         (words.size() > kMostWords ? QStringLiteral("%L1 words").arg(words.size()) : words.join(u' '));
}

}  // namespace

QString spokenEdit(const ShownTranscript& before, const ShownTranscript& now,
                   std::optional<UndoRedoEventType> event) {
  QStringList gone, added;
  int grown = 0;
  for (const auto& each : now.differencesFrom(before)) {
    // Differences count in the new text, so earlier growth is taken off for the old one: after
    // three added words, a start of 10 was 7 before.
    const QStringList old = wordsIn(before, each.start - grown, each.oldEnd - grown);
    const QStringList next = wordsIn(now, each.start, each.newEnd);
    grown += each.newEnd - each.oldEnd;
    if (old == next) continue;
    gone << old;
    added << next;
  }
  QStringList parts{!event                              ? QString()
                    : *event == UndoRedoEventType::Undo ? QStringLiteral("Undone")
                                                        : QStringLiteral("Redone"),
                    spoken("Deleted:", gone), spoken("Inserted:", added)};
  // Empty parts would leave stray separators.
  parts.removeAll(QString());
  return parts.join(QStringLiteral(". "));
}
