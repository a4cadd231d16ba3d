#pragma once

#include "app/repositories/search/search_repository.h"
#include "app/state/powersync/open_account.h"
#include "core/waiting/debounce.h"
#include "core/waiting/generation.h"

namespace SearchStatuses {
Q_NAMESPACE
QML_NAMED_ELEMENT(SearchStatus)
enum class Value { Initial, Loading, Success, Error };
Q_ENUM_NS(Value)
}  // namespace SearchStatuses
using SearchStatus = SearchStatuses::Value;

struct SearchState {
  SearchStatus status = SearchStatus::Initial;
  QString query;  ///< The last one that was accepted, without blanks at its ends.
  QList<RecordingSearchResult> podcastResults;
  QList<Contact> contactResults;
  QList<Folder> folderResults;
  QList<Recording> recentPodcasts;      ///< The four newest.
  std::optional<QString> errorMessage;  ///< The last failure. Stays until the next one.

  bool operator==(const SearchState&) const = default;
};

/// Searches the open account as somebody types. Only the answer to the newest text is shown.
class SearchCubit : public Cubit<SearchState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by the application")

 public:
  SearchCubit(std::shared_ptr<PowerSyncCubit> session, Clock& clock);
  ~SearchCubit() override;
  void close() override;

  /// Once the typing has paused. An empty text shows no results and the newest recordings.
  Q_INVOKABLE void search(const QString& query);
  Task<> loadRecentPodcasts();
  /// The answer to the present text is still to come.
  bool isSearching() const { return state().status == SearchStatus::Loading || typing_.isWaiting(); }

 private:
  void overtake();
  void fail(const QString& message);
  Task<> performSearch();

  OpenAccount account_;
  Debouncer typing_;
  Generation searches_;
  SearchRepository::Overtaken overtaken_ = std::make_shared<std::atomic<bool>>(false);
};
