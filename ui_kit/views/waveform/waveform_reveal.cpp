/*
 * Works out when freshly computed waveform slots may appear, and runs a 16 ms ticker while
 * something has to move. setSlots hands the old and new slots to the schedule, which times those
 * that went from pending to ready; synchronise then starts or stops the ticker. A tick drops what
 * is due and emits changed, and presentation gives the state to paint, with shimmer and schedule
 * read from the same clock.
 */
#include "ui_kit/views/waveform/waveform_reveal.h"

#include <algorithm>
#include <unordered_set>

#include "ui_kit/theme/motion.h"

void RevealSchedule::take(const WaveformSlots& before, const WaveformSlots& now, qint64 milliseconds) {
  std::unordered_set<double> pending;
  for (const auto& slot : before)
    if (slot.status == TimelineWaveformStatus::Pending) pending.insert(slot.timelineSeconds);
  if (!times_.empty()) {
    std::unordered_set<double> present;
    for (const auto& slot : now) present.insert(slot.timelineSeconds);
    std::erase_if(times_, [&](const auto& entry) { return !present.contains(entry.first); });
  }
  std::vector<double> fresh;
  for (const auto& slot : now)
    if (slot.status == TimelineWaveformStatus::Ready && pending.contains(slot.timelineSeconds))
      fresh.push_back(slot.timelineSeconds);
  std::sort(fresh.begin(), fresh.end());
  // The last is due after 150 ms however many there are: three fresh slots at 1000 get 1050, 1100
  // and 1150. The sort above makes that order run from left to right.
  for (size_t i = 0; i < fresh.size(); i++)
    times_[fresh[i]] = milliseconds + qRound(150.0 * double(i + 1) / double(fresh.size()));
}

std::unordered_map<double, double> RevealSchedule::opacity(qint64 milliseconds) const {
  std::unordered_map<double, double> result;
  for (const auto& [slot, due] : times_) result[slot] = milliseconds >= due ? 1 : 0;
  return result;
}

WaveformReveal::WaveformReveal(QObject* parent) : QObject(parent) {
  clock_.start();
  ticker_.setInterval(16);
  connect(&ticker_, &QTimer::timeout, this, &WaveformReveal::tick);
  connect(&Motion::instance(), &Motion::changed, this, [this] {
    synchronise();
    Q_EMIT changed();
  });
}

bool WaveformReveal::moves() const { return visible_ && !Motion::instance().reduced(); }

void WaveformReveal::setSlots(const WaveformSlots& slots) {
  if (slots == slots_) return;
  // Must come before slots_ is replaced: a slot is fresh only if it was pending in the old list.
  schedule_.take(slots_, slots, clock_.elapsed());
  slots_ = slots;
  somePending_ = std::any_of(slots.begin(), slots.end(), [](const TimelineWaveformSlot& slot) {
    return slot.status == TimelineWaveformStatus::Pending;
  });
  synchronise();
}

void WaveformReveal::setVisible(bool visible) {
  visible_ = visible;
  synchronise();
}

void WaveformReveal::synchronise() {
  if (!moves() || (!somePending_ && schedule_.isEmpty()))
    ticker_.stop();
  else if (!ticker_.isActive())
    ticker_.start();
}

void WaveformReveal::tick() {
  // Dropped first, so that synchronise finds the schedule empty and can stop the ticker; changed
  // still follows, for the frame that shows the last slot.
  schedule_.dropDue(clock_.elapsed());
  synchronise();
  Q_EMIT changed();
}

WaveformPresentation WaveformReveal::presentation(double devicePixelRatio) const {
  if (!moves()) return {devicePixelRatio, std::nullopt, {}};
  return {devicePixelRatio, double(clock_.elapsed() % 1400) / 1400, schedule_.opacity(clock_.elapsed())};
}
