// A small engine for the tests of the bridge. A "project" is a list of words.
#include "bridge/dispatch/engine_dispatch.h"

namespace {

// Projects that exist right now, counted by the constructor and destructor. `audioJobProgress`
// answers with this number, so a test can see whether a project was let go. Atomic, as it changes
// and is read on different lanes.
std::atomic<int> liveProjects = 0;

struct Project {
  explicit Project(QString name) : name(std::move(name)) { ++liveProjects; }
  ~Project() { --liveProjects; }

  QString name;
  quint64 version = 0;
  WireList<ApiSpeakerGroup> groups;
  // Holds one open reply at most: a second `executeAssistantTool` before a renaming replaces the
  // first.
  std::optional<Reply<QString>> waiting;
  TokenProvider tokens;
};

struct Peaks {
  QString path;
  std::optional<ChangeSink> listener;
};

// Groups of up to 100 words, with three speakers taking turns: 250 words make groups of 100, 100
// and 50. Ids count from 1 and a word starts every 300 ms, so word 10 is "müde", has id 11 and
// lasts from 3000 to 3250. Zero or fewer words make no groups.
WireList<ApiSpeakerGroup> makeTranscript(int words) {
  WireList<ApiSpeakerGroup> groups;
  for (int first = 0; first < words; first += 100) {
    ApiSpeakerGroup group{.speakerId = QStringLiteral("speaker %1").arg(first / 100 % 3)};
    for (int i = first; i < std::min(words, first + 100); ++i) {
      group.words.append({.stateIndex = i,
                          .unitId = quint64(i) + 1,
                          .text = i % 10 ? QStringLiteral("word%1").arg(i) : QStringLiteral("müde"),
                          .startMs = i * 300,
                          .endMs = i * 300 + 250});
    }
    groups.append(group);
  }
  return groups;
}

void fillInProjects(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<loadProject>(
      Lane::Pool, [](const QString& path, const QString&, const QString&, const WireList<QString>&,
                     const WireList<QString>&, const std::optional<QString>&, const std::optional<QString>&,
                     const std::optional<QString>&, const std::optional<QString>&,
                     const std::optional<QString>&, const std::optional<QString>&) {
        if (path.isEmpty()) throw EngineException(QStringLiteral("Project file not found"));
        auto project = std::make_shared<Project>(path);
        // The path doubles as the number of words; one that isn't a number counts as 0 and gives
        // an empty transcript.
        project->groups = makeTranscript(path.toInt());
        return newEngineHandle<OrvoEditorHandle>(project);
      });
  engine.on<getSpeakerGroups>(Lane::Ordered, [](Project& project) { return project.groups; });
  engine.on<getUnitInfo>(Lane::Ordered, [](Project& project, quint64 unitId) {
    return OrvoUnitInfo{.auxiliaryText = QString::number(unitId),
                        .audioFileId = project.name,
                        .attributes = {{{QStringLiteral("a"), QStringLiteral("ü")}}}};
  });
  // Each call raises the version, so the first answer is 1. `getBreathScanGeneration` shows the
  // same number without raising it.
  engine.on<getStateVersion>(Lane::Ordered, [](Project& project) { return ++project.version; });
  // Answered by the next renaming: answers may come in any order.
  engine.on<executeAssistantTool>(
      Lane::Ordered, [](Project& project, const QString&, Reply<QString> reply) { project.waiting = reply; });
  engine.on<renameCommit>(Lane::Ordered, [](Project& project, quint64, const QString& name) {
    // Emptied before the reply is called, so that a later renaming can't answer it again.
    if (project.waiting) (*std::exchange(project.waiting, {}))(name);
  });
  // Throws something other than an `EngineException`. The return type is spelled out because a
  // body that only throws would be deduced as void.
  engine.on<getMasterGainDb>(Lane::Ordered,
                             [](Project&) -> float { throw std::runtime_error("out of tune"); });
  engine.on<awaitDetectors>(Lane::Ordered, [](Project&) -> std::optional<DetectorRunResult> {
    throw EngineException(QStringLiteral("no detectors"));
  });
  engine.on<getBreathScanGeneration>(Lane::Immediate, [](Project& project) { return project.version; });
  engine.on<getBreathScanProgress>(
      Lane::Immediate, [](Project&) -> double { throw EngineException(QStringLiteral("no scan")); });
  engine.on<setTtsConfig>(Lane::Ordered,
                          [](Project& project, const QString&, const std::optional<QString>&,
                             const TokenProvider& tokens, std::optional<bool>) { project.tokens = tokens; });
  // The shared pointer keeps the project alive while this waits for the token. The provider is
  // taken out of the project, so one `setTtsConfig` serves one command.
  engine.on<assistantCommand>(Lane::Pool, [](const std::shared_ptr<Project>& project, const QString&) {
    return std::exchange(project->tokens, {}).askAndWait().value_or(QStringLiteral("no token"));
  });
  engine.on<setWaveformCache>(Lane::Ordered, [](Project& project, const WaveformCache& cache) {
    // Reaches the object behind another handle; its path then shows up as `audioFileId` in
    // `getUnitInfo`.
    project.name = engineObject<Peaks>(cache)->path;
  });
  engine.on<audioJobProgress>(Lane::Immediate, [](const QString&) {
    return std::optional(AudioJobProgress{.framesDone = quint64(liveProjects.load())});
  });
}
ENGINE_OPERATIONS(fillInProjects)

void fillInCaches(EngineDispatch& engine) {
  using namespace cache_operation;
  engine.on<newInstance>(Lane::Pool, [](const QString& path) {
    return newEngineHandle<WaveformCache>(std::make_shared<Peaks>(Peaks{path, {}}));
  });
  engine.on<changes>(Lane::Ordered, [](Peaks& peaks, const ChangeSink& sink) {
    // This copy outlives the call, so that `close` can end the stream later.
    peaks.listener = sink;
    sink.send(7);
    sink.send(7);
    if (peaks.path == QLatin1String("broken")) sink.fail(QStringLiteral("the disk is gone"));
  });
  engine.on<cache_operation::close>(Lane::Ordered, [](Peaks& peaks) {
    if (peaks.listener) peaks.listener->close();
  });
}
ENGINE_OPERATIONS(fillInCaches)

}  // namespace
