#include "backend/assistant/language/grammar/remarks.h"

#include <algorithm>

bool isThing(int thing) {
  static const int master = meaning("master"), speakers = meaning("speakers");
  return thing >= 0 && thing != master && thing != speakers;
}

std::optional<Target> judgedTextIn(const Grammar& grammar, int begin, int end) {
  static const int being = meaning("being"), approving = meaning("approving"),
                   unpleasant = meaning("unpleasant"), useless = meaning("useless");
  const Words& words = grammar.words();
  for (int verb = begin + 1; verb + 1 < end; ++verb) {  // "Ann shouldn't say “from Lisbon”"
    const bool isBanned =
        isOneOf(words[verb - 1], "shouldn't mustn't") ||
        (verb > begin + 1 && words[verb - 1].is("not") && isOneOf(words[verb - 2], "should must"));
    if (isBanned && words[verb].is("say") && words[verb + 1].kind == Word::Kind::Quoted && verb + 2 == end)
      return Target{.kind = Target::Kind::Text, .text = words[verb + 1].text, .isQuoted = true};
  }
  if (begin + 2 < end && words[begin].is("one") && words[begin + 1].kind == Word::Kind::Quoted)
    ++begin;            // "One “you know” is enough"
  const bool isNamed =  // "The word basically annoys me"
      begin + 4 < end && words[begin].is("the") && words[begin + 1].is("word") &&
      words[begin + 2].kind == Word::Kind::Plain && !isOneOf(words[begin + 2], "before after in at");
  if (isNamed) begin += 2;
  const bool isJudged =  // "“Basically” adds nothing", "“you know” drives me mad"
      begin + 2 < end && std::max({grammar.length(begin + 1, being), grammar.length(begin + 1, unpleasant),
                                   grammar.length(begin + 1, useless)}) > 0;
  if (!isJudged || (!isNamed && words[begin].kind != Word::Kind::Quoted)) return std::nullopt;
  for (int at = begin + 1; at < end; ++at)
    if (grammar.length(at, approving) > 0 || words[at].kind != Word::Kind::Plain) return std::nullopt;
  return Target{.kind = Target::Kind::Text, .text = words[begin].text, .isQuoted = true};
}

Target toldIn(const Grammar& grammar, int begin, int end) {
  static const int says = meaning("says");
  for (int verb = begin + 1; verb + 1 < end; ++verb)
    if (const int text = verb + grammar.length(verb, says);
        text > verb && text < end && !grammar.holdsUnsaid(text, end) &&
        !isAny(grammar.words()[text], {"about", "of"}) && !isAny(grammar.words()[text - 1], {"about"}))
      return {.kind = Target::Kind::Text, .text = grammar.textOf(text, end)};
  return {.kind = Target::Kind::Text,
          .text = grammar.textOf(begin, end),
          .isSentence = true,
          .isTopic = true,
          .isTold = true,
          .sentences = 0};
}

/// "The dog was barking", "somebody had the radio on": the noise, or the music
static int soundOfMaker(const Grammar& grammar, int begin, int end) {
  static const int noiseMaker = meaning("noise maker"), instrument = meaning("instrument"),
                   sounding = meaning("sounding"), says = meaning("says"), mention = meaning("mention"),
                   noise = meaning("noise"), music = meaning("music");
  int maker = -1;
  for (int at = begin; at < end; ++at) {
    if (std::max(grammar.length(at, says), grammar.length(at, mention)) > 0)
      return -1;  // "He tells of a dog"
    if (grammar.length(at, noiseMaker) > 0) maker = noise;
    if (grammar.length(at, instrument) > 0) maker = music;
    if (maker >= 0 && (grammar.length(at, sounding) > 0 || isOneOf(grammar.words()[at], "on playing going")))
      return maker;
  }
  return -1;
}

Subject subjectOfRemark(const Grammar& grammar, int begin, int end) {
  const Subject elsewhere = {.speaker = grammar.subjectIn(begin, end).speaker,
                             .composition = grammar.subjectIn(begin, end).composition,
                             .isElsewhere = true};
  static const int filling = meaning("filling"), often = meaning("often");
  const Words& words = grammar.words();
  static const int thisVersion = meaning("this composition");
  for (int at = begin; at < end; ++at) {
    if (grammar.length(at, thisVersion) > 1)
      return {.meaning = thisVersion};  // "I don't like this draft, delete it"
    if (grammar.compositionLength(at) > 0) return elsewhere;
  }
  static const int inIt = meaning("in it"), repeats = meaning("repeats");
  static const int silence = meaning("silence");
  const auto idle = [&](int at) {  // "in the episode", "in it", "twice in a row", "holes where nobody talks"
    return std::max({grammar.length(at, filling), 2 * grammar.length(at, inIt), grammar.length(at, repeats),
                     grammar.length(at, silence)});
  };
  const Subject named = grammar.subjectIn(begin, end);
  static const std::vector<int> filters = meanings({"breath control", "noise reduction"});
  for (int at = begin; at < end; ++at)  // "I don't like what the breathing thing does, switch it off"
    for (const int filter : filters)
      if (grammar.length(at, filter) > 1 && at + grammar.length(at, filter) <= end)
        return {.meaning = filter};
  const auto isBeforeThing = [&](int at) {  // "They get bored in those long pauses"
    for (int next = at + 1; named.meaning >= 0 && next < end; ++next) {
      if (grammar.length(next, named.meaning) > 0) return next > at + 1;
      if (!isOneOf(words[next], "the these those all long quiet endless short")) break;
    }
    return false;
  };
  const auto has = [&](std::initializer_list<const char*> keys) {
    for (int at = begin; at < end; at += std::max(1, idle(at)))
      if (idle(at) < 2 && !(at + 1 < end && isOneOf(words[at + 1], "me us you him them it")) &&
          !isBeforeThing(at) && std::ranges::any_of(keys, [&](const char* key) { return words[at].is(key); }))
        return true;
    return false;
  };
  if (named.meaning == repeats && !named.words.isEmpty()) return named;  // "He says “and and you wait”"
  // "Bob's funny noises, can they go?": they aren't Bob.
  static const int ownSound = meaning("own sound"), volume = meaning("volume");
  const auto persons = grammar.personsIn(begin, end);
  const auto& statement = grammar.statementAt(begin);
  const bool isContracted = statement && statement->verb == begin;  // "Ann's shouting at me"
  if (named.meaning < 0 && !isContracted && persons.size() == 1 && persons[0].isPossessive &&
      persons[0].end < end && grammar.length(persons[0].end, ownSound) == 0 &&
      grammar.length(persons[0].end, volume) == 0)
    return elsewhere;
  if (!named.composition.isEmpty() && words[begin].kind == Word::Kind::Quoted) return named;
  // "I say “basically” too often"
  for (int quoted = begin; quoted < end; ++quoted) {
    const bool isNamed =  // "I don't like the word patience"
        quoted > begin && words[quoted - 1].is("word") && !isOneOf(words[quoted], "before after") &&
        (grammar.length(quoted, filling) == 0 || grammar.fillersAt(quoted, end).length > 0) &&
        named.meaning != repeats;
    if (words[quoted].kind != Word::Kind::Quoted && !isNamed) continue;
    // "Someone coughs after “patience”", "it crackles when Bob says “scale”"
    static const QStringList places = {"after",   "before", "behind", "at",    "near",   "around",
                                       "between", "in",     "on",     "until", "during", "under",
                                       "over",    "when",   "where",  "while"};
    Target text = {.kind = Target::Kind::Text, .text = words[quoted].text, .isQuoted = true};
    const auto place = std::find_if(words.begin() + begin, words.begin() + quoted, [&](const Word& word) {
      const bool isOfHabit =  // "Bob leans on “you know”"
          &word != words.constData() &&
          ((word.is("on") && isOneOf(*(&word - 1), "leans lean relies rely hooked insists")) ||
           (word.is("over") && isOneOf(*(&word - 1), "stumble stumbles stumbled trip trips tripped")));
      return places.contains(word.key) && !isOfHabit;
    });
    if (place != words.begin() + quoted) {
      Subject there = elsewhere;
      if (!isAny(*place, {"after", "before", "between", "until", "near"})) there.place = text;
      return there;
    }
    text.isEvery = words[quoted].isPlural;  // "Those “you know”s"
    for (int at = begin; at < end; ++at)    // but "we say it too often" wants it less, not never
      text.isEvery |= grammar.length(at, often) > 0 && isOneOf(words[at], "every each everywhere");
    return {.target = text};
  }
  // "He says you know way too often"
  static const int says = meaning("says");
  for (int verb = begin + 1; verb + 2 < end; ++verb) {
    if (grammar.length(verb, says) != 1) continue;
    for (int at = verb + 2; at < end; ++at) {
      if (grammar.length(at, often) == 0 && !words[at].is("way") && !words[at].is("far")) continue;
      if (grammar.subjectIn(verb + 1, at).meaning >= 0) break;
      const QString text = grammar.textOf(verb + 1, at);
      return {.target = Target{.kind = Target::Kind::Text,
                               .text = text,
                               .isEvery = isOneOf(words[at], "every each everywhere")}};
    }
  }
  // "The p in patience pops" isn't about every p, nor about what is selected.
  static const int everywhere = meaning("everywhere"), over = meaning("over");
  for (int at = begin; at < end; at += std::max(1, idle(at)))  // but "in here"
    if (grammar.limitsPlace(at) && idle(at) < 2 && grammar.length(at, everywhere) == 0 &&
        !(named.longerThan > 0 && grammar.length(at, over) > 0))  // "There are pauses over two seconds"
      return elsewhere;
  bool isThere = has({"in", "at", "near", "around", "before", "after", "when", "where", "during", "between",
                      "first", "last"});
  for (int at = begin; at + 1 < end; at += std::max(1, idle(at)))  // not "... had music on while we talked"
    isThere |= idle(at) < 2 && words[at].is("on") && !isOneOf(words[at + 1], "while as all");
  // "There's a swear word in there somewhere"
  static const int profanity = meaning("profanity");
  if (named.meaning == profanity && !isThere) return named;
  // "There's a long pause behind the question", "I stumble there"
  static const int single = meaning("single"), music = meaning("music"), noise = meaning("noise");
  const bool isCountable = named.meaning != music && named.meaning != noise;  // "He had a song on"
  for (int at = begin; isCountable && at + 1 < end; ++at)
    if ((words[at].is("a") || words[at].is("an")) && grammar.length(at + 1, single) > 0) return elsewhere;
  static const QStringList somewhere = {"there", "once", "twice"};
  const bool isInThere = end - begin > 2 && words[end - 1].is("there") && words[end - 2].is("in");
  if (end - begin > 1 && somewhere.contains(words[end - 1].key) && !isInThere && named.meaning != repeats)
    return elsewhere;
  const bool isHere = has({"this", "that", "here"});
  if (named.meaning < 0 && !has({"before", "after", "when", "where", "during", "between", "first", "last"}))
    if (const int sound = soundOfMaker(grammar, begin, end); sound >= 0) return {.meaning = sound};
  static const std::vector<int> placed = meanings({"noise", "breaths", "plosives"});
  if (std::ranges::find(placed, named.meaning) != placed.end())
    for (int at = begin; at + 2 < end; ++at) {  // "Cars are honking while Bob talks"
      const auto persons = isOneOf(words[at], "while when whenever") ? grammar.personsIn(at + 1, end)
                                                                     : std::vector<Grammar::Person>();
      if (persons.empty() || persons[0].begin != at + 1) continue;
      if (persons[0].end + 1 < end) return elsewhere;
      const Target turns = {
          .kind = Target::Kind::Text, .speaker = persons[0].name, .isEvery = true, .isTurn = true};
      return {.meaning = named.meaning, .place = turns};
    }
  if (isHere && grammar.hasSelection()) {  // "That sniff in there": the one that is selected
    static const std::vector<int> sounds = meanings({"noise", "breaths", "plosives"});
    const bool isSound = std::ranges::find(sounds, named.meaning) != sounds.end();
    return isSound ? Subject{.meaning = named.meaning, .place = Target()} : Subject();
  }
  for (int at = begin; at + 1 < end; ++at)  // "I can't hear her over the traffic"
    if (words[at].is("over") && isOneOf(words[at + 1], "the that this all")) return elsewhere;
  static const int sentence = meaning("sentence"), passage = meaning("passage");
  for (int at = begin; named.meaning >= 0 && at < end; ++at) {  // "They don't want the swearing sentence"
    const int noun = at + grammar.length(at, named.meaning);
    if (noun > at && noun < end &&
        std::max(grammar.length(noun, sentence), grammar.length(noun, passage)) > 0)
      return elsewhere;
  }
  static const std::vector<int> places = meanings({"passage", "start", "end"});
  for (int at = begin; at < end; ++at)  // "The middle part is too long", "the beginning is boring"
    if (isThere || (named.meaning < 0 &&
                    std::ranges::any_of(places, [&](int place) { return grammar.length(at, place) > 0; })))
      return elsewhere;
  return named;
}

bool asksForLoudness(const Subject& before) {
  static const std::vector<int> telling = meanings({"recipient", "anybody", "off target", "target is"});
  return before.hasAsked && !before.hasEdited && !before.isOfLastTurn &&
         std::ranges::find(telling, before.verb) != telling.end();
}
