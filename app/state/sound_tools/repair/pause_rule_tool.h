#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>

#include "app/state/editing/history/pause_rules.h"
#include "app/state/editing/transcript_edit_cubit.h"

/// A rule that shortens long pauses, and what it would do now. Its values are kept nowhere.
class PauseRuleTool : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by SoundTools")
  Q_PROPERTY(bool enabled READ isEnabled NOTIFY changed)
  Q_PROPERTY(QString longerThanText READ longerThanText NOTIFY changed)
  /// Pauses get shorter by a share of their own, not down to a length.
  Q_PROPERTY(bool byPercent READ isByPercent WRITE setByPercent NOTIFY changed)
  Q_PROPERTY(QString amountText READ amountText NOTIFY changed)
  // Whether a step down or up is left.
  Q_PROPERTY(bool canLowerThreshold READ canLowerThreshold NOTIFY changed)
  Q_PROPERTY(bool canRaiseThreshold READ canRaiseThreshold NOTIFY changed)
  Q_PROPERTY(bool canLowerAmount READ canLowerAmount NOTIFY changed)
  Q_PROPERTY(bool canRaiseAmount READ canRaiseAmount NOTIFY changed)

  /// Empty while nobody knows.
  Q_PROPERTY(QString foundText READ foundText NOTIFY changed)
  Q_PROPERTY(bool foundNone READ foundNone NOTIFY changed)
  Q_PROPERTY(bool canApply READ canApply NOTIFY changed)
  /// How much time it would save.
  Q_PROPERTY(QString savesText READ savesText NOTIFY changed)
  Q_PROPERTY(QString foundNoneText READ foundNoneText NOTIFY changed)
  Q_PROPERTY(QString foundNoneReason READ foundNoneReason NOTIFY changed)
  /// A threshold that may find some. Empty when there is none.
  Q_PROPERTY(QString suggestionText READ suggestionText NOTIFY changed)

 public:
  explicit PauseRuleTool(std::shared_ptr<TranscriptEditCubit> editing);

  /// For each view of the rule, when it comes and when it goes. The first one begins with the usual values.
  Q_INVOKABLE void beginShowing();
  Q_INVOKABLE void endShowing() { --shown_; }

  // One step: -1 down, +1 up.
  Q_INVOKABLE void stepThreshold(int direction);
  Q_INVOKABLE void stepAmount(int direction);
  Q_INVOKABLE void trySuggestion();
  Q_INVOKABLE void apply();

  bool isEnabled() const { return editing_->session().accepts(EditNeeds::Alone); }
  QString longerThanText() const;
  bool isByPercent() const { return rule_.isByPercent; }
  void setByPercent(bool byPercent);
  QString amountText() const;
  bool canLowerThreshold() const { return rule_.longerThan > thresholds.least; }
  bool canRaiseThreshold() const { return rule_.longerThan < thresholds.most; }
  bool canLowerAmount() const { return amount() > amounts().least; }
  bool canRaiseAmount() const { return amount() < amounts().most; }
  QString foundText() const;
  bool foundNone() const { return preview_ && preview_->pauseCount == 0; }
  bool canApply() const { return isEnabled() && !isApplying_ && preview_ && preview_->pauseCount > 0; }
  QString savesText() const;
  QString foundNoneText() const;
  QString foundNoneReason() const;
  QString suggestionText() const;

 Q_SIGNALS:
  void changed();

 private:
  /// Times are tenths of a second, shares percent.
  struct Range {
    int least, most, step;
  };
  static constexpr Range thresholds{2, 50, 1}, lengths{1, 30, 1}, shares{10, 90, 5};
  struct Values {
    int longerThan = 10;
    bool isByPercent = false;
    int shortenTo = 5;
    int shortenBy = 50;
    bool operator==(const Values&) const = default;
  };
  /// How many are long enough, but not silent.
  int left() const { return preview_ ? int(preview_->soundingCount) : 0; }
  const Range& amounts() const { return rule_.isByPercent ? shares : lengths; }
  int amount() const { return rule_.isByPercent ? rule_.shortenBy : rule_.shortenTo; }
  /// 0 for none.
  int suggestion() const;
  PauseRule rule() const;
  void set(const Values& values);
  void follow();
  void refresh();
  static Task<> look(std::shared_ptr<TranscriptEditCubit> editing, QPointer<PauseRuleTool> tool);
  static Task<> shorten(std::shared_ptr<TranscriptEditCubit> editing, QPointer<PauseRuleTool> tool);

  const std::shared_ptr<TranscriptEditCubit> editing_;
  Values rule_;
  std::optional<PauseRulePreview> preview_;
  int shown_ = 0;
  bool wasEnabled_ = false;
  int dataVersion_ = -1;
  bool isLooking_ = false;
  bool isOutdated_ = false;  ///< What is being looked at is no longer the rule.
  bool isApplying_ = false;
};
