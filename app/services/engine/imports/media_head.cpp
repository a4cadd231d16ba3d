#include "app/services/engine/imports/media_head.h"

#include <QFile>
#include <QStringList>
#include <algorithm>
#include <functional>
#include <optional>

namespace {

using Length = MediaHead::Length;

/// Of the parts that are looked at: a damaged file may seem to be made of tiny ones.
constexpr int kMost = 100'000;

QByteArray bytesAt(QFile& file, quint64 place, qint64 count) {
  return file.seek(qint64(place)) ? file.read(count) : QByteArray();
}

/// 0 behind the end.
quint64 bigEndian(const QByteArray& bytes, qsizetype at, int count) {
  quint64 value = 0;
  for (qsizetype i = at; i < at + count; i++) value = value << 8 | (i < bytes.size() ? uchar(bytes[i]) : 0);
  return value;
}

quint64 littleEndian(QByteArray bytes, qsizetype at, int count) {
  bytes = bytes.mid(at, count).leftJustified(count, '\0');
  std::ranges::reverse(bytes);
  return bigEndian(bytes, 0, count);
}

// ---- WAV

/// What programs write that don't know the length, such as those that write into a pipe.
bool isUnknown(quint64 bytes) {
  const auto isJustBelow = [bytes](quint64 limit) { return bytes <= limit && bytes + 0x10000 > limit; };
  return bytes == 0 || isJustBelow(quint64(1) << 31) || isJustBelow(quint64(1) << 32);
}

/// Of the sound that begins here.
Length lengthOf(QFile& file, quint64 from, quint64 bytes) {
  const quint64 rest = quint64(file.size()) - from;
  if (bytes <= rest && bytes + 1 >= rest) return Length::Kept;
  if (isUnknown(bytes)) return Length::Unwritten;
  if (bytes > rest) return Length::CutOff;
  // Behind it stand other chunks, or more sound, which a recorder hasn't counted yet.
  const QByteArray name = bytesAt(file, from + bytes + (bytes & 1), 4);
  const bool isChunk = std::ranges::all_of(name, [](char letter) { return letter >= ' ' && letter <= '~'; });
  return isChunk ? Length::Kept : Length::Unwritten;
}

Length lengthOfWav(QFile& file) {
  constexpr quint64 elsewhere = 0xFFFFFFFF;
  quint64 largeBytes = 0;
  quint64 at = 12;
  for (int i = 0; i < kMost && at + 8 <= quint64(file.size()); i++) {
    const QByteArray chunk = bytesAt(file, at, 24);
    const quint64 length = littleEndian(chunk, 4, 4);
    if (chunk.startsWith("ds64")) largeBytes = littleEndian(chunk, 16, 8);
    if (chunk.startsWith("data")) return lengthOf(file, at + 8, length == elsewhere ? largeBytes : length);
    at += 8 + length + (length & 1);
  }
  return Length::CutOff;
}

// ---- FLAC

/// The number of the sample behind a frame, if one begins here.
std::optional<quint64> endOfFrame(const QByteArray& bytes, qsizetype at, quint64 usualSize) {
  const auto byte = [&](qsizetype i) { return uchar(at + i < bytes.size() ? bytes[at + i] : 0); };
  if (byte(0) != 0xFF || (byte(1) & 0xFE) != 0xF8) return std::nullopt;
  const int sizeCode = byte(2) >> 4, rateCode = byte(2) & 15;
  // The number is written as UTF-8 writes a letter.
  int more = 0;
  for (int first = byte(4); first & (0x80 >> more) && more < 7;) more++;
  quint64 number = more == 0 ? byte(4) : byte(4) & (0x7F >> more);
  for (int i = 1; i < more; i++) number = number << 6 | (byte(4 + i) & 0x3F);
  qsizetype next = 4 + std::max(1, more);
  quint64 size = sizeCode == 1 ? 192 : sizeCode < 6 ? 144u << sizeCode : 1u << sizeCode;
  if (sizeCode == 6) size = byte(next) + 1u;
  if (sizeCode == 7) size = (byte(next) << 8 | byte(next + 1)) + 1u;
  next += sizeCode == 6 ? 1 : sizeCode == 7 ? 2 : 0;
  next += rateCode == 12 ? 1 : rateCode == 13 || rateCode == 14 ? 2 : 0;
  uchar check = 0;
  for (qsizetype i = 0; i < next; i++) {
    check ^= byte(i);
    for (int bit = 0; bit < 8; bit++) check = uchar(check << 1 ^ (check & 0x80 ? 7 : 0));
  }
  if (check != byte(next)) return std::nullopt;
  const bool countsSamples = byte(1) & 1;
  return (countsSamples ? number : number * usualSize) + size;
}

/// The head says how many samples there are, and the last frame which it holds.
Length lengthOfFlac(QFile& file) {
  const QByteArray head = bytesAt(file, 0, 42);
  const quint64 blockSize = bigEndian(head, 10, 2), longestFrame = bigEndian(head, 15, 3),
                rate = bigEndian(head, 18, 3) >> 4, samples = bigEndian(head, 18, 8) & 0xFFFFFFFFF;
  if (samples == 0) return Length::Unwritten;
  const quint64 size = quint64(file.size()), wanted = std::max<quint64>(1 << 16, 2 * longestFrame);
  const QByteArray tail = bytesAt(file, size - std::min(size, wanted), qint64(wanted));
  for (qsizetype at = tail.size() - 1; at >= 0; at--)
    if (const auto end = endOfFrame(tail, at, blockSize); end && *end <= samples && *end + rate / 2 > samples)
      return Length::Kept;
  return Length::CutOff;
}

// ---- MP4 and QuickTime

/// A file is made of boxes, and some of them of others. False when the last one isn't all there.
bool eachBox(QFile& file, quint64 from, quint64 end,
             const std::function<void(const QByteArray& name, quint64 from, quint64 end)>& visit) {
  for (int i = 0; i < kMost && from < end; i++) {
    const QByteArray head = bytesAt(file, from, 16);
    const bool isLarge = bigEndian(head, 0, 4) == 1;
    const quint64 headSize = isLarge ? 16 : 8;
    quint64 length = isLarge ? bigEndian(head, 8, 8) : bigEndian(head, 0, 4);
    if (length == 0) length = end - from;  // It is the last.
    if (head.size() < 8 || length < headSize || length > end - from) return false;
    visit(head.mid(4, 4), from + headSize, from + length);
    from += length;
  }
  return true;
}

MediaHead headOfVideo(QFile& file) {
  MediaHead head;
  bool hasIndex = false;  // It is written last, and without it nothing can be found.
  const auto readMedia = [&](const QByteArray& name, quint64 from, quint64) {
    if (name == "hdlr") head.audioTracks += bytesAt(file, from + 8, 4) == "soun";
  };
  const auto readTrack = [&](const QByteArray& name, quint64 from, quint64 end) {
    if (name == "mdia") eachBox(file, from, end, readMedia);
  };
  const auto readIndex = [&](const QByteArray& name, quint64 from, quint64 end) {
    if (name == "trak") eachBox(file, from, end, readTrack);
  };
  const bool isWhole =
      eachBox(file, 0, quint64(file.size()), [&](const auto& name, quint64 from, quint64 end) {
        if (name != "moov") return;
        hasIndex = true;
        eachBox(file, from, end, readIndex);
      });
  if (!isWhole || !hasIndex) head.length = Length::CutOff;
  return head;
}

}  // namespace

MediaHead MediaHead::read(const QString& path) {
  static const QList<QByteArray> firstBoxes = {"ftyp", "moov", "mdat", "wide", "free", "skip"};
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) return {};
  const QByteArray start = file.read(12);
  if ((start.startsWith("RIFF") || start.startsWith("RF64")) && start.endsWith("WAVE"))
    return {lengthOfWav(file)};
  if (start.startsWith("fLaC")) return {lengthOfFlac(file)};
  if (firstBoxes.contains(start.mid(4, 4))) return headOfVideo(file);
  return {};
}
