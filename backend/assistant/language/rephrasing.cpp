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
    const char* const all[][2] = {
        {R"(\b(?:first of all|(?:on )?second thoughts?)\b[,:]?)", ""},
        // "The first minute drags, shorten the pauses there"
        {R"(^(the (?:first|last) (?:[\w-]+ ){0,2}(?:seconds?|minutes?)) [^,.;]+[,.;] (.+) there\b)",
         R"(\2 in \1)"},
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

/// "The town is spelled Milbrook" as 'replace "millbrook" with "Milbrook"': the one word that is said and
/// spelled nearly so. Empty where there is none
QString asReplacement(const QString& text, const QString& spoken) {
  static const QRegularExpression spelling(
      QStringLiteral("\\b(spell?(ed|t|ing)|misheard|typo|with (an?|one|two) \\w{1,2}\\b)"),
      QRegularExpression::CaseInsensitiveOption);
  constexpr qsizetype kShortest = 5, kMost = 2;
  QStringList replacements;
  for (const Word& right : text.contains(spelling) ? wordsOf(text) : Words())
    for (const QString& heard : spoken.split(u' ', Qt::SkipEmptyParts)) {
      if (right.key.size() < kShortest || isCommon(right) || spoken.contains(u' ' + right.key + u' ')) break;
      const auto rest = std::ranges::mismatch(heard, right.key);
      const auto isNear = [&](const auto& begin, const auto& end) { return end - begin <= kMost; };
      const QString one(rest.in1, heard.end() - rest.in1), other(rest.in2, right.key.end() - rest.in2);
      const auto end = std::mismatch(one.rbegin(), one.rend(), other.rbegin(), other.rend());
      if (one.size() < heard.size() - 1 && isNear(end.first, one.rend()) && isNear(end.second, other.rend()))
        replacements << QStringLiteral("replace \"%1\" with \"%2\"").arg(heard, right.text);
    }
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

/// Who is called by a name that is said: "Ingrid", where it says "Ingrid Lindqvist", or somebody who has no
/// name yet. Whoever is spoken to by it is there.
Rephrased withSpeaker(QString text, const KnownRecording& recording) {
  static const QRegularExpression unnamed(QStringLiteral("^Speaker \\d+$"));
  const QStringList others = recording.speakers.filter(unnamed);
  const auto isSaid = [&](const QString& words) { return recording.said.contains(u' ' + words + u' '); };
  for (const Word& word : wordsOf(text)) {
    const QString name = withoutPossessive(word.key);
    if (word.kind != Word::Kind::Plain || isSmall(word) || isCommon(word) || !isSaid(name) ||
        signsOf({word}, recording.speakers, QStringList()) == QStringList("WHO"))
      continue;
    const auto whole = std::ranges::find_if(recording.speakers, [&](const QString& speaker) {
      return isSaid(name + u' ' + speaker.toLower()) || isSaid(speaker.toLower() + u' ' + name);
    });
    const QRegularExpression spokenTo(
        QStringLiteral(
            " %1 (what|how|where|when|why|who|which|did|do|can|could|will|would|tell|go ahead|you|thank) ")
            .arg(name));
    if (whole == recording.speakers.end() && others.size() != 1) continue;
    const QString speaker = whole == recording.speakers.end() ? others[0] : *whole;
    text.replace(word.begin, name.size(), speaker);
    return {.request = text,
            .speaker = speaker,
            .name = whole != recording.speakers.end() || recording.said.contains(spokenTo)
                        ? QString()
                        : word.text.left(name.size())};
  }
  return {};
}

}  // namespace

QString plainly(QString request, const QString& spoken) {
  for (const auto& [said, meant] : phrases()) request.replace(said, meant);
  return withTopicBehind(request, spoken);
}

bool Rephrased::isKeptBy(const Plan& plan) const {
  return std::ranges::all_of(plan.steps, [this](const Step& step) {
    const auto hasWords = [&](const char* name) { return step.arguments.contains(name); };
    const bool isSome = step.speaker || !step.places.isEmpty() || hasWords("words") || hasWords("phrases") ||
                        hasWords("target_text"),
               isHis = step.speaker == speaker ||
                       std::ranges::any_of(step.places, [this](const Step::Place& place) {
                         return place.target.speaker == speaker;
                       });
    return (mayDelete || !step.deletes()) && (mayBeAll || isSome) && (speaker.isEmpty() || isHis) &&
           (spared.isEmpty() || std::ranges::none_of(step.places, [this](const Step::Place& place) {
              return place.target.text.contains(spared, Qt::CaseInsensitive);
            }));
  });
}

QList<Rephrased> otherwise(const QString& request, const KnownRecording& recording) {
  static const QRegularExpression
      forbidden = unquoted(QStringLiteral(
          "[,.;]?\\s*\\b((and|but|just|please) )*(don['’]?t|do not|never|without) "
          "(cut|remov|delet|tak|los|drop)\\w* (it|them|him|her|that|those|any of (it|them)|anything)"
          "( (out|away|off|completely|entirely|altogether))*\\b")),
      rest = unquoted(
          QStringLiteral("[,.;]?\\s*\\b(?:(?:and|but) (?:leave|keep) (?:(?:the )?(?<one>[\\w.]+(?: "
                         "[\\w.]+){0,2}) (?:in|alone)|"
                         "ours|mine|theirs|the others?['’]?s?|every(?:body|one) else['’]?s?(?: alone)?)|"
                         "(?:but )?the (?<other>\\w+(?: \\w+)?) (?:can|may|should) stay)\\b(?: in\\b)?")),
      edge(QStringLiteral("^[\\s,.;]+"));
  QList<Rephrased> all;
  const auto add = [&](Rephrased one) {
    one.request.remove(edge);
    if (!one.request.isEmpty() && one.request != request) all << one;
  };
  add({.request = asReplacement(request, recording.said)});
  add({.request = asOtherNumber(request, recording.said)});
  add({.request = QString(request).remove(forbidden), .mayDelete = false});
  const auto kept = rest.match(request);
  if (kept.hasMatch() && !isKindOfPassage(kept.captured(u"other")))  // They may stand in one sentence.
    add({.request = QString(request).remove(kept.capturedStart(), kept.capturedLength()),
         .mayBeAll = false,
         .spared = kept.captured(u"one") + kept.captured(u"other")});
  static const QRegularExpression kept2(
      QStringLiteral("^((oh|no|actually|but|please)[, ]*)+(keep|leave) (the )?([^,.;]+?)( in)?[.!]*$"),
      QRegularExpression::CaseInsensitiveOption);
  if (const auto back = kept2.match(request); recording.last.hasChanged && back.hasMatch()) {
    const auto& asked = recording.last.plan.asked;
    const bool isIt = asked && asked->said->request().contains(back.captured(5), Qt::CaseInsensitive);
    add({.request =
             isIt ? QStringLiteral("undo that") : QStringLiteral("bring back the ") + back.captured(5)});
  }
  static const QRegularExpression instead(
      QStringLiteral("^(no[, ]+)?(make|change) (that|it) (to |into )?([\"“][^\"”]+[\"”])[.!]*$"),
      QRegularExpression::CaseInsensitiveOption);
  if (const auto other = instead.match(request);
      other.hasMatch() && recording.last.plan.steps.value(0).tool.starts_with("replace_"))
    add({.request = QStringLiteral("no, ") + other.captured(5)});
  // "They haven't paid, so cut the ad"
  static const QRegularExpression
      reasoned = unquoted(
          QStringLiteral("^[^.?!]+?,? so,? (?:please |just )?((?:can|could|would|will) you .+|.+)$")),
      other(QStringLiteral("\\b(it|them|him|her|that|this|there|these|those)\\b"),
            QRegularExpression::CaseInsensitiveOption);
  if (const auto reason = reasoned.match(request); reason.hasMatch() && !reason.captured(1).contains(other))
    add({.request = reason.captured(1)});
  add(withSpeaker(request, recording));
  return all;
}
