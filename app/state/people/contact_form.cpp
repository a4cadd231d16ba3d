#include "app/state/people/contact_form.h"

#include <QFileInfo>
#include <QPointer>
#include <QRegularExpression>

#include "app/services/preferences/picker_directory_store.h"
#include "app/state/people/contact_look.h"
#include "packages/file_picker/file_picker.h"
#include "ui_kit/views/toasts/orvo_toast.h"

void ContactForm::componentComplete() {
  Q_EMIT changed();  // Views may have asked before the contact was known.
  if (contact_.id.isEmpty()) launch(pickColor(), "Choosing a colour");
}

Task<> ContactForm::pickColor() {
  const QPointer<ContactForm> self(this);
  const QString color = co_await contacts_->pickLeastUsedColor();
  if (!self) co_return;
  newColor_ = color;
  Q_EMIT changed();
}

QColor ContactForm::avatarColor() const {
  Contact shown = contact_;
  if (newColor_) shown.color = newColor_;
  return ContactLook::avatarColor(shown);
}

QString ContactForm::picturePath() const {
  return picture_ ? picturePath_ : AvatarService::getLocalAvatarPath(contact_.avatarFileId);
}

Task<> ContactForm::choosePictureNow() {
  const QPointer<ContactForm> self(this);
  PickerDirectoryStore& folders = PickerDirectoryStore::instance();
  const QStringList kinds{"jpg", "jpeg", "png"};
  const auto folder = co_await folders.resolve(PickerScope::Avatar);
  const QStringList chosen = co_await FilePicker::open(
      {.title = "Choose a picture", .folder = folder.value_or(QString()), .extensions = kinds});
  if (chosen.isEmpty()) co_return;
  folders.rememberFile(PickerScope::Avatar, chosen.first());
  if (!kinds.contains(QFileInfo(chosen.first()).suffix().toLower())) {
    OrvoToast::show("Please select a JPEG or PNG image", {.type = OrvoToastType::Warning});
    co_return;
  }
  if (!self) co_return;
  const auto choice = choices_.next();
  preparing_ = true;
  Q_EMIT changed();
  std::optional<QByteArray> picture;
  QString failure;
  try {
    picture = co_await AvatarService::processAvatar(chosen.first());
  } catch (const std::exception& error) {
    failure = error.what();
  }
  if (!choice.isCurrent()) co_return;
  preparing_ = false;
  if (picture) {
    picture_ = picture;
    picturePath_ = chosen.first();
  }
  Q_EMIT changed();
  if (!picture) OrvoToast::show(failure, {.type = OrvoToastType::Error});
}

void ContactForm::removePicture() {
  choices_.invalidate();
  preparing_ = false;
  picture_ = QByteArray();
  picturePath_.clear();
  Q_EMIT changed();
}

QString ContactForm::firstNameError(const QString& text) {
  return text.trimmed().isEmpty() ? QStringLiteral("First name is required") : QString();
}

QString ContactForm::emailError(const QString& text) const {
  static const QRegularExpression address(QStringLiteral(R"(^[\w.!#$%&'*+/=?^`{|}~-]+@[\w\.-]+\.\w+\z)"));
  const QString typed = text.trimmed();
  const bool isStored = typed == contact_.email.value_or(QString()).trimmed();
  return typed.isEmpty() || isStored || address.match(typed).hasMatch()
             ? QString()
             : QStringLiteral("Invalid email format");
}

void ContactForm::touch() {
  isTouched_ = true;
  Q_EMIT changed();
}

void ContactForm::save(const QString& firstName, const QString& lastName, const QString& jobTitle,
                       const QString& email) {
  if (!canSave() || !firstNameError(firstName).isEmpty() || !emailError(email).isEmpty()) return;
  launch(saveNow({.color = newColor_,
                  .email = email.trimmed(),
                  .firstName = firstName.trimmed(),
                  .jobTitle = jobTitle.trimmed(),
                  .lastName = lastName.trimmed()}),
         "Saving a person");
}

Task<> ContactForm::saveNow(Contact::Details typed) {
  const QPointer<ContactForm> self(this);
  saving_ = true;
  Q_EMIT changed();
  const auto contact = co_await store(typed);
  if (!self) co_return;
  saving_ = false;
  Q_EMIT changed();
  if (contact) Q_EMIT saved(*contact);
}

Task<std::optional<Contact>> ContactForm::store(Contact::Details typed) {
  if (contact_.id.isEmpty())
    co_return co_await contacts_->createContact(typed, picture_.value_or(QByteArray()));
  const auto changed = [](const QString& now, const std::optional<QString>& before) {
    return now == before.value_or(QString()) ? std::nullopt : std::optional(now);
  };
  const ContactChanges changes{.firstName = changed(typed.firstName, contact_.firstName),
                               .lastName = changed(typed.lastName, contact_.lastName),
                               .jobTitle = changed(typed.jobTitle, contact_.jobTitle),
                               .email = changed(typed.email, contact_.email)};
  Contact result = contact_;
  result.firstName = typed.firstName;
  const auto orNone = [](const QString& text) { return text.isEmpty() ? std::nullopt : std::optional(text); };
  result.lastName = orNone(typed.lastName);
  result.jobTitle = orNone(typed.jobTitle);
  result.email = orNone(typed.email);
  if (!co_await contacts_->updateContact(result.id, changes, picture_)) co_return std::nullopt;
  co_return result;
}
