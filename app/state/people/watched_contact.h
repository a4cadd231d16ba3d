#pragma once

#include <QPointer>

#include "app/state/people/contact_cubit.h"

/// One person as they are now, with their picture, for a view that shows them.
class WatchedContact : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(ContactCubit* contacts MEMBER contacts_ WRITE setContacts REQUIRED)
  /// Shown as long as the list of people has no newer one: somebody in the trash is in none. Who is put there
  /// meanwhile is shown as deleted.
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
    isListed_ = false;
    look();
  }

  const Contact& contact() const { return contact_; }
  const QString& avatarPath() const { return avatarPath_; }

 Q_SIGNALS:
  void changed();
  void avatarChanged();

 private:
  void look() {
    const auto listed = contacts_ ? contacts_->find(initial_.id) : std::nullopt;
    if (std::exchange(isListed_, listed.has_value()) && !listed) {
      initial_ = contact_;
      launch(lookInTrash(this), "Looking for somebody in the trash");
    }
    show(listed.value_or(initial_));
  }
  static Task<> lookInTrash(QPointer<WatchedContact> self) {
    const auto deleted = co_await self->contacts_->read(self->initial_.id);
    if (!self || !deleted || self->isListed_ || self->initial_.id != deleted->id) co_return;
    self->initial_ = *deleted;
    self->look();
  }
  void show(const Contact& now) {
    if (now == contact_) return;
    contact_ = now;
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
  bool isListed_ = false;
  QString avatarPath_;
};
