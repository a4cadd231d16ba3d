#pragma once

#include <QRectF>
#include <span>

#include "ui_kit/views/editor/timeline/pills/speaker_pill_layout.h"
#include "ui_kit/views/editor/timeline/timeline_geometry.h"

/// A pill as it shows at one moment.
struct SpeakerPill {
  const SpeakerPillLayout* layout = nullptr;
  /// In the view.
  double left = 0, width = 0;
  double opacity = 1;
  /// It is on its way out, and takes no pointer.
  bool isFading = false;
};

/// The pills of the speaker lane. They are laid out once for each zoom and each change of who speaks; after
/// that, those in view glide to their new edges, and new and old ones fade.
class SpeakerPills {
 public:
  static constexpr qint64 moveTime = 180;  // Milliseconds.

  /// `added`: sounds between the speech that nobody says.
  void setSegments(std::vector<VideoTimelineSpeakerSegment> segments, std::vector<TimeRange> added = {});
  /// To be called before the pills are drawn at another place or time. What was in view moves on from there.
  void show(const TimelineGeometry& geometry, qint64 now, bool animate);

  bool isMoving() const { return now_ < movesUntil_; }
  /// The pills in view: first those that fade out, then the others in time order.
  std::vector<SpeakerPill> shown() const;
  /// The pill under a place in the view.
  const SpeakerPillLayout* at(double x) const;
  QRectF placeOf(const SpeakerPillLayout& pill) const;
  /// Who is heard under a place in the view, whatever the pill says. In a pause it is who spoke last.
  const VideoTimelineSpeakerSegment* heardAt(double x) const;

 private:
  /// Where a pill was when it began to move, and how clear.
  struct Origin {
    SpeakerPillEdge left, right;
    double opacity = 0;
  };
  struct Fading {
    SpeakerPillLayout layout;
    Origin from;
  };

  QHash<SpeakerPillKey, Fading> standing() const;
  void moveFrom(QHash<SpeakerPillKey, Fading> before);
  std::span<const SpeakerPillLayout> inView(double margin) const;
  double progress() const;
  Origin moved(const SpeakerPillLayout& layout, double progress) const;

  std::vector<VideoTimelineSpeakerSegment> segments_;
  std::vector<TimeRange> added_;
  std::vector<SpeakerPillLayout> layouts_;
  bool stale_ = true, laidOut_ = false;
  TimelineGeometry geometry_;
  qint64 now_ = 0;
  QHash<SpeakerPillKey, Origin> moving_;
  std::vector<Fading> fading_;
  qint64 movesUntil_ = 0;
};
