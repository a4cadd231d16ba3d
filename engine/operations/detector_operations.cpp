// Listening for music and noise in a recording that was opened.
#include "engine/operations/detector_operations.h"

#include "core/values/new_id.h"
#include "engine/detectors/detectors.h"
#include "engine/listening/sound.h"
#include "engine/operations/operations.h"
#include "engine/stems/known_sound.h"

namespace engine {

namespace {

constexpr uint32_t kRecording = 1;  ///< the number of its sound

ApiNoiseReport reportOf(const listening::NoiseLevels& noise) {
  // Positive when the noise is quieter than the sound: sound at -20 dB and noise at -55 dB give
  // 35, told as "Steady noise 35 dB below the sound". The numbers are filled in even when no noise
  // is heard; only the flag and the verdict differ.
  const float below = noise.soundDb - noise.noiseDb;
  return {.flag = noise.isHeard(),
          .value1 = noise.noiseDb,
          .value2 = noise.soundDb,
          .value3 = below,
          .verdict = noise.isHeard() ? QStringLiteral("Steady noise %1 dB below the sound").arg(qRound(below))
                                     : QStringLiteral("No steady noise")};
}

/// In turn with the edits.
void use(Project& project, const Detected& detected) {
  // Findings count frames from the start of the recording, while the editor wants places, which
  // also tell the sound.
  const auto placesOf = [](const listening::Range& range) {
    return PlaceRange{placeIn(kRecording, uint64_t(range.start)), placeIn(kRecording, uint64_t(range.end))};
  };
  std::vector<PlaceRange> music, alone;
  for (const listening::Finding& found : detected.music) music.push_back(placesOf(found.range));
  std::ranges::transform(detected.musicAlone, std::back_inserter(alone), placesOf);
  project.note([&](Editor& editor) { editor.setMusic(kRecording, music, alone); });
  // Replaces the former report. It is read in the ordered lane as well, so it needs no lock.
  project.noiseReport() = reportOf(detected.noise);
}

/// None on a full disk: the findings hold, and the next opening listens again.
std::optional<SavedFile> save(const Detected& detected, uint64_t frames,
                              const std::filesystem::path& folder) {
  // A new name for each save, so an earlier file of findings is never overwritten.
  const QString id = newId();
  const auto path = folder / (id.toStdString() + ".bin");
  try {
    std::filesystem::create_directories(folder);
    replaceFile(path, encodeDetected(detected, frames).toStdString());
  } catch (const std::exception&) {
    return std::nullopt;
  }
  return SavedFile{id, SavedFileType::detectorState, QString::fromStdString(textOf(path)), std::nullopt};
}

/// Goes with its file, unless somebody takes that.
struct UntakenFile {
  explicit UntakenFile(std::optional<SavedFile> file) : file(std::move(file)) {}
  ~UntakenFile() {
    // Takes the error as a value, because a destructor must not throw; a file that can't be
    // removed stays.
    std::error_code failure;
    if (file) std::filesystem::remove(pathOf(file->path), failure);
  }
  // Two copies would both remove the same file.
  UntakenFile(const UntakenFile&) = delete;

  std::optional<SavedFile> file;
};

// None when there is no file or it can't be decoded for this model and this length, and then the
// recording is listened to afresh.
std::optional<Detected> storedFindings(const DetectorStart& start, uint64_t frames) {
  if (!start.stateFile || !std::filesystem::exists(*start.stateFile)) return std::nullopt;
  return decodeDetected(QByteArray::fromStdString(readFile(*start.stateFile)), digestOf(start.model), frames);
}

/// Any thread: beside the edits.
void listen(std::weak_ptr<Project> weak, const DetectorStart& start, std::shared_ptr<const WavReader> sound,
            const std::vector<listening::Range>& text, const std::filesystem::path& folder) {
  // Only a weak pointer goes into the work, so that listening for a long time doesn't keep a
  // closed project alive. Naming the strong one inside the work would capture it.
  const auto project = weak.lock();
  if (!project) return;
  // The detectors get a way to start the same listening again, along with the run that tells
  // whether it was cancelled.
  const auto run = project->detectors().begin([=] { listen(weak, start, sound, text, folder); });
  const auto work = [=] {
    const auto inTurnWithEdits = [&](std::function<void(Project&)> finish) {
      if (const auto open = weak.lock()) {
        EngineDispatch::instance().lanes().run(Lane::Ordered, open, [=] {
          // Asked in the turn itself, not before: edits or a cancel may come between the end of
          // the listening and this turn.
          if (!run->isCancelled()) finish(*open);
        });
      }
    };
    try {
      const listening::RecordedSound recording(sound);
      const auto stored = storedFindings(start, sound->frames());
      const Detected detected = stored ? *stored : detect(recording, text, start.model, start.music, *run);
      // Written here in the pool, so the edits don't wait for the disk. Findings that came from a
      // file aren't saved again. The holder is shared because the function that carries it has to
      // be copyable.
      const auto saved =
          std::make_shared<UntakenFile>(stored ? std::nullopt : save(detected, sound->frames(), folder));
      inTurnWithEdits([=](Project& open) {
        use(open, detected);
        // Taking the file out of its holder keeps it on disk. If the project closes or the run is
        // cancelled first, the last copy of the holder goes away with the file still in it and
        // removes it.
        open.detectors().finish(run, DetectorRunResult{.savedFile = std::exchange(saved->file, {}),
                                                       .recordingId = start.recordingId});
      });
    } catch (const std::exception&) {  // The recording can be edited without them.
      inTurnWithEdits([=](Project& open) { open.detectors().fail(run); });
    }
    // Comes after success and failure alike, as quiesceDetectors waits for it.
    if (const auto open = weak.lock()) open->detectors().stopped();
  };
  EngineDispatch::instance().lanes().run(Lane::Pool, nullptr, work);
}

}  // namespace

void startDetectors(const std::shared_ptr<Project>& project, const DetectorStart& start) {
  // Without a model nothing is started, and what may still be running is cancelled.
  if (start.model.empty()) return project->detectors().cancel();
  const EditorState& state = project->editor().state();
  listen(project, start, state.material->source(kRecording).sound,
         wordsIn(state.original, *state.material, kRecording), project->place().folder);
}

namespace {

void fillInDetectors(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<musicDetectionPending>(Lane::Immediate,
                                   [](Project& project) { return project.detectors().isPending(); });
  engine.on<getMusicDetectionProgress>(Lane::Immediate,
                                       [](Project& project) { return project.detectors().fraction(); });
  engine.on<awaitDetectors>(Lane::Immediate,
                            [](Project& project, Reply<std::optional<DetectorRunResult>> reply) {
                              // Leaves the reply with the detectors instead of holding up a thread
                              // until they are done.
                              project.detectors().whenDone([=](const auto& result) { reply(result); });
                            });
  engine.on<quiesceDetectors>(
      Lane::Immediate, [](const std::shared_ptr<Project>& project, quint32 timeoutMs, Reply<bool> reply) {
        // Interrupts at once, but waits in the pool: waiting here would block the immediate lane
        // for as long as the timeout.
        project->detectors().interrupt();
        inPool(reply,
               [=] { reply(project->detectors().waitUntilStopped(std::chrono::milliseconds(timeoutMs))); });
      });
  engine.on<getNoiseReport>(Lane::Ordered, [](Project& project) { return project.noiseReport(); });
}
ENGINE_OPERATIONS(fillInDetectors)

}  // namespace

}  // namespace engine
