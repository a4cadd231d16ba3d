#pragma once

#include <QDataStream>
#include <QDir>
#include <QFile>
#include <vector>

/// Recordings of real voices, for tests: one channel, 16 bits, 16,000 samples a second.
using RecordedSpeech = std::vector<qint16>;

/// The sentences of one voice, one after the other: "librivox" is a reader, "cards" a player.
inline std::vector<RecordedSpeech> sentencesOf(const char* voice) {
  std::vector<RecordedSpeech> sentences;
  const QDir folder(QStringLiteral(RECORDED_SPEECH "/") + QLatin1String(voice));
  for (const QString& name : folder.entryList({QStringLiteral("*.wav")}, QDir::Files, QDir::Name)) {
    QFile file(folder.filePath(name));
    file.open(QIODevice::ReadOnly);
    constexpr qint64 head = 44;
    file.seek(head);
    RecordedSpeech& samples = sentences.emplace_back(size_t(file.size() - head) / 2);
    file.read(reinterpret_cast<char*>(samples.data()), qint64(samples.size()) * 2);
  }
  return sentences;
}

/// Writes them as a WAV file.
inline void writeSpeech(const RecordedSpeech& samples, const QString& path) {
  QFile file(path);
  file.open(QIODevice::WriteOnly);
  QDataStream stream(&file);
  stream.setByteOrder(QDataStream::LittleEndian);
  const quint32 rate = 16000, bytes = quint32(samples.size() * 2);
  stream.writeRawData("RIFF", 4);
  stream << bytes + 36;
  stream.writeRawData("WAVEfmt ", 8);
  stream << quint32(16) << quint16(1) << quint16(1) << rate << rate * 2 << quint16(2) << quint16(16);
  stream.writeRawData("data", 4);
  stream << bytes;
  stream.writeRawData(reinterpret_cast<const char*>(samples.data()), int(bytes));
}
