/*
 * Writes values into a growing buffer and reads them back in the same order. Nothing in the bytes
 * tells what they are, so both sides must agree on the types and on the purpose, call or answer.
 * Lengths stand before texts, lists and maps, and the decoder throws when the bytes can't hold
 * what they announce.
 */
#include "bridge/wire/wire_codec.h"

#include <QStringDecoder>
#include <cstdlib>
#include <limits>

void WireEncoder::grow(qsizetype count) {
  constexpr qsizetype most = std::numeric_limits<qint32>::max();
  qsizetype needed = buffer_.length + count;
  if (needed > most) throw WireError(QStringLiteral("The values are too large for one call"));
  // At least doubles: with 16 bytes, 10 of them used, 10 more give 32. The bytes may move, so a
  // pointer from an earlier `take` no longer holds.
  auto capacity = qint32(std::min(most, std::max(needed, qsizetype(buffer_.capacity) * 2)));
  buffer_.bytes = buffer_.resize(buffer_.bytes, buffer_.capacity, capacity);
  buffer_.capacity = capacity;
}

void WireEncoder::putCount(qsizetype count) {
  if (count > std::numeric_limits<qint32>::max()) throw WireError(QStringLiteral("The list is too long"));
  put(quint32(count));
}

void WireEncoder::put(const QString& text) {
  // Nearly every text is plain ASCII: narrow it straight into the buffer and start over if it isn't.
  qint32 start = buffer_.length;
  putCount(text.size());
  quint8* out = take(text.size());
  const QChar* in = text.constData();
  char16_t seen = 0;
  for (qsizetype i = 0; i < text.size(); ++i) {
    char16_t unit = in[i].unicode();
    seen |= unit;
    out[i] = quint8(unit);
  }
  if (seen < 0x80) return;
  // Drops the count as well, since UTF-8 has another length: "é" is one unit but two bytes.
  buffer_.length = start;
  put(text.toUtf8());
}

void WireEncoder::put(const QByteArray& bytes) {
  putCount(bytes.size());
  if (!bytes.isEmpty()) std::memcpy(take(bytes.size()), bytes.constData(), bytes.size());
}

void WireEncoder::put(const WireMap& map) {
  putCount(map.size());
  for (auto entry = map.begin(); entry != map.end(); ++entry) {
    put(entry.key());
    put(entry.value());
  }
}

void WireEncoder::put(const EngineHandle& handle) {
  // Room is made before the count is added: if growing throws, no count is left without an owner.
  quint8* place = take(sizeof(quint64));
  quint64 address = handle.share();
  std::memcpy(place, &address, sizeof address);
  if (purpose_ == Purpose::Answer) put(handle.sizeHint());
}

void WireDecoder::tooShort() { throw WireError(QStringLiteral("The bytes end too early")); }

qsizetype WireDecoder::getCount() {
  auto count = get<qint32>();
  // A negative count would pass the check in `take`, which only looks for too large ones.
  if (count < 0) throw WireError(QStringLiteral("A list has a negative length"));
  return count;
}

qint32 WireDecoder::memberIndex(qint32 members) {
  auto index = get<qint32>();
  if (index < 0 || index >= members) {
    throw WireError(
        QStringLiteral("%1 is not a member of the enumeration (0 to %2)").arg(index).arg(members - 1));
  }
  return index;
}

void WireDecoder::get(QString& text) {
  auto length = get<quint32>();
  // Checks the length before the text is allocated.
  const quint8* bytes = take(length);
  text = QString(qsizetype(length), Qt::Uninitialized);
  QChar* out = text.data();
  quint8 seen = 0;
  for (quint32 i = 0; i < length; ++i) {
    seen |= bytes[i];
    out[i] = QChar(char16_t(bytes[i]));
  }
  if (seen < 0x80) return;
  QStringDecoder decoder(QStringDecoder::Utf8,
                         QStringConverter::Flag::Stateless | QStringConverter::Flag::ConvertInitialBom);
  text = decoder(QByteArrayView(bytes, qsizetype(length)));
  // Asked after the assignment, because the decoder does its work only when its result becomes a
  // string.
  if (decoder.hasError()) throw WireError(QStringLiteral("A text isn't valid UTF-8"));
}

void WireDecoder::get(QByteArray& bytes) {
  auto length = get<quint32>();
  bytes = QByteArray(reinterpret_cast<const char*>(take(length)), qsizetype(length));
}

void WireDecoder::get(WireMap& map) {
  map.clear();
  for (qsizetype count = getCount(); count > 0; --count) {
    // Read in a statement of its own: C++ doesn't fix the order in which arguments are evaluated.
    auto key = get<QString>();
    map.insert(key, get<QString>());
  }
}

void WireDecoder::get(ChangeSink& sink) {
  bool whole = false;
  qint64 channel = get<QString>().toLongLong(&whole);
  if (!whole) throw WireError(QStringLiteral("A stream has no channel"));
  sink = ChangeSink(channel, side_->post());
}

EngineHandle WireDecoder::getHandle(HandleKind kind) {
  auto address = get<quint64>();
  // Must match the encoder, which adds the hint only in an answer.
  qint32 sizeHint = purpose_ == Purpose::Answer ? get<qint32>() : 0;
  if (address == 0) throw WireError(QStringLiteral("A handle refers to nothing"));
  return {address, sizeHint, side_->countsOf(kind)};
}

void WireDecoder::skipReserved(int count) {
  while (count-- > 0) {
    // The size of an unknown value can't be told, so reading on would lose step.
    if (get<bool>()) throw WireError(QStringLiteral("An option is set that nobody knows"));
  }
}
