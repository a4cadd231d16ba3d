#pragma once

#include "app/services/editor/breath_occurrence.h"
#include "app/services/editor/open_editor.h"
#include "app/services/engine/platform_assets.h"
#include "core/waiting/single_flight.h"

/// The breaths of the open project. What the engine refuses throws.
class EditorBreathService {
 public:
  explicit EditorBreathService(PlatformAssets assets = PlatformAssets()) : assets_(std::move(assets)) {}

  /// Looks for breaths in the whole recording. `started` hears the number that cancels the scan, right before
  /// it begins.
  Task<QList<BreathOccurrence>> scan(OpenEditor editor, std::function<void(quint64 generation)> started);

  static Task<QList<BreathOccurrence>> getBreaths(OrvoEditorHandle editor);
  static Task<QList<BreathOccurrence>> getRemovedBreaths(OrvoEditorHandle editor);
  static Task<BreathPreset> getPreset(OrvoEditorHandle editor);

  /// Any level but `Custom` and `Mixed`.
  static Task<CommittedEdit> setReduction(OrvoEditorHandle editor, BreathReductionLevel level,
                                          quint64 activeCommitId);
  static Task<CommittedEdit> treat(OrvoEditorHandle editor, BreathOccurrence breath, QString action,
                                   quint64 activeCommitId);

  /// What to tell the user about a failure: the engine's own words if there are any.
  static QString errorMessage(const std::exception& error);

 private:
  /// Puts the packaged model where the engine can read it, and gives that place.
  Task<QString> installModel();

  PlatformAssets assets_;
  SingleFlight<QString> installation_{Afterwards::KeepSuccess};
};
