#pragma once

/// What a new state of the edit came of.
enum class UndoRedoEventType { Undo, Redo };
