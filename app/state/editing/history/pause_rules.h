#pragma once

#include "app/state/editing/edit_controller.h"
#include "core/values/json.h"

class PendingEdits;

/// Which pauses are made shorter, and how: to a length, or by a share of their own.
struct PauseRule {
  int longerThanMs = 0;
  std::optional<int> targetDurationMs = {};
  std::optional<int> shortenByPercent = {};

  /// For the engine's tools.
  Json toArguments() const;
  bool operator==(const PauseRule&) const = default;
};

/// What a rule would do.
struct PauseRulePreview {
  qint64 pauseCount = 0;
  qint64 removedMs = 0;
  qint64 soundingCount = 0;  ///< pauses that are left, since something is heard in them
  bool operator==(const PauseRulePreview&) const = default;
};

/// Shortens long pauses everywhere, by the same tools that the assistant uses.
class PauseRules : public EditController {
 public:
  PauseRules(EditSession& session, PendingEdits& pendingEdits)
      : EditController(session), pendingEdits_(pendingEdits) {}

  /// Nothing when it can't be told.
  Task<std::optional<PauseRulePreview>> previewShortenPauses(EditScope scope, PauseRule rule);
  /// Proposes it: a pending group for each pause.
  Task<EditResult> shortenPauses(EditScope scope, PauseRule rule);

 private:
  PendingEdits& pendingEdits_;
};
