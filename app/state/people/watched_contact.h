#pragma once

#include "app/state/people/contact_cubit.h"

/// One person as they are now, with their picture, for a view that shows them.
class WatchedContact : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(ContactCubit* contacts MEMBER contacts_ WRITE setContacts REQUIRED)
  /// Shown as long as the list of people has no newer one: somebody in the trash is in none.
  Q_PROPERTY(Contact initial MEMBER initial_ WRITE setInitial REQUIRED)
  Q_PROPERTY(Contact contact READ contact NOTIFY changed)
  /// The picture's file. Empty as long as there is none on this computer.
  Q_PROPERTY(QString avatarPath READ avatarPath NOTIFY avatarChanged)

 public:
  void setContacts(ContactCubit* contacts) {
    contacts_ = contacts;
    connect(contacts, &CubitBase::stateChanged, this, &WatchedContact::look);
    connect(contacts, &ContactCubit::avatarsChanged, this, &WatchedContact::lookForAvatar);
    look();
  }
  void setInitial(const Contact& contact) {
    initial_ = contact;
    look();
  }

  const Contact& contact() const { return contact_; }
  const QString& avatarPath() const { return avatarPath_; }

 Q_SIGNALS:
  void changed();
  void avatarChanged();

 private:
  void look() {
    auto now = contacts_ ? contacts_->find(initial_.id).value_or(initial_) : initial_;
    if (now == contact_) return;
    contact_ = std::move(now);
    Q_EMIT changed();
    lookForAvatar();
  }
  void lookForAvatar() {
    QString path = AvatarService::getLocalAvatarPath(contact_.avatarFileId);
    if (path == avatarPath_) return;
    avatarPath_ = std::move(path);
    Q_EMIT avatarChanged();
  }

  ContactCubit* contacts_ = nullptr;
  Contact initial_;
  Contact contact_;
  QString avatarPath_;
};
