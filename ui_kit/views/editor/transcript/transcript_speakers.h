#pragma once

#include <QColor>

#include "core/state/cubit.h"
#include "core/waiting/generation.h"
#include "ui_kit/views/editor/model/shown_transcript.h"
#include "ui_kit/views/editor/model/transcript_viewer_delegate.h"

/// Who speaks: the people behind the speakers of the transcript. stateChanged() tells when they are others.
class TranscriptSpeakers : public CubitBase {
  Q_OBJECT

 public:
  TranscriptSpeakers(TranscriptViewerDelegate& delegate, QString unknownName)
      : delegate_(delegate), unknownName_(std::move(unknownName)) {}

  /// Asks for the people of speakers that are new, or of all.
  void load(const ShownTranscript& transcript, bool anew = false);

  std::optional<SpeakerContact> contact(const QString& speakerId) const;
  QString name(const QString& speakerId) const;
  QColor color(const QString& speakerId) const {
    return delegate_.getSpeakerColor(speakerId, contact(speakerId));
  }

 private:
  Task<> ask(QSet<QString> speakerIds);

  TranscriptViewerDelegate& delegate_;
  QString unknownName_;
  QSet<QString> asked_;
  QHash<QString, SpeakerContact> contacts_;
  Generation requests_;
};
