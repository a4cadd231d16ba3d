/*
 * Runs requests through the reader of language and compares what it makes of them with what is
 * expected, written as one short line of text. A plan, a question or a refusal is flattened into
 * that line, so the tables below can hold plain strings. For requests that lean on an earlier one,
 * a first request is read on its own and turned into a finished turn, changes included, and the
 * second is then read behind it. Other tests set up edits that wait, a stop or a declined deletion
 * by hand. The last ones look at endless corrections, random text and requests that correct
 * themselves.
 */
#include "backend/assistant/language/conversation/conversation.h"

#include <gtest/gtest.h>

#include <random>

#include "backend/assistant/language/requests/known_requests.h"
#include "backend/assistant/language/understanding.h"

namespace {

// The names that the tables may count on. "Ann" in a request has to be found as "Ann Lee" where a
// whole name comes out, as in "now do that for everybody else".
const KnownRecording kRecording = {.speakers = {"Ann Lee", "Bob", "Speaker 3"},
                                   .compositions = {"Original", "Draft"}};

/// "undo, set_speaker_gain Bob +3 {...}"
QString told(const Understanding& understanding) {
  // The first character tells the three outcomes apart: "? " for a question, "- " for a refusal,
  // and a tool's name for a plan. Tests that only look at the start of the text rely on it.
  if (const auto* const question = std::get_if<Question>(&understanding))
    return QStringLiteral("? ") + question->prompt;
  if (const auto* const refusal = std::get_if<Refusal>(&understanding))
    return QStringLiteral("- ") + refusal->reason;
  // What is left must be a Plan, as std::get throws for any other alternative.
  QStringList steps;
  for (const Step& step : std::get<Plan>(understanding).steps) {
    QStringList parts = {QString::fromLatin1(step.tool)};
    // A step that takes a level back has no speaker in these tests, because turnOf gives it none.
    // That is why "set_speaker_gain 0" stands without a name.
    if (step.speaker) parts << *step.speaker;
    // A change of 0 means there is no relative change, and it is left out. QString::number writes
    // a minus by itself but no plus, so 3 becomes "+3" and -1.5 stays "-1.5".
    if (step.change != 0)
      parts << (step.change > 0 ? QStringLiteral("+") : QString()) + QString::number(step.change);
    for (const Step::Place& place : step.places) {
      if (!place.target.text.isEmpty()) parts << place.target.text;
      // Counts from 1, or from the end if negative: "the first one" comes out as "#1" and "the
      // last sentence" as "#-1". 0 stands for no particular occurrence.
      if (place.target.occurrence != 0) parts << u'#' + QString::number(place.target.occurrence);
    }
    // Only values are written, not their keys. Strings appear bare and the rest as JSON, so a list
    // reads ["um","uh"], and the integer 0 reads "0" where a floating-point zero reads "0.0". The
    // threshold for pauses is skipped, so the expectations say only how long a pause becomes.
    for (const auto& [key, value] : step.arguments.items())
      if (key != "longer_than_ms")
        parts << QString::fromStdString(value.is_string() ? value.get<std::string>() : value.dump());
    steps << parts.join(u' ');
  }
  return steps.join(QStringLiteral(", "));
}

/// A turn that did what was asked. Levels were at 0 before.
LastTurn turnOf(const char* request) {
  const Understanding understanding = understand(request, kRecording);
  // The request must be one that is understood as a plan. A question or refusal would make
  // std::get throw and end the test.
  const Plan& plan = std::get<Plan>(understanding);
  LastTurn turn = {.request = request, .steps = plan.steps, .subject = plan.subject, .reply = "Done."};
  // Gives each step that counts as a change its own entry, in the order of the plan. The
  // expectations take them back from the latest: "Delete the first sentence and mute Bob" is
  // undone as "set_speaker_gain 0, undo".
  for (const Step& step : plan.steps) {
    const QString tool = QString::fromLatin1(step.tool);
    // hasChanged is still false at the first change and true from then on. So the first entry
    // starts the turn and each later one is tied to the entry before it.
    Change change = {.isOfSameTurn = turn.hasChanged};
    // Levels are put back by a step that sets them, while cuts, pauses and replaced text count as
    // one step of the history. Any other tool, such as move_between, leaves no change. That is why
    // "no, to the beginning" expects a new move without an undo before it.
    if (tool.startsWith(u"set_speaker_gain"))
      change.before = {{.tool = step.tool, .arguments = {{"gain_db", 0}}, .takesBack = true}};
    else if (tool.startsWith(u"delete") || tool.contains(u"pause") || tool == u"replace_text")
      change.edits = 1;
    else
      continue;
    turn.changes << change;
    turn.hasChanged = true;
  }
  return turn;
}

// Reads the second request of each row behind the finished first one.
TEST(Conversation, GoesOnFromTheLastTurn) {
  struct Case {
    const char* before;
    const char* said;
    const char* meant;  ///< Empty: it stands for itself.
  };
  // Levels are expected as the difference from where the last turn left them. After +5, "only 2 dB
  // up" means 2 - 5 = -3; after +3, "half of it" means 1.5 - 3 = -1.5, and "better 5 dB" means 5 -
  // 3 = +2.
  constexpr Case cases[] = {
      // The same, but for somebody or something else
      {"Make Bob 3 dB louder", "the same for Ann", "set_speaker_gain Ann +3"},
      {"Make Bob 3 dB louder", "do that with speaker 3 too", "set_speaker_gain Speaker 3 +3"},
      {"Make Bob 3 dB louder", "no, I meant Ann", "set_speaker_gain 0, set_speaker_gain Ann +3"},
      {"Mute Bob", "now do that for everybody else",
       "set_speaker_gain Ann Lee -60.0, set_speaker_gain Speaker 3 -60.0"},
      {"Delete \"Basically\"", "and \"damn\" too", "delete_between damn"},
      {"Delete every \"um\"", "and the you knows", "delete_phrases [\"you know\"]"},
      {"Make Bob 3 dB louder", "the same for Ann, no, for Speaker 3", "set_speaker_gain Speaker 3 +3"},
      {"Remove filler words", "and ann too", ""},
      {"Make Bob 3 dB louder", "the same for Ann but only 1 dB", ""},
      {"Delete the last \"thanks\"", "no, I wanted the first", "undo, delete_between thanks #1"},
      {"Delete the second sentence", "the third sentence", ""},
      {"Delete the first sentence", "delete the last sentence instead", "undo, delete_sentences #-1"},
      {"Mute Bob", "no, mute Ann", "set_speaker_gain 0, set_speaker_gain Ann -60.0"},
      {"Mute Bob", "mute Ann instead of Bob", "set_speaker_gain 0, set_speaker_gain Ann -60.0"},
      {"Mute Speaker 3", "play it from the start instead", ""},
      // A part of the last request, or more to it
      {"Delete the first sentence and mute Bob", "only mute Bob, don't delete anything",
       "set_speaker_gain 0, undo, set_speaker_gain Bob -60.0"},
      {"Delete all the fillers", "I meant just Ann's", "undo, delete_between Ann"},
      {"Remove the ums", "only in the first 20 seconds", "undo, delete_between"},
      {"Move \"Buy a scale\" to the end", "no, to the beginning", "move_between Buy a scale"},
      {"Set the exciter to 30%", "sublift the same", "set_velmor 0.3"},
      {"Set the noise to -20 under the ad", "and under the goodbye",
       "set_background_noise_range goodbye -20.0"},
      {"Delete the first sentence", "ah no, the one with the microphone",
       "undo, delete_sentences the microphone"},
      {"Make \"Buy a scale\" 20% slower", "same for the next sentence", "change_speed 0.8"},
      {"Change \"brick\" to \"stone\"", "only the text", ""},
      {"Rename Speaker 3 to Tom", "and Bob is Robert", "rename_speaker Bob Robert"},
      {"Rename Speaker 3 to Tom", "and Bob is annoyed", ""},
      {"Delete the first sentence", "the second sentence is my favourite", ""},
      {"Where does the ad begin?", "start playing there", "go_to_words ad true"},
      {"Delete the word \"damn\"", "the whole sentence please", "undo, delete_sentences damn"},
      {"Find \"Lisbon\"", "make that Porto", "replace_text Lisbon Porto"},
      {"Shorten the pauses", "but keep the one after \"winter\"", "undo, shorten_pauses 500"},
      {"Mute Bob", "sorry, that was supposed to be Ann", "set_speaker_gain 0, set_speaker_gain Ann -60.0"},
      {"Delete the first sentence", "I wanted to keep that", "undo"},
      {"Delete \"Buy a scale\"", "that was Bob's idea, not mine", ""},
      {"Set the exciter to 30%", "now I have to go", ""},
      {"Delete every \"um\"", "just the first one", "undo, delete_between um #1"},
      {"Reduce the breaths in Bob's first answer", "repeat this for the part with the sponsor",
       "treat_breaths the sponsor reduce"},
      {"Delete the sentence about patience", "could we have the bit about patience back?", "undo"},
      {"Delete the first sentence", "could we have the music back?", ""},
      // More, less, and how much
      {"Turn Bob up 5 dB", "too much, only 2 dB up", "set_speaker_gain Bob -3"},
      {"Raise Bob by 3 dB", "too much, only one", "set_speaker_gain Bob -2"},
      {"Set sublift to 50%", "a bit less, 30%", "set_velmor 0.3"},
      {"Make Bob 3 dB louder", "a bit more, 1 dB", "set_speaker_gain Bob +1"},
      {"Make Bob 3 dB louder", "too much, half of it", "set_speaker_gain Bob -1.5"},
      {"Make Bob 3 dB louder", "better 5 dB", "set_speaker_gain Bob +2"},
      {"Make Bob 3 dB louder", "still too quiet", "set_speaker_gain Bob +3"},
      {"Make Bob 3 dB louder", "he needs another 2 dB", "set_speaker_gain Bob +2"},
      {"Make Bob 3 dB louder", "Ann needs another 2 dB", ""},
      {"Make Bob 3 dB louder", "it's louder now", ""},
      {"Make Bob 3 dB louder", "is it louder now?", ""},
      {"Make Bob 3 dB louder", "louder now?", ""},
      {"Make Bob 3 dB louder", "no more", ""},
      {"Set the player volume to 40", "make it 60", "set_player_volume 60.0"},
      {"Reduce breaths lightly", "even stronger", "set_breath_reduction medium"},
      {"Shorten pauses over 1 second to half a second", "still too long, make them 0.3",
       "undo, shorten_pauses 300"},
      {"What's Bob's level?", "make it 0 then", "set_speaker_gain Bob 0.0"},
      {"Make Bob 3 dB louder", "no Ann", "set_speaker_gain 0, set_speaker_gain Ann +3"},
      // Another name
      {"What does Speaker 3 say?", "ah that's Tom", "rename_speaker Speaker 3 Tom"},
      {"Rename Speaker 3 to Tom", "sorry, his name is Tim", "rename_speaker Tom Tim"},
      {"Rename Speaker 3 to Tom", "its thom with an h", "rename_speaker Tom Thom"},
      {"Rename Speaker 3 to Tom", "sorry, wrong window", ""},
      {"Duplicate this version", "call it take two", "rename_composition take two"},
      // Back
      {"Delete \"Basically\"", "put it back", "undo"},
      {"Delete \"Basically\"", "scratch that", "undo"},
      {"Take Ann out", "good Lord, no, bring her back!", "undo"},
      {"Change Lisbon to Porto", "actually Lisbon was right", "undo"},
      {"Make Bob 3 dB louder", "undo that, and do it for Ann instead",
       "set_speaker_gain 0, set_speaker_gain Ann +3"},
      {"Delete \"Basically\"", "wait i need that", "undo"},
      {"Delete \"Basically\"", "oh dear, I broke it. Can you put it back how it was?", "undo"},
      {"Delete \"Basically\"", "put the sentence back at the start", ""},
      {"Delete \"Basically\"", "oops", "? Shall I take that back?"},
      {"Undo", "no do it again, it was better", "redo"},
      {"Play from 0:30", "put it back", "undo"},
      // Some of it back
      {"Remove the ums and shorten the pauses", "undo the pauses", "undo"},
      {"Remove the ums and shorten the pauses", "the pauses were better before", "undo"},
      {"Remove the ums and shorten the pauses", "put the ums back, but leave the pauses like that",
       "undo, undo, shorten_pauses 500"},
      // The pauses were shortened before.
      {"Delete the first sentence", "undo the cut but keep the pauses", "undo"},
      {"Make Bob 3 dB louder and delete the first sentence", "undo the level but keep the cut",
       "undo, set_speaker_gain 0, delete_sentences #1"},
      {"Remove the ums, uhs and you knows", "too choppy, leave the you knows",
       "undo, delete_fillers [\"um\",\"uh\"]"},
      {"Delete the last sentence", "put it back and delete the first one instead",
       "undo, delete_sentences #1"},
      {"Delete the first sentence", "not the whole sentence! just \"Kitchen Radio\"",
       "undo, delete_between Kitchen Radio"},
      {"Remove the ums and uhs", "put the uhs back", "undo, delete_fillers [\"um\"]"},
      {"Make Ann and Bob 3 dB louder", "not Ann, only Bob",
       "set_speaker_gain 0, set_speaker_gain 0, set_speaker_gain Bob +3"},
      // What stands for itself isn't about the last turn.
      {"Delete \"Basically\"", "the pauses are way too long", "shorten_pauses 500"},
      {"Delete \"Basically\"", "sounds better than before", ""},
      {"Delete \"Basically\"", "restore the breaths", ""},
      {"Make Bob 3 dB louder", "delete the draft, we don't need it any more", ""},
      {"Make Bob 3 dB louder", "tidy it up", ""},
      {"Make Bob 3 dB louder", "cut it out, Bob", ""},
      {"Shorten the long pauses", "make it exactly 30 seconds", ""},
      // Talk
      {"Delete \"Basically\"", "and thanks", ""},
      {"Delete \"Basically\"", "remove the ums", ""},
      {"Delete \"Basically\"", "Ann", ""},
      {"How much would I save if the pauses were half a second?", "ok do it", "shorten_pauses 500"},
  };
  for (const auto& [before, said, meant] : cases) {
    const QString text = told(understandBehind(said, turnOf(before), kRecording));
    // An empty expectation is replaced by the reading without a last turn, so such a row holds as
    // long as the turn before makes no difference, whatever the request itself comes to.
    const QString wanted = *meant ? QString::fromUtf8(meant) : told(understand(said, kRecording));
    EXPECT_EQ(text, wanted) << before << ": " << said;
  }
}

TEST(Conversation, DecidesAboutEditsThatWait) {
  // A copy, since kRecording is const and the other tests need it without edits that wait.
  KnownRecording waiting = kRecording;
  waiting.waitingEdits = 2;
  // "Them" can mean the waiting edits or something named in the same request: "they're all wrong,
  // get rid of them" rejects the edits, but after "the ums are awful" the same words delete.
  constexpr std::pair<const char*, const char*> cases[] = {
      {"use them", "accept_pending"},
      {"yes, and then export it", "accept_pending, open_export"},
      {"they're all wrong, get rid of them", "reject_pending"},
      {"forget it, I liked it better before", "reject_pending"},
      {"I'm not sure about these changes, let's not keep them",
       "- I changed nothing. Tell me what I can do for you."},
      {"the ums are awful, get rid of them", "delete_between the ums are awful"},  // until that isn't said
  };
  // The last turn is empty here, so only the waiting edits can give "them" and "it" a meaning from
  // outside the request.
  for (const auto& [said, meant] : cases)
    EXPECT_EQ(told(understandBehind(said, {}, waiting)), QString::fromUtf8(meant)) << said;
}

/// "Ok" may only take note of the stop.
TEST(Conversation, AsksBehindAStopBeforeItDecidesAboutEditsThatWait) {
  KnownRecording waiting = kRecording;
  waiting.waitingEdits = 2;
  const QString apply = "? Shall I apply the edits that wait?",
                discard = "? Shall I discard the edits that wait?";
  // A bare "yes" or "forget it" is answered with a question, and so is a "yes" with more behind
  // it: the export must not start either. Words that name the decision, such as "apply them",
  // still decide at once.
  const std::pair<const char*, QString> cases[] = {
      {"yes", apply},
      {"do it", apply},
      {"yes, and then export it", apply},
      {"forget it", discard},
      {"apply them", "accept_pending"},
      {"discard the edits", "reject_pending"},
  };
  for (const auto& [said, meant] : cases)
    EXPECT_EQ(told(understandBehind(said, {.offersNothing = true}, waiting)), meant) << said;
  // The same offer is read twice, before and after the flag is set, so the flag alone makes the
  // difference.
  LastTurn offer = turnOf("how much would I save if I shortened the pauses");
  // Only the first word is compared, which is the tool's name. The length of the pauses doesn't
  // matter here.
  EXPECT_EQ(told(understandBehind("do it", offer, kRecording)).section(' ', 0, 0), "shorten_pauses");
  offer.offersNothing = true;
  // No edits wait in kRecording, so there is nothing to ask about, and "do it" ends in a refusal.
  EXPECT_TRUE(told(understandBehind("do it", offer, kRecording)).startsWith('-'));
}

/// Asked whether a version shall really go, the user said no.
TEST(Conversation, TakesNothingBackThatWasNotDone) {
  LastTurn last = turnOf("Delete the version Draft");
  // turnOf treats a deletion as done. Clearing the flag makes this the turn of somebody who was
  // asked and declined, so "keep it" must not lead to an undo.
  last.hasChanged = false;
  EXPECT_EQ(told(understandBehind("no, keep it", last, kRecording)), "- All right, I changed nothing.");
}

TEST(Conversation, EndsSoonHoweverOftenSomethingIsTakenBack) {
  // Forty corrections in a row must end in a refusal. Only its beginning is compared.
  for (const char* part : {"delete the ums, no, the last sentence or ", "undo, set_speaker_gain 0 then "})
    EXPECT_TRUE(
        told(understandBehind(QString::fromLatin1(part).repeated(40), turnOf("remove the ums"), kRecording))
            .startsWith(u"- That is too much at once"))
        << part;
}

/// A crash would end the back end for everybody.
TEST(Conversation, SurvivesWhateverIsWritten) {
  QStringList pieces = actionCatalog();
  for (const KnownRequest& known : knownRequests()) pieces << QString::fromLatin1(known.example);
  // Quotes that may stay open, negations and ends of sentences, to steer the random text into the
  // handling of corrections and quoted words.
  const QStringList marks = {" ", ", ", ". ", "? ", "\" \"", "\"", " no ", " not ", "'", ": "};
  // The fixed seed lets a failure be repeated with the same build.
  std::mt19937 random(1);
  // The list must not be empty, as its size is the divisor.
  const auto oneOf = [&](const QStringList& texts) {
    return texts[qsizetype(random() % size_t(texts.size()))];
  };
  // Carried from round to round, so that requests also meet turns which came from random text.
  LastTurn last;
  for (int i = 0; i < 500; ++i) {
    QString said;
    for (int parts = 1 + int(random() % 3); parts > 0; --parts) said += oneOf(pieces) + oneOf(marks);
    // Cuts out up to 19 characters at a random place, often in the middle of a word or a quote.
    // Each mark has at least one character, so the size is never 0 here; QString::remove stops at
    // the end of the text by itself.
    said.remove(qsizetype(random() % size_t(said.size())), qsizetype(random() % 20));
    const Understanding meaning = understandBehind(said, last, kRecording);
    const auto* const plan = std::get_if<Plan>(&meaning);
    // A question or a refusal is a fine answer, but it leaves no steps to go on from. The last
    // plan stays in place.
    if (plan == nullptr) continue;
    // A plan without steps would be neither an action nor an answer, so this ends the test at once
    // and shows the text that led to it.
    ASSERT_FALSE(plan->steps.isEmpty()) << said.toStdString();
    last = {.request = said, .steps = plan->steps, .subject = plan->subject, .reply = "Done."};
  }
}

// Each request that corrects itself must be read exactly like the plain one beside it, both
// without a turn before.
TEST(SecondThoughts, ComeToWhatIsMeantInTheEnd) {
  // A correction replaces only the part it fits: in "replace 2019 with 2020, no, 2018" the 2019
  // stays. A limit added at the end reaches back over the whole request, so "only in the first
  // minute" holds for the pauses and the ums.
  constexpr std::pair<const char*, const char*> cases[] = {
      {"make Bob louder, actually no, Ann", "make Ann louder"},
      {"turn Ann down by 2 dB, sorry, I meant Bob", "turn Bob down by 2 dB"},
      {"shorten the pauses to 1 second, or rather half a second", "shorten the pauses to half a second"},
      {"cut the first 10 seconds no wait the first 5", "cut the first 5 seconds"},
      {"replace 2019 with 2020, no, 2018", "replace 2019 with 2018"},
      {"call Speaker 3 Dave, sorry Dan", "call Speaker 3 Dan"},
      {"turn Bob up, no, Ann, and remove the ums", "turn Ann up, and remove the ums"},
      {"cut the um, scratch that, just play it", "play it"},
      {"delete the ums, no, the last sentence", "delete the last sentence"},
      {"raise Bob by 2... actually lower him by 2", "lower Bob by 2"},
      {"remove the ums and turn Bob up 2, no, only the ums", "remove the ums"},
      {"shorten the pauses and remove the ums, but only in the first minute",
       "shorten the pauses in the first minute and remove the ums in the first minute"},
      {"turn up Ann instead of Bob", "turn up Ann"},
      {"shorten the pauses rather than removing them", "shorten the pauses"},
      // These bans and courtesies take nothing back.
      {"no fillers, no swearing", "remove the fillers and the swearing"},
      {"remove the ums, sorry for the trouble", "remove the ums"},
  };
  for (const auto& [said, meant] : cases)
    EXPECT_EQ(told(understand(said, kRecording)), told(understand(meant, kRecording))) << said;
}

}  // namespace
