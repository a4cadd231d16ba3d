#pragma once

#include <QObject>
#include <functional>
#include <optional>

#include "core/waiting/clock.h"
#include "ui_kit/views/editor/model/editor_scroll_sync.h"

/// Who moves the transcript, the weakest first.
enum class ScrollOwner { None, PlaybackChase, Reveal, Keys, TopicJump, User };

/// What is scrolled. Heights count in the column of text, as those of TranscriptFlow do.
class ScrolledView {
 public:
  virtual ~ScrolledView() = default;
  /// What stands at the view's upper edge.
  virtual double top() const = 0;
  /// What stands there at the very beginning and at the very end.
  virtual double firstTop() const = 0;
  virtual double lastTop() const = 0;
  virtual double height() const = 0;
  virtual void showTop(double top) = 0;
  /// Who has it in hand: nobody weaker moves it meanwhile. User while a button is down, Keys while somebody
  /// types in it.
  virtual ScrollOwner holder() const = 0;
  /// A hand may be on its way to something in it.
  virtual bool isAimedAt() const = 0;
};

/// Decides who may scroll the transcript, and carries it out. The stronger one stops the weaker; while the
/// user scrolls, and 420 ms longer, nobody else does, nor while they have something in the hand.
class ScrollOwnership : public QObject {
  Q_OBJECT

 public:
  /// What to bring to the upper edge. It is asked before every step, since the text may change on the way;
  /// nothing ends the way.
  using Target = std::function<std::optional<double>()>;

  ScrollOwnership(ScrolledView& view, EditorScrollSync& sync, Clock& clock)
      : view_(view), sync_(sync), clock_(clock) {}

  ScrollOwner owner() const { return owner_; }

  /// The user has scrolled. The playhead isn't followed any more until endUserScroll().
  void claimForUser();
  void endUserScroll();

  // The program. Each returns false when somebody stronger scrolls, or holds the text.
  bool jump(Target target, Milliseconds duration = Milliseconds(500));
  /// `by`: Keys for the place at which they work.
  bool reveal(Target target, Milliseconds duration, ScrollOwner by = ScrollOwner::Reveal);
  /// Goes after the playhead, a part of what remains with every frame.
  bool chase(Target target);
  /// Is there at once.
  bool place(double top);
  /// Nobody has asked for what moves now: it waits for a hand that is on its way.
  void giveWay() { way_.givesWay = true; }
  /// Stops what the program does.
  void cancel();

  /// To be called once a frame while this is true.
  bool isMoving() const { return bool(way_.target); }
  /// It gives way to a hand; until that rests nothing is gained by advancing.
  bool isWaiting() const { return way_.waits; }
  void advance();

 Q_SIGNALS:
  void movingChanged();
  void ownerChanged();

 private:
  struct Way {
    Target target;
    double from = 0;
    qint64 since = 0;
    qint64 lastStep = 0;
    Milliseconds duration{0};
    bool givesWay = false, waits = false;
  };

  bool acquire(ScrollOwner owner);
  bool start(ScrollOwner owner, Target target, Milliseconds duration);
  void finish();
  void setOwner(ScrollOwner owner);
  void setWay(Way way);
  double inside(double top) const;
  /// The next place on the way; nothing at its end.
  std::optional<double> nextTop(double target, qint64 now) const;

  ScrolledView& view_;
  EditorScrollSync& sync_;
  Clock& clock_;
  ScrollOwner owner_ = ScrollOwner::None;
  Way way_;
  Clock::Timer userHold_;
};
