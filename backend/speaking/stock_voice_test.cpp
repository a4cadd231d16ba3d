#include "backend/speaking/stock_voice.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

#include "backend/hearing/speech_recognizer.h"
#include "backend/speaking/full_sound.h"
#include "backend/speaking/speech_service.h"
#include "backend/testing/any_user.h"
#include "backend/testing/real_speech.h"
#include "core/values/json.h"
#include "testing/temporary_folder.h"

namespace {

/// The reader's second sentence, of which the middle is to be replaced.
SpeechRequest requestFor(const QString& text) {
  const RecordedSpeech sound = sentencesOf("librivox").at(1);
  return {.before = "He was not",
          .text = text,
          .after = "young man.",
          .sound = QByteArray(reinterpret_cast<const char*>(sound.data()), qsizetype(sound.size()) * 2),
          .neighbours = SpeechRecognizer::create()->words(sound),
          .takes = {0, 1, 2}};
}

SpeechSamples spokenPartOf(const QByteArray& sound, const QList<SpokenWord>& words) {
  const SpeechSamples all = samplesOf(sound);
  SpeechSamples spoken;
  for (const SpokenWord& word : words)
    for (auto i = size_t(word.start * 16); i < std::min(size_t(word.end * 16), all.size()); i++)
      spoken.push_back(all[i]);
  return spoken;
}

double decibels(const SpeechSamples& samples) {
  return 10 * std::log10(std::inner_product(samples.begin(), samples.end(), samples.begin(), 1.0) /
                         double(samples.size()));
}

/// The median over voiced pieces, by the strongest autocorrelation from 70 to 350 Hz.
double pitchOf(const SpeechSamples& samples) {
  std::vector<double> pitches;
  for (size_t at = 0; at + 900 < samples.size(); at += 320) {
    const auto product = [&](size_t lag) {
      double sum = 0;
      for (size_t i = at; i < at + 640; i++) sum += double(samples[i]) * samples[i + lag];
      return sum;
    };
    size_t best = 46;
    for (size_t lag = 46; lag < 229; lag++)
      if (product(lag) > product(best)) best = lag;
    if (product(best) > 0.6 * product(0)) pitches.push_back(16000.0 / double(best));
  }
  std::ranges::nth_element(pitches, pitches.begin() + ptrdiff_t(pitches.size() / 2));
  return pitches.at(pitches.size() / 2);
}

}  // namespace

TEST(StockVoice, AWordIsAboutAsLoudAsTheOldOne) {
  SpeechRequest request = requestFor("foot");
  request.takes = {0};
  for (const double level : {50., 60., 70.}) {
    SpeechSamples old(600 * kFullSamplesPerMs);
    for (size_t i = 0; i < old.size(); i++)
      old[i] = qint16(std::pow(10, level / 20) * std::sqrt(2) * std::sin(double(i) / 50));
    request.old = QByteArray(reinterpret_cast<const char*>(old.data()), qsizetype(old.size()) * 2);
    request.oldWords = {200, 400};
    EXPECT_NEAR(decibels(samplesOf(speak(request).takes.first().sound)), level, 4);
  }
}

TEST(StockVoice, TakesDifferAndSoundLikeTheirNeighbours) {
  const SpeechRequest request = requestFor(QString::fromUtf8("a very “sensible” and agreeable"));
  const SpeechSamples around = spokenPartOf(request.sound, request.neighbours);
  const SpeechAnswer answer = SpeechAnswer::fromJson(speak(request).toJson());
  ASSERT_EQ(answer.takes.size(), 3);
  EXPECT_NE(answer.takes[0].sound, answer.takes[1].sound);
  EXPECT_NE(answer.takes[1].sound, answer.takes[2].sound);
  int found = 0;
  const auto recognizer = SpeechRecognizer::create();
  for (const SpokenTake& take : answer.takes) {
    ASSERT_EQ(take.words.size(), 5);
    EXPECT_EQ(take.words[2].text, QString::fromUtf8("“sensible”"));
    const SpeechSamples spoken = spokenPartOf(take.sound, take.words);
    EXPECT_NEAR(decibels(spoken), decibels(around), 4);
    EXPECT_NEAR(12 * std::log2(pitchOf(spoken) / pitchOf(around)), 0, 2);
    for (const SpokenWord& word : recognizer->words(samplesOf(take.sound)))
      found += QString("a very sensible and agreeable").split(' ').contains(word.text);
  }
  EXPECT_GT(found, 15 / 2);
}

TEST(StockVoice, HasNothingAboveWhatTheRecordingHas) {
  constexpr double kHighest = 4000. / kSpeechRate;
  const auto below = [](const SpeechSamples& sound, double highest) {
    const LowPass filter(highest);
    SpeechSamples low;
    for (size_t i = 0; i < sound.size(); i++)
      low.push_back(qint16(std::lround(filter.at(std::span(sound), ptrdiff_t(i)))));
    return low;
  };
  SpeechRequest request = requestFor("special sauces");
  const SpeechSamples phone = below(samplesOf(request.sound), kHighest);
  request.sound = QByteArray(reinterpret_cast<const char*>(phone.data()), qsizetype(phone.size()) * 2);
  for (const SpokenTake& take : speak(request).takes) {
    const SpeechSamples spoken = samplesOf(take.sound);
    SpeechSamples above = below(spoken, kHighest * 1.3);
    for (size_t i = 0; i < above.size(); i++) above[i] = qint16(spoken[i] - above[i]);
    EXPECT_LT(decibels(above), decibels(spoken) - 35);
  }
}

TEST(StockVoice, TheServiceRefusesWhatItCannotSpeak) {
  TemporaryFolder folder;
  BackendServer server(folder.path(), 0, [](BackendContext& context) {
    context.tokens = std::make_shared<AnyUser>();
    std::vector<std::unique_ptr<BackendService>> services;
    services.push_back(std::make_unique<SpeechService>(context));
    return services;
  });
  const auto statusOf = [&](const SpeechRequest& request, const char* token = "ada") {
    httplib::Client client("127.0.0.1", server.port());
    return client
        .Post("/api/speech/", {{"Authorization", std::string("Bearer ") + token}},
              toJsonText(request.toJson()).toStdString(), "application/json")
        ->status;
  };
  const SpeechRequest good{
      .text = "hello", .sound = QByteArray(32'000, 0), .neighbours = {{"a", 0, 900}}, .takes = {0}};
  EXPECT_EQ(statusOf(good), 200);
  EXPECT_EQ(statusOf(good, "old"), 401);
  SpeechRequest bad[] = {good, good, good, good, good, good, good, good};
  bad[0].text = "- ... -";
  bad[1].text = QString(1001, 'a');
  bad[2].neighbours = {{"a", 0, 1100}};
  bad[3].neighbours = {{"a", 500, 400}};
  bad[4].takes = {7};
  bad[5].sound = QByteArray(31'000 * 32, 0);
  bad[6].neighbours = {{QString(1001, 'a'), 0, 900}};
  bad[7].neighbours = {{"a", 500, 900}, {"b", 0, 400}};
  for (const SpeechRequest& request : bad) EXPECT_EQ(statusOf(request), 400) << &request - bad;
}
