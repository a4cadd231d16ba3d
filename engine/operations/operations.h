// What the files of this folder share. Each fills in one family of the bridge's operations.
#pragma once

#include "bridge/dispatch/engine_dispatch.h"
#include "engine/media/engine_error.h"
#include "engine/project/project.h"

namespace engine {

inline std::filesystem::path pathOf(const QString& path) {
  return pathOf(std::string_view(path.toStdString()));
}

/// What the project's edit is at this moment, for work beside it. Throws when the project was closed.
inline std::shared_ptr<const Snapshot> snapshotOf(const Project& project) {
  auto snapshot = project.snapshot();
  if (!snapshot) throw EngineError("The project is closed");
  return snapshot;
}

inline double secondsOf(uint64_t frames) { return double(frames) / kWorkingRate; }

/// For what would need a trained model that isn't part of the program.
[[noreturn]] inline void failWithoutModel(const char* what) {
  throw EngineError(std::string(what) + " is not available: its model is not installed");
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

}  // namespace engine
