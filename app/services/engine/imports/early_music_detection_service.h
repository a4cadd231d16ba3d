#pragma once

#include <memory>

#include "app/models/early_music_detection.h"
#include "app/repositories/recording_repository.h"
#include "app/services/engine/orvo_editor_service.h"
#include "app/services/engine/working_copies/engine_audio_normalizer.h"
#include "bridge/records/project_records.h"

/// Looks for music in an imported file while the back end still transcribes it, so that the first opening of
/// the recording needn't.
class EarlyMusicDetectionService {
 public:
  explicit EarlyMusicDetectionService(std::shared_ptr<RecordingRepository> recordings,
                                      EngineAudioNormalizer normalizer = {},
                                      OrvoEditorService& editor = OrvoEditorService::instance())
      : recordings_(std::move(recordings)), normalizer_(normalizer), editor_(editor) {}

  /// Waits for its turn, detects, and stores what it found. Never fails: without a result the first opening
  /// detects by itself. An import doesn't wait for it. When the file is deleted meanwhile, nothing stays.
  Task<> run(QString ownerId, QString recordingId, QString stagedFile);

  /// What the engine gets at the first opening. Nothing when the music was found in another file than the one
  /// that is opened.
  static std::optional<PrecomputedMusic> toEngine(const std::optional<EarlyMusicDetection>& detection,
                                                  const QString& audioPath);

 private:
  static Task<> inTurn(EarlyMusicDetectionService service, QString ownerId, QString recordingId,
                       QString stagedFile);
  Task<> detect(QString ownerId, QString recordingId, QString stagedFile, QString model);

  std::shared_ptr<RecordingRepository> recordings_;
  EngineAudioNormalizer normalizer_;
  OrvoEditorService& editor_;
};
