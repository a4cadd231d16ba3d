/*
 * Gives the editor page all the models it asks for from one object. GalleryRecording owns a
 * transcript in the real engine, lanes that work on that same transcript, and fakes for the rest,
 * and hands them to QML as pointers that stay the same for its whole life. The lanes keep no words
 * of their own: they read the transcript's current snapshot each time, and refuse the edits that
 * the gallery doesn't carry out.
 */
#pragma once

#include "gallery/transcript/gallery_transcript.h"
#include "ui_kit/views/editor/model/testing/fake_editor_page.h"
#include "ui_kit/views/editor/model/timeline_delegate.h"

/// The lanes of the recording that a GalleryTranscript has open.
class GalleryLanes : public TimelineDelegate {
  Q_OBJECT

 public:
  explicit GalleryLanes(GalleryTranscript& recording);

  // Empty until the recording is open, so callers have to expect a timeline without an engine.
  std::optional<OrvoEditorHandle> engine() const override;
  TranscriptSnapshot transcript() const override { return recording_.transcript(); }
  Seconds duration() const override { return transcript().duration(); }
  bool hasBackgroundNoise() const override { return false; }
  std::vector<NoiseAdjustment> noiseAdjustments() const override { return {}; }
  Task<QHash<QString, SpeakerContact>> loadSpeakerContacts(QSet<QString> speakerIds) override {
    return recording_.loadSpeakerContacts(std::move(speakerIds));
  }
  QColor getSpeakerColor(const QString& speakerId,
                         const std::optional<SpeakerContact>& contact) const override {
    return recording_.getSpeakerColor(speakerId, contact);
  }

  // Handed out as a reference that can be written to: the lanes only store the playhead and the
  // playing state and leave it to others to set them.
  Observable<Seconds>& playhead() override { return playhead_; }
  Observable<bool>& playing() override { return playing_; }

  Task<EditResult> cutTimeRange(TimeRange range) override;
  Task<EditResult> separateMusic(TimeRange) override { return refuse(); }
  Task<EditResult> moveBackgroundClips(ClipStarts) override { return refuse(); }
  Task<EditResult> trimBackgroundClip(QString, TimeRange, Seconds) override { return refuse(); }
  Task<EditResult> duplicateBackgroundClip(QString) override { return refuse(); }
  Task<EditResult> deleteBackgroundClip(QString) override { return refuse(); }
  // Has no result to refuse with, so it does nothing.
  void changeSpeaker(QString, Seconds, QQuickItem*) override {}
  Task<EditResult> deleteSpeaker(QString) override { return refuse(); }

  Task<std::optional<Decibels>> readLevel(LevelTarget target) override;
  void previewLevel(LevelTarget target, Decibels level) override;
  Task<EditResult> commitLevel(LevelTarget target, Decibels level) override;

 private:
  // Static, so the coroutine holds no pointer to the lanes and can finish without them.
  static Task<EditResult> refuse() { co_return EditResult::Refused; }

  // Not owned; it has to outlive the lanes.
  GalleryTranscript& recording_;
  Observable<Seconds> playhead_;
  Observable<bool> playing_;
};

/// A recording in the real engine with all that the editor asks for. What only an application has is a fake.
class GalleryRecording : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(TranscriptViewerDelegate* transcript READ transcript CONSTANT)
  Q_PROPERTY(TimelineDelegate* timeline READ timeline CONSTANT)
  Q_PROPERTY(EditorDocument* document READ document CONSTANT)
  Q_PROPERTY(EditorCompositions* compositions READ compositions CONSTANT)
  Q_PROPERTY(EditorNotices* notices READ notices CONSTANT)
  Q_PROPERTY(SyncSource* sync READ sync CONSTANT)
  Q_PROPERTY(EditorHost* host READ host CONSTANT)
  Q_PROPERTY(OutputMeterSource* meter READ meter CONSTANT)

 public:
  explicit GalleryRecording(QObject* parent = nullptr);
  ~GalleryRecording() override;

  // Returns the concrete type, so that C++ callers reach more than the delegate interface that the
  // property shows to QML.
  GalleryTranscript* transcript() { return &transcript_; }
  TimelineDelegate* timeline() { return &lanes_; }
  EditorDocument* document() { return document_.get(); }
  FakeEditorCompositions* compositions() { return &compositions_; }
  FakeEditorNotices* notices() { return &notices_; }
  FakeSyncSource* sync() { return &sync_; }
  FakeEditorHost* host() { return &host_; }
  OutputMeterSource* meter() { return meter_.get(); }

 private:
  // Has to stay the first member: the lanes, the document and the meter all keep a reference to
  // it, so it must be built before them and destroyed after them.
  GalleryTranscript transcript_;
  GalleryLanes lanes_{transcript_};
  // Held by its base type because the class itself is known only to the source file.
  std::unique_ptr<EditorDocument> document_;
  FakeEditorCompositions compositions_;
  FakeEditorNotices notices_;
  FakeSyncSource sync_;
  FakeEditorHost host_;
  std::unique_ptr<OutputMeterSource> meter_;
};
