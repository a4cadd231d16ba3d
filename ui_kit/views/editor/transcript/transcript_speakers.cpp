/*
 * Gathers the ids of who speaks, fetches their contacts in the background and answers from the
 * last ones that came; until then a name is the unknown one.
 */
#include "ui_kit/views/editor/transcript/transcript_speakers.h"

void TranscriptSpeakers::load(const ShownTranscript& transcript, bool anew) {
  QSet<QString> speakers;
  for (const TranscriptSegment& segment : transcript.segments())
    if (!segment.speakerId.isEmpty()) speakers << segment.speakerId;
  // The same set of ids isn't asked for twice unless `anew` is set, even when the first request
  // brought nothing.
  if (speakers.isEmpty() || (speakers == asked_ && !anew)) return;
  asked_ = speakers;
  launch(ask(speakers), "loading who speaks");
}

Task<> TranscriptSpeakers::ask(QSet<QString> speakerIds) {
  auto self = alive(this);
  const auto ticket = requests_.next();
  const QHash<QString, SpeakerContact> contacts = co_await delegate_.loadSpeakerContacts(speakerIds);
  // An answer that a later request has overtaken is dropped, and one equal to what is known raises
  // no signal.
  if (!ticket.isCurrent() || isClosed() || contacts == contacts_) co_return;
  contacts_ = contacts;
  Q_EMIT stateChanged();
}

std::optional<SpeakerContact> TranscriptSpeakers::contact(const QString& speakerId) const {
  const auto found = contacts_.constFind(speakerId);
  return found == contacts_.constEnd() ? std::nullopt : std::optional(*found);
}

QString TranscriptSpeakers::name(const QString& speakerId) const {
  const auto person = contact(speakerId);
  return person && !person->displayName.isEmpty() ? person->displayName : unknownName_;
}
