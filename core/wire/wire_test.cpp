#include <gtest/gtest.h>

#include "core/wire/row_sync.h"
#include "core/wire/transcript.h"
#include "core/wire/upload_messages.h"

TEST(Wire, ATranscriptComesBackFromItsFileAndNamesEachSpeakerOncePerRun) {
  const QString anna = "0123456789abcdef0123", ben = "ffffffff-0000-4000-8000-000000000001";
  const Transcript transcript{"en",
                              2000,
                              {anna, ben},
                              {{"Hi", 0, 200, 0, 0.5}, {"there.", 250, 600, 0, 1}, {"Yes", 900, 1200, 1, 1}},
                              {{0, "Greetings"}, {2, "Answers"}}};
  EXPECT_EQ(Transcript::fromFile(transcript.toFile()), transcript);
  EXPECT_EQ(transcript.plainText(), "[" + anna + "]: Hi there.\n[" + ben + "]: Yes");
  for (
      const char* broken :
      {"{}", "[]", R"({"version":1,"language":"en","duration":1,"speakers":[],"words":[["a",0,1,0,1]]})",
       R"({"version":1,"language":"en","duration":1,"speakers":["a"],"words":[["a",0,1,0,1]],"topics":[[1,"a"]]})"})
    EXPECT_THROW(Transcript::fromFile(broken), JsonError) << broken;
}

TEST(Wire, APresignReplyNeedsItsLimitsAndTakesTheRecordingAsFile) {
  Json reply = Json::parse(R"({"upload":{"url":"http://127.0.0.1/o","fields":{"z":"1","a":"2"}},"key":"k",
                               "recordingId":"r","maxBytes":5.0,"expiresIn":60})");
  const auto response = PresignUploadResponse::fromJson(reply);
  EXPECT_EQ(response.fileId, "r");
  EXPECT_EQ(response.fields.first().first, "z");
  EXPECT_EQ(PresignUploadResponse::fromJson(response.toJson()).maxBytes, 5);
  for (const char* key : {"maxBytes", "expiresIn", "recordingId"}) {
    Json without = reply;
    without.erase(key);
    EXPECT_THROW(PresignUploadResponse::fromJson(without), JsonError) << key;
  }
}

TEST(Wire, AStoredTimeWithoutAZoneIsUtc) {
  const auto at = [](const char* text) {
    return parseNaiveUtcTimestamp(QString(text)).value().toString(Qt::ISODate);
  };
  EXPECT_EQ(at("2026-01-02T10:00:00"), "2026-01-02T10:00:00Z");
  EXPECT_EQ(at("2026-01-02T10:00:00+02:00"), "2026-01-02T08:00:00Z");
  EXPECT_FALSE(parseNaiveUtcTimestamp(QString()));
  EXPECT_FALSE(parseNaiveUtcTimestamp(QString("soon")));
}
