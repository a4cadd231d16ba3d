/*
 * Turns macro amounts and on/off choices into parameter and bypass calls for two plug-in hosts. A
 * choice goes into the state first; it reaches the engine only if a recording is open and the host
 * is marked ready, and is otherwise refused but still shown. Macro values gather in `waiting_` and
 * leave together after a quiet spell, on a flush or at closing. Loading a recording starts the
 * hosts, reads the saved values into the state and then sends them from there, so that order
 * matters. A failed setup leaves both hosts unready and its reason in the state, which a later
 * retry clears when it succeeds.
 */
#include "app/state/editing/sound/effects.h"

#include <QSysInfo>
#include <set>

#include "app/services/engine/engine_reports.h"
#include "core/reports/crash_reporter.h"
#include "core/waiting/best_effort.h"

using namespace std::chrono_literals;
using velmor::Dravelor;
using velmor::Velmor;

namespace {

QString textOf(const std::exception& error) { return QString::fromUtf8(error.what()); }

/// The last one of those that are called so.
std::optional<quint64> bypassParameterIn(const WireList<VstParameterInfo>& parameters) {
  // Goes by the highest index, not by the order of the list: matches at 7 and then 3 give 7. A
  // single match at 0 gives 0, which is not the same as no match.
  std::optional<quint64> found;
  for (const VstParameterInfo& parameter : parameters)
    if (parameter.name.contains(QLatin1String("bypass"), Qt::CaseInsensitive))
      found = std::max(found.value_or(0), parameter.index);
  return found;
}

/// Once for each stage and run of the program.
void reportOnce(const QString& stage, const QString& reason, std::map<QString, QString> details) {
  static std::set<QString> reported;
  // Keyed by stage alone, so a second failure at the same stage is dropped even when its reason
  // differs.
  if (!reported.insert(stage).second) return;
  details[QStringLiteral("platform")] = QSysInfo::productType();
  details[QStringLiteral("stage")] = stage;
  CrashReporter::instance().captureMessage(
      "VELMOR/Dravelor unavailable (" + stage + "): " + redactQuotedSpans(reason), ReportLevel::Error,
      {.fingerprint = {QStringLiteral("effects-unavailable"), stage},
       .tags = {{QStringLiteral("subsystem"), QStringLiteral("effects-chain")}},
       .contexts = {{QStringLiteral("effects_chain"), std::move(details)}}});
}

}  // namespace

Effects::Effects(EditSession& session, Levels& levels)
    : SoundController(session),
      levels_(levels),
      sending_(session.clock(), 50ms,
               [this] { launch(sendWaiting(session_.scope()), "The effects didn't get their values"); }),
      loaded_(session.loaded().listen([this](const EditScope& scope) {
        // Until `setUp` is through, choices are refused. Values still waiting belong to the
        // recording before and are thrown away, or they would reach the new one.
        isReady_ = {};
        takeWaiting();
        launch(setUp(scope), "Effects");
      })),
      closing_(session.closing().listen([this](const EditScope& scope) {
        // Sends directly instead of through `sendWaiting`, as nobody here can wait for an edit to
        // end. Failures are dropped for the same reason.
        sending_.cancel();
        if (!scope.isOver())
          for (Task<>& value : send(scope, takeWaiting())) ignoreFailure(alive(), std::move(value));
      })) {
  session.refreshes().add([this](const EditScope& scope) { return readAfterSwitch(scope); });
}

// ---- The macros

EditResult Effects::setSubliftAmount(const EditScope& scope, double amount) {
  return setAmount(scope, &EffectsState::subliftAmount, amount, velmor::subliftFrom);
}
EditResult Effects::setExciterAmount(const EditScope& scope, double amount) {
  return setAmount(scope, &EffectsState::exciterAmount, amount, velmor::exciterFrom);
}
EditResult Effects::setDravelorAmount(const EditScope& scope, double amount) {
  return setAmount(scope, &EffectsState::dravelorAmount, amount, velmor::dravelorFrom);
}

EditResult Effects::setAmount(const EditScope& scope, double EffectsState::* amount, double requested,
                              velmor::Parameters (*parametersFrom)(double)) {
  // Brought into the form the state keeps before it is compared; otherwise a repeated request
  // could look like a change.
  requested = velmor::amountOf(requested);
  if (effects().*amount == requested) return EditResult::NothingToDo;
  // Comes before the check for readiness: a refused amount stays in the state, and `configureHost`
  // sends it from there later.
  updateSound([=](SoundState& sound) { sound.effects.*amount = requested; });
  const velmor::Parameters parameters = parametersFrom(requested);
  // Looks at the first parameter only, so a macro needs at least one parameter and all of them on
  // the same host.
  if (!session_.isOpen() || !isReady_[parameters.front().host]) return EditResult::Refused;
  // Keyed by host and index, so later steps of a drag replace earlier ones: 0.2, 0.3, 0.4 within
  // the quiet time sends only what 0.4 gives.
  for (const velmor::Parameter& parameter : parameters)
    waiting_[{parameter.host, parameter.index}] = parameter.value;
  sending_.call();
  session_.changed(scope);
  return EditResult::Applied;
}

velmor::Parameters Effects::takeWaiting() {
  velmor::Parameters parameters;
  // The map is emptied before the loop, so whatever is chosen while these are being sent starts a
  // new batch.
  for (const auto& [place, value] : std::exchange(waiting_, {}))
    parameters.push_back({place.first, place.second, value});
  return parameters;
}

// Starts every call before any is awaited, which keeps their order. It doesn't ask whether the
// host is ready; that is up to the caller.
std::vector<Task<>> Effects::send(const EditScope& scope, const velmor::Parameters& parameters) const {
  std::vector<Task<>> calls;
  for (const auto& [host, index, value] : parameters)
    calls.push_back(session_.engine(scope).setVstParamForHost(host, quint64(index), float(value)));
  return calls;
}

Task<> Effects::flushMixSettings(EditScope scope) {
  const auto self = alive();
  co_await levels_.keepPlaces(scope);
  co_await sendWaiting(scope);
}

Task<> Effects::sendWaiting(EditScope scope) {
  const auto self = alive();
  // A flush gets here ahead of the timer, which would otherwise fire again for the same values.
  sending_.cancel();
  if (waiting_.empty() || !session_.isOpen()) co_return;
  // The values are taken when the change runs, not when it is asked for. Amounts chosen in between
  // go along, and a second sending finds nothing left.
  co_await changeOn(scope, valuePlan("setVstParamForHost", "vst_params"),
                    [=, this](const OrvoEditorHandle&) -> Task<> {
                      // Each failure is handled by itself, so one refused parameter doesn't keep
                      // the others from being awaited.
                      for (Task<>& call : send(scope, takeWaiting()))
                        co_await bestEffort(std::move(call), QStringLiteral("setVstParamForHost failed"));
                    });
}

// ---- The switches

Task<EditResult> Effects::setVelmorEnabled(EditScope scope, bool enabled) {
  return setEnabled(scope, Velmor, enabled);
}
Task<EditResult> Effects::setDravelorEnabled(EditScope scope, bool enabled) {
  return setEnabled(scope, Dravelor, enabled);
}

Task<EditResult> Effects::setEnabled(EditScope scope, Host host, bool enabled) {
  const auto self = alive();
  // The switch and the new mix version are in the state even if the answer is Refused;
  // `configureHost` applies the switch once the host is set up.
  updateSound([=](SoundState& sound) {
    (host == Velmor ? sound.effects.velmorEnabled : sound.effects.dravelorEnabled) = enabled;
    ++sound.mixVersion;
  });
  if (!session_.isOpen() || !isReady_[host]) co_return EditResult::Refused;
  co_return co_await changeOn(
      scope,
      host == Velmor ? valuePlan("setVelmorEnabled", "velmor") : valuePlan("setDravelorEnabled", "dravelor"),
      [=, this](const OrvoEditorHandle&) -> Task<> {
        // Turning on lifts the bypass and then sends all amounts of the host again. Turning off
        // needs no values.
        co_await setBypass(scope, host, enabled);
        if (enabled)
          for (Task<>& call : send(scope, parametersOf(host))) co_await call;
      });
}

Task<EditResult> Effects::setAllEffectsEnabled(EditScope scope, bool enabled) {
  const auto self = alive();
  // The second switch is set even when the first was refused; the result tells the worse of the
  // two.
  const EditResult velmor = co_await setVelmorEnabled(scope, enabled);
  co_return worstOf({velmor, co_await setDravelorEnabled(scope, enabled)});
}

Task<EditResult> Effects::autoEnhance(EditScope scope) {
  const auto self = alive();
  EditResult switched = EditResult::NothingToDo;
  // A host that is already on is left alone, so neither its bypass nor the mix version is touched.
  for (const Host host : {Velmor, Dravelor})
    if (!isEnabled(host)) switched = worstOf({switched, co_await setEnabled(scope, host, true)});
  // All three macros are set, in this order, whatever the switches answered: a refused one still
  // shows its new amount.
  co_return worstOf({switched, setSubliftAmount(scope, velmor::kSublift),
                     setExciterAmount(scope, velmor::kExciter), setDravelorAmount(scope, velmor::kDravelor)});
}

// The engine asks for the opposite of `enabled`. Turning Dravelor off gives a bypass of true and,
// if it has a switch of its own, sets that parameter to 1; turning it on gives false and 0.
Task<> Effects::setBypass(EditScope scope, Host host, bool enabled) {
  co_await session_.engine(scope).setVstBypassForHost(host, !enabled);
  if (host == Dravelor && bypassParameter_)
    co_await session_.engine(scope).setVstParamForHost(host, *bypassParameter_, enabled ? 0 : 1);
}

velmor::Parameters Effects::parametersOf(Host host) const {
  if (host == Dravelor) return velmor::dravelorFrom(effects().dravelorAmount);
  // This host serves two macros, so both sets are sent together. Leaving one out would let its
  // amount in the engine differ from the one shown.
  velmor::Parameters parameters = velmor::exciterFrom(effects().exciterAmount);
  std::ranges::copy(velmor::subliftFrom(effects().subliftAmount), std::back_inserter(parameters));
  return parameters;
}

// ---- Making them ready

Task<> Effects::setUp(EditScope scope) {
  const auto self = alive();
  try {
    const bool hasHosts = co_await startHosts(scope);
    // Read even when the hosts didn't start, so the panel still shows the saved choices.
    const StateChange show = co_await read(scope);
    if (scope.isOver()) co_return;
    // Has to come before `configureHosts`, which takes the amounts and switches it sends from the
    // state.
    session_.update(show);
    if (hasHosts) co_await configureHosts(scope);
  } catch (const Cancelled&) {
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Deferred effects/VST setup failed"), error);
    if (!scope.isOver()) reportUnavailable("effects-setup", "effects/VST setup threw: " + textOf(error));
  }
}

// False means that the failure was logged and, unless the scope is over, reported. A cancellation
// is passed on instead, so it never counts as a failed start.
Task<bool> Effects::startHosts(EditScope scope) {
  try {
    co_await session_.services().editor.ensureVstInitialized(session_.engine(scope));
    co_return true;
  } catch (const Cancelled&) {
    throw;
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("VST bring-up failed"), error);
    if (!scope.isOver()) reportUnavailable("vst-bring-up", "VST bring-up threw: " + textOf(error));
  }
  co_return false;
}

Task<StateChange> Effects::read(EditScope scope) {
  const auto self = alive();
  const OrvoEditorHandle& engine = session_.engine(scope);
  // Both questions are asked before the first answer is awaited, so the second doesn't wait for a
  // round trip of the first.
  auto readEffects = engine.getEffectsState();
  auto readSpatial = engine.isSpatialEnabled();
  const EffectsStateDto saved = co_await readEffects;
  const bool isSpatial = co_await readSpatial;
  // Changes nothing by itself. The caller applies the function, and can first check that its scope
  // still holds.
  co_return [=](TranscriptEditState& next) {
    EffectsState& effects = next.sound.effects;
    effects.velmorEnabled = saved.exciterEnabled;
    effects.exciterAmount = velmor::amountOf(saved.exciterParam2);
    effects.subliftAmount = velmor::amountOf(saved.exciterParam3);
    effects.dravelorEnabled = saved.compressorEnabled;
    effects.dravelorAmount = velmor::amountOf(saved.compressorParam5);
    effects.spatialEnabled = isSpatial;
    next.sound.treatments.plosiveRepairEnabled = saved.plosiveRepairEnabled;
  };
}

/// Every composition has its own values. One that an edit has just made goes on with those of the old.
Task<StateChange> Effects::readAfterSwitch(EditScope scope) {
  const StateChange show = co_await read(scope);
  co_return [=, this](TranscriptEditState& next) {
    const HistoryState& before = session_.state().history;
    const auto composition = next.history.currentCommitId;
    // Say A is open and B is known. Going to B takes over the values read. Going to C, which the
    // old history doesn't have, keeps those shown, and so does staying on A. This needs the
    // session to hold the old state while `next` is filled.
    if (!composition || composition == before.currentCommitId || !before.composition(*composition)) return;
    show(next);
    ++next.sound.mixVersion;
  };
}

Task<> Effects::configureHosts(EditScope scope) {
  if (scope.isOver()) co_return;
  // A retry starts from nothing too: until a host is marked ready again, choices for it are
  // refused and only kept in the state.
  isReady_ = {};
  bypassParameter_.reset();
  OrvoEditorService& editor = session_.services().editor;
  const VstChainBundles chain =
      VstChainBundles::resolve(editor.resolveVelmorVstPluginPath(), editor.resolveDravelorVstPluginPath());
  // It takes both bundles; with one missing, neither host is set up.
  if (!chain.isComplete()) {
    reportUnavailable("bundle-missing", "no " + chain.missing.join(QLatin1String(" and ")) +
                                            " VST3 bundle found in any candidate location");
    co_return;
  }
  try {
    co_await configureHost(scope, Velmor);
    // Looked up before Dravelor is configured, because `setBypass` at the end of that needs the
    // index.
    bypassParameter_ = bypassParameterIn(co_await session_.engine(scope).listVstParamsForHost(Dravelor));
    co_await configureHost(scope, Dravelor);
    updateSound([](SoundState& sound) { sound.effects.effectsUnavailableReason.reset(); });
  } catch (const Cancelled&) {
    throw;
  } catch (const std::exception& error) {
    // By now the fields may belong to the next recording, so an outdated setup must not reset
    // them.
    if (scope.isOver()) co_return;
    // One failure takes back both, also a Velmor that was already set up. Cleared before the
    // report, which includes these flags.
    isReady_ = {};
    bypassParameter_.reset();
    reportUnavailable("engine-rejected", "engine rejected the VST setup: " + textOf(error));
  }
}

/// What is chosen meanwhile waits in the queue, and comes after this.
Task<> Effects::configureHost(EditScope scope, Host host) {
  // Set before the first await. If it came last, an amount chosen during the sending would be
  // refused and miss the engine, as the values sent were already taken from the state.
  isReady_[host] = true;
  for (Task<>& call : send(scope, parametersOf(host))) co_await call;
  // The values go first, so the host isn't switched in before it has them. The switch is read only
  // now and includes a choice made meanwhile.
  co_await setBypass(scope, host, isEnabled(host));
}

Task<bool> Effects::retryEffectsSetup(EditScope scope) {
  if (!session_.isOpen()) co_return false;
  co_return co_await retry_.run([=, this] { return tryAgain(scope); });
}

Task<bool> Effects::tryAgain(EditScope scope) {
  const auto self = alive();
  if (!co_await startHosts(scope)) co_return false;
  // Doesn't read from the engine as `setUp` does: the state holds what was chosen while the
  // effects were refused, and that is what gets sent.
  co_await configureHosts(scope);
  // `configureHosts` returns nothing. It clears the reason only after both hosts took their
  // values, so an absent reason stands for success.
  co_return !effects().effectsUnavailableReason;
}

void Effects::reportUnavailable(const char* stage, const QString& reason) {
  const auto yesOrNo = [](bool yes) { return yes ? QStringLiteral("true") : QStringLiteral("false"); };
  AppLogger::error(QStringLiteral("VELMOR/Dravelor unavailable — the effects panel will not change audio"),
                   redactedEngineText(reason));
  OrvoEditorService& editor = session_.services().editor;
  reportOnce(
      QString::fromLatin1(stage), reason,
      {{QStringLiteral("velmorHostReady"), yesOrNo(isReady_[Velmor])},
       {QStringLiteral("dravelorHostReady"), yesOrNo(isReady_[Dravelor])},
       {QStringLiteral("velmorBundleResolved"), yesOrNo(editor.resolveVelmorVstPluginPath().has_value())},
       {QStringLiteral("dravelorBundleResolved"),
        yesOrNo(editor.resolveDravelorVstPluginPath().has_value())}});
  // Happens on every failure, also when the report for this stage was already sent. Log and report
  // get redacted texts, the state gets the reason as it is.
  updateSound([=](SoundState& sound) { sound.effects.effectsUnavailableReason = reason; });
}
