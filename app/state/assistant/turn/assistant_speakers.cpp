#include "app/state/assistant/turn/assistant_speakers.h"

#include <QRegularExpression>

#include "app/repositories/people/recording_contact_repository.h"
#include "app/state/editing/text/speakers.h"

namespace {

/// An id of a voice says nothing to a person; what else stands for a speaker is a name.
bool isVoiceId(const QString& text) {
  static const QRegularExpression kUuid(
      QStringLiteral("^(?:[0-9a-f]{8}-[0-9a-f]{4}-[0-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}|"
                     "[0-]{36}|[f-]{36})$"),
      QRegularExpression::CaseInsensitiveOption);
  return kUuid.match(text).hasMatch();
}

}  // namespace

std::optional<QString> AssistantSpeakers::currentUserId() const {
  return account_.session ? account_.session->getUserId() : std::nullopt;
}

Task<std::optional<Contact>> AssistantSpeakers::contactOf(QString speakerId) const {
  const auto user = currentUserId();
  const auto database = account_.session ? account_.session->state().db : nullptr;
  if (!account_.contacts || !user || !database) co_return std::nullopt;
  co_return co_await ContactRepository(database).getContactForEmbedding(speakerId, *user);
}

/// With the part that it had: who hosts a recording still does so under the new name.
Task<> AssistantSpeakers::giveVoice(Naming& naming, bool isBack) const {
  const auto& [speakerId, former, contact, hosted] = naming;
  if (const auto& owner = isBack ? former : contact)
    co_await account_.contacts->linkVoice(speakerId, owner->id);
  else if (former || contact)
    co_await account_.contacts->unlinkVoice(speakerId);
  if (!contact || !former) co_return;
  const RecordingContactRepository hosts(account_.session->state().db);
  if (!hosted) {
    naming.hosted.emplace();
    for (const QString& recording : co_await hosts.hostedUnheard(former->id, speakerId))
      naming.hosted->insert(recording, co_await hosts.isHost(contact->id, recording));
  }
  for (const auto& [recording, areBoth] : hosted->asKeyValueRange()) {
    const auto& [next, last] = isBack ? std::tie(former, contact) : std::tie(contact, former);
    if (!co_await hosts.isHost(next->id, recording))
      co_await hosts.addHost(next->id, next->ownerId, recording);
    if (!isBack || !areBoth) co_await hosts.removeHost(last->id, recording);
  }
}

Task<AssistantSpeakers::Names> AssistantSpeakers::speakerDisplayNames(QStringList speakerIds) {
  const auto self = core_.alive();
  Names names;
  for (qsizetype i = 0; i < speakerIds.size(); i++) {
    const QString id = speakerIds[i];
    names[id] = isVoiceId(id) ? QStringLiteral("Speaker %1").arg(i + 1) : id;
    if (const auto contact = co_await contactOf(id)) names[id] = contact->displayName();
  }
  co_return names;
}

Task<AssistantSpeakers::Names> AssistantSpeakers::linkedSpeakerDisplayNames(QStringList speakerIds) {
  const auto self = core_.alive();
  Names names;
  for (const QString& id : speakerIds)
    if (const auto contact = co_await contactOf(id)) names[id] = contact->displayName();
  co_return names;
}

Task<SpeakerRelink> AssistantSpeakers::relinkSpeakers(QStringList speakerIds, QString name) {
  const auto self = core_.alive();
  if (!account_.contacts || !currentUserId())
    co_return SpeakerRelink{.error = QStringLiteral("Speaker dependencies not configured")};
  const QString wanted = name.simplified();
  if (wanted.isEmpty()) co_return SpeakerRelink{.error = QStringLiteral("A speaker name is required")};
  const QList<Contact> known = co_await account_.contacts->findContactsByName(wanted);
  if (known.size() > 1)
    co_return SpeakerRelink{
        .error =
            QStringLiteral("More than one contact is called %1. Choose a unique contact name.").arg(wanted)};
  const auto contact =
      known.isEmpty() ? co_await account_.contacts->createContact(
                            {.firstName = wanted.section(u' ', 0, 0), .lastName = wanted.section(u' ', 1)})
                      : known.first();
  if (!contact) throw std::runtime_error("Failed to create contact");
  co_await giveVoices(speakerIds, contact);
  co_return SpeakerRelink{.contactName = contact->displayName()};
}

Task<int> AssistantSpeakers::unlinkSpeakers(QStringList speakerIds) {
  return giveVoices(std::move(speakerIds), std::nullopt);
}

Task<int> AssistantSpeakers::giveVoices(QStringList speakerIds, std::optional<Contact> contact) {
  const auto self = core_.alive();
  const auto namings = std::make_shared<std::vector<Naming>>();
  for (const QString& id : speakerIds) {
    namings->push_back({id, co_await contactOf(id), contact});
    co_await giveVoice(namings->back(), false);
  }
  std::erase_if(*namings, [](const Naming& one) { return !one.former && !one.contact; });
  if (core_.editing() && !namings->empty())
    core_.editing()->speakers().named(
        [=, this, owner = std::weak_ptr(self), isBack = std::make_shared<bool>()]() -> Task<> {
          *isBack = !*isBack;
          if (const auto alive = owner.lock())
            for (Naming& one : *namings) co_await giveVoice(one, *isBack);
        });
  co_return int(namings->size());
}

void AssistantSpeakers::openSpeakerLink(const QString& address) {
  static const QString kScheme = QStringLiteral("speaker://");
  static const QRegularExpression kId(QStringLiteral("^SPEAKER_\\d+$"),
                                      QRegularExpression::CaseInsensitiveOption);
  if (address.startsWith(kScheme))
    launch(showContactOf(address.mid(kScheme.size())), "Showing a speaker");
  else if (kId.match(address.trimmed()).hasMatch())
    launch(showContactOf(address), "Showing a speaker");
}

Task<> AssistantSpeakers::showContactOf(QString speakerId) {
  const auto self = core_.alive();
  const auto contact = co_await contactOf(speakerId);
  if (contact && account_.openPerson) account_.openPerson(*contact);
}
