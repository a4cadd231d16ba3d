#pragma once

#include <QString>

/// A file or folder that the build made, by its place in the build folder: `builtFile("liborvoeditor.so")`.
/// Whoever opens it depends on its target.
QString builtFile(const char* place);
