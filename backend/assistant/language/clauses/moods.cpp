/*
 * Judges what a stretch of a typed or dictated message is for: a question, an order, a remark, a
 * report of somebody's wish, or idle talk. The methods work on positions in grammar_.words(),
 * mostly half-open spans [begin, end), and many look outside the span, since a question mark, an
 * "and" or an earlier request can change the reading. isQuestion runs narrower tests in a fixed
 * order, where the first that fits decides; remarkIn goes the other way and gives up as soon as a
 * word could ask for something. Nothing is kept between calls except phrase ids, which
 * function-local statics look up once.
 */
#include "backend/assistant/language/clauses/moods.h"

#include "backend/assistant/language/grammar/remarks.h"
#include "backend/assistant/language/measures.h"
#include "backend/assistant/language/words/small_words.h"

namespace {

// remarkIn turns down longer spans, while one of exactly 15 still passes. Punctuation counts too,
// because Break entries take places in the word list.
constexpr int kLongestRemark = 15;  // in words

}  // namespace

// The two words must be followed by the end of the message or by a Break, so "is it loud" is no
// tag. Callers pass end + 1 to step over the mark that closes a clause; that may lie behind the
// last word, which is why the size is tested before anything is read.
bool Moods::isTag(int at) const {
  const Words& words = grammar_.words();
  return at + 1 < words.size() &&
         isAny(words[at], {"is", "isn't", "are", "aren't", "was", "wasn't", "does", "doesn't", "did",
                           "didn't", "do", "don't", "has", "hasn't"}) &&
         isAny(words[at + 1], {"it", "he", "she", "they", "there", "that", "we", "i"}) &&
         (at + 2 == words.size() || words[at + 2].kind == Word::Kind::Break);
}

// Tells "it's a great opener", which describes, from "it's a bit loud", which complains. A
// statement has to begin at begin, since its verb is the starting point for finding the article.
bool Moods::isDescribed(int begin, int end) const {
  const Words& words = grammar_.words();
  if (begin >= end || !grammar_.statementAt(begin) || !isOneOf(words[begin], "it it's that that's"))
    return false;
  // Despite its name, this first points behind the verb, where the article is expected; the noun
  // phrase itself is read from noun + 1.
  int noun = grammar_.statementAt(begin)->verb + 1;
  while (noun < end && isOneOf(words[noun], "just only really merely")) ++noun;
  const bool isMost =  // "It's the most important bit"
      noun + 1 < end && words[noun].is("the") && isOneOf(words[noun + 1], "most best worst main key whole");
  // Words such as "bit" or "little" make "a" part of a degree, not of a description. A capital at
  // the start of the last word also rules a description out, as in a correction that ends in a
  // name.
  return noun + 1 < end && (isOneOf(words[noun], "a an") || isMost) &&
         !isOneOf(words[noun + 1], "bit little tad touch lot") && !words[end - 1].initial().isUpper();
}

/// Whether a question mark stands at the end of a clause, or behind it.
bool Moods::isAsked(int end) const {
  const Words& words = grammar_.words();
  // Steps back over closing punctuation to the last spoken word. The bound against words.size()
  // matters because end may lie beyond the list.
  int last = end;  // "Ann down 2, ok?"
  while (last > 0 && last <= words.size() && words[last - 1].kind == Word::Kind::Break) --last;
  // A trailing "ok?" or "please?" asks for consent, not for information, so "Ann down 2, ok?"
  // stays an order. The test last > 1 leaves a message that is just "Ok?" to count as asked.
  if (last > 1 && isAny(words[last - 1], {"ok", "okay", "alright", "please", "pls", "yeah", "thanks"}))
    return false;
  // Callers differ in whether their span includes the closing mark, so both the entry at end and
  // the one before it are looked at.
  return (end < words.size() && words[end].text == u"?") || (end > 0 && words[end - 1].text == u"?");
}

// Recognises a yes/no question about how something is, such as "Could Bob be too loud?", although
// the same opening words often begin a request. It therefore wants evidence of a fault, and
// returns false when it finds none, which leaves "Could Bob be louder?" to be read as an order.
bool Moods::asksIfSo(int begin, int end) const {
  static const std::vector<int> faults =
      meanings({"loud", "quiet", "hard to hear", "nearly gone", "whispers", "shouts", "dull", "muffled",
                "thin", "unpleasant", "intrusive"});
  constexpr SmallWords subjects =
                           "the this that these those it he she they there my our his her their all every "
                           "each any both",
                       stating = "he's she's it's that's they're is are not never please pls",
                       behindAlso = "and then now so if but for with in at on before after when while as";
  const Words& words = grammar_.words();
  if (begin + 1 >= end) return false;
  // "Must" doesn't open polite requests, so a subject right behind it is enough: "Must the ad go?"
  // is settled here without a look at the rest.
  if (words[begin].is("must")) return isOneOf(words[begin + 1], subjects) || grammar_.namesSpeaker(begin + 1);
  // "Can you ..." addresses the assistant and is left to the tests for requests. The length test
  // also makes the read of begin + 2 below valid.
  if (!isOneOf(words[begin], "can could may might") || begin + 2 >= end || words[begin + 1].is("you"))
    return false;
  const bool isBeing = isOneOf(words[begin + 2], "be sound talk speak");
  // "Could we cut it" proposes an edit; with "we", only being, sounding, talking or speaking can
  // be asked about, as in "Could we be too loud?".
  if (words[begin + 1].is("we") && !isBeing) return false;
  // Adding the bool skips an optional "that". In "Could it be that Bob is too loud?" with begin 0,
  // "that" stands at 3, so told becomes 4 and the statement is looked for at "Bob".
  const int told = begin + 3 + int(begin + 3 < end && words[begin + 3].is("that"));
  if (words[begin + 1].is("it") && isBeing && told < end && grammar_.statementAt(told))
    return true;  // "Could it be that Bob is too loud?"
  // A "please" anywhere in the span turns it into a request: the loop below then doesn't run and
  // the answer is false.
  const bool isPlea = std::any_of(words.begin() + begin, words.begin() + end,
                                  [](const Word& word) { return isOneOf(word, "please pls"); });
  // The first telling word from the left decides. A break, a comparative or a word from stating
  // ends the search with false, even if a fault is named further on.
  for (int at = begin + 2; at + 1 < end && !isPlea; ++at) {
    const Word& next = words[at + 1];
    if (words[at].kind == Word::Kind::Break || isComparative(words[at]) || isOneOf(words[at], stating))
      return false;
    // "Too" means excess only if something follows it that can be excessive. Before "and", "for",
    // "at" and the like it means "also", and at the very end of the span the loop doesn't reach
    // it.
    if (words[at].is("too") && next.kind == Word::Kind::Plain && !isOneOf(next, behindAlso)) return true;
    const bool isDoing =  // "Could Bob be mumbling?", but not "could Bob be speaking louder?"
        words[at].is("be") && next.key.endsWith(u"ing") &&
        (at + 2 >= end || words[at + 2].kind == Word::Kind::Break);
    if (isDoing) return true;
    // The fault has to fill the rest of the span. In "could Bob be hard to hear", "be" is at 2 and
    // the phrase runs from 3 for three words to 6, which is end; with more words behind it, it
    // wouldn't count.
    const bool isFault = std::ranges::any_of(
        faults, [&](int fault) { return at + 1 + grammar_.length(at + 1, fault) == end; });
    if (isOneOf(words[at], "be sound seem") && !isComparative(next) && isFault) return true;
  }
  return false;
}

// Finds the "without" that refers back to something already named, as in "it's fine without it",
// or a bare one at the end. A plain word has to stand before it, so a "without" that opens a
// clause, as in "Without the music", doesn't count.
bool Moods::isWithoutIt(int at, int end) const {
  const Words& words = grammar_.words();
  return at > 0 && at < end && words[at].is("without") && words[at - 1].kind == Word::Kind::Plain &&
         (at + 1 == end || isAny(words[at + 1], {"it", "that", "them", "him", "her"}));
}

// Separates "Where he says X, it should be Y", which points to a place in the text, from a real
// question with the same first word.
bool Moods::tellsWhereSaid(int begin, int end) const {
  static const int says = meaning("says");
  const Words& words = grammar_.words();
  // An auxiliary right behind "when" or "where" shows the word order of a question: "Where does he
  // say it" stops here.
  if (begin + 1 >= end || !isAny(words[begin], {"when", "where", "whenever", "wherever"}) ||
      isAny(words[begin + 1], {"do", "does", "did", "is", "was", "are", "were", "has", "have"}))
    return false;
  int said = begin + 1;
  // If there is no verb of saying or reading, said runs up to end; both loops below are then empty
  // and the result is false.
  while (said < end && grammar_.length(said, says) == 0 && !isOneOf(words[said], "read see write wrote"))
    ++said;
  // Two sayings parted by a break set a wrong text against a right one. In the example, "read" is
  // at 2, the comma at 4 and the second "says" at 6. A question mark disables this loop but not
  // the next one.
  for (int at = said + 1; at + 2 < end && !isAsked(end); ++at)  // "Where I read “a”, he says “b”"
    if (words[at].kind == Word::Kind::Break)
      for (int other = at + 1; other < end; ++other)
        if (grammar_.length(other, says) > 0) return true;
  // Starting two words behind the verb leaves room for the text that was said, so its first word
  // isn't mistaken for the "it" of "it should be".
  for (int at = said + 2; at + 1 < end; ++at)
    if (isAny(words[at], {"it", "that"}) && isAny(words[at + 1], {"should", "must", "was"})) return true;
  return false;
}

bool Moods::asksIfPossible(int begin, int end) const {
  static const std::vector<int> idle = meanings({"courtesy", "opening", "exclaiming"}),
                                harmless = meanings({"play", "resume", "go", "find", "read", "export"});
  const Words& words = grammar_.words();
  const int behind = begin - int(begin > 0 && words[begin - 1].is("also"));  // "Can I also | mute it"
  if (behind > 1 && words[behind - 1].is("i") && isOneOf(words[behind - 2], "can could may might"))
    begin = behind - 2;
  // Greetings, exclamations and small connecting words are skipped. The loop below halts at a
  // modal or at "is" even if one of them also counts as idle, since the patterns start there.
  const auto isIdle = [&](int at) {
    return words[at].kind == Word::Kind::Break || isOneOf(words[at], "and but so") ||
           std::ranges::any_of(idle, [&](int meaning) { return grammar_.length(at, meaning) > 0; });
  };
  while (begin < end && !isOneOf(words[begin], "can could may might is") && isIdle(begin)) ++begin;
  // Checks the bound before it reads, so the chain for "is it possible to" may run past a short
  // span.
  const auto says = [&](int at, const char* word) { return at < end && words[at].is(word); };
  // Stays at end while no pattern fits, which makes the final test fail.
  int verb = end;
  if (begin + 1 < end && isOneOf(words[begin], "can could may might")) {
    // Moves one word on only if an article or the like is there, so article > begin + 1 tells that
    // one was found. For "Can this app cut the ums", article is 2 and the verb is looked for at 3.
    const int article = begin + 1 + int(isOneOf(words[begin + 1], "the this your an a"));
    const bool isTool =  // "Can this app cut the ums?"
        article > begin + 1 && article < end &&
        isOneOf(words[article], "app application program programme software tool editor assistant");
    if (isOneOf(words[begin + 1], "i one people users")) verb = begin + 2;
    if (isTool) verb = article + 1;
  }
  if (says(begin, "is") && says(begin + 1, "it") && says(begin + 2, "possible") && says(begin + 3, "to"))
    verb = begin + 4;
  while (verb < end && isOneOf(words[verb], "just also still now simply maybe actually")) ++verb;
  const bool isPlea = std::any_of(words.begin() + begin, words.begin() + end,
                                  [](const Word& word) { return isOneOf(word, "please pls"); });
  // The verb must be one that orders something. Verbs from harmless, like "play" or "export",
  // don't make a question about ability, and neither do "get", "have" or "let" unless they belong
  // to a longer phrase such as "get rid of".
  return verb < end && !isPlea && isOrder(verb) &&  // but "can I have Bob louder?", "can I hear it?"
         std::ranges::none_of(
             harmless, [&](int meaning) { return grammar_.length(verb, meaning) > 0; }) &&
         (grammar_.doingLength(verb) > 1 || !isOneOf(words[verb], "get have let"));
}

// Tells whether a turn at this word, "but" or a comma, leads on to an excuse for what came before.
// Beyond the turn it goes by the next few words alone, so a pronoun there is enough.
bool Moods::excusesAt(int at) const {
  static const int fine = meaning("fine");
  const Words& words = grammar_.words();
  const int told = at + 1;
  // The comma counts only if "though" is among the last two entries of the whole message, as in
  // "it's loud, it's nice though".
  const bool isTurned =  // but not "as though"
      at > 0 && ((isOneOf(words[at], "but though although yet") && !words[at - 1].is("as")) ||
                 (words[at].text == u"," && hasAny(words.mid(words.size() - 2), "though")));
  return isTurned && told + 1 < words.size() &&
         (isOneOf(words[told], "it it's that that's they they're he he's she she's") ||
          grammar_.length(told, fine) > 2);  // "... but I can live with it"
}

// Catches "Where he coughs, cut it", where the clause with "where" gives the place for an order.
// The entry at begin is read before the length is tested, so begin must be a valid position.
bool Moods::ordersThere(int begin, int end) const {
  const Words& words = grammar_.words();
  if (!words[begin].is("where") || begin + 1 >= end || isAsked(end) || !grammar_.statementAt(begin + 1))
    return false;
  // The scan runs to the end of the message and not to end, because the order stands behind the
  // comma that closes the clause. In "Where he coughs, cut it" the verb is at 2, so the search
  // starts at 4, right on "cut".
  for (int at = grammar_.statementAt(begin + 1)->verb + 2; at + 1 < int(words.size()); ++at)
    if (isOrder(at) && isOneOf(words[at + 1], "it that them those")) return true;
  return false;
}

// Tells the order "have the music come in later" from the question "have the ums gone", which
// opens with the same word.
bool Moods::isArranged(int begin, int end) const {
  const Words& words = grammar_.words();
  if (begin + 1 >= end || !words[begin].is("have") || isAsked(end)) return false;
  // Behind a speaker, a bare verb from this list is required: "have Bob say it" arranges
  // something, whereas a participle there would ask about the past.
  if (grammar_.namesSpeaker(begin + 1))  // but "have Bob's ums gone"
    return begin + 2 < end && isOneOf(words[begin + 2], "say talk speak start begin come pause wait run");
  // Without a speaker, one word in "-ed" or a participle such as "been" anywhere in the span marks
  // a question about what has happened.
  return isOneOf(words[begin + 1], "the this that it my our his her") &&
         std::none_of(words.begin() + begin, words.begin() + end, [](const Word& word) {
           return word.key.endsWith(u"ed") || isOneOf(word, "been gone done got");
         });
}

// Looks for a person who "thought" or "assumed" something. The transcript, the software and
// articles are in others, because "the software thought" tells of a misheard word and "second
// thought" is a set phrase.
bool Moods::isAssumed(int begin, int end) const {
  constexpr SmallWords others =  // "The software thought he said “flower”", "on second thought"
      "it you transcript transcription text captions subtitles software app program computer machine second "
      "a "
      "the";
  const Words& words = grammar_.words();
  // told points behind the verb. It starts at 2 or later so that told - 2 is a valid position, and
  // runs up to end inclusive so that the last word is tested too; a verb right before begin also
  // counts.
  for (int told = std::max(begin, 2); told <= end; ++told)
    if (isOneOf(words[told - 1], "thought assumed") && words[told - 2].kind == Word::Kind::Plain &&
        !isOneOf(words[told - 2], others))
      return true;
  return false;
}

bool Moods::isOnlySpokenOf(int verb) const {
  constexpr SmallWords
      adverbs = "just also only always often still even now really simply already maybe perhaps never then",
      modals = "would should could might must may can will i'd we'd you'd he'd she'd they'd",
      others = "he she they people everybody everyone somebody someone",
      // Where one of these stands, or one of those before "to", somebody wants it done.
      wishing =
          "want wants wanted like love prefer need needs needed get have has got ought please ask asks asked "
          "told "
          "tell help wish hoping supposed decided let make",
      asking =
          "as possible way chance option able said forget remember time best better good great nice cool "
          "lovely "
          "helpful necessary important ahead try going go ready sure step thing idea plan goal job task and "
          "then "
          "now used happy glad grateful next first or instead only how here begin start is there",
      feeling = "good glad happy sad sorry lucky relieved shame pity nice great thing";
  const Words& words = grammar_.words();
  // Adverbs don't change who governs whom, so they are stepped over, including words in "-ly" of
  // more than four letters. That length keeps short words such as "ugly" from being skipped.
  const auto before = [&](int at) {  // without what may stand between; -1 where the clause begins
    for (--at; at >= 0 && words[at].kind == Word::Kind::Plain; --at)
      if (!isOneOf(words[at], adverbs) && !(words[at].key.endsWith(u"ly") && words[at].key.size() > 4))
        return at;
    return -1;
  };
  // Accepts the -1 that before returns, so the tests below can be chained without a check of their
  // own.
  const auto isAt = [&](int at, SmallWords keys) { return at >= 0 && isOneOf(words[at], keys); };
  int first = verb;
  while (first > 0 && words[first - 1].kind != Word::Kind::Break) --first;
  const int last = before(verb), governing = last < 0 ? -1 : before(last);
  // Dictated text may lack its question mark; an adverb right before the verb then serves as the
  // sign that "does" or "did" asks. verb > first + 1 makes sure that a subject stands in between.
  const bool isInQuestion =  // "Does muting Bob also | mute the music", dictated
      verb > first + 1 && isOneOf(words[verb - 1], "also still even then automatically");
  // This test and the next go by the first word of the clause, so they have to come before the
  // early exit for a verb with nothing in front of it.
  if (isOneOf(words[first], "does did") && first < verb && (isAsked(int(words.size())) || isInQuestion))
    return true;
  if (isOneOf(words[first], "i'll we'll") && first + 1 < verb && words[first + 1].is("let"))
    return true;  // "I'll let Tom | fix it"
  // Nothing but adverbs stands before the verb in its clause, so it can be an order: "Just cut
  // it".
  if (last < 0) return false;
  const Words head = words.mid(first, last - first);
  const bool isPast =  // "I should have | cut it", "I should've cut it"
      words[last].key.endsWith(u"'ve") ||
      (words[last].is("have") &&
       (isAt(governing, modals) ||  // "Could we have | removed it?", but not "could we have less noise?"
        (isAt(governing, "i we you") && isAt(before(governing), modals) &&
         (words[verb].key.endsWith(u"ed") || isOneOf(words[verb], "cut taken")))));
  const bool isPossible = isAt(last, "might may could can would will") && isAt(governing, "i");
  // Looks for what somebody does habitually. The subject must be right in front of the verb, and a
  // name with an apostrophe is no subject: "Bob's cuts" are things.
  bool isHabit = false;  // "Bob takes my breath away", but not "Bob takes a huge breath"
  for (int at = first + 1; at <= verb; ++at) {
    // Finds the end of the phrase, because "takes", "puts" and "turns" count only with a particle
    // in last place. In "Bob takes my breath away", end is 5 and the word at 4 is "away".
    int end = at + 1;
    while (end < words.size() && words[end].kind != Word::Kind::Break) ++end;
    isHabit |=
        (isOneOf(words[at], "cuts throws drops removes deletes mutes replaces") ||
         (isOneOf(words[at], "takes puts turns") && isOneOf(words[end - 1], "away out off up down"))) &&
        (isOneOf(words[at - 1], "he she it who nobody somebody someone everybody everyone") ||
         (grammar_.namesSpeaker(at - 1) && !words[at - 1].key.contains(u'\'')));
  }
  // Either word of "have no" may be the one taken for an edit, so both positions are handled:
  // "have" with "no" behind it, or "no" with "have" before it.
  const bool isMissing =  // "Now we have no sponsor"
      isOneOf(words[verb], "have has had")
          ? verb + 1 < words.size() && words[verb + 1].is("no") && isAt(last, "i we you he she they it")
          : words[verb].is("no") && isAt(last, "have has had got") &&
                isAt(governing, "i we you he she they it");
  const bool isOwn =  // "Let me | cut it", but not "let me | hear it"
      isAt(last, "me") && isAt(governing, "let") &&
      !isOneOf(words[verb],
               "hear listen see have get play read know go work open switch download export monitor audition "
               "preview");
  if (isPast || isPossible || isHabit || isMissing || isOwn || isAt(last, "dare dared")) return true;
  if (words[last].is("to"))
    return governing >= 0 && !isOneOf(words[governing], asking) &&
           !hasAny(words.mid(first, last - first), wishing);
  // "Thanks for cutting it" looks back on an edit, whereas "how about cutting it" suggests one,
  // and so do "instead of" and "think about".
  if (words[verb].key.endsWith(u"ing") && isAt(last, "for about of from against at despite"))
    return governing >= 0 && !isOneOf(words[governing], "how what start instead think");
  // who is the subject in front of the verb. With "should" or "must" in between it lies one word
  // further back, and who < last then also records that such a modal is there.
  int who = last;  // "I wonder if | we should cut it", "Ann thinks | we should cut it"
  if (isAt(last, "should must")) who = governing;
  const bool isWhether = who < last && isAt(who - 1, "if whether"),
             isThought = who < last && isAt(who, "we i you") &&
                         isAt(who - 1, "thinks believes feels reckons finds wonders thought suggested") &&
                         !isAt(who - 2, "i we");
  const bool isToldThere =  // "Bob says you should | throw the loaf away"
      who < last && isAt(who, "you") && isAt(who - 1, "says said tells") && who > 1 &&
      grammar_.namesSpeaker(who - 2);
  // "That" may stand between the judgement and the subject. For "Good thing you cut it", who is 2
  // and judging is 1, "thing"; with "that" inserted, judging still lands on "thing".
  const int judging = who - 1 - int(isAt(who - 1, "that"));  // "Good thing | you cut it"
  const bool isJudged = who == last && (isAt(who, "you we i") || isAt(who, others)) && isAt(judging, feeling);
  return isWhether || isThought || isToldThere || isJudged;
}

// Tells whether an edit is meant for a later episode or is a note to oneself, and so isn't wanted
// now. The time may open the verb's own clause or fill the one before it.
bool Moods::isForAnotherTime(int verb) const {
  static const int anotherTime = meaning("another time");
  constexpr SmallWords leading = "for in from on at and so ok okay the my our but until by";
  const Words& words = grammar_.words();
  int first = verb;
  // Skips small leading words, then returns the position behind the time phrase. The result is
  // behind begin when something is found, so a test for > 0 is enough.
  const auto endOfTime = [&](int begin, int end) {  // where such a time ends; -1 if none begins there
    while (begin < end && isOneOf(words[begin], leading)) ++begin;
    const int length = begin < end ? grammar_.length(begin, anotherTime) : 0;
    return length > 0 ? begin + length : -1;
  };
  while (first > 0 && words[first - 1].kind != Word::Kind::Break) --first;
  if (endOfTime(first, verb) > 0) return true;
  // "For the next episode, | cut it": nothing else is said before.
  int begin = first - 1;
  while (begin > 0 && words[begin - 1].kind != Word::Kind::Break) --begin;
  // Only the words between the previous break and the colon are searched, so a "tomorrow" in an
  // earlier sentence has no effect.
  const bool isNote =  // "Note to self: | cut it", "plan for tomorrow: | cut it"
      first > 1 && words[first - 1].text == u":" &&
      hasAny(words.mid(begin, first - 1 - begin),
             "self idea ideas plan plans tomorrow later reminder someday rule advice tip motto always");
  if (isNote) return true;
  // The time phrase has to end exactly at the comma. With other words left over, that clause says
  // something of its own, and the order behind it isn't put off.
  return first > 1 && words[first - 1].text == u"," && begin < first - 1 &&
         endOfTime(begin, first - 1) == first - 1;
}

// Finds remarks that hold two quoted texts against each other without asking for a change. A
// single word from righting, such as "should" or "wrong", makes it a correction, and the answer is
// false.
bool Moods::comparesTexts(int begin, int end) const {
  static const int being = meaning("being"), finite = meaning("finite");
  constexpr SmallWords righting =
      "should must shall wrong right correct incorrect mistake typo error supposed meant instead rather "
      "change "
      "replace make put write fix let use swap turn please but want wants need needs";
  const Words& words = grammar_.words();
  std::vector<int> quoted;
  for (int at = begin; at < end; ++at) {
    if (isOneOf(words[at], righting)) return false;
    if (words[at].kind == Word::Kind::Quoted) quoted.push_back(at);
  }
  // One quoted text has nothing to be compared with, and with three it would be unclear which two
  // belong together.
  if (quoted.size() != 2) return false;
  // The word behind the first quotation shows whether that text is the subject, as in "X sounds
  // odd next to Y". A plain word in "-s" passes for such a verb even if the grammar has no meaning
  // for it.
  const int verb = quoted[0] + 1, other = quoted[1];
  const bool isCompared = words[other - 1].is("than") && other > verb + 1;
  const bool isSubject = grammar_.length(verb, being) > 0 || grammar_.length(verb, finite) > 0 ||
                         (words[verb].kind == Word::Kind::Plain && words[verb].key.endsWith(u's'));
  // "“Starter” is “levain”", "“starter” is off, it's “levain”"
  return isCompared ||
         (isSubject && !isOneOf(words[other - 1], "is was it's its that's be really actually not"));
}

// The order of the tests matters. Patterns that settle the matter without a question mark come
// first, and orders that merely look like questions are sorted out before the general test for
// asking words. The mark is consulted last, because people also put one behind a polite request.
bool Moods::isQuestion(int begin, int end) const {
  static const int opening = meaning("opening"), asking = meaning("asking"),
                   requesting = meaning("requesting"), courtesy = meaning("courtesy"),
                   precaution = meaning("precaution");  // "Before I change anything, which ...?"
  const Words& words = grammar_.words();
  // Openings and punctuation may follow one another, so they are skipped until neither fits. The
  // longer of the two matches is taken, which keeps the span from starting in the middle of a
  // phrase.
  while (begin < end) {
    const int length = words[begin].kind == Word::Kind::Break
                           ? 1
                           : std::max(grammar_.length(begin, opening), grammar_.length(begin, precaution));
    if (length == 0) break;
    begin += length;
  }
  if (begin >= end || grammar_.tellsOfOthers(begin - 1)) return false;
  // "What a mess" is an exclamation, though it starts like a question.
  if (words[begin].is("what") && begin + 1 < end && isAny(words[begin + 1], {"a", "an"})) return false;
  if (isArranged(begin, end)) return false;
  for (int at = begin; at + 2 < words.size(); ++at)  // "Can you do it, or do I have to?"
    if (words[at].is("or") && isOneOf(words[at + 1], "do should must") && isOneOf(words[at + 2], "i we"))
      return true;
  // Has to run before the test for "could" with a speaker further down, which would turn "Could
  // Bob be mumbling?" into a request.
  if (asksIfSo(begin, end)) return true;
  if (ordersWhatIsThere(begin, end)) return false;
  static const int itSays = meaning("it says");
  const bool isToSay =
      begin + 1 < end && words[begin].is("should") && isAny(words[begin + 1], {"say", "read", "be"});
  if (isToSay || grammar_.length(begin, itSays) > 1) return false;  // "Should say mic, not microphone"
  if (tellsWhereSaid(begin, end)) return false;
  const bool isToSpeak =  // "Can he say “...” instead?"
      begin + 2 < end && isAny(words[begin + 1], {"he", "she"}) && words[begin + 2].is("say");
  // With a speaker, a quotation or "he say" behind it, "can" asks for a change in the recording
  // and not for an answer. Questions about faults have already returned true above.
  if (isAny(words[begin], {"can", "could"}) && begin + 1 < end &&
      (isToSpeak || grammar_.namesSpeaker(begin + 1) || words[begin + 1].is("speaker") ||
       words[begin + 1].kind == Word::Kind::Quoted))
    return false;      // "Could Bob be louder?"
  const bool isTime =  // "When he says words with p, it booms", but "when Bob speaks?"
      words[begin].is("when") && begin + 1 < end && !isAsked(end) && grammar_.statementAt(begin + 1) &&
      !PlainStatement::isOfUser(words[begin + 1]) && grammar_.statementAt(begin + 1)->verb > begin + 1;
  // Covers what isTime misses when no statement is recognised: a speaker followed by a word in
  // "-s", as in "When Ann reads".
  const bool isWhile =  // "When Ann reads the ad I want no noise"
      words[begin].is("when") && begin + 4 < end && !isAsked(end) && grammar_.namesSpeaker(begin + 1) &&
      words[begin + 2].key.endsWith(u's');
  if (isTime || isWhile || ordersThere(begin, end)) return false;
  if (asksIfPossible(begin, end)) return true;
  // "Do the voices sound thin to you?", but "do the ums"
  if (words[begin].is("do") && begin + 1 < end && grammar_.statementAt(begin + 1)) return true;
  // A courtesy phrase of more than two words works as a request in its own right; shorter ones,
  // such as "please", don't change the reading here.
  const int polite = grammar_.length(begin, courtesy);  // "Is it possible that you ...?"
  const int request = std::max(grammar_.length(begin, requesting), polite > 2 ? polite : 0);
  // The longer match wins, since asking and requesting phrases can begin with the same word.
  if (grammar_.length(begin, asking) > request) return true;
  if (isTag(end + 1)) return true;  // "We have to be at -16. Are we?"
  // What follows the request decides. "Can you tell me how long it is" goes on with an asking word
  // and is judged again from there; "can you cut it" doesn't, so it is an order. The span shrinks
  // with each such call, which ends the recursion.
  if (request > 0)                  // "Can you tell me how ...?", but "can we have the old one back?"
    return begin + request < end && !isAny(words[begin + request], {"have", "do"}) &&
           grammar_.length(begin + request, asking) > 0 && isQuestion(begin + request, end);
  // From here on a question mark is required; what remains is to find out whether it belongs to a
  // request after all.
  if (!isAsked(end)) return false;
  // The mark belongs to what stands right before it: "the hiss in the background, can we lose it?"
  int last = end;
  while (last > begin && words[last - 1].kind == Word::Kind::Break) --last;
  while (last > begin && words[last - 1].kind != Word::Kind::Break && !words[last - 1].is("but")) --last;
  // Only the last part is judged if the span has several. In "the hiss in the background, can we
  // lose it?", last is at "can", and the first part no longer matters.
  if (last > begin) return isQuestion(last, end);
  // "Could you cut the ums and make Bob louder?" is all one request.
  const bool isListed =
      begin > 0 && isAny(words[begin - 1], {"and", "then"});  // "..., cut the ums, and ...?"
  // In a list joined by "and" or "then", a comma doesn't end the search for the request that
  // opened it, so the last item of "could you trim it, cut the ums, and mute her?" still belongs
  // to "could you".
  const auto isBeyond = [&](const Word& word) {
    return word.kind == Word::Kind::Break && (!isListed || word.text != u",");
  };
  for (int at = begin - 1; at >= 0 && !isBeyond(words[at]); --at)
    if (grammar_.length(at, requesting) > 1) return false;
  // "Any loud breaths in there?", but not "please remove the first sentence?"
  while (begin < end && grammar_.length(begin, courtesy) > 0) begin += grammar_.length(begin, courtesy);
  // Tells whether this is all that was said, apart from small words. "Without the music?" alone
  // wonders aloud, whereas behind another clause it belongs to what was asked there.
  const bool isAlone = std::none_of(words.begin(), words.begin() + begin, [](const Word& word) {
    return word.kind == Word::Kind::Plain && !isAny(word, {"and", "ok", "but", "so"});
  });
  if (begin < end && wantsBriefly(begin, end)) return false;
  // With the mark, a span that names no edit is a question: "Any loud breaths in there?". One that
  // names an edit stays a request.
  return begin < end && (!grammar_.doesSomething(begin) || (isAlone && words[begin].is("without")));
}

// Recognises short wishes that carry a question mark but no proper sentence, such as "Bob louder?"
// or "A pause after the intro?". The span mustn't be empty, since its last word is read.
bool Moods::wantsBriefly(int begin, int end) const {
  static const int silence = meaning("silence"), after = meaning("after"), before = meaning("before");
  const Words& words = grammar_.words();
  // A full statement or a form of "to be" means that something is said or asked about, so it can't
  // be a clipped wish.
  for (int at = begin; at < end; ++at)
    if (grammar_.statementAt(at) || isOneOf(words[at], "than any is are was were")) return false;
  // The variable hides the method of the same name from its own declaration on, hence this->.
  const bool isOrder = this->isOrder(begin) && begin + 1 < end &&
                       isOneOf(words[begin + 1], "it them that this him her his my the") &&
                       !isOneOf(words[begin], "without no");
  const bool isChange = end - begin < 4 && grammar_.namesSpeaker(begin) && isComparative(words[end - 1]);
  bool isPause = false, isPlaced = words[end - 1].is("there");
  // "After" and "before" count only once the pause has been named: in "a pause after the intro"
  // the pause is at 1 and "after" at 2. The flags stay set, so words in between do no harm.
  for (int at = begin; at < end; ++at) {
    isPause |= grammar_.length(at, silence) > 0 || words[at].is("pause");
    isPlaced |= isPause && (grammar_.length(at, after) > 0 || grammar_.length(at, before) > 0);
  }
  // An article or a number at the front shows that something new is wanted: "two seconds of
  // silence before the ad".
  const bool isNew = isOneOf(words[begin], "a an another some") || numberAt(words, begin);
  return isOrder || isChange || (isNew && isPlaced);
}

// Reads "What he says at 0:38 needs to vanish" as an order, although it opens with "what". With a
// question mark it is never taken as one.
bool Moods::ordersWhatIsThere(int begin, int end) const {
  static const int after = meaning("after"), before = meaning("before"), remove = meaning("remove");
  const Words& words = grammar_.words();
  if (begin + 3 >= end || !isOneOf(words[begin], "what whatever") || isAsked(end)) return false;
  // The removing phrase must begin with a modal or a verb of need and reach exactly to end. A lone
  // "has" in the middle of the sentence therefore proves nothing.
  for (int at = begin + 3; at < end; ++at)  // "What he says at 0:38 needs to vanish"
    if (grammar_.length(at, remove) > 1 && at + grammar_.length(at, remove) == end &&
        isOneOf(words[at], "can must should has have needs need may shouldn't mustn't can't"))
      return true;
  if (!isOneOf(words[begin + 1], "comes is was follows stands")) return false;
  const int place = begin + 2;
  // "What follows" already names a place; behind the other verbs, "after" or "before" has to come
  // next, as in "what comes after the outro".
  if (!words[begin + 1].is("follows") && grammar_.length(place, after) == 0 &&
      grammar_.length(place, before) == 0)
    return false;
  // Once the place is certain, a removing word anywhere behind it is enough.
  for (int at = place; at < end; ++at)
    if (grammar_.length(at, remove) > 0) return true;
  return false;
}

// Narrower than isQuestion: it accepts yes/no questions about how things are, but not questions
// about ability, those starting with "how to", or those asking which or what.
bool Moods::asksWhetherSo(int begin, int end) const {
  static const int opening = meaning("opening");
  static const int asking = meaning("asking"), howTo = meaning("how to");
  if (isTag(end + 1)) return true;
  // begin may lie in the middle of a clause, so first goes back to its start. The opening "can I"
  // would otherwise go unseen.
  int first = begin;  // "Can I | cut the ums?" doesn't ask for them.
  while (first > 0 && grammar_.words()[first - 1].kind != Word::Kind::Break) --first;
  if (asksIfPossible(first, end)) return false;
  while (first < end && grammar_.length(first, opening) > 0) first += grammar_.length(first, opening);
  if (asksIfSo(first, end))  // "Must the ad go?" doesn't ask for what is said there.
    return !grammar_.words()[first].is("must") || hasAny(grammar_.words().mid(first, end - first), "be");
  if (first < end && grammar_.length(first, howTo) > 0) return false;
  while (begin < end && grammar_.length(begin, opening) > 0) begin += grammar_.length(begin, opening);
  // Without an asking word, the question mark has to carry the question by itself.
  if (begin < end && grammar_.length(begin, asking) == 0) return isAsked(end);  // "Any breaths left?"
  // Among the asking words, the auxiliaries open a yes/no question; "which" or "how many" want
  // another kind of answer and give false.
  return begin < end && isAny(grammar_.words()[begin],
                              {"did", "didn't", "have", "haven't", "has", "hasn't", "had", "is", "isn't",
                               "are", "aren't", "was", "wasn't", "were", "weren't", "does", "doesn't", "do"});
}

// Returns a remark if the span merely tells something, together with the place it tells of, or
// nothing if a word in it could ask for an edit. When unsure it returns nothing, so an order isn't
// swallowed as chat. Setting up the place and the statement comes first, since the loop over the
// words depends on both.
std::optional<Remark> Moods::remarkIn(int begin, int end, bool isBehindEdit, bool isBehindMove) const {
  static const int telling = meaning("telling"), courtesy = meaning("courtesy"), limit = meaning("limit"),
                   stating = meaning("stating"), binding = meaning("binding"),
                   approving = meaning("approving"), joint = meaning("joint"), repeats = meaning("repeats");
  const Words& words = grammar_.words();
  if (end - begin < 2 || end - begin > kLongestRemark) return std::nullopt;
  // "Because my mother listens to this, ..."
  const bool isReason = grammar_.givesReason(begin) && grammar_.length(begin, telling) == 0;
  if (isReason) ++begin;
  static const Subject nothing;
  Clause clause(grammar_, begin, end, nothing);
  auto part = clause.pauseIn();
  const bool isOfPause = part.has_value();
  // A pause named at the very start makes up for a missing statement further down.
  const bool tellsOfPause = isOfPause && part->begin == begin;  // "After “winter” there's a gap"
  // "Between 0:50 and 0:54 | there's nothing of interest"
  const auto place = isOfPause || grammar_.statementAt(begin) ? std::nullopt : clause.partIn();
  // A place in front is stepped over, along with one break behind it, so that the statement is
  // looked for where it begins. The place may start one word late, behind a small word.
  int told = place && place->begin <= begin + 1 ? place->end : begin;
  if (told > begin && told < end && words[told].kind == Word::Kind::Break) ++told;
  // If the place fills the whole span, told equals end, and the statement is looked up at begin
  // instead.
  const auto& statement = grammar_.statementAt(told < end ? told : begin);
  // Without a statement, the words have to open with a telling phrase or a speaker, and not
  // politely; otherwise they could be a clipped request.
  if (!statement && !tellsOfPause &&
      (grammar_.length(begin, courtesy) > 0 ||
       (grammar_.length(begin, telling) == 0 && !grammar_.namesSpeaker(begin) &&
        !words[begin].is("speaker"))))
    return std::nullopt;
  static const int retracting = meaning("retracting");
  // Taking back an edit that was just asked for calls for action, so it mustn't pass as a remark.
  for (int at = begin; at < end; ++at)  // "Remove the ums. I changed my mind."
    if (isBehindEdit && grammar_.length(at, retracting) > 0) return std::nullopt;
  const bool isWish = statement && statement->kind == PlainStatement::Kind::Wish;
  // A wish is a request unless a telling phrase opens it or it merely explains what the recording
  // is for.
  if (isWish && grammar_.length(begin, telling) == 0 && !isPurpose(begin, end)) return std::nullopt;
  if (!isOfPause) part = clause.partIn();
  // "Ann will do her part again next week" is about her.
  const bool isOwn = part && statement && part->begin > begin && part->end - part->begin > 1 &&
                     !grammar_.subjectIn(begin, statement->verb).speaker.isEmpty() &&
                     isOneOf(words[part->end - 2], "his her their my our");
  // The place found is the verb itself and not something the remark is about, so it is dropped.
  const bool isVerb = part && statement && statement->verb == begin && part->begin == begin;
  if (isOwn || isVerb) part.reset();  // "Ann's | shouting at me"
  if (const Subject named = grammar_.subjectIn(begin, end);
      named.meaning == repeats && !named.words.isEmpty())
    part.reset();  // 'The word "and" is there twice'
  // "I'm new here"
  if (part && part->target.kind == Target::Kind::Selection && !grammar_.hasSelection()) part.reset();
  const bool isOnlyDescribed =
      isDescribed(begin, end) &&
      (isBehindEdit || std::any_of(words.begin() + begin, words.begin() + end,
                                   [](const Word& word) { return word.is("most"); }));
  // Behind an edit, "it's a great opener" explains the edit, and its words don't point to a new
  // place.
  if (isOnlyDescribed) part.reset();
  static const int often = meaning("often"), says = meaning("says");
  bool isHabit = false;  // "He says you know way too often"
  // This is settled for the whole span before the loop, because "often" may come long after the
  // "says" it belongs to.
  for (int at = begin; at < end; ++at) isHabit |= grammar_.length(at, often) > 0;
  const bool isLiked =  // "I like the soft ones"
      isBehindEdit && statement && isAny(words[statement->verb], {"like", "likes", "love", "loves"});
  // "This is for internal training only" restricts nothing, "only the first um is bad" does.
  const bool namesNothing = statement && !part && !namesThing(begin, end);
  static const int ownEars = meaning("own ears"), comparison = meaning("comparison"),
                   silence = meaning("silence"), timeTold = meaning("time told");
  // "Ann asked not to appear"
  const auto isDeclined = [&](int at) {
    return words[at].is("not") && at + 1 < end && words[at + 1].is("to") && statement &&
           at > statement->verb && statement->kind == PlainStatement::Kind::Told && isOfOthers(begin) &&
           std::none_of(words.begin() + at, words.begin() + end, [&](const Word& word) {
             // The lambda gets the word by reference, so subtracting the start of the array gives
             // its position. A parameter taken by value would break this.
             return grammar_.doesSomething(int(&word - words.constData()));
           });
  };
  const bool worksWithout = end - begin > 3 && isWithoutIt(end - 2, end);  // "It's fine without it"
  bool isOfPeople = false;  // "It confuses people who | don't bake"
  // Each word is tested for turning the remark into a request; one that binds, limits or begins
  // something new ends it. The flags below are exceptions for words that look that way but are
  // harmless where they stand.
  for (int at = begin; at < end; ++at) {
    // Once set, this covers the plain words that follow, since they describe the people. A break
    // is still tested below, because something new may begin there.
    isOfPeople |=
        at > begin && words[at].is("who") && isOneOf(words[at - 1], "people listeners those somebody anyone");
    if (isOfPeople && words[at].kind == Word::Kind::Plain) continue;
    // "I'm on the train without headphones", "some words are said twice"
    const auto idle = [&] {
      // Only longer matches are skipped here: more than one word for repeats, more than two for
      // silence. Short ones may name the thing the remark is about.
      const int repeated = grammar_.length(at, repeats);
      const int silent = grammar_.length(at, silence);  // "holes where nobody says anything"
      return std::max({grammar_.length(at, ownEars), grammar_.length(at, comparison),
                       grammar_.length(at, timeTold), repeated > 1 ? repeated : 0, silent > 2 ? silent : 0});
    };
    while (at < end && idle() > 0) at += idle();
    if (at >= end) break;
    // The statement's own beginning, at told, is exempt, since something is bound to begin there.
    if (at > begin && at != told && !isWithoutIt(at, end) && (asksForMore(at) || grammar_.beginsAnew(at)))
      return std::nullopt;
    // Words that name the place are no limits or orders in themselves. This comes after the test
    // for a new request, which is made even inside the place.
    if (part && at >= part->begin && at < part->end) continue;
    // Steps over articles and quantities to the thing that was said; the bound keeps said on the
    // last word of the span at most.
    int said = at + 1;  // "He says some words twice"
    while (said + 1 < end && isAny(words[said], {"some", "the", "a", "an", "many", "too", "his", "her"}))
      ++said;
    const bool isQuoting =  // 'I said "damn"', "he says um"
        said < end && (words[said].kind == Word::Kind::Quoted || (isHabit && grammar_.length(at, says) > 0) ||
                       grammar_.repeatAt(said).length > 0 ||
                       grammar_.subjectIn(said, said + 1).meaning >= 0 || grammar_.length(said, repeats) > 0);
    const bool isTelling =  // "My husband says Bob is hard to hear"
        at + 2 < end &&
        (grammar_.length(at, says) > 0 || isOneOf(words[at], "think thinks believe know hope")) &&
        (grammar_.statementAt(at + 1 + int(words[at + 1].is("that"))) || isDeclined(at + 1));
    bool isNegated = at > begin && words[at - 1].is("never") && words[at].is("keep");
    // A denying phrase counts if it reaches right up to this word. With "isn't" at 1 and a length
    // of 1, the word at 2 is denied, but the one at 3 isn't.
    for (int denied = begin; denied < at; ++denied)  // "isn't good", "doesn't sound nice"
      isNegated |= grammar_.length(denied, stating) > 0 && denied + grammar_.length(denied, stating) >= at;
    const bool isGone =  // "I've got to leave in five minutes"
        words[at].is("leave") &&
        (at + 1 == end || isAny(words[at + 1], {"in", "at", "for", "now", "soon", "early", "today"}));
    // Looks at most four words ahead for a silence. In "We leave long holes", "leave" is at 1 and
    // the match at 3, so "leave" tells what the speakers do and doesn't ask to keep anything.
    int left = at + 1;  // "We leave long holes between the sentences"
    while (left < end && left < at + 4 && grammar_.length(left, silence) == 0) ++left;
    // Hides the isHabit declared before the loop. isQuoting above still reads the outer one, so
    // moving this line further up would change its meaning.
    const bool isHabit =  // "I keep fiddling with the knob"
        isAny(words[at], {"keep", "keeps"}) && at + 1 < end && words[at + 1].key.endsWith(u"ing");
    const bool isEffect =  // "The silences make people think"
        at > begin + 1 && isAny(words[at - 2], {"make", "makes", "made", "let", "lets"});
    const bool isMade =
        isHabit || isEffect ||
        (statement && at == statement->verb && isAny(words[at], {"leave", "leaves", "keep"}) && left < end &&
         grammar_.length(left, silence) > 0);
    const bool isIdea =  // "It would be a great opener"
        at > begin + 2 && isAny(words[at - 1], {"a", "an"}) &&
        std::any_of(words.begin() + begin, words.begin() + at,
                    [](const Word& word) { return word.is("would"); });
    const bool isOfAudience =  // "People decide quickly if they stay", "... to stay tuned"
        isOneOf(words[at], "stay stays") && at > begin &&
        ((isOneOf(words[at - 1], "they who people listeners") && namesNothing) ||
         (at + 1 < end && isOneOf(words[at + 1], "tuned awake with around focused interested listening on")));
    // Praise would normally ask to leave something as it is, so it ends the remark, except where
    // the word has another sense here or praises a move just made.
    const bool approves =  // but "put it first, it makes a nice hook"
        (grammar_.length(at, approving) > 0 && !isGone && !isMade && !isBehindMove && !isOfAudience &&
         !worksWithout) ||
        (isLiked && at == statement->verb);
    // Combines praise and binding words with the exceptions gathered above. If the remark names
    // nothing, a binding word has nothing to hold on to and is ignored, while praise still counts.
    const bool binds =
        (approves || (!namesNothing && !isGone && !isMade && grammar_.length(at, binding) > 0)) &&
        !isRoleTold(at, end) && !isQuoting && !isTelling && !isNegated && !(part && words[at].is("just"));
    const bool isNever =  // "Ann never signed the form"
        words[at].is("never") && statement && statement->kind == PlainStatement::Kind::Told &&
        at < statement->verb;
    const bool isAlike =
        at > begin && words[at].is("if") && words[at - 1].is("as");  // "He talks as if he's ill"
    // "Only" and its like restrict an edit if there is something to restrict, so they are ignored
    // where the remark names nothing.
    const bool limits = !namesNothing && !isAlike && grammar_.length(at, limit) > 0 &&
                        grammar_.length(at, stating) == 0 && !isDeclined(at) && !isNever;
    const bool isDegree =  // "He talks so fast"
        words[at].is("so") && at > begin && at + 1 < end && !grammar_.statementAt(at + 1) &&
        !grammar_.doesSomething(at + 1) &&
        (grammar_.length(at + 1, courtesy) == 0 || words[at + 1].key.endsWith(u"ly"));
    const bool isAsideWithout =  // "As this goes out without a sponsor"
        isWithoutIt(at, end) || (isReason && words[at].is("without"));
    if ((binds || limits) && !isAsideWithout && !isIdea) return std::nullopt;
    const bool isList = words[at].is("and") && grammar_.continuesList(at + 1, end);  // "all noise and ums"
    const bool isOpening = at == begin && statement.has_value();  // "..., and so are my listeners"
    // A break or a joining word starts a second part, which may hold an order. It is let through
    // only if the remark names nothing and the rest is a harmless afterthought.
    const bool isJoint = words[at].kind == Word::Kind::Break ||
                         (grammar_.length(at, joint) > 0 && !isDegree && !isList && !isOpening);
    if (isJoint && !(namesNothing && isAfterthought(at, end))) return std::nullopt;
  }
  // "The transcript says Flower Power, but it's Flour Power"
  const bool mayCorrect =
      !isOnlyDescribed && (words[begin].is("it's") || words[begin].is("it") || words[begin].is("that's") ||
                           (statement && words[statement->verb].is("said")));
  // Plain means that the remark needs no look at the recording's text: it tells a past event, or
  // it names nothing and can't be a correction like "it's Flour Power".
  const bool isPlain = statement && (statement->kind == PlainStatement::Kind::Told ||
                                     (namesNothing && !mayCorrect && (!isWish || isPurpose(begin, end))));
  return Remark{std::move(part), isOfPause, isPlain};
}

// Finds the order behind a frame such as "my boss asked me to". Returns its position, or begin
// unchanged if there is no such frame, so callers can go on from the result either way.
int Moods::behindFrame(int begin, int end) const {
  static const int framing = meaning("framing"), audience = meaning("audience"), joint = meaning("joint");
  static const std::vector<int> others = {meaning("play"),   meaning("go"),   meaning("keep"),
                                          meaning("rename"), meaning("find"), meaning("duplicate")};
  const Words& words = grammar_.words();
  // Wider than doesSomething, because the verbs in others are also asked for behind a frame.
  const auto asks = [&](int at) {
    return grammar_.doesSomething(at) ||
           std::ranges::any_of(others, [&](int meaning) { return grammar_.length(at, meaning) > 0; });
  };
  int at = begin;
  bool isProposed = false;  // "It's about time we ...", but not "I think we cut them"
  while (at < end && !asks(at)) {
    int length = grammar_.length(at, framing);
    // "My boss asked me to ...", "Ann told me to ..."
    const int who = grammar_.namesSpeaker(at) ? 1 : grammar_.length(at, audience);
    // A person has no framing phrase of their own, so they are stepped over only if one of at
    // least two words follows. "Ann told me to" takes two rounds: first "Ann", then the rest.
    if (length == 0 && who > 0 && at + who < end && grammar_.length(at + who, framing) > 1) length = who;
    if (length == 0) break;
    isProposed |= isAny(words[at], {"time", "say", "suggest", "propose"});
    at += length;
  }
  static const int startsWith = meaning("starts with");  // "It should start with ..." begins nothing now.
  // A single framing word is too little to go by, and a verb in "-ed" tells of something done.
  if (at < begin + 2 || at >= end || !asks(at) || words[at].key.endsWith(u"ed") ||
      grammar_.length(begin, joint) > 0 || grammar_.length(at - 1, startsWith) > 0)
    return begin;
  return isAny(words[at - 1], {"to", "should", "must"}) || (isProposed && isAny(words[at - 1], {"we", "you"}))
             ? at
             : begin;
}

bool Moods::isWanted(int begin, int end) const {
  const Words& words = grammar_.words();
  // The span may start in the middle of the wish, so it is widened to the start of the clause. An
  // "and" stops it, as what stands before that belongs to another wish.
  while (begin > 0 && words[begin - 1].kind != Word::Kind::Break && !Grammar::reserves(words[begin]) &&
         !words[begin - 1].is("and"))
    --begin;
  while (begin < end && Grammar::reserves(words[begin])) ++begin;
  const int wish = grammar_.wantedAt(begin, end);
  // A result of 0 is taken as no wish. Before "to", the wish is for an action and not for a thing.
  if (wish == 0 || wish + 1 >= end || words[wish + 1].is("to")) return false;
  for (int at = wish + 1; at < end; ++at)
    if (grammar_.doesSomething(at) || isComparative(words[at]) || numberAt(words, at) ||
        isOneOf(words[at], "gone out away off too also well"))
      return false;
  return true;
}

bool Moods::disagrees(int begin, int end) const {
  static const int remove = meaning("remove");
  const Words& words = grammar_.words();
  const bool isReserved = begin < end && (Grammar::reserves(words[begin]) || words[end - 1].is("though") ||
                                          (begin > 0 && Grammar::reserves(words[begin - 1])));
  // The removal may be in an earlier sentence, so the search starts at the first word of the
  // message.
  for (int at = 0; isReserved && at < begin; ++at)
    if (grammar_.length(at, remove) > 0 && isWanted(begin, end)) return true;
  if (begin < end && words[begin].is("but")) ++begin;
  return end - begin == 2 && isOneOf(words[begin], "i we") && isOneOf(words[begin + 1], "don't disagree");
}

// For a wish of somebody else that ends in a removal, returns where the thing begins. In "My boss
// wants the ad gone" that is 3, so "the ad gone" can be read as the order itself. If the pattern
// doesn't fit, begin comes back unchanged.
int Moods::behindWish(int begin, int end) const {
  static const int wishing = meaning("wishing"), remove = meaning("remove");
  if (begin >= end || !isOfOthers(begin)) return begin;
  const PlainStatement& wish = *grammar_.statementAt(begin);
  const int object = wish.verb + std::max(1, grammar_.length(wish.verb, wishing));
  // The bound is tested before words[object] is read. "Wants to" or "wants you" would put an
  // action or a person where the thing is expected.
  if (wish.kind != PlainStatement::Kind::Wish || !isOneOf(grammar_.words()[wish.verb], "wants want would") ||
      object >= end || isOneOf(grammar_.words()[object], "to me us you him them"))
    return begin;
  // The removing phrase has to reach to the end of the span, with at least one word for the thing
  // in front of it.
  for (int at = object + 1; at < end; ++at)
    if (grammar_.length(at, remove) == end - at) return object;
  return begin;
}

// Steps over "my husband says" to the complaint behind it, so that the complaint can be read as if
// the user had made it. Returns begin if there is no such report.
int Moods::behindReport(int begin, int end) const {
  const Words& words = grammar_.words();
  if (begin >= end) return begin;
  const auto& report = grammar_.statementAt(begin);
  // What a speaker or "he" says may be the recording's own words, so these aren't taken as reports
  // on it.
  const bool isOfRecording =  // "Bob says ...", "he said ..."
      grammar_.namesSpeaker(begin) || isAny(words[begin], {"he", "she", "it", "i", "we", "you"});
  if (!report || isOfRecording || report->verb + 2 >= end ||
      !isAny(words[report->verb], {"say", "says", "said", "think", "thinks", "find", "finds", "complain",
                                   "complains", "complained", "told", "tell", "tells", "wrote", "writes"}))
    return begin;
  int next = report->verb + 1;
  while (next < end && isAny(words[next], {"me", "us", "that"})) ++next;
  const auto& complaint = grammar_.statementAt(next);
  // Only a report of how something is counts as a complaint; one of a wish or an event is left
  // whole.
  return complaint && complaint->kind == PlainStatement::Kind::State ? next : begin;
}

// Recognises a goodbye such as "got to go now". It holds only if nothing else is asked behind it.
bool Moods::isLeaving(int begin, int end) const {
  static const int leaving = meaning("leaving");
  const Words& words = grammar_.words();
  while (begin < end && words[begin].kind == Word::Kind::Break) ++begin;
  const int next = begin < end ? begin + grammar_.length(begin, leaving) : begin;
  static const int joint = meaning("joint");
  // A break or a joining word after the goodbye may lead on to a request, which mustn't be lost
  // with it.
  for (int at = next; at < end; ++at)  // "... so just export it"
    if (words[at].kind == Word::Kind::Break || grammar_.length(at, joint) > 0) return false;
  return next > begin && (next >= end || isAny(words[next], {"in", "at", "by", "for", "now", "soon", "early",
                                                             "today", "tonight", "home", "again", "before"}));
}

// Tells whether the user merely talks. Edits may be mentioned, as long as the grammar takes each
// of them for something told and not ordered.
bool Moods::isTalk(int begin, int end) const {
  static const int telling = meaning("telling"), exclaiming = meaning("exclaiming");
  const Words& words = grammar_.words();
  while (begin < end && (words[begin].kind == Word::Kind::Break || grammar_.length(begin, exclaiming) > 0))
    ++begin;
  if (begin < end && isAny(words[begin], {"before", "while", "because"}))
    ++begin;  // "Before I change anything, ..."
  // A question is ruled out here, since it wants an answer. A statement or a telling phrase at the
  // front is required, as loose words could be a clipped order.
  if (end - begin < 2 || isQuestion(begin, end) ||
      (!grammar_.statementAt(begin) && grammar_.length(begin, telling) == 0))
    return false;
  for (int at = begin; at < end; ++at)
    if (grammar_.doesSomething(at) && !grammar_.tellsOfDoing(at)) return false;
  return true;
}

// Accepts a span unless a word in it could matter to an edit: a place, a limit, an ordinal, a
// joining word or a break. isSpared lifts the ban on praise alone. The span mustn't be empty, as
// its first word is read at once.
bool Moods::isStory(int begin, int end, bool isSpared) const {
  static const int limit = meaning("limit"), keep = meaning("keep"), joint = meaning("joint"),
                   approving = meaning("approving");
  const Words& words = grammar_.words();
  if (isAny(words[begin], {"while", "when", "before"})) return false;         // "While Ann talks, ..."
  if (begin > 0 && words[begin - 1].kind != Word::Kind::Break) return false;  // "... and she should say it"
  static const int timeTold = meaning("time told");
  for (int at = begin; at < end; ++at) {
    // Phrases of time are skipped whole, because a word in them could pass for a place or an
    // ordinal. The loop adds the last step itself, hence length - 1.
    if (const int length = grammar_.length(at, timeTold)) {
      at += length - 1;
      continue;
    }
    if (words[at].kind != Word::Kind::Plain || grammar_.limitsPlace(at) || ordinalAt(words, at) ||
        grammar_.length(at, limit) > 0 || grammar_.length(at, keep) > 0 || grammar_.length(at, joint) > 0 ||
        (!isSpared && grammar_.length(at, approving) > 0) ||  // "Mute the music, it's nice though"
        isAny(words[at], {"should", "must", "only", "just", "else", "ones", "says", "again", "too", "also"}))
      return false;
  }
  return true;
}

// Tells whether a joining word leads to a short, harmless tail and not to another request. Without
// a joining word at the front the answer is false, so unjoined text is never waved through.
bool Moods::isAfterthought(int at, int end) const {
  static const int joint = meaning("joint"), courtesy = meaning("courtesy");
  constexpr int kLongest = 5;  // in words
  const Words& words = grammar_.words();
  while (at < end && words[at].kind == Word::Kind::Break) ++at;
  const int begin = at + (at < end ? grammar_.length(at, joint) : 0);
  // begin == at means that no joining word was found. A tail with a statement of its own says too
  // much to be an afterthought.
  if (begin == at || begin >= end || end - begin > kLongest || grammar_.statementAt(begin)) return false;
  static const std::vector<int> others =
      meanings({"play", "resume", "go", "find", "duplicate", "rename", "switch", "create"});
  if (std::ranges::any_of(others, [&](int verb) { return grammar_.length(begin, verb) > 0; }))
    return false;  // "..., and press play"
  for (int next = begin; next < end; ++next)
    if (words[next].kind != Word::Kind::Plain || grammar_.doesSomething(next) ||
        grammar_.length(next, courtesy) > 0)
      return false;
  return !namesThing(begin, end);
}

// Tells whether the span points to something in the recording: a speaker, a known thing, or a
// place. Callers use a negative answer to treat limiting words as idle.
bool Moods::namesThing(int begin, int end) const {
  const Subject subject = grammar_.subjectIn(begin, end);
  if (!subject.speaker.isEmpty() || isThing(subject.meaning)) return true;
  static const int ordered = meaning("ordered"), timeTold = meaning("time told");
  for (int at = begin; at < end; ++at) {
    if (const int length = grammar_.length(at, timeTold)) {  // "They left last year"
      at += length - 1;
      continue;
    }
    // An ordinal needs something that can be counted behind it: "the second um" names a place, "on
    // second thought" doesn't.
    const auto place = ordinalAt(grammar_.words(), at);
    // "Only" limits nothing by itself, so it is left out here.
    const bool isPlace = grammar_.limitsPlace(at) && !grammar_.words()[at].is("only");
    if (isPlace || (place && grammar_.length(at + place->length, ordered) > 0)) return true;
  }
  return false;
}

// Tells a wish that explains, such as "Prof wants it on the cover sheet", from one that asks for
// an edit. If it names something in the recording, it is taken as asking.
bool Moods::isPurpose(int begin, int end) const {
  const Words& words = grammar_.words();
  static const int shouldBe = meaning("should be");  // "It should say Flour"
  if (namesThing(begin, end) || grammar_.length(begin, shouldBe) > 0 ||
      (words[begin].is("it") && grammar_.length(begin + 1, shouldBe) > 0))
    return false;
  bool asksForEdit = false;
  for (int at = begin; at + 1 < end; ++at) {
    // The first such word decides, whatever follows later: behind it, an edit or "be" makes the
    // wish a demand, and anything else is a purpose.
    if (words[at].is("to") || words[at].is("should") || words[at].is("rather"))
      return !words[at + 1].is("be") && !grammar_.doesSomething(at + 1);
    asksForEdit |= grammar_.doesSomething(at) && !words[at].is("no");  // "The radio wants no brand names"
  }
  const int verb = grammar_.statementAt(begin)->verb;  // "Prof wants it on the cover sheet"
  return !asksForEdit && isOfOthers(begin) && (words[verb].is("wants") || words[verb].is("needs"));
}

// Searches behind the first break for a remark added to an order, trying each clause that starts
// after a break.
bool Moods::holdsRemark(int begin, int end) const {
  static const int says = meaning("says");
  const Words& words = grammar_.words();
  // The scan goes from left to right, so a remark found first still counts. Once a verb of saying
  // or a colon turns up, what follows is likely what somebody said, and the search ends.
  for (int at = begin + 1; at < end; ++at) {
    // "... where he says sorry, the microphone slipped"
    if ((grammar_.length(at, says) > 0 && words[at - 1].kind == Word::Kind::Plain) || words[at].text == u":")
      return false;
    if (words[at - 1].kind != Word::Kind::Break || !isOfOthers(at)) continue;
    int last = at;
    while (last < end && words[last].kind != Word::Kind::Break) ++last;
    static const int approving = meaning("approving");
    const PlainStatement::Kind kind = grammar_.statementAt(at)->kind;
    // For a statement of how things are, praise alone makes the remark; what is told or wished has
    // to pass the stricter tests below.
    for (int word = at; kind == PlainStatement::Kind::State && word < last; ++word)
      if (grammar_.length(word, approving) > 0) return true;  // "Mute the music, it's nice though"
    const bool isRemark =
        kind == PlainStatement::Kind::Told || (kind == PlainStatement::Kind::Wish && isPurpose(at, last));
    if (isRemark && !namesThing(at, last) && remarkIn(at, last, false)) return true;
  }
  return false;
}

bool Moods::needsAnswer(int begin, int end) const {
  const Words& words = grammar_.words();
  while (end > begin && words[end - 1].kind == Word::Kind::Break) --end;
  bool isNeeded = false;
  for (int at = begin + 1; at + 1 < end; ++at)
    isNeeded |= isOneOf(words[at], "it that them this") && isOneOf(words[at - 1], "need want have") &&
                words[at + 1].is("for");
  return isNeeded && std::all_of(words.begin() + begin, words.begin() + end, [&](const Word& word) {
           return word.kind == Word::Kind::Plain && !numberAt(words, int(&word - words.constData()));
         });
}

bool Moods::isAway(int begin, int end) const {
  const Words& words = grammar_.words();
  for (int at = begin; at < end && at + 1 < words.size(); ++at) {
    const bool isTimed =
        isOneOf(words[at + 1], "soon shortly later") ||  // but "put it back in"
        (words[at + 1].is("in") && at + 2 < words.size() && words[at + 2].kind == Word::Kind::Plain);
    // "Back" must open its clause or follow a word such as "be" or "right"; in "put it back in",
    // the "it" before it rules it out.
    const bool isOpening = at == 0 || words[at - 1].kind == Word::Kind::Break ||
                           isOneOf(words[at - 1], "be right i'm am is he's she's");
    if (words[at].is("back") && isTimed && isOpening) return true;
  }
  return false;
}

// Tells whether words like "back", "start" or "hear" only look like a request to move. A statement
// about something named before its verb is also no such request.
bool Moods::isNoMove(int begin, int end) const {
  static const int aBit = meaning("a bit");
  const Words& words = grammar_.words();
  const auto& statement = grammar_.statementAt(begin);
  if (isAway(begin, end) || (statement && statement->verb > begin &&
                             !PlainStatement::isOfUser(words[begin]) && namesThing(begin, statement->verb)))
    return true;
  // The verb stands in front of the span, so the word before begin has to be looked at as well.
  const bool isOfVerb =  // "Bob can go | back a little"
      begin > 0 && words[begin].is("back") && isOneOf(words[begin - 1], "go goes come comes came went");
  if (isOfVerb) return true;
  for (int at = begin; at + 1 < end; ++at) {
    const bool isDegree =
        words[at].is("hear") && (isOneOf(words[at + 1], "more less") ||
                                 (at > 0 && words[at - 1].is("rather") && grammar_.length(at + 1, aBit) > 0));
    const bool isNew =  // "I want to start a podcast"
        isOneOf(words[at], "start begin") && isOneOf(words[at + 1], "a an");
    if (isDegree || isNew) return true;
  }
  return false;
}

// A true result also promises that a statement begins here, and callers rely on that when they
// dereference it.
bool Moods::isOfOthers(int begin) const {
  const Word& subject = grammar_.words()[begin];
  return grammar_.statementAt(begin) && !PlainStatement::isOfUser(subject) && !subject.is("you");
}

// Tells whether the verb belongs to a question that opened the clause. In "how loud can you make
// it", no finite verb stands between "how" and "can", so "can" is the question's own and starts no
// new request.
bool Moods::isAskedThere(int verb) const {
  static const int opening = meaning("opening"), being = meaning("being"), finite = meaning("finite");
  const Words& words = grammar_.words();
  int at = verb;
  while (at > 0 && words[at - 1].kind != Word::Kind::Break) --at;
  while (at < verb && grammar_.length(at, opening) > 0) at += grammar_.length(at, opening);
  if (at >= verb || !isAny(words[at], {"how", "what", "which", "where", "when", "who"})) return false;
  while (++at < verb)
    if (grammar_.length(at, being) > 0 || grammar_.length(at, finite) > 0) return false;
  return true;
}

// In "he's just a guest", the word "just" tells a role and restricts nothing. A known thing behind
// it, as in "it's only the ums", means a real limit.
bool Moods::isRoleTold(int at, int end) const {
  static const int being = meaning("being");
  const Words& words = grammar_.words();
  return isOneOf(words[at], "only just merely") && at > 0 && at + 1 < end &&
         (grammar_.length(at - 1, being) > 0 || isOneOf(words[at - 1], "it's he's she's that's they're")) &&
         (isOneOf(words[at + 1], "a an the our my his her their") || words[at + 1].key.endsWith(u"ed")) &&
         grammar_.subjectIn(at + 1, end).meaning < 0;
}

// Goes by the word and the phrase it starts, not by its surroundings, and is generous: "do", "get"
// and "give" count as well. Whoever calls it has to rule out that the verb is merely told of.
bool Moods::isOrder(int at) const {
  static const std::vector<int> verbs = meanings(
      {"pause playback", "slower",     "faster",  "even out", "normalise", "insert", "resize", "duplicate",
       "create",         "tightening", "denoise", "find",     "keep",      "rename", "read",   "go",
       "play",           "lengthen",   "reset",   "double",   "halve",     "unmute"});
  const Words& words = grammar_.words();
  const bool isTurned =  // "Turn the volume up", but not "my turn"
      at + 1 < words.size() && words[at].is("turn") &&
      isOneOf(words[at + 1], "the my his her this that it them");
  return grammar_.doesSomething(at) || isTurned ||
         isOneOf(words[at], "make put get let give add do mix blend") ||
         std::ranges::any_of(verbs, [&](int verb) { return grammar_.length(at, verb) > 0; });
}

bool Moods::isOrderBehindStory(int at) const {
  static const int connecting = meaning("connecting"), limit = meaning("limit");
  static const std::vector<int> idle = meanings({"joint", "courtesy", "exclaiming", "opening"}),
                                told = meanings({"being", "finite", "limit", "wishing"});
  constexpr SmallWords adverbs = "just also only always often still even now really simply already first",
                       objects =
                           "the a an my our his her their this that these those all every each any some "
                           "it them him both everything everyone everybody back",
                       helping =
                           "i we you he she they who not never help helps helped let lets make makes made "
                           "had has have having please people somebody someone everybody everyone",
                       watching = "see saw hear heard watch watched let have had make made help helped",
                       relative = "when whenever if where who that while how why what which";
  const Words& words = grammar_.words();
  const auto means = [&](int word, const std::vector<int>& meanings) {
    return std::ranges::any_of(meanings, [&](int meaning) { return grammar_.length(word, meaning) > 0; });
  };
  // Rules out by the word itself what can't be an order here, so the dearer lookups below are
  // spared. Forms in "-ing", "-ed" and "-s" aren't used for commands.
  if (at < 2 || at + 1 >= words.size() || words[at - 1].kind != Word::Kind::Plain || !isOrder(at) ||
      means(at, told) || isComparative(words[at]) ||
      isOneOf(words[at], "on off up down out away no without to the a an same equal alike half double") ||
      (words[at].is("get") && grammar_.doingLength(at) < 2) || words[at].key.endsWith(u"ing") ||
      words[at].key.endsWith(u"ed") || words[at].key.endsWith(u's'))
    return false;
  // Goes back to the start of the clause; "so", "then" and "but" begin a new one too.
  int begin = at;
  while (begin > 0 && words[begin - 1].kind != Word::Kind::Break && !isOneOf(words[begin - 1], "so then but"))
    --begin;
  // Skips openings and joining words until a statement starts. length starts at 1 to enter the
  // loop and is 0 once nothing idle fits, which ends it.
  for (int length = 1; length > 0 && begin < at && !grammar_.statementAt(begin); begin += length) {
    length = 0;
    for (const int meaning : idle) length = std::max(length, grammar_.length(begin, meaning));
  }
  // If the statement's verb isn't reached before this word, the word may be that very verb.
  if (begin >= at || !grammar_.statementAt(begin) || grammar_.statementAt(begin)->verb >= at) return false;
  for (int inner = begin + 1; inner < at; ++inner)  // "I hate it when people | remove the ums"
    if (isOneOf(words[inner], relative) &&
        (!grammar_.statementAt(inner + 1) || grammar_.statementAt(inner + 1)->verb >= at))
      return false;
  int before = at - 1;  // "We should definitely | cut the ad"
  while (before > begin && (isOneOf(words[before], adverbs) || words[before].key.endsWith(u"ly"))) --before;
  // Up to three words are examined, so that a name or thing behind a small word is still found.
  const auto isObjectAt = [&](int place) {
    if (place >= words.size()) return false;
    const Subject object = grammar_.subjectIn(place, std::min<int>(place + 3, int(words.size())));
    return isOneOf(words[place], objects) || words[place].kind == Word::Kind::Quoted ||
           numberAt(words, place) || object.meaning >= 0 || !object.speaker.isEmpty();
  };
  // "I had the ums | cut out" has no object behind it.
  const bool isObjectThere = isObjectAt(at + 1) || isObjectAt(at + grammar_.doingLength(at));
  const bool isWatched =  // "I saw Bob | cut the bread"
      isOneOf(words[grammar_.statementAt(begin)->verb], watching) &&
      (isOneOf(words[before], "him her them me us") || !grammar_.personsIn(before, before + 1).empty());
  // "They", "don't let" and the like in front make the verb part of their own sentence. "On" and
  // "once" may connect, but they also end a story, so they are let through.
  return isObjectThere && !isWatched && !isOneOf(words[before], helping) &&
         grammar_.length(before, limit) == 0 &&
         (grammar_.length(before, connecting) == 0 || isOneOf(words[before], "on once"));
}

// Tells whether a new request begins at this word, although no punctuation parts it from what came
// before. It takes a sign of a request here and a word in front that doesn't govern it.
bool Moods::asksForMore(int at) const {
  if (isOrderBehindStory(at)) return true;
  static const int requesting = meaning("requesting"), asking = meaning("asking"), joint = meaning("joint");
  constexpr int kShortest = 3;  // in words
  const Words& words = grammar_.words();
  // With fewer than three words in front there is hardly a story to end, and the reads of at - 1
  // and at - 2 below need them as well.
  if (at < kShortest || at + 1 >= words.size()) return false;
  // "Ann is too loud turn her down"
  const int verb = at + isAny(words[at], {"please"});
  // "Her" in "her microphone" owns the next word and isn't what is acted on.
  const auto isPronoun = [&](int object) {
    return object < words.size() && !grammar_.ownsNext(object) &&
           isAny(words[object], {"it", "that", "them", "this", "these", "those", "him", "her"});
  };
  // The pronoun may stand behind the whole phrase: for "get rid of them", doing is 3 and "them" is
  // at verb + 3.
  const int doing = grammar_.doingLength(verb);  // "get rid of them"
  const bool isPlea = ((doing > 0 && !words[verb].is("without")) ||
                       isAny(words[verb], {"make", "put", "bring", "set", "call"})) &&
                      (isAny(words[at], {"please"}) || isPronoun(at + 1) || isPronoun(verb + doing));
  for (int asked = at - 1; isPlea && asked >= 0 && words[asked].kind == Word::Kind::Plain; --asked)
    if (isOneOf(words[asked], "did didn't does doesn't"))
      return false;  // "... or did my boss | take it out?"
  // "Don't cut anything just tell me ..."
  const bool isOnlyAsked =  // "Don't touch the words just shorten the pauses"
      isAny(words[at], {"just", "only"}) &&
      ((grammar_.doesSomething(at + 1) && grammar_.subjectIn(at + 1, at + 2).meaning < 0) ||
       isAny(words[at + 1], {"tell", "show", "count", "list", "play", "listen", "read", "leave", "keep"}));
  // The particle is looked for within the five entries behind "the" or "my", so "turn" as a noun
  // doesn't count.
  const bool isTurned =  // "I can't hear anything turn the volume up"
      words[at].is("turn") && isOneOf(words[at + 1], "the my") &&
      hasAny(words.mid(at + 2, 5), "up down off on");
  const bool asksHow = isAny(words[at], {"how", "where"}) && isAny(words[at + 1], {"do", "can"});
  // "My boss asked | how long it is"
  if (isAny(words[at - 1], {"asked", "asks", "wonders"}) && grammar_.length(at, asking) > 0 && isOfOthers(0))
    return true;
  // Without one of the signs above, a modal is needed that opens a requesting phrase of at least
  // two words and isn't the verb of a question already begun.
  if (!isPlea && !isOnlyAsked && !asksHow && !isTurned &&
      (!isAny(words[at], {"can", "could", "would", "will"}) || grammar_.length(at, requesting) < 2 ||
       isAskedThere(at)))
    return false;
  // A repeated word shows that the speaker is stammering, so the list of governing words below
  // mustn't hold the request back.
  if (words[at - 1].key == words[at - 2].key) return true;  // "He says I I fix that"
  // A word that needs a verb or clause behind it, such as "don't", "to" or "if", claims this one,
  // so nothing new begins here.
  return words[at - 1].kind != Word::Kind::Break && grammar_.length(at - 1, joint) == 0 &&
         (isTurned || grammar_.length(at - 1, asking) == 0) &&
         !isAny(words[at - 1],
                {"don't", "not",    "never", "doesn't", "didn't", "if",   "whether", "that", "or",
                 "know",  "please", "you",   "we",      "i",      "they", "he",      "she",  "to",
                 "just",  "can",    "could", "should",  "must",   "will", "would",   "might"});
}
