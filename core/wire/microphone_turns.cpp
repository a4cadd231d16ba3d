#include "core/wire/microphone_turns.h"

#include <QDataStream>
#include <QFile>

namespace {

constexpr char kName[] = "mics";
constexpr qint64 kNameBytes = 4, kTurnBytes = 8, kTailBytes = 8;
constexpr quint32 kMostTurns = 1'000'000;

}  // namespace

/// The number of turns and the name stand once more behind them: so they are found from the file's end.
QByteArray chunkOf(const std::vector<MicrophoneTurn>& turns) {
  QByteArray chunk;
  QDataStream stream(&chunk, QIODevice::WriteOnly);
  stream.setByteOrder(QDataStream::LittleEndian);
  const auto count = quint32(std::min<size_t>(turns.size(), kMostTurns));
  stream.writeRawData(kName, kNameBytes);
  stream << quint32(count * kTurnBytes + kTailBytes);
  for (quint32 i = 0; i < count; i++) stream << turns[i].end << turns[i].microphone;
  stream << count;
  stream.writeRawData(kName, kNameBytes);
  return chunk;
}

std::vector<MicrophoneTurn> microphoneTurnsIn(const QString& path) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly) || !file.seek(std::max<qint64>(0, file.size() - kTailBytes))) return {};
  QDataStream stream(&file);
  stream.setByteOrder(QDataStream::LittleEndian);
  quint32 count = 0;
  stream >> count;
  if (file.read(kNameBytes) != kName || count > kMostTurns) return {};
  if (!file.seek(file.size() - kTailBytes - count * kTurnBytes)) return {};
  std::vector<MicrophoneTurn> turns(count);
  quint32 before = 0;
  for (auto& [end, microphone] : turns) {
    stream >> end >> microphone;
    if (end <= std::exchange(before, end)) return {};
  }
  return turns;
}
