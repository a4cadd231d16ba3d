/*
 * Acts as the timeline's application side from public fields and notes the requests it gets. Edits
 * answer log.result and leave transcript and clips alone. Levels are the exception, as a commit
 * that is applied gets stored and is found by later reads. seek and playRange are noted and then
 * passed on to the base class, so its own handling still runs.
 */
#pragma once

#include "core/waiting/shared_result.h"
#include "ui_kit/views/editor/model/testing/call_log.h"
#include "ui_kit/views/editor/model/timeline_delegate.h"

/// A timeline without an engine, unless it is given one. Notes what is asked for: "cutTimeRange 1-2". Levels
/// are kept as the engine keeps them: each thing has its own, and a stretch of noise that has none follows
/// all noise.
class FakeTimelineDelegate : public TimelineDelegate {
 public:
  // Doesn't cover everything: loading contacts and catchUp leave no line here.
  CallLog log;
  std::optional<OrvoEditorHandle> handle;
  TranscriptSnapshot shown;
  bool arrives = true;
  // What duration answers; it isn't derived from shown, so set the two to fit each other.
  Seconds length{0};
  /// While it is there, contacts wait for it.
  std::optional<SharedResult<>> holdsContacts;
  bool noise = false;
  std::vector<NoiseAdjustment> adjustments;
  QHash<QString, SpeakerContact> contacts;
  // Holds at most one entry per target as long as it is filled through setLevel. A target without
  // an entry is resolved by levelOf.
  std::vector<std::pair<LevelTarget, Decibels>> levels;
  Observable<Seconds> playheadPosition;
  Observable<bool> isPlaying;
  /// The recording's sound was replaced: it is open when this is set.
  std::optional<SharedResult<>> newSound;

  std::optional<OrvoEditorHandle> engine() const override { return handle; }
  TranscriptSnapshot transcript() const override { return shown; }
  bool hasArrived() const override { return arrives; }
  Seconds duration() const override { return length; }
  bool hasBackgroundNoise() const override { return noise; }
  std::vector<NoiseAdjustment> noiseAdjustments() const override { return adjustments; }
  Task<QHash<QString, SpeakerContact>> loadSpeakerContacts(QSet<QString>) override {
    // Has its own hold, apart from log.hold. The contacts are copied after the wait, so those a
    // test adds meanwhile are included. The ids asked for are ignored.
    if (const auto until = holdsContacts) co_await *until;
    co_return QHash(contacts);
  }
  QColor getSpeakerColor(const QString&, const std::optional<SpeakerContact>&) const override {
    // One opaque colour for every speaker, with or without a contact.
    return QColor::fromRgba(0xffa3a4a8);
  }

  Observable<Seconds>& playhead() override { return playheadPosition; }
  Observable<bool>& playing() override { return isPlaying; }
  void seek(Seconds position) override {
    log.add("seek", position);
    // The playhead moves before the base class's seek runs, so that code and the observers already
    // find the new position.
    playheadPosition.set(position);
    TimelineDelegate::seek(position);
  }
  void playRange() override {
    log.add("playRange");
    TimelineDelegate::playRange();
  }

  Task<> catchUp() override {
    // Returns at once when no new sound is set, and isn't noted in the log.
    if (newSound) co_await *newSound;
  }

  Task<EditResult> cutTimeRange(TimeRange cut) override { return edit("cutTimeRange", cut); }
  Task<EditResult> separateMusic(TimeRange music) override { return edit("separateMusic", music); }
  Task<EditResult> moveBackgroundClips(ClipStarts starts) override {
    // Builds one text because CallLog can't write a list of clips. Clips a and b starting at 1 and
    // 2 give "moveBackgroundClips a 1, b 2", in the order in which starts is walked.
    QStringList places;
    for (const auto& [clipId, start] : starts) places << clipId + u' ' + QString::number(start.count());
    return edit("moveBackgroundClips", places.join(QStringLiteral(", ")));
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
  void changeSpeaker(QString speakerId, Seconds time, QQuickItem*) override {
    // The item isn't noted, only the speaker and the time.
    log.add("changeSpeaker", speakerId, time);
  }
  Task<EditResult> deleteSpeaker(QString speakerId) override { return edit("deleteSpeaker", speakerId); }

  Task<std::optional<Decibels>> readLevel(LevelTarget target) override {
    // The level is looked up at the call, so a change during log.hold doesn't reach this answer.
    // Only the id is noted, which means targets that differ just in kind or layer look alike in
    // the log.
    return log.answer(std::optional(levelOf(target)), "readLevel", target.id);
  }
  void previewLevel(LevelTarget target, Decibels to) override {
    // A preview leaves levels alone, so levelOf still gives the last committed value.
    log.add("previewLevel", target.id, to.value);
  }
  Task<EditResult> commitLevel(LevelTarget target, Decibels to) override {
    // Stays held as long as log.hold does; nothing is stored before the answer is there.
    const EditResult result = co_await edit("commitLevel", target.id, to.value);
    if (result == EditResult::Applied) setLevel(target, to);
    // Sent for a refused commit as well, so that listeners can go back to the level that is kept.
    // It follows setLevel, so a listener reading the level gets the final one.
    Q_EMIT levelChanged(target);
    co_return result;
  }

  void setLevel(const LevelTarget& target, Decibels to) {
    // Drops the old entry first, as levelOf takes the first match: setting 3 and then 5 for one
    // target must leave only 5.
    std::erase_if(levels, [&](const auto& each) { return each.first == target; });
    levels.emplace_back(target, to);
  }
  Decibels levelOf(const LevelTarget& target) const {
    const auto own = std::ranges::find(levels, target, &std::pair<LevelTarget, Decibels>::first);
    if (own != levels.end()) return own->second;
    // Only a stretch of the noise layer falls back; any other target without a level gets the
    // default Decibels().
    const bool follows = target.kind == LevelTarget::LayerRange && target.layer == VolumeLayer::Noise;
    // With all noise at -6, a stretch without its own level reads -6, and one set to -3 keeps -3.
    // The second call ends the recursion, since its kind is NoiseLayer and no longer LayerRange.
    // To be found, the level of all noise must be stored under a target equal to this one.
    return follows ? levelOf({.kind = LevelTarget::NoiseLayer, .layer = VolumeLayer::Noise}) : Decibels();
  }

 private:
  template <class... Parts>
  Task<EditResult> edit(const char* name, const Parts&... parts) {
    return log.answer(log.result, name, parts...);
  }
};
