// The bytes of every value that crosses between the application and the engine: little-endian, without type
// tags, names or gaps. Records travel as their fields in the order of WIRE_FIELDS.
#pragma once

#include <algorithm>
#include <bit>
#include <concepts>
#include <cstring>
#include <type_traits>

#include "bridge/wire/bridge_errors.h"
#include "bridge/wire/engine_handle.h"
#include "bridge/wire/wire_ports.h"
#include "bridge/wire/wire_types.h"

static_assert(std::endian::native == std::endian::little, "numbers are copied as they stand in memory");

/// First byte of every answer.
enum class ReplyStatus : quint8 { Result = 0, Error = 1, StreamClosed = 2, Panic = 3 };

/// What the application and the engine do differently when a value is written or read.
class WireSide {
 public:
  virtual ~WireSide() = default;
  virtual HandleCounts countsOf(HandleKind kind) = 0;
  virtual qint64 wrap(const TokenProvider& provider) = 0;
  virtual TokenProvider unwrap(qint64 token) = 0;
  virtual ChangeSink::Post post() = 0;
};

/// Memory that grows through `resize`, which answers where the bytes are now. A capacity of 0 frees them.
struct WireBuffer {
  using Resize = quint8* (*)(quint8* bytes, qint32 oldCapacity, qint32 newCapacity);

  quint8* bytes = nullptr;
  qint32 capacity = 0;
  qint32 length = 0;
  Resize resize = nullptr;
};

template <class T>
concept WireRecord = requires { T::fieldNames; };
template <class T>
concept WireNumber = std::is_arithmetic_v<T> && !std::same_as<T, bool>;

/// Appends values to a buffer.
class WireEncoder {
 public:
  /// In an answer a handle is a new one for the application; in a call it refers to one that it has.
  enum class Purpose { Call, Answer };

  WireEncoder(WireBuffer& buffer, WireSide* side = nullptr, Purpose purpose = Purpose::Call)
      : buffer_(buffer), side_(side), purpose_(purpose) {}

  void put(bool value) { *take(1) = value ? 1 : 0; }
  template <WireNumber T>
  void put(T value) {
    std::memcpy(take(sizeof value), &value, sizeof value);
  }
  template <class T>
    requires std::is_enum_v<T>
  void put(T value) {
    put(static_cast<qint32>(value));
  }
  void put(const QString& text);
  void put(const QByteArray& bytes);
  void put(const WireMap& map);
  void put(const EngineHandle& handle);
  void put(const TokenProvider& provider) { put(side_->wrap(provider)); }
  void put(const ChangeSink& sink) { put(QString::number(sink.channel())); }

  template <class T>
  void put(const std::optional<T>& value) {
    put(value.has_value());
    if (value) put(*value);
  }
  template <class T>
  void put(const WireList<T>& list) {
    putCount(list.size());
    if constexpr (WireNumber<T>) {
      if (!list.isEmpty())
        std::memcpy(take(list.size() * sizeof(T)), list.constData(), list.size() * sizeof(T));
    } else {
      for (const T& item : list) put(item);
    }
  }
  template <WireRecord T>
  void put(const T& record) {
    record.visitFields([this](const auto&... field) { (this->put(field), ...); });
  }

  /// Options that nobody uses yet: always absent.
  void putReserved(int count) {
    while (count-- > 0) put(false);
  }

 private:
  void putCount(qsizetype count);
  quint8* take(qsizetype count) {
    if (count > buffer_.capacity - buffer_.length) grow(count);
    quint8* place = buffer_.bytes + buffer_.length;
    buffer_.length += qint32(count);
    return place;
  }
  void grow(qsizetype count);

  WireBuffer& buffer_;
  WireSide* side_;
  Purpose purpose_;
};

/// Reads values one after the other. Throws `WireError` when the bytes don't hold them.
class WireDecoder {
 public:
  using Purpose = WireEncoder::Purpose;

  WireDecoder(const quint8* bytes, qsizetype length, WireSide* side = nullptr,
              Purpose purpose = Purpose::Answer)
      : at_(bytes), end_(bytes + length), side_(side), purpose_(purpose) {}

  template <class T>
  T get() {
    T value{};
    get(value);
    return value;
  }

  void get(bool& value) { value = *take(1) != 0; }
  template <WireNumber T>
  void get(T& value) {
    std::memcpy(&value, take(sizeof value), sizeof value);
  }
  template <class T>
    requires std::is_enum_v<T>
  void get(T& value) {
    value = static_cast<T>(memberIndex(memberCount(memberNames(T{}))));
  }
  void get(QString& text);
  void get(QByteArray& bytes);
  void get(WireMap& map);
  void get(TokenProvider& provider) { provider = side_->unwrap(get<qint64>()); }
  void get(ChangeSink& sink);

  template <class T>
    requires std::derived_from<T, EngineHandle>
  void get(T& handle) {
    handle = T(getHandle(T::kind));
  }
  template <class T>
  void get(std::optional<T>& value) {
    if (get<bool>()) {
      get(value.emplace());
    } else {
      value.reset();
    }
  }
  template <class T>
  void get(WireList<T>& list) {
    qsizetype count = getCount();
    list.clear();
    if (count == 0) return;  // resizing would allocate
    if constexpr (WireNumber<T>) {
      const quint8* items = take(count * qsizetype(sizeof(T)));
      list.resize(count);
      std::memcpy(list.data(), items, count * sizeof(T));
    } else {
      if (count > end_ - at_) tooShort();
      list.resize(count);
      for (T *item = list.data(), *end = item + count; item != end; ++item) get(*item);
    }
  }
  template <WireRecord T>
  void get(T& record) {
    record.visitFields([this](auto&... field) { (this->get(field), ...); });
  }

  /// A handle of any type.
  EngineHandle getHandle(HandleKind kind);

  void skipReserved(int count);

 private:
  const quint8* take(qsizetype count) {
    if (count > end_ - at_) tooShort();
    const quint8* place = at_;
    at_ += count;
    return place;
  }
  qsizetype getCount();
  qint32 memberIndex(qint32 members);
  [[noreturn]] static void tooShort();

  const quint8* at_;
  const quint8* end_;
  WireSide* side_;
  Purpose purpose_;
};
