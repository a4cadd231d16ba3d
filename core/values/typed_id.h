#pragma once

#include <QHash>
#include <QString>
#include <compare>
#include <functional>
#include <optional>

/// An unsigned 64-bit id of one kind of thing. Views get its text(): JavaScript loses digits above 2^53.
///
///   using UnitId = TypedId<struct UnitIdTag>;
template <class Tag>
struct TypedId {
  quint64 value = 0;

  QString text() const { return QString::number(value); }
  static std::optional<TypedId> fromText(const QString& text) {
    bool whole = false;
    const quint64 value = text.toULongLong(&whole);
    return whole ? std::optional(TypedId{value}) : std::nullopt;
  }
  auto operator<=>(const TypedId&) const = default;
  friend size_t qHash(TypedId id, size_t seed = 0) { return ::qHash(id.value, seed); }
};

template <class Tag>
struct std::hash<TypedId<Tag>> {
  size_t operator()(TypedId<Tag> id) const { return std::hash<quint64>()(id.value); }
};
