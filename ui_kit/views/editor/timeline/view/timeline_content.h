#pragma once

#include "ui_kit/views/editor/timeline/pills/speaker_pills.h"
#include "ui_kit/views/editor/timeline/sound/timeline_levels.h"
#include "ui_kit/views/editor/timeline/sound/timeline_waveforms.h"

/// What the lanes of the timeline show, kept up to date with the edit.
class TimelineContent : public CubitBase {
  Q_OBJECT

 public:
  TimelineContent(TimelineDelegate* delegate, Clock& clock);
  void close() override;

  SpeakerPills pills;
  ClipLanes clips;
  /// Where sound from another file was inserted.
  std::vector<TimeRange> imported;
  const std::shared_ptr<TimelineWaveforms> waveforms;
  const std::shared_ptr<TimelineLevels> levels;

  /// Whether this speaker or clip is still there.
  bool has(const LevelTarget& target) const;
  /// To the end of the recording, or of the last clip of background music.
  Seconds duration() const;
  /// Begins to read everything.
  void start();
  /// The name of those whom nobody has named.
  void setUnknownSpeaker(const QString& label);
  /// Reads the clips of the engine again. Ends when they show.
  Task<> reloadClips();

 Q_SIGNALS:
  /// Pills, marks or clips are others.
  void changed();

 private:
  using Contacts = QHash<QString, SpeakerContact>;
  TimelineContent(TimelineDelegate* delegate, std::shared_ptr<TimelineSource> source, Clock& clock);

  void reload();
  void readTranscript();
  void nameSpeakers();
  Task<> loadContacts();

  QPointer<TimelineDelegate> delegate_;
  std::shared_ptr<TimelineSource> source_;
  std::vector<TranscriptSnapshot::SpeakerRun> runs_;
  std::optional<Contacts> contacts_;
  QString unknownSpeaker_;
  Generation clipLoads_, contactLoads_;
};

/// Detected music, with pauses of less than two seconds left out.
std::vector<TimeRange> joinedMusic(std::vector<TimeRange> ranges);
