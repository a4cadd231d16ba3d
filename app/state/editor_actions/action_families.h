#pragma once

#include <vector>

#include "app/state/editor_actions/editor_action.h"

// The rows of the registry, each family from a file of its own.
using EditorActionRows = std::vector<EditorActionRegistration>;

EditorActionRows transcriptActions();
EditorActionRows backgroundActions();
EditorActionRows playbackActions();
EditorActionRows mixActions();
EditorActionRows exportActions();
EditorActionRows treatmentActions();
EditorActionRows breathActions();
EditorActionRows reviewActions();
EditorActionRows compositionActions();
EditorActionRows textActions();
EditorActionRows speakerActions();
EditorActionRows engineToolActions();
