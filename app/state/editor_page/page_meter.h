/*
 * Passes meter reads and clip resets on to meters(), each with the scope of that moment; it keeps
 * no level, so whoever shows one has to ask again for a newer value.
 */
#pragma once

#include "app/state/editing/playback/meters.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "ui_kit/views/editor/model/page/output_meter_source.h"

/// The output's level while an editor is open.
class PageMeter : public OutputMeterSource {
  Q_OBJECT

 public:
  explicit PageMeter(std::shared_ptr<TranscriptEditCubit> editing) : editing_(std::move(editing)) {}

  Task<std::optional<ApiOutputMeter>> readOutputMeter() override {
    return editing_->meters().readOutputMeter(editing_->scope());
  }
  Task<> resetOutputClip() override { return editing_->meters().resetOutputClip(editing_->scope()); }

 private:
  std::shared_ptr<TranscriptEditCubit> editing_;
};
