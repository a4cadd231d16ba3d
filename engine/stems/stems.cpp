/*
 * Renders two layers beside the recorded sounds, separated background and plosive thumps, window
 * by window. setEdit() works out the wanted windows and starts a worker; run() asks next() for the
 * most urgent one, while jobs render theirs through render() on their own threads. Both take a
 * Turn for each window, so one is rendered at a time, and mutex_ is let go meanwhile. A finished
 * window is published by renewLayers() as a new Layers object, so whoever holds the former one can
 * go on reading it.
 */
#include "engine/stems/stems.h"

#include "core/files/files.h"
#include "engine/edit/sound/part_shares.h"
#include "engine/listening/background.h"
#include "engine/listening/noise.h"
#include "engine/listening/plosives.h"
#include "engine/media/engine_error.h"
#include "engine/stems/known_sound.h"

namespace engine {

namespace {

constexpr uint64_t kWindow = LayerFile::kWindow;
constexpr auto kLookAhead = std::chrono::seconds(5);  ///< while something plays
static_assert(kWindow == uint64_t(listening::kWindow));
constexpr uint64_t kSeam = kWindow / 1000;  ///< of a neighbour is heard with a window

/// All sounds but the added music.
std::vector<PlaceRange> soundsWithThumps(const Snapshot& edit) {
  std::vector<PlaceRange> sounds;
  for (uint32_t number = 1; number < edit.material->sourceCount(); ++number) {
    const Source& source = edit.material->source(number);
    const bool isMusic =
        std::ranges::find(edit.mix->music, number, &MusicClip::source) != edit.mix->music.end();
    // A source without sound is left out here, as rangeOf() and the renderers need one.
    if (source.sound && !isMusic) sounds.push_back({placeIn(number, 0), placeIn(number, source.frames)});
  }
  return sounds;
}

/// The separated noise, and the music under voices that was made louder or quieter.
std::vector<PlaceRange> backgroundPlaces(const Snapshot& edit) {
  std::vector<PlaceRange> places, background;
  for (const auto& level : edit.mix->levels.music.all()) places.push_back(level.range);
  for (const PlaceRange& music : changedBackground(places, *edit.parts, edit.mix->levels))
    background.push_back(recorded(music));
  for (const auto& noise : edit.mix->levels.separatedNoise.all()) background.push_back(noise.range);
  return background;
}

// The last window is cut at the sound's end: with windows of 100 frames and a sound of 250, window
// 2 is 200 to 250.
listening::Range rangeOf(size_t window, const Source& source) {
  const auto start = int64_t(window * kWindow);
  return {start, std::min(start + int64_t(kWindow), int64_t(source.sound->frames()))};
}

}  // namespace

// The right to render one window, given in the order in which it was asked for, so neither the
// worker nor a job can starve the other. Ask for it without holding mutex_, and never for a second
// one while holding the first: that would wait for itself.
class Stems::Turn {
 public:
  explicit Turn(Stems& stems) : stems_(stems) {
    std::unique_lock lock(stems_.mutex_);
    // The number is drawn once, when the lambda is made and under the lock. With 3 turns asked and
    // 3 ended, the next caller draws 3 and goes at once; the one after draws 4 and waits until the
    // first is done.
    stems_.turnEnded_.wait(lock, [this, turn = stems_.turnsAsked_++] { return stems_.turnsEnded_ == turn; });
  }
  ~Turn() {
    std::lock_guard lock(stems_.mutex_);
    ++stems_.turnsEnded_;
    // All are woken, since just one of them has the number that is due.
    stems_.turnEnded_.notify_all();
  }
  Turn(const Turn&) = delete;

 private:
  Stems& stems_;
};

void Stems::close() {
  {
    std::lock_guard lock(mutex_);
    isEnding_ = true;
    edit_.reset();
  }
  wake_.notify_all();
  // Joined without the lock, because run() needs it to see that it shall end. A window being
  // rendered is finished first.
  if (worker_.joinable()) worker_.join();
}

void Stems::setVoiceModel(std::filesystem::path path) {
  std::lock_guard lock(mutex_);
  modelPath_ = std::move(path);
  // The next voiceModel() loads the new one. A render under way holds its own reference and ends
  // with the old one.
  model_.reset();
  failure_ = State::Idle;
  wake_.notify_all();
}

std::shared_ptr<const listening::VoiceModel> Stems::voiceModel() {
  std::lock_guard lock(mutex_);
  if (modelPath_.empty())
    throw EngineError("Separating music and noise is not available: its model is not installed");
  // If loading throws, model_ stays empty and the next call tries again.
  if (!model_) model_ = std::make_shared<const listening::VoiceModel>(modelPath_);
  return model_;
}

void Stems::setPaused(bool isPaused) {
  std::lock_guard lock(mutex_);
  isPaused_ = isPaused;
  failure_ = State::Idle;  // The user may have made room on the disk.
  wake_.notify_all();
}

void Stems::follow() {
  std::lock_guard lock(mutex_);
  // A wake-up is lost on a worker that isn't asleep. The flag stays, and makes run() look at the
  // playhead once more before it sleeps.
  isFollowing_ = true;
  wake_.notify_all();
}

void Stems::setEdit(const Snapshot& edit) {
  std::vector<PlaceRange> sounds;
  // The window lists are made before the lock is taken, so nobody waits for a walk through a long
  // edit.
  if (edit.mix->levels.repairsPlosives) sounds = soundsWithThumps(edit);
  Windows soft = softWindows(edit.list);
  std::vector<PlaceRange> background = backgroundPlaces(edit);
  std::lock_guard lock(mutex_);
  // After close() no worker may be started, as nobody would join it.
  if (isEnding_) return;
  soft_ = std::move(soft);
  Windows wanted = soft_;
  background_ = std::move(background);
  for (const PlaceRange& place : background_) add(Kind::Background, place, wanted);
  for (const PlaceRange& sound : sounds) add(Kind::Thumps, sound, wanted);
  // Replaced even when the wanted windows are the same, since a render reads the sounds and the
  // known words from it.
  edit_ = edit;
  if (wanted == wanted_) return;
  wanted_ = std::move(wanted);
  // Other windows may succeed where the last one failed, so the worker tries again.
  failure_ = State::Idle;
  if (!wanted_.empty() && !worker_.joinable()) worker_ = std::thread([this] { run(); });
  wake_.notify_all();
}

std::shared_ptr<const Layers> Stems::layers() const {
  std::lock_guard lock(mutex_);
  return layers_;
}

Stems::Status Stems::status() const {
  std::lock_guard lock(mutex_);
  Status status = {.epoch = epoch_, .reason = reason_};
  // Only the background counts, by frames of the places and not by windows. With windows of 100
  // and a place from 50 to 250, having windows 0 and 1 gives 150 of 200.
  for (const PlaceRange& place : background_) {
    Windows windows;
    add(Kind::Background, place, windows);
    status.total += place.frames();
    for (const Window& window : windows)
      if (has(window)) status.filled += place.within(window.range()).frames();
  }
  // The order decides: nothing to fill would otherwise pass for Complete, and a background that is
  // all there outweighs a failure.
  status.state = modelPath_.empty()              ? State::NoModel
                 : status.total == 0             ? State::Idle
                 : status.filled == status.total ? State::Complete
                 : failure_ != State::Idle       ? failure_
                 : isPaused_                     ? State::Idle
                                                 : State::Filling;
  return status;
}

std::vector<PlaceRange> Stems::covered() const {
  std::lock_guard lock(mutex_);
  std::vector<PlaceRange> covered;
  for (const Window& window : wanted_) {
    if (window.kind != Kind::Background || !has(window)) continue;
    for (const PlaceRange& place : background_)
      if (const PlaceRange part = place.within(window.range()); part.frames() > 0) covered.push_back(part);
  }
  return covered;
}

std::vector<PlaceRange> Stems::missing(std::span<const PlaceRange> places, Kind kind) const {
  Windows windows;
  for (const PlaceRange& range : places) add(kind, range, windows);
  std::lock_guard lock(mutex_);
  std::vector<PlaceRange> missing;
  // Whole windows are given, so they can reach beyond the places asked for.
  for (const Window& window : windows)
    if (!has(window)) missing.push_back(window.range());
  return missing;
}

uint64_t Stems::request(std::span<const PlaceRange> places) {
  Windows windows;
  for (const PlaceRange& range : places) add(Kind::Background, range, windows);
  std::lock_guard lock(mutex_);
  requests_.push_back(std::move(windows));
  wake_.notify_all();
  // The ticket is the index in requests_, from which nothing is taken away, so it stays valid.
  return requests_.size() - 1;
}

bool Stems::isReady(uint64_t ticket) const {
  std::lock_guard lock(mutex_);
  // An unknown ticket counts as ready, so that nobody waits for it forever.
  return ticket >= requests_.size() || haveAll(requests_[ticket]);
}

// Adds each window the range touches: with windows of 100 frames, 150 to 310 gives 1, 2 and 3, and
// an empty range gives none. The range must lie in one sound, as only its start tells the source.
void Stems::add(Kind kind, PlaceRange places, Windows& windows) {
  places = recorded(places);
  const uint32_t source = sourceOf(places.start);
  const SoundPlace sound = placeIn(source, 0);
  for (size_t i = (places.start - sound) / kWindow;
       places.start < places.end && sound + i * kWindow < places.end; ++i)
    windows.insert({kind, source, i});
}

// The caller holds mutex_. Once a sound has its file, a window beyond the end counts as there,
// since render() has nothing to do for it.
bool Stems::has(const Window& window) const {
  const auto file = files_.find({window.kind, window.source});
  return file != files_.end() && (window.index >= file->second->windows() || file->second->has(window.index));
}

bool Stems::haveAll(const Windows& windows) const {
  return std::ranges::all_of(windows, [this](const Window& window) { return has(window); });
}

Stems::Windows Stems::softWindows(const EditList& list) {
  Windows windows;
  if (!list.hasSoft()) return windows;
  PlaceRange last;
  for (const EditList::Entry& entry : list.entries()) {
    if (!entry.leaf->hasSoft) continue;
    for (const Unit& unit : entry.leaf->units) {
      if (!unit.isSoft) continue;
      for (const Unit& piece : unit.sounds()) {
        const PlaceRange sound = recorded(soundOf(piece));
        // Neighbouring units mostly share a window. With windows of 100, a unit at 120 to 150 sets
        // `last` to 100 to 200, and one at 150 to 190 is passed over; one at 190 to 210 still goes
        // to add().
        if (sound.start >= last.start && sound.end <= last.end) continue;
        add(Kind::Thumps, sound, windows);
        // The low 32 bits of a place are the frame in its sound.
        last = Window{Kind::Thumps, sourceOf(sound.start), (sound.start & UINT32_MAX) / kWindow}.range();
      }
    }
  }
  return windows;
}

Stems::Windows Stems::heardIn(const Snapshot& edit, const Windows& soft, std::span<const PlaceRange> places) {
  Windows windows, thumps;
  for (const PlaceRange& part : changedBackground(places, *edit.parts, edit.mix->levels))
    add(Kind::Background, part, windows);
  // Thumps matter everywhere when plosives are repaired, and otherwise only in the windows that
  // soft units need.
  if (!edit.mix->levels.repairsPlosives && soft.empty()) return windows;
  for (const PlaceRange& place : places) add(Kind::Thumps, place, thumps);
  for (const Window& window : thumps)
    if (edit.mix->levels.repairsPlosives || soft.contains(window)) windows.insert(window);
  return windows;
}

// Picks in three steps: what is about to be heard, then the requests in their order, then the rest
// of the wanted windows. The caller holds mutex_ and has made sure that there is an edit.
std::optional<Stems::Window> Stems::next(std::optional<SoundPlace> playhead,
                                         std::span<const PlaceRange> ahead) const {
  const auto isMissing = [this](const Window& window) {
    // Without a model a background window would only fail, so it isn't offered. Thumps need none.
    return !has(window) && (window.kind == Kind::Thumps || !modelPath_.empty());
  };
  // Place by place, so that what is heard first is also rendered first; one common set would be
  // sorted by source and index. A pause doesn't hold this back.
  for (const PlaceRange& place : ahead) {
    const Windows windows = heardIn(*edit_, soft_, {&place, 1});
    const auto heard = std::ranges::find_if(windows, isMissing);
    if (heard != windows.end()) return *heard;
  }
  if (isPaused_) return std::nullopt;
  for (const Windows& windows : requests_) {
    const auto requested = std::ranges::find_if(
        windows, [&](const Window& window) { return wanted_.contains(window) && isMissing(window); });
    if (requested != windows.end()) return *requested;
  }
  // What is heard now comes first, then what follows, and in the end what lies before.
  std::optional<Window> best;
  uint64_t bestDistance = 0;
  for (const Window& window : wanted_) {
    if (!isMissing(window)) continue;
    // Measured to a window's last frame, so the one under the playhead comes first. With windows
    // of 100 and the playhead at 250, the last frames 299 and 399 are 49 and 149 away, while 99
    // and 199 wrap to huge numbers: the order is 2, 3, 0, 1.
    const SoundPlace last = window.range().end - 1;
    const uint64_t distance = last - playhead.value_or(0);  // Wraps around.
    if (best && distance >= bestDistance) continue;
    best = window;
    bestDistance = distance;
  }
  return best;
}

// The caller holds mutex_. The published object is replaced, not changed, and the new epoch tells
// status() readers that there is something new.
void Stems::renewLayers() {
  auto layers = std::make_shared<Layers>();
  for (const auto& [place, file] : files_)
    (place.first == Kind::Background ? layers->background : layers->thumps)
        .emplace(place.second, Layer(file));
  layers_ = std::move(layers);
  ++epoch_;
}

void Stems::run() {
  std::optional<listening::KeptMemory> memory;  // between two windows that follow each other
  std::unique_lock lock(mutex_);
  while (!isEnding_) {
    // The listener is asked without the lock, so a slow answer holds up nobody else.
    lock.unlock();
    const auto playhead = listener_.playhead();
    const auto ahead = listener_.ahead();
    lock.lock();
    // After a failure nothing is tried until setEdit(), setPaused() or setVoiceModel() clears it;
    // otherwise the same window would fail over and over.
    const auto window = failure_ != State::Idle || !edit_ ? std::nullopt : next(playhead, ahead);
    if (isEnding_) return;
    if (!window) {
      if (std::exchange(isFollowing_, false)) continue;
      // The memory is worth holding only from one window to the next, not through a sleep.
      memory.reset();
      // While something lies ahead, new places move into reach without anyone calling, so the
      // worker looks again by itself. Waking for no reason does no harm: the loop just starts
      // over.
      if (ahead.empty()) {
        wake_.wait(lock);
      } else {
        wake_.wait_for(lock, kLookAhead);
      }
      continue;
    }
    // A copy, as setEdit() can replace edit_ during the render.
    const Snapshot edit = *edit_;
    lock.unlock();
    if (!memory) memory.emplace();
    State failure = State::Idle;
    std::string reason;
    try {
      {
        // The turn ends before the listener is told, so it doesn't keep the next one waiting.
        const Turn turn(*this);
        render(*window, edit);
      }
      listener_.changed();
    } catch (const DiskFullError& error) {
      failure = State::DiskFull;
      reason = error.message.toStdString();
    } catch (const std::exception& error) {
      failure = State::Failed;
      reason = error.what();
    }
    lock.lock();
    failure_ = failure;
    reason_ = reason;
  }
}

// A new file isn't entered in files_ here; render() does that once a window is written. The turn
// keeps two threads from making a file for the same sound.
std::shared_ptr<LayerFile> Stems::fileOf(const Window& window, uint64_t frames) {
  {
    std::lock_guard lock(mutex_);
    const auto known = files_.find({window.kind, window.source});
    if (known != files_.end()) return known->second;
  }
  return std::make_shared<LayerFile>(folder_, frames);
}

listening::Samples Stems::thumpsOf(const Window& window, const Source& source) {
  const uint64_t frames = source.sound->frames();
  // keptThumps_ is used without mutex_: the caller's turn guards it.
  auto kept = keptThumps_.find(window.source);
  if (kept == keptThumps_.end()) {
    // Its id and a dot come first: by them the application deletes what belongs to a sound.
    const auto path =
        isSafeId(source.id) ? folder_ / (source.id.toStdString() + ".thumps") : std::filesystem::path();
    kept = keptThumps_.emplace(std::piecewise_construct, std::tuple(window.source), std::tuple(path, frames))
               .first;
  }
  if (auto known = kept->second.read(window.index)) return std::move(*known);
  listening::Samples samples =
      listening::plosiveLayer(listening::RecordedSound(source.sound), rangeOf(window.index, source));
  kept->second.keep(window.index, samples);
  return samples;
}

// Renders a window together with a short seam of each neighbour that is already there, then fits
// its edges to them. `own` and `end` bound the window itself within the samples, in frames.
listening::Samples Stems::backgroundOf(const Window& window, const Snapshot& edit, const LayerFile& file) {
  const Source& source = edit.material->source(window.source);
  const listening::Range range = rangeOf(window.index, source);
  const bool hasBefore = window.index > 0 && file.has(window.index - 1);
  // The sound's last window can be shorter than a seam, and then there isn't enough of it to
  // compare with.
  const bool hasBehind = window.index + 1 < file.windows() && file.has(window.index + 1) &&
                         file.framesOf(window.index + 1) >= kSeam;
  const size_t own = hasBefore ? kSeam : 0, end = own + size_t(range.frames());
  const listening::Range heard = {range.start - int64_t(own), range.end + int64_t(hasBehind ? kSeam : 0)};
  listening::Samples samples = listening::backgroundLayer(listening::RecordedSound(source.sound), heard,
                                                          knownOf(edit, window.source), *voiceModel());

  // Each window is judged by itself. What its neighbour has otherwise beside their border fades out on this
  // side of it, mirrored: else the layer would jump there, and click.
  const auto join = [&](size_t border, size_t first) {
    std::vector<float> other(kSeam * kWorkingChannels);
    file.read(other.data(), uint64_t(heard.start) + first, kSeam);
    for (size_t i = 0; i < other.size(); ++i) {
      const size_t frame = first + i / kWorkingChannels, channel = i % kWorkingChannels;
      // The frame as far inside the border as `frame` is outside: with the border at 10, frame 7
      // maps to 12.
      const size_t inside = 2 * border - 1 - frame;
      // A window shorter than the seam has no frame for some of the mirrored ones.
      if (inside < own || inside >= end) continue;
      // With a seam of 100 frames the share falls from 0.995 beside the border to 0.005 at the far
      // end.
      const float share = 1 - std::abs(float(frame) + 0.5f - float(border)) / float(kSeam);
      samples[inside * kWorkingChannels + channel] +=
          share * (other[i] - samples[frame * kWorkingChannels + channel]);
    }
  };
  if (hasBefore) join(own, 0);
  if (hasBehind) join(end, end);
  // The seam behind is cut off first, while `end` still counts from the seam before.
  samples.resize(end * kWorkingChannels);
  samples.erase(samples.begin(), samples.begin() + ptrdiff_t(own * kWorkingChannels));
  return samples;
}

// Needs a turn, and mutex_ not held, as it is taken in here.
void Stems::render(const Window& window, const Snapshot& edit) {
  const Source& source = edit.material->source(window.source);
  if (!source.sound) throw EngineError("A sound is missing");
  const std::shared_ptr<LayerFile> file = fileOf(window, source.sound->frames());
  // Someone else may have rendered it while this thread waited for its turn.
  if (window.index >= file->windows() || file->has(window.index)) return;
  listening::Samples samples =
      window.kind == Kind::Background ? backgroundOf(window, edit, *file) : thumpsOf(window, source);
  file->write(window.index, samples.data());
  listening::KeptMemory::giveBack(std::move(samples));

  std::lock_guard lock(mutex_);
  // Entered only after the write, so a failed first window leaves no file behind in files_.
  files_[{window.kind, window.source}] = file;
  renewLayers();
}

void Stems::render(Kind kind, const Snapshot& edit, std::span<const PlaceRange> places, Job& job,
                   const char* cancelled) {
  Windows windows;
  for (const PlaceRange& range : places) add(kind, range, windows);
  render(windows, edit, job, cancelled);
}

void Stems::render(const Windows& windows, const Snapshot& edit, Job& job, const char* cancelled) {
  const listening::KeptMemory memory;
  for (const Window& window : windows) {
    job.throwIfCancelled(cancelled);
    {
      std::lock_guard lock(mutex_);
      // Looked up before a turn is asked for, so windows that are there cost no waiting. They
      // don't advance the job either.
      if (has(window)) continue;
    }
    const Turn turn(*this);
    // The wait for the turn can be long, and the job may have been cancelled in it.
    job.throwIfCancelled(cancelled);
    render(window, edit);
    job.advance(kWindow);
  }
}

void Stems::renderThumps(Snapshot edit, Job& job, const char* cancelled) {
  const std::vector<PlaceRange> sounds = soundsWithThumps(edit);
  uint64_t total = 0;
  for (const PlaceRange& sound : sounds) total += sound.frames();
  job.expect(total);
  render(Kind::Thumps, edit, sounds, job, cancelled);
  job.throwIfCancelled(cancelled);
  // The steps needn't add up to the total: a sound of 250 frames expects 250, but three windows of
  // 100 advance it by 300, and windows already there by nothing.
  job.finish();
}

Snapshot Stems::complete(Snapshot edit, uint64_t from, uint64_t to, Job& job, const char* cancelled) {
  const Windows windows = heardIn(edit, softWindows(edit.list), placesBetween(edit.list, from, to));
  // An export then goes over the sound up to three times: what it expects must not bring its progress back.
  uint64_t total = 3 * (to - std::min(from, to));
  {
    std::lock_guard lock(mutex_);
    // Only missing windows are counted, to match what render() advances by.
    total += kWindow *
             uint64_t(std::ranges::count_if(windows, [this](const Window& window) { return !has(window); }));
  }
  job.expect(total);
  render(windows, edit, job, cancelled);
  // Taken after the render, so the snapshot carries the new windows and isn't touched by later
  // renewals.
  edit.layers = layers();
  return edit;
}

// Tells from a sample of the windows whether background can be heard in the places. It stops at
// the first window after which the meter hears some, so a noisy sound costs little; the windows
// rendered for it stay in the layer.
bool Stems::hearsBackground(const Snapshot& edit, std::span<const PlaceRange> places, Job& job) {
  constexpr size_t kMostWindows = 6;
  Windows windows;
  for (const PlaceRange& range : places) add(Kind::Background, range, windows);
  std::vector<Window> all(windows.begin(), windows.end());
  // From the playhead on: so its window is there when the noise's level is moved.
  const SoundPlace playhead = recorded(listener_.playhead().value_or(0));
  // If the playhead lies in none of them, find_if gives the end and the order stays as it is.
  std::ranges::rotate(all, std::ranges::find_if(all, [=](const Window& window) {
                        return window.range().start <= playhead && playhead < window.range().end;
                      }));
  // Rounded up, so at most six are taken: 20 windows give a stride of 4 and windows 0, 4, 8, 12
  // and 16. With no windows it is 0, but then the loop doesn't run.
  const size_t stride = (all.size() + kMostWindows - 1) / kMostWindows;
  listening::NoiseMeter meter;
  for (size_t i = 0; i < all.size(); i += stride) {
    const Window& window = all[i];
    std::vector<PlaceRange> parts;
    for (const PlaceRange& place : places) parts.push_back(recorded(place).within(window.range()));
    // Places that don't touch this window, such as those in other sounds, leave empty parts.
    std::erase_if(parts, [](const PlaceRange& part) { return part.frames() == 0; });
    render(Kind::Background, edit, parts, job, "Cancelled");
    const auto layers = this->layers();  // The worker renews them at any time.
    const Layer& layer = layers->background.at(window.source);
    const auto& sound = edit.material->source(window.source).sound;
    for (const PlaceRange& part : parts) {
      const uint64_t start = part.start - placeIn(window.source, 0);
      listening::Samples all(part.frames() * kWorkingChannels), background(all.size());
      sound->readSamples(all.data(), start, part.frames());
      layer.read(background.data(), start, part.frames());
      // The meter adds up over all windows so far, so the answer rests on more sound with each of
      // them.
      meter.add(all, background);
    }
    if (meter.levels().isHeard()) return true;
  }
  return false;
}

}  // namespace engine
