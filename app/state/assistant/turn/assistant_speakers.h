#pragma once

#include "app/state/assistant/turn/assistant_session.h"
#include "app/state/editor_actions/assistant_tool_deps.h"
#include "app/state/people/contact_cubit.h"

/// The people behind the speakers of a recording, for the assistant's tools. Reads them anew with each call.
/// What the database throws reaches the caller.
class AssistantSpeakers {
 public:
  explicit AssistantSpeakers(AssistantSession& session) : session_(session) {}
  /// Whose people. Without them there are only numbered speakers.
  void setDependencies(std::shared_ptr<ContactCubit> contacts, std::shared_ptr<PowerSyncCubit> account);

  bool hasContacts() const { return contacts_ != nullptr; }
  std::optional<QString> currentUserId() const;
  using Names = QMap<QString, QString>;
  Task<Names> speakerDisplayNames(QStringList speakerIds);
  Task<Names> linkedSpeakerDisplayNames(QStringList speakerIds);
  Task<SpeakerRelink> relinkSpeakers(QStringList speakerIds, QString name);
  Task<int> unlinkSpeakers(QStringList speakerIds);
  /// Shows whom a speaker is linked to, in the window behind the editor.
  Task<> showContactOf(QString speakerId, std::function<void()> openContacts);

 private:
  Task<std::optional<Contact>> contactOf(QString speakerId) const;

  AssistantSession& session_;
  std::shared_ptr<ContactCubit> contacts_;
  std::shared_ptr<PowerSyncCubit> account_;
};
