// Opening, saving and closing projects.
#include "engine/operations/operations.h"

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

/// The last to let go of a project is often the window, which mustn't wait for a device to close or for a
/// long history to be freed.
std::shared_ptr<Project> newProject(ProjectContent content) {
  return {new Project(std::move(content)), [](Project* project) {
            EngineDispatch::instance().lanes().run(Lane::Pool, nullptr,
                                                   [last = std::shared_ptr<Project>(project)] {});
          }};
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
      Lane::Pool,
      [](const QString& audio, const QString& transcript, const QString& folder, const OptionalText&,
         const OptionalText& audioFileId, const OptionalText&, const std::optional<PrecomputedMusic>&) {
        auto project = newProject(
            engine::importRecording(pathOf(audio), pathOf(transcript), {pathOf(folder), audioFileId}));
        const WireList<SavedFile> files = saveNow(*project);
        return ImportedRecording{newEngineHandle<OrvoEditorHandle>(project), files};
      });
  engine.on<editor_operation::loadProject>(
      Lane::Pool, [](const QString& file, const QString& audio, const QString& folder,
                     const WireList<QString>& audioPaths, const WireList<QString>& unitsPaths,
                     const OptionalText&, const OptionalText&, const OptionalText&, const OptionalText&,
                     const OptionalText& audioFileId, const OptionalText&) {
        return newEngineHandle<OrvoEditorHandle>(newProject(engine::loadProject(
            pathOf(file), pathOf(audio), soundsOf(audioPaths, unitsPaths), {pathOf(folder), audioFileId})));
      });

  // The new project is made beside the open one, which answers until they are swapped.
  engine.on<reloadFromImport>(
      Lane::Pool,
      [](const std::shared_ptr<Project>& project, const QString& audio, const QString& transcript,
         const QString& folder, const OptionalText&, const OptionalText& audioFileId, const OptionalText&,
         const std::optional<PrecomputedMusic>&, Reply<ReloadedRecording> reply) {
        auto content = std::make_shared<ProjectContent>(
            engine::importRecording(pathOf(audio), pathOf(transcript), {pathOf(folder), audioFileId}));
        const WireList<SavedFile> files = ProjectSave(*content).write();
        inTurn(project, reply, [=] {
          project->replace(std::move(*content));
          reply({files, std::nullopt});
        });
      });
  engine.on<reloadProject>(
      Lane::Pool,
      [](const std::shared_ptr<Project>& project, const QString& file, const QString& audio,
         const QString& folder, const WireList<QString>& audioPaths, const WireList<QString>& unitsPaths,
         const OptionalText&, const OptionalText&, const OptionalText&, const OptionalText& audioFileId,
         const OptionalText&, Reply<std::optional<DetectorRunResult>> reply) {
        auto content = std::make_shared<ProjectContent>(engine::loadProject(
            pathOf(file), pathOf(audio), soundsOf(audioPaths, unitsPaths), {pathOf(folder), audioFileId}));
        inTurn(project, reply, [=] {
          project->replace(std::move(*content));
          reply(std::nullopt);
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
  engine.on<stopStemWorkerAndClose>(Lane::Ordered, [](Project& project) { project.close(); });
}
ENGINE_OPERATIONS(fillInProjects)

}  // namespace

}  // namespace engine
