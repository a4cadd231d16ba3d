#pragma once

#include "app/state/export/audio_choices.h"
#include "app/state/export/export_popup.h"
#include "app/state/export/source_video.h"

namespace ExportTypes {
Q_NAMESPACE
QML_NAMED_ELEMENT(ExportType)
enum Value { Audio, Transcript, Timeline };
Q_ENUM_NS(Value)
}  // namespace ExportTypes

/// What the user chooses in the export dialog, and the way from there to the services that write the files.
class ExportDialog : public CubitBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by ExportPopup")
  Q_PROPERTY(ExportTypes::Value type READ type WRITE setType NOTIFY stateChanged)
  /// Only a part of the recording is exported, as sound.
  Q_PROPERTY(bool clip READ isClip NOTIFY stateChanged)
  Q_PROPERTY(QString length READ length NOTIFY stateChanged)
  /// As the user wrote it. Blank: `defaultFileName`.
  Q_PROPERTY(QString fileName READ fileName WRITE setFileName NOTIFY stateChanged)
  Q_PROPERTY(QString defaultFileName READ defaultFileName NOTIFY stateChanged)
  /// Proposed edits are exported as they are heard: as if they were accepted.
  Q_PROPERTY(bool hasProposals READ hasProposals NOTIFY stateChanged)
  /// About the file that the visible view would write.
  Q_PROPERTY(QStringList facts READ facts NOTIFY stateChanged)
  Q_PROPERTY(AudioChoices* audio READ audio CONSTANT)
  Q_PROPERTY(SourceVideo* video READ video CONSTANT)
  Q_PROPERTY(bool subtitles MEMBER subtitles_ NOTIFY stateChanged)
  /// The most that a subtitle shows at once.
  Q_PROPERTY(int wordsOnScreen MEMBER wordsOnScreen_ NOTIFY stateChanged)
  Q_PROPERTY(bool speakerColors MEMBER speakerColors_ NOTIFY stateChanged)
  /// Between the press on "Export" and its end, or a file dialog that was left.
  Q_PROPERTY(bool submitting READ isSubmitting NOTIFY stateChanged)
  /// Of a running export of the visible kind. Empty: none runs.
  Q_PROPERTY(QString progressLabel READ progressLabel NOTIFY progressChanged)
  /// Not a number while nobody knows.
  Q_PROPERTY(double progress READ progress NOTIFY progressChanged)

 public:
  ExportDialog(ExportOpening opening, ExportServices services);

  bool isFor(const TranscriptEditCubit& editing) const { return opening_.editing.get() == &editing; }
  /// Takes over new values while it is open.
  void reopen(ExportOpening opening);
  /// Cancelled when the dialog shall close.
  Cancellation whenLeft() const { return left_.token(); }
  void close() override;

  Q_INVOKABLE void submit() { launch(run(), "Export"); }
  /// Enter does nothing while an export runs.
  Q_INVOKABLE void submitFromEnter();

  ExportTypes::Value type() const { return type_; }
  void setType(ExportTypes::Value type);
  bool isClip() const { return opening_.clipRange.has_value(); }
  QString length() const;
  const QString& fileName() const { return fileName_; }
  void setFileName(const QString& name);
  QString defaultFileName() const;
  bool hasProposals() const;
  QStringList facts() const;
  AudioChoices* audio() { return &audio_; }
  SourceVideo* video() { return video_.get(); }
  bool isSubmitting() const { return isSubmitting_; }
  QString progressLabel() const;
  double progress() const;

 Q_SIGNALS:
  void progressChanged();

 private:
  /// A part of the recording, and the transcript on which its times count.
  struct Clip {
    TimeRange time;
    TranscriptSnapshot transcript;

    /// When it is heard now. Nothing when all of it is gone.
    std::optional<ExportRange> in(const TranscriptSnapshot& now) const;
  };
  static std::optional<Clip> clipOf(const ExportOpening& opening);

  std::optional<quint64> composition() const;
  Milliseconds duration() const;
  QString baseName() const;
  bool isExporting() const;
  const ExportStatus* visibleExport() const;

  Task<> run();
  Task<> exportAudio();
  Task<> exportTranscript();
  Task<> exportTimeline();
  Task<QMap<QString, QString>> speakerColors() const;

  ExportOpening opening_;
  std::optional<Clip> clip_ = clipOf(opening_);
  const ExportServices services_;
  ExportTypes::Value type_ = ExportTypes::Audio;
  QString fileName_;
  AudioChoices audio_;
  const std::shared_ptr<SourceVideo> video_;
  bool subtitles_ = false;
  int wordsOnScreen_ = 10;
  bool speakerColors_ = true;
  bool isSubmitting_ = false;
  CancellationSource left_;
  std::vector<Subscription> listening_;
};
