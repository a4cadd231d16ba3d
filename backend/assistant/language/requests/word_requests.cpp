/*
 * Turns what somebody says about the words and speakers of a recording into a Reading: steps for
 * named tools, a question, a refusal, or a Reading with fits false when the sentence is not meant
 * that way. wordRequests() hands out a table in which an example sentence stands beside its
 * patterns and a handler, and the handler gets the Match with the slots that a pattern filled.
 * Replacements run through replaceText, which lets keepWithin limit the step to a place; names run
 * through renameSpeaker, and words given to another person through setSpeaker. Handlers keep no
 * state of their own beyond constants, but they read the subject of the conversation from the
 * match, and some set a new one for the sentence that follows.
 */
#include "backend/assistant/language/requests/names.h"
#include "backend/assistant/language/requests/readings.h"
#include "backend/assistant/language/requests/request_families.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/language/words/texts.h"
#include "backend/speech/spoken_kinds.h"

using namespace readings;

namespace {

/// Whether a text that nobody has quoted may go on with something else: "summer makes no sense", "culture
/// please".
bool mayHoldMore(const QString& text, const QString& old) {
  // One word more than before is still plausible as a replacement, two are not. "Summer makes no
  // sense" for "winter" has 4 - 1 = 3 words more and is doubted at once.
  constexpr qsizetype kMostWordsMore = 1;
  // Looked up once, at the first call. The lambda below can use it without a capture because it is
  // static.
  static const std::vector<int> others = meanings({"predicate", "courtesy", "closing"});
  const Words words = wordsOf(text);
  const qsizetype more = words.size() - wordsOf(old).size();
  // One entry for each word, each with the meanings found at that word. The check below skips the
  // first entry, because the first word belongs to the new text in any case.
  const auto meanings = Lexicon::instance().meaningsIn(words);
  // With exactly one word more, the meanings decide: "culture please" for "starter" is doubted if
  // "please" counts as a courtesy. The test for more > 0 has to come before begin() + 1, since it
  // guarantees that there is at least one word.
  return more > kMostWordsMore ||
         (more > 0 && std::any_of(meanings.begin() + 1, meanings.end(), [](const auto& found) {
            return std::ranges::any_of(found, [](const Lexicon::Found& one) {
              return std::ranges::find(others, one.meaning) != others.end();
            });
          }));
}

/// "Replace you know with well by Bob" may be about what he says.
bool endsWithSpeaker(const QString& text, const QStringList& speakers) {
  const Words words = wordsOf(text);
  // Starts at the second word, so something must stand before the preposition: "well by Bob"
  // counts, "by Bob" does not. The name need not be the last word of the text.
  for (int at = 1; at + 1 < words.size(); ++at)
    if (isOneOf(words[at], "by from for of in with") && !speakerLike(words[at + 1].text, speakers).isEmpty())
      return true;
  return false;
}

/// "Lisbon should be Porto", "2019 should be 2020", "crumb should be crumbs"
bool areSimilar(const QString& one, const QString& other) {
  // Used twice: a shared word must be longer than three letters, so that "the" or "and" prove
  // nothing, and the first three letters are compared at the end.
  constexpr qsizetype kSame = 3;
  const auto isNumber = [](const QString& text) { return numberAt(wordsOf(text), 0).has_value(); };
  // Both texts must have at least one character, because the first one is read without a check.
  // Any one of four signs is enough: two capitals, two numbers, a common longer word, or the same
  // beginning, as "cru" in "crumb" and "crumbs". A text shorter than three letters is compared
  // whole, so "to" is not like "today".
  return (one[0].isUpper() && other[0].isUpper()) || (isNumber(one) && isNumber(other)) ||
         std::ranges::any_of(one.split(u' '),
                             [&](const QString& word) {
                               return word.size() > kSame &&
                                      other.split(u' ').contains(word, Qt::CaseInsensitive);
                             }) ||
         one.left(kSame).compare(other.left(kSame), Qt::CaseInsensitive) == 0;
}

/// "..., write “welcome”": nothing but what the clause before put there
bool repeatsReplacement(const Match& match) {
  // Both sides go through plainText, so the clause may be written a little differently from the
  // replacement it repeats.
  return match.subject->isReplaced() &&
         plainText(match.text("NewText")) == plainText(match.subject->replacement);
}

/// Keeps a replacement to where it is asked for: "... in the first minute", "... where Bob speaks", `Bob's
/// "today"`, `the "um" before "today"`. Not, where nobody can tell that place.
bool keepWithin(Step& step, const Target& text, const Match& match) {
  // False means that the place cannot be expressed, and replaceText then declines the whole
  // sentence instead of changing the text somewhere else. The occurrence must already be in the
  // arguments when this runs, because it is checked and sometimes taken out here.
  static const int start = meaning("start"), finish = meaning("end");
  const Slot* const where = match.slot("Within");
  // Turns "at the start" or "at the end" into a count of the first or last occurrence. A step
  // holds just one count, so "the second starter at the end" fails here.
  const auto sayNth = [&](int occurrence) {
    if (step.arguments.contains("occurrence")) return false;
    step.arguments.update({{"occurrence", occurrence}, {"replace_all", false}});
    return true;
  };
  // Here the number or the neighbour picks one spot among the words of a speaker or beside another
  // text. A count over the whole recording would find a different one: the second "starter" that
  // Bob says may be the fourth of all.
  const bool isOneOfSpeaker = !text.speaker.isEmpty() && text.occurrence != 0,
             isOneBeside = !text.near.isEmpty() && text.beside != 0 && !text.isEvery;
  if (isOneOfSpeaker || isOneBeside) {  // "the second time Bob says starter"
    // The target itself becomes the place, with its speaker, neighbour and count. The same count
    // in the arguments would be applied a second time inside that place, so it is erased.
    step.places = {{"within", text}};
    for (const char* chosen : {"occurrence", "replace_all"}) step.arguments.erase(chosen);
    // A further "in ..." cannot be joined to a place that is already this narrow.
    return where == nullptr;
  }
  // Without a count, the speaker limits the step to all of his turns, and every match in them may
  // change.
  if (!text.speaker.isEmpty())
    step.places << Step::Place{
        "within", {.kind = Target::Kind::Text, .speaker = text.speaker, .isEvery = true, .isTurn = true}};
  // With beside at 0 the text lies inside its neighbour, so the neighbour is the place. Otherwise
  // beyond() works out the place on the proper side of it.
  if (!text.near.isEmpty())
    step.places << Step::Place{"within", text.beside == 0 ? text.near.front() : beyond(text)};
  if (where == nullptr) return true;
  // Reads the words at the beginning of the slot, not its target: "but in the ad" excludes the ad,
  // while "but only in the ad" names it. Excluding a place cannot be said with "within", so the
  // first form is declined below.
  const bool isSpared =  // "everywhere but in the ad", and not "but only in the ad"
      (*match.words)[where->begin].is("but") &&
      !isOneOf((*match.words)[where->begin + 1], "only just exactly right especially");
  if (isSpared || !text.near.isEmpty() || where->target.isGone) return false;
  // The two meanings carry no target to search in, so they become occurrence 1 or -1.
  if (where->meaning == start || where->meaning == finish) return sayNth(where->meaning == start ? 1 : -1);
  Target place = where->target;
  // "Everywhere" sets no limit, and the step stays as it is.
  if (place.kind == Target::Kind::Everything) return true;
  // A moment has no length, so nothing could lie within it. 0:00 stands for the first occurrence,
  // and another moment for the sentence around it. A range such as the first minute, from 0 to
  // 60000 ms, skips this block.
  if (place.kind == Target::Kind::Time && place.startMs == place.endMs) {
    if (place.startMs == 0 && !place.isFromPlayhead) return sayNth(1);
    place = {.kind = Target::Kind::Text, .isSentence = true, .near = {place}};  // "... at 0:30"
  }
  // The quoted words only point to their sentence. Within the words alone, the text to be replaced
  // would hardly ever be found.
  if (place.isOfWords()) place.isSentence = true;  // `... in "Buy a scale"`
  const bool isAnywhere =                          // "... in the teaser"
      place.kind == Target::Kind::Text && !place.isSentence && !place.isTurn;
  // What is left here is a text that is neither a sentence nor a turn, so it has no bounds to keep
  // the step in.
  if (isAnywhere) return false;
  // The speaker of the text has already been added as a place above. A second speaker would ask
  // for words that lie in the turns of both.
  const bool isOfSpeaker = place.isTurn && place.isEvery && !place.speaker.isEmpty();
  if (isOfSpeaker && !text.speaker.isEmpty()) return false;  // `Bob's "today" where Ann speaks`
  step.places << Step::Place{"within", place};
  return true;
}

// Shared end of the replacement patterns; from and to name the slots of the old and the new text,
// and both must be filled. It first hands speaker labels to renames, then declines what only looks
// like a replacement, then asks if the end of the new text is unclear, and only then builds the
// step. Quotes switch off most of the doubts, since they show exactly where a text begins and
// ends.
Reading replaceText(const Match& match, const char* from, const char* to) {
  const Slot* const old = match.slot(from);
  // Covers the whole old text, so "speaker 3" or "the label speaker 3" is a name to be changed,
  // but "speaker 3 says hello" is text. Only the part from "speaker" on is captured and passed on.
  static const QRegularExpression kSpeaker(QStringLiteral("^(?:the )?(?:label |name |tag )?(speaker \\w+)$"),
                                           QRegularExpression::CaseInsensitiveOption);
  if (const auto speaker = kSpeaker.match(old->text); speaker.hasMatch())
    return renames(speaker.captured(1), match.text(to),
                   match.slot(to)->target.isQuoted ? Naming::Quoted : Naming::Changed);
  // An article alone is no replacement: the word that belongs to it was taken into the Within
  // slot, and so the sentence was divided in the wrong place.
  const bool isArticle =  // "Replace “hello” with the | second"
      match.has("Within") && QStringList({"the", "a", "an"}).contains(match.text(to));
  if (!match.slot(to)->target.isQuoted && (isArticle || isKindOfPassage(match.text(to))))
    return {.fits = false};
  // The space after the name keeps "Ann" from matching "Anna", and lets the bare name through:
  // only a name with something behind it is declined.
  for (const QString& speaker : match.speakers)  // "Ann Lee above her lines"
    if (!old->target.isQuoted && plainText(old->text).startsWith(plainText(speaker) + u' '))
      return {.fits = false};
  // Split into words so that a repeated neighbour shows. Where a word is doubled and the new text
  // starts with a number, the number tells how often the word should stand there.
  const QStringList said = plainText(old->text).split(u' ');
  if (std::ranges::adjacent_find(said) != said.end() && numberAt(wordsOf(match.text(to)), 0))
    return {.fits = false};  // "“And and” should only be one “and”"
  // A word for a part of the editor may also be spoken in the recording. Likeness decides:
  // "microphone" and "mic" share their first three letters, so that is a correction of the text.
  if (old->target.isThing && isOfEditor(old->text) && !areSimilar(old->text, match.text(to)))
    return {.fits = false};  // "Turn my voice into ...", but "change microphone to mic"
  const QString only = match.text("only_first|only_last");
  // 1 is the first, -1 the last, 0 means that no occurrence was picked. "Only first" and "only
  // last" outrank a number that belongs to the old text.
  const int occurrence = only == u"only first" ? 1 : only == u"only last" ? -1 : old->target.occurrence;
  // "Replace the starter with levain" leaves the article where it is.
  static const QRegularExpression kArticle(QStringLiteral("^(the|an?) (?=\\S)"),
                                           QRegularExpression::CaseInsensitiveOption);
  QString text =
      old->text.isEmpty() ? old->target.text : old->text;  // "It" and "that" have none of their own.
  if (text.isEmpty()) return {.fits = false};
  // Articles are dropped from the old text only if the new one brings none. "The starter" to
  // "levain" searches for "starter" and leaves "the" standing; "the starter" to "a levain"
  // searches for both words, or else "the a levain" would come out.
  if (!old->target.isQuoted && !kArticle.match(match.text(to)).hasMatch()) text.remove(kArticle);
  // Asks instead of guessing, since a step would write everything that was said after "to" into
  // the text. Quoted replacements never get here.
  if (!match.slot(to)->target.isQuoted &&
      (mayHoldMore(match.text(to), text) || endsWithSpeaker(match.text(to), match.speakers))) {
    // The chosen occurrence is put back into words, because the question carries its request as a
    // sentence and the count would be lost otherwise. 0 adds nothing, and any negative count
    // becomes "the last".
    const QString place = occurrence == 0  ? QString()
                          : occurrence < 0 ? QStringLiteral("the last ")
                                           : QStringLiteral("the %1th ").arg(occurrence);
    // The first call fills %1 and %2 and leaves %3 open. For "starter" that gives: change
    // "starter" to "%3". The offered answer fills it with the text as heard, and the last line
    // puts %1 there as the gap for an answer in the user's own words. The quotes around both texts
    // keep the same doubt from coming up again.
    const QString request = QStringLiteral("change %1\"%2\" to \"%3\"").arg(place, text);
    return {.question = Question{QStringLiteral("What exactly shall it say there?"),
                                 {{u'“' + match.text(to) + u'”', request.arg(match.text(to))}},
                                 request.arg(QStringLiteral("%1"))}};
  }
  // The basic step; what follows removes the target for a kind, adds a count and then a place.
  Json arguments = {{"target_text", text}, {"replacement_text", match.text(to)}};
  // "Change the year to 2018": what stands there is known by its likeness.
  static const QStringList kinds = {"year", "date", "number", "city", "sponsor", "code"};
  static const QRegularExpression kName(QStringLiteral("('s|’s) name$"));  // "the sponsor's name"
  // The text differs from the slot only if an article was dropped or the slot was empty, so "the
  // year" can be a kind and a bare "year" is an ordinary word. "The sponsor's name" becomes
  // "sponsor's name" and then "sponsor", which is in the list.
  const bool isKind =
      !old->target.isQuoted && text != old->text && kinds.contains(QString(text).remove(kName));
  // The word "year" itself is not what should be replaced, so it must not be searched for. For the
  // same reason it is not set as spoken below.
  if (isKind) arguments.erase("target_text");
  // One occurrence and replace_all exclude each other, so the two are set together.
  if (occurrence != 0) arguments.update({{"occurrence", occurrence}, {"replace_all", false}});
  Step step = {.tool = "replace_text", .arguments = arguments};
  // Has to come after the count has been set: keepWithin refuses a second count and erases the
  // first where the place already contains it.
  if (!keepWithin(step, old->target, match)) return {.fits = false};
  if (!isKind) step.spoken = {text};
  if (!old->target.isQuoted && !match.slot(to)->target.isQuoted) step.told = QString();
  step.isSure = true;
  return does(step);
}

/// "The ad should be a joke": perhaps it is no text at all.
bool isDoubtful(const Match& match) {
  // Both slots must be filled; changeText makes sure of the new text before it calls this, and the
  // patterns with should_be fill the old one.
  const Slot &old = *match.slot("Text"), &text = *match.slot("should_be:NewText");
  const Words words = wordsOf(old.text);
  // Whoever picks out an occurrence or says "every" is speaking of words in the text. The ordinal
  // is looked for behind a leading "the", so "the 2nd starter" is checked at its second word.
  const bool isChosen =  // "The 2nd starter should be culture", "every today should be tonight"
      old.target.occurrence != 0 || old.target.isEvery || ordinalAt(words, int(words[0].is("the"))) ||
      isAny(words[0], {"every", "each", "both", "all"});
  // Doubt remains only if nothing at all points to a text: no choice, no quotes, no "everywhere",
  // no "word" and no likeness. "Lisbon should be Porto" is clear by its two capitals.
  return !isChosen && !old.target.isQuoted && !text.target.isQuoted && !match.has("everywhere") &&
         !match.has("word") && !areSimilar(old.text, text.text);
}

// Finds out which slots hold the old and the new text, since each pattern names them after its own
// preposition or verb. "Should be" without a verb of replacing may be a mere opinion, so it is
// checked for doubt before replaceText sees it.
Reading changeText(const Match& match) {
  if (match.has("NewText")) {
    // Without a word between them, only quotes can separate the two texts. They must also touch:
    // the end of the first is the beginning of the second, as in: change "hello" "welcome".
    const bool areQuoted = match.slot("Text")->target.isQuoted && match.slot("NewText")->target.isQuoted;
    // 'Change the “and” in “and and”' puts nothing in its place.
    if (!areQuoted || match.slot("Text")->end != match.slot("NewText")->begin) return {.fits = false};
    return replaceText(match, "Text", "NewText");
  }
  if (match.has("should_be:NewText") && !match.has("replace") && isDoubtful(match)) {
    const QString &old = match.text("Text"), text = match.text("should_be:NewText");
    // An opinion about the editor, or a value such as a number, is left to other requests.
    // Anything else gets a yes-or-no question, marked as a remark.
    if (isOfEditor(old) || text[0].isDigit() || numberAt(wordsOf(text), 0)) return {.fits = false};
    return {.question = whether(QStringLiteral("Shall I change the text?"),
                                QStringLiteral("change \"%1\" to \"%2\"").arg(old, text)),
            .isRemark = true};
  }
  // Each pattern of this group without a bare NewText fills one of these four parts. A new pattern
  // must do so as well, or the name passed to replaceText stays null.
  const char* to = nullptr;
  for (const char* part : {"should_be:NewText", "become:NewText", "with:NewText", "arrow:NewText"})
    if (match.has(part)) to = part;
  return replaceText(match, match.has("from:Text") ? "from:Text" : "Text", to);
}

// Builds a handler for patterns whose slots are fixed. The closure keeps the two pointers and not
// the characters, so the names must outlive the table, as string literals do.
Read replaces(const char* from, const char* to) {
  return [=](const Match& match) { return replaceText(match, from, to); };
}

/// "Change Bob to ...", "make Ann ...", "Speaker 3 should be ...": it may be about how they sound.
bool isVagueNaming(const Match& match) {
  // Three verbs are open to doubt: "replace" in any case, "set" unless the word "name" was said,
  // and "should be" unless "called" follows. renameSpeaker demands more proof for these.
  return match.has("replace") || (match.has("set") && !match.has("name_word")) ||
         (match.has("should_be") && !match.has("called:Name"));
}

// Decides whether a sentence gives a speaker a new name, and which speaker. It takes the name from
// the slots, then declines the sentences that only share the pattern, and looks for the speaker
// last: in the slots, among similar names, in the question asked before. If none is found, it
// asks. The order matters, because the later checks rely on what the earlier ones have ruled out.
Reading renameSpeaker(const Match& match) {
  const Slot* const known = match.slot("Speaker");
  const Slot* given = nullptr;
  // The patterns of this group all contain one of these parts, so given is set after the loop. A
  // pattern without a name would leave it null, and it is used without a check from here on.
  for (const char* part : {"called:Name", "new_name:Name", "Name"})
    if (const Slot* const slot = match.slot(part)) given = slot;
  const Slot* const verb = match.slot("set");
  // The gap between the verb and the known name makes the difference. In "make it Bob Marsh" the
  // verb ends at 1 and "Bob" begins at 2, so both words form the name. In "make Bob Marsh" nothing
  // lies between them, and Bob is to be called Marsh.
  const bool isWhole =  // "Make it Bob Marsh"
      known && verb && match.has("Name") && verb->end < known->begin && known->end == given->begin &&
      given->text[0].isUpper();
  const QString name = isWhole ? known->text + u' ' + given->text : given->text;
  // "Rename Bob and Ann", "rename Bob's joke", but "Ann Lee should just be Ann"
  const bool isShorter =
      known && known->text.size() > name.size() && known->text.contains(name, Qt::CaseInsensitive);
  if (match.has("shorten") && !isShorter) return {.fits = false};  // "Shorten Ann Lee to Ann"
  // Declines a name that already belongs to a speaker, unless it shortens the present one or has
  // several words. It also declines a possessive without the word "name", since something of Bob's
  // is meant then and not Bob.
  if (const Slot* const other = match.slot("Name");
      other && ((other->isKnown && !isShorter && !name.contains(u' ')) ||
                (known && known->isPossessive && !match.has("name_word"))))
    return {.fits = false};
  // A new name of several words that ends in a small letter is likely the rest of a sentence if
  // its first word resembles a speaker.
  const QString first = name.section(u' ', 0, 0);
  if (known && first != name && name.section(u' ', -1)[0].isLower() && !known->text.contains(first) &&
      !speakerLike(first, match.speakers).isEmpty())
    return {.fits = false};  // "Ann called Bob yesterday"
  if (match.has("Name") && name.startsWith(u"the "))
    return {.fits = false};  // "Take Ann's name out of the ad"
  // Quoted words after "say" or "read" are speech if they begin small or with an ordinary word.
  // The comma is removed first, so that "Hello, Bob" is looked up as "hello".
  const bool isSpeech =      // "Ann should say “hello Bob”"
      known && known->isKnown && !known->text.startsWith(u"Speaker ") && given->target.isQuoted &&
      !match.has("rename") && !match.has("name_word") && hasAny(*match.words, "say read") &&
      (name[0].isLower() || Lexicon::instance().has(name.section(u' ', 0, 0).remove(u',').toLower()));
  const bool isThing =  // "Bob goes by train"
      known && known->isKnown && known->text[0].isUpper() && name[0].isLower() && !given->target.isQuoted &&
      !match.has("rename") && hasAny(*match.words, "go goes") && hasAny(*match.words, "by");
  if (isSpeech || isThing) return {.fits = false};
  const bool isVague = isVagueNaming(match);
  if (isVague && match.has("set") && !given->target.isQuoted && Lexicon::instance().has(first.toLower()))
    return {.fits = false};  // "Make Bob Stop"
  // Records how plainly the name was given, and the first condition that holds wins: quotes count
  // more than the verb "rename", and that more than "called". Told is left for "make" and "should
  // be", the weakest forms.
  const Naming naming = given->target.isQuoted ? Naming::Quoted
                        : match.has("rename")  ? Naming::Ordered
                        : !isVague             ? Naming::Called
                        : match.has("replace") ? Naming::Changed
                                               : Naming::Told;
  // Two or more words that belong to no known speaker are probably a phrase from the recording,
  // unless "rename" or "name" was said.
  const bool isText =  // "Flower Power is really Power Flour"
      known && !known->isKnown && known->text.contains(u' ') && !match.has("rename") &&
      !match.has("name_word");
  if (isText || (known && !known->isKnown && !match.hasOwnVerb)) return {.fits = false};
  // A vague verb needs a speaker who exists. Under Told the name must also have a capital: "make
  // Ann louder" is about her sound and not her name.
  if (known && isVague && (!known->isKnown || (naming == Naming::Told && !name[0].isUpper())))
    return {.fits = false};
  const QString& asked = match.subject->speaker;  // "What does Speaker 3 say?", "that's Tom"
  // After a question about "Speaker 3", "that's Tom" can name him. It holds only right after that
  // turn, only while the speaker is still numbered, and only for a name with a capital.
  const bool isOfAsked = match.subject->isOfLastTurn && asked.startsWith(u"Speaker ") && name[0].isUpper();
  // "This is Tom" with nothing else says nothing about whose name it is, so it counts only as an
  // answer to the question before.
  if (match.slots.size() == 2 && match.has("this_is") && !isOfAsked) return {.fits = false};
  QString speaker;
  for (const char* part : {"new_name:Speaker", "Speaker"})
    if (!match.text(part).isEmpty()) speaker = match.text(part);
  // No speaker was mentioned, so one with a similar name is taken, as for a name that was spelled
  // wrongly.
  if (speaker.isEmpty()) speaker = speakerLike(name, match.speakers);
  // The speaker was found by likeness and already bears this name, so there is nothing to change
  // and the sentence is about something else.
  const bool isSame =  // "My sister is called Ann, too"
      !match.has("rename") && match.text("Speaker").isEmpty() && !speaker.isEmpty() &&
      speaker.split(u' ').contains(name, Qt::CaseInsensitive);
  if (isSame && !given->target.isQuoted) return {.fits = false};
  if (speaker.isEmpty() && isOfAsked) speaker = asked;
  // The name is known and the speaker is not, so the name is filled in and the gap kept. For Tom
  // the request reads: rename %1 to "Tom".
  if (speaker.isEmpty())
    return asks("Which speaker is that?",
                QStringLiteral("rename %1 to \"%2\"").arg(QStringLiteral("%1"), name));
  Reading reading = renames(speaker, name, naming);
  reading.isCorrection = !match.has("rename");  // "Bob calls it starter" tells it.
  return reading;
}

/// "The text is wrong" asks for something only where nothing else is said.
Reading remarkIf(bool isTold, Reading reading) {
  // Sets the mark in both directions, so a question that was asked for by an order loses it.
  reading.isRemark = isTold;
  return reading;
}

/// "The names are swapped"
Reading swapNames(const Match& match) {
  // Takes the speakers who were mentioned. If none was, those who already have a proper name are
  // taken, which is clear only if there are exactly two of them.
  QStringList names;
  for (const char* part : {"Speaker", "Other"})
    if (const Slot* const speaker = match.slot(part); speaker && speaker->isKnown)
      names << speakerLike(speaker->text, match.speakers);
  if (names.isEmpty())
    for (const QString& name : match.speakers)
      if (!name.startsWith(u"Speaker ")) names << name;
  // An empty entry means that speakerLike found nobody. "Wrong" leads to the question even with
  // two names, since wrong names need not be swapped ones.
  if (names.size() != 2 || names.contains(QString()) || match.has("wrong"))
    return remarkIf(match.has("wrong"),
                    asks("Who should be called what? Tell me one of them.", QStringLiteral("rename %1")));
  // Without the word "names" it may be the voices or the order that are the wrong way round, so
  // this needs a yes first.
  if (!match.has("name_word"))  // "Bob and Ann are the wrong way round"
    return {.question = whether(QStringLiteral("Shall I swap their names?"),
                                QStringLiteral("swap the names of %1 and %2").arg(names[0], names[1]))};
  const auto rename = [](const QString& from, const QString& to) {
    return Step{.tool = "rename_speaker", .arguments = {{"new_speaker", to}}, .speaker = from};
  };
  // Both steps use the names as they were before the swap: for Bob and Ann, one turns Bob into Ann
  // and the other Ann into Bob.
  return {.steps = {rename(names[0], names[1]), rename(names[1], names[0])}, .isCorrection = true};
}

// Gives the words in the Target slot to a speaker. Target must be filled, as its content is read
// without a check; callers whose patterns have no such slot put one into a copy of the match
// first.
Reading setSpeaker(const Match& match) {
  // The patterns name the speaker by different prepositions, and the first part that has a text is
  // taken. An empty one falls through to the question at the end.
  for (const char* part : {"Speaker", "new_name:Speaker", "by_person:Speaker", "under:Speaker"})
    if (match.has(part) && !match.text(part).isEmpty()) {
      // Speaker and target are given twice: to the step, which does the work, and to the subject,
      // so that the next sentence can refer to them.
      Reading reading = does({.tool = "set_speaker",
                              .places = {{"target", *match.target("Target")}},
                              .speaker = match.text(part)},
                             {.speaker = match.text(part), .target = match.target("Target")});
      reading.isCorrection = true;  // "The selected sentence comes from Bob"
      return reading;
    }
  return asks("Whose words are they?", QStringLiteral("assign this to %1"));
}

/// "All filler words before you remove any": what is searched for by its kind, and not by these words
QStringList wordsOfKindIn(const QString& text) {
  // An empty list means that the text itself is to be searched for.
  static const int filler = meaning("filler"), profanity = meaning("profanity");
  for (const auto& found : Lexicon::instance().meaningsIn(wordsOf(text)))
    for (const Lexicon::Found& one : found) {
      // Only a meaning that spans more than one word counts, such as "filler words". A single
      // "filler" may be a word that was really said.
      if (one.length > 1 && one.meaning == filler) return kFillers;
      if (one.length > 1 && one.meaning == profanity) return kSwearWords;
    }
  return {};
}

// Searches for words in the transcript. Most of the function rules out sentences that fit the
// patterns by chance; quoted text passes nearly all of these checks, because it can only be meant
// literally.
Reading findText(const Match& match) {
  const Slot* const text = match.slot("Text");
  // The text is what the conversation is already about, so "it" refers to that thing and not to a
  // word to look for. "Where" restores the sense of a search.
  const bool isNamed = match.subject->target && text->target == *match.subject->target;
  if (isNamed && match.has("mention") && !match.has("where_said"))
    return {.fits = false};  // "I want to hear it"
  if ((match.has("how_many") && !text->target.isQuoted) || plainText(text->text).isEmpty())
    return {.fits = false};
  // "How long did we end up with?" asks for no words.
  static const QRegularExpression kClause(
      QStringLiteral("^(did|do|does|has|have|had|would|will|we|what's|that) "),
      QRegularExpression::CaseInsensitiveOption);
  if (!text->target.isQuoted && kClause.match(text->text).hasMatch()) return {.fits = false};
  const bool isPlain = !text->target.isQuoted;
  if (isPlain && text->text.contains(u" than ")) return {.fits = false};  // "I'd rather see Host than Ann"
  static const QRegularExpression kCode(QStringLiteral(" code$"));        // "Is the promo code in there?"
  // An unquoted word for something in the editor asks for the thing and not for the word. Texts
  // that end in " code" are let through, because a code is something people say.
  if (isPlain && match.has("are_on") && isOfEditor(text->text) && !kCode.match(text->text).hasMatch())
    return {.fits = false};  // "Is there music?"
  // Returns before the text becomes an argument, as the step would otherwise also look for the
  // description "filler words".
  if (const QStringList words = isPlain ? wordsOfKindIn(text->text) : QStringList(); !words.isEmpty())
    return does({.tool = "find_text", .anyOf = words});
  // "Where do we mention the starter?" asks for every starter.
  const bool hasArticle = !text->target.isQuoted && text->text.startsWith(u"the ", Qt::CaseInsensitive);
  // Drops the four characters of "the ", so "the starter" finds "starter" with any article. In
  // quotes the article was meant and stays.
  Step step = {.tool = "find_text", .arguments = {{"text", hasArticle ? text->text.mid(4) : text->text}}};
  if (isPlain && text->text.contains(u' ')) step.spoken = {text->text};
  // "Did Bob say 2018 or 2019?"
  if (match.has("NewText")) step.anyOf = {text->text, match.text("NewText")};
  // The alternatives may also lie within one slot: "2018 or 2019" becomes two entries. This comes
  // second and so replaces the list set above.
  if (!text->target.isQuoted && text->text.contains(u" or "))
    step.anyOf = text->text.split(QStringLiteral(" or "));
  // "The guest" has no name.
  static const int title = meaning("title");
  // Looks at the first word only, and that word must exist; the loop below tests for an empty text
  // before it calls this.
  const auto isTitle = [](const QString& name) {
    const auto meanings = Lexicon::instance().meaningsIn(wordsOf(name));
    return std::ranges::any_of(meanings[0],
                               [](const Lexicon::Found& found) { return found.meaning == title; });
  };
  // A slot with a meaning of its own stands for nobody in particular, as "anybody" does, and must
  // not limit the search. An unknown name is kept unless it is a title; a known speaker is kept in
  // any case.
  for (const char* part : {"Speaker", "Speaker|anybody"})
    if (const Slot* const speaker = match.slot(part); speaker && speaker->meaning < 0 &&
                                                      !speaker->text.isEmpty() &&
                                                      (speaker->isKnown || !isTitle(speaker->text)))
      step.speaker = speaker->text;
  step.orAbout = isPlain;
  // The subject is kept, so that a following "change it to ..." knows which text was looked for.
  return does(step, about(text->target));
}

/// "He said damn", "in the winter sentence there's a “you know”": what "it" is behind it
Reading tellsWhatIsSaid(const Match& match) {
  // Makes no step. It only describes the spoken words as precisely as it can and makes them the
  // subject, so that a following "cut it" has something to refer to. The target is copied, because
  // the match must stay as it is.
  Target said = match.slot("Text")->target;
  // "An um" has to become "um", or the lists of fillers and swear words would not contain it.
  if (!said.isQuoted) said.text = withoutArticle(said.text);
  const bool isFiller = kFillers.contains(said.text, Qt::CaseInsensitive),
             isSwearWord = kSwearWords.contains(said.text, Qt::CaseInsensitive);
  // Without quotes, only fillers and swear words are sure to be words that were spoken. "There is
  // a problem" is declined here.
  if (said.isSentence || (!said.isQuoted && !isFiller && !isSwearWord)) return {.fits = false};
  if (const auto place = match.target("in:Part")) {
    if (place->kind != Target::Kind::Text || !place->isSentence || !said.near.isEmpty())
      return {.fits = false};
    said.near = {*place};
  }
  // 1 stands for after and -1 for before. In "right after “hello” there's an um", the word "um"
  // gets "hello" as its neighbour and 1 as its side. A second neighbour is declined, as a target
  // here holds one place only.
  for (const auto& [beside, side] : {std::pair("after:Target", 1), std::pair("before:Target", -1)})
    if (const auto place = match.target(beside)) {  // "Right after “hello” there's an um"
      if (place->kind != Target::Kind::Text || !said.near.isEmpty()) return {.fits = false};
      said.near = {*place};
      said.beside = side;
    }
  if (said.near.isEmpty() && !isSwearWord) return {.fits = false};  // "He says um": all of them
  const Slot* const speaker = match.slot("Speaker|anybody");
  if (speaker && speaker->isKnown && speaker->meaning < 0) said.speaker = speaker->text;
  // Without a place, all of the speaker's swear words are meant; with one, just the word that
  // stands there.
  said.isEvery = said.near.isEmpty();
  said.isThing = false;
  return {.isRemark = true, .subject = about(said)};
}

/// "This is Bob", and not "this is for Bob" or "the question is about Bob"
bool isNamedAtOnce(const Match& match, const Slot& speaker) {
  // A gap between the verb and the name shows a preposition. In "this is Bob" the verb ends at 2
  // and the name begins at 2; in "this is for Bob" it begins at 3. A verb that is missing, or that
  // follows the name, is no obstacle.
  return std::ranges::none_of(std::initializer_list<const char*>{"this_is", "is"}, [&](const char* part) {
    const Slot* const being = match.slot(part);
    return being && being->end < speaker.begin;
  });
}

Reading setKnownSpeaker(const Match& match) {
  const Slot& speaker = *match.slot("Speaker");
  return speaker.isKnown && isNamedAtOnce(match, speaker) ? setSpeaker(match) : Reading{.fits = false};
}

/// `Bob's "today"`
bool isLimitedText(const Target& text) {
  return text.isOfWords() && (!text.speaker.isEmpty() || !text.near.isEmpty());
}

// Replaces a whole passage, or only the words in it that the conversation was about. It goes from
// the narrowest meaning to the widest: words of one speaker, the word just asked for, then a
// selection or sentence.
Reading replacePart(const Match& match) {
  // The selection has no Part slot that could be read, so an untouched Target takes its place.
  const Target part = match.has("selection") ? Target() : *match.target("Part");
  if (isLimitedText(part)) return replaceText(match, "Part", "with:NewText");
  // "Where do we mention Lisbon?", "correct that to Porto": not the whole sentence
  const std::optional<Target>& named = match.subject->target;
  const QString& changed = match.text("with:NewText");
  // The new text may have no more words than the old one to count as its substitute. "Porto" for
  // "Lisbon" has 0 spaces against 0 and changes the word; "we met in Porto" has 3 and goes on to
  // the checks for a whole passage.
  if (match.subject->isOfLastTurn && named && part == *named && !part.text.isEmpty() &&
      changed.count(u' ') <= part.text.count(u' ')) {
    if (part.isTopic) return {.fits = false};
    return does({.tool = "replace_text",
                 .arguments = {{"target_text", part.text}, {"replacement_text", changed}},
                 .spoken = {part.text},
                 .isSure = true});
  }
  // From here on everything in the passage is replaced, so it must have clear bounds: the
  // selection or a sentence.
  if (part.kind != Target::Kind::Selection && !part.isSentence) return {.fits = false};
  // A speaker's name can be the new speaker or the new text, and the two lead to different tools.
  // Each answer carries a request that can be read in one way only.
  if (const Slot& text = *match.slot("with:NewText"); text.isKnown && part.kind == Target::Kind::Selection)
    return {
        .question = Question{
            QStringLiteral("Does %1 speak there, or is that what is said?").arg(text.text),
            {{QStringLiteral("%1 speaks").arg(text.text), QStringLiteral("assign this to %1").arg(text.text)},
             {QStringLiteral("“%1” is said").arg(text.text),
              QStringLiteral("change this to \"%1\"").arg(text.text)}},
            {}}};
  if (const Slot& text = *match.slot("with:NewText"); !text.target.isQuoted && isKindOfPassage(text.text))
    return {.fits = false};  // "Turn the welcome into a question"
  // There is no target_text, so what lies within the place is replaced as a whole.
  return does({.tool = "replace_text",
               .arguments = {{"replacement_text", match.text("with:NewText")}},
               .places = {{"within", part}}});
}

}  // namespace

// An entry consists of an example, its patterns and the handler they share. In a pattern, names
// joined by "|" are alternatives, and the part before ":" tells apart slots of the same type.
// Handlers look a slot up by its text in the pattern without the marks at the end:
// "last|first|end|start" is one key, and "last|first" is another. Renaming a slot in a pattern
// therefore means renaming it in the handler too.
std::vector<KnownRequest> wordRequests() {
  return {
      // ---- Words and speakers
      {"Change \"hello\" to \"welcome\"",
       {">replace only? Text with:NewText everywhere*", ">Within replace Text with:NewText",
        ">replace Text with:NewText everywhere* Within", ">replace Text Within with:NewText",
        ">replace Text with:NewText only_first|only_last Within*", ">rename Text with:NewText in_writing+",
        ">replace Text everywhere with:NewText", ">everywhere replace Text with:NewText",
        ">word? Text replace with:NewText everywhere*", ">replace Text should_be:NewText",
        ">replace|set Text NewText everywhere*", ">Text arrow:NewText everywhere*",
        ">only? Text should_be:NewText everywhere* Within*",
        ">replace Few? from:Text with:NewText everywhere*", ">set Text become:NewText everywhere*"},
       changeText},
      {"Change \"hello\"",
       {">replace Text"},
       [](const Match& match) {
         const Slot& text = *match.slot("Text");
         // A word without any entry in the lexicon can hardly be an order, so it must be one from
         // the recording. This is a lambda so that it only runs for a single unquoted word.
         const auto isStrange = [&] { return Lexicon::instance().meaningsIn(wordsOf(text.text))[0].empty(); };
         if (!text.target.isQuoted && (text.text.contains(u' ') || !isStrange()))
           return Reading{.fits = false};
         // The second argument puts the gap back: for "hello" the request becomes: change "hello"
         // to "%1".
         return asks("What shall it say instead?",
                     QStringLiteral("change \"%1\" to \"%2\"").arg(text.text, QStringLiteral("%1")));
       }},
      {"Correct the text",
       {">transcript wrong selection*", ">replace misspelling", ">there_is misspelling",
        ">replace transcript"},
       [](const Match& match) {
         // "This" is worth nothing without a selection, and then the question asks for both the
         // old and the new words.
         const bool isHere = match.hasSelection && match.has("selection");
         return remarkIf(match.has("wrong") || match.has("there_is"),
                         isHere ? asks("What shall it say there?", QStringLiteral("change this to \"%1\""))
                                : asks("Which words shall be others? Tell me like this: brick to rock",
                                       QStringLiteral("change %1")));
       }},
      {"Change this to \"welcome\"",
       {">replace selection with:NewText", ">replace Part with:NewText"},
       replacePart},
      {"Change Speaker 1's \"hello\" to \"welcome\" in the first minute",
       {">replace Part with:NewText Within"},
       [](const Match& match) {
         // Only words of one speaker or beside other words can take a further place. A selection
         // or a whole sentence already is a place, so it is declined.
         return isLimitedText(*match.target("Part")) ? replaceText(match, "Part", "with:NewText")
                                                     : Reading{.fits = false};
       }},
      {"Substitute \"welcome\" for \"hello\"",
       {">substitute NewText for_word:Text everywhere* Within*"},
       replaces("for_word:Text", "NewText")},
      {"Substitute \"hello\" with \"welcome\"",
       {">substitute Text by_word:NewText everywhere* Within*"},
       replaces("Text", "by_word:NewText")},
      {"Say \"welcome\" instead of \"hello\"",
       {">transcript? say|write_down|revoice NewText instead_of:Text everywhere* Within*"},
       replaces("instead_of:Text", "NewText")},
      {"Change \"hello\" to \"welcome\", write \"welcome\"",
       {">write_down NewText"},
       [](const Match& match) { return Reading{.fits = repeatsReplacement(match)}; }},
      {"Make him say \"welcome\" instead of \"hello\"",
       {">set anybody say:NewText instead_of:Text"},
       replaces("instead_of:Text", "say:NewText")},
      {"Re-voice \"hello\" as \"welcome\"",
       {">revoice Text with:NewText Within*"},
       replaces("Text", "with:NewText")},
      {"Make the first \"hello\" say \"welcome\" in his voice",
       {">set Text say:NewText"},
       [](const Match& match) {
         const Slot& text = *match.slot("Text");
         // "Make this person say ...", where it is selected
         const bool isPlace =
             !text.target.isQuoted &&
             hasAny(wordsOf(text.text), "where when person speaker voice guy man woman lady");
         return isPlace ? Reading{.fits = false} : replaceText(match, "Text", "say:NewText");
       }},
      {"Speaker 1 is Ann",
       {">Speaker is Name"},
       [](const Match& match) {
         // "The weather is nice" is no request.
         const Slot& name = *match.slot("Name");
         const bool isPlace = name.begin > match.slot("is")->end;  // "... is from Berlin"
         // Only a numbered label can be given a name by a plain "is". For speakers with proper
         // names, "Bob is tired" would otherwise rename Bob, and a digit suggests an age or a
         // count.
         if (isPlace || !match.text("Speaker").startsWith(u"Speaker ") || name.text[0].isDigit())
           return Reading{.fits = false};
         return renames(match.text("Speaker"), name.text,
                        name.target.isQuoted ? Naming::Quoted : Naming::Told);
       }},
      {"Speaker 3 is Speaker 2",
       {">all_of? Speaker says* is also? Speaker|anybody also?"},
       [](const Match& match) {
         const Slot& voice = *match.slot("Speaker");
         const Slot& person = *match.slot("Speaker|anybody");
         // Both must exist, and the second must follow "is" directly. The meaning below 0 keeps
         // out words such as "anybody", which fill the same slot without naming a person.
         const bool areKnown = voice.isKnown && person.isKnown && !person.text.isEmpty() &&
                               person.meaning < 0 &&
                               person.begin == match.slot("is")->end;  // not "... is like Bob"
         if (!areKnown || !voice.text.startsWith(u"Speaker ")) return Reading{.fits = false};
         const QString known = speakerLike(person.text, match.speakers);
         // Does not rename: the turns of the numbered voice go to the person who exists already.
         // The name is taken in the spelling of the speaker list if it is found there.
         return does({.tool = "set_speaker",
                      .arguments = {{"speaker_name", known.isEmpty() ? person.text : known}},
                      .places = {{"target", {}}},
                      .speaker = voice.text,
                      .isForEachTurn = true});
       }},
      {"Speaker 1 is called Ann",
       {">Speaker called:Name", ">rename Speaker new_name:Name", ">rename Speaker Name",
        ">set|replace Speaker name_word new_name:Name", ">set|replace name_word Speaker new_name:Name",
        ">set Speaker name_word Name", ">assign name_word Name new_name:Speaker",
        ">assign Speaker name_word Name", ">replace Speaker new_name:Name", ">set Speaker Name",
        ">Speaker should_be Name", ">this_is Name",
        ">shorten name_word? Speaker name_word? new_name:Name name_word*"},
       renameSpeaker},
      {"Rename Speaker 1",
       {">rename Speaker name_word?", ">set|replace name_word? Speaker name_word",
        ">set|replace name_word Speaker"},
       [](const Match& match) {
         const Slot& speaker = *match.slot("Speaker");
         if (!speaker.isKnown || speaker.text.isEmpty() || speaker.text == u"me")
           return Reading{.fits = false};
         // Keeps the name open as %1, so an answer of one word is enough. For Speaker 1 the
         // request is: rename Speaker 1 to "%1".
         Reading question =
             asks("What is the name?",
                  QStringLiteral("rename %1 to \"%2\"").arg(speaker.text, QStringLiteral("%1")));
         // Remembers who was asked about, as the answer may only refer to that speaker.
         question.subject = {.speaker = speaker.text};
         return question;
       }},
      {"Swap the names of Speaker 1 and Speaker 2",
       {">swap name_word Speaker joint Other", ">name_word swapped", ">speaker_word name_word wrong",
        ">Speaker joint Other swapped", ">swapped Speaker joint Other", ">swap name_word"},
       swapNames},
      {"“Hello” was said by Speaker 2",
       {">Target belongs_to Speaker lines? not_said:Speaker?", ">Target is Speaker lines? not_said:Speaker?",
        ">set word|lines? Target new_name:Speaker"},
       [](const Match& match) {
         const Target& words = match.slot("Target")->target;
         // "The microphone line", "the words buy a scale", but not "the ad" and "the intro"
         const bool isSentence =
             words.isSentence && (!words.isTopic || words.sentences == 1 || !match.has("is"));
         // Several words that are no thing of the editor can be a spoken phrase even without
         // quotes.
         const bool isSaid = !words.isSentence && !words.isThing && words.text.contains(u' ');
         const bool isGiven = match.has("new_name:Speaker");
         const Slot& speaker = *match.slot(isGiven ? "new_name:Speaker" : "Speaker");
         // Next to quoted words, a name with a capital is accepted though no speaker has it yet.
         const bool isNamed =
             speaker.isKnown || (words.isQuoted && !speaker.text.isEmpty() && speaker.text[0].isUpper());
         // The weaker the verb, the stronger the proof. "Belongs to" accepts quotes, a sentence or
         // a phrase; "set" needs quotes; a plain "is" needs a sentence, or a phrase with a
         // possessive, as in "the words buy a scale are Bob's".
         const bool isClear = match.has("belongs_to") ? words.isQuoted || isSentence || isSaid
                              : isGiven               ? words.isQuoted
                                                      : isSentence || (isSaid && speaker.isPossessive);
         return isClear && isNamed && isNamedAtOnce(match, speaker) ? setSpeaker(match)
                                                                    : Reading{.fits = false};
       }},
      {"Merge Speaker 3 with Speaker 2",
       {">merge Speaker with:Speaker", ">merge Speaker joint Other", ">Speaker joint Other same_person",
        ">assign|move all_of by_person:Speaker new_name:Speaker",
        ">assign|move all_of|what* Speaker says|lines new_name:Speaker"},
       [](const Match& match) {
         const bool isGiven = match.has("new_name:Speaker");  // "Give all that Speaker 3 says to Bob"
         // Each pattern names the two speakers differently. The first one gives and the second one
         // receives, as long as the check of the labels below does not turn them around.
         const Slot &one = *match.slot(match.has("by_person:Speaker") ? "by_person:Speaker" : "Speaker"),
                    &other = *match.slot(isGiven              ? "new_name:Speaker"
                                         : match.has("Other") ? "Other"
                                                              : "with:Speaker");
         // "The same person" is believed only if a numbered label is involved, which may well be a
         // second voice of somebody known.
         const bool isNumbered = one.text.startsWith(u"Speaker ") || other.text.startsWith(u"Speaker ");
         if (!one.isKnown || !other.isKnown || (match.has("same_person") && !isNumbered))
           return Reading{.fits = false};  // "Ann and Bob are the same"
         // Makes the proper name survive. "Merge Bob with Speaker 3" moves the turns of Speaker 3
         // to Bob, although Bob was named first. If both are numbered, or neither is, the first
         // goes into the second; "give ... to" has a direction of its own and keeps it.
         const bool isFirst =
             isGiven || one.text.startsWith(u"Speaker ") || !other.text.startsWith(u"Speaker ");
         return does({.tool = "set_speaker",
                      .arguments = {{"speaker_name", isFirst ? other.text : one.text}},
                      .places = {{"target", {}}},
                      .speaker = isFirst ? one.text : other.text,
                      .isForEachTurn = true});
       }},
      {"This is Tom talking",
       {">this_is Name speaking+"},
       [](const Match& match) {
         const QString name = match.text("Name");
         // Meant for a person who is new to the recording. Without a selection nobody knows which
         // voice is talking, and a known name would mean a change of speaker and no new name.
         if (!match.hasSelection || match.slot("Name")->isKnown || !name[0].isUpper())
           return Reading{.fits = false};
         return does({.tool = "rename_speaker", .arguments = {{"new_speaker", name}}, .speaker = QString()});
       }},
      {"The sponsor's sentence has the wrong speaker",
       {">Target wrong speaker_word", ">wrong speaker_word Target"},
       [](const Match& match) {
         // The request below describes the sentence by its topic, so there must be one.
         const Target& words = match.slot("Target")->target;
         if (!words.isSentence || !words.isTopic) return Reading{.fits = false};
         // Filling in the topic leaves %2 as the lowest gap, which the next call fills: "assign
         // the sponsor sentence to %2" becomes "... to Bob". Each speaker gets an option of his
         // own, and the last line keeps a gap for anybody else.
         const QString request = QStringLiteral("assign the %1 sentence to %2").arg(words.text);
         QList<Question::Option> options;
         for (const QString& speaker : match.speakers)
           options << Question::Option{speaker, request.arg(speaker)};
         return asks("Whose words are they?", request.arg(QStringLiteral("%1")), options);
       }},
      {"This is Speaker 2 talking",
       {">Place Speaker speaking not_said:Speaker?", ">Speaker speaking selection not_said:Speaker?",
        ">Speaker said_there selection not_said:Speaker?",
        ">selection says by_person:Speaker not_said:Speaker?",
        ">assign speaker_word? Target new_name:Speaker lines?", ">set|assign Target under:Speaker name_word?",
        ">set speaker_word Target new_name:Speaker", ">set Speaker speaker_word Target"},
       [](const Match& match) {
         // An unknown name with a capital over a selection is a new name for the voice there, so
         // it is renamed and not assigned.
         const Slot* const stranger = match.slot("Speaker");  // "Karim is talking here"
         if (stranger && !stranger->isKnown && match.hasSelection && match.has("selection") &&
             !stranger->target.isQuoted && !stranger->text.isEmpty() && stranger->text[0].isUpper())
           return does({.tool = "rename_speaker",
                        .arguments = {{"new_speaker", stranger->text}},
                        .speaker = QString()});
         // Some of these patterns have a Place, or just the selection, but setSpeaker reads
         // Target. The copy gets that slot, with an empty one for the selection.
         Match complete = match;
         if (!match.has("Target"))
           complete.slots["Target"] = match.has("Place") ? *match.slot("Place") : Slot();
         return setSpeaker(complete);
       }},
      {"This is Speaker 2",
       {">this_is Speaker speaking* selection? not_said:Speaker?", ">this_is Speaker lines",
        ">set|replace speaker_word new_name:Speaker",
        ">selection|selected_sentence is Speaker speaking* not_said:Speaker?",
        ">speaker_word selection|selected_sentence is Speaker", ">set Speaker speaker_word selection",
        ">selection|selected_sentence belongs_to Speaker not_said:Speaker?"},
       [](const Match& match) {
         Match complete = match;
         complete.slots["Target"] = Slot();
         // With a selection, "this" is what is selected. Without one, it is the text of the
         // question before, if there was any.
         const auto& asked = match.subject->target;  // "Who said “hello”? I think it was Ann"
         if (!match.hasSelection && asked && !asked->text.isEmpty()) complete.slots["Target"].target = *asked;
         // setKnownSpeaker reads only the Speaker slot, so the name found after "to" is moved
         // there.
         if (match.has("new_name:Speaker")) complete.slots["Speaker"] = *match.slot("new_name:Speaker");

         return setKnownSpeaker(complete);
       }},

      {"There is an \"um\" before \"hello\"",
       {"in:Part? there_is word? Text some_place*", ">after:Target there_is word? Text",
        ">after:Target Speaker|anybody says|going word? Text",
        ">before:Target Speaker|anybody says|going word? Text", ">before:Target there_is word? Text",
        ">in:Part? Speaker|anybody says|going word? Text some_place*"},
       tellsWhatIsSaid},

      // ---- Reading
      {"Is there music?",
       {"are_there music+ everything*", "are_there other_sounds+ everything*",
        "are_there noise+ everything*"},
       [](const Match&) {
         // Answers with what can be done instead, and as a remark, since no step could find this
         // out.
         return Reading{
             .refusal = QStringLiteral(
                 "I can't tell: I know the words, speakers, pauses and levels, but not what else is "
                 "to be heard. \"Separate the music\" puts music on its own layer."),
             .isRemark = true};
       }},
      {"Where do we mention \"hello\"?",
       {">where_said mention Text", ">where_said Speaker|anybody mention Text", ">find Text",
        ">how_many are_on? Text in_it*", ">find where_said mention Text", ">find? where_said Text mention",
        ">are_on word? Text in_it|everywhere", ">find? mention+ Text", ">where_is Text",
        ">what Speaker|anybody mention Text", ">where_said Text everywhere",
        ">where_said Speaker|anybody mention Text or_else NewText",
        ">where_said anybody except:Speaker mention Text", ">who except:Speaker mention Text"},
       findText},
      {"How many filler words are there?",
       {"how_many filler|profanity+ are_there* Speaker? says*", ">any filler|profanity+ in_it*",
        "are_there filler|profanity+ in_it*", "where_said|when|who anybody|Speaker? says* filler|profanity+",
        "how_many anybody|Speaker says* filler|profanity+", "find filler|profanity+"},
       [](const Match& match) {
         const Slot& kind = *match.slot("filler|profanity");
         if (kind.end == 0 && !match.has("find"))
           return Reading{.fits = false};  // "There are many ums, do something"
         const Slot *const asked = match.slot("where_said|when|who"), *const who =
                                                                          match.slot("anybody|Speaker");
         if (asked && who && who->begin < asked->begin && isOneOf((*match.words)[asked->begin], "is are was"))
           return Reading{.fits = false};  // "Bob's crutch word is “you know”"
         const bool areFillers = kind.text == u"filler";
         // The word in the slot chooses the list. It becomes anyOf, so one step finds all words of
         // the kind.
         Step step = {.tool = "find_text", .anyOf = areFillers ? fillersIn(match) : kSwearWords};
         for (const char* part : {"Speaker", "anybody|Speaker"})
           if (const Slot* const speaker = match.slot(part);
               speaker && speaker->isKnown && !speaker->text.isEmpty())
             step.speaker = speaker->text;
         return does(step);
       }},
      {"Where is the longest pause?",
       {"where_is|what|how_long|when|find|read? longest+ silence+ are_there*", ">where_is silence",
        ">find silence"},
       [](const Match& match) {
         // Only "the longest" singles out one pause that a later "it" can mean. The plain question
         // shows the same line but leaves the subject empty.
         return does({.tool = "transcript_lines", .extreme = Extreme::LongestPause},
                     match.has("longest") ? Subject{.pause = longestPause()} : Subject());
       }},
      {"How long is the pause after \"hello\"?",
       {"how_long|how_many Pause are_there* takes*"},
       [](const Match& match) {
         // An empty slot has no neighbour to measure from, so it must be sorted out before
         // near.front() is read. "The pause after “hello”" has beside at 1 and gives the place
         // after "hello".
         const Slot& pause = *match.slot("Pause");
         if (pause.text.isEmpty()) return Reading{.fits = false};
         return does({.tool = "inspect_range",
                      .places = {{pause.target.beside > 0 ? "after" : "before", pause.target.near.front()}},
                      .ofPresentLength = 1});
       }},
      {"How long does Speaker 1 speak?",
       {"how_long|how_many|share Speaker says|speaking+ are_there*", ">share are_on Speaker speaking",
        "share+ anybody|speaking+ each_one*"},
       calls("get_transcript_stats")},
      {"What does Speaker 1 say last?",
       {">find|read? what Speaker says last|first|end|start",
        ">find|read|what? last|first what? Speaker says", ">what says Speaker last|first|end|start",
        ">who speaking last|first|end|start", ">what last|first word everything*"},
       [](const Match& match) {
         // "Who speaks first?" has no speaker, so an empty slot is used and the sentence is sought
         // among all speakers. A name that belongs to nobody is declined.
         const Slot speaker = match.has("Speaker") ? *match.slot("Speaker") : Slot();
         if (!speaker.isKnown && !speaker.text.isEmpty()) return Reading{.fits = false};
         // The two groups of patterns use different keys for the same question, so both are tried.
         const QString which =
             match.has("last|first") ? match.text("last|first") : match.text("last|first|end|start");
         // "Last" and "end" count from the back with -1, the others from the front with 1.
         const int place = which == u"last" || which == u"end" ? -1 : 1;
         return does({.tool = "transcript_lines",
                      .places = {{"target",
                                  {.kind = Target::Kind::Text,
                                   .speaker = speaker.text,
                                   .occurrence = place,
                                   .isSentence = true}}}},
                     {.speaker = speaker.text});
       }},
      {"When does Speaker 1 speak?",
       {">who Speaker", ">when Speaker says", ">when says Speaker", ">find all_of? Speaker lines",
        ">what lines Speaker says", ">what lines belongs_to Speaker", ">find all_of Speaker says",
        ">what Speaker says", ">read all_of Speaker says", ">read Speaker lines",
        ">read only? all_of* lines|transcript by_person:Speaker", ">when Speaker speaking",
        ">when|where_said Speaker begins", ">what says Speaker"},
       [](const Match& match) {
         // "Who is ...?" can be about anybody in the world, so here the name must be that of a
         // speaker.
         if (match.has("who") && !match.slot("Speaker")->isKnown) return Reading{.fits = false};
         const QString speaker = match.text(match.has("Speaker") ? "Speaker" : "by_person:Speaker");
         return does({.tool = "find_speaker", .speaker = speaker}, {.speaker = speaker});
       }},
      {"Read me the first 15 seconds",
       {"read+ transcript? Part|selection", "read transcript? Target", "read+ transcript",
        ">transcript in:Part|Part"},
       [](const Match& match) {
         Step step = {.tool = "read_transcript"};
         // A later part in this list would replace an earlier one. With none of them, the step has
         // no place and asks for the transcript as a whole.
         for (const char* part : {"Part|selection", "Target", "in:Part|Part"})
           if (const auto place = match.target(part)) step.places = {{"target", *place}};
         return does(step);
       }},
      {"What is said at 0:30?",
       {">read|find? what anybody? said in:Target|Target",
        ">what in:Target",
        ">read what in:Part",
        ">what Part",
        ">what said Part",
        ">what Part says",
        ">what Speaker says in:Part",
        ">what transcript Part",
        ">find|where_is Part",
        ">where_said|when Part comes|begins",
        ">what sentence? comes after:Target",
        ">what said after:Target",
        ">what Speaker|anybody says after:Target",
        ">what sentence|word? comes before:Target",
        ">what Speaker|anybody says before:Target",
        ">are_on Speaker speaking in:Part",
        ">what anybody? said end",
        ">what anybody? said start",
        ">how_does everything|it_all begin",
        ">how_does everything|it_all finish"},
       [](const Match& match) {
         // Set in stages, where a later one replaces an earlier one: first the named part, then
         // the sentence beside a target, then the first or last sentence.
         Place place = match.has("Part") ? Place{"target", *match.target("Part")} : placeOf(match);
         for (const auto& [beside, side] : {std::pair("after:Target", 1), std::pair("before:Target", -1)})
           if (const auto target = match.target(beside))
             place.target = {
                 .kind = Target::Kind::Text, .isSentence = true, .near = {*target}, .beside = side};
         const bool isEnd = match.has("end") || match.has("finish");
         if (isEnd || match.has("start") || match.has("begin"))
           place.target = {.kind = Target::Kind::Text, .occurrence = isEnd ? -1 : 1, .isSentence = true};
         // No line in particular was asked for, so another request has to answer this.
         if (place.target.kind == Target::Kind::Everything) return Reading{.fits = false};
         const bool isSelection = place.target.kind == Target::Kind::Selection;
         Reading reading =
             does({.tool = isSelection ? "inspect_range" : "transcript_lines", .places = {place}});
         // The lines shown become the subject. The selection needs none, because it can be
         // referred to anyway.
         if (!isSelection) reading.subject = about(place.target);  // "... and slow it down"
         return reading;
       }},
      {"Who speaks the most?",
       {"who speaking|says* most|least|loudest|quietest+ speaking|speakers|Speaker*"},
       [](const Match& match) {
         static const std::map<QString, Extreme> extremes = {{"most", Extreme::MostTalk},
                                                             {"least", Extreme::LeastTalk},
                                                             {"loudest", Extreme::Loudest},
                                                             {"quietest", Extreme::Quietest}};
         // at() throws for a key that is not in the map, so the alternatives in the pattern and
         // the four keys above must stay the same.
         const Extreme extreme = extremes.at(match.text("most|least|loudest|quietest"));
         return does({.tool = "get_transcript_stats", .extreme = extreme});
       }},
      {"How many words are there?",
       {"how_many count_of+ speaking* are_there* everything?",
        "read? how_many count_of Speaker says*",
        "find|read speakers+",
        "read|what? count_word count_of? everything?",
        "how_long are_there* everything?",
        "read|what how_long everything?",
        "where_said Speaker speaking most|least|each_one+ Speaker*",
        ">how_long|how_many Speaker speaking most|least|each_one Speaker",
        "how_long|how_many|when speaking* most|least|each_one+",
        "how_long|when? who speaking+ are_there* everything?",
        "count_of+ each_one* are_there* everything?",
        ">what speakers+ called",
        ">what Speaker called",
        "what count_of+ everything?",
        "who are_there everything?",
        "who in_it",
        ">what name_word Speaker",
        "are_there silence+ in_it*",
        "are_on anybody|it_all|everything over:Duration",
        "are_on it_all|everything should_be:Duration",
        "how_many|how_long silence+ are_there* takes*"},
       calls("get_transcript_stats")},
      {"What's in the selection?",
       {">what Place", ">what selection", ">who selection", ">who speaking Place",
        "what word+ selected_word|selection", ">who says selection|those", ">who says selected_sentence",
        ">whose voice|lines|word selection", ">whose voice|lines|word are_on selection"},
       [](const Match& match) {
         const Place place = match.has("Place") ? placeOf(match) : Place{"target", {}};
         const bool wantsSpeaker = match.has("who") || match.has("whose");
         // Two slots mean that nothing but "who" and "this" was said. With nothing selected,
         // "this" is the recording, and the statistics tell who speaks in it.
         if (match.has("who") && match.slots.size() == 2 && match.has("selection") && !match.hasSelection)
           return does({.tool = "get_transcript_stats"});  // "Who's in this?"
         return does({.tool = wantsSpeaker ? "transcript_lines" : "inspect_range", .places = {place}});
       }},
      {"How long is this part?",
       {"how_long Target takes?", "how_long between? Target", ">how_long Few Part"},
       [](const Match& match) {
         const Place place = placeOf(match, "targets");
         // A number of things, as in the pattern with Few, only makes sense here as a stretch
         // between two points.
         if (match.has("Few") && place.target.kind != Target::Kind::Between) return Reading{.fits = false};
         const Slot* const part = match.slot("Target");  // "How long is this?"
         // One word, as "this", that points to nothing and has no selection behind it means the
         // whole recording. The pattern with Few has no Target slot, but its place is a stretch
         // between two points and so the first comparison fails before part is read.
         const bool isNothing =
             place.target == Target() && !match.hasSelection && part->end - part->begin == 1;
         if (isNothing || place.target.kind == Target::Kind::Everything)
           return does({.tool = "get_transcript_stats"});
         return does({.tool = "measure_segments", .places = {place}});
       }},
      {"How loud is the episode?",
       {"read|find|what? how_loud+ are_there? volume* everything? lufs* Platform?",
        "read|find? how_loud+ Part lufs*", "read|find|what|how_many volume+ lufs everything?",
        "read|find|what|how_many lufs everything?", "lufs", "how_loud+ lufs* it_all|everything"},
       [](const Match& match) {
         Step step = {.tool = "measure_loudness"};
         // "Everything" is left out as a place, so that the whole recording is measured as if no
         // part had been named.
         if (const auto part = match.target("Part"); part && part->kind != Target::Kind::Everything)
           step.places = {{"target", *part, true}};
         return does(step);
       }},
      {"How many places would change if I replaced \"hello\" with \"welcome\"?",
       {">how_many would_change+ if? replace Text with:NewText",
        ">how_many would_change Text would_change NewText",
        ">if replace Text with:NewText how_many would_change+",
        ">would_change+ if replace Text with:NewText"},
       [](const Match& match) {
         // Only counts what would be found, and changes nothing. All places are wanted, hence
         // replace_all, and the old text alone decides how many there are.
         return does({.tool = "resolve_replace",
                      .arguments = {{"target_text", match.text("Text")}, {"replace_all", true}},
                      .told = match.text(match.has("with:NewText") ? "with:NewText" : "Text")});
       }},
      {"What are the current settings?",
       {"what|read|find|how_many state+ are_there*", "are_there state+", "what volume+ master|music+ state?",
        ">are_on Speaker mute|loud|quiet", ">are_on Speaker louder|quieter than Speaker",
        "are_on+ music on|off", "what this_composition name_word|called",
        "how_high|how_loud everyone volume*", ">are_on volume fine?", ">are_there selected_word"},
       [](const Match& match) {
         // Patterns without a speaker leave this null and are answered at once. Where one was
         // mentioned, he must exist, because the state can tell nothing about a stranger.
         const Slot* const speaker = match.slot("Speaker");
         const bool isNobody = speaker && (!speaker->isKnown || speaker->text.isEmpty());
         return isNobody ? Reading{.fits = false} : does({.tool = "get_editor_state"});
       }},
  };
}
