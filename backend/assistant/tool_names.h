// The tools that the assistant may call. A new one needs a row in the table.
#pragma once

#include <QStringList>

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

/// What a tool does, in several ways: the first one holds whose slots can all be filled. The last has none.
QStringList deedsOf(QAnyStringView tool);
/// The same while it runs: "Removing filler words"
QString displayNameOf(QAnyStringView tool);
/// Whether a tool changes nothing, so that nobody needs to keep what became of it.
bool isReadOnlyTool(QAnyStringView tool);
/// What is only heard, shown or looked for: there is nothing to take back.
bool leavesRecording(QAnyStringView tool);
/// An undo takes it back. It leaves names, versions and the player as they are.
bool isStep(QAnyStringView tool);
/// What it changes
Thing thingOf(QAnyStringView tool);
