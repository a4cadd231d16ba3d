/*
 * Judges whether some words can be a name, and turns the answer into a reading. likelihoodOfName
 * gets stricter the less clearly the request says that a name follows, and renames then gives the
 * name, asks about it or says that it doesn't fit. The other functions compare a new name with the
 * known speakers, by its words and by similar spelling. They keep no state, and an empty text is
 * never taken for a name.
 */
#include "backend/assistant/language/requests/names.h"

#include "backend/assistant/language/clauses/moods.h"
#include "backend/assistant/language/requests/readings.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/language/words/spelling.h"
#include "backend/assistant/language/words/written_forms.h"

namespace {

// `at` has to be a valid position, as it is used as an index without a check.
bool means(const Words& words, int at, int meaning) {
  return std::ranges::any_of(Lexicon::instance().meaningsIn(words)[size_t(at)],
                             [&](const Lexicon::Found& found) { return found.meaning == meaning; });
}

/// "A better name", "something funny", "in capitals": only what kind of name it is to be
bool tellsOfName(const Words& words) {
  static const int noWords = meaning("no words");
  // A pronoun among several words shows a sentence. For a single word, the list below decides.
  const bool isSentence = words.size() > 1 && hasAny(words, "him her it it's he she they them");
  return isSentence ||  // "Call Bob and tell him ..."
         isOneOf(
             words[0],
             "a an back again secret unknown missing private too first last next there here above below this "
             "that yesterday today tonight me us him her them about at on off looks sounds feels seems reads "
             "is was") ||
         spellingAt(words, 0, int(words.size())) || means(words, 0, noWords);
}

/// "Deaf", "Italian", "a robot", "loud"
bool tellsWhatHeIs(const Words& words, bool isTitled) {
  // The first word is enough for a nationality or a description, even with a capital letter.
  static const int nationality = meaning("nationality");
  if (means(words, 0, nationality) || isDescribing(words[0].key)) return true;
  // Small letters make any known word doubtful. With a capital letter, a name may well be a word
  // of the lexicon.
  return !isTitled && std::ranges::any_of(words, [](const Word& word) {
    return Lexicon::instance().has(word.key) || isDescribing(word.key);
  });
}

/// "Anne" for Ann, "Bobby" for Bob
bool areForms(const QString& one, const QString& other) {
  // "Bobby" has 5 letters, no more than 3 + 5, and begins with "Bob", so it fits. "Announcer" has
  // 9 and is too long for "Ann". The longer form has to be the second argument.
  constexpr qsizetype kShortest = 3, kMostMore = 5;  // "Announcer" isn't Ann.
  return areSpelledAlike(one, other) || (one.size() >= kShortest && other.size() <= one.size() + kMostMore &&
                                         other.startsWith(one, Qt::CaseInsensitive));
}

}  // namespace

Likelihood likelihoodOfName(const QString& text, Naming naming) {
  using enum Likelihood;
  const Words words = wordsOf(text);
  // Without any words there is no name, and from here on the text has a first letter to look at.
  if (words.isEmpty() || QStringView(u"?!").contains(text.back())) return No;  // A sentence that is said
  // Has to come before the checks of the words: in quotation marks, even "the" may be a name.
  if (naming == Naming::Quoted) return Yes;
  const bool isTitled = text[0].isUpper();
  if (!isTitled && tellsOfName(words)) return No;
  // A small word at the end shows that the text was cut off or goes on.
  if (words.last().initial().isLower() &&
      isAny(words.last(), {"for", "the", "a", "an", "of", "and", "or", "but", "as", "from", "than"}))
    return No;  // "Technician for"
  if (naming == Naming::Ordered) return Yes;
  if (naming == Naming::Called) {
    // Without a capital letter, one word passes, and two pass unless the first describes
    // something. "Hard to spell" has three and is no name.
    constexpr qsizetype kLongest = 2;  // in words without a capital letter
    return isTitled || words.size() < kLongest || (words.size() == kLongest && !isDescribing(words[0].key))
               ? Yes
               : No;
  }
  const bool isDoubtful = tellsWhatHeIs(words, isTitled);
  // The words may be about his sound here, so doubt leads to a question and not to a No.
  if (naming == Naming::Changed) return isTitled || !isDoubtful ? Yes : Perhaps;
  const bool isOwned = text.contains(u"'s") || text.contains(u"’s");  // "Bob's friend"
  // "Speaker 3 is ..." mostly describes him, so doubtful words in small letters are turned down
  // without asking.
  if (isOwned || (!isTitled && isDoubtful)) return No;
  return isTitled && !isDoubtful ? Yes : Perhaps;
}

bool isWrittenAsTitle(const QString& text) {
  const Grammar grammar(text, {});
  const Words& words = grammar.words();
  // A single word isn't enough. The check for an order keeps "Mute Bob" out, although both of its
  // words have capitals.
  return words.size() > 1 && !Moods(grammar).isOrder(0) && std::ranges::all_of(words, [](const Word& word) {
           return word.kind == Word::Kind::Plain && (word.initial().isUpper() || word.initial().isDigit());
         });
}

Reading renames(const QString& speaker, const QString& name, Naming naming) {
  const Likelihood likelihood = likelihoodOfName(name, naming);
  // His own name changes nothing, whether in capital or small letters.
  if (likelihood == Likelihood::No || name.compare(speaker, Qt::CaseInsensitive) == 0) return {.fits = false};
  // The request behind the question puts the name in quotation marks, where it is no longer in
  // doubt. After "Speaker 3 is ..." the question is just a remark, so that it gives way to
  // anything else that is asked for.
  if (likelihood == Likelihood::Perhaps)
    return {.question = whether(QStringLiteral("Is “%1” the name of %2?").arg(name, speaker),
                                QStringLiteral("rename %1 to \"%2\"").arg(speaker, name)),
            .isRemark = naming == Naming::Told,
            .subject = {.speaker = speaker}};
  return readings::does({.tool = "rename_speaker", .arguments = {{"new_speaker", name}}, .speaker = speaker},
                        {.speaker = speaker});
}

QString speakerLike(const QString& name, const QStringList& speakers) {
  // A capital letter in front and a small linking word later on show a title, and a speaker in it
  // isn't the one who gets the name.
  static const QRegularExpression kTitle(QStringLiteral("^\\p{Lu}.* (with|and|of|for|by|about|in|at|on) "));
  if (name.contains(kTitle)) return {};  // "Sourdough with Bob"
  // The exact round goes through all speakers first. So a speaker who has the very same word wins
  // over an earlier one whose name is merely similar. Words of one or two letters and "Speaker 3"
  // are too weak to compare.
  for (const bool isExact : {true, false})
    for (const QString& speaker : speakers)
      for (const QString& word : speaker.split(u' '))
        for (const QString& other : name.split(u' '))
          if (!speaker.startsWith(u"Speaker ") && word.size() > 2 &&
              (isExact ? word.compare(other, Qt::CaseInsensitive) == 0 : areForms(word, other)))
            return speaker;
  return {};
}

QString respelled(const QString& name, const QString& speaker) {
  QStringList words = speaker.split(u' ');
  const auto similar =
      std::ranges::find_if(words, [&](const QString& word) { return areSpelledAlike(word, name); });
  // For "Ann Lee", "Anne" replaces the first word and gives "Anne Lee". A name of several words,
  // one that resembles no word, or one that is already there is returned as it is. `similar`
  // points into the list, which mustn't change before the new word is written.
  if (name.contains(u' ') || similar == words.end() || words.contains(name)) return name;
  *similar = name;
  return words.join(u' ');
}
