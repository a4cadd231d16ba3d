// For tools/learn_sounds: beside each sound that standard input names (16 bits, 16 kHz), behind a tab with
// its text, it writes what the network gets (.states, .cepstra), and which part of a sound of speech is said
// in each frame (.said, a byte each; none without a text).
#include <atomic>
#include <fstream>
#include <iostream>
#include <thread>

#include "backend/hearing/word_borders.h"
#include "core/files/files.h"

namespace {

template <class T>
void write(const std::string& path, std::span<const T> values) {
  std::ofstream(path, std::ios::binary)
      .write(reinterpret_cast<const char*>(values.data()), std::streamsize(values.size_bytes()));
}

void writeExample(const std::string& path, const QString& text) {
  const QByteArray bytes = readFile(QString::fromStdString(path));
  const SpeechView sound(reinterpret_cast<const qint16*>(bytes.constData()), size_t(bytes.size()) / 2);
  const OnnxModel::Tensor states = Moonshine::installed()->statesOf(sound);
  write(path + ".states", OnnxModel::floatsOf(states));
  write(path + ".cepstra", std::span<const float>(levelledCepstra(sound)));
  WrittenSpeech speech;
  for (const QString& word : text.split(u' ', Qt::SkipEmptyParts)) speech.words.append({word});
  const std::vector<size_t> said =
      speech.words.isEmpty() ? std::vector<size_t>() : soundsSaid(speech, soundFits(sound, states));
  write(path + ".said", std::span<const quint8>(std::vector<quint8>(said.begin(), said.end())));
}

}  // namespace

int main() {
  std::vector<std::pair<std::string, std::string>> lines;
  for (std::string path, text; std::getline(std::cin, path, '\t') && std::getline(std::cin, text);)
    lines.emplace_back(path, text);
  std::atomic<size_t> next = 0;
  std::vector<std::jthread> threads;
  for (int i = 0; i < 3; i++)
    threads.emplace_back([&] {
      for (size_t at; (at = next++) < lines.size();)
        writeExample(lines[at].first, QString::fromStdString(lines[at].second));
    });
}
