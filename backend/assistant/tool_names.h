// The tools that the assistant may call. A new one needs a row in the table.
#pragma once

#include <QString>

/// What people name when they ask for a change, or want it back
enum class Thing {
  Other,
  Pauses,
  Names,
  Noise,
  Music,
  Breaths,
  Moves,
  Levels,
  Speed,
  Texts,
  Fillers,
  Cuts,
  Unheard
};

/// What the user reads while a tool runs: "Removing filler words".
QString displayNameOf(QAnyStringView tool);
/// Whether a tool changes nothing, so that nobody needs to keep what became of it.
bool isReadOnlyTool(QAnyStringView tool);
/// What is only heard, shown or looked for: there is nothing to take back.
bool leavesRecording(QAnyStringView tool);
/// An undo takes it back. It leaves names, versions and the player as they are.
bool isStep(QAnyStringView tool);
/// What it changes
Thing thingOf(QAnyStringView tool);
