/*
 * Ties a breath tool to a transcript viewer and remembers what the viewer was last given, so that
 * unchanged breaths aren't sent again.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/state/sound_tools/repair/breath_tool.h"
#include "ui_kit/views/editor/transcript/editor_transcript_viewer_area.h"

/// Marks the breaths in the transcript, and has the one that is reviewed shown there.
class BreathAnnotations : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(BreathTool* breaths MEMBER tool_ WRITE setTool NOTIFY inputsChanged)
  Q_PROPERTY(EditorTranscriptViewerArea* viewer MEMBER viewer_ WRITE setViewer NOTIFY inputsChanged)

 public:
  using QObject::QObject;

  void setTool(BreathTool* tool);
  void setViewer(EditorTranscriptViewerArea* viewer);

 Q_SIGNALS:
  void inputsChanged();

 private:
  void follow();
  void select(const TranscriptAnnotationTarget& target);

  // Neither is owned here; a pointer turns null when its object goes.
  QPointer<BreathTool> tool_;
  QPointer<EditorTranscriptViewerArea> viewer_;
  QList<BreathOccurrence> marked_, removed_;
  std::optional<TranscriptAnnotationTarget> target_;
  // Tells "nothing sent yet" from "an empty list sent", which `marked_` and `removed_` alone
  // can't.
  bool isMarked_ = false;
};
