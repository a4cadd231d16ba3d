// The general types of values that cross between the application and the engine.
#pragma once

#include <QByteArray>
#include <QList>
#include <QMap>
#include <QString>
#include <optional>
#include <string_view>

/// A list inside a record. Two are equal when they are the same list (a copy stays the same until it is
/// changed), so comparing records never walks a transcript. Compare the items with `items()`.
template <class T>
class WireList : public QList<T> {
 public:
  using QList<T>::QList;
  WireList() = default;
  WireList(const QList<T>& items) : QList<T>(items) {}
  WireList(QList<T>&& items) : QList<T>(std::move(items)) {}

  const QList<T>& items() const { return *this; }

  friend bool operator==(const WireList& a, const WireList& b) {
    return a.constData() == b.constData() ? a.size() == b.size() : a.isEmpty() && b.isEmpty();
  }
};

/// A map from text to text, compared like a `WireList`.
class WireMap : public QMap<QString, QString> {
 public:
  using QMap::QMap;
  WireMap() = default;
  WireMap(const QMap<QString, QString>& entries) : QMap(entries) {}

  const QMap<QString, QString>& entries() const { return *this; }

  friend bool operator==(const WireMap& a, const WireMap& b) {
    return a.isSharedWith(b) || (a.isEmpty() && b.isEmpty());
  }
};

/// Names the fields of a record in the order in which they travel. Stands last in the record.
#define WIRE_FIELDS(...)                                       \
  static constexpr std::string_view fieldNames = #__VA_ARGS__; \
  template <class Visitor>                                     \
  void visitFields(Visitor&& visit) {                          \
    visit(__VA_ARGS__);                                        \
  }                                                            \
  template <class Visitor>                                     \
  void visitFields(Visitor&& visit) const {                    \
    visit(__VA_ARGS__);                                        \
  }

/// Declares an enumeration that travels as the index of its member. A member named like a C++ keyword
/// ends in an underscore, which `memberName` leaves out.
#define WIRE_ENUM(NAME, ...)                \
  enum class NAME : qint32 { __VA_ARGS__ }; \
  constexpr std::string_view memberNames(NAME) { return #__VA_ARGS__; }

constexpr qint32 memberCount(std::string_view names) {
  qint32 count = 1;
  for (char c : names) count += c == ',';
  return count;
}

/// The name of an enumeration's member as text, for example "filling".
template <class Enum>
QString memberName(Enum value) {
  std::string_view names = memberNames(value);
  for (auto index = static_cast<qint32>(value); index > 0; --index) names.remove_prefix(names.find(',') + 1);
  QString name =
      QString::fromLatin1(names.data(), qsizetype(names.substr(0, names.find(',')).size())).trimmed();
  if (name.endsWith(u'_')) name.chop(1);
  return name;
}
