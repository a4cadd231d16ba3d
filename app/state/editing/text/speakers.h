#pragma once

#include <QMap>
#include <QStringList>
#include <functional>

#include "app/state/editing/edit_controller.h"

/// Who speaks, and what they are called.
class Speakers : public EditController {
 public:
  using Names = QMap<QString, QString>;  ///< By speaker id.

  explicit Speakers(EditSession& session);

  /// In the order in which they first speak.
  QStringList transcriptSpeakerIds() const;
  /// The names that exports and the assistant use from now on, all of them. The engine gets them again with
  /// every load.
  Task<> syncSpeakerDisplayNames(EditScope scope, Names names);
  /// A speaker was linked to a person, or is no longer: views read the names again.
  void notifySpeakerLinksChanged();

  /// One has said who somebody is. `swap()` changes between who they are and who they were.
  void named(std::function<Task<>()> swap) { session_.deeds().add(std::move(swap)); }

 private:
  std::optional<Names> names_;
  Subscription loaded_;
};
