/*
 * Works out what the words of a request mean and answers questions about stretches of them, given
 * as word positions from begin up to but not including end. The constructor drops examples and
 * roundabout names from the words, takes the meanings that begin at each word from the lexicon,
 * and then adds and erases meanings in a row of passes. Each pass sees what the ones before it
 * have left, so their order matters. On the way it fills tables with one entry per word, such as
 * boundaries, fillers and repeats, and the later passes and questions rely on these. Questions
 * like subjectIn, isBlocked and personsIn then only read what has been gathered. Positions count
 * the words that are left, while the offsets kept in each word point into the request as it was
 * given.
 */
#include "backend/assistant/language/grammar/grammar.h"

#include <QRegularExpression>
#include <algorithm>

#include "backend/assistant/language/grammar/remarks.h"
#include "backend/assistant/language/words/recent.h"
#include "backend/assistant/language/words/spelling.h"
#include "backend/speech/spoken_kinds.h"

namespace {

/// What "it" and "them" may be.
const std::vector<int>& things() {
  // Where several of these begin at the same word, subjectIn tries them in this order.
  static const std::vector<int> things =
      meanings({"filler",  "profanity",      "repeats",         "disfluency",     "silence",
                "breaths", "plosives",       "music",           "noise",          "speakers",
                "master",  "plosive repair", "word correction", "word levelling", "auto level",
                "velmor",  "spatial",        "exciter",         "sublift",        "dravelor"});
  return things;
}

/// Whether a text in quotation marks has a word twice in a row: "and and you wait"
bool holdsRepeat(const Word& word) {
  // Only a quoted word can hold several words in its text. A repeat outside quotation marks spans
  // two entries and is left to findRepeat.
  if (word.kind != Word::Kind::Quoted) return false;
  const QStringList words = plainText(word.text).split(u' ');
  // The search stops at the first two equal neighbours, so a text of one word, which has no
  // neighbours, gives false.
  return std::ranges::adjacent_find(words) != words.end();
}

/// "He says some words twice, like I I" is about all of them.
Words withoutExamples(Words words) {
  // Once a word has told of repeats in general, this stays true to the end. An example that comes
  // before such a word is therefore kept.
  bool isGeneral = false;
  for (int at = 0; at + 1 < words.size(); ++at) {
    const QString& key = words[at].key;
    isGeneral |= isAny(words[at], {"twice", "double", "doubled"}) || key.startsWith(u"stutter") ||
                 key.startsWith(u"stammer") || key.startsWith(u"repeat");
    // The example begins behind "like", or behind both words of "such as" and "for example". With
    // "for" at 3, begin is 3 + 1 + 1 = 5, and the word before it, at 4, has to be "example" or the
    // like.
    const int begin = at + 1 + isAny(words[at], {"such", "for"});
    if (!isGeneral || begin >= words.size() ||
        !isAny(words[begin - 1], {"like", "as", "example", "instance"}))
      continue;
    // The example may be two equal words, "I I", or one quoted text with a repeat in it. Words
    // with an empty key don't count as equal.
    const bool isPlain =
        begin + 1 < words.size() && !words[begin].key.isEmpty() && words[begin].key == words[begin + 1].key;
    if (!isPlain && !holdsRepeat(words[begin])) continue;
    // A break in front of the example goes with it, or it would be left between nothing and the
    // rest.
    const int from = at - int(at > 0 && words[at - 1].kind == Word::Kind::Break);
    // In "twice", a break, "like", "I", "I", at is 2, begin 3 and from 1. That removes 3 + 1 + 1 -
    // 1 = 4 words and leaves "twice".
    words.remove(from, begin + 1 + int(isPlain) - from);
  }
  return words;
}

/// "The speaker labelled “Speaker 3”" is just Speaker 3, and "the version called Draft" the version Draft.
Words withoutNouns(Words words, const KnownRecording& recording) {
  // Whether one of the names begins at this word. A quoted word has to be the whole name, while
  // plain words are compared one by one with the parts of the name. The words are captured by
  // reference, so the check sees what earlier rounds have removed.
  const auto isKnown = [&](int at, const QStringList& names) {
    return std::ranges::any_of(names, [&](const QString& name) {
      const QStringList keys = plainText(name).split(u' ');
      if (words[at].kind == Word::Kind::Quoted) return plainText(words[at].text) == plainText(name);
      return at + keys.size() <= words.size() &&
             std::equal(keys.begin(), keys.end(), words.begin() + at,
                        [](const QString& key, const Word& word) { return word.key == key; });
    });
  };
  // The bound makes sure of the word behind "called". The one behind "called as" may still be past
  // the end, which is why name is checked again below.
  for (int at = 0; at + 3 < words.size(); ++at) {
    const int naming = at + 2, name = naming + 1 + int(words[naming + 1].is("as"));
    // The keys become "the version" so that the checks below take the phrase like any other
    // version. The word's text and offsets stay as they were.
    if (words[at + 1].is("copy") && isOneOf(words[at], "the my our that this") &&
        isOneOf(words[naming], "called named titled"))  // "My copy called Draft"
      words[at].key = QStringLiteral("the"), words[at + 1].key = QStringLiteral("version");
    if (!words[at].is("the") ||
        !isOneOf(words[naming], "called named labelled labeled titled listed shown marked known") ||
        name >= words.size())
      continue;
    // "Speaker 3" counts as a name even when the recording lists no such speaker, because the
    // number alone tells who is meant.
    const bool isNumbered = words[name].is("speaker") && name + 1 < words.size() && numberAt(words, name + 1);
    // "The one called ..." may be a person or a version. Only a name that belongs to a speaker
    // settles that it is a person.
    const bool isSpeaker = isOneOf(words[at + 1], "speaker voice person") ||
                           (words[at + 1].is("one") && (isNumbered || isKnown(name, recording.speakers)));
    if (!isSpeaker && !isOneOf(words[at + 1], "version composition cut draft")) continue;
    // With an unknown name the words stay as they are, since "called" may then be part of
    // something else, such as a wish to rename.
    if (!isNumbered && !isKnown(name, isSpeaker ? recording.speakers : recording.compositions)) continue;
    // A speaker's name stands for itself, so "the speaker labelled Speaker 3" loses its words 0 to
    // 2. For "the version called Draft" only "called" at 2 goes, and "the version" still tells
    // what Draft is.
    const int first = isSpeaker ? at : naming;
    // A copy, because the removal below moves the words and a reference would then show another
    // one.
    const Word named = words[name];
    words.remove(first, name - first);
    // A speaker's quoted name is taken apart into plain words, since namesIn looks for speakers by
    // the keys of single words. A version's name may stay quoted: subjectIn looks for those too.
    if (!isSpeaker || named.kind != Word::Kind::Quoted) continue;
    words.remove(first);
    Words plain = wordsOf(named.text);
    for (int i = 0; i < plain.size(); ++i) {
      // wordsOf counts from the start of the quoted text. Adding the place of the quoted word, and
      // one for its opening mark, makes the offsets fit the request again: with the mark at 20, a
      // word at 0 begins at 21. textOf cuts names out of the request by these offsets.
      plain[i].begin += named.begin + 1;
      plain[i].end += named.begin + 1;
      words.insert(first + i, plain[i]);
    }
  }
  return words;
}

/// "Bob, my co-host, is too quiet", "the guest, Bob, should be louder": the name alone tells who it is.
Words withoutRoles(Words words, const QStringList& speakers) {
  // A verb has to follow the second comma. Without one, "Bob, my guest, Ann" could just as well be
  // a list of three people, and nothing is removed.
  constexpr SmallWords owners = "my our the his her their",
                       verbs = "is isn't was sounds should has needs talks speaks can could";
  constexpr int kLongest = 4;  // in words
  // One word of a speaker's name is enough, so "Ann" is found where the speaker is "Ann Lee".
  const auto isName = [&](int at) {
    return std::ranges::any_of(speakers, [&](const QString& speaker) {
      return plainText(speaker).split(u' ').contains(words[at].key);
    });
  };
  // A place past the end is no comma, so the loops below may hand over whatever place they stopped
  // at.
  const auto isComma = [&](int at) { return at < words.size() && words[at].text == u","; };
  for (int at = 0; at + 4 < words.size(); ++at) {
    if (words[at].kind != Word::Kind::Plain) continue;
    if (isName(at) && isComma(at + 1) && isOneOf(words[at + 2], owners)) {
      // In "Bob, my host, is too quiet" at is 0 and end goes from 3 to the second comma at 4.
      // Removing four words from 1 on leaves "Bob is too quiet". The limit allows four words
      // between the commas, the owner included.
      int end = at + 3;
      while (end < words.size() && words[end].kind == Word::Kind::Plain && end - at < kLongest + 2) ++end;
      if (isComma(end) && end + 1 < words.size() && isOneOf(words[end + 1], verbs))
        words.remove(at + 1, end - at);
    } else if (isOneOf(words[at], owners)) {
      // The other order, with the role in front. In "the guest, Bob, should be louder" name stops
      // at the first comma, at 2, with Bob at 3 and the second comma at 4.
      int name = at + 1;
      while (name < words.size() && words[name].kind == Word::Kind::Plain && name - at < kLongest) ++name;
      // At least one word has to stand between the owner and the comma, or there would be no role
      // to drop.
      const bool isRole = name > at + 1 && isComma(name) && name + 3 < words.size() && isName(name + 1) &&
                          isComma(name + 2) && isOneOf(words[name + 3], verbs);
      if (!isRole) continue;
      // The comma behind the name goes first. Were the words in front removed before it, its place
      // would have moved.
      words.remove(name + 2);
      words.remove(at, name + 1 - at);
    }
  }
  return words;
}

}  // namespace

// Hands out a finished grammar, so that many questions about the same request need not read it
// anew. The result is shared and const: whoever holds it may keep it for as long as needed.
std::shared_ptr<const Grammar> Grammar::of(const QString& request, const KnownRecording& recording) {
  using Key = std::tuple<QString, QStringList, QStringList, QStringList, QSet<QString>, bool>;
  // Each thread has its own store, so no lock is needed.
  static thread_local Recent<Key, std::shared_ptr<const Grammar>> recent;
  // The key has to name whatever the constructor reads from the recording. If the constructor
  // comes to use another field, it belongs here too, or a request could get an answer that was
  // worked out for a different recording.
  return recent.of({request, recording.speakers, recording.compositions, recording.said, recording.unsaid,
                    recording.hasSelection},
                   [&] { return std::make_shared<const Grammar>(request, recording); });
}

// Members are set up in the order in which the class declares them, not in the order of this list.
// The words have to come before the meanings, and both before the names, because namesIn looks at
// words and at what follows them. The examples are taken out first, then the naming phrases, then
// the roles, each from what the step before has left.
Grammar::Grammar(const QString& request, const KnownRecording& recording)
    : request_(request),
      speakerNames_(recording.speakers),
      compositionNames_(recording.compositions),
      words_(withoutRoles(withoutNouns(withoutExamples(meantWords(request, recording.ownWords())), recording),
                          recording.speakers)),
      meanings_(Lexicon::instance().meaningsIn(words_)),
      speakers_(namesIn(recording.speakers, recording.unsaid)),
      compositions_(namesIn(recording.compositions)),
      unsaid_(unsaidIn(recording.unsaid)),
      knowsSpeakers_(!recording.speakers.isEmpty()),
      hasSelection_(recording.hasSelection) {
  // Comes early because repeatedWords and the pass about comparisons below look persons up.
  persons_ = findPersons();
  // Has to be done before the fillers: findFillers asks whether a boundary follows "you know".
  for (int at = 0; at < words_.size(); ++at) {
    boundaries_.push_back(isBoundary(at));
    amounts_.push_back(numberAt(words_, at) || percentAt(words_, at) || decibelsAt(words_, at) ||
                       lufsAt(words_, at));
  }
  // These two give meanings to whole descriptions, so that the passes below can treat "the parts
  // where nothing happens" like any word for silence.
  findDescribedPauses();
  findBothEnds();
  // Has to go from left to right, since findFillers reads the entries of the words before it:
  // "basically" in quotes is a filler if "uh" two words earlier was one.
  for (int at = 0; at < words_.size(); ++at) fillers_.push_back(findFillers(at));
  dropIdleHabits();
  // Looked up once for all requests. Being static, they can also be used in the lambdas below that
  // capture nothing.
  static const int repeats = meaning("repeats"), filling = meaning("filling"), noise = meaning("noise"),
                   music = meaning("music"), joint = meaning("joint"), often = meaning("often");
  static const int stopDoing = meaning("stop doing"), wildly = meaning("wildly"), spread = meaning("spread");
  // "Apart" alone can be about spreading voices in space; with "from" it makes an exception.
  for (int at = 0; at + 1 < words_.size(); ++at)  // "Turn it all down, apart from Ann"
    if (words_[at].is("apart") && words_[at + 1].is("from"))
      std::erase_if(meanings_[size_t(at)],
                    [](const Lexicon::Found& found) { return found.meaning == spread; });
  // The three words "like", "a" and "diver" together tell how wild something is, whatever the noun
  // may be.
  for (int at = 0; at + 2 < words_.size(); ++at)  // "breathes like a diver"
    if (words_[at].is("like") && isAny(words_[at + 1], {"a", "an"}) &&
        words_[at + 2].kind == Word::Kind::Plain)
      meanings_[size_t(at)].push_back({wildly, 3});
  // The mark goes on "don't", though the words that prove it may come much later in the request.
  for (int at = 0; at < words_.size(); ++at)  // "Don't level the speakers any more"
    if (words_[at].is("don't"))
      for (int last = at + 1; last < words_.size(); ++last)
        if (words_[last].is("anymore") ||
            (words_[last - 1].is("any") && isAny(words_[last], {"more", "longer"})))
          meanings_[size_t(at)].push_back({stopDoing, 1});
  // A word marked as filling can be stepped over on the way to a thing. In "Take out only the
  // noise" the verb begins two words before "only", and the thing is found at 4, behind "the".
  for (int at = 1; at + 1 < words_.size(); ++at)  // "Take out only the noise"
    if (words_[at].is("only") && (doesSomething(at - 1) || (at > 1 && doesSomething(at - 2))) &&
        std::ranges::any_of(
            things(), [&](int thing) { return length(at + 1 + int(words_[at + 1].is("the")), thing) > 0; }))
      meanings_[size_t(at)].push_back({filling, 1});
  static const int slower = meaning("slower"), faster = meaning("faster");
  // The verb has to end just before "only". In "Slow down only the last sentence" it begins at 0
  // and is two words long, which gives 2, the place of "only".
  for (int at = 1; at + 1 < words_.size(); ++at)  // "Slow down only the last sentence"
    if (words_[at].is("only") && isAny(words_[at + 1], {"the", "this", "that", "my", "his", "her"}))
      for (int verb = std::max(0, at - 3); verb < at; ++verb)
        if (verb + std::max(length(verb, slower), length(verb, faster)) == at) {
          // One mark is enough, however many readings of the verb end here.
          meanings_[size_t(at)].push_back({filling, 1});
          break;
        }
  // Before an amount, "only" and "just" don't choose among things, so they are passed over.
  for (int at = 0; at + 1 < words_.size(); ++at)  // "Only 5 % word levelling"
    if (isAny(words_[at], {"only", "just"}) && (percentAt(words_, at + 1) || decibelsAt(words_, at + 1)))
      meanings_[size_t(at)].push_back({filling, 1});
  static const std::vector<int> effects = meanings({"exciter", "sublift", "dravelor"});
  for (int at = 0; at + 1 < words_.size(); ++at)  // "Only exciter: 40"
    if (isAny(words_[at], {"only", "just"}) &&
        std::ranges::any_of(effects, [&](int effect) { return length(at + 1, effect) > 0; }))
      meanings_[size_t(at)].push_back({filling, 1});
  static const int courtesy = meaning("courtesy");
  for (int at = 0; at + 2 < words_.size(); ++at)  // "I think before I speak"
    if (words_[at].is("i") && words_[at + 1].is("think") &&
        isAny(words_[at + 2], {"before", "about", "while"}))
      std::erase_if(meanings_[size_t(at)],
                    [](const Lexicon::Found& found) { return found.meaning == courtesy; });
  for (int at = 0; at + 2 < words_.size(); ++at)  // "You can hear it" asks to play nothing.
    if (words_[at].is("you") && words_[at + 1].is("can") && isAny(words_[at + 2], {"hear", "see", "tell"}))
      std::erase_if(meanings_[size_t(at)],
                    [](const Lexicon::Found& found) { return found.meaning == courtesy; });
  static const int rename = meaning("rename");
  // Behind an article "call" is a noun, so it can't ask for a new name.
  for (int at = 1; at < words_.size(); ++at)  // "I have a call"
    if (isAny(words_[at - 1], {"a", "an"}))
      std::erase_if(meanings_[size_t(at)],
                    [](const Lexicon::Found& found) { return found.meaning == rename; });
  // Behind an article these are nouns. Only the longer readings go, such as a "deal with" that
  // asks for something to be done; what the single word means stays.
  for (int at = 1; at < words_.size(); ++at)  // "A deal with the sponsor", "the work on it"
    if (isOneOf(words_[at - 1], "a an the") && isOneOf(words_[at], "deal work look handle"))
      std::erase_if(meanings_[size_t(at)], [](const Lexicon::Found& found) { return found.length > 1; });
  static const int on = meaning("on"), play = meaning("play");
  // "The start" is a place here, not an order to start something.
  for (int at = 1; at < words_.size(); ++at)  // "Go to the start" switches nothing on, and plays nothing.
    if (words_[at].is("start") && words_[at - 1].is("the"))
      std::erase_if(meanings_[size_t(at)],
                    [](const Lexicon::Found& found) { return found.meaning == on || found.meaning == play; });
  static const int timeTold = meaning("time told"), precaution = meaning("precaution");
  for (int at = 1; at < words_.size(); ++at)  // "The last time he says it", "the first version"
    if (words_[at - 1].is("the"))
      std::erase_if(meanings_[size_t(at)], [](const Lexicon::Found& found) {
        // Of the precautions only the single word goes. A longer phrase that begins here is clear
        // enough in itself and stays.
        return found.meaning == timeTold || (found.meaning == precaution && found.length == 1);
      });
  static const std::vector<int> levels = meanings({"raise", "reduce", "mute"});
  // "Only" is passed over where its own clause changes a level. The verb may stand on either side
  // of it, so the whole clause is searched.
  for (int at = 0; at + 1 < words_.size(); ++at) {  // "Turn only Ann up", "only Ann should be louder"
    if (!isAny(words_[at], {"only", "just"}) || !namesSpeaker(at + 1)) continue;
    const auto isEnd = [&](int place) {
      return words_[place].kind == Word::Kind::Break || isAny(words_[place], {"and", "but", "then"});
    };
    // The clause reaches from the last break, "and", "but" or "then" to the next. In "Mute Bob and
    // turn only Ann up" it begins at "turn", at 3, so "mute" has no say in it.
    int begin = at, end = at;
    while (begin > 0 && !isEnd(begin - 1)) --begin;
    while (end < words_.size() && !isEnd(end)) ++end;
    for (int level = begin; level < end; ++level)
      if (std::ranges::any_of(levels, [&](int meaning) { return length(level, meaning) > 0; })) {
        meanings_[size_t(at)].push_back({filling, 1});
        break;
      }
  }
  static const int aBit = meaning("a bit");
  // Needs a word before it, so callers begin at 1. Two words back counts as well, "the sponsor
  // bit", unless a word ending in "er" follows: in "the noise bit lower" the bit tells how much
  // lower.
  const auto isPart =
      [&](int at) {  // "The bit with the noise", "the sponsor bit", but not "the noise bit lower"
        constexpr SmallWords owners = "the that this his her my last";
        return isOneOf(words_[at - 1], owners) ||
               (at > 1 && isOneOf(words_[at - 2], owners) &&
                (at + 1 == words_.size() || !words_[at + 1].key.endsWith(u"er")));
      };
  for (int at = 1; at < words_.size(); ++at)
    if (words_[at].is("bit") && isPart(at))
      std::erase_if(meanings_[size_t(at)], [](const Lexicon::Found& found) { return found.meaning == aBit; });
  // Walks back over the words of degree to the verb. In "It's all a bit slow" that is from "bit"
  // at 3 to "it's" at 0. A verb of being or seeming there makes "slow" a description.
  for (int at = 1; at < words_.size(); ++at) {  // "It's all a bit slow" doesn't want it slower.
    int verb = at - 1;
    while (verb > 0 && isOneOf(words_[verb], "a bit little all quite very really pretty rather somewhat"))
      --verb;
    if (isOneOf(words_[at], "slow fast") &&
        isOneOf(words_[verb], "it's that's he's she's they're is are was sounds feels seems"))
      std::erase_if(meanings_[size_t(at)], [](const Lexicon::Found& found) {
        return found.meaning == slower || found.meaning == faster;
      });
  }
  static const int called = meaning("called");
  // The capital tells a new name from a remark, so it is read from the word as written.
  for (int at = 1; at + 1 < words_.size(); ++at)  // "Speaker 3 = Technician", but not "Bob = too loud"
    if (words_[at].text == u"=" && words_[at + 1].initial().isUpper())
      meanings_[size_t(at)].push_back({called, 1});
  static const int remove = meaning("remove");
  // In "We have to go to the ad" a "have to go" found at 1 is three words long, and the next word,
  // at 4, is "to": someone goes somewhere. "The music has to go" has no such word behind it and
  // still removes.
  for (int at = 0; at < words_.size(); ++at)  // "We have to go to the ad" removes nothing.
    std::erase_if(meanings_[size_t(at)], [&](const Lexicon::Found& found) {
      const int next = at + found.length;
      return found.meaning == remove && found.length > 1 && next < words_.size() && words_[next].is("to") &&
             words_[next - 1].is("go");
    });
  // An unknown word before "noise" or "music" only tells which kind it is, so it may be passed
  // over. Numbers, ordinals and names are left alone, because they do change what is meant.
  for (int at = 0; at + 1 < words_.size(); ++at)  // "the dishwasher noise"
    if (words_[at].kind == Word::Kind::Plain && meanings_[size_t(at)].empty() && !numberAt(words_, at) &&
        !ordinalAt(words_, at) && !namesSpeaker(at) &&
        (length(at + 1, noise) > 0 || length(at + 1, music) > 0))
      meanings_[size_t(at)].push_back({filling, 1});
  // Looks back as far as the last break, so music in an earlier clause doesn't count.
  const auto namesMusicBefore = [&](int at) {
    for (int word = at - 1; word >= 0 && words_[word].kind != Word::Kind::Break; --word)
      if (length(word, music) > 0) return true;
    return false;
  };
  // "Background" by itself can mean noise, and next to music it would bring in a second thing.
  // Longer readings such as "background noise" stay.
  for (int at = 0; at < words_.size();
       ++at)  // "the background music", "pull the music out of the background"
    if (words_[at].is("background") && ((at + 1 < words_.size() && length(at + 1, music) > 0) ||
                                        (at > 1 && words_[at - 1].is("the") &&
                                         isOneOf(words_[at - 2], "in of from to") && namesMusicBefore(at))))
      std::erase_if(meanings_[size_t(at)],
                    [](const Lexicon::Found& found) { return found.meaning == noise && found.length == 1; });
  static const std::vector<int> spoken = meanings({"filler", "repeats", "disfluency"});
  static const int profanity = meaning("profanity"), filler = meaning("filler");
  // Without the mark, "one" or "other" would stand between the article and the thing and hide that
  // all of its kind are meant. "No other fillers" is left out, since there the word does matter.
  for (int at = 1; at + 1 < words_.size(); ++at)  // "that one curse word", "the other fillers"
    if ((words_[at].is("one") && isAny(words_[at - 1], {"that", "the"}) && length(at + 1, profanity) > 0) ||
        (words_[at].is("other") && length(at + 1, filler) > 0 && !isOneOf(words_[at - 1], "no any not")))
      meanings_[size_t(at)].push_back({filling, 1});
  // The prefix stands as a word of its own, and what it does to the thing behind it is to remove
  // it.
  for (int at = 0; at + 1 < words_.size(); ++at)  // "de-um", "un-stutter"
    if (isAny(words_[at], {"de", "un"}) &&
        std::ranges::any_of(spoken, [&](int thing) { return length(at + 1, thing) > 0; }))
      meanings_[size_t(at)].push_back({remove, 1});
  // subjectIn looks for fillers only when no other thing is named, so "noises" would win over the
  // "um" it describes.
  for (int at = 1; at < words_.size(); ++at)  // "Those “um” noises" are no noise.
    if (isAny(words_[at], {"noise", "noises"}) && fillers_[size_t(at) - 1].length == 1)
      std::erase_if(meanings_[size_t(at)],
                    [](const Lexicon::Found& found) { return found.meaning == noise; });
  // Here the swear word only gives vent to feelings about the thing behind it, so it may be passed
  // over on the way there.
  for (int at = 0; at + 1 < words_.size(); ++at)  // "the damn pauses"
    if (kSwearWords.contains(words_[at].key) &&
        std::ranges::any_of(things(), [&](int thing) { return length(at + 1, thing) > 0; }))
      meanings_[size_t(at)].push_back({filling, 1});
  for (int at = 1; at < words_.size();
       ++at)  // "Make Bob less boring" is more than "less", unlike "boring ums"
    if (isWantedQuality(at))
      std::erase_if(meanings_[size_t(at)], [](const Lexicon::Found& found) {
        return found.meaning == filling && found.length == 1;
      });
  // findRepeat finds words said twice along with their text, repeatedWords a description such as
  // "words that come twice", which has none. The longer of the two becomes the meaning, and the
  // text stays in repeats_ for subjectIn to collect.
  for (int at = 0; at < words_.size(); ++at) {
    repeats_.push_back(findRepeat(at));
    if (const int length = std::max(repeats_.back().length, repeatedWords(at)); length > 0)
      meanings_[size_t(at)].push_back({repeats, length});
  }
  static const int unpleasant = meaning("unpleasant");
  // All meanings inside the phrase go, also those the passes above have added. The first word
  // keeps its own, and with them the phrase.
  for (int at = 0; at < words_.size(); ++at)  // "It's driving me up the wall" raises nothing.
    for (int inner = at + 1; inner < at + length(at, unpleasant); ++inner) meanings_[size_t(inner)].clear();
  static const int comparing = meaning("comparing"), comparison = meaning("comparison");
  static const std::vector<int> loudness =
      meanings({"loud", "quiet", "louder", "quieter", "shouts", "whispers", "hard to hear"});
  // Asked once for the whole request: a comparison is only about voices if something in it is
  // loud, quiet or hard to hear.
  const bool isOfLoudness = std::ranges::any_of(meanings_, [](const auto& found) {
    return std::ranges::any_of(
        found, [](const auto& one) { return std::ranges::find(loudness, one.meaning) != loudness.end(); });
  });
  static const int alternately = meaning("alternately"), stillness = meaning("stillness");
  // In "Next to Ann, Bob is hard to hear" the comparing words fill 0 and 1, and Ann, at 2, follows
  // directly. The comparison then has three words, and Bob is left as the one it is about. "Next
  // to Ann's ..." compares something else, so a possessive doesn't count.
  for (int at = 0; at < words_.size(); ++at) {  // "Next to Ann, Bob is hard to hear"
    int length = isOfLoudness ? this->length(at, comparison) : 0;
    const int other = at + this->length(at, comparing);
    for (const Person& person : persons_)
      if (isOfLoudness && other > at && person.begin == other && !person.isPossessive)
        length = std::max(length, person.end - at);
    // The lexicon's own reading goes in any case and comes back below only with the length found
    // here. Without any loudness in the request there is no comparison at all.
    std::erase_if(meanings_[size_t(at)], [](const auto& found) { return found.meaning == comparison; });
    if (length == 0) continue;
    for (int inner = at + 1; inner < at + length; ++inner)  // "... compared to the others"
      std::erase_if(meanings_[size_t(inner)], [](const auto& found) {
        return found.meaning == alternately || found.meaning == stillness;
      });
    // Marked twice on purpose: as a comparison, so that subjectIn leaves out the person in it, and
    // as filling, so that other searches step over the whole of it.
    meanings_[size_t(at)].push_back({comparison, length});
    meanings_[size_t(at)].push_back({filling, length});
  }
  static const std::vector<int> idle = {filling, joint, meaning("reason"), meaning("it goes"),
                                        meaning("closing")};
  // Has to come after the passes that mark words as filling, since it takes such marks away again.
  // Readings longer than the aim reach beyond it and stay.
  for (int at = 0; at < words_.size(); ++at)  // "So it ends on ..." isn't skipped, and is no reason.
    if (const int aim = aimLength(at); aim > 0)
      std::erase_if(meanings_[size_t(at)], [&](const Lexicon::Found& found) {
        return found.length <= aim && std::ranges::find(idle, found.meaning) != idle.end();
      });
  // An "and" that is itself the repeated word, or sits inside a fixed phrase, doesn't join two
  // requests. For "here and there", three words long, inner is 2, so the loop visits 0 and 1, and
  // "and" at 1 loses its meaning as a joint. The first word is only touched where a repeat begins.
  for (int at = 0; at < words_.size(); ++at) {  // "He repeats and", "here and there"
    const int inner = std::max(length(at, filling), length(at, often)) - 1;
    for (int next = at; next < std::max(at + repeats_[size_t(at)].length, at + inner); ++next)
      if (next > at || repeats_[size_t(at)].length > 0)
        std::erase_if(meanings_[size_t(next)],
                      [](const Lexicon::Found& found) { return found.meaning == joint; });
  }
  // From here on the meanings are settled. The statements come before the reasons, and the hearer
  // last.
  for (int at = 0; at < words_.size(); ++at) statements_.push_back(findStatement(at));
  statements_.emplace_back();  // Whoever has read the last word may ask what follows.
  for (int at = 0; at < words_.size(); ++at) reasons_.push_back(findReason(at));
  readVoices();
  hearer_ = findHearer();
}

// Gives the meaning of silence to descriptions that don't name it. Each is marked from its first
// word over its full length, so that later searches can step over it as one.
void Grammar::findDescribedPauses() {
  static const int standsStill = meaning("stands still"), silence = meaning("silence"),
                   single = meaning("single");
  // "Stop" is usually a verb, so it counts as a pause only with such words beside it.
  for (int at = 1; at < words_.size(); ++at) {  // "no stop over a second", "those never ending stops"
    const bool isOne = words_[at].is("stop") && isOneOf(words_[at - 1], "no any every each") &&
                       at + 1 < words_.size() && isOneOf(words_[at + 1], "longer over above beyond");
    const bool areMany =
        words_[at].is("stops") && isOneOf(words_[at - 1], "ending long endless lengthy eternal awkward big");
    if (isOne || areMany) meanings_[size_t(at)].push_back({silence, 1});
  }
  constexpr SmallWords
      some =
          "bits parts places spots moments stretches sections segments passages periods phases seconds times "
          "points areas holes gaps pauses silences breaks everything anything something",
      one =
          "bit part place spot moment stretch section segment passage period hole gap "
          "pause silence break";
  for (int at = 1; at < words_.size(); ++at) {
    // In "the parts where nothing happens", with the last two words found as standing still, at is
    // 3, length 2, joint 2 and noun 1.
    int length = this->length(at, standsStill);
    const bool isWithout = words_[at].is("without") && at + 1 < words_.size() &&
                           isOneOf(words_[at + 1], "talking speech talk words voices speaking sound");
    // "Without talking" needs no "where" before it. It is two words long and is its own joint, so
    // the noun stands directly before it.
    if (isWithout) length = 2;
    if (length == 0) continue;
    const int joint = at - int(!isWithout);
    if (!isWithout && !isOneOf(words_[joint], "where when whenever wherever everywhere if that while"))
      continue;
    const int noun = joint - 1 - int(joint > 1 && words_[joint - 1].is("in") && words_[joint].is("which"));
    const bool isOne = noun >= 0 && isOneOf(words_[noun], one);
    if (noun >= 0 && (isOne || isOneOf(words_[noun], some))) {
      // From the noun to the end of the description: in the example above 3 + 2 - 1 = 4 words,
      // "parts where nothing happens".
      meanings_[size_t(noun)].push_back({silence, at + length - noun});
      // One spot is marked as single too, which lets isOnlySome and meansAny tell "the spot where
      // ..." from all such spots.
      if (isOne) meanings_[size_t(noun)].push_back({single, at + length - noun});
      // An adjective before the noun gets the meaning as well, one word longer, so that a search
      // that begins at "long" also finds the silence.
      if (noun > 0 && isOneOf(words_[noun - 1], "long longer overlong lengthy endless empty quiet silent"))
        meanings_[size_t(noun) - 1].push_back({silence, at + length - noun + 1});
    } else if (!isWithout && !words_[joint].is("that")) {
      // Without a noun the silence begins at the description itself: "cut where nobody speaks".
      // "That nobody speaks" may just tell something and isn't marked.
      meanings_[size_t(at)].push_back({silence, length});
    }
  }
}

// Reads "the start and the end", in either order, as one phrase with the same meanings as a single
// word for both edges.
void Grammar::findBothEnds() {
  static const std::vector<int> both = meanings({"edges", "each end"});
  constexpr SmallWords starts = "start beginning top head front opening",
                       ends = "end ending tail finish close";
  for (int at = 0; at + 2 < words_.size(); ++at) {
    const bool isStart = isOneOf(words_[at], starts);
    if (!isStart && !isOneOf(words_[at], ends)) continue;
    // Steps over the small words between the two, but stops at the last word so that it stays in
    // range. In "start and end" next goes from 1 to 2.
    int next = at + 1;
    while (next + 1 < words_.size() && isOneOf(words_[next], "and or at in on from the both")) ++next;
    // At least one small word has to stand between them, and the second has to be the opposite of
    // the first: "start and beginning" names no two ends.
    if (next < at + 2 || !isOneOf(words_[next], isStart ? ends : starts)) continue;
    // "Start and end with the jingle" uses the words as verbs, which tells of no edges.
    if (next + 1 < words_.size() && isOneOf(words_[next + 1], "with on after at of")) continue;
    // In "start and end" the length is 2 + 1 - 0 = 3 words.
    for (const int meaning : both) meanings_[size_t(at)].push_back({meaning, next + 1 - at});
  }
}

// Whether "a pause" means each one there is, as after "if" and "when" or with a limit, "a pause
// over two seconds".
bool Grammar::meansAny(int article) const {
  static const int single = meaning("single"), over = meaning("over");
  // Walks back from the article to the condition. In "If there is a pause" it goes from "is" at 2
  // to "if" at 0. With the article as the first word this is -1, which both checks below allow
  // for.
  int condition = article - 1;
  while (condition > 0 &&
         isOneOf(words_[condition], "there there's is was are we i you they leave leaves have hear make"))
    --condition;
  if (condition >= 0 && isOneOf(words_[condition], "if when whenever wherever")) return true;
  if (!isOneOf(words_[article], "a an one") || article + 1 >= words_.size()) return false;
  // First behind the single thing, then behind "over". If amount hasn't moved past limit, there is
  // no "over", and the article means just one.
  const int limit = article + 1 + length(article + 1, single);
  const int amount = limit < words_.size() ? limit + length(limit, over) : limit;
  return amount > limit && durationAt(words_, amount);
}

/// "Cut damn and basically": such a word isn't only said beside a request.
void Grammar::dropIdleHabits() {
  // Such words are often said beside a request. Where one is named as something to cut, its idle
  // meanings have to go, or it would be passed over.
  static const int habit = meaning("habit word");
  static const std::vector<int> idle =
      meanings({"filling", "courtesy", "closing", "opening", "exclaiming", "connecting"});
  for (int at = 0; at < words_.size(); ++at) {
    const int length = fillers_[size_t(at)].length;
    // Being first counts as well as standing behind "and", "or" or "also", because findFillers has
    // already made sure that the word is meant as a thing.
    const bool isNamed = at == 0 || isOneOf(words_[at - 1], "and or also");
    // The filler has to be a habit word over its full length; the plain hesitations have no idle
    // meaning to lose.
    if (length == 0 || this->length(at, habit) != length || !isNamed) continue;
    std::erase_if(meanings_[size_t(at)], [&](const Lexicon::Found& found) {
      return found.length <= length && std::ranges::find(idle, found.meaning) != idle.end();
    });
  }
}

// Whether the word tells how something should sound, "less boring", instead of how much of it
// there should be. Reads the word before, so at has to be at least 1.
bool Grammar::isWantedQuality(int at) const {
  static const std::vector<int> idle = meanings({"closing", "courtesy", "joint", "connecting", "limit"});
  // Goes by meanings, unlike the function of the same name that compares the words themselves.
  const auto isOneOf = [&](int place, const std::vector<int>& meanings) {
    return std::ranges::any_of(meanings, [&](int meaning) { return length(place, meaning) > 0; });
  };
  // "More like a radio show" is a quality in itself, provided that something follows "like".
  if (words_[at].is("like") && isAny(words_[at - 1], {"less", "more"})) return at + 1 < words_.size();
  // The quality has to close its clause or be followed by something idle. In "less boring ums" a
  // thing comes next, so "boring" only describes that.
  return words_[at].kind == Word::Kind::Plain &&
         isAny(words_[at - 1], {"less", "more", "too", "sound", "sounds", "sounding"}) &&
         !isAny(words_[at], {"much", "many", "little", "it", "that", "them", "those", "these", "there",
                             "here", "an", "my", "our", "your"}) &&
         !isOneOf(at, idle) &&
         (at + 1 == words_.size() || words_[at + 1].kind == Word::Kind::Break || isOneOf(at + 1, idle));
}

/// Whole names, and each of their words: "Ann" is Ann Lee.
std::vector<Grammar::Stretch> Grammar::namesIn(const QStringList& names, const QSet<QString>& unsaid) const {
  // What a person can have. Such a word behind "Bobs" shows that the "s" is a possessive with its
  // apostrophe left out.
  static const std::vector<int> owned =
      meanings({"volume", "lines", "too", "own voice", "own sound", "surname", "utterance", "sentence",
                "question", "passage", "filler", "breaths", "plosives", "noise", "pops", "profanity",
                "repeats", "silence", "keep"});
  std::vector<Stretch> found;
  // Adds a stretch if the name stands at this word. All parts but the last are compared here, and
  // the last one below, where an "s" may hang on it.
  const auto addIfHere = [&](int at, const QStringList& name) {
    const int end = at + int(name.size());
    if (end > words_.size()) return;
    for (int i = 0; i + 1 < name.size(); ++i)
      if (withoutPossessive(words_[at + i].key) != name[i]) return;
    const QString& last = words_[end - 1].key;
    // "Bobs volume", but not "the bills" where Bill speaks.
    const auto ordinal = ordinalAt(words_, end);
    // Steps over an ordinal, and a number behind it, to the thing owned. In "Bobs first two
    // sentences" end is 1 and thing becomes 3. A number without an ordinal isn't stepped over.
    int thing = end + (ordinal ? ordinal->length : 0);
    if (const auto count = ordinal ? numberAt(words_, thing) : std::nullopt) thing += count->length;
    const bool isLast = end == words_.size() || words_[end].kind == Word::Kind::Break;
    // "Only Bobs" at the end of a clause leaves out the thing owned, but still means what is
    // Bob's.
    const bool isOnly = isLast && at > 0 && isAny(words_[at - 1], {"only", "just", "not", "keep", "leave"});
    const bool hasPlainS = last == name.last() + u's' &&
                           (isOnly || unsaid.contains(last) || std::ranges::any_of(owned, [&](int meaning) {
                              return length(thing, meaning) > 0;
                            }));
    // The name itself and "Bob's" count without any such proof. hasPlainS is kept so that nameOf
    // knows to cut the letter off.
    if (hasPlainS || withoutPossessive(last) == name.last()) found.push_back({at, end, hasPlainS});
  };
  for (const QString& name : names) {
    const QStringList words = plainText(name).split(u' ', Qt::SkipEmptyParts);
    if (words.isEmpty() || words.first() == u"speaker") continue;  // Numbers have a way of their own.
    for (int at = 0; at < words_.size(); ++at) {
      // The whole name comes before its parts, and both are kept: "Ann Lee" gives a stretch of two
      // words and one for each of them. personsIn later picks the longest. Parts of one letter are
      // left out, as they would match words like "a" and "I".
      addIfHere(at, words);
      if (words.size() == 1) continue;
      for (const QString& word : words)
        if (word.size() > 1) addIfHere(at, {word});
    }
  }
  return found;
}

// Finds each phrase wherever its words stand in a row. The same phrase can be found more than
// once, and stretches may overlap.
std::vector<Grammar::Stretch> Grammar::unsaidIn(const QSet<QString>& unsaid) const {
  std::vector<Stretch> found;
  for (const QString& phrase : unsaid) {
    const QStringList words = phrase.split(u' ');
    for (int at = 0; at + words.size() <= words_.size(); ++at)
      if (std::equal(words.begin(), words.end(), words_.begin() + at,
                     [](const QString& text, const Word& word) { return word.key == text; }))
        found.push_back({at, at + int(words.size())});
  }
  return found;
}

// Whether something between begin and end speaks against carrying it out: a blocking word, someone
// doing it on their own, or a choice of only some of the things. The texts are stretches in which
// such words don't count, since they belong to what is being talked about.
bool Grammar::isBlocked(int begin, int end, const std::vector<std::pair<int, int>>& texts) const {
  if (isOwnDoing(begin, end)) return true;
  static const int blocking = meaning("blocking"), edges = meaning("edges"), undo = meaning("undo"),
                   precaution = meaning("precaution"), oneOfThem = meaning("one of them"),
                   inFile = meaning("in the file"), spread = meaning("spread"),
                   whispers = meaning("whispers"), comes = meaning("comes");
  for (int at = begin; at < end; ++at) {
    // The length is set to 0 step by step wherever the blocking word turns out to mean something
    // else. What is left at the end decides.
    int length = this->length(at, blocking);
    // A longer reading that begins at the same word wins over the blocking one.
    if (this->length(at, edges) > length || this->length(at, precaution) > length ||
        this->length(at, oneOfThem) > length)
      length = 0;                                            // "the silence before I start"
    // The same for a reading that begins earlier and covers the blocking word to its end: it is
    // then part of that phrase.
    for (int verb = begin; length > 0 && verb < at; ++verb)  // "bring back what you deleted"
      if (verb + std::max({this->length(verb, undo), this->length(verb, inFile), this->length(verb, spread),
                           this->length(verb, whispers), this->length(verb, comes)}) >=
          at + length)
        length = 0;
    if (at > 0 && words_[at - 1].is("if")) length = 0;  // "If I removed ..." asks.
    // What follows "said" is the thing to look for here, so "He said damn" names a word and
    // doesn't just tell of the past.
    if (const int said = at + length;
        length > 0 && said < end && words_[said - 1].is("said") &&
        (words_[said].kind == Word::Kind::Quoted || kSwearWords.contains(words_[said].key) ||
         fillersAt(said, end).length > 0))
      length = 0;                                                                      // "He said damn"
    if (begin > 0 && words_[begin - 1].is("if") && words_[at].is("were")) length = 0;  // "I'd love it if ..."
    // The two words only tell which thing is meant, "that thing he said", and the word before them
    // shows it.
    const bool isRelative =                                                            // "that thing he said"
        at > begin && length == 2 && words_[at + 1].is("said") &&
        isAny(words_[at - 1],
              {"thing", "what", "that", "where", "when", "part", "bit", "sentence", "line", "words"});
    if (isRelative) length = 0;
    const auto holdsIt = [&](const std::pair<int, int>& text) {
      return text.first <= at && at + length <= text.second;
    };
    // A blocking word counts only if it lies wholly inside the stretch and not inside one of the
    // texts. The search for a choice is made even where length has become 0, since it goes by
    // other words.
    if ((length > 0 && at + length <= end && std::ranges::none_of(texts, holdsIt)) ||
        (std::ranges::none_of(texts,
                              [&](const auto& text) { return text.first <= at && at < text.second; }) &&
         (isOnlySome(at, begin, end) || isOneInRow(at, begin, end))))
      return true;
  }
  return false;
}

bool Grammar::isOwnDoing(int begin, int end) const {
  static const int filling = meaning("filling");
  if (end - begin < 2 || !isAny(words_[end - 1], {"myself", "ourselves"})) return false;
  for (int at = begin; at + 1 < end; ++at)  // "I repeat myself"
    for (const Lexicon::Found& found : meanings_[size_t(at)])
      if (found.meaning != filling && at + found.length == end) return false;
  return true;
}

// "The third um" is one of many. The ordinal needs "the", "my" or "that" before it inside the
// stretch, and a countable thing right behind it.
bool Grammar::isOneInRow(int at, int begin, int end) const {
  static const std::vector<int> countable =
      meanings({"filler", "profanity", "repeats", "silence", "breaths", "plosives"});
  const auto place = ordinalAt(words_, at);
  if (!place || at == begin || !isAny(words_[at - 1], {"the", "my", "that"})) return false;
  const int next = at + place->length;
  return next < end && std::ranges::any_of(countable, [&](int meaning) { return length(next, meaning) > 0; });
}

bool Grammar::isOnlySome(int at, int begin, int end) const {
  static const int some = meaning("some"), single = meaning("single"), filling = meaning("filling"),
                   selecting = meaning("selecting"),  // "the short pauses"
      areThere = meaning("are there");
  static const std::vector<int> countable = meanings({"filler", "profanity", "repeats", "silence", "breaths",
                                                      "plosives", "noise", "music"}),
                                doing = meanings(
                                    {"remove", "shorten", "reduce", "fix", "trim", "mute", "lengthen"});
  // A meaning that reaches past the end of the stretch doesn't count.
  const auto isOneOf = [&](int place, const std::vector<int>& meanings) {
    return std::ranges::any_of(meanings, [&](int meaning) {
      const int length = this->length(place, meaning);
      return length > 0 && place + length <= end;
    });
  };
  const auto doesSomething = [&] {
    for (int verb = begin; verb < end; ++verb)
      if (isOneOf(verb, doing)) return true;
    return false;
  };
  // Whether a countable thing ends exactly here. In "the ums that are short" the question is asked
  // for "that" at 2, and "ums" at 1 with a length of 1 ends there.
  const auto isBehindThing = [&](int place) {
    for (int thing = begin; thing < place; ++thing)
      for (const int meaning : countable)
        if (length(thing, meaning) > 0 && thing + length(thing, meaning) == place) return true;
    return false;
  };
  // "The ums that are short", "the pauses I like"
  if (length(at, selecting) > 0 && at > begin + 2 && isAny(words_[at - 1], {"is", "are"}) &&
      isAny(words_[at - 2], {"that", "which"}) && isBehindThing(at - 2) && doesSomething())
    return true;
  if (at + 1 < end && isAny(words_[at], {"i", "you", "we", "he", "she", "they"}) &&
      fillersAt(at, end).length == 0 && length(at, filling) < 2 && length(at, areThere) == 0 &&
      !isAny(words_[at - (at > begin)], {"before", "after"}) && isBehindThing(at) && doesSomething())
    return true;
  // An adverb or adjective the lexicon doesn't know is taken as a choice, since its effect on the
  // thing can't be told.
  const bool isHow =  // "the friendly pauses"
      words_[at].key.endsWith(u"ly") && !Lexicon::instance().has(words_[at].key) && at > begin;
  if (isHow && at + 1 < end && isOneOf(at + 1, countable) && doesSomething()) return true;
  static const int filler = meaning("filler"), profanity = meaning("profanity");
  // "The um" and "the stutter" name the kind as a whole, so the article before them picks out no
  // single one.
  const bool isKind = (words_[at].is("the") && at + 1 < end &&
                       (length(at + 1, filler) > 0 || words_[at + 1].is("stutter"))) ||
                      length(at + 1, profanity) > 0;
  // The single thing has to fill the rest of the stretch. For "the quiet part", with a meaning of
  // two words behind "the", that is 0 + 1 + 2 = 3, the end.
  const bool isOne = isAny(words_[at], {"the", "that", "one", "a", "an"}) && !isKind &&
                     at + 1 + length(at + 1, single) == end && at + 1 < end;
  // Whichever choosing word is longer is stepped over. If there is none, next stays at the
  // article, and only a single thing can still count.
  int next = at + std::max(length(at, some), length(at, selecting));
  if (next == at && !isOne) return false;
  // "There's some swearing that has to go"
  if (at > 0 && isAny(words_[at - 1], {"there's", "is", "are", "hear", "have", "has", "got"})) return false;
  while (next < end && !isOneOf(next, countable) && length(next, filling) > 0) next += length(next, filling);
  // A choice of something that can't be counted out, like "some speakers", isn't a matter for this
  // method.
  if (next >= end || !isOneOf(next, countable)) return false;
  static const std::vector<int> filters = meanings({"plosive repair", "breath control", "noise reduction"});
  if (isOneOf(next, filters)) return false;  // "a gentle breath removal"
  if (isOne && at == begin) return true;     // "Remove the ums | and the quiet part"
  // "I hear some ums" tells of them all.
  for (int verb = begin; verb < end; ++verb)
    if (verb != at && verb != next && isOneOf(verb, doing)) return true;
  return false;
}

// Whether the stretch goes on with one more thing for a list that has begun before, "the ums, |
// the noise". Anything idle before the thing is stepped over.
bool Grammar::continuesList(int begin, int end) const {
  static const int filling = meaning("filling"), asking = meaning("asking"), says = meaning("says");
  if (begin >= end) return false;
  // "What he says" names a thing without a word for it. The verb has to come within the two words
  // behind the person, and "what" followed by an asking word begins a question instead.
  if (words_[begin].is("what") && begin + 1 < end && length(begin + 1, asking) == 0) {
    for (int verb = begin + 2; verb < std::min(end, begin + 4); ++verb)
      if (length(verb, says) > 0) return true;
    return false;
  }
  int thing = begin;
  const auto isThing = [&] {
    return std::ranges::any_of(things(), [&](int meaning) { return length(thing, meaning) > 0; });
  };
  while (thing < end && !isThing() && length(thing, filling) > 0) thing += length(thing, filling);
  return thing < end && isThing();
}

// The phrase has to lie wholly inside the stretch; one that is cut by either end doesn't count.
bool Grammar::holdsUnsaid(int begin, int end) const {
  return std::ranges::any_of(unsaid_,
                             [&](const Stretch& part) { return part.begin >= begin && part.end <= end; });
}

// Whether every plain word that isn't a number is covered by something known. If not, the request
// may hold a name.
bool Grammar::isKnown() const {
  static const int highlight = meaning("highlight");  // "Teaser" is also a usual name.
  // The first place not yet covered. A phrase of two words that begins at 0 sets it to 2, so the
  // word at 1 needs no meaning of its own.
  int known = 0;
  const auto isName = [](const QString& text) {  // "Ann Lee"
    return !text.isEmpty() && std::ranges::all_of(text.split(u' '), [](const QString& word) {
      return !word.isEmpty() && word[0].isUpper();
    });
  };
  for (int at = 0; at < words_.size(); ++at) {
    // A quoted text whose words all begin with a capital looks like a name, whatever its words
    // mean.
    if (words_[at].kind == Word::Kind::Quoted && isName(words_[at].text)) return false;
    // The lexicon is asked for the word itself because the constructor also gives filling to words
    // it doesn't know, like "dishwasher" before "noise". Having a meaning is thus no proof of
    // being known.
    if (!words_[at].isGuessed && Lexicon::instance().has(words_[at].key))  // A misspelled word may be a name.
      for (const Lexicon::Found& found : meanings_[size_t(at)])
        if (found.meaning != highlight) known = std::max(known, at + found.length);
    if (known <= at && words_[at].kind == Word::Kind::Plain && !numberAt(words_, at)) return false;
  }
  return true;
}

bool Grammar::namesSpeaker(int at) const {
  return std::ranges::any_of(speakers_, [&](const Stretch& name) { return name.begin == at; });
}

// A filler of several words counts only if all of them lie inside the stretch. With end just
// behind "you", "you know" gives nothing.
Grammar::Fillers Grammar::fillersAt(int at, int end) const {
  return at < end && at + fillers_[size_t(at)].length <= end ? fillers_[size_t(at)] : Fillers{};
}

// Three ways, in this order: a quoted text, a word the lexicon has as a filler, and a phrase like
// "you know", which needs proof that it is meant as a thing. Reads the entries for the words
// before, so these have to be filled already.
Grammar::Fillers Grammar::findFillers(int at) const {
  static const int filler = meaning("filler"), habit = meaning("habit word"), remove = meaning("remove"),
                   often = meaning("often"), says = meaning("says"), keep = meaning("keep"),
                   except = meaning("except"), joint = meaning("joint");
  if (words_[at].kind == Word::Kind::Quoted) {
    const QString text = plainText(words_[at].text);
    const auto habits = Lexicon::instance().meaningsIn(wordsOf(text));
    // For “Uh” and “basically” the second quote is at 2 and the first at 0. A habit word in quotes
    // counts only beside a filler found there, since the quote alone might be a name.
    const bool isHabit =  // "“Uh” and “basically”"
        at > 1 && isOneOf(words_[at - 1], "and or") && fillers_[size_t(at) - 2].length == 1 &&
        words_[at - 2].kind == Word::Kind::Quoted && !habits.empty() &&
        std::ranges::any_of(habits[0], [](const Lexicon::Found& found) { return found.meaning == habit; });
    return isHabit || kFillers.contains(text, Qt::CaseInsensitive) ? Fillers{{text}, 1} : Fillers{};
  }
  if (const int length = this->length(at, filler); length > 0) {
    // Different spellings come down to one: "uhhm", "ehm" and "ummms" are all "um". What has to
    // follow the sound, the end, a plural or "ing", keeps "erm" from also counting as "er".
    static const std::pair<QRegularExpression, const char*> sounds[] = {
        {QRegularExpression(QStringLiteral("^(u+h*m+|e+h*m+)($|['’]?s|ming)")), "um"},
        {QRegularExpression(QStringLiteral("^u+h+($|['’]?s|ing)")), "uh"},
        {QRegularExpression(QStringLiteral("^e+r+($|['’]?s|ing)")), "er"},
        {QRegularExpression(QStringLiteral("^e+r+m+($|['’]?s|ing)")), "erm"},
        {QRegularExpression(QStringLiteral("^a+h+($|['’]?s|ing)")), "ah"},
        {QRegularExpression(QStringLiteral("^(h+m+|mhm)($|['’]?s|ing)")), "hmm"}};
    // A filler of several words can name several sounds, so each word is tried and the names add
    // up.
    Fillers named = {{}, length};
    for (int word = at; word < at + length; ++word) {
      for (const auto& [sound, name] : sounds)
        if (sound.match(words_[word].key).hasMatch()) named.words << QLatin1String(name);
      // Who says "ers" or "ahs" means what a transcript has as "uh".
      const bool isKind = isAny(words_[word], {"er", "ah"}) && word > 0 &&  // "every um and ah"
                          isAny(words_[word - 1], {"and", "or", "every", "all", "any", "no"});
      // Adds "uh" to the sound already found, so both are looked for.
      if (!named.words.isEmpty() && (isKind || isAny(words_[word], {"ers", "errs", "ahs", "er's", "ah's"})))
        named.words << QStringLiteral("uh");
      // "Hesitations" names no sound, so it stands for a set of them. A sound found in an earlier
      // word keeps its place.
      if (named.words.isEmpty() && words_[word].key.startsWith(u"hesita")) named.words = kHesitations;
    }
    // A general word for fillers without any sound in it means the usual ones.
    if (named.words.isEmpty()) named.words = kFillers;
    return named;
  }
  // What also means something must stand for itself: "you knows", "take out you know everywhere".
  const int length = this->length(at, habit);
  if (length == 0) return {};
  const int next = at + length;
  const bool isPlural = words_[next - 1].isPlural;
  // Whether the word before shows that the phrase is named as a thing, as in "every you know" or
  // "Bob's you know".
  bool isObject =
      at > 0 &&
      (this->length(at - 1, filler) > 0 || ordinalAt(words_, at - 1) ||
       isAny(words_[at - 1], {"the",  "every", "all",  "those", "both",  "his",  "her",     "my",
                              "any",  "and",   "or",   "a",     "an",    "one",  "that",    "also",
                              "more", "no",    "less", "fewer", "these", "each", "without", "word"}) ||
       withoutPossessive(words_[at - 1].key) != words_[at - 1].key);  // "Bob's you know"
  // Carries a list on. In "um, uh, like, you know" the phrase begins at 6, with the comma at 5.
  // The filler at 4 is one word long, and 5 - 4 is 1, so it ends right at the comma.
  for (int before = std::max(0, at - 3); before < at - 1; ++before)   // "um, uh, like, you know"
    isObject |= words_[at - 1].text == u"," && fillers_[size_t(before)].length == at - 1 - before;
  // The verb has to end just before the phrase: "take out" at 0 is two words long, and "you know"
  // begins at 2. A length of 0 can't match, since the verb stands before the phrase.
  for (int verb = std::max(0, at - 3); verb < at; ++verb)
    for (const int doing : {remove, says, keep, except}) isObject |= verb + this->length(verb, doing) == at;
  const bool isFirst = at == 0 || words_[at - 1].kind == Word::Kind::Break;
  // At the front of a clause nothing stands before the phrase to prove it, so what follows has to:
  // a colon, or words like "has to".
  if (isFirst && next + 1 < words_.size() &&  // "Basically: delete", "you know has to go"
      (words_[next].text == u":" || (isOneOf(words_[next], "must should has needs can") &&
                                     isOneOf(words_[next + 1], "go to be disappear vanish"))))
    return {{plainText(textOf(at, next))}, length};
  const bool isLast = next >= words_.size() || words_[next].kind == Word::Kind::Break ||
                      boundaries_[size_t(next)] || this->length(next, joint) > 0 ||
                      isAny(words_[next], {"or", "out", "away", "gone", "things", "please", "from", "in"}) ||
                      this->length(next, often) > 0 || this->length(next, keep) > 0;
  // A plural like "you knows" is proof enough. Otherwise both sides have to fit.
  if (!isPlural && !(isObject && isLast)) return {};
  return {{plainText(textOf(at, next))}, length};
}

Grammar::Repeat Grammar::findRepeat(int at) const {
  static const int doubled = meaning("doubled"), undo = meaning("undo"), says = meaning("says");
  const int size = int(words_.size());
  const Word& first = words_[at];
  if (first.kind == Word::Kind::Break) return {};
  const bool isQuoted = first.kind == Word::Kind::Quoted;
  const QString text = isQuoted ? plainText(first.text) : first.key;
  const QString twice = text + u' ' + text;
  if (holdsRepeat(first)) return {first.text, 1};
  // In "and and mute Bob" the doubled word is a slip in the request itself, which the action
  // behind it shows.
  const bool isSlip = at + 2 < size && first.is("and") && doesSomething(at + 2);  // "... and and mute Bob"
  if (!isQuoted && at + 1 < size && words_[at + 1].key == text && length(at, undo) == 0 && !isSlip)
    return isExample(at + 2) ? Repeat{} : Repeat{twice, 2};
  // Only a small word is said again just where it is: "damn" may come up twice.
  const auto isSmall = [&](int place) {
    static const QStringList small = {"i",   "and", "the", "a",  "an",   "to",   "we",
                                      "you", "he",  "she", "it", "they", "that", "so",
                                      "but", "or",  "of",  "in", "my",   "on",   "for"};
    // Places past the end and breaks are no small words, so callers needn't check the range first.
    if (place >= size || words_[place].kind == Word::Kind::Break) return false;
    const bool isPlain = words_[place].kind == Word::Kind::Plain;
    return small.contains(isPlain ? words_[place].key : plainText(words_[place].text));
  };
  // "The double I", "the second and in “and and you wait”"
  const bool isOne = isAny(first, {"one", "a", "an", "second", "extra", "other"});
  // The place of the word said twice: behind "double", or else behind "one", "second" and the
  // like. If neither is here, it stays at this word and the part below is skipped.
  int named = at + std::max(length(at, doubled), int(isOne));
  if (named > at && named < size) {
    while (named + 1 < size && isOneOf(words_[named], "extra additional superfluous spare surplus unneeded"))
      ++named;
    if (named < size && words_[named].is("word")) ++named;
    // "A" directly before a word doesn't introduce a repeat; it needs "a double" or "an extra" for
    // that.
    const bool isIntroduced = at == 0 || !isOne || !isAny(first, {"a", "an"}) || named > at + 1;
    int place = named + 1;
    while (place < size && isAny(words_[place], {"too", "many", "of", "them"})) ++place;
    // In "second and in “and and you wait”" named is 1, place 2, and the quote at 3 holds the
    // repeat. Its whole text is returned, so the place can be found by it, with a length of 2 + 2
    // - 0 = 4.
    if (isSmall(named) && place + 1 < size && isAny(words_[place], {"in", "from", "of"}) &&
        holdsRepeat(words_[place + 1]))
      return {words_[place + 1].text, place + 2 - at};
    // In "one “I” too many" named is 1 and place stops at 4. That is past 3, and the word at 3 is
    // "many".
    const bool isTooMuch = (place > named + 2 && words_[named + 2].is("many")) ||  // "one “I” too many"
                           isOneOf(words_[named - 1], "extra additional superfluous spare surplus unneeded");
    if (isSmall(named) && isTooMuch) {
      const Word& again = words_[named];
      const QString said = again.kind == Word::Kind::Quoted ? plainText(again.text) : again.key;
      return {said + u' ' + said, place - at};
    }
    if (length(at, doubled) > 0 && isIntroduced && named < size) {
      // "The doubled I I" shows the repeat itself. The inner result is used, and its length then
      // counts from "doubled".
      if (const Repeat inner = findRepeat(named); inner.length > 0)
        return {inner.text, named + inner.length - at};
      // Outside quotes the word needs "the" or the like before "double", and has to be a small
      // one. "Double the volume" is thus no repeat.
      const bool isObject = at > 0 && isAny(words_[at - 1], {"the", "that", "this", "a", "his", "her", "my"});
      const QString again = words_[named].kind == Word::Kind::Quoted ? plainText(words_[named].text)
                            : isObject && isSmall(named)             ? words_[named].key
                                                                     : QString();
      if (!again.isEmpty()) return {again + u' ' + again, named + 1 - at};
    }
  }
  // "Two “and”s in a row"
  constexpr SmallWords inRow = "in a row there right next to each one after the other behind directly";
  // At least two words have to tell that they follow each other, since next has to pass at + 3.
  // "Two ands in a row" gets from 2 to 5.
  if (isAny(first, {"two", "2"}) && at + 1 < size && words_[at + 1].isPlural && isSmall(at + 1)) {
    int next = at + 2;
    while (next < size && isOneOf(words_[next], inRow)) ++next;
    const Word& again = words_[at + 1];
    const QString said = again.kind == Word::Kind::Quoted ? plainText(again.text) : again.key;
    if (next > at + 3) return {said + u' ' + said, next - at};
  }
  // The forms below have the repeated word first or alone, and so hold only for small words.
  if (!isSmall(at)) return {};
  // "He repeats and"
  const bool isLast = at + 1 == size || words_[at + 1].kind == Word::Kind::Break;
  // Behind the verb and at the end of its clause, "and" joins nothing and must be the word that is
  // repeated.
  if (isLast && at > 0 && isAny(words_[at - 1], {"repeats", "repeated", "doubles", "doubled"}))
    return {twice, 1};
  // "The word I is doubled", "he says and two times"
  int next = at + 1;
  while (next < size && isAny(words_[next], {"is", "was", "there", "in", "it", "said", "comes", "gets"}))
    ++next;
  // Something has to show that the word is talked about and not just used: a verb or "is" behind
  // it, quotes, or "says" or "word" before it.
  const bool isIntroduced =
      next > at + 1 || isQuoted || (at > 0 && (length(at - 1, says) > 0 || words_[at - 1].is("word")));
  if (!isIntroduced || next >= size) return {};
  if (isAny(words_[next], {"twice", "double", "doubled", "repeated", "duplicated"}))
    return {twice, next + 1 - at};
  if (next + 1 < size && isAny(words_[next], {"two", "2"}) && words_[next + 1].is("times"))
    return {twice, next + 2 - at};
  return {};
}

// Whether the words from this place on show that what came before was just an example: "etc", "and
// so on", "and such".
bool Grammar::isExample(int end) const {
  return end < words_.size() &&
         (words_[end].is("etc") || (end + 1 < words_.size() && words_[end].is("and") &&
                                    isAny(words_[end + 1], {"so", "such", "stuff", "similar"})));
}

// The number of words that tell of repeats without saying which word it is, as "words that come
// twice" does, or 0.
int Grammar::repeatedWords(int at) const {
  const int size = int(words_.size());
  if (at + 1 < size && !words_[at].key.isEmpty() && words_[at].key == words_[at + 1].key && isExample(at + 2))
    return 2;
  // "Where" may begin the description. In "where a word comes twice" noun gets to 2 and next over
  // "comes" to 4, so the length is 4 + 1 - 0 = 5.
  int noun = at;  // "... where a word comes twice"
  if (isAny(words_[at], {"where", "when", "whenever", "wherever"}))
    while (noun + 1 < size && isOneOf(words_[noun + 1], "a the some any same words word") &&
           !isAny(words_[noun], {"word", "words"}))
      ++noun;
  if (!isAny(words_[noun], {"word", "words", "something", "things"})) return 0;
  int next = noun + 1;
  if (const auto who = std::ranges::find(persons_, next, &Person::begin); who != persons_.end())
    next = who->end;  // "the words Bob repeats by mistake"
  // In "words Bob repeats by mistake" next stands behind Bob, at 2, and the length is 2 + 3 - 0 =
  // 5. Without "by mistake" the repeats might be meant, so it takes the three words.
  if (const bool isByMistake = next + 2 < size && isOneOf(words_[next], "repeats repeat doubles double") &&
                               words_[next + 1].is("by") && isAny(words_[next + 2], {"mistake", "accident"});
      isByMistake)
    return next + 3 - at;
  while (next < size &&
         isAny(words_[next],
               {"that",  "which", "is",           "are",   "was",   "were",   "get", "gets",   "that's",
                "thats", "got",   "come",         "comes", "there", "in",     "it",  "appear", "appears",
                "i",     "we",    "he",           "she",   "they",  "people", "say", "says",   "said",
                "are",   "been",  "accidentally", "just",  "have",  "has"}))
    ++next;
  const bool areTimes = next + 1 < size && isAny(words_[next], {"two", "2"}) && words_[next + 1].is("times");
  const bool isTwice =
      next < size && isAny(words_[next], {"twice", "double", "doubled", "repeated", "duplicated"});
  if (!areTimes && !isTwice) return 0;
  next += 1 + int(areTimes);
  const bool isInRow = next + 2 < size && isAny(words_[next], {"in", "after"}) &&  // "after each other"
                       isAny(words_[next + 2], {"row", "other"});
  // "In a row" and "after each other" belong to the description and are three words each.
  return next + 3 * int(isInRow) - at;
}

// Whether what follows "and" or "but" is still left out: "everything apart from Ann and Bob". It
// reads statements_, so it can be asked only once that is filled.
bool Grammar::continuesException(int joint) const {
  static const int apartFrom = meaning("apart from"), sparing = meaning("sparing");
  const int next = joint + 1;
  // Something done, stated or spared behind the joint begins a new request, and ends the
  // exception.
  if (!isOneOf(words_[joint], "and but") || next >= words_.size() || doesSomething(next) ||
      statements_[size_t(next)] || length(next, sparing) > 0 ||
      isOneOf(words_[next], "only just not leave keep"))
    return false;
  const bool isExcepting = words_[joint].is("but");
  // Searches backward for what made the exception, and no further than the last break. An action
  // on the way ends the search, because the words behind it are then what it acts on.
  for (int at = joint - 1; at >= 0 && words_[at].kind != Word::Kind::Break; --at) {
    const bool isAll = isOneOf(
        words_[at], "everything everyone everybody everywhere anything nothing nobody all every each");
    // "Everything but Ann": either the joint is that "but", or "but" follows directly on the word
    // for all, and "and" adds to it.
    if (isAll && (isExcepting || words_[at + 1].is("but"))) return true;
    if (!isExcepting && length(at, apartFrom) > 0) return true;
    if (doesSomething(at)) return false;
  }
  return false;
}

bool Grammar::isComposition(const QString& name) const {
  return std::ranges::any_of(compositionNames_,
                             [&](const QString& known) { return plainText(known) == plainText(name); });
}

// Within one name namesIn puts the whole before its parts, so the first stretch found here is the
// longer one. Gives 0 where no name begins.
int Grammar::compositionLength(int at) const {
  const auto name = std::ranges::find(compositions_, at, &Stretch::begin);
  return name == compositions_.end() ? 0 : name->end - name->begin;
}

bool Grammar::namesPlace(int at) const {
  static const int selection = meaning("selection"), edges = meaning("edges"), sentence = meaning("sentence");
  return length(at, selection) > 0 || length(at, edges) > 0 || length(at, sentence) > 0 ||
         boundaries_[size_t(at)];
}

// Callers hand over the place behind a preposition and its article, which may be past the end.
bool Grammar::isBoundaryNoun(int at) const {
  static const int selection = meaning("selection"), sentence = meaning("sentence");
  return at < words_.size() &&
         (namesSpeaker(at) || std::ranges::count(compositions_, at, &Stretch::begin) > 0 ||
          length(at, selection) > 0 || length(at, sentence) > 0 ||
          isAny(words_[at], {"part", "half", "section", "intro", "outro", "introduction", "beginning",
                             "middle", "end", "start", "question", "answer"}));
}

// Whether a place, a time or an amount begins here, so that what stood before it is complete. The
// constructor keeps the answer for each word.
bool Grammar::isBoundary(int at) const {
  static const int everywhere = meaning("everywhere");
  // A colon inside a key is taken as a boundary, as in a time like 1:30.
  if (length(at, everywhere) > 0 || isAny(words_[at], {"only"}) || words_[at].key.contains(u':')) return true;
  if (words_[at].is("with") && at + 1 < words_.size()) {  // "... the brick | with my volume at 100"
    static const int playerVolume = meaning("player volume"), speed = meaning("speed");
    // In "with my volume at 100", with "my volume" two words long, joint is 0 + 1 + 2 = 3, and the
    // number has to be at 4. Any other "with" is no boundary.
    const int level = std::max(length(at + 1, playerVolume), length(at + 1, speed)), joint = at + 1 + level;
    return level > 0 && joint + 1 < words_.size() && isAny(words_[joint], {"at", "to", "on"}) &&
           numberAt(words_, joint + 1);
  }
  if (!isAny(words_[at],
             {"in", "at", "during", "within", "from", "by", "for", "until", "after", "before", "over"}))
    return false;
  // Steps over the article, so that "in the first minute" is judged by "first".
  int next = at + 1;
  while (next < words_.size() && isAny(words_[next], {"the", "about", "around", "another"})) ++next;
  if (durationAt(words_, next) || percentAt(words_, next) || decibelsAt(words_, next)) return true;
  // Only these five go with a place. "For" or "over" before a noun like "question" usually tells
  // of something else, and needs an amount to count.
  if (isAny(words_[at], {"in", "at", "during", "within", "from"}) && isBoundaryNoun(next)) return true;
  static const std::vector<int> platforms =
      meanings({"Spotify", "Apple Podcasts", "SoundCloud", "Buzzsprout", "Libsyn", "Amazon Music",
                "YouTube Podcasts", "Acast", "Podbean"});
  if (words_[at].is("for") &&
      std::ranges::any_of(platforms, [&](int platform) { return length(next, platform) > 0; }))
    return true;
  // An ordinal counts with a unit of time or a part behind it, "in the first minute", but not with
  // any other noun.
  const auto place = ordinalAt(words_, next);
  return place && next + place->length < words_.size() &&
         (durationAt(words_, next + place->length) ||
          isAny(words_[next + place->length], {"second", "minute", "hour", "half", "part", "sentence"}));
}

// Cuts from the request as it was given, from the first word to the end of the last, with all that
// stood between them. The stretch has to hold at least one word.
QString Grammar::textOf(int begin, int end) const {
  const qsizetype start = words_[begin].begin;
  return request_.mid(start, words_[end - 1].end - start);
}

// The name as the user wrote it, capitals included. If the spelling of a word was guessed, the
// corrected keys are used, since the written form would match no speaker.
QString Grammar::nameOf(const Stretch& known) const {
  QString name = textOf(known.begin, known.end);
  const auto begin = words_.begin() + known.begin, end = words_.begin() + known.end;
  if (std::any_of(begin, end, [](const Word& word) { return word.isGuessed; })) {
    QStringList keys;
    for (auto word = begin; word != end; ++word) keys << word->key;
    name = keys.join(u' ');
  }
  name = withoutPossessive(name);
  // namesIn has marked the "s" without an apostrophe: "Bobs" becomes "Bob", while a name that ends
  // in "s" itself stays whole.
  return known.hasPlainS ? name.chopped(1) : name;
}

// Gathers persons from three sources: the speakers' names, words for someone unnamed, and numbers
// like "Speaker 3" or "the second voice". They may overlap and aren't sorted; personsIn sorts that
// out.
std::vector<Grammar::Person> Grammar::findPersons() const {
  static const int title = meaning("title");
  std::vector<Person> found;
  // Goes by the written text, so "Speaker 3s" counts as a possessive like "Speaker 3's".
  const auto isOwner = [&](int end) {  // "Speaker 3's"
    const Word& last = words_[end - 1];
    return request_.mid(last.begin, last.end - last.begin).endsWith(u's', Qt::CaseInsensitive);
  };
  for (const Stretch& one : speakers_) {
    const QString& last = words_[one.end - 1].key;
    found.push_back({{one.begin, one.end}, nameOf(one), one.hasPlainS || withoutPossessive(last) != last});
  }
  static const int unnamed = meaning("unnamed");
  for (int at = 0; at < words_.size(); ++at)  // "The stranger", where the others have names
    if (const int length = this->length(at, unnamed))
      found.push_back({{at, at + length}, QString::fromLatin1(kUnnamed), isOwner(at + length)});
  for (int at = 0; at + 1 < words_.size(); ++at) {
    if (words_[at].is("speaker")) {
      // Steps over "number" in "speaker number 3".
      const int digits = at + 1 + isAny(words_[at + 1], {"number", "no"});
      const auto number = numberAt(words_, digits);
      const bool isAmount = decibelsAt(words_, digits) || percentAt(words_, digits);  // "the speaker 3 dB up"
      // Only whole numbers name a speaker, so "speaker 2.5" names nobody.
      if (number && !isAmount && number->value == int(number->value))
        found.push_back({{at, digits + number->length},
                         QStringLiteral("Speaker %1").arg(int(number->value)),
                         isOwner(digits + number->length)});
    } else if (const auto place = ordinalAt(words_, at); place && place->value > 0) {
      // Ordinals of zero or less are ruled out above, as no speaker has such a number.
      const int noun = at + place->length;
      const QString key = noun < words_.size() ? withoutPossessive(words_[noun].key) : QString();
      // Here the noun is missing behind the ordinal, so an earlier word has to show that speakers
      // are counted. The place is held within the words, because the ordinal may be the last one.
      const bool isNamedBefore =  // "One speaker too many, the third is Bob"
          at > 0 && words_[at - 1].is("the") &&
          isOneOf(words_[std::min<int>(noun, int(words_.size()) - 1)], "is was") &&
          hasAny(words_.mid(0, at), "speaker speakers person persons people voices");
      if (isNamedBefore)
        found.push_back({{at, noun}, QStringLiteral("Speaker %1").arg(int(place->value)), false});
      else if (QStringList({"speaker", "voice", "person"}).contains(key) || length(noun, title) > 0)
        found.push_back(
            {{at, noun + 1}, QStringLiteral("Speaker %1").arg(int(place->value)), key != words_[noun].key});
    }
  }
  return found;
}

// Goes from left to right and takes the longest person at each place, then goes on behind it. "Ann
// Lee" thus gives one person and not a second one for "Lee".
std::vector<Grammar::Person> Grammar::personsIn(int begin, int end) const {
  std::vector<Person> found;
  while (begin < end) {
    const Person* longest = nullptr;
    for (const Person& person : persons_)
      if (person.begin == begin && person.end <= end && (longest == nullptr || person.end > longest->end))
        longest = &person;
    if (longest != nullptr) found.push_back(*longest);
    begin = longest != nullptr ? longest->end : begin + 1;
  }
  return found;
}

// Tells the "her" in "her ums" from the one in "mute her": only the first has a thing or a filler
// right behind it.
bool Grammar::ownsNext(int at) const {
  const int next = at + 1;
  return next < words_.size() && words_[at].is("her") &&
         (fillers_[size_t(next)].length > 0 || subjectIn(next, next + 1).meaning >= 0);
}

// The number of words of a role such as "my guest", with the word before it, or 0. Behind
// "without" the title may stand alone.
int Grammar::roleAt(int at) const {
  static const int title = meaning("title");
  const bool isBare =  // "Without interviewer", "no host"
      at > 0 && isOneOf(words_[at - 1], "no without minus") && length(at, title) > 0;
  if (isBare) return length(at, title);
  if (at + 1 >= words_.size() ||
      !isAny(words_[at], {"the", "my", "our", "that", "this", "his", "her", "their"}))
    return 0;
  // "The speaker 3" is a person with a number and no role. In "the speaker 3 dB up" the number is
  // an amount, so "the speaker" counts.
  const bool isSpeaker = isAny(words_[at + 1], {"speaker", "speaker's"}) &&
                         (!numberAt(words_, at + 2) || decibelsAt(words_, at + 2));
  const int length = std::max(this->length(at + 1, title), int(isSpeaker));
  // "My host Bob" tells the name, which is found as a person anyway. "The host" alone gives 1 + 1
  // = 2.
  return length > 0 && !namesSpeaker(at + 1 + length) ? 1 + length : 0;
}

// Tells whether the request is about what the user hears or what others will hear. Signs of both,
// or of neither, leave it open.
Hearer Grammar::findHearer() const {
  static const int ownEars = meaning("own ears"), otherEars = meaning("other ears"), music = meaning("music"),
                   noise = meaning("noise");
  bool isUser = false, areOthers = false;
  // "Not" counts directly before the phrase and with one word between them.
  const auto isDenied = [&](int at) {  // "Louder, but not in the file"
    return at > 1 && (words_[at - 1].is("not") || words_[at - 2].is("not"));
  };
  const auto isOfSound = [&](int at) {  // "The music in the cafe" is where the speakers are.
    return at > 0 && std::max(length(at - 1, music), length(at - 1, noise)) > 0;
  };
  for (int at = 0; at < words_.size(); ++at) {
    isUser |= length(at, ownEars) > 0 && !isDenied(at) && !isOfSound(at);
    areOthers |= length(at, otherEars) > 0 && !isDenied(at);
  }
  // Equal means both or none, and neither tells who is meant.
  return isUser == areOthers ? Hearer::Unknown : isUser ? Hearer::User : Hearer::Others;
}

QString Grammar::userName() const {
  for (const Stretch& name : speakers_) {
    const int before = name.begin - 1;
    const bool isSelf =
        before >= 0 &&
        (words_[before].is("i'm") || (before > 0 && words_[before].is("am") && words_[before - 1].is("i")));
    // There is a person for every name in speakers_, so the list can't be empty here.
    if (isSelf) return personsIn(name.begin, name.end).front().name;
  }
  return QStringLiteral("me");
}

// What a stretch is about: the thing, the words looked for, a limit, a version and a person. A
// meaning below 0 says that no thing is named.
Subject Grammar::subjectIn(int begin, int end) const {
  // "In the recording are many pauses", "we both stutter"
  static const int speakers = meaning("speakers"), comparison = meaning("comparison");
  Subject subject;
  // Persons and things in "next to Ann" are only there for comparison, so their words are marked
  // and left out below.
  std::vector<bool> isCompared(words_.size());
  for (int at = begin; at < end; ++at)
    if (const int length = this->length(at, comparison); length > 0 && at + length <= end)
      std::fill_n(isCompared.begin() + at, length, true);
  // A first find that isThing doesn't accept is kept only until a later word gives a better one:
  // in "we both stutter" the stutter counts more than the speakers.
  const auto isVague = [&] { return !isThing(subject.meaning); };
  static const MeaningSet anyThing(things());
  for (int at = begin; at < end && isVague(); ++at) {
    // One look at all the meanings of a word spares trying each thing in turn where none of them
    // can be there.
    if (isCompared[size_t(at)] || !anyThing.hasAny(meanings_[size_t(at)])) continue;
    for (const int thing : things())
      if (const int length = this->length(at, thing); isVague() && length > 0 && at + length <= end)
        subject.meaning = thing;
  }
  static const int filler = meaning("filler");
  // Gathers all fillers named, but only if no other thing has been found. Each one is stepped over
  // as a whole, and a word that is none moves the search on by one.
  for (int at = begin; at < end && (subject.meaning < 0 || subject.meaning == filler);) {
    const Fillers named = fillersAt(at, end);
    if (named.length > 0) subject.meaning = filler;
    subject.words += named.words;
    at += std::max(1, named.length);
  }
  static const int silence = meaning("silence"), over = meaning("over");
  // In "pauses over two seconds" "over" is at 1, so the duration is read at 2. With several limits
  // the last one counts.
  for (int at = begin; at < end && subject.meaning == silence; ++at)
    if (const int next = at + length(at, over); next > at && next < end)
      if (const auto limit = durationAt(words_, next)) subject.longerThan = limit->value;
  static const int repeats = meaning("repeats");
  // Collects the text of each repeat that lies wholly inside. The jump to its last word keeps "I
  // I" from being read again at the second "I".
  for (int at = begin; at < end && subject.meaning == repeats; ++at)
    if (const Repeat& again = repeats_[size_t(at)]; again.length > 0 && at + again.length <= end) {
      subject.words << again.text;
      at += again.length - 1;
    }
  // A version is looked for only where no thing is named. If several are, the last one stays.
  if (subject.meaning < 0)
    for (const Stretch& name : compositions_)
      if (name.begin >= begin && name.end <= end) subject.composition = nameOf(name);
  // A quoted version is found by its text as a whole, whatever the case of its letters.
  for (int at = begin; at < end && subject.meaning < 0; ++at)  // "“Draft” looks unfinished"
    if (words_[at].kind == Word::Kind::Quoted &&
        compositionNames_.contains(words_[at].text, Qt::CaseInsensitive))
      subject.composition = words_[at].text;
  for (const Person& person : personsIn(begin, end)) {
    if (isCompared[size_t(person.begin)]) continue;
    // The first person is kept. The same name once more, or a part of it like "Ann" behind "Ann
    // Lee", changes nothing, but a different one makes the answer the speakers as a group.
    if (subject.speaker.isEmpty()) {
      subject.speaker = person.name;
    } else if (!subject.speaker.contains(person.name, Qt::CaseInsensitive)) {
      // "Ann is drowning out Bob": nobody knows who "her" is, but "them" are both.
      return {.meaning = subject.meaning < 0 ? speakers : subject.meaning};
    }
  }
  return subject;
}

// Whether a meaning is something to be done, as opposed to a thing, a place or a manner.
bool Grammar::isDoing(int meaning) {
  static const MeaningSet doing(
      meanings({"remove", "ban", "mute", "raise", "reduce", "fix", "separate", "shorten", "trim", "enhance",
                "export", "off", "on", "apply", "reject", "undo", "replace", "move"}));
  return doing.has(meaning);
}

// The number of words of the longest action that begins here, or 0.
int Grammar::doingLength(int at) const {
  int longest = 0;
  // These can have such a meaning on their own, but usually belong to a verb: the "down" in "turn
  // it down" doesn't begin a new action.
  if (isAny(words_[at], {"on", "off", "up", "down", "out", "away", "more", "less"})) return 0;
  for (const Lexicon::Found& found : meanings_[size_t(at)])
    if (isDoing(found.meaning)) longest = std::max(longest, found.length);
  return longest;
}
