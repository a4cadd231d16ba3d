/*
 * Runs the client and the service against a function that stands in for the plug-in. It replies
 * from answers by method name: a method without an entry counts as a missing plug-in, and the
 * value "refused" as a refusal. Calls are noted in calls before they are answered, so a test can
 * tell what was asked from what was remembered.
 */
#include <gtest/gtest.h>

#include "packages/orvo_spell_check/orvo_spell_check_service.h"
#include "testing/result_of.h"

namespace {

struct SpellCheck : testing::Test {
  std::map<std::string, MethodValue> answers;
  QStringList calls;
  OrvoSpellCheck client{[this](std::string method, MethodValue arguments) -> Task<MethodValue> {
    calls << QString::fromStdString(method + ' ' + arguments.dump());
    if (!answers.contains(method)) throw MissingPluginError("none");
    if (answers[method] == "refused") throw MethodError("bad-args", "no");
    co_return MethodValue(answers[method]);
  }};
  // Declared after the client, since the service keeps a reference to it.
  std::shared_ptr<OrvoSpellCheckService> service = std::make_shared<OrvoSpellCheckService>(client);

  auto fetch(const QString& text) {
    return resultOf(service->fetchSpellCheckSuggestions(QLocale("en_US"), text));
  }
};

}  // namespace

TEST_F(SpellCheck, WithoutThePluginNothingIsMisspelt) {
  EXPECT_EQ(fetch("teh"), std::nullopt);
  EXPECT_TRUE(resultOf(client.check("teh")).isEmpty());
  EXPECT_TRUE(resultOf(client.suggest("teh")).isEmpty());
}

TEST_F(SpellCheck, SuggestsForEveryMisspeltStretchInsideTheText) {
  answers = {{"isAvailable", true},
             {"check",
              {{{"start", 0}, {"length", 3}},
               {{"start", 4}, {"length", 90}, {"replacement", "cat"}},
               {{"start", 50}, {"length", 2}},
               "odd"}},
             {"suggest", {"the", "tea", "ten", "eh", "te", "he"}}};
  // The second entry would end at 94 and is cut to 7. The one at 50 lies outside and "odd" isn't
  // an object, so both are dropped. Of six suggestions five stay.
  const QList<SuggestionSpan> spans = {{0, 3, {"the", "tea", "ten", "eh", "te"}}, {4, 7, {"cat"}}};
  EXPECT_EQ(fetch("teh kat"), spans);
  EXPECT_EQ(fetch("teh kat"), spans);
  EXPECT_EQ(fetch("teh dog"), spans);
  // Three fetches but two texts: the repeated one comes from memory. The word "teh" is looked up
  // once for both texts.
  EXPECT_EQ(calls.filter("check").size(), 2);
  EXPECT_EQ(calls.filter("suggest").size(), 1);
  EXPECT_EQ(calls.first(), R"(isAvailable {"language":"en-US"})");
}

TEST_F(SpellCheck, ARefusalHoldsUpNothingAndIsNotRemembered) {
  answers = {{"isAvailable", true}, {"check", "refused"}};
  EXPECT_THROW(fetch("teh"), MethodError);
  // The same text must now succeed, so the refusal has neither blocked the queue nor been stored.
  answers["check"] = MethodValue::array();
  EXPECT_EQ(fetch("teh"), QList<SuggestionSpan>());
}
