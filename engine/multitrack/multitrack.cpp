/*
 * Keeps the tracks of one session together with their audio, and passes changes on to what is
 * playing. A change of the tracks goes through edit() or attach() to follow(), which brings the
 * sounds into line with the track list, builds a new mix for the player and breaks off reverb work
 * that has lost its use. One mutex guards the shared state; long work copies what it needs under
 * the lock, runs without it and takes it again to hand in the result. Cancellation goes through
 * Job objects, and for reverb also through a counter.
 */
#include "engine/multitrack/multitrack.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QScopeGuard>

#include "engine/listening/reverb.h"
#include "engine/media/normalise.h"
#include "engine/multitrack/mix_down.h"
#include "engine/multitrack/track_texts.h"

namespace engine {

namespace {

/// Decoders on two computers may differ by this much about the end of a file.
constexpr uint64_t kSameLength = kWorkingRate / 10;
constexpr char kWithoutCompressor[] = "The compressor is not set up";

/// The compressor makes one sound of several voices. A track that is alone is that already, such as the sound
/// of a recording: what nobody changed comes out as it went in.
bool isCompressed(const TrackList& tracks) { return tracks->size() > 1; }

[[noreturn]] void failWithoutAudio(const Track& track) {
  throw EngineError("The audio of “" + track.name.toStdString() + "” is not there yet");
}

}  // namespace

// The new job takes the place of the earlier one of its kind, which job() and cancel() then no
// longer reach. The value of Work is the index, so a further kind needs a longer jobs_.
std::shared_ptr<Job> Multitrack::startJob(Work work) {
  std::lock_guard lock(mutex_);
  return jobs_[size_t(work)] = std::make_shared<Job>();
}

std::shared_ptr<Job> Multitrack::job(Work work) const {
  std::lock_guard lock(mutex_);
  return jobs_[size_t(work)];
}

void Multitrack::cancel(Work work) {
  if (const auto running = job(work)) running->cancel();
}

// Expects mutex_ to be held. sounds_ comes first because heardMix() asks it for the sound of each
// track that is heard.
void Multitrack::follow() {
  sounds_.follow(editor_.tracks());
  player_.setSound(heardMix());
  if (!reverbPiece_) return;
  const Track* const track = findTrack(editor_.tracks(), reverbPiece_->id);
  if (track == nullptr || track->reverbLevel != reverbPiece_->level) reverbPiece_->job->cancel();
}

QByteArray Multitrack::saved() const {
  std::unique_lock lock(mutex_);
  const TrackList tracks = editor_.tracks();
  lock.unlock();
  return storedTracks(tracks);
}

QByteArray Multitrack::stateJson() const {
  std::unique_lock lock(mutex_);
  const TrackList tracks = editor_.tracks();
  const QString solo = editor_.solo();
  QJsonArray pending;
  for (const auto& track : sounds_.pending(tracks)) pending.append(track.id);
  QJsonObject failed;
  for (const auto& [id, message] : sounds_.failures()) failed.insert(id, message);
  QJsonObject state = {{QStringLiteral("duration"), secondsOf(framesOf(tracks))},
                       {QStringLiteral("soloTrackId"), solo.isEmpty() ? QJsonValue() : QJsonValue(solo)},
                       {QStringLiteral("canUndo"), editor_.canUndo()},
                       {QStringLiteral("canRedo"), editor_.canRedo()},
                       {QStringLiteral("dereverbPending"), pending},
                       {QStringLiteral("dereverbFailed"), failed}};
  // The rest works on the copied TrackList, so writing out many points keeps no other thread
  // waiting for mutex_.
  lock.unlock();
  QJsonArray array;
  for (const Track& track : *tracks) array.append(toJson(track));
  state.insert(QStringLiteral("tracks"), array);
  return QJsonDocument(state).toJson(QJsonDocument::Compact);
}

// Looks the track up, opens or makes the working copy without the lock, then takes the lock again
// to enter the result. A track that is already known has to match its saved length; a new one
// takes its length from the file.
void Multitrack::attach(const QString& id, const QString& name, const std::filesystem::path& source,
                        const std::filesystem::path& workingCopy, Job& job) {
  std::optional<uint64_t> frames;
  {
    std::lock_guard lock(mutex_);
    if (const Track* const track = findTrack(editor_.tracks(), id)) frames = track->frames;
  }
  auto sound = openWhole(workingCopy, frames);
  if (!sound) {
    normaliseAudio(source, workingCopy, job);
    sound = openWhole(workingCopy);
    if (!sound) throw EngineError("The track has no sound");
  }
  job.throwIfCancelled();
  // The frame counts are unsigned, so the smaller is taken from the larger: for 1000 and 1010 that
  // is 10, where 1000 - 1010 would wrap round to a huge number.
  if (frames && std::max(*frames, sound->frames()) - std::min(*frames, sound->frames()) > kSameLength)
    throw EngineError("The track's audio is not the one that it was saved with");
  std::lock_guard lock(mutex_);
  // Asked again, as the list may have changed while the lock was free.
  if (findTrack(editor_.tracks(), id) == nullptr)
    editor_.add({.id = id, .name = name, .frames = sound->frames()});
  sounds_.attach(id, std::move(sound), workingCopy);
  follow();
  if (waveformTracks_.contains(id)) peaks_->find(id, sounds_.original(id));
}

bool Multitrack::autoMix(const AutoMixSettings& settings, Job& job) {
  std::vector<Microphone> microphones;
  {
    std::lock_guard lock(mutex_);
    for (const Track& track : *editor_.tracks()) {
      if (track.isMuted) continue;
      microphones.push_back({track.id, track.firstFrame(), sounds_.original(track.id)});
      if (!microphones.back().sound) failWithoutAudio(track);
    }
  }
  try {
    const TrackEditor::Changes changes = engine::autoMix(microphones, settings, job);
    // edit() locks mutex_ itself, so it must not be held here. The points go into the tracks as
    // they are now, which keeps edits made during the calculation.
    edit([&](TrackEditor& editor) { editor.setPoints(changes); });
    return true;
  } catch (const CancelledError&) {
    return false;
  }
}

/// What plays, with all that is being tried out. Tracks without their audio are silent.
std::shared_ptr<const MixSound> Multitrack::heardMix() const {
  const TrackList& tracks = editor_.heard();
  const QString& solo = editor_.solo();
  std::vector<MixSound::Part> parts;
  uint64_t frames = playedTrack_ ? 0 : framesOf(tracks);
  for (const Track& track : *tracks) {
    // A track played alone comes before solo, and solo before mute: a muted track is heard when it
    // is the solo one.
    const bool isHeard = playedTrack_     ? track.id == *playedTrack_
                         : solo.isEmpty() ? !track.isMuted
                                          : track.id == solo;
    const auto sound = isHeard ? sounds_.heard(track.id) : nullptr;
    if (!sound) continue;
    parts.push_back({track, sound});
    if (!playedTrack_) continue;
    parts.back().track.offset = 0;
    frames = track.frames;
  }
  // isCompressed() counts muted tracks too: of two tracks with one muted, the other still goes
  // through the compressor.
  return std::make_shared<const MixSound>(std::move(parts), frames, !playedTrack_ && isCompressed(tracks));
}

void Multitrack::play(double position, const std::optional<QString>& id) {
  player_.pause();
  std::unique_lock lock(mutex_);
  if (id && findTrack(editor_.tracks(), *id) == nullptr) throw EngineError("The track is not there");
  // A muted track may lack its audio when the mix is played, but not when it is itself played
  // alone.
  for (const Track& track : *editor_.tracks())
    if ((id ? track.id == *id : !track.isMuted) && !sounds_.heard(track.id)) failWithoutAudio(track);
  if (!id && !effects_->modules()) throw EngineError(kWithoutCompressor);
  playedTrack_ = id;
  const auto mix = heardMix();
  player_.setSound(mix);
  lock.unlock();
  const uint64_t frame = frameAt(position);
  if (mix->frames() == 0) throw EngineError("There is nothing to play");
  player_.playFrom(frame < mix->frames() ? double(frame) : 0);
}

void Multitrack::completeReverb(const Job& render) {
  {
    std::lock_guard lock(mutex_);
    sounds_.retry();
    follow();
    if (sounds_.pending(editor_.tracks()).empty()) return;
  }
  // cancelRender() cancels the job first and then looks at this flag. If it finds the flag unset,
  // the job was already cancelled and the check below sees it. If it finds the flag set, it raises
  // reverbCancellations_. When that happens before the count is read here, the job is cancelled by
  // then too; when it happens after, reduceReverb() finds a count that differs from its argument.
  isRenderWaiting_ = true;
  const auto done = qScopeGuard([&] { isRenderWaiting_ = false; });
  // In this order no cancellation is missed.
  const uint32_t cancellations = reverbCancellations_;
  if (render.isCancelled() || !reduceReverb(cancellations))
    throw CancelledError("Room reverb reduction was cancelled");
  std::lock_guard lock(mutex_);
  for (const auto& [id, message] : sounds_.failures()) {
    const Track* const track = findTrack(editor_.tracks(), id);
    if (track != nullptr && !track->isMuted)
      throw EngineError("The reverb of “" + track->name.toStdString() +
                        "” can't be reduced: " + message.toStdString());
  }
}

void Multitrack::render(const std::filesystem::path& output, Job& job) {
  // This locks mutex_ itself and can take long, so it has to come before the lock.
  completeReverb(job);
  std::unique_lock lock(mutex_);
  const TrackList tracks = editor_.tracks();
  std::vector<MixSound::Part> parts;
  for (const Track& track : *tracks) {
    if (track.isMuted) continue;
    parts.push_back({track, sounds_.heard(track.id)});
    if (!parts.back().sound) failWithoutAudio(track);
  }
  lock.unlock();
  const auto effects = effects_->modules();
  if (!effects) throw EngineError(kWithoutCompressor);
  if (framesOf(tracks) == 0) throw EngineError("There is nothing to mix");
  mixDown(MixSound(std::move(parts), framesOf(tracks), isCompressed(tracks)), effects, output, job);
}

void Multitrack::cancelRender() {
  cancel(Work::Render);
  if (isRenderWaiting_) cancelReverb();
}

void Multitrack::setPeaks(std::shared_ptr<PeakCache> peaks) {
  std::lock_guard lock(mutex_);
  peaks_ = std::move(peaks);
  painter_ = std::make_shared<WaveformPainter>(peaks_);
}

void Multitrack::setWaveformTracks(const QList<QString>& ids) {
  std::lock_guard lock(mutex_);
  QList<QString> known = waveformTracks_;  // Also of tracks that were removed meanwhile.
  for (const Track& track : *editor_.tracks()) known.append(track.id);
  for (const QString& id : std::as_const(known))
    if (!ids.contains(id)) peaks_->forget(id);
  waveformTracks_ = ids;
}

void Multitrack::stopWaveforms() { setWaveformTracks({}); }

std::vector<WaveformSlice> Multitrack::waveform(const QString& id, double start, double end,
                                                uint32_t count) const {
  std::unique_lock lock(mutex_);
  const Track* const track = findTrack(editor_.tracks(), id);
  if (track == nullptr) throw EngineError("The track is not there");
  const Source source = {.id = id, .frames = track->frames, .sound = sounds_.original(id)};
  const auto painter = painter_;
  lock.unlock();
  if (source.sound) return painter->drawSource(source, start, end, count);
  // Its audio is still to come.
  std::vector<WaveformSlice> slices(count, {.status = PeakCache::Status::Pending});
  // From 0 to 10 seconds with 4 slices, they begin at 0, 2.5, 5 and 7.5.
  for (uint32_t i = 0; i < count; ++i) slices[i].seconds = start + (end - start) * i / count;
  return slices;
}

// Takes one pending track per round until none is left. A second caller waits for its turn and
// then finds only what is still to do. The list is asked for anew each round, since tracks and
// levels may change while a piece is being computed.
bool Multitrack::reduceReverb(uint32_t cancellations) {
  std::lock_guard turn(reverbTurn_);
  for (;;) {
    if (reverbCancellations_ != cancellations || Job().isCancelled()) return false;
    std::unique_lock lock(mutex_);
    const auto pending = sounds_.pending(editor_.tracks());
    if (pending.empty()) return true;
    const TrackSounds::Pending& next = pending.front();
    const auto job = std::make_shared<Job>();
    reverbPiece_ = {next.id, next.level, job};
    // cancelReverb() raises the count before it locks mutex_. If it held the lock before this
    // piece was entered, it found no job to cancel, and the count tells of it here.
    if (reverbCancellations_ != cancellations) job->cancel();
    lock.unlock();

    // Counts as failed until the finished file opens with the length of the original.
    QString failure = QStringLiteral("The sound without its reverb can't be read");
    try {
      listening::reduceReverb(listening::RecordedSound(next.original), next.level, next.output, *job);
      if (openWhole(next.output, next.original->frames())) failure.clear();
    } catch (const CancelledError&) {
      failure.clear();  // By cancelReverb(), or because the track has another level now.
    } catch (const EngineException& error) {
      failure = error.message;
    } catch (const std::exception& error) {
      failure = QString::fromLocal8Bit(error.what());
    }
    lock.lock();
    reverbPiece_.reset();
    const Track* const track = findTrack(editor_.tracks(), next.id);
    // A failure at a level that the track no longer has must not mark it as failed.
    const bool isWanted = track != nullptr && track->reverbLevel == next.level;
    if (isWanted && !failure.isEmpty()) sounds_.fail(next.id, failure);
    follow();
  }
}

void Multitrack::cancelReverb() {
  ++reverbCancellations_;
  std::lock_guard lock(mutex_);
  if (reverbPiece_) reverbPiece_->job->cancel();
}

std::optional<Multitrack::ReverbProgress> Multitrack::reverbProgress() const {
  std::lock_guard lock(mutex_);
  if (!reverbPiece_) return std::nullopt;
  return ReverbProgress{reverbPiece_->id, reverbPiece_->job->fraction()};
}

void Multitrack::pruneReverb() const {
  std::lock_guard lock(mutex_);
  sounds_.prune(editor_.tracks());
}

}  // namespace engine
