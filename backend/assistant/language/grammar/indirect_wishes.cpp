#include "backend/assistant/language/grammar/indirect_wishes.h"

#include <QRegularExpression>
#include <algorithm>
#include <span>

#include "backend/assistant/language/grammar/grammar.h"
#include "backend/assistant/language/measures.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/language/words/spelling.h"

namespace {

/// What people say who don't want to order anybody about, or tell it in another order, and the same in words
/// that the grammar knows. A mere word for the same belongs into the lexicon. The names in <brackets> stand
/// in `kParts`. Each opening sees what those before it have made.
struct Opening {
  const char* said;
  const char* meant;
};
constexpr Opening kOpenings[] = {
    // ---- What somebody thinks of it: "it seems to me that ..."
    {"(?:it (?:seems|appears) to me(?: as (?:if|though))?|to my (?:ears?|mind|taste)|"
     "in my (?:humble )?(?:opinion|view)|if <we> had my way|were it up to me|"
     "<we> (?:gather|have the impression|(?:do )?(?:believe|suppose|fear|reckon|imagine|daresay)|"
     "(?:should|would) (?:say|think)))"
     "(?: that)?,? (?=<thing> )",
     ""},

    // ---- Asked as a kindness: "would you be so good as to ...", "may I ask you to ..."
    {"(?:perhaps |maybe )?(?:(?:would|could|might|will|can) you|you (?:would|could|might)) "
     "(?:perhaps |please )?(?:be <very><nice> (?:enough |as )?to|have the (?:goodness|kindness|courtesy) to)",
     "please"},
    {"(?:(?:may|might|could|can) <we>(?: just)?|<we>(?: must| should| would| have to| do|['’]d)?) "
     "(?:ask|beg|trouble|bother) you to",
     "please"},
    {"(?:would|could|can|will) (?:some|any)(?:body|one) (?:please|kindly)", "please"},
    {"it<would> be <very><nice> of you to", "please"},
    {"(?:can|could) (?:something|anything) be done about", "please fix"},
    {"<we> (?:may|might|can|could) (?=continue|resume|go on|carry on)", "please "},

    // ---- Wished for: "it would be lovely if ...", "I should be glad to have ..."
    {"(?:it|<we>)<would> "
     "(?:be (?:an? (?:great |big )?)?<very><nice>|(?:please|delight|suit|help) (?:me|us)) if",
     "it would be nice if"},
    {"(?:it|<we>)<would> be <very><nice> to (?:have|see|get)", "I'd like"},
    {"(?:one|people|<we>|(?:the |my |our )?(?:listeners|audience|viewers))<would> "
     "<very>(?:appreciate|welcome|wish for|be <very><nice> (?:for|of)) (?!it\\b|if\\b|that\\b|to\\b)",
     "I want "},
    {"(?:(?:may|might|could|can) <we>|<we><would>(?: like to)?) (?:ask|trouble|bother)(?: you)? for",
     "I'd like"},
    {"all <we> (?:really |now )?(?:need|want)(?: for <thing>| here| now)? (?:is|are)", "I only need"},
    // "I'd like Ann's welcome right after the ad", and not "... the line right after the ad gone"
    {"^(<we>(?:['’]d like| want)) (?!.*\\b(?:<pause>|gone|out|off|away|\\w+(?:ed|(?<!aft)er))\\b)"
     "((?:the|my|our|his|her|\\w+['’]s) <thing>|[\"“]<thing>) (?:just|right|directly|immediately) "
     "(before|after) ",
     "\\1 \\2 to come \\3 "},

    // ---- Better without it: "I'd be happier without the ad", "I wouldn't miss the ad"
    {"(?:it|<we>)<would> be <very><nice> not to have", "I don't want"},
    {"<would> be (?:<very><nice>|none the worse) without (?=<thing>[.!]?$)", " should be without "},
    {"<we>(?: would not| wouldn['’]t| won['’]t) miss (?=(?:the|that|this|these|those|his|her|my|our|any)\\b)",
     "please remove "},

    // ---- Asked whether it may be so: "might the ad be cut?", "would it be possible for Bob to be louder?"
    {"would it be possible for (?!you\\b|me\\b|us\\b)(<thing>) to", "\\1 should"},
    {"<we> wonder (?:whether|if) (<thing>) (?:might|could) be "
     "(?=\\w+ed\\b|brought|taken|cut|made|put|a (?:bit|little|touch))",
     "\\1 should be "},
    {"^might (?=(?:the|my|our|his|her|this|that|these|those|both|all)\\b)", "could "},
    {"might (?=(?:i|we)\\b)", "could "},
    {"ought (not )?to", "should \\1"},

    // ---- Told why: "since Bob is too loud, ...", "the ad has to go they never paid us"
    {"^since (?!(?:last|then|when|yesterday|the (?:last|first|start|beginning)|\\d+)\\b)(?=<thing>, )",
     "as "},
    {"((?:has|have|needs?) to|can|must|should) go (?=(?:they|he|she|we|nobody|it's|that's) )", "\\1 go, "},

    // ---- Praised first: "Bob's tip is such a nice story, put it first", "the music is lovely, but too loud"
    {"^(?!speaker )(\\S+ <thing>) (?:is|was) (?:such an? |an? )?<very><lovely>(?: \\w+)?,? (?:so |and )?"
     "(?:please )?(put|move|bring|place|shift) it ",
     "\\2 \\1 "},
    {"(is|are) <very><lovely>, (?:but|yet|though|if|only) "
     "(?=(?:(?:a|rather|much|far|still|touch|bit|little) )*too\\b)",
     "\\1 "},

    // ---- One pause: "after “winter”, cut the pause", "half the pause is enough"
    {"half (?:of )?the <pause>( [^.;!?]*?)? (?:is|would be|will be) (?:more than |quite )?"
     "(?:enough|plenty|fine|sufficient)",
     "halve the pause\\1"},
    {"^((?:after|before|between) <thing>),? (halve|shorten|lengthen|tighten|double|cut|remove) the <pause>"
     "(?= *(?:$|[,.!;]| (?:to|by|a) ))",
     "\\2 the pause \\1"},

    // ---- Which part: "the sentence I've selected", "somewhere in the first minute"
    {"the (<part>) (?:that )?<we>(?: have|['’]ve)?(?: just)? (selected|marked|highlighted|chosen|picked)",
     "the \\2 \\1"},
    {"the (?:selected|marked|highlighted|chosen) (<part>)"
     "(?=[^.!?]* (?:louder|quieter|softer|slower|faster)\\b)",
     "this \\1"},
    {"somewhere (?=in|near|around|at)", ""},

    // ---- How much: "one second, not two", "a volume of 50 %", "half the speed", "to that level"
    {"((?:seconds?|minutes?|db|decibels?|percent|per cent)(?: (?:of )?(?:silence|quiet|nothing|air))?),? "
     "(?:and |but )?(?:not|rather than) (?:one|two|three|four|five|six|seven|eight|nine|ten|\\d+)<end>",
     "\\1"},
    {"(volume|level|tempo|speed|loudness) of (?=[\\w.-]+ ?(?:%|per ?cent|db|decibels?|lufs))", "\\1 at "},
    {"half the (?=speed|tempo|pace)", "half "},
    {"to that (?:level|loudness|volume|value)", "to that"},

    // ---- How it is heard: "... once", "... but only for me", "too fast for her", "..., his own voice"
    {"(hear|play|listen to) (<thing>) (?:just )?once<end>", "\\1 \\2"},
    {"but (?:only|just) for (me|my ears)", "just for \\1"},
    {"too (fast|slow|quick|loud|quiet|soft) for (?:me|us|her|him|them|people|listeners|beginners)<end>",
     "too \\1"},
    {", (his|her|my|their) own voice", " in \\1 own voice"},

    // ---- A name, and what is regretted: "“Summer” would be a better name for it", "I regret the last edit"
    {"([\"“][^\"”]+[\"”]) (?:would be|would make|makes|is) (?:a|the) (?:\\w+ ){0,2}(?:name|title) for "
     "(<thing>)<end>",
     "please call \\2 \\1"},
    {"<we>(?: regret|(?: am|['’]m) (?:not happy|unhappy) with) "
     "(?=(?:the|that|this|my) (?:last |latest )?(?:edit|change|cut|step|deletion))",
     "please undo "},
};

/// What the names in <brackets> stand for. One may hold those behind it.
constexpr std::pair<const char*, const char*> kParts[] = {
    {"<we>", "(?:i|we)"},
    {"<would>", "(?: would| should| might| could|['’]d)"},
    {"<very>", "(?:(?:so|very|really|quite|most|much|ever so|rather|extremely|more) )*"},
    // Whoever would be sad, lost or shocked wishes for the contrary.
    {"<nice>",
     "(?:<lovely>|helpful|useful|ideal|better|best|nicer|happier|happy|glad|pleased|grateful|thankful|"
     "delighted|obliged|relieved|tactful|relief|pleasure|joy|blessing|help|improvement)"},
    {"<lovely>",
     "(?:nice|good|great|lovely|kind|fine|beautiful|funny|brilliant|wonderful|strong|perfect|charming|cute|"
     "sweet|touching|pleasant|delightful|splendid|marvellous|fantastic)"},
    {"<thing>", "[^,.;:!?]+?"},
    {"<part>", "(?:sentence|line|part|passage|bit|words?|section|text)"},
    {"<pause>", "(?:pause|gap|silence|break)"},
    {"<end>", "(?= *(?:$|[,.;!?]))"}};

QRegularExpression patternOf(const char* opening) {
  QString text = QString::fromUtf8(opening);
  for (const auto& [name, part] : kParts) text.replace(QLatin1StringView(name), QString::fromUtf8(part));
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

  bool isBreak(int at) const { return at < 0 || at >= size_ || words_[at].kind == Word::Kind::Break; }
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
