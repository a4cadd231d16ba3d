/*
 * Keeps only the exceptions, as a set of recording ids, so that a recording nobody has touched
 * needs no entry.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QSet>

#include "core/state/cubit.h"
#include "core/state/preferences.h"

struct TimelineExpandedState {
  QSet<QString> collapsedRecordingIds;
  bool operator==(const TimelineExpandedState&) const = default;
};

/// For which recordings the editor's timeline is collapsed. Every other one shows it.
class TimelineExpandedCubit : public Cubit<TimelineExpandedState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the program's root")

 public:
  explicit TimelineExpandedCubit(Preferences& preferences) : preferences_(preferences) {}

  Q_INVOKABLE bool isExpanded(const QString& recordingId) const {
    return !state().collapsedRecordingIds.contains(recordingId);
  }
  // Adds to the set and takes nothing out; when nothing can be read, the state stays as it is.
  void load();
  Q_INVOKABLE void setExpanded(const QString& recordingId, bool expanded);

 private:
  Preferences& preferences_;
};
