/*
 * Declares the state behind a sync indicator, for QML to bind to. It watches a source it doesn't
 * own, and one signal serves all its properties, so any change has bindings read the visual and
 * the tooltip again.
 */
#pragma once

#include <QPointer>

#include "core/waiting/clock.h"
#include "ui_kit/views/editor/model/page/sync_source.h"
#include "ui_kit/views/editor/model/strings/editor_strings.h"

namespace SyncVisuals {
Q_NAMESPACE
QML_NAMED_ELEMENT(SyncVisual)
enum class Value { Offline, Pending, Active, Saved };
Q_ENUM_NS(Value)
}  // namespace SyncVisuals
using SyncVisual = SyncVisuals::Value;

/// Whether edits are safe, as the top bar tells it.
class SyncIndicatorState : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(SyncSource* source READ source WRITE setSource NOTIFY changed)
  Q_PROPERTY(EditorStrings strings MEMBER strings_ NOTIFY changed)
  /// An upload that runs shows as saving.
  Q_PROPERTY(bool uploadingCountsAsSaving MEMBER uploadingCountsAsSaving_ NOTIFY changed)
  Q_PROPERTY(SyncVisuals::Value visual READ visual NOTIFY changed)
  Q_PROPERTY(QString tooltip READ tooltip NOTIFY changed)

 public:
  explicit SyncIndicatorState(QObject* parent = nullptr)
      : SyncIndicatorState(SystemClock::instance(), parent) {}
  explicit SyncIndicatorState(Clock& clock, QObject* parent = nullptr) : QObject(parent), clock_(clock) {}

  SyncSource* source() const { return source_; }
  void setSource(SyncSource* source);
  SyncVisual visual() const;
  QString tooltip() const;

 Q_SIGNALS:
  void changed();

 private:
  void uploadingChanged();
  void unsavedChanged();
  QString offlineTooltip() const;

  // Not owned, so it must outlive this object.
  Clock& clock_;
  // Null once the source is destroyed; the visual is then Saved.
  QPointer<SyncSource> source_;
  EditorStrings strings_;
  bool uploadingCountsAsSaving_ = false;

  // The flags as last seen, needed to tell when one falls.
  bool wasUploading_ = false, wasUnsaved_ = false;
  // When an upload last ended while online; setSource() leaves it alone.
  std::optional<QDateTime> lastSynced_;
  // Set for six seconds after a save, unless an upload ends sooner.
  Clock::Timer recentlySaved_;
};
