/*
 * Builds the sound of the first voice in memory, then has ffmpeg speak the second and join both
 * into one file.
 */
#pragma once

#include <QProcess>
#include <random>

#include "core/files/files.h"
#include "testing/recorded_sound.h"

/// A recorded voice in faint hiss that breathes once, a long pause, and another voice.
inline void recordTalk(const QString& path) {
  std::vector<float> samples = recordedSpeech();
  // 20 seconds of 48000 stereo frames, 1,920,000 floats; shorter speech is filled up with silence.
  samples.resize(20 * 48000 * 2);
  insertBreath(samples, 9.6);
  // The fixed seed gives the same hiss on each run.
  std::mt19937 random(5);
  std::normal_distribution<float> hiss(0, 0.0005f);
  for (float& sample : samples) sample += hiss(random);
  writeFileAtomically(path + ".raw", {reinterpret_cast<const char*>(samples.data()),
                                      qsizetype(samples.size() * sizeof(float))});
  const QString answer =
      "Thank you for the invitation. I was born beside the river and I have worked here for many years.";
  // Waits for ffmpeg, and is also not 0 when it can't be started. apad puts three seconds of
  // silence between the voices.
  if (QProcess::execute("ffmpeg",
                        {"-v", "error", "-y", "-f", "f32le", "-ar", "48000", "-ac", "2", "-i", path + ".raw",
                         "-f", "lavfi", "-i", "flite=text='" + answer + "':voice=slt", "-filter_complex",
                         "[0:a]apad=pad_dur=3[first];[1:a]aresample=48000[second];"
                         "[first][second]concat=n=2:v=0:a=1",
                         path}) != 0)
    throw std::runtime_error("ffmpeg can't write the talk");
}
