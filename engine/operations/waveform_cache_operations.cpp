// The cache of waveforms, which outlives the recordings that draw from it.
#include "engine/operations/operations.h"
#include "engine/operations/shared_peaks.h"

namespace engine {

namespace {

void fillInPeaks(EngineDispatch& engine) {
  using namespace cache_operation;
  engine.on<newInstance>(Lane::Pool, [](const QString& path) {
    return newEngineHandle<::WaveformCache>(std::make_shared<SharedPeaks>(path));
  });
  engine.on<changes>(Lane::Ordered, [](SharedPeaks& peaks, const ChangeSink& sink) {
    // Only one sink is kept: the new one takes the old one's place before the old one is closed.
    if (const auto before = std::exchange(peaks.listener, sink)) before->close();
    // The callback has its own copy of the sink, so it doesn't read peaks.listener.
    peaks.cache->listen([sink](uint64_t change) { sink.send(change); });
  });
  engine.on<cache_operation::close>(Lane::Ordered, [](SharedPeaks& peaks) {
    peaks.cache->close();
    // The exchange leaves no listener behind, so a second close doesn't close the same sink again.
    if (peaks.listener) std::exchange(peaks.listener, std::nullopt)->close();
  });
}
ENGINE_OPERATIONS(fillInPeaks)

}  // namespace

}  // namespace engine
