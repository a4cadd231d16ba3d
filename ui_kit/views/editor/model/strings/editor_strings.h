/*
 * Holds the editor's texts as one value that QML can read and the application can change. The list
 * names each plain text once with its default, and is expanded twice below, into properties and
 * into the members behind them, so a new row is all a new text needs. Texts that take a value are
 * put together by the invokable methods instead.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QString>

#include "core/values/in_quotes.h"

// clang-format off
#define ORVO_EDITOR_STRINGS(X) \
  X(deleteTitle,              "Delete composition?") \
  X(deleteButton,             "Delete") \
  X(duplicate,                "Duplicate") \
  X(generatingWaveform,       "Generating waveform...") \
  X(importAudio,              "Import audio") \
  X(importBackgroundMusic,    "Import background music") \
  X(adjust,                   "Adjust") \
  X(speech,                   "Speech") \
  X(backgroundMusic,          "Background music") \
  X(backgroundNoise,          "Background noise") \
  X(unknownSpeaker,           "Unknown speaker") \
  X(addSpeaker,               "Add speaker") \
  X(changeSpeaker,            "Change speaker") \
  X(unlinkVoice,              "Unlink voice") \
  X(searchCompositions,       "Search compositions") \
  X(noCompositionsFound,      "No compositions found") \
  X(tryDifferentSearch,       "Try a different search term") \
  X(renameComposition,        "Rename composition") \
  X(compositionName,          "Composition name") \
  X(musicDetectedTitle,       "Background music detected") \
  X(musicDetectedDescription, "This section contains background music. Separate it to unlock editing.") \
  X(separateMusic,            "Separate music & speech") \
  X(syncOffline,              "Offline") \
  X(syncSaving,               "Saving your edits") \
  X(syncSaved,                "All edits saved") \
  X(syncPending,              "Edits awaiting sync") \
  X(offlineTooltipNoHistory,  "Edits will be saved when internet is restored.") \
  X(today,                    "Today") \
  X(yesterday,                "Yesterday") \
  X(regenerate,               "Regenerate") \
  X(youreOffline,             "You're offline") \
  X(voiceCorrectionOffline,   "Voice correction needs an internet connection. Reconnect and try again.") \
  X(previousTopic,            "Previous topic") \
  X(nextTopic,                "Next topic") \
  X(playbackSpeed,            "Playback speed") \
  X(skipBack,                 "Skip back 15s") \
  X(skipForward,              "Skip forward 15s") \
  X(play,                     "Play") \
  X(pause,                    "Pause") \
  X(backToPlayhead,           "Back to playhead") \
  X(zoomIn,                   "Timeline zoom in") \
  X(zoomOut,                  "Timeline zoom out") \
  X(monitorVolume,            "Output volume") \
  X(mute,                     "Mute") \
  X(unmute,                   "Unmute") \
  X(noAudioOutput,            "No audio output is available. Connect speakers or headphones, or check your system sound settings.") \
  X(retry,                    "Retry") \
  X(errorPrefix,              "Error:") \
  X(noTranscriptSegments,     "No transcript segments") \
  X(playSelection,            "Play selection") \
  X(editorNotInitialised,     "Editor not initialized")
// clang-format on

/// The texts of the editor's views. The application sets those in which it differs.
struct EditorStrings {
  // A gadget is copied by value and can't have signals, so the properties have no notification; a
  // view sees new texts when the whole value is replaced. The macro leaves the access private,
  // hence the `public:` further down.
  Q_GADGET
  QML_VALUE_TYPE(editorStrings)
#define X(name, text) Q_PROPERTY(QString name MEMBER name)
  ORVO_EDITOR_STRINGS(X)
#undef X

 public:
// The defaults are initialisers of the members, so an application may set a few and keep the rest.
// QStringLiteral takes only a literal, so each text in the list has to be one.
#define X(name, text) QString name = QStringLiteral(text);
  ORVO_EDITOR_STRINGS(X)
#undef X
  /// %1 stands for the composition's name.
  QString deleteDescription = QStringLiteral("\"%1\" will be removed from this project.");

  // Only the one %1 is filled, in a single pass, so a percent sign followed by a digit in the name
  // isn't taken for another place. A replaced deleteDescription must keep its %1, or the name
  // won't appear.
  Q_INVOKABLE QString deleteDesc(const QString& name) const {
    return deleteDescription.arg(inSentence(name));
  }
  /// Takes are counted from 1.
  Q_INVOKABLE QString ttsPreviewLabel(int take) const { return QStringLiteral("Preview %1").arg(take); }
  // Builds on the text without history, so setting that one changes both. The part about the last
  // save is fixed here, and `lastSaved` is put in as it comes: an empty one would leave the label
  // with nothing behind it.
  Q_INVOKABLE QString offlineTooltip(const QString& lastSaved) const {
    return offlineTooltipNoHistory + QStringLiteral(" Last saved: ") + lastSaved;
  }

  // Compares every text, also deleteDescription, which isn't in the list.
  bool operator==(const EditorStrings&) const = default;
};
