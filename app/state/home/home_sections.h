#pragma once

#include "app/state/home/home_selection.h"

/// Which sections the sidebar offers beside the lists, and what their rows do.
class HomeSections : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made with the account's state holders")
  Q_PROPERTY(bool hasSearch READ hasSearch CONSTANT)
  Q_PROPERTY(bool hasSettings READ hasSettings CONSTANT)

 public:
  HomeSections(HomeSelection& selection, std::shared_ptr<TrashCubit> trash, OtherSections others)
      : selection_(selection), trash_(std::move(trash)), others_(std::move(others)) {}

  bool hasSearch() const { return bool(others_.showCommandPalette); }
  bool hasSettings() const { return others_.hasSettings; }

  Q_INVOKABLE void openCommandPalette();
  /// The menu of the trash's row.
  Q_INVOKABLE QVariant trashActions();
  /// Asks first. Afterwards nothing is selected.
  Task<> confirmEmptyTrash();

 private:
  HomeSelection& selection_;
  std::shared_ptr<TrashCubit> trash_;
  OtherSections others_;
};
