/*
 * Turns a stretch of time into equal slices, each with the lowest and highest amplitude found in
 * it. For an edit, a Drawing walks through the entries, their leaves and units: begin finds the
 * place, then draw is called for one slice after the other and goes on where the last one stopped.
 * Whole units take their peaks from leaves_, which the painter keeps between calls under its
 * mutex, and runs of them are passed as bundles. Cut units, and those with several levels, are
 * looked up in the peaks of their sound.
 */
#include "engine/edit/sound/waveform.h"

#include <algorithm>
#include <cmath>

#include "engine/edit/sound/part_shares.h"

namespace engine {

namespace {

constexpr size_t kForgottenLeaves = 256;  ///< kept before those that no edit uses any more are dropped
constexpr size_t kBundleUnits = 16;

// With the unit's own gain, but without that of its speaker, which add() applies. Nothing is
// clamped: a loud unit can go beyond 1.
double amplitudeOf(int16_t sample, const Unit& unit) {
  return sample * double(factorOf(unit.gainDb)) / 32768;
}

// Clamped before the conversion, since a float outside the range of int16_t has no defined result
// there: 20000 at a factor of 2 becomes 32767.
Peak amplified(Peak peak, float factor) {
  const auto sample = [=](int16_t value) {
    return int16_t(std::clamp(float(value) * factor, -32768.f, 32767.f));
  };
  return {sample(peak.low), sample(peak.high)};
}

/// What a lengthened pause repeats, without reading the sound for it as its player does: about the room.
Peak quietestIn(const Peaks& peaks, const WavReader& sound, uint64_t start, uint64_t end) {
  // Compares windows of a tenth of a second. The first may be cut short by the end; a rest at the
  // end that doesn't fill a window is left out, so 0.25 s are judged by two windows.
  constexpr uint64_t kStep = kWorkingRate / 10;
  Peak quietest = peaks.between(sound, start, std::min(start + kStep, end));
  for (start += kStep; start + kStep <= end; start += kStep) {
    const Peak peak = peaks.between(sound, start, start + kStep);
    if (peak.high - peak.low < quietest.high - quietest.low) quietest = peak;
  }
  return quietest;
}

// Goes by the order in which Status declares its values: the greater one counts as the worse.
PeakCache::Status worse(PeakCache::Status a, PeakCache::Status b) { return std::max(a, b); }

}  // namespace

/// Walks over the units of an edit, slice after slice.
class WaveformPainter::Drawing {
 public:
  Drawing(WaveformPainter& painter, const Snapshot& snapshot)
      : painter_(painter), snapshot_(snapshot), entries_(snapshot.list.entries()) {
    // Speakers without a gain in the mix keep the factor 1.
    speakerFactors_.resize(snapshot.material->speakerCount(), 1);
    for (const auto& [speaker, gain] : snapshot.mix->speakerDb) speakerFactors_[speaker] = factorOf(gain);
    const BreathMix& breaths = *snapshot.mix->breaths;
    const PartLevels& levels = snapshot.mix->levels;
    // Gains of speakers alone don't count, as a bundle has one speaker and add() applies them to
    // it as a whole. With wordless parts they do: addPart() takes these out of their speaker's
    // gain, which a bundle can't.
    isLevelled_ = snapshot.mix->words || !levels.speech.isEmpty() || !levels.music.isEmpty() ||
                  (!snapshot.mix->speakerDb.empty() && !snapshot.parts->wordless.isEmpty()) ||
                  (!snapshot.breaths->empty() && (breaths.gainDb != 0 || !breaths.treatments.empty()));
  }

  void begin(uint64_t frame) {
    // The last entry that begins at or before the frame: with entries at 0, 1000 and 2500, frame
    // 1200 finds the one at 2500 and steps back to that at 1000. Units before the frame are passed
    // by draw().
    const auto after = std::ranges::upper_bound(entries_, frame, {}, &EditList::Entry::firstFrame);
    entry_ = after == entries_.begin() ? 0 : size_t(after - entries_.begin()) - 1;
    unit_ = 0;
    unitStart_ = entry_ < entries_.size() ? entries_[entry_].firstFrame : 0;
    leafPeaks_ = nullptr;
  }

  /// The slice from `from` up to `to`. Slices come in their order.
  void draw(uint64_t from, uint64_t to, WaveformSlice& slice) {
    // The first amplitude then replaces the zeros of the slice. Otherwise a slice that lies wholly
    // above zero would reach down to it.
    isSliceEmpty_ = true;
    while (entry_ < entries_.size() && unitStart_ < to) {
      const auto& leaf = entries_[entry_].leaf;
      if (unit_ == leaf->units.size()) {
        // The peaks belong to the leaf that ends here, so they go with it.
        ++entry_;
        unit_ = 0;
        leafPeaks_ = nullptr;
        continue;
      }
      // Only from a unit that begins within the slice; one that began earlier has to be cut.
      if (unitStart_ >= from && addBundle(*leaf, to, slice)) continue;
      const uint64_t unitEnd = unitStart_ + leaf->units[unit_].heardFrames();
      if (unitEnd > from)
        addUnit(leaf, std::max(from, unitStart_) - unitStart_, std::min(to, unitEnd) - unitStart_, slice);
      // The unit reaches into the next slice and stays the current one. Of a unit with 2400 frames
      // and slices of 1000, the first two return here and the third moves on.
      if (unitEnd > to) return;
      unitStart_ = unitEnd;
      ++unit_;
    }
  }

 private:
  /// Passes a whole bundle, if one begins here and ends within the slice.
  bool addBundle(const EditList::Leaf& leaf, uint64_t to, WaveformSlice& slice) {
    if (leafPeaks_ == nullptr || isLevelled_) return false;
    const Bundle& bundle = leafPeaks_->bundles[leafPeaks_->bundleOf[unit_]];
    // Entered in its middle, a bundle can't be used: its units are then drawn one by one until the
    // next bundle begins.
    if (bundle.first != unit_ || unitStart_ + bundle.frames > to) return false;
    // Without frames, low and high still hold the infinities they began with.
    if (bundle.frames > 0) add(bundle.low, bundle.high, leaf.units[unit_].speaker, slice);
    unitStart_ += bundle.frames;
    unit_ += bundle.units;
    return true;
  }

  void addUnit(const std::shared_ptr<const EditList::Leaf>& leaf, uint64_t from, uint64_t to,
               WaveformSlice& slice) {
    if (from == to) return;
    const Unit& unit = leaf->units[unit_];
    if (!unit.isOneStretch()) {
      // Pieces are copies cut to the range, so each is drawn from 0 to its own end, and addPart()
      // never takes one for a whole unit of the leaf.
      for (const Unit& part : partsOf(unit, uint32_t(from), uint32_t(to - from)))
        addPart(leaf, part, 0, part.frames, slice);
    } else {
      addPart(leaf, unit, from, to, slice);
    }
  }

  void addPart(const std::shared_ptr<const EditList::Leaf>& leaf, const Unit& unit, uint64_t from,
               uint64_t to, WaveformSlice& slice) {
    const uint16_t speaker = isMusicClip(unit, *snapshot_.parts) ? uint16_t(0) : unit.speaker;
    forEachLevel(unit, from, to, [&](uint64_t first, uint64_t last, double factor) {
      // Only an uncut unit of the leaf itself, at one level throughout, may use the remembered
      // peak; hence the comparison of addresses.
      const bool isWhole = &unit == &leaf->units[unit_] && first == 0 && last == unit.frames;
      // Asked for only now, so that a view of a few frames doesn't compute the whole leaf. If one
      // sound of the leaf isn't ready this stays null, and each unit is tried on its own.
      if (isWhole && leafPeaks_ == nullptr) leafPeaks_ = peaksOf(leaf);
      const auto peak =
          isWhole && leafPeaks_ != nullptr ? leafPeaks_->units[unit_] : peakOf(unit, first, last);
      if (peak) {
        add(amplitudeOf(peak->low, unit) * factor, amplitudeOf(peak->high, unit) * factor, speaker, slice);
      } else {
        slice.status = worse(slice.status, sourceOf(unit).status);
      }
    });
  }

  /// Calls use(from, to, factor) for the parts of a unit that are equally loud: some of the speech and of the
  /// music has a level of its own, and so have breaths.
  template <class Use>
  void forEachLevel(const Unit& unit, uint64_t from, uint64_t to, Use use) {
    if (!isLevelled_) return use(from, to, 1.0);
    const SoundPlace start = placeAt(unit, from);
    // Holds at least one place, also when both ends fall on the same one.
    const PlaceRange sound = {start, std::max(start + 1, placeAt(unit, to))};
    borders_ = {sound.start, sound.end};
    const auto addBorders = [&](PlaceRange range) {
      for (const SoundPlace border : {range.start, range.end})
        if (border > sound.start && border < sound.end) borders_.push_back(border);
    };
    const std::vector<SharesStretch> shares = sharesIn(sound, *snapshot_.parts, snapshot_.mix->levels);
    for (const SharesStretch& stretch : shares) addBorders(stretch.range);
    const std::span<const Breath> breaths = breathsIn(*snapshot_.breaths, unit);
    for (const Breath& breath : breaths)
      addBorders({placeIn(unit.source, breath.start), placeIn(unit.source, breath.end)});
    std::ranges::sort(borders_);
    const float wordDb = snapshot_.mix->words ? snapshot_.mix->words->gainOf(unit) : 0;
    // Moves only forward, as the borders are sorted too. The shares have to reach the last border,
    // since the loop below doesn't look for their end.
    auto share = shares.begin();
    for (size_t i = 0; i + 1 < borders_.size(); ++i) {
      // The outer ends are taken as they were given, so that converting places to frames and back
      // can't lose a frame there. Borders that coincide give an empty part, which is skipped.
      const uint64_t first = i == 0 ? from : framesTo(unit, borders_[i]);
      const uint64_t last = i + 2 == borders_.size() ? to : framesTo(unit, borders_[i + 1]);
      if (first >= last) continue;
      while (share->range.end <= borders_[i]) ++share;
      // Where the level changes along a stretch, its louder end counts for all of it.
      const float level = std::max(share->from.sound, share->to.sound);
      float gainDb = wordDb;
      for (const Breath& breath : breaths) {
        // The ends of breaths are borders, so a breath that holds the start of this part holds all
        // of it.
        if (placeIn(unit.source, breath.start) <= borders_[i] &&
            placeIn(unit.source, breath.end) > borders_[i])
          gainDb += snapshot_.mix->breaths->gainOf(unit.source, breath);
      }
      use(first, last, level * factorOf(gainDb));
    }
  }

  void add(double low, double high, uint16_t speaker, WaveformSlice& slice) {
    const double factor = speakerFactors_[speaker];
    slice.low = isSliceEmpty_ ? low * factor : std::min(slice.low, low * factor);
    slice.high = isSliceEmpty_ ? high * factor : std::max(slice.high, high * factor);
    isSliceEmpty_ = false;
  }

  /// Asked for once in each drawing.
  const PeakCache::Entry& sourceOf(const Unit& unit) {
    const uint32_t sound = soundNumber(unit.source);
    // Growing moves the entries: a reference from an earlier call must no longer be in use.
    if (sound >= sources_.size()) sources_.resize(sound + 1);
    auto& source = sources_[sound];
    if (!source) source = painter_.peaksOf(snapshot_.material->source(unit.source));
    return *source;
  }

  /// None while the sound's peaks aren't known.
  std::optional<Peak> peakOf(const Unit& unit, uint64_t from, uint64_t to) {
    if (!unit.isOneStretch() && from < to) {
      Peak whole;
      for (const Unit& part : partsOf(unit, uint32_t(from), uint32_t(to - from))) {
        const auto peak = peakOf(part, 0, part.frames);
        if (!peak) return std::nullopt;
        // The result leaves out the gain of the unit, which amplitudeOf() adds later. A piece at
        // -6 dB in a unit at 2 dB is therefore taken at -8 dB.
        whole.add(amplified(*peak, factorOf(part.gainDb - unit.gainDb)));
      }
      return whole;
    }
    const uint64_t recorded = unit.recordedFrames();
    if (unit.source == 0) return Peak{0, 0};
    const PeakCache::Entry& entry = sourceOf(unit);
    if (entry.status != PeakCache::Status::Ready) return std::nullopt;
    const Source& source = snapshot_.material->source(unit.source);
    const uint64_t first = unit.pace().recorded(unit.start + from),
                   last = unit.pace().recorded(unit.start + std::min(to, recorded));
    // Beyond the recorded frames lies what was added to a pause. With 48000 recorded, 40000 to
    // 60000 reads only up to 48000, and 50000 to 60000 shows the quietest tenth of a second.
    const Peak peak = from >= recorded
                          ? quietestIn(*entry.peaks, *source.sound, unit.soundStart(), unit.soundEnd())
                          : entry.peaks->between(*source.sound, first, std::max(first + 1, last));
    return amplified(peak, factorOf(source.gainDb));
  }

  /// Null while the peaks of any of its sounds aren't known.
  const LeafPeaks* peaksOf(const std::shared_ptr<const EditList::Leaf>& leaf) {
    const auto known = painter_.leaves_.find(leaf.get());
    if (known != painter_.leaves_.end()) return &known->second;
    LeafPeaks peaks = {.leaf = leaf};
    for (const Unit& unit : leaf->units) {
      const auto peak = peakOf(unit, 0, unit.frames);
      // Nothing is remembered, so a later drawing tries again.
      if (!peak) return nullptr;
      peaks.units.push_back(*peak);
    }
    bundle(peaks);
    // The map may grow without moving its elements, so the pointer holds while the drawing lasts.
    // The element owns its leaf, whose address thus can't pass to another one.
    return &painter_.leaves_.emplace(leaf.get(), std::move(peaks)).first->second;
  }

  // A new bundle begins at a change of speaker or after kBundleUnits: 20 units of one speaker and
  // 3 of the next make bundles of 16, 4 and 3.
  static void bundle(LeafPeaks& peaks) {
    const std::vector<Unit>& units = peaks.leaf->units;
    for (size_t i = 0; i < units.size(); ++i) {
      if (i == 0 || units[i].speaker != units[i - 1].speaker || peaks.bundles.back().units == kBundleUnits)
        peaks.bundles.push_back({.first = i, .low = HUGE_VAL, .high = -HUGE_VAL});
      peaks.bundleOf.push_back(uint16_t(peaks.bundles.size() - 1));
      Bundle& bundle = peaks.bundles.back();
      ++bundle.units;
      // A unit that isn't heard is still counted, so that passing the bundle moves past it, but it
      // adds neither time nor amplitude.
      if (units[i].heardFrames() == 0) continue;
      bundle.frames += units[i].frames;
      bundle.low = std::min(bundle.low, amplitudeOf(peaks.units[i].low, units[i]));
      bundle.high = std::max(bundle.high, amplitudeOf(peaks.units[i].high, units[i]));
    }
  }

  WaveformPainter& painter_;
  const Snapshot& snapshot_;
  const std::vector<EditList::Entry>& entries_;
  std::vector<float> speakerFactors_;
  std::vector<std::optional<PeakCache::Entry>> sources_;  ///< by number
  size_t entry_ = 0;
  size_t unit_ = 0;
  // Where unit_ begins in the edit, in frames.
  uint64_t unitStart_ = 0;
  const LeafPeaks* leafPeaks_ = nullptr;
  bool isSliceEmpty_ = true;
  bool isLevelled_ = false;  ///< not every unit is equally loud all through
  // A member so that its memory is used again. What forEachLevel() calls must not call it in turn.
  std::vector<SoundPlace> borders_;
};

std::vector<WaveformSlice> WaveformPainter::draw(const Snapshot& snapshot, double start, double end,
                                                 uint32_t count) {
  std::vector<WaveformSlice> slices(count);
  const double width = std::max(0.0, end - start) / std::max(1u, count);
  // Held to the end, since the drawing adds to leaves_ and keeps pointers into it.
  std::lock_guard lock(mutex_);
  Drawing drawing(*this, snapshot);
  drawing.begin(frameAt(start));
  for (uint32_t i = 0; i < count; ++i) {
    slices[i].seconds = start + i * width;
    const uint64_t from = frameAt(slices[i].seconds);
    // At least one frame, however far the view is zoomed in.
    drawing.draw(from, std::max(from + 1, frameAt(slices[i].seconds + width)), slices[i]);
  }
  if (leaves_.size() > snapshot.list.entries().size() + kForgottenLeaves) {
    // A count of 1 means that only this table still holds the leaf. With 100 entries the search
    // begins at 357 leaves.
    std::erase_if(leaves_, [](const auto& entry) { return entry.second.leaf.use_count() == 1; });
  }
  return slices;
}

std::vector<WaveformSlice> WaveformPainter::drawSource(const Source& source, double start, double end,
                                                       uint32_t count) {
  std::vector<WaveformSlice> slices(count);
  const PeakCache::Entry entry = peaksOf(source);
  const double width = std::max(0.0, end - start) / std::max(1u, count);
  for (uint32_t i = 0; i < count; ++i) {
    slices[i].seconds = start + i * width;
    const uint64_t from = frameAt(slices[i].seconds);
    // Past its end the sound is silent and ready, whatever the state of its peaks.
    if (from >= source.frames) continue;
    slices[i].status = entry.status;
    if (entry.status != PeakCache::Status::Ready) continue;
    const uint64_t to = frameAt(slices[i].seconds + width);
    const Peak peak = entry.peaks->between(*source.sound, from, std::max(from + 1, to));
    slices[i].low = peak.low / 32768.0;
    slices[i].high = peak.high / 32768.0;
  }
  return slices;
}

void WaveformPainter::forget() {
  std::lock_guard lock(mutex_);
  leaves_.clear();
  peaks_->forget();
}

PeakCache::Entry WaveformPainter::peaksOf(const Source& source) {
  // A source without a sound fails here, and the cache isn't asked.
  return source.sound ? peaks_->find(source.id, source.sound)
                      : PeakCache::Entry{PeakCache::Status::Failed, {}};
}

std::vector<WaveformSlice> drawNoise(const Snapshot& snapshot, const PartClip& clip, double start, double end,
                                     uint32_t count) {
  std::vector<WaveformSlice> slices(count);
  const double width = std::max(0.0, end - start) / std::max(1u, count);
  for (uint32_t i = 0; i < count; ++i) {
    WaveformSlice& slice = slices[i];
    slice.seconds = start + i * width;
    const uint64_t from = std::max(clip.start, frameAt(slice.seconds));
    // For a slice outside the clip this lies before `from`: with a clip that ends at 1000, a slice
    // from 1500 gets 1500 and 1000, which the loop below turns into an empty range.
    const uint64_t to = std::min(clip.end, std::max(from + 1, frameAt(slice.seconds + width)));
    Peak peak;
    for (const PlaceRange& place : placesBetween(snapshot.list, from, std::max(from, to))) {
      const SoundPlace sound = placeIn(sourceOf(place.start), 0);
      const uint32_t number = soundNumber(sourceOf(place.start));
      const Layer* const layer = snapshot.layers ? snapshot.layers->backgroundOf(number) : nullptr;
      // A place that is rendered only in part counts as pending; the others in the slice still
      // show.
      if (layer != nullptr && layer->covers(place.start - sound, place.end - sound)) {
        peak.add(layer->file().peakOf(place.start - sound, place.end - sound));
      } else {
        slice.status = PeakCache::Status::Pending;
      }
    }
    // No place added anything, so the slice keeps its zeros.
    if (peak.low > peak.high) continue;
    slice.low = peak.low / 32768.0;
    slice.high = peak.high / 32768.0;
  }
  return slices;
}

}  // namespace engine
