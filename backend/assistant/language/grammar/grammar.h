#pragma once

#include <memory>

#include "backend/assistant/language/request.h"
#include "backend/assistant/language/words/lexicon.h"
#include "backend/assistant/language/words/small_words.h"

/// Who hears what is too loud or too quiet: whoever asks, in the player, or others, in the recording.
enum class Hearer { Unknown, User, Others };

/// Somebody or something, and what it does: "they never paid us", "my wife is sleeping".
struct PlainStatement {
  enum class Kind {
    Told,   ///< It asks for nothing, whatever its words mean elsewhere: "she will kill me".
    State,  ///< A complaint, a name or a remark: "Bob is too loud", "the internet is slow"
    Wish,   ///< "The ums should go", "I want ..."
  };
  int verb;
  Kind kind;

  static bool isOfUser(const Word& subject);
};

/// The words of one request with their meanings.
class Grammar {
 public:
  Grammar(const QString& request, const KnownRecording& recording);
  /// Those who read the same request share it.
  static std::shared_ptr<const Grammar> of(const QString& request, const KnownRecording& recording);

  const Words& words() const { return words_; }
  /// The longest phrase of this meaning that begins here; 0 for none.
  int length(int at, int meaning) const {
    int longest = 0;
    if (at >= words_.size()) return 0;
    for (const Lexicon::Found& found : meanings_[size_t(at)])
      if (found.meaning == meaning) longest = std::max(longest, found.length);
    return longest;
  }
  QString textOf(int begin, int end) const;
  /// What these words are about: what "it" and "them" mean behind them.
  Subject subjectIn(int begin, int end) const;
  /// "Thanks for removing the ums", "some pauses", "tomorrow": whatever else is said, it isn't to be done to
  /// all of this recording now. Only what is quoted from the recording may hold such words.
  bool isBlocked(int begin, int end, const std::vector<std::pair<int, int>>& texts) const;
  /// Whether each word is a number or belongs to a phrase that means something.
  bool isKnown() const;
  /// "My headphones are blasting", "people complained"
  Hearer hearer() const { return hearer_; }
  /// Who asks, as far as the request tells: "I'm Ann". Otherwise "me".
  QString userName() const;
  /// One of the speakers, by name.
  bool namesSpeaker(int at) const;
  /// Whom the request names: "Ann", "Bob's", "speaker 3", "the third person"
  struct Person : Span {
    QString name;  ///< as the request has it
    bool isPossessive = false;
  };
  /// All of them there, one after the other
  std::vector<Person> personsIn(int begin, int end) const;
  /// "Her ums", but not "turn her up"
  bool ownsNext(int at) const;
  /// "My guest", "the lady", "the speaker": somebody who isn't named. 0 for nobody.
  int roleAt(int at) const;
  struct Fillers {
    QStringList words;
    int length = 0;
  };
  /// "ums", "you knows", "filler words": which of them are meant.
  Fillers fillersAt(int at, int end) const;
  /// A word that is said again, by the words in which it is: "I I", "“and and you wait”", "the double I",
  /// "and twice".
  struct Repeat {
    QString text;
    int length = 0;
  };
  const Repeat& repeatAt(int at) const { return repeats_[size_t(at)]; }
  /// "If there's | a gap", "a pause over two seconds": each one that is so
  bool meansAny(int article) const;
  /// "We cut the bread" tells what somebody does.
  bool tellsOfDoing(int verb) const;
  /// "Ann got married | and dropped the Lee": nobody asks for anything so.
  bool tellsOfPast(int verb) const;
  /// "..., and so are my listeners"
  bool tellsOfOthers(int at) const {
    return at >= 0 && words_[at].is("so") && statements_[size_t(at)] &&
           statements_[size_t(at)]->verb == at + 1;
  }
  /// "Cut the ad, | though I need the code": somebody wants something in spite of the request.
  static bool reserves(const Word& word) { return isOneOf(word, "but though although yet"); }
  /// "I still | need the code": where the verb stands; 0 where nobody here wants anything.
  int wantedAt(int at, int end) const;
  /// "Removing the ums is pointless"
  bool isJudged(int verb, int end) const;
  /// "... | so it | ends on “goodbye”", "... | to make it | start with Bob": what shall come of the edit,
  /// which is another one unless it keeps to that. The length of what introduces it; 0 where none begins.
  int aimLength(int at) const;
  /// "Everything | but Bob", "except the ad | and the greeting": what is left out goes on there.
  bool continuesException(int joint) const;
  /// "English isn't my first language", "marketing wants a copy": the first word is the subject.
  bool beginsSentence(int at) const;
  /// Whether one of them has just this name, which the request may quote.
  bool isComposition(const QString& name) const;
  /// How many words here are the name of a composition
  int compositionLength(int at) const;
  /// A word that limits a request to some part.
  bool namesPlace(int at) const;
  bool hasSelection() const { return hasSelection_; }
  /// Where that part stands: "near the start", "in the first minute"
  bool limitsPlace(int at) const { return boundaries_[size_t(at)]; }
  /// "... because nobody needs it", "... as he asked for it": why, not what.
  bool givesReason(int at) const { return reasons_[size_t(at)]; }
  /// "... for the radio people": 0 where no such thing begins.
  int audienceLength(int at) const;
  /// "... when he says it twice"
  bool givesCondition(int at) const;
  /// "... as a little joke", "like a hook": what it is there for.
  bool givesRole(int at, int end) const;
  /// A word that tells to edit something
  bool doesSomething(int at) const { return doingLength(at) > 0; }
  int doingLength(int at) const;
  /// Whether such words tell to edit something, if they don't stand behind "is".
  static bool isDoing(int meaning);
  /// The statement that begins with this word; none at the end of the request.
  const std::optional<PlainStatement>& statementAt(int at) const { return statements_[size_t(at)]; }
  /// "delete the teaser | i dont need it": a statement begins, without a mark before it.
  bool beginsAnew(int at) const;
  /// "... the breaths", "... what Bob says": no clause of its own, but more of what the one before is about.
  bool continuesList(int begin, int end) const;
  /// No word that requests are made of
  bool isStrange(int at) const;
  /// Whether some of these words are known to be said by nobody.
  bool holdsUnsaid(int begin, int end) const;

 private:
  /// "Cutting the ad | is unnecessary", but "cutting the ad would help"
  bool isDoingJudged(int verb, int end) const;
  friend class Clause;
  /// Some words, from one to before another.
  struct Stretch {
    int begin;
    int end;
    bool hasPlainS = false;  ///< "Bobs" for "Bob's"
  };
  /// "... in Bob's own voice", "and have him say it, too", "not only in the text"
  void readVoices();
  void dropIdleHabits();
  /// "... the client hates the ad": nothing is missing, as in "the ad that the client hates".
  bool isComplete(int at, int end) const;
  /// Something was asked for in the same breath: "remove the ums | the client hates them".
  bool isBehindOrder(int at) const;
  /// "Less nervous", "too boring": how somebody or something shall be
  bool isWantedQuality(int at) const;
  Hearer findHearer() const;
  Fillers findFillers(int at) const;
  /// "The bits | where nobody talks", "whenever nothing happens": those are pauses.
  void findDescribedPauses();
  /// "At the start | and at the end"
  void findBothEnds();
  Repeat findRepeat(int at) const;
  /// "I I | and so on": all of that kind
  bool isExample(int end) const;
  /// "Words that come double", "says some words twice": its length in words
  int repeatedWords(int at) const;
  /// A name that the recording has, without a slip in it.
  QString nameOf(const Stretch& known) const;
  std::vector<Person> findPersons() const;
  /// "I want to remove the ums myself"
  bool isOwnDoing(int begin, int end) const;
  /// Nobody can tell which ums "some ums" are.
  bool isOnlySome(int at, int begin, int end) const;
  /// "The second pause"
  bool isOneInRow(int at, int begin, int end) const;
  std::vector<Stretch> namesIn(const QStringList& names, const QSet<QString>& unsaid = {}) const;
  std::vector<Stretch> unsaidIn(const QSet<QString>& unsaid) const;
  /// Somebody who does something: "since he ...", "like we ..."
  bool isSubject(int at) const;
  /// A place, a time, an amount or "everywhere" begins here: a text without quotation marks has ended.
  bool isBoundary(int at) const;
  std::optional<PlainStatement> findStatement(int at) const;
  bool findReason(int at) const;
  /// "... or my boss will be angry"
  bool givesThreat(int at) const;
  /// "... before I send it out"
  bool givesDeadline(int at) const;
  PlainStatement::Kind kindOf(int subject, int verb) const;
  /// "... in Bob's part", "... in the first half"
  bool isBoundaryNoun(int at) const;

  const QString request_;
  const QStringList speakerNames_, compositionNames_;
  const Words words_;
  std::vector<std::vector<Lexicon::Found>> meanings_;
  std::vector<Stretch> speakers_;
  std::vector<Person> persons_;  ///< "Ann Lee" is also "Ann".
  std::vector<Stretch> compositions_;
  std::vector<Stretch> unsaid_;
  std::vector<bool> boundaries_;
  std::vector<bool> amounts_;  ///< Where a number begins.
  std::vector<std::optional<PlainStatement>> statements_;
  std::vector<bool> reasons_;
  std::vector<Fillers> fillers_;
  std::vector<Repeat> repeats_;
  Hearer hearer_;
  const bool knowsSpeakers_;
  const bool hasSelection_;
};
