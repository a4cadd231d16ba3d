/*
 * Reads what a person typed in reply to a question: one of its options, a text of their own, or
 * neither. answerOrRequestIn() looks for a clear choice, then gives way to anything that is a
 * request of its own, and leaves the rest to answerIn(). An empty result means that the text
 * doesn't answer the question. completed() puts a text into the question's request, and asks back
 * when it is unsure. No state is kept between calls; the order of the tests decides.
 */
#include "backend/assistant/answers.h"

#include <QRegularExpression>

#include "backend/assistant/language/hints.h"
#include "backend/assistant/language/labels.h"
#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words.h"

namespace {

// Compares the whole text, so "cancel" doesn't cover "cancel that", and each wording needs its own
// entry between the bars.
bool isOneOf(const QString& text, const char* texts) {
  return QString::fromLatin1(texts).split(u'|').contains(plainText(text));
}

/// "Yes, please", "Yes, precisely that one"
bool agrees(const QString& text) {
  const Words words = wordsOf(text);
  const bool isYes = isAny(words.value(0), "yes yeah yep yup right exactly precisely") &&
                     !hasAny(words, "but not no and undo") &&
                     std::ranges::all_of(words, [](const Word& word) {
                       return word.kind == Word::Kind::Break || isSmall(word);
                     });
  return isYes || isOneOf(text, "ok|okay|sure|please do|do it|do that|go ahead");
}

/// "Night Cut": it is a name, whatever else its words mean.
bool isWrittenAsTitle(const QString& text) {
  // One word isn't enough, since any sentence may begin with a capital. "Night Cut 2" passes,
  // "Night cut" doesn't. Skipping empty parts keeps front() valid.
  const QStringList words = text.split(u' ', Qt::SkipEmptyParts);
  return words.size() > 1 && std::ranges::all_of(words, [](const QString& word) {
           return word.front().isUpper() || word.front().isDigit();
         });
}

/// Which one of so many a typed text means: "the second one please", "the first, no, the last"
std::optional<qsizetype> placeIn(const Words& words, qsizetype count, bool mayCount) {
  constexpr std::string_view kCorrecting = "no wait sorry actually mean meant rather";
  std::optional<qsizetype> place;
  for (int at = 0; at < words.size(); ++at) {
    // "One" isn't counted, because in "the second one" it is no number.
    const auto number = mayCount && !words[at].is("one") ? numberAt(words, at) : std::nullopt;
    if (const auto order = number ? number : ordinalAt(words, at)) {
      // Looks back two words at most: "not the first" is denied, and leaves an earlier place as it
      // was.
      const bool isDenied = hasAny(words.first(at).last(std::min(at, 2)), "not");
      if (!isDenied && place && !hasAny(words.first(at), kCorrecting)) return std::nullopt;  // "1, 2"
      // Places count from 0, and negative values from the end. Of three options, 2 gives 2 - 1 =
      // 1, and -1 gives 3 - 1 = 2.
      if (!isDenied) place = qsizetype(order->value) + (order->value < 0 ? count : -1);
      // Skips the further words that belong to the number; the loop itself adds the last one.
      at += order->length - 1;
    } else if (words[at].kind != Word::Kind::Break && !isAny(words[at], kCorrecting) &&
               !isAny(words[at], "the yes one option number not i just only please take want")) {
      // One word that has nothing to do with choosing makes the whole text something else.
      return std::nullopt;
    }
  }
  return place && *place >= 0 && *place < count ? place : std::nullopt;
}

/// The option that a typed text chooses, whatever else the same words might ask for: "the first one", "yes"
std::optional<Answer> choiceIn(const QString& text, const AskedQuestion& question) {
  const QStringList& options = question.options;
  const QString said = plainText(text), last = options.value(1);
  const Words words = wordsOf(text);
  const auto option = [&](qsizetype place) {
    // A place outside the list, such as the -1 of a failed indexOf, reads as an empty string and
    // so gives no answer.
    return options.value(place).isEmpty() ? std::nullopt : std::optional(Answer{int(place), options[place]});
  };
  const auto beginsSo = [&](const QString& label) {
    return plainText(label).section(u' ', 0, 0) == said.section(u' ', 0, 0);
  };
  if (meansAll(text)) return option(options.indexOf(kAllOfThem));
  if (const auto same = std::ranges::find(options, said, plainText); same != options.end())
    return option(same - options.begin());
  const QString letter = said.startsWith(u"option ") ? said.mid(7) : said;  // They are shown as "A", "B", ...
  // "b" gives 1. A letter beyond the last option gives nothing here, and the text is read on.
  if (letter.size() == 1 && letter[0].isLetter())
    if (const auto lettered = option(letter[0].unicode() - u'a')) return lettered;
  // "All" and "none" aren't counted, so that the last one means the last real option.
  const qsizetype places = options.size() - options.count(kAllOfThem) - options.count(kNoneOfThem);
  // A number is a place only where it can't be meant as text, and where no option begins with the
  // same word: with "2 minutes" on offer, "2" isn't the second option.
  const bool mayCount = !question.takesText && std::ranges::none_of(options, beginsSo);
  if (words.size() < 2 || !words[0].is("no"))  // "No, only the first piece"
    if (const auto place = placeIn(words, places, mayCount)) return option(*place);
  // The rest answers "Shall I?", and not "which one?".
  if (options.size() != 2 || !(last.startsWith(u"No") || last.startsWith(u"Keep") || last == kNoneOfThem))
    return std::nullopt;
  // "Delete it" for "Delete “Teaser”". "Delete breaths" is something else.
  const bool isShort = words.size() == 1 || (words.size() == 2 && isAny(words[1], "it that this them"));
  // Yes means the first option and no the second. That holds only because the check above lets
  // through nothing but pairs whose second option refuses.
  if (agrees(text) || (isShort && beginsSo(options[0]))) return option(0);
  return declines(text) ? option(1) : std::nullopt;
}

}  // namespace

bool meansAll(const QString& text) {
  return isOneOf(text,
                 "all|all of them|all of these|all of those|all please|both|both of them|both please|every "
                 "one|everything|each of them|all two|all three|them all");
}

// Doubt and delay, such as "not sure" or "wait", count as a no too.
bool declines(const QString& text) {
  return isOneOf(
      text,
      "no|nope|nah|no thanks|no thank you|cancel|cancel that|never mind|nevermind|nvm|nothing|none|none of "
      "them|neither|forget it|leave it|don't|i don't know|don't know|no idea|not sure|no leave it|leave it "
      "as it is|same as before|as it was|wait|hold on");
}

bool beginsAsRequest(const QString& text) {
  return isAny(
      wordsOf(text).value(0),
      "add bring change chop clean copy cut delete ditch drop erase find get keep lose make move mute "
      "open play put remove rename replace scrap shorten snip swap take tidy trim turn");
}

bool isTalk(const QString& text) {
  constexpr qsizetype kFewest = 3;  ///< "Make bread" may be a text, "make bread louder" asks for something.
  constexpr std::string_view kFirst =
      "no nope nah ah oh hmm hm er wait is are what who why how where and also but now can you good ok "
      "please not sorry fine okay same don't";
  const Words words = wordsOf(text);
  // Titles are sorted out first, or "What Now" would be talk because of its first word.
  if (words.size() < 2 || words[0].kind != Word::Kind::Plain || isWrittenAsTitle(text)) return false;
  return text.trimmed().endsWith(u'?') || isAny(words[0], kFirst) ||
         (words.size() >= kFewest && beginsAsRequest(text));
}

std::optional<Answer> answerIn(const QString& text, const AskedQuestion& question) {
  if (const auto choice = choiceIn(text, question)) return choice;
  const QString said = plainText(text);
  const bool isYes = agrees(text) && !text.contains(u'"');  // It tells nothing that was asked for.
  // What agrees, declines or means all, but chose nothing above, names no option and is no text to
  // use either. "All" may still be one where the question takes text.
  if (said.isEmpty() || isYes || declines(text) || (meansAll(text) && !question.takesText))
    return std::nullopt;
  QList<int> named;
  for (int i = 0; i < int(question.options.size()); ++i) {
    // With a space on both sides only whole words match: "ann" is found in "mute ann", but not in
    // "mute anna".
    const QString label = plainText(question.options[i]) + u' ';
    // "Delete everything" is more than "Delete everything Tom says".
    const bool isMore = said.contains(u' ') && label.startsWith(said + u' ');
    if (said.size() > 1 && !isMore && (u' ' + label).contains(u' ' + said + u' ')) named << i;
  }
  // Two options that share the typed words leave it open which is meant, so neither is taken.
  if (named.size() == 1) return Answer{named.first(), question.options[named.first()]};
  if (!question.takesText) return std::nullopt;
  static const QRegularExpression kManner(
      "^\\s*([Cc]all (him|her|it|them|that|this)|([Hh]is|[Hh]er|[Ii]ts|[Tt]he) name is)\\s+");
  static const QRegularExpression kBefore(
      "(?i)^\\s*((yes|yeah|ok|okay|oh|just|with|to|into|it should say|the (name|word))[,:]?\\s+)+");
  static const QRegularExpression kBehind("(?i),?\\s+(please|thanks|thank you|yes)[.!]*\\s*$");
  // "Yes, with Jonas, please" becomes "Jonas": first the end goes, then every opening word in a
  // row.
  const QString bare = QString(text).remove(kBehind).remove(kBefore).trimmed();
  if (const auto choice = choiceIn(bare, question)) return choice;       // "Yes, engine"
  const bool isPolite = text.contains(kBehind) && !text.contains(u'"');  // "With Jonas, please"
  // -1 marks a text that is none of the options. The opening words go only when a polite ending
  // shows that they are talk; otherwise "Just Friends" would lose half its name. "Call her Ann"
  // gives "Ann" either way.
  return Answer{-1, isPolite ? bare : QString(text).remove(kManner).trimmed()};
}

std::optional<Answer> answerOrRequestIn(const QString& text, const AskedQuestion& question,
                                        const QStringList& speakers) {
  if (const auto choice = choiceIn(text, question)) return choice;
  // "Mute Ann" asks for something, and "it's Ann" only answers. "Night Cut" is a name, whatever it means.
  const bool isOrder = beginsAsRequest(text),
             isTitle = question.takesText && isWrittenAsTitle(text) && !isOrder;
  if (question.takesText && isTalk(text)) return std::nullopt;
  // Speakers are passed on only for an order, so that a bare name stays an answer and isn't taken
  // for a request about that person.
  if (!isTitle && isUnderstood(understand(text, {.speakers = isOrder ? speakers : QStringList()})))
    return std::nullopt;
  return answerIn(text, question);
}

Understanding completed(const Question& question, const QString& text) {
  constexpr qsizetype kShort = 3;
  static const QRegularExpression quotes("[\"“”„«»]");
  // The quotation marks only set the text off, so they don't go into the request. A text that the
  // question can't use ends in a refusal.
  const auto plan = question.completed(QString(text).remove(quotes));
  if (!plan) return Refusal{};
  // Up to three words, a title or a text in straight quotes is taken as it is. For anything else
  // the finished plan is put into the first option, so that a yes needs no second reading.
  if (wordsOf(text).size() <= kShort || isWrittenAsTitle(text) || text.contains(u'"')) return *plan;
  // "Levain is French" needn't be what shall stand there instead.
  return Question{.prompt = "Is this what you mean?",
                  .options = {{labelOf(*plan), std::make_shared<const Understanding>(*plan)}, noneOfThese()}};
}
