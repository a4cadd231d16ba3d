#include <gtest/gtest.h>

#include <QFile>
#include <QFileInfo>
#include <cmath>
#include <thread>

#include "core/files/files.h"
#include "core/reports/logger.h"
#include "core/state/edit_result.h"
#include "core/state/observable.h"
#include "core/state/shared_list.h"
#include "core/values/db_curve.h"
#include "core/values/in_quotes.h"
#include "core/values/json.h"
#include "core/values/sentence_end.h"
#include "core/values/time_format_utils.h"
#include "core/values/typed_id.h"
#include "testing/temporary_folder.h"

TEST(AppLogger, WritesWholeLinesAlsoFromManyThreads) {
  testing::internal::CaptureStdout();
  AppLogger::warning("Editor: slow", "disk", "here");
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "⚠️ [TambrelStudio] Editor: slow\n   Error: disk\n   Stack: here\n");
  testing::internal::CaptureStdout();
  {
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; i++)
      threads.emplace_back([] {
        for (int j = 0; j < 50; j++) AppLogger::error("x");
      });
  }
  std::string expected;
  for (int i = 0; i < 200; i++) expected += "❌ [TambrelStudio] x\n";
  EXPECT_EQ(testing::internal::GetCapturedStdout(), expected);
}

TEST(TimeFormatUtils, ShowsLengths) {
  const std::pair<double, const char*> cases[] = {{-5, "00:00"},        {NAN, "00:00"},  {INFINITY, "00:00"},
                                                  {59.99, "00:59"},     {3599, "59:59"}, {3600, "01:00:00"},
                                                  {360000, "100:00:00"}};
  for (const auto& [seconds, text] : cases) EXPECT_EQ(TimeFormatUtils::formatAudioTime(seconds), text);
}

TEST(TimeFormatUtils, ShowsStoredDatesInAllTheirForms) {
  const std::pair<const char*, const char*> cases[] = {
      {"2025-03-05", "Mar 5, 2025"},
      {"2025-03-05 23:30:00", "Mar 5, 2025"},
      {"2025-03-05T01:00:00+02:00", "Mar 4, 2025"},
      {"2025-03-05T01:00:00.123456Z", "Mar 5, 2025"},
      {"soon", "soon"},
  };
  for (const auto& [stored, text] : cases) EXPECT_EQ(TimeFormatUtils::formatShortDate(stored), text);
  const auto time = TimeFormatUtils::parseStored("2025-03-05 23:30:00");
  EXPECT_EQ(TimeFormatUtils::toStored(*time), "2025-03-05T23:30:00.000Z");
  qputenv("TZ", "Europe/Berlin");
  tzset();
  EXPECT_TRUE(TimeFormatUtils::parseStored("2026-03-29 02:30:09")) << "no such hour where summer time begins";
  qunsetenv("TZ");
  tzset();
}

TEST(TimeFormatUtils, ShowsHowLongAgoAnEditWas) {
  const QDateTime now(QDate(2026, 3, 5), QTime(1, 30));
  const std::pair<QDateTime, const char*> cases[] = {
      {now.addSecs(100), "Just now"},
      {now.addSecs(-59), "Just now"},
      {now.addSecs(-60), "1 minute ago"},
      {now.addSecs(-3600), "1 hour ago"},
      {now.addSecs(-2 * 3600), "Yesterday at 23:30"},
      {now.addDays(-3), "Mar 2 at 01:30"},
      {QDateTime(QDate(2025, 3, 4), QTime(23, 0)), "Mar 4, 2025"},
  };
  for (const auto& [time, text] : cases) EXPECT_EQ(TimeFormatUtils::formatEditedAt(time, now), text);
  EXPECT_EQ(TimeFormatUtils::formatFullDateTime(QDateTime(QDate(2025, 3, 5), QTime(14, 7))),
            "Wednesday, March 5, 2025 at 14:07");
}

TEST(DbCurve, MeetsItsAnchorsAndHoldsZeroInTheDetent) {
  const DbCurve& curve = DbCurve::standard();
  const std::pair<double, double> toDb[] = {{-0.1, -60}, {0.05, -54}, {0.66, 0}, {0.7, 0},
                                            {0.8, 1.5},  {1.2, 6},    {NAN, -60}};
  for (const auto& [position, gain] : toDb) EXPECT_DOUBLE_EQ(curve.toDb(position), gain) << position;
  const std::pair<double, double> toPosition[] = {{0, 0.74}, {-70, 0}, {10, 1}, {-3, 0.6}, {NAN, 0}};
  for (const auto& [gain, position] : toPosition)
    EXPECT_DOUBLE_EQ(curve.toNormalised(gain), position) << gain;
}

TEST(Json, KeepsLargeIdsAndNamesTheWrongKeyOnly) {
  const Json json = parseJson(R"({"z":18446744073709551615,"a":1.0,"name":"Ada","none":null})");
  EXPECT_EQ(toJsonText(json), R"({"z":18446744073709551615,"a":1.0,"name":"Ada","none":null})");
  EXPECT_EQ(requiredString(json, "name"), "Ada");
  EXPECT_EQ(optionalInt(json, "a"), std::nullopt) << "a real number is no whole one";
  EXPECT_EQ(optionalString(json, "none"), std::nullopt);
  try {
    requiredInt(json, "name");
    FAIL();
  } catch (const JsonError& error) {
    EXPECT_EQ(std::string(error.what()).find("Ada"), std::string::npos);
  }
  EXPECT_THROW(parseJson("{"), JsonError);
  const QByteArray brackets(200, '[');
  EXPECT_THROW(parseJson(brackets + QByteArray(200, ']')), JsonError);
  EXPECT_EQ(parseJson(R"(["\\\"", ")" + brackets + "\"]").size(), 2);
}

TEST(Files, AFailedWriteLeavesTheOldContent) {
  TemporaryFolder folder;
  const QString path = folder.path("new/state.json");
  writeFileAtomically(path, "one");
  writeFileAtomically(path, "two");
  EXPECT_EQ(readFile(path), "two");
  EXPECT_THROW(writeFileAtomically(path + "/below", "x"), FileError);
  EXPECT_EQ(readFile(path), "two");
}

TEST(Files, NamesFromOutsideStayInTheirFolder) {
  EXPECT_EQ(safeFileName("ab_C-1", "m4a"), "ab_C-1.m4a");
  const std::pair<const char*, const char*> unsafe[] = {{"../x", "wav"}, {"a/b", "wav"},     {"", "wav"},
                                                        {"a", "WAV"},    {"a", "123456789"}, {"a", "w/"},
                                                        {"ä", "wav"},    {"\u212A", "wav"}};
  for (const auto& [id, extension] : unsafe) EXPECT_THROW(safeFileName(id, extension), FileError) << id;

  TemporaryFolder folder;
  writeFileAtomically(folder.path("media/a.wav"), "x");
  QFile::link(folder.path(), folder.path("media/out"));
  EXPECT_TRUE(isInside(folder.path("media/a.wav"), folder.path("media")));
  EXPECT_TRUE(isInside(folder.path("media/not/yet.wav"), folder.path("media")));
  EXPECT_FALSE(isInside(folder.path("media/../b.wav"), folder.path("media")));
  EXPECT_FALSE(isInside(folder.path("media-other/b.wav"), folder.path("media")));
  EXPECT_FALSE(isInside(folder.path("media/out/b.wav"), folder.path("media"))) << "a link leads out";
}

TEST(Observable, AnnouncesChangesToThoseWhoStillListen) {
  Observable<int> level;
  std::vector<int> heard;
  auto first = level.listen([&](int value) { heard.push_back(value); });
  auto second = level.listen([&](int) { first.reset(); });
  level.set(0);
  level.set(1);
  level.set(2);
  EXPECT_EQ(heard, (std::vector<int>{1}));
}

TEST(SharedList, IsComparedByVersionNotByElements) {
  const SharedList<int> list({1, 2}), same = list, other({1, 2});
  EXPECT_EQ(list, same);
  EXPECT_NE(list, other);
  EXPECT_EQ(SharedList<int>(), SharedList<int>());
}

TEST(TypedId, KeepsEveryDigitAsText) {
  using UnitId = TypedId<struct UnitTag>;
  EXPECT_EQ(UnitId::fromText("18446744073709551615")->text(), "18446744073709551615");
  EXPECT_EQ(UnitId::fromText("-1"), std::nullopt);
}

TEST(EditResult, TheWorstOfSeveralWins) {
  EXPECT_EQ(worstOf({EditResult::Applied, EditResult::Cancelled, EditResult::NothingToDo}),
            EditResult::Cancelled);
  EXPECT_EQ(worstOf({EditResult::Refused, EditResult::Failed}), EditResult::Failed);
  EXPECT_EQ(worstOf({}), EditResult::NothingToDo);
}

TEST(SentenceEnd, IsTheLastMarkAlsoInsideAQuotation) {
  const std::pair<QString, QString> cases[] = {
      {"end.", "."},  {"what?!", "?!"}, {"well…", "…"}, {"well...", "..."}, {"end.”", "."}, {"(end!) ", "!"},
      {"...", "..."}, {"3.5", ""},      {"etc.,", ""},  {"end", ""},        {"“end”", ""},  {"", ""}};
  for (const auto& [text, marks] : cases) {
    EXPECT_EQ(sentenceEnd(text), marks) << text.toStdString();
    EXPECT_EQ(endsSentence(text), !marks.isEmpty()) << text.toStdString();
  }
}

TEST(InQuotes, ANameLeavesTheSentenceInItsOrder) {
  for (const char* name : {"Ann", "שרה", "سارة", "港"}) {
    const QString sentence = inQuotes(name) + QStringLiteral(" is said 2 times.");
    EXPECT_FALSE(sentence.isRightToLeft()) << name;
    EXPECT_TRUE(sentence.startsWith(u'“') && sentence.contains(name));
  }
}
