#include "backend/assistant/language/rephrasing.h"

#include <QRegularExpression>

#include "backend/assistant/answers.h"
#include "backend/assistant/language/learned.h"
#include "backend/assistant/language/wishes.h"

namespace {

/// What is said in some way, and what that means in plainer words. What is quoted stays as it is.
struct Way {
  Way(const QString& said, const char* meant)
      : said("[\"“][^\"”]*[\"”](*SKIP)(*FAIL)|" + said, QRegularExpression::CaseInsensitiveOption),
        meant(meant) {}
  QRegularExpression said;
  const char* meant;
};
QString reworded(QString request, const QList<Way>& ways) {
  for (const Way& way : ways) request.replace(way.said, way.meant);
  return request;
}

/// "The town is spelled Milbrook" as 'replace "millbrook" with "Milbrook"'. Empty where that isn't clear
QString asReplacement(const QString& text, const QString& spoken) {
  QStringList replacements;
  for (const Word& right : text.contains(u"spel") ? wordsOf(text) : Words())
    for (const QString& heard : spoken.split(u' ', Qt::SkipEmptyParts))
      if (isMisspelled(heard, right.key) && !isCommon(right) && !spoken.contains(u' ' + right.key + u' '))
        replacements << QStringLiteral("replace \"%1\" with \"%2\"").arg(heard, right.text);
  replacements.removeDuplicates();
  return replacements.size() == 1 ? replacements[0] : QString();
}

/// Of whom, or what, something is told, and that it is
constexpr std::string_view kTells =
    "is isn't are aren't was wasn't were weren't am i'm he's she's it's that's we're they're there's has "
    "hasn't have haven't had can can't could couldn't should shouldn't must may might needs need doesn't "
    "didn't don't does did do will won't would wouldn't i'd i've we've i he she it we they you";

/// Where that ends which is told of: "the ad for shoes" of "the ad for shoes bothers me"
int subjectEnd(const Words& words) {
  for (int at = 1; at < words.size(); ++at) {
    const Word next = words.value(at + 1);
    const bool isVerb = words[at].key.endsWith(u"ed") ||
                        (words[at].key.endsWith(u's') && !isSmall(words[at]) && isSmall(next) &&
                         !isAny(next, "of in and or where when with about before after between for"));
    if ((isVerb && at > 1 && !isAny(next, kTells)) || isAny(words[at], kTells)) return at;
  }
  return 0;
}

/// What is told beside an order: there "it" and "him" mean that.
struct Told {
  QString thing = {};
  QString who = {};
  QStringList fillers = {};
  bool isAny = false;
};

/// An order with what is told of in place of "it" and "him". Empty where that isn't clear
QString withTold(const Words& order, const Told& told, const QString& request, bool goesOn) {
  // "The tip is too long, cut the last sentence": of what?
  bool isOpen = !told.thing.isEmpty() && hasAny(order, "first second third last next");
  QStringList words;
  for (const Word& word : order) {
    const bool isHim = isAny(word, "him her he she"), isIt = isAny(word, "it this that them those these");
    const QString& meant = isHim ? told.who : told.thing;
    const bool isMeant = (isIt || isHim) && !(meant.isEmpty() && goesOn);
    if (isAny(word, "there one ones both rest same other others only keep its his their") ||
        (isMeant && meant.isEmpty()))
      return {};
    words << (isMeant ? meant : request.mid(word.begin, word.end - word.begin));
    isOpen &= !isMeant;
  }
  if (order.last().key.endsWith(u"'s"))  // "Bob may say um, but cut Ann's"
    words << told.fillers.join(" and ");
  return isOpen ? QString() : words.join(u' ');
}

/// Takes in what a clause tells, in front of an order or behind it. False where it may limit that.
bool tell(const Words& clause, int verb, bool isBehind, const QString& request,
          const KnownRecording& recording, Told& told) {
  const Word first = clause[0];
  const auto text = std::ranges::find(clause, Word::Kind::Quoted, &Word::kind);
  const auto at = int(text - clause.begin());
  const bool isNamed = isAny(first, "the that this my our every all everything both from between") ||
                       first.key.endsWith(u"'s"),
             isSubject = verb > 0 && (at < verb || (isNamed && text == clause.end()));
  const Words more = clause.sliced(isSubject ? verb : 0);
  const bool limits =
      isBehind ? hasAny(clause,
                        "though still mind changed stay stays okay ok fine good nice first last must half "
                        "enough")
               : hasAny(more, "first second third last when where while sentence") ||
                     isAny(first, "after before in at there there's") ||
                     (isAny(more.value(0), "has have") && isAny(more.value(1), "a an one some")) ||
                     std::ranges::count(clause, Word::Kind::Quoted, &Word::kind) > 1;
  const Said said(request.mid(first.begin, clause.last().end - first.begin), recording);
  if (told.who.isEmpty() && !said.namesHisThing()) told.who = said.speakers().value(0);  // Not "Ann's coach"
  told.fillers << said.fillers();
  if (isSubject)
    told.thing = request.mid(first.begin, clause[verb - 1].end - first.begin);
  else if (text != clause.end() && !isAny(clause.value(at - 1), "after before behind between in at near and"))
    told.thing = u'"' + text->text + u'"';
  told.isAny = true;
  return !limits;
}

/// "Don't cut it", "leave the others", "never mind the ad", "that stays": the rest is done without that.
bool isLeftAlone(const Words& clause, bool isUnwanted) {
  const bool isIt = hasAny(clause, "it them him her his that anything");
  return (isAny(clause[0], "don't never") && isIt) || (isUnwanted && isAny(clause.value(1), "stay stays")) ||
         (isAny(clause[0], "leave keep") && hasAny(clause, "ours mine theirs others everybody everyone")) ||
         (isAny(clause[0], "never don't leave forget keep not") && isUnwanted && !isIt);
}

/// "The ad is dull, so cut it" as "cut the ad". Empty where nothing is told, or that may limit the order
QString onlyAsked(const QString& request, const KnownRecording& recording) {
  constexpr float kTalk = 0.7F, kSure = 0.5F;
  QStringList asked;
  Told told;
  const Words words = wordsOf(request + u'.');
  for (int begin = 0, end = 0; end < words.size() && !recording.hasSelection; ++end) {
    const bool isBreak = words[end].isBreak(),
               isSo = end > begin && ((isAny(words[end], "so because") && !words[end - 1].is("and")) ||
                                      (words[end].is("but") && isAny(words[end + 1], "don't never leave")));
    if (!isBreak && !isSo) continue;
    Words clause = words.sliced(begin, end - begin);
    begin = end + int(isBreak);
    const bool isMore = !asked.isEmpty() && isAny(clause.value(0), "and but also plus");
    while (
        isAny(clause.value(0),
              "and so but then please now just also ok okay well hm hmm um uh oh sorry yes anyway otherwise"))
      clause.removeFirst();
    if (clause.isEmpty()) continue;
    const Word first = clause[0];
    const int verb = subjectEnd(clause);
    const auto likely = learned().wishesOf(signsOf(clause, recording.speakers, recording.compositions));
    const bool isOrder = beginsAsRequest(first.text) ||
                         (isAny(first, "can could would will") && clause.value(1).is("you")) ||
                         ((verb == 0 || isAny(clause.value(1), "it them him her")) && !isAny(first, kTells) &&
                          !first.key.endsWith(u"ed") && (likely[wish::Remark] < kTalk || first.is("the")));
    if (isLeftAlone(clause, !isMore && likely[wish::Unwanted] > kSure)) {
      told.isAny = true;
    } else if (isAny(first, "if when unless until not only except no nope never don't like wait")) {
      return {};
    } else if (isOrder) {
      asked << withTold(clause, told, request, recording.last.hasChanged || !told.isAny);
      if (asked.last().isEmpty() || (asked.size() > 1 && isAny(first, "leave keep"))) return {};
    } else if (isMore || words[end].text == u"?" ||
               !tell(clause, verb, !asked.isEmpty(), request, recording, told)) {
      return {};
    }
  }
  return told.isAny ? asked.join(", ") : QString();
}

}  // namespace

QString plainly(const QString& request) {
  static const QList<Way> kWays = {
      {R"(\b(?:keep (?:all|everything|everybody|everyone) (?:but|except) ([^,.;]+)|(?:all|everything|everybody|everyone) (?:but|except) ([^,.;]+?) (?:can |should )?stays?\b))",
       R"(delete \1\2)"},
      // "Bleep or cut the swearing": he can do one of them.
      {R"(\b(?:bleep|beep|censor)(?: out)? or |,? or (?:bleep|beep|censor)(?: it| out)*\b)", ""},
      // "Don't cut the ad, only the joke"
      {R"(^don['’]?t (remove|delete|cut|drop|lose) [^,.;]+?[,;]? (?:but |and )?(?:only|just) (the [^,.;]+[.!]*)$)",
       R"(\1 \2)"},
      // "A version without the ad. Call it Short"
      {R"(\b(?:a|an|another) (?:new )?(?:version|copy) without ([^,.;]+?)(?:,? and|[,.;]) (?:call|name) it (.+)$)",
       R"(a copy of this version called "\2" and remove \1)"},
      {R"(^no[, ]+(?:make|change) (?:that|it) (?:to |into )?(["“][^"”]+["”][.!]*)$)", R"(no, \1)"},
      {R"(\b(?:first of all|(?:on )?second thoughts?)\b[,:]?)", ""},
      // "The ad's last sentence"
      {R"(\bthe (\w+)['’]s ((?:first|second|third|last|final) (?:\w+ )?(?:sentence|line|word)s?)\b)",
       R"(the \2 of the \1)"},
      // "The first minute drags, shorten the pauses there"
      {R"(^(the (?:first|last) (?:[\w-]+ ){0,2}(?:seconds?|minutes?)) [^,.;]+[,.;] (.+) there\b)",
       R"(\2 in \1)"}};
  return reworded(request, kWays);
}

QStringList otherwise(const QString& request, const KnownRecording& recording) {
  static const Way kKept = {
      R"(^(?:(?:oh|no|actually|but|please)[, ]*)+(?:keep|leave) (?:the )?([^,.;]+?)(?: in)?[.!]*$)", ""};
  // "And “loaf” with “bread”", "better two seconds"
  static const QList<Way>
      kOther = {{R"(^(?:and |also )+(.+?) (?:to|with|should be) (.+?)[.!]*$)", R"(replace "\1" with "\2")"}},
      kBetter = {
          {R"(^(?:.*\btoo (?:much|little|long|short)(?: now)?[,.] )?(?:(?:better|rather|make (?:it|them|that)|only|just) )*([-+\d]\d*(?: (?:dB|decibels?|percent|seconds?))?|(?:an?|one|two|three|four|five|half a) \w+?)(?: (?:(?:will|would) (?:do|be better)|(?:is|are) (?:enough|fine|plenty|better)))?[.!]*$)",
           R"(no, \1)"}};
  QStringList all = {asReplacement(request, recording.said)};
  if (recording.last.hasChanged) {
    const Plan& last = recording.last.plan;
    if (const QString back = kKept.said.match(request).captured(1); !back.isEmpty()) {
      const bool isIt = last.asked && last.asked->said->request().contains(back, Qt::CaseInsensitive);
      all << (isIt ? "undo that" : "bring back the " + back);
    }
    if (last.steps.value(0).tool.starts_with("replace_")) all << reworded(request, kOther);
    all << reworded(request, kBetter);
  }
  all << onlyAsked(request, recording);
  all.removeAll(request);  // As it stands it isn't understood.
  return all;
}
