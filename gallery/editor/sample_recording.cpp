#include "gallery/editor/sample_recording.h"

#include "backend/testing/real_speech.h"
#include "core/files/files.h"
#include "core/wire/transcript.h"

SampleRecording SampleRecording::writeTo(const QString& folder) {
  const QStringList sentences = {
      QStringLiteral(
          "And Mister John Dashwood had then leisure to consider how much there might be prudently "
          "in his power to do for them."),
      QStringLiteral("He was not an ill disposed young man,"),
      QStringLiteral("unless to be rather cold hearted and rather selfish is to be ill disposed."),
      QStringLiteral(
          "Had he married a more amiable woman he might have been made still more respectable than "
          "he was."),
      QStringLiteral("He might even have been made amiable himself.")};
  const std::vector<RecordedSpeech> voice = sentencesOf("librivox");
  if (voice.size() != size_t(sentences.size())) throw std::runtime_error("there is no recorded speech");

  constexpr int rounds = 6, samplesPerMs = 16;
  Transcript transcript{.language = QStringLiteral("en"),
                        .speakers = {QStringLiteral("a1a1a1a1-0000-4000-8000-000000000001"),
                                     QStringLiteral("b2b2b2b2-0000-4000-8000-000000000002"),
                                     QStringLiteral("c3c3c3c3-0000-4000-8000-000000000003")}};
  RecordedSpeech sound;
  for (int i = 0; i < rounds * int(voice.size()); i++) {
    const RecordedSpeech& sentence = voice[size_t(i) % voice.size()];
    const QStringList words = sentences[i % sentences.size()].split(u' ');
    const auto start = qint64(sound.size()) / samplesPerMs, length = qint64(sentence.size()) / samplesPerMs;
    for (qsizetype word = 0; word < words.size(); word++)
      transcript.words.append({words[word], start + length * word / words.size(),
                               start + length * (word + 1) / words.size(), i / 2 % 3});
    sound.insert(sound.end(), sentence.begin(), sentence.end());
  }
  transcript.duration = qint64(sound.size()) / samplesPerMs;
  const SampleRecording files{folder + QStringLiteral("/speech.wav"),
                              folder + QStringLiteral("/transcript.json")};
  writeSpeech(sound, files.audioPath);
  writeFileAtomically(files.transcriptPath, transcript.toFile());
  return files;
}
