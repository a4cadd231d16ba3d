/*
 * Feeds hand-written JSON, bytes and text to the readers of the wire formats and checks what they
 * accept and how they refuse. The JSON readers refuse by throwing JsonError, the reader of
 * microphone turns by an empty list, the time parser by giving no value. Transcripts, turns and
 * presign replies also go out and back in, which holds writer and reader to one format. The tests
 * share no data, and the time zone one of them sets for the whole process is removed again at its
 * end.
 */
#include <gtest/gtest.h>

#include "core/wire/assistant_messages.h"
#include "core/wire/microphone_turns.h"
#include "core/wire/row_sync.h"
#include "core/wire/speaker_names.h"
#include "core/wire/transcript.h"
#include "core/wire/upload_messages.h"
#include "testing/temporary_folder.h"

TEST(Wire, ATranscriptComesBackFromItsFileAndNamesEachSpeakerOncePerRun) {
  const QString anna = "0123456789abcdef0123", ben = "ffffffff-0000-4000-8000-000000000001";
  // The fourth entry of a word is an index into the speakers, and a topic begins with the index of
  // a word: "Answers" starts at word 2, "Yes".
  const Transcript transcript{"en",
                              2000,
                              {anna, ben},
                              {{"Hi", 0, 200, 0, 0.5}, {"there.", 250, 600, 0, 1}, {"Yes", 900, 1200, 1, 1}},
                              {{0, "Greetings"}, {2, "Answers"}}};
  EXPECT_EQ(Transcript::fromFile(transcript.toFile()), transcript);
  // Words 0 and 1 share speaker 0 and so one line; word 2 changes to speaker 1 and opens the next.
  EXPECT_EQ(transcript.plainText(), "[" + anna + "]: Hi there.\n[" + ben + "]: Yes");
  // In turn: no fields, not an object, a word by speaker 0 of an empty list, and a topic at word 1
  // where only word 0 exists.
  for (
      const char* broken :
      {"{}", "[]", R"({"version":1,"language":"en","duration":1,"speakers":[],"words":[["a",0,1,0,1]]})",
       R"({"version":1,"language":"en","duration":1,"speakers":["a"],"words":[["a",0,1,0,1]],"topics":[[1,"a"]]})"})
    EXPECT_THROW(Transcript::fromFile(broken), JsonError) << broken;
}

TEST(Wire, TheTurnsOfAMixAreFoundAtItsEndIfTheyAreWhole) {
  // The last time is above 2^31, so a reader that used signed 32-bit numbers would fail here.
  const std::vector<MicrophoneTurn> turns = {{1200, 2}, {1500, 0}, {4'000'000'000, 2}};
  const QByteArray chunk = chunkOf(turns);
  TemporaryFolder folder;
  // Opening for writing empties the file, so nothing of the case before remains, and closing it
  // flushes the bytes before they are read.
  const auto foundIn = [&](const QByteArray& content) {
    QFile file(folder.path("mix.wav"));
    EXPECT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(content);
    file.close();
    return microphoneTurnsIn(file.fileName());
  };
  EXPECT_EQ(foundIn("samples" + chunk), turns);
  // Writing a byte into tooMany detaches it from chunk, which must stay whole for the cases below.
  QByteArray unordered = chunkOf({{1500, 2}, {1200, 0}}), tooMany = chunk;
  tooMany[chunk.size() - 8] = 9;
  // A damaged chunk yields no turns at all, not the ones before the damage.
  for (const QByteArray& other : {QByteArray(), QByteArray("mics"), QByteArray("samples"), chunk.chopped(1),
                                  chunk.right(12), unordered, tooMany})
    EXPECT_TRUE(foundIn(other).empty()) << other.toHex().toStdString();
  EXPECT_TRUE(microphoneTurnsIn(folder.path("missing")).empty());
}

TEST(Wire, APresignReplyNeedsItsLimitsAndTakesTheRecordingAsFile) {
  Json reply = Json::parse(R"({"upload":{"url":"http://127.0.0.1/o","fields":{"z":"1","a":"2"}},"key":"k",
                               "recordingId":"r","maxBytes":5.0,"expiresIn":60})");
  const auto response = PresignUploadResponse::fromJson(reply);
  EXPECT_EQ(response.fileId, "r");
  // The fields keep the order of the reply; sorted by name, "a" would come first.
  EXPECT_EQ(response.fields.first().first, "z");
  EXPECT_EQ(PresignUploadResponse::fromJson(response.toJson()).maxBytes, 5);
  for (const char* key : {"maxBytes", "expiresIn", "recordingId"}) {
    // Each round erases from a fresh copy, so exactly one key is absent.
    Json without = reply;
    without.erase(key);
    EXPECT_THROW(PresignUploadResponse::fromJson(without), JsonError) << key;
  }
}

TEST(Wire, APresignRequestHoldsNoNumberThatDoesNotFit) {
  // A part number can stand alone, in a list or inside an object of a list, and each place must
  // check it.
  for (const char* numbers :
       {R"("partNumber":%1)", R"("partNumbers":[%1])", R"("parts":[{"partNumber":%1,"eTag":""}])"}) {
    const auto read = [&](const char* number) {
      const QString text =
          R"({"type":"recording","operation":"multipartPart",)" + QString(numbers).arg(number) + "}";
      return PresignRequest::fromJson(parseJson(text.toUtf8()));
    };
    // 5.0 is whole and passes although written as a fraction; 1e19 lies above 9.2e18, the most a
    // signed 64-bit number holds.
    EXPECT_NO_THROW(read("5.0"));
    EXPECT_THROW(read("1e19"), JsonError) << numbers;
  }
}

TEST(Wire, AStoredTimeWithoutAZoneIsUtc) {
  const auto at = [](const char* text) {
    return parseNaiveUtcTimestamp(QString(text)).value().toString(Qt::ISODate);
  };
  EXPECT_EQ(at("2026-01-02T10:00:00"), "2026-01-02T10:00:00Z");
  // A zone in the text wins over the assumption of UTC: 10:00 at +02:00 is 08:00 UTC.
  EXPECT_EQ(at("2026-01-02T10:00:00+02:00"), "2026-01-02T08:00:00Z");
  EXPECT_FALSE(parseNaiveUtcTimestamp(QString()));
  EXPECT_FALSE(parseNaiveUtcTimestamp(QString("soon")));
  // Clocks in Berlin jump from 02:00 to 03:00 that night, so a detour through local time would
  // move 02:30. The C library takes up the changed variable at tzset.
  qputenv("TZ", "Europe/Berlin");
  tzset();
  EXPECT_EQ(at("2026-03-29T02:30:00"), "2026-03-29T02:30:00Z") << "no such hour where summer time begins";
  qunsetenv("TZ");
  tzset();
}

/// A frame as the other side hears it again; "none" for one without a record, "error" for an unreadable one.
std::string heard(const char* frame) {
  try {
    const auto message = parseEditorMessage(parseJson(frame));
    if (!message) return "none";
    // Writing the record out again shows which defaults were filled in and which fields were
    // dropped.
    return std::visit([](const auto& record) { return record.toJson().dump(); }, *message);
  } catch (const JsonError&) {
    return "error";
  }
}

TEST(Wire, AnAssistantsFrameIsReadWithCare) {
  const struct {
    // A null operation_id counts as absent, while a real one demands its companions, such as
    // run_id. Unknown or missing types give "none", a type that is no string "error".
    const char* frame;
    // Optional parts that do not fit are left out and the rest survives: a selection with start_ms
    // "1" vanishes, the message stays. Numbers may be converted, as 4.9 to 4.
    const char* expected;
  } cases[] = {
      {R"({"type":"client_tool_call","tool_call_id":"1","tool_name":"undo","operation_id":null})",
       R"({"type":"client_tool_call","tool_call_id":"1","tool_name":"undo","arguments":{},"timeout":5.0})"},
      {R"({"type":"client_tool_call","tool_call_id":"1","tool_name":"undo","operation_id":"o"})", "error"},
      {R"({"type":"client_tool_call","tool_call_id":"1","tool_name":"undo","arguments":[]})", "error"},
      {R"({"type":"client_tool_call","tool_call_id":"1","tool_name":"undo","timeout":12,"operation_id":"o",
           "run_id":"r","execution_session_id":"s","writer_epoch":1,"arguments_hash":"h","arguments_json":"{}"})",
       R"({"operation_id":"o","run_id":"r","execution_session_id":"s","writer_epoch":1,"expected_context":null,)"
       R"("arguments_hash":"h","arguments_json":"{}","type":"client_tool_call","tool_call_id":"1",)"
       R"("tool_name":"undo","arguments":{},"timeout":12.0})"},
      {R"({"type":"tool_result","operation_id":null,"run_id":"r"})",
       R"({"operation_id":null,"type":"tool_result","tool_call_id":"","result":{},"error":null})"},
      {R"({"type":"session_info","session_id":"s","protocol_version":4.9,"capabilities":[1,"a"]})",
       R"({"type":"session_info","session_id":"s","is_new_session":true,"persistence_enabled":false,)"
       R"("protocol_version":4,"capabilities":["1","a"]})"},
      {R"({"type":"session_history","messages":[{"role":"user","content":"a"},"b"]})", "error"},
      {R"({"type":"suggestions","items":["a",2,null,"b"]})", R"({"type":"suggestions","items":["a","b"]})"},
      {R"({"type":"message","role":"assistant","support_article":{"title":"t","url":""}})",
       R"({"type":"message","role":"assistant","content":""})"},
      {R"({"type":"feedback_state","chat":{"m1":"up","m2":1},"panels":5})",
       R"({"type":"feedback_state","chat":{"m1":"up"},"panels":{}})"},
      {R"({"type":"user_message","content":"a","selection":{"start_ms":"1","end_ms":2}})",
       R"({"type":"user_message","content":"a"})"},
      {R"({"type":"tool_status_response"})", "none"},
      {R"({})", "none"},
      {R"([])", "none"},
      {R"({"type":5})", "error"},
  };
  for (const auto& [frame, expected] : cases) EXPECT_EQ(heard(frame), expected) << frame;
  // 2^64 - 1 has to arrive exactly, which a double could not hold. Cast to unsigned, -1 would
  // become the same number, hence the refusal below.
  EXPECT_EQ(SetCommit::fromJson(parseJson(R"({"commit_id":18446744073709551615})")).commitId, ~0ull);
  EXPECT_THROW(SetCommit::fromJson(parseJson(R"({"commit_id":-1})")), JsonError);
}

TEST(Wire, ANameMeansWhoIsCalledSo) {
  // Answers are indices, so both Bobs are reported. Case and outer spaces do not count, and one
  // whole word of a name is enough, but "anna" inside "Joanna" is not, nor is the "speaker" that
  // "speaker 1" shares with "Speaker 4".
  const QStringList names = {"Ann Lee", "Joanna", "Bob", "Speaker 4", "Bob"};
  const std::pair<const char*, QList<qsizetype>> cases[] = {
      {" ann ", {0}},     {"lee", {0}},      {"Bob", {2, 4}}, {"Joanna Smith", {1}},
      {"speaker 4", {3}}, {"speaker 1", {}}, {"anna", {}},    {" ", {}}};
  for (const auto& [name, meant] : cases) EXPECT_EQ(speakersMeantBy(name, names), meant) << name;
}
