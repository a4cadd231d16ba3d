#pragma once

#include <QHash>
#include <QList>
#include <QString>
#include <optional>
#include <vector>

#include "ui_kit/views/editor/model/transcript_word.h"

/// The takes of one pending edit that is spoken by synthesised speech.
struct EditorPreviewState {
  GroupId groupId;
  int count = 0;
  int selected = 0;                                   ///< Counted from 0.
  QList<std::optional<int>> replacedWordCounts = {};  ///< One for each take.
  std::optional<QString> correctionText = {};

  bool operator==(const EditorPreviewState&) const = default;
};

/// A run of neighbouring words that one edit adds or takes out.
struct TextEdit {
  EditId id;
  WordRange words;
  bool isDeletion = false;
  /// Of an insertion: the words that the user typed, when the rest is only spoken anew. Empty: all of them.
  WordRange corrected = {};

  bool operator==(const TextEdit&) const = default;
};

/// How far the ends of a pending deletion can be moved. All are state indices.
struct TranscriptDeletionTrim {
  GroupId groupId;
  UnitRange words;
  UnitRange limits;

  bool operator==(const TranscriptDeletionTrim&) const = default;
};

/// What taking back one change in the view of changes puts back.
struct TranscriptRestoreTarget {
  QList<UnitId> unitIds = {};  ///< Words of the unedited transcript. None: others are only taken out.
  qint64 insertAtStateIndex = 0;
  std::optional<UnitRange> replaceRange = {};

  bool operator==(const TranscriptRestoreTarget&) const = default;
};

/// One annotation, whatever else its unit has.
struct AnnotationId {
  qint64 stateIndex = 0;
  UnitId unitId;
  QString key = {};

  bool operator==(const AnnotationId&) const = default;
};

/// A mark on a unit, such as a breath. The view is given the components that draw it.
struct TranscriptUnitAnnotation {
  AnnotationId id;
  QString label = {};                 ///< For its tooltip and for screen readers.
  QList<UnitId> coveredUnitIds = {};  ///< The units that the annotated thing covers.
  bool isRemoved = false;             ///< It stands for something that was taken out.
  float width = 16;                   ///< Of its marker.

  bool operator==(const TranscriptUnitAnnotation&) const = default;
};

/// The annotation that is reviewed.
struct TranscriptAnnotationTarget {
  AnnotationId id;
  int revision = 0;     ///< Another one asks to reveal the same annotation again.
  bool reveal = false;  ///< Whether it is to be scrolled into sight.

  bool operator==(const TranscriptAnnotationTarget&) const = default;
};

/// Words whose levels are changed, and what plays when one listens to them.
struct VolumeSpan {
  TimeRange words;
  TimeRange preview;

  bool operator==(const VolumeSpan&) const = default;
};

/// The person behind a speaker.
struct SpeakerContact {
  QString id;
  QString displayName;

  bool operator==(const SpeakerContact&) const = default;
};

/// A topic of the recording, by the places where it begins and ends.
struct TranscriptTopic {
  struct Preview {
    QString speaker;
    QString text;
    bool operator==(const Preview&) const = default;
  };

  QString title;
  Milliseconds start{0};
  Milliseconds end{0};
  int segment = 0;     ///< Where its first word stands,
  int charOffset = 0;  ///< and that word's first character in the segment's text.
  std::vector<Preview> previews = {};

  bool operator==(const TranscriptTopic&) const = default;
};
