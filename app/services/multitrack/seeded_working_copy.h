#pragma once

#include <QString>

#include "core/waiting/task.h"

/// Puts the working copy that the editor made of a recording's audio in place for a track of the same sound.
/// False when there is none to be used: the engine makes its own.
Task<bool> seedWorkingCopy(QString sourceFile, QString recordingId, QString folder, QString target);
