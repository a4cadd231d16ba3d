/*
 * Answers the spell-check calls of the channel. Arguments are read from the method value, the
 * speller for the language is found or made, and its findings go back as lists of plain values.
 * The factory is made at the first call that needs it, and spellers are kept by language tag,
 * which is what lets an ignored word stay ignored between calls. Without a speller the answer is
 * an empty list or a plain success; errors are left for unknown methods and missing text.
 */
#include "orvo_spell_check_plugin/orvo_spell_check_plugin.h"

#ifdef _WIN32
#define ORVO_EXPORT __declspec(dllexport)
#else
#define ORVO_EXPORT __attribute__((visibility("default")))
#endif

extern "C" ORVO_EXPORT void OrvoSpellCheckPluginCApiRegisterWithRegistrar(OrvoRegistrar* registrar) {
  registerPlugin(registrar, "orvo_spell_check", std::make_unique<OrvoSpellCheckPlugin>());
}

// Gives nothing for arguments that are no object, for a missing key and for a value that is no
// string, so a null "language" means the same as none.
static std::optional<std::string> getStringArgument(const MethodValue& arguments, const char* key) {
  if (!arguments.is_object()) return {};
  const auto found = arguments.find(key);
  if (found == arguments.end() || !found->is_string()) return {};
  return found->get<std::string>();
}

// A replacement goes out for Replace alone; a Delete is sent as start and length even if it
// carries a text.
static MethodValue toChannel(const SpellingError& error) {
  MethodValue found = {{"start", int64_t{error.start}}, {"length", int64_t{error.length}}};
  if (error.action == CorrectiveAction::Replace && error.replacement)
    found["replacement"] = toUtf8(*error.replacement);
  return found;
}

OrvoSpellCheckPlugin::OrvoSpellCheckPlugin(MakeFactory makeFactory) : makeFactory_(std::move(makeFactory)) {}

Speller* OrvoSpellCheckPlugin::getSpellChecker(const std::optional<std::string>& language) {
  // A failure is remembered, so the service isn't tried again with every call.
  if (!factory_ && !factoryFailed_) {
    factory_ = makeFactory_();
    factoryFailed_ = !factory_;
  }
  if (!factory_) return nullptr;
  const auto tag = language ? toUtf16(*language) : factory_->defaultLanguage();
  if (const auto known = checkers_.find(tag); known != checkers_.end()) return known->second.get();
  auto checker = factory_->create(tag);
  // A failed tag isn't stored, unlike a failed factory: the next call with it tries again.
  if (!checker) return nullptr;
  // The map keeps ownership. The pointer stays good because no entry is ever taken out while the
  // plugin lives.
  return checkers_.emplace(tag, std::move(checker)).first->second.get();
}

void OrvoSpellCheckPlugin::handleMethodCall(const MethodCall& call, std::unique_ptr<MethodResult> result) {
  const auto language = getStringArgument(call.arguments, "language");
  if (call.method == "isAvailable") return result->success(getSpellChecker(language) != nullptr);

  const bool checks = call.method == "check";
  if (!checks && call.method != "suggest" && call.method != "add" && call.method != "ignore")
    return result->notImplemented();
  const char* needed = checks ? "text" : "word";
  const auto text = getStringArgument(call.arguments, needed);
  if (!text) return result->error("bad-args", call.method + " requires '" + needed + "'");

  auto* checker = getSpellChecker(language);
  if (checks || call.method == "suggest") {
    // Starts as an array so that no speller or no finding gives [] and not null.
    auto answer = MethodValue::array();
    if (checks && checker) {
      for (const auto& error : checker->check(toUtf16(*text)))
        if (error.action != CorrectiveAction::None) answer.push_back(toChannel(error));
    } else if (checker) {
      for (const auto& word : checker->suggest(toUtf16(*text))) answer.push_back(toUtf8(word));
    }
    return result->success(answer);
  }
  if (checker && call.method == "add") checker->add(toUtf16(*text));
  if (checker && call.method == "ignore") checker->ignore(toUtf16(*text));
  result->success();
}
