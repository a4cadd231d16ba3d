#include "app/state/sound_tools/repair/pause_rule_tool.h"

#include <cmath>

#include "app/l10n/app_localizations.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

QString secondsText(int tenths) {
  return AppLocalizations::shortenPausesSeconds(QString::number(tenths / 10.0, 'f', 1));
}

}  // namespace

PauseRuleTool::PauseRuleTool(std::shared_ptr<TranscriptEditCubit> editing) : editing_(std::move(editing)) {
  connect(&editing_->session(), &EditSession::stateChanged, this, &PauseRuleTool::follow);
}

void PauseRuleTool::beginShowing() {
  if (++shown_ > 1) return;
  rule_ = {};
  preview_.reset();
  wasEnabled_ = false;
  follow();
}

void PauseRuleTool::follow() {
  if (shown_ == 0) return;
  const bool wasEnabled = std::exchange(wasEnabled_, isEnabled());
  if (isEnabled() && (!wasEnabled || dataVersion_ != editing_->state().dataVersion)) refresh();
  Q_EMIT changed();
}

PauseRule PauseRuleTool::rule() const {
  PauseRule rule{.longerThanMs = rule_.longerThan * 100};
  if (rule_.isByPercent)
    rule.shortenByPercent = rule_.shortenBy;
  else
    rule.targetDurationMs = rule_.shortenTo * 100;
  return rule;
}

void PauseRuleTool::set(const Values& values) {
  if (values == rule_) return;
  rule_ = values;
  Q_EMIT changed();
  refresh();
}

void PauseRuleTool::setByPercent(bool byPercent) {
  Values values = rule_;
  values.isByPercent = byPercent;
  set(values);
}

void PauseRuleTool::stepThreshold(int direction) {
  Values values = rule_;
  values.longerThan = std::clamp(values.longerThan + direction, thresholds.least, thresholds.most);
  set(values);
}

void PauseRuleTool::stepAmount(int direction) {
  Values values = rule_;
  const auto [least, most, step] = amounts();
  (values.isByPercent ? values.shortenBy : values.shortenTo) =
      std::clamp(amount() + direction * step, least, most);
  set(values);
}

void PauseRuleTool::trySuggestion() {
  Values values = rule_;
  values.longerThan = suggestion();
  if (values.longerThan > 0) set(values);
}

/// One look at a time. The engine goes through all pauses for it.
void PauseRuleTool::refresh() {
  isOutdated_ = true;
  if (!isLooking_ && shown_ > 0) launch(look(editing_, this), "looking for long pauses");
}

Task<> PauseRuleTool::look(std::shared_ptr<TranscriptEditCubit> editing, QPointer<PauseRuleTool> tool) {
  tool->isLooking_ = true;
  while (tool && tool->shown_ > 0 && std::exchange(tool->isOutdated_, false)) {
    tool->dataVersion_ = editing->state().dataVersion;
    const auto preview = co_await editing->pauseRules().previewShortenPauses(editing->scope(), tool->rule());
    if (!tool) co_return;
    if (tool->isOutdated_) continue;
    tool->preview_ = preview;
    Q_EMIT tool->changed();
  }
  if (tool) tool->isLooking_ = false;
}

void PauseRuleTool::apply() {
  if (canApply()) launch(shorten(editing_, this), "shortening pauses");
}

Task<> PauseRuleTool::shorten(std::shared_ptr<TranscriptEditCubit> editing, QPointer<PauseRuleTool> tool) {
  tool->isApplying_ = true;
  Q_EMIT tool->changed();
  const EditResult result = co_await editing->pauseRules().shortenPauses(editing->scope(), tool->rule());
  // A failure is told by the edit itself.
  if (result == EditResult::Refused || result == EditResult::NothingToDo)
    OrvoToast::show(QStringLiteral("Couldn't shorten pauses"), {.type = OrvoToastType::Error});
  if (!tool) co_return;
  tool->isApplying_ = false;
  Q_EMIT tool->changed();
  tool->refresh();
}

QString PauseRuleTool::longerThanText() const { return secondsText(rule_.longerThan); }
QString PauseRuleTool::amountText() const {
  return rule_.isByPercent ? QStringLiteral("%1%").arg(rule_.shortenBy) : secondsText(rule_.shortenTo);
}

QString PauseRuleTool::foundText() const {
  if (!preview_) return {};
  return foundNone() ? left() > 0 ? QStringLiteral("%1 left").arg(left()) : QStringLiteral("None found")
                     : AppLocalizations::shortenPausesFound(int(preview_->pauseCount));
}

QString PauseRuleTool::savesText() const {
  if (!canApply()) return {};
  const auto tenths = int(std::lround(double(preview_->removedMs) / 100));
  const auto seconds = int(std::lround(double(preview_->removedMs) / 1000));
  return AppLocalizations::shortenPausesSaves(
      tenths < 600 ? secondsText(tenths)
                   : AppLocalizations::shortenPausesMinutes(seconds / 60, seconds % 60));
}

QString PauseRuleTool::foundNoneText() const {
  const int threshold = rule_.isByPercent ? rule_.longerThan : std::max(rule_.longerThan, rule_.shortenTo);
  if (left() > 0)
    return QStringLiteral("Left %1 over %2")
        .arg(left() == 1 ? QStringLiteral("1 pause") : QStringLiteral("%1 pauses").arg(left()),
             secondsText(threshold));
  return threshold <= thresholds.least ? QStringLiteral("No long pauses")
                                       : AppLocalizations::shortenPausesNoneLonger(secondsText(threshold));
}

QString PauseRuleTool::foundNoneReason() const {
  return left() > 0 ? QStringLiteral("Something is heard there.")
                    : QStringLiteral("Your pacing is already tight.");
}

int PauseRuleTool::suggestion() const {
  const int least = rule_.isByPercent ? thresholds.least : std::max(thresholds.least, rule_.shortenTo);
  return rule_.longerThan <= least ? 0 : std::max(least, (rule_.longerThan + 1) / 2);
}

QString PauseRuleTool::suggestionText() const {
  return suggestion() == 0 ? QString() : AppLocalizations::shortenPausesTry(secondsText(suggestion()));
}
