#pragma once

#include "app/services/editor/audio_service.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "ui_kit/views/editor/model/transcript_records.h"

/// The people behind the speakers of a recording, for the text and the timeline.
class PageSpeakers : public std::enable_shared_from_this<PageSpeakers> {
 public:
  PageSpeakers(std::shared_ptr<TranscriptEditCubit> editing, AudioService people)
      : editing_(std::move(editing)), people_(std::move(people)) {}

  /// Those that are linked to somebody.
  Task<QHash<QString, SpeakerContact>> load(QSet<QString> speakerIds);
  QColor colorOf(const QString& speakerId, const std::optional<SpeakerContact>& contact) const;

  /// Takes the voice from its contact. The words stay.
  Task<EditResult> unlink(QString speakerId);
  /// Tells the engine what the speakers are called. Never fails: it keeps the names it has.
  Task<> syncNames();

 private:
  std::shared_ptr<TranscriptEditCubit> editing_;
  AudioService people_;
  QHash<QString, Contact> known_;  ///< By the contact's id.
};
