/*
 * Reads a request word by word and notes, for each place, what could make it a correction of a
 * text or a name: the traits of the word, a speaker that begins there, a manner and a verb phrase.
 * The constructor does this in passes over all words, because finding a verb looks ahead at the
 * traits, speakers and manners of later places. Phrases that can vary come from the grammar's
 * meanings, single words from the lists here. At the end, one flag tells whether a correction is
 * possible at all.
 */
#include "backend/assistant/language/requests/correction_words.h"

#include <QHash>

#include "backend/assistant/language/grammar/hearing.h"

namespace {

// The first limits the names that speakerIn() accepts and speakerAt() tries, the second how far
// ahead speakerAt() lets the grammar look for a person.
constexpr int kLongestName = 3, kLongestPerson = 7;  // in words

/// What a text may be called
constexpr SmallWords kKinds =
    "text transcript spelling typo name names label labels tag tags word words year title error "
    "mistake number date code line lines speaker speakers audio city town place sponsor script "
    "captions caption subtitles subtitle transcription wording season country";
/// What else people say around a text or a name that they put right
constexpr char kAround[] =
    "a an the these those hers i've we've you've you're he'd she'd they've us who's who'd can't cannot "
    "couldn't wouldn't might may wants like likes love loves prefer prefers lets makes made gets got "
    "puts give gives take takes uses go goes come comes came turn turns turned change changes changed "
    "swap replace replaced correct corrected fix adjust mend amend update exchange substitute "
    "overwrite types typing reading print prints printed shows shown appear appears speaking spoke "
    "tell tells told talk talks talking ask hears listen listened listening sound sounds sounded calls "
    "understand understood mishear misheard transcribe recognise recognised recognize recognized "
    "misread remember remembers know knows think thinks look looks find shorten shortened abbreviate "
    "abbreviated dub texts page paper screen typos mistakes errors letter letters hyphen comma "
    "apostrophe wrong incorrect right true actual definitely clearly obviously certainly instead into "
    "for with of over and but than no nor here where when what which how why because though too well "
    "again both each every everywhere all one ones time times once still already please thanks "
    "somebody someone anybody nobody everybody everyone people listener listeners reader readers "
    "audience man woman lady guy guest host voices episode recording podcast programme program app "
    "software computer machine discount promo promotion street company brand surname family thing "
    "stuff kind sort sentence phrase expression joke remark question answer better best nicer clearer "
    "closer fits fit fitting match matches enough long short up off same other another different old "
    "new first last sure fine ok okay hello hey hi yes yeah oh sorry ears mouth ear mind very much bit "
    "little s apologising apologizing apologised apologized laughing plain alias display displayed "
    "differently identity seeing exist exists hand handed persons joking chiming mixed confused many "
    "everything wish wishes wished contract nickname initials unprofessional anonymise anonymize "
    "pseudonym privacy reasons less curse curses cursing swear swears swearing above below next beside "
    "under mr mrs ms miss mister married divorced credit credited attribute attributed assign belong "
    "end beginning start middle front add adds there's theres what's save saves help if helps e eg "
    "before after behind see sees seen often frequently";

// Maps a word to the union of its traits. A word may stand in several lists: "isn't" both negates
// and is a form of "is", and "her" is a person as well as slight. Code that tests for equality
// with Slight therefore passes over "her".
const QHash<QString, unsigned>& traits() {
  using enum CorrectionWords::Trait;
  static const QHash<QString, unsigned> traits = [] {
    QHash<QString, unsigned> traits;
    const auto add = [&](unsigned trait, const char* words) {
      // A new word starts at 0, so each list adds its bit to what earlier ones gave. The split is
      // at single spaces: adjoining literals need a space between them, or two words fuse into one
      // that is never found.
      for (const QString& word : QString::fromLatin1(words).split(u' ')) traits[word] |= trait;
    };
    add(Negates, "not never isn't wasn't aren't weren't didn't doesn't don't shouldn't ain't");
    add(Is,
        "is are am was were be been being it's its that's he's she's they're i'm we're isn't wasn't aren't "
        "weren't called named spelled spelt means meant mean belongs become becomes -> =>");
    add(Says,
        "say says said saying spoken speak speaks pronounce pronounces pronounced asked asks mention "
        "mentions mentioned");
    add(Writes,
        "stands wrote written writes reads read transcribed typed spells spelled spelt labelled labeled "
        "tagged listed marked filed");
    add(Puts, "write put use type spell call show");
    add(IsDue, "should should've must supposed ought need needs needed shall want wanted become -> =>");
    add(Lets, "make let have get hear can could so would i'd");
    add(Person,
        "i you he she it we they him her them me it's its that's he's she's they're i'm we're who voice "
        "person "
        "itself himself herself themselves");
    add(Names, "name label tag called named call -> =>");
    add(Leads, "from in at on by as");
    add(Slight,
        "heard to do does did has have had will would really actually just now always simply also only "
        "rather "
        "down there some then own full real proper that this my his her your their our fact afterwards "
        "correctly "
        "properly out");
    return traits;
  }();
  return traits;
}

}  // namespace

bool CorrectionWords::isMistake(const Word& word) {
  return isAny(word, {"typo", "mistake", "error", "spelling"});
}

// Works on a copy, because the key is changed for the comparison.
bool CorrectionWords::isKindOfText(const Word& word) {
  Word noun = word;
  noun.key = withoutPossessive(word.key);  // "The sponsor's is wrong"
  return isOneOf(noun, kKinds);
}

// Tells whether a word belongs to the talk around a correction rather than to the text itself. The
// set includes the keys of traits(), so a word added to a trait counts here too. Unlike in
// isKindOfText(), a possessive ending is not taken off first.
bool CorrectionWords::isAround(const Word& word) {
  static const QSet<QString> around = [] {
    const QStringList known =
        traits().keys() + QString(kKinds.text()).split(u' ') + QString::fromLatin1(kAround).split(u' ');
    return QSet<QString>(known.begin(), known.end());
  }();
  return around.contains(word.key);
}

CorrectionWords::CorrectionWords(const Grammar& grammar, const KnownRecording& recording)
    : grammar_(grammar), words_(grammar.words()), speakers_(recording.speakers), places_(words_.size()) {
  const int size = int(words_.size());
  // Each pass ends before the next begins: findManner() reads the traits of later words, and
  // findVerb() also needs their speakers and manners. Merged into one loop, they would see places
  // not yet filled.
  for (int at = 0; at < size; ++at) places_[size_t(at)].traits = traitsOf(at);
  for (int at = 0; at < size; ++at) places_[size_t(at)].speaker = speakerAt(at);
  for (int at = 0; at < size; ++at) findManner(at);
  for (int at = 0; at < size; ++at) places_[size_t(at)].verb = findVerb(at);
  // A manner such as "everywhere" isn't enough by itself; there must be a verb somewhere, or a
  // word that is spelled out.
  mayCorrect_ = std::ranges::any_of(
      places_, [](const Place& place) { return place.verb || place.manner == Manner::Spelled; });
}

// Quotations and breaks have no traits, as their words are not the speaker's own grammar.
unsigned CorrectionWords::traitsOf(int at) const {
  const Word& word = words_[at];
  if (word.kind != Word::Kind::Plain) return 0;
  if (word.text == u"=") return Is | Names;
  const bool isFirst = at == 0 || words_[at - 1].kind == Word::Kind::Break;
  const bool isTitled = word.initial().isUpper() && word.text.size() > 1 && !word.key.startsWith(u"i'");
  return !isFirst && isTitled ? 0 : traits().value(word.key);
}

// A quotation counts as one word, however much it holds, so its text is taken from that word.
// Other spans are read through the grammar.
QString CorrectionWords::textOf(Span text) const {
  const bool isQuoted = text.size() == 1 && words_[text.begin].kind == Word::Kind::Quoted;
  return isQuoted ? words_[text.begin].text : grammar_.textOf(text.begin, text.end);
}

// Gives the span of a speaker that begins exactly at `at`, or an empty one. Numbers and ordinals
// are tried before names, so that "Speaker 2" is taken as a whole with its number.
Span CorrectionWords::speakerAt(int at) const {
  const int size = int(words_.size());
  if (words_[at].is("speaker") && at + 1 < size)
    if (const auto number = numberAt(words_, at + 1)) return {at, at + 1 + number->length};
  // The article belongs to the span: for "the second speaker" at 0, the ordinal is looked for at
  // 1, the noun is at 2 and the result is 0 to 3.
  const int place = at + int(words_[at].is("the"));
  if (const auto ordinal = ordinalAt(words_, place); ordinal && place + ordinal->length < size)
    if (const int noun = place + ordinal->length; isAny(words_[noun], {"speaker", "voice", "person"}))
      return {at, noun + 1};
  const auto persons = grammar_.personsIn(at, std::min(size, at + kLongestPerson));
  // A person found further on in the window is ignored here, since that place gets its own call.
  if (!grammar_.namesSpeaker(at))  // "The nameless one"
    return !persons.empty() && persons[0].begin == at ? Span(persons[0]) : Span{};
  // Grows the name while the longer span still means a speaker. With "Anna Lopez" known, "Anna
  // Lopez says" grows to two words, fails with the third and stays at 0 to 2. The first failure
  // ends the search.
  int end = at + 1;
  while (end < size && end - at < kLongestName && words_[end].kind != Word::Kind::Break &&
         !speakerIn({at, end + 1}).isEmpty())
    ++end;
  return {at, end};
}

// Gives the speaker's name as the recording has it, "Speaker N" for a number or an ordinal, or an
// empty text if the span as a whole is no speaker. A number isn't compared with the list of
// speakers, so the result may be one that isn't there.
QString CorrectionWords::speakerIn(Span text) const {
  if (text.isEmpty()) return {};
  if (const auto persons = grammar_.personsIn(text.begin, text.end);
      persons.size() == 1 && persons[0].size() == text.size() &&
      (persons[0].name.startsWith(u"Speaker ") || persons[0].name == QLatin1String(kUnnamed)))
    return persons[0].name;
  while (text.size() > 1 && isAny(words_[text.begin], {"some", "the", "my", "our"})) ++text.begin;
  // An empty span was turned away above, and the loop leaves at least one word, so what matters
  // here is the upper limit.
  if (text.isEmpty() || text.size() > kLongestName) return {};
  const auto numbered = [](double number) { return QStringLiteral("Speaker %1").arg(int(number)); };
  // The number must reach the end of the span: "speaker 2" has 1 + 1 words and fits, "speaker 2
  // says" has one too many.
  if (text.size() > 1 && words_[text.begin].is("speaker"))
    if (const auto number = numberAt(words_, text.begin + 1); number && text.size() == 1 + number->length)
      return numbered(number->value);
  // An ordinal whose value isn't above zero gives no number, and the search goes on with the
  // names.
  if (text.size() == 2 && isAny(words_[text.begin + 1], {"speaker", "voice", "person"}))
    if (const auto ordinal = ordinalAt(words_, text.begin); ordinal && ordinal->value > 0)
      return numbered(ordinal->value);
  const QString said = plainText(textOf(text));
  if (text.size() == 1 && said.startsWith(u"speaker "))  // in quotation marks
    if (const auto number = numberAt(wordsOf(said), 1)) return numbered(number->value);
  // The first match wins: if two speakers share a first name, that name alone means the one listed
  // earlier.
  for (const QString& name : speakers_) {
    const QString plain = plainText(name);
    // Also accepts a name with an "s" or "'s" behind it, as in "Anna's".
    const auto is = [&](const QString& one) {
      return one == said || one + u's' == said || one + QStringLiteral("'s") == said;
    };
    if (is(plain)) return name;
    // One part of a longer name is enough. Names like "Speaker 1" are kept out, or the bare word
    // "speaker" would match the first of them.
    if (!plain.startsWith(u"speaker ") && std::ranges::any_of(plain.split(u' '), is)) return name;
  }
  return {};
}

// Collects the longest run of words from `at` that can act as the verb of a correction, adding up
// their traits; `end` is where the text or name would begin. Each round of the loop either moves
// `end` on or leaves it. The special phrases come before the single words, since their parts have
// traits of their own or none.
std::optional<CorrectionWords::Verb> CorrectionWords::findVerb(int at) const {
  static const int notSaid = meaning("not said"), insteadOf = meaning("instead of"),
                   itSays = meaning("it says"), surname = meaning("surname"), replace = meaning("replace");
  const int size = int(words_.size());
  Verb verb = {.end = at};
  while (verb.end < size) {
    const int next = verb.end;
    const Place& place = places_[size_t(next)];
    // A manner behind the start ends the verb, so that it can be read by itself. A manner of one
    // word does so only if that word has no traits that could carry the verb on.
    if (next > at && (place.length > 1 || (place.length == 1 && place.traits == 0))) break;
    // Once something is said or put, the following words are probably the text, so several of the
    // steps below stop here instead of reading on.
    const bool isDone = (verb.traits & (Says | Puts)) != 0;
    if (const int length = std::max(grammar_.length(next, notSaid), grammar_.length(next, insteadOf))) {
      const bool isDegree =  // "not so long"
          next + length < size && isAny(words_[next + length], {"so", "too", "very", "as", "really"});
      if (isDone || isDegree) break;
      verb.traits |= Negates;
      verb.end += length;
      continue;
    }
    // Taken only as the first thing in the verb, and only when it has several words; a single word
    // gets its traits from the table below.
    if (const int length = grammar_.length(next, itSays); length > 1 && verb.traits == 0) {
      verb.traits |= Writes;
      verb.end += length;
      continue;
    }
    if (const int length = grammar_.length(next, surname)) {
      verb.traits |= Names | IsFamily;
      verb.end += length;
      continue;
    }
    // "Make that Porto", but not "make that person say"
    if (words_[next].is("make") && verb.end + 2 < size && isAny(words_[next + 1], {"it", "that", "this"}) &&
        (places_[size_t(next) + 2].traits & ~Slight) == 0 && !words_[next + 2].is("so")) {
      if (isDone) break;
      // With "make" at 0 and "that" at 1, `end` becomes 2, so the text begins at "Porto". The
      // check on the third word allows slight traits, as such a word may be the text too.
      verb.traits |= Puts;
      verb.end += 2;
      break;
    }
    // "..., please correct “Kitchen Radio”", "fix 2019, it was 2018", "same with Lisbon, that's Porto"
    const bool isSame =
        words_[next].is("same") && next + 1 < size && isAny(words_[next + 1], {"with", "for"});
    if (const int text = next + std::max(grammar_.length(next, replace), 2 * int(isSame));
        verb.traits == 0 && (place.traits & Puts) == 0 && text > next && text < size &&
        (places_[size_t(text)].traits & Is) == 0 && isRighted(text)) {  // but not "the spelling is off"
      // The text behind such a verb is the wrong one, so the verb counts as a negation: in "fix
      // 2019, it was 2018" it ends before 2019, and the right year is left to the second verb.
      verb.traits = Negates;
      verb.end = text;
      break;
    }
    // "The typo in ...", "correct the spelling of ...", "the typo Flower Power"
    if (isMistake(words_[next]) && next + 2 < size) {
      // After "in" or "of" the wrong text follows behind that word, so both are consumed. Without
      // them, a quotation or a capital must show that the next word is the wrong text itself.
      const bool isIntroduced = isAny(words_[next + 1], {"in", "of"});
      const bool isNamed =
          words_[next + 1].kind == Word::Kind::Quoted ||
          (words_[next + 1].kind == Word::Kind::Plain && words_[next + 1].initial().isUpper());
      if (verb.traits != 0 || (!isIntroduced && !isNamed)) break;
      verb.traits |= Negates;
      verb.end += 1 + int(isIntroduced);
      continue;
    }
    if (const Span name = places_[size_t(next)].speaker; !name.isEmpty() && name.end < size) {
      // Skips slight words to see what the speaker does: in "Anna really says" it stops at "says".
      // It stays inside the words, so that the tests below can read the place.
      int behind = name.end;
      while (behind + 1 < size && places_[size_t(behind)].traits == Slight) ++behind;
      const bool isSubject =
          grammar_.length(behind, surname) > 0 || words_[behind].is("voice") ||
          (places_[size_t(behind)].traits & (Is | Says | Writes | IsDue | Names | Lets)) != 0;
      // A name that isn't a subject is more likely the text, and so is one behind "is" or "not":
      // in "it's not Anna" the verb has to end before the name.
      if (!isSubject || (verb.traits & (Is | Negates)) != 0) break;
      verb.who = name;
      verb.end = name.end;
      continue;
    }
    const bool isWish = words_[next].is("like") && (verb.traits & Lets) != 0;  // "I'd like him to say"
    // "Like" has no trait of its own and would end the verb; as a slight word it lets the reading
    // go on to "him to say".
    const unsigned traits = isWish ? unsigned(Slight) : place.traits;
    if (traits == 0) break;
    const bool isLast = next + 1 == size || words_[next + 1].kind == Word::Kind::Break;
    const bool isManner = next > at && isAny(words_[next - 1], {"it", "that"});  // "Make her say it properly"
    if (isDone && isLast && !isManner &&
        isAny(words_[next], {"actually", "really", "simply", "always", "properly"}))
      break;  // "Make him say “actually”"
    // Behind the finished verb only small connecting words may follow, as in "put it in". A second
    // verb such as "write" is taken as the beginning of the text.
    if (isDone && (traits & (Slight | Leads | Is | Lets)) == 0 && !isAny(words_[next], {"it", "that"})) break;
    if ((traits & Says) != 0) verb.isHeard = sayerAt(grammar_, next).has_value();
    if (words_[next].is("have") && (verb.traits & IsDue) != 0 && at > 0 &&
        isAny(words_[at - 1], {"text", "transcript"}))
      verb.traits |= Writes;  // "The transcript should have “sour dough”"
    verb.traits |= traits;
    ++verb.end;
  }
  // Small words alone are no verb: at least one of the traits in kVerbs must have been collected.
  return (verb.traits & kVerbs) != 0 ? std::optional(verb) : std::nullopt;
}

// Tells whether the words at `text` are a wrong text that stands alone or has its correction
// behind it, rather than the first half of "replace X with Y".
bool CorrectionWords::isRighted(int text) const {
  constexpr int kLongest = 4;  // in words
  const int size = int(words_.size());
  // The quotation marks show where the text ends, so nothing needs to follow. Only a word like
  // "with" or "to" behind it makes this an ordinary replacement.
  if (words_[text].kind == Word::Kind::Quoted)
    return text + 1 == size || !isAny(words_[text + 1], {"to", "with", "by", "into", "as", "for"});
  int end = text;
  while (end < size && words_[end].kind == Word::Kind::Plain) {
    if (isAny(words_[end], {"to", "with", "by", "into", "as", "for"})) return false;
    ++end;
  }
  // Without quotation marks the end is uncertain, so more is asked: one to four plain words, then
  // something that isn't plain, such as a comma, then "it's" or "it was". In "fix 2019, it was
  // 2018", `text` is 1 and `end` 2, and "it was" stands at 3 and 4.
  return end > text && end - text <= kLongest && end + 2 < size &&
         (isAny(words_[end + 1], {"it's", "its", "that's"}) ||
          (isAny(words_[end + 1], {"it", "that"}) &&
           isAny(words_[end + 2], {"is", "was", "should", "must"})));
}

void CorrectionWords::findManner(int at) {
  static const std::pair<Manner, int> manners[] = {{Manner::Heard, meaning("voice")},
                                                   {Manner::Written, meaning("in writing")},
                                                   {Manner::First, meaning("only first")},
                                                   {Manner::Last, meaning("only last")},
                                                   {Manner::Everywhere, meaning("everywhere")}};
  Place& place = places_[size_t(at)];
  const auto offer = [&](Manner manner, int length) {
    // The longest phrase wins and a tie keeps the earlier offer. The manner has to be set before
    // the length, which would otherwise already be raised when it is compared.
    if (length > place.length) place.manner = manner;
    place.length = std::max(place.length, length);
  };
  offer(Manner::Asked, findAsking(at));
  for (const auto& [manner, phrase] : manners) offer(manner, grammar_.length(at, phrase));
  const auto spelling = spellingAt(words_, at, int(words_.size()));
  // Leaves `spelling` unset unless it beats the other manners, so that it is there exactly when
  // the manner is Spelled.
  if (!spelling || spelling->length <= place.length) return;
  offer(Manner::Spelled, spelling->length);
  place.spelling = spelling;
}

// Gives the length of a request to put something right that doesn't say what the right text is, or
// 0. "Please correct his name everywhere" gives 4: the courtesy, the verb and the two words of the
// noun, while "everywhere" is left as a manner of its own. "Correct his name to Anna" gives 0,
// because the text follows.
int CorrectionWords::findAsking(int at) const {
  static const int courtesy = meaning("courtesy"), requesting = meaning("requesting"),
                   replace = meaning("replace"), write = meaning("write down"), rename = meaning("rename");
  if (at > 0 && isAny(words_[at - 1], {"not", "don't", "never"})) return 0;  // "Don't rename him"
  const int size = int(words_.size());
  int next = at;
  // Passes over a run of the listed words and tells how many there were; `take` below accepts one
  // at most. Both move `next`, so a caller that fails later has to put it back.
  const auto skip = [&](std::initializer_list<const char*> keys) {
    const int from = next;
    while (next < size && isAny(words_[next], keys)) ++next;
    return next - from;
  };
  const auto take = [&](std::initializer_list<const char*> keys) {
    const bool isThere = next < size && isAny(words_[next], keys);
    next += int(isThere);
    return isThere;
  };
  const auto takeNoun = [&] {
    const int from = next;
    const int known = skip({"the", "my", "his", "her", "their", "our", "this", "that", "every", "all", "of"});
    const int describing = skip({"right", "correct", "proper", "new", "real", "actual"});
    // An unknown noun is accepted when both a word like "his" and one like "real" stand before it.
    // After "his" alone it could just as well be the text.
    const bool isOther = known > 0 && describing > 0 && next < size && words_[next].kind == Word::Kind::Plain;
    const bool isEach = known > 0 && next < size && isAny(words_[next], {"one", "ones"});  // "every one"
    if (next < size && (isEach || isKindOfText(words_[next]) || isOther)) {
      ++next;
      next += int(next < size && isAny(words_[next], {"name", "label", "tag"}));  // "the speaker name"
      return true;
    }
    next = from;
    return false;
  };
  // Steps over polite openings one after another, until nothing matches. It halts at "do", which
  // is one of the verbs below and must not be swallowed by a courtesy.
  for (int length = 1; length > 0 && next < size && !words_[next].is("do"); next += length)
    length = std::max({grammar_.length(next, courtesy), grammar_.length(next, requesting),
                       int(isAny(words_[next], {"just", "only", "simply", "then", "so"}))});
  if (next >= size || words_[next].is("turn")) return 0;  // "Turn him down"
  const int who = next;                                   // "He'd like to | see it in full next to his lines"
  const bool isWish = skip({"he", "she", "they", "he'd", "she'd", "they'd"}) > 0 &&
                      skip({"would", "like", "likes", "want", "wants"}) > 0 && take({"to"}) && next < size &&
                      isAny(words_[next], {"see", "have", "read"});
  // The attempt may have moved `next` part of the way, so it goes back to where the wish would
  // have begun.
  if (!isWish) next = who;
  int verb = int(isWish || isAny(words_[next], {"do", "use", "adjust", "adapt", "fix", "correct", "repair",
                                                "set", "sort"}));
  // The longest wording wins, so that a verb phrase which includes its noun is taken whole.
  for (const int doing : {replace, write, rename}) verb = std::max(verb, grammar_.length(next, doing));
  if (verb == 0) return 0;
  const bool hasNoun = verb > 1 && isKindOfText(words_[next + verb - 1]);  // "correct the spelling"
  next += verb;
  const auto takePlace = [&] {
    const int from = next;
    if (skip({"on", "in", "at", "for", "as", "to", "of", "next", "beside"}) > 0 && takeNoun()) return true;
    next = from;
    return false;
  };
  // The order matters: in "fix that", takeNoun() tries "that" as the start of a noun, finds none
  // and goes back, and the last test takes it as the object. Without an object of some kind this
  // is no such request.
  if (!hasNoun && !takeNoun() && !takePlace() &&
      skip({"it", "that", "this", "them", "those", "him", "her", "all"}) == 0)
    return 0;
  static const int voice = meaning("voice"), writing = meaning("in writing"),
                   everywhere = meaning("everywhere");
  const auto isManner = [&] {
    return next < size &&
           grammar_.length(next, voice) + grammar_.length(next, writing) + grammar_.length(next, everywhere) >
               0;
  };
  // The conditions do the work: each success moves `next` on, so the loop ends. It stops before a
  // manner, which is to be noted at its own place.
  while (!isManner() &&
         (takePlace() || take({"in", "up", "there", "too", "right", "accordingly", "only", "full"}))) {
  }
  // Something that could be the right text still follows: a word like "to", a quotation, a verb of
  // saying, or a word without traits that isn't a courtesy. The end of the words, a break or a
  // manner completes the request.
  const bool goesOn =
      next < size && !isManner() && words_[next].kind != Word::Kind::Break &&
      (isAny(words_[next], {"to", "with", "by", "into", "of", "from", "as", "in", "for"}) ||
       words_[next].kind == Word::Kind::Quoted || (places_[size_t(next)].traits & Says) != 0 ||
       (places_[size_t(next)].traits == 0 && grammar_.length(next, courtesy) == 0));
  return goesOn ? 0 : next - at;
}
