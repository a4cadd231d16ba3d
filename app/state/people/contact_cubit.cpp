/*
 * Holds an account's contacts as live state and carries out changes to them. accountChanged starts
 * the watches, and each new list goes through showContacts, which renews rows_, the index places_
 * and the state together. Changes are written through ContactRepository and not into the state's
 * list, which follows when the watch reports. Actions on ids run through act, which counts
 * failures and shows one message for them; bulk deleting and restoring go through actOnSelection,
 * which also clears the selection.
 */
#include "app/state/people/contact_cubit.h"

#include <QRandomGenerator>

#include "app/attachments/attachment_repository.h"
#include "app/state/selection/multi_selection.h"
#include "app/state/trash/recovering.h"
#include "core/reports/logger.h"
#include "core/waiting/failure.h"
#include "ui_kit/tokens/speaker_palette.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

/// As contacts store it.
QString textOf(QRgb color) { return QColor(color).name().toUpper(); }

// "  Ada   Lovelace " and "ada lovelace" become the same.
QString comparable(const QString& name) { return name.simplified().toLower(); }

}  // namespace

ContactCubit::ContactCubit(std::shared_ptr<PowerSyncCubit> session) : account_(std::move(session)) {
  account_.follow([this] { accountChanged(); });
}

void ContactCubit::close() {
  account_.leave();
  watch_.cancel();
  avatars_.cancel();
  Cubit::close();
}

void ContactCubit::accountChanged() {
  // The old watches go first; otherwise contacts of the former account could still arrive after
  // the clearing.
  watch_.cancel();
  avatars_.cancel();
  places_.clear();
  rows_.assign({});
  const auto database = account_.database();
  if (!database) return publish({});
  // Loading is published before the watch starts, so it can't overwrite a first list.
  publish({.status = ContactStatus::Loading});
  avatars_ = ContactRepository(database).watchAvatarFiles([this] { Q_EMIT avatarsChanged(); });
  watch_ = ContactRepository(database).watchAll(
      account_.ownerId(), [this](QList<Contact> contacts) { showContacts(std::move(contacts)); },
      [this](std::exception_ptr failure) {
        AppLogger::error("Error watching contacts", textOf(failure));
        update([](ContactState& state) {
          state.status = ContactStatus::Failure;
          state.errorMessage = QStringLiteral("Failed to load contacts.");
        });
      });
}

WatchQuery ContactCubit::watchAppearances(const QString& contactId,
                                          std::function<void(QList<ContactAppearance>)> changed) const {
  if (!account_.database()) return {};
  // A failure is reported as an empty list, so AppearanceRows stops loading and counts as empty.
  const auto failed = [changed](std::exception_ptr failure) {
    AppLogger::error("Error looking for a person's appearances", textOf(failure));
    changed({});
  };
  // The leading :: picks the free function; without it the name would mean this method.
  return ::watchAppearances(account_.database(), contactId, account_.ownerId(), changed, failed);
}

void ContactCubit::showContacts(QList<Contact> contacts) {
  // The ids are taken before contacts is moved into the state. places_ maps each id to its index
  // there, and find reads state().contacts at that index, so both must change together.
  const QStringList ids = idsOf(contacts);
  const auto before = std::exchange(places_, {});
  for (qsizetype i = 0; i < ids.size(); i++) places_.insert(ids[i], i);
  rows_.assign({contacts.begin(), contacts.end()});
  update([&](ContactState& state) {
    state.status = ContactStatus::Success;
    state.contacts = std::move(contacts);
    // The selected contact is renewed from the list, or kept as it was if it isn't there, like
    // somebody in the trash. When the list goes from a, b, c to a, c, an additional b is dropped,
    // while a t from the trash stays.
    if (state.selectedContact)
      if (const auto at = places_.constFind(state.selectedContact->id); at != places_.cend())
        state.selectedContact = state.contacts[*at];
    // Those in the trash were never in the list.
    state.additionalSelectedContactIds.removeIf(
        [&](const QString& id) { return before.contains(id) && !places_.contains(id); });
  });
}

// ---- Selection

void ContactCubit::selectContact(const Contact& contact) {
  update([&](ContactState& state) {
    state.selectedContact = contact;
    state.additionalSelectedContactIds.clear();
  });
}

void ContactCubit::resetSelectedContact() {
  update([](ContactState& state) {
    state.selectedContact.reset();
    state.additionalSelectedContactIds.clear();
  });
}

void ContactCubit::toggleContactMultiSelection(const Contact& clicked, bool additive,
                                               const QStringList& ordered) {
  // The first click sets the selected contact. A click on that one does nothing, and others are
  // toggled around it.
  if (!state().selectedContact) return selectContact(clicked);
  if (clicked.id == state().selectedContact->id) return;
  update([&](ContactState& state) {
    state.additionalSelectedContactIds = MultiSelection::toggle(
        additive, state.additionalSelectedContactIds, ordered, state.selectedContact->id, clicked.id);
  });
}

// ---- Reading

std::optional<Contact> ContactCubit::find(const QString& id) const {
  const auto at = places_.constFind(id);
  return at == places_.cend() ? std::nullopt : std::optional(state().contacts[*at]);
}

Task<std::optional<Contact>> ContactCubit::read(QString id) const {
  if (!account_.database()) co_return std::nullopt;
  co_return co_await ContactRepository(account_.database()).getById(id, account_.ownerId());
}

Task<QList<Contact>> ContactCubit::findContactsByName(QString name) const {
  QList<Contact> found;
  // This reads the database, so it doesn't depend on the list having arrived. Several people may
  // share a name, and all of them are returned.
  for (const Contact& contact : co_await ContactRepository(account_.require()).getAll(account_.ownerId()))
    if (comparable(contact.displayName()) == comparable(name)) found << contact;
  co_return found;
}

Task<QString> ContactCubit::pickLeastUsedColor() const {
  const auto counts = co_await ContactRepository(account_.require()).getColorUsageCounts();
  QStringList least;
  // least holds the colours that share the lowest count so far. With counts 2, 1, 3, 1 the second
  // replaces the first, the third is skipped and the fourth joins; chance then picks one of the
  // two. A colour nobody uses counts as 0.
  for (const SpeakerHue& hue : SpeakerPalette::hues) {
    const QString color = textOf(hue.identity);
    if (!least.isEmpty() && counts.value(color) > counts.value(least.first())) continue;
    if (!least.isEmpty() && counts.value(color) < counts.value(least.first())) least.clear();
    least << color;
  }
  co_return least[QRandomGenerator::global()->bounded(least.size())];
}

// ---- Actions

void ContactCubit::showFailure(const QString& message) {
  update([&](ContactState& state) { state.errorMessage = message; });
  // A closed cubit shows no toast.
  if (!isClosed()) OrvoToast::show(message, {.type = OrvoToastType::Error});
}

Task<QString> ContactCubit::savePicture(QByteArray picture) const {
  const AttachmentRepository files(account_.session().state().avatarQueue);
  const QString fileId = co_await AvatarService::store(picture);
  co_await files.saveAvatarFile(fileId);
  co_return fileId;
}

Task<> ContactCubit::dropPicture(QString fileId) const {
  if (fileId.isEmpty()) co_return;
  try {
    co_await AttachmentRepository(account_.session().state().avatarQueue).deleteAvatarFile(fileId);
  } catch (const std::exception&) {
    // Logged. Nobody refers to the file any more.
  }
}

Task<std::optional<Contact>> ContactCubit::createContact(Contact::Details details, QByteArray picture) {
  auto self = alive(this);
  // Declared outside the try, so that a stored picture can be dropped if creating the contact
  // fails. That waits until after the catch block, since co_await isn't allowed inside one.
  QString fileId;
  try {
    const auto database = account_.require();
    details.ownerId = account_.ownerId();
    if (!details.color) details.color = co_await pickLeastUsedColor();
    Contact contact = Contact::create(details);
    if (!picture.isEmpty()) contact.avatarFileId = fileId = co_await savePicture(picture);
    co_await ContactRepository(database).create(contact);
    co_return contact;
  } catch (const std::exception& error) {
    AppLogger::warning("Failed to create contact", error);
  }
  co_await dropPicture(fileId);
  showFailure(QStringLiteral("Failed to create contact"));
  co_return std::nullopt;
}

Task<> ContactCubit::updateWithPicture(QString id, ContactChanges changes, QByteArray picture) {
  const ContactRepository contacts(account_.require());
  // Looked up before the picture is stored, so that an unknown id leaves no file behind. It also
  // tells which picture the contact had. An empty new picture removes that one.
  const auto before = co_await contacts.getById(id, account_.ownerId());
  if (!before) throw std::runtime_error("Contact not found");
  changes.avatarFileId = picture.isEmpty() ? QString() : co_await savePicture(picture);
  // The failure is kept and thrown later, so that the leftover file can go first. When a is to be
  // replaced by b, success drops a and failure drops b.
  const auto failure = co_await failureOf(contacts.update(id, changes));
  // Of the two pictures, the one that the contact doesn't refer to.
  co_await dropPicture(failure ? *changes.avatarFileId : before->avatarFileId.value_or(QString()));
  if (failure) std::rethrow_exception(failure);
}

Task<bool> ContactCubit::act(QStringList ids, Action action) {
  auto self = alive(this);
  // Else a repeated id would be acted on and counted twice.
  ids.removeDuplicates();
  // All ids run one after the other on this database, even if the account changes meanwhile, and a
  // failure doesn't stop the rest. Without a database all count as failed. If one of four fails,
  // the text is "1 of 4 people could not be deleted."
  const auto database = account_.database();
  qsizetype failed = database ? 0 : ids.size();
  for (const QString& id : database ? ids : QStringList()) {
    try {
      co_await action.run(ContactRepository(database), id);
    } catch (const std::exception& error) {
      AppLogger::warning(action.failure + ' ' + id, error);
      failed++;
    }
  }
  if (failed > 0)
    showFailure(ids.size() == 1 ? action.failure
                                : QStringLiteral("%1 of %2 people could not be %3.")
                                      .arg(failed)
                                      .arg(ids.size())
                                      .arg(action.done));
  co_return failed == 0;
}

Task<bool> ContactCubit::actOnSelection(QStringList ids, Action action) {
  auto self = alive(this);
  if (ids.isEmpty()) co_return true;
  const bool worked = co_await act(ids, std::move(action));
  // This also happens when some of them failed.
  if (ids.contains(selectedContact().id)) resetSelectedContact();  // Else another one was chosen meanwhile.
  co_return worked;
}

ContactCubit::Action ContactCubit::recoloring(QString color) {
  return {[color](ContactRepository contacts, QString id) { return contacts.update(id, {.color = color}); },
          QStringLiteral("Failed to update contact"), QStringLiteral("changed")};
}
ContactCubit::Action ContactCubit::deleting() {
  return {[](ContactRepository contacts, QString id) { return contacts.softDelete(id); },
          QStringLiteral("Error deleting person"), QStringLiteral("deleted")};
}
ContactCubit::Action ContactCubit::restoring() {
  return {[](ContactRepository contacts, QString id) { return contacts.restore(id); },
          QStringLiteral("Error restoring person"), QStringLiteral("restored")};
}
ContactCubit::Action ContactCubit::removing() {
  return {[](ContactRepository contacts, QString id) { return contacts.remove(id); },
          QStringLiteral("Error permanently deleting person"), QStringLiteral("permanently deleted")};
}

Task<bool> ContactCubit::updateContact(QString id, ContactChanges changes,
                                       std::optional<QByteArray> picture) {
  // No picture leaves the present one alone, an empty one removes it, and bytes replace it. The
  // last text is empty because act uses it only for several ids.
  return act({id}, {[=, this](ContactRepository contacts, QString id) {
                      return picture ? updateWithPicture(id, changes, *picture)
                                     : contacts.update(id, changes);
                    },
                    QStringLiteral("Failed to update contact"),
                    {}});
}
Task<bool> ContactCubit::bulkChangeContactColor(QStringList ids, QString color) {
  return act(ids, recoloring(color));
}
Task<bool> ContactCubit::deleteContact(QString id) {
  auto self = alive(this);
  const bool worked = co_await act({id}, deleting());
  // Checked after the wait, since somebody else may be selected by now. Additional ids are left
  // alone here; showContacts drops those that have gone from the list.
  if (worked && state().selectedContact && state().selectedContact->id == id)
    update([](ContactState& state) { state.selectedContact.reset(); });
  co_return worked;
}
Task<bool> ContactCubit::bulkDeleteContacts(QStringList ids) { return actOnSelection(ids, deleting()); }
Task<bool> ContactCubit::restoreContact(QString id) { return recovering(act({id}, restoring())); }
Task<bool> ContactCubit::bulkRestoreContacts(QStringList ids) {
  return recovering(actOnSelection(ids, restoring()));
}
// The selection is left to the caller, as in ContactActions::confirmPermanentDelete.
Task<bool> ContactCubit::permanentlyDeleteContact(QString id) { return act({id}, removing()); }
Task<bool> ContactCubit::bulkPermanentlyDeleteContacts(QStringList ids) {
  return actOnSelection(ids, removing());
}
