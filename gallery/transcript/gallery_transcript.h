#pragma once

#include <QTemporaryDir>

#include "bridge/change_stream.h"
#include "bridge/handles/orvo_editor_handle.h"
#include "bridge/handles/waveform_cache.h"
#include "core/waiting/clock.h"
#include "ui_kit/views/editor/transcript/editor_transcript_viewer_area.h"

/// A recording in the real engine as the transcript sees it: no more than passes its wishes on. What the
/// engine can't find yet (topics, music, breaths, takes) is added as samples.
class GalleryTranscript : public TranscriptViewerDelegate {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(EditorScrollSync* scrollSync READ scrollSync CONSTANT)
  Q_PROPERTY(bool ready READ isReady NOTIFY readyChanged)
  Q_PROPERTY(bool playing READ isPlaying NOTIFY isPlayingChanged)

 public:
  explicit GalleryTranscript(QObject* parent = nullptr);
  ~GalleryTranscript() override { cacheChanges_.cancel(); }

  EditorScrollSync* scrollSync() { return &sync_; }
  bool isReady() const { return !transcript_.isEmpty(); }
  const OrvoEditorHandle& engine() const { return *engine_; }
  /// Shows what the engine has now. For whoever has changed it.
  Task<> refresh(std::optional<UndoRedoEventType> event = {});
  /// For whoever plays.
  void showPosition(Seconds position, std::optional<qint64> stateIndex, bool isSeek);
  void showPlaying(bool plays);

  Q_INVOKABLE void togglePlayback();
  Q_INVOKABLE void undo();
  Q_INVOKABLE void redo();
  /// Proposes to delete some words, as the assistant does.
  Q_INVOKABLE void proposeDeletion(int first, int last);
  /// Has a sound ready that waits for its place.
  Q_INVOKABLE void importSound();
  /// Lets the window's keys work on the transcript, and gives it the sample annotations.
  Q_INVOKABLE void serve(EditorTranscriptViewerArea* viewer);

  TranscriptSnapshot transcript() const override { return transcript_; }
  Task<TranscriptSnapshot> getOriginalTranscript() override;
  QHash<GroupId, EditorPreviewState> previewStates() const override { return takes_; }
  std::optional<GroupId> selectedGroupId() const override { return selected_; }
  Task<QHash<QString, SpeakerContact>> loadSpeakerContacts(QSet<QString> speakerIds) override;
  QColor getSpeakerColor(const QString& speakerId,
                         const std::optional<SpeakerContact>& contact) const override;

  bool isPlaying() const override { return isPlaying_; }
  Seconds currentPosition() const override { return position_; }
  std::optional<qint64> effectiveStateIndex() const override { return stateIndex_; }
  void setHighlight(qint64 stateIndex) override { stateIndex_ = stateIndex; }
  Task<EditResult> goToStateIndex(qint64 stateIndex, bool startPlayback) override;

  Task<EditResult> deleteAtIndices(UnitRange words, std::optional<qint64> parkAt) override;
  Task<SpeechResult> replaceAtIndices(UnitRange words, QString text, bool regenerateAudio) override;
  Task<EditResult> resetUnits(QList<UnitId> originals, UnitRange words) override;
  Task<EditResult> restoreUnits(TranscriptRestoreTarget target) override;
  Task<EditResult> insertSilence(qint64 stateIndex) override;
  Task<EditResult> resizeSilence(qint64 stateIndex, Milliseconds length) override;
  Task<EditResult> addParagraphBreak(qint64 stateIndex) override {
    return setParagraphStart(stateIndex, true);
  }
  Task<EditResult> clearParagraphBreak(qint64 stateIndex) override {
    return setParagraphStart(stateIndex, false);
  }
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

  bool hasCopiedUnits() const override { return !copied_.isEmpty(); }
  QString copiedTextPreview() const override { return copiedText_; }
  QString lastCopyId() const override { return copyId_; }
  Task<EditResult> copyUnitsForStateRange(UnitRange words, QString copyId, QString textPreview) override;
  Task<EditResult> pasteCopiedUnitsAfter(std::optional<qint64> stateIndex) override;
  Task<EditResult> pasteCopiedUnitsReplacing(UnitRange words) override;
  Task<SpeechResult> pasteInpaintAfter(std::optional<qint64> stateIndex, QString text) override;
  Task<SpeechResult> pasteInpaintReplacing(UnitRange words, QString text) override;

  bool hasPendingImport() const override { return pendingImport_; }
  Task<EditResult> insertStagedAudioAtPosition(qint64 stateIndex) override;
  Task<EditResult> moveImport(UnitId unit, qint64 stateIndex) override;
  Task<EditResult> removeImport(UnitId unit) override;

  void reportEngineError(const QString&, const QString&) override {}

 Q_SIGNALS:
  void readyChanged();
  void waveformChanged();

 private:
  Task<> open();
  Task<> poll();
  Task<> play(bool plays);
  void showSeek(Seconds position, std::optional<qint64> stateIndex);
  Task<> step(UndoRedoEventType event);
  bool useKey(const QKeyEvent& key, KeyCommands& keys);
  Task<EditResult> setParagraphStart(qint64 stateIndex, bool starts);
  /// Adds what the engine can't find.
  void addSamples(ApiTranscriptBlock& block) const;
  void chooseSamples(const TranscriptSnapshot& all);
  /// Runs an edit that is given the active composition, and shows what it made. Its places are those of the
  /// edit as it is now: one at a time.
  template <class Change>
  Task<EditResult> edit(Change change);

  QTemporaryDir folder_;
  EditorScrollSync sync_;
  std::optional<OrvoEditorHandle> engine_;
  WaveformCache cache_;
  ChangeStream cacheChanges_;
  TranscriptSnapshot transcript_;
  QSet<quint64> music_;
  QHash<quint64, QString> topics_;
  QHash<GroupId, EditorPreviewState> takes_;
  std::optional<GroupId> selected_;

  QList<quint64> copied_;
  QString copiedText_, copyId_;
  bool pendingImport_ = false;

  std::optional<qint64> stateIndex_;
  Seconds position_{0};
  bool isPlaying_ = false, isEditing_ = false;
  Clock::Timer poll_;
  KeyRouter::Registration keys_;
};
