/*
 * Decides from the words of a request whether a replaced text shall also be heard, or only
 * written, and whose voice is named for it. `Grammar::readVoices` goes first: it enters whole
 * phrases about the sound among the grammar's meanings, under "voice", or under "in writing" if
 * they are denied. `hearingIn` later walks a range of words, looks these phrases up by their
 * length and gathers them in one `Hearing`. Both rely on `sayerAt`, which tells a wish that
 * somebody say something from a mere report of it. `tellsOnlyOfHearing` builds on `hearingIn`,
 * while `partsTextFromSound` needs nothing but the words.
 */
#include "backend/assistant/language/grammar/hearing.h"

namespace {

constexpr SmallWords kSounds =
    "voice voices audio sound sounding spoken voiced aloud audible audibly speech "
    "itself blend dub dubbed mouth";
constexpr SmallWords kSaying = "say says saying said speak speaks pronounce hear hears heard sounds";
// `sayerAt` steps back over these to reach whoever shall speak, and one of them on the way is
// enough to make it a demand: "she has to say".
constexpr SmallWords kDue = "should must shall has have needs need ought supposed";
/// What else is said where somebody asks for the sound, from its first word on
constexpr SmallWords kBeginning =
    "come into and but so also please in with using use by as to not only just text both let "
    "make have get can could it it's he she they i i'd we you people everyone "
    "everybody listeners someone generate regenerate create redo fix change update "
    "adapt correct yes";
// These may stand within a phrase about the sound, but `readVoices` lets none begin with them,
// apart from "same" and "ai". That holds for a word in both lists, too, such as "correct".
constexpr SmallWords kBeside =
    "that then now like of for the a an his her their my our its them him me us one own same original new "
    "actual actually real really too well transcript writing written has should must need needs want wants "
    "would be if sure changed ai synthetic generated cloned computer machine thing included needed got "
    "right natural authentic seamless genuine correct as if recording fit fits match matches words word "
    "sentence around rest out loud he'd she'd "
    "they'd";

// The length of a name that begins exactly here, otherwise 0. A name that begins further on within
// these few words doesn't count.
int personAt(const Grammar& grammar, int at) {
  constexpr int kLongest = 4;  // in words
  const auto persons = grammar.personsIn(at, std::min(at + kLongest, int(grammar.words().size())));
  return !persons.empty() && persons[0].begin == at ? persons[0].end - at : 0;
}

/// How many words here belong to what is said of the sound
int lengthBeside(const Grammar& grammar, int at) {
  const Word& word = grammar.words()[at];
  // Names come first, so that one of several words is stepped over as a whole. Any other word that
  // fits counts as 1, and 0 ends the phrase.
  if (const int person = personAt(grammar, at)) return person;
  return isOneOf(word, kBeginning) || isOneOf(word, kBeside) || isOneOf(word, kSounds) ||
         isOneOf(word, kSaying);
}

/// "I want to hear", "so that people hear", but not "I hear"
bool wantsToHear(const Grammar& grammar, int verb) {
  constexpr int kFarthest = 5;  // in words
  const Words& words = grammar.words();
  if (!isOneOf(words[verb], "hear hears heard hearing")) return false;
  if (verb > 0 && words[verb - 1].is("still")) return false;  // what was said before
  // Goes back from the verb until a word of wishing turns up, and stops at a break or a quotation,
  // since a wish beyond it belongs to something else. "Can" and its like need a listener right
  // behind them: "so people can hear" passes through "so", "can people hear" through "can people".
  for (int at = verb - 1; at >= std::max(0, verb - kFarthest) && words[at].kind == Word::Kind::Plain; --at)
    if (isOneOf(words[at], "want wants like love need needs should must so let be rather prefer sure") ||
        (isOneOf(words[at], "can could may") && isOneOf(words[at + 1], "i we they people listeners")))
      return true;
  return false;
}

/// Whoever is named right before a word: "Bob", "my guest", "him"
struct Somebody {
  int begin;
  QString name;  ///< Empty for "him".
};

// Tries the surest reading first: a known name that ends right here, then a role such as "my
// guest", then the owner of a voice, then pronouns and machines, and at last an unknown name.
// `begin` matters as much as the name, because `isAskedOf` judges by the words before it.
std::optional<Somebody> somebodyBefore(const Grammar& grammar, int end) {
  const Words& words = grammar.words();
  for (const Grammar::Person& person : grammar.personsIn(0, end))
    if (person.end == end) return Somebody{person.begin, person.name};
  for (int role = std::max(0, end - 3); role < end; ++role)
    if (role + grammar.roleAt(role) == end) return Somebody{role, {}};
  // An article belongs to whoever is meant: in "make the computer say", `begin` is at "the", so
  // that "make" is what stands before it.
  const int last = end - 1, article = last - int(last > 0 && isOneOf(words[last - 1], "the this that"));
  if (last > 0 && words[last].is("voice")) {  // "Can | Ann's cloned voice say ...?"
    // In "Can Ann's cloned voice say", "voice" is word 3 and "cloned" is skipped, so `owner` is 1
    // and the person has to end at 2. Without an owner, "voice" is treated below as somebody
    // without a name.
    const int owner =
        last - 1 - int(last > 1 && isOneOf(words[last - 1], "cloned own synthetic ai generated"));
    for (const Grammar::Person& person : grammar.personsIn(0, last))
      if (person.end == owner + 1) return Somebody{person.begin, person.name};
  }
  if (isOneOf(words[last],
              "he she him her i me we us they them he'd she'd they'd voice audio ai computer "
              "machine person"))
    return Somebody{article, {}};
  // A name that the grammar doesn't know is accepted just by its capital letter, and therefore
  // only right behind a word like "let" or "make".
  const bool isStranger = last > 0 && words[last].kind == Word::Kind::Plain &&
                          words[last].initial().isUpper() && isOneOf(words[last - 1], "let make have get");
  return isStranger ? std::optional(Somebody{last, words[last].text}) : std::nullopt;
}

/// "Make | him", "I want that | he", "I'd love it if | he"
bool isAskedOf(const Words& words, int who) {
  // "Can we say" asks for leave to speak, not for another recording. With nothing before the
  // person, nothing can ask for it either.
  if (who == 0 || (isOneOf(words[who - 1], "can could") && isOneOf(words[who], "i we"))) return false;
  const Words before = words.mid(std::max(0, who - 4), who - std::max(0, who - 4));
  // "That" and "if" also introduce mere reports, so one of the four words before the person has to
  // tell of a wish.
  if (isOneOf(words[who - 1], "that if though"))  // "I want that he says ...", "as if he'd said ..."
    return hasAny(before, "want wants make so sure like love need as possible");
  return isOneOf(words[who - 1],
                 "let make have get can could want need like love so fake deepfake clone seem");
}

/// "Say it", "and speak it"
bool isOrder(const Grammar& grammar, int verb, int begin) {
  const Words& words = grammar.words();
  return isOneOf(words[verb], "say speak pronounce") &&
         (verb == begin || isOneOf(words[verb - 1], "and also but then to just please"));
}

/// "Not the audio", but not "not only the text"
bool isDenied(const Words& words) {
  for (int at = 0; at < words.size(); ++at)
    if (words[at].is("not") && !(at + 1 < words.size() && isOneOf(words[at + 1], "only just"))) return true;
  return false;
}

// Judges one candidate phrase of `readVoices`. The tests go from plain words for sound to verbs of
// speaking, which need more evidence.
bool asksForSound(const Grammar& grammar, int begin, int end) {
  const Words words = grammar.words().mid(begin, end - begin);
  if (isDenied(words)) return false;
  // A plain "not" has been turned away above, so what is left is "not only" or "not just" the
  // text, which includes the sound.
  if (hasAny(words, "not") && hasAny(words, "text transcript writing")) return true;
  // A single word like "voice" may be what is edited; alone, only these three tell how something
  // shall be done.
  if (hasAny(words, kSounds)) return words.size() > 1 || isOneOf(words[0], "spoken voiced audibly");
  if (hasAny(words, "recording") && hasAny(words, "also too")) return true;
  if (hasAny(words, "sound sounds") && hasAny(words, "so sure must should") &&
      hasAny(words, "right real natural authentic seamless genuine correct"))
    return true;  // "Fix it so that it sounds right"
  // A verb of speaking has to refer to the new text by one of these words, otherwise it may tell
  // of anything.
  if (!hasAny(words, "it that so them like")) return false;
  for (int verb = begin; verb < end; ++verb)
    if (sayerAt(grammar, verb) || wantsToHear(grammar, verb) || isOrder(grammar, verb, begin)) return true;
  return false;
}

/// Where "don't" or "not" stands before what is said of the sound: "don't | change her voice", "I don't want
/// him | to say it". -1 for nowhere.
int denialBefore(const Grammar& grammar, int at) {
  const Words& words = grammar.words();
  for (int before = at - 1; before >= 0; --before) {
    // "Not only" and "not just" deny nothing, so the search ends there without a find.
    if (isOneOf(words[before], "not don't doesn't never needn't shouldn't"))
      return isOneOf(words[before + 1], "only just") ? -1 : before;
    // A denial reaches no further than the words about the sound go on, and not across "and",
    // "but" or "so".
    if (lengthBeside(grammar, before) == 0 || isOneOf(words[before], "and but so")) return -1;
  }
  return -1;
}

}  // namespace

// Enters the longest fitting phrase for each word where one may begin. `reasons_` has to be filled
// before, as a phrase may end where a reason begins. Phrases that begin inside a longer one are
// entered as well; `hearingIn` steps over them by taking the length of the first.
void Grammar::readVoices() {
  static const int voice = meaning("voice"), writing = meaning("in writing"), joint = meaning("joint"),
                   closing = meaning("closing");
  const int size = int(words_.size());
  if (!hasAny(words_, kSounds) && !hasAny(words_, kSaying) && !hasAny(words_, "not recording")) return;
  const auto isEnd = [&](int at) {
    // The end of the request has to be tested first, since the other tests would read behind the
    // last word.
    return at == size || words_[at].kind == Word::Kind::Break || length(at, joint) > 0 ||
           length(at, closing) > 0 || reasons_[size_t(at)];
  };
  for (int at = 0; at < size; ++at) {
    const bool isManner = isOneOf(words_[at], "in with using use");  // "Use Bob's voice to say ..."
    int longest = 0;
    if (isOneOf(words_[at], kBeside) && !isOneOf(words_[at], "same ai"))
      continue;  // "with a new word in her voice"
    // Keeps on after a fitting end, because a longer phrase may fit, too. What says how it is done
    // may also end right behind "voice" or "audio", with more words following: "use Bob's voice to
    // say ...".
    for (int next = at; next < size;) {
      const int length = lengthBeside(*this, next);
      if (length == 0) break;
      next += length;
      if ((isEnd(next) || (isManner && isOneOf(words_[next - 1], "voice audio"))) &&
          asksForSound(*this, at, next))
        longest = next - at;
    }
    if (longest == 0) continue;
    int begin = denialBefore(*this, at);
    const bool isDenied = begin >= 0;
    while (begin > 0 && (isOneOf(words_[begin - 1], "i we he she they it") || namesSpeaker(begin - 1)))
      --begin;  // "He | doesn't have to say it"
    // A denied phrase is entered from its denial or subject on. With `begin` 3, `at` 5 and
    // `longest` 2 its length is 4, so that it covers the phrase itself, too.
    if (isDenied)
      meanings_[size_t(begin)].push_back({writing, at + longest - begin});
    else
      meanings_[size_t(at)].push_back({voice, longest});
  }
}

// The flags add up, but the first speaker named stays, so the order of the calls matters.
void Hearing::add(const Hearing& other) {
  isAsked |= other.isAsked;
  isSpared |= other.isSpared;
  isWritten |= other.isWritten;
  if (speaker.isEmpty()) speaker = other.speaker;
}

QString Hearing::inWords() const {
  return speaker.isEmpty() ? QStringLiteral(" in the same voice")
                           : QStringLiteral(" in %1's voice").arg(speaker);
}

std::optional<QString> sayerAt(const Grammar& grammar, int verb) {
  const Words& words = grammar.words();
  // These verbs often have nothing to do with the new text, so they count only with a quotation at
  // or behind them.
  const bool isOfSpeech =  // "Have Ann mention “flour”", but not "Bob should thank Ann"
      isOneOf(words[verb], "mention ask greet tell wish thank welcome") && verb > 0 &&
      !isOneOf(words[verb - 1], "i you we they") &&
      std::any_of(words.begin() + verb, words.end(),
                  [](const Word& word) { return word.kind == Word::Kind::Quoted; });
  if (!isOfSpeech && !isOneOf(words[verb], "say says said saying speak speaks pronounce"))
    return std::nullopt;
  // For "Bob should also say", `end` goes from 3 over "also" and "should" to 1, right behind
  // "Bob", and `isDue` is set on the way.
  int end = verb;  // Behind whoever says it: "Bob | should also say"
  bool isDue = false;
  while (end > 0 &&
         (isOneOf(words[end - 1], kDue) ||
          isOneOf(words[end - 1], "to be heard please actually really also just now too then instead re")))
    isDue |= isOneOf(words[--end], kDue);
  const auto somebody = end > 0 ? somebodyBefore(grammar, end) : std::nullopt;
  if (!somebody) return std::nullopt;
  const bool isAsked = isAskedOf(words, somebody->begin);
  const bool isPast = words[verb].is("said");  // "He should have said" tells what was right.
  // An empty string is an answer, too: somebody shall say it, but has no name here. Only `nullopt`
  // means that nobody is asked to.
  return isAsked || (isDue && !isPast) ? std::optional(somebody->name) : std::nullopt;
}

Hearing hearingIn(const Grammar& grammar, int begin, int end) {
  static const int voice = meaning("voice"), writing = meaning("in writing"), revoice = meaning("revoice");
  const Words& words = grammar.words();
  Hearing hearing;
  for (int at = begin; at < end;) {
    const int heard = grammar.length(at, voice), written = grammar.length(at, writing);
    // At least 1, so that the walk goes on where no phrase begins.
    const int length = std::max({heard, written, 1});
    auto sayer = sayerAt(grammar, at);
    if (sayer && denialBefore(grammar, at) >= 0) sayer.reset();
    const bool isObject =  // "Change the audio from brick to rock", "the spoken word"
        (isOneOf(words[at], "audio sound recording voice") && at + 1 < end && words[at + 1].is("from")) ||
        (words[at].is("audio") && at > 1 &&
         isOneOf(words[at - 2], "patch fix change adapt edit update correct") &&
         denialBefore(grammar, at) < 0) ||
        (words[at].is("spoken") && !(at > 0 && isOneOf(words[at - 1], "is was are were")));
    // The longer phrase wins, as a denial includes the words it denies: "don't change her voice"
    // is longer than what is in it. If both are equally long, it is heard.
    if (written > heard) {
      hearing.isWritten = true;
      hearing.isSpared |= hasAny(words.mid(at, length),
                                 "only just not don't doesn't never needn't shouldn't leave stay without");
    } else if (heard > 0 || sayer || grammar.length(at, revoice) > 0 || wantsToHear(grammar, at) ||
               isObject) {
      const auto persons = grammar.personsIn(at, at + length);
      // A name within the phrase goes before the sayer, who may be a mere "him" and so have no
      // name.
      hearing.add(
          {.isAsked = true, .speaker = persons.empty() ? sayer.value_or(QString()) : persons[0].name});
    }
    at += length;
  }
  return hearing;
}

bool tellsOnlyOfHearing(const Grammar& grammar, int begin, int end, const QStringList& texts) {
  static const int courtesy = meaning("courtesy"), exclaiming = meaning("exclaiming"),
                   correction = meaning("correction"), writing = meaning("in writing");
  const auto lengthOf = [&](int at) {
    const Word& word = grammar.words()[at];
    if (word.kind == Word::Kind::Break) return 1;
    // A replaced text may be repeated with or without quotation marks. Quoted, it is one word of
    // the grammar; otherwise it has one word more than it has spaces, so "old mill" takes 2.
    for (const QString& text : texts)
      if (const int length = int(text.count(u' ')) + 1, last = word.kind == Word::Kind::Quoted ? 1 : length;
          at + last <= end && plainText(grammar.textOf(at, at + last)) == plainText(text))
        return last;
    return std::max({lengthBeside(grammar, at), grammar.length(at, courtesy), grammar.length(at, exclaiming),
                     grammar.length(at, correction), grammar.length(at, writing)});
  };
  // A single word that belongs to none of these means that the request tells something else as
  // well.
  for (int at = begin; at < end; at += lengthOf(at))
    if (lengthOf(at) == 0) return false;
  return hearingIn(grammar, begin, end).isAsked;
}

bool partsTextFromSound(const Words& words) {
  constexpr SmallWords text = "text transcript transcription captions caption subtitles script writing",
                       sound = "audio sound soundtrack recording hear heard hearing audible audibly",
                       staying =
                           "keep leave stay stays remain remains still untouched unchanged alone "
                           "audible not don't doesn't shouldn't only just without";
  bool isOfText = false, isOfSound = false, stays = false;
  // Goes through the request clause by clause, parted by marks and by "but", "and" or "while". In
  // "Take the ums out of the text, but leave them in the audio", the first clause is of the text,
  // the second of the sound, and "leave" there sets `stays`.
  for (int begin = 0, end = 0; begin < words.size(); begin = end + 1) {
    for (end = begin; end < words.size() && words[end].kind != Word::Kind::Break &&
                      !(end > begin && isOneOf(words[end], "but and while"));
         ++end) {
    }
    const Words clause = words.mid(begin, end - begin);
    const bool hasText = hasAny(clause, text), hasSound = hasAny(clause, sound);
    // A clause that names both or neither doesn't set them apart, and its words of staying don't
    // count.
    if (hasText == hasSound) continue;
    (hasText ? isOfText : isOfSound) = true;
    stays |= hasAny(clause, staying);
  }
  return isOfText && isOfSound && stays;
}
