#pragma once

#include "app/services/editor/open_editor.h"
#include "app/state/editing/session/edit_session.h"

/// One concern of the editing state. The front owns all of them: TranscriptEditCubit.
class EditController {
 public:
  EditController(const EditController&) = delete;
  EditController& operator=(const EditController&) = delete;

 protected:
  explicit EditController(EditSession& session) : session_(session) {}
  ~EditController() = default;

  /// Each task of a controller begins with `const auto self = alive();`, so that the whole editing state
  /// outlives it.
  std::shared_ptr<void> alive() const { return session_.owner(); }

  /// For the services that call the engine several times.
  OpenEditor editor(const EditScope& scope) const {
    return [&session = session_, scope] { return session.engine(scope); };
  }

  EditSession& session_;
};
