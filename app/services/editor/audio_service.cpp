/*
 * Finds out which contacts the speakers of a recording are and builds named, coloured segments
 * from a transcript. Segments and names both rest on loadContactsForSpeakerIds(), which gives an
 * empty map when nobody is signed in or the lookup throws, so they then appear without contacts.
 * Naming a speaker is strict instead: it throws, and on success hands back a function that
 * switches between the new and the former state.
 */
#include "app/services/editor/audio_service.h"

#include "ui_kit/tokens/speaker_palette.h"

namespace {

constexpr int kNameLength = 8;
const QColor kNobody(0xA3, 0xA4, 0xA8);

/// What is heard of it.
QString textOf(const TranscriptSnapshot& transcript, UnitRange units) {
  QStringList words;
  // "Hello", a silence and "there" become "Hello there"; a run of silences alone gives an empty
  // text.
  for (const TranscriptUnit& unit : transcript.units(units))
    if (!unit.isSilence() && !unit.isPendingDelete()) words << unit.text().toString();
  return words.join(u' ');
}

/// Says who somebody is, or takes back what was `said`.
Task<> swapName(ContactRepository contacts, std::function<Task<QStringList>()> say,
                std::shared_ptr<QStringList> said) {
  // An empty list means that the name is not in force. The list changes only after the repository
  // has succeeded, so a failed swap can be tried again in the same direction.
  if (said->isEmpty()) {
    *said = co_await say();
  } else {
    co_await contacts.takeNameBack(*said);
    said->clear();
  }
}

}  // namespace

QString AudioSegment::displayName() const {
  if (contact) return contact->displayName();
  if (id.size() <= kNameLength) return id;
  // Lengths count UTF-16 units. "abcdefghij" becomes "abcdefgh...", but when the eighth unit is
  // the first half of a surrogate pair, only seven are kept.
  const bool cutsLetter = id[kNameLength - 1].isHighSurrogate();
  return id.first(kNameLength - cutsLetter) + QLatin1String("...");
}

Task<QMap<QString, Contact>> AudioService::loadContactsForSpeakerIds(QStringList speakerIds) const {
  QMap<QString, Contact> linked;
  if (!userId_()) co_return linked;
  try {
    const auto speakers = co_await contacts_.getSpeakers(recordingId_, std::move(speakerIds));
    for (const auto& [id, contact] : speakers.asKeyValueRange()) linked[id] = contact;
  } catch (const std::exception&) {  // Speakers without their names are better than none.
  }
  co_return linked;
}

Task<QMap<QString, QString>> AudioService::loadNamesForSpeakerIds(QStringList speakerIds) const {
  const auto contacts = co_await loadContactsForSpeakerIds(speakerIds);
  QMap<QString, QString> names;
  // A name that equals the speaker's id is left out, just like a speaker without a contact.
  for (const auto& [speakerId, contact] : contacts.asKeyValueRange())
    if (const QString name = contact.displayName(); name != speakerId) names[speakerId] = name;
  co_return names;
}

Task<QList<AudioSegment>> AudioService::loadAudioSegments(TranscriptSnapshot transcript) const {
  const auto runs = transcript.speakerRuns();
  QStringList speakers;
  for (const auto& run : runs)
    if (!run.speakerId.isEmpty()) speakers << run.speakerId;
  // Somebody who speaks in several runs is looked up once.
  speakers.removeDuplicates();
  const auto contacts = co_await loadContactsForSpeakerIds(speakers);

  QList<AudioSegment> segments;
  for (const auto& run : runs) {
    const auto linked = contacts.constFind(run.speakerId);
    const auto contact = linked == contacts.cend() ? std::nullopt : std::optional(*linked);
    // The size before appending: the third segment gets "2", which is also its displayed name when
    // it has no contact.
    segments.append({.id = QString::number(segments.size()),
                     .speakerId = run.speakerId.isEmpty() ? QStringLiteral("Unknown") : run.speakerId,
                     .text = textOf(transcript, run.units),
                     .time = run.time,
                     .color = getSpeakerColor(run.speakerId, contact),
                     .contact = contact});
  }
  co_return segments;
}

Task<std::function<Task<>()>> AudioService::nameSpeaker(QString speakerId, QString contactId) const {
  const auto user = userId_();
  if (!user) throw std::runtime_error("User not authenticated");
  // Holds copies and not the service, so the swap may outlive it. It keeps acting for the user who
  // was signed in now.
  const auto say = [=, contacts = contacts_, recording = recordingId_] {
    return contacts.nameVoice(speakerId, recording, contactId, *user);
  };
  // Copies of the swap share one list and therefore agree on which state is in force.
  const auto swap = std::bind_front(swapName, contacts_, say, std::make_shared<QStringList>());
  co_await swap();
  co_return swap;
}

QColor AudioService::getSpeakerColor(const QString& speakerId, const std::optional<Contact>& contact) {
  if (speakerId.isEmpty() || !contact) return kNobody;
  const QString text = contact->color.value_or(QString());
  // QColor also understands colour names, but the length check stops "blue", which then gets the
  // palette's first hue.
  const QColor own = text.size() == 7 ? QColor(text) : QColor();
  return own.isValid() ? SpeakerPalette::canonicalIdentityColor(own)
                       : QColor(SpeakerPalette::hues.front().identity);
}
