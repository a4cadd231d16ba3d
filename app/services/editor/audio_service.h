#pragma once

#include <QColor>
#include <QMap>
#include <functional>

#include "app/repositories/people/contact_repository.h"
#include "bridge/transcript/transcript_snapshot.h"

/// What one speaker says without a break, and who that is.
struct AudioSegment {
  QString id;         ///< Its place among the segments, from 0.
  QString speakerId;  ///< "Unknown" when nobody knows who speaks.
  QString text;
  TimeRange time;
  QColor color;
  std::optional<Contact> contact;

  /// The contact's name, or the beginning of `id`.
  QString displayName() const;
};

/// Knows which people the speakers of one recording are.
class AudioService {
 public:
  using UserId = std::function<std::optional<QString>()>;
  AudioService(ContactRepository contacts, UserId userId, QString recordingId)
      : contacts_(std::move(contacts)), userId_(std::move(userId)), recordingId_(std::move(recordingId)) {}

  /// Those that are linked to somebody. Never fails: it gives what could be found.
  Task<QMap<QString, Contact>> loadContactsForSpeakerIds(QStringList speakerIds) const;
  /// The names of those, by speaker.
  Task<QMap<QString, QString>> loadNamesForSpeakerIds(QStringList speakerIds) const;
  Task<QList<AudioSegment>> loadAudioSegments(TranscriptSnapshot transcript) const;

  /// From now on the speaker is this contact, or nobody without one. Returns what changes between that and
  /// who they were. Throws when nobody is signed in.
  Task<std::function<Task<>()>> nameSpeaker(QString speakerId, QString contactId) const;

  static QColor getSpeakerColor(const QString& speakerId, const std::optional<Contact>& contact);

 private:
  ContactRepository contacts_;
  UserId userId_;
  QString recordingId_;
};
