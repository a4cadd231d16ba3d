/*
 * A fake delegate whose edits change the text. The units are the editable copy: each edit changes
 * them and publishes a new snapshot, which views then see as shown. Edits first ask the base
 * class, which decides the result, and touch the units only when that is Applied; paragraph breaks
 * are applied directly. Seeking and playing change the playhead's state and send the signals.
 */
#pragma once

#include "bridge/transcript/found_units.h"
#include "ui_kit/views/editor/model/testing/fake_transcript_viewer_delegate.h"
#include "ui_kit/views/editor/model/testing/words.h"

/// An editing state that really deletes and divides, on a row of words.
class EditingDelegate : public FakeTranscriptViewerDelegate {
 public:
  // Indices into this list and into the published snapshot must agree, so a change here has to be
  // followed by publish().
  QList<TranscriptUnitRecord> units;

  void show(const QString& text) {
    units = unitsOf(text);
    publish(makeTranscript(units));
  }
  QString text() const { return shownText(ShownTranscript(shown)); }

  /// The playhead is put there, by whomever.
  void seek(qint64 index) {
    // State and position are set before the signal, so that whoever hears it reads the new ones.
    // The index must exist in what is shown.
    stateIndex = index;
    position = shown[quint32(index)].time().start;
    Q_EMIT seeked(position, index);
  }
  void play() { setPlaying(true); }
  void pause() { setPlaying(false); }
  /// Is heard as far as this word.
  void playOn(qint64 index) {
    // One tick for each word, so listeners meet every word on the way. From 3 to 5 it sends 4 and
    // 5; an index already reached sends nothing.
    while (stateIndex.value_or(0) < index) {
      stateIndex = stateIndex.value_or(0) + 1;
      Q_EMIT playbackTicked(stateIndex);
    }
  }
  /// Plays as far as this word, and pauses there.
  void playTo(qint64 index) {
    play();
    playOn(index);
    pause();
  }

  Task<EditResult> goToStateIndex(qint64 index, bool startPlayback) override {
    const EditResult result = co_await FakeTranscriptViewerDelegate::goToStateIndex(index, startPlayback);
    seek(index);
    co_return result;
  }
  Task<EditResult> deleteAtIndices(UnitRange words, std::optional<qint64> parkAt) override {
    // The text may change while the result is awaited, so the words are remembered as they were
    // asked for and found again in the new text. If they can't be found, nothing is removed.
    const TranscriptSnapshot asked = shown;
    const EditResult result = co_await FakeTranscriptViewerDelegate::deleteAtIndices(words, parkAt);
    if (result != EditResult::Applied) co_return result;
    const auto now = findAgain(asked, shown, words);
    if (!now) co_return EditResult::Refused;
    units.remove(now->first, now->count());
    publish(makeTranscript(units));
    co_return result;
  }
  /// Proposes it, and selects what it has proposed. Words of a pending edit are refused.
  Task<SpeechResult> replaceAtIndices(UnitRange words, QString text, bool regenerateAudio) override {
    // Refused before the base class is asked, so such a request never reaches it.
    for (const TranscriptUnit& unit : shown.units(words))
      if (unit.groupId()) co_return {.outcome = EditResult::Refused};
    const SpeechResult result =
        co_await FakeTranscriptViewerDelegate::replaceAtIndices(words, text, regenerateAudio);
    if (result.outcome != EditResult::Applied) co_return result;
    // With 400 units the proposal gets 1400. The number serves as the group's id and as that of
    // the inserted unit.
    const quint64 group = 1000 + quint64(units.size());
    for (quint32 i = words.first; i < words.end; i++) {
      // The old words stay in the list, marked, and share the group with their replacement.
      units[i].isPendingDelete = true;
      units[i].groupId = group;
    }
    // It goes behind the marked words, so their indices stay valid. The range must not be empty,
    // since the speaker comes from its first word.
    units.insert(words.end, {.id = group,
                             .text = text,
                             .speakerId = units[words.first].speakerId,
                             .groupId = group,
                             .isPendingInsert = true});
    publish(makeTranscript(units));
    // Selected only after publishing, when the group is part of what is shown.
    selectGroup(GroupId{group});
    co_return result;
  }
  Task<EditResult> addParagraphBreak(qint64 index) override { return setParagraphStart(index, true); }
  Task<EditResult> clearParagraphBreak(qint64 index) override { return setParagraphStart(index, false); }

 private:
  void setPlaying(bool isPlaying) {
    // Set before the signal, since listeners ask for the state when they hear it.
    plays = isPlaying;
    Q_EMIT isPlayingChanged();
  }
  Task<EditResult> setParagraphStart(qint64 index, bool starts) {
    units[index].startsParagraph = starts;
    publish(makeTranscript(units));
    co_return EditResult::Applied;
  }
};
