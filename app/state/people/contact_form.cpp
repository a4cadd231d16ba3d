#include "app/state/people/contact_form.h"

#include <QPointer>
#include <QRegularExpression>

#include "app/state/people/contact_look.h"

void ContactForm::componentComplete() {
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

QString ContactForm::firstNameError(const QString& text) {
  return text.trimmed().isEmpty() ? QStringLiteral("First name is required") : QString();
}

QString ContactForm::emailError(const QString& text) {
  static const QRegularExpression address(QStringLiteral(R"(^[\w\.-]+@[\w\.-]+\.\w+\z)"));
  const QString typed = text.trimmed();
  return typed.isEmpty() || address.match(typed).hasMatch() ? QString()
                                                            : QStringLiteral("Invalid email format");
}

void ContactForm::save(const QString& firstName, const QString& lastName, const QString& jobTitle,
                       const QString& email) {
  if (saving_) return;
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
  if (contact_.id.isEmpty()) co_return co_await contacts_->createContact(typed);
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
  if (!co_await contacts_->updateContact(result.id, changes)) co_return std::nullopt;
  co_return result;
}
