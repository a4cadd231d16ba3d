/*
 * Polls a source for the output's level about sixty times a second while playing, and turns the
 * readings into values to display. Each tick launches a read, whose result passes through show()
 * into levels, loudness and the clip mark. Reads and clearing are coroutines, so the meter may be
 * gone or stopped by the time they resume.
 */
#include "ui_kit/views/editor/frame/meter/output_meter.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

void OutputMeter::setSource(OutputMeterSource* source) {
  source_ = source;
  Q_EMIT sourceChanged();
}

void OutputMeter::setPlaying(bool playing) {
  // Setting the same value again must not restart the timer.
  if (std::exchange(playing_, playing) == playing) return;
  reads_ =
      playing ? clock_.every(16ms, [this] { launch(read(), "reading the output's level"); }) : Clock::Timer();
  if (!playing) showLevels(0, 0);
  Q_EMIT playingChanged();
}

Task<> OutputMeter::read() {
  // The source is checked first, so `isReading_` isn't left set without one. A tick that comes
  // while a read is pending is dropped.
  if (!source_ || std::exchange(isReading_, true)) co_return;
  const QPointer self(this);
  std::optional<ApiOutputMeter> reading;
  bool failed = false;
  try {
    reading = co_await source_->readOutputMeter();
  } catch (const std::exception&) {  // The next read may work.
    failed = true;
  }
  // Members may be touched only after this check.
  if (!self) co_return;
  isReading_ = false;
  if (failed) showLevels(0, 0);
  // A reading that arrives after the stop would otherwise raise the levels again.
  if (playing_ && reading) show(*reading);
}

void OutputMeter::show(const ApiOutputMeter& reading) {
  showLevels(reading.left, reading.right);
  // Only ever sets the mark; clear() removes it.
  if (reading.clipped) setClipped(true);
  const bool isNews = shortTerm_ != reading.shortTermLufs || integrated_ != reading.integratedLufs;
  shortTerm_ = reading.shortTermLufs;
  integrated_ = reading.integratedLufs;
  if (isNews) Q_EMIT loudnessChanged();
}

void OutputMeter::showLevels(double left, double right) {
  // NaN would pass through clamp, and infinity would read as full scale; both become 0.
  const auto level = [](double value) { return std::isfinite(value) ? std::clamp(value, 0.0, 1.0) : 0; };
  left_ = level(left);
  right_ = level(right);
  Q_EMIT levelChanged();
}

void OutputMeter::setClipped(bool clipped) {
  if (std::exchange(clipped_, clipped) != clipped) Q_EMIT clippedChanged();
}

Task<> OutputMeter::clear() {
  if (!source_) co_return;
  const QPointer self(this);
  // Waits for the source first: a read in between could set the mark again. If this throws, the
  // mark stays.
  co_await source_->resetOutputClip();
  if (self) setClipped(false);
}

QString OutputMeter::formatLufs(std::optional<double> loudness) {
  if (!loudness) return QStringLiteral("—");
  const QString text = QString::number(std::abs(*loudness), 'f', 1);
  // Judged after rounding: −0.04 gives "0.0" and no sign.
  const bool isNegative = *loudness < 0 && text != QLatin1String("0.0");
  return isNegative ? QStringLiteral("−") + text : text;
}
