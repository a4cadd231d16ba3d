#include "backend/assistant/language/rephrasing.h"

#include <QRegularExpression>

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
    const char* const all[][2] = {
        // "The ad's last sentence"
        {R"(\bthe (\w+)['’]s ((first|second|third|last|final) (\w+ )?(sentence|line|word)s?)\b)",
         R"(the \2 of the \1)"},
        // Whatever is cut can be looked at before.
        {R"(,? (?:(?:but|and) (?:show me|let me (?:see|check|look))\b[^,.;]*(?:first|before you do it)|i (?:want|['’]?d like) to (?:see|look at|check) (?:them|it|that) first)\b)",
         ""},
        {R"(\b(?:suggest|propose) (?:me )?(?:some |a few |the )?(?:cuts|edits) (?:for|of) |\bshow me which (?=[^,.;]+ you['’]d (?:take out|cut)))",
         "cut "},
        {R"(\b(?:suggest|propose) (?:me )?(?:some |a few )?)", ""},
        // "A version without the ad. Call it Short"
        {R"(\b(a|an|another) (?:(?:new|second|separate) )?(?:version|copy)(?: of (?:this|it))? (without|with (?:only|just)) ([^,.;]+?)(?: in it)?(?:,? and|[,.;]) (?:call|name) it (.+)$)",
         R"(a copy of this version called "\4" \2 \3)"},
        {R"(\b(make|create|need|want|give|get) (?:me |us )?(?:an?|another) (?:(?:new|second|separate) )?(?:version|copy) without )",
         R"(\1 a copy of this version and remove )"},
        {R"(\b(make|create|need|want|give|get) (?:me |us )?(?:an?|another) (?:(?:new|second|separate) )?(?:version|copy) with (?:only|just) ([^,.;?]+?)(?: in it)?(?=[,.;?]|$))",
         R"(\1 a copy of this version and keep only \2)"},
        {R"((called "[^"]*") without )", R"(\1 and remove )"},
        {R"((called "[^"]*") with (?:only|just) )", R"(\1 and keep only )"},
        // What it is for, and what is only polite
        {R"(,? (?:so (?:that )?(?:i|we|you|he|she|they|it|people|nobody) (?:can|could|don['’]?t|doesn['’]?t|won['’]?t) (?!cut|remove|delete|drop|lose|take|go)[^,.;]*|by the way|btw|if you can|if possible|while you['’]re at it)(?=[.!?]*$))",
         ""},
        // "Keep a copy before I ruin it"
        {R"(\b(copy|duplicate|version|this|it) before (i|we) (?!say|talk|mention|speak|tell|ask|start (?:to|talk|speak))[^,.;]*$)",
         R"(\1)"},
        {R"(^before (?:i|we) [^,.;]+, )", ""},
        // A copy leaves it as it is.
        {R"((a copy of this version [^.;]+?),? (?:and|but) (?:keep|leave) (?:this|the (?:full|old|long)) one(?: as it is| alone)?\b)",
         R"(\1)"},
        {R"( or so\b)", ""},
        // "Don't cut the ad, only the joke"
        {R"(^(?:please )?(?:don['’]?t|do not) (remove|delete|cut|drop|lose) [^,.;]+?[,;]? (?:but |and )?(?:only|just) (the [^,.;]+[.!]*)$)",
         R"(\1 \2)"},
        // What shall not stay
        {R"(\b(?:i|we) (?:don['’]?t want|['’]?d rather not have|can['’]?t have) ((?:the|that|this|his|her|my|our) [^,.;]+?) in (?:there|it|here)\b|\b((?:the|that|this|his|her|my|our) [\w ]{2,30}?) (?:(?:has|have|needs|need) to (?:go|disappear|come out)\b(?! to| at| in| before| after| first| last)|should(?:n['’]?t| not) be in (?:there|it|here)\b(?:,? (?:so )?(?:please )?(?:take|cut|remove|delete) it(?: out)?)?))",
         R"(remove \1\2)"},
        // There it is twice.
        {R"(\b(?:at|to) the (?:very )?(?:(end)(?: instead)?,? (?:right )?after (?:the|our|my) (?:goodbye|farewell|outro)|(start|beginning),? (?:right )?before (?:the|our|my) (?:hello|intro|greeting|welcome))\b)",
         R"(to the \1\2)"},
    };
    std::vector<std::pair<QRegularExpression, QString>> phrases;
    for (const auto& [said, meant] : all)
      phrases.emplace_back(unquoted(QString::fromUtf8(said)), QString::fromUtf8(meant));
    return phrases;
  }();
  return phrases;
}

/// "The music box story" as "the story about “music box”", where that is said
QString withTopicBehind(QString text, const QString& spoken) {
  static const QRegularExpression topic = unquoted(QStringLiteral(
      "\\b(the|that|this|my|our|his|her|whole|\\w+['’]s) ((?:[\\w-]+ ){0,2}[\\w-]+) "
      "(bit|story|joke|thing|stuff|part|business|section|line|sentence|question|remark|comment|"
      "anecdote)\\b(?! (about|where|when|with|of))"));
  const auto isTold = [&](const Word& word) {  // "Vacuum cleaners"
    return word.key.size() > 2 && !isSmall(word) && !isAny(word, kAds) && !isKindOfPassage(word.key) &&
           spoken.contains(u' ' + word.key);
  };
  for (auto part = topic.match(text); part.hasMatch(); part = topic.match(text, part.capturedEnd()))
    if (std::ranges::all_of(wordsOf(part.captured(2)), isTold))
      text.replace(
          part.capturedStart(), part.capturedLength(),
          QStringLiteral("%1 %3 about \"%2\"").arg(part.captured(1), part.captured(2), part.captured(3)));
  return text;
}

}  // namespace

QString plainly(QString request, const QString& spoken) {
  for (const auto& [said, meant] : phrases()) request.replace(said, meant);
  return withTopicBehind(request, spoken);
}
