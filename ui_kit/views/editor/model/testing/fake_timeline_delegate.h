#pragma once

#include "core/waiting/shared_result.h"
#include "ui_kit/views/editor/model/testing/call_log.h"
#include "ui_kit/views/editor/model/timeline_delegate.h"

/// A timeline without an engine, unless it is given one. Notes what is asked for: "cutTimeRange 1-2".
class FakeTimelineDelegate : public TimelineDelegate {
 public:
  CallLog log;
  std::optional<OrvoEditorHandle> handle;
  TranscriptSnapshot shown;
  Seconds length{0};
  /// While it is there, contacts wait for it.
  std::optional<SharedResult<>> holdsContacts;
  bool noise = false;
  std::vector<NoiseAdjustment> adjustments;
  QHash<QString, SpeakerContact> contacts;
  std::optional<Decibels> level;
  Observable<Seconds> playheadPosition;
  Observable<bool> isPlaying;
  Observable<std::optional<TimeRange>> range;
  /// The recording's sound was replaced: it is open when this is set.
  std::optional<SharedResult<>> newSound;

  std::optional<OrvoEditorHandle> engine() const override { return handle; }
  TranscriptSnapshot transcript() const override { return shown; }
  Seconds duration() const override { return length; }
  bool hasBackgroundNoise() const override { return noise; }
  std::vector<NoiseAdjustment> noiseAdjustments() const override { return adjustments; }
  Task<QHash<QString, SpeakerContact>> loadSpeakerContacts(QSet<QString>) override {
    if (const auto until = holdsContacts) co_await *until;
    co_return QHash(contacts);
  }
  QColor getSpeakerColor(const QString&, const std::optional<SpeakerContact>&) const override {
    return QColor::fromRgba(0xffa3a4a8);
  }

  Observable<Seconds>& playhead() override { return playheadPosition; }
  Observable<bool>& playing() override { return isPlaying; }
  Observable<std::optional<TimeRange>>& selectedRange() override { return range; }
  void seek(Seconds position) override {
    log.add("seek", position);
    playheadPosition.set(position);
    TimelineDelegate::seek(position);
  }
  void selectRange(std::optional<TimeRange> selected) override {
    log.add("selectRange", selected);
    range.set(selected);
    TimelineDelegate::selectRange(selected);
  }
  void playRange() override {
    log.add("playRange");
    TimelineDelegate::playRange();
  }

  Task<> catchUp() override {
    if (newSound) co_await *newSound;
  }

  Task<EditResult> cutTimeRange(TimeRange cut) override { return edit("cutTimeRange", cut); }
  Task<EditResult> separateMusic(TimeRange music) override { return edit("separateMusic", music); }
  Task<EditResult> moveBackgroundClip(QString clipId, Seconds start) override {
    return edit("moveBackgroundClip", clipId, start);
  }
  Task<EditResult> trimBackgroundClip(QString clipId, TimeRange source, Seconds start) override {
    return edit("trimBackgroundClip", clipId, source, start);
  }
  Task<EditResult> duplicateBackgroundClip(QString clipId) override {
    return edit("duplicateBackgroundClip", clipId);
  }
  Task<EditResult> deleteBackgroundClip(QString clipId) override {
    return edit("deleteBackgroundClip", clipId);
  }
  void changeSpeaker(QString speakerId, QQuickItem*) override { log.add("changeSpeaker", speakerId); }
  Task<EditResult> deleteSpeaker(QString speakerId) override { return edit("deleteSpeaker", speakerId); }

  Task<std::optional<Decibels>> readLevel(LevelTarget target) override {
    return log.answer(level, "readLevel", target.id);
  }
  void previewLevel(LevelTarget target, Decibels to) override {
    log.add("previewLevel", target.id, to.value);
  }
  Task<EditResult> commitLevel(LevelTarget target, Decibels to) override {
    return edit("commitLevel", target.id, to.value);
  }

 private:
  template <class... Parts>
  Task<EditResult> edit(const char* name, const Parts&... parts) {
    return log.answer(log.result, name, parts...);
  }
};
