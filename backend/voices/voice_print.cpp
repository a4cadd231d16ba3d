#include "backend/voices/voice_print.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "backend/speech/cepstra.h"

namespace {

constexpr int kSize = VoicePrint::size;
constexpr float kQuietBelowPeak = 70;  // of the first cepstrum: about 48 dB
constexpr qint64 kAround = 500;        // ms in which a word's peak is sought

constexpr qsizetype kKept = offsetof(VoicePrint, heard);  // bytes

constexpr int at(int row, int column) { return row * (row + 1) / 2 + column; }

/// Each frame is its level and then its cepstrum.
using Frame = std::array<float, kSize + 1>;

std::vector<Frame> framesOf(SpeechView sound) {
  const std::vector<float> cepstra = cepstraOf(
      sound, kSize + 1, {"-nfilt", "40", "-lowerf", "300", "-upperf", "7600", "-remove_noise", "no"});
  std::vector<Frame> frames(cepstra.size() / (kSize + 1));
  for (size_t i = 0; i < frames.size(); i++)
    std::copy_n(&cepstra[i * frames[i].size()], frames[i].size(), frames[i].begin());
  return frames;
}

}  // namespace

VoicePrint& VoicePrint::operator+=(const VoicePrint& other) {
  frames += other.frames;
  for (size_t i = 0; i < sums.size(); i++) sums[i] += other.sums[i];
  for (size_t i = 0; i < products.size(); i++) products[i] += other.products[i];
  for (size_t i = 0; i < heard.size(); i++) heard[i] += other.heard[i];
  return *this;
}

double VoicePrint::variety() const {
  double sum = 0;
  for (int i = 0; i < kSize; i++) {
    const double mean = sums[i] / std::max(frames, 1.0);
    sum += products[at(i, i)] / std::max(frames, 1.0) - mean * mean;
  }
  return sum;
}

std::vector<VoicePrint> printsOfWords(SpeechView sound, const QList<SpokenWord>& words) {
  const std::vector<Frame> frames = framesOf(sound);
  const auto frameAt = [&](qint64 ms) {
    return frames.begin() + std::clamp<qint64>(ms / kMsPerFrame, 0, std::ssize(frames));
  };
  std::vector<VoicePrint> prints;
  for (const SpokenWord& word : words) {
    VoicePrint& print = prints.emplace_back();
    float peak = std::numeric_limits<float>::lowest();
    for (const Frame& frame : std::span(frameAt(word.start - kAround), frameAt(word.end + kAround)))
      peak = std::max(peak, frame[0]);
    for (const Frame& frame : std::span(frameAt(word.start), frameAt(word.end))) {
      if (frame[0] < peak - kQuietBelowPeak) continue;
      print.frames++;
      for (int i = 0; i < kSize; i++) {
        print.sums[i] += frame[i + 1];
        for (int j = 0; j <= i; j++) print.products[at(i, j)] += frame[i + 1] * frame[j + 1];
      }
    }
  }
  return prints;
}

QByteArray VoicePrint::toBytes() const {
  static_assert(std::is_trivially_copyable_v<VoicePrint>);
  return QByteArray(reinterpret_cast<const char*>(this), kKept);
}

std::optional<VoicePrint> VoicePrint::fromBytes(const QByteArray& bytes) {
  VoicePrint print;
  if (bytes.size() != kKept) return std::nullopt;
  std::memcpy(&print, bytes.constData(), kKept);
  return print;
}
