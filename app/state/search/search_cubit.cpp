/*
 * Runs searches on the open account's database once the typing has paused for 250 ms, and
 * publishes the answer as one whole state. Each new text, change of account or close goes through
 * overtake, which stops the waiting timer, makes the running search's ticket stale and raises the
 * flag that search was given. performSearch takes its text from the state, not from an argument,
 * so search has to store the text there before the timer fires.
 */
#include "app/state/search/search_cubit.h"

#include "core/reports/logger.h"

using namespace std::chrono_literals;

SearchCubit::SearchCubit(std::shared_ptr<PowerSyncCubit> session, Clock& clock)
    : account_(std::move(session)), typing_(clock, 250ms, [this] { launch(performSearch(), "Searching"); }) {
  account_.follow([this] {
    overtake();
    publish({});
  });
}

SearchCubit::~SearchCubit() { *overtaken_ = true; }

void SearchCubit::close() {
  account_.leave();
  overtake();
  Cubit::close();
}

// The old flag is raised and a new one put in its place. Were a single flag lowered again for the
// next search, one still running could miss that it was overtaken.
void SearchCubit::overtake() {
  typing_.cancel();
  searches_.invalidate();
  *std::exchange(overtaken_, std::make_shared<std::atomic<bool>>(false)) = true;
}

void SearchCubit::fail(const QString& message) {
  update([&](SearchState& state) {
    state.status = SearchStatus::Error;
    state.errorMessage = message;
  });
}

void SearchCubit::search(const QString& query) {
  overtake();
  if (!account_.database()) return fail(QStringLiteral("Database not available"));
  const QString wanted = query.trimmed();
  // The timer starts before the update, so whoever asks isSearching on that change already hears
  // yes.
  if (!wanted.isEmpty()) typing_.call();
  update([&](SearchState& state) { state.query = wanted; });
  if (!wanted.isEmpty()) return;
  update([](SearchState& state) {
    // The right side is built before it is assigned, so the recent list survives while results and
    // error message are emptied.
    state = {.status = SearchStatus::Success, .recentPodcasts = state.recentPodcasts};
  });
  launch(loadRecentPodcasts(), "Loading the newest recordings");
}

Task<> SearchCubit::loadRecentPodcasts() {
  auto self = alive(this);
  const auto database = account_.database();
  if (!database) co_return;
  const auto recent = co_await SearchRepository(database).getRecentRecordings(account_.ownerId());
  // The account may have changed during the wait; rows from another database are dropped.
  if (database == account_.database()) update([&](SearchState& state) { state.recentPodcasts = recent; });
}

Task<> SearchCubit::performSearch() {
  auto self = alive(this);
  const auto ticket = searches_.next();
  const SearchRepository search(account_.database());
  const QString owner = account_.ownerId(), query = state().query;
  update([](SearchState& state) { state.status = SearchStatus::Loading; });
  QString failure;
  try {
    // All at once: none waits for the transcripts.
    auto recordings = search.searchRecordings(owner, query, overtaken_);
    auto contacts = search.searchContacts(owner, query);
    auto folders = search.searchFolders(owner, query);
    SearchState found{.status = SearchStatus::Success, .query = query};
    found.podcastResults = co_await recordings;
    found.contactResults = co_await contacts;
    found.folderResults = co_await folders;
    if (!ticket.isCurrent()) co_return;
    // Read only now, since loadRecentPodcasts may have filled the list while the search ran.
    found.recentPodcasts = state().recentPodcasts;
    publish(std::move(found));
    co_return;
  } catch (const std::exception& error) {
    AppLogger::error("Error performing search", error);
    failure = error.what();
  }
  // The failure of an overtaken search is logged but doesn't touch the state of the newer one.
  if (ticket.isCurrent()) fail("Search failed: " + failure);
}
