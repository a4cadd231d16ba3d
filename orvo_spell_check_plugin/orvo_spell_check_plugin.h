#pragma once

#include <functional>
#include <map>

#include "orvo_spell_check_plugin/speller.h"
#include "packages/method_channel/plugin.h"

/// Answers the channel "orvo_spell_check". A failing service is no error there: nothing is misspelt then.
class OrvoSpellCheckPlugin : public NativePlugin {
 public:
  using MakeFactory = std::function<std::unique_ptr<SpellerFactory>()>;
  explicit OrvoSpellCheckPlugin(MakeFactory makeFactory = systemSpellerFactory);

  void handleMethodCall(const MethodCall& call, std::unique_ptr<MethodResult> result) override;

 private:
  Speller* getSpellChecker(const std::optional<std::string>& language);

  MakeFactory makeFactory_;
  std::unique_ptr<SpellerFactory> factory_;
  bool factoryFailed_ = false;
  std::map<std::u16string, std::unique_ptr<Speller>> checkers_;
};
