/*
 * Connects the editor's interfaces to one GalleryTranscript. The document and the meter pass calls
 * on to it, and the lanes turn timeline edits into engine calls. After a cut the transcript is
 * refreshed, and its change signal is forwarded as the lanes' own, so text and timeline redraw
 * from the same words.
 */
#include "gallery/shell/gallery_recording.h"

namespace {

/// Steps through the engine's own history, and shows where it plays.
class Document : public FakeEditorDocument {
 public:
  explicit Document(GalleryTranscript& recording) : recording_(recording) {
    name = QStringLiteral("Sense and Sensibility");
    undoable = redoable = true;
    connect(&recording, &GalleryTranscript::readyChanged, this, &EditorDocument::loadingChanged);
  }

  bool isLoading() const override { return !recording_.isReady(); }
  // The call below starts the step and returns, so Applied is reported before the engine has
  // finished. The new words arrive later with dataChanged.
  Task<EditResult> undo() override {
    recording_.undo();
    co_return EditResult::Applied;
  }
  Task<EditResult> redo() override {
    recording_.redo();
    co_return EditResult::Applied;
  }
  // A seek and a tick of playback take different ways from here: the first emits seeked, the
  // second only reports a changed word.
  void reportPosition(Seconds position, std::optional<qint64> stateIndex, bool isSeek) override {
    recording_.showPosition(position, stateIndex, isSeek);
  }
  void reportPlaying(bool playing) override { recording_.showPlaying(playing); }

 private:
  GalleryTranscript& recording_;
};

class Meter : public OutputMeterSource {
 public:
  explicit Meter(GalleryTranscript& recording) : recording_(recording) {}

  Task<std::optional<ApiOutputMeter>> readOutputMeter() override {
    // Until the recording is open there is no engine to ask.
    if (!recording_.isReady()) co_return std::nullopt;
    co_return co_await recording_.engine().getOutputMeter();
  }
  Task<> resetOutputClip() override { return recording_.engine().resetOutputClip(); }

 private:
  GalleryTranscript& recording_;
};

}  // namespace

GalleryLanes::GalleryLanes(GalleryTranscript& recording) : recording_(recording) {
  connect(&recording, &TranscriptViewerDelegate::dataChanged, this, &TimelineDelegate::dataChanged);
  connect(&recording, &GalleryTranscript::waveformChanged, this, &TimelineDelegate::waveformCacheChanged);
}

std::optional<OrvoEditorHandle> GalleryLanes::engine() const {
  return recording_.isReady() ? std::optional(recording_.engine()) : std::nullopt;
}

Task<EditResult> GalleryLanes::cutTimeRange(TimeRange range) {
  // The lanes may be destroyed while the engine works. The handle is copied into the coroutine, so
  // both engine calls can finish, and only the refresh needs the object to be there still.
  const QPointer self(this);
  const OrvoEditorHandle engine = recording_.engine();
  const auto active = co_await engine.getActiveCommitId();
  co_await engine.cutTimeRangeAndCommit(range.start.count(), range.end.count(), active.value_or(0));
  if (self) co_await recording_.refresh();
  co_return EditResult::Applied;
}

Task<std::optional<Decibels>> GalleryLanes::readLevel(LevelTarget target) {
  // Anything but a speaker reads as 0 dB here and is refused in commitLevel.
  if (target.kind != LevelTarget::Speaker) co_return Decibels{0};
  co_return Decibels{co_await recording_.engine().getSpeakerGain(target.id)};
}

// For a level that is still being dragged: it sets the live gain and doesn't wait. commitLevel
// uses the engine's other call and returns when that is done.
void GalleryLanes::previewLevel(LevelTarget target, Decibels level) {
  if (target.kind == LevelTarget::Speaker)
    launch(recording_.engine().setSpeakerGainLive(target.id, level.value), "trying a level");
}

Task<EditResult> GalleryLanes::commitLevel(LevelTarget target, Decibels level) {
  if (target.kind != LevelTarget::Speaker) co_return EditResult::Refused;
  co_await recording_.engine().setSpeakerGain(target.id, level.value);
  co_return EditResult::Applied;
}

GalleryRecording::GalleryRecording(QObject* parent)
    : QObject(parent),
      document_(std::make_unique<Document>(transcript_)),
      meter_(std::make_unique<Meter>(transcript_)) {
  compositions_.all << EditorComposition{QStringLiteral("1"), QStringLiteral("Teaser"), 30};
  host_.helps = {EditorHelp::UserGuide, EditorHelp::GuidedTour, EditorHelp::WhatsNew,
                 EditorHelp::SendFeedback};
}

GalleryRecording::~GalleryRecording() = default;
