#pragma once

#include "core/state/preferences.h"

/// What to tell of new versions at a start.
struct WhatsNewDecision {
  enum Kind {
    Skip,     ///< Nothing.
    Current,  ///< The newest release up to this version.
    Since     ///< Every release after `since`.
  };
  Kind kind = Skip;
  QString since = {};
  bool operator==(const WhatsNewDecision&) const = default;
};

/// Which version the user ran last.
class LaunchVersionStore {
 public:
  explicit LaunchVersionStore(Preferences& preferences) : preferences_(preferences) {}

  /// Nothing on a fresh installation. What fails here is logged.
  std::optional<QString> read() const;
  void write(const QString& version);
  /// Earlier versions didn't store theirs: whoever has met a guided tour ran one.
  bool hasSeenTour() const;

  static WhatsNewDecision decide(const QString& current, const std::optional<QString>& stored,
                                 bool hasSeenTour);

 private:
  Preferences& preferences_;
};
