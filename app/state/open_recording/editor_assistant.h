#pragma once

#include <QtQml/qqmlregistration.h>

#include <QStringList>

#include "core/state/cubit.h"
#include "core/values/units.h"

/// The assistant of a recording, as far as the editor's other views know it. Its own views ask for the class
/// behind this. OpenRecording owns it, so it outlives an editor.
class EditorAssistant : public CubitBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made when a recording is opened")
  /// It answers or edits now.
  Q_PROPERTY(bool working READ isWorking NOTIFY workingChanged)
  /// The tools that it changed while nobody saw them.
  Q_PROPERTY(QStringList unviewedPanelChanges READ unviewedPanelChanges NOTIFY unviewedPanelChangesChanged)

 public:
  virtual bool isWorking() const = 0;
  virtual QStringList unviewedPanelChanges() const = 0;
  /// The user looks at this tool now; at none if empty.
  Q_INVOKABLE virtual void markEditorPanelViewed(const QString& panelId) = 0;
  /// What the user has selected in the timeline: the next request may be about it.
  virtual void setCurrentSelection(std::optional<TimeRange> range) = 0;

 Q_SIGNALS:
  void workingChanged();
  void unviewedPanelChangesChanged();
};
