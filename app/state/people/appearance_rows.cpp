/*
 * Splits the watched appearances of one contact into rows of columns_ cards, and rebuilds all rows
 * whenever the list or the column count changes.
 */
#include "app/state/people/appearance_rows.h"

void AppearanceRows::componentComplete() {
  watch_ = contacts_->watchAppearances(contactId_, [this](QList<ContactAppearance> appearances) {
    appearances_ = std::move(appearances);
    show();
    Q_EMIT changed();
  });
}

void AppearanceRows::setColumns(int columns) {
  if (columns == std::exchange(columns_, columns)) return;
  show();
}

void AppearanceRows::show() {
  std::vector<AppearanceRow> rows;
  const QList<ContactAppearance> all = appearances_.value_or(QList<ContactAppearance>());
  for (qsizetype i = 0; i < all.size(); i += columns_) {
    // Three appearances in two columns give a pair and a last row with isPair false.
    const bool isPair = columns_ == 2 && i + 1 < all.size();
    rows.push_back({all[i], isPair ? all[i + 1] : ContactAppearance(), isPair});
  }
  assign(std::move(rows));
}
