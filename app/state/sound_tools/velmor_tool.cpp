/*
 * Keeps turned amounts in waiting_ until the effects can take them. Turns and the automatic both
 * go through applyWaiting(), which lets one apply() run at a time: it switches the effects on if
 * needed, hands the amounts over and switches the effects off when all are zero. amounts() looks
 * at waiting_ first, so the knobs show a new value at once. before_ remembers the setting that the
 * automatic replaced, and returning_ carries it back to apply().
 */
#include "app/state/sound_tools/velmor_tool.h"

#include <algorithm>

#include "app/state/editing/sound/effects.h"

VelmorTool::VelmorTool(std::shared_ptr<TranscriptEditCubit> editing) : editing_(std::move(editing)) {
  connect(&editing_->session(), &EditSession::soundChanged, this, &VelmorTool::changed);
}

VelmorTool::Amounts VelmorTool::amounts() const {
  return {waiting_[Sublift].value_or(effects().subliftAmount),
          waiting_[Exciter].value_or(effects().exciterAmount),
          waiting_[MasterDravelor].value_or(effects().dravelorAmount)};
}

VelmorKnobData VelmorTool::sublift() const {
  return {QStringLiteral("Sublift"),
          QStringLiteral("Adds warmth and low-end depth for a richer, fuller sound on thin voices"),
          amounts()[Sublift]};
}
VelmorKnobData VelmorTool::exciter() const {
  return {QStringLiteral("Exciter"),
          QStringLiteral("Brings clarity and brightness for more crisp, present speech that cuts through"),
          amounts()[Exciter]};
}
VelmorKnobData VelmorTool::dravelor() const {
  return {
      QStringLiteral("Master Dravelor"),
      QStringLiteral("Smooths dynamics and tightens presence for a polished master at a consistent level"),
      amounts()[MasterDravelor]};
}

bool VelmorTool::isAutomatic() const {
  const auto [sublift, exciter, dravelor] = amounts();
  // The preset check takes the dravelor before the exciter, unlike the order in Amounts.
  return areBothOn() && !effects().effectsUnavailableReason &&
         velmor::velmorMacrosAtPreset(sublift, dravelor, exciter);
}

void VelmorTool::takeUp() {
  launch(editing_->effects().flushMixSettings(editing_->scope()), "keeping the macros");
  editing_->effects().beginMovement();
}

void VelmorTool::turn(Macro macro, double amount) {
  // Turning sublift, sublift, exciter starts a step at the first and at the third call.
  if (std::exchange(held_, macro) != macro) takeUp();  // By key.
  waiting_[macro] = amount;
  applyWaiting();
}

/// The effects may still be switched on: then they get the newest values afterwards.
void VelmorTool::applyWaiting() {
  if (!isSwitching_) launch(apply(editing_, this), "turning a macro");
  Q_EMIT changed();
}

Task<> VelmorTool::apply(std::shared_ptr<TranscriptEditCubit> editing, QPointer<VelmorTool> tool) {
  Effects& effects = editing->effects();
  const EditScope scope = editing->scope();
  // Set before the first wait, so that turns which come meanwhile only fill waiting_.
  tool->isSwitching_ = true;
  // canReset() counts waiting amounts too. With everything at 0 and off, a turn to 0.4 gets here
  // as {0.4, 0, 0} and switches the effects on before they receive it.
  if (tool->canReset() && !tool->areBothOn()) {
    co_await effects.setAllEffectsEnabled(scope, true);
    if (!tool) co_return;
  }
  // Emptied only after the wait: if 0.4 became 0.6 meanwhile, 0.6 is handed over. Macros without a
  // waiting value are left alone.
  const auto [sublift, exciter, dravelor] = std::exchange(tool->waiting_, {});
  if (sublift) effects.setSubliftAmount(scope, *sublift);
  if (exciter) effects.setExciterAmount(scope, *exciter);
  if (dravelor) effects.setDravelorAmount(scope, *dravelor);
  // The remembered switches win over the amounts: effects that were off with an amount of 0.3 go
  // back to off.
  if (const auto before = std::exchange(tool->returning_, std::nullopt)) {
    co_await effects.setVelmorEnabled(scope, before->isVelmorOn);
    co_await effects.setDravelorEnabled(scope, before->isDravelorOn);
  } else if (!tool->canReset() && tool->areBothOn()) {
    co_await effects.setAllEffectsEnabled(scope, false);
  }
  if (!tool) co_return;
  tool->isSwitching_ = false;
  // Picks up what was turned while the effects were being switched, since applyWaiting() started
  // nothing then.
  if (tool->waiting_ != decltype(tool->waiting_)()) co_await apply(editing, tool);
}

void VelmorTool::toggleAutomatic() {
  takeUp();
  held_.reset();
  const Amounts shown = amounts();
  Amounts next = {velmor::kSublift, velmor::kExciter, velmor::kDravelor};
  if (isAutomatic()) {
    // Taking before_ out empties it. If nothing was remembered, the amounts go to 0 and both
    // switches off.
    returning_ = std::exchange(before_, {});
    next = returning_->amounts;
  } else if (!velmor::velmorMacrosAtPreset(shown[Sublift], shown[MasterDravelor], shown[Exciter])) {
    // Amounts that already stand at the preset aren't remembered, or switching back would lead to
    // the preset again.
    before_ = {shown, effects().velmorEnabled, effects().dravelorEnabled};
  }
  std::ranges::copy(next, waiting_.begin());
  applyWaiting();
}

void VelmorTool::reset() {
  takeUp();
  held_.reset();
  // An apply() that is still waiting for the effects must find nothing left to hand over, or it
  // would bring the old amounts back after the reset.
  before_ = {};
  returning_.reset();
  waiting_ = {};
  Effects& effects = editing_->effects();
  const EditScope scope = editing_->scope();
  effects.setSubliftAmount(scope, 0);
  effects.setExciterAmount(scope, 0);
  effects.setDravelorAmount(scope, 0);
  const auto switchOff = [](std::shared_ptr<TranscriptEditCubit> editing) -> Task<> {
    co_await editing->effects().setAllEffectsEnabled(editing->scope(), false);
  };
  launch(switchOff(editing_), "switching the effects off");
}
