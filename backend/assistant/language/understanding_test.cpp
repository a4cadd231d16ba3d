/*
 * Checks what requests in plain English turn into: a plan that can be carried out, a question with
 * buttons, or a refusal. Most tests walk a table of requests, pass each one to understand() with a
 * KnownRecording, and look at the steps of the plan, its label or the buttons. Follow-ups are
 * tested by storing an earlier plan in recording.last, where hasChanged tells whether that edit
 * took effect. No test carries out a plan, so what is compared is what was understood, and nothing
 * of the recording itself. The tests share only the constant kTalk and copy it where they need to
 * change something.
 */
#include "backend/assistant/language/understanding.h"

#include <gtest/gtest.h>

#include <random>

#include "backend/assistant/language/labels.h"
#include "backend/assistant/language/wishes.h"
#include "testing/print_text.h"

namespace {

// "Ann Lee" has two words, so that a first name and a surname can be told apart, and "Bob" has
// just one. No composition is set as open here, and nothing is said, selected or waiting: a test
// that needs one of these sets it on its own copy.
const KnownRecording kTalk = {.speakers = {"Ann Lee", "Bob", "Speaker 3"},
                              .compositions = {"Original", "Draft"}};

/// Whatever somebody sends, the service goes on, and soon: requests of a usual length, and as long as they
/// may be. Others with --gtest_random_seed.
TEST(Understanding, EndsForAnyText) {
  // A seed gives the same texts again, so a failure can be repeated, though only with the same
  // standard library: how uniform_int_distribution draws its numbers isn't laid down by the
  // standard.
  std::mt19937 random(58 + testing::UnitTest::GetInstance()->random_seed());
  // Both ends are included. So upTo(9) == 0 holds once in ten draws, and an index into a list
  // needs size() - 1.
  const auto upTo = [&](qsizetype most) { return std::uniform_int_distribution<qsizetype>(0, most)(random); };
  const QStringList catalog = actionCatalog(),
                    phrases =
                        QStringLiteral(
                            "remove cut keep move replace with turn up down louder by to over after before "
                            "sentence pause pauses music noise all only not everything undo version called")
                            .split(u' '),
                    others = {",",    ".",   "?",     "\"",           "'",     "-3 dB",   "2 seconds",
                              "0:30", "and", "Bob",   "his",          "Ann's", "it",      "every",
                              "50%",  "the", "first", "\"you know\"", "but",   "x\u0301", "\n"};
  for (int round = 0; round < 3000; ++round) {
    QString text;
    // That makes 30 of the 3000 rounds: 0, 100, 200 and so on up to 2900.
    const bool isLong = round % 100 == 0;
    // A long text grows to at least 2200 characters and so ends up beyond the limit. For the
    // others a new length is drawn before each word, which keeps most of them well below 120, and
    // a 0 in the first draw leaves the text empty.
    while (text.size() < (isLong ? kLongestRequest + 200 : upTo(120))) {
      // One word in ten is a whole request from the catalog. Of the remaining nine, a quarter come
      // from the others, which is 22.5% of all, and 67.5% are from the phrases.
      const QStringList& words = upTo(9) == 0 ? catalog : upTo(3) == 0 ? others : phrases;
      // Once in ten times the space is left out, and two words run into one.
      text += words[upTo(words.size() - 1)] + (upTo(9) == 0 ? QString() : QStringLiteral(" "));
      // Any UTF-16 unit may turn up here, also a null character or half of a surrogate pair, which
      // is no valid text by itself.
      if (upTo(19) == 0) text += QChar(char16_t(upTo(0xffff)));
    }
    // Adds the generated text to the message of a failed check, since it can't be read from the
    // source.
    SCOPED_TRACE(text.toStdString());
    // One round in three knows no names at all. The others have speakers and compositions, so that
    // names in the text can be matched.
    KnownRecording recording = upTo(2) == 0 ? KnownRecording() : kTalk;
    recording.hasSelection = upTo(1) == 0;
    recording.waitingEdits = int(upTo(1));
    const Understanding first = understand(text, recording);
    if (const Plan* const plan = std::get_if<Plan>(&first)) {
      // A plan has to do something: it has a step, or it takes back an earlier edit. With neither,
      // the request would count as understood and yet nothing would happen.
      EXPECT_FALSE(plan->steps.isEmpty() && plan->takenBack == 0);
      // From here on the two requests below are follow-ups, read as if this plan had been carried
      // out. Without a plan they are read with no earlier edit.
      recording.last = {.plan = *plan, .hasChanged = true};
    }
    // The result is not looked at, only that the call returns. A known request with up to 40
    // characters of noise behind it gets further into the reading than noise alone.
    understand(catalog[upTo(catalog.size() - 1)] + u' ' + text.left(upTo(40)), recording);
    understand(QStringLiteral("a bit more"), recording);
  }
  // Each mark is repeated 1000 times. The quotation mark gives 1000 characters, and "((", "1 " and
  // the last one, four bytes in UTF-8 but two units in UTF-16, give exactly 2000 and are still
  // read. The longer marks, such as "and " with 4000, go beyond the limit.
  for (const char* const mark : {"'a ", "\"", "((", "and ", "Bob's ", "1 ", "not ", "\xf0\x9f\x8e\x99"})
    understand(QString::fromUtf8(mark).repeated(kLongestRequest / 2), kTalk);
}

/// And each of them does the same, whatever was asked for before.
TEST(Understanding, KnowsWhatItOffers) {
  const QStringList all = actionCatalog();
  for (const QString& text : all) {
    const Understanding understanding = understand(text, kTalk);
    const Plan* const plan = std::get_if<Plan>(&understanding);
    const Question* const question = std::get_if<Question>(&understanding);
    // An offered request may lack a piece, such as the new name of a speaker. Then it gives a
    // question with completed set, which waits for that piece, and not a plan.
    EXPECT_TRUE(plan || (question && question->completed)) << text.toStdString();
    // Pairs each request with all requests of the catalog, itself included, so the work grows with
    // the square of its size. A request that only leads to a question has no steps to compare and
    // gets an empty list.
    for (const QString& before : plan ? all : QStringList()) {
      const Understanding other = understand(before, kTalk);
      // A request that needs completing has no plan that could have been carried out before, and
      // std::get below would throw.
      if (!isUnderstood(other)) continue;
      KnownRecording recording = kTalk;
      recording.last = {.plan = std::get<Plan>(other), .hasChanged = true};
      const Understanding behind = understand(text, recording);
      // Only the steps are compared. Whether the earlier edit is taken back as well may differ, so
      // takenBack is left out.
      EXPECT_TRUE(isUnderstood(behind) && std::get<Plan>(behind).steps == plan->steps)
          << text.toStdString() << ", behind " << before.toStdString();
    }
  }
}

/// What was asked for, and not done, leaves an older edit behind.
TEST(Understanding, TakesBackOnlyWhatWasDone) {
  // The second request of each pair only makes sense by the first: "normal speed" undoes the 10%,
  // and "them" are the pauses that were shortened.
  const std::pair<const char*, const char*> cases[] = {
      {"make Bob 10% faster", "back to normal speed"},
      {"shorten pauses longer than a second to half a second", "make them 0.3 seconds"}};
  for (const auto& [before, then] : cases) {
    for (const bool isDone : {true, false}) {
      KnownRecording recording = kTalk;
      // The first request has to give a plan, because std::get throws for a question or a refusal.
      // The plan is the same in both rounds, and only hasChanged differs.
      recording.last = {.plan = std::get<Plan>(understand(before, kTalk)), .hasChanged = isDone};
      const Understanding understanding = understand(then, recording);
      const Plan* const plan = std::get_if<Plan>(&understanding);
      // If the edit was done, there must be a plan that takes it back. If it wasn't, both no plan
      // and a plan that takes nothing back will pass.
      EXPECT_EQ(plan && plan->takenBack > 0, isDone) << then;
    }
  }
}

/// A name is one where it is said: whole, or by a word that nothing else is called.
TEST(Understanding, MeansNobodyWhoIsntNamed) {
  // The names hold everyday words on purpose: "The" and "Will" also stand in requests that mean
  // nobody. Both compositions share the word "Composition", which therefore can't tell one from
  // the other.
  const KnownRecording recording = {.speakers = {"The Host", "Edith Marsh", "Will"},
                                    .compositions = {"Composition 1", "Composition 2"},
                                    .openComposition = "Composition 2"};
  const std::pair<const char*, const char*> cases[] = {{"delete the last sentence", ""},
                                                       {"delete the host's last sentence", "The Host"},
                                                       {"delete Edith's last sentence", "Edith Marsh"},
                                                       {"will you delete the last sentence", ""}};
  for (const auto& [text, speaker] : cases) {
    const Understanding understanding = understand(QString::fromLatin1(text), recording);
    const Plan* const plan = std::get_if<Plan>(&understanding);
    // ASSERT and not EXPECT: the next line reads the first place of the first step, which must
    // exist.
    ASSERT_TRUE(plan && plan->steps.size() == 1 && plan->steps[0].places.size() == 1) << text;
    EXPECT_EQ(plan->steps[0].places[0].target.speaker, speaker) << text;
  }
  // "Composition" fits two names, but "this" points to the one that is open. A step for each would
  // copy both.
  const Understanding copy = understand(QStringLiteral("copy this composition"), recording);
  ASSERT_TRUE(isUnderstood(copy));
  EXPECT_EQ(std::get<Plan>(copy).steps.size(), 1) << "the open one";
  const Understanding louder = understand(QStringLiteral("Make the first speaker louder"), recording);
  ASSERT_TRUE(isUnderstood(louder));
  // "First" goes by the order of the speakers in the recording, not by a name that contains the
  // word.
  EXPECT_EQ(std::get<Plan>(louder).steps[0].speaker, "The Host");
}

/// What a request quotes changes nothing in what it asks for: whatever the words are, with quotation marks or
/// without, and whatever is said around it.
TEST(Understanding, TakesWordsForWhatIsSaidThere) {
  KnownRecording recording = kTalk;
  // Plain words in lower case without punctuation, with a space at both ends. It lets a phrase be
  // found without quotation marks, as in the third case, where "half of" belongs to the phrase and
  // is no amount.
  recording.said = QStringLiteral(" the parrot ate half of the brochure so we kept the parrot ");
  // The second value is the text that shall be found, and nullptr stands for a request that must
  // not become a plan. With "instead of" the order is turned around: in "write thirteenth instead
  // of 13th" the text to look for is "13th", which comes last.
  const std::pair<const char*, const char*> cases[] = {
      {"remove the word squalid", "squalid"},
      {"delete the word forest please", "forest"},
      {"cut the parrot ate half of the brochure", "the parrot ate half of the brochure"},
      {"My aunt listens to this every week, so take out \"honey\".", "honey"},
      {"Cut \"honey\", or people will laugh at us.", "honey"},
      {"He always says \"honey\", please cut it", "honey"},
      {"replace father with mother", "father"},
      {"replace window with door", "window"},
      {"change tuesday to wednesday", "tuesday"},
      {"write thirteenth instead of 13th", "13th"},
      {"we replaced window with door last week", nullptr},
      {"replace window with door sometimes", nullptr},
      {"should I replace window with door?", nullptr},
      {"Cut \"honey\". No, wait, leave it.", nullptr},
      {"Something rustles after \"honey\", cut it", nullptr}};
  for (const auto& [text, words] : cases) {
    const Understanding understanding = understand(QString::fromLatin1(text), recording);
    const Plan* const plan = std::get_if<Plan>(&understanding);
    ASSERT_EQ(plan != nullptr, words != nullptr) << text;
    // With nullptr there must be no plan, as was just checked, and so there are no steps to look
    // at.
    if (!plan) continue;
    ASSERT_EQ(plan->steps.size(), 1) << text;
    const Step& step = plan->steps[0];
    // A replacement must have exactly two arguments, so anything further that was read into the
    // request fails here. Otherwise it has to be a deletion. If that has no place, value(0) gives
    // an empty one, and the comparison fails without reading beyond the list.
    EXPECT_TRUE(step.is("replace_text") ? step.arguments["target_text"] == words && step.arguments.size() == 2
                                        : step.deletes() && step.places.value(0).target.text == words)
        << text;
  }
}

/// What goes the other way is another wish.
TEST(Understanding, GoesTheWayThatIsSaid) {
  // What the change is counted in depends on the tool: decibels for the noise level, milliseconds
  // for a pause. "Two seconds shorter" is therefore -2000. Less noise reduction lets more noise
  // through, which is why "less" gives +3 there and "more" gives -3.
  constexpr struct {
    const char *text, *tool;
    double change;
  } kCases[] = {{"take some of the bass out", "set_velmor", -10},
                {"more bass please", "set_velmor", 10},
                {"bring the background noise up by 3 dB", "set_background_noise_level", 3},
                {"bring the background noise down by 3 dB", "set_background_noise_level", -3},
                {"less noise reduction please", "set_background_noise_level", 3},
                {"more noise reduction please", "set_background_noise_level", -3},
                {"the pause after \"winter\" could be two seconds shorter", "resize_pause", -2000},
                {"play this back faster", "set_playback_speed", 0.25},
                {"People at the back can't hear. Turn the player volume up.", "set_player_volume", 10},
                {"turn the breaths off completely", "treat_breaths", 0},
                {"turn on word volume correction", "set_word_volume_correction", 0}};
  for (const auto& [text, tool, change] : kCases) {
    const Understanding understanding = understand(QString::fromLatin1(text), kTalk);
    const Plan* const plan = std::get_if<Plan>(&understanding);
    ASSERT_TRUE(plan) << text;
    EXPECT_TRUE(plan->steps[0].is(tool)) << text;
    // Compared without a tolerance, which works because whole numbers and 0.25 have an exact value
    // as a double.
    EXPECT_EQ(plan->steps[0].change, change) << text;
    // A step without "enabled" counts as switched on, so only an explicit false fails. "Turn the
    // breaths off" must not be taken for switching the treatment of breaths off.
    EXPECT_TRUE(plan->steps[0].arguments.value("enabled", true)) << text;
  }
  // The level now, the request, and the level that shall follow. "Too strong" leads from strong to
  // light, not to medium, from light to off, and leaves off as it is. "More" leads from light to
  // medium. Who wants the breaths back gets off, even from strong.
  constexpr std::tuple<const char*, const char*, const char*> kBreaths[] = {
      {"off", "the breath reduction is too strong", "off"},
      {"light", "the breath reduction is too strong", "off"},
      {"strong", "the breath reduction is too strong", "light"},
      {"light", "more breath reduction", "medium"},
      {"strong", "bring the breaths back", "off"}};
  for (const auto& [now, text, level] : kBreaths) {
    KnownRecording recording = kTalk;
    recording.breathReduction = QString::fromLatin1(now);
    const Understanding understanding = understand(QString::fromLatin1(text), recording);
    ASSERT_TRUE(isUnderstood(understanding)) << text;
    // If the step names no level, the empty default is compared and the check fails, instead of an
    // exception for a missing key.
    EXPECT_EQ(std::get<Plan>(understanding).steps[0].arguments.value("level", ""), level) << text << now;
  }
}

/// "Half of the pauses" tells which, and "by half" how much.
TEST(Understanding, TakesNoPartForAll) {
  // True where a plan must come out. The same 6 dB are fine as a change within the first minute,
  // "down by 6 dB", but not as a level to reach there, "to -6 dB".
  constexpr std::pair<const char*, bool> kCases[] = {{"shorten half of the pauses", false},
                                                     {"shorten a quarter of my pauses", false},
                                                     {"shorten two thirds of the pauses", false},
                                                     {"shorten 10% of the long pauses", false},
                                                     {"shorten most of the pauses", false},
                                                     {"reduce some of the breaths", false},
                                                     {"remove most breaths", false},
                                                     {"cut nothing from Bob", false},
                                                     {"set Bob to -6 dB in the first minute", false},
                                                     {"turn Bob down by 6 dB in the first minute", true},
                                                     {"shorten the pauses by half", true},
                                                     {"cut the pauses in half", true},
                                                     {"reduce the noise by half", true},
                                                     {"take some of the bass out", true}};
  for (const auto& [text, isEdit] : kCases)
    EXPECT_EQ(isUnderstood(understand(QString::fromLatin1(text), kTalk)), isEdit) << text;
}

/// Wherever a part is named, and however, the rest is asked for there, and not everywhere.
TEST(Understanding, KeepsToThePartThatIsNamed) {
  // The label tells the whole plan in words, so these cases also pin the amounts that are used
  // when none is said: 3 dB for louder or quieter, and pauses over 1 s cut to 0.5 s. "The first
  // half minute" becomes the first 30 s. In quotation marks "the ad's last line" is text to find,
  // not a part of the recording. With nullptr no plan may come out: to keep the last sentence
  // contradicts deleting everything after "winter".
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"remove \"and\" in the sentence about bread", "Delete \"and\" in the sentence about \"bread\""},
      {"turn down Bob between 0:20 and 0:40", "Turn everything Bob says in 0:20 to 0:40 down by 3 dB"},
      {"delete the last 4 seconds of Bob's answer about tools",
       "Delete the last 4 s in Bob's answer about \"tools\""},
      {"shorten the pauses between 0:20 and 0:25", "Shorten pauses over 1 s to 0.5 s in 0:20 to 0:25"},
      {"move the last sentence before the first", "Move the last sentence before the first sentence"},
      {"The first half minute drags a bit, shorten the pauses there.",
       "Shorten pauses over 1 s to 0.5 s in the first 30 s"},
      {"make the intro louder", "Turn the intro up by 3 dB"},
      {"turn Ann and Bob down by 3 dB in the first minute",
       "Turn everything Bob says in the first 60 s down by 3 dB"},
      {"remove every sentence about bread", "Delete the sentences about \"bread\""},
      {"delete \"the ad's last line\"", "Delete \"the ad's last line\""},
      {"I want no pause before \"winter\"", nullptr},
      {"Cut everything before the question about beginners.",
       "Delete everything before the question about \"beginners\""},
      {"delete everything after \"winter\" but keep the last sentence", nullptr}};
  for (const auto& [text, label] : kCases) {
    const Understanding understanding = understand(QString::fromLatin1(text), kTalk);
    const Plan* const plan = std::get_if<Plan>(&understanding);
    // fromLatin1(nullptr) gives a null string, which equals the empty one that stands for no plan.
    // One comparison thus covers both kinds of cases.
    EXPECT_EQ(plan ? labelOf(*plan) : QString(), QString::fromLatin1(label)) << text;
  }
}

/// One verb goes for all that is named, and who gets less than that is told what is left out.
TEST(Understanding, DoesAllThatOneVerbGoesFor) {
  // The number is that of the steps, one for each thing that is named. The last case has a comma
  // and an "and" between its parts and needs three.
  constexpr std::pair<const char*, int> kCases[] = {
      {"cut the question about the tip and the answer", 2},
      {"cut the part about the winter and the part about the brick", 2},
      {"take out the last question and its answer", 2},
      {"cut the ad, the last sentence and the part about the brick", 3}};
  for (const auto& [text, count] : kCases) {
    const Understanding understanding = understand(QString::fromLatin1(text), kTalk);
    ASSERT_TRUE(isUnderstood(understanding)) << text;
    EXPECT_EQ(std::get<Plan>(understanding).steps.size(), count) << text;
  }
  // No speaker is called Tom, so there must be a question and not a plan that drops the name in
  // silence.
  const Understanding tom = understand(QStringLiteral("Make Tom a bit louder."), kTalk);
  const Question* const question = std::get_if<Question>(&tom);
  ASSERT_TRUE(question);
  EXPECT_EQ(question->prompt, "I don't know what to do about “Tom”. Shall I do the rest?");
}

/// "What does it cost?": whatever is said about that
TEST(Understanding, ReadsWhatIsAskedFor) {
  KnownRecording recording = kTalk;
  // The recording has "tickets" and the question "ticket", so the plural has to be found as well.
  recording.said = QStringLiteral(" the tickets were 89 euros ");
  const Understanding price = understand(QStringLiteral("What does a ticket cost?"), recording);
  ASSERT_TRUE(isUnderstood(price));
  // The answer is a step that shows lines of the transcript, and edits nothing.
  EXPECT_EQ(std::get<Plan>(price).steps.value(0).tool, "transcript_lines");
  // Nothing is said about a bus, and so there is no line to show.
  EXPECT_FALSE(isUnderstood(understand(QStringLiteral("What does a bus cost?"), recording)));
}

/// "Not this, but that": only the one is left alone.
TEST(Understanding, LeavesAloneOnlyWhatIsNamedSo) {
  // The request before, the request itself, and the label of its plan. A first nullptr means that
  // nothing was asked before, a last one that no plan may come out. Labels that end in "instead"
  // are corrections: the pause of 2 seconds becomes "a pause of 1 s after the ad instead". Without
  // that word the edit before stays and a new one follows, as with "loaf" and "bread".
  constexpr std::tuple<const char*, const char*, const char*> kCases[] = {
      {nullptr, "Never mind the ad, turn Bob up", "Turn Bob up by 3 dB"},
      {nullptr, "Don't make Ann louder, make Bob quieter", "Turn Bob down by 3 dB"},
      {"replace \"four thousand\" with \"five thousand\"", "sorry, I meant six thousand",
       "Replace \"four thousand\" with \"six thousand\" instead"},
      {"remove the filler words", "No, not the \"you know\"s, just the ums",
       "Remove filler words: \"um\" instead"},
      {"replace \"brick\" with \"stone\"", "no, \"rock\"", "Replace \"brick\" with \"rock\" instead"},
      {"delete the last sentence", "Her name is Ann Lee, not \"Anne\"", nullptr},
      {"delete the last sentence", "and Ann too", nullptr},
      {"remove the filler words", "keep the ums", nullptr},
      // What is told beside it holds what is meant, and asks for nothing itself.
      {nullptr, "The ad has nothing to do with bread, so please cut it.", "Delete the ad"},
      {nullptr, "Bob is quieter than Ann. Turn him up.", "Turn Bob up by 3 dB"},
      {nullptr, "Between 0:10 and 0:20 I'm on the phone. Cut that.", "Delete 0:10 to 0:20"},
      {nullptr, "The tip about the scale is too long, cut the last sentence.", nullptr},
      {nullptr, "Something beeps after \"tea\". Cut it.", nullptr},
      {nullptr, "After \"tea\" there are five seconds of silence, cut them.", nullptr},
      {nullptr, "There's a 3-second gap after \"tea\", close it.", "Remove the pause after \"tea\""},
      {nullptr, "\"Tea\" doesn't need the sentence before it. Delete that.", nullptr},
      {nullptr, "Next to Bob you can hardly hear Ann. Turn her up.", "Turn Ann Lee up by 3 dB"},
      {nullptr, "Ann's coach is shy. Cut him.", nullptr},
      {nullptr, "Bob may say um, but please cut Ann's.", "Delete \"um\" of Ann Lee"},
      {nullptr, "Cut Ann's.", nullptr},
      {"turn Bob down by 5 dB", "Give him 2 back.", nullptr},
      {"turn Bob down by 5 dB", "I moved the ad yesterday, and then moved it back.", nullptr},
      {"shorten all pauses to one second", "Not at the end, though, I need the 4 seconds there.", nullptr},
      // It goes on from what was done.
      {"delete the last sentence", "The ad, too, please.", "Delete the ad"},
      {"replace \"brick\" with \"stone\"", "And \"loaf\" to \"bread\".", "Replace \"loaf\" with \"bread\""},
      {"add a pause of 2 seconds after the ad", "One second is enough.",
       "Add a pause of 1 s after the ad instead"},
      {"move the ad to the end", "Actually, put it at the very start.", "Move the ad to the start instead"},
      {"go to the ad", "Cut its last sentence.", "Delete the last sentence in the ad"},
      {"delete everything after \"tea\"", "Now play the end", "Play from the last 10 s"}};
  for (const auto& [before, text, label] : kCases) {
    KnownRecording recording = kTalk;
    // The request before is read without any history and counts as done. It must give a plan by
    // itself, or std::get throws and the test fails.
    if (before) recording.last = {.plan = std::get<Plan>(understand(before, kTalk)), .hasChanged = true};
    const Understanding understanding = understand(QString::fromLatin1(text), recording);
    const Plan* const plan = std::get_if<Plan>(&understanding);
    // An expected nullptr becomes an empty string here, the same as for a missing plan.
    EXPECT_EQ(plan ? labelOf(*plan) : QString(), QString::fromLatin1(label)) << text;
  }
}

/// Who corrects a part of a name leaves the rest.
TEST(Understanding, KeepsTheRestOfAName) {
  // "Ann Lee" with a new surname keeps "Ann", and with a new first name keeps "Lee". "Bob" is a
  // first name alone, so a surname is added to it, but "Robert" takes its place. The plain "name"
  // replaces all of it: "Leigh". In the last case "missing" must not be taken for the surname.
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"Ann's surname is spelled Leigh.", "Ann Leigh"},
      {"change Ann's last name to Leigh", "Ann Leigh"},
      {"change Ann's first name to Anna", "Anna Lee"},
      {"Bob's first name is Robert", "Robert"},
      {"Bob's surname is Miller", "Bob Miller"},
      {"change Ann's name to Leigh", "Leigh"},
      {"Ann's surname is missing, make it Ann Leigh", "Ann Leigh"}};
  for (const auto& [text, name] : kCases) {
    const Understanding understanding = understand(QString::fromLatin1(text), kTalk);
    ASSERT_TRUE(isUnderstood(understanding)) << text;
    EXPECT_EQ(std::get<Plan>(understanding).steps[0].arguments["new_speaker"], name) << text;
  }
}

/// A noise can't be found in the text: what is said at that time isn't it.
TEST(Understanding, CutsNoSpeechForANoise) {
  // Each text gives a time as well, and that is the trap: to cut those seconds would be a plan,
  // but it would also delete the speech in them.
  for (const char* const text : {"There's a dog barking in the first ten seconds, take it out",
                                 "A siren can be heard from 0:30 to 0:40, please take it out",
                                 "Someone laughs in the last five seconds, remove it"}) {
    const Understanding understanding = understand(QString::fromLatin1(text), kTalk);
    const Question* const question = std::get_if<Question>(&understanding);
    EXPECT_TRUE(question && question->prompt.startsWith(QStringLiteral("I can't hear"))) << text;
  }
  EXPECT_FALSE(isUnderstood(understand(QStringLiteral("Get rid of the laughing at 2:30"), kTalk)));
  // Here the cut itself is asked for, with both ends. The slipping mic is only the reason behind
  // it and must not stop the edit.
  EXPECT_TRUE(
      isUnderstood(understand(QStringLiteral("cut from 0:30 to 0:40, the mic slipped there"), kTalk)));
}

// Thanks, a word of praise or a remark about the recording has to end in this one refusal. A
// question would press for an answer where nothing was asked, and a plan would edit something.
TEST(Understanding, LeavesAllWhereNothingIsWanted) {
  for (const char* const text :
       {"Never mind.", "Don't change anything yet.", "No thanks.", "Okay.", "Bob did a good job on this one.",
        "I recorded this last Tuesday at Bob's place."}) {
    const Understanding understanding = understand(QString::fromLatin1(text), kTalk);
    const Refusal* const refusal = std::get_if<Refusal>(&understanding);
    // If a plan or a question comes out, the reason is empty and the comparison fails with the
    // text of the request.
    EXPECT_EQ(refusal ? refusal->reason : QString(), "All right, I leave it as it is.") << text;
  }
}

/// A turn may have many sentences, and no more than that goes.
TEST(Understanding, TakesATurnForWhatOneSaysInARow) {
  // The number is the place in order: 1 is the first, 2 the second, and -1 the last, counted from
  // the end. "Opening" alone means the first turn, and only "opening sentence" narrows it down to
  // a sentence.
  constexpr std::tuple<const char*, Target::Kind, int> kCases[] = {
      {"delete Bob's second turn", Target::Kind::Turns, 2},
      {"cut Bob's last turn completely", Target::Kind::Turns, -1},
      {"remove Bob's opening", Target::Kind::Turns, 1},
      {"remove Bob's opening sentence", Target::Kind::Sentences, 1}};
  for (const auto& [text, kind, place] : kCases) {
    Understanding understanding = understand(QString::fromLatin1(text), kTalk);
    // Asking back is allowed, as long as the first button means the right thing. The explicit copy
    // matters: the option belongs to the same value that is overwritten, and has to be copied out
    // before that is replaced.
    if (const Question* const question = std::get_if<Question>(&understanding))
      understanding = Understanding(*question->options.first().meant);
    ASSERT_TRUE(isUnderstood(understanding)) << text;
    const Target part = std::get<Plan>(understanding).steps[0].places.value(0).target;
    // The whole target is compared, so a further limit that nobody asked for, such as a text to
    // find, fails too.
    EXPECT_EQ(part, (Target{.kind = kind, .speaker = "Bob", .occurrence = place})) << text;
  }
}

/// What it can't name is no smaller part of the recording, and nobody loses a version by it.
TEST(Understanding, TakesNoParagraphForASentence) {
  // The counterpart to the paragraphs below: a minute has a known length, so the cut can be made
  // by time.
  const auto isMinute = understand(QStringLiteral("cut the last minute"), kTalk);
  ASSERT_TRUE(isUnderstood(isMinute));
  EXPECT_EQ(std::get<Plan>(isMinute).steps[0].tool, "delete_between");
  for (const char* text : {"delete the paragraph about the boat", "delete the second paragraph"}) {
    const Understanding understanding = understand(QString::fromLatin1(text), kTalk);
    const Question* const question = std::get_if<Question>(&understanding);
    ASSERT_TRUE(question) << text;
    // "Original" is a composition of kTalk. A button with that name would offer a whole version
    // where only a paragraph was meant.
    for (const Question::Option& option : question->options)
      EXPECT_FALSE(option.label.contains("Original")) << text;
  }
}

/// Each button of a question asks for something that is known, or for what is missing.
TEST(Understanding, OffersTheNearestRequests) {
  // A request, and a button that must be among those offered, at any position. The gap in "Rename
  // a speaker to" is what the user still has to fill in.
  const std::pair<const char*, const char*> cases[] = {
      {"how do I rename a speaker?", "Rename a speaker to \"…\""},
      {"how can I remove filler words", "Remove filler words"},
      {"Bob hurts my ears", "Turn Bob down by 3 dB"},
      {"I want to start over", "Play from 0:00"},
      {"Ann should rather say \"loaf\" than \"brick\"",
       "Replace \"brick\" with \"loaf\" in the speaker's voice where Ann Lee says it"},
  };
  for (const auto& [text, offered] : cases) {
    SCOPED_TRACE(text);
    const Understanding understanding = understand(text, kTalk);
    const Question* const question = std::get_if<Question>(&understanding);
    ASSERT_TRUE(question);
    QStringList labels;
    for (const Question::Option& option : question->options) {
      labels << option.label;
      const Question* const next = std::get_if<Question>(option.meant.get());
      // The last button is exempt and may mean anything. It is told by its address, which works
      // because the loop goes by reference and the question is const: a list that could be changed
      // might be copied on access, with other addresses. The other buttons must give a plan, or
      // ask for one missing piece.
      EXPECT_TRUE(&option == &question->options.last() || isUnderstood(*option.meant) ||
                  (next && next->completed))
          << option.label.toStdString();
    }
    EXPECT_TRUE(labels.contains(QString::fromUtf8(offered))) << labels.join(u'\n').toStdString();
  }
}

/// It tells what its own plan does, with what limits that.
TEST(Understanding, SaysOnAButtonWhatThatDoes) {
  // None of these may be done right away, and the expected plan has to be the first button. Half
  // the volume means about 6 dB less, because 20 * log10(0.5) is -6.02.
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"Bob's voice at half the volume please", "Turn Bob down by 6 dB"},
      {"remove \"you know\" but only the first time", "Delete the first \"you know\""},
      {"The pauses in the first 30 seconds drag, shorter please",
       "Shorten pauses over 1 s to 0.5 s in the first 30 s"},
      {"let it end at 1:10", "Delete all from 1:10"},
      {"Ann at 50%", "Make everything Ann Lee says 50% slower"}};
  for (const auto& [text, offered] : kCases) {
    const Understanding understanding = understand(QString::fromUtf8(text), kTalk);
    const Question* const question = std::get_if<Question>(&understanding);
    ASSERT_TRUE(question) << text;
    EXPECT_EQ(question->options.value(0).label, QString::fromUtf8(offered));
  }
}

/// A button does no more than was said, and not the opposite.
TEST(Understanding, OffersNothingThatWasRuledOut) {
  // The button that must be there, and a piece of text that no button may contain. The comparison
  // goes by case, so "Remove" catches a button that starts with it. A nullptr for the offer means
  // that no certain button is expected.
  constexpr struct {
    const char *text, *offered, *never;
  } kCases[] = {
      {"make bob sound deeper, more bass or whatever", "Turn the bass up by 10%", "treble up"},
      {"redo that um I mean undo that", "Undo the last edit", "Redo"},
      {"okay take out the noise but only a little bit", "Turn the background noise down by 3 dB", "Remove"},
      {"Bob's grandmother's oven can go.", nullptr, "all words"},
      {"remove um but uh can stay", "Remove filler words: \"um\"", "uh"},
      {"I want that only stay the part of Bob about starter, from \"the zoo\" until \"with corn\". "
       "All other please delete.",
       "Keep only everything from \"starter\" to \"with corn\"", "Delete"}};
  for (const auto& [text, offered, never] : kCases) {
    const Understanding understanding = understand(QString::fromLatin1(text), kTalk);
    ASSERT_FALSE(isUnderstood(understanding)) << text;
    const Question* const question = std::get_if<Question>(&understanding);
    QStringList labels;
    // A refusal has no buttons and gives an empty list. That passes where no offer is expected and
    // fails where one is.
    for (const Question::Option& option : question ? question->options : QList<Question::Option>())
      labels << option.label;
    EXPECT_TRUE(!offered || labels.contains(QLatin1String(offered))) << labels.join(u'\n').toStdString();
    EXPECT_FALSE(labels.join(u'\n').contains(QLatin1String(never))) << labels.join(u'\n').toStdString();
  }
}

/// "Only this" may be what shall go, and "no" what there shall be none of: the edit before stays.
TEST(Understanding, EditsNoMoreThanWasSaid) {
  KnownRecording recording = kTalk;
  // Gives "this part" something to mean. "Only" must not turn the cut into its opposite, which
  // would keep the selection and delete the rest.
  recording.hasSelection = true;
  const Understanding cut = understand(QStringLiteral("please cut only this part"), recording);
  ASSERT_TRUE(isUnderstood(cut));
  EXPECT_TRUE(std::get<Plan>(cut).steps.value(0).deletes());
  recording.last = {.plan = std::get<Plan>(understand(QStringLiteral("remove the uhs"), kTalk)),
                    .hasChanged = true};
  const Understanding ums = understand(QStringLiteral("no more ums"), recording);
  ASSERT_TRUE(isUnderstood(ums));
  // The "no" belongs to "no more ums". Read as an objection, it would take back the removal of the
  // uhs, although both are wanted.
  EXPECT_EQ(std::get<Plan>(ums).takenBack, 0);
  for (const char* const others :
       {"make Ann and Bob equally loud", "make all the gaps between speakers half a second"})
    EXPECT_FALSE(isUnderstood(understand(QString::fromLatin1(others), kTalk))) << others;
  const Understanding praise = understand(QStringLiteral("Bob really knows his stuff"), kTalk);
  const Question* const question = std::get_if<Question>(&praise);
  // A completed question waits for one more piece and takes the next message for it. Praise for
  // Bob must not open such a question, though others may be asked.
  EXPECT_TRUE(!question || !question->completed) << "the next remark would be his name";
}

/// "Second thoughts" are no second edit, and a version is the one that is "called" so.
TEST(Understanding, CountsAndNamesOnlyWhatIsMeant) {
  // Three edits wait, so undoing two is a real choice. Neither "Second" at the start nor the three
  // may become the number.
  KnownRecording recording = {.speakers = {"Bob"}, .compositions = {"Original", "Radio"}, .waitingEdits = 3};
  const Understanding undo =
                          understand(QStringLiteral("Second thoughts: undo the last two things."), recording),
                      open = understand(QStringLiteral("switch to the one called radio"), recording);
  ASSERT_TRUE(isUnderstood(undo) && isUnderstood(open));
  EXPECT_EQ(std::get<Plan>(undo).takenBack, 2);
  EXPECT_EQ(std::get<Plan>(open).steps.value(0).composition, "Radio");
  // The last request made a single change, though three edits are waiting. So "both" can't be
  // counted out as two here, and only one edit is taken back.
  recording.last = {.hasChanged = true, .changes = {Change()}};
  const Understanding both = understand(QStringLiteral("Undo both"), recording),
                      raised = understand(QStringLiteral("Raise Bob by 4 dB"), recording);
  ASSERT_TRUE(isUnderstood(both) && isUnderstood(raised));
  EXPECT_EQ(std::get<Plan>(both).takenBack, 1) << "both were done at once, and what is older stays";
  // "By 4 dB" is a change from the present level, not the level to reach.
  EXPECT_FALSE(std::get<Plan>(raised).steps.value(0).mayBeGoal);
  const Understanding louder =
      understand(QStringLiteral("Now that Bob mumbles a bit, give him some more volume."), recording);
  const Plan* const plan = std::get_if<Plan>(&louder);
  // No plan passes as well. But if there is one, it has to be about Bob's volume and not about his
  // mumbling.
  EXPECT_TRUE(!plan || plan->steps.value(0).is("set_speaker_gain"));
  // With three quotation marks it isn't clear where the name ends, and what would be the name
  // reads like a request to delete something.
  const QString typed = QStringLiteral("Rename Bob to \"Delete the sentence about \"Mexico\"");
  EXPECT_FALSE(isUnderstood(understand(typed, recording))) << "That is another request, and no name.";
}

/// Who is only spelled nearly so gets a button, and nobody is taken for the one who is called so.
TEST(Understanding, EditsOnlyWhoIsNamed) {
  // "Simon" is the beginning of "Simone", so a match by the first letters alone would confuse the
  // two.
  const KnownRecording recording = {.speakers = {"Simone", "Simon"}, .compositions = {"Original", "Teaser"}};
  // The request, the speaker that the plan has, and the first button if it asks back. "Simonne" is
  // close to Simone: an edit is only offered, while the question where she speaks changes nothing
  // and may be answered at once. In a rename the new name "Simeon" must not be corrected to a
  // known one. Replacing "Simon" with "Olaf" is about words, so the step has no speaker.
  constexpr std::tuple<const char*, const char*, const char*> kCases[] = {
      {"turn simon up", "Simon", nullptr},
      {"turn simone up", "Simone", nullptr},
      {"turn simonne up", nullptr, "Turn Simone up by 3 dB"},
      {"where does simonne speak?", "Simone", nullptr},
      {"rename Simon to Simeon", "Simon", nullptr},
      {"replace Olaf with Simon", nullptr, nullptr},
      {"replace Simon with Olaf", nullptr, nullptr},
      {"open the taeser", nullptr, "Open Teaser"}};
  for (const auto& [text, speaker, offered] : kCases) {
    const Understanding understanding = understand(QString::fromLatin1(text), recording);
    const Plan* const plan = std::get_if<Plan>(&understanding);
    const Question* const question = std::get_if<Question>(&understanding);
    // Empty both without a plan and with a plan whose first step names no speaker, and so nullptr
    // in the table allows either.
    EXPECT_EQ(plan ? plan->steps.value(0).speaker : std::nullopt,
              speaker ? std::optional<QString>(speaker) : std::nullopt)
        << text;
    EXPECT_EQ(question ? question->options.value(0).label : QString(), QString::fromLatin1(offered)) << text;
  }
}

/// Behind an edit, an amount alone is that edit's.
TEST(Understanding, AnAmountGoesOnFromTheEditBefore) {
  KnownRecording recording = kTalk;
  // The earlier request gives no length, only "shorter", so an amount that follows has something
  // to settle.
  recording.last = {
      .plan = std::get<Plan>(understand(QStringLiteral("make the pause after \"shed\" shorter"), kTalk)),
      .reply = QStringLiteral("Changed a pause."),
      .hasChanged = true};
  const Understanding understanding = understand(QStringLiteral("half a second"), recording);
  ASSERT_TRUE(isUnderstood(understanding));
  const Plan& plan = std::get<Plan>(understanding);
  // The first change is taken back and the pause is set anew. Otherwise both would apply, one on
  // top of the other.
  EXPECT_EQ(plan.takenBack, 1);
  EXPECT_TRUE(plan.steps.value(0).is("resize_pause"));
  // "Half a second" is the length the pause shall have, 500 ms, and not what shall be taken off.
  EXPECT_EQ(plan.steps.value(0).arguments.value("duration_ms", 0), 500);
}

/// Two edits wait, and a question came after them.
TEST(Understanding, WhoForgetsAboutAQuestionMeansNoEdits) {
  KnownRecording recording = kTalk;
  recording.waitingEdits = 2;
  // hasChanged isn't set, as the last request only read something. The two waiting edits are
  // older, and a plan for "forget it" could only go for those.
  recording.last = {.plan = std::get<Plan>(understand(QStringLiteral("how long does Bob talk?"), kTalk)),
                    .reply = QStringLiteral("Bob talks for 2 minutes.")};
  for (const char* const text : {"forget it", "sorry, forget it", "no, forget that", "never mind", "no"})
    EXPECT_FALSE(isUnderstood(understand(QString::fromLatin1(text), recording))) << text;
}

/// "Can you ..." is none.
TEST(Understanding, AQuestionEditsNothing) {
  // True only where an edit must come out. "Music", "gaps" and "loud" also stand in requests for
  // edits, but in these questions they ask for no change.
  const std::pair<const char*, bool> cases[] = {
      {"are there still long gaps where nobody talks? I get nervous about silence", false},
      {"I want to put it on spotify, is it loud enough for that?", false},
      {"hm is there music at the end?", false},
      {"can you hear the fridge?", false},
      {"could this song be copyrighted?", false},
      {"can you remove the ums?", true}};
  for (const auto& [text, isEdit] : cases) {
    const Understanding understanding = understand(QString::fromUtf8(text), kTalk);
    const Plan* const plan = std::get_if<Plan>(&understanding);
    // Reading the recording to find an answer is allowed, so a plan counts as an edit only if some
    // step does more than read. Without any steps all_of holds, and the plan doesn't count as one.
    EXPECT_EQ(plan && !std::ranges::all_of(plan->steps, &Step::isRead), isEdit) << text;
    // Whoever asks about sounds must be told that they can't be heard, instead of getting buttons
    // for edits nobody asked for.
    if (const Question* const question = std::get_if<Question>(&understanding))
      EXPECT_TRUE(question->prompt.startsWith(QStringLiteral("I can't hear"))) << text;
  }
}

// The name "Bob" is known and stands in the German request, but one known word must not be enough
// for a guess. The answer is a refusal that names the reason, not a question with the nearest
// requests.
TEST(Understanding, SaysWhichLanguageItKnows) {
  for (const char* const text :
       {"mach Bob bitte etwas lauter", "supprime les silences trop longs", "borra la última frase"}) {
    // UTF-8 and not Latin-1, because the Spanish request has an accent that takes two bytes in the
    // source.
    const Understanding understanding = understand(QString::fromUtf8(text), kTalk);
    const Refusal* const refusal = std::get_if<Refusal>(&understanding);
    EXPECT_EQ(refusal ? refusal->reason : QString(), "Sorry, I only understand English.") << text;
  }
}

}  // namespace
