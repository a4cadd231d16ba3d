#pragma once

#include <QByteArray>
#include <span>
#include <vector>

/// Speech has one channel, 16 bits and this many samples a second.
constexpr int kSpeechRate = 16000;
constexpr int kSpeechSamplesPerMs = kSpeechRate / 1000;
using SpeechSamples = std::vector<qint16>;
using SpeechView = std::span<const qint16>;

/// Of a message's bytes.
SpeechSamples samplesOf(const QByteArray& bytes);

/// Of the stretches in which a recording is heard, in seconds.
struct StretchLength {
  int shortest, longest;
};

/// Where the first stretch of a sound ends: at the quietest place. A shorter sound is one stretch.
size_t endOfStretch(SpeechView sound, StretchLength length);

/// How loud a sound is on average, above its smallest sample.
double decibelsOf(SpeechView sound);

/// In which frames of `kMsPerFrame` there is a pitch, as of a voice.
std::vector<bool> findPitch(SpeechView sound);
