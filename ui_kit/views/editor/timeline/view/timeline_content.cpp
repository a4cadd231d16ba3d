/*
 * Gathers what the timeline's lanes show and reads it again whenever the delegate's data changes.
 * The transcript is read at once for music, noise, imported stretches and speaker runs, while
 * contacts and clips are loaded by coroutines. Each load takes a ticket and drops its result if a
 * newer load has begun or the content was closed meanwhile. Pills are built from the runs and the
 * contacts together, so they are set anew when either changes.
 */
#include "ui_kit/views/editor/timeline/view/timeline_content.h"

#include <algorithm>

#include "ui_kit/views/editor/timeline/lanes/timeline_lanes.h"

std::vector<TimeRange> joinedMusic(std::vector<TimeRange> ranges) {
  constexpr Seconds pause{2};
  // An empty range could bridge a real pause: with 0–5 s, 6.5–6.5 s and 8–9 s, two gaps of 1.5 s
  // would join what lies 3 s apart.
  std::erase_if(ranges, [](const TimeRange& range) { return range.isEmpty(); });
  std::ranges::sort(ranges, {}, &TimeRange::start);
  std::vector<TimeRange> joined;
  // Sorting by start lets each range be compared with the last joined one alone. 0–5 s and 6.5–8 s
  // become 0–8 s, but 10–12 s stays apart, as its gap is exactly 2 s. The later end is kept, so
  // 2–4 s inside 0–10 s doesn't shorten it.
  for (const TimeRange& range : ranges)
    if (!joined.empty() && range.start - joined.back().end < pause)
      joined.back().end = std::max(joined.back().end, range.end);
    else
      joined.push_back(range);
  return joined;
}

namespace {

/// Whether a speaker's name says that nobody knows them.
bool isUnassignedSpeakerLabel(const QString& label, const QString& unknownSpeaker) {
  const QString name = label.trimmed();
  return name == unknownSpeaker.trimmed() || name.toLower() == QLatin1String("unassigned speaker") ||
         name.toLower() == QLatin1String("unknown speaker");
}

/// A delegate may be a source itself.
std::shared_ptr<TimelineSource> sourceOf(TimelineDelegate* delegate) {
  auto* own = dynamic_cast<TimelineSource*>(delegate);
  // The deleter does nothing because the delegate is owned elsewhere; this pointer doesn't keep it
  // alive.
  return own ? std::shared_ptr<TimelineSource>(own, [](auto*) {})
             : std::make_shared<EngineTimelineSource>(delegate);
}

}  // namespace

TimelineContent::TimelineContent(TimelineDelegate* delegate, Clock& clock)
    : TimelineContent(delegate, sourceOf(delegate), clock) {}

// Waveforms and clip loading share one source, which is why it is made before this constructor
// runs. It is copied for the waveforms first and moved into source_ last, in the order the members
// are declared.
TimelineContent::TimelineContent(TimelineDelegate* delegate, std::shared_ptr<TimelineSource> source,
                                 Clock& clock)
    : waveforms(std::make_shared<TimelineWaveforms>(delegate, source, clock)),
      levels(std::make_shared<TimelineLevels>(delegate)),
      delegate_(delegate),
      source_(std::move(source)) {
  connect(delegate, &TimelineDelegate::dataChanged, this, &TimelineContent::reload);
}

void TimelineContent::close() {
  CubitBase::close();
  waveforms->close();
  levels->close();
}

Seconds TimelineContent::duration() const {
  return timelineEffectiveDuration(clips.clips().background, delegate_ ? delegate_->duration() : Seconds(0));
}

bool TimelineContent::has(const LevelTarget& target) const {
  const auto isIn = [&](const auto& list, auto id) {
    return std::ranges::find(list, target.id, id) != list.end();
  };
  switch (target.kind) {
    case LevelTarget::Speaker:
      // The runs are asked, not the pills, so a speaker counts as there even before the contacts
      // have been loaded.
      return isIn(runs_, &TranscriptSnapshot::SpeakerRun::speakerId);
    case LevelTarget::MusicClip:
      return isIn(clips.clips().separated, &VideoTimelineSeparatedClip::clipId);
    case LevelTarget::BackgroundClip:
      return isIn(clips.clips().background, &VideoTimelineBackgroundMusicClip::clipId);
    case LevelTarget::NoiseLayer:
      return clips.lanes().noise;
    case LevelTarget::LayerRange:  // Its section ends when it follows all noise again.
      return std::ranges::any_of(clips.clips().separated, [&](const VideoTimelineSeparatedClip& clip) {
        return clip.isNoise && clip.span.overlaps(target.range);
      });
  }
  return false;
}

void TimelineContent::start() {
  readTranscript();
  launch(reloadClips(), "loading the clips of the timeline");
}

void TimelineContent::reload() {
  if (isClosed()) return;
  waveforms->soundChanged();
  start();
}

void TimelineContent::readTranscript() {
  const TranscriptSnapshot transcript = delegate_->transcript();
  const auto timesOf = [&](const std::vector<UnitRange>& stretches) {
    std::vector<TimeRange> ranges;
    for (const UnitRange& stretch : stretches) ranges.push_back(transcript.timeOf(stretch));
    return ranges;
  };
  clips.setMusic(joinedMusic(timesOf(transcript.musicRanges())));
  clips.setNoise(delegate_->hasBackgroundNoise(), delegate_->noiseAdjustments());
  imported = timesOf(transcript.importedStretches());
  runs_ = transcript.speakerRuns();
  // Uses the contacts already known, so the pills follow the edit without waiting. The load
  // started next builds them again only if a contact differs.
  nameSpeakers();
  launch(loadContacts(), "loading who speaks");
}

void TimelineContent::setUnknownSpeaker(const QString& label) {
  unknownSpeaker_ = label;
  nameSpeakers();
}

void TimelineContent::nameSpeakers() {
  if (!contacts_ || !delegate_) return;  // Names come with the first pills, not after them.
  // Label and colour are worked out once per speaker: ten runs of two speakers ask for two
  // colours.
  QHash<QString, VideoTimelineSpeakerSegment> speakers;
  std::vector<VideoTimelineSpeakerSegment> segments;
  for (const auto& run : runs_) {
    if (run.isImported || run.time.isEmpty()) continue;
    auto known = speakers.constFind(run.speakerId);
    if (known == speakers.cend()) {
      const auto contact = contacts_->constFind(run.speakerId);
      const auto person = contact == contacts_->cend() ? std::nullopt : std::optional(*contact);
      const QString name = person ? person->displayName.trimmed() : QString();
      const QString label = name.isEmpty() ? unknownSpeaker_ : name;
      known = speakers.insert(
          run.speakerId,
          {.speakerId = run.speakerId,
           .label = label,
           .color = delegate_->getSpeakerColor(run.speakerId, person),
           .isUnassigned = run.speakerId.isEmpty() || isUnassignedSpeakerLabel(label, unknownSpeaker_)});
    }
    // The entry in the hash has no span; each run gets a copy with its own time.
    segments.push_back(*known);
    segments.back().span = run.time;
  }
  pills.setSegments(std::move(segments), imported);
  Q_EMIT changed();
}

Task<> TimelineContent::loadContacts() {
  auto self = alive(this);
  const auto ticket = contactLoads_.next();
  QSet<QString> speakers;
  for (const auto& run : runs_)
    if (!run.speakerId.isEmpty()) speakers << run.speakerId;
  Contacts contacts;
  if (!speakers.isEmpty()) contacts = co_await delegate_->loadSpeakerContacts(speakers);
  // Before the first load contacts_ holds no value, which differs even from an empty hash. So a
  // recording without known speakers still gets past this check and shows its pills.
  if (!ticket.isCurrent() || isClosed() || contacts == contacts_) co_return;
  contacts_ = std::move(contacts);
  nameSpeakers();
}

Task<> TimelineContent::reloadClips() {
  auto self = alive(this);
  const auto ticket = clipLoads_.next();
  TimelineClips read = co_await source_->loadClips(clips.clips());
  if (!ticket.isCurrent() || isClosed()) co_return;
  // Listeners hear of clips only when they differ, but the levels are read again either way.
  if (read != clips.clips()) {
    clips.setClips(std::move(read));
    Q_EMIT changed();
  }
  levels->reload();  // Only now: a clip that is gone has none.
}
