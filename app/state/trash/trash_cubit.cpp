#include "app/state/trash/trash_cubit.h"

#include "app/attachments/multitrack/multitrack_attachment_queue.h"
#include "app/state/selection/multi_selection.h"
#include "app/state/trash/recovering.h"
#include "core/waiting/best_effort.h"
#include "ui_kit/views/toasts/orvo_toast.h"

TrashCubit::TrashCubit(std::shared_ptr<PowerSyncCubit> session, std::shared_ptr<RecordingCubit> recordings,
                       std::shared_ptr<ContactCubit> contacts)
    : session_(session),
      account_(std::move(session)),
      recordings_(std::move(recordings)),
      contacts_(std::move(contacts)) {
  connect(this, &CubitBase::stateChanged, this, [this] { rows_.show(state()); });
  account_.follow([this] { accountChanged(); });
}

void TrashCubit::close() {
  account_.leave();
  deletedRecordings_.cancel();
  deletedContacts_.cancel();
  deletedPreparations_.cancel();
  Cubit::close();
}

void TrashCubit::accountChanged() {
  deletedRecordings_.cancel();
  deletedContacts_.cancel();
  deletedPreparations_.cancel();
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
  deletedPreparations_ =
      MultitrackRepository(database, account_.ownerId())
          .watchAll(
              [this](QList<MultitrackPreparation> all) {
                all.removeIf([](const MultitrackPreparation& each) { return !each.isTrashed(); });
                update([&](TrashState& state) { state.preparations = std::move(all); });
              },
              {}, MultitrackRepository::WithTrash);
}

Task<> TrashCubit::emptyTrash(TrashState asked) {
  auto self = alive(this);
  if (state().isEmptying || state().isEmpty()) co_return;
  const auto database = account_.database();
  update([](TrashState& state) { state.isEmptying = true; });
  co_await recordings_->bulkPermanentlyDeleteRecordings(idsOf(asked.recordings));
  int failed = 0;
  for (const MultitrackPreparation& preparation : asked.preparations) {
    if (database != account_.database()) break;
    if (!co_await bestEffort(permanentlyDeleteMultitrack(preparation),
                             QStringLiteral("Failed to permanently delete multitrack ") + preparation.id))
      failed++;
  }
  if (failed > 0)
    OrvoToast::show(QStringLiteral("%1 of %2 multitrack recordings could not be permanently deleted.")
                        .arg(failed)
                        .arg(asked.preparations.size()),
                    {.type = OrvoToastType::Error});
  if (database == account_.database())
    co_await contacts_->bulkPermanentlyDeleteContacts(idsOf(asked.contacts));
  if (database == account_.database()) update([](TrashState& state) { state.isEmptying = false; });
}

std::shared_ptr<MultitrackAttachmentQueue> TrashCubit::multitrackQueue() const {
  const auto queue = session_->state().multitrackQueue;
  if (!queue) throw std::runtime_error("File sync is not ready");
  return queue;
}

Task<> TrashCubit::permanentlyDeleteMultitrack(MultitrackPreparation preparation) {
  if (!idsOf(state().preparations).contains(preparation.id)) co_return;
  const auto queue = multitrackQueue();
  if (const auto release = queue->hooks.onReleasePreparation) co_await release(preparation.id);
  co_await queue->deletePreparation(preparation);
}

Task<> TrashCubit::restoreMultitrack(MultitrackPreparation preparation) {
  const auto queue = multitrackQueue();
  co_await queue->repository().setTrashed(preparation.id, false);
  sayRecovered();
}
