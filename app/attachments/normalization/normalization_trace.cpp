/*
 * Keeps a bounded list of events, oldest first, and thins it out per recording before anything is
 * added. A caller records freely; `record` decides whether the event is kept, and `tail` turns the
 * newest into JSON.
 */
#include "app/attachments/normalization/normalization_trace.h"

namespace {
constexpr size_t kCapacity = 300;
constexpr size_t kTail = 40;
constexpr qint64 kProgressInterval = 10'000;
}  // namespace

Json NormalizationTraceEvent::toJson() const {
  Json json = {{"at", at.toString(Qt::ISODateWithMs)}, {"recordingId", recordingId}, {"event", event}};
  json.update(data);
  return json;
}

void NormalizationTrace::record(const QString& recordingId, const QString& event, Json data) {
  Repeated& repeated = repeated_[recordingId];
  if (event == u"job.progress") {
    const qint64 now = clock_.elapsed();
    if (repeated.lastProgress && now - *repeated.lastProgress < kProgressInterval) return;
    repeated.lastProgress = now;
  }
  if (event == u"run.skip") {
    const QString reason = data.at("reason").get<QString>();
    if (repeated.skipReason == reason) {
      repeated.suppressedSkips++;
      return;
    }
    // Skips left out under the former reason stay counted until an event of another kind is kept.
    repeated.skipReason = reason;
  } else {
    // Another event ends the streak, so the same reason is written out again next time.
    repeated.skipReason.reset();
    if (const qint64 skips = std::exchange(repeated.suppressedSkips, 0)) data["afterRepeatedSkips"] = skips;
  }
  events_.push_back({clock_.now().toLocalTime(), recordingId, event, std::move(data)});
  if (events_.size() > kCapacity) events_.pop_front();
}

Json NormalizationTrace::tail() const {
  Json list = Json::array();
  // With fewer than 40 events the `min` makes this start at 0; a plain subtraction would wrap
  // around.
  for (size_t i = events_.size() - std::min(events_.size(), kTail); i < events_.size(); i++)
    list.push_back(events_[i].toJson());
  return list;
}
