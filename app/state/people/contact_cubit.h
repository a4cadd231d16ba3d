#pragma once

#include "app/repositories/people/contact_appearances.h"
#include "app/repositories/people/contact_repository.h"
#include "app/state/people/avatar_service.h"
#include "app/state/people/contact_state.h"
#include "app/state/powersync/open_account.h"
#include "ui_kit/data/keyed_list_model.h"

/// The people of the open account: the list, what is selected in it, and every action on people.
///
/// Follows the session: signed out, it is as at the beginning. Actions never throw, unless it says so: they
/// tell whether they worked, and have told the user of a failure.
class ContactCubit : public Cubit<ContactState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by the application")
  Q_PROPERTY(ContactStatuses::Value status READ status NOTIFY stateChanged)
  /// The people, each row a `contact`: a row stays as it is while others change.
  Q_PROPERTY(QAbstractItemModel* rows READ rows CONSTANT)
  Q_PROPERTY(bool hasSelectedContact READ hasSelectedContact NOTIFY stateChanged)
  Q_PROPERTY(Contact selectedContact READ selectedContact NOTIFY stateChanged)
  /// The selected contact first.
  Q_PROPERTY(QStringList selectedContactIds READ selectedContactIds NOTIFY stateChanged)
  Q_PROPERTY(QString errorMessage READ errorMessage NOTIFY stateChanged)

 public:
  explicit ContactCubit(std::shared_ptr<PowerSyncCubit> session);
  void close() override;

  // ---- Selection

  Q_INVOKABLE void selectContact(const Contact& contact);
  Q_INVOKABLE void resetSelectedContact();
  /// A click with Ctrl (`additive`) or Shift; `ordered` are the ids that the list shows.
  Q_INVOKABLE void toggleContactMultiSelection(const Contact& clicked, bool additive,
                                               const QStringList& ordered);

  // ---- Reading

  /// Somebody in the list. Nothing for one in the trash.
  std::optional<Contact> find(const QString& id) const;
  /// As stored, also in the trash. Nothing for somebody who was deleted for good.
  Task<std::optional<Contact>> read(QString id) const;
  /// Those whose shown name is this one, also if they were made only now; case and the number of blanks don't
  /// matter. Throws while no account is open.
  Task<QList<Contact>> findContactsByName(QString name) const;
  /// Where this person is heard, and who else is there.
  WatchQuery watchAppearances(const QString& contactId,
                              std::function<void(QList<ContactAppearance>)> changed) const;
  /// One of the colours that the fewest people have. Throws while no account is open.
  Task<QString> pickLeastUsedColor() const;

  // ---- Actions. Those on several people go on after a failure.

  /// Makes a new contact. The owner is the user; without a colour it gets a little used one.
  /// `picture` comes from AvatarService::processAvatar.
  Task<std::optional<Contact>> createContact(Contact::Details details, QByteArray picture = {});
  /// With `picture` the contact gets it in place of the one before; an empty one takes that away.
  Task<bool> updateContact(QString id, ContactChanges changes, std::optional<QByteArray> picture = {});
  Task<bool> bulkChangeContactColor(QStringList ids, QString color);
  /// Into the trash.
  Task<bool> deleteContact(QString id);
  Task<bool> bulkDeleteContacts(QStringList ids);
  Task<bool> restoreContact(QString id);
  Task<bool> bulkRestoreContacts(QStringList ids);
  Task<bool> permanentlyDeleteContact(QString id);
  Task<bool> bulkPermanentlyDeleteContacts(QStringList ids);

  // ---- For views

  /// What can be done with somebody, for lists that know only this holder. Null without an account's menus.
  Q_INVOKABLE QVariant menuActions(const Contact& contact) const {
    return menu_ ? menu_(contact) : QVariant();
  }
  void setMenu(std::function<QVariant(const Contact&)> menu) { menu_ = std::move(menu); }

  ContactStatus status() const { return state().status; }
  const QList<Contact>& contacts() const { return state().contacts; }
  QAbstractItemModel* rows() { return &rows_; }
  /// -1 for nobody in the list.
  Q_INVOKABLE int rowOf(const QString& id) const { return places_.value(id, -1); }
  bool hasSelectedContact() const { return state().selectedContact.has_value(); }
  Contact selectedContact() const { return state().selectedContact.value_or(Contact()); }
  QStringList selectedContactIds() const {
    return state().selectedContact
               ? QStringList(state().selectedContact->id) + state().additionalSelectedContactIds
               : QStringList();
  }
  QString errorMessage() const { return state().errorMessage.value_or(QString()); }

 Q_SIGNALS:
  /// Pictures came or went on this computer.
  void avatarsChanged();

 private:
  void accountChanged();
  void showContacts(QList<Contact> contacts);
  void showFailure(const QString& message);
  /// Stores a picture and queues it for upload. Returns its id.
  Task<QString> savePicture(QByteArray picture) const;
  Task<> dropPicture(QString fileId) const;
  Task<> updateWithPicture(QString id, ContactChanges changes, QByteArray picture);

  /// What is done to people, and how its failures are told.
  struct Action {
    std::function<Task<>(ContactRepository contacts, QString id)> run;
    QString failure;  ///< For the user: "Error deleting person"
    QString done;     ///< What couldn't be done, for the user: "deleted"
  };
  Task<bool> act(QStringList ids, Action action);
  Task<bool> actOnSelection(QStringList ids, Action action);
  static Action recoloring(QString color);
  static Action deleting();
  static Action restoring();
  static Action removing();

  OpenAccount account_;
  WatchQuery watch_, avatars_;
  std::function<QVariant(const Contact&)> menu_;
  KeyedListModel<Contact> rows_;
  QHash<QString, qsizetype> places_;  ///< Of the contacts in the list, by id.
};
