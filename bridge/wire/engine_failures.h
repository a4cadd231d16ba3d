#pragma once

#include <QString>
#include <exception>

// Failures of the engine that the application tells apart. Both sides take their texts from here.

inline constexpr char kNothingToUndo[] = "Nothing to undo";
inline constexpr char kNothingToRedo[] = "Nothing to redo";
inline constexpr char kNoAudioOutput[] = "Audio output not available";
inline constexpr char kExportCancelled[] = "Export render cancelled";
inline constexpr char kBreathScanCancelled[] = "Breath scan cancelled";
inline constexpr char kSpeechCancelled[] = "TTS_CANCELLED";
inline constexpr char kSpeechOffline[] = "TTS_OFFLINE";   ///< The back end can't be reached.
inline constexpr char kStillSyncing[] = "still syncing";  ///< Behind it and a colon stand the files' ids.
inline constexpr char kUnreadable[] = "can't be deserialized";  ///< A file that the recording's text is in.
inline constexpr char kUnwritable[] =
    "The file can't be written";  ///< Nobody may write there, or it is in use.
inline constexpr char kStaleRevision[] = "STALE_REVISION";
inline constexpr char kStaleRevisionText[] =
    "STALE_REVISION: the edit has changed since the assistant saw it";
inline QString clipNotFound(const QString& id) { return QStringLiteral("Clip '%1' not found").arg(id); }

/// Whether a failure's text names this one. More may stand around it.
inline bool isFailure(const QString& text, const char* known) { return text.contains(QLatin1String(known)); }
inline bool isFailure(const std::exception& error, const char* known) {
  return isFailure(QString::fromUtf8(error.what()), known);
}
