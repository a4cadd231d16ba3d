#pragma once

#include <memory>

#include "backend/assistant/places.h"

/// One request on its way: understood, looked up, done, told. Nothing is edited before all is clear.
class Turn : public std::enable_shared_from_this<Turn> {
 public:
  Turn(TurnRequest request, EditorTools& editor) : request_(std::move(request)), editor_(editor) {}

  /// The reply, in Markdown. Throws Cancelled.
  Task<QString> run();

  /// As it will go on where a question waits for its answer
  const TurnRequest& request() const { return request_; }
  bool hasStagedEdits() const { return stagedEdits_ > 0; }
  /// What the next request may go on from.
  const LastTurn& done() const { return done_; }

 private:
  /// A step that is clear. What is done in several places, or to several speakers, is a call for each.
  struct Call : Step {
    QList<std::pair<std::string_view, ::Place>> found = {};  ///< by argument
    Json who = Json::object();                               ///< the speaker
  };
  using Calls = QList<Call>;
  using Outcome = std::pair<ToolOutcome, QString>;  ///< and how it is told

  /// A way out of a question, as it is shown
  struct Offer : Question::Option {
    QString question = {};  ///< the key of what it would ask,
    Answer answer = {};     ///< and what is chosen there
  };
  /// Nobody is asked twice: each answer to what an option would ask is offered at once.
  Task<QList<Offer>> offersOf(QList<Question::Option> options);
  /// What doing that would ask first: nothing has no options. Throws TurnEnded where it can't be done.
  Task<AskedQuestion> questionOf(Plan plan);
  Task<Plan> understood();
  /// Looks up and asks all before the first edit. `rest` follows when that is done.
  Task<QString> carryOut(QList<Step> steps, Plan rest);
  Task<Calls> prepare(Step step);
  /// Asks before much of what is said goes: a speaker's every word, or more than half a minute.
  Task<> confirmCuts(QList<Calls> steps);
  /// Which edits that wait are about that, or are the second one, or somebody's
  Task<Calls> decisions(Call call);
  /// Nothing comes of it where its places may be `elsewhere` since they were found, and aren't clear.
  Task<std::optional<Outcome>> perform(Call call, bool elsewhere);

  // Levels, and what a conversation has changed, in turn_changes.cpp.
  /// Sets what the step makes of the present level.
  Task<Call> withLevel(Call call);
  /// The same for the first or the last piece of music alone
  Task<Json> ofOnePiece(Json arguments, int side);
  /// What takes back so many of the latest changes
  QList<Step> stepsBack(int changes);
  /// Keeps what takes a call back that was done in this state.
  Task<> remember(Call call, Json before, Json result);

  TurnRequest request_;
  EditorTools& editor_;
  Inquiry inquiry_{request_, editor_};
  QMap<QString, double> levels_;  ///< as the calls so far will set them
  Plan asked_;                    ///< for those who go on from it
  LastTurn done_;
  bool restsOnTime_ = false;  ///< One of the calls means another place once the edit has changed.
  bool hasEdited_ = false;
  bool hasEnded_ = false;  ///< A call wasn't done.
  enum class Way { Onward, Back, Again } way_ = Way::Onward;
  bool isNewChange_ = true;
  qsizetype stagedEdits_ = 0;  ///< that wait for their review
};
