/*
 * Runs `sentencesAbout` and `asSaid` on short made-up transcripts and compares what they return
 * with places, flags or text written out by hand. Most tests are tables: a loop sends each row
 * through one call and prints the row's request on failure. As the checks are `EXPECT_` ones, a
 * failed row doesn't keep the later ones from running. A place is an index into the transcript
 * given to that call, so sentences and expected numbers have to be changed together. The tests
 * share only the constant `kTalk` and can run in any order.
 */
#include "backend/assistant/sentence_search.h"

#include <gtest/gtest.h>

#include <numeric>

namespace {

// The order matters, since the expected places count from 0 here: the brick is 1, the sponsor 2,
// the code 3, the microphone 4. Some rows also need words to be where they are and nowhere else:
// "starter" is said in 5 and 6, and a third sentence with it would change what that row has to
// expect. Sentences 2 and 3 make up one advertisement, though only the first of them names the
// sponsor.
const QStringList kTalk = {QStringLiteral("Welcome to Kitchen Radio."),
                           QStringLiteral("It was a long winter, and the first loaf was a brick."),
                           QStringLiteral("This episode is sponsored by Flower Power."),
                           QStringLiteral("Use the code crumb at checkout."),
                           QStringLiteral("Sorry, the microphone slipped."),
                           QStringLiteral("You feed the starter twice a day."),
                           QStringLiteral("The starter does the work.")};

TEST(SentenceSearch, FindsWhatADescriptionTells) {
  // Each sentence of `kTalk` comes into question, so no row gets its answer from a narrowed
  // choice. A sentence added there needs its index here too, or it can't be found.
  const QList<qsizetype> all = {0, 1, 2, 3, 4, 5, 6};
  const struct {
    const char* description;
    // Lets the answer grow beyond the sentence that has the words, but doesn't force it to: with
    // true, "the ad for Flower Power" gives 2 and 3, while "the crumb code has expired" stays at
    // 3. With false, "the sponsor" is 2 alone.
    bool isPart;
    // In rising order, as the lists are compared element by element. Empty where nothing fits, be
    // it that the words say too little ("it's so very much") or that nobody says them ("Madrid").
    QList<qsizetype> places;
    // Finding something isn't enough for this. "the winter in Porto" still finds 1 by its winter,
    // but Porto is never said, so it isn't clear. "the brick and the microphone" finds 1 and 4,
    // which lie apart. Two places alone don't rule it out, though: "starter" gives 5 and 6 and is
    // clear.
    bool isClear;
    // Rows that leave it out expect true. It turns false where a word was only matched by a
    // similar spelling, as "sponser" for sponsor or "brisk" for brick. Such a match can still be
    // clear, so the two flags have to be checked apart. Where nothing is found it stays true.
    bool isNamed = true;
  } cases[] = {{"the mic slips", true, {4}, true},
               {"the apology", true, {4}, true},
               {"the ad for Flower Power", true, {2, 3}, true},  // all of it
               {"the sponsor", false, {2}, true},                // the one that names him
               {"the sponser", true, {2, 3}, true, false},
               {"the brisk", false, {1}, true, false},
               {"the cello", true, {0}, true, false},  // no greeting
               {"the crumb code has expired", true, {3}, true},
               {"the winter in Porto", true, {1}, false},
               {"the brick and the microphone", true, {1, 4}, false},
               {"feed your starter twice each day", false, {5}, true},  // from memory
               {"starter", false, {5, 6}, true},
               {"it's so very much", true, {}, false},
               {"Madrid", true, {}, false}};
  // The names are bound by position, so they have to follow the order of the fields in the struct
  // above.
  for (const auto& [description, isPart, places, isClear, isNamed] : cases) {
    // No speakers are passed here, so the ad in this table has to end by its words alone.
    const SentencesAbout about = sentencesAbout(QString::fromUtf8(description), isPart, kTalk, all);
    EXPECT_EQ(about.places, places) << description;
    EXPECT_EQ(about.isClear, isClear) << description;
    EXPECT_EQ(about.isNamed, isNamed) << description;
  }
}

TEST(SentenceSearch, TakesAnAdWhole) {
  // The request below is just "ad", and none of these sentences has that word. They have to be
  // known as an advertisement by how they talk, from who pays for the show to the ten euros off.
  const QStringList ad = {QStringLiteral("Tidewater and friends pay for this show."),
                          QStringLiteral("They make varnish that lasts."),
                          QStringLiteral("My boat has had it since May."),
                          QStringLiteral("You get ten euros off.")};
  // Sentences to put behind the ad: one that could still belong to it, one that turns to somebody
  // else, and one that just goes on with the talk.
  const QString more = QStringLiteral("I like the smell."), question = QStringLiteral("Who wants tea?"),
                story = QStringLiteral("We sailed on.");
  // Each row ends the ad in another way. A question ends it at 4 even though Ann asks it. With Bob
  // coming next, Ann's remark before him still counts, which makes 5. Where Ann is the only
  // speaker, no change of voice can tell the end, so it stays at 4. A spoken return to the show
  // carries it over three plain sentences to 8, with the returning sentence included.
  const struct {
    // Both lists need the same length, one speaker for each sentence behind the ad. The four
    // sentences of the ad get theirs in the call below.
    QStringList behind, speakers;
    // One past the last place, which is also how many sentences are expected, as the ad starts at
    // 0: 5 stands for the places 0 to 4.
    qsizetype end;
  } cases[] = {
      {{question}, {"Ann"}, 4},
      {{more, question}, {"Ann", "Bob"}, 5},  // What is left of her turn
      {{more, story, story, story, story}, {"Ann", "Ann", "Ann", "Ann", "Ann"}, 4},  // She is alone.
      {{story, story, story, QStringLiteral("And now back to Bob.")}, {"Ann", "Ann", "Ann", "Ann"}, 8}};
  for (const auto& [behind, speakers, end] : cases) {
    // The length differs from row to row: with two sentences behind the four of the ad it is 6. At
    // this point the elements are all 0 and no places yet.
    QList<qsizetype> all(ad.size() + behind.size());
    // Turns the zeros into 0, 1, 2 and so on. The list serves twice, as the places that come into
    // question and, cut off at `end`, as the expected answer.
    std::iota(all.begin(), all.end(), 0);
    // Text and speakers are joined in the same order, ad first, so that one index means the same
    // sentence in both. Only the places are compared, and whether the answer is clear is left open
    // here.
    EXPECT_EQ(sentencesAbout(QStringLiteral("ad"), true, ad + behind, all,
                             QStringList{"Ann", "Ann", "Ann", "Ann"} + speakers)
                  .places,
              all.first(end))
        << behind.join(u' ').toStdString();
  }
}

TEST(SentenceSearch, KnowsAPassageByWhatItIs) {
  // The sentences are chosen to be mistaken for one another. The first has numbers that are
  // neither a phone number nor a price, and the fourth shares "boats" with the address but must
  // not turn up for any name below.
  const QStringList talk = {QStringLiteral("In 2019 I had 300 boats."), QStringLiteral("Call 020 771 82."),
                            QStringLiteral("Or write to ann at boats dot org."),
                            QStringLiteral("Our code is boats."), QStringLiteral("Each costs €40.")};
  // None of these names is said in the talk, so the form of what is said has to decide: a row of
  // digits, an "at" with a "dot", an amount with a currency. The third sentence answers to two
  // names, since the address spelled out in it also has a domain.
  const std::pair<const char*, QList<qsizetype>> cases[] = {
      {"phone number", {1}}, {"email address", {2}}, {"website", {2}}, {"price", {4}}};
  for (const auto& [name, places] : cases) {
    const SentencesAbout about = sentencesAbout(QString::fromLatin1(name), true, talk, {0, 1, 2, 3, 4});
    EXPECT_EQ(about.places, places) << name;
    EXPECT_TRUE(about.isClear) << name;
  }
  // Both kinds share one sentence here. Whoever asks for the phone number doesn't mean the email
  // address as well, so the whole sentence can't be the clear answer to either name.
  const QStringList both = {QStringLiteral("Write to ann at boats dot org, or call 020 771 82.")};
  // Only the flag is checked, and which places come back is left open.
  for (const char* const name : {"phone number", "email address"})
    EXPECT_FALSE(sentencesAbout(QString::fromLatin1(name), true, both, {0}).isClear) << "not the other one";
}

TEST(SentenceSearch, PutsASlipRightWhereOneWordIsMeant) {
  // One doubtful word empties the whole result: "micorphone" alone could be put right, as the next
  // check shows, but "thw" can't. A half-corrected text is never expected back.
  EXPECT_EQ(asSaid(QStringLiteral("thw micorphone"), kTalk), QString()) << "it may be any short word";
  // Words that are said, such as "the", stay as they are, and only the misspelled one is exchanged
  // for the word from the talk.
  EXPECT_EQ(asSaid(QStringLiteral("the micorphone"), kTalk), QStringLiteral("the microphone"));
  // Nothing in the talk is spelled nearly like it, so there is no word to put in its place.
  // `QString()` equals any empty string, so this doesn't tell a null one from an empty one.
  EXPECT_EQ(asSaid(QStringLiteral("banana"), kTalk), QString());
}

}  // namespace
