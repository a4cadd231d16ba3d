#pragma once

#include "app/state/home/home_selection.h"

/// The menu of the trash as a whole.
class TrashActions : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made with the account's state holders")

 public:
  TrashActions(HomeSelection& selection, std::shared_ptr<TrashCubit> trash)
      : selection_(selection), trash_(std::move(trash)) {}

  Q_INVOKABLE QVariant menuActions();
  /// Asks first. Afterwards nothing in the trash is selected.
  Task<> confirmEmptyTrash();

 private:
  HomeSelection& selection_;
  std::shared_ptr<TrashCubit> trash_;
};
