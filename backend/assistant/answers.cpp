#include "backend/assistant/answers.h"

#include <QRegularExpression>

#include "backend/assistant/language/hints.h"
#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words.h"

namespace {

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
  const QStringList words = text.split(u' ', Qt::SkipEmptyParts);
  return words.size() > 1 && std::ranges::all_of(words, [](const QString& word) {
           return word.front().isUpper() || word.front().isDigit();
         });
}

/// Which one of so many a typed text means: "the second one please", "the first, no, the last".
std::optional<int> placeIn(const Words& words, int count, bool mayCount) {
  std::optional<int> place;
  bool isCorrected = false, isDenied = false;
  for (int at = 0; at < words.size();) {
    const auto number = mayCount && !words[at].is("one") ? numberAt(words, at) : std::nullopt;
    if (const auto order = number ? number : ordinalAt(words, at)) {
      if (!isDenied && place && !isCorrected) return std::nullopt;  // "1, 2"
      if (!isDenied) place = int(order->value) + (order->value < 0 ? count : -1);
      isCorrected = isDenied = false;
      at += order->length;
      continue;
    }
    const bool isCorrecting = isAny(words[at], "no wait sorry actually mean meant rather");
    isCorrected |= isCorrecting;
    isDenied |= words[at].is("not");
    if (words[at].kind != Word::Kind::Break && !isCorrecting && !words[at].is("not") &&
        !isAny(words[at], "the yes one option number i just only please take want"))
      return std::nullopt;
    ++at;
  }
  return place && *place >= 0 && *place < count ? place : std::nullopt;
}

/// The option that a typed text chooses, whatever else the same words might ask for: "the first one", "yes"
std::optional<Answer> choiceIn(const QString& text, const AskedQuestion& question) {
  const QString said = plainText(text);
  const auto count = int(question.options.size());
  const auto option = [&](int place) {
    return place >= 0 && place < count ? std::optional(Answer{place, question.options[place]}) : std::nullopt;
  };
  if (meansAll(text)) return option(int(question.options.indexOf(kAllOfThem)));
  QList<int> begun;
  int places = 0;
  for (int i = 0; i < count; ++i) {
    const QString label = plainText(question.options[i]);
    if (label == said) return option(i);
    if (label.section(u' ', 0, 0) == said.section(u' ', 0, 0)) begun << i;
    places += question.options[i] != kAllOfThem && question.options[i] != kNoneOfThem;
  }
  const QString letter = said.startsWith(u"option ") ? said.mid(7) : said;  // They are shown as "A", "B", ...
  if (letter.size() == 1 && letter[0].isLetter())
    if (const auto lettered = option(letter[0].unicode() - u'a')) return lettered;
  const Words words = wordsOf(text);
  const bool isOther = words.size() > 1 && words[0].is("no");  // "No, only the first piece"
  if (const auto place = placeIn(words, places, !question.takesText && begun.isEmpty()); place && !isOther)
    return option(*place);
  // They answer "Shall I?", and not "which one?".
  const bool isOfDoing = count == 2 && (question.options[1].startsWith(QStringLiteral("No")) ||
                                        question.options[1].startsWith(QStringLiteral("Keep")) ||
                                        question.options[1] == kNoneOfThem);
  // "Delete it" for "Delete “Teaser”". "Delete breaths" is something else.
  const bool isShort = words.size() == 1 || (words.size() == 2 && isAny(words[1], "it that this them"));
  if (isShort && isOfDoing && begun.size() == 1 &&
      (words.size() > 1 || !isUnderstood(understand(text))))  // Not "play"
    return option(begun.first());
  if (isOfDoing && agrees(text)) return option(0);
  if (isOfDoing && declines(text)) return option(1);
  return std::nullopt;
}

}  // namespace

bool meansAll(const QString& text) {
  return isOneOf(text,
                 "all|all of them|all of these|all of those|all please|both|both of them|both please|every "
                 "one|everything|each of them|all two|all three|them all");
}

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
      "please "
      "not sorry fine okay same don't";
  const Words words = wordsOf(text);
  if (words.size() < 2 || words[0].kind != Word::Kind::Plain || isWrittenAsTitle(text)) return false;
  return text.trimmed().endsWith(u'?') || isAny(words[0], kFirst) ||
         (words.size() >= kFewest && beginsAsRequest(text));
}

bool isClearlyText(const QString& text) {
  constexpr qsizetype kShort = 3;
  return wordsOf(text).size() <= kShort || isWrittenAsTitle(text) || text.contains(u'"');
}

QString withoutQuotes(const QString& text) {
  static const QRegularExpression quotes(QStringLiteral("[\"“”„«»]"));
  return QString(text).remove(quotes);
}

std::optional<Answer> answerIn(const QString& text, const AskedQuestion& question) {
  if (const auto choice = choiceIn(text, question)) return choice;
  const QString said = plainText(text);
  const bool isYes = agrees(text) && !text.contains(u'"');  // It tells nothing that was asked for.
  if (said.isEmpty() || isYes || declines(text) || (meansAll(text) && !question.takesText))
    return std::nullopt;
  QList<int> named;
  for (int i = 0; i < int(question.options.size()); ++i) {
    const QString label = plainText(question.options[i]) + u' ';
    // "Delete everything" is more than "Delete everything Tom says".
    const bool isMore = said.contains(u' ') && label.startsWith(said + u' ');
    if (said.size() > 1 && !isMore && (u' ' + label).contains(u' ' + said + u' ')) named << i;
  }
  if (named.size() == 1) return Answer{named.first(), question.options[named.first()]};
  if (!question.takesText) return std::nullopt;
  static const QRegularExpression kManner(
      QStringLiteral("^\\s*([Cc]all (him|her|it|them|that|this)|([Hh]is|[Hh]er|[Ii]ts|[Tt]he) name is)\\s+"));
  static const QRegularExpression kBefore(
      QStringLiteral(
          "^\\s*((yes|yeah|ok|okay|oh|just|with|to|into|it should say|the (name|word))[,:]?\\s+)+"),
      QRegularExpression::CaseInsensitiveOption);
  static const QRegularExpression kBehind(QStringLiteral(",?\\s+(please|thanks|thank you|yes)[.!]*\\s*$"),
                                          QRegularExpression::CaseInsensitiveOption);
  const QString bare = QString(text).remove(kBehind).remove(kBefore).trimmed();
  if (const auto choice = choiceIn(bare, question)) return choice;       // "Yes, engine"
  const bool isPolite = text.contains(kBehind) && !text.contains(u'"');  // "With Jonas, please"
  return Answer{-1, isPolite ? bare : QString(text).remove(kManner).trimmed()};
}

std::optional<Answer> answerOrRequestIn(const QString& text, const AskedQuestion& question,
                                        const QStringList& speakers) {
  if (const auto choice = choiceIn(text, question)) return choice;
  // "Mute Ann" asks for something, and "it's Ann" only answers. "Night Cut" is a name, whatever it means.
  const bool isOrder = beginsAsRequest(text),
             isTitle = question.takesText && isWrittenAsTitle(text) && !isOrder;
  if (question.takesText && isTalk(text)) return std::nullopt;
  if (!isTitle && isUnderstood(understand(text, {.speakers = isOrder ? speakers : QStringList()})))
    return std::nullopt;
  return answerIn(text, question);
}
