/*
 * Keeps the rows of people on a recording's page: who speaks in it and who hosts it. `follow()`
 * has to come first, as the other methods go through `account_`. Changes of the transcription, the
 * contacts or the stored host ids each lead to `update()`, which builds the roster anew from all
 * three.
 */
#include "app/state/details/details_people.h"

#include "app/repositories/people/recording_contact_repository.h"

void DetailsPeople::follow(AccountHolders& account, const QString& recordingId) {
  account_ = &account;
  recordingId_ = recordingId;
  connect(account.transcription(), &CubitBase::stateChanged, this, &DetailsPeople::update);
  connect(account.contacts(), &CubitBase::stateChanged, this, &DetailsPeople::update);
  hosts_ = RecordingContactRepository(account.session()->db()).watchHostIds(recordingId, [this](auto ids) {
    hostIds_ = std::move(ids);
    update();
  });
  update();
}

void DetailsPeople::setTranscript(const std::optional<QString>& text) {
  // The same text again starts no new search.
  if (text == std::exchange(transcript_, text)) return;
  launch(account_->transcription()->loadAttendeesFromTranscriptText(recordingId_, text.value_or(QString())),
         "looking for who speaks");
}

void DetailsPeople::update() {
  rows_.assign(roster(account_->transcription()->state().getAttendeesForPodcast(recordingId_), hostIds_,
                      account_->contacts()->state()));
}

// Speakers come first in their given order, then hosts who don't speak, by name. Speakers B and A
// with hosts A, d and C give B, A, C, d, with A marked as host.
std::vector<DetailsPerson> DetailsPeople::roster(const QList<EmbeddingAttendee>& speakers,
                                                 const QStringList& hostIds, const ContactState& contacts) {
  std::vector<DetailsPerson> people;
  const auto add = [&](const Contact& contact) {
    // Someone who speaks and hosts gets one row, and so does a contact found for two speakers.
    if (std::ranges::find(people, contact.id, &DetailsPerson::key) == people.end())
      people.push_back({.contact = contact, .isHost = hostIds.contains(contact.id)});
  };
  for (const EmbeddingAttendee& speaker : speakers)
    if (speaker.contact) add(*speaker.contact);
  // An index, because adding hosts may move the vector's storage and invalidate an iterator.
  const auto speaking = std::ptrdiff_t(people.size());
  for (const Contact& contact : contacts.contacts)
    if (hostIds.contains(contact.id)) add(contact);
  std::ranges::sort(people.begin() + speaking, people.end(), {},
                    [](const DetailsPerson& host) { return host.contact.fullName().toLower(); });

  for (DetailsPerson& person : people) {
    const auto known = std::ranges::find(contacts.contacts, person.contact.id, &Contact::id);
    const bool isKnown = known != contacts.contacts.end();
    if (isKnown) person.contact = *known;
    // A contact missing from the list counts as deleted only once the contacts have loaded; before
    // that, absence proves nothing.
    person.isDeleted = person.contact.isDeleted() || (!isKnown && contacts.status == ContactStatus::Success);
  }
  return people;
}
