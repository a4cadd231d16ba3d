// Who does something, and whether that asks for anything.
#include "backend/assistant/language/grammar/grammar.h"
#include "backend/assistant/language/measures.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/language/words/spelling.h"

namespace {

/// Between a subject and its verb
bool isAdverb(const Word& word) {
  // The length test keeps "fly" and "ugly" from counting as adverbs; "only" has four letters too
  // and is therefore listed.
  return isAny(word,
               {"just",   "already", "also",   "only",  "then",         "now",       "always", "usually",
                "once",   "never",   "often",  "still", "accidentally", "really",    "even",   "both",
                "barely", "hardly",  "simply", "quite", "probably",     "sometimes", "almost", "all"}) ||
         (word.key.endsWith(u"ly") && word.key.size() > 4);
}

bool isAuxiliary(const Word& word) {
  return isAny(word, {"is", "are", "am", "will", "did", "have", "has", "had", "was", "were"});
}

/// Also "he's" and "they'll"
bool isPerson(const Word& word) {
  static constexpr QStringView persons[] = {u"i", u"we", u"he", u"she", u"they"};
  // Only what stands before the apostrophe is compared, so "they'll" is looked up as "they". "You"
  // and "it" are no persons here; callers that want them name them.
  const qsizetype mark = word.key.indexOf(u'\'');
  return std::ranges::find(persons, QStringView(word.key).left(mark < 0 ? word.key.size() : mark)) !=
         std::end(persons);
}

}  // namespace

/// Of the verb that follows a subject. "The ums should go" asks for it, "she will kill me" doesn't.
PlainStatement::Kind Grammar::kindOf(int subject, int verb) const {
  static const int being = meaning("being"), wishing = meaning("wishing"),
                   complaining = meaning("complaining");
  // Wishes are tested first, on the verb as it stands; Told is what remains when no test fits.
  if (length(verb, wishing) > 0) return PlainStatement::Kind::Wish;
  if (words_[subject].is("you") && words_[verb].is("would")) return PlainStatement::Kind::Told;
  if (isAny(words_[verb], {"can", "could", "may", "might"})) {
    int heard = verb + 1;  // "I can still hear it" plays nothing.
    while (heard < words_.size() && isAdverb(words_[heard])) ++heard;
    if (heard < words_.size() && words_[heard].is("hear")) return PlainStatement::Kind::Told;
    return isPerson(words_[subject]) ? PlainStatement::Kind::State : PlainStatement::Kind::Wish;
  }
  // Moves on to the verb that carries the meaning. A wishing verb found only here, behind the
  // auxiliary, gives a state and not a wish, as the test for wishes is already past.
  if (isAny(words_[verb], {"don't", "doesn't", "didn't", "do", "does", "did"}) && verb + 1 < words_.size())
    ++verb;
  const bool isLeft =  // "The first one stays", but not "Bob stays in Porto"
      isAny(words_[verb], {"stays", "remains"}) && !isPerson(words_[subject]) && !namesSpeaker(subject);
  if (isLeft || length(verb, being) > 0 || length(verb, complaining) > 0 || length(verb, wishing) > 0)
    return PlainStatement::Kind::State;
  return PlainStatement::Kind::Told;
}

bool PlainStatement::isOfUser(const Word& subject) {
  return isAny(subject, {"i", "i'm", "i've", "i'll", "i'd", "we", "we're", "we've", "we'll", "we'd"});
}

/// No word that requests are made of, however it is spelled
bool Grammar::isStrange(int at) const {
  // meanings_ lists what begins at this word, so an empty list alone doesn't make the word
  // unknown: the lexicon is asked as well, and a number is never strange.
  return meanings_[size_t(at)].empty() && !Lexicon::instance().has(words_[at].key) && !numberAt(words_, at);
}

// Tells whether the subject of a statement begins at this word, and gives its verb and kind.
// Quoted words, contractions and pronouns are tried before nouns, whose verb may stand up to five
// words on. A contraction holds its verb itself, so the verb can be the very index that was asked
// for. Several cases return nothing at once, which keeps the later ones from being tried.
std::optional<PlainStatement> Grammar::findStatement(int at) const {
  static const int being = meaning("being"), wishing = meaning("wishing"),
                   complaining = meaning("complaining"), finite = meaning("finite"), joint = meaning("joint");
  const int size = int(words_.size());
  // Skips adverbs and judges the word behind them. With isAnyVerb each plain word passes but for
  // the two cases below, because behind "I" or "they" a verb is expected. Otherwise it has to be a
  // known finite form, or the next order could be taken for a verb.
  const auto verbAt = [&](int subject, int verb, bool isAnyVerb) -> std::optional<PlainStatement> {
    while (verb < size && isAdverb(words_[verb])) ++verb;
    if (verb >= size || words_[verb].kind != Word::Kind::Plain) return std::nullopt;
    const bool isPlea =  // "Bob 1 dB up, will you"
        verb + 1 < size && words_[verb + 1].is("you") &&
        isAny(words_[verb], {"will", "would", "can", "could", "won't", "can't"});
    const bool isSide =
        words_[verb].is("left") &&  // "Ann left, Bob right"
        std::any_of(words_.begin() + verb, words_.end(), [](const Word& word) { return word.is("right"); });
    if (isPlea || isSide) return std::nullopt;
    const bool isFinite =
        length(verb, being) > 0 || length(verb, wishing) > 0 || length(verb, complaining) > 0 ||
        length(verb, finite) > 0 || isAny(words_[verb], {"can", "could", "may", "might"}) ||
        (words_[verb].is("make") && verb + 1 < size &&  // "The pauses make people think ..."
         isAny(words_[verb + 1], {"people", "me", "us", "everybody", "everyone", "listeners"}));
    if (!isFinite && !isAnyVerb) return std::nullopt;
    return PlainStatement{verb, kindOf(subject, verb)};
  };
  // Behind a name "'s" may just as well show an owner, so "is" needs proof from the next words: a
  // predicate such as "too", an "-ing" word followed by one of those in behind, or an adjective
  // that ends the clause or is followed by such a word. "Shouting at" passes; "breathing" as the
  // last word stays something Ann has. The name must also begin its clause.
  const auto isContractedName = [&](int name) {  // "Ann's shouting at me", but not "Ann's breathing"
    constexpr SmallWords predicates = "too so not always never still really getting",
                         behind = "at about in on to with for of like all again too so me us her him and but";
    const bool isLast = name + 2 >= size || words_[name + 2].kind == Word::Kind::Break;
    return name + 1 < size && words_[name].key.endsWith(u"'s") &&
           (namesSpeaker(name) || words_[name].is("one's")) &&
           (name == 0 || words_[name - 1].kind == Word::Kind::Break || length(name - 1, joint) > 0) &&
           (isOneOf(words_[name + 1], predicates) ||
            (words_[name + 1].key.endsWith(u"ing") && !isLast && isOneOf(words_[name + 2], behind)) ||
            ((isAdjective(words_[name + 1].key) || isQuality(words_[name + 1])) &&
             (isLast || isOneOf(words_[name + 2], behind))));
  };
  // For other nouns an "-ing" word or one like "asleep" is proof enough. A word in "-ed" has to
  // end the clause, since "the baby's recorded voice" still speaks of an owner.
  const auto isContracted = [&](int noun) {  // "The baby's sleeping", but not "the baby's voice"
    return noun + 1 < size && words_[noun].key.endsWith(u"'s") && !namesSpeaker(noun) &&
           (words_[noun + 1].key.endsWith(u"ing") ||
            isAny(words_[noun + 1], {"asleep", "awake", "sick", "ill", "here", "away", "at", "on", "in",
                                     "not", "too", "so", "still", "always", "gone", "out"}) ||
            ((noun + 2 == size || words_[noun + 2].kind == Word::Kind::Break) &&  // "The code's expired"
             (words_[noun + 1].key.endsWith(u"ed") || isAny(words_[noun + 1], {"over", "dead", "broken"}))));
  };
  const auto caresNobody = [&](int subject) {  // "Nobody cares", "someone laughs", but not "nobody else's"
    return isOneOf(words_[subject], "nobody somebody someone everybody everyone") && subject + 1 < size &&
           words_[subject + 1].key.endsWith(u's') && !words_[subject + 1].key.contains(u'\'');
  };
  const Word& first = words_[at];
  static const int unpleasant = meaning("unpleasant");
  // Quoted words begin a statement in two cases: they name a composition and a form of being
  // follows, or they are called something bad. Other quoted words leave with nothing below, as
  // they may be the object of an order.
  const bool isVersion = first.kind == Word::Kind::Quoted && at + 2 < size && length(at + 1, being) > 0 &&
                         compositionNames_.contains(first.text, Qt::CaseInsensitive);
  if (isVersion) return PlainStatement{at + 1, PlainStatement::Kind::State};  // "“Draft” looks unfinished"
  if (first.kind == Word::Kind::Quoted && at + 2 < size &&
      ((length(at + 1, being) > 0 && (length(at + 2, unpleasant) > 0 ||
                                      isAny(words_[at + 2], {"silly", "stupid", "annoying", "wrong"}))) ||
       length(at + 1, unpleasant) > 0))
    return PlainStatement{at + 1, PlainStatement::Kind::State};  // "“I I” sounds silly"
  if (first.kind != Word::Kind::Plain) return std::nullopt;
  // Splits at the apostrophe: "he's" gives "he" and "s", a state. "Don't" gives "don", which is no
  // subject, and goes on to the cases below.
  if (const qsizetype mark = first.key.indexOf(u'\''); mark > 0) {  // "he's", "they'll"
    static const QStringList subjects = {"i", "he", "she", "it", "they", "we", "you", "that", "there"};
    const QStringView verb = QStringView(first.key).mid(mark + 1);
    if (subjects.contains(first.key.left(mark))) {
      if (verb == u"s" || verb == u"re" || verb == u"m")
        return PlainStatement{at, PlainStatement::Kind::State};
      int next = at + 1;
      while (next < size && isAdverb(words_[next])) ++next;
      if (next >= size) return std::nullopt;
      const bool isWish = length(next, wishing) > 0 || isAny(words_[next], {"like", "love", "rather"});
      return PlainStatement{at, isWish ? PlainStatement::Kind::Wish : PlainStatement::Kind::Told};
    }
  }
  static const int audience = meaning("audience");
  const bool isOfOthers =  // "I'm a bit deaf, and so are my listeners"
      first.is("so") && at + 2 < size &&
      isAny(words_[at + 1], {"is", "are", "am", "was", "were", "do", "does"}) &&
      (isPerson(words_[at + 2]) || (at + 3 < size && length(at + 3, audience) > 0));
  if (isOfOthers) return PlainStatement{at + 1, PlainStatement::Kind::Told};
  if (isContracted(at) || isContractedName(at)) return PlainStatement{at, PlainStatement::Kind::State};
  if (isPerson(first)) {
    const bool isVerb = at + 1 < size && length(at + 1, joint) == 0 &&
                        !isAny(words_[at + 1], {"in", "on", "at", "to", "of", "for", "with", "the", "a"});
    // A personal pronoun is settled here: either a verb follows, known or not, or nothing begins
    // at this word.
    return isVerb ? verbAt(at, at + 1, true) : std::nullopt;
  }
  const bool isFirst = at == 0 || words_[at - 1].kind == Word::Kind::Break;
  // A clause may begin without its "I". "Got rid" and "thought we" are left out, and behind
  // "can't" the next word must be strange, as a known one may belong to a request.
  const bool isOfUnnamed =  // "Lost my place. ...", "can't concentrate, ..."
      isFirst && at + 2 < size &&
      ((isOneOf(first, "lost forgot got had thought changed") &&
        !isOneOf(words_[at + 1], "any rid you we i it")) ||
       (isOneOf(first, "couldn't can't cannot mustn't won't") && isStrange(at + 1)));
  if (isOfUnnamed) return PlainStatement{at, PlainStatement::Kind::Told};
  // If no verb follows at once, the search goes on below, since "this" and "that" can also
  // introduce a noun, as in "this long pause is ...".
  if (isAny(first, {"it", "this", "that", "these", "those", "there", "you", "people", "everything", "nothing",
                    "something", "nobody", "one", "others", "everybody", "everyone", "somebody", "someone"}))
    if (const auto statement = verbAt(at, at + 1, caresNobody(at))) return statement;
  // "My wife is sleeping", "Ann has a cold", "prof wants it"
  constexpr int kLongestSubject = 6;
  // A verb doesn't follow at once: "the last sentence".
  const bool isIntroduced = isAny(first, {"my", "our", "his", "her", "their", "the", "a", "an", "this",
                                          "every", "that", "these", "those", "some", "most", "all", "your"});
  const bool isThing = subjectIn(at, at + 1).meaning >= 0;              // "Swearing isn't allowed"
  const auto person = std::ranges::find(persons_, at, &Person::begin);  // "Speaker 3 walked in"
  const bool isNoun = isIntroduced || length(at, audience) > 0 || person != persons_.end() || isStrange(at) ||
                      isThing || compositionLength(at) > 0 || beginsSentence(at);
  for (int verb = at + 1; isNoun && verb < std::min(size, at + kLongestSubject); ++verb) {
    const Word& word = words_[verb];
    if (isAny(first, {"a", "an"}) && isAny(word, {"called", "named"}))
      return std::nullopt;  // "A version called ..."
    if (word.kind == Word::Kind::Break || length(verb, joint) > 0 || isPerson(word) ||
        isAny(word, {"where", "that", "which", "who", "when", "if", "what", "you", "how"}) ||
        (person != persons_.end() && verb >= person->end && namesSpeaker(verb)))  // "Bob up 2, Ann stays"
      return std::nullopt;
    const bool isOther =  // "... the brick | it doesn't sound nice", but not "the word before it"
        isOneOf(word, "it it's nobody") &&
        !isOneOf(
            words_[verb - 1],
            "before after of in for with by from at on about between like to around under behind near over "
            "without into onto through beside than way how moment");
    if (isOther) return std::nullopt;
    // "Remove the ums | my boss hates them"
    if (isThing && isAny(word, {"my", "our", "his", "her", "their", "the", "it", "this", "nobody"}))
      return std::nullopt;
    // Has to stand before the skipping below: in "the baby's asleep" the contraction is the word
    // right behind "the", which would be passed over there.
    if (isContracted(verb)) return PlainStatement{verb, PlainStatement::Kind::State};
    const bool isOwner =  // "Bob's last sentence"
        (verb == at + 1 && withoutPossessive(first.key) != first.key) ||
        (person != persons_.end() && person->isPossessive && verb == person->end);
    // Such a word is still part of the subject, or no finite verb, so the search moves on by one
    // instead of giving up.
    if ((verb == at + 1 && isIntroduced) || isOwner ||
        isAny(words_[verb - 1], {"the", "a", "an", "be", "to"}))
      continue;
    constexpr SmallWords ofMany =
                             "go say keep start end begin have hear use take talk speak like jump drag stay",
                         many = "people kids children men women folks team staff audience family both all";
    const Word& noun = words_[verb - 1];
    // A plain "go" or "say" needs a subject in the plural. Behind the singular "place" it starts
    // the next order, whereas "my listeners say" and "my family say" can go on as statements.
    const bool isOfOne =  // "I lost my place | go back"
        isIntroduced && isOneOf(word, ofMany) && !noun.key.endsWith(u's') && !isOneOf(noun, many);
    if (isOfOne) return std::nullopt;
    if (const auto statement = verbAt(at, verb, false)) return statement;
    // The last resort for verbs that aren't known: the ending has to look like that of a verb.
    // "The microphone crackled" passes if "crackled" is strange, as it stands two words behind
    // "the", past the noun.
    const bool isStranger =  // "The microphone crackled", "the other one whispers"
        (verb > at + 1 || person != persons_.end()) &&
        (word.key.endsWith(u's') || word.key.endsWith(u"ed")) && word.key.size() > 3 &&
        withoutPossessive(word.key) == word.key &&  // "All ums except Ann's"
        (isStrange(verb) || (person != persons_.end() && verb == person->end && verb + 1 < size &&
                             isOneOf(words_[verb + 1], "through over into")));  // "Ann races through it"
    if (isStranger) return PlainStatement{verb, PlainStatement::Kind::Told};
  }
  return std::nullopt;
}

// Lets a bare noun be a subject by looking at its neighbours: it has to open a clause and be
// followed by a verb. In "prof wants it" nothing stands before "prof", and "wants" is a wishing
// word in "s". Words that do something or open a request are ruled out.
bool Grammar::beginsSentence(int at) const {
  static const int being = meaning("being"), finite = meaning("finite"), wishing = meaning("wishing"),
                   joint = meaning("joint");
  static const std::vector<int> others =
      meanings({"asking", "courtesy", "opening", "exclaiming", "filling", "connecting", "limit", "sparing",
                "being", "finite", "wishing"});
  const bool isFirst = at == 0 || words_[at - 1].kind == Word::Kind::Break || length(at - 1, joint) > 0;
  if (!isFirst || at + 1 >= int(words_.size()) || doesSomething(at) ||
      std::ranges::any_of(others, [&](int meaning) { return length(at, meaning) > 0; }))
    return false;
  const QString& verb = words_[at + 1].key;
  return length(at + 1, being) > 0 || ((verb.endsWith(u's') || verb.endsWith(u"ed")) &&
                                       (length(at + 1, finite) > 0 || length(at + 1, wishing) > 0));
}

// Tells whether the statement at this word stands by itself up to end, or may only describe the
// noun before it. A clause of the latter kind can lack its object or end in a preposition: "the
// part he talks about".
bool Grammar::isComplete(int at, int end) const {
  static const int being = meaning("being");
  constexpr SmallWords
      prepositions = "about of on with for in at to from by over under behind",
      objects = "a an the my our his her their some no it me us them nobody",
      doneToThem =  // "... the words I use the most"
      "make makes made say says said use uses used do does did leave leaves left hear hears heard like likes "
      "hate hates want wants put puts take takes took keep keeps";
  const auto& statement = statements_[size_t(at)];
  if (!statement || statement->verb >= end) return false;
  int next = statement->verb + 1;
  while (next + 1 < end && isAdverb(words_[next])) ++next;
  if (next >= end || isOneOf(words_[end - 1], prepositions)) return false;
  const bool isBeing = length(statement->verb, being) > 0 || words_[statement->verb].key.contains(u'\'');
  // "He lost the thread" is complete, as "the" starts an object. Behind verbs such as "use" that
  // proves nothing, because their object may be the noun in front.
  return isBeing ? !isOneOf(words_[next], prepositions)
                 : isOneOf(words_[next], objects) && !isOneOf(words_[statement->verb], doneToThem);
}

// Finds where a new clause starts although no punctuation shows it. The evidence is either a
// telling first word or a complete clause behind an order; the tests after that rule out clauses
// that hang on the noun before.
bool Grammar::beginsAnew(int at) const {
  static const int joint = meaning("joint"), reason = meaning("reason"), connecting = meaning("connecting");
  static const std::vector<int> heads =
      meanings({"passage", "utterance", "word", "lines", "selection", "all of", "everything", "filler",
                "profanity", "repeats", "silence", "breaths", "plosives", "noise", "edits"});
  constexpr int kShortest = 2;  // in words
  if (at < kShortest || at + 1 >= words_.size() || !statements_[size_t(at)]) return false;
  const Word& first = words_[at];
  const Word& before = words_[at - 1];
  const bool isPlain =
      isPerson(first) || first.key.contains(u'\'') ||
      (first.is("that") && isAny(words_[at + 1], {"is", "was"}) &&  // "... not Speaker 3 | that was Ann"
       std::ranges::any_of(persons_, [&](const Person& one) { return one.end == at; })) ||
      isAny(first, {"my", "our", "it", "nobody"}) || before.is("please") ||
      words_[statements_[size_t(at)]->verb].key.endsWith(u"'s");  // "the baby's asleep"
  int last = at;
  while (last < words_.size() && words_[last].kind != Word::Kind::Break) ++last;
  // Decided before the tests below, since "Ann stays" has two words and would fail the shortest
  // length asked for there.
  const bool isSpared =  // "Bob up two dB | Ann stays"
      namesSpeaker(at) && isOneOf(words_[statements_[size_t(at)]->verb], "stays stay") &&
      (isOneOf(before, "db decibels percent up down") || isComparative(before));
  if (isSpared) return true;
  // Written with this-> because the variable hides the method of the same name. "That" is left
  // out, as it can tie a clause to the noun before.
  const bool isComplete = !first.is("that") && this->isComplete(at, last) && isBehindOrder(at);
  // Behind a break the text is split already, and behind a joint or a reason word the clause
  // depends on that word.
  if ((!isPlain && !isComplete) || before.kind == Word::Kind::Break || statements_[size_t(at - 1)] ||
      length(at - 1, joint) > 0 || length(at - 1, reason) > 0 ||
      (length(at - 1, connecting) > 0 && !before.isPlural && !isAny(words_[at - 2], {"whole", "entire"})))
    return false;
  // "The words I like": only what is named again belongs to another clause.
  const bool isAmount = before.is("bit") && words_[at - 2].is("a");
  // Searches the four words before for one of the heads that ends right here, which is so if its
  // start plus its length gives this index. What follows may then only describe that noun.
  const bool isOfHead = !isAmount && [&] {
    for (int begin = std::max(0, at - 4); begin < at; ++begin)
      for (const Lexicon::Found& found : meanings_[size_t(begin)])
        if (begin + found.length == at && std::ranges::find(heads, found.meaning) != heads.end()) return true;
    return false;
  }();
  int end = at + 1;
  bool isNamedAgain =  // "... the pauses | they are too long", but not "the words they are shouting"
      isAny(first, {"it's", "that's", "they're"}) ||
      (isOneOf(first, "they it") &&
       isOneOf(words_[at + 1], "are aren't is isn't drag drags sound sounds feel feels seem seems") &&
       !(at + 2 < words_.size() && words_[at + 2].key.endsWith(u"ing")));
  for (; end < words_.size() && words_[end].kind == Word::Kind::Plain && length(end, joint) == 0; ++end)
    isNamedAgain |= isAny(words_[end], {"it", "them", "that", "this", "those", "one"});
  const int shortest = first.key.contains(u'\'') ? 2 : 3;  // "she's shouting"
  return end - at >= shortest && (!isOfHead || isNamedAgain || isComplete);
}

// Goes back to the start of the clause, past courtesies, and asks for an order there. At least one
// word has to stand between the order and this place, as in "cut the pause | he lost the thread".
bool Grammar::isBehindOrder(int at) const {
  static const int courtesy = meaning("courtesy");
  int verb = at;
  while (verb > 0 && words_[verb - 1].kind != Word::Kind::Break) --verb;
  while (verb < at && (length(verb, courtesy) > 0 || isOneOf(words_[verb], "only just also")))
    verb += std::max(1, length(verb, courtesy));
  return verb < at && doingLength(verb) > 0 && verb + doingLength(verb) < at;
}

int Grammar::wantedAt(int at, int end) const {
  if (at >= end || !isOneOf(words_[at], "i i'd we we'd")) return 0;
  int verb = at + 1;
  while (verb < end && isOneOf(words_[verb], "still do really would also only just")) ++verb;
  return verb < end && isOneOf(words_[verb], "need want like love") ? verb : 0;
}

// Recognises "Cutting the ad would ruin it" as an opinion and not an order. The given verb serves
// only to find the clause, whose first word has to end in "ing" and be followed by an object; one
// of the judging words has to come later.
bool Grammar::isDoingJudged(int verb, int end) const {
  constexpr SmallWords
      objects = "the a an all every any it them that this his her my our",
      judging =
          "is isn't was wasn't would wouldn't will won't makes made seems feels sounds hurts "
          "ruins spoils never doesn't can't",
      praising =
          "nice great good lovely fine perfect wonderful better best help helps helpful "
          "necessary essential important ideal brilliant sense relief improvement "
          "appreciated welcome hurt harm",
      denying = "no not never isn't wasn't won't doesn't can't bad worse hardly";
  int doing = verb;
  while (doing > 0 && words_[doing - 1].kind != Word::Kind::Break) --doing;
  if (doing + 2 >= end || !words_[doing].key.endsWith(u"ing") ||
      !(isOneOf(words_[doing + 1], objects) || isPerson(words_[doing + 1]) || namesSpeaker(doing + 1)))
    return false;
  int judged = doing + 2;
  while (judged < end && !isOneOf(words_[judged], judging)) ++judged;
  const Words verdict = words_.mid(judged, end - judged);
  // Praise without denial means that the doing is wanted. "Removing the noise isn't a good idea"
  // holds "good", but "isn't" as well, and so is judged; "would be better" isn't.
  return judged < end && (!hasAny(verdict, praising) || hasAny(verdict, denying));
}

// Tells whether the clause only passes judgement on what the verb names. Two forms are tried
// first; what remains hinges on the last "is" or "was" before end.
bool Grammar::isJudged(int verb, int end) const {
  if (isDoingJudged(verb, end)) return true;
  for (int at = verb + 1; words_[verb].is("no") && at + 1 < end; ++at)  // "No noise is good noise"
    if (isOneOf(words_[at], "is are") && isOneOf(words_[at + 1], "good bad great fine perfect better"))
      return true;
  static const int filling = meaning("filling");
  static const std::vector<int> idle =
      meanings({"filling", "dispensable", "needed", "bothering", "would suffice", "calls for"});
  int judged = end - 1;
  while (judged > verb && !isAny(words_[judged], {"is", "are", "was", "were", "isn't"})) --judged;
  // A longer phrase that starts with "is" and has a meaning other than the idle ones may be the
  // request itself, so it isn't taken for a judgement.
  const auto isVerb = [&](const Lexicon::Found& found) {  // "is superfluous"
    return found.length > 1 && std::ranges::count(idle, found.meaning) == 0;
  };
  const bool isDoing =  // "Cutting the ad | is a bad idea"
      words_[verb].key.endsWith(u"ing") && (verb == 0 || words_[verb - 1].kind == Word::Kind::Break) &&
      judged > verb + 1 && judged + 1 < end &&
      !hasAny(words_.mid(judged, end - judged),
              "needed necessary important required urgent next missing what good great fine ok okay first");
  if (isDoing) return true;
  if (judged <= verb || judged + 1 >= end || std::ranges::any_of(meanings_[size_t(judged)], isVerb) ||
      isAny(words_[judged - 1], {"that", "which", "what", "whatever", "there", "it", "they", "who"}))
    return false;
  // All that stands behind "is" has to be filling. The step can't be zero, because the body has
  // returned in that case.
  for (int at = judged + 1; at < end; at += length(at, filling))
    if (length(at, filling) == 0) return false;
  return true;
}

// Tells whether a verb that could be an order reports what was or will be done. At index 0 it
// can't, since there is no room for a subject.
bool Grammar::tellsOfDoing(int verb) const {
  if (verb <= 0 || verb >= words_.size()) return false;
  if (verb + 1 < words_.size() && isAny(words_[verb + 1], {"is", "was"}) &&  // "My name is ..."
      isAny(words_[verb], {"name", "label", "title", "cut", "change", "edit", "export", "copy"}))
    return true;
  if (verb > 2 && words_[verb - 1].is("to") && words_[verb - 2].is("had") && isPerson(words_[verb - 3]))
    return true;
  for (int at = verb - 1; at > 0 && words_[at].kind == Word::Kind::Plain; --at)  // "I had it all cut out"
    if (words_[at].is("had") && isPerson(words_[at - 1]) && !isOneOf(words_[at + 1], "hoped wanted asked"))
      return true;
  // "I just deleted ...", "we will remove ...", "you have muted ..."
  int who = verb - 1;
  while (who > 0 && !statements_[size_t(who)] && (isAdverb(words_[who]) || isAuxiliary(words_[who]))) --who;
  // The walk back may also end at a word without a statement, and then there is no subject. From
  // "remove" in "we will remove" it passes "will" and reaches "we".
  const auto& statement = statements_[size_t(who)];
  const bool isAsked =  // "Can we ...", "why don't you ...", "if I ..."
      who > 0 && isAny(words_[who - 1], {"can", "could", "shall", "should", "may", "might", "must", "would",
                                         "don't", "if", "sure", "time", "say", "suggest", "propose"});
  // A wish never counts as a report. What is told counts for every subject, a state only for a
  // person or "you".
  return statement && !isAsked && statement->kind != PlainStatement::Kind::Wish &&
         (statement->kind == PlainStatement::Kind::Told || isPerson(words_[who]) ||
          words_[who].key.startsWith(u"you"));
}

// "Removed the ums and muted Bob" reports both: one word in "ed" begins the clause, the other
// follows "and". Something has to stand behind it in the same clause.
bool Grammar::tellsOfPast(int verb) const {
  if (verb < 0 || verb + 1 >= words_.size() || !words_[verb].key.endsWith(u"ed") ||
      words_[verb].key.endsWith(u"eed") || words_[verb + 1].kind == Word::Kind::Break)
    return false;  // "Speed it up", "the ums removed, please"
  return verb == 0 || words_[verb - 1].kind == Word::Kind::Break || words_[verb - 1].is("and");
}

// Checks the upper bound itself, so callers may ask about the word behind the last one.
bool Grammar::isSubject(int at) const {
  return at < words_.size() && (namesSpeaker(at) || statements_[size_t(at)]);
}

// Tells whether a reason begins at this word. The tests are tried in turn and the first that fits
// decides; only praise behind "it's" and its like ends them early with a no.
bool Grammar::findReason(int at) const {
  static const int reason = meaning("reason"), filling = meaning("filling"), too = meaning("too"),
                   unpleasant = meaning("unpleasant");
  if (length(at, reason) > 0) return true;
  static const int audience = meaning("audience");  // "... so the lawyers find it"
  if (words_[at].is("so") && at + 2 < words_.size() && isAny(words_[at + 1], {"the", "my", "our"}) &&
      length(at + 2, audience) > 0)
    return true;
  // "... it's driving me nuts", "... they're too long"
  const bool tells = at > 1 && at + 1 < words_.size() &&
                     isAny(words_[at], {"it's", "its", "they're", "that's"}) &&
                     !isAny(words_[at - 1], {"what", "where",   "when", "if",  "while", "that", "who",
                                             "how",  "because", "and",  "but", "or",    "to",   "is",
                                             "like", "of",      "in",   "for", "with",  "by",   "from"});
  static const int approving = meaning("approving");  // "It's nice at the end though"
  if (tells && length(at + 1, approving) > 0) return false;
  if (tells && (words_[at + 1].key.endsWith(u"ing") || length(at + 1, filling) > 0 ||
                length(at + 1, too) > 0 || length(at + 1, unpleasant) > 0))
    return true;
  const bool compares =  // "as loud as he was", "the same as it was", "more like Bob"
      at > 0 && (isAny(words_[at - 1], {"same", "more", "less"}) ||
                 std::any_of(words_.begin() + std::max(0, at - 3), words_.begin() + at,
                             [](const Word& word) { return word.is("as"); }));
  // "... like we agreed", but not "... like she meant it"
  static const int agreed = meaning("agreed"), seated = meaning("seated");
  const bool isManner =
      words_[at].is("like") && length(at, seated) == 0 && at + 1 < words_.size() &&
      statements_[size_t(at) + 1] &&
      std::none_of(meanings_.begin() + at, meanings_.end(), [](const auto& found) {
        return std::ranges::any_of(found, [](const auto& one) { return one.meaning == agreed; });
      });
  const bool isOwn = at + 2 < words_.size() && words_[at + 2].is("own");  // "... as its own version"
  // "As", "like" and "since" give a reason only before a subject, and not if they compare, tell
  // the manner or stand before "own".
  if (!compares && !isManner && !isOwn && isAny(words_[at], {"since", "as", "like"}) && isSubject(at + 1))
    return true;
  const bool isPrecaution =  // "Make a copy in case I ruin it"
      at > 0 && words_[at].is("in") && at + 2 < int(words_.size()) && words_[at + 1].is("case") &&
      PlainStatement::isOfUser(words_[at + 2]);
  // "So" has to stand two to four words before "that", as in "so softly that". In "so that" it is
  // too near, and the test doesn't fit.
  const bool isEffect =  // "... so softly that my pupils can't follow"
      words_[at].is("that") && at > 1 && at + 1 < words_.size() && statements_[size_t(at) + 1] &&
      std::any_of(words_.begin() + std::max(0, at - 4), words_.begin() + at - 1,
                  [](const Word& word) { return word.is("so"); });
  if (isEffect) return true;
  return isPrecaution || givesThreat(at) || givesDeadline(at) || audienceLength(at) > 0;
}

// Recognises an aim that is told exactly enough, and gives the number of words from here to the
// one that settles it, not counting that one; 0 means no such aim. "So it starts with “Hello”"
// gives 2: "it" is the subject, "starts" an edge, and "with" shows its place.
int Grammar::aimLength(int at) const {
  constexpr int kFarthest = 7;  // in words
  const int size = int(words_.size());
  const auto has = [&](int word, std::initializer_list<const char*> keys) {
    return word < size && isAny(words_[word], keys);
  };
  const bool isSo = words_[at].is("so");
  const bool isMade = words_[at].is("to") && has(at + 1, {"make", "get", "have", "let"});
  if (!isSo && !isMade && !(words_[at].is("such") && has(at + 1, {"that"}))) return 0;
  const int subject = at + 1 + int(!isSo || has(at + 1, {"that"}));
  const bool isOrder =  // "The joke needs room, so put two seconds there"
      isSo && subject < size &&
      (doesSomething(subject) || has(subject, {"put", "make", "give", "add", "leave"}));
  if (isOrder) return 0;
  // "Cut the answer so it's shorter" wants some of it to stay, "cut the pauses so it's shorter" doesn't.
  const bool isOfThing = subjectIn(0, at).meaning >= 0;
  const bool isCut = std::any_of(words_.begin(), words_.begin() + at,
                                 [](const Word& word) { return isAny(word, {"cut", "trim", "crop"}); });
  // "Delete “thanks”, so he just says goodbye" is told exactly.
  const bool isExact = !isCut && std::any_of(words_.begin(), words_.begin() + at, [](const Word& word) {
    return word.kind == Word::Kind::Quoted;
  });
  bool isOnly = !isExact && has(subject, {"only", "just"});
  for (int verb = subject; verb < std::min(size, subject + kFarthest); ++verb) {
    if (words_[verb].kind == Word::Kind::Break) return 0;
    // Stays set for the rest of the loop, so that in "so only Bob stays" the later "stays" still
    // counts.
    isOnly |= !isExact && has(verb, {"only", "just"});
    const bool isEdge = verb > subject &&
                        has(verb, {"start", "starts", "begin", "begins", "open", "opens", "end", "ends",
                                   "finish", "finishes", "stop", "stops", "close", "closes"}) &&
                        !has(verb - 1, {"the", "very"});
    const int place = verb + 1 + int(has(verb + 1, {"right", "directly", "exactly", "just"}));
    const bool isPlaced =
        place < size && (words_[place].kind == Word::Kind::Quoted ||
                         has(place, {"with", "on", "at", "after", "before", "from", "there", "here"}));
    const bool isLeft = isOnly && has(verb, {"say", "says", "stay", "stays", "remain", "remains", "left"});
    const bool isLength = (!isOfThing || isCut) && numberAt(words_, verb) &&
                          has(verb + 1, {"second", "seconds", "minute", "minutes"});
    const bool isShorter =
        !isOfThing && isCut && (has(verb, {"shorter"}) || (has(verb, {"half"}) && has(verb + 1, {"as"})));
    const bool isLevel =
        has(verb, {"as"}) && has(verb + 2, {"as"}) && verb + 3 < size && namesSpeaker(verb + 3);
    if ((isEdge && isPlaced) || isLeft || isLength || isShorter || isLevel) return verb - at;
  }
  return 0;
}

// "Cut it or he will sue" threatens, since a statement follows "or". In "the ums or the pauses"
// none does, and the "or" offers a choice.
bool Grammar::givesThreat(int at) const {
  if (at == 0 || !words_[at].is("or") || at + 1 >= words_.size()) return false;
  const bool isOfCompany =  // "... or Apple will flag us"
      at + 2 < words_.size() && words_[at + 1].initial().isUpper() &&
      isAny(words_[at + 2], {"will", "won't", "would", "might"});
  return words_[at + 1].is("else") || statements_[size_t(at + 1)] || isOfCompany;
}

// Takes "before my intern touches it" for a date and not for a place in the recording. From the
// second word behind "before" on, one of four words has to be a verb of meddling or of handing
// over.
bool Grammar::givesDeadline(int at) const {
  static const int handingOver = meaning("handing over"), master = meaning("master");
  constexpr int kFarthest = 4;  // in words
  constexpr SmallWords meddling = "touch touches ruin ruins wreck wrecks break breaks mess messes";
  const int size = int(words_.size());
  if (!isAny(words_[at], {"before", "until", "when", "once"})) return false;
  const bool hasSubject =
      at + 2 < size && (isPerson(words_[at + 1]) ||
                        isAny(words_[at + 1], {"it", "this", "my", "our", "the", "you", "anybody", "anyone",
                                               "everybody", "everyone", "somebody", "someone"}));
  if (!hasSubject) return false;
  for (int verb = at + 2; verb < std::min(size, at + 2 + kFarthest); ++verb) {
    if (isOneOf(words_[verb], meddling)) return true;  // "... before my intern touches it"
    const int next = verb + length(verb, handingOver);
    // The first verb of handing over decides. At the end of the clause or before "it" or "online"
    // it gives a deadline; another object, like "the trailer", gives a no.
    if (next > verb)  // "before we publish it", but not "before we show the trailer"
      return next >= size || words_[next].kind == Word::Kind::Break || length(next, master) > 0 ||
             isAny(words_[next], {"it", "this", "that", "them", "out", "off", "on", "online", "to",
                                  "tomorrow", "today", "tonight"});
  }
  return false;
}

// Gives the length of the phrase including "for", or 0: "for my students" gives 3 if the last word
// is a known audience.
int Grammar::audienceLength(int at) const {
  static const int audience = meaning("audience"), fillingIn = meaning("filling in"),
                   composition = meaning("composition");  // "for the radio version"
  constexpr int kLongest = 4;                             // in words
  if (!words_[at].is("for") || at + 2 >= words_.size() ||
      !isAny(words_[at + 1], {"the", "my", "our", "his", "her", "their", "a", "an", "some"}))
    return 0;
  for (int noun = at + 2; noun < std::min<int>(int(words_.size()), at + 2 + kLongest); ++noun) {
    if (words_[noun].kind != Word::Kind::Plain || namesSpeaker(noun)) return 0;
    // With a composition right behind, the audience only tells which version is meant, so the
    // phrase gives no reason.
    if (length(noun, audience) > 0 || length(noun, fillingIn) > 0)
      return length(noun + 1, composition) > 0 ? 0 : noun + 1 - at;
  }
  return 0;
}

// Needs at least three words, the second of them one that introduces a noun, and at most nine. A
// break or a quoted word among them rules it out.
bool Grammar::givesRole(int at, int end) const {
  constexpr int kLongest = 9;  // in words
  return at + 2 < end && end - at <= kLongest && isAny(words_[at], {"as", "like"}) &&
         isAny(words_[at + 1], {"a", "an", "the", "our", "my", "some", "sort", "kind"}) &&
         std::none_of(words_.begin() + at, words_.begin() + end,
                      [](const Word& word) { return word.kind != Word::Kind::Plain; });
}

// Such a word sets a condition only before a subject: "when Bob laughs" does, "when possible"
// doesn't. isSubject also covers the case that nothing follows.
bool Grammar::givesCondition(int at) const {
  return isAny(words_[at],
               {"when", "whenever", "where", "wherever", "while", "though", "although", "once"}) &&
         isSubject(at + 1);
}
