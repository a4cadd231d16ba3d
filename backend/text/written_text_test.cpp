#include "backend/text/written_text.h"

#include <gtest/gtest.h>

namespace {

/// Words as they are said one after the other. "/" is a pause, "|" a cut, and "»" begins another speaker's
/// turn.
std::string writtenOf(const char* heard) {
  QList<SpokenWord> words;
  std::vector<qsizetype> cuts;
  qint64 time = 0;
  int speaker = 0;
  for (const QString& text : QString::fromUtf8(heard).split(u' ')) {
    if (text == u"/")
      time += 500;
    else if (text == u"|")
      cuts.push_back(words.size());
    else if (text == u"»")
      speaker = 1 - speaker;
    else
      words.append({text, time, time + 200, speaker}), time += 220;
  }
  QStringList texts;
  qint64 end = 0;
  for (const SpokenWord& word : writtenText(words, cuts)) {
    EXPECT_FALSE(word.text.contains(u' '));
    EXPECT_GE(word.start, end);
    end = word.end;
    texts += word.text;
  }
  EXPECT_EQ(end, words.last().end) << "a number reaches over all of its words";
  return texts.join(u' ').toStdString();
}

}  // namespace

TEST(WrittenText, ReadsAsOneHandWroteIt) {
  const struct {
    const char *heard, *written;
  } cases[] = {
      // Where a sentence ends, and where it only was heard in two parts.
      {"It sank. / we swam on, / And on. / almost. | Home by / | The sea.",
       "It sank. We swam on. And on. Almost. Home by the sea."},
      {"The one of. | Them that I know. / Do you / | Yes", "The one of them that I know. Do you? Yes."},
      {"My name is... Flodor. / Well... / You know | Flodor, / | And Paris",
       "My name is Flodor. Well. You know Flodor, and Paris."},
      {"\"'Can you see?' \"'No,' he said. goin' Home? the boys' dog",
       "Can you see? No, he said. Goin' Home? The boys' dog."},
      {"Well, I saw you. There, Mr. Poe / I know", "Well, I saw you. There, Mr Poe I know."},
      {"He / He / He / came. / Popular Popular songs", "He he he came. Popular popular songs."},
      {"So / uh The end. uh The uh sea", "So uh the end. Uh The uh sea."},
      {"Just a moment, Oh, she's there, / Once I have it, Wow",
       "Just a moment, oh, she's there. Once I have it, wow."},
      // A full stop says nothing else.
      {"Dr. Smith and mr. Brown met at 11 a.m. in the U.S. Army",
       "Dr Smith and Mr Brown met at 11 am in the US Army."},
      {"Ok, to-night i think i'm in london — on monday", "Okay, tonight I think I'm in London, on Monday."},
      {"The PBX is on. | Pbx is my iPhone", "The PBX is on. PBX is my iPhone."},
      // Numbers
      {"We had thirty two cats, 3 dogs, 30 and one hundred and five bees",
       "We had 32 cats, three dogs, 30 and 105 bees."},
      {"Two hundred came. in nineteen eighty four and two thousand and eight, a hundred",
       "200 came. In 1984 and 2008, a hundred."},
      {"On the twenty-first of may twelve thousand paid 15 percent or ten dollars. 2 paid $5.",
       "On the 21st of may 12,000 paid 15% or $10. Two paid $5."},
      {"from one hundred to two hundred and three thousand of ten, twenty uh thirty",
       "From 100 to 203,000 of 10, 20 uh 30."},
      {"two hundred and fifty thousand dollars", "$250,000."},
      {"say twenty. | five", "Say 25."},
      {"between thirteen and nineteen", "Between 13 and 19."},
      {"in use until eighteen, ninety nine, seventeen years in fifteen, twenty rooms of nineteen forty, two",
       "In use until 1899, 17 years in 15, 20 rooms of 1940, two."},
  };
  for (const auto& [heard, written] : cases) EXPECT_EQ(writtenOf(heard), written) << heard;
}

TEST(WrittenText, ATurnEndsWithItsSentence) {
  const auto turnsOf = [](const std::vector<int>& speakers) {
    const QStringList texts = {"So", "it", "is.", "You", "look", "very", "nice.", "Thank", "you."};
    QList<SpokenWord> words;
    for (qsizetype i = 0; i < texts.size(); i++)
      words.append({texts[i], i * 300, i * 300 + 300, speakers[size_t(i)]});
    std::vector<int> turns;
    for (const SpokenWord& word : writtenText(words)) turns.push_back(word.speaker);
    return turns;
  };
  const std::vector<int> right = {0, 0, 0, 1, 1, 1, 1, 0, 0};
  EXPECT_EQ(turnsOf({0, 0, 0, 0, 0, 1, 1, 0, 0}), (std::vector{0, 0, 0, 0, 0, 1, 1, 0, 0}))
      << "nobody says most of it";
  EXPECT_EQ(turnsOf({0, 0, 0, 0, 1, 1, 1, 0, 0}), right);
  EXPECT_EQ(turnsOf({0, 0, 0, 1, 1, 1, 0, 0, 0}), right);
  EXPECT_EQ(turnsOf(right), right);
}

TEST(WrittenText, PausesTellTheSentencesWhereNoSignsWereHeard) {
  EXPECT_EQ(writtenOf("the bees leave / | in may and / they come back / » really / » yes i"),
            "The bees leave. In may and they come back. Really. Yes I.");
  const std::string many =
      " and so it goes on and on with words and more of them than anybody says at once who has to breathe";
  EXPECT_EQ(writtenOf(("It began." + many + " / then it stopped / and / It was good, / for us.").c_str()),
            "It began. And" + many.substr(4) + ". Then it stopped. And it was good, for us.");
}
