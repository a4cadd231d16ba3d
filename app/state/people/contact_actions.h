#pragma once

#include "app/state/account/account_cubit.h"
#include "app/state/home/home_selection.h"
#include "ui_kit/views/menus/action_item.h"

/// The menus of people, and what their entries do: edit, recolour, delete, recover. What can't be taken back
/// is asked about first.
class ContactActions : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made with the account's state holders")

 public:
  struct Holders {
    std::shared_ptr<ContactCubit> contacts;
    std::shared_ptr<RecordingCubit> recordings;
    std::shared_ptr<TrashCubit> trash;
    std::shared_ptr<AccountCubit> user;
  };
  ContactActions(Holders holders, HomeSelection& selection);

  Q_INVOKABLE QVariant menuActions(const Contact& contact) { return menuOf({contact}); }
  /// In the list of people it concerns the whole selection if the contact belongs to it.
  Q_INVOKABLE QVariant listMenuActions(const Contact& contact);
  /// Of somebody in the trash, with the selection to which they belong.
  Q_INVOKABLE QVariant deletedMenuActions(const Contact& contact);

  /// Who was saved is shown in the list of people.
  Q_INVOKABLE void showCreateModal() { launch(showForm({}), "Adding a person"); }
  Q_INVOKABLE void showEditModal(const Contact& contact) { launch(showForm(contact), "Editing a person"); }

  /// Makes somebody who speaks in the recording its host, or a guest again.
  Q_INVOKABLE void toggleHost(const Contact& contact, const QString& recordingId);

  /// Whether it is the user's own contact.
  Q_INVOKABLE bool isAccountContact(const Contact& contact) const;

  Task<> confirmDelete(QList<Contact> people);
  Task<> confirmPermanentDelete(QList<Contact> people);

  /// The buttons above the page of somebody in the trash. The page closes when nothing takes its place.
  Q_INVOKABLE void recover(const Contact& contact) { launch(recoverNow(contact), "Recovering a person"); }
  Q_INVOKABLE void removeForGood(const Contact& contact) {
    launch(confirmPermanentDelete({contact}), "Deleting a person for good");
  }

 private:
  QList<Contact> targetsOf(const Contact& contact, const QList<Contact>& pool) const;
  QVariant menuOf(const QList<Contact>& people);
  ActionItem colorMenu(const QList<Contact>& people);
  Task<> showForm(Contact contact);
  Task<> recoverNow(Contact contact);

  Holders holders_;
  HomeSelection& selection_;
};
