#pragma once

#include <QHash>
#include <QPointer>
#include <QVariantAnimation>

#include "core/waiting/clock.h"
#include "ui_kit/views/editor/model/page/editor_document.h"
#include "ui_kit/views/editor/shell/levels/level_targets.h"

/// The volume panel's state: one layer at a time, its level, and whether it is listened to. What a person has
/// set is never overwritten by what was read, unless it can't be kept.
class VolumeAdjust : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(LevelTargets* targets MEMBER targets_ NOTIFY changed REQUIRED)
  Q_PROPERTY(EditorDocument* document MEMBER document_ NOTIFY changed REQUIRED)
  /// As SelectionMenus gives it: the words, and what plays to listen to them. It is set once.
  Q_PROPERTY(QVariant volumeSpan READ volumeSpan WRITE setVolumeSpan NOTIFY changed)
  /// Those that can be set.
  Q_PROPERTY(QVariantList layers READ layers NOTIFY changed)
  Q_PROPERTY(VolumeLayers::Value layer READ layer WRITE setLayer NOTIFY changed)
  /// In dB. It glides when the layer changes.
  Q_PROPERTY(double level READ level NOTIFY changed)
  Q_PROPERTY(bool previewing READ isPreviewing NOTIFY changed)

 public:
  explicit VolumeAdjust(QObject* parent = nullptr) : VolumeAdjust(SystemClock::instance(), parent) {}
  explicit VolumeAdjust(Clock& clock, QObject* parent = nullptr);
  ~VolumeAdjust() override;

  const QVariant& volumeSpan() const { return givenSpan_; }
  void setVolumeSpan(const QVariant& span);
  QVariantList layers() const;
  VolumeLayers::Value layer() const { return VolumeLayers::Value(layer_); }
  void setLayer(VolumeLayers::Value layer);
  double level() const;
  bool isPreviewing() const { return previewing_; }

  /// Heard at once, kept by commit().
  Q_INVOKABLE void set(double level);
  Q_INVOKABLE void commit(double level);
  Q_INVOKABLE void togglePreview();

 Q_SIGNALS:
  void changed();

 private:
  Task<> load(VolumeLayer layer);
  Task<> keep(VolumeLayer layer, double level);
  Task<> preview();
  void endPreview();
  bool isCurrent() const { return targets_ && composition_ == targets_->composition(); }
  /// What was heard at this time when the panel was opened: edits that end meanwhile may have moved it.
  TimeRange now(const TimeRange& time) const;
  LevelTarget target(VolumeLayer layer) const { return LevelTargets::target(layer, now(words_)); }

  Clock& clock_;
  QPointer<LevelTargets> targets_;
  QPointer<EditorDocument> document_;
  QVariant givenSpan_;
  TimeRange words_, heard_;
  TranscriptSnapshot openedOn_;
  QString composition_;
  VolumeLayer layer_ = VolumeLayer::Speech;
  QHash<VolumeLayer, double> levels_, kept_;
  QSet<VolumeLayer> touched_;
  QVariantAnimation glide_;
  bool previewing_ = false;
  Clock::Timer previewEnd_;
};
