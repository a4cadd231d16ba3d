#pragma once

#include <QMap>
#include <map>

#include "app/models/contact.h"
#include "app/state/powersync/open_account.h"

/// Somebody who speaks in a recording.
struct EmbeddingAttendee {
  QString id;  ///< Of the voice, as the transcript names it.
  std::optional<Contact> contact;
  int segments = 0;  ///< How often the voice begins to speak.

  /// The contact's name, or the beginning of `id`.
  QString displayName() const;
  bool operator==(const EmbeddingAttendee&) const = default;
};

struct TranscriptionState {
  QMap<QString, QList<EmbeddingAttendee>> attendees;  ///< By recording, sorted by name.

  QList<EmbeddingAttendee> getAttendeesForPodcast(const QString& recordingId) const {
    return attendees.value(recordingId);
  }
  bool operator==(const TranscriptionState&) const = default;
};

/// Who speaks in the recordings whose transcripts it was given. Follows people and their voices by itself.
class TranscriptionCubit : public Cubit<TranscriptionState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by the application")

 public:
  explicit TranscriptionCubit(std::shared_ptr<PowerSyncCubit> session);
  void close() override;

  /// Reads the speakers out of the transcript. Of several calls for a recording the last one counts.
  Task<> loadAttendeesFromTranscriptText(QString recordingId, QString text);

 private:
  /// How often each voice begins to speak, in the order of the first words.
  struct Voice {
    QString id;
    int segments;
  };
  static QList<Voice> voicesIn(const QString& text);
  static QList<EmbeddingAttendee> attendeesOf(const QList<Voice>& voices,
                                              const QHash<QString, Contact>& contacts);
  void accountChanged();

  OpenAccount account_;
  std::map<QString, WatchQuery> watches_;  ///< By recording.
  QHash<QString, quint64> loads_;          ///< The number of the newest load, by recording.
};
