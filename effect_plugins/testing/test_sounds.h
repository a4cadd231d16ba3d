/*
 * Supplies sounds for tests and runs them through a processor. Two sounds are computed; the third
 * is spoken into a temporary file and decoded by ffmpeg to raw mono floats, so ffmpeg must be
 * installed.
 */
#pragma once

#include <QProcess>
#include <cmath>
#include <cstring>
#include <map>
#include <string>
#include <vector>

#include "effect_plugins/juce_headers.h"
#include "testing/spoken_file.h"
#include "testing/temporary_folder.h"

/// A sweep, bursts and speech, by name.
inline std::map<std::string, std::vector<float>> testSounds() {
  std::vector<float> sweep(96000), bursts(96000);
  for (size_t i = 0; i < sweep.size(); ++i) {
    // The phase grows exponentially, from about 0.0014 radians a sample to about 1.16 at the end.
    sweep[i] = float(0.9 * std::sin(20 * std::exp(double(i) * 7e-5)));
    // One stretch of 4800 samples sounds and the next two are silent.
    bursts[i] = i / 4800 % 3 == 0 ? float(std::sin(double(i) * 0.13)) : 0;
  }
  const TemporaryFolder folder;
  speakToFile("the ferry leaves the harbour at seven", folder.path("speech.wav"));
  QProcess decoder;
  decoder.start("ffmpeg", {"-v", "error", "-i", folder.path("speech.wav"), "-ac", "1", "-f", "f32le", "-"});
  decoder.waitForFinished();
  const QByteArray bytes = decoder.readAllStandardOutput();
  std::vector<float> speech(size_t(bytes.size()) / sizeof(float));
  // Also catches a decoder that couldn't be started, since it leaves no output either.
  if (speech.empty()) throw std::runtime_error("the speech can't be decoded");
  std::memcpy(speech.data(), bytes.constData(), speech.size() * sizeof(float));
  return {{"sweep", sweep}, {"bursts", bursts}, {"speech", speech}};
}

/// What becomes of the sound on the left, with the same on the right.
inline std::vector<float> processed(juce::AudioProcessor& processor, std::vector<float> left) {
  auto right = left;
  // The buffer refers to these two vectors instead of copying them, so the processor writes its
  // result straight into `left`.
  float* channels[] = {left.data(), right.data()};
  juce::AudioBuffer<float> block(channels, 2, int(left.size()));
  juce::MidiBuffer midi;
  processor.processBlock(block, midi);
  return left;
}
