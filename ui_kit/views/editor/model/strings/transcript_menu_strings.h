/*
 * Provides the transcript's menu and toolbar texts to QML as a value type, with two methods for
 * the texts that depend on a count. The fixed texts come from one list that is expanded into
 * properties and again into members with defaults. They can be replaced one by one, while the
 * counted texts are built in code and have no property to set.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QString>

// clang-format off
#define ORVO_TRANSCRIPT_MENU_STRINGS(X) \
  X(copy,                          "Copy") \
  X(paste,                         "Paste") \
  X(pasteViaSpeech,                "Insert clipboard text via TTS") \
  X(correct,                       "Correct") \
  X(correctSingleSegmentHint,      "Select within a single segment to correct") \
  X(deleteWords,                   "Delete") \
  X(discard,                       "Discard") \
  X(restore,                       "Restore") \
  X(reset,                         "Reset") \
  X(discardAll,                    "Discard All") \
  X(apply,                         "Apply") \
  X(adjust,                        "Adjust") \
  X(adjustTooltip,                 "Adjust the start/end or volume of this word") \
  X(insertSilence,                 "Insert silence") \
  X(cut,                           "Cut") \
  X(exportSelection,               "Export selection") \
  X(exportSelectionTitle,          "Export Selection") \
  X(all,                           "All") \
  X(correctAllNeedsRegenerationOff,"Disable audio regeneration to correct all words.") \
  X(correctAllTypeDifferent,       "Type a different word to correct every occurrence.") \
  X(correctAllSingleOccurrence,    "This word only appears once, so there is nothing else to correct.") \
  X(regenerateAudio,               "Regenerate audio") \
  X(add,                           "Add") \
  X(moreOptions,                   "More options") \
  X(changeSpeaker,                 "Change speaker") \
  X(volume,                        "Volume") \
  X(speech,                        "Speech") \
  X(noise,                         "Noise") \
  X(music,                         "Music") \
  X(preview,                       "Preview") \
  X(previewInContext,              "Preview in Context")
// clang-format on

/// The texts of the transcript's menus and toolbars. The application sets those in which it differs.
struct TranscriptMenuStrings {
  Q_GADGET
  QML_VALUE_TYPE(transcriptMenuStrings)
#define X(name, text) Q_PROPERTY(QString name MEMBER name)
  ORVO_TRANSCRIPT_MENU_STRINGS(X)
#undef X

 public:
// These are defaults only: a member set on an instance replaces the text for that instance, and
// its property then reads the new one.
#define X(name, text) QString name = QStringLiteral(text);
  ORVO_TRANSCRIPT_MENU_STRINGS(X)
#undef X

  Q_INVOKABLE QString correctAllCountTooltip(int count) const {
    // Only 1 takes the singular, so 0 gives "0 occurrences" and 3 gives "3 occurrences".
    return count == 1 ? QStringLiteral("1 occurrence") : QStringLiteral("%1 occurrences").arg(count);
  }
  Q_INVOKABLE QString replacedWordsLabel(int count) const {
    // Follows the same rule as correctAllCountTooltip: 1 is written out, while 0 or 2 goes through
    // the plural form, as in "2 original words replaced".
    return count == 1 ? QStringLiteral("1 original word replaced")
                      : QStringLiteral("%1 original words replaced").arg(count);
  }

  // Compares all the texts, so a single replaced one makes two instances unequal.
  bool operator==(const TranscriptMenuStrings&) const = default;
};
