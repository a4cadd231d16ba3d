#pragma once

#include "app/state/assistant/turn/assistant_core.h"
#include "app/state/editor_actions/assistant_tool_deps.h"
#include "app/state/people/contact_cubit.h"

/// The people behind the speakers of a recording, for the assistant's tools. Reads them anew with each call.
/// What the database throws reaches the caller.
class AssistantSpeakers : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("of an assistant")

 public:
  explicit AssistantSpeakers(AssistantCore& core) : core_(core) {}
  struct Account {
    std::shared_ptr<PowerSyncCubit> session;
    std::shared_ptr<ContactCubit> contacts;
    std::function<void(const Contact&)> openPerson;  ///< Shows them in the window behind the editor.
  };
  /// Whose people. Without them there are only numbered speakers.
  void setSpeakerDependencies(Account account) { account_ = std::move(account); }

  bool hasContacts() const { return account_.contacts != nullptr; }
  std::optional<QString> currentUserId() const;
  using Names = QMap<QString, QString>;
  Task<Names> speakerDisplayNames(QStringList speakerIds);
  Task<Names> linkedSpeakerDisplayNames(QStringList speakerIds);
  /// They are whoever has this name, or somebody new. Who they were before stays in the address book as it
  /// is; a host stays host.
  Task<SpeakerRelink> relinkSpeakers(QStringList speakerIds, QString name);
  Task<int> unlinkSpeakers(QStringList speakerIds);

  /// "speaker://" and an id, or "SPEAKER_1", as links in the service's texts name a speaker: shows whom it is
  /// linked to, in the window behind the editor. Does nothing with another link.
  Q_INVOKABLE void openSpeakerLink(const QString& address);

 private:
  QString recordingId() const { return core_.editing() ? core_.editing()->recordingId() : QString(); }
  Task<ContactRepository::Speakers> contactsOf(QStringList speakerIds) const;
  /// To nobody without a contact, until an undo takes it back. Gives how many voices have changed hands.
  Task<int> giveVoices(QStringList speakerIds, QString contactId);
  struct Naming {
    std::function<Task<>()> swap;  ///< Between who they are and who they were.
    QString formerId, contactId;
    /// The former one hosted the recording, and isn't heard in it any more: the other one hosts it now.
    bool movesHost = false;
    bool wasHostToo = false;  ///< The other one, before.
  };
  Task<> moveHost(const Naming& naming, bool isBack) const;
  Task<> showContactOf(QString speakerId);

  AssistantCore& core_;
  Account account_;
};
