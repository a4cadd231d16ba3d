#pragma once

#include <cmath>
#include <random>

#include "backend/hearing/word_borders.h"
#include "backend/testing/real_speech.h"
#include "testing/recorded_sound.h"

/// What somebody says, each word with its place.
struct Phrase {
  RecordedSpeech sound;
  QList<SpokenWord> words;

  qint64 milliseconds() const { return std::ssize(sound) / kSpeechSamplesPerMs; }
  /// The words up to one of them.
  Phrase upTo(qsizetype count) const {
    return {{sound.begin(), sound.begin() + words[count - 1].end * kSpeechSamplesPerMs}, words.first(count)};
  }
  Phrase& operator+=(const Phrase& next) {
    for (const SpokenWord& word : next.words)
      words.append({word.text, word.start + milliseconds(), word.end + milliseconds()});
    sound.insert(sound.end(), next.sound.begin(), next.sound.end());
    return *this;
  }
};

/// A reading with its text, cut at its pauses.
inline std::vector<Phrase> phrasesOf(const RecordedSpeech& sound, const QString& text) {
  constexpr qint64 pause = 200, margin = 80;  // ms
  WrittenSpeech speech;
  for (const QString& word : plainWords(text)) speech.words.append({word});
  const QList<SpokenWord> words = placedWords(sound, speech);
  std::vector<Phrase> phrases;
  for (qsizetype first = 0, next = 1; next <= words.size(); next++) {
    if (next < words.size() && words[next].start - words[next - 1].end < pause) continue;
    const qint64 start = std::max<qint64>(words[first].start - margin, 0),
                 end =
                     std::min<qint64>(words[next - 1].end + margin, std::ssize(sound) / kSpeechSamplesPerMs);
    Phrase& phrase = phrases.emplace_back();
    phrase.sound.assign(sound.begin() + start * kSpeechSamplesPerMs,
                        sound.begin() + end * kSpeechSamplesPerMs);
    for (; first < next; first++)
      phrase.words.append({words[first].text, words[first].start - start, words[first].end - start});
  }
  return phrases;
}

/// A pause in a room.
inline Phrase quiet(qint64 milliseconds, std::minstd_rand& random) {
  Phrase phrase{RecordedSpeech(size_t(milliseconds * kSpeechSamplesPerMs)), {}};
  for (qint16& sample : phrase.sound) sample = qint16(int(random() % 21) - 10);
  return phrase;
}

inline Phrase louder(Phrase phrase, double factor) {
  for (qint16& sample : phrase.sound) sample = qint16(std::clamp(sample * factor, -32768., 32767.));
  return phrase;
}

/// Over a telephone: from 300 to 3400 Hz, with noise.
inline Phrase overThePhone(Phrase phrase, std::minstd_rand& random) {
  double low = 0, high = 0, higher = 0;
  const double keepsLow = std::exp(-2 * M_PI * 300 / kSpeechRate),
               keepsHigh = std::exp(-2 * M_PI * 3400 / kSpeechRate);
  for (qint16& sample : phrase.sound) {
    low = keepsLow * low + (1 - keepsLow) * sample;
    high = keepsHigh * high + (1 - keepsHigh) * (sample - low);
    higher = keepsHigh * higher + (1 - keepsHigh) * high;
    sample = qint16(std::clamp(higher + double(random() % 201) - 100, -32768., 32767.));
  }
  return phrase;
}

/// Words that were recorded by themselves: "digits/5" is "5", and "phonetic/b_p" is "bravo".
inline Phrase alone(const QString& name, const QString& word) {
  RecordedSpeech sound = asSpeech(
      decodeRecording(QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/%1.g722").arg(name), 0, 60));
  const auto isLoud = [](qint16 sample) { return std::abs(sample) > 300; };
  const auto first = std::find_if(sound.begin(), sound.end(), isLoud);
  const auto last = std::find_if(sound.rbegin(), sound.rend(), isLoud);
  sound = {first, last.base()};
  const qint64 length = std::ssize(sound) / kSpeechSamplesPerMs;
  return {std::move(sound), {{word, 0, length}}};
}

/// What people record in a day.
enum class Take { SeveralTakes, BegunAnew, QuietGuest, OnThePhone, PhoneNumber, SingleWords };
constexpr int kTakes = 6;

/// Half a minute of one kind.
inline Phrase takeOf(Take kind, const std::vector<Phrase>& reader, const std::vector<Phrase>& guest,
                     std::minstd_rand& random) {
  const auto anyOf = [&](const std::vector<Phrase>& phrases) { return phrases[random() % phrases.size()]; };
  Phrase all = quiet(500, random);
  while (all.milliseconds() < 20'000) {
    const Phrase phrase = anyOf(reader);
    const qsizetype count = phrase.words.size();
    const auto pause = [&](qint64 least, qint64 most) {
      all += quiet(least + qint64(random()) % (most - least), random);
    };
    switch (kind) {
      case Take::SeveralTakes:
        for (int i = 0; i < 3; i++) all += phrase, pause(200, 1200);
        break;
      case Take::BegunAnew:
        for (int i = 0; i < 2; i++) all += phrase.upTo(1), pause(30, 150);
        all += phrase.upTo((count + 1) / 2), pause(100, 500);
        all += phrase;
        break;
      case Take::QuietGuest:
        all += phrase, pause(50, 400);
        all += louder(anyOf(guest), 0.08);
        break;
      case Take::OnThePhone:
        all += overThePhone(phrase, random), pause(100, 600);
        all += overThePhone(anyOf(guest), random);
        break;
      case Take::PhoneNumber:
        all += phrase, pause(100, 500);
        for (int i = 0; i < 7; i++) {
          const QString digit = QString::number(random() % 10);
          all += alone("digits/" + digit, digit), pause(20, 80);
        }
        break;
      case Take::SingleWords: {
        const char* const words[] = {"alpha", "bravo", "charlie", "delta", "echo",   "foxtrot", "golf",
                                     "hotel", "india", "juliet",  "kilo",  "lima",   "mike",    "november",
                                     "oscar", "papa",  "quebec",  "romeo", "sierra", "tango",   "uniform"};
        const QString word = words[random() % std::size(words)];
        pause(2000, 4000);
        all += alone(QStringLiteral("phonetic/%1_p").arg(word[0]), word);
        break;
      }
    }
    pause(300, 1000);
  }
  return all;
}
