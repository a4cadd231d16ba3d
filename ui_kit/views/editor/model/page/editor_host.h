#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>

#include "ui_kit/views/editor/model/transcript_segment.h"

/// Where help is found.
namespace EditorHelps {
Q_NAMESPACE
QML_NAMED_ELEMENT(EditorHelp)
enum class Value { UserGuide, GuidedTour, WhatsNew, SendFeedback };
Q_ENUM_NS(Value)
}  // namespace EditorHelps
using EditorHelp = EditorHelps::Value;

/// What the application opens for the editor or keeps for it. The word-timing dialog is opened by
/// TranscriptViewerDelegate, the choice of a speaker by TimelineDelegate.
class EditorHost : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the application")
  /// Of the transcript, in pixels.
  Q_PROPERTY(double textSize READ textSize NOTIFY textSizeChanged)
  /// How loud the application plays, in percent.
  Q_PROPERTY(double outputLevel READ outputLevel NOTIFY outputLevelChanged)
  Q_PROPERTY(bool timelineExpanded READ isTimelineExpanded NOTIFY timelineExpandedChanged)
  /// False while the recording loads, is busy or has no engine.
  Q_PROPERTY(bool canImport READ canImport NOTIFY canImportChanged)

 public:
  using QObject::QObject;

  virtual double textSize() const = 0;

  virtual double outputLevel() const = 0;
  Q_INVOKABLE virtual void previewOutputLevel(double percent) = 0;
  Q_INVOKABLE virtual void commitOutputLevel(double percent) = 0;
  /// Somebody is about to look at the level: other programs may have changed it.
  Q_INVOKABLE virtual void refreshOutputs() = 0;

  virtual bool isTimelineExpanded() const = 0;
  Q_INVOKABLE virtual void setTimelineExpanded(bool expanded) = 0;

  virtual bool canImport() const = 0;
  Q_INVOKABLE virtual void importAudio() = 0;
  Q_INVOKABLE virtual void importBackgroundMusic() = 0;

  /// Without an id the composition that is edited.
  Q_INVOKABLE virtual void exportComposition(const QString& compositionId) = 0;
  virtual void exportRange(TimeRange range) = 0;

  /// Gives selected words to another of the recording's speakers, whom the user chooses beside a place in the
  /// window of `view`. Without words the user says who speaks in this segment.
  virtual void changeSpeakerOf(UnitRange words, const TranscriptSegment& segment, QQuickItem* view,
                               QRectF beside) = 0;

  /// Only what there is, is offered.
  Q_INVOKABLE virtual bool hasHelp(EditorHelps::Value help) const = 0;
  Q_INVOKABLE virtual void openHelp(EditorHelps::Value help) = 0;

 Q_SIGNALS:
  void textSizeChanged();
  void outputLevelChanged();
  void timelineExpandedChanged();
  void canImportChanged();
};
