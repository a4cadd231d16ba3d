// Opening, saving and closing projects.
#include "engine/operations/detector_operations.h"
#include "engine/operations/operations.h"
#include "engine/project/closed_edits.h"

namespace engine {

namespace {

using OptionalText = std::optional<QString>;

std::vector<SoundFiles> soundsOf(const WireList<QString>& audioPaths, const WireList<QString>& unitsPaths) {
  if (audioPaths.size() != unitsPaths.size()) throw EngineError("Each added audio file needs its units file");
  std::vector<SoundFiles> sounds;
  for (qsizetype i = 0; i < audioPaths.size(); ++i) {
    sounds.push_back({pathOf(audioPaths[i]), pathOf(unitsPaths[i])});
  }
  return sounds;
}

std::shared_ptr<Project> newProject(ProjectContent content) {
  const auto project = makeFreedBeside<Project>(std::move(content));
  project->whenRefreshNeeded([weak = std::weak_ptr(project)] {
    const auto open = weak.lock();
    if (open) EngineDispatch::instance().lanes().run(Lane::Ordered, open, [=] { open->refresh(); });
  });
  return project;
}

std::optional<std::filesystem::path> pathIn(const OptionalText& path) {
  return path ? std::optional(pathOf(*path)) : std::nullopt;
}

WireList<SavedFile> saveNow(Project& project) {
  const ProjectSave save = project.beginSave();
  const WireList<SavedFile> files = save.write();
  project.finishSave(save);
  return files;
}

void fillInProjects(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<editor_operation::importRecording>(
      Lane::Pool, [](const QString& audio, const QString& transcript, const QString& folder,
                     const OptionalText& model, const OptionalText& audioFileId,
                     const OptionalText& recordingId, const std::optional<PrecomputedMusic>& music) {
        auto project = newProject(engine::importRecording(pathOf(audio), pathOf(transcript),
                                                          {pathOf(folder), audioFileId, recordingId}));
        const WireList<SavedFile> files = saveNow(*project);
        project->musicModel() = pathIn(model).value_or(std::filesystem::path());
        startDetectors(project, {project->musicModel(), recordingId, music});
        return ImportedRecording{newEngineHandle<OrvoEditorHandle>(project), files};
      });
  engine.on<editor_operation::loadProject>(
      Lane::Pool,
      [](const QString& file, const QString& audio, const QString& folder,
         const WireList<QString>& audioPaths, const WireList<QString>& unitsPaths, const OptionalText&,
         const OptionalText&, const OptionalText& detectorState, const OptionalText& model,
         const OptionalText& audioFileId, const OptionalText& recordingId) {
        const auto project =
            newProject(engine::loadProject(pathOf(file), pathOf(audio), soundsOf(audioPaths, unitsPaths),
                                           {pathOf(folder), audioFileId, recordingId}));
        project->musicModel() = pathIn(model).value_or(std::filesystem::path());
        startDetectors(project, {project->musicModel(), recordingId, std::nullopt, pathIn(detectorState)});
        return newEngineHandle<OrvoEditorHandle>(project);
      });

  // The new project is made beside the open one, which answers until they are swapped.
  engine.on<reloadFromImport>(
      Lane::Pool, [](const std::shared_ptr<Project>& project, const QString& audio, const QString& transcript,
                     const QString& folder, const OptionalText& model, const OptionalText& audioFileId,
                     const OptionalText& recordingId, const std::optional<PrecomputedMusic>& music,
                     Reply<ReloadedRecording> reply) {
        auto content = std::make_shared<ProjectContent>(engine::importRecording(
            pathOf(audio), pathOf(transcript), {pathOf(folder), audioFileId, recordingId}));
        const WireList<SavedFile> files = ProjectSave(*content).write();
        inTurn(project, reply, [=] {
          project->replace(std::move(*content));
          if (model) project->musicModel() = pathOf(*model);
          startDetectors(project, {project->musicModel(), recordingId, music});
          reply({files, std::nullopt});
        });
      });
  engine.on<reloadProject>(
      Lane::Ordered, [](const std::shared_ptr<Project>& project, const QString& file, const QString& audio,
                        const QString& folder, const WireList<QString>& audioPaths,
                        const WireList<QString>& unitsPaths, const OptionalText&, const OptionalText&,
                        const OptionalText& detectorState, const OptionalText& audioFileId,
                        const OptionalText& recordingId, Reply<std::optional<DetectorRunResult>> reply) {
        project->keepPast();  // It may be this one that is opened again.
        inPool(reply, [=] {
          auto content = std::make_shared<ProjectContent>(
              engine::loadProject(pathOf(file), pathOf(audio), soundsOf(audioPaths, unitsPaths),
                                  {pathOf(folder), audioFileId, recordingId}));
          inTurn(project, reply, [=] {
            project->replace(std::move(*content));
            startDetectors(project,
                           {project->musicModel(), recordingId, std::nullopt, pathIn(detectorState)});
            reply(std::nullopt);
          });
        });
      });

  engine.on<hasUnsavedProjectChanges>(Lane::Ordered,
                                      [](Project& project) { return project.hasUnsavedChanges(); });
  // Edits go on while the files are written.
  engine.on<saveProject>(Lane::Ordered,
                         [](const std::shared_ptr<Project>& project, Reply<WireList<SavedFile>> reply) {
                           inPool(reply, [=, save = std::make_shared<ProjectSave>(project->beginSave())] {
                             const WireList<SavedFile> files = save->write();
                             inTurn(project, reply, [=] {
                               project->finishSave(*save);
                               reply(files);
                             });
                           });
                         });
  engine.on<getUnneededSounds>(Lane::Ordered, [](Project& project) { return project.unneededSounds(); });
  engine.on<stopStemWorkerAndClose>(Lane::Ordered, [](Project& project) { project.close(); });
  engine.on<engine_operation::forgetClosedEdits>(Lane::Pool, [](const std::optional<QString>& recordingId) {
    ClosedEdits::instance().forget(recordingId);
  });
}
ENGINE_OPERATIONS(fillInProjects)

}  // namespace

}  // namespace engine
