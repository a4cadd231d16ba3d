#pragma once

#include <QList>
#include <QMap>
#include <limits>
#include <memory>

#include "backend/assistant/language/conversation/conversation.h"
#include "backend/assistant/language/request.h"
#include "core/waiting/cancellation.h"
#include "core/waiting/task.h"
#include "core/wire/assistant_messages.h"

/// The editor at the other end, as a turn sees it.
class EditorTools {
 public:
  virtual ~EditorTools() = default;
  virtual bool offers(const QString& tool) const = 0;
  /// Runs a tool there. With `expectsMessageContext` only while the edit is as it was when the user asked.
  /// Throws Cancelled when nobody waits for this turn any more.
  virtual Task<ToolResult> call(QString tool, Json arguments, bool expectsMessageContext) = 0;
};

/// A question as the user sees it.
struct AskedQuestion {
  QString prompt;
  QStringList options;
  bool takesText = false;
};

struct Answer {
  int option = -1;  ///< -1: `text` is what the user typed
  QString text;
};

/// Chosen where any number of the places may be meant
inline constexpr const char* kAllOfThem = "All of them";
/// "All", "both of them"
bool meansAll(const QString& text);
/// "Never mind": behind a question, nothing shall be done.
bool declines(const QString& text);
/// The option that a typed text chooses, whatever else the same words might ask for: "the first one", "yes".
std::optional<Answer> choiceIn(const QString& text, const AskedQuestion& question);
/// The answer that a typed text gives: an option that it names, or what was to be said.
std::optional<Answer> answerIn(const QString& text, const AskedQuestion& question);

/// What the user said, and what is known of it already.
struct TurnRequest {
  QString text;
  std::optional<MessageSelection> selection;
  QList<Answer> answers;  ///< To its questions, in their order.
  LastTurn last;          ///< What was done before in the same conversation.
  qsizetype done = 0;     ///< So many steps of the plan were carried out before a question was left open.
};

/// One request on its way: understood, looked up, done, told. Nothing is edited before all is clear.
class Turn : public std::enable_shared_from_this<Turn> {
 public:
  Turn(TurnRequest request, EditorTools& editor) : request_(std::move(request)), editor_(editor) {}

  /// The reply, in Markdown. Throws Cancelled.
  Task<QString> run();

  /// The question that waits for its answer, and the request as it will go on then.
  const std::optional<AskedQuestion>& openQuestion() const { return openQuestion_; }
  const TurnRequest& request() const { return request_; }
  bool hasStagedEdits() const { return stagedEdits_ > 0; }
  /// What the next request may go on from.
  const LastTurn& done() const { return done_; }

 private:
  static constexpr qsizetype kMostOptions = 10;
  static constexpr qsizetype kAll = std::numeric_limits<qsizetype>::max();
  /// The turn can't go on. The reply says why.
  struct Ended : std::exception {
    explicit Ended(QString reply) : reply(std::move(reply)) {}
    QString reply;
  };
  /// Asked which place is meant, the user said: all.
  struct AllMeant : std::exception {};
  /// A step whose arguments are known.
  struct Call {
    QString tool;
    Json arguments;
    QString remark;
    bool takesBack = false;
    std::optional<qint64> startMs;  ///< where it changes something
    qint64 endMs = 0;
    bool restsOnTime = false;
    QStringList anyOf;
    Extreme extreme = Extreme::None;
    bool isOneOfMany = false;  ///< The same as the one before, for another place.
    QString answer = {};       ///< It is known already.
    /// "after" or "before" all that is there then: an earlier call may have moved its last words.
    QString edge = {};
    qsizetype step = 0;      ///< of the plan
    qsizetype answered = 0;  ///< So many questions had been answered before it was prepared.

    /// Whether nothing of it is left when the other one is done
    bool isWithin(const Call& other) const {
      const auto isCut = [](const Call& call) { return call.tool.startsWith(u"delete_") && call.startMs; };
      return isCut(*this) && isCut(other) && other.startMs <= startMs && endMs <= other.endMs;
    }
  };
  /// A part of the recording that was found.
  struct Place {
    Json target;    ///< exactly as it was meant
    Json unitSpan;  ///< whole units, which outlast edits
    QString text;
    double startMs = 0;
    double endMs = 0;
  };
  /// Of words or sentences that the editor found, from one to another. Throws for an answer that lacks them.
  static Place placeOf(const Json& first, const Json& last);
  static Place placeOf(const Json& found) { return placeOf(found, found); }
  /// Where to go on reading. Throws when that isn't behind what was read: it would never end.
  static double furtherOn(double restMs, double beforeMs);

  Task<Plan> understood();
  /// Reads a text with what the recording has. Words that nobody says are no part of it.
  Task<Understanding> meaningOf(QString text);
  Task<> learnNames();
  /// Which words of a text only look misspelled
  Task<> learnSpelling(QString text);
  /// A text that nobody says as it was meant; empty where it isn't misspelled.
  Task<QString> rightSpelling(QString text);
  /// Of these texts and of their words, those that nobody says.
  Task<QStringList> unsaidOf(QStringList texts);
  /// None when a speaker says nothing of that kind.
  Task<QList<Call>> prepareAll(Step step, bool isFirst);
  Task<QList<Call>> prepareForEachSpeaker(Step step);
  /// The names of all speakers but these
  Task<QStringList> othersThan(QStringList spared);
  Task<std::optional<Place>> partOfTurns(Step step);
  Task<QList<Call>> prepareForEachPart(Step step, qsizetype place, bool isFirst);
  Task<QList<Call>> prepareSwap(Target parts);
  /// "The ad, but leave “before we go on”": of that sentence, only these words stay.
  Task<QList<Call>> prepareAroundWords(Step step);
  /// "Open with “hello”": from far inside it may be moved, too, and the user is asked.
  Task<QList<Call>> prepareOpening(Step step);
  Task<Call> prepare(Step step, bool isFirst);
  /// "Where does she mention the discount code?", where only a "code" is said
  Task<> findAbout(Step& step);
  static void keepToSayer(Step& step);
  /// Puts in what stands there, and writes the new text as it fits there.
  Task<> fitReplacement(Step step, Json& arguments);
  /// What the speaker says in another way is only what that one says now.
  Task<> keepToSpeaker(Json& arguments);
  /// "Cut the tip for newbies": nobody says so, but a sentence may be about that. Nothing where none is.
  Task<std::optional<Plan>> asDescribed(Plan plan, QString text);
  /// The text that is most like this one: "Flower Power", where it should be "Flour Power"
  Task<QString> textLike(QString right);
  /// The places where one of the texts is said, from the last to the first
  Task<QList<Json>> placesOfAny(Step step);
  Task<Json> passageWith(QStringList words, Target target, Json arguments);
  /// All around the pause that is to stay, from the last stretch to the first
  Task<QList<Json>> stretchesAround(Step::Place pause);
  Task<QList<Call>> withoutIdleSwitches(QList<Call> calls);
  /// All targets are looked up before the first edit.
  Task<QString> carryOut(QList<Step> steps);
  Task<QString> perform(QList<Call> calls, QList<Step> steps);

  // What the next steps are about, once one has changed it, in turn_later_steps.cpp.
  /// The words that were moved are others now: these.
  Task<Json> movedBy(Call move);
  /// Words that get another sound are others then, too.
  struct Sounding {
    Place changed = {};
    QList<Place> later = {};  ///< what later steps do something to, where it has such words
    double length = 0;        ///< of the whole recording
  };
  Task<Sounding> soundingBefore(Call call, QList<Call> next);
  /// The calls, each with the words that stand there now
  Task<QList<Call>> soundingAnew(QList<Call> calls, Sounding before);
  /// "Remove the ums, | then play the first sentence", which began with one
  Task<QList<Call>> lookedUpAnew(QList<Call> calls, Step step);
  static QList<Json> spansIn(QList<Call> calls);
  Task<QList<std::optional<Place>>> placesOf(QList<Json> targets);

  // What the turn leaves behind for the next one, in turn_changes.cpp.
  void rememberPlan(const Plan& plan);
  /// A plan that takes something back does so by what is remembered.
  Understanding withRemembered(Plan plan);
  /// What sets a level, a name or a switch as it is now. Nothing when the editor doesn't tell.
  Task<std::optional<Step>> putsBack(const Call& call);
  void rememberAnswer(const ToolResult& result);
  void rememberChange(const Call& call, const ToolResult& result, const std::optional<Step>& before);
  /// The places of all these texts in one list, as "find_text" gives those of one: the first ones, or all.
  Task<ToolResult> findAny(Json arguments, QStringList texts, bool areAllNeeded = false);

  /// What a tool found, with its speakers called as the user calls them
  Task<ToolResult> withNames(ToolResult result);
  /// As long as the player says that it is: added music may go on after the last word.
  Task<ToolResult> withWholeLength(ToolResult stats);
  Task<Answer> ask(AskedQuestion question);
  Task<Json> read(QString tool, Json arguments = Json::object());
  Task<Json> editorState();
  /// Whom the editor shows
  Task<QList<Json>> speakers();

  // Parts of the recording, in turn_places.cpp. `argument` tells on which side of a moment words are needed.
  Task<Place> find(Target target, QString argument);
  /// The same where several may be named, which needn't stand together.
  Task<QList<Place>> findEach(Target target, QString argument, bool isEdit);
  bool hasSelection() const {
    return request_.selection && request_.selection->endMs > request_.selection->startMs;
  }
  Task<Place> findSelection(Target target, QString argument);
  Task<Place> findEverything(QString argument);
  Task<Place> findTime(Target target, QString argument);
  Task<Place> findBetween(Target target);
  /// An end of it: these words, or all of the part that is named. "After the brick" is after that sentence.
  Task<Place> findEnd(Target end, bool stays);
  Task<Target> oneBefore(Target text, Target end);
  Task<Place> findSeam(Target target);
  /// The last of them, if nothing is said in between.
  Task<Place> neighbour(Place first, Place last);
  Task<Place> findText(Target target);
  /// "The last two words of the first sentence"
  Task<Place> findWords(Target target);
  /// The sentences that a description fits, where they stand together in one place. An edit asks which are
  /// meant unless that is clear.
  Task<QList<Place>> findPassages(Target target, bool isEdit);
  /// From one sentence to another
  struct Run {
    qsizetype first;
    qsizetype last;
  };
  /// "Hi, thanks for having me", "yeah": too short to be an answer where nobody asked
  static bool isGreeting(const Run& turn, const QList<Json>& lines);
  /// "The second", "the last two": nothing where there aren't so many
  static std::optional<QList<Run>> chosenOf(const QList<Run>& runs, const Target& target);
  static QList<Run> runsOf(const QList<qsizetype>& places, const QList<Json>& lines, bool areJoined);
  /// "Ann's part after “a damn brick”": the next one of hers
  Task<Place> turnBeside(Target target);
  Task<Run> askWhich(QList<Run> runs, QList<Json> lines);
  /// `isOfAll`: whatever the runs are, they are all of somebody.
  Task<QList<Run>> withoutSpared(QList<Target> spared, QList<Run> runs, QList<Json> lines, bool isOfAll);
  /// A text that nobody says: perhaps it was quoted from memory, and the user says so.
  Task<Place> findQuoted(Target target);
  Task<std::optional<Json>> lineLike(QString quote);
  /// What sentences call a speaker
  Task<QStringList> labelsOf(QString speaker);
  Task<QList<Json>> turnsOf(QString speaker);
  /// The one that ends before, or begins after these moments
  Task<Place> sentenceBeside(double startMs, double endMs, int side);
  /// With others beside, those
  Task<Place> sentencesAround(Place place, int beside = 0, int count = 1);
  /// The sentences from a time on. Reads no further than these many need.
  Task<QList<Json>> allLines(double from = 0, qsizetype most = kAll);
  struct Pause {
    double startMs = 0;
    double length = 0;
    Json after;  ///< the sentence before it, or null
  };
  Task<Pause> longestPause();
  Task<QString> longestPauseText();
  /// "Bob speaks the most", with what everybody comes to
  Task<QString> extremeText(Extreme extreme);
  Task<double> silenceBeside(Place place, bool isAfter);  ///< 0 where none is
  Task<double> pauseBeside(Place place, bool isAfter);
  /// The pause on one side of some words, with the word next to it: where a breath is.
  Task<Place> breathBeside(Place place, bool isAfter);
  Task<Place> resolve(Json target);
  Task<std::optional<Place>> resolved(Json target);
  /// All places where a text is said, by one speaker if the target names one.
  Task<Json> matchesOf(Target target);

  /// In LUFS. Nothing for who says nothing.
  Task<std::optional<double>> loudnessOf(QString speaker);
  Task<Json> speakerCalled(QString name);
  Task<Json> compositionCalled(QString name);
  /// What the composition is called that is open, or will be when the steps so far are done
  Task<QString> nameOfOpen();
  Task<QString> speakerOfSelection();
  /// Whose level a call sets, which the editor's account of it leaves open
  Task<QString> ownerOfLevel(Call call);
  Task<Json> speakerArguments(Step step);
  Task<Json> compositionArguments(Step step);
  Task<std::optional<double>> presentLevel(Step step);
  Task<QString> presentLevelText(Step step);
  Task<Json> levelArguments(Step step, Json arguments);

  TurnRequest request_;
  EditorTools& editor_;
  std::optional<AskedQuestion> openQuestion_;
  // What was read holds until something is edited.
  std::optional<Json> editorState_;
  std::optional<QList<Json>> lines_;  ///< All sentences
  LastTurn done_;
  bool hasEdited_ = false;
  bool mayAsk_ = true;            ///< Who asks in the middle of the edits couldn't go on from there.
  bool mayMeanAll_ = false;       ///< What is looked for now can be cut in each place.
  bool hasEnded_ = false;         ///< A call wasn't done.
  QMap<QString, Json> speakers_;  ///< Who was meant by a name.
  QString opened_;                ///< the composition that a step opens
  qsizetype answered_ = 0;
  KnownRecording recording_;
  qsizetype stagedEdits_ = 0;  ///< that wait for their review
};
