#pragma once

#include "app/state/editing/transcript_edit_cubit.h"
#include "core/waiting/generation.h"
#include "ui_kit/views/editor/model/timeline_delegate.h"

/// Somebody who speaks in the open recording.
struct ToolSpeaker {
  QString id, name;
  QColor color;
  bool isUnlinked = false;  ///< Nobody is known for this voice.

  bool operator==(const ToolSpeaker&) const = default;
};

/// The speakers of the open recording, in the order in which they are first heard. It follows the recording
/// as long as a tool shows them.
class ToolSpeakers : public QObject {
  Q_OBJECT

 public:
  ToolSpeakers(std::shared_ptr<TranscriptEditCubit> editing, TimelineDelegate& people);

  const std::vector<ToolSpeaker>& list() const { return list_; }
  /// They haven't been read yet.
  bool isLoading() const { return isLoading_; }
  /// Who is heard in a unit of the edit. Empty: nobody who is known.
  QString speakerAt(quint32 stateIndex);

  void beginShowing();
  void endShowing() { --shown_; }

 Q_SIGNALS:
  /// Also when they were read again and are the same.
  void loaded();

 private:
  void follow();
  static Task<> load(QPointer<ToolSpeakers> speakers, QStringList ids, Generation::Ticket load);
  static ToolSpeaker speakerOf(const QString& id, const std::optional<SpeakerContact>& contact,
                               const QColor& color);

  const std::shared_ptr<TranscriptEditCubit> editing_;
  TimelineDelegate& people_;
  int shown_ = 0;
  bool isLoading_ = true;
  std::vector<ToolSpeaker> list_;

  Generation loads_;
  TranscriptSnapshot transcript_;
  std::vector<TranscriptSnapshot::SpeakerRun> runs_;  ///< Of that transcript.
  QStringList ids_;
  int links_ = -1;
  std::optional<quint64> composition_;
};
