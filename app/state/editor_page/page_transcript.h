/*
 * Declares the text view's side of an open editor. Simple questions are answered inline from the
 * cubit's live state, while edits return tasks whose results tell what became of them. Beside the
 * live state the class keeps a copy of the one it last compared, and the signals to the view come
 * from the difference between the two. Speakers are left to the PageSpeakers object it is given.
 */
#pragma once

#include "app/services/telemetry/telemetry_service.h"
#include "app/state/editor_page/page_speakers.h"
#include "ui_kit/views/editor/model/transcript_viewer_delegate.h"

/// The editing state of an open editor as its text sees it.
class PageTranscript : public TranscriptViewerDelegate {
  Q_OBJECT

 public:
  PageTranscript(std::shared_ptr<TranscriptEditCubit> editing, std::shared_ptr<PageSpeakers> speakers,
                 TelemetryService& telemetry);
  // The cubit is shared and can outlive the page, so the older words kept there are withdrawn. The
  // members still exist at this point, as they are destroyed after this body.
  ~PageTranscript() override { setSeenWords({}); }

  TranscriptSnapshot transcript() const override { return state().transcript; }
  Task<TranscriptSnapshot> getOriginalTranscript() override;
  void setSeenWords(std::optional<TranscriptSnapshot> words) override;
  Task<QList<UnitId>> getSoundingPauses(QList<UnitId> pauses) override;
  QHash<GroupId, EditorPreviewState> previewStates() const override;
  std::optional<GroupId> selectedGroupId() const override;
  bool isGroupAwaited() const override { return state().history.isGroupAwaited; }
  Task<QHash<QString, SpeakerContact>> loadSpeakerContacts(QSet<QString> speakerIds) override {
    return speakers_->load(std::move(speakerIds));
  }
  QColor getSpeakerColor(const QString& speakerId,
                         const std::optional<SpeakerContact>& contact) const override {
    return speakers_->colorOf(speakerId, contact);
  }

  bool isPlaying() const override { return state().playback.isPlaying; }
  // Read from the playhead itself and not from the state, which has its own signal and is compared
  // separately.
  Seconds currentPosition() const override { return editing_->session().playhead().value().position; }
  std::optional<qint64> effectiveStateIndex() const override;
  void setHighlight(qint64 stateIndex) override;
  Task<EditResult> goToStateIndex(qint64 stateIndex, bool startPlayback) override;

  Task<EditResult> deleteAtIndices(UnitRange words, std::optional<qint64> parkAt) override;
  Task<SpeechResult> replaceAtIndices(UnitRange words, QString text, bool regenerateAudio) override;
  void expectSpeech(qint64 stateIndex) override;
  Task<QList<SpeechResult>> replaceAll(QList<Replacement> replacements, bool regenerateAudio) override;
  Task<EditResult> resetUnits(QList<UnitId> originals, UnitRange words) override;
  Task<EditResult> restoreUnits(TranscriptRestoreTarget target) override;
  Task<EditResult> insertSilence(qint64 stateIndex) override;
  Task<EditResult> resizeSilence(qint64 stateIndex, Milliseconds length) override;
  Task<EditResult> addParagraphBreak(qint64 stateIndex) override;
  Task<EditResult> clearParagraphBreak(qint64 stateIndex) override;
  Task<EditResult> separateMusic(UnitRange words) override;
  Task<> openFixWordTimingDialog(qint64 stateIndex) override;

  void selectGroup(std::optional<GroupId> group) override;
  Task<EditResult> acceptGroup(GroupId group) override;
  Task<EditResult> discardGroup(GroupId group) override;
  Task<std::optional<GroupId>> retargetPendingDelete(GroupId group, UnitRange words) override;
  void selectTtsPreview(GroupId group, int take) override;
  Task<SpeechResult> regenerateTtsPreviews(GroupId group) override;
  Task<std::optional<TimeRange>> playTtsPreviewVariant(GroupId group, int take) override;
  Task<> endTtsPreviewSession(GroupId group) override;

  // Judged by the units and not by the copy id or the preview text, which say nothing about
  // whether there is something to paste.
  bool hasCopiedUnits() const override { return !state().text.copiedUnitIds.isEmpty(); }
  QString copiedTextPreview() const override { return state().text.copiedTextPreview; }
  QString lastCopyId() const override { return state().text.lastCopyId; }
  Task<EditResult> copyUnitsForStateRange(UnitRange words, QString copyId, QString textPreview) override;
  Task<EditResult> pasteCopiedUnitsAfter(std::optional<qint64> stateIndex) override;
  Task<EditResult> pasteCopiedUnitsReplacing(UnitRange words) override;
  Task<SpeechResult> pasteInpaintAfter(std::optional<qint64> stateIndex, QString text) override;
  Task<SpeechResult> pasteInpaintReplacing(UnitRange words, QString text) override;

  bool hasPendingImport() const override { return state().text.pendingImport.has_value(); }
  Task<EditResult> insertStagedAudioAtPosition(qint64 stateIndex) override;
  Task<EditResult> moveImport(UnitId unit, qint64 stateIndex) override;
  Task<EditResult> removeImport(UnitId unit) override;
  // Static, so a name can be had without an open page. An import without a file name gets a
  // general one.
  static QString nameOfImport(const QString& file) {
    return file.isEmpty() ? QStringLiteral("Imported Audio") : file;
  }

  void reportEngineError(const QString& operation, const QString& failure) override;

 private:
  // A reference to the live state, which moves on with each update. Code that needs the earlier
  // values has to copy them, as follow() does.
  const TranscriptEditState& state() const { return editing_->state(); }
  // Asked for anew with each command and not stored, so an edit goes out with the scope of that
  // moment.
  EditScope me() const { return editing_->scope(); }
  void follow();
  void playheadMoved(const Playhead& playhead);

  // Stays ahead of shown_, shownWord_ and playhead_, which are initialized through it.
  std::shared_ptr<TranscriptEditCubit> editing_;
  std::shared_ptr<PageSpeakers> speakers_;
  // Held by reference, so the service has to outlive the page.
  TelemetryService& telemetry_;
  // The whole state as follow() last saw it. Replacing it anywhere else would swallow the signals
  // for what changed in between.
  TranscriptEditState shown_;
  // The word of the last tick, written by both follow() and playheadMoved(), so the view isn't
  // told of the same word twice.
  std::optional<qint64> shownWord_;
  // Declared last, so listening ends before the members that the callback uses are destroyed.
  Subscription playhead_;
};
