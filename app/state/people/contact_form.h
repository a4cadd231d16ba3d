#pragma once

#include <QQmlParserStatus>

#include "app/state/people/contact_cubit.h"
#include "core/waiting/generation.h"

/// What a form for a person knows and does: it makes a new contact, or changes what was typed anew in one.
class ContactForm : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(ContactCubit* contacts MEMBER contacts_ REQUIRED)
  /// The person to edit. Without an id: somebody new.
  Q_PROPERTY(Contact contact MEMBER contact_)
  Q_PROPERTY(QColor avatarColor READ avatarColor NOTIFY changed)
  /// It saves, or prepares the picture that was chosen: wait before saving.
  Q_PROPERTY(bool isBusy READ isBusy NOTIFY changed)
  /// The picture's file. Empty: none.
  Q_PROPERTY(QString picturePath READ picturePath NOTIFY changed)
  Q_PROPERTY(bool pictureChanged READ isPictureChanged NOTIFY changed)

 public:
  void classBegin() override {}
  void componentComplete() override;

  /// What is wrong with the text of a field. Empty: nothing.
  Q_INVOKABLE static QString firstNameError(const QString& text);
  Q_INVOKABLE static QString emailError(const QString& text);
  /// Does nothing while it is busy. The user is told of a failure.
  Q_INVOKABLE void save(const QString& firstName, const QString& lastName, const QString& jobTitle,
                        const QString& email);

  /// Asks for a file. One that can't be a picture is refused, and the one before stays.
  Q_INVOKABLE void choosePicture() { launch(choosePictureNow(), "Choosing a picture"); }
  /// Takes the picture away, once the form is saved.
  Q_INVOKABLE void removePicture();

  QColor avatarColor() const;
  QString picturePath() const;
  bool isPictureChanged() const { return picture_.has_value(); }
  bool isBusy() const { return saving_ || preparing_; }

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
  bool saving_ = false;
  bool preparing_ = false;
};
