/*
 * Builds a recording from five spoken sentences and opens it in the engine. The sound and a
 * matching transcript are written to a folder first, then the sound is normalized into a working
 * file, and that file is imported together with the transcript. Contacts and colours of the
 * speakers are derived from the first character of their ids alone, so they need no engine.
 */
#include "gallery/editor/sample_recording.h"

#include "backend/testing/real_speech.h"
#include "bridge/engine_bridge.h"
#include "core/files/files.h"
#include "core/wire/transcript.h"
#include "testing/built_file.h"
#include "ui_kit/tokens/speaker_palette.h"

namespace {

void writeConversation(const QString& audioPath, const QString& transcriptPath) {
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
  // Text and voice are paired by index, so a different number of recordings would put words over
  // the wrong sound.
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
    // The start comes from all samples so far, so rounding to milliseconds doesn't add up from
    // sentence to sentence. It must be read before this sentence is appended below.
    const auto start = qint64(sound.size()) / samplesPerMs, length = qint64(sentence.size()) / samplesPerMs;
    // The words share the sentence evenly: with 8 words in 2400 ms, the fourth lasts from 900 to
    // 1200. Each ends where the next begins, and the last ends with the sentence. Speakers change
    // after two sentences: 0 and 1 belong to the first, 2 and 3 to the second, 4 and 5 to the
    // third, 6 to the first again.
    for (qsizetype word = 0; word < words.size(); word++)
      transcript.words.append({words[word], start + length * word / words.size(),
                               start + length * (word + 1) / words.size(), i / 2 % 3});
    sound.insert(sound.end(), sentence.begin(), sentence.end());
  }
  transcript.duration = qint64(sound.size()) / samplesPerMs;
  writeSpeech(sound, audioPath);
  writeFileAtomically(transcriptPath, transcript.toFile());
}

}  // namespace

Task<SampleRecording> SampleRecording::open(QString folder) {
  // The engine is one for the process, so a second recording uses the one that is running.
  if (!EngineBridge::isInitialized())
    co_await EngineBridge::init(EngineLibrary::open(builtFile("liborvoeditor.so")));
  const QString speech = folder + QStringLiteral("/speech.wav"),
                transcript = folder + QStringLiteral("/transcript.json"),
                working = folder + QStringLiteral("/working.wav");
  writeConversation(speech, transcript);
  co_await OrvoEditorHandle::normalizeAudioToWorkingWav(speech, working, QStringLiteral("working"));
  const auto imported =
      co_await OrvoEditorHandle::importRecording(working, transcript, folder, {}, {}, {}, {});
  const WaveformCache waveforms = co_await WaveformCache::newInstance({});
  co_await imported.handle.setWaveformCache(waveforms);
  co_return SampleRecording{imported.handle, waveforms, working};
}

QHash<QString, SpeakerContact> SampleRecording::contactsOf(const QSet<QString>& speakerIds) {
  const QHash<QChar, QString> names = {{u'a', QStringLiteral("Ann Miller")}, {u'b', QStringLiteral("Bob")}};
  QHash<QString, SpeakerContact> contacts;
  // The ids begin with a, b and c; the third has no name here and so gets no contact.
  for (const QString& id : speakerIds)
    if (names.contains(id[0])) contacts[id] = {id, names[id[0]]};
  return contacts;
}

QColor SampleRecording::colorOf(const QString& speakerId) {
  // The codes of a, b and c are neighbours, 97 to 99, so the three get different hues from any
  // palette of three or more. An empty id takes the first hue.
  const size_t hue = speakerId.isEmpty() ? 0 : speakerId[0].unicode() % SpeakerPalette::hues.size();
  return QColor::fromRgba(SpeakerPalette::hues[hue].identity);
}
