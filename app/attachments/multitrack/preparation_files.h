#pragma once

#include <QSet>

#include "app/models/multitrack_preparation.h"

// How the files of preparations are called in the account's folder "multitrack".

/// "<id>.bin": the engine's state, or one piece of a source.
QString nameOf(const PreparationFile& file);
/// The source put together, under its own extension.
QString nameOf(const PreparationSource& source);
/// The source in the engine's own form.
QString workingCopyOf(const PreparationSource& source);
/// All of these.
QSet<QString> namesOf(const MultitrackPreparation& preparation);

/// What the engine keeps beside a source with less of its room: those of these sources.
QStringList reverbCachesIn(const QString& folder, const QList<PreparationSource>& sources);
/// The mixes made of a preparation.
QStringList mixesIn(const QString& folder, const QString& preparationId);
/// What none of these preparations uses, and every mix but these. Names that aren't the program's own stay.
QStringList unusedIn(const QString& folder, const QList<MultitrackPreparation>& preparations,
                     const QStringList& mixesInUse);

/// Whether all of them are in the folder, whole.
bool areWhole(const QString& folder, const QList<PreparationFile>& files);
