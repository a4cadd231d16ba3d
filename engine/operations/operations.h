// What the files of this folder share. Each fills in the operations that bridge/operations lists under the
// same name.
#pragma once

#include "bridge/dispatch/engine_dispatch.h"
#include "engine/media/engine_error.h"
#include "engine/project/project.h"

namespace engine {

inline std::filesystem::path pathOf(const QString& path) {
  return pathOf(std::string_view(path.toStdString()));
}

/// For what stands behind a handle. The last to let go of it is often the window, which mustn't wait for a
/// device to close or for a long history to be freed.
template <class Object, class... Arguments>
std::shared_ptr<Object> makeFreedBeside(Arguments&&... arguments) {
  return {new Object(std::forward<Arguments>(arguments)...), [](Object* last) {
            EngineDispatch::instance().lanes().run(Lane::Pool, nullptr,
                                                   [last = std::shared_ptr<Object>(last)] {});
          }};
}

/// What the project's edit is at this moment, for work beside it. Throws when the project was closed.
inline std::shared_ptr<const Snapshot> snapshotOf(const Project& project) {
  auto snapshot = project.snapshot();
  if (!snapshot) throw EngineError("The project is closed");
  return snapshot;
}

/// What a committed edit answers.
inline CommittedEdit answer(const Editor& editor, const Editor::Committed& committed) {
  return {secondsOf(editor.active().frames()), committed.composition};
}

/// Throws for somebody who doesn't speak in the project.
inline uint16_t speakerNumber(const Project& project, const QString& speaker) {
  const uint16_t number = project.editor().state().material->knownSpeakerNumber(speaker);
  if (number == 0) throw EngineError("The project has no such speaker");
  return number;
}

/// Changes the mix of the active composition.
template <class Change>
void changeMix(Project& project, Change change) {
  project.edit([&](Editor& editor) { editor.changeMix(change); });
}
/// When all music has its levels: none is tried out any more.
inline void endMusicPreview(Preview& preview) {
  preview.clipDb.clear();
  preview.levels.reset();
}

/// Runs `work` in turn with the edits of the project; what it throws becomes the answer.
template <class Result>
void inTurn(const std::shared_ptr<Project>& project, const Reply<Result>& reply, std::function<void()> work) {
  EngineDispatch::instance().lanes().run(Lane::Ordered, project,
                                         [reply, work = std::move(work)] { reply.guard(work); });
}

/// Runs `work` beside everything else; what it throws becomes the answer.
template <class Result>
void inPool(const Reply<Result>& reply, std::function<void()> work) {
  EngineDispatch::instance().lanes().run(Lane::Pool, nullptr,
                                         [reply, work = std::move(work)] { reply.guard(work); });
}

/// In turn with the edits: runs `work()` beside them, then `finish(its result)` in turn again. Fails instead
/// when another project has taken the place of this one meanwhile.
template <class Result, class Work, class Finish>
void besideEdits(const std::shared_ptr<Project>& project, const Reply<Result>& reply, Work work,
                 Finish finish) {
  inPool(reply, [=, material = project->editor().state().material] {
    inTurn(project, reply, [=, result = work()] {
      if (project->editor().state().material != material) throw EngineError("The project is closed");
      reply(finish(result));
    });
  });
}

/// In turn with the edits: copies a sound into the project, then lets `use(editor, its unit)` answer.
template <class Result, class Use>
void addSound(const std::shared_ptr<Project>& project, const QString& path,
              const std::optional<QString>& name, const Reply<Result>& reply, Use use) {
  const auto copy = [=, folder = project->place().folder] {
    Job job;
    return std::make_shared<SoundCopy>(pathOf(path), name.value_or(QString()), folder, job);
  };
  besideEdits(project, reply, copy, [=](const std::shared_ptr<SoundCopy>& sound) {
    return project->edit([&](Editor& editor) {
      const Unit unit = editor.addSound(sound->source());
      project->keepUntilSaved(sound);
      return use(editor, unit);
    });
  });
}

}  // namespace engine
