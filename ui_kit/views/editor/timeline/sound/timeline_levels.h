#pragma once

#include <QHash>
#include <deque>

#include "core/state/cubit.h"
#include "ui_kit/views/editor/timeline/clips/clip_lanes.h"

/// The levels that clips show. One is read when its label comes into view, and again after a change.
class TimelineLevels : public CubitBase {
  Q_OBJECT

 public:
  explicit TimelineLevels(TimelineDelegate* delegate);

  /// These boxes show their level now.
  void show(const std::vector<const ClipPiece*>& labelled);
  /// Any level may be another one.
  void reload();
  /// 0 dB for what isn't known yet.
  Decibels of(const LevelTarget& target) const { return levels_.value(keyOf(target)).value; }
  /// A level that is being set.
  void preview(const LevelTarget& target, Decibels level);

 Q_SIGNALS:
  void changed();

 private:
  struct Level {
    Decibels value;
    bool isStale = true;
  };
  static std::pair<int, QString> keyOf(const LevelTarget& target) { return {target.kind, target.id}; }
  void ask(const LevelTarget& target);
  Task<> load();

  QPointer<TimelineDelegate> delegate_;
  QHash<std::pair<int, QString>, Level> levels_;
  std::vector<LevelTarget> shown_;
  std::deque<LevelTarget> wanted_;
  bool loads_ = false;
};
