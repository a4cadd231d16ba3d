/*
 * Turns the state of the account's search into list rows and opens the row that is picked. Each
 * change of that state runs `update`, which rebuilds `kinds_`, settles the listed kind through
 * `kind` and hands the new rows to the model before it signals `changed`. `choose` and `step`
 * alter the chosen kind and then go the same way. Opening is a coroutine that may outlast this
 * object, so it works on its own copy of the item and on guarded pointers.
 */
#include "app/views/search/found_items.h"

#include <QPointer>

#include "app/views/shell/window/app_navigator.h"

QString FoundItem::id() const {
  return kind == FoundKind::Recording ? recording.id : kind == FoundKind::Contact ? contact.id : folder.id;
}

QString FoundItem::title() const {
  return kind == FoundKind::Recording ? recording.title
         : kind == FoundKind::Contact ? contact.displayName()
                                      : folder.title;
}

void FoundItems::componentComplete() {
  connect(account_->search(), &CubitBase::stateChanged, this, &FoundItems::update);
  account_->search()->search({});
  update();
}

std::vector<FoundItem> FoundItems::hitsOf(FoundKind kind) const {
  const SearchState& state = account_->search()->state();
  std::vector<FoundItem> items;
  // These items leave `kind` at its default, Recording, so another default would mislabel them.
  if (kind == FoundKind::Recording)
    for (const RecordingSearchResult& hit : state.podcastResults)
      items.push_back({.recording = hit.recording,
                       .snippet = hit.matchedTitle ? QString() : hit.snippet.value_or(QString())});
  if (kind == FoundKind::Contact)
    for (const Contact& contact : state.contactResults) items.push_back({.kind = kind, .contact = contact});
  if (kind == FoundKind::Folder)
    for (const Folder& folder : state.folderResults) items.push_back({.kind = kind, .folder = folder});
  return items;
}

void FoundItems::update() {
  kinds_.clear();
  std::vector<FoundItem> items;
  if (hasQuery()) {
    for (const FoundKind kind : {FoundKind::Recording, FoundKind::Contact, FoundKind::Folder})
      if (!hitsOf(kind).empty()) kinds_.push_back(kind);
    // `kind()` reads `kinds_`, so that must be complete by now. Without hits it gives -1 and the
    // rows stay empty.
    if (this->kind() >= 0) items = hitsOf(kinds_[size_t(this->kind())]);
  } else {
    for (const Recording& recording : account_->search()->state().recentPodcasts)
      items.push_back({.recording = recording});
  }
  assign(std::move(items));
  Q_EMIT changed();
}

// Views may ask before the account is known.
bool FoundItems::isLoading() const {
  if (!account_) return false;
  const SearchCubit& search = *account_->search();
  // What was found for the text before stays until the search begins. Nothing is no answer, though.
  return search.state().status == SearchStatus::Loading || (kinds_.empty() && search.isSearching());
}
bool FoundItems::hasQuery() const {
  return account_ && !account_->search()->state().query.trimmed().isEmpty();
}

QStringList FoundItems::kindNames() const {
  // Indexed by the enum's value, so the order must match `FoundKind`.
  static const QStringList names = {"Recordings", "Contacts", "Folders"};
  QStringList shown;
  for (const FoundKind kind : kinds_) shown << names[int(kind)];
  return shown;
}

int FoundItems::kind() const {
  if (kinds_.empty()) return -1;
  // `chosen_` outlasts its hits: with Folder chosen and the kinds Recording and Folder this gives
  // 1, without folder hits 0, and 1 again once they are back.
  const auto chosen = chosen_ ? std::ranges::find(kinds_, *chosen_) : kinds_.end();
  return chosen == kinds_.end() ? 0 : int(chosen - kinds_.begin());
}

void FoundItems::choose(int kind) {
  if (kind < 0 || kind >= int(kinds_.size())) return;
  chosen_ = kinds_[size_t(kind)];
  update();
}

void FoundItems::step(int by) {
  // Without a kind the upper bound would be -1, below the lower one. With three kinds, a step of 1
  // from place 2 stays at 2.
  if (!kinds_.empty()) choose(std::clamp(kind() + by, 0, int(kinds_.size()) - 1));
}

void FoundItems::open(int row) {
  // The flag is taken last, so a row out of range can't block later calls. While one item is being
  // opened, further calls do nothing.
  if (row >= 0 && row < rowCount() && !std::exchange(isOpening_, true))
    launch(openNow(rows()[size_t(row)]), "Opening what was found");
}

Task<> FoundItems::openNow(FoundItem item) {
  // This list and the account may both be gone once the wait for the navigator is over.
  const QPointer<FoundItems> self(this);
  const QPointer<AccountHolders> account(account_);
  AppNavigator* navigator = AppNavigator::instance();
  const bool mayGo = !navigator || co_await navigator->returnToFirst();
  // Released also when leaving was refused, so that the user can try again.
  if (self) isOpening_ = false;
  if (!mayGo || !account) co_return;
  if (self) Q_EMIT opened();
  HomeSelection& home = *account->selection();
  if (item.kind == FoundKind::Recording) home.openRecording(item.recording);
  if (item.kind == FoundKind::Contact) home.openPerson(item.contact);
  if (item.kind == FoundKind::Folder) home.openFolder(item.folder.id);
}
