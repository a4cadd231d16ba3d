// What a request asks for, before anybody has looked at the recording.
#pragma once

#include <QList>
#include <QSet>
#include <QString>
#include <QStringList>
#include <algorithm>
#include <optional>
#include <variant>

#include "core/values/json.h"

/// A part of the recording, as a request names it.
struct Target {
  enum class Kind {
    Selection,  ///< what the user has selected
    Text,       ///< words that are said
    Time,       ///< from `startMs` to `endMs`
    Between,    ///< from the start of `ends[0]` to the end of `ends[1]`
    Several,    ///< all of `ends`, which needn't stand together
    Everything,
  };
  static constexpr qint64 kToTheEnd = 1'000'000'000'000;

  Kind kind = Kind::Selection;
  QString text = {};
  bool isQuoted = false;
  QString speaker = {};     ///< Only where this one says it.
  bool isThing = false;     ///< "The question": perhaps more than these words
  bool isGone = false;      ///< It was deleted: only its place is left.
  int occurrence = 0;       ///< 1 is the first, -1 the last; 0: there should be but one
  bool isEvery = false;     ///< all places of the text
  bool isSentence = false;  ///< the whole sentences around it
  bool isTopic = false;     ///< The text only tells what is talked about there.
  bool isTold = false;      ///< It is a remark, which may be about anything: "the code has expired, cut it".
  bool isQuestion = false;  ///< a sentence that asks something
  bool isTurn = false;      ///< all that the speaker says in a row; with `isQuestion`, an answer
  int words = 0;            ///< So many words of `near`, the first or last ones as `occurrence` tells
  QList<Target> near = {};  ///< The one place in which it is,
  int beside = 0;           ///< or next to which: 1 after it, -1 before. A time of `endMs` is so long there.
  bool isBeforeLongestPause = false;
  int sentences = 1;   ///< so many in a row, or with `isEvery` so many in all; 0: as many as belong together
  qint64 startMs = 0;  ///< below 0: counted from the recording's end
  qint64 endMs = kToTheEnd;
  bool isFromPlayhead = false;  ///< Times count from where the player is.
  QList<Target> spared = {};    ///< "... but not his answer": none of it may be changed.
  QList<Target> ends = {};
  /// The words at the ends don't belong to it: "everything after ...", "between ..."
  bool leavesEnds = false;
  bool reachesEnd = false;  ///< "until ...": whoever keeps it keeps the words at its end, too.

  bool operator==(const Target&) const = default;
  /// The silence before the first sentence, or behind the last one
  bool isOuterPause() const {
    return near.size() == 1 && near[0].isSentence && near[0].text.isEmpty() && near[0].speaker.isEmpty() &&
           near[0].occurrence * beside == -1;
  }
  /// What stands beside some words, and is none itself
  bool isPause() const {
    return kind == Kind::Text && text.isEmpty() && near.size() == 1 && beside != 0 && !isSentence && !isTurn;
  }
  /// Just these words, and not the sentence in which they are
  bool isOfWords() const { return kind == Kind::Text && isQuoted && !isSentence && !isTurn; }
  /// Whether it means another place once the edit has changed.
  bool restsOnTime() const {
    return kind == Kind::Selection || kind == Kind::Time ||
           std::ranges::any_of(ends, [](const Target& end) { return end.restsOnTime(); });
  }
};

/// What the clause before was about: "it", "him" and "them" mean that, and a clause without a verb of its own
/// has the same.
struct Subject {
  int verb = -1;
  int meaning = -1;  ///< "music" or "noise"
  QString speaker = {};
  QString composition = {};
  std::optional<Target> target = {};
  std::optional<Target> told = {};   ///< where the remark before may be about what is said
  std::optional<Target> pause = {};  ///< the one pause that was named, as what is beside some place
  std::optional<Target> place = {};  ///< "The hum under “patience”": what is done to it is done only there.
  QStringList words = {};            ///< the filler words that were named, or where a word is said again
  double longerThan = 0;             ///< in ms: "there are pauses over two seconds", and no others are meant.
  bool isOff = false;                ///< It was switched off.
  bool isDone = false;               ///< The clause before asked for an edit.
  bool isComplaint = false;          ///< It did so by a complaint: "Bob is too loud".
  bool hasEdited = false;            ///< Any clause before did.
  bool hasAsked = false;             ///< Nothing but questions was asked before.
  bool isCopied = false;             ///< There is a new version, to which all that follows is done.
  bool isElsewhere = false;     ///< "Somebody coughs at the end": "it" is there, and not what is selected.
  QString replacement = {};     ///< The words that the clause before put there, or the new name
  bool isOneOfSeveral = false;  ///< The request before did it to more speakers than this one.
  bool isOfLastTurn = false;    ///< Another request was about it: only a pronoun means it.

  /// Whether this request has named a thing already.
  bool hasThing() const { return meaning >= 0 && !isOfLastTurn; }
  bool isReplaced() const { return !replacement.isEmpty(); }
};

/// Who has no name yet, where the others have one
inline constexpr char kUnnamed[] = "unnamed";

/// What is known of the recording that a request is about. It decides between readings that are possible by
/// their words alone.
struct KnownRecording {
  QStringList speakers;
  QStringList compositions;
  bool hasSelection = false;
  QStringList said;      ///< Words that look misspelled in the request, but are said.
  QSet<QString> unsaid;  ///< Words and phrases that nobody says, as `plainText` gives them.
  Subject subject = {};  ///< What the conversation was about last.
  int waitingEdits = 0;  ///< for the user to apply or discard

  /// Of what no word is misspelled
  QStringList ownWords() const { return speakers + compositions + said; }
};

/// A level that a request changes by some amount. It must be known before.
enum class Level {
  None,
  Master,
  Speaker,
  Music,
  Noise,
  Player,
  Speed,
  Exciter,
  Sublift,
  Dravelor,
  WordLevelling
};

/// Which one of several a question asks for
enum class Extreme { None, LongestPause, MostTalk, LeastTalk, Loudest, Quietest };

/// One thing to do.
struct Step {
  const char* tool = "";
  Json arguments = Json::object();
  /// Arguments that must be looked up. A name that ends in "s" takes a list.
  struct Place {
    const char* argument;
    Target target;
    bool orEverything = false;  ///< Where nothing is selected, it is the whole recording.
    bool takesMany() const { return std::string_view(argument).ends_with('s'); }
    bool operator==(const Place&) const = default;
  };
  QList<Place> places = {};
  std::optional<QString> speaker = {};      ///< the name of one who is there
  std::optional<QString> composition = {};  ///< the name of one that is there; empty: the open one
  Level level = Level::None;
  double change = 0;                   ///< of that level
  std::optional<double> highest = {};  ///< "... but not over 0 dB": that level, at most
  double factor = 0;                   ///< by which it is multiplied instead
  bool isLevelOrChange = false;        ///< "Bob -3 dB": to that level, or by so much
  QString remark = {};                 ///< what was taken for granted
  QStringList spoken = {};             ///< Texts that must be said, beside those of its places.
  /// A new text without quotation marks is written as it fits the old one. This is what was told before it:
  /// "he baked it" in 2018. The old text is meant for sure where its sentence has one of these words; else,
  /// unless it `isSure`, the user is asked. An old text that isn't named is the one that is most like it.
  std::optional<QString> told = {};
  bool isSure = false;
  /// Which text is the new one shows only by this: nobody says it yet.
  bool isOfContrast = false;
  /// Where the selection has the old text, only that one is meant.
  bool isHere = false;
  bool orAbout = false;             ///< Where the text isn't said, sentences about it will do.
  QStringList anyOf = {};           ///< Texts that are looked for together. An edit is for each place.
  QStringList exceptSpeakers = {};  ///< Of those texts, the ones that these say stay.
  int exceptOccurrence = 0;         ///< Of those texts, this one stays: 1 is the first, -1 the last.
  QList<Target> exceptIn = {};      ///< Of those texts, the ones in these passages stay.
  bool isForEachTurn = false;       ///< It is for each turn of the speaker.
  bool isSwap = false;              ///< The two parts that it names change places.
  bool isOpening = false;           ///< "Open with “hello”": who says so may want to move it, too.
  bool isForEachSpeaker = false;
  bool isForOthers = false;  ///< ... but not for those whom the request names beside it:
  QStringList spared = {};   ///< they stay as they are.
  /// Pauses beside this one, or at an end of everything, are left as they are.
  std::optional<Place> except = {};
  Extreme extreme = Extreme::None;
  double ofPresentLength = 0;  ///< of the pause there
  double longerBy = 0;         ///< in ms, than the pause there; below 0: shorter
  bool isShortened = false;  ///< The pause there gets its usual length, or half of it when it is that short.
  bool takesBack = false;    ///< It puts something back as it was before the conversation changed it.
  QString wantedBack = {};   ///< "The scale should stay": nobody says that while its deletion waits.

  /// Another text is to be heard, too: in the voice of whoever says it, who may have been named.
  void beHeard(const QString& name = {}) {
    tool = "replace_with_voice";
    if (!name.isEmpty()) speaker = name;
  }
};

inline bool isTool(const Step& step, std::initializer_list<std::string_view> tools) {
  return std::ranges::find(tools, std::string_view(step.tool)) != tools.end();
}

/// What the user must still say. Each way out is a request of its own, so that nothing else is to be kept.
inline constexpr QChar kBlank = u'\uFFFC';
struct Question {
  struct Option {
    QString label;
    QString request;  ///< Empty: nothing is done, whatever else was asked for.
  };
  QString prompt;
  QList<Option> options;
  /// A request with `kBlank` for what the user types. Empty: only the options help.
  QString completion;
  bool isGuess = false;  ///< The request was hardly understood.
};

/// "Shall I ...?"
inline Question whether(const QString& prompt, const QString& request) {
  return {prompt, {{QStringLiteral("Yes"), request}, {QStringLiteral("No"), {}}}, {}};
}

struct Plan {
  QList<Step> steps;
  Subject subject = {};
  bool isInstead = false;  ///< What it takes back first comes again if the rest can't be done.
  QString request = {};    ///< What asks for it without the turns before; empty where nothing does.
};

/// Why a request can't be served.
struct Refusal {
  QString reason;        ///< Empty: it wasn't understood.
  QStringList examples;  ///< Requests that come near.
};

using Understanding = std::variant<Plan, Question, Refusal>;
