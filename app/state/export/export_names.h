#pragma once

#include "app/state/editing/history/history_state.h"
#include "bridge/records/waveform_export_records.h"
#include "core/values/units.h"

// What exports are called, how long they are, and how large they get. Lengths of texts are UTF-16 units.

/// Nothing for the recording as it was, and for a composition that isn't there.
std::optional<QString> resolveExportCompositionName(std::optional<quint64> commitId,
                                                    const QList<CompositionInfo>& compositions);
Milliseconds resolveExportDuration(const std::optional<ExportRange>& clip, std::optional<quint64> commitId,
                                   const QList<CompositionInfo>& compositions, double totalSeconds);

/// Proposed to the user, who may change it: it may still hold what no file name can.
QString defaultExportFileName(const std::optional<QString>& compositionName, const QString& title);
/// A name that every system takes.
QString sanitizeExportFileName(const QString& text, const QString& fallback = QStringLiteral("export"));
/// Cuts no character in half, and leaves no dot or blank at the cut.
QString truncateToUnits(const QString& text, qsizetype most);
/// `reserved`: the length of what follows the stem in the name.
QString clampExportStem(const QString& stem, qsizetype reserved);
/// `extension` with or without its dot.
QString ensureExportPathExtension(const QString& path, const QString& extension);

/// The whole name of a sound file. `extension` with its dot.
QString audioExportName(const QString& base, const QString& extension, bool isClip);
/// The whole name of a transcript. `extension` without a dot.
QString transcriptExportName(const QString& base, const QString& extension);
/// What the names of a timeline's files begin with.
QString timelineExportStem(const QString& base);

/// "04:07", and "00:07.3" for a clip under a minute.
QString formatExportDuration(Milliseconds duration, bool isClip);
qint64 estimateAudioExportBytes(int bitDepth, int kilobits, Milliseconds duration, bool isMp3,
                                int sampleRate);
