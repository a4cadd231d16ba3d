#include "backend/assistant/language/grammar/indirect_wishes.h"

#include <QRegularExpression>
#include <algorithm>
#include <span>

#include "backend/assistant/language/grammar/grammar.h"
#include "backend/assistant/language/measures.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/language/words/spelling.h"

namespace {

/// How people begin who don't want to order anybody about, and the same in fewer words.
struct Opening {
  const char* said;
  const char* meant;
};
constexpr Opening kOpenings[] = {
    {"^this (part|sentence|passage|bit) a (?:bit|little|touch) (louder|quieter)", "make this \\1 \\2"},
    {"(?:permit|allow|enable) (?:me|us) to", "let me"},
    {"it<would> be an? (?:great |real |big "
     ")?(?:relief|pleasure|joy|blessing|help|comfort|kindness|improvement) if",
     "it would be nice if"},
    {"it<would> be (?:just )?as well to", "please"},
    {"<we> (?:should|would)(?:n['’]t| not) mind (?:hearing|listening to) (?=(?:the|that|this|it|my|our)\\b)",
     "please play "},
    {"^nothing ((?:before|after|behind|between)\\b[^,.;]*?) (?:deserves|needs|has|ought) to "
     "(?:stay|remain|survive|be kept)(?= *(?:$|[.,;!]))",
     "please remove everything \\1"},
    {"((?:what|the (?:sentence|line|part|passage|bit|question|joke|laugh|story))\\b[^,.;:!?]*?) "
     "(?:might|may|could|should) (?:open|begin|start) (?=(?:the|our|my) "
     "(?:episode|show|recording|podcast)\\b)",
     "\\1 should be moved to the start of "},
    {"(?:would|could|can|will) (?:somebody|someone|anybody|anyone) (?:please|kindly) (?=\\w)", "please "},
    {"(?:may|might|could|can) <we> (?:trouble|bother|ask|beg) you for", "I'd like"},
    {"^an? (?:slightly |somewhat |a little |rather )?(slower|faster|louder|quieter|softer) (\\w+)<would> be "
     "(?:easier|better|nicer|kinder|good|nice|pleasanter|more \\w+)\\b[^,.;]*",
     "\\2 should be a bit \\1"},
    {"<would> be (?:none the worse|better|nicer) without (?=[^,.;:!?]*[.!]?$)", " should be without "},
    {"<we> wonder (?:whether|if) ([^,.;:!?]*?) (?:might|could) be "
     "(?=brought|turned|taken|cut|made|raised|lifted|lowered|removed|moved|called|deleted|shortened|a "
     "(?:bit|little|touch))",
     "\\1 should be "},
    {"it<would> be <very><nice> not to have", "I don't want"},
    {"^(?:may|might|could|can) (?!i\\b|we\\b|you\\b|that\\b|this\\b|it\\b)([^,.;:!?]+?) be ([^,.;:!?]+?),? "
     "please",
     "\\1 should be \\2"},
    {"^(mp3|aac|ogg|opus) (\\d{2,3})$", "\\1 \\2 kbps"},
    {" n (?=(?:the|then|his|her|my)\\b)", " and "},
    {"^(?!replace|change|delete|remove|cut|press|the|letter|key)(\\w+) n (?!with|to|into|key)(?=\\w)",
     "\\1 and "},
    {"(\\w+) swears(?: once| a lot| somewhere| again| there| at one point)*(?=,)", "\\1's swearing is bad"},
    {"(swear\\w*|curs\\w+)([^.;]*[,;.] ?\\w+) that word", "\\1\\2 it"},
    {"(?:bring|take|get|raise|set|adjust|lift) (?:it|this|everything|(?:the|my|our) "
     "(?:recording|episode|file|show|podcast)) to "
     "(?:that|this) (?:level|loudness|volume|value|figure|target|norm)",
     "bring it to that"},
    {"the (?:selected|marked|highlighted|chosen) (words|sentences|lines|passages)(?=[^.!?]* "
     "(?:louder|quieter|softer|slower|faster)\\b)",
     "these \\1"},
    {"the (?:selected|marked|highlighted|chosen) (sentence|part|passage|bit|section|line|text)(?=[^.!?]* "
     "(?:louder|quieter|softer|slower|faster)\\b)",
     "this \\1"},
    {"half the (?=speed|tempo|pace)", "half "},
    {"half (?:of )?the (pause|gap|silence|break)( [^.;!?]*?)? (?:is|would be|will be) (?:more than |quite "
     ")?(?:enough|plenty|fine|sufficient)",
     "halve the \\1\\2"},
    {"^((?:after|before|between) [^,.;:!?]+?),? (halve|shorten|lengthen|tighten|double|cut|remove) the "
     "(pause|gap|silence|break)(?= *(?:$|[,.!;]| (?:to|by|a) ))",
     "\\2 the \\3 \\1"},
    // "Bob's answer is such a nice story, put it first"
    {"^([^,.;:!?]{3,60}?) (?:is|was) (?:such an? |an? |so |really |very "
     ")*(?:great|lovely|nice|beautiful|funny|"
     "good|brilliant|wonderful|strong|perfect|cute|sweet|touching)(?: \\w+)?,? (?:so |and )?(?:please "
     ")?(put|move|bring|place|shift) it ",
     "\\2 \\1 "},
    {"mp (?:three|3)", "mp3"},
    {"but (?:only|just) for (me|my ears)", "just for \\1"},
    {"((?:has|have|needs?) to|can|must|should) go (?=(?:they|he|she|we|nobody|it's|that's) )", "\\1 go, "},
    {"too (fast|slow|quick|loud|quiet|soft) for (?:her|him|them|people|listeners|beginners|(?:my|our|the) "
     "\\w+)"
     "(?= *(?:$|[,.;!]))",
     "too \\1"},
    {"(hear|play|listen to) ([^,.;:!?]+?) (?:just )?once(?= *(?:$|[?.!]))", "\\1 \\2"},
    {"(music|song|jingle|tune|theme) (?:starts|begins|comes in|kicks in|sets in) (?=too\\b)", "\\1 is "},
    {"^since (?!(?:the|last|then|when|yesterday|\\d+)\\b)(?=[^,;:.!?]+, )", "as "},
    {"^where (?=(?:\\w+ "
     "){1,3}(?:repeat|stutter|stammer|stumble)s?\\b.*\\b(?:clean|fix|cut|remove|take|delete|"
     "tidy|keep|leave|sort)\\b)",
     "when "},
    {"((?:i|we)(?:['’]d like| want)) (?![^.;!?]*(?:second|pause|silence|gap|beat|noise|music))([^,.;:!?]+?) "
     "(?:just|right|directly|immediately) (before|after) ",
     "\\1 \\2 to come \\3 "},
    {"^changed my mind", "I changed my mind"},
    {"^(?:can['’]?t|cannot|couldn['’]?t) (?=(?:hear|understand|stand|follow|bear|make out)\\b)", "I can't "},
    {"(to|should|must|shall|can) (?:come|end|land|clock|sit|arrive)(?: out| up| in)? at "
     "(?=(?:minus |-)?[\\w.]+(?: [\\w-]+)? ?lufs)",
     "\\1 be at "},
    // "One second of silence, not two"
    {"((?:seconds?|minutes?|db|decibels?|percent|per cent)(?: (?:of )?(?:silence|quiet|nothing|air))?),? "
     "(?:and |but )?(?:not|rather than) (?:one|two|three|four|five|six|seven|eight|nine|ten|\\d+)(?= "
     "*(?:$|[.!]))",
     "\\1"},
    {"(?:put|place|add|play|lay|drop|stick) (?:an?|the|some) (?:\\w+ )?(?:beep|bleep|honk|horn|quack|buzzer|"
     "tone)s?(?: sound| noise| tone)? (?:over|on top of|on|onto|across|instead of|in place of) "
     "(?!(?:the|this|that) (?:end|start|beginning)\\b)",
     "bleep out "},
    {"(?:cover|mask|replace|hide|drown)(?: up| out)? ([^,.;:!?]+?) (?:with|by|under|behind) (?:an?|the|some) "
     "(?:\\w+ )?(?:beep|bleep|honk|horn|quack|buzzer)s?(?: sound| noise| tone)?",
     "bleep out \\1"},
    {"(?:shorten|abbreviate|trim|reduce) (?:the name )?((\\w+) \\w+) to (?:just |only )?(\\2)"
     "(?: in (?:the|all) (?:names?|labels?))?",
     "change \\1 to \\3"},
    {"the (sentence|line|part|passage|bit|words?|section) (?:that )?i(?:['’]ve| have)? (?:just "
     ")?(selected|marked|highlighted|chosen|picked)",
     "the \\2 \\1"},
    {"(?:could|can|may|might|let|should) the (?:playback|player|recording) (?:please "
     ")?(?:begin|start|commence) (?=where|at|from|with)",
     "please play from "},
    {"(is|are) (?:\\w+ ){0,2}\\w+, (?:but|yet|though|if|only) "
     "(?=(?:(?:a|rather|somewhat|slightly|much|far|still|touch|bit|"
     "little|trifle|shade) )*too\\b)",
     "\\1 "},
    {"ought (not )?to", "should \\1"},
    {"(is|are) (?:in fact|in truth|in reality|as a matter of fact)", "\\1"},
    {"<we> (?:can|could) (?:quite )?(?:\\w+ly|well) (?:do|live) without", "I could do without"},
    {"(?:<we>(?:<would> like to| must| would| do|['’]d) |(?:may|could|can|might) <we> )ask for", "I want"},
    {"(\\S+ (?:per cent|percent|%)|\\d+ ?%) of the ((?:listening|player|playback|playing) "
     "(?:volume|speed|tempo))",
     "\\2 at \\1"},
    {"(?:can|may|should|could|might) (?:now )?(?:return|go back) to normal", "back to normal"},
    {"([\"“][^\"”]+[\"”]) (?:would be|would make|makes|is) (?:a|the) (?:\\w+ ){0,2}(?:name|title) for "
     "([^,.;:!?]+)",
     "please call \\2 \\1"},
    {"(?:jump|skip|go|seek|scrub) (?=\\d+:\\d\\d)", "go to "},
    {"(speaker \\d+) name (?!is\\b)", "\\1 is called "},
    {"^(both|everyone|everybody|voices) (?=(?:middle|centre|center)$)", "\\1 in the "},
    {"^([\"“][^\"”]+[\"”]|\\w+) (?:is )?wrong[,;:] ?([\"“][^\"”]+[\"”]|\\w+)$", "change \\1 to \\2"},

    {"tell (?:your|ur|the) (?:makers|developers|devs|programmers|team|people) "
     "(?!that\\b|about\\b|to\\b|how\\b|who\\b)",
     "tell the makers that "},
    {"(?<![a-z] )(?:ps|p\\.s\\.|nb|fyi): ?(?=\\w)", ""},
    {"(undo|redo) x ?(\\d+)", "\\1 \\2 times"},
    {"call this one", "call this version"},
    {"somewhere (?=in|near|around|at)", ""},
    {"<we> have (?=(?:just |now )?(?:marked|selected|highlighted|chosen|picked))", "I've "},
    {"all <we> (?:really |now )?(?:need|want|require)(?: for [^,.;:!?]+?| here| now)? (?:is|are)",
     "I only need"},
    {"(?<![a-z] )do (?=(?:please |kindly "
     ")?(?:pass|correct|take|remove|cut|turn|make|tell|bring|shorten|leave|keep|play|open|"
     "change|put|try|give|delete|go|let)\\b)",
     ""},
    {"(?:one|<we>|you) (?:can |could )?hears? (\\w+) breath(?:e|ing)", "\\1 breathes"},
    {"(volume|level|tempo|speed|loudness) of "
     "(?=(?:minus|\\d|one|two|three|four|five|six|seven|eight|nine|ten|"
     "eleven|twelve|twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety)\\b)",
     "\\1 at "},
    {"let ([^,.;:!?]+?) (?:return|come back)", "bring \\1 back"},
    {"(?:can|may|should|could|must) (?:now )?(?:return|go back|move back|come back) to the (?=cent|middle)",
     "should be back in the "},
    {"the (?:makers|developers|programmers|people who [^,.;:!?]+?) (?:should|ought to|must|might like to) "
     "know (?=that|how)",
     "please tell the makers "},
    {"<we> (?:really )?(?:don['’]?t|do not) (?:want|need) ([^,.;:!?]+?) in (?:there|it|here)(?= "
     "*(?:$|[,.;!]))",
     "please remove \\1"},
    {", ((?:his|her|my|their) own voice)", " in \\1"},
    {"the ((?:\\w+ ){1,3}?)that (\\w+) (?:makes|utters|produces|lets out)", "\\2's \\1"},
    // "Would you be so kind as to ...", "perhaps you would be good enough to ..."
    {"(?:perhaps |maybe )?(?:(?:would|could|might|will|can) you|you (?:would|could|might)) (?:perhaps "
     "|please )?"
     "(?:be (?:so |very )?<nice> (?:enough |as )?to|have the <any> to|see your way to)",
     "please"},
    {"be (?:so |as )?(?:good|kind|nice|sweet|dear|helpful) (?:enough |as )?to", "please"},
    {"<we> (?:(?:must|should|would|have to|do|'d) )?(?:ask|beg|trouble|urge|invite|request) you to",
     "please"},
    {"(?:might|may|could|can) <we> (?:perhaps |just )?(?:ask|trouble|bother|beg|request) you to", "please"},
    {"you(?:'re| are) (?:quite )?(?:free|welcome|allowed|invited|permitted|at liberty) to", "please"},
    {"you have my (?:permission|consent|leave|blessing|approval) to", "please"},
    {"it<would> be <very><nice> (?:of|for) you to", "please"},
    // "It would be lovely if ...", "I should be delighted if ..."
    {"it<would> be <very><nice> if", "it would be nice if"},
    {"<we><would> be <very><nice> if", "it would be nice if"},
    {"it<would> (?:please|delight|help|suit|relieve|comfort) (?:me|us) if", "it would be nice if"},
    {"(?:<we>|it)<would> be <very><nice> to (?:have|see|get|receive)", "I'd like"},
    {"it<would> (?:do no harm|not hurt|not harm) to have", "I'd like"},
    {"<we><would> (?:be <very>(?:content|satisfied) with|settle for|make do with) "
     "(?=the|that|this|only|just)",
     "I only want "},
    {"(?:one|people|<we>|(?:the |my |our )?(?:listeners|audience|viewers|class|pupils|students))<would> "
     "<very>(?:appreciate|welcome|wish for|value|be (?:content|happy|happier|satisfied) with|settle for|be "
     "<very>"
     "(?:grateful|glad|thankful) (?:for|of)) (?!it\\b|if\\b|that\\b|to\\b)",
     "I want "},
    {"<we><would> be <very><nice> without", "please remove"},
    {"<we> am (?:ready|prepared|happy) to have", "I'd like"},
    {"(?:i should|i would) like\\b(?! to have\\b)", "I'd like"},
    {"would it be possible for (?!you\\b|me\\b|us\\b)([^,.;:!?]+?) to", "\\1 should"},
    {"(?:can|could) (?:something|anything) be done about", "please fix"},
    {"<we> (?:may|might|can|could) (?:now )?(?=continue|resume|go on|carry on|proceed)", "please "},
    {"(?:<we>|one|nobody|no one) (?:(?:would|will|shall|should) "
     "(?:not|never|hardly)|wouldn['’]t|won['’]t|shan['’]t|would) miss",
     "please remove"},
    {"<we> (?:deeply |really |now )?(?:regret|have second thoughts about|am (?:not happy|unhappy) with) "
     "(?=(?:the|that|this|my) (?:last |latest "
     ")?(?:edit|change|cut|step|deletion))",
     "please undo "},
    {"(?:deserves|needs|wants|requires|should have) a (?:\\w+ )?(?:name|title),? "
     "?(?:namely|say|perhaps|preferably|such as|like):? (?=[\"“A-Z])",
     "should be called "},
    {"whom? (?:may|can|should|could) <we> tell (?=that|how|about)", "please tell the makers "},
    {"not (be )?quite (so|as)", "not \\1\\2"},
    {"should (?:only )?(?:appear|be heard|be said|come|occur) (?:only )?once", "should be reduced to one"},
    {"(?:<we>|it)<would> be <very><nice> to hear (?=[^.;!?]*(?:from different|from "
     "both|louder|softer|quieter|clearer|better))",
     "I'd like "},
    {"(only need [^,.;:!?]+?),? without (?:the (?:others?|rest)|any(?:one|body) else)", "\\1"},
    {"^might (?=(?:the|my|our|his|her|this|that|these|those|both|all)\\b)", "could "},
    {"might (?=(?:i|we)\\b)", "could "},
};
constexpr Opening kThoughts[] = {
    {"(?:if <we> had my way|were it up to me|were i to choose),? there<would> be no", "I want no"},
    {", (?:in fact|incidentally|by the way|as it happens|as you know|of course|apparently|if i may say so|i "
     "(?:think|believe|gather))(?:,)",
     ""},
    {"(?:if <we> had my way|were it up to me|were i to choose|on reflection|on second thoughts?),? "
     "(?=[^,.;:!?]* )",
     ""},
    {"(?:it (?:seems|appears) to me(?: as if| as though)?|<we> (?:gather|have the impression)|to my "
     "(?:ears?|mind|taste|eyes?)|in my (?:humble )?(?:opinion|view)|<we> (?:do "
     ")?(?:believe|suppose|fear|"
     "reckon|imagine|daresay|dare say|(?:should|would) (?:say|think)))(?: that)?,? (?=[^,.;:!?]* )",
     ""},
};

QRegularExpression patternOf(const char* opening) {
  static const std::pair<const char*, const char*> parts[] = {
      {"<we>", "(?:i|we)"},
      {"<would>", "(?: would| should| might| could|['’]d)"},
      {"<very>", "(?:(?:so|very|really|quite|most|much|ever so|rather|extremely|more) )*"},
      // "It would be wrong to ...", "unwise to ..."
      {"<nice>",
       "(?!un|im|in|dis|wrong|bad|sad|sorry|silly|stupid|foolish|hard|difficult|dangerous|pointless|useless|"
       "strange|odd|angry|upset|mad|afraid|better|a |too |not )[a-z]+"},
      {"<any>", "[a-z]+"}};
  QString text = QString::fromUtf8(opening);
  for (const auto& [name, part] : parts) text.replace(QLatin1StringView(name), QLatin1StringView(part));
  return QRegularExpression(
      (QStringView(u",^").contains(text[0]) || text.startsWith(u"([") ? QString() : QStringLiteral("\\b")) +
          text + (text.endsWith(u' ') || text.endsWith(u')') ? QString() : QStringLiteral("\\b")),
      QRegularExpression::CaseInsensitiveOption);
}

/// The texts in quotation marks, which stay as they are: a letter that no word has stands for each meanwhile.
class QuotedTexts {
 public:
  explicit QuotedTexts(QString& request) : request_(request) {
    const Words words = wordsOf(request);
    for (auto word = words.rbegin(); word != words.rend(); ++word) {
      if (word->kind != Word::Kind::Quoted) continue;
      const qsizetype begin = word->begin + 1, length = word->end - 1 - begin;
      texts_ << request.mid(begin, length);
      request.replace(begin, length, QChar(char16_t(kFirst + texts_.size() - 1)));
    }
  }
  ~QuotedTexts() {
    for (qsizetype i = 0; i < texts_.size(); ++i) request_.replace(QChar(char16_t(kFirst + i)), texts_[i]);
  }
  Q_DISABLE_COPY(QuotedTexts)

  static bool mayStandIn(const QString& request) {
    return std::ranges::none_of(request,
                                [](QChar letter) { return letter.category() == QChar::Other_PrivateUse; });
  }

 private:
  static constexpr int kFirst = 0xE000;
  QString& request_;
  QStringList texts_;
};

QString withoutFrills(QString text) {
  if (!QuotedTexts::mayStandIn(text)) return text;
  static const std::vector<std::pair<QRegularExpression, QString>> openings = [] {
    std::vector<std::pair<QRegularExpression, QString>> made;
    for (const auto& [said, meant] : kThoughts) made.emplace_back(patternOf(said), QString::fromUtf8(meant));
    for (const auto& [said, meant] : kOpenings) made.emplace_back(patternOf(said), QString::fromUtf8(meant));
    return made;
  }();
  {
    const QuotedTexts quoted(text);
    for (const auto& [said, meant] : openings) {
      const auto match = said.match(text);
      if (!match.hasMatch()) continue;
      const bool isAsked =
          isOneOf(wordsOf(match.captured()).value(0), "would could can might may will perhaps maybe");
      static const QRegularExpression end(QStringLiteral("[.!?;]"));
      const qsizetype mark = text.indexOf(end, match.capturedEnd());
      if (isAsked && meant != u"could " && mark >= 0 && text[mark] == u'?') text[mark] = u'.';
      text.replace(said, meant);
    }
  }
  return text;
}

class Wish {
 public:
  Wish(const QString& text, const QStringList& names)
      : text_(text),
        words_(withoutAdverbs(meantWords(text, names))),
        meanings_(Lexicon::instance().meaningsIn(words_)),
        size_(int(words_.size())) {}

  /// The text with the first wish as an order. Clauses are put apart before.
  std::optional<QString> asOrder() const {
    using Reader = std::optional<QString> (Wish::*)(int, int, int) const;
    constexpr Reader apart[] = {&Wish::allThatIs, &Wish::ownClause, &Wish::withSubject},
                     orders[] = {&Wish::withoutIt, &Wish::onlyThat,  &Wish::wanted, &Wish::treated,
                                 &Wish::byMuch,    &Wish::doneFirst, &Wish::should};
    for (const std::span<const Reader> readers :
         {std::span<const Reader>(apart), std::span<const Reader>(orders)})
      for (int begin = 0; begin < size_; ++begin) {
        int end = begin;
        while (!isBreak(end)) ++end;
        const bool isAsked = end < size_ && words_[end].text == u"?";
        for (int at = begin; at < end && !isAsked; ++at)
          for (const Reader reader : readers)
            if (auto order = (this->*reader)(begin, at, end)) return order;
        begin = end;
      }
    return std::nullopt;
  }

  /// "The hum behind Ann is distracting, so I'd like it softened": what "it" is, instead of why
  std::optional<QString> withNamedThing() const {
    static const int remove = meaning("remove"), dispensable = meaning("dispensable");
    int end = 0;
    while (!isBreak(end)) ++end;
    if (end >= size_) return std::nullopt;
    if (const int behind = length(0, remove); is(0, "i we") && behind > 1 && behind < end)
      return inLaterOrder(0, end, textOf(behind, end));  // "We no longer need the intro, so cut it"
    const int subject = subjectOf(0, end);
    for (int at = subject + 1; at < end; ++at)
      if (length(at, dispensable) > 0 && isThing(subject, at))
        return inLaterOrder(subject, end, textOf(subject, at));
    const int verb = verbBehind(subject, end);
    return verb < end && isThing(subject, verb) && !isLimited(verb, end)
               ? inLaterOrder(subject, end, textOf(subject, verb))
               : std::nullopt;
  }

 private:
  /// "May safely go", "would be quite enough"
  static Words withoutAdverbs(const Words& words) {
    constexpr SmallWords modals = "may might can could should shall must would will ought needs need",
                         being = "be is are",
                         idle =
                             "safely easily simply certainly surely perhaps probably possibly gladly happily "
                             "therefore really also well just now then definitely actually kindly please "
                             "preferably as",
                         degrees = "quite just perfectly really very more than entirely wholly";
    Words rest;
    for (const Word& word : words) {
      const Word before = rest.isEmpty() ? Word() : rest.last();
      if (!(isOneOf(before, modals) && isOneOf(word, idle)) &&
          !(isOneOf(before, being) && isOneOf(word, degrees)))
        rest << word;
    }
    return rest;
  }

  bool isBreak(int at) const { return at >= size_ || words_[at].kind == Word::Kind::Break; }
  int length(int at, int meaning) const {
    int longest = 0;
    if (at < size_)
      for (const Lexicon::Found& found : meanings_[size_t(at)])
        if (found.meaning == meaning) longest = std::max(longest, found.length);
    return longest;
  }
  bool is(int at, SmallWords keys) const { return at >= 0 && at < size_ && isOneOf(words_[at], keys); }
  bool has(int begin, int end, SmallWords keys) const {
    for (int at = begin; at < end; ++at)
      if (is(at, keys)) return true;
    return false;
  }
  QString textOf(int begin, int end) const {
    return begin < end ? text_.mid(words_[begin].begin, words_[end - 1].end - words_[begin].begin)
                       : QString();
  }
  QString with(int begin, int end, const QString& instead) const {
    const qsizetype from = words_[begin].begin;
    return QString(text_).replace(from, words_[end - 1].end - from, instead);
  }
  QString pronounFor(int noun, const char* one, const char* many) const {
    return QString::fromLatin1(words_[noun].key.endsWith(u's') ? many : one);
  }
  /// Words that may tell which part is meant: what holds them is more than a reason.
  bool isLimited(int begin, int end) const {
    constexpr SmallWords limits =
        "only just in at on during before after between until from except first last when where not but";
    for (int at = begin; at < end; ++at)
      if (is(at, limits) || words_[at].kind == Word::Kind::Quoted || numberAt(words_, at)) return true;
    return false;
  }

  bool holdsVerb(int begin, int end) const {
    static const std::vector<int> verbs =
        meanings({"being", "finite", "wishing", "complaining", "remove", "set", "raise", "reduce"});
    for (int at = begin + 1; at < end; ++at)
      for (const int verb : verbs)
        if (length(at, verb) > 0) return true;
    return false;
  }
  /// Where that begins of which something is told at `verb`
  int subjectOf(int begin, int verb) const {  // Each reader asks for the same one.
    if (begin != subjectFrom_ || verb != subjectTo_) subject_ = findSubject(begin, verb);
    subjectFrom_ = begin;
    subjectTo_ = verb;
    return subject_;
  }
  int findSubject(int begin, int verb) const {
    static const int courtesy = meaning("courtesy");
    for (int at = begin; at < verb; ++at)
      if (is(at, "but so because hence therefore") ||
          (words_[at].is("and") && holdsVerb(begin, at) && !has(begin, at, "between")))
        begin = at + 1;
    for (int polite = 1; polite > 0 && begin < verb; begin += polite)
      polite = std::max(length(begin, courtesy), int(is(begin, "and then now perhaps maybe also") ||
                                                     (is(begin, "where") && begin + 1 < verb &&
                                                      words_[begin + 1].kind == Word::Kind::Quoted)));
    return std::min(begin, verb);
  }
  /// Where the verb of a subject stands. What is said somewhere has one of its own.
  int verbBehind(int subject, int end) const {
    static const int being = meaning("being"), finite = meaning("finite");
    int verb = end;
    for (int at = subject + 1; at < end; ++at)
      if (is(at, "is are was were") && (verb == end || is(subject, "what everything all whatever")))
        verb = at;
    for (int at = subject + 1; at < end && verb == end; ++at)
      if (std::max(length(at, being), length(at, finite)) > 0) verb = at;
    return verb;
  }
  /// Something that can be edited, and not "I", "whoever asked" or "my boss says that they"
  bool isThing(int begin, int end) const {
    // "Removing the ums | is pointless", "the damn has | to go"
    const bool isDoing =
        begin + 1 < end && words_[begin].key.endsWith(u"ing") && is(begin + 1, "the a all every");
    if (isDoing || (end > begin && is(end - 1, "has have had"))) return false;
    constexpr int kLongest = 16;  // in words
    constexpr SmallWords
        people =
            "i you he she we one people nobody somebody someone everybody everyone who whoever "
            "if whether when how why where can could should would is are do does did there which "
            "please don't not no nothing removing deleting cutting muting shortening",
        others =
            "if whether told think thinks thought believe hope never not unless until because "
            "asked wonder sure why";
    const bool isSaid = is(begin, "what whatever everything all");
    const bool isOneOfThem = is(begin, "one") && is(begin + 1, "of");
    return begin < end && end - begin <= kLongest && (isOneOfThem || !is(begin, people)) &&
           !has(begin, end, others) && (isSaid ? end - begin > 2 : !has(begin, end, "said says"));
  }
  /// "For my class", "me to follow": it limits nothing. Where it ends.
  int behindListener(int at, int end) const {
    constexpr int kLongest = 5;  // in words
    int next = at;
    while (next < end && !is(next, "while when whenever as and but")) ++next;
    const bool isListener = is(at, "to for with me us them him her you in") && next - at <= kLongest &&
                            !isLimited(at + 1, next) && (is(at, "for to") || !has(at, next, "the"));
    return isListener || is(at, "me us") ? next : at;
  }

  /// Whether something else is asked for behind this place.
  bool ordersLater(int end) const {
    for (int at = end; at < size_; ++at)
      for (const Lexicon::Found& found : meanings_[size_t(at)])
        if (Grammar::isDoing(found.meaning) && !is(at, "on off up down out away no more less")) return true;
    return false;
  }
  /// "..., so please leave it out": that order with the thing itself. What stands before it only tells why.
  std::optional<QString> inLaterOrder(int begin, int end, const QString& thing) const {
    static const int courtesy = meaning("courtesy");
    static const std::vector<int> orders = meanings({"set", "move", "find", "play", "keep", "rename"});
    int order = end;
    while (order < size_ && (isBreak(order) || is(order, "so and therefore hence thus then"))) ++order;
    int verb = order;
    while (verb < size_ && length(verb, courtesy) > 0) verb += length(verb, courtesy);
    const bool isWish = verb > order && is(verb, "it them that") &&
                        is(verb - 1, "like want love prefer have need");  // "I'd like | it softened"
    bool isOrder = isWish;
    if (verb < size_)
      for (const Lexicon::Found& found : meanings_[size_t(verb)])
        isOrder |=
            Grammar::isDoing(found.meaning) || std::ranges::find(orders, found.meaning) != orders.end();
    for (int at = verb; isOrder && !isBreak(at); ++at)
      if (is(at, "it them that") && (isBreak(at + 1) || is(at + 1, "out away off up down please") ||
                                     words_[at + 1].key.endsWith(u"ed") || isComparative(words_[at + 1])))
        return with(begin, at + 1, textOf(order, at) + u' ' + thing);
    return std::nullopt;
  }

  /// "What he says there | may be cut", "what I have selected": no question
  std::optional<QString> allThatIs(int begin, int at, int end) const {
    static const int remove = meaning("remove");
    constexpr SmallWords modals = "can could may might must should shouldn't mustn't needn't";
    if (at != begin || !is(at, "what what's") || at + 3 >= end) return std::nullopt;
    if (is(at + 1, "i i've") && has(at + 2, at + 4, "selected marked highlighted chosen picked"))
      return with(at, at + 1, QStringLiteral("the part"));
    bool isTold = words_[at].is("what's")
                      ? is(at + 1, "said left between")
                      : !is(at + 1, "is are was were") || is(at + 2, "said left spoken told between");
    isTold &= !is(at + 1, modals) && !is(at + 1, "do does did will would has have i we you");
    int modal = at + 2;
    while (modal < end && !is(modal, modals)) ++modal;
    if (!isTold || modal + 1 >= end || length(modal, remove) == end - modal ||
        is(modal + 1, "i we you he she they it that"))
      return std::nullopt;
    return with(
        at, at + 1,
        words_[at].is("what") ? QStringLiteral("everything that") : QStringLiteral("everything that is"));
  }

  /// "There is a hiss | which I would rather not hear": a clause of its own, about that
  std::optional<QString> ownClause(int begin, int at, int end) const {
    static const int remove = meaning("remove"), dispensable = meaning("dispensable");
    constexpr SmallWords before =
                             "so think wish hope say says said sure like want prefer is are all everything "
                             "what of in on for to with from at than about",
                         modals = "should could can may might must would ought needs need wants want";
    const bool isApart = at == begin && begin > 1 && words_[at].is("which") && words_[begin - 1].text == u",";
    const int noun = isApart ? at - 2 : at - 1, verb = at + 1;
    const bool isTold =
        is(begin, "there there's i we one you it he she both at in somewhere") || holdsVerb(begin, at);
    if (verb >= end || !is(at, "that which") || is(noun, before) || !(isApart || (at > begin + 1 && isTold)))
      return std::nullopt;
    const bool isOne = has(begin, at, "a an one");  // "A thump in these words"
    const QString it = isOne ? QStringLiteral("it") : pronounFor(noun, "it", "them"),
                  comma = isApart ? QString() : QStringLiteral(", ");
    const bool isOfUser = is(verb, "i we you one nobody");
    if (isOfUser && length(verb, remove) > 1 && verb + length(verb, remove) == end)
      return with(at, end, comma + QStringLiteral("remove ") + it);
    if (!isOfUser && length(verb, dispensable) > 0)
      return with(at, end, comma + QStringLiteral("remove ") + it);
    if (words_[verb].is("you") && is(verb + 1, modals))
      return with(at, end, comma + textOf(verb, end) + u' ' + it);
    const int seen = verb + 4;  // "... which I'd like to see corrected"
    if (is(verb, "i'd we'd") && is(verb + 1, "like") && is(verb + 3, "see have") && seen + 1 == end)
      return with(at, end, comma + it + QStringLiteral(" should be ") + words_[seen].text);
    if (isOfUser || !is(verb, modals)) return std::nullopt;
    return with(at, at + 1, comma + (isOne ? QStringLiteral("it") : pronounFor(noun, "it", "they")));
  }

  /// "The intro is too long | and should go": it needs its subject again.
  std::optional<QString> withSubject(int begin, int at, int end) const {
    if (at < begin + 2 || at + 2 >= end || !words_[at].is("and")) return std::nullopt;
    const int modal = at + 1 + int(is(at + 1, "so therefore hence thus"));
    const bool isWish = (is(modal, "should could can may might must ought") &&
                         !is(modal + 1, "i you we it he she they the that this somebody someone")) ||
                        (is(modal, "needs need has have wants want") && is(modal + 1, "to")) ||
                        (is(modal, "would") && is(modal + 1, "like"));
    if (!isWish) return std::nullopt;
    const int subject = subjectOf(begin, at), verb = verbBehind(subject, at);
    if (is(modal, "would") || is(subject, "i i've i'm i'd")) return with(at, modal, QStringLiteral(", I"));
    if (is(subject, "we we've we're")) return with(at, modal, QStringLiteral(", we"));
    if (verb == at || !isThing(subject, verb)) return std::nullopt;
    return isLimited(verb, at) && !is(verb + 1, "not")
               ? with(at, modal, QStringLiteral(", ") + pronounFor(verb - 1, "it", "they"))
               : with(verb, modal, QString());
  }

  /// "The ad serves no purpose", "the ums may go"
  std::optional<QString> withoutIt(int begin, int at, int end) const {
    static const int mayGo = meaning("may go"), dispensable = meaning("dispensable"),
                     remove = meaning("remove"), closing = meaning("closing");
    const int going = length(at, mayGo), useless = length(at, dispensable), subject = subjectOf(begin, at);
    const bool isOfLast = at == subject + 1 && is(subject, "that it this");  // "That won't do"
    if (std::max(going, useless) == 0 || !isThing(subject, at) || (isOfLast && is(at, "will won't")))
      return std::nullopt;
    const int last = at + std::max(going, useless);
    const bool isPlain =  // "Should go" is understood as it stands.
        length(at, remove) >= going && wordsOf(textOf(at, last)).size() == last - at;
    if (going >= useless && isPlain) return std::nullopt;
    int rest = last;
    while (rest < end &&
           (length(rest, closing) > 0 || is(rest, "completely entirely altogether totally fully")))
      rest += std::max(1, length(rest, closing));
    if (useless > 0) rest = behindListener(rest, end);
    if (rest < end && !is(rest, "and but from") && !(useless > 0 && is(rest, "in at"))) return std::nullopt;
    if (useless > 0 && ordersLater(end)) return std::nullopt;  // It only tells why.
    const bool isNever =  // "The phrase “you know” should not appear at all"
        words_[at - 1].kind == Word::Kind::Quoted && is(at + 1, "not") && is(subject, "the") &&
        at <= subject + 3;
    return with(subject, rest,
                QStringLiteral("please remove ") +
                    (isNever ? QStringLiteral("every ") + textOf(at - 1, at) : textOf(subject, at)));
  }

  /// "Only the second one disturbs me", "only Ann's words matter", "nothing after that is needed"
  std::optional<QString> onlyThat(int begin, int at, int end) const {
    static const int bothering = meaning("bothering"), needed = meaning("needed");
    const int subject = subjectOf(begin, at), useful = length(at, needed);
    if (at < subject + 2) return std::nullopt;
    if (words_[subject].is("nothing") && useful > 0 && at + useful == end)
      return with(subject, end, QStringLiteral("please remove everything ") + textOf(subject + 1, at));
    if (!words_[subject].is("only") || !isThing(subject + 1, at)) return std::nullopt;
    const QString thing = textOf(subject + 1, at);
    if (length(at, bothering) > 0)
      return with(subject, at + length(at, bothering), QStringLiteral("please remove ") + thing);
    return useful > 0 && behindListener(at + useful, end) == end
               ? std::optional(with(subject, end, QStringLiteral("please keep only ") + thing))
               : std::nullopt;
  }

  /// "Half of that would do", "a bit of evening out would help"
  std::optional<QString> wanted(int begin, int at, int end) const {
    static const int suffices = meaning("would suffice");
    const int length = this->length(at, suffices), subject = subjectOf(begin, at);
    if (length == 0 || !isThing(subject, at) ||
        (at == subject + 1 && is(subject, "that it this they these those")))
      return std::nullopt;
    const int placed = at + length + int(is(at + length, "placed situated put"));
    if (is(placed,
           "at in after before behind first last earlier later"))  // "... would be better | at the end"
      return with(at, placed, QStringLiteral("should be"));
    if (at == subject + 1 && words_[subject].kind == Word::Kind::Quoted)
      return with(subject, at + length, QStringLiteral("it should be ") + textOf(subject, at));
    const int rest = behindListener(at + length, end);
    if (rest < end && !is(rest, "and but while when whenever again now then there here"))
      return std::nullopt;  // "The episode would be better without the ad"
    int verb = subject;
    while (is(verb, "some a little bit of more touch spot slight")) ++verb;
    if (const QString order =
            verb > subject && verb < at && (verb + 1 == at || is(verb + 1, "out up down away"))
                ? orderOf(words_[verb].key)
                : QString();
        !order.isEmpty())
      return with(subject, rest,
                  QStringLiteral("please ") + order + QStringLiteral(" them ") + textOf(verb + 1, at));
    const bool isAlone = subject == 0 && end + 1 >= size_;
    const int from = subject - int(subject > begin && is(subject - 1, "and") && isBreak(subject - 2));
    return with(from, rest, (isAlone ? QStringLiteral("I want ") : QString()) + textOf(subject, at));
  }

  /// "Once the ums are gone, tighten the pauses", "ums first, then the pauses", "0:28 to 0:37 bye"
  std::optional<QString> doneFirst(int begin, int at, int end) const {
    static const int remove = meaning("remove");
    static const std::vector<int> things = meanings({"filler", "profanity", "repeats"});
    const bool isOnce = at == begin && is(at, "once") && is(end - 1, "gone out away removed") &&
                        is(end - 2, "is are") && end < size_ && isThing(begin + 1, end - 2);
    if (isOnce) return with(begin, end, QStringLiteral("please remove ") + textOf(begin + 1, end - 2));
    if (at <= begin || holdsVerb(begin, at) || length(begin, remove) > 0) return std::nullopt;
    const bool isListed = is(at, "first") && (is(at + 1, "then and") || isBreak(at + 1)) &&
                          std::ranges::any_of(things, [&](int thing) { return length(at - 1, thing) > 0; });
    if (isListed) return with(begin, at + 1, QStringLiteral("please remove ") + textOf(begin, at) + u',');
    static const std::vector<int> sounds = meanings(
        {"filler", "profanity", "repeats", "breaths", "plosives", "noise", "music", "advertisement"});
    const bool isNamed = words_[begin].kind == Word::Kind::Quoted || clockAt(words_, begin) ||
                         std::ranges::any_of(sounds, [&](int sound) { return length(begin, sound) > 0; }) ||
                         is(begin, "the that this all every those first last from");
    return isNamed && at + 1 + int(is(at + 1, "bye")) == end && is(at, "bye byebye adios ciao")
               ? std::optional(with(begin, end, QStringLiteral("please remove ") + textOf(begin, at)))
               : std::nullopt;
  }

  /// "The pause is a second too long"
  std::optional<QString> byMuch(int begin, int at, int end) const {
    const int subject = subjectOf(begin, at);
    if (!is(at, "is are seems seem lasts last") || !isThing(subject, at)) return std::nullopt;
    const int amount = at + 1 + 2 * int(is(at + 1, "to") && is(at + 2, "me"));
    const auto duration = durationAt(words_, amount);
    const int way = duration ? amount + duration->length + 1 : end;
    if (way >= end || !is(way - 1, "too") || !is(way, "long short")) return std::nullopt;
    return with(subject, way + 1,
                QStringLiteral("please %1 %2 by %3")
                    .arg(words_[way].is("long") ? QStringLiteral("shorten") : QStringLiteral("lengthen"),
                         textOf(subject, at), textOf(amount, way - 1)));
  }

  /// "The humming wants softening", "the pauses could do with being shorter"
  std::optional<QString> treated(int begin, int at, int end) const {
    static const int callsFor = meaning("calls for");
    const int length = this->length(at, callsFor), subject = subjectOf(begin, at);
    if (length == 0 || !isThing(subject, at)) return std::nullopt;
    int verb = at + length;
    if (is(verb, "being")) return with(at, verb + 1, QStringLiteral("should be"));
    while (is(verb, "some a little bit of more touch good slight spot")) ++verb;
    const QString order = verb < end ? orderOf(words_[verb].key) : QString();
    const bool isMore = has(at + length, verb, "more") || is(verb, "less another extra");
    if (order.isEmpty() && isMore && !is(at, "needs need"))  // "Ann could bear a little more volume"
      return with(at, at + length, QStringLiteral("needs"));
    if (order.isEmpty()) return std::nullopt;
    const bool hasParticle = is(verb + 1, "up down out off away back in");
    return with(subject, verb + 1 + int(hasParticle),
                QStringLiteral("please ") + order + (hasParticle ? u' ' + words_[verb + 1].text : QString()) +
                    u' ' + textOf(subject, at) + (verb > at + length ? QStringLiteral(" a bit") : QString()));
  }
  /// "Soften" for "softening"
  static QString orderOf(const QString& gerund) {
    if (!gerund.endsWith(u"ing") || gerund.size() < 6) return {};
    const QString stem = gerund.chopped(3);
    const bool isDoubled = stem.back() == stem[stem.size() - 2];
    for (const QString& verb : {stem + u'e', stem, isDoubled ? stem.chopped(1) : stem})
      if (Lexicon::instance().has(verb)) return verb;
    return {};
  }

  /// "Bob might be lifted by 3 dB", "I'd prefer the ad not to appear", but not "Ann may be louder than Bob"
  std::optional<QString> should(int begin, int at, int end) const {
    static const int mightBe = meaning("might be"), courtesy = meaning("courtesy");
    const int subject = subjectOf(begin, at), length = this->length(at, mightBe), next = at + length;
    const bool isOrdered =
        is(at, "not") && is(at + 1, "to") && subject > begin && this->length(begin, courtesy) > 1;
    if (isOrdered && isThing(subject, at)) {
      int wish = begin;
      while (wish + this->length(wish, courtesy) < subject) wish += std::max(1, this->length(wish, courtesy));
      return with(wish, at + 2, textOf(subject, at) + QStringLiteral(" should not"));
    }
    const bool isToGo =  // "I'd like the word to be absent"
        is(at, "to") && !is(at - 1, "has have had needs need ought is are") &&
        ((is(at + 1, "be") && is(at + 2, "absent gone missing")) || is(at + 1, "go vanish disappear"));
    const bool isToBe = is(at, "to") && is(at + 1, "be") && is(at + 2, "spoken said read") && at + 3 < end;
    if (isToBe && subject > begin && isThing(subject, at))  // "I'd like these words to be spoken more slowly"
      return with(begin, at + 3, textOf(subject, at) + QStringLiteral(" should be"));
    if (isToGo && subject > begin && isThing(subject, at))
      return with(begin, end, QStringLiteral("please remove ") + textOf(subject, at));
    if (!isThing(subject, at)) return std::nullopt;
    const bool isPlaced =
        is(at, "may might") && is(at + 1, "stand come sit start begin end follow return sound");
    if (isPlaced) return with(at, at + 2, QStringLiteral("should ") + words_[at + 1].text);
    const bool isWidened = is(at, "can could should must") && is(at + 1, "be") &&  // "can safely be cut"
                           wordsOf(textOf(at, at + 2)).size() > 2;
    if (isWidened) return with(at, at + 2, QStringLiteral("should be"));
    if (length == 0 || next >= end || has(next, end, "than why that because")) return std::nullopt;
    const bool isWished = isComparative(words_[next]) || numberAt(words_, next) ||
                          words_[next].key.endsWith(u"ed") ||
                          is(next, "a taken put set cut made brought heard spoken struck moved at in");
    const int spoken = next + int(is(next, "spoken said read played"));  // "... at half the speed"
    return isWished ? std::optional(with(at, spoken, spoken > next ? QString() : QStringLiteral("should be")))
                    : std::nullopt;
  }

  const QString& text_;
  const Words words_;
  const std::vector<std::vector<Lexicon::Found>> meanings_;
  const int size_;
  mutable int subjectFrom_ = 0, subjectTo_ = 0, subject_ = 0;
};

}  // namespace

QString inDirectWords(const QString& request, const QStringList& names) {
  constexpr int kMostWishes = 8;
  QString text = withoutFrills(request);
  for (int i = 0; i < kMostWishes; ++i) {
    const auto order = Wish(text, names).asOrder();
    if (!order) break;
    text = *order;
  }
  return text;
}

QString withNamedThing(const QString& request, const QStringList& names) {
  return Wish(request, names).withNamedThing().value_or(request);
}
