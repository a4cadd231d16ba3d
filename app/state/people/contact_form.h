#pragma once

#include <QQmlParserStatus>

#include "app/state/people/contact_cubit.h"
#include "core/waiting/generation.h"

/// What a form for a person knows and decides: it makes a new contact, or changes what was typed anew in one.
class ContactForm : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(ContactCubit* contacts MEMBER contacts_ REQUIRED)
  /// The person to edit. Without an id: somebody new.
  Q_PROPERTY(Contact contact MEMBER contact_)
  Q_PROPERTY(QColor avatarColor READ avatarColor NOTIFY changed)
  /// The picture's file. Empty: none.
  Q_PROPERTY(QString picturePath READ picturePath NOTIFY changed)
  Q_PROPERTY(bool hasPicture READ hasPicture NOTIFY changed)
  /// Somebody new, or something was touched, and it isn't busy.
  Q_PROPERTY(bool canSave READ canSave NOTIFY changed)

 public:
  void classBegin() override {}
  void componentComplete() override;

  /// What is wrong with the text of a field. Empty: nothing. An address that is stored already is good: the
  /// user's own was accepted when they signed up.
  Q_INVOKABLE static QString firstNameError(const QString& text);
  Q_INVOKABLE QString emailError(const QString& text) const;
  /// The user was in a field. Placing the cursor counts, too.
  Q_INVOKABLE void touch();
  /// Does nothing while it can't, or something is wrong with a text. The user is told of a failure.
  Q_INVOKABLE void save(const QString& firstName, const QString& lastName, const QString& jobTitle,
                        const QString& email);

  /// Asks for a file. One that can't be a picture is refused, and the one before stays.
  Q_INVOKABLE void choosePicture() { launch(choosePictureNow(), "Choosing a picture"); }
  /// Takes the picture away, once the form is saved.
  Q_INVOKABLE void removePicture();

  QColor avatarColor() const;
  QString picturePath() const;
  bool hasPicture() const {
    return picture_ ? !picturePath_.isEmpty() : !contact_.avatarFileId.value_or(QString()).isEmpty();
  }
  bool canSave() const {
    return (contact_.id.isEmpty() || isTouched_ || picture_) && !saving_ && !preparing_;
  }

 Q_SIGNALS:
  void changed();
  void saved(const Contact& contact);

 private:
  Task<> pickColor();
  Task<> choosePictureNow();
  Task<> saveNow(Contact::Details typed);
  Task<std::optional<Contact>> store(Contact::Details typed);

  ContactCubit* contacts_ = nullptr;
  Contact contact_;
  std::optional<QByteArray> picture_;  ///< To be saved. Empty: it is taken away.
  QString picturePath_;                ///< From which `picture_` was made.
  Generation choices_;                 ///< Of pictures: only the last one counts.
  std::optional<QString> newColor_;    ///< Which somebody new will have.
  bool isTouched_ = false;
  bool saving_ = false;
  bool preparing_ = false;  ///< The picture that was chosen.
};
