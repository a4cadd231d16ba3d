#include "backend/assistant/language/rephrasing.h"

#include <QRegularExpression>

#include "backend/assistant/answers.h"
#include "backend/assistant/language/learned.h"
#include "backend/assistant/language/said.h"
#include "backend/assistant/language/wishes.h"
#include "backend/assistant/sentence_search.h"

namespace {

/// What is quoted stays as it is.
QRegularExpression unquoted(const QString& pattern) {
  return QRegularExpression(QStringLiteral("[\"“][^\"”]*[\"”](*SKIP)(*FAIL)|") + pattern,
                            QRegularExpression::CaseInsensitiveOption);
}

const std::vector<std::pair<QRegularExpression, QString>>& phrases() {
  static const std::vector<std::pair<QRegularExpression, QString>> phrases = [] {
    // "All but the ad"
    const char* const allBut =
        R"((?:all|every(?:thing|one|body))(?: of it| in it)? (?:but|except(?: for)?|excluding|besides|apart from|other than|(?:that|who) isn['’]t) )";
    const char* const all[][2] = {
        {R"(\b(?:delete|remove|cut|drop|lose|erase|kill|trash|scrap|get rid of|throw out) ALL(.+)$)",
         R"(keep only \1)"},
        {R"(\bALL([^,.;]+?) (?:can|should|must|may|has to) (?:go|be (?:cut|deleted|removed))\b)",
         R"(keep only \1)"},
        {R"(\b(?:keep ALL|ALL(?=.+ stays?\b))([^,.;]+?)(?: in| (?:(?:can|should) )?stays?)?(?=[.!]*$))",
         R"(delete \1)"},
        {R"(\b(?:first of all|(?:on )?second thoughts?)\b[,:]?)", ""},
        // Whatever is cut can be looked at before.
        {R"(,? (?:but|and) (?:show me|let me (?:see|check|look))\b[^,.;]*(?:first|before you do it)|,? i (?:want|['’]?d like) to (?:see|look at|check) (?:them|it|that) first\b)",
         ""},
        {R"(\b(?:suggest|propose) (?:me )?(?:some |a few |the )?(?:(?:cuts|edits) (?:for|of) )?|\bshow me which (?=[^,.;]+ you['’]d (?:take out|cut)))",
         "cut "},
        // "The first minute drags, shorten the pauses there"
        {R"(^(the (?:first|last) (?:[\w-]+ ){0,2}(?:seconds?|minutes?)) [^,.;]+[,.;] (.+) there\b)",
         R"(\2 in \1)"},
        // "The ad's last sentence"
        {R"(\bthe (\w+)['’]s ((first|second|third|last|final) (\w+ )?(sentence|line|word)s?)\b)",
         R"(the \2 of the \1)"},
        // "A version without the ad. Call it Short"
        {R"(\b(?:a|an|another) (?:new )?(?:version|copy) without ([^,.;]+?)(?:,? and|[,.;]) (?:call|name) it (.+)$)",
         R"(a copy of this version called "\2" and remove \1)"},
        {R"(^no[, ]+(?:make|change) (?:that|it) (?:to |into )?(["“][^"”]+["”][.!]*)$)", R"(no, \1)"},
        // "Keep a copy before I ruin it"
        {R"(\b(copy|duplicate|version|this|it) before (i|we) (?!say|talk|mention|speak|tell|ask)[^,.;]*$)",
         R"(\1)"},
        // "Don't cut the ad, only the joke"
        {R"(^don['’]?t (remove|delete|cut|drop|lose) [^,.;]+?[,;]? (?:but |and )?(?:only|just) (the [^,.;]+[.!]*)$)",
         R"(\1 \2)"},
        // There it is twice.
        {R"(\b(?:at|to) the (?:very )?(?:(end)(?: instead)?,? (?:right )?after|(start|beginning),? (?:right )?before) the (?:goodbye|farewell|outro|hello|intro|greeting|welcome)\b)",
         R"(to the \1\2)"},
    };
    std::vector<std::pair<QRegularExpression, QString>> phrases;
    for (const auto& [said, meant] : all)
      phrases.emplace_back(
          unquoted(QString::fromUtf8(said).replace(QStringLiteral("ALL"), QString::fromUtf8(allBut))),
          QString::fromUtf8(meant));
    return phrases;
  }();
  return phrases;
}

/// "The town is spelled Milbrook" as 'replace "millbrook" with "Milbrook"': the one word that is said and
/// spelled nearly so. Empty where there is none
QString asReplacement(const QString& text, const QString& spoken) {
  static const QRegularExpression spelling(
      QStringLiteral("\\b(spell?(ed|t|ing)|misheard|typo|with (an?|one|two) \\w{1,2}\\b)"),
      QRegularExpression::CaseInsensitiveOption);
  QStringList replacements;
  for (const Word& right : text.contains(spelling) ? wordsOf(text) : Words())
    for (const QString& heard : spoken.split(u' ', Qt::SkipEmptyParts))
      if (isMisspelled(heard, right.key) && !isCommon(right) && !spoken.contains(u' ' + right.key + u' '))
        replacements << QStringLiteral("replace \"%1\" with \"%2\"").arg(heard, right.text);
  replacements.removeDuplicates();
  return replacements.size() == 1 ? replacements[0] : QString();
}

/// "It was 1870, not 1817" as 'replace "1817" with "1870"': of two numbers the one that is said. Empty where
/// it isn't so
QString asOtherNumber(const QString& text, const QString& spoken) {
  const Words words = wordsOf(text);
  const auto isNumber = [&](int at) { return numberAt(words, at) || ordinalAt(words, at); };
  for (int at = 1; at < words.size(); ++at) {
    const int old = at + 1 + int(words.value(at + 1).is("the"));
    if (!words[at].is("not") || !isNumber(old) || !spoken.contains(u' ' + words[old].key + u' ')) continue;
    for (int right = at - 1; right >= 0; --right)
      if (isNumber(right) && words[right].key != words[old].key)
        return QStringLiteral("replace \"%1\" with \"%2\"").arg(words[old].text, words[right].text);
  }
  return {};
}

}  // namespace

QString plainly(QString request) {
  for (const auto& [said, meant] : phrases()) request.replace(said, meant);
  return request;
}

QStringList otherwise(const QString& request, const KnownRecording& recording) {
  static const QRegularExpression kept(
      QStringLiteral("^((oh|no|actually|but|please)[, ]*)+(keep|leave) (the )?([^,.;]+?)( in)?[.!]*$"),
      QRegularExpression::CaseInsensitiveOption);
  QStringList all = {asReplacement(request, recording.said), asOtherNumber(request, recording.said)};
  if (const auto back = kept.match(request); recording.last.hasChanged && back.hasMatch()) {
    const auto& asked = recording.last.plan.asked;
    const bool isIt = asked && asked->said->request().contains(back.captured(5), Qt::CaseInsensitive);
    all << (isIt ? QStringLiteral("undo that") : QStringLiteral("bring back the ") + back.captured(5));
  }
  all.removeAll(QString());
  return all;
}
