/*
 * Draws sound as a row of slices, each with the lowest and highest sample in its stretch of time.
 * For an edit, draw() sends a Drawing over the list from front to back: begin() finds the place,
 * and each slice goes on where the one before it stopped. Units that lie wholly in a slice use
 * peaks kept by leaf in leaves_, while parts of units are measured through the PeakCache. What
 * isn't Ready leaves its status in the slice instead. drawSource() asks the PeakCache directly and
 * doesn't touch leaves_.
 */
#include "engine/edit/waveform.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr size_t kForgottenLeaves = 256;  ///< kept before those that no edit uses any more are dropped

// Relies on the order in which Status declares its values: the later one counts as worse.
PeakCache::Status worse(PeakCache::Status a, PeakCache::Status b) { return std::max(a, b); }

}  // namespace

/// Walks over the units of an edit, slice after slice.
class WaveformPainter::Drawing {
 public:
  Drawing(WaveformPainter& painter, const Snapshot& snapshot)
      : painter_(painter), snapshot_(snapshot), entries_(snapshot.list.entries()) {
    // A speaker without a level in the mix keeps the factor 1.
    speakerFactors_.resize(snapshot.material->speakerCount(), 1);
    for (const auto& [speaker, gain] : snapshot.mix->speakerDb) speakerFactors_[speaker] = factorOf(gain);
  }

  void begin(uint64_t frame) {
    // Finds the last entry that begins at or before the frame. With entries at 0, 500 and 900,
    // frame 600 gives the second, and its units are counted from 500.
    const auto after = std::ranges::upper_bound(entries_, frame, {}, &EditList::Entry::firstFrame);
    entry_ = after == entries_.begin() ? 0 : size_t(after - entries_.begin()) - 1;
    unit_ = 0;
    unitStart_ = entry_ < entries_.size() ? entries_[entry_].firstFrame : 0;
    leafPeaks_ = nullptr;
  }

  /// The slice from `from` up to `to`. Slices come in their order.
  void draw(uint64_t from, uint64_t to, WaveformSlice& slice) {
    bool isEmpty = true;
    while (entry_ < entries_.size()) {
      const auto& leaf = entries_[entry_].leaf;
      if (unit_ == leaf->units.size()) {
        ++entry_;
        unit_ = 0;
        leafPeaks_ = nullptr;
        continue;
      }
      const Unit& unit = leaf->units[unit_];
      // A unit pending deletion has no heard frames, so the position stays where it is when the
      // walk passes it.
      const uint64_t unitEnd = unitStart_ + unit.heardFrames();
      if (unitStart_ >= to) return;
      if (unitEnd > from) {
        add(leaf, std::max(from, unitStart_) - unitStart_, std::min(to, unitEnd) - unitStart_, slice,
            isEmpty);
        isEmpty = false;
      }
      // A unit that reaches past this slice stays the current one, because the next slice needs
      // the rest of it.
      if (unitEnd > to) return;
      unitStart_ = unitEnd;
      ++unit_;
    }
  }

 private:
  void add(const std::shared_ptr<const EditList::Leaf>& leaf, uint64_t from, uint64_t to,
           WaveformSlice& slice, bool isFirst) {
    const Unit& unit = leaf->units[unit_];
    std::optional<Peak> peak;
    // Peaks of a leaf cover whole units only. While one sound of the leaf isn't known there are
    // none, and peakOf() below still serves the units whose own sound is.
    if (from == 0 && to == unit.frames) {
      if (leafPeaks_ == nullptr) leafPeaks_ = peaksOf(leaf);
      if (leafPeaks_ != nullptr) peak = (*leafPeaks_)[unit_];
    }
    if (!peak) peak = peakOf(unit, from, to);
    if (!peak) {
      slice.status = worse(slice.status, sourceOf(unit).status);
      return;
    }
    // Brings 16-bit samples to the range from -1 to 1 before gain: with both factors 1, a peak of
    // 16384 becomes 0.5.
    const double factor = double(speakerFactors_[unit.speaker]) * factorOf(unit.gainDb) / 32768;
    slice.low = isFirst ? peak->low * factor : std::min(slice.low, peak->low * factor);
    slice.high = isFirst ? peak->high * factor : std::max(slice.high, peak->high * factor);
  }

  /// Asked for once in each drawing.
  const PeakCache::Entry& sourceOf(const Unit& unit) {
    // Growing sources_ moves its entries, so a returned reference holds only until the next call.
    if (unit.source >= sources_.size()) sources_.resize(unit.source + 1);
    auto& source = sources_[unit.source];
    if (!source) source = painter_.peaksOf(snapshot_.material->source(unit.source));
    return *source;
  }

  /// None while the sound's peaks aren't known.
  std::optional<Peak> peakOf(const Unit& unit, uint64_t from, uint64_t to) {
    const uint64_t recorded = unit.recordedFrames();
    // Covers units without a source and the end of a silence that is longer than its recording.
    // With 300 of 500 frames recorded, 350 to 500 is flat, and 200 to 500 is measured from 200 to
    // 300.
    if (from >= recorded) return Peak{0, 0};
    const PeakCache::Entry& entry = sourceOf(unit);
    if (entry.status != PeakCache::Status::Ready) return std::nullopt;
    return entry.peaks->between(*snapshot_.material->source(unit.source).sound, unit.start + from,
                                unit.start + std::min(to, recorded));
  }

  /// Null while the peaks of any of its sounds aren't known.
  const std::vector<Peak>* peaksOf(const std::shared_ptr<const EditList::Leaf>& leaf) {
    const auto known = painter_.leaves_.find(leaf.get());
    if (known != painter_.leaves_.end()) return &known->second.units;
    // The entry holds the leaf itself, so its address, which is the key, can't pass to another
    // leaf meanwhile. The peaks are stored without any gain, and a new mix can use them again.
    LeafPeaks peaks = {leaf, {}};
    peaks.units.reserve(leaf->units.size());
    for (const Unit& unit : leaf->units) {
      const auto peak = peakOf(unit, 0, unit.frames);
      if (!peak) return nullptr;
      peaks.units.push_back(*peak);
    }
    return &painter_.leaves_.emplace(leaf.get(), std::move(peaks)).first->second.units;
  }

  WaveformPainter& painter_;
  const Snapshot& snapshot_;
  const std::vector<EditList::Entry>& entries_;
  std::vector<float> speakerFactors_;
  std::vector<std::optional<PeakCache::Entry>> sources_;  ///< by number
  size_t entry_ = 0;
  size_t unit_ = 0;
  uint64_t unitStart_ = 0;
  const std::vector<Peak>* leafPeaks_ = nullptr;
};

std::vector<WaveformSlice> WaveformPainter::draw(const Snapshot& snapshot, double start, double end,
                                                 uint32_t count) {
  std::vector<WaveformSlice> slices(count);
  // An end before the start gives width 0, and a count of 0 doesn't divide by zero.
  const double width = std::max(0.0, end - start) / std::max(1u, count);
  std::lock_guard lock(mutex_);
  Drawing drawing(*this, snapshot);
  drawing.begin(frameAt(start));
  for (uint32_t i = 0; i < count; ++i) {
    slices[i].seconds = start + i * width;
    const uint64_t from = frameAt(slices[i].seconds);
    // At least one frame for each slice, also when the slices are narrower than that.
    drawing.draw(from, std::max(from + 1, frameAt(slices[i].seconds + width)), slices[i]);
  }
  // Waits until the walk is over, since the Drawing points into leaves_. A list of 40 leaves is
  // tidied once more than 296 are kept; a use count of 1 means that only leaves_ still holds the
  // leaf.
  if (leaves_.size() > snapshot.list.entries().size() + kForgottenLeaves) {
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
    // Slices behind the end of the source stay as they were created.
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

// A source without sound counts as Failed, which keeps the callers from reaching for its sound:
// they do so only when the status is Ready.
PeakCache::Entry WaveformPainter::peaksOf(const Source& source) {
  return source.sound ? peaks_->find(source.id, source.sound)
                      : PeakCache::Entry{PeakCache::Status::Failed, {}};
}

}  // namespace engine
