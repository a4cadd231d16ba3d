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
  watch_.cancel();
  Cubit::close();
}

void TranscriptionCubit::accountChanged() {
  watch_.cancel();
  contacts_.reset();
  voices_.clear();
  loads_.clear();
  publish({});
  if (!account_.database()) return;
  watch_ = ContactRepository(account_.database())
               .watchContactsByVoice(account_.ownerId(), [this](QHash<QString, Contact> contacts) {
                 contacts_ = std::move(contacts);
                 showAttendees();
               });
}

QList<TranscriptionCubit::Voice> TranscriptionCubit::voicesIn(const QString& text) {
  QList<Voice> voices;
  QHash<QString, qsizetype> places;
  for (qsizetype at = text.indexOf(u'['); at >= 0; at = text.indexOf(u'[', at + 1)) {
    const qsizetype length = speakerIdLength(QStringView(text).mid(at + 1)), end = at + 1 + length;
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
  if (database != account_.database() || load != loads_.value(recordingId)) co_return;
  voices_[recordingId] = voices;
  showAttendees();
}

QList<EmbeddingAttendee> TranscriptionCubit::attendeesOf(const QList<Voice>& voices) const {
  QList<EmbeddingAttendee> attendees;
  QSet<QString> people;
  for (const Voice& voice : voices) {
    const auto found = contacts_->constFind(voice.id);
    const auto contact = found == contacts_->cend() ? std::nullopt : std::optional(*found);
    if (contact && people.contains(contact->id)) continue;
    if (contact) people.insert(contact->id);
    attendees.append({voice.id, contact, voice.segments});
  }
  std::ranges::sort(attendees, {},
                    [](const EmbeddingAttendee& one) { return std::pair(one.displayName(), one.id); });
  return attendees;
}

void TranscriptionCubit::showAttendees() {
  if (!contacts_) return;
  TranscriptionState next;
  for (auto recording = voices_.cbegin(); recording != voices_.cend(); ++recording)
    next.attendees.insert(recording.key(), attendeesOf(recording.value()));
  publish(std::move(next));
}
