#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QQuickItem>
#include <QSet>
#include <optional>

#include "bridge/handles/orvo_editor_handle.h"
#include "core/state/edit_result.h"
#include "core/state/observable.h"
#include "ui_kit/views/editor/model/clip_starts.h"
#include "ui_kit/views/editor/model/marking/editor_mark.h"
#include "ui_kit/views/editor/model/page/editor_levels.h"
#include "ui_kit/views/editor/model/transcript_records.h"

/// A section of the background noise with a level of its own.
struct NoiseAdjustment {
  QString id;
  TimeRange range;
  Decibels level;

  bool operator==(const NoiseAdjustment&) const = default;
};

/// The editor as the timeline sees it. Clips and waveforms are read from the engine itself.
class TimelineDelegate : public EditorLevels {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the application")

 public:
  explicit TimelineDelegate(QObject* parent = nullptr) : EditorLevels(parent) {
    // Before the views hear of it.
    connect(this, &TimelineDelegate::dataChanged, this, [this] { mark_.follow(transcript()); });
  }

  // What is shown

  /// Asked for at each use: a project that was closed has none.
  virtual std::optional<OrvoEditorHandle> engine() const = 0;
  virtual TranscriptSnapshot transcript() const = 0;
  /// The user has edited nothing since the words before these.
  virtual bool hasArrived() const { return false; }
  virtual Seconds duration() const = 0;
  virtual bool hasBackgroundNoise() const = 0;
  virtual std::vector<NoiseAdjustment> noiseAdjustments() const = 0;
  virtual Task<QHash<QString, SpeakerContact>> loadSpeakerContacts(QSet<QString> speakerIds) = 0;
  virtual QColor getSpeakerColor(const QString& speakerId,
                                 const std::optional<SpeakerContact>& contact) const = 0;

  // Playback. The transcript shares these.

  virtual Observable<Seconds>& playhead() = 0;
  virtual Observable<bool>& playing() = 0;
  // The editor's view does these, with its player.
  virtual void seek(Seconds position) { Q_EMIT seekRequested(position); }
  virtual void playRange() { Q_EMIT playRangeRequested(); }
  /// Ends when the engine has the recording's newest sound: it may have been replaced only a moment ago.
  virtual Task<> catchUp() { co_return; }

  // What is marked. The transcript shares it.

  EditorMark& mark() { return mark_; }
  /// `time` is that of the transcript as it is now.
  void setMark(EditorMark::Kind kind, std::optional<TimeRange> time = {}) {
    mark_.set(kind, time, transcript());
  }
  /// Cuts the marked range of the timeline out. It isn't marked any more when that begins.
  Task<EditResult> cutMarkedRange();

  // Edits

  virtual Task<EditResult> cutTimeRange(TimeRange range) = 0;
  virtual Task<EditResult> separateMusic(TimeRange range) = 0;
  /// Each to its new start, in one edit.
  virtual Task<EditResult> moveBackgroundClips(ClipStarts starts) = 0;
  virtual Task<EditResult> trimBackgroundClip(QString clipId, TimeRange source, Seconds start) = 0;
  virtual Task<EditResult> duplicateBackgroundClip(QString clipId) = 0;
  virtual Task<EditResult> deleteBackgroundClip(QString clipId) = 0;
  /// Opens the choice of speakers beside a view. `time`: where this one was pointed at.
  virtual void changeSpeaker(QString speakerId, Seconds time, QQuickItem* beside) = 0;
  virtual Task<EditResult> deleteSpeaker(QString speakerId) = 0;

 Q_SIGNALS:
  /// The edit, its speakers or its mix.
  void dataChanged();
  /// What was fetched is out of date, after a change of levels.
  void waveformsOutdated();
  /// The engine knows more of its waveforms.
  void waveformCacheChanged();

  void seekRequested(Seconds position);
  void playRangeRequested();
  /// Keys mean a clip now, and no longer what is marked in the text.
  void clipChosen();

 private:
  EditorMark mark_;
};
