/*
 * Types several texts into the search and checks that only the last one gets an answer. The pauses
 * in the typing pass only when the test advances the session's clock, while answers from the
 * database are awaited with waitFor. The fixture notes each non-empty query that reaches Success,
 * so an overtaken answer that slipped through would show up in that list.
 */
#include "app/state/search/search_cubit.h"

#include <gtest/gtest.h>

#include "app/testing/test_session.h"
#include "testing/print_text.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

struct SearchAsOneTypes : testing::Test {
  TestSession session;
  std::shared_ptr<SearchCubit> search = std::make_shared<SearchCubit>(session.cubit, session.clock);
  QStringList answered;  ///< The queries whose results were shown.

  void SetUp() override {
    QObject::connect(search.get(), &CubitBase::stateChanged, [this] {
      const SearchState& state = search->state();
      if (state.status == SearchStatus::Success && !state.query.isEmpty()) answered << state.query;
    });
  }
  void TearDown() override { search->close(); }
  // The query is compared too, as an earlier state could have the same number of results.
  bool shows(int recordings, const QString& query) {
    return waitFor([&] {
      const SearchState& state = search->state();
      return state.status == SearchStatus::Success && state.query == query &&
             state.podcastResults.size() == recordings;
    });
  }
};

TEST_F(SearchAsOneTypes, OnlyTheLastTextIsAnswered) {
  // Without an account the search fails at once and no timer is started.
  search->search("harbour");
  EXPECT_EQ(search->state().errorMessage, "Database not available");
  session.signIn("ann");
  for (const char* id : {"1", "2", "3", "4", "5"})
    session.run(
        "INSERT INTO recordings(id, owner_id, title, status, created_at) VALUES (?1, 'ann', 'Harbour ' || "
        "?1, "
        "'600', '2026-01-0' || ?1)",
        {id});
  // Typed on while it searches: after it has begun, and before its answer can be read.
  const auto typesOn = QObject::connect(search.get(), &CubitBase::stateChanged, [this] {
    if (search->state().status == SearchStatus::Loading && search->state().query == "harbour 3")
      QMetaObject::invokeMethod(search.get(), [this] { search->search(" harbour "); }, Qt::QueuedConnection);
  });
  search->search("har");
  // 200 ms is short of the 250 ms pause, so "har" is overtaken before it starts.
  session.clock.advance(200ms);
  search->search("harbour 3");
  session.clock.advance(250ms);
  QObject::disconnect(typesOn);
  // Lets the pause after the queued text run out. Its blanks are trimmed, so the answer is to
  // "harbour".
  session.clock.advance(250ms);
  EXPECT_TRUE(shows(5, "harbour"));
  EXPECT_EQ(answered, QStringList("harbour"));
  search->search("  ");
  EXPECT_TRUE(shows(0, ""));
  EXPECT_TRUE(waitFor([&] { return search->state().recentPodcasts.size() == 4; }));
  EXPECT_EQ(search->state().recentPodcasts.first().id, "5");
}
