#pragma once

#include "backend/assistant/language/grammar.h"

/// What one clause of a request asks for.
struct Reading {
  QList<Step> steps = {};
  Thing about = {};          ///< what "it" means in the next clause
  bool isComplaint = false;  ///< "Bob is too loud": the next clause may say what shall be done about it.
  bool isTopic = false;      ///< It only names what the next clause is about.
  std::optional<Thing> kept = {};  ///< what shall stay as it is
  int takenBack = 0;               ///< so many changes of the conversation
  std::optional<Question> question = {};
  QString refusal = {};  ///< why it can't be done, for what people ask for again and again
  std::shared_ptr<const Clause> clause = {};  ///< the last one that asks for something
};
using Read = std::optional<Reading>;

/// What a clause goes on from.
struct Context {
  const KnownRecording& recording;
  Thing it = {};
  bool isOfRequest = false;                 ///< "It" was named in the same request.
  QString speaker = {};                     ///< "him"
  std::shared_ptr<const Clause> last = {};  ///< what was asked for last,
  QList<Step> steps = {};                   ///< and what came of it
  bool isBegun = false;                     ///< Something was said before in the same request,
  bool isFirst = true;                      ///< Nothing was asked for before in the same request.
  mutable bool hasMeantIt = false;          ///< The clause has said "it".
  /// What is meant by a thing that may be "it"
  Thing meant(Thing thing) const;
  /// The part of the recording that a slot means. Nothing where that is another thing, or all of it.
  std::optional<Target> part(const Fit& fit, const char* slot) const;
  /// Nothing also where "this" is said, and nothing is selected.
  std::optional<Target> knownPart(const Fit& fit, const char* slot) const;
};

/// A rule for a clause. It reads nothing where the slots don't fit together: then the request isn't
/// understood. The thing that it is about is in the slot `thing`, and how much in `by` and `to`, so that the
/// next request may fill them anew.
using ReadRequest = std::function<Read(const Fit&, const Context&)>;
using RequestRule = Rule<Read(const Fit&, const Context&)>;
struct Clause {
  const RequestRule* rule = nullptr;  ///< none for a remark
  Fit fit = {};
  bool isAsked = false;     ///< There is a question mark behind it.
  bool isQuestion = false;  ///< "Are both equally loud" asks for no change.
  bool isFollowUp = false;  ///< It only makes sense behind another request.
};

std::vector<RequestRule> cuttingRequests();
std::vector<RequestRule> soundRequests();
std::vector<RequestRule> textRequests();
std::vector<RequestRule> editorRequests();
std::vector<RequestRule> questions();
/// What asks for nothing by itself
std::vector<RequestRule> remarks();
/// What only tells what the next clause is about: "there are ums in there, cut them"
std::vector<RequestRule> topics();
/// What only makes sense behind another request: "a bit more", "and Bob too"
std::vector<RequestRule> followUps();

Read does(const Step& step, const Thing& about = {});
/// What needs nothing but its words
ReadRequest calls(const char* tool, const Json& arguments = Json::object());
ReadRequest says(const char* text);
ReadRequest asks(const char* prompt, const char* completion);
/// What to do if not that: each label with its request
Read offers(const QString& prompt, const QList<Question::Option>& options, const QString& completion = {});

/// What is done to things, whatever the wording. The way is "raise", "lower", "lengthen", "shorten",
/// "faster", "slower", "set" or "mute"; else they are removed. `by` and `to` tell how much.
Read changed(const Thing& thing, const QString& way, const Fit& fit, const Context& context);
/// Each of them by itself. Nothing where one of them can't be done.
Read changedEach(const QList<Thing>& things, const QString& way, const Fit& fit, const Context& context);
/// What leaves the recording as it is. That may be done whatever else is told.
bool isHarmless(const Step& step);
/// Where a step is done: at a part, or wherever somebody speaks there.
Step inPart(Step step, const Thing& thing, const char* argument);
