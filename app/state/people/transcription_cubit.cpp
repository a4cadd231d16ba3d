/*
 * Turns a recording's transcript into a sorted list of its speakers and keeps that list in step
 * with the contacts. A load counts the voices on a worker, then opens a watch on their contacts,
 * and each result of the watch rebuilds the recording's entry in the state. Watches and load
 * numbers belong to the open account, so both are dropped when it changes.
 */
#include "app/state/people/transcription_cubit.h"

#include <QSet>

#include "app/repositories/people/contact_repository.h"
#include "core/values/speaker_marker.h"
#include "core/waiting/worker.h"

QString EmbeddingAttendee::displayName() const {
  constexpr int kLength = 8;
  if (contact) return contact->fullName();
  return id.size() <= kLength ? id : id.first(kLength) + QLatin1String("...");
}

TranscriptionCubit::TranscriptionCubit(std::shared_ptr<PowerSyncCubit> session)
    : account_(std::move(session)) {
  account_.follow([this] { accountChanged(); });
}

void TranscriptionCubit::close() {
  account_.leave();
  watches_.clear();
  Cubit::close();
}

void TranscriptionCubit::accountChanged() {
  watches_.clear();
  loads_.clear();
  publish({});
}

QList<TranscriptionCubit::Voice> TranscriptionCubit::voicesIn(const QString& text) {
  QList<Voice> voices;
  QHash<QString, qsizetype> places;
  for (qsizetype at = text.indexOf(u'['); at >= 0; at = text.indexOf(u'[', at + 1)) {
    const qsizetype length = speakerIdLength(QStringView(text).mid(at + 1)), end = at + 1 + length;
    // In "[ab]: hi" a length of 2 puts `end` at 3, the closing bracket, and the colon at 4 makes
    // it a label. A marker at the very end of the text doesn't count.
    const bool isLabel =
        length > 0 && end + 1 < text.size() && (text[end + 1] == u':' || text[end + 1].isSpace());
    if (!isLabel) continue;
    const QString id = text.mid(at + 1, length);
    const auto place = places.constFind(id);
    if (place != places.cend()) {
      voices[*place].segments++;
      continue;
    }
    places.insert(id, voices.size());
    voices.append({id, 1});
  }
  return voices;
}

Task<> TranscriptionCubit::loadAttendeesFromTranscriptText(QString recordingId, QString text) {
  auto self = alive(this);
  const auto database = account_.database();
  if (!database) co_return;
  const quint64 load = ++loads_[recordingId];
  const auto voices = co_await onWorker([text] { return voicesIn(text); });
  // The numbers start again at 1 after a change of account, so an old load could match by number
  // alone. Comparing the databases rules that out.
  if (database != account_.database() || load != loads_.value(recordingId)) co_return;
  QStringList ids;
  for (const Voice& voice : voices) ids << voice.id;
  watches_[recordingId] = ContactRepository(database).watchSpeakers(
      recordingId, ids, [=, this](QHash<QString, Contact> contacts) {
        update(
            [&](TranscriptionState& next) { next.attendees[recordingId] = attendeesOf(voices, contacts); });
      });
}

QList<EmbeddingAttendee> TranscriptionCubit::attendeesOf(const QList<Voice>& voices,
                                                         const QHash<QString, Contact>& contacts) {
  QList<EmbeddingAttendee> attendees;
  QSet<QString> people;
  for (const Voice& voice : voices) {
    const auto found = contacts.constFind(voice.id);
    const auto contact = found == contacts.cend() ? std::nullopt : std::optional(*found);
    // Several voices can belong to one person: the first one stands for them, with its own count.
    if (contact && people.contains(contact->id)) continue;
    if (contact) people.insert(contact->id);
    attendees.append({voice.id, contact, voice.segments});
  }
  // The id settles the order of equal names.
  std::ranges::sort(attendees, {},
                    [](const EmbeddingAttendee& one) { return std::pair(one.displayName(), one.id); });
  return attendees;
}
