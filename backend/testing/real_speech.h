#pragma once

#include <QDataStream>
#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <QStringList>
#include <algorithm>
#include <numeric>
#include <vector>

#include "core/wire/transcript.h"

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

/// Stereo samples at 48 kHz in the same form.
inline RecordedSpeech asSpeech(const std::vector<float>& stereo) {
  RecordedSpeech speech;
  for (size_t i = 0; i < stereo.size(); i += 2 * 48000 / 16000)
    speech.push_back(qint16(std::clamp(stereo[i], -1.f, 1.f) * 32767));
  return speech;
}

/// What the reader says in each sentence.
inline const QStringList kReadSentences = {
    "and mr john dashwood had then leisure to consider how much there might be prudently in his power to "
    "do for them",
    "he was not an ill disposed young man",
    "unless to be rather cold hearted and rather selfish is to be ill disposed",
    "had he married a more amiable woman he might have been made still more respectable than he was",
    "he might even have been made amiable himself"};

/// In lower case and without signs. "ill-disposed" is two words.
inline QStringList plainWords(const QString& text) {
  static const QRegularExpression signs(QStringLiteral("[^\\w']+"));
  return text.toLower().split(signs, Qt::SkipEmptyParts);
}

/// How many words were heard wrongly, missed or invented.
inline qsizetype wrongWords(const QString& saidText, const QString& heardText) {
  const QStringList said = plainWords(saidText), heard = plainWords(heardText);
  std::vector<qsizetype> row(size_t(heard.size()) + 1);
  std::iota(row.begin(), row.end(), 0);
  for (const QString& word : said) {
    qsizetype before = row[0]++;
    for (qsizetype i = 0; i < heard.size(); i++) {
      const qsizetype above = row[size_t(i) + 1];
      row[size_t(i) + 1] = std::min({above + 1, row[size_t(i)] + 1, before + (heard[i] != word)});
      before = above;
    }
  }
  return row.back();
}

inline QString textOf(const QList<SpokenWord>& words) {
  QStringList texts;
  for (const SpokenWord& word : words) texts += word.text;
  return texts.join(u' ');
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
