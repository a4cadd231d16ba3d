#pragma once

#include <QByteArray>

#include "engine/edit/editor.h"

namespace engine {

/// The content of a project file: everything but the sounds themselves. Lists that share leaves share them in
/// the file too, so a further composition costs only what differs.
QByteArray encodeProject(const EditorState& state);
/// The sources come without their sound. Throws EngineError for what is no project, is damaged, or was
/// written by a later version.
EditorState decodeProject(const QByteArray& content);

/// What belongs to the file of an added sound.
struct SoundUnits {
  QString audioId;
  QString name;
};
QByteArray encodeSoundUnits(const SoundUnits& units);
SoundUnits decodeSoundUnits(const QByteArray& content);

}  // namespace engine
