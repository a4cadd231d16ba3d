#include "app/state/trash/trash_cubit.h"

#include "app/state/selection/multi_selection.h"

TrashCubit::TrashCubit(std::shared_ptr<PowerSyncCubit> session, std::shared_ptr<RecordingCubit> recordings,
                       std::shared_ptr<ContactCubit> contacts)
    : account_(std::move(session)), recordings_(std::move(recordings)), contacts_(std::move(contacts)) {
  connect(this, &CubitBase::stateChanged, this, [this] { rows_.show(state()); });
  account_.follow([this] { accountChanged(); });
}

void TrashCubit::close() {
  account_.leave();
  deletedRecordings_.cancel();
  deletedContacts_.cancel();
  Cubit::close();
}

void TrashCubit::accountChanged() {
  deletedRecordings_.cancel();
  deletedContacts_.cancel();
  publish({});
  const auto database = account_.database();
  if (!database) return;
  deletedRecordings_ =
      RecordingRepository(database).watchTrash(account_.ownerId(), [this](SharedList<Recording> recordings) {
        update([&](TrashState& state) { state.recordings = std::move(recordings); });
      });
  deletedContacts_ =
      ContactRepository(database).watchTrash(account_.ownerId(), [this](QList<Contact> contacts) {
        update([&](TrashState& state) { state.contacts = std::move(contacts); });
      });
}

Task<> TrashCubit::emptyTrash() {
  auto self = alive(this);
  if (state().isEmptying || state().isEmpty()) co_return;
  const QStringList recordings = idsOf(state().recordings), people = idsOf(state().contacts);
  const auto database = account_.database();
  update([](TrashState& state) { state.isEmptying = true; });
  co_await recordings_->bulkPermanentlyDeleteRecordings(recordings);
  if (database == account_.database()) co_await contacts_->bulkPermanentlyDeleteContacts(people);
  if (database == account_.database()) update([](TrashState& state) { state.isEmptying = false; });
}
