/*
 * Builds the menus for one or several people and carries out their entries. targetsOf decides whom
 * an entry concerns, menuOf and deletedMenuActions turn these people into entries, and the entries
 * keep copies of them, so a later change of selection doesn't alter whom they act on. The
 * coroutines wait for the user's answer and for the contacts holder, then tell selection_ where it
 * has to follow. This object may go while they wait, so they check self before they touch
 * selection_.
 */
#include "app/state/people/contact_actions.h"

#include <QPointer>

#include "app/l10n/app_localizations.h"
#include "app/state/selection/multi_selection.h"
#include "ui_kit/tokens/app_colors.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/overlay/create_view.h"

namespace {

constexpr double kFormWidth = 600;
constexpr QRgb kSeveralColors = 0xFF767676;

/// Its place among the palette's colours. Whoever has none of them counts as the first.
int colorOf(const Contact& contact) {
  const auto& palette = AppColors::speakerColorNames();
  // Contacts store colours as text, so names like #rrggbb are compared, in upper or lower case. A
  // missing colour matches none of them.
  for (int i = 0; i < int(palette.size()); i++)
    if (QColor(palette[i].first).name().compare(contact.color.value_or(QString()), Qt::CaseInsensitive) == 0)
      return i;
  return 0;
}

}  // namespace

ContactActions::ContactActions(Holders holders, HomeSelection& selection)
    : holders_(std::move(holders)), selection_(selection) {
  // The contacts holder is shared and may outlive this object; from then on its menu is empty.
  holders_.contacts->setMenu([self = QPointer(this)](const Contact& contact) {
    return self ? self->menuActions(contact) : QVariant();
  });
}

QList<Contact> ContactActions::targetsOf(const Contact& contact, const QList<Contact>& pool) const {
  const ContactState& state = holders_.contacts->state();
  // Where bulkTargets gives nothing, the contact stands alone. pool is the list or the trash,
  // whichever the menu belongs to.
  const auto targets = MultiSelection::bulkTargets(
      state.additionalSelectedContactIds, {pool.begin(), pool.end()}, state.selectedContact, contact.id);
  return targets ? QList<Contact>(targets->begin(), targets->end()) : QList<Contact>{contact};
}

bool ContactActions::isAccountContact(const Contact& contact) const {
  // An email counts only if both sides have one, so two missing emails don't match.
  const AccountState& own = holders_.user->state();
  return (own.contact && own.contact->id == contact.id) ||
         (own.email && contact.email && own.email->compare(*contact.email, Qt::CaseInsensitive) == 0);
}

void ContactActions::toggleHost(const Contact& contact, const QString& recordingId) {
  holders_.recordings->toggleHost(contact.id, recordingId);
}

ActionItem ContactActions::colorMenu(const QList<Contact>& people) {
  // people must not be empty. If two people have the palette's colours 2 and 5, agree is false: no
  // swatch is ticked and the icon is grey. If both have colour 2, that swatch is ticked and its
  // colour is the icon's.
  const int common = colorOf(people.first());
  const bool agree =
      std::ranges::all_of(people, [&](const Contact& contact) { return colorOf(contact) == common; });
  const auto& palette = AppColors::speakerColorNames();
  std::vector<ActionItem> colors;
  for (int i = 0; i < int(palette.size()); i++) {
    const QColor color(palette[i].first);
    // The entry holds the contacts holder itself and doesn't need this object. Upper case is how
    // contacts store colours.
    colors.push_back({.label = palette[i].second,
                      .onTap = [contacts = holders_.contacts, ids = idsOf(people),
                                color] { contacts->bulkChangeContactColor(ids, color.name().toUpper()); },
                      .swatch = color,
                      .isChecked = agree && i == common});
  }
  return {.icon = "circle",
          .label = "Change colour",
          .subItems = {colors},
          .iconColor = QColor::fromRgba(agree ? palette[common].first : kSeveralColors)};
}

QVariant ContactActions::listMenuActions(const Contact& contact) {
  return menuOf(targetsOf(contact, holders_.contacts->contacts()));
}

QVariant ContactActions::menuOf(const QList<Contact>& people) {
  std::vector<ActionItem> entries;
  // The form takes one person, so there is no Edit entry for several.
  if (people.size() == 1)
    entries.push_back(
        {.icon = "edit", .label = "Edit", .onTap = [=, this] { showEditModal(people.first()); }});
  entries.push_back(colorMenu(people));
  // One account contact among them disables deleting for all.
  entries.push_back(
      {.icon = "trash",
       .label = "Delete",
       .onTap = [=, this] { launch(confirmDelete(people), "Deleting people"); },
       .enabled = std::ranges::none_of(people, [this](const Contact& one) { return isAccountContact(one); }),
       .disabledTooltip = "Your own account contact can't be deleted."});
  return QVariant::fromValue(ActionGroups{entries});
}

QVariant ContactActions::deletedMenuActions(const Contact& contact) {
  const QList<Contact> people = targetsOf(contact, holders_.trash->state().contacts);
  return QVariant::fromValue(
      ActionGroups{{{.icon = "undo",
                     .label = "Recover",
                     .onTap =
                         [people, contacts = holders_.contacts] {
                           // Only the bulk call clears the selection afterwards, if the selected
                           // contact is among the ids.
                           if (people.size() == 1)
                             contacts->restoreContact(people.first().id);
                           else
                             contacts->bulkRestoreContacts(idsOf(people));
                         }},
                    {.icon = "trash", .label = "Delete Permanently", .onTap = [=, this] {
                       launch(confirmPermanentDelete(people), "Deleting people for good");
                     }}}});
}

Task<> ContactActions::confirmDelete(QList<Contact> people) {
  const QPointer<ContactActions> self(this);
  const auto contacts = holders_.contacts;
  const QStringList ids = idsOf(people);
  // Taken before the deletion, since deleteContact and bulkDeleteContacts may clear the selection
  // themselves.
  const HomeSelection::Removal removal = selection_.removalOf(ids);
  const int count = int(people.size());
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title =
           count == 1 ? QStringLiteral("Delete Person") : AppLocalizations::contactBulkDeleteTitle(count),
       .description =
           count == 1
               ? QStringLiteral("Are you sure you want to delete this profile? The profile will be moved "
                                "to Recently Deleted and can be restored later.")
               : AppLocalizations::contactBulkDeleteDescription(count),
       .actionText = "Delete",
       .isDestructive = true});
  if (!agreed) co_return;
  const bool areGone =
      count == 1 ? co_await contacts->deleteContact(ids.first()) : co_await contacts->bulkDeleteContacts(ids);
  // Of several, some may be gone, and none is selected any more.
  if ((count > 1 || areGone) && self) selection_.removed(removal);
}

Task<> ContactActions::confirmPermanentDelete(QList<Contact> people) {
  const QPointer<ContactActions> self(this);
  const auto contacts = holders_.contacts;
  const int count = int(people.size());
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = "Delete Permanently",
       .description = count == 1
                          ? AppLocalizations::contactDeletePermanentlyDescription(people.first().fullName())
                          : AppLocalizations::trashBulkDeletePermanentlyDescription(count),
       .actionText = "Delete Permanently",
       .isDestructive = true});
  if (!agreed) co_return;
  // The bulk call resets the selection itself. permanentlyDeleteContact leaves it alone, so
  // selection_ is told here, and only if the deletion worked.
  if (count > 1) {
    co_await contacts->bulkPermanentlyDeleteContacts(idsOf(people));
  } else if (co_await contacts->permanentlyDeleteContact(people.first().id)) {
    if (self) selection_.leftTrash(people.first().id);
  }
}

Task<> ContactActions::recoverNow(Contact contact) {
  const QPointer<ContactActions> self(this);
  // restoreContact doesn't touch the selection, so the page of the recovered person is left
  // through selection_, and only on success.
  const bool isBack = co_await holders_.contacts->restoreContact(contact.id);
  if (isBack && self) selection_.leftTrash(contact.id);
}

Task<> ContactActions::showForm(Contact contact) {
  const QPointer<ContactActions> self(this);
  const auto contacts = holders_.contacts;
  PickerPopover::dismissAll();
  // The form gets a bare pointer to the contacts holder; the local contacts keeps it alive until
  // the answer comes. A new person has an empty id and isn't compared with the account's contact.
  const QVariant answer = co_await UIHelpers::showAdaptiveModal(
      viewFile("PeopleViews", "ContactModal"),
      {{"contacts", QVariant::fromValue(contacts.get())},
       {"person", QVariant::fromValue(contact)},
       {"fixedEmail", !contact.id.isEmpty() && isAccountContact(contact)}},
      kFormWidth);
  // On another device somebody may have been deleted meanwhile. Who is new isn't listed yet.
  const bool isHere = contact.id.isEmpty() || contacts->find(contact.id);
  // An answer that holds no Contact changes nothing.
  if (self && isHere && answer.canConvert<Contact>()) selection_.personSaved(answer.value<Contact>());
}
