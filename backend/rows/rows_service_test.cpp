/*
 * Checks the rows both through a real server, as clients reach them, and directly on AccountRows
 * where a test needs its own clock, a second database or many threads. The fixture's helpers send
 * writes and ask /sync, so those tests see merged rows just as a client is told them. Most merge
 * tests send edits in an order that differs from that of their times, then look at which value of
 * each column stands. Tests with a TestClock move time by hand and so don't depend on how fast
 * they run.
 */
#include "backend/rows/rows_service.h"

#include <gtest/gtest.h>

#include "backend/testing/any_user.h"
#include "core/values/json.h"
#include "core/values/new_id.h"
#include "core/values/time_format_utils.h"
#include "testing/temporary_folder.h"
#include "testing/test_clock.h"

namespace {

// A client that knows nothing yet: "after" 0 asks for every row, and "wait" 0 for an answer at
// once.
const Json kStart = {{"epoch", ""}, {"after", 0}, {"settle", Json::array()}, {"wait", 0}};

// The bearer token names the user, so a test acts for another account by passing another name. The
// order of the members matters: the server needs the folder and the client needs the server's
// port, and they are destroyed the other way round, so the server is gone before its folder.
class RowsServiceTest : public testing::Test {
 protected:
  // Gives the parsed body for status 200, else the bare status as a number, or 0 when no answer
  // came at all.
  Json post(const std::string& user, const char* path, const Json& body) {
    const auto answer =
        client_.Post(path, {{"Authorization", "Bearer " + user}}, body.dump(), "application/json");
    return answer && answer->status == 200 ? Json::parse(answer->body) : Json(answer ? answer->status : 0);
  }
  // Builds the request by hand so that one helper serves PUT, PATCH and DELETE with the same kind
  // of body. The columns are laid over the id, so a removal can leave them out.
  int send(const std::string& user, const std::string& method, const std::string& id,
           const Json& columns = Json::object(), const char* table = "folders") {
    httplib::Request request;
    request.method = method;
    request.path = "/api/upload_data/";
    request.headers = {{"Authorization", "Bearer " + user}, {"Content-Type", "application/json"}};
    Json data = {{"id", id}};
    data.update(columns);
    request.body = Json({{"table", table}, {"data", data}}).dump();
    return client_.send(request)->status;
  }

  /// As clients of "ada" are told it.
  Json row(const std::string& id, const char* table = "folders") {
    // Starts from 0, so other rows of the account may be in the answer as well. The one to settle
    // is read from its end.
    Json question = kStart;
    question["settle"] = Json::array({Json::array({table, id})});
    return post("ada", "/sync", question)["rows"].back()[2];
  }

  TemporaryFolder folder_;
  BackendServer server_{
      folder_.path(), 0, [](BackendContext& context) {
        context.tokens = std::make_shared<AnyUser>();
        std::vector<std::unique_ptr<BackendService>> services;
        services.push_back(std::make_unique<RowsService>(
            context, std::make_shared<AccountRows>(context.dataFolder.filePath("rows.db"))));
        return services;
      }};
  httplib::Client client_{"127.0.0.1", server_.port()};
};

}  // namespace

// Reading and writing across accounts are both tried. Eve's attempts must fail and also leave the
// row as it was, which the last line checks.
TEST_F(RowsServiceTest, EveryAccountReachesItsOwnRowsOnly) {
  EXPECT_EQ(send("ada", "PUT", "f", {{"owner_id", "ada"}, {"title", "Mine"}}), 200);
  // The row is new, so it is the named owner alone that gets this refused.
  EXPECT_EQ(send("ada", "PUT", "g", {{"owner_id", "eve"}}), 403);
  EXPECT_EQ(send("eve", "PUT", "f", {{"owner_id", "eve"}}), 403);
  EXPECT_EQ(send("eve", "PATCH", "f", {{"title", "Stolen"}}), 403);
  // A removal is answered with 404, where the writes to the same row get 403.
  EXPECT_EQ(send("eve", "DELETE", "f"), 404);
  Json stolen = kStart;
  stolen["settle"] = Json::parse(R"([["folders", "f"]])");
  // Null is also what a deleted row looks like, so the answer tells her nothing of its columns.
  EXPECT_EQ(post("eve", "/sync", stolen)["rows"], Json::parse(R"([["folders", "f", null]])"));
  EXPECT_EQ(row("f")["title"], "Mine");
}

// The first /sync already makes the contact, so provisioning afterwards must find it and leave a
// single one.
TEST_F(RowsServiceTest, EveryUserFindsTheirOwnContactUntilTheyDeleteIt) {
  const std::string ada = "ada@example.org";
  const Json contact = post(ada, "/sync", kStart)["rows"][0];
  EXPECT_EQ(contact[0], "contacts");
  EXPECT_EQ(contact[2]["email"], ada);
  // The first name falls back to what stands before the @ of the address.
  EXPECT_EQ(contact[2]["first_name"], "ada");
  post(ada, "/api/provision-account/", {{"displayName", "Ada"}});
  EXPECT_EQ(post(ada, "/sync", kStart)["rows"].size(), 1);
  const auto answer = client_.Delete("/api/upload_data/", {{"Authorization", "Bearer " + ada}},
                                     Json({{"table", "contacts"}, {"data", {{"id", contact[1]}}}}).dump(),
                                     "application/json");
  EXPECT_EQ(answer->status, 200);
  // This /sync tries to provide the contact once more. Null shows that a deleted one counts as
  // having been there.
  EXPECT_EQ(post(ada, "/sync", kStart)["rows"],
            Json::parse("[[\"contacts\", " + contact[1].dump() + ", null]]"));
}

// Both early writes are sent a second time after the third one, as by a client that never got its
// answers. Neither may set the title back from "Three".
TEST_F(RowsServiceTest, AWriteThatComesAgainLeavesWhatOthersWroteSince) {
  const Json made = {{"owner_id", "ada"}, {"title", "One"}, {"updated_at", "2020-01-01"}};
  const Json renamed = {{"title", "Two"}, {"updated_at", "2020-01-02"}};
  EXPECT_EQ(send("ada", "PUT", "f", made), 200);
  EXPECT_EQ(send("ada", "PATCH", "f", renamed), 200);
  EXPECT_EQ(send("ada", "PATCH", "f", {{"title", "Three"}, {"updated_at", "2020-01-03"}}), 200);
  EXPECT_EQ(send("ada", "PUT", "f", made), 200);
  EXPECT_EQ(send("ada", "PATCH", "f", renamed), 200);
  EXPECT_EQ(post("ada", "/sync", kStart)["rows"][0][2]["title"], "Three");
}

// For each column the edits arrive with the hours 10, 12, 11, then 14 for another column, then 13.
// The expected winner depends on the hours alone, not on the arrival.
TEST_F(RowsServiceTest, OfEachThingTheNewestStandsWhicheverComesFirst) {
  const std::pair<const char*, const char*> things[] = {
      {"recordings", "title"},      {"recordings", "summary"}, {"recordings", "orvoproj_file_id"},
      {"recordings", "deleted_at"}, {"orvos", "audio_key"},    {"contacts", "last_name"},
      {"folders", "description"}};
  for (const auto& [table, column] : things) {
    // Contacts and folders carry the time of an edit in another column than the other tables do.
    const char* time = table == std::string_view("contacts") || table == std::string_view("folders")
                           ? "updated_at"
                           : "last_modified";
    // Sends one column with its hour and returns the row as merged after it.
    const auto edit = [&, table = table](const char* what, const std::string& value, const char* hour) {
      EXPECT_EQ(send("ada", "PATCH", column,
                     {{what, value}, {time, "2020-01-01T" + std::string(hour) + ":00:00.000Z"}}, table),
                200);
      return row(column, table);
    };
    // The column's name serves as the id, so each of the four recordings cases gets a row of its
    // own.
    EXPECT_EQ(send("ada", "PUT", column, {{"owner_id", "ada"}}, table), 200);
    EXPECT_EQ(edit(column, "first", "10")[column], "first");
    EXPECT_EQ(edit(column, "newer", "12")[column], "newer") << column;
    EXPECT_EQ(edit(column, "older", "11")[column], "newer") << column;
    // Something else that was edited since makes it no older, and what comes later no newer.
    edit("created_at", "now", "14");
    // 13 is earlier than the row's 14 but later than this column's 12. The value stands, and the
    // row's time stays at 14: edits are compared by column, and the row keeps the latest time of
    // all.
    const Json newest = edit(column, "newest", "13");
    EXPECT_EQ(newest[column], "newest") << column;
    EXPECT_EQ(newest[time], "2020-01-01T14:00:00.000Z");
  }
}

// Two writes to different columns of a recording must both stand, even if the one with the earlier
// time arrives last.
TEST(AccountRows, WhatWasHeardAnewTakesNoWaitingEditsPlace) {
  const TemporaryFolder folder;
  TestClock clock;
  AccountRows rows(folder.path("rows.db"), clock);
  const RowKey recording{"recordings", "r"};
  // Each call moves the clock on by a minute, so the order of the calls sets the order of the
  // times.
  const auto next = [&] {
    clock.advance(std::chrono::minutes(1));
    return TimeFormatUtils::toStored(clock.now());
  };
  rows.make("ada", recording, {{"orvoproj_file_id", "first"}, {"last_modified", next()}});
  // Takes its time now, at minute 2, but is sent only after the patch of minute 3, like an edit
  // that waited offline.
  const Json edit = {{"orvoproj_file_id", "edited offline"}, {"last_modified", next()}};
  rows.patch("ada", recording, {{"detector_state_file_id", "after an update"}, {"last_modified", next()}});
  rows.patch("ada", recording, edit);
  EXPECT_EQ(rows.read("ada", recording)["orvoproj_file_id"], "edited offline");
  EXPECT_EQ(rows.read("ada", recording)["detector_state_file_id"], "after an update");
}

// Whatever the order of arrival, the newest edit must end in the original recording, and the last
// edit of each other line in a recording of its own, with title and sound.
TEST(AccountRows, EditsThatDontKnowEachOtherAllStayInWhateverOrderTheyCome) {
  // "known" counts, by computer, the edits that this one builds on, itself included. {"a": 2}
  // covers {"a": 1}, so a2 takes the place of a1. {"a": 2} and {"b": 2} cover neither one the
  // other, so both must be kept.
  struct Edit {
    const char* project;
    int minute;
    const char* known;
  };
  // Two by each of two computers, and one by a third.
  std::vector<Edit> edits = {{"a1", 1, R"({"a": 1})"},
                             {"b1", 2, R"({"b": 1})"},
                             {"a2", 3, R"({"a": 2})"},
                             {"b2", 4, R"({"b": 2})"},
                             {"c1", 5, R"({"c": 1})"}};
  const TemporaryFolder folder;
  TestClock clock;
  AccountRows rows(folder.path("rows.db"), clock);
  // The edits lie 1 to 7 minutes after this moment, and the hour puts the clock past them all.
  // None then counts as coming from a clock that is ahead.
  const QDateTime start = clock.now();
  clock.advance(std::chrono::hours(1));
  int number = 0;
  // Must begin sorted: next_permutation stops after the last order, so only from here does the
  // loop go through all 5! = 120.
  std::vector<int> order = {0, 1, 2, 3, 4};
  do {
    // Each order gets its own recording and owner, so that all can share one database and answer()
    // shows the rows of this round only.
    const QString id = "r" + QString::number(number++), owner = "owner of " + id;
    rows.make(owner, {"recordings", id}, {{"title", "Talk"}, {"orvoproj_file_id", "opened"}});
    // The sound of the original. Each recording that is split off must get a row with this same
    // audio key.
    rows.make(owner, {"orvos", id}, {{"recording_id", id}, {"audio_key", id}});
    const auto send = [&](const Edit& edit) {
      rows.patch(owner, {"recordings", id},
                 {{"orvoproj_file_id", edit.project},
                  {"known_edits", edit.known},
                  {"last_modified", TimeFormatUtils::toStored(start.addSecs(60 * edit.minute))}});
    };
    // Lists the account's recordings by project. Two with the same project would share one place
    // in the map while each one's sound is counted, so the comparison below also notices
    // duplicates.
    const auto found = [&] {
      std::map<std::string, std::string> projects;
      int sounds = 0;
      // A giveUp that says true keeps the question from waiting.
      for (const SyncedRow& row : rows.answer(owner, {}, [] { return true; }).rows)
        if (row.key.table == u"recordings")
          projects[row.data["orvoproj_file_id"]] = row.data["title"];
        else
          sounds += optionalString(row.data, "audio_key") == id;
      EXPECT_EQ(sounds, int(projects.size()));
      return projects;
    };
    for (const int next : order) send(edits[next]);
    const auto projects = found();
    // Five edits leave three recordings: a1 went into a2 and b1 into b2, while c1 stands alone.
    ASSERT_EQ(projects.size(), 3u) << number;
    EXPECT_EQ(projects.at("c1"), "Talk") << "the newest";
    EXPECT_TRUE(projects.contains("a2") && projects.contains("b2")) << number;
    // Covers {"c": 1}, so it follows c1 in its place and no recording is added.
    send({"made of the newest", 6, R"({"c": 1, "a anew": 1})"});
    EXPECT_EQ(found().size(), 3u);
    // Lacks the "a anew" of the edit before, which in turn knows only c's first. Neither covers
    // the other, so a fourth recording appears.
    send({"not knowing that", 7, R"({"c": 2})"});
    EXPECT_EQ(found().size(), 4u);
  } while (std::ranges::next_permutation(order).found);
}

// The client's copy dates from before the back end's update but is sent with a later time. A merge
// that went by the row's time alone would bring back the status "400" and empty the transcript.
TEST(AccountRows, NoClientSetsBackWhatTheBackEndWroteOrBringsBackWhatWasDeleted) {
  const TemporaryFolder folder;
  TestClock clock;
  AccountRows rows(folder.path("rows.db"), clock);
  const RowKey recording{"recordings", "r"};
  const auto stored = [&] { return TimeFormatUtils::toStored(clock.now()); };
  rows.make("ada", recording, {{"status", "400"}, {"title", "Talk"}, {"last_modified", stored()}});
  Json known = rows.read("ada", recording);
  // The state of a client that synced before the update: the old status, no transcript, and the
  // time of each column's last edit.
  known.update({{"edit_times", editTimesOf(known)}, {"transcript_text", nullptr}});
  clock.advance(std::chrono::minutes(1));
  rows.update("ada", recording, {{"status", "600"}, {"transcript_text", "Hello"}});
  clock.advance(std::chrono::minutes(1));
  // Makes the stale copy the newest write of all, although nothing of the back end's own was
  // edited.
  known["last_modified"] = stored();
  // Runs before and after the removal: first only the folder's change may get through, then
  // nothing at all.
  const auto sendAll = [&] {
    rows.put("ada", recording, known);  // As to a back end that lost its own.
    rows.patch("ada", recording, {{"upload_progress", 50}});
    rows.patch("ada", recording, {{"status", "201"}, {"last_modified", stored()}});
    rows.patch("ada", recording, {{"folder_id", "f"}, {"last_modified", stored()}});
    return rows.read("ada", recording);
  };
  const Json merged = sendAll();
  EXPECT_EQ(merged["status"], "600");
  EXPECT_EQ(merged["transcript_text"], "Hello");
  EXPECT_EQ(merged["folder_id"], "f");
  rows.remove("ada", recording);
  EXPECT_TRUE(sendAll().is_null());
}

// The client's first time is 3 hours ahead, the next 2 hours, the last one right. If they were
// taken as they are, "One" would beat both later titles.
TEST_F(RowsServiceTest, WhatComesFromAClockThatIsAheadIsNoNewerThanWhatFollows) {
  const auto in = [](int hours) {
    return TimeFormatUtils::toStored(QDateTime::currentDateTimeUtc().addSecs(hours * 3600)).toStdString();
  };
  EXPECT_EQ(send("ada", "PUT", "f", {{"title", "One"}, {"updated_at", in(3)}}), 200);
  // Compared as text, which works because both times have the same form.
  EXPECT_LE(row("f")["updated_at"], in(0));
  EXPECT_EQ(send("ada", "PATCH", "f", {{"title", "Two"}, {"updated_at", in(2)}}), 200);
  EXPECT_EQ(send("ada", "PATCH", "f", {{"title", "Three"}, {"updated_at", in(0)}}), 200);
  EXPECT_EQ(row("f")["title"], "Three");
}

// Here the row itself is ahead, by two hours, so setting an edit back to the present would put it
// before the row and lose it. The clock stands still; each edit comes one millisecond after the
// last.
TEST(AccountRows, WhatFollowsARowFromWhenTheBackEndsOwnClockWasAheadStillCounts) {
  const TemporaryFolder folder;
  TestClock clock;
  AccountRows rows(folder.path("rows.db"), clock);
  const auto at = [&](int milliseconds) {
    return TimeFormatUtils::toStored(clock.now().addSecs(7200).addMSecs(milliseconds)).toStdString();
  };
  rows.make("ada", {"recordings", "r"}, {{"last_modified", at(0)}});
  for (int edit = 1; edit < 5; edit++) {
    // As clients do it: right after the last one. Every other time it is moved to the same place.
    const Json folderId = edit % 2 ? Json("f") : Json();
    // Edits 1 and 3 send the same folder, 2 and 4 send null. Only the times tell them apart, so
    // this also checks that they aren't taken for repeats.
    rows.patch("ada", {"recordings", "r"}, {{"folder_id", folderId}, {"last_modified", at(edit)}});
    const Json row = rows.read("ada", {"recordings", "r"});
    EXPECT_EQ(row["folder_id"], folderId);
    // The time is kept to the millisecond, not cut down to the clock's.
    EXPECT_EQ(row["last_modified"], at(edit));
  }
}

// A back end whose clock was a day ahead made the row, and one with the right time gets it from a
// client after the loss. The client's next edit must count there, whether it comes before the row
// or after it.
TEST(AccountRows, WhatFollowsSuchARowCountsAlsoAfterItsLoss) {
  const TemporaryFolder folder;
  TestClock clock, ahead;
  ahead.advance(std::chrono::hours(24));
  const RowKey key{"folders", "f"};
  const auto next = [](const Json& row, int milliseconds) {
    return TimeFormatUtils::toStored(
        TimeFormatUtils::parseStored(*optionalString(row, "updated_at"))->addMSecs(milliseconds));
  };
  AccountRows before(folder.path("before.db"), ahead);
  before.put("ada", key, {{"title", "One"}, {"updated_at", TimeFormatUtils::toStored(ahead.now())}});
  before.patch("ada", key, {{"title", "Two"}, {"updated_at", next(before.read("ada", key), 1)}});
  Json known = before.read("ada", key);
  // The times of the single columns go along, so the new back end can tell how old each value is.
  known["edit_times"] = editTimesOf(known);
  // One millisecond after what the client knows, and thus also a day ahead of the new back end's
  // clock.
  const Json edit = {{"title", "Three"}, {"updated_at", next(known, 1)}};
  // Each order starts from an empty database of its own.
  for (const bool comesFirst : {false, true}) {
    AccountRows rows(folder.path(comesFirst ? "first.db" : "later.db"), clock);
    if (comesFirst) rows.patch("ada", key, edit);
    rows.put("ada", key, known);
    if (!comesFirst) rows.patch("ada", key, edit);
    EXPECT_EQ(rows.read("ada", key)["title"], "Three") << comesFirst;
    // Whoever knows the row writes right after it.
    rows.patch("ada", key, {{"title", "Four"}, {"updated_at", next(rows.read("ada", key), 1)}});
    EXPECT_EQ(rows.read("ada", key)["title"], "Four") << comesFirst;
  }
}

// Counts the notes of past writes, by which a repeated one is recognized. They have to outlast a
// restart but not grow forever.
TEST(AccountRows, KnowsForAMonthWhatItWasSent) {
  const TemporaryFolder folder;
  TestClock clock;
  // Looks into the table itself over a connection of its own, since AccountRows doesn't tell the
  // number.
  const auto noted = [&] {
    return Connection(folder.path("rows.db"), Connection::Role::Reader)
        .number("SELECT count(*) FROM written");
  };
  // Opens the rows anew each time, as after a restart. All three writes carry the same updated_at,
  // so only the clock can tell their notes apart.
  const auto write = [&](const char* id) {
    AccountRows rows(folder.path("rows.db"), clock);
    rows.put("ada", {"folders", id}, {{"title", "One"}, {"updated_at", "2026-01-01"}});
    return noted();
  };
  EXPECT_EQ(write("f"), 1);
  clock.advance(std::chrono::days(20));
  EXPECT_EQ(write("g"), 2);
  clock.advance(std::chrono::days(20));
  // On day 40 the note of "f" is 40 days old and gone. That of "g", 20 days old, and the new one
  // make 2.
  EXPECT_EQ(write("h"), 2);
  // Removing a row takes its notes along, so only that of "g" is left.
  AccountRows(folder.path("rows.db"), clock).remove("ada", {"folders", "h"});
  EXPECT_EQ(noted(), 1);
}

// The document stands or falls as a whole by its editedAt, while the recording made from it is
// merged apart. Deletion beats any revision.
TEST_F(RowsServiceTest, TheLatestRevisionOfAPreparationStandsAndWhatBecameOfItStays) {
  // Writes one revision and returns the day and the recording that stand after it, as "day
  // recording".
  const auto revise = [&](const char* day, const Json& recording = nullptr, bool isDeleted = false) {
    const std::string document = Json({{"editedAt", day}, {"deleted", isDeleted}}).dump();
    EXPECT_EQ(send("ada", "PUT", "p", {{"recording_id", recording}, {"document", document}},
                   "multitrack_preparations"),
              200);
    const Json now = row("p", "multitrack_preparations");
    return Json::parse(now["document"].get<std::string>())["editedAt"].get<std::string>() + " " +
           now.value("recording_id", "");
  };
  EXPECT_EQ(revise("2020-01-02"), "2020-01-02 ");
  EXPECT_EQ(revise("2020-01-01"), "2020-01-02 ");
  // The day is the same as before, yet the recording is taken.
  EXPECT_EQ(revise("2020-01-02", "r"), "2020-01-02 r");
  // A newer revision that knows of no recording must not clear the one that is there.
  EXPECT_EQ(revise("2020-01-03"), "2020-01-03 r");
  // The deletion carries the oldest day of all and still wins; the revision of the 5th afterwards
  // can't undo it.
  EXPECT_EQ(revise("2020-01-01", "r", true), "2020-01-01 r") << "who deleted it didn't know of the others";
  EXPECT_EQ(revise("2020-01-05", "r"), "2020-01-01 r");
}

TEST_F(RowsServiceTest, ARowWithoutAnOwnerBelongsToWhoWritesIt) {
  EXPECT_EQ(send("ada", "PUT", "f", {{"owner_id", nullptr}, {"title", "Mine"}}), 200);
  EXPECT_EQ(row("f")["owner_id"], "ada");
  Json later = post("ada", "/sync", kStart);
  later = {{"epoch", later["epoch"]}, {"after", 1000}, {"settle", Json::array()}, {"wait", 0}};
  // The epoch fits but 1000 lies beyond any number given so far. A "next" of 0 makes the client
  // start over.
  EXPECT_EQ(post("ada", "/sync", later)["next"], 0) << "to a client that is ahead of a restored back end";
}

// Both bounds are tried: the size of the rows in an answer, and their number.
TEST_F(RowsServiceTest, RowsToSettleComeInAnswersOfABoundedSize) {
  EXPECT_EQ(send("ada", "PUT", "f", {{"title", std::string(600'000, 'a')}}), 200);
  Json request = post("ada", "/sync", kStart);
  // Continues from the last known change, so the answer holds nothing but rows to settle.
  request = {{"epoch", request["epoch"]}, {"after", request["next"]}, {"wait", 0}};
  const auto expectSomeOf = [&](int asked, const char* id, int answered) {
    // An array of "asked" copies of the same pair, so one large row is enough to reach the bound.
    request["settle"] = Json(asked, Json::array({"folders", id}));
    const Json answer = post("ada", "/sync", request);
    EXPECT_EQ(answer["rows"].size(), answered);
    // Tells the client to ask again for the rest.
    EXPECT_EQ(answer["more"], true);
  };
  // Five times 600,000 characters are asked for; the answer stops after two rows.
  expectSomeOf(5, "f", 2);
  expectSomeOf(501, "unknown", 500);
}

// First a change must end the wait, then the stop of the server.
TEST_F(RowsServiceTest, AClientThatWaitsHearsOfAChangeAndOfTheEnd) {
  Json request = post("ada", "/sync", kStart);
  request = {
      {"epoch", request["epoch"]}, {"after", request["next"]}, {"settle", Json::array()}, {"wait", 20}};
  std::thread later([&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    // Uses a client of its own, since client_ is busy with the question that waits.
    httplib::Client("127.0.0.1", server_.port())
        .Put("/api/upload_data/", {{"Authorization", "Bearer ada"}},
             R"({"table":"folders","data":{"id":"f"}})", "application/json");
  });
  const Json answer = post("ada", "/sync", request);
  // Joined before the ASSERT: that one returns on failure, and destroying a thread that isn't
  // joined ends the program.
  later.join();
  ASSERT_EQ(answer["rows"].size(), 1);
  // With the change taken in, the next question has nothing to hear and waits.
  request["after"] = answer["next"];
  std::thread waiting([&] { post("ada", "/sync", request); });
  std::this_thread::sleep_for(std::chrono::milliseconds(50));
  server_.stop();  // would take 20 s
  waiting.join();
}

// Sends as many questions as the server has threads, first all for one account, then each for its
// own. 8 may wait in the first round, by the limit per account, and 32 in the second, by the limit
// for all. The others must be answered at once.
TEST(AccountRows, QuestionsThatWaitLeaveThreadsOfTheServerToOthers) {
  const TemporaryFolder folder;
  AccountRows rows(folder.path("rows.db"));
  SyncRequest request;
  // With the present epoch the question comes from a client that is up to date. Otherwise there
  // would be something to tell and no reason to wait.
  request.epoch = rows.answer("ada", {}, [] { return false; }).epoch;
  request.waitSeconds = 25;
  for (const auto& [accounts, mayWait] : {std::pair{1, 8}, {BackendServer::kThreads, 32}}) {
    std::atomic<int> waiting = 0, answered = 0;
    std::atomic<bool> end = false;
    std::vector<std::thread> questions;
    for (int i = 0; i < BackendServer::kThreads; ++i)
      questions.emplace_back([&, owner = QString::number(i % accounts)] {
        // A question that waits asks giveUp, perhaps many times. The flag lets it count once, on
        // the first call.
        bool waits = false;
        rows.answer(owner, request, [&] {
          if (!std::exchange(waits, true)) ++waiting;
          return end.load();
        });
        ++answered;
      });
    while (waiting + answered < BackendServer::kThreads) std::this_thread::yield();
    EXPECT_EQ(waiting, mayWait) << accounts << " accounts";
    EXPECT_EQ(answered, BackendServer::kThreads - mayWait) << accounts << " accounts";
    // Set before wake(), which only makes those who wait ask again.
    end = true;
    rows.wake();
    for (std::thread& question : questions) question.join();
  }
}

// "ann" is named by the transcripts of both recordings, "ben" by one transcript and by the
// contact's link. Each must go with the last that names it, not sooner.
TEST(AccountRows, AVoiceIsKeptAsLongAsARecordingOrAPersonHasIt) {
  TemporaryFolder folder;
  const QString file = folder.path("rows.db");
  AccountRows rows(file);
  // A second connection to the same database, to ask for the files that are due without going
  // through the waiting call of AccountRows.
  Connection connection(file, Connection::Role::Writer);
  NamedFiles files(connection);
  const auto gone = [&] {
    QStringList ids;
    // Each file must be reported as deleted, or the same one would come again without end.
    while (const auto next = files.nextToDelete()) {
      ids << next->id;
      files.deleted(*next);
    }
    // Files that are due at the same time come in no set order.
    ids.sort();
    return ids;
  };
  rows.put("ada", {"recordings", "one"}, {{"transcript_text", "[ann]: Hello. [ben]: Hello."}});
  rows.put("ada", {"recordings", "two"}, {{"transcript_text", "[ann]: Hello again."}});
  rows.put("ada", {"contacts", "Ben"}, {{"first_name", "Ben"}});
  rows.put("ada", {"contact_voice_embeddings", "link"}, {{"contact_id", "Ben"}, {"embedding_id", "ben one"}});
  rows.remove("ada", {"recordings", "one"});
  // Only the recording's own id goes: "two" still names "ann", and the link still names "ben".
  EXPECT_EQ(gone(), QStringList("one"));
  rows.remove("ada", {"recordings", "two"});
  EXPECT_EQ(gone(), QStringList({"ann", "two"}));
  // The link row itself stays. Its file goes because the contact is noted as its holder.
  rows.remove("ada", {"contacts", "Ben"});
  EXPECT_EQ(gone(), QStringList("ben"));
}

// The voice is the part of embedding_id before the space. "Ben" has the latest date among the
// account's rows for "voice"; "voices" is another voice and "bob" another account, though both are
// later.
TEST(AccountRows, AVoiceThatIsHeardAgainIsWhoseItWasSaidToBeLast) {
  TemporaryFolder folder;
  AccountRows rows(folder.path("rows.db"));
  // The recording in which the voice is heard. Its id ends the embedding_id of the row that
  // nameSpeaker makes.
  const QString show = QStringLiteral("00000000-0000-4000-8000-000000000001");
  const auto say = [&](const char* owner, const char* speaker, const char* person, const char* when) {
    rows.put(owner, {"contact_voice_embeddings", newId()},
             {{"embedding_id", speaker}, {"contact_id", person}, {"created_at", when}});
  };
  say("ada", "voice", "Ann", "2026-01-01");
  say("ada", "voice two", "Ben", "2026-01-03");
  say("ada", "voice one", "Cleo", "2026-01-02");
  say("ada", "voices", "Dora", "2026-01-04");
  say("bob", "voice", "Emil", "2026-01-05");
  const auto named = [&] {
    QStringList people;
    for (const SyncedRow& row : rows.answer("ada", {}, [] { return true; }).rows)
      if (row.data["embedding_id"].get<QString>().endsWith(show))
        people << row.data["contact_id"].get<QString>();
    return people;
  };
  // Nobody was ever said to have this voice, so no row is made.
  rows.nameSpeaker("ada", "unknown", show);
  EXPECT_EQ(named(), QStringList());
  rows.nameSpeaker("ada", "voice", show);
  // Later than Ben's, but this recording has its answer already, and naming the speaker again must
  // not change it.
  say("ada", "voice two", "Ann", "2026-01-06");
  rows.nameSpeaker("ada", "voice", show);
  EXPECT_EQ(named(), QStringList("Ben")) << "heard again, it stays";
}

// Opening a recording writes a project without a time, and an edit writes one with a time. The
// first may only fill an empty place; the second replaces whatever an opening left there.
TEST_F(RowsServiceTest, WhatTheFirstOpeningMadeTakesNoOtherProjectsPlace) {
  // Returns the project and the detector's state that stand after the patch, joined by a space.
  const auto patch = [&](const Json& columns) {
    EXPECT_EQ(send("ada", "PATCH", "r", columns, "recordings"), 200);
    const Json row = post("ada", "/sync", kStart)["rows"][0][2];
    return row.value("orvoproj_file_id", "") + " " + row.value("detector_state_file_id", "");
  };
  EXPECT_EQ(send("ada", "PUT", "r", {{"owner_id", "ada"}}, "recordings"), 200);
  // It names no time: nobody has edited it.
  EXPECT_EQ(patch({{"orvoproj_file_id", "opened"}}), "opened ");
  // The place is taken and this write has no time either, so the first opening stands.
  EXPECT_EQ(patch({{"orvoproj_file_id", "opened there"}}), "opened ");
  // The detector's state has a place of its own, which was still empty.
  EXPECT_EQ(patch({{"detector_state_file_id", "music"}}), "opened music");
  // Edited offline, before it was opened elsewhere.
  EXPECT_EQ(patch({{"orvoproj_file_id", "edited"}, {"last_modified", "2020-01-01T10:00:00.000Z"}}),
            "edited music");
  EXPECT_EQ(patch({{"orvoproj_file_id", "opened late"}}), "edited music");
  // A reset is an edit too: null with a later time than 10:00 empties the place, so that the next
  // opening may fill it again.
  const Json reset = {{"orvoproj_file_id", nullptr}, {"last_modified", "2020-01-01T11:00:00.000Z"}};
  EXPECT_EQ(send("ada", "PATCH", "r", reset, "recordings"), 200);
  EXPECT_EQ(patch({{"orvoproj_file_id", "opened again"}}), "opened again music");
}
