/*
 * Turns wishes said in the passive or as a question into commands with the verb in front: "the ad
 * should be removed" becomes "remove the ad". A chain of text rewrites first evens out headings,
 * arrows, questions and lists. Then a loop splits the text into words, lets the finder look for
 * one passive clause, and puts verb and object in its place, until none is found or the limit is
 * reached. The finder only reads words and answers with indexes, which hold just for the text
 * those words came from, so each change of the text calls for a new split.
 */
#include "backend/assistant/language/grammar/active_voice.h"

#include <QRegularExpression>
#include <algorithm>

#include "backend/assistant/language/words/lexicon.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/language/words/spelling.h"

namespace {

/// "remove" for "removed"; empty for any other word.
QString verbOf(const Word& participle) {
  // Participles whose verb can't be had by taking off "ed". They are looked up first, so the
  // length and ending rules below don't apply to them.
  static const QHash<QString, QString> irregular = {
      {"cut", "cut"},     {"put", "put"},      {"set", "set"},           {"split", "split"},
      {"taken", "take"},  {"thrown", "throw"}, {"made", "make"},         {"brought", "bring"},
      {"kept", "keep"},   {"lost", "lose"},    {"rewritten", "rewrite"}, {"undone", "undo"},
      {"redone", "redo"}, {"left", "leave"},   {"struck", "strike"},     {"shrunk", "shrink"},
      {"torn", "tear"},   {"hidden", "hide"},  {"swept", "sweep"},       {"given", "give"}};
  const QString& key = participle.key;
  if (const auto verb = irregular.find(key); verb != irregular.end()) return *verb;
  // These mostly tell which words are meant. Taken as verbs, they would turn a description into a
  // command, so they yield nothing.
  const bool describes =  // "what I've selected"
      isAny(participle, {"selected", "marked", "highlighted", "mentioned", "wanted", "needed", "used",
                         "spelled", "asked", "played"});
  // Five letters at least leave a stem of three or more, so looking at its last two letters below
  // stays in range.
  if (!key.endsWith(u"ed") || key.size() < 5 || describes) return {};
  const QString stem = key.chopped(2);
  // Spellings to try, in order; the first one the lexicon has wins. "removed" gives "remove", then
  // "remov"; "tidied" also gives "tidy" from "tidi"; "trimmed" also gives "trim", as its stem ends
  // in a doubled letter.
  QStringList verbs = {stem + u'e', stem};
  if (stem.endsWith(u'i')) verbs << stem.chopped(1) + u'y';
  if (stem.back() == stem[stem.size() - 2]) verbs << stem.chopped(1);
  for (const QString& verb : verbs)
    if (Lexicon::instance().has(verb)) return verb;
  return {};
}

// A passive clause as indexes of words, not of characters. The text from `begin` through `last`
// gets replaced; of it, only the words from `object` up to `end` survive, behind the verb. So
// "only" in front and "should be" behind are dropped.
struct Passive {
  int begin;   ///< Where the verb belongs.
  int object;  ///< Where it begins.
  int end;     ///< Behind it, where "should be" begins.
  int last;    ///< The participle.
  QString verb;
};

// Holds a reference to the words, which must outlive it.
class Finder {
 public:
  /// `goesOn`: behind another one, "have" needn't be said again.
  Finder(const Words& words, bool goesOn) : words_(words), goesOn_(goesOn) {}

  // Goes from left to right and returns the first clause that fits; `begin` is where the current
  // clause starts. In "the ad should be removed", "should be" is found at 2 with length 2, the
  // participle at 4, and the object spans 0 to 2.
  std::optional<Passive> find() const {
    int begin = 0;
    bool areSeveral = false;
    for (int at = 0; at < words_.size(); ++at) {
      // Must come before the test for a new clause below, which would otherwise split at this
      // "and" and leave the first thing without its verb.
      if (words_[at].is("and") && joinsObjects(begin, at)) {
        areSeveral = true;
        continue;
      }
      if (words_[at].is("and") && isBetween(begin, at)) continue;
      // A new clause starts behind a mark or a joining word. The "but" of "nothing but" is exempt,
      // since it belongs to the object and behindOnly() needs both words.
      if (words_[at].kind == Word::Kind::Break ||
          (isAny(words_[at], {"and", "then", "so", "but", "because"}) &&
           !(at > 0 && words_[at].is("but") && words_[at - 1].is("nothing")))) {
        begin = at + 1;
        areSeveral = false;
        continue;
      }
      // An object needs at least one word before the verb. It also means that `begin + 1` is a
      // valid index in the helpers called below.
      if (at <= begin) continue;
      if (const auto wished = wishedAt(begin, at)) return wished;
      if (has(at, {"can't", "stay"}) || has(at, {"cannot", "stay"}) || has(at, {"mustn't", "stay"}))
        if (const bool isLast = at + 2 >= words_.size() || words_[at + 2].kind == Word::Kind::Break;
            isLast && isNamed(begin))  // "The swear word can't stay"
          return Passive{begin, begin, at, at + 1, QStringLiteral("remove")};
      // "The ad and the question can go", "the ad can go and the question": each would need the verb.
      if (const int leaving = leavingAt(at);
          leaving > 0 &&
          (areSeveral || excepts(begin, at) || isObject(at + leaving + 1) || behindOnly(begin) > begin))
        return Passive{begin, behindOnly(begin), at, at + leaving - 1, QStringLiteral("remove")};
      if (const int going = goingAt(begin, at))
        if (const int object = objectAt(begin, at); object < at)
          return Passive{object, object, at, at + going - 1, QStringLiteral("remove")};
      const int auxiliary = auxiliaryAt(begin, at);
      if (auxiliary == 0) continue;
      // Adverbs are stepped over, and as they lie before the participle they vanish from the
      // result: "should be completely removed" ends up as plain "remove".
      int verb = at + auxiliary;
      while (verb < words_.size() && words_[verb].key.endsWith(u"ly")) ++verb;
      if (verb >= words_.size() || verbOf(words_[verb]).isEmpty()) continue;
      const int object = objectAt(begin, at), only = behindOnly(object);
      if (only < at) return Passive{object, only, at, verb, verbOf(words_[verb])};
    }
    return std::nullopt;
  }

  /// "Ums", "swearing"
  bool isThing(int at) const {
    // Looked up once and kept. Only phrases that start at the first of the words count, hence
    // `found[0]`; behind the last word there is nothing to look up, which the test for empty
    // catches.
    static const std::vector<int> things =
        meanings({"filler", "profanity", "repeats", "silence", "breaths", "plosives", "noise"});
    constexpr int kLongest = 3;  // in words
    const auto found = Lexicon::instance().meaningsIn(words_.mid(at, kLongest));
    return !found.empty() && std::ranges::any_of(found[0], [](const Lexicon::Found& phrase) {
      return std::ranges::find(things, phrase.meaning) != things.end();
    });
  }

  /// Several things, and nothing said of them
  bool isList(int begin, int end) const {
    if (!isThing(begin) && !isNamed(begin)) return false;
    int joints = 0;
    for (int at = begin; at < end; ++at) {
      joints += words_[at].is("and") || words_[at].text == u",";
      if (isOneOf(words_[at], "out on off up down in i you we he she it")) return false;
    }
    // The count of joints is tested first, so an empty stretch never gets to read the word before
    // its end. One thing alone is no list: "the ums" has no joint.
    return joints > 0 && !isOneOf(words_[end - 1], "them that this him her") && !hasVerb(begin, end);
  }

 private:
  /// "The ad | and the question": neither has a verb.
  bool joinsObjects(int begin, int joint) const {
    // Either single words on both sides, or something named on both sides with no verb before the
    // joint. The limit on length keeps a long clause from being taken for one object.
    constexpr int kLongest = 10;                                                        // in words
    const bool areThings = joint == begin + 1 && isThing(begin) && isThing(joint + 1);  // "ums and swearing"
    return areThings || (joint - begin <= kLongest && joint > begin && isNamed(begin) && isNamed(joint + 1) &&
                         !hasVerb(begin, joint));
  }
  /// "Everything between 0:20 | and 0:25"
  bool isBetween(int begin, int joint) const {
    return std::any_of(words_.begin() + begin, words_.begin() + joint,
                       [](const Word& word) { return word.is("between"); });
  }
  /// "Every “you know” except the first one | can go"
  bool excepts(int begin, int end) const {
    return std::any_of(words_.begin() + begin, words_.begin() + end,
                       [](const Word& word) { return word.is("except"); });
  }
  /// Something is named up to the next mark, and nothing said of it.
  bool isObject(int begin) const {
    int end = begin;
    while (end < words_.size() && words_[end].kind != Word::Kind::Break) ++end;
    // isNamed() goes first because it also checks the range. In "the ad can go and the question",
    // `begin` is 5 and the word before it is the "and" that ties the question to the ad.
    return isNamed(begin) && words_[begin - 1].is("and") && !hasVerb(begin, end);
  }
  bool isNamed(int at) const {
    return at < words_.size() && (words_[at].kind == Word::Kind::Quoted || ordinalAt(words_, at) ||
                                  isOneOf(words_[at], "the my his her our all every that this those both") ||
                                  words_[at].key.endsWith(u"'s"));  // "Ann's um and Bob's uh"
  }
  // Whether something in the stretch acts as a verb. Words for edits count unless an article,
  // possessive or pronoun precedes them, so "the cut" is a thing. The telling ones also don't
  // count at the start, behind a mark or behind "and".
  bool hasVerb(int begin, int end) const {
    static const std::vector<int> doing =
        meanings({"remove", "raise", "reduce", "mute", "shorten", "move", "courtesy", "play", "keep",
                  "replace", "create", "undo", "export", "even out"});
    static const std::vector<int> telling = meanings({"being", "finite", "wishing", "complaining"});
    // Has one entry for each word of the stretch, so it is indexed from `begin`. From here on the
    // name hides the function used for the two lists above.
    const auto meanings = Lexicon::instance().meaningsIn(words_.mid(begin, end - begin));
    const auto isOf = [&](int at, const std::vector<int>& verbs) {
      return std::ranges::any_of(meanings[size_t(at - begin)], [&](const Lexicon::Found& phrase) {
        return std::ranges::find(verbs, phrase.meaning) != verbs.end();
      });
    };
    for (int at = begin; at < end; ++at) {
      if (ordinalAt(words_, at)) continue;
      const Word* const before = at > begin ? &words_[at - 1] : nullptr;
      // "the stutters", "the words he says twice", "ums, stutters"
      const bool isNoun = !before || before->kind == Word::Kind::Break ||
                          isOneOf(*before, "and the my his her our he she i we they");
      const bool isObject = before && isOneOf(*before, "the my his her our he she i we they");
      if ((!isObject && isOf(at, doing)) || (!isNoun && isOf(at, telling))) return true;
    }
    return false;
  }

  /// The length of "can go", if nothing else comes of it: "can go first"
  int leavingAt(int at) const {
    // Stays 0 if no modal stands here, and then 0 is returned whatever follows.
    int length = 0;
    for (const char* modal : {"should", "shall", "must", "may", "can", "could"})
      if (has(at, {modal, "go"})) length = 2;
    for (const char* modal : {"has", "have", "needs", "need"})
      if (has(at, {modal, "to", "go"})) length = 3;
    const int next = at + length;
    const bool isLast = next >= words_.size() || words_[next].kind == Word::Kind::Break ||
                        isOneOf(words_[next], "too please now as and away then except apart but");
    return isLast ? length : 0;
  }

  /// "Nothing but | the ad should be cut", "only | the ad has to go"
  int behindOnly(int at) const {
    // Gives back `at` itself if there is no such word or nothing named follows it. The caller in
    // find() relies on that: a result beyond `begin` tells it that "only" was said.
    const int next = at + (has(at, {"nothing", "but"}) ? 2 : int(isOneOf(words_[at], "only just")));
    return next > at && isNamed(next) ? next : at;
  }

  // The length is checked before any word is read, so a phrase that would run past the end simply
  // doesn't match. `at` is a copy that moves along with the phrase.
  bool has(int at, std::initializer_list<const char*> phrase) const {
    return at + int(phrase.size()) <= words_.size() &&
           std::ranges::all_of(phrase, [&](const char* word) { return words_[at++].is(word); });
  }

  /// "I'd like the first sentence removed", "have the ums taken out"
  std::optional<Passive> wishedAt(int begin, int at) const {
    // Polite words are passed over but stay in the text, as the result begins behind them: "please
    // have the ums removed" becomes "please remove the ums".
    while (begin < at && isAny(words_[begin], {"please", "ok", "now", "also", "let's", "can", "you"}))
      ++begin;
    int object = begin;
    if (has(object, {"i", "would", "like"}) || has(object, {"we", "would", "like"})) {
      object += 3;
    } else if (isAny(words_[object], {"have", "get"})) {
      object += 1;
    } else if (isAny(words_[object], {"i'd", "we'd", "i", "we"}) && object + 1 < at &&
               isAny(words_[object + 1], {"like", "love", "want", "need"})) {
      object += 2;
    } else if (!goesOn_ || begin == 0) {
      return std::nullopt;
    }
    if (has(object, {"to", "have"})) object += 2;
    if (object < at && words_[object].is("to")) return std::nullopt;  // "I want to cut to where he slipped"
    const bool isLast = at + 1 >= words_.size() || words_[at + 1].kind == Word::Kind::Break ||
                        isOneOf(words_[at + 1], "by to from with out off up down please and");
    const bool isQuestion =  // "Have the ums been removed?"
        std::any_of(words_.begin() + object, words_.begin() + at, [](const Word& word) {
          return isOneOf(word, "been you i we they he she it sound sounds feel feels seem seems");
        });
    // "I want Ann left, Bob right" leaves nothing.
    if (object >= at || !isLast || isQuestion || words_[at].is("left") || verbOf(words_[at]).isEmpty())
      return std::nullopt;
    const bool isToBe = at > object + 2 && words_[at - 1].is("be") && words_[at - 2].is("to");
    return Passive{begin, object, isToBe ? at - 2 : at, at, verbOf(words_[at])};
  }

  /// "Can that go?", "could the ums come out": the length of the verb
  int goingAt(int begin, int at) const {
    if (!isAny(words_[begin], {"can", "could"}) || isAny(words_[begin + 1], {"you", "we", "i"})) return 0;
    const int length = isAny(words_[at], {"go", "disappear", "vanish"}) ? 1
                       : has(at, {"come", "out"})                       ? 2
                                                                        : 0;
    const int next = at + length;
    const bool isLast = next >= words_.size() || words_[next].kind == Word::Kind::Break ||
                        isAny(words_[next], {"please", "too", "now", "then", "and"});
    return isLast ? length : 0;
  }

  /// The length of "should be", "is to be" and the like. In a question it stands apart.
  int auxiliaryAt(int begin, int at) const {
    // A clause that opens like this asks or reports something, so it is no wish to be carried out.
    if (isAny(words_[begin], {"should", "shall", "must", "is", "are", "was", "were", "do", "does", "did",
                              "why", "what", "how", "when", "where", "who", "which", "whether", "if"}))
      return 0;
    if (isAny(words_[begin], {"can", "could", "let"}))
      return int(has(at, {"be"}));  // "Could this be removed?"
    for (const char* modal : {"should", "shall", "must", "may", "can", "could"})
      if (has(at, {modal, "be"})) return 2;
    for (const char* modal : {"is", "are", "ought", "has", "have", "needs", "need"})
      if (has(at, {modal, "to", "be"})) return 3;
    // A past form is a wish only behind "if" with "would" or the like; "the ums were removed" just
    // tells what happened.
    return wishes(begin, at) && isAny(words_[at], {"were", "was"}) ? 1 : 0;
  }

  /// "I'd be glad if the ums were removed"
  bool wishes(int begin, int at) const {
    const auto is = [&](const char* key) {
      return std::any_of(words_.begin() + begin, words_.begin() + at,
                         [&](const Word& word) { return word.is(key); });
    };
    return is("if") && (is("would") || is("i'd") || is("it'd"));
  }

  int objectAt(int begin, int end) const {
    int object = begin;
    for (int at = begin; at < end; ++at)
      if (isAny(words_[at], {"if", "that"}) && at + 1 < end && wishes(begin, end)) object = at + 1;
    while (object < end && isAny(words_[object], {"can", "could", "please", "i", "think", "ensure", "let",
                                                  "surely", "hope", "believe", "trust"}))
      ++object;
    return object;
  }

  const Words& words_;
  const bool goesOn_;
};

/// "Can the question go?" as "the question should go."
QString withoutInversion(QString text) {
  constexpr int kLongestObject = 12;  // in words
  const Words words = wordsOf(text);
  for (int at = 0; at + 2 < words.size(); ++at) {
    const bool isFirst = at == 0 || words[at - 1].kind == Word::Kind::Break ||
                         isAny(words[at - 1], {"and", "so", "then", "please", "but", "ok", "okay", "hey"});
    if (!isFirst || !isAny(words[at], {"can", "could"}) ||
        isAny(words[at + 1], {"i", "you", "we", "he", "she", "they", "somebody", "someone", "anyone"}))
      continue;
    int verb = at + 2;
    while (verb < std::min<int>(int(words.size()), at + kLongestObject) &&
           words[verb].kind != Word::Kind::Break &&
           !isAny(words[verb], {"go", "come", "disappear", "vanish"}))
      ++verb;
    // The search may also have stopped at a mark or at the length limit, so the word found is
    // tested again.
    if (verb >= words.size() || !isAny(words[verb], {"go", "come", "disappear", "vanish"}) ||
        words[verb - 1].is("to"))
      continue;  // "Could it be made to disappear?"
    for (int mark = verb; mark < words.size(); ++mark) {
      if (words[mark].kind != Word::Kind::Break) continue;
      // One character for another, so the positions taken from the words stay right for the
      // replacement below.
      if (words[mark].text == u"?") text[words[mark].begin] = u'.';
      const bool goesOn =  // "Can the ad go to the end, after “goodbye”?"
          words[mark].text == u"," && mark + 1 < words.size() &&
          isOneOf(words[mark + 1], "after before behind as at right straight directly just");
      if (!goesOn) break;
    }
    // The slice of the object keeps its trailing space: "the question " and "should " take the
    // place of "Can the question ", and "go" stays where it is. Only the first such question is
    // turned.
    const qsizetype begin = words[at].begin, object = words[at + 1].begin, end = words[verb].begin;
    return text.replace(begin, end - begin, text.mid(object, end - object) + QStringLiteral("should "));
  }
  return text;
}

/// "It's the ums I want removed" as "I want the ums removed".
QString withoutCleft(QString text) {
  static const QRegularExpression cleft(
      QStringLiteral(
          "\\bit(['’]s| is) (?:only |just )?((?:the|my|his|her|our|their|those|these|all) [^,.;:!?]+?)"
          "(?: that| which)? ((?:i|we)(?:['’]d)?) (want|need|like|love) (?=(\\w+ed|gone|out|cut|away)\\b)"),
      QRegularExpression::CaseInsensitiveOption);
  return text.replace(cleft, QStringLiteral("\\3 \\4 \\2 "));
}

/// "Remove the following words: um, uh", "words to remove: um, uh" as "remove um, uh".
QString withoutHeading(QString text) {
  static const QRegularExpression following(
      QStringLiteral(
          "(?:the |all )?(?:following|these|those) (?:words|phrases|expressions|fillers)\\s*:\\s*"),
      QRegularExpression::CaseInsensitiveOption),
      toRemove(
          QStringLiteral("^\\s*(?:the )?(?:words|phrases|fillers|things) to (remove|delete|cut|drop)\\s*:"),
          QRegularExpression::CaseInsensitiveOption);
  // "Everything up to the sponsor: no ums" as "up to the sponsor, no ums"
  static const QRegularExpression part(
      QStringLiteral("^\\s*(?:everything|all) ((?:up to|until|after|before) [^:,.;?!]+):\\s+(?=no )"),
      QRegularExpression::CaseInsensitiveOption);
  // The heading "words to remove:" shrinks to its verb, and the space behind the colon remains to
  // part it from the list.
  return text.replace(part, QStringLiteral("\\1, "))
      .replace(toRemove, QStringLiteral("\\1"))
      .replace(following, QString());
}

/// "Basically -> delete" as "Basically: delete".
QString withoutArrow(QString text) {
  // Matches only if the command ends the text, so an equals sign or arrow elsewhere is left alone.
  static const QRegularExpression arrow(
      QStringLiteral(
          "\\s*(?:→|[-=]>|=)\\s*(?=(?:delete|deleted|remove|removed|cut|out|gone|away|drop)[.!]*$)"),
      QRegularExpression::CaseInsensitiveOption);
  return text.replace(arrow, QStringLiteral(": "));
}

/// "The intro can go, so can the ad" as "... can go and the ad".
QString withoutEcho(QString text) {
  // Something named or quoted must follow, so "so can you" stays as it is. The "and" it leaves
  // behind "can go" is what isObject() looks for to give both things the one verb.
  static const QRegularExpression echo(
      QStringLiteral(",?(\\s+and)?\\s+so\\s+(can|could|should|must|may|do|does|has|will)\\s+"
                     "(?=(the(?! same| rest)|that|my|his|her|our|their|those|both|all|every)\\s|[\"“])"),
      QRegularExpression::CaseInsensitiveOption);
  return text.replace(echo, QStringLiteral(" and "));
}

/// "The ums, the stutters and the swearing out" as "remove the ums, ..."
QString withVerbFirst(QString text) {
  const Words words = wordsOf(text);
  const Finder finder(words, false);
  for (int begin = 0, at = 0; at < words.size(); ++at) {
    // A comma doesn't end the sentence here, since it separates the things of the list.
    const bool isEnd = words[at].kind == Word::Kind::Break && QStringView(u".!?;\n").contains(words[at].text);
    if (isEnd) begin = at + 1;
    const int next = at + 1;
    const bool isLast =
        next == words.size() || words[next].kind == Word::Kind::Break || words[next].is("please");
    if (!words[at].is("out") || !isLast || !finder.isList(begin, at)) continue;
    const int last = at - 1 - int(isOneOf(words[at - 1], "all everything"));  // "..., everything out"
    // The tail is cut before the verb is inserted. The other way round, the insertion would shift
    // the positions of the words behind it.
    text.replace(words[last].end, words[at].end - words[last].end, QString());
    return text.insert(words[begin].begin, QStringLiteral("remove "));
  }
  return text;
}

}  // namespace

// The rewrites run from the innermost call outwards, headings first and lists last. Text that
// nothing matches comes back unchanged.
QString inActiveVoice(const QString& request) {
  // Bounds the loop, as each pass rewrites one clause; passive clauses beyond the eighth stay as
  // they were said.
  constexpr int kMostClauses = 8;
  QString text =
      withVerbFirst(withoutEcho(withoutInversion(withoutCleft(withoutArrow(withoutHeading(request))))));
  for (int i = 0; i < kMostClauses; ++i) {
    const Words words = meantWords(text);
    const auto passive = Finder(words, i > 0).find();
    if (!passive) break;
    const qsizetype begin = words[passive->begin].begin, end = words[passive->last].end;
    const qsizetype from = words[passive->object].begin;
    // Cut from the text rather than put together from the words, so spelling, quotes and spacing
    // remain as typed.
    const QString object = text.mid(from, words[passive->end - 1].end - from);
    // "Could this be removed?" keeps its "Could", as the clause starts behind it; with "you" added
    // it reads "Could you remove this?"
    const bool isAsked = passive->begin > 0 && isAny(words[passive->begin - 1], {"can", "could"});
    // Whatever follows the participle stays in place: "have the ums taken out" becomes "take the
    // ums out".
    text.replace(begin, end - begin,
                 (isAsked ? QStringLiteral("you ") : QString()) + passive->verb + u' ' + object);
  }
  return text;
}
