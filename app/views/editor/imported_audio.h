#pragma once

#include "app/state/editor_page/editor_page_parts.h"
#include "ui_kit/tokens/app_colors.h"
#include "ui_kit/views/editor/model/transcript_segment.h"

/// Sound from a file among the words of the open recording, for the chip that stands for it.
class ImportedAudio : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(EditorPageParts* parts MEMBER parts_ WRITE setParts REQUIRED)
  Q_PROPERTY(TranscriptSegment segment MEMBER segment_ WRITE setSegment REQUIRED)
  Q_PROPERTY(QString name READ name NOTIFY changed)
  /// "1:15", and while it plays "0:20 / 1:15". Empty when nobody knows.
  Q_PROPERTY(QString length READ length NOTIFY progressChanged)
  /// From 0 to 1: where it plays, or where the pointer drags it. 0 when the playhead is elsewhere.
  Q_PROPERTY(double progress READ progress NOTIFY progressChanged)
  Q_PROPERTY(QColor topColor READ topColor CONSTANT)
  Q_PROPERTY(QColor bottomColor READ bottomColor CONSTANT)
  Q_PROPERTY(bool seekable READ isSeekable NOTIFY changed)

 public:
  void setParts(EditorPageParts* parts);
  void setSegment(const TranscriptSegment& segment);

  QString name() const;
  QString length() const;
  static QColor topColor() { return AppColors::musicClipGradientStart(); }
  static QColor bottomColor() { return AppColors::musicClipGradientEnd(); }
  double progress() const { return scrubbed_.value_or(played_); }
  bool isSeekable() const { return duration() > 0; }

  // `part` is from 0 to 1.
  Q_INVOKABLE void seek(double part);
  /// For every step of a drag; `endScrub` goes there.
  Q_INVOKABLE void scrub(double part);
  Q_INVOKABLE void endScrub();

  Q_INVOKABLE double gainDb() const;
  Q_INVOKABLE void previewGain(double gainDb);
  Q_INVOKABLE void commitGain(double gainDb);
  Q_INVOKABLE void endGainPreview();
  /// Asks first.
  Q_INVOKABLE void remove();

 Q_SIGNALS:
  void changed();
  void progressChanged();

 private:
  void follow();
  /// Its place in the transcript.
  std::optional<quint32> unit() const;
  double duration() const { return Seconds(segment_.end - segment_.start).count(); }
  Seconds timeAt(double part) const { return segment_.start + Seconds(duration() * part); }

  EditorPageParts* parts_ = nullptr;
  std::shared_ptr<TranscriptEditCubit> editing_;
  TranscriptSegment segment_;
  double played_ = 0;
  bool isPlaying_ = false;
  std::optional<double> scrubbed_;
  Subscription playhead_;
};
