#include "backend/assistant/sentence_search.h"

#include <gtest/gtest.h>

namespace {

const QStringList kTalk = {QStringLiteral("Welcome to Kitchen Radio."),
                           QStringLiteral("It was a long winter, and the first loaf was a brick."),
                           QStringLiteral("This episode is sponsored by Flower Power."),
                           QStringLiteral("Use the code crumb at checkout."),
                           QStringLiteral("Sorry, the microphone slipped."),
                           QStringLiteral("You feed the starter twice a day."),
                           QStringLiteral("The starter does the work.")};

TEST(SentenceSearch, KnowsAPassageByItsSound) {
  const QStringList talk = {QStringLiteral("In 2019 I had 300 boats."), QStringLiteral("Call 020 771 82."),
                            QStringLiteral("Or write to ann at boats dot org."),
                            QStringLiteral("Our code is boats."), QStringLiteral("Each costs €40.")};
  const std::pair<const char*, qsizetype> cases[] = {
      {"phone number", 1}, {"email address", 2}, {"website", 2}, {"price", 4}};
  for (const auto& [name, place] : cases)
    for (qsizetype at = 0; at < talk.size(); ++at)
      EXPECT_EQ(talk[at].contains(soundOfKind(QString::fromLatin1(name))), at == place) << name << at;
}

TEST(SentenceSearch, PutsASlipRightWhereOneWordIsMeant) {
  EXPECT_EQ(asSaid(QStringLiteral("thw micorphone"), kTalk), QString()) << "it may be any short word";
  EXPECT_EQ(asSaid(QStringLiteral("the micorphone"), kTalk), QStringLiteral("the microphone"));
  EXPECT_EQ(asSaid(QStringLiteral("banana"), kTalk), QString());
}

}  // namespace
