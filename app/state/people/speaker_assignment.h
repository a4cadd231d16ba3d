#pragma once

#include <QQuickItem>
#include <QSet>

#include "app/state/people/contact_cubit.h"

/// What is asked about a speaker.
struct SpeakerQuestion {
  QString currentContactId;  ///< Whose voice it is now. Empty: nobody's.
  /// Only these can be chosen, and nobody new.
  std::optional<QSet<QString>> allowedContactIds = {};
  std::function<Task<>(Contact)> assign;
  /// Done in place of that when the present person is chosen.
  std::function<Task<>()> unlink = {};
};

/// Asks in a picker who a speaker is. It ends what it began also when the picker has been closed.
class SpeakerAssignment : public QObject, public std::enable_shared_from_this<SpeakerAssignment> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by ask()")
  Q_PROPERTY(ContactCubit* contacts READ contacts CONSTANT)
  /// Who can be chosen.
  Q_PROPERTY(QList<Contact> people READ people NOTIFY changed)
  Q_PROPERTY(QString currentContactId READ currentContactId CONSTANT)
  Q_PROPERTY(bool canCreate READ canCreate CONSTANT)
  Q_PROPERTY(bool busy READ isBusy NOTIFY changed)

 public:
  /// Opens the picker beside a place in the window of `context`, or beside `context` itself.
  static void ask(std::shared_ptr<ContactCubit> contacts, SpeakerQuestion question, QQuickItem* context,
                  std::optional<QRectF> beside = {});
  /// For tests of the picker.
  static std::shared_ptr<SpeakerAssignment> create(std::shared_ptr<ContactCubit> contacts,
                                                   SpeakerQuestion question);

  Q_INVOKABLE void choose(const Contact& contact) { launch(assign(contact), "Assigning a speaker"); }
  /// Asks for a new person with the name that was typed.
  Q_INVOKABLE void createAndChoose(const QString& name) { launch(assignNew(name), "Assigning a speaker"); }

  ContactCubit* contacts() const { return contacts_.get(); }
  QList<Contact> people() const;
  QString currentContactId() const { return question_.currentContactId; }
  bool canCreate() const { return !question_.allowedContactIds; }
  bool isBusy() const { return busy_; }

 Q_SIGNALS:
  void changed();
  /// The picker isn't needed any more.
  void done();

 private:
  SpeakerAssignment(std::shared_ptr<ContactCubit> contacts, SpeakerQuestion question);
  Task<> assign(Contact contact);
  Task<> assignNew(QString name);
  /// Whether it worked. The user has been told of a failure.
  Task<bool> apply(Contact contact, bool unlinks);

  std::shared_ptr<ContactCubit> contacts_;
  SpeakerQuestion question_;
  bool busy_ = false;
};
