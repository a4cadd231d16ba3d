#pragma once

#include <vector>

#include "app/state/editor_actions/editor_action.h"

/// All named operations of the editor.
class EditorActionRegistry {
 public:
  /// In the order in which the assistant is told of them.
  static const std::vector<EditorActionRegistration>& registrations();
  /// Null for a name that none has.
  static const EditorActionRegistration* registrationFor(const QString& name);
};
