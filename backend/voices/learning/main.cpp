// For tools/learn_voices: of each sound that standard input names (16 bits, 16 kHz) it writes the
// recogniser's states that tell voices beside it, as half floats.
#include <algorithm>
#include <atomic>
#include <fstream>
#include <iostream>
#include <thread>

#include "backend/speech/moonshine.h"
#include "core/files/files.h"

int main() {
  std::vector<std::string> files;
  for (std::string file; std::getline(std::cin, file);) files.push_back(file);
  std::atomic<size_t> next = 0;
  std::vector<std::jthread> threads;
  for (int i = 0; i < 3; i++)
    threads.emplace_back([&] {
      for (size_t at; (at = next++) < files.size();) {
        const QByteArray bytes = readFile(QString::fromStdString(files[at]));
        const SpeechView sound(reinterpret_cast<const qint16*>(bytes.constData()), size_t(bytes.size()) / 2);
        const OnnxModel::Tensor heard = Moonshine::installed()->hear(sound).voiceStates;
        const std::span<const float> states = OnnxModel::floatsOf(heard);
        const std::vector<_Float16> halves(states.begin(), states.end());
        std::ofstream(files[at] + ".states", std::ios::binary)
            .write(reinterpret_cast<const char*>(halves.data()), std::streamsize(halves.size() * 2));
      }
    });
}
