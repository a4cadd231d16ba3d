/*
 * Declares the timeline's view of an open editor. Reads are answered directly from the cubit's
 * current state, speakers are left to the shared PageSpeakers, and levels go through a LevelTable.
 * The nested Shown is the yardstick for redrawing: follow() compares a fresh one with the one
 * kept.
 */
#pragma once

#include "app/state/editor_page/level_table.h"
#include "app/state/editor_page/page_speakers.h"
#include "ui_kit/views/editor/model/timeline_delegate.h"

/// The editing state of an open editor as its timeline sees it.
class PageTimeline : public TimelineDelegate {
  Q_OBJECT

 public:
  PageTimeline(std::shared_ptr<TranscriptEditCubit> editing, std::shared_ptr<PageSpeakers> speakers);

  std::optional<OrvoEditorHandle> engine() const override;
  TranscriptSnapshot transcript() const override { return editing_->state().transcript; }
  bool hasArrived() const override { return editing_->state().hasArrived; }
  Seconds duration() const override { return editing_->state().history.duration(); }
  bool hasBackgroundNoise() const override;
  std::vector<NoiseAdjustment> noiseAdjustments() const override;
  Task<QHash<QString, SpeakerContact>> loadSpeakerContacts(QSet<QString> speakerIds) override {
    return speakers_->load(std::move(speakerIds));
  }
  QColor getSpeakerColor(const QString& speakerId,
                         const std::optional<SpeakerContact>& contact) const override {
    return speakers_->colorOf(speakerId, contact);
  }

  Observable<Seconds>& playhead() override { return playhead_; }
  Observable<bool>& playing() override { return playing_; }
  Task<> catchUp() override;

  Task<EditResult> cutTimeRange(TimeRange range) override;
  Task<EditResult> separateMusic(TimeRange range) override;
  Task<EditResult> moveBackgroundClips(ClipStarts starts) override;
  Task<EditResult> trimBackgroundClip(QString clipId, TimeRange source, Seconds start) override;
  Task<EditResult> duplicateBackgroundClip(QString clipId) override;
  Task<EditResult> deleteBackgroundClip(QString clipId) override;
  void changeSpeaker(QString speakerId, Seconds time, QQuickItem* beside) override {
    speakers_->ask(speakerId, time, beside);
  }
  // The speaker's words stay in the recording; what is taken away is the link to a contact.
  Task<EditResult> deleteSpeaker(QString speakerId) override { return speakers_->unlink(speakerId); }

  Task<std::optional<Decibels>> readLevel(LevelTarget target) override { return levels_.read(target); }
  void previewLevel(LevelTarget target, Decibels level) override;
  Task<EditResult> commitLevel(LevelTarget target, Decibels level) override;

 private:
  /// All that the timeline draws of the state.
  struct Shown {
    // Versions stand in for the data itself, which keeps the comparison cheap on each state
    // change. Whatever else the timeline comes to draw needs a field here, or its changes won't be
    // signalled.
    int data = 0, links = 0, mix = 0;
    std::optional<quint64> composition;
    bool isOpen = false, hasNoise = false;
    bool operator==(const Shown&) const = default;
  };
  Shown shown() const;
  void follow();
  EditScope me() const { return editing_->scope(); }
  // Static because an EditOutcome brings its own reason. The other overload has to ask the session
  // for one and so needs the object.
  static Task<EditResult> tellRefusal(Task<EditOutcome> edit);
  Task<EditResult> tellRefusal(Task<EditResult> edit) const;

  // Has to stay the first member: levels_, shown_ and stemCoverage_ are all initialized from it,
  // in the order of declaration.
  std::shared_ptr<TranscriptEditCubit> editing_;
  std::shared_ptr<PageSpeakers> speakers_;
  LevelTable levels_;
  Observable<Seconds> playhead_;
  Observable<bool> playing_;
  // Starts as the state at construction, so the first state change is signalled only if it brings
  // something new.
  Shown shown_ = shown();
  quint64 stemCoverage_ = editing_->state().sound.stems.stemCoverageEpoch;
  // Declared last and so ended first, before the members that are still needed elsewhere in the
  // object go.
  Subscription refetch_, waveforms_;
};
