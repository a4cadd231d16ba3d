/*
 * Links the voices of a transcript to contacts and gives words to other voices. The two pickers
 * end either in name(), which links a whole voice, or in giveWords(), which moves a range of words
 * to the voice of a contact. Both go on to linksChanged(), which tells the editor and sends the
 * names to the engine. The transcript can change during each wait, so a picker keeps the snapshot
 * it was opened on, and the words are looked up again before they are changed.
 */
#include "app/state/editor_page/page_speakers.h"

#include "app/state/editing/attempt.h"
#include "app/state/editing/text/speakers.h"
#include "app/state/editing/text/text_edits.h"
#include "app/state/people/speaker_assignment.h"
#include "bridge/transcript/found_units.h"
#include "core/values/new_id.h"
#include "core/waiting/best_effort.h"
#include "ui_kit/views/toasts/orvo_toast.h"

Task<QHash<QString, SpeakerContact>> PageSpeakers::load(QSet<QString> speakerIds) {
  // Keeps this object alive until the coroutine ends, though its owner may let go of it during a
  // wait. The other coroutines here do the same.
  const auto self = shared_from_this();
  // Units without a speaker have an empty id, for which there is no contact to look up.
  speakerIds.remove({});
  const auto contacts = co_await people_.loadContactsForSpeakerIds(speakerIds.values());
  QHash<QString, SpeakerContact> shown;
  for (const auto& [speakerId, contact] : contacts.asKeyValueRange()) {
    // The whole contact is kept by its own id, as the views get just the id and name, and
    // colorOf() needs the rest.
    known_[contact.id] = contact;
    shown[speakerId] = {contact.id, contact.displayName()};
  }
  co_return shown;
}

QColor PageSpeakers::colorOf(const QString& speakerId, const std::optional<SpeakerContact>& contact) const {
  // A contact that load() hasn't brought yet counts as none, and the colour then follows from the
  // speaker id alone.
  const auto known = contact ? known_.find(contact->id) : known_.end();
  return AudioService::getSpeakerColor(speakerId,
                                       known == known_.end() ? std::nullopt : std::optional(*known));
}

Task<EditResult> PageSpeakers::unlink(QString speakerId) {
  const auto self = shared_from_this();
  // The lambda refers to speakerId in this coroutine's frame, which stays because the attempt is
  // awaited right here. An empty contact id is how name() is told to unlink.
  const EditResult result = co_await attempt("A voice couldn't be unlinked", [&]() -> Task<EditResult> {
    co_await name(speakerId, {});
    co_return EditResult::Applied;
  });
  if (result == EditResult::Failed)
    OrvoToast::show(QStringLiteral("Couldn't unlink this voice"), {.type = OrvoToastType::Error});
  co_return result;
}

Task<> PageSpeakers::name(QString speakerId, QString contactId) {
  const auto self = shared_from_this();
  // The link is stored with the people first and told to the editor after. If storing throws,
  // linksChanged() isn't reached and no names are sent.
  editing_->speakers().named(co_await people_.nameSpeaker(speakerId, contactId));
  linksChanged();
}

void PageSpeakers::linksChanged() {
  editing_->speakers().notifySpeakerLinksChanged();
  launch(syncNames(), "naming the speakers");
}

// Choosing

void PageSpeakers::ask(const QString& speakerId, Seconds time, QQuickItem* view,
                       std::optional<QRectF> beside) {
  if (!speakerId.isEmpty()) launch(openPicker(speakerId, time, view, beside), "choosing a speaker");
}

Task<> PageSpeakers::openPicker(QString speakerId, Seconds time, QPointer<QQuickItem> view,
                                std::optional<QRectF> beside) {
  const auto self = shared_from_this();
  const TranscriptSnapshot shown = editing_->state().transcript;
  // Stays empty when no run of this speaker holds the time; nameOrGive() then names the whole
  // voice instead of giving words.
  UnitRange words;
  for (const auto& run : shown.speakerRuns())
    if (run.speakerId == speakerId && run.time.contains(time)) words = run.units;
  const auto linked = co_await people_.loadContactsForSpeakerIds({speakerId});
  // The callbacks hold self and the snapshot by value, since they run when the user chooses, long
  // after this coroutine may have ended.
  SpeakerAssignment::ask(
      contacts_,
      {.currentContactId = linked.value(speakerId).id,
       .assign = [=](Contact contact) { return self->nameOrGive(speakerId, shown, words, contact); },
       .unlink = [=] { return self->name(speakerId, {}); }},
      view, beside);
}

Task<> PageSpeakers::nameOrGive(QString speakerId, TranscriptSnapshot shown, UnitRange words,
                                Contact contact) {
  const auto self = shared_from_this();
  const auto linked = co_await people_.loadContactsForSpeakerIds(editing_->speakers().transcriptSpeakerIds());
  // Whether one of the transcript's voices is already linked to the chosen contact, looked up now
  // because links may have changed while the picker was open.
  const bool isHeard = std::ranges::find(linked, contact.id, &Contact::id) != linked.end();
  // Say the run belongs to voice B and the contact already speaks as voice A: then just this run
  // goes to A. A contact that isn't heard yet gets all of voice B instead, by linking it.
  if (isHeard && !words.isEmpty())
    co_await giveOrThrow(shown, words, contact);
  else
    co_await name(speakerId, contact.id);
}

void PageSpeakers::askForWords(UnitRange words, const QString& speakerId, QQuickItem* view, QRectF beside) {
  launch(openWordPicker(words, speakerId, view, beside), "choosing who says the words");
}

Task<> PageSpeakers::openWordPicker(UnitRange words, QString speakerId, QPointer<QQuickItem> view,
                                    QRectF beside) {
  const auto self = shared_from_this();
  const TranscriptSnapshot shown = editing_->state().transcript;
  // end lies one past the last word, so in a transcript of 10 units an end of 10 still fits and 11
  // doesn't.
  if (words.isEmpty() || words.end > shown.size()) co_return;
  const auto linked = co_await people_.loadContactsForSpeakerIds(editing_->speakers().transcriptSpeakerIds());
  // The picker is limited to contacts who already have a voice in this transcript, so from here
  // words go to a known voice.
  QSet<QString> heard;
  for (const Contact& contact : linked) heard << contact.id;
  SpeakerAssignment::ask(
      contacts_,
      {.currentContactId = linked.value(speakerId).id,
       .allowedContactIds = heard,
       .assign = [=](Contact contact) { return self->giveOrThrow(shown, words, contact); }},
      view, beside);
}

/// For the picker, which tells what it throws.
Task<> PageSpeakers::giveOrThrow(TranscriptSnapshot shown, UnitRange words, Contact contact) {
  const EditResult result = co_await giveWords(shown, words, contact);
  // NothingToDo isn't thrown: the words already are the contact's, which is what was asked for.
  if (result == EditResult::Refused || result == EditResult::Failed)
    throw std::runtime_error("these words can't be changed now");
}

Task<EditResult> PageSpeakers::giveWords(TranscriptSnapshot shown, UnitRange words, Contact contact) {
  const auto self = shared_from_this();
  const QStringList voices = editing_->speakers().transcriptSpeakerIds();
  const auto linked = co_await people_.loadContactsForSpeakerIds(voices);
  const auto isTheirs = [&](const QString& voice) { return linked.value(voice).id == contact.id; };
  const auto asked = shown.units(words);
  // Compared by contact, not by voice: words of two voices that are both linked to this contact
  // need no change.
  if (std::all_of(asked.begin(), asked.end(),
                  [&](const TranscriptUnit& unit) { return isTheirs(unit.speakerId()); }))
    co_return EditResult::NothingToDo;

  // Of several voices the first that is heard.
  const auto heard = std::ranges::find_if(voices, isTheirs);
  QString speakerId = heard == voices.end() ? QString() : *heard;
  // The contact has no voice here yet, so one is made. It is linked before the words get it, so
  // that its name can be found once they carry it.
  if (speakerId.isEmpty()) {
    speakerId = newId();
    co_await people_.nameSpeaker(speakerId, contact.id);
  }
  // The range counts units of the snapshot, and edits may have moved them since. If the words
  // can't be found again, nothing is assigned, as the old indices could hit other words.
  const auto units = findAgain(shown, editing_->state().transcript, words);
  if (!units) co_return EditResult::Refused;
  // Takes the first and the last unit, not the end that lies one past it.
  const EditResult result = co_await editing_->text().assignSpeakerAtIndices(
      editing_->scope(), {units->first, units->last()}, speakerId);
  linksChanged();
  co_return result;
}

Task<> PageSpeakers::syncNames() {
  const auto self = shared_from_this();
  const QStringList ids = editing_->speakers().transcriptSpeakerIds();
  if (ids.isEmpty()) co_return;
  const Speakers::Names names = co_await people_.loadNamesForSpeakerIds(ids);
  // The links are already kept by now, so a failure to tell the engine the names isn't passed on
  // as a failure of the change itself.
  co_await bestEffort(editing_->speakers().syncSpeakerDisplayNames(editing_->scope(), names),
                      QStringLiteral("The speakers' names couldn't be told to the engine"));
}
