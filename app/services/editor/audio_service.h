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

/// Knows which people the speakers of a recording are.
class AudioService {
 public:
  using UserId = std::function<std::optional<QString>()>;
  AudioService(ContactRepository contacts, UserId userId)
      : contacts_(std::move(contacts)), userId_(std::move(userId)) {}

  /// Those that are linked to somebody. Never fails: it gives what could be found.
  Task<QMap<QString, Contact>> loadContactsForSpeakerIds(QStringList speakerIds) const;
  /// The names of those, by speaker.
  Task<QMap<QString, QString>> loadNamesForSpeakerIds(QStringList speakerIds) const;
  Task<QList<AudioSegment>> loadAudioSegments(TranscriptSnapshot transcript) const;

  /// A voice belongs to one contact at most. Both throw when nobody is signed in.
  Task<> linkSpeaker(QString speakerId, Contact contact) const;
  Task<> unlinkSpeaker(QString speakerId) const;

  static QColor getSpeakerColor(const QString& speakerId, const std::optional<Contact>& contact);

 private:
  QString signedInUser() const;

  ContactRepository contacts_;
  UserId userId_;
};
