#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <map>

#include "app/state/editing/sound/levels.h"
#include "app/state/editing/sound/velmor_macro_map.h"
#include "core/waiting/debounce.h"
#include "core/waiting/single_flight.h"

/// The two effects that the engine hosts, behind three macros and two switches. The state shows what was
/// chosen also while they aren't ready, when a choice is refused: they get it as soon as they are.
class Effects : public SoundController {
 public:
  Effects(EditSession& session, Levels& levels);

  // For every step of a drag: the effects hear of it once it has been quiet for 50 ms.
  EditResult setSubliftAmount(const EditScope& scope, double amount);
  EditResult setExciterAmount(const EditScope& scope, double amount);
  EditResult setDravelorAmount(const EditScope& scope, double amount);

  Task<EditResult> setVelmorEnabled(EditScope scope, bool enabled);
  Task<EditResult> setDravelorEnabled(EditScope scope, bool enabled);
  Task<EditResult> setAllEffectsEnabled(EditScope scope, bool enabled);
  /// Turns both on, with macros that suit most recordings.
  Task<EditResult> autoEnhance(EditScope scope);

  /// Whether a choice is heard, and not only shown until they are ready
  bool areReady() const { return std::ranges::all_of(isReady_, std::identity()); }
  /// Hands over at once what still waits, macros and places of speakers. Call it before a composition is left
  /// or exported. Ends when the engine has it.
  Task<> flushMixSettings(EditScope scope);
  /// What the engine has now, for the state: an undo may have changed it.
  Task<StateChange> read(EditScope scope);
  /// Tries again after the state said why they can't be used. True when they can now.
  Task<bool> retryEffectsSetup(EditScope scope);

 private:
  using Host = velmor::Host;
  EditResult setAmount(const EditScope& scope, double EffectsState::* amount, double requested,
                       velmor::Parameters (*parametersFrom)(double));
  Task<EditResult> setEnabled(EditScope scope, Host host, bool enabled);

  Task<> setUp(EditScope scope);
  Task<bool> startHosts(EditScope scope);
  Task<StateChange> readAfterSwitch(EditScope scope);
  Task<> configureHosts(EditScope scope);
  Task<> configureHost(EditScope scope, Host host);
  Task<bool> tryAgain(EditScope scope);
  Task<> setBypass(EditScope scope, Host host, bool enabled);
  void reportUnavailable(const char* stage, const QString& reason);

  const EffectsState& effects() const { return session_.state().sound.effects; }
  bool isEnabled(Host host) const {
    return host == velmor::Velmor ? effects().velmorEnabled : effects().dravelorEnabled;
  }
  velmor::Parameters parametersOf(Host host) const;
  /// In the order of the calls, and all before whatever the engine is asked next.
  std::vector<Task<>> send(const EditScope& scope, const velmor::Parameters& parameters) const;
  velmor::Parameters takeWaiting();
  Task<> sendWaiting(EditScope scope);

  Levels& levels_;
  std::array<bool, 2> isReady_ = {};
  /// The compressor's own switch, if it has one.
  std::optional<quint64> bypassParameter_;
  std::map<std::pair<Host, int>, double> waiting_;
  Debouncer sending_;
  SingleFlight<bool> retry_;
  Subscription loaded_, closing_;
};
