/*
 * Feeds a transcript viewer from public fields and notes most of what it requests. publish swaps
 * the transcript and tells the viewer; edits don't change it, so a test publishes the outcome
 * itself. Edits answer log.result through edit, and calls that produce speech answer speech
 * through speak. Selection, highlight and the copy buffer do change here, as the viewer reads them
 * back.
 */
#pragma once

#include "ui_kit/views/editor/model/testing/call_log.h"
#include "ui_kit/views/editor/model/transcript_viewer_delegate.h"

/// Shows a given transcript and notes what is asked for: "deleteAtIndices 3-5 none".
class FakeTranscriptViewerDelegate : public TranscriptViewerDelegate {
 public:
  CallLog log;
  // Set it directly before the viewer exists; afterwards use publish, which also sends the signal.
  TranscriptSnapshot shown;
  TranscriptSnapshot original;
  std::optional<TranscriptSnapshot> older;  ///< Shown while newer words wait.
  QSet<UnitId> soundingPauses;
  QHash<GroupId, EditorPreviewState> previews;
  QHash<QString, SpeakerContact> contacts;
  std::optional<GroupId> selected;
  // Written by setHighlight and read back through effectiveStateIndex. goToStateIndex leaves it
  // alone.
  std::optional<qint64> stateIndex;
  Seconds position{0};
  bool plays = false;
  QString copyId;
  bool copied = false;
  bool pendingImport = false;
  // Answers every call that goes through speak. log.result has no say there, so a failed speech
  // has to be set up here.
  SpeechResult speech;
  std::optional<TimeRange> takeRange;

  void publish(TranscriptSnapshot next, std::optional<UndoRedoEventType> event = {}, bool arrives = false) {
    // Stored before the signal, because a listener that calls transcript() must get the new words.
    // Without an event the signal carries an empty optional.
    shown = std::move(next);
    Q_EMIT dataChanged(event, arrives);
  }

  TranscriptSnapshot transcript() const override { return shown; }
  Task<TranscriptSnapshot> getOriginalTranscript() override {
    return log.answer(original, "getOriginalTranscript");
  }
  // Only stored for the test to check. It isn't logged, and transcript() goes on returning shown.
  void setSeenWords(std::optional<TranscriptSnapshot> words) override { older = std::move(words); }
  Task<QList<UnitId>> getSoundingPauses(QList<UnitId> pauses) override {
    // Keeps the given order and drops the pauses that aren't in soundingPauses, so with the
    // default empty set none remain.
    pauses.removeIf([this](UnitId pause) { return !soundingPauses.contains(pause); });
    co_return pauses;
  }
  QHash<GroupId, EditorPreviewState> previewStates() const override { return previews; }
  std::optional<GroupId> selectedGroupId() const override { return selected; }
  Task<QHash<QString, SpeakerContact>> loadSpeakerContacts(QSet<QString>) override {
    // Answers at once with all contacts, whichever ids were asked for, and leaves no line in the
    // log.
    co_return QHash(contacts);
  }
  QColor getSpeakerColor(const QString&, const std::optional<SpeakerContact>&) const override {
    return QColor::fromRgba(0xffa3a4a8);
  }

  bool isPlaying() const override { return plays; }
  Seconds currentPosition() const override { return position; }
  std::optional<qint64> effectiveStateIndex() const override { return stateIndex; }
  // Not logged; a test reads stateIndex instead.
  void setHighlight(qint64 index) override { stateIndex = index; }
  Task<EditResult> goToStateIndex(qint64 index, bool startPlayback) override {
    return edit("goToStateIndex", index, startPlayback);
  }

  Task<EditResult> deleteAtIndices(UnitRange words, std::optional<qint64> parkAt) override {
    // parkAt comes last and is noted as "none" when it isn't given.
    return edit("deleteAtIndices", words, parkAt);
  }
  Task<SpeechResult> replaceAtIndices(UnitRange words, QString text, bool regenerateAudio) override {
    return speak("replaceAtIndices", words, text, regenerateAudio);
  }
  Task<EditResult> resetUnits(QList<UnitId> originals, UnitRange words) override {
    // Only the number of originals is noted, not their ids: two of them over words 3 to 5 give
    // "resetUnits 2 3-5".
    return edit("resetUnits", originals.size(), words);
  }
  Task<EditResult> restoreUnits(TranscriptRestoreTarget target) override {
    // The units appear as a count here too, followed by the place to insert at and the range to
    // replace.
    return edit("restoreUnits", target.unitIds.size(), target.insertAtStateIndex, target.replaceRange);
  }
  Task<EditResult> insertSilence(qint64 index) override { return edit("insertSilence", index); }
  Task<EditResult> resizeSilence(qint64 index, Milliseconds length) override {
    return edit("resizeSilence", index, length);
  }
  Task<EditResult> addParagraphBreak(qint64 index) override { return edit("addParagraphBreak", index); }
  Task<EditResult> clearParagraphBreak(qint64 index) override { return edit("clearParagraphBreak", index); }
  Task<EditResult> separateMusic(UnitRange words) override { return edit("separateMusic", words); }
  Task<> openFixWordTimingDialog(qint64 index) override {
    log.add("openFixWordTimingDialog", index);
    co_return;
  }

  void selectGroup(std::optional<GroupId> group) override {
    // Choosing the selected group again sends no signal, so a listener that answers the signal by
    // selecting the same group doesn't start a loop. An empty optional clears the selection.
    if (group == selected) return;
    selected = group;
    Q_EMIT selectedGroupChanged(group);
  }
  // The group stays selected and its words stay in the transcript. A test that needs them gone
  // calls selectGroup and publish.
  Task<EditResult> acceptGroup(GroupId group) override { return edit("acceptGroup", group); }
  Task<EditResult> discardGroup(GroupId group) override { return edit("discardGroup", group); }
  Task<std::optional<GroupId>> retargetPendingDelete(GroupId group, UnitRange words) override {
    // Gives a new id that can be predicted: group 7 becomes 1007. If edits are set to be refused,
    // there is no new group. The call is noted with the old id.
    return log.answer(
        log.result == EditResult::Applied ? std::optional(GroupId{group.value + 1000}) : std::nullopt,
        "retargetPendingDelete", group, words);
  }
  void selectTtsPreview(GroupId group, int take) override { log.add("selectTtsPreview", group, take); }
  Task<SpeechResult> regenerateTtsPreviews(GroupId group) override {
    return speak("regenerateTtsPreviews", group);
  }
  Task<std::optional<TimeRange>> playTtsPreviewVariant(GroupId group, int take) override {
    return log.answer(takeRange, "playTtsPreviewVariant", group, take);
  }
  Task<> endTtsPreviewSession(GroupId group) override {
    log.add("endTtsPreviewSession", group);
    co_return;
  }

  bool hasCopiedUnits() const override { return copied; }
  // Stays empty even after a copy; the preview text that was handed over can be found in the log.
  QString copiedTextPreview() const override { return {}; }
  QString lastCopyId() const override { return copyId; }
  Task<EditResult> copyUnitsForStateRange(UnitRange words, QString id, QString textPreview) override {
    // The buffer changes and the signal goes out before the call is noted, and without waiting for
    // log.hold. A refused copy keeps the earlier buffer and id.
    if (log.result == EditResult::Applied) {
      copied = true;
      copyId = id;
      Q_EMIT copyBufferChanged();
    }
    // The id is left out of the log; compare it through copyId.
    return edit("copyUnitsForStateRange", words, textPreview);
  }
  Task<EditResult> pasteCopiedUnitsAfter(std::optional<qint64> index) override {
    // Doesn't check or clear copied, so pasting can be repeated. Without an index the line ends in
    // "none".
    return edit("pasteCopiedUnitsAfter", index);
  }
  Task<EditResult> pasteCopiedUnitsReplacing(UnitRange words) override {
    return edit("pasteCopiedUnitsReplacing", words);
  }
  Task<SpeechResult> pasteInpaintAfter(std::optional<qint64> index, QString text) override {
    return speak("pasteInpaintAfter", index, text);
  }
  Task<SpeechResult> pasteInpaintReplacing(UnitRange words, QString text) override {
    return speak("pasteInpaintReplacing", words, text);
  }

  bool hasPendingImport() const override { return pendingImport; }
  Task<EditResult> insertStagedAudioAtPosition(qint64 index) override {
    // pendingImport stays set after this, so a test clears it when the import should count as
    // placed.
    return edit("insertStagedAudioAtPosition", index);
  }
  Task<EditResult> moveImport(UnitId unit, qint64 index) override { return edit("moveImport", unit, index); }
  Task<EditResult> removeImport(UnitId unit) override { return edit("removeImport", unit); }

  void reportEngineError(const QString& operation, const QString& failure) override {
    log.add("reportEngineError", operation, failure);
  }

 private:
  template <class... Parts>
  Task<EditResult> edit(const char* name, const Parts&... parts) {
    // Waits for log.hold like any call answered by the log, so a test can look at the viewer while
    // an edit is under way.
    return log.answer(log.result, name, parts...);
  }
  template <class... Parts>
  Task<SpeechResult> speak(const char* name, const Parts&... parts) {
    // Shares the log and the hold with edit, and differs only in the answer, which is copied from
    // speech at the call.
    return log.answer(speech, name, parts...);
  }
};
