/*
 * Supplies an output meter with the levels and the clip mark that the multitrack cubit reads, and
 * passes the reset of that mark on to it.
 */
#pragma once

#include "app/state/multitrack/multitrack_cubit.h"
#include "ui_kit/views/editor/model/page/output_meter_source.h"

/// The level of what a preparation plays, before the monitor's volume.
class MixMeter : public OutputMeterSource {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(MultitrackCubit* multitrack MEMBER multitrack_ REQUIRED)

 public:
  using OutputMeterSource::OutputMeterSource;

  Task<std::optional<ApiOutputMeter>> readOutputMeter() override {
    const auto reading = co_await multitrack_->readMixMeter();
    // No reading is passed on as such, so that it can be told from silence.
    if (!reading) co_return std::nullopt;
    co_return ApiOutputMeter{.left = reading->left, .right = reading->right, .clipped = reading->clipped};
  }
  Task<> resetOutputClip() override {
    // Nothing is awaited; the coroutine just fits the overridden signature.
    multitrack_->resetMixClip();
    co_return;
  }

 private:
  MultitrackCubit* multitrack_ = nullptr;
};
