#pragma once

#include <QPointer>
#include <QQuickItem>

#include "app/services/editor/audio_service.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "app/state/people/contact_cubit.h"
#include "ui_kit/views/editor/model/transcript_records.h"

/// The people behind the speakers of a recording, for the text and the timeline.
class PageSpeakers : public std::enable_shared_from_this<PageSpeakers> {
 public:
  PageSpeakers(std::shared_ptr<TranscriptEditCubit> editing, AudioService people,
               std::shared_ptr<ContactCubit> contacts)
      : editing_(std::move(editing)), people_(std::move(people)), contacts_(std::move(contacts)) {}

  /// Those that are linked to somebody.
  Task<QHash<QString, SpeakerContact>> load(QSet<QString> speakerIds);
  QColor colorOf(const QString& speakerId, const std::optional<SpeakerContact>& contact) const;

  /// Lets the user choose who a speaker is, beside a view or a place in its window. Somebody who is heard in
  /// the recording already gets only what is said at this time, up to the next speaker.
  void ask(const QString& speakerId, Seconds time, QQuickItem* view, std::optional<QRectF> beside = {});
  /// Lets the user choose, among those who are heard in the recording, who says these words. The place is one
  /// in the window of `view`.
  void askForWords(UnitRange words, const QString& speakerId, QQuickItem* view, QRectF beside);
  /// The words, as they stand in the text that was `shown`, are said by this contact from now on. Refused
  /// when they have changed since.
  Task<EditResult> giveWords(TranscriptSnapshot shown, UnitRange words, Contact contact);

  /// Takes the voice from its contact. The words stay.
  Task<EditResult> unlink(QString speakerId);
  /// A speaker has become somebody else, or a contact has changed.
  void linksChanged();
  /// Tells the engine what the speakers are called. Never fails: it keeps the names it has.
  Task<> syncNames();

 private:
  /// Without a contact they are nobody.
  Task<> name(QString speakerId, QString contactId);
  Task<> openPicker(QString speakerId, Seconds time, QPointer<QQuickItem> view, std::optional<QRectF> beside);
  /// Names the speaker, or gives the words to the voice that this contact has here.
  Task<> nameOrGive(QString speakerId, TranscriptSnapshot shown, UnitRange words, Contact contact);
  Task<> openWordPicker(UnitRange words, QString speakerId, QPointer<QQuickItem> view, QRectF beside);
  Task<> giveOrThrow(TranscriptSnapshot shown, UnitRange words, Contact contact);

  std::shared_ptr<TranscriptEditCubit> editing_;
  AudioService people_;
  std::shared_ptr<ContactCubit> contacts_;
  QHash<QString, Contact> known_;  ///< By the contact's id.
};
