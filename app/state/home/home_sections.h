#pragma once

#include "app/state/home/home_selection.h"

/// Which sections the sidebar offers beside recordings and folders, and what their rows do.
class HomeSections : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made with the account's state holders")
  Q_PROPERTY(bool hasPeople READ hasPeople CONSTANT)
  Q_PROPERTY(bool hasTrash READ hasTrash CONSTANT)
  Q_PROPERTY(bool trashIsEmpty READ trashIsEmpty NOTIFY trashChanged)
  Q_PROPERTY(bool canEmptyTrash READ canEmptyTrash NOTIFY trashChanged)

 public:
  HomeSections(HomeSelection& selection, OtherSections others);

  bool hasPeople() const { return bool(others_.people); }
  bool hasTrash() const { return bool(others_.trash); }
  bool trashIsEmpty() const { return !others_.trash || others_.trash->count() == 0; }
  bool canEmptyTrash() const { return !trashIsEmpty() && !others_.trash->isEmptying(); }

  /// The menu of the trash's row.
  Q_INVOKABLE QVariant trashActions();
  /// Asks first. Afterwards nothing is selected.
  Task<> confirmEmptyTrash();

 Q_SIGNALS:
  void trashChanged();

 private:
  HomeSelection& selection_;
  OtherSections others_;
};
