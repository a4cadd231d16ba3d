// Music and noise. Music is found in a file; a project isn't analysed yet: what every refresh of the
// editor reads answers as for a recording that nobody analysed. An action fails and says why; none answers as
// if it had looked and found nothing.
#include <QCryptographicHash>

#include "engine/listening/music.h"
#include "engine/listening/noise.h"
#include "engine/operations/operations.h"
#include "engine/project/sound_file.h"

namespace engine {

namespace {

// Gives the dispatcher its answers for music detection and for the separation of music and noise.
// What reads a project's state gets a fixed, empty answer at once; what would need separated clips
// or the separation model throws an EngineError. Three operations load a model from a path: two
// take it as an argument on the pool, and preloadEnhancer takes the one stored in the project.
// Each fillIn function is handed to ENGINE_OPERATIONS, and the helpers before them build the
// failing functions from an operation's signature.
constexpr char kSeparation[] = "Separating music and noise";

// As this never returns, the lambdas below need no return statement, whatever their Result is.
[[noreturn]] void failWithoutModel(const char* what) {
  throw EngineError(std::string(what) + " is not available: its model is not installed");
}

/// The function of an operation that always fails for want of its model.
template <class Signature>
struct WithoutModel;
// Takes the signature apart, so that one template fits operations with different parameters and
// results.
template <class Result, class... Parameters>
struct WithoutModel<Result(Parameters...)> {
  // The parameters are unnamed and decayed, so a const QString& arrives as a QString and is
  // ignored. Only the pointer to the text is captured: it must outlive the dispatcher, as a
  // constant does.
  static auto forProject(const char* what) {
    return [what](Project&, std::decay_t<Parameters>...) -> Result { failWithoutModel(what); };
  }
  static auto forEngine(const char* what) {
    return [what](std::decay_t<Parameters>...) -> Result { failWithoutModel(what); };
  }
};

template <class Operation>
void refuse(EngineDispatch& engine, const char* what) {
  // Operation::info is known at compile time, so just one of the two registrations is compiled for
  // an operation.
  if constexpr (Operation::info.hasReceiver) {
    engine.on<Operation>(Lane::Immediate, WithoutModel<typename Operation::Signature>::forProject(what));
  } else {
    engine.on<Operation>(Lane::Immediate, WithoutModel<typename Operation::Signature>::forEngine(what));
  }
}

/// Clips of separated music and noise come from that model only: there is none to find.
template <class Signature>
struct NoClip;
// Matches operations whose first parameter is the clip's id. For another signature the template is
// only declared, and findNoClip doesn't compile.
template <class Result, class... Parameters>
struct NoClip<Result(const QString&, Parameters...)> {
  // The id alone decides: a gain that comes with it isn't looked at.
  static Result answer(Project&, const QString& id, std::decay_t<Parameters>...) { failWithoutClip(id); }
};
template <class Operation>
void findNoClip(EngineDispatch& engine) {
  engine.on<Operation>(Lane::Immediate, &NoClip<typename Operation::Signature>::answer);
}

/// Tells the model that found something from every other.
QString digestOf(const QString& model) {
  // The content is hashed and not the path: a model that is moved or renamed keeps its digest, and
  // one replaced in place gets another.
  const std::string content = readFile(pathOf(model));
  return QString::fromLatin1(
      QCryptographicHash::hash({content.data(), qsizetype(content.size())}, QCryptographicHash::Sha256)
          .toHex());
}

// The job is local, so nothing outside can cancel this run or read its progress. If nothing is
// found, the ranges are empty but the detector's version is still filled in.
PrecomputedMusic detectMusic(const QString& audio, const QString& modelPath) {
  const listening::MusicModel model(pathOf(modelPath));
  const listening::RecordedSound sound(openSound(pathOf(audio)));
  PrecomputedMusic music{.detectorVersion = digestOf(modelPath)};
  Job job;
  for (const listening::Finding& found : listening::findMusic(sound, model, job)) {
    music.ranges.append(
        {secondsOf(uint64_t(found.range.start)), secondsOf(uint64_t(found.range.end)), found.confidence});
  }
  return music;
}

void fillInDetectors(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<musicDetectionPending>(Lane::Immediate, [](Project&) { return false; });
  engine.on<getMusicDetectionProgress>(Lane::Immediate, [](Project&) { return 0.0; });
  engine.on<awaitDetectors>(Lane::Immediate, [](Project&) { return std::optional<DetectorRunResult>(); });
  // No detector runs on a project, so there is nothing to wait for and the time limit is ignored.
  engine.on<quiesceDetectors>(Lane::Immediate, [](Project&, quint32) { return true; });
  engine.on<engine_operation::detectMusicForAudio>(Lane::Pool, detectMusic);
  // Reading it shows whether it fits; it is too small to be worth keeping.
  engine.on<engine_operation::warmMusicDetector>(
      Lane::Pool, [](const QString& model) { listening::MusicModel{pathOf(model)}; });
}
ENGINE_OPERATIONS(fillInDetectors)

void fillInSeparation(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<hasBackgroundNoise>(Lane::Immediate, [](Project&) { return false; });
  engine.on<isNoiseSeparationPending>(Lane::Immediate, [](Project&) { return false; });
  engine.on<getBackgroundNoiseGlobalDb>(Lane::Immediate, [](Project&) { return 0.0; });
  engine.on<getBackgroundNoiseSections>(Lane::Immediate,
                                        [](Project&) { return WireList<ApiBackgroundNoiseSection>(); });
  engine.on<getBackgroundNoiseClips>(Lane::Immediate,
                                     [](Project&) { return WireList<ApiBackgroundNoiseClip>(); });
  engine.on<getNoiseReport>(Lane::Immediate, [](Project&) { return std::optional<ApiNoiseReport>(); });
  engine.on<getMusicClips>(Lane::Immediate, [](Project&) { return WireList<ApiSeparatedMusicClip>(); });
  // An empty optional says that there is no level; 0 dB would be a real one.
  const auto noLevel = [](Project&, quint64, quint64) { return std::optional<double>(); };
  engine.on<getMusicRangeDb>(Lane::Immediate, noLevel);
  engine.on<getSpeechRangeDb>(Lane::Immediate, noLevel);
  engine.on<getStemCacheStatus>(Lane::Immediate, [](Project&) {
    return StemCacheStatus{.state = StemCacheState::blockedNoModel,
                           .blockedReason = QStringLiteral("The separation model is not installed")};
  });
  engine.on<getStemCoveredRanges>(Lane::Immediate, [](Project&) { return WireList<StemWindow>(); });
  findNoClip<getClipGainDb>(engine);
  findNoClip<setClipGainDb>(engine);
  findNoClip<setClipGainDbLive>(engine);
  findNoClip<removeClip>(engine);
  findNoClip<getSeparatedMusicWaveformForClip>(engine);
  findNoClip<getBackgroundNoiseWaveformForClip>(engine);
  // Succeeds where setClipGainDb fails: that one names a clip, while "all clips" of none is
  // nothing to do.
  engine.on<setAllMusicClipsGainDbLive>(Lane::Immediate, [](Project&, double) {});
  // There is no worker to pause.
  engine.on<setStemWorkerPaused>(Lane::Immediate, [](Project&, bool) {});
  // Stores the path unread; whether the file fits shows in preloadEnhancer.
  engine.on<setEnhancementModelPath>(
      Lane::Ordered, [](Project& project, const QString& path) { project.enhancementModel() = path; });
  // The model is built and dropped at once, to find out whether it loads. Without a path the
  // message reads "Separating music and noise is not available: its model is not installed".
  engine.on<preloadEnhancer>(Lane::Ordered, [](Project& project) {
    if (project.enhancementModel().isEmpty()) failWithoutModel(kSeparation);
    listening::NoiseModel{pathOf(project.enhancementModel())};
  });
  // These would have to produce or change separated sound, so they fail, while their reading
  // counterparts such as getMusicRangeDb answer that there is nothing.
  refuse<authorMusicSeparation>(engine, kSeparation);
  refuse<authorNoiseSeparation>(engine, kSeparation);
  refuse<computeInpaintStemWindows>(engine, kSeparation);
  refuse<requestStemWindows>(engine, kSeparation);
  refuse<stemWindowsReady>(engine, kSeparation);
  refuse<setBackgroundNoiseGlobalDb>(engine, kSeparation);
  refuse<setBackgroundNoiseGlobalDbLive>(engine, kSeparation);
  refuse<setBackgroundNoiseRangeDb>(engine, kSeparation);
  refuse<setBackgroundNoiseRangeDbLive>(engine, kSeparation);
  refuse<setMusicRangeDb>(engine, kSeparation);
  refuse<setMusicRangeDbLive>(engine, kSeparation);
  refuse<setSpeechRangeDb>(engine, kSeparation);
  refuse<setSpeechRangeDbLive>(engine, kSeparation);
}
ENGINE_OPERATIONS(fillInSeparation)

}  // namespace

}  // namespace engine
