#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QObject>
#include <QSet>

#include "core/waiting/task.h"
#include "ui_kit/views/editor/model/speech_result.h"
#include "ui_kit/views/editor/model/transcript_records.h"
#include "ui_kit/views/editor/model/undo_redo_event_type.h"

/// The editing state as the transcript sees it. State indices are those of `transcript()` while the call is
/// made, whatever is shown; every edit answers when its result is published.
class TranscriptViewerDelegate : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the application")

 public:
  using QObject::QObject;

  // What is shown

  virtual TranscriptSnapshot transcript() const = 0;
  /// The unedited transcript. Throws when the engine fails.
  virtual Task<TranscriptSnapshot> getOriginalTranscript() = 0;
  /// What the user has seen, while newer words wait or have only just come up. None: the newest. Undo goes by
  /// it.
  virtual void setSeenWords(std::optional<TranscriptSnapshot>) {}
  /// Those of some pauses in which something is heard for which no word stands. None without an engine.
  virtual Task<QList<UnitId>> getSoundingPauses(QList<UnitId>) { co_return {}; }
  virtual QHash<GroupId, EditorPreviewState> previewStates() const = 0;
  virtual std::optional<GroupId> selectedGroupId() const = 0;
  /// That is what the user has asked for last, and waits for.
  virtual bool isGroupAwaited() const { return false; }

  virtual Task<QHash<QString, SpeakerContact>> loadSpeakerContacts(QSet<QString> speakerIds) = 0;
  virtual QColor getSpeakerColor(const QString& speakerId,
                                 const std::optional<SpeakerContact>& contact) const = 0;

  // Playback

  virtual bool isPlaying() const = 0;
  virtual Seconds currentPosition() const = 0;
  /// The word under the playhead, or the one that was just asked for.
  virtual std::optional<qint64> effectiveStateIndex() const = 0;
  virtual void setHighlight(qint64 stateIndex) = 0;
  virtual Task<EditResult> goToStateIndex(qint64 stateIndex, bool startPlayback = false) = 0;

  void scrollToTopicSegment(int segment, int charOffset) { Q_EMIT topicScrollRequested(segment, charOffset); }

  // Edits

  /// `parkAt`: where the playhead waits afterwards.
  virtual Task<EditResult> deleteAtIndices(UnitRange words, std::optional<qint64> parkAt = {}) = 0;
  virtual Task<SpeechResult> replaceAtIndices(UnitRange words, QString text, bool regenerateAudio) = 0;
  /// Somebody is about to have a word spoken anew.
  virtual void expectSpeech(qint64 /*stateIndex*/) {}
  struct Replacement {
    UnitRange words;
    QString text;
  };
  /// Several at once, which one undo takes back. Gives what became of each: those behind one that is
  /// cancelled, or finds no connection, are refused. Without a history they come one after the other.
  virtual Task<QList<SpeechResult>> replaceAll(QList<Replacement> replacements, bool regenerateAudio);
  virtual Task<EditResult> resetUnits(QList<UnitId> originals, UnitRange words) = 0;
  virtual Task<EditResult> restoreUnits(TranscriptRestoreTarget target) = 0;
  /// Half a second of silence behind a unit.
  virtual Task<EditResult> insertSilence(qint64 stateIndex) = 0;
  virtual Task<EditResult> resizeSilence(qint64 stateIndex, Milliseconds length) = 0;
  virtual Task<EditResult> addParagraphBreak(qint64 stateIndex) = 0;
  virtual Task<EditResult> clearParagraphBreak(qint64 stateIndex) = 0;
  virtual Task<EditResult> separateMusic(UnitRange words) = 0;
  virtual Task<> openFixWordTimingDialog(qint64 stateIndex) = 0;

  // Pending groups

  virtual void selectGroup(std::optional<GroupId> group) = 0;
  virtual Task<EditResult> acceptGroup(GroupId group) = 0;
  virtual Task<EditResult> discardGroup(GroupId group) = 0;
  /// Moves the ends of a pending deletion. The answer is its new group; nothing when it was refused.
  virtual Task<std::optional<GroupId>> retargetPendingDelete(GroupId group, UnitRange words) = 0;
  /// Takes are counted from 0 here.
  virtual void selectTtsPreview(GroupId group, int take) = 0;
  virtual Task<SpeechResult> regenerateTtsPreviews(GroupId group) = 0;
  virtual Task<std::optional<TimeRange>> playTtsPreviewVariant(GroupId group, int take) = 0;
  virtual Task<> endTtsPreviewSession(GroupId group) = 0;

  // Copying. Nothing in place of an index means the playhead.

  virtual bool hasCopiedUnits() const = 0;
  virtual QString copiedTextPreview() const = 0;
  virtual QString lastCopyId() const = 0;
  virtual Task<EditResult> copyUnitsForStateRange(UnitRange words, QString copyId, QString textPreview) = 0;
  virtual Task<EditResult> pasteCopiedUnitsAfter(std::optional<qint64> stateIndex) = 0;
  virtual Task<EditResult> pasteCopiedUnitsReplacing(UnitRange words) = 0;
  virtual Task<SpeechResult> pasteInpaintAfter(std::optional<qint64> stateIndex, QString text) = 0;
  virtual Task<SpeechResult> pasteInpaintReplacing(UnitRange words, QString text) = 0;

  // Imported sound

  virtual bool hasPendingImport() const = 0;
  /// Puts the import that waits before the unit at this index.
  virtual Task<EditResult> insertStagedAudioAtPosition(qint64 stateIndex) = 0;
  virtual Task<EditResult> moveImport(UnitId unit, qint64 stateIndex) = 0;
  /// Asks first.
  virtual Task<EditResult> removeImport(UnitId unit) = 0;

  /// The makers want to know when the engine fails at what the user has asked of it.
  virtual void reportEngineError(const QString& operation, const QString& failure) = 0;
  void reportIfFailed(const QString& operation, const SpeechResult& result) {
    if (!result.failure.isEmpty()) reportEngineError(operation, result.failure);
  }

 Q_SIGNALS:
  // Told in this order when several come together.
  /// `arrives`: nobody has just done that by hand.
  void dataChanged(std::optional<UndoRedoEventType> event, bool arrives = false);
  void seeked(Seconds position, std::optional<qint64> stateIndex);
  /// Another word is heard.
  void playbackTicked(std::optional<qint64> stateIndex);
  void speakerLinksChanged();
  void previewsChanged();
  void pendingImportReady();
  void selectedGroupChanged(std::optional<GroupId> group);
  void topicScrollRequested(int segment, std::optional<int> charOffset);
  void copyBufferChanged();
  void isPlayingChanged();

 protected:
  /// As the engine takes them.
  static QList<quint64> valuesOf(const QList<UnitId>& units) {
    QList<quint64> values;
    for (const UnitId unit : units) values << unit.value;
    return values;
  }
};
