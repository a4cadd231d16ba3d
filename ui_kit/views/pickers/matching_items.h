#pragma once

#include <QtQml/qqmlregistration.h>

#include <QAbstractListModel>
#include <QJSValue>
#include <vector>

/// The items of a picker that match what was typed, in their order, each as a row's `modelData`. New matches
/// fill the rows that are there: a list keeps its delegates and its place.
class MatchingItems : public QAbstractListModel {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QJSValue items READ items WRITE setItems NOTIFY inputsChanged)
  /// Gives the text of an item in which the query is looked for.
  Q_PROPERTY(QJSValue textOf READ textOf WRITE setTextOf NOTIFY inputsChanged)
  /// Every item matches an empty one.
  Q_PROPERTY(QString query READ query WRITE setQuery NOTIFY inputsChanged)
  Q_PROPERTY(int count READ count NOTIFY countChanged)

 public:
  QJSValue items() const { return items_; }
  void setItems(const QJSValue& items);
  QJSValue textOf() const { return textOf_; }
  void setTextOf(const QJSValue& textOf);
  QString query() const { return query_; }
  void setQuery(const QString& query);

  int count() const { return int(found_.size()); }
  /// Undefined for a row that isn't there.
  Q_INVOKABLE QJSValue at(int row) const;

  int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : count(); }
  QVariant data(const QModelIndex& index, int) const override;
  QHash<int, QByteArray> roleNames() const override { return {{Qt::UserRole, "modelData"}}; }

 Q_SIGNALS:
  void inputsChanged();
  void countChanged();

 private:
  void searchAll();
  /// Shows those of these places in the items that match.
  void search(std::vector<quint32> places);

  QJSValue items_, textOf_;
  QString query_;
  std::vector<quint32> found_;
};
