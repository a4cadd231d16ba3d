#include "backend/processing/processing_service.h"

#include <gtest/gtest.h>

#include "backend/processing/speech_audio.h"
#include "backend/processing/voice_sample.h"
#include "backend/rows/rows_service.h"
#include "backend/testing/any_user.h"
#include "core/files/disk_full.h"
#include "core/files/files.h"
#include "testing/full_disk.h"
#include "testing/spoken_file.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

namespace {

class ProcessingTest : public testing::Test {
 protected:
  QString upload(const QString& extension, const QByteArray& content, const QString& name = {}) {
    const IncomingRecording recording = *recordings_->begin("ada", extension, name);
    if (!renamed_.isEmpty())  // By the user, while it comes.
      rows_->update("ada", {"recordings", recording.id}, {{"title", renamed_}});
    writeFileAtomically(objects_->incomingPath("file"), content);
    recordings_->completed(recording, "file", "digest");
    return recording.id;
  }
  Json row(const QString& id) { return rows_->read("ada", {"recordings", id}); }
  QString statusAtTheEnd(const QString& id) {
    QString status;
    EXPECT_TRUE(waitFor(
        [&] {
          status = row(id)["status"].get<QString>();
          return status == "600" || status.right(2) != "00" || status == "900";
        },
        60'000));
    return status;
  }
  void seed(const char* path, const Json& body) {
    httplib::Client client("127.0.0.1", server_.port());
    EXPECT_EQ(client.Post(path, {{"Authorization", "Bearer ada"}}, body.dump(), "application/json")->status,
              200);
  }
  QByteArray spoken(const QString& text, const QString& name) {
    speakToFile(text, folder_.path(name));
    return readFile(folder_.path(name));
  }

  QString renamed_;
  TemporaryFolder folder_;
  std::shared_ptr<AccountRows> rows_ = std::make_shared<AccountRows>(folder_.path("rows.db"));
  std::shared_ptr<ObjectStore> objects_ = std::make_shared<ObjectStore>(folder_.path("objects"));
  std::shared_ptr<IncomingRecordings> recordings_ =
      std::make_shared<IncomingRecordings>(folder_.path("uploads.db"), rows_, objects_);
  BackendServer server_{folder_.path(), 0, [this](BackendContext& context) {
                          context.tokens = std::make_shared<AnyUser>();
                          context.takesSeeds = true;
                          std::vector<std::unique_ptr<BackendService>> services;
                          services.push_back(std::make_unique<RowsService>(context, rows_));
                          services.push_back(std::make_unique<ProcessingService>(
                              context, rows_, objects_, recordings_, std::chrono::milliseconds(50)));
                          return services;
                        }};
};

}  // namespace

TEST_F(ProcessingTest, TellsHowMuchOfALongRecordingIsHeard) {
  const QString id = upload(
      "m4a", spoken(QString("Today we talk about the history of the city. ").repeated(20), "talk.m4a"));
  QList<int> told;
  ASSERT_TRUE(waitFor(
      [&] {
        const Json now = row(id);
        const int percent = now["upload_progress"].get<int>();
        if (now["status"] == "400" && (told.isEmpty() || told.last() != percent)) told << percent;
        return now["status"] == "600";
      },
      60'000));
  EXPECT_GT(told.size(), 1);
  EXPECT_TRUE(std::ranges::is_sorted(told)) << "it runs backwards";
}

TEST_F(ProcessingTest, ASpokenFileBecomesARecordingWithItsWords) {
  const QString text =
      "Welcome to the program. Today we talk about the history of the city and the people who live there. ";
  const QString id = upload("m4a", spoken(text.repeated(4), "talk.m4a"), "ZOOM0012");
  ASSERT_EQ(statusAtTheEnd(id), "600");
  const Json recording = row(id);
  EXPECT_TRUE(recording["title"].get<QString>().startsWith("Welcome to the"));
  EXPECT_NEAR(recording["duration"].get<double>(), 24, 4);
  const auto facts = parseJson(recording["ai_metadata"].get<QString>().toUtf8());
  EXPECT_EQ(facts["language"], "en");

  const auto file =
      objects_->find(ObjectStore::keyOf("ada", recording["transcript_file_id"].get<QString>(), "json"));
  const Transcript transcript = Transcript::fromFile(readFile(file->path));
  EXPECT_EQ(recording["transcript_text"], transcript.plainText().toStdString());
  EXPECT_TRUE(transcript.plainText().startsWith("[" + transcript.speakers.first() + "]: Welcome to the"));
  QList<qint64> city;  // is said four times, each once
  for (const SpokenWord& word : transcript.words)
    if (word.text.startsWith("city")) city.append(word.start);
  ASSERT_EQ(city.size(), 4);
  EXPECT_NEAR(city[1] - city[0], city[2] - city[1], 200);

  Json versions = Json::array();
  for (const SyncedRow& synced : rows_->answer("ada", {}, [] { return true; }).rows)
    if (synced.key.table == "orvos") versions.push_back(synced.data);
  ASSERT_EQ(versions.size(), 1);
  EXPECT_EQ(versions[0]["recording_id"], id.toStdString());
  EXPECT_EQ(versions[0]["audio_key"], id.toStdString())
      << "clients keep a working copy of a file only under its bare id";

  const auto knownVoices = [&] {
    return Connection(folder_.path("voices.db"), Connection::Role::Reader)
        .number("SELECT count(*) FROM voices");
  };
  EXPECT_EQ(knownVoices(), 1);
  rows_->remove("ada", {"recordings", id});
  EXPECT_TRUE(waitFor([&] { return knownVoices() == 0; }));
}

TEST_F(ProcessingTest, SoundThatChangesItsFormOnTheWayKeepsItsLength) {
  QByteArray joined;
  for (const auto& [channels, rate] : {std::pair("2", "48000"), std::pair("1", "16000")}) {
    const QString piece = folder_.path("piece.aac");
    ASSERT_EQ(QProcess::execute("ffmpeg", {"-v", "error", "-y", "-f", "lavfi", "-i", "sine=duration=2", "-ac",
                                           channels, "-ar", rate, piece}),
              0);
    joined += readFile(piece);
  }
  const QString id = upload("aac", joined, "Episode 7");
  ASSERT_EQ(statusAtTheEnd(id), "600");
  EXPECT_EQ(row(id)["title"], "Episode 7");
  EXPECT_NEAR(row(id)["duration"].get<double>(), 4, 0.3);
}

TEST_F(ProcessingTest, ChannelsThatAreOppositeAreHeardNevertheless) {
  const QString file = folder_.path("opposite.wav");
  ASSERT_EQ(QProcess::execute("ffmpeg", {"-v", "error", "-f", "lavfi", "-i",
                                         "aevalsrc=0.5*sin(880*t)|-0.4*sin(880*t):s=48000:d=2", file}),
            0);
  SpeechAudio audio(file, folder_.path("speech"), [] { return false; });
  qint64 start = 0;
  const SpeechSamples heard = audio.nextStretch({.shortest = 5, .longest = 10}, &start);
  EXPECT_NEAR(double(heard.size()), 2 * kSpeechRate, 100);
  EXPECT_NEAR(std::ranges::max(heard), 16384, 300);
}

TEST_F(ProcessingTest, CodedSoundIsHeardInTimeAlsoWhereItsFileDoesntSayHowLateItIs) {
  const QString file = folder_.path("untold.mp3");
  ASSERT_EQ(
      QProcess::execute("ffmpeg", {"-v", "error", "-f", "lavfi", "-i",
                                   "aevalsrc=0.5*sin(880*t)*gt(t\\,0.5):d=2", "-write_xing", "0", file}),
      0);
  SpeechAudio audio(file, folder_.path("speech"), [] { return false; });
  const SpeechSamples heard = audio.part(0, 2000);
  const auto tone = std::ranges::find_if(heard, [](qint16 sample) { return std::abs(sample) > 1000; });
  EXPECT_NEAR(double(tone - heard.begin()) / kSpeechSamplesPerMs, 500, 2);
}

TEST_F(ProcessingTest, OfSeveralTracksTheFirstOneWithSoundIsHeard) {
  const QString file = folder_.path("two.m4a");
  ASSERT_EQ(QProcess::execute("ffmpeg", {"-v", "error", "-f", "lavfi", "-i", "anullsrc=d=2", "-f", "lavfi",
                                         "-i", "sine=duration=2", "-map", "0", "-map", "1", file}),
            0);
  SpeechAudio audio(file, folder_.path("speech"), [] { return false; });
  qint64 start = 0;
  const SpeechSamples heard = audio.nextStretch({.shortest = 5, .longest = 10}, &start);
  EXPECT_NEAR(double(heard.size()), 2 * kSpeechRate, 2000);
  EXPECT_GT(std::ranges::max(heard), 1000);
}

TEST_F(ProcessingTest, GoesOnWhenWhatBecameOfARecordingCantBeStored) {
  Connection(folder_.path("rows.db"), Connection::Role::Writer)
      .run(
          "CREATE TRIGGER full BEFORE INSERT ON rows WHEN json_extract(NEW.data, '$.status') = '302' BEGIN "
          "SELECT RAISE(ABORT, 'the disk is full'); END");
  seed("/seed/outcomes", Json::array({{{"status", "302"}, {"error", "Damaged"}},
                                      {{"status", "201"}, {"error", "Incomplete"}}}));
  const QString lost = upload("wav", "sound"), next = upload("wav", "sound");
  EXPECT_EQ(statusAtTheEnd(next), "201");
  EXPECT_EQ(row(lost)["status"], "300");
}

TEST_F(ProcessingTest, WaitsWhileTheDiskIsFullAndSaysSo) {
  ASSERT_EQ(QProcess::execute("ffmpeg", {"-v", "error", "-f", "lavfi", "-i", "sine=duration=60", "-b:a",
                                         "64k", folder_.path("tone.mp3")}),
            0);
  const QByteArray sound = readFile(folder_.path("tone.mp3"));
  std::optional<FullDisk> disk(std::in_place, 1 << 20);  // Not enough for what is made of a minute.
  const QString id = upload("mp3", sound);
  ASSERT_TRUE(waitFor([&] { return row(id)["processing_error"] == kDiskFull; }));
  EXPECT_EQ(row(id)["status"], "300");
  disk.reset();
  EXPECT_EQ(statusAtTheEnd(id), "600");
  EXPECT_TRUE(row(id)["processing_error"].is_null());
}

TEST_F(ProcessingTest, WhatFailsSaysWhyAndSeedsSayWhatBecomesOfTheNext) {
  EXPECT_EQ(statusAtTheEnd(upload("wav", "no sound")), "302");
  const QByteArray sound = spoken("Hello", "hello.wav");
  const Transcript talk{"en",
                        900,
                        {"aaaaaaaaaaaaaaaaaaaaaaaa", "bbbbbbbbbbbbbbbbbbbbbbbb"},
                        {{"Hi.", 0, 300, 0, 1}, {"Um,", 400, 600, 1, 1}, {"hello.", 600, 900, 1, 1}}};
  seed("/seed/outcomes", Json::array({{{"status", "402"}, {"error", "Too noisy"}},
                                      {{"transcript", parseJson(talk.toFile())}}}));
  const QString noisy = upload("wav", sound);
  renamed_ = "Harbour";
  const QString good = upload("wav", sound);
  EXPECT_EQ(statusAtTheEnd(noisy), "402");
  EXPECT_EQ(row(noisy)["processing_error"], "Too noisy");
  EXPECT_EQ(statusAtTheEnd(good), "600");
  EXPECT_EQ(row(good)["transcript_text"], talk.plainText().toStdString());
  EXPECT_EQ(row(good)["title"], "Harbour");
  EXPECT_EQ(parseJson(row(good)["ai_metadata"].get<QString>().toUtf8())["filler_words"], Json::array({"um"}));
  constexpr qint64 kMinute = 60'000;
  const auto sampleFor = [&](const char* owner, bool goesOn = true) {
    return voiceSample(*objects_, *recordings_, owner, good, talk.speakers[1], kMinute,
                       [=] { return goesOn; });
  };
  const VoiceSample sample = sampleFor("ada");
  EXPECT_EQ(sample.recorded, talk.words.mid(1));
  ASSERT_EQ(sample.words.size(), 2);
  EXPECT_EQ(sample.words[1].start - sample.words[0].start, 200);
  EXPECT_FALSE(sample.sound.empty());
  EXPECT_TRUE(sampleFor("ada", false).sound.empty());
  EXPECT_TRUE(sampleFor("bob").words.isEmpty());

  seed("/seed/rows", Json::array({{"folders", "one", {{"title", "One"}}}, {"recordings", noisy, nullptr}}));
  EXPECT_EQ(rows_->read("ada", {"folders", "one"})["owner_id"], "ada");
  EXPECT_TRUE(row(noisy).is_null());
}
