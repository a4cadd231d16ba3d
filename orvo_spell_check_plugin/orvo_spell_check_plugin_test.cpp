/*
 * Tests the spell checker from two sides. The fixture loads the plugin into a shell and calls it
 * over the channel, so those tests need a working system speller with US English; the last test
 * calls the plugin object directly with a factory of its own, to produce corrective actions at
 * will. Failures on the channel arrive as exceptions, which a helper turns into comparable text.
 */
#include "orvo_spell_check_plugin/orvo_spell_check_plugin.h"

#include <gtest/gtest.h>

#include "packages/orvo_spell_check/orvo_spell_check.h"
#include "packages/plugin_shell/plugin_shell.h"
#include "testing/built_file.h"
#include "testing/result_of.h"

namespace {

class SpellCheckChannel : public testing::Test {
 protected:
  SpellCheckChannel() { loaded_ = OrvoSpellCheck::loadPlugin(shell_, builtFile("")); }
  MethodValue call(const char* method, MethodValue arguments) {
    return resultOf(shell_.invoke("orvo_spell_check", method, std::move(arguments)));
  }
  // Folds the outcome into one string: code and message of an error, "missing" for an unknown
  // method, "none" when the call succeeds.
  std::string refusal(const char* method, MethodValue arguments) {
    try {
      call(method, std::move(arguments));
    } catch (const MethodError& error) {
      return error.code + ": " + error.what();
    } catch (const MissingPluginError&) {
      return "missing";
    }
    return "none";
  }
  PluginShell shell_;
  bool loaded_ = false;
};

TEST_F(SpellCheckChannel, MarksAMisspeltWordBehindAnEmoji) {
  ASSERT_TRUE(loaded_);
  // The emoji takes units 0 and 1, "Don’t" 3 to 7 and "read" 9 to 12, so "teh" starts at 14.
  // Counting characters instead of UTF-16 units would give 13. The single finding also shows that
  // the curly apostrophe and "2nd" pass.
  const auto errors = call("check", {{"text", "😀 Don’t read teh 2nd word."}, {"language", "en-US"}});
  ASSERT_EQ(errors.size(), 1u) << errors.dump();
  EXPECT_EQ(errors[0], (MethodValue{{"start", 14}, {"length", 3}}));
  const auto words = call("suggest", {{"word", "teh"}, {"language", "en-US"}});
  EXPECT_NE(std::find(words.begin(), words.end(), "the"), words.end());
}

TEST_F(SpellCheckChannel, HoldsNobodyUpWhoTypes) {
  auto words = shell_.invoke("orvo_spell_check", "suggest", {{"word", "fillr"}, {"language", "en-US"}});
  // Right after invoke the answer must not be there yet: the caller goes on while the suggestions
  // are sought.
  EXPECT_FALSE(words.isReady());
  EXPECT_GT(resultOf(std::move(words)).size(), 0u);
}

TEST_F(SpellCheckChannel, AnIgnoredWordIsNoErrorAnyMore) {
  // Shows first that the word is unknown, or the last check would prove nothing. A left-out
  // language and a null one must lead to the same speller, since that is where the ignored word is
  // kept.
  EXPECT_EQ(call("check", {{"text", "Orvoteh"}}).size(), 1u);
  EXPECT_EQ(call("ignore", {{"word", "Orvoteh"}, {"language", nullptr}}), MethodValue());
  EXPECT_EQ(call("check", {{"text", "Orvoteh"}}).size(), 0u);
}

TEST_F(SpellCheckChannel, AnUnknownLanguageFindsNothing) {
  // The first tag is well formed but has no dictionary; the path has characters that no tag
  // contains.
  for (const char* tag : {"xx-XX", "", "../../etc/passwd"}) {
    EXPECT_EQ(call("isAvailable", {{"language", tag}}), false) << tag;
    EXPECT_EQ(call("check", {{"text", "teh"}, {"language", tag}}), MethodValue::array()) << tag;
    // Adding answers null as usual, though there is no speller to take the word.
    EXPECT_EQ(call("add", {{"word", "teh"}, {"language", tag}}), nullptr) << tag;
  }
  // With no arguments at all, the default language is asked for.
  EXPECT_EQ(call("isAvailable", nullptr), true);
}

TEST_F(SpellCheckChannel, RefusesWhatItCantAnswer) {
  // A value of the wrong type is treated like a missing one.
  EXPECT_EQ(refusal("check", {{"text", 7}}), "bad-args: check requires 'text'");
  EXPECT_EQ(refusal("suggest", MethodValue::array()), "bad-args: suggest requires 'word'");
  EXPECT_EQ(refusal("translate", {{"text", "teh"}}), "missing");
}

/// Finds one error with each corrective action.
struct ProposingSpeller : Speller {
  std::vector<SpellingError> check(const std::u16string&) override {
    // The first finding must be dropped, the second keep its text and the third lose its "x",
    // because only Replace sends one.
    return {{.start = 0, .length = 1, .action = CorrectiveAction::None},
            {1, 1, CorrectiveAction::Replace, u"é"},
            {2, 1, CorrectiveAction::Delete, u"x"}};
  }
  std::vector<std::u16string> suggest(const std::u16string&) override { return {}; }
  void add(const std::u16string&) override {}
  void ignore(const std::u16string&) override {}
};
struct ProposingFactory : SpellerFactory {
  std::unique_ptr<Speller> create(const std::u16string&) override {
    return std::make_unique<ProposingSpeller>();
  }
  std::u16string defaultLanguage() override { return u"en-US"; }
};

TEST(SpellCheckPlugin, HandsOnTheServicesOwnReplacement) {
  OrvoSpellCheckPlugin plugin([] { return std::make_unique<ProposingFactory>(); });
  MethodBytes answer;
  const auto keep = [](void* to, const uint8_t* bytes, size_t size) {
    static_cast<MethodBytes*>(to)->assign(bytes, bytes + size);
  };
  // No language is given, so the factory's default is used. The answer is complete when the call
  // returns and can be decoded at once.
  plugin.handleMethodCall({"check", {{"text", "abc"}}}, std::make_unique<MethodResult>(keep, &answer));
  EXPECT_EQ(decodeAnswer(answer).dump(),
            R"([{"start":1,"length":1,"replacement":"é"},{"start":2,"length":1}])");
}

}  // namespace
