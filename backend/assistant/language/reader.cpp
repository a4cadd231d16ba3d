/*
 * Turns a typed request into editing steps, with a doubt that rises with whatever stays unclear.
 * The text is split into words, and speakers' names and words spoken in the recording are marked
 * first. A cheapest-path search then cuts it into acts and mere talk, where grammar matches,
 * special finders and the older plain reading compete by cost. Phrases become targets on the way.
 * Finally the acts are planned in order, because "it" may refer to an earlier act or to the last
 * turn, and their steps are joined. One act that can't be planned gives up the whole request.
 */
#include "backend/assistant/language/reader.h"

#include <QRegularExpression>
#include <QSet>
#include <cmath>

#include "backend/assistant/answers.h"
#include "backend/assistant/language/agreement.h"
#include "backend/assistant/language/controls.h"
#include "backend/assistant/language/corrections.h"
#include "backend/assistant/language/deeds.h"
#include "backend/assistant/language/grammar.h"
#include "backend/assistant/language/labels.h"
#include "backend/assistant/language/learned.h"
#include "backend/assistant/sentence_search.h"
#include "backend/text/spoken_kinds.h"

namespace {

using Kind = Target::Kind;

/// What things are called that aren't words of the recording
enum class Named {
  // Also the kind of an act that names no object, and of a phrase that wasn't understood. The cost
  // tells these two apart.
  Nothing,
  // A passage of the recording, described by the targets in Thing2::parts.
  Part,
  // A pronoun. It is resolved in planOf, when the earlier acts are known; "him" or "her" leaves
  // kHim among the names.
  It,
  People,
  Everybody,
  All,
  Music,
  Noise,
  Breaths,
  Plosives,
  Pauses,
  Fillers,
  Swearing,
  Repeats,
  // A composition of the recording, and not a passage in it.
  Version,
  Echo
};
// Names are separated by blanks, and the first row that has the word wins. A word added here is
// taken as a thing even if the recording speaks of it, unless what surrounds it makes named() go
// on to passage().
constexpr struct {
  Named kind;
  std::string_view names;
} kThings[] = {
    {Named::Music,
     "music jingle song theme tune piano guitar organ trumpet xylophone synth synthesizer synthesiser chant "
     "chants drums violin flute harp banjo accordion ukulele saxophone soundtrack melody"},
    {Named::Noise,
     "noise noises hum humming hiss hissing buzz buzzing rumble rumbling fan fridge refrigerator heater "
     "radiator conditioner conditioning aircon ac wind traffic engine motor hood clock ticking static "
     "crackle background sirens dishwasher machine washing cooker laptop"},
    {Named::Breaths, "breath breaths breathing panting sniffing gasps gasping breathe"},
    {Named::Plosives, "plosive plosives ps p's pops popping"},
    {Named::Pauses, "pause pauses silence silences gap gaps hole air"},
    {Named::Fillers, "um ums umm umms uh uhs er ers erm erms filler fillers hesitations hesitation umming"},
    {Named::Swearing, "swearing swearword swearwords swears profanity curses cursing"},
    {Named::Repeats, "stutter stutters stuttering stammering stammer repeats repetitions stumbles"},
    {Named::Echo, "echo echoes reverb"}};

// These lists steer how a phrase is read. Determiners are skipped before its main word, subjects
// mark a sentence that is talk, structure words tell where or how many without being content, and
// the words for what follows a thing separate "the music at the end" from "the music box".
// Adjacent literals are joined, so each line but the last of a list needs its blank at the end.
constexpr std::string_view
    kDeterminers =
        "the a an my our his her their your that this those these all every each any some of both whole just "
        "only s its another entire",
    kPronouns = "it that this them these those both him her em one ones",
    kSubjects =
        "i im ive id ill we we're weve you youre he hes she shes they theyre it its dont doesnt didnt is are "
        "was were do does did have has had to if thats theres nobody who why how am be been will would not "
        "never whats wheres",
    kStructure =
        "word words phrase bit part piece section line lines sentence sentences question questions answer "
        "answers turn turns opening thing things where when says say said saying asks going goes i he she "
        "person in text one "
        "place moment",
    kBehindThing =
        "at in on under during of from behind over all throughout here there before after while when between "
        "where through by for is a completely again everywhere",
    kRelations =
        "mum mom mother dad father wife husband son daughter brother sister captain aunt uncle grandma "
        "grandpa boss";

// Keys are compared without apostrophes, so "don't" and "dont" are the same word.
QString bareKey(const Word& word) { return QString(word.key).remove(u'\''); }
// The copy keeps the kind of the word, so that isAny() can still tell plain words from quoted ones
// and breaks.
bool isOf(const Word& word, std::string_view words) {
  const Word bare = {.kind = word.kind, .key = bareKey(word)};
  return isAny(bare, words);
}

/// What a phrase names, and how sure that is
struct Thing2 {
  // Tells which of the fields below count: parts for a passage, names for people, a limit for
  // noises, pauses and their like.
  Named kind = Named::Nothing;
  // Lower is surer. A phrase that wasn't understood has 9, and callers set their own limits below
  // that: spot() takes less than 5, and a joined phrase needs at most 1 on both sides.
  float cost = 0;
  // More than one where a phrase lists passages, as in "the ad and the printers". Code that needs
  // a single place has to check the size.
  QList<Target> parts = {};
  QStringList who = {};  ///< An empty name: the one who types
  Stretch limit = {};    ///< "... at the start"
  Stretch words = {};
};

// One stretch of the request with its reading. It starts out as talk, and whatever finds a deed
// must clear isTalk, or read() will skip it.
struct Act {
  Stretch words;
  float cost = 0;
  bool isTalk = true;
  Fit fit = {};
  // What the first and the second slot of the fit name: the object, and the place or person it
  // relates to.
  Thing2 what = {}, there = {};
  Read plan = {};          ///< where that is clear by itself
  // Compared by its text in read(), where "piece" lowers or raises the doubt. It points to a
  // literal, so it needs no owner.
  const char* by = "row";  ///< what has found it
};

// Lives for one request. The constructor marks names and spoken words once, and the methods behind
// it are const and build on those marks.
class Reader {
 public:
  using Plainly = std::function<Read(const QString&)>;
  // The recording and the plain reader are kept by reference and must outlive this object. The
  // text is copied.
  Reader(const QString& text, const KnownRecording& recording, const Plainly& plainly)
      : plainly_(plainly),
        text_(text),
        recording_(recording),
        words_(wordsOf(text)),
        grammar_(words_, recording.said) {
    // Both passes only need the words and the recording. They have to be done before read(), as
    // nearly every cost below looks at people_ or runs_.
    findPeople();
    findSpoken();
  }

  std::optional<Reading> read() const;

 private:
  // Covers the words from begin up to, but not including, end.
  struct Person {
    int begin, end;
    QString name;
    bool isPossessive;
  };

  // ---- What is said there
  void findPeople() {
    // Finds speakers by ever weaker signs: the full name, one part of it, a relation such as "mum"
    // that stands before the name in the transcript, and at last how others address the one
    // unnamed speaker. The longest match wins at each word, and of equal ones the speaker who is
    // listed first.
    for (int at = 0; at < words_.size(); ++at) {
      const QString key = bareKey(words_[at]);
      if (words_[at].kind != Word::Kind::Plain || key.isEmpty()) continue;
      Person best = {at, at, {}, false};
      for (const QString& name : recording_.speakers) {
        const Words parts = wordsOf(name);
        // An added "s" is allowed at the last part of a name alone, and for names of three letters
        // or more: "anns" is Ann, but "als" isn't Al.
        const auto isIt = [&](int to, const Word& part, bool isLast) {
          const QString one = bareKey(words_.value(to)), other = bareKey(part);
          return one == other || (isLast && other.size() > 2 && one == other + u's');
        };
        int whole = at;
        while (whole - at < parts.size() && isIt(whole, parts[whole - at], whole - at + 1 == parts.size()))
          ++whole;
        // A name that matched halfway counts as no match here. The single-part check below may
        // still take its first word.
        int end = whole - at == parts.size() ? whole : at;
        // A name that begins with a number is left out, and so are titles and numbers within a
        // name. Otherwise "speaker" or "two" in a request would stand for a person.
        if (end == at && !numberAt(parts, 0))
          for (const Word& part : parts)
            if (!isAny(part, "speaker dr mr mrs") && !numberAt({part}, 0) && isIt(at, part, true))
              end = at + 1;
        // "Mum" stands for Linda if the transcript has "mum linda" somewhere. The blanks on both
        // sides keep it to whole words.
        if (end == at && isAny(words_[at], kRelations))
          for (const Word& part : parts)
            if (recording_.said.contains(u' ' + key + u' ' + bareKey(part) + u' ') && !isAny(part, "speaker"))
              end = at + 1;
        static const QRegularExpression unnamed(QStringLiteral("^Speaker \\d+$"));
        // Needs more than one speaker and exactly one that is still called "Speaker" and a number.
        // With two of them nobody could tell who is addressed. Small and common words are left
        // out, since they too stand before "what" or "can".
        if (end == at && recording_.speakers.size() > 1 &&
            recording_.speakers.filter(unnamed) == QStringList(name) && !isSmall(words_[at]) &&
            !isCommon(words_[at])) {
          // "Toms" is looked up as "tom" unless "toms" itself is said.
          const QString one = key.endsWith(u's') && !recording_.said.contains(u' ' + key + u' ')
                                  ? key.chopped(1)
                                  : key;  // Others speak to her so.
          // "Tom, what ..." in the transcript shows that someone is called so. The word is escaped
          // because it comes from the request.
          if (recording_.said.contains(QRegularExpression(
                  QStringLiteral(
                      " %1 (what|how|where|when|why|who|which|did|do|can|could|will|would|tell|you) ")
                      .arg(QRegularExpression::escape(one)))))
            end = at + 1;
        }
        // Strictly longer, so a later speaker can't replace an equal match. The possessive is told
        // by spelling alone: a last "s" is enough.
        if (end > best.end)
          best = {at, end, name,
                  words_[end - 1].key.endsWith(u"'s") || bareKey(words_[end - 1]).endsWith(u's')};
      }
      // "The Ann bit" is a passage about her and not the speaker herself.
      if (best.end == at || isAny(words_.value(best.end), "bit little")) continue;
      people_ << best;
      // Goes on behind the name, so the entries of people_ never overlap and stay in the order of
      // the text.
      at = best.end - 1;
    }
  }
  // Stores for each word where the longest run of words ends that the recording has in just this
  // order. If the word itself isn't said, the run ends where it begins and is empty.
  void findSpoken() {
    runs_.resize(size_t(words_.size()));
    for (int at = 0; at < words_.size(); ++at) {
      // The blanks at both ends make the search match whole words: " art " isn't found in " party
      // ".
      QString run = u" "_qs;
      int end = at;
      for (int next = at; next < words_.size(); ++next) {
        if (words_[next].kind == Word::Kind::Quoted) break;
        if (words_[next].kind == Word::Kind::Break) {
          // Commas inside a run are passed over, since the transcript is searched without them. A
          // line break ends the run, and a run can't begin with a break.
          if (next == at || words_[next].text == u"\n") break;
          continue;
        }
        run += bareKey(words_[next]) + u' ';
        // A longer run can't be said if its beginning isn't, so the search may stop here.
        if (!recording_.said.contains(run)) break;
        // Moves only behind a word that matched, so a comma at the end stays outside of the run.
        end = next + 1;
      }
      runs_[size_t(at)] = end;
    }
  }
  // Longer words also count if the transcript has a word that begins with their stem. The second
  // search therefore has no blank behind it, and words of three letters or fewer must match
  // exactly.
  bool isSaid(const Word& word) const {
    const QString key = bareKey(word);
    return recording_.said.contains(u' ' + key + u' ') ||
           (key.size() > 3 && recording_.said.contains(u' ' + stemOf(key)));
  }
  // Null if no speaker is named there. The pointer goes into people_, which doesn't change after
  // the constructor.
  const Person* personAt(int at) const {
    for (const Person& one : people_)
      if (one.begin <= at && at < one.end) return &one;
    return nullptr;
  }
  // False outside of the text, so callers may look at the word before the first or behind the
  // last.
  bool isIn(int at, std::string_view words) const {
    return at >= 0 && at < words_.size() && isOf(words_[at], words);
  }
  // Cuts from the original request, so case, punctuation and quotation marks between the words are
  // kept.
  QString textOf(Stretch part) const {
    return part.isEmpty()
               ? QString()
               : text_.mid(words_[part.begin].begin, words_[part.end - 1].end - words_[part.begin].begin);
  }
  // Drops punctuation at both ends but not inside. A stretch of nothing else comes back empty, and
  // callers must check that before they use its first word.
  Stretch trimmed(Stretch part) const {
    while (!part.isEmpty() && words_[part.begin].kind == Word::Kind::Break) ++part.begin;
    while (!part.isEmpty() && words_[part.end - 1].kind == Word::Kind::Break) --part.end;
    return part;
  }

  /// Who types, if that is clear: the only one, or of two the one who isn't spoken of. Empty: one must ask.
  QString me() const {
    // With Ann and Bob as speakers, "Bob is louder than me" leaves Ann. If both are named, or
    // there are three speakers, the result is empty.
    QStringList others = recording_.speakers;
    for (const Person& one : people_) others.removeAll(one.name);
    return recording_.speakers.size() == 1                         ? recording_.speakers[0]
           : recording_.speakers.size() == 2 && others.size() == 1 ? others[0]
                                                                   : QString();
  }
  std::optional<Act> pauseIn(Stretch part) const;
  std::optional<Act> namesIn(Stretch part) const;
  std::optional<Act> correctionOf(Stretch part) const;
  /// "Short version so I can hack away at it": a name ends where the talk begins.
  QString titleOf(Stretch part) const {
    part = trimmed(part);
    if (part.isEmpty()) return {};
    // A capital or a quotation mark shows that a title was meant, so weaker words such as "for" or
    // "with" may end it. In lower case only "so", "because" and "but" do.
    const bool isCapital =
        words_[part.begin].text[0].isUpper() || words_[part.begin].kind == Word::Kind::Quoted;
    for (int at = part.begin + 1; at < part.end; ++at) {
      const bool isTalk = isIn(at, "so because and but for to please with thats its i we in") &&
                          (isCapital || isIn(at, "so because but")) && at + 1 < part.end &&
                          (!words_[at + 1].text[0].isUpper() || isIn(at + 1, "i"));
      if (isTalk) part.end = at;
    }
    return textOf(trimmed(part)).remove(u'"');
  }
  Thing2 named(Stretch part) const;
  Thing2 passage(Stretch part) const;
  // For callers that need one place they can point to: several passages, or a phrase that wasn't
  // understood, give nothing.
  std::optional<Thing2> spot(Stretch part) const {
    const Thing2 one = passage(part);
    return one.parts.size() == 1 && one.cost < 5 ? std::optional(one) : std::nullopt;
  }
  std::optional<Act> actOf(Stretch part, const Fit& fit) const;
  QList<Act> best() const;
  float talkOf(Stretch part) const;
  bool isAsked(Stretch part) const;
  float openIn(Stretch part, bool isBehind) const;
  Read planOf(const Act& act, const QList<Act>& before, const Context& context) const;
  Thing2 antecedent(const QList<Act>& before, const Context& context, bool isLevel, bool isHim) const;
  Read fillersOf(const Act& act, const Thing2& what) const;
  std::optional<Act> repeatIn(Stretch part) const;
  std::optional<Act> answerIn(Stretch part) const;
  Read byWish(int wish, const QString& text, const Context& context) const;

  const Plainly& plainly_;
  const QString text_;
  const KnownRecording& recording_;
  // Declared before grammar_, which is built from it. Members are set up in the order of their
  // declaration, so these two can't change places.
  const Words words_;
  const GrammarWords grammar_;
  QList<Person> people_;
  // One entry for each word: the end of the run of spoken words that begins there, as findSpoken()
  // leaves it.
  std::vector<int> runs_;
};

// ---- What a phrase names

Thing2 Reader::named(Stretch part) const {
  part = trimmed(part);
  Thing2 thing = {.cost = 9, .words = part};
  if (part.isEmpty()) return thing;
  // The first word that isn't a determiner, where the search for a known thing starts.
  int begin = part.begin;
  while (begin < part.end && (isIn(begin, kDeterminers) || words_[begin].kind == Word::Kind::Break)) ++begin;
  // Words such as "that bit" or "this line again" point back just like "it". The grammar must find
  // its own "it" there too, so that "the two" alone isn't enough.
  const bool isPronoun =
      std::all_of(words_.begin() + part.begin, words_.begin() + part.end,
                  [](const Word& word) {
                    return isOf(word, kPronouns) || isOf(word, kDeterminers) ||
                           isOf(word, "bit part thing line sentence again piece stuff two three");
                  }) &&
      grammar_.has("it", part);
  // Without apostrophes, which is why the sets below hold forms like "im" and "everyones".
  const QString text = plainText(textOf(part)).remove(u'\'');
  static const QSet<QString> kAll = {"everything",
                                     "all",
                                     "it all",
                                     "all of it",
                                     "the whole thing",
                                     "whole thing",
                                     "the lot",
                                     "the recording",
                                     "the whole recording",
                                     "the episode",
                                     "the whole episode",
                                     "the show",
                                     "the podcast",
                                     "the sound",
                                     "the volume",
                                     "the master",
                                     "master",
                                     "overall",
                                     "the level",
                                     "the whole lot",
                                     "the whole show",
                                     "the entire recording",
                                     "everything else",
                                     "the audio",
                                     "the overall volume"};
  static const QSet<QString> kEverybody = {"everyone",   "everybody",  "all of us",       "us",
                                           "us all",     "the voices", "all three of us", "both of us",
                                           "all voices", "everyones",  "the two of us"};
  static const QSet<QString> kMe = {"me", "my voice",     "myself",  "i",         "my",    "mine",
                                    "im", "my own voice", "my part", "my volume", "my mic"};
  static const QRegularExpression version(
      QStringLiteral("^(that|the|this|my) (second |new |extra )?(copy|version|composition)( one)?( "
                     "again)?$|^the second one$"));
  // Comes first, since "the second one" would otherwise be taken for a passage. Names of
  // compositions count only if there are several, with or without "again" behind them.
  if (version.match(text).hasMatch() ||
      (recording_.compositions.size() > 1 &&
       std::ranges::any_of(recording_.compositions, [&](const QString& name) {
         return plainText(name) == text || plainText(name) + u" again"_qs == text;
       })))
    return {Named::Version, 0.05F, {}, {}, {}, part};
  if (kAll.contains(text)) return {Named::All, 0.05F, {}, {}, {}, part};
  if (kEverybody.contains(text)) return {Named::Everybody, 0.05F, {}, {}, {}, part};
  // The name may be empty here, if it isn't clear who types. The People kind still says that a
  // person was meant.
  if (kMe.contains(text)) return {Named::People, 0.05F, {}, {me()}, {}, part};
  // Has to stand before the check for pronouns, which knows "him" and "her" too but would lose
  // that a person is meant.
  if (QStringList{"him", "her", "he", "she"}.contains(text)) return {Named::It, 0.1F, {}, {kHim}, {}, part};
  if (isPronoun) return {Named::It, 0.1F, {}, {}, {}, part};
  QStringList who;
  // Stays true while each word is a name or goes with one: "Ann and Bob's voices" is two people,
  // "Ann and the kettle" isn't.
  bool areOnlyPeople = true;
  for (int at = part.begin; at < part.end; ++at) {
    if (const Person* const one = personAt(at)) {
      who << one->name;
      at = one->end - 1;
    } else if (isIn(at, "me myself")) {
      who << me();
    } else {
      areOnlyPeople &= words_[at].kind == Word::Kind::Break ||
                       isIn(at, "and both voice voices mic track audio speech the s or speaker n");
    }
  }
  // Costs nothing, as each word is accounted for.
  if (areOnlyPeople && !who.isEmpty()) return {Named::People, 0, {}, who, {}, part};
  for (int at = begin; at < part.end; ++at) {
    if (words_[at].kind != Word::Kind::Plain) break;
    const auto* const found =
        std::ranges::find_if(kThings, [&](const auto& one) { return isOf(words_[at], one.names); });
    const Person* const person = personAt(at);
    // Words before the thing may be passed over if they are names, determiners, or neither small
    // nor spoken in the recording: "the dreadful hiss" is the hiss. A word that the recording has
    // ends the search, because the phrase may well quote it.
    if (found == std::end(kThings)) {
      if (person || isIn(at, kDeterminers) ||
          (!isSmall(words_[at]) && !isSaid(words_[at]) && !isIn(at, "voice part bit")))
        continue;
      break;
    }
    // Takes in further names of the same kind and their companions, so "ums and uhs" or "fan
    // noise" is one thing and not a thing with a limit.
    int end = at + 1;
    while (end < part.end && (isOf(words_[end], found->names) ||
                              isIn(end, "words word sounds noise noises and ums uhs ers um uh er music") ||
                              words_[end].kind == Word::Kind::Break))
      ++end;
    // A thing must be the end of the phrase or be followed by a word that places it. Anything else
    // makes it part of another name.
    if (end < part.end && !isIn(end, kBehindThing)) break;  // "The music box story"
    thing = {found->kind, 0.05F, {}, {}, {end, part.end}, part};
    static constexpr std::string_view kAnyway =
        "background long awful annoying stupid constant little horrible terrible filler filling whole bloody "
        "damn silly endless loud speech swear bad dead awkward";
    // Each word in front that is neither known praise or blame nor a determiner costs 1, so the
    // result no longer passes as sure. Words like "some" or "most" cost that as well, since the
    // tools take such things as a whole.
    for (int before = part.begin; before < at; ++before) {  // "The soft breaths" are only some.
      if (isIn(before, "some few several most half")) thing.cost += 1;
      const bool isOther = words_[before].kind == Word::Kind::Plain && !personAt(before) &&
                           !isIn(before, kDeterminers) && !isIn(before, kAnyway) &&
                           !isOf(words_[before], found->names) &&
                           !isIn(before, "and or more any no me two double doubled repeated");
      if (isOther) thing.cost += 1;
    }
    // "That um" is a single one, while "every um" or "ums" are many. The added 0.7 keeps a lone
    // hesitation from being read as an order for the whole recording.
    const bool isOne = found->kind == Named::Fillers && isIn(at, "um uh er erm filler") &&
                       isIn(at - 1, "a an that one the this another") && !isIn(at - 2, "every and");
    if (isOne) thing.cost += 0.7F;
    // Fillers and pauses are planned with their limit, or refused there. For other things a limit
    // costs 0.6 unless it just says "everywhere" or, for music, names the start or end.
    if (!thing.limit.isEmpty() && found->kind != Named::Fillers && found->kind != Named::Pauses) {
      const QString rest = plainText(textOf(thing.limit));
      static const QRegularExpression everywhere(QStringLiteral(
          "^(in the background|throughout|all (the way )?(through|over)|completely|everywhere|all the "
          "time|the whole time|in here|here|again|is|at the (very )?(start|beginning|end)|under "
          "(me|us|it)|on .* end|of (hers|his|mine|ours))"));
      static const QRegularExpression edge(
          QStringLiteral("\\b(start|beginning|end|intro|outro|opening|welcome|goodbye|hello)\\b"));
      if (!rest.contains(everywhere) && !(found->kind == Named::Music && rest.contains(edge)))
        thing.cost += 0.6F;
    }
    // Names that stand before the thing belong to it: "Bob's ums" are Bob's. Names behind it are
    // in the limit.
    for (const Person& one : people_)
      if (one.begin >= part.begin && one.end <= at) thing.who << one.name;
    return thing;
  }
  return passage(part);
}

// Tries the shapes of a passage from the strictest to the loosest: beside something, counted, a
// range, a quotation, a list, words that are said exactly so, and at last a mere topic. Returns
// early wherever a phrase can't be a passage, with the cost of 9 it starts with.
Thing2 Reader::passage(Stretch part) const {
  part = trimmed(part);
  Thing2 thing = {.kind = Named::Part, .cost = 9, .words = part};
  if (part.isEmpty()) return thing;
  int begin = part.begin;
  while (begin < part.end && isIn(begin, kDeterminers)) ++begin;
  if (isIn(begin, "cutting deleting removing muting shortening"))
    return thing;  // "Cutting the ad is unnecessary"
  // A particle in front or an open word at the end shows that the stretch was cut in the wrong
  // place, such as "the ad and". Refusing it leads the search in best() to a better cut.
  if (begin == part.end ||
      isIn(begin, "out off away up down back on to for with into as like than but except nothing none no") ||
      isIn(part.end - 1, "the a to and of in at my with or for from"))
    return thing;
  // "After the ad" is all that follows the ad. It costs as much as the ad itself, since nothing
  // else is in doubt.
  if (isIn(part.begin, "after before behind") && part.length() > 1)
    if (const auto there = spot({part.begin + 1, part.end})) {
      thing.parts = {allBeside(isIn(part.begin, "before") ? -1 : 1, there->parts[0])};
      thing.cost = there->cost;
      return thing;
    }
  const auto count = [&](const auto& is) {
    return std::count_if(words_.begin() + part.begin, words_.begin() + part.end, is);
  };
  static const QRegularExpression name(QStringLiteral("^(.+?)['’]?s? (?:sur|last |first )?names?$"),
                                       QRegularExpression::CaseInsensitiveOption);
  // "Tom's surname" means the name wherever it is said. It must occur in the transcript, and the
  // phrase can't begin with a determiner, as in "the last name".
  if (const auto whose = name.match(textOf(part));
      whose.hasMatch() && !isIn(part.begin, kDeterminers) &&
      recording_.said.contains(u' ' + plainText(whose.captured(1)).remove(u'\'') + u' ')) {
    Target words = wordsThat(whose.captured(1));
    words.isEvery = true;
    thing.parts = {words};
    thing.cost = 0.05F;
    return thing;
  }
  const auto quotes = count([](const Word& word) { return word.kind == Word::Kind::Quoted; });
  // The first speaker named within the phrase. A quotation or word found below is looked for in
  // that speaker's lines.
  const QString text = textOf(part), speaker = [&] {
    for (const Person& one : people_)
      if (one.begin >= part.begin && one.end <= part.end) return one.name;
    return QString();
  }();
  // True if the phrase tells where or how much without any content of its own. Punctuation and
  // quotations pass too, so "the sentence “...”" is structure.
  const bool isStructure =
      std::all_of(words_.begin() + part.begin, words_.begin() + part.end, [&](const Word& word) {
        // The index comes from the address of the word. That works because the algorithm hands
        // over references into words_ itself; a copy of the words would break it.
        const int at = int(&word - words_.constData());
        return word.kind != Word::Kind::Plain || isOf(word, kDeterminers) || isOf(word, kStructure) ||
               isSmall(word) || personAt(at) || numberAt(words_, at) || clockAt(words_, at) ||
               isOf(word, "seconds sec secs minute minutes min mins until till through very");
      });
  // Words left over are allowed if they are in the learned list for deleting a part. The binary
  // search needs that list to be sorted.
  const auto areKnown = [](const Said& said) {
    return std::ranges::all_of(said.leftOver(), [](const QString& sign) {
      return std::ranges::binary_search(learned().companions, companionOf(sign, wish::DeletePart));
    });
  };
  static const QRegularExpression sentence(
      QStringLiteral("^(?:the |a |that |my |her |his )?(both |all |every |each |all the |both the "
                     ")?(?:sentences?|lines?) (?:about|with|on) (?:the )?(.+)$"),
      QRegularExpression::CaseInsensitiveOption);
  // "The sentence about bread" is one sentence, and "all the sentences about bread" fills the
  // first group and so means each of them. Quotations have a branch of their own below.
  if (const auto one = sentence.match(text); one.hasMatch() && quotes == 0) {
    thing.parts = {{.kind = Kind::Sentences,
                    .text = one.captured(2),
                    .isTopic = true,
                    .isEvery = !one.captured(1).isEmpty()}};
    thing.cost = 0.05F;
    return thing;
  }
  // What is only counted: "the last two lines", "the first ten seconds"
  if (const auto moment = clockAt(words_, part.begin); moment && part.length() == 1) {
    thing.parts = {momentAt(qint64(moment->value))};
    thing.cost = 0;
    return thing;
  }
  // "Second" is both an ordinal and a unit, so it doesn't count as an ordinal here. A phrase that
  // ends with another ordinal, or has "half", "and", "plus" or "or", isn't simply counted.
  const bool isCounted = !(ordinalAt(words_, part.end - 1) && !isIn(part.end - 1, "second")) &&
                         count([](const Word& word) { return isOf(word, "half and plus or"); }) == 0 &&
                         count([&](const Word& word) {
                           const int at = int(&word - words_.constData());
                           return clockAt(words_, at) || (ordinalAt(words_, at) && !isIn(at, "second")) ||
                                  isOf(word, "seconds sec secs minute minutes");
                         }) > 0;
  // "The ten seconds of rain" mixes a length with content, and no target says both. So it is given
  // up, and not taken for a topic.
  if (isCounted && !isStructure &&
      count([](const Word& word) { return isOf(word, "seconds sec secs minutes minute"); }) > 0)
    return thing;
  if (isCounted && isStructure &&
      count([](const Word& word) { return word.kind == Word::Kind::Break; }) == 0) {
    // Read as if one had asked to delete it, which lets partIn() do the counting. The result is
    // used only if all of its words are explained and no limit is left open.
    const Said said(QStringLiteral("delete ") + text, recording_);
    const Context context{.recording = recording_, .last = recording_.last.plan};
    if (auto target = partIn(said, context);
        target && said.isUsed() && !said.hasOpenLimit() && areKnown(said)) {
      // With several speakers, "Ann's last line" is what she said last and not one sentence.
      // Targets with a text or a neighbour of their own stay sentences.
      const bool areLines = count([](const Word& word) { return isOf(word, "line lines thing"); }) > 0;
      if (areLines && recording_.speakers.size() > 1 && target->kind == Kind::Sentences &&
          target->occurrence != 0 && target->text.isEmpty() && target->near.isEmpty())
        target->kind = Kind::Turns;
      thing.parts = {*target};
      thing.cost = 0.1F;
      return thing;
    }
  }
  // "Everything before ...", "whatever comes after ..."
  if (isIn(part.begin, "everything anything all whatever what stuff") || isIn(begin, "stuff part bit")) {
    // Skips what links "everything" to its side, as in "everything that comes after", and stops at
    // the word that tells the side.
    int at = part.begin + 1;
    while (at < part.end &&
           isIn(at, "that thats is comes came the stuff part bit of said we say happens follows"))
      ++at;
    // 1 for what follows, -1 for what comes before, and 0 if no side is named. "Up to" is two
    // words, which is why the place begins one word further on below.
    const int side = int(isIn(at, "after behind following past from")) -
                     int(isIn(at, "before until till") || (isIn(at, "up") && isIn(at + 1, "to")));
    if (side != 0 && at + 1 < part.end) {
      if (const auto there =
              spot({at + 1 + int(isIn(at, "up")), part.end - int(isIn(part.end - 1, "on onwards onward"))})) {
        // "From" takes the place in with the rest, so its ends aren't left. "After" and "before"
        // keep the place.
        thing.parts = {allBeside(side, there->parts[0])};
        if (isIn(at, "from")) thing.parts[0].leavesEnds = false;
        thing.cost = there->cost;
        return thing;
      }
    }
  }
  if (isIn(part.begin, "from between") ||
      (isIn(begin, "bit part piece stretch") && isIn(begin + 1, "from between"))) {
    const int from = isIn(part.begin, "from between") ? part.begin : begin + 1;
    // Starts two words on, so that the first end has at least one word.
    for (int at = from + 2; at + 1 < part.end; ++at) {
      if (!isIn(at, isIn(from, "between") ? "and" : "to until till through")) continue;
      // If the spoken run goes on beyond the "to", that word belongs to what is said and doesn't
      // part the two ends.
      if (runs_[size_t(at - 1)] > at && runs_[size_t(at - 1)] > at + 1) continue;  // It is said.
      const auto one = spot({from + 1, at}), other = spot({at + 1, part.end});
      if (!one || !other) continue;
      // "From X to Y" takes both ends along, and "between X and Y" leaves them. The costs of both
      // ends add up, since either may be wrong.
      thing.parts = {{.kind = Kind::Between,
                      .ends = {one->parts[0], other->parts[0]},
                      .leavesEnds = isIn(from, "between")}};
      thing.cost = one->cost + other->cost;
      return thing;
    }
  }
  const bool isRelated = count([](const Word& word) {
                           return isOf(word, "from to until till before after behind between and but except");
                         }) > 0;
  // One quotation with nothing but structure around it. Words such as "after" would relate it to
  // something else, so they lead to the branches below.
  if (quotes == 1 && isStructure && !isRelated) {
    const Word& quote = *std::find_if(words_.begin() + part.begin, words_.begin() + part.end,
                                      [](const Word& word) { return word.kind == Word::Kind::Quoted; });
    const bool isSentence =
        count([](const Word& word) { return isOf(word, "sentence line question answer"); }) > 0;
    Target target = isSentence ? sentenceAbout(quote.text, true) : wordsThat(quote.text);
    target.speaker = speaker;
    // "Every “so”" means each place, and without such a word one place is meant.
    target.isEvery = count([](const Word& word) { return isOf(word, "all every each both"); }) > 0;
    thing.parts = {target};
    thing.cost = 0;
    // In a transcript of more than 500 characters a quotation that isn't found is likely mistyped,
    // so it costs 0.3 instead of nothing.
    if (recording_.said.size() > 500 &&
        !recording_.said.contains(u' ' + plainText(quote.text).remove(u'\'') + u' '))
      thing.cost = 0.3F;
    return thing;
  }
  // "“And” in the sentence about bread"
  if (words_[begin].kind == Word::Kind::Quoted && begin + 2 < part.end &&
      isIn(begin + 1, "in from during at after before")) {
    // The place behind "in" or "after" is read by the same function, and must come out as one part
    // that is nearly sure.
    const Thing2 there = passage({begin + 2, part.end});
    if (there.parts.size() == 1 && there.cost < 1) {
      Target words = wordsThat(words_[begin].text);
      words.near = {there.parts[0]};
      // 1 for "after", -1 for "before", and 0 for "in", "from", "during" and "at", which mean
      // anywhere near.
      words.beside = int(isIn(begin + 1, "after")) - int(isIn(begin + 1, "before"));
      thing.parts = {words};
      thing.cost = there.cost;
      return thing;
    }
  }
  // "The ad and the printers"
  for (int at = part.begin + 1; at + 1 < part.end; ++at) {
    const bool isJoint = isIn(at, "and plus") || words_[at].text == u"," || words_[at].text == u"+";
    // An "and" that is spoken in the recording between its neighbours is part of a title or
    // quotation and doesn't part the list.
    if (!isJoint || runs_[size_t(at - 1)] > at + 1) continue;
    int next = at + 1;
    while (isIn(next, "and then also") && next + 1 < part.end) ++next;
    // The second half must begin like a phrase of its own, with a determiner, a name or a
    // quotation. So "the bread and butter story" stays whole.
    if (!isIn(next, "the my our his her their where what that") && !personAt(next) &&
        words_[next].kind != Word::Kind::Quoted)
      continue;
    if (ordinalAt(words_, at - 1) || numberAt(words_, part.end - 1))
      continue;  // "The first and the last five seconds"
    // Each half may itself be a list, so three or more parts work too. Both must be passages at a
    // cost of at most 1, or the whole phrase is given up.
    const Thing2 one = named({part.begin, at}), other = named({next, part.end});
    if (one.kind != Named::Part || other.kind != Named::Part || one.cost > 1 || other.cost > 1) continue;
    thing.parts = one.parts + other.parts;
    // The worse half decides, and 0.05 more lets a reading without a split win if it is as good.
    thing.cost = std::max(one.cost, other.cost) + 0.05F;
    return thing;
  }
  // "The word kettle" names words for themselves, so they needn't be found in the transcript and
  // cost nothing.
  if (isIn(begin, "word words") && part.end - begin < 5 && !isRelated && begin + 1 < part.end) {
    Target words = wordsThat(textOf({begin + 1, part.end}).remove(u'"'));
    words.speaker = speaker;
    thing.parts = {words};
    thing.cost = 0;
    return thing;
  }
  // A phrase of more than three words that is said with its determiner is quoted whole. Otherwise
  // the determiner belongs to the request and is left out.
  const int bare = runs_[size_t(part.begin)] >= part.end && part.length() > 3 ? part.begin : begin;
  if (bare < part.end && runs_[size_t(bare)] >= part.end) {
    const int length = part.end - bare;
    const auto special = std::count_if(words_.begin() + bare, words_.begin() + part.end,
                                       [](const Word& word) { return !isSmall(word); });
    // One or two small words are said everywhere and prove nothing. There must be a word with
    // content, or at least three words.
    if (special > 0 || length > 2) {
      Target target = wordsThat(textOf({bare, part.end}));
      target.isQuoted = length > 2;
      thing.parts = {target};
      // The longer the exact quotation, the cheaper: five words cost -0.006 * 5 = -0.03. So it
      // wins over readings that would split it up.
      thing.cost = length > 2 ? -0.006F * float(length) : 0.1F;
      if (!target.isQuoted && begin > part.begin)  // "The kettle" is more than the word.
        thing.parts = {{.kind = Kind::Sentences, .text = text, .isTopic = true, .count = 0}};
      return thing;
    }
  }
  // "Where I say “...”", without quotation marks
  for (int at = begin; at < part.end; ++at)
    if (isIn(at - 1, "say says said goes going word asks") && runs_[size_t(at)] >= part.end &&
        part.end - at > 1 &&
        std::all_of(words_.begin() + part.begin, words_.begin() + at, [&](const Word& word) {
          return isOf(word, kStructure) || isOf(word, kDeterminers) || isSmall(word) ||
                 personAt(int(&word - words_.constData()));
        })) {
      Target target = wordsThat(textOf({at, part.end}));
      target.speaker = speaker;
      thing.parts = {target};
      thing.cost = 0.05F;
      return thing;
    }
  // A phrase like "where he ..." may begin with a subject and still tell a place. Others that
  // begin so are sentences and no passages.
  const bool isTold = isIn(part.begin, "where when what how me us") || isIn(begin, kStructure);
  if (!isTold && isIn(part.begin, kSubjects)) return thing;
  // Counts the words with content, how many of them the recording knows, and how many are people.
  // These shares make the cost of a topic.
  int content = 0, known = 0, people = 0;
  for (int at = part.begin; at < part.end; ++at) {
    if (words_[at].kind != Word::Kind::Plain || isSmall(words_[at]) || isIn(at, kStructure)) continue;
    ++content;
    people += personAt(at) != nullptr;
    known += isSaid(words_[at]) || personAt(at) != nullptr;
  }
  // Nothing but names is about people and not about a passage.
  if (people == content && !isTold) return thing;  // "And Ann, too"
  if (content == 0) return thing;
  thing.parts = {{.kind = Kind::Sentences, .text = text, .isTopic = true, .count = 0}};
  const bool isPassage =
      isKindOfPassage(plainText(text)) || std::any_of(words_.begin() + part.begin, words_.begin() + part.end,
                                                      [](const Word& word) { return isAny(word, kAds); });
  if (isPassage && part.length() < 4) thing.parts = {sentenceAbout(text)};
  // Kinds of passages, such as an ad, needn't be said by name. Otherwise an unknown topic costs
  // 0.8, and a partly known one grows with what is missing: two of three words known is 0.1 + 0.3
  // * 1 / 3 = 0.2.
  thing.cost = isPassage ? 0.05F : known == 0 ? 0.8F : 0.1F + 0.3F * float(content - known) / float(content);
  // Beyond six words a topic turns into a story. Eight words add 0.1, unless the phrase itself
  // tells where something is said.
  if (!isTold) thing.cost += 0.05F * float(std::max(0, part.length() - 6));
  // Each sign that the phrase has run on into the next thought adds its cost. Most of them count
  // only where the recording doesn't say the words so.
  for (int at = part.begin + 1; at < part.end; ++at) {  // What follows may be no part of it.
    if (words_[at].kind == Word::Kind::Break) thing.cost += 0.35F;
    if (isIn(at, "um uh er") && runs_[size_t(part.begin)] < part.end) thing.cost += 1;
    if (isIn(at, "sorry wait mean") && runs_[size_t(at - 1)] <= at)
      thing.cost += 1;  // "Buy a scale, no, sorry, ..."
    if (isIn(at, "but except or") && runs_[size_t(at - 1)] <= at) thing.cost += 0.7F;
    const bool isOrder =
        grammar_.endOf("cut", at) > at || grammar_.endOf("turn", at) > at ||
        isIn(at, "have make let put add write call end start finish stop mute raise play speed slow paste");
    // "And cut" behind the topic begins an order of its own. The full point makes best() prefer a
    // border there.
    if (isIn(at - 1, "and then also but") && isOrder && runs_[size_t(at - 1)] <= at) thing.cost += 1;
  }
  return thing;
}

// ---- What is done

std::optional<Act> Reader::correctionOf(Stretch part) const {
  // A copy of this stretch, because correctionIn() is asked about these words only while it still
  // gets the whole text.
  Words words = words_.sliced(part.begin, part.length());
  const auto found = correctionIn(text_, words, recording_.said);
  if (!found) return std::nullopt;
  // The whole name, or a single word of it, so "Ann" also matches a speaker with a surname.
  const auto isSpeaker = [&](const QString& text) {
    return std::ranges::any_of(recording_.speakers, [&](const QString& name) {
      const QString one = plainText(name), other = plainText(text);
      return one == other || one.split(u' ').contains(other);
    });
  };
  static const QRegularExpression limit(
      QStringLiteral("\\b(only|except|sometimes|but|last|in the (first|last|teaser|original|draft)|after "
                     "the|before the|at the (end|start)|something|one of)\\b"),
      QRegularExpression::CaseInsensitiveOption);
  static const QRegularExpression voice(
      QStringLiteral("\\b(hear|voices?|audio|sound|have \\w+ say|make \\w+ say|can \\w+ say)\\b"),
      QRegularExpression::CaseInsensitiveOption);
  // Wanting to hear something said is a matter of voices and not of the written text, so other
  // readings have to take it.
  if (textOf(part).contains(voice)) return std::nullopt;
  // A limit such as "only" or "at the end" isn't carried over into the step, so the correction
  // costs 0.5 more. It is free if the new text has such a word itself.
  float limited = textOf(part).contains(limit) && !found->now.contains(limit) ? 0.5F : 0;
  // Starts at the third word, as a correction needs the ones before. A further wish behind it
  // costs 0.5 once, unless the words are part of the new text or are spoken in the recording.
  for (int at = part.begin + 2; at < part.end; ++at) {  // "... and make it fit", "... when I'm done"
    const bool isMore = (isIn(at - 1, "and then") && !isIn(at, "not the its it") && !isSaid(words_[at])) ||
                        isIn(at, "when after slower faster feeling keep");
    if (isMore && !found->now.contains(words_[at].text) && runs_[size_t(at - 1)] <= at) limited = 0.5F;
  }
  Plan plan;
  // If the old text is the name of a speaker, no correction is made from it in either case. It may
  // as well be about who speaks.
  if (isSpeaker(found->old) || std::ranges::any_of(people_, [&](const Person& one) {
        return plainText(textOf({one.begin, one.end})) == found->old;
      })) {
    const bool isSaidThere = recording_.said.contains(u' ' + plainText(found->now).remove(u'\'') + u' ');
    if (isSaidThere || plainText(found->now).count(u' ') > 2)
      return std::nullopt;  // "“...” was Bob, not Ann"
    return std::nullopt;
  }
  Step step = {.tool = "replace_text",
               .arguments = {{"target_text", found->old}, {"replacement_text", found->now}}};
  // It is about the new text, since the old words are gone once the step is done and a later "it"
  // couldn't find them.
  plan = {.steps = {step}, .about = {.part = wordsThat(found->now)}};
  // The request is rebuilt as a plain sentence, so whatever looks at it later gets the same form
  // for each way of asking.
  plan.asked = std::make_shared<const Asked>(
      Asked{wish::ReplaceText,
            std::make_shared<Said>(QStringLiteral("replace \"%1\" with \"%2\"").arg(found->old, found->now),
                                   recording_)});
  // Spare is just a filler for the deed, as the plan is complete. read() tells it from a real
  // "leave it" by the plan.
  return Act{.words = part,
             .cost = found->cost + limited,
             .isTalk = false,
             .fit = {.deed = Deed::Spare},
             .plan = plan,
             .by = "correction"};
}

/// "One “what” is enough", "he says “thank you” twice": what is said twice in a row there
std::optional<Act> Reader::repeatIn(Stretch part) const {
  // Without such a word for doubling the transcript isn't searched, which would be slow and would
  // find repeats nobody spoke of.
  static const QRegularExpression told(
      QStringLiteral("\\b(twice|two "
                     "times|once|doubled?|repeats?|stutter\\w*|stumbl\\w*|(one|1)\\b.*\\b(enough|do|plenty)|"
                     "two \\w+['’]?s|once['’]?ll)\\b"),
      QRegularExpression::CaseInsensitiveOption);
  static const QRegularExpression spared(QStringLiteral("\\b(but|except|leave|keep)\\b"),
                                         QRegularExpression::CaseInsensitiveOption);
  if (!textOf(part).contains(told) || textOf(part).contains(spared) || isAsked(part)) return std::nullopt;
  const QStringList said = recording_.said.split(u' ', Qt::SkipEmptyParts);
  const auto isFiller = [](const QString& word) {
    return QStringList{"um", "uh", "er", "erm"}.contains(word);
  };
  // A blank at each end, so that the searches below match whole words.
  const QString request = u' ' + plainText(textOf(part)).remove(u'\'').remove(u'"') + u' ';
  QString best, first;
  QSet<QString> pairs;
  // The best and the second best score. The gap between them shows whether one place was clearly
  // meant.
  double most = 0, second = 0;
  // Looks at each place for one to five words that follow themselves, with hesitations allowed in
  // between. Repeats can't begin with a hesitation.
  for (int at = 0; at < said.size(); ++at)
    for (int length = 1; length <= 5; ++length) {
      int next = at + length;
      while (next < said.size() && isFiller(said[next])) ++next;
      if (next + length > said.size() || isFiller(said[at]) ||
          !std::equal(said.begin() + at, said.begin() + at + length, said.begin() + next))
        continue;
      const QString one = said.mid(at, length).join(u' '), both = said.mid(at, next + length - at).join(u' ');
      // 3 if the request has the words doubled, 2 for a longer phrase named once, and 0.7 for a
      // single word or its plural. A single word thus needs support from its neighbours to reach
      // 1.
      double score = request.contains(u' ' + both + u' ')      ? 3
                     : request.contains(u' ' + one + u' ')     ? (length > 1 ? 2 : 0.7)
                     : request.contains(u' ' + one + u"s "_qs) ? 0.7
                                                               : 0;
      // Small words are in most requests by chance. "The" counts only as "the the" or "thes".
      if (length == 1 && isSmallWord(stemOf(one)) && !request.contains(u' ' + both + u' ') &&
          !request.contains(u' ' + one + u"s "_qs))
        score = 0;
      if (score == 0) continue;
      if (score == 3) pairs << both;
      // Each word with content up to eight words away that the request also has adds 0.5. So "he
      // says kettle twice in the kitchen" gives 0.7 + 0.5 = 1.2 for a doubled "kettle" near
      // "kitchen".
      for (int near = std::max(0, at - 8); near < std::min<int>(int(said.size()), next + length + 8); ++near)
        if (near < at || near >= next + length)
          score += said[near].size() > 2 && !isSmallWord(stemOf(said[near])) &&
                           request.contains(u' ' + said[near] + u' ')
                       ? 0.5
                       : 0;
      // Takes one word more than the repeat, so that the place can be told from others with the
      // same doubled words.
      const QString place = said.mid(at, next + length - at + 1).join(u' ');
      // The old best becomes the second only here, before it is replaced. Places with equal
      // wording don't compete with each other.
      if (score > most)
        second = most, most = score, best = place,
        first = next > at + length ? said.mid(at, next - at).join(u' ') : QString();
      else if (place != best)
        second = std::max(second, score);
    }
  // Several doubled pairs, or words like "things" and "as in", mean the habit and not one place,
  // so repeats are removed everywhere.
  if (pairs.size() > 1 ||
      (most > 0 && textOf(part).contains(QRegularExpression(
                       u"\\b(as in|words|things|stuff)\\b"_qs))))  // "The the, you you": wherever it is so
    if (Read all = byWish(wish::RemoveRepeats, u"remove the repeats"_qs, {.recording = recording_}))
      return Act{.words = part,
                 .cost = 0.25F,
                 .isTalk = false,
                 .fit = {.deed = Deed::Spare},
                 .plan = all,
                 .by = "repeat"};
  // One place must reach 1 and lead by 0.3. Otherwise it would be a guess which of them goes.
  if (most < 1 || most - second < 0.3) return std::nullopt;
  Target there = wordsThat(best);
  there.isEvery = true;
  Plan plan = {.steps = {{.tool = "remove_adjacent_repeats", .places = {{"within", there}}}}};
  // With a hesitation in between, the first copy and the hesitation are deleted by their words, as
  // the copies aren't next to each other. In "she er she came" that is "she er".
  if (!first.isEmpty())
    plan.steps = {
        {.tool = "delete_between", .places = {{"target", wordsThat(first)}}}};  // "She, er, she came"
  plan.asked = std::make_shared<const Asked>(
      Asked{wish::RemoveRepeats, std::make_shared<Said>(textOf(part), recording_)});
  return Act{.words = part,
             .cost = 0.2F,
             .isTalk = false,
             .fit = {.deed = Deed::Spare},
             .plan = plan,
             .by = "repeat"};
}

/// "Yes, all of them", "no, leave them in", behind what was only suggested
std::optional<Act> Reader::answerIn(Stretch part) const {
  const LastTurn& last = recording_.last;
  static const QRegularExpression suggested(
      QStringLiteral(
          "\\b(suggest|propose|show me|see (it|them) first|without doing|not yet|leave them in for now)\\b"),
      QRegularExpression::CaseInsensitiveOption),
      yes(QStringLiteral(
          "^(oh |and |ok |okay )*(yes|yeah|yep|sure|ok|okay|go|do|apply|perfect|lovely|great|good|looks "
          "good|fine|alright|all of them|those|please do)\\b")),
      no(QStringLiteral(
          "^(oh |hm |hmm |ok |okay )*(no|nah|nope|leave|forget|keep|discard|dont|rather not|never mind)\\b"));
  // Looks at the whole request, so it takes nothing but the new wording in quotation marks.
  static const QRegularExpression other(
      QStringLiteral("^(no[, ]+)?(make|change) (that|it) (to |into )?[\"“]([^\"”]+)[\"”][.!]*$"),
      QRegularExpression::CaseInsensitiveOption);
  if (const auto now = other.match(text_);
      now.hasMatch() && last.hasChanged && last.plan.steps.value(0).tool.starts_with("replace_")) {
    // Repeats the last plan with other words. takenBack removes the earlier replacement first, or
    // the old text would no longer be there to be found.
    Plan plan = last.plan;
    plan.takenBack = 1;
    plan.steps[0].arguments["replacement_text"] = now.captured(5);
    return Act{.words = part,
               .cost = 0.05F,
               .isTalk = false,
               .fit = {.deed = Deed::Spare},
               .plan = plan,
               .by = "answer"};
  }
  // An answer must be the whole request, give or take one last sign, and follow a request that
  // asked for suggestions and left edits waiting. Otherwise "yes" or "leave it" could decide over
  // cuts that weren't put up as a question.
  if (part.begin != 0 || part.end < words_.size() - 1 || !last.hasChanged || recording_.waitingEdits == 0 ||
      !last.plan.asked || !last.plan.asked->said->request().contains(suggested))
    return std::nullopt;
  const QString text = plainText(textOf(part)).remove(u'\'');
  // "No" is checked first and wins. "Ok, leave them" fits both patterns, because the one for "yes"
  // takes "ok" by itself.
  const bool isNo = text.contains(no), isYes = !isNo && text.contains(yes);
  if (!isNo && !isYes) return std::nullopt;
  Plan plan = {.steps = {{.tool = isYes ? "accept_pending" : "reject_pending"}}};
  return Act{.words = part,
             .cost = 0.05F,
             .isTalk = false,
             .fit = {.deed = Deed::Spare},
             .plan = plan,
             .by = "answer"};
}

/// "Full names, please: Tom Reilly and Nadia Brooks"
std::optional<Act> Reader::namesIn(Stretch part) const {
  // The request must speak of names. Capitals behind a name are no sign by themselves.
  const bool isAsked =
      std::any_of(words_.begin() + part.begin, words_.begin() + part.end,
                  [](const Word& word) { return isOf(word, "name names surname surnames"); });
  if (!isAsked) return std::nullopt;
  Plan plan;
  for (const Person& one : people_) {
    // Speakers who already have a full name are passed over, and so is "Ann's", where what follows
    // is something of hers.
    if (one.begin < part.begin || one.end > part.end || one.name.contains(u' ') || one.isPossessive) continue;
    // Takes the capitalised words behind the name up to a sign or the next speaker. If none
    // follows, there is nothing to rename.
    int end = one.end;
    while (end < part.end && words_[end].kind == Word::Kind::Plain && words_[end].text[0].isUpper() &&
           !personAt(end))
      ++end;
    if (end == one.end || !words_[one.begin].text[0].isUpper()) continue;
    // The speaker is the old name and the argument the new one, one step for each person.
    plan.steps << Step{.tool = "rename_speaker",
                       .arguments = {{"new_speaker", textOf({one.begin, end})}},
                       .speaker = one.name};
  }
  if (plan.steps.isEmpty()) return std::nullopt;
  return Act{.words = part,
             .cost = 0.1F,
             .isTalk = false,
             .fit = {.deed = Deed::Spare},
             .plan = plan,
             .by = "names"};
}

/// "Make the silence after the phone one second", "half a second before ...", "hold a second longer after
/// ..."
std::optional<Act> Reader::pauseIn(Stretch part) const {
  // "Air" alone is a thing one breathes, so it is a pause only behind "dead".
  const auto isPause = [&](int at) {
    return isIn(at, "pause silence gap hole quiet wait beat room space moment rest") ||
           (isIn(at, "air") && isIn(at - 1, "dead"));
  };
  // Both stay -1 until they are found. The side counts only behind a pause or a length of time, as
  // in "a second after", so an earlier "after" is passed over.
  int pause = -1, side = -1;
  bool hasTime = false;
  for (int at = part.begin; at < part.end; ++at) {
    if (isPause(at) && pause < 0) pause = at;
    // "Second" in "the second one" or "the second time" is an ordinal and no length.
    hasTime |= isIn(at, "second seconds sec secs") && !isIn(at + 1, "one time");
    if (side < 0 && isIn(at, "after before behind following between") && at + 1 < part.end &&
        (pause >= 0 || hasTime))
      side = at;
  }
  const bool isLeft =
      std::any_of(words_.begin() + part.begin, words_.begin() + part.end,
                  [](const Word& word) { return isOf(word, "fine leave keep stay good love perfect nice"); });
  // Needs a place, and a pause or a length. Praise such as "the pause is fine" asks for nothing
  // unless a length goes with it.
  if (side < 0 || (pause < 0 && !hasTime) || (isLeft && !hasTime)) return std::nullopt;
  const bool isCut = grammar_.has("cut", {part.begin, side});
  if (pause < 0 && isCut) return std::nullopt;  // "Cut 5 seconds after ...": what is said there
  // Where the place ends: what is said, or what comes before the amount
  int begin = side + 1, end = runs_[size_t(begin)];
  while (isIn(begin, "the") && begin + 1 < part.end && end <= begin + 1) end = runs_[size_t(++begin)];
  // Fewer than two spoken words don't mark the place, so it reaches up to punctuation or a word
  // that goes on with the order, such as "should" or "shorter".
  if (end < begin + 2) {
    end = begin;
    while (end < part.end && words_[end].kind != Word::Kind::Break &&
           !isIn(end,
                 "is are was can could should to by make cut thats its please longer shorter down a and "
                 "bring take halve"))
      ++end;
    begin = side + 1;
  }
  end = std::min(end, part.end);
  // Of "between X and Y" only X is kept, and the pause is taken as the one after it. The reading
  // pays 0.45 for that below.
  if (isIn(side, "between"))
    for (int at = begin; at < end; ++at)
      if (isIn(at, "and")) end = at;
  if (end <= begin) return std::nullopt;
  const Thing2 there = passage({begin, end});
  if (there.parts.size() != 1 || there.cost > 1) return std::nullopt;
  // "A pause after the ad" adds one, while "the pause after the ad" changes the one there.
  // Cutting, "the", "this", "long" and "tighten" all speak of a pause that exists.
  const bool isBefore = isIn(side, "before"),
             isAdded =
                 !isCut &&
                 (pause < 0 ||
                  (!isIn(pause - 1, "the that this long") && !isIn(pause - 2, "the that theres"))) &&
                 !std::any_of(words_.begin() + part.begin, words_.begin() + part.end,
                              [](const Word& word) { return isOf(word, "theres tighten shorten down"); });
  // The place is swapped for a quotation that the wish can surely read, so its own words can't
  // disturb the reading of the amount. The true target is put in afterwards.
  const QString spot = QStringLiteral("\"that spot\""),
                text = textOf({part.begin, begin}) + u' ' + spot +
                       (end < part.end ? u' ' + textOf({end, part.end}) : QString());
  const Context context{.recording = recording_, .last = recording_.last.plan};
  // Adding is tried first and changing second, as wording like "half a second after" may fit
  // either. The first wish that gives one step with one place is taken.
  const std::initializer_list<int> wishes =
      isAdded ? std::initializer_list<int>{isBefore ? wish::AddPauseBefore : wish::AddPauseAfter,
                                           isBefore ? wish::ResizePauseBefore : wish::ResizePauseAfter}
              : std::initializer_list<int>{isBefore ? wish::ResizePauseBefore : wish::ResizePauseAfter};
  for (const int wish : wishes) {
    Read plan = byWish(wish, text, context);
    if (!plan || plan->steps.size() != 1 || plan->steps[0].places.size() != 1) continue;
    // Puts back the real place for the quoted one, in the step and in what the plan is about.
    // Without the second, a later "it" would look for the words "that spot".
    plan->steps[0].places[0].target = there.parts[0];
    plan->steps[0].places[0].argument = isBefore ? "before" : "after";
    plan->about.part = there.parts[0];
    return Act{.words = part,
               .cost = 0.12F + there.cost + (isIn(side, "between") ? 0.45F : 0),
               .isTalk = false,
               .fit = {.deed = Deed::Spare},
               .plan = plan,
               .by = "pause"};
  }
  return std::nullopt;
}

// Checks whether a match of the grammar makes sense with what its slots name, and prices it.
// Nothing is returned for pairs that planOf() couldn't carry out or that another reading explains
// better.
std::optional<Act> Reader::actOf(Stretch part, const Fit& fit) const {
  constexpr float kWord = 0.004F;  // Of two ways the one that explains more
  Act act = {.words = part,
             .cost = fit.cost + kWord * float(fit.slots[0].length() + fit.slots[1].length()),
             .isTalk = false,
             .fit = fit};
  // An empty slot leaves the kind Nothing at no cost, unlike a phrase that was not understood,
  // which costs 9 and falls out at the end.
  if (!fit.slots[0].isEmpty()) act.what = named(fit.slots[0]);
  if (!fit.slots[1].isEmpty()) act.there = named(fit.slots[1]);
  const Named kind = act.what.kind;
  const auto isOneOf = [&](std::initializer_list<Named> kinds) {
    return std::ranges::find(kinds, kind) != kinds.end();
  };
  // "One" alone isn't enough for a copy; something like "another" or "separate" must go with it.
  const auto isCopy = [&](Stretch words) {
    return std::any_of(
               words_.begin() + words.begin, words_.begin() + words.end,
               [](const Word& word) { return isOf(word, "copy version duplicate comp composition"); }) ||
           (isIn(words.end - 1, "one") &&
            std::any_of(words_.begin() + words.begin, words_.begin() + words.end, [](const Word& word) {
              return isOf(word, "second another new extra separate short");
            }));
  };
  const bool hasChanged = recording_.last.hasChanged;
  // Each deed adds the cost of the phrases it depends on. Where it doesn't, as for Undo or Unable,
  // the cost of the match stands alone.
  switch (fit.deed) {
    case Deed::Cut:
      if (fit.cost > 0.6F && words_.value(part.end).text == u"?")
        return std::nullopt;  // "No music? Strange."
      if (isOneOf({Named::Everybody, Named::All, Named::Echo, Named::Nothing})) return std::nullopt;
      // Deleting a whole person is a great step, so it needs wording that fits without any cost.
      if (kind == Named::People && fit.cost > 0) return std::nullopt;
      act.cost += act.what.cost;
      break;
    case Deed::Keep:
    case Deed::StartAt:
    case Deed::EndAt:
    case Deed::Play:
    case Deed::Show:
    case Deed::BringBack:
    case Deed::Spare:
      // Only something that was changed can be brought back.
      if (fit.deed == Deed::BringBack && !hasChanged) return std::nullopt;
      // People can be brought back or spared, but not kept, played or shown, since those need a
      // place.
      if (!isOneOf({Named::Part, Named::It, Named::Fillers, Named::People}) ||
          (kind == Named::People && fit.deed != Deed::BringBack && fit.deed != Deed::Spare))
        return std::nullopt;
      // Just "leave it" may stay without a known object, as Spare isn't planned. The others would
      // have to guess the place.
      if (kind == Named::It && fit.deed != Deed::Spare) return std::nullopt;
      if (fit.deed == Deed::Keep) {  // "Keep only the second one": the others like it go, and not all.
        const Target part = act.what.parts.value(0);
        // Keeping means that all the rest goes. So the part must be a range, a time, a quotation
        // of three words or more, or be called a passage by name.
        const bool isPassage =
            part.kind == Kind::Between || part.kind == Kind::Time ||
            (part.isQuoted && part.text.count(u' ') > 1) ||
            std::any_of(
                words_.begin() + fit.slots[0].begin, words_.begin() + fit.slots[0].end, [](const Word& word) {
                  return isOf(word,
                              "story part bit question questions answer section passage sentence sentences "
                              "line lines piece interview chapter stuff where seconds minutes minute") ||
                         isAny(word, kAds);
                });
        if (!isPassage) return std::nullopt;
      }
      act.cost += act.what.cost;
      break;
    case Deed::MoveBefore:
    case Deed::MoveAfter:
    case Deed::Swap:
      if (!isOneOf({Named::Part, Named::It}) ||
          (act.there.kind != Named::Part && act.there.kind != Named::It))
        return std::nullopt;
      act.cost += act.what.cost + act.there.cost;
      break;
    case Deed::MoveToStart:
    case Deed::MoveToEnd:
      if (!isOneOf({Named::Part, Named::It})) return std::nullopt;
      act.cost += act.what.cost;
      // "Start with X, skip the rest before" doesn't move X but drops what comes first. The bare
      // request must be longer than the phrase, so that the word can stand outside of it.
      if (fit.deed == Deed::MoveToStart &&
          text_.contains(QRegularExpression(u"\\b(before|skip|dont need)\\b"_qs)) &&
          grammar_.bare(part).length() > fit.slots[0].length() && isIn(fit.slots[0].begin - 1, "with"))
        act.fit.deed = Deed::StartAt;
      if (fit.deed == Deed::MoveToStart && isIn(fit.slots[0].begin - 1, "with") &&
          act.what.parts.value(0).isQuoted) {
        constexpr double kEarly = 0.3;  ///< What begins there anyway: all before it goes.
        // A quotation that lies within the first 30 percent is where one wants to begin: found at
        // 200 of 1000 characters, 200 < 300 makes it StartAt. Further back it is moved to the
        // front.
        const auto at = recording_.said.indexOf(plainText(act.what.parts[0].text).remove(u'\''));
        if (at >= 0 && double(at) < kEarly * double(recording_.said.size())) act.fit.deed = Deed::StartAt;
      }
      break;
    case Deed::Up:
    case Deed::Down:
      if (isOneOf({Named::Nothing, Named::Fillers, Named::Swearing, Named::Pauses, Named::Repeats,
                   Named::Version, Named::Echo}))
        return std::nullopt;
      // The place must be a passage that is fairly sure, and "everybody" can't be turned up in one
      // place by this way.
      if (!fit.slots[1].isEmpty() && (act.there.kind != Named::Part || act.there.cost > 0.35F ||
                                      isOneOf({Named::All, Named::Everybody})))
        return std::nullopt;
      // A passage costs 0.2 more than a speaker or the music, since its loudness is asked for less
      // clearly.
      act.cost += act.what.cost + (kind == Named::Part ? 0.2F : 0);
      // Complaints such as "the hum is too loud" match at a cost, but for these things the wish is
      // plain. Three quarters of it are given back: a match of 0.4 keeps 0.1.
      if (isOneOf({Named::Music, Named::Noise, Named::Breaths, Named::Plosives}))
        act.cost -= 0.75F * fit.cost;
      // "All but Ann" would need the others one by one, and the level of the whole can't leave
      // anyone out.
      if (isOneOf({Named::Everybody, Named::All}) &&
          text_.contains(QRegularExpression(u"\\b(but|except|excluded|only)\\b"_qs)))
        return std::nullopt;
      break;
    case Deed::Mute:
    case Deed::Solo:
    case Deed::Unmute:
      // An empty slot passes here. Whether the rest is enough is decided in planOf().
      if (!fit.slots[0].isEmpty() && !isOneOf({Named::People, Named::Music, Named::Noise, Named::It}))
        return std::nullopt;
      if (fit.deed == Deed::Unmute && !hasChanged) return std::nullopt;
      act.cost += act.what.cost;
      break;
    case Deed::Faster:
    case Deed::Slower:
      if (!isOneOf({Named::People, Named::All, Named::Everybody, Named::Part, Named::It}))
        return std::nullopt;
      act.cost += act.what.cost + (kind == Named::Part ? 0.2F : 0);
      break;
    case Deed::Undo:
    case Deed::Redo:
      // A long sentence with "back" or "again" in it hardly asks to undo. Both directions also
      // need something to take back or to redo.
      if (part.length() > 8) return std::nullopt;
      if (fit.deed == Deed::Redo ? recording_.last.undone.isEmpty() : !hasChanged) return std::nullopt;
      break;
    case Deed::Copy: {
      static const QRegularExpression format(QStringLiteral("\\b(mp ?(3|three)|wav|lufs)\\b"),
                                             QRegularExpression::CaseInsensitiveOption);
      // "Make a new one" without a name leaves open what it shall be called, so it isn't settled
      // here.
      const bool isNew = fit.slots[1].isEmpty() && textOf(part).contains(u"new") &&
                         !textOf(part).contains(u"copy");  // What shall it be called?
      // Refused with a selection, where "copy" may mean what is selected, and with a file format,
      // where an export is meant.
      if ((!fit.slots[0].isEmpty() && !isCopy(fit.slots[0])) || recording_.hasSelection || isNew ||
          textOf(part).contains(format))
        return std::nullopt;
    } break;
    case Deed::CopyWithout:
    // The first slot must speak of a copy, and the second must name a part, or "it", which
    // planOf() resolves later.
    case Deed::CopyOnly:
      if (!isCopy(fit.slots[0]) || (act.there.parts.isEmpty() && act.there.kind != Named::It))
        return std::nullopt;
      act.cost += act.there.cost;
      break;
    case Deed::NameVersion:
      if (fit.slots[1].isEmpty()) return std::nullopt;
      break;
    case Deed::OpenVersion: {
      const Stretch it = fit.slots[0];
      const bool isVersion =
          std::any_of(
              words_.begin() + it.begin, words_.begin() + it.end,
              [](const Word& word) { return isOf(word, "version original copy comp composition one"); }) ||
          std::ranges::any_of(recording_.compositions,
                              [&](const QString& name) { return plainText(name) == plainText(textOf(it)); });
      // With a single composition there is no other one to open.
      if (!isVersion || recording_.compositions.size() < 2) return std::nullopt;
      break;
    }
    case Deed::Too: {
      // "And the uhs too" repeats the last deed with another object, so the last plan must have
      // begun with a deletion. This is the one deed that sets its cost anew and drops that of the
      // match.
      const Step last = recording_.last.plan.steps.value(0);
      const bool isMore =
          hasChanged && last.deletes() && isOneOf({Named::Part, Named::Fillers, Named::Swearing});
      if (!isMore) return std::nullopt;
      const bool isAlso = isIn(part.begin, "and also plus n") || isIn(part.end - 1, "too well also") ||
                          isIn(part.end - 2, "too well also");
      // Without "and", "also" or "too" the bare phrase costs 0.5, as it may be just a remark.
      act.cost = (isAlso ? 0.15F : 0.5F) + act.what.cost;
      break;
    }
    case Deed::Unable:
      if (kind == Named::Nothing) return std::nullopt;
      break;
    case Deed::CantSend:
      // Needs a known destination, a capitalised name there, or an opening verb such as "send".
      // Otherwise "put it behind the ad" would be answered with a refusal.
      if (!std::any_of(words_.begin() + fit.slots[1].begin, words_.begin() + fit.slots[1].end,
                       [](const Word& word) {
                         return isOf(word,
                                     "group feed whatsapp facebook instagram insta spotify youtube website "
                                     "site internet web blog mail email twitter tiktok") ||
                                word.text[0].isUpper();
                       }) &&
          !isIn(part.begin, "send email post upload publish share"))
        return std::nullopt;
      if (isIn(grammar_.bare(part).begin, "put stick get") && kind != Named::It) return std::nullopt;
      break;
    case Deed::CantWrite:
      if (!std::any_of(words_.begin() + fit.slots[0].begin, words_.begin() + fit.slots[0].end,
                       [](const Word& word) {
                         return isOf(word,
                                     "title titles caption captions description notes summary blurb post "
                                     "tweet words something text article headline");
                       }))
        return std::nullopt;
      break;
    case Deed::Even:
      // Looks at the whole request and not just at this stretch, because loudness may be spoken of
      // in another sentence.
      if (!grammar_.has("loudness", {0, int(words_.size())}) || isOneOf({Named::Part, Named::Nothing}))
        return std::nullopt;
      // Levelling works on all speakers together, so naming some of them isn't enough.
      if (kind == Named::People && act.what.who.size() < recording_.speakers.size()) return std::nullopt;
      act.cost += act.what.cost;
      break;
    case Deed::Fix:
      if (isOneOf({Named::Nothing, Named::People, Named::All, Named::Everybody, Named::Part}))
        return std::nullopt;
      act.cost += act.what.cost;
      break;
    case Deed::SaidBy: {
      const Target said = act.what.parts.value(0);
      // A sentence is given to another speaker only if it is quoted and the speaker is known by
      // name.
      if (act.there.kind != Named::People || act.there.who.value(0).isEmpty() || kind != Named::Part ||
          !said.isQuoted)
        return std::nullopt;
      act.cost += act.what.cost;
      break;
    }
    case Deed::Rename: {
      const Stretch to = trimmed(fit.slots[1]);
      // Up to four words that begin with a capital or are quoted. This keeps "call Ann later" from
      // giving her the name "later".
      const bool isName = !to.isEmpty() && to.length() < 5 &&
                          (words_[to.begin].kind == Word::Kind::Quoted || words_[to.begin].text[0].isUpper());
      // "Or" offers a choice, and another speaker in that slot would mean a mix-up of two people.
      // Neither is a new name.
      const bool isOther = std::any_of(words_.begin() + to.begin, words_.begin() + to.end,
                                       [](const Word& word) { return isOf(word, "or"); }) ||
                           act.there.kind == Named::People;
      if (kind != Named::People || act.what.who.size() != 1 || act.what.who[0].isEmpty() || !isName ||
          isOther)
        return std::nullopt;
      break;
    }
    default:
      break;
  }
  const bool isKnown =
      kind != Named::Part && kind != Named::It && kind != Named::People && kind != Named::Nothing;
  const bool isAd = kind == Named::Part &&
                    std::any_of(words_.begin() + act.what.words.begin, words_.begin() + act.what.words.end,
                                [](const Word& word) { return isAny(word, kAds); }) &&
                    act.what.words.length() < 4;
  // Cutting known things or an ad is the commonest wish and easily told, so its cost is halved if
  // the phrase was nearly sure.
  if (fit.deed == Deed::Cut && (isKnown || isAd) && act.what.cost < 0.2F) act.cost *= 0.5F;
  const Stretch name = fit.deed == Deed::Copy || fit.deed == Deed::NameVersion ? fit.slots[1] : Stretch();
  // titleOf() has left words out, so the stretch holds more than the name. Two characters are
  // allowed for quotation marks.
  if (!name.isEmpty() && titleOf(name).size() + 2 < textOf(trimmed(name)).size()) act.cost += 0.15F;
  if (fit.deed == Deed::Copy &&
      std::any_of(words_.begin() + fit.slots[0].begin, words_.begin() + fit.slots[0].end,
                  [](const Word& word) { return isOf(word, "without only just but then"); }))
    return std::nullopt;
  // Whatever costs 2 or more is dropped, which covers phrases that came back with 9.
  return act.cost < 2 ? std::optional(act) : std::nullopt;
}

// Talk costs 0.2, but 1.7 where it begins like an order. An order that nothing else could read
// then stays talk, and read() turns the high cost into full doubt instead of passing over it.
float Reader::talkOf(Stretch part) const {
  const Stretch bare = grammar_.bare(part);
  const auto isOrder = [&](int at) {
    return grammar_.endOf("cut", at) > at || grammar_.endOf("turn", at) > at ||
           grammar_.endOf("move", at) > at;
  };
  return 0.2F + (isOrder(bare.begin) || isIn(bare.begin, "make let add write keep leave") ? 1.5F : 0);
}

/// How likely it is that something was said there that changes what is wanted: 1 where it surely does
float Reader::openIn(Stretch part, bool isBehind) const {
  part = trimmed(part);
  if (part.isEmpty()) return 0;
  // A stretch that is nothing but an opening, a farewell or a single word hardly changes the
  // request.
  const bool isGreeting = grammar_.endOf("open", part.begin) >= part.end ||
                          grammar_.endOf("close", part.begin) >= part.end ||
                          grammar_.bare(part).length() <= 1;
  static const QRegularExpression hedge(
      QStringLiteral(
          "\\b(maybe|perhaps|hypothetically|never mind|not sure|unsure|sometimes|unless|until|except|apart "
          "from|wait|hang on|whichever|if|only|says|or not|isn'?t (he|she|it)|aren'?t "
          "they|right\\?|cancel|changed my mind|actually|forget|leave it|scrap|nah|instead|no)\\b"),
      QRegularExpression::CaseInsensitiveOption);
  const QString text = textOf(part);
  static const QRegularExpression praised(
      QStringLiteral("\\b(though|it'?s (nice|fine|good|okay|ok|lovely))\\b"),
      QRegularExpression::CaseInsensitiveOption);
  // Just up to three words directly behind the act, with no punctuation in between, belong to it
  // and may limit it.
  const bool isAttached = isBehind && words_[part.begin - 1].kind != Word::Kind::Break &&
                          part.length() < 4;  // "The pauses I like"
  if (isBehind && (isAttached || text.contains(praised)) && !isGreeting) return 0.7F;
  static const QRegularExpression later(
      QStringLiteral("^(as soon|while|for the next|when|once|after|until|next time|from now)\\b"),
      QRegularExpression::CaseInsensitiveOption);
  // A colon shows that what comes before it is a heading. If it isn't a greeting, the order behind
  // it may be meant for someone else.
  const bool isTitle =
      part.end < words_.size() && words_[part.end].text == u":";  // "Note to self: cut the ad"
  if (!isBehind && (isTitle || (text.contains(later) && !isIn(part.end - 1, "now"))))
    return isTitle && isGreeting ? 0 : 1;
  // Behind the act a hedge like "unless" or "never mind" takes it back, so the doubt is 1. In
  // front of it the order still follows: 0.3, or 0.1 for words that the order overrules.
  if (text.contains(hedge))
    return isBehind ? 1
           : text.contains(
                 QRegularExpression(u"\\b(never mind|says)\\b"_qs, QRegularExpression::CaseInsensitiveOption))
               ? 0.1F
               : 0.3F;
  if (grammar_.has("gone", part) && part.length() > 2)
    return 1;  // "The last sentence should be deleted", and nobody knows how
  if (isBehind && personAt(part.begin) && personAt(part.begin)->end >= part.end) return 0.6F;  // "..., Bob"
  if (isGreeting && !isIn(part.begin, "but")) return 0;
  // Tells a full sentence from a fragment: a pronoun, a determiner with a verb somewhere behind
  // it, a speaker with more to follow, or a verb in second place.
  const auto hasSubject = [&](int at) {
    return isIn(at,
                "i im ive id ill we weve were you youre he hes she shes they theyre it its that thats this "
                "theres nobody people everybody somebody") ||
           (isIn(at, "my our his her their the a") &&
            std::any_of(words_.begin() + at, words_.begin() + part.end,
                        [](const Word& word) {
                          return isOf(word,
                                      "is are was were has have had can cant will would wont do does doesnt "
                                      "dont needs wants isnt arent says said hates listens owe owes paid") ||
                                 bareKey(word).endsWith(u"ed");
                        })) ||
           (personAt(at) && !personAt(at)->isPossessive && personAt(at)->end < part.end) ||
           isIn(at + 1, "is are was were has have had");
  };
  // "And he said it well" is a remark and hardly matters. "And the other" is something wanted that
  // wasn't understood, so it is full doubt.
  if (isIn(part.begin, "and then also plus n"))
    return hasSubject(part.begin + 1) && part.length() > 3 ? 0.1F : 1;
  if (!isBehind && isIn(part.begin, "from during")) return 1;  // "From “sorry” on, remove the fillers"
  if (isIn(part.begin, "or"))
    return hasSubject(part.begin + 1) && !isIn(part.begin + 1, "is") ? 0 : 1;  // "Or people will laugh"
  // "But not the last" limits what was just asked, so it weighs more behind the act than before
  // it.
  if (isIn(part.begin, "but not except only without in no with")) return isBehind ? 0.7F : 0.3F;
  if (!isBehind && isIn(part.end - 1, "first then") && !hasSubject(part.begin)) return 0.6F;
  // What is left counts as nothing if it comes first, tells a reason or is a full sentence. A
  // fragment behind the act keeps 0.3.
  return !isBehind || hasSubject(part.begin) || isIn(part.begin, "because since as cause cos cuz so sounds")
             ? 0
             : 0.3F;
}

/// "Does that make it louder?" asks for nothing.
bool Reader::isAsked(Stretch part) const {
  const auto isEnd = [&](int at) {
    return words_[at].kind == Word::Kind::Break && QStringView(u".?!\n").contains(words_[at].text);
  };
  // Looks at the whole sentence around the stretch, since the question word and the question mark
  // may lie outside of it.
  int begin = part.begin, end = part.begin;
  while (begin > 0 && !isEnd(begin - 1)) --begin;
  while (end < words_.size() && !isEnd(end)) ++end;
  // Greetings and small openers are passed over, so that "so, does it ..." still begins with
  // "does". It stops at the stretch itself.
  while (begin < part.begin && (words_[begin].kind == Word::Kind::Break ||
                                isIn(begin, "hey hi jorvie so and but or ok okay um well oh hm also")))
    ++begin;
  // "Can you" and "could you" are orders in the form of a question and aren't listed. They count
  // as questions with "I", "people" or the program as their subject.
  const bool isQuestion = end < words_.size() && words_[end].text == u"?",
             isWhether =
                 isIn(begin,
                      "does do did is are was were has have how what whats why who whos when where wheres "
                      "which should if shall am dont doesnt isnt arent") ||
                 (isIn(begin, "can could will would") &&
                  (isIn(begin + 1, "i people jorvie one") ||
                   (isIn(begin + 1, "this the") && isIn(begin + 2, "app program thing software assistant"))));
  // "..., or is it ..." behind an order makes a question of it, however it began.
  if (isQuestion)
    for (int at = part.begin; at < end; ++at)
      if (isIn(at, "or") && isIn(at + 1, "is does do should would will")) return true;
  // Without a question mark, openers such as "don't", "have" or "do" count as orders: "don't cut
  // it" isn't asked.
  return isWhether &&
         (isQuestion || !isIn(begin, "is are was were has have do what where dont doesnt didnt isnt arent"));
}

// Finds the cheapest way to cut the request into stretches. ways[to] holds the best cost of all
// words before "to" and the act that ends there, so each step builds on finished ones, and the
// path is read backwards at the end.
QList<Act> Reader::best() const {
  static constexpr std::string_view
      kJoints = "and then but so because also plus n cause cos cuz since as while",
      kBefore =
          "to i we they he she will would can could should must might dont never not id ill wont cant "
          "shouldnt always you and didnt doesnt have has had having people who which somebody nobody dare "
          "app when if ever even just they'd it said says said";
  const int count = int(words_.size());
  // The price of a border before each word. 9 means that none is allowed there, and the two ends
  // of the text are free.
  std::vector<float> border(size_t(count) + 1, 9);
  border[0] = border[size_t(count)] = 0;
  // Punctuation is a free border, a joining word costs 0.1, "please" or "no" 0.25, an order word
  // 0.3, and a likely subject 0.4. The first that fits decides.
  for (int at = 1; at < count; ++at) {
    const bool isBreak = words_[at - 1].kind == Word::Kind::Break;
    const bool isOrder = grammar_.endOf("cut", at) > at || grammar_.endOf("turn", at) > at ||
                         grammar_.endOf("move", at) > at || grammar_.endOf("play", at) > at;
    if (isBreak)
      border[size_t(at)] = 0;
    else if (isIn(at - 1, "please pls") || isIn(at, "no"))
      border[size_t(at)] = 0.25F;
    else if (isIn(at, kJoints))
      border[size_t(at)] = 0.1F;
    else if (isOrder && !isIn(at - 1, kBefore) && !personAt(at - 1))
      border[size_t(at)] = 0.3F;
    else if (isIn(at,
                  "i im ive id ill we weve youre he hes she shes they theyre its thats theres nobody people "
                  "my can") ||
             (isIn(at, "it") && isIn(at + 1, "doesnt is was sounds makes isnt")))
      border[size_t(at)] = 0.4F;
    // A border within words that the recording has in a row would tear up a quotation.
    if (runs_[size_t(at - 1)] > at + 1 && !isBreak) border[size_t(at)] += 0.3F;  // It is said so.
  }
  struct Way {
    float cost = 1e9F;
    int from = 0;
    Act act;
  };
  std::vector<Way> ways(size_t(count) + 1);
  ways[0].cost = 0;
  // Keeps the work in bounds, as each pair of borders is tried. Longer stretches have to be split.
  constexpr int kLongest = 45;
  for (int to = 1; to <= count; ++to) {
    if (border[size_t(to)] > 5) continue;
    for (int from = std::max(0, to - kLongest); from < to; ++from) {
      if (border[size_t(from)] > 5 || ways[size_t(from)].cost > 1e8F) continue;
      const Stretch part = trimmed({from, to});
      // The border at the end of the stretch is paid here, and the one at its start was paid by
      // the way that led there. So each is counted once.
      const float before = ways[size_t(from)].cost + (to < count ? border[size_t(to)] : 0);
      float most = 9;  ///< the clearest act that it may be
      const auto add = [&](float cost, const Act& act) {
        if (!act.isTalk) most = std::min(most, cost);
        // Strictly cheaper, so of equal readings the one that was tried first stays. Acts are
        // tried before talk.
        if (before + cost < ways[size_t(to)].cost) ways[size_t(to)] = {before + cost, from, act};
      };
      // Nothing but punctuation is passed over for free and dropped from the result.
      if (part.isEmpty()) {
        add(0, {.words = part});
        continue;
      }
      // A stretch with an easy border inside (0.35 or less) can't be one piece of talk. Split up,
      // openIn() can judge each remark by itself.
      bool isOne = true;  // Talk is told piece by piece.
      for (int at = from + 1; at < to; ++at)
        isOne &= border[size_t(at)] > 0.35F || at <= part.begin || at >= part.end;
      // A question about an act isn't an order, so acts within one cost 1.5 more and mostly lose
      // to talk.
      const float asked = isAsked(part) ? 1.5F : 0;
      // The finders and the plain reader look at whole clauses, so they are tried just between
      // punctuation, joining words and the ends of the text.
      if (border[size_t(from)] < 0.2F && border[size_t(to)] < 0.2F) {
        // These come before the grammar because they recognise complete orders. Each gives an act
        // with a finished plan.
        for (const auto find : {&Reader::answerIn, &Reader::repeatIn, &Reader::pauseIn, &Reader::namesIn,
                                &Reader::correctionOf})
          if (auto act = (this->*find)(part)) act->cost += asked, add(act->cost, *act);
        const bool isWhole = from == 0 && to == count;
        // The plain reader gets the whole request once, and otherwise clauses of 2 to 30 words. It
        // counts only if it has steps or takes something back.
        if (const Read old = isWhole || (part.length() > 1 && part.length() <= 30)
                                 ? plainly_(isWhole ? text_ : textOf(part))
                                 : std::nullopt;
            old && (!old->steps.isEmpty() || old->takenBack > 0)) {
          // A short request right after another leans on the last plan, which the plain reader is
          // good at, so it nearly wins outright.
          const bool isBehind =
              recording_.last.plan.asked && words_.size() < 9;  // "And Bob, too" goes on from there.
          static constexpr std::string_view kNamed =
              "rename_speaker replace_text replace_with_voice set_speaker create_composition "
              "duplicate_composition";
          const std::string_view tool = old->steps.value(0).tool;
          // The whole costs 0.2 as a rule and a piece 0.25. A follow-up, or a step with names or
          // texts of its own, gets -0.02, so it wins over readings that cost nothing.
          float cost = !isWhole                                                       ? 0.25F
                       : isBehind                                                     ? -0.02F
                       : !tool.empty() && kNamed.find(tool) != std::string_view::npos ? -0.02F
                                                                                      : 0.2F;
          // Each punctuation mark inside makes it less likely that one order covers it all.
          for (int at = part.begin + 1; at < part.end; ++at) cost += border[size_t(at)] < 0.05F ? 0.1F : 0;
          // What is only counted or quoted was never in doubt.
          const bool isExact =
              isWhole && !old->steps.isEmpty() && std::ranges::all_of(old->steps, [&](const Step& step) {
                return !step.places.isEmpty() &&
                       std::ranges::all_of(step.places, [&](const Step::Place& place) {
                         return place.target.kind != Kind::Selection &&
                                (place.target.text.isEmpty()
                                     ? place.target.occurrence != 0
                                     : text_.contains(u'"' + place.target.text + u'"'));
                       });
              });
          // If the whole request gives steps whose places are counted, or whose words it quotes,
          // nothing was guessed.
          if (isExact) cost = 0;
          const Step first = old->steps.value(0);
          const bool isPlaced = first.deletes() || first.is("keep_only") || first.is("move_between") ||
                                first.is("go_to_words") || first.tool.starts_with("replace");
          // A place that was merely described may be the wrong one, which costs 0.15.
          if (isPlaced && !isExact && !first.places.isEmpty()) cost += 0.15F;
          static constexpr std::string_view kDecides = "accept_pending reject_pending undo redo set_playback";
          // Single words like "yes" or "back" inside a longer request seldom decide over edits, so
          // a piece that does so costs 0.35 more.
          if (!isWhole && (first.tool.empty() || kDecides.find(first.tool) != std::string_view::npos))
            cost += 0.35F;
          if (!isWhole && isIn(part.begin, "and or but") &&
              std::any_of(words_.begin() + part.begin, words_.begin() + part.end,
                          [](const Word& word) { return word.kind == Word::Kind::Break; }))
            cost += 0.6F;
          if (!isWhole) cost += asked + (isIn(part.begin, "my i he she they we") ? 0.7F : 0);
          add(cost, {.words = part,
                     .cost = cost,
                     .isTalk = false,
                     .fit = {.deed = Deed::Spare},
                     .plan = old,
                     .by = isWhole ? "whole" : "piece"});
        }
      }
      const Stretch bare = grammar_.bare(part);
      // Tries the words without their polite frame and then with it. The act covers the full
      // stretch either way, so no word is left over.
      for (const Stretch& one : bare == part ? QList<Stretch>{part} : QList<Stretch>{bare, part})
        for (const Fit& fit : grammar_.fitsOf(one))
          if (auto act = actOf(part, fit))
            act->cost += fit.deed == Deed::Play || fit.deed == Deed::Show ? 0 : asked, add(act->cost, *act);
      constexpr float kMaybe = 0.65F, kUnlikely = 0.75F;
      if (isOne) {
        // Once an act under 0.65 is possible, talk costs at least 0.75: an act of 0.5 wins over
        // talk that would have cost 0.2. So orders aren't lost as remarks.
        const float talk = std::max(talkOf(part), most < kMaybe ? kUnlikely : 0);
        add(talk, {.words = part, .cost = talk});
      }
    }
  }
  QList<Act> acts;
  // Follows the links back from the end of the text. Prepending puts the acts into their order.
  for (int at = count; at > 0; at = ways[size_t(at)].from) acts.prepend(ways[size_t(at)].act);
  acts.removeIf([](const Act& act) { return act.words.isEmpty(); });
  return acts;
}

// Lets an existing wish read a text that is known to fit it, so that steps and replies are the
// same as for a plain request. It fails if the wish can't read the text or keepWithin() objects.
Read Reader::byWish(int wish, const QString& text, const Context& context) const {
  const auto said = std::make_shared<Said>(text, recording_);
  said->readAs(wish);
  // The wish is the index into the table, so its number must be one of those in the table.
  Read reading = wishes()[size_t(wish)].read(*said, context);
  if (!reading || !keepWithin(*reading, *said, context)) return std::nullopt;
  reading->asked = std::make_shared<const Asked>(Asked{wish, said});
  return reading;
}

// Finds what "it" or "him" stands for: from the nearest act or remark backwards, and then in the
// last turn. A cost of 9 means that several things could be meant, and planOf() gives up there
// instead of guessing.
Thing2 Reader::antecedent(const QList<Act>& before, const Context& context, bool isLevel, bool isHim) const {
  const Thing2 unclear = {.cost = 9};
  // Counts quotations over all remarks before, and not just the nearest. Two of them leave open
  // which one is meant.
  qsizetype named = 0;  ///< quotations
  for (const Act& act : before)
    if (act.isTalk)
      named += std::count_if(words_.begin() + act.words.begin, words_.begin() + act.words.end,
                             [](const Word& word) { return word.kind == Word::Kind::Quoted; });
  for (auto act = before.rbegin(); act != before.rend(); ++act) {
    if (!act->isTalk) {
      if (isLevel && (act->fit.deed == Deed::Cut || act->plan))
        return unclear;  // "Remove the noise and make it louder"
      // The object of an earlier order is the best answer. One that was itself "it" says nothing
      // new, so the search goes on.
      if (act->what.kind != Named::Nothing && act->what.kind != Named::It) return act->what;
      continue;
    }
    std::optional<Thing2> thing;
    for (int at = act->words.begin; at < act->words.end; ++at)
      for (const auto& [kind, names] : kThings) {
        // A single "um" in a remark is mostly a quotation of it, so it doesn't stand for fillers
        // in general.
        if (!isOf(words_[at], names) || (kind == Named::Fillers && isIn(at, "um uh er erm filler"))) continue;
        const bool isOfPart =
            std::any_of(words_.begin() + act->words.begin, words_.begin() + at,
                        [](const Word& word) { return isOf(word, "sentence line question answer word"); });
        if (isOfPart) return unclear;                      // "The last sentence is all noise"
        if (thing && thing->kind != kind) return unclear;  // Both, or which?
        // "The noise under Ann" is only that noise, which no setting can single out. "In the
        // background" and "at the start" are let through.
        if (isIn(at + 1, "in under of on when behind during while") && !isIn(at + 2, "background all it") &&
            !isIn(at + 3, "background start beginning end way whole intro"))
          return unclear;
        thing = {kind, 0.1F, {}, {}, {at + 1, act->words.end}, act->words};
      }
    const bool isSomewhere =
        thing && thing->kind != Named::Pauses &&
        std::any_of(words_.begin() + thing->limit.begin, words_.begin() + thing->limit.end,
                    [](const Word& word) { return isOf(word, "behind while during only when before"); });
    if (isSomewhere) return unclear;  // "A truck goes by behind “winter”"
    if (thing) return *thing;
    if (isLevel &&
        std::any_of(words_.begin() + act->words.begin, words_.begin() + act->words.end,
                    [](const Word& word) { return isOf(word, "hear background constantly"); }) &&
        !isIn(act->words.begin, "cant"))
      return {Named::Noise, 0.1F, {}, {}, {}, act->words};
    QStringList who;
    for (const Person& one : people_)
      if (one.begin >= act->words.begin && one.end <= act->words.end) who << one.name;
    // For loudness the first speaker named in the remark is meant: "Bob is booming, turn him
    // down".
    if (isLevel && !who.isEmpty()) return {Named::People, 0.1F, {}, {who[0]}, {}, act->words};
    if (isLevel && !isHim)  // "The sneeze is awful, make it quieter": that isn't all of it.
      for (int at = act->words.begin; at < act->words.end; ++at)
        if (words_[at].kind == Word::Kind::Plain && !isSmall(words_[at]) && !isCommon(words_[at]))
          return unclear;
    // Remarks without content say nothing about a level, so an earlier one is tried.
    if (isLevel) continue;
    const Stretch bare = grammar_.bare(act->words);
    int content = 0;
    for (int at = bare.begin; at < bare.end; ++at) {
      if (isIn(at, "um uh er erm") && !isLevel) return unclear;  // One of them
      // Common words count only if the recording doesn't have them, as they are part of the chat
      // otherwise.
      content += words_[at].kind == Word::Kind::Quoted ||
                 (!isSmall(words_[at]) && words_[at].kind == Word::Kind::Plain &&
                  !(isCommon(words_[at]) && isSaid(words_[at])));
    }
    bool isTimed = false;  // "A dog barks at 0:30, cut it": what is said there isn't it.
    for (int at = bare.begin; at < bare.end; ++at)
      isTimed |= clockAt(words_, at) || isIn(at, "seconds minute minutes");
    const bool isNear =
        named == 1 && std::any_of(words_.begin() + bare.begin, words_.begin() + bare.end,
                                  [](const Word& word) { return isOf(word, "after before behind"); });
    // Fewer than three words with content around "start" or "middle" don't say how far the part
    // reaches.
    const bool isEdge =
        content < 3 && std::any_of(
                           words_.begin() + bare.begin, words_.begin() + bare.end,
                           [](const Word& word) { return isOf(word, "beginning end middle start part"); });
    if (isEdge && !isLevel) return unclear;  // "The beginning is boring, cut it": how much?
    if (named > 1 || ((isTimed || isNear) && !isLevel)) return unclear;
    if (content == 0) continue;
    const bool isQuote = std::any_of(words_.begin() + bare.begin, words_.begin() + bare.end,
                                     [](const Word& word) { return word.kind == Word::Kind::Quoted; });
    // A quotation is read as a passage. Other remarks, or a quotation that wasn't understood,
    // become a topic at 0.3, so the plan still carries some doubt from its act.
    Thing2 told = isQuote ? passage(bare) : Thing2();
    if (told.parts.isEmpty())
      told = {
          Named::Part, 0.3F, {{.kind = Kind::Sentences, .text = textOf(bare), .isTopic = true, .count = 0}},
          {},          {},   bare};
    return told;
  }
  // "Him" with nobody known gives an empty name, which keeps that a person is meant. Without this
  // line it would end as a passage of the last turn.
  if (isHim && context.last.about.speaker.isEmpty()) return {Named::People, 0.1F, {}, {QString()}};
  if ((isLevel || isHim) && !context.last.about.speaker.isEmpty())
    return {Named::People, 0.1F, {}, {context.last.about.speaker}};
  if (context.last.about.part) return {Named::Part, 0.2F, {*context.last.about.part}};
  // Nothing was found: the kind Nothing at no cost. Callers read this as "no object", unlike the
  // unclear case with 9.
  return {};
}

/// Which hesitations, whose and where
Read Reader::fillersOf(const Act& act, const Thing2& what) const {
  // Collects the hesitations named in a stretch, quoted or not, each once and in the spelling of
  // kFillers.
  const auto fillersIn = [&](Stretch part) {
    QStringList all;
    for (int at = part.begin; at < part.end; ++at)
      for (const QString& filler : kFillers) {
        QString said =
            words_[at].kind == Word::Kind::Quoted ? words_[at].text.toLower() : bareKey(words_[at]);
        // Some fillers are two words, so the next word is added before comparing.
        if (filler.contains(u' ') && words_[at].kind == Word::Kind::Plain)
          said += u' ' + bareKey(words_.value(at + 1));
        // Reduces repeated letters to one, so "ummm" and "umms" both count as "um".
        static const QRegularExpression drawnOut(QStringLiteral("([a-z])\\1+"));
        const QString plain = filler.toLower();
        if (said != plain && said != plain + u's' && QString(said).replace(drawnOut, u"\\1"_qs) != plain &&
            QString(said).replace(drawnOut, u"\\1"_qs) != plain + u's')
          continue;
        if (!all.contains(filler)) all << filler;
      }
    return all;
  };
  QStringList words = fillersIn(what.words), who = what.who;
  // Those named behind the phrase are left in: "remove the ums and uhs but keep the uhs" deletes
  // just "um".
  for (const QString& spared : fillersIn({what.words.end, int(words_.size())})) words.removeAll(spared);
  if (who.isEmpty() && std::any_of(words_.begin() + what.words.begin, words_.begin() + what.words.end,
                                   [](const Word& word) { return isOf(word, "my mine"); }))
    who = {me()};
  // "His" or "her" stands for the speaker named last in the request. If nobody is named, the list
  // stays empty.
  if (who.isEmpty() && std::any_of(words_.begin() + act.words.begin, words_.begin() + act.words.end,
                                   [](const Word& word) { return isOf(word, "his her"); }))
    for (const Person& one : people_) who = {one.name};
  std::optional<Thing2> there;
  // Exceptions and other versions can't be put into the steps, so such a request is given up.
  if (!what.limit.isEmpty() &&
      std::any_of(words_.begin() + what.limit.begin, words_.begin() + what.limit.end, [](const Word& word) {
        return isOf(word, "but except not episode version other ums uhs ers um uh");
      }))
    return std::nullopt;
  if (!what.limit.isEmpty() && isIn(what.limit.begin, "in from of during at on before after until")) {
    there = passage({what.limit.begin + 1, what.limit.end});
    if (there->parts.size() != 1 || there->cost > 1) return std::nullopt;
    // "After X" and "before X" become all that lies beside X. With "in" or "during" the place
    // itself is the limit.
    if (const int side = int(isIn(what.limit.begin, "after")) - int(isIn(what.limit.begin, "before until"));
        side != 0)
      there->parts = {allBeside(side, there->parts[0])};
  }
  const Json phrases = words.isEmpty() ? Json(kFillers) : Json(words);
  Plan plan;
  // One step for each person, or a single one with an empty name when nobody is singled out.
  for (const QString& one : who.isEmpty() ? QStringList(QString()) : who) {
    Step step = {.tool = "delete_phrases", .arguments = {{"phrases", phrases}, {"filler_safe", true}}};
    if (!who.isEmpty()) step.speaker = one;
    if (there) step.places = {{"within", there->parts[0]}};
    // Without a person or a place the tool for the whole recording is enough, and with no words
    // given it uses its own list.
    if (who.isEmpty() && !there)
      step = {.tool = "delete_fillers",
              .arguments = words.isEmpty() ? Json::object() : Json{{"words", words}}};
    plan.steps << step;
  }
  plan.about.speaker = who.value(0);
  plan.asked = std::make_shared<const Asked>(
      Asked{wish::RemoveFillers, std::make_shared<Said>(textOf(act.words), recording_)});
  return plan;
}

// Makes the steps for one act. It first splits lists of unlike things, then resolves "it" and the
// place, and at last chooses the tool by deed and object. Nothing means that the act can't be
// carried out, and then read() gives up the whole request.
Read Reader::planOf(const Act& act, const QList<Act>& before, const Context& context) const {
  const Fit& fit = act.fit;
  // passage() joins lists of two passages itself, so this handles lists with at least one known
  // thing or person, such as "the guitar and Bob". Each half is planned by itself and the steps
  // are put together.
  if (act.what.kind == Named::Part)  // "Turn down the guitar and the hood"
    for (int at = fit.slots[0].begin + 1; at + 1 < fit.slots[0].end; ++at) {
      if (!isIn(at, "and") && words_[at].text != u",") continue;
      Act one = act, other = act;
      one.what = named(one.fit.slots[0] = {fit.slots[0].begin, at});
      other.what = named(other.fit.slots[0] = {at + 1, fit.slots[0].end});
      const auto isThing = [](const Thing2& thing) {
        return thing.cost < 0.3F && thing.kind != Named::It && thing.kind != Named::Nothing;
      };
      if (!isThing(one.what) || !isThing(other.what) ||
          (one.what.kind == Named::Part && other.what.kind == Named::Part))
        continue;
      Read first = planOf(one, before, context);
      const Read second = planOf(other, before, context);
      // Both halves or none: half of a list done without a word would look like the whole.
      if (!first || !second) return std::nullopt;
      first->steps << second->steps;
      return first;
    }
  // Relies on Up, Down, Faster and Slower, with whatever lies between them, standing together in
  // Deed. A deed put in there would be treated as a change of level or speed.
  const bool isLevel = fit.deed >= Deed::Up && fit.deed <= Deed::Slower;
  const QString whole = textOf(act.words);
  Thing2 what = act.what;
  // For speed "it" is looked up like a passage, and for loudness like something that has a level.
  // "Him" asks for a person in both cases.
  if (what.kind == Named::It)
    what = antecedent(before, context, isLevel && (fit.deed < Deed::Faster || what.who.contains(kHim)),
                      what.who.contains(kHim) && isLevel);
  if (what.cost > 5) return std::nullopt;
  const bool isThere =
      std::any_of(words_.begin() + act.words.begin, words_.begin() + act.words.end,
                  [](const Word& word) { return word.is("there"); }) ||
      whole.contains(QRegularExpression(
          u"\\b(just|only) (that|there)|\\bthat (bit|part|line|sentence|passage|piece)\\b"_qs));
  Target beside;  ///< only in that part
  // The place comes from the second slot, or from words like "there" that point back to a passage.
  if (isLevel && !act.there.parts.isEmpty())
    beside = act.there.parts[0];
  else if (isLevel && isThere && act.what.kind != Named::Part)
    if (const Thing2 told = antecedent(before, context, false, false); !told.parts.isEmpty())
      beside = told.parts[0];
  // A place wins over the person or the whole, so "turn Ann up there" changes that part alone.
  // Mute looks at the place itself, and music is turned as a whole.
  if (beside != Target() && fit.deed != Deed::Mute && what.kind != Named::Music)
    what = {Named::Part, 0, {beside}, {}, {}, {}};
  const auto target = [&]() -> std::optional<Target> {
    // Exactly one part, or an empty target if nothing was named. Where an empty target would hit
    // too much, the cases below also ask for parts.
    if (what.parts.size() == 1) return what.parts[0];
    if (what.kind == Named::Nothing) return Target();
    return std::nullopt;
  };
  const auto done = [&](const Step& step, const std::optional<Target>& part, int wish) {
    Plan plan = {.steps = {step}, .about = {.part = part}};
    plan.asked =
        std::make_shared<const Asked>(Asked{wish, std::make_shared<Said>(textOf(act.words), recording_)});
    return plan;
  };
  const auto removed = [&](const Target& part) -> Step {
    // A quotation meant everywhere is deleted by its wording. With a speaker or a neighbour it has
    // to stay a target, as the phrase alone would lose that limit.
    if (part.kind == Kind::Words && part.isEvery && part.isQuoted && part.near.isEmpty() &&
        part.speaker.isEmpty())
      return {.tool = "delete_phrases", .arguments = {{"phrases", QStringList(part.text)}}};
    // Whole sentences and turns go to another tool than mere words, and that tool has another name
    // for its argument.
    const bool areSentences = part.kind == Kind::Sentences || part.kind == Kind::Turns;
    return {.tool = areSentences ? "delete_sentences" : "delete_between",
            .places = {{areSentences ? "targets" : "target", part}}};
  };
  const QString amount = fit.amount.isEmpty() ? QString() : u' ' + textOf(fit.amount);
  const int sign = fit.deed == Deed::Up || fit.deed == Deed::Faster ? 1 : -1;
  // Empty names, which stand for the one who types, are kept out of the sentences built below.
  QStringList known = what.who;
  known.removeAll(QString());
  const QString people = known.join(QStringLiteral(" and "));
  switch (fit.deed) {
    case Deed::Cut:
    case Deed::Too:
      switch (what.kind) {
        case Named::Version: {
          const QString named = plainText(textOf(what.words));
          // A composition named in the phrase is deleted, and otherwise the one that is open.
          for (const QString& one : recording_.compositions)
            if (named.contains(plainText(one)))
              return done({.tool = "delete_composition", .composition = one}, {}, wish::DeleteVersion);
          return done({.tool = "delete_composition", .composition = recording_.openComposition}, {},
                      wish::DeleteVersion);
        }
        case Named::Music:
          return byWish(wish::RemoveMusic, QStringLiteral("remove the music"), context);
        case Named::Noise:
          return byWish(wish::RemoveNoise, QStringLiteral("remove the background noise"), context);
        case Named::Breaths:
          return byWish(wish::ReduceBreaths, QStringLiteral("remove the breaths"), context);
        case Named::Plosives:
          return byWish(wish::RepairPlosives, QStringLiteral("repair the plosives"), context);
        case Named::Swearing:
          return byWish(wish::RemoveSwearWords, QStringLiteral("remove the swear words"), context);
        case Named::Repeats:
          return byWish(wish::RemoveRepeats, QStringLiteral("remove the repeats"), context);
        case Named::Fillers:
          return fillersOf(act, what);
        case Named::Pauses:
          // A limit would be lost in the wish, so the pauses of a single place aren't removed this
          // way.
          return what.limit.isEmpty() ? byWish(wish::RemovePauses, whole, context) : std::nullopt;
        case Named::People:
          if (people.isEmpty()) return std::nullopt;
          static const QRegularExpression briefly(QStringLiteral("\\bfor (a|now|the)\\b"));
          // "Leave Ann out for now" mutes her, which is easily undone. Without such words it isn't
          // clear that she shall go, so nothing is planned.
          if (isIn(grammar_.bare(act.words).begin, "leave keep") && !text_.contains(briefly))
            return std::nullopt;
          if (isIn(grammar_.bare(act.words).begin, "leave keep"))
            return byWish(wish::MuteSpeaker, u"mute "_qs + people, context);
          return byWish(wish::DeleteSpeaker, QStringLiteral("delete everything %1 says").arg(people),
                        context);
        default:
          break;
      }
      // One step for each part, in the order they were named.
      if (what.parts.size() > 1) {
        Plan plan;
        for (const Target& part : std::as_const(what.parts)) plan.steps << removed(part);
        plan.asked = done({}, {}, wish::DeletePart).asked;
        return plan;
      }
      if (const auto part = target()) return done(removed(*part), part, wish::DeletePart);
      return std::nullopt;
    case Deed::Keep:
      if (const auto part = target(); part && !what.parts.isEmpty())
        return done({.tool = "keep_only", .places = {{"targets", *part}}}, part, wish::KeepPart);
      return std::nullopt;
    case Deed::StartAt:
    case Deed::EndAt:
      if (const auto part = target(); part && !what.parts.isEmpty())
        return done(removed(allBeside(fit.deed == Deed::StartAt ? -1 : 1, *part)), {},
                    fit.deed == Deed::StartAt ? wish::DeleteAllBefore : wish::DeleteAllAfter);
      return std::nullopt;
    case Deed::MoveBefore:
    case Deed::MoveAfter:
    case Deed::MoveToStart:
    case Deed::MoveToEnd: {
      const auto part = target();
      // Nobody moves a part of a sentence.
      const auto wholeOf = [](Target one) {
        // A quoted piece is widened to its sentence, since moving half of one would tear it.
        return one.kind == Kind::Words && one.isQuoted ? sentenceAbout(one.text, true) : one;
      };
      const bool isBeside = fit.deed == Deed::MoveBefore || fit.deed == Deed::MoveAfter,
                 isBefore = fit.deed == Deed::MoveBefore || fit.deed == Deed::MoveToStart;
      if (!part || (isBeside && act.there.parts.size() != 1)) return std::nullopt;
      // Without a neighbour the place is everything: before it is the start, and after it the end.
      const Target there = isBeside ? act.there.parts[0] : Target{.kind = Kind::Everything};
      return done({.tool = "move_between",
                   .places = {{"target", wholeOf(*part)}, {isBefore ? "before" : "after", there}}},
                  part,
                  isBeside   ? isBefore ? wish::MoveBefore : wish::MoveAfter
                  : isBefore ? wish::MoveToStart
                             : wish::MoveToEnd);
    }
    case Deed::Up:
    case Deed::Down: {
      const QString way = QLatin1StringView(sign > 0 ? " up" : " down");
      Read plan;
      if (what.kind == Named::People) {
        // If the typist isn't known, the first speaker's name is put in so that the wish can be
        // read, and is cleared from the steps right below. The empty name then tells that one must
        // ask.
        plan = byWish(sign > 0 ? wish::TurnSpeakerUp : wish::TurnSpeakerDown,
                      u"turn "_qs + (people.isEmpty() ? recording_.speakers.value(0) : people) + way + amount,
                      context);
        if (plan && people.isEmpty())
          for (Step& step : plan->steps) step.speaker = QString();
        // With "Ann and me" the known names are already in the steps, so one more with an empty
        // name is added for the typist.
        if (plan && what.who.size() > 1 && what.who.contains(QString())) {
          plan->steps << plan->steps[0];
          plan->steps.last().speaker = QString();
        }
        return plan;
      }
      if (what.kind == Named::Music)
        return byWish(sign > 0 ? wish::MusicUp : wish::MusicDown,
                      u"turn the music"_qs + way + amount + u' ' + textOf(what.limit), context);
      if (what.kind == Named::Noise)
        return byWish(sign > 0 ? wish::NoiseUp : wish::NoiseDown,
                      u"turn the background noise"_qs + way + amount, context);
      if (what.kind == Named::Breaths)
        return byWish(wish::ReduceBreaths, u"reduce the breaths"_qs + amount, context);
      if (what.kind == Named::Plosives)
        return byWish(wish::RepairPlosives, u"repair the plosives"_qs, context);
      // Nothing named means the whole recording, unless something is selected; then the target
      // below stays empty.
      if (what.kind == Named::All || what.kind == Named::Everybody ||
          (what.kind == Named::Nothing && !context.recording.hasSelection))
        return byWish(
            sign > 0 ? wish::Louder : wish::Quieter,
            u"make the whole recording"_qs + QLatin1StringView(sign > 0 ? " louder" : " quieter") + amount,
            context);
      if (const auto part = target()) {
        const Said said(u"turn it"_qs + way + amount, recording_);
        const auto by = said.amount({Amount::Unit::None, Amount::Unit::Decibels});
        // The size comes from the request or from the usual step, and the direction from the deed:
        // "down 3 dB" gives -1 * 3 = -3, whether or not a minus was typed.
        const double change = by ? std::abs(by->number) : controlOf(Level::Part).step;
        Step step = {.tool = "correct_loudness",
                     .places = {{"target", *part}},
                     .level = Level::Part,
                     .change = sign * change};
        // The amount was chosen here, so the reply has to say which.
        if (!by) step.remark = QStringLiteral("I took %1.").arg(controlOf(Level::Part).text(change));
        return done(step, part, wish::PartLevel);
      }
      return std::nullopt;
    }
    case Deed::Mute:
      if (beside != Target() && what.kind == Named::People && !people.isEmpty()) {
        // To mute somebody in one place, each of their turns near it is set to the lowest level,
        // as the speaker's own setting would hold everywhere.
        const Target his = {.kind = Kind::Turns, .speaker = what.who[0], .isEvery = true, .near = {beside}};
        return done({.tool = "correct_loudness",
                     .places = {{"target", his}},
                     .level = Level::Part,
                     .change = kLowestLevel},
                    his, wish::PartLevel);
      }
      if (what.kind == Named::People) return byWish(wish::MuteSpeaker, u"mute "_qs + people, context);
      if (what.kind == Named::Music) return byWish(wish::RemoveMusic, u"remove the music"_qs, context);
      if (what.kind == Named::Noise)
        return byWish(wish::RemoveNoise, u"remove the background noise"_qs, context);
      return std::nullopt;
    case Deed::Solo: {
      // Hearing only some means muting the others. If no known speaker was taken off the list,
      // nobody would be left to hear, and it is given up.
      QStringList others = recording_.speakers;
      for (const QString& one : std::as_const(what.who)) others.removeAll(one);
      if (what.kind != Named::People || others.size() == recording_.speakers.size()) return std::nullopt;
      return byWish(wish::MuteSpeaker, u"mute "_qs + others.join(u" and "_qs), context);
    }
    case Deed::Unmute:
    case Deed::Undo: {
      const int all = int(recording_.last.changes.size());
      const bool areTwo = whole.contains(u"both"),
                 areAll = whole.contains(u"everything") || whole.contains(u" all");
      // "Both" takes back two changes, "everything" as many as the last turn made but at least
      // one, and anything else a single one.
      return recording_.last.hasChanged ? Read(Plan{.takenBack = areTwo   ? 2
                                                                 : areAll ? std::max(1, all)
                                                                          : 1})
                                        : std::nullopt;
    }
    case Deed::Redo:
      return byWish(wish::Redo, u"redo"_qs, context);
    case Deed::Faster:
    case Deed::Slower: {
      const QString how = QLatin1StringView(sign > 0 ? " faster" : " slower");
      if (what.kind == Named::People && !people.isEmpty())
        return byWish(sign > 0 ? wish::SpeakerFaster : wish::SpeakerSlower,
                      u"make "_qs + people + amount + how, context);
      if (what.kind == Named::All || what.kind == Named::Everybody || what.kind == Named::People)
        return byWish(sign > 0 ? wish::PartFaster : wish::PartSlower,
                      u"make the whole recording"_qs + amount + how, context);
      // A part gets a fixed speed of 1.1 or 0.9, and the remark tells so.
      if (const auto part = target(); part && !what.parts.isEmpty())
        return done({.tool = "change_speed",
                     .arguments = {{"speed", sign > 0 ? 1.1 : 0.9}},
                     .places = {{"target", *part}},
                     .remark = u"I took 10 %."_qs},
                    part, wish::PartFaster);
      return std::nullopt;
    }
    case Deed::BringBack:
      // If the phrase ends with a word from the last request, that deed is what should be undone.
      // A passage goes on to the next check, which brings back only the edits about its text.
      if (what.kind != Named::Part && recording_.last.plan.asked &&
          recording_.last.plan.asked->said->request().contains(words_[what.words.end - 1].text,
                                                               Qt::CaseInsensitive))
        return Plan{.takenBack = 1};
      if (const auto part = target(); part && !part->text.isEmpty())
        return done({.tool = "reject_pending", .arguments = {{"about", part->text}}}, part, wish::BringBack);
      return std::nullopt;
    case Deed::Play:
    case Deed::Show:
      if (const auto part = target(); part && !what.parts.isEmpty())
        return done({.tool = "go_to_words",
                     .arguments = fit.deed == Deed::Play ? Json{{"play", true}} : Json::object(),
                     .places = {{"target", *part}}},
                    part, wish::PlayPart);
      return std::nullopt;
    case Deed::Copy:
    case Deed::CopyWithout:
    case Deed::CopyOnly: {
      Step step = {.tool = "duplicate_composition"};
      // A copy without a name leaves the argument out, and doesn't pass an empty one.
      if (fit.deed == Deed::Copy && !fit.slots[1].isEmpty())
        step.arguments = {{"name", titleOf(fit.slots[1])}};
      Plan plan = done(step, {}, wish::CopyVersion);
      QList<Target> parts = act.there.parts;
      // "A copy without it" looks back for the part. If none is found no copy is made, since one
      // without the cut wouldn't be what was asked.
      if (fit.deed != Deed::Copy && parts.isEmpty()) parts = antecedent(before, context, false, false).parts;
      if (fit.deed != Deed::Copy && parts.isEmpty()) return std::nullopt;
      // The cuts follow the copying step, so that they are done behind it. Put first, they would
      // change the version that is open now.
      if (fit.deed == Deed::CopyOnly)
        plan.steps << Step{.tool = "keep_only", .places = {{"targets", parts[0]}}};
      if (fit.deed == Deed::CopyWithout)
        for (const Target& part : std::as_const(parts)) plan.steps << removed(part);
      return plan;
    }
    case Deed::NameVersion:
      return done({.tool = "rename_composition", .arguments = {{"name", titleOf(fit.slots[1])}}}, {},
                  wish::RenameVersion);
    case Deed::OpenVersion: {
      const QString name = plainText(textOf(fit.slots[0]));
      for (const QString& one : recording_.compositions)
        if (name.contains(plainText(one)))
          return done({.tool = "switch_composition", .composition = one}, {}, wish::OpenVersion);
      // No name matched, so "the other one" is the version that the last turn switched from. Its
      // recorded step is used again.
      for (const Change& change : recording_.last.changes)  // The one that was open before
        for (const Step& step : change)
          if (step.is("switch_composition"))
            return done({.tool = step.tool, .arguments = step.arguments}, {}, wish::OpenVersion);
      return std::nullopt;
    }
    case Deed::Swap: {
      const auto part = target();
      if (!part || act.there.parts.size() != 1) return std::nullopt;
      // Moving the second part before the first is enough to swap them when they lie side by side.
      return done({.tool = "move_between", .places = {{"target", act.there.parts[0]}, {"before", *part}}},
                  part, wish::MoveBefore);
    }
    case Deed::Even:
      if (what.kind == Named::People && what.who.size() < recording_.speakers.size()) return std::nullopt;
      return byWish(wish::LevelSpeakers, u"even out the speakers"_qs, context);
    case Deed::Fix:
      if (what.kind == Named::Noise)
        return byWish(wish::NoiseDown, u"reduce the background noise"_qs, context);
      if (what.kind == Named::Music) return byWish(wish::MusicDown, u"turn the music down"_qs, context);
      if (what.kind == Named::Breaths) return byWish(wish::ReduceBreaths, u"reduce the breaths"_qs, context);
      if (what.kind == Named::Plosives)
        return byWish(wish::RepairPlosives, u"repair the plosives"_qs, context);
      if (what.kind == Named::Repeats) return byWish(wish::RemoveRepeats, u"remove the repeats"_qs, context);
      if (what.kind == Named::Fillers) return fillersOf(act, what);
      // A refusal without steps: it is understood, and the reply explains why nothing happens.
      if (what.kind == Named::Echo)
        return Plan{.refusal = u"I can't soften an echo, so I changed nothing."_qs};
      return std::nullopt;
    case Deed::SaidBy:
      return done({.tool = "set_speaker",
                   .places = {{"target", what.parts.value(0)}},
                   .speaker = act.there.who.value(0)},
                  what.parts.value(0), wish::SaidBySpeaker);
    case Deed::Rename: {
      Plan plan = done({.tool = "rename_speaker",
                        .arguments = {{"new_speaker", titleOf(fit.slots[1])}},
                        .speaker = what.who[0]},
                       {}, wish::RenameSpeaker);
      // Later requests will use the new name, so the context must have that and not the old one.
      plan.about.speaker = titleOf(fit.slots[1]);
      return plan;
    }
    case Deed::CantSend:
      return Plan{
          .refusal =
              u"I can't send or publish anything. “Export as MP3” makes a file that you can share."_qs};
    case Deed::CantWrite:
      return Plan{.refusal =
                      u"I can't write texts. I can edit this recording, and find what is said there."_qs};
    case Deed::Unable:
      return Plan{.refusal = QLatin1StringView(
                      act.there.words.isEmpty()
                          ? "I can't mark words, so I changed nothing. I can find them, or play them."
                          : "I can only move a part. To have it twice, select it, copy it with Ctrl+C, and "
                            "paste it with Ctrl+V.")};
    default:
      return std::nullopt;
  }
}

// Joins the acts into one reading. Steps are added up and the doubt only rises, except for the one
// rule that the context grows from act to act, so "it" in the second sentence can mean the object
// of the first.
std::optional<Reading> Reader::read() const {
  constexpr qsizetype kMostWords = 150;
  // Longer texts are hardly requests, and the search in best() would take too long for them.
  if (words_.size() > kMostWords || words_.isEmpty()) return std::nullopt;
  const QList<Act> acts = best();
  Reading reading;
  Context context{.recording = recording_, .last = recording_.last.plan};
  // The speaker of the last turn wins over the one its plan was about.
  if (!recording_.last.speaker.isEmpty()) context.last.about.speaker = recording_.last.speaker;
  for (qsizetype i = 0; i < acts.size(); ++i) {
    const bool isBehind =
        std::any_of(acts.begin(), acts.begin() + i, [](const Act& act) { return !act.isTalk; });
    static const QRegularExpression safe(
        QStringLiteral("^(but |and |please |just )*(don['’]?t|do not|never|without) "
                       "(cut|remov|delet|tak|los)\\w* (it|them|him|her|that|anything|any)\\b"),
        QRegularExpression::CaseInsensitiveOption);
    // "Don't cut anything" is only a caution if no act deletes and none brings a finished plan.
    // Otherwise it may contradict the act and is judged like other talk.
    const bool isSafe =
        textOf(acts[i].words).contains(safe) && std::ranges::none_of(acts, [](const Act& act) {
          return !act.isTalk && (act.plan || act.fit.deed == Deed::Cut);
        });
    if (acts[i].isTalk && !isSafe) reading.doubt = std::max(reading.doubt, openIn(acts[i].words, isBehind));
    // An act that matched just as a complaint is weaker if a remark follows that may take it back
    // or praise it.
    if (acts[i].isTalk && i > 0 && !acts[i - 1].isTalk && !acts[i - 1].plan &&
        (acts[i - 1].fit.cost >= 0.3F ||
         (acts[i - 1].fit.cost >= 0.1F && acts[i - 1].fit.deed <= Deed::Down &&
          acts[i - 1].fit.deed >= Deed::Up)) &&
        (acts[i].words.length() > 1 || isIn(acts[i].words.begin, "great nice perfect good lovely")))
      reading.doubt = std::max(reading.doubt, 0.6F);  // "Bob is too loud, but that's funny"
    // Something is to stay, while the step before was already planned in full. It is harmless if
    // both speak of topics, or if the fillers were already limited, and otherwise gives 0.7.
    if (!acts[i].isTalk && !acts[i].plan && acts[i].fit.deed == Deed::Spare &&
        i > 0) {  // "... but leave the one after the ad": some of them stay.
      const bool isText = !acts[i - 1].isTalk && !acts[i - 1].plan && acts[i - 1].what.kind == Named::Part &&
                          acts[i - 1].what.parts.value(0).isTopic && acts[i].what.kind == Named::Part &&
                          acts[i].what.parts.value(0).occurrence == 0,
                 isFiller = !acts[i - 1].isTalk && acts[i - 1].what.kind == Named::Fillers &&
                                    !acts[i - 1].what.who.isEmpty()
                                ? true
                                : !acts[i - 1].isTalk && acts[i - 1].what.kind == Named::Fillers &&
                                      acts[i].what.kind == Named::Fillers && acts[i].what.limit.isEmpty();
      if (!isText && !isFiller) reading.doubt = std::max(reading.doubt, 0.7F);
    }
    // Talk that runs into "and" without punctuation was likely an order too, which wasn't
    // understood.
    const bool isJoined = acts[i].isTalk && i + 1 < acts.size() && !acts[i + 1].isTalk &&
                          isIn(acts[i + 1].words.begin, "and then") &&
                          words_[acts[i + 1].words.begin - 1].kind != Word::Kind::Break;
    if (isJoined) reading.doubt = std::max(reading.doubt, 0.8F);  // "Faster, and Bob up"
    // A remark behind the act that has a length of time may well limit it. A fragment before "but"
    // is likely half of an instruction.
    const bool isTimed = acts[i].isTalk && isBehind &&
                         std::any_of(words_.begin() + acts[i].words.begin, words_.begin() + acts[i].words.end,
                                     [](const Word& word) { return isOf(word, "minute minutes seconds"); }),
               isOther = acts[i].isTalk && !isBehind && i + 1 < acts.size() && !acts[i + 1].isTalk &&
                         isIn(acts[i + 1].words.begin, "but") &&
                         !isIn(acts[i].words.begin, "i we he she they it the my there theres its thats");
    if (isTimed || isOther) reading.doubt = std::max(reading.doubt, 0.8F);
    // Talk above 1 began like an order (0.2 + 1.5 = 1.7) and gives full doubt. At 0.75 an act
    // would have been possible there, which gives 0.5.
    if (acts[i].isTalk && acts[i].cost > 0.7F)
      reading.doubt = std::max(reading.doubt, acts[i].cost > 1 ? 1.0F : 0.5F);
    if (acts[i].isTalk || (acts[i].fit.deed == Deed::Spare && !acts[i].plan)) continue;
    const bool isAgain = i > 0 && !acts[i].plan && acts[i].fit.deed == Deed::Cut &&
                         acts[i].what.kind == Named::It &&
                         reading.plan.steps.value(0).tool.ends_with("_pause");
    if (isAgain) continue;  // "There's a long silence after the ad, cut that"
    // A second complaint after a change of level is taken as its reason and adds no step. "And" in
    // front makes it a wish of its own.
    const bool isReason = !acts[i].plan && (acts[i].fit.deed == Deed::Up || acts[i].fit.deed == Deed::Down) &&
                          acts[i].fit.cost >= 0.1F && reading.plan.steps.value(0).level != Level::None &&
                          !isIn(acts[i].words.begin, "and");
    if (isReason) continue;  // "Turn Bob down, I can't hear Ann"
    // Just the acts before this one are handed over, since "it" points backwards.
    const Read one = acts[i].plan ? acts[i].plan : planOf(acts[i], acts.first(i), context);
    // A part of a request is never done alone: if one act has no plan, the whole has none.
    if (!one) return std::nullopt;
    // The same thing said twice is done once.
    if (reading.plan.steps == one->steps && !one->steps.isEmpty()) continue;
    if (!reading.plan.steps.isEmpty() && !one->steps.isEmpty() &&
        one->steps[0].level != Level::None) {  // "He is booming, turn him down"
      const Step& last = reading.plan.steps.last();
      // Same tool, speaker, place and direction: the later one repeats the earlier, maybe with an
      // amount, so it takes its place and the two changes don't add up.
      if (last.tool == one->steps[0].tool && last.speaker == one->steps[0].speaker &&
          last.change * one->steps[0].change > 0 && last.places == one->steps[0].places)
        reading.plan.steps.removeLast();
    }
    // "Make a copy and call it X" is one step. The name goes into the copy, and no renaming
    // follows that could hit the open version.
    if (one->steps.value(0).is("rename_composition") &&
        reading.plan.steps.value(0).is("duplicate_composition")) {
      reading.plan.steps[0].arguments = one->steps[0].arguments;
      continue;
    }
    reading.plan.steps << one->steps;
    // The most that any act takes back, and not their sum.
    reading.plan.takenBack = std::max(reading.plan.takenBack, one->takenBack);
    if (!one->refusal.isEmpty()) reading.plan.refusal = one->refusal;
    if (!reading.plan.refusal.isEmpty() && !reading.plan.steps.isEmpty())
      reading.doubt = 1;  // Only a part of it can be done.
    // Goes into the plan and into the context, so the next act and the next turn both find it as
    // "it". An act without a part leaves the older one in place.
    if (one->about.part) reading.plan.about.part = context.last.about.part = one->about.part;
    if (!one->about.speaker.isEmpty())
      reading.plan.about.speaker = context.last.about.speaker = one->about.speaker;
    context.last.steps = one->steps;
    context.last.asked = reading.plan.asked = one->asked;
    // Rules for questions that may just open a request no longer match after this.
    context.isFirst = false;
    constexpr float kPiece = 0.15F;  // It is less likely than its like in a row, but no less clear.
    const int first = acts[i].words.begin;
    const bool isSentence = first > 0 && words_[first - 1].kind == Word::Kind::Break &&
                            QStringView(u".!").contains(words_[first - 1].text);
    // The least sure act decides. A piece that is a sentence of its own gives back 0.15: a cost of
    // 0.25 becomes a doubt of 0.1.
    reading.doubt = std::max(
        reading.doubt, acts[i].cost - (isSentence && acts[i].by == std::string_view("piece") ? kPiece : 0));
    // A match at a cost of 0.1 or more is a complaint rather than an order. As the only act among
    // other talk it may have been just told, so the doubt is at least 0.2.
    const bool isComplaint = !acts[i].plan &&
                             (acts[i].fit.deed == Deed::Up || acts[i].fit.deed == Deed::Down) &&
                             acts[i].fit.cost >= 0.1F,
               isAlone = std::ranges::count_if(acts, [](const Act& act) { return !act.isTalk; }) == 1;
    if (isComplaint && isAlone && acts.size() > 1)
      reading.doubt = std::max(reading.doubt, 0.2F);  // "Bob is too loud in the car": so what?
  }
  // No step, nothing taken back and no refusal: there is nothing to do or to say, so others may
  // read the request.
  if (reading.plan.steps.isEmpty() && reading.plan.takenBack == 0 && reading.plan.refusal.isEmpty())
    return std::nullopt;
  // "Everybody but Ann" and "sometimes" ask for a choice that the steps can't make, even where
  // each act looked clear.
  static const QRegularExpression others(QStringLiteral("\\b(everyone|everybody)\\b.*\\b(but|except)\\b"),
                                         QRegularExpression::CaseInsensitiveOption);
  static const QRegularExpression sometimes(QStringLiteral("\\b(sometimes|every other|natural feel)\\b"),
                                            QRegularExpression::CaseInsensitiveOption);
  // "The end of the ad is noisy, cut it": the noise, or the end? "Cut a deal": what isn't known isn't there.
  static const QRegularExpression flawed(
      QStringLiteral("\\b(noisy|crackl\\w*|hiss\\w*|buzz\\w*|swear word|too often|too many \\w+ and)\\b"
                     ".*\\b(cut|delete|remove|bin|drop|lose) (it|them)[.!]*$|\\bcut an? (?!bit|few|little)"),
      QRegularExpression::CaseInsensitiveOption);
  if (text_.contains(others) || text_.contains(sometimes) || text_.contains(flawed))
    reading.doubt = std::max(reading.doubt, 0.6F);
  static const QRegularExpression slip(QStringLiteral("\\bthe (uh|um) the\\b"),
                                       QRegularExpression::CaseInsensitiveOption);
  if (text_.contains(slip)) reading.doubt = 1;  // Is it one of both, or was it dictated?
  // A bracket in front looks like pasted text, and "in there" at the end needs a part from the
  // last turn to point to.
  if (text_.startsWith(u'[') || (text_.endsWith(u"in there") && !recording_.last.plan.about.part))
    reading.doubt = std::max(reading.doubt, 0.6F);
  static const QRegularExpression spared(
      QStringLiteral("\\b(leave|keep) (it|that|them)( in| alone| as (it is|they are))?[.!]*$"),
      QRegularExpression::CaseInsensitiveOption);
  // Four words or fewer may be an answer such as "leave it", which is clear. In a longer request
  // it takes back what stands before.
  if (words_.size() > 4 && text_.contains(spared)) reading.doubt = 1;  // "Cut it. No, wait, leave it."
  const auto piece = std::ranges::find_if(
      acts, [](const Act& act) { return act.plan && act.by == std::string_view("piece"); });
  // Looks from the first piece of the plain reader onwards for talk of more than one word, which
  // that reader hasn't seen and which may change its order.
  const bool isFollowed =
      piece != acts.end() && std::any_of(piece, acts.end(), [&](const Act& act) {
        return act.isTalk && act.words.length() > 1 && grammar_.bare(act.words).length() > 1;
      });
  if (isFollowed) reading.doubt = std::max(reading.doubt, 0.6F);
  const auto doing = std::ranges::count_if(acts, [](const Act& act) { return !act.isTalk; });
  for (const Act& act : acts) {
    // "Without the ad" beside another order may be a condition for it and no cut of its own. A
    // lone "PS" opens a postscript and isn't about plosives.
    const bool isWithout = !act.isTalk && !act.plan && act.fit.deed == Deed::Cut &&
                           act.fit.cost > 0.6F;  // "Export it, but without the ad"
    const bool isOnlyNamed =
        !act.isTalk && !act.plan && act.what.kind == Named::Plosives && act.words.length() < 2;  // "PS: ..."
    if ((isWithout && doing > 1) || isOnlyNamed) reading.doubt = 1;
  }
  // "No" right after a change corrects it. Unless an act takes that change back or has a plan of
  // its own, the new step would be added to the wrong one.
  if (recording_.last.hasChanged && isIn(0, "no nope nah") && !acts.value(0).plan &&
      std::ranges::none_of(acts, [](const Act& act) {
        return act.plan || act.fit.deed == Deed::Undo || act.fit.deed == Deed::BringBack ||
               act.fit.deed == Deed::Redo;
      }))
    reading.doubt = 1;  // "No, the second one": what was done goes back first.
  // "Cut it or mute it" leaves the choice open, so one must ask. Starts at the second word and
  // ends before the last, as a choice needs something on both sides.
  for (int at = 1; at + 1 < words_.size(); ++at)
    if (isIn(at, "or") && (grammar_.endOf("cut", at + 1) > at + 1 || grammar_.endOf("turn", at + 1) > at + 1))
      reading.doubt = 1;
  return reading;
}

}  // namespace

// The reader exists for this call only, so the references it keeps to the recording and the plain
// reader stay valid. Nothing is returned where the request wasn't understood.
std::optional<Reading> readingOf(const QString& request, const KnownRecording& recording,
                                 const std::function<std::optional<Plan>(const QString&)>& plainly) {
  return Reader(request, recording, plainly).read();
}
