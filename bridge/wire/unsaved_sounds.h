#pragma once

#include <QString>

/// How the name of a sound's file begins that the engine added to a project, and that no save has named yet.
/// An id follows. Nobody needs it once the program has ended.
inline const QString kUnsavedSound = QStringLiteral("unsaved_");
