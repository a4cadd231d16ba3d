#pragma once

#include <QByteArray>
#include <QList>
#include <QString>
#include <concepts>
#include <optional>
#include <variant>

/// One value bound to a `?` of a statement. An absent optional becomes NULL, an empty text stays a text.
class SqlValue {
 public:
  SqlValue(std::nullptr_t = nullptr) {}
  SqlValue(std::nullopt_t) {}
  SqlValue(std::integral auto value) : value_(qint64(value)) {}
  SqlValue(double value) : value_(value) {}
  SqlValue(const QString& text) : value_(text.toUtf8()) {}
  SqlValue(const char* text) : value_(QByteArray(text)) {}
  SqlValue(const QByteArray& utf8) : value_(utf8) {}
  template <class T>
  SqlValue(const std::optional<T>& value) : value_(value ? SqlValue(*value).value_ : Stored()) {}

  using Stored = std::variant<std::monostate, qint64, double, QByteArray>;
  const Stored& stored() const { return value_; }

 private:
  Stored value_;
};

using SqlValues = QList<SqlValue>;
