#pragma once

#include <QString>

#include "core/waiting/task.h"

/// Copies a file of any size on another thread, at once where the disk can share its blocks. The copy appears
/// whole or not at all, and takes the place of a file that is there. Throws FileError.
Task<> cloneOrCopyFile(QString source, QString destination);
