#pragma once

#include "app/state/trash/trash_state.h"
#include "ui_kit/data/keyed_list_model.h"

/// One item of the trash, as its list shows it: a recording, a preparation of one, or a person.
struct TrashRow {
  Q_GADGET
  QML_VALUE_TYPE(trashRow)
  Q_PROPERTY(bool isPerson MEMBER isPerson)
  Q_PROPERTY(bool isPreparation READ isPreparation)
  Q_PROPERTY(Recording recording MEMBER recording)
  Q_PROPERTY(MultitrackPreparation preparation MEMBER preparation)
  Q_PROPERTY(Contact contact MEMBER contact)
  /// "Deleted Mar 5, 2:07 PM".
  Q_PROPERTY(QString deletedAt READ deletedAt)
  /// What stands above the row: only the first of a kind has something.
  Q_PROPERTY(QString heading MEMBER heading)

 public:
  bool isPerson = false;
  Recording recording;
  MultitrackPreparation preparation = {};
  Contact contact;
  QString heading = {};

  bool isPreparation() const { return !preparation.id.isEmpty(); }
  QString key() const {
    return isPerson ? "person " + contact.id : isPreparation() ? preparation.id : recording.id;
  }
  QString deletedAt() const;
  bool operator==(const TrashRow&) const = default;
};

/// What is in the trash, row by row: the recordings, the preparations, then the people.
class TrashRows : public KeyedListModel<TrashRow> {
 public:
  void show(const TrashState& trash);
  int rowOf(const QString& id) const {
    const auto isIt = [&](const TrashRow& row) {
      return !row.isPreparation() && (row.isPerson ? row.contact.id : row.recording.id) == id;
    };
    const auto found = std::ranges::find_if(rows(), isIt);
    return found == rows().end() ? -1 : int(found - rows().begin());
  }
};
