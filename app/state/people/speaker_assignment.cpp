#include "app/state/people/speaker_assignment.h"

#include "core/reports/logger.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/overlay/adaptive_picker.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {
constexpr double kPickerWidth = 300;
constexpr double kFormWidth = 600;
}  // namespace

SpeakerAssignment::SpeakerAssignment(std::shared_ptr<ContactCubit> contacts, SpeakerQuestion question)
    : contacts_(std::move(contacts)), question_(std::move(question)) {
  QJSEngine::setObjectOwnership(this, QJSEngine::CppOwnership);
  connect(contacts_.get(), &CubitBase::stateChanged, this, &SpeakerAssignment::changed);
}

std::shared_ptr<SpeakerAssignment> SpeakerAssignment::create(std::shared_ptr<ContactCubit> contacts,
                                                             SpeakerQuestion question) {
  // A view that closes may still be bound to it.
  return {new SpeakerAssignment(std::move(contacts), std::move(question)),
          [](SpeakerAssignment* assignment) { assignment->deleteLater(); }};
}

void SpeakerAssignment::ask(std::shared_ptr<ContactCubit> contacts, SpeakerQuestion question,
                            QQuickItem* context, std::optional<QRectF> beside) {
  if (!context || !context->window()) return;
  const auto assignment = create(std::move(contacts), std::move(question));
  auto* picker = new AdaptivePicker;
  picker->setAnchor(context);
  picker->setAlignment(PickerPopover::TopLeft);
  if (beside) picker->setTargetRect(*beside);
  picker->setWidth(kPickerWidth);
  picker->setContent(viewFile("PeopleViews", "AssignSpeakerWidget"),
                     {{"assignment", QVariant::fromValue(assignment.get())}});
  connect(picker, &PickerPopover::closed, picker, [picker, assignment] { picker->deleteLater(); });
  connect(assignment.get(), &SpeakerAssignment::done, picker, &PickerPopover::dismiss);
  picker->show();
}

QList<Contact> SpeakerAssignment::people() const {
  if (!question_.allowedContactIds) return contacts_->contacts();
  QList<Contact> allowed;
  for (const Contact& contact : contacts_->contacts())
    if (question_.allowedContactIds->contains(contact.id)) allowed << contact;
  return allowed;
}

Task<bool> SpeakerAssignment::apply(Contact contact, bool unlinks) {
  const auto self = shared_from_this();
  try {
    co_await (unlinks ? question_.unlink() : question_.assign(contact));
    co_return true;
  } catch (const std::exception& error) {
    AppLogger::error("Failed to assign a speaker", error);
    OrvoToast::show((unlinks ? "Failed to unlink: " : "Failed to assign: ") + QString(error.what()),
                    {.type = OrvoToastType::Error});
  }
  co_return false;
}

Task<> SpeakerAssignment::assign(Contact contact) {
  const auto self = shared_from_this();
  if (busy_) co_return;
  busy_ = true;
  Q_EMIT changed();
  const bool unlinks = question_.unlink && contact.id == question_.currentContactId;
  if (co_await apply(contact, unlinks)) Q_EMIT done();
  busy_ = false;
  Q_EMIT changed();
}

Task<> SpeakerAssignment::assignNew(QString name) {
  const auto self = shared_from_this();
  if (busy_) co_return;
  Q_EMIT done();
  name = name.simplified();
  const QVariant answer =
      co_await UIHelpers::showAdaptiveModal(viewFile("PeopleViews", "ContactModal"),
                                            {{"contacts", QVariant::fromValue(contacts_.get())},
                                             {"title", QStringLiteral("Add Person")},
                                             {"firstName", name.section(u' ', 0, 0)},
                                             {"lastName", name.section(u' ', 1)}},
                                            kFormWidth);
  if (!answer.canConvert<Contact>()) co_return;
  const auto contact = answer.value<Contact>();
  if (co_await apply(contact, false))
    OrvoToast::show("Assigned " + contact.fullName() + " to speaker", {.type = OrvoToastType::Success});
}
