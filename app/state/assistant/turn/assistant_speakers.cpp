/*
 * Finds and changes the contacts that stand for the voices of a recording. Reads go through
 * contactsOf, which gives nothing without a database, contacts and a user, so that the numbered
 * names remain. Changes go through giveVoices: relinkSpeakers passes the id of a contact that it
 * found or created, unlinkSpeakers an empty one. It renames voice by voice, moves the role of host
 * along, and leaves the editing a step that swaps everything back and forth.
 */
#include "app/state/assistant/turn/assistant_speakers.h"

#include <QRegularExpression>

#include "app/repositories/people/recording_contact_repository.h"
#include "app/services/editor/audio_service.h"
#include "app/state/editing/text/speakers.h"

namespace {

/// An id of a voice says nothing to a person; what else stands for a speaker is a name.
bool isVoiceId(const QString& text) {
  // The last two forms take ids of zeros or of f throughout, which the digit ranges of the first
  // one leave out.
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

Task<ContactRepository::Speakers> AssistantSpeakers::contactsOf(QStringList speakerIds) const {
  const auto database = account_.session ? account_.session->state().db : nullptr;
  if (!account_.contacts || !currentUserId() || !database) co_return {};
  co_return co_await ContactRepository(database).getSpeakers(recordingId(), std::move(speakerIds));
}

Task<AssistantSpeakers::Names> AssistantSpeakers::speakerDisplayNames(QStringList speakerIds) {
  const auto self = core_.alive();
  Names names;
  // The number is the place in the list, counting named speakers too: a voice id, "Anna" and
  // another voice id give "Speaker 1", "Anna" and "Speaker 3".
  for (qsizetype i = 0; i < speakerIds.size(); i++)
    names[speakerIds[i]] = isVoiceId(speakerIds[i]) ? QStringLiteral("Speaker %1").arg(i + 1) : speakerIds[i];
  // Comes second, because names of linked contacts replace the ones set above.
  names.insert(co_await linkedSpeakerDisplayNames(speakerIds));
  co_return names;
}

Task<AssistantSpeakers::Names> AssistantSpeakers::linkedSpeakerDisplayNames(QStringList speakerIds) {
  const auto self = core_.alive();
  const auto contacts = co_await contactsOf(std::move(speakerIds));
  Names names;
  for (const auto& [id, contact] : contacts.asKeyValueRange()) names[id] = contact.displayName();
  co_return names;
}

Task<SpeakerRelink> AssistantSpeakers::relinkSpeakers(QStringList speakerIds, QString name) {
  const auto self = core_.alive();
  if (!account_.contacts || !currentUserId())
    co_return SpeakerRelink{.error = QStringLiteral("Speaker dependencies not configured")};
  const QString wanted = name.simplified();
  if (wanted.isEmpty()) co_return SpeakerRelink{.error = QStringLiteral("A speaker name is required")};
  const QList<Contact> known = co_await account_.contacts->findContactsByName(wanted);
  // Ends before anything has changed, rather than picking one of them.
  if (known.size() > 1)
    co_return SpeakerRelink{
        .error =
            QStringLiteral("More than one contact is called %1. Choose a unique contact name.").arg(wanted)};
  // The first word is the first name and the rest the last name: "Ann Mary Lee" becomes "Ann" and
  // "Mary Lee", while "Ann" has an empty last name.
  const auto contact =
      known.isEmpty() ? co_await account_.contacts->createContact(
                            {.firstName = wanted.section(u' ', 0, 0), .lastName = wanted.section(u' ', 1)})
                      : known.first();
  if (!contact) throw std::runtime_error("Failed to create contact");
  co_await giveVoices(speakerIds, contact->id);
  co_return SpeakerRelink{.contactName = contact->displayName()};
}

Task<int> AssistantSpeakers::unlinkSpeakers(QStringList speakerIds) {
  return giveVoices(std::move(speakerIds), {});
}

Task<int> AssistantSpeakers::giveVoices(QStringList speakerIds, QString contactId) {
  const auto self = core_.alive();
  // Shared, because the step registered below outlives this coroutine.
  const auto namings = std::make_shared<std::vector<Naming>>();
  // Read once before the first change, so that an undo knows who the speakers were.
  const auto former = co_await contactsOf(speakerIds);
  for (const QString& id : speakerIds) {
    const QString formerId = former.value(id).id;
    // Nobody is taken from nobody: the voice isn't touched, counted or undone.
    if (formerId.isEmpty() && contactId.isEmpty()) continue;
    const auto database = account_.session->state().db;
    const AudioService people(
        ContactRepository(database), [user = currentUserId()] { return user; }, recordingId());
    // The voice changes hands first, so that the questions about hosts below meet the recording as
    // it is afterwards.
    Naming& naming = namings->emplace_back(co_await people.nameSpeaker(id, contactId), formerId, contactId);
    const RecordingContactRepository hosts(database);
    naming.movesHost = !contactId.isEmpty() && co_await hosts.hostsUnheard(formerId, recordingId());
    // Has to be read before moveHost, which may make this contact a host.
    naming.wasHostToo = co_await hosts.isHost(contactId, recordingId());
    co_await moveHost(naming, false);
  }
  // The step runs for undo and redo alike: the first run sets isBack to true and goes back, the
  // second one goes forward again. It holds the owner weakly and does nothing once that is gone.
  if (core_.editing() && !namings->empty())
    core_.editing()->speakers().named(
        [=, this, owner = std::weak_ptr(self), isBack = std::make_shared<bool>()]() -> Task<> {
          const auto alive = owner.lock();
          if (!alive) co_return;
          *isBack = !*isBack;
          for (const Naming& naming : *namings) {
            co_await naming.swap();
            co_await moveHost(naming, *isBack);
          }
        });
  co_return int(namings->size());
}

// When A gives way to B, B is added and A removed; on the way back A is added and B removed. If B
// was a host before, B is neither added nor removed, so an undo leaves that as it was.
Task<> AssistantSpeakers::moveHost(const Naming& naming, bool isBack) const {
  if (!naming.movesHost) co_return;
  const RecordingContactRepository hosts(account_.session->state().db);
  const auto& [next, last] =
      isBack ? std::tie(naming.formerId, naming.contactId) : std::tie(naming.contactId, naming.formerId);
  // Adding comes before removing, so that the recording isn't left without a host in between.
  if (isBack || !naming.wasHostToo)
    co_await hosts.addHost(next, currentUserId().value_or(QString()), recordingId());
  if (!isBack || !naming.wasHostToo) co_await hosts.removeHost(last, recordingId());
}

void AssistantSpeakers::openSpeakerLink(const QString& address) {
  static const QString kScheme = QStringLiteral("speaker://");
  static const QRegularExpression kId(QStringLiteral("^SPEAKER_\\d+$"),
                                      QRegularExpression::CaseInsensitiveOption);
  // After the scheme any text is taken as an id; without it the address must be "SPEAKER_" and
  // digits, in upper or lower case.
  if (address.startsWith(kScheme))
    launch(showContactOf(address.mid(kScheme.size())), "Showing a speaker");
  else if (kId.match(address.trimmed()).hasMatch())
    launch(showContactOf(address), "Showing a speaker");
}

Task<> AssistantSpeakers::showContactOf(QString speakerId) {
  const auto self = core_.alive();
  const auto contacts = co_await contactsOf({speakerId});
  // A speaker without a contact gives an empty list, and no window opens.
  if (account_.openPerson)
    for (const Contact& contact : contacts) account_.openPerson(contact);
}
