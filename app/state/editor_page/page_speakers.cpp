#include "app/state/editor_page/page_speakers.h"

#include "app/state/editing/attempt.h"
#include "app/state/editing/text/speakers.h"
#include "core/waiting/best_effort.h"

Task<QHash<QString, SpeakerContact>> PageSpeakers::load(QSet<QString> speakerIds) {
  const auto self = shared_from_this();
  speakerIds.remove({});
  const auto contacts = co_await people_.loadContactsForSpeakerIds(speakerIds.values());
  QHash<QString, SpeakerContact> shown;
  for (const auto& [speakerId, contact] : contacts.asKeyValueRange()) {
    known_[contact.id] = contact;
    shown[speakerId] = {contact.id, contact.displayName()};
  }
  co_return shown;
}

QColor PageSpeakers::colorOf(const QString& speakerId, const std::optional<SpeakerContact>& contact) const {
  const auto known = contact ? known_.find(contact->id) : known_.end();
  return AudioService::getSpeakerColor(speakerId,
                                       known == known_.end() ? std::nullopt : std::optional(*known));
}

Task<EditResult> PageSpeakers::unlink(QString speakerId) {
  const auto self = shared_from_this();
  const EditResult result = co_await attempt("A voice couldn't be unlinked", [&]() -> Task<EditResult> {
    co_await people_.unlinkSpeaker(speakerId);
    co_return EditResult::Applied;
  });
  if (result != EditResult::Applied) co_return result;
  editing_->speakers().notifySpeakerLinksChanged();
  co_await syncNames();
  co_return result;
}

Task<> PageSpeakers::syncNames() {
  const auto self = shared_from_this();
  const QStringList ids = editing_->speakers().transcriptSpeakerIds();
  if (ids.isEmpty()) co_return;
  const auto contacts = co_await people_.loadContactsForSpeakerIds(ids);
  Speakers::Names names;
  for (const auto& [speakerId, contact] : contacts.asKeyValueRange())
    if (const QString name = contact.displayName(); name != speakerId) names[speakerId] = name;
  co_await bestEffort(editing_->speakers().syncSpeakerDisplayNames(editing_->scope(), names),
                      QStringLiteral("The speakers' names couldn't be told to the engine"));
}
