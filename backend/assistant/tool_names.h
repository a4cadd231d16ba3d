#pragma once

#include <QString>

/// What the user reads while a tool runs: "Removing filler words".
QString displayNameOf(const QString& tool);

/// Whether a tool changes nothing, so that nobody needs to keep what became of it.
bool isReadOnlyTool(const QString& tool);
/// Levels, names and switches of the recording: no step of the history takes them back.
bool isSetting(const QString& tool);
