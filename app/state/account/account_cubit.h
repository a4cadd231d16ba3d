#pragma once

#include "app/models/contact.h"
#include "app/services/online/auth_session.h"
#include "app/state/powersync/power_sync_cubit.h"
#include "core/waiting/generation.h"
#include "core/waiting/single_flight.h"

namespace AccountStatuses {
Q_NAMESPACE
QML_NAMED_ELEMENT(AccountStatus)
enum class Value { Initial, Loading, Success, Error };
Q_ENUM_NS(Value)
}  // namespace AccountStatuses
using AccountStatus = AccountStatuses::Value;

struct AccountState {
  AccountStatus status = AccountStatus::Initial;
  std::optional<QString> displayName = {};
  std::optional<QString> email = {};
  /// Only when the picture is on this computer.
  std::optional<QString> avatarPath = {};
  /// The contact whose address is the user's.
  std::optional<Contact> contact = {};
  std::optional<QString> errorMessage = {};
  bool operator==(const AccountState&) const = default;
};

/// How the account finds its user's own contact and picture. Empty functions find nothing.
struct OwnContact {
  std::function<Task<std::optional<Contact>>(QString email, QString ownerId)> getByEmail = {};
  std::function<WatchQuery(QString email, QString ownerId, std::function<void(std::optional<Contact>)>)>
      watchByEmail = {};
  /// Told when a picture arrives or goes.
  std::function<WatchQuery(std::function<void()>)> watchAvatars = {};
  std::function<std::optional<QString>(QString fileId)> avatarPath = {};
};

/// The signed-in user as the account page shows them, and the two ways out: logging out and deleting the
/// account, one at a time.
class AccountCubit : public Cubit<AccountState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the account's scope")
  Q_PROPERTY(AccountStatuses::Value status READ status NOTIFY stateChanged)
  Q_PROPERTY(QString displayName READ displayName NOTIFY stateChanged)
  Q_PROPERTY(QString email READ email NOTIFY stateChanged)
  Q_PROPERTY(QString avatarPath READ avatarPath NOTIFY stateChanged)
  Q_PROPERTY(bool hasContact READ hasContact NOTIFY stateChanged)
  Q_PROPERTY(Contact contact READ contact NOTIFY stateChanged)
  Q_PROPERTY(QString errorMessage READ errorMessage NOTIFY stateChanged)
  Q_PROPERTY(bool busy READ isBusy NOTIFY busyChanged)

 public:
  AccountCubit(std::shared_ptr<PowerSyncCubit> session, AuthSession& auth, Preferences& preferences,
               OwnContact ownContact = {});

  AccountStatus status() const { return state().status; }
  QString displayName() const { return state().displayName.value_or(QString()); }
  QString email() const { return state().email.value_or(QString()); }
  QString avatarPath() const { return state().avatarPath.value_or(QString()); }
  bool hasContact() const { return state().contact.has_value(); }
  Contact contact() const { return state().contact.value_or(Contact()); }
  QString errorMessage() const { return state().errorMessage.value_or(QString()); }
  bool isBusy() const { return action_.has_value(); }
  /// For whoever talks to the back end in the user's name.
  Task<QString> accessToken() const { return auth_.accessToken(); }

  Task<> loadAccountData();
  Q_INVOKABLE void retry() { launch(loadAccountData(), "AccountCubit"); }

  struct Logout {
    bool keepLocalData = false;
    bool discardUnsynced = false;
  };
  /// Who calls while it runs joins. Throws while the account is being deleted, when unsynced work would be
  /// lost, and LocalFilesLeft once the user is signed out.
  Task<> logout(Logout options);
  /// Deletes the account, at the back end and here. Joins and throws as logout() does.
  Task<> deleteAccount();

  /// Completes when no action runs any more.
  Task<> closeWhenIdle();
  void close() override;

 Q_SIGNALS:
  void busyChanged();

 private:
  struct Profile {
    QString sub;
    std::optional<QString> name;
    std::optional<QString> email;
  };
  enum class Action { Logout, Deletion };

  void followSession();
  Task<Profile> profile(QString userId);
  /// As it was the last time that the session could tell.
  std::optional<Profile> storedProfile(const QString& userId) const;
  void watchContact(const QString& email, const QString& userId);
  void show(const std::optional<Contact>& contact);
  std::optional<QString> avatarOf(const std::optional<Contact>& contact) const;
  void showError(std::optional<QString> message);

  Task<> run(Action action, Task<> (AccountCubit::*start)(Logout), Logout options);
  Task<> logoutNow(Logout options);
  Task<> deleteNow(Logout options);
  Task<> deleteAtBackEnd(bool& isDeleted);
  Task<> clearCredentials();

  std::shared_ptr<PowerSyncCubit> session_;
  AuthSession& auth_;
  Preferences& preferences_;
  OwnContact ownContact_;
  QMetaObject::Connection sessionChanges_;
  Generation loads_;
  QString fallbackName_;
  WatchQuery contactWatch_;
  WatchQuery avatarWatch_;
  std::optional<Action> action_;
  SingleFlight<> flight_;
};
