#pragma once

#include "backend/text/outline.h"

/// What a recording is called once its words are known: like its file. Only a name that a device or a program
/// gave makes way for key words, or for the first words of a short one.
QString recordingTitle(const QString& fileName, const Outline& outline, const QList<SpokenWord>& words);
