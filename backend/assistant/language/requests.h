#pragma once

#include "backend/assistant/language/grammar.h"

/// What one clause of a request asks for.
struct Reading {
  QList<Step> steps = {};
  Thing about = {};          ///< what "it" means in the next clause
  bool isComplaint = false;  ///< "Bob is too loud": the next clause may say what shall be done about it.
  bool isTopic = false;  ///< It only names what the next clause is about: "there are ums in there, cut them".
  std::optional<Thing> kept = {};  ///< what shall stay as it is
  int takenBack = 0;               ///< so many changes of the conversation
  std::optional<Question> question = {};
  QString refusal = {};  ///< why it can't be done, for what people ask for again and again
};

/// What a clause goes on from.
struct Context {
  const KnownRecording& recording;
  Thing it = {};
  bool isOfRequest = false;         ///< "It" was named in the same request.
  QString speaker = {};             ///< "him"
  QList<Step> steps = {};           ///< what was asked for last
  bool isBegun = false;             ///< Something was said before in the same request,
  bool isFirst = true;              ///< Nothing was asked for before in the same request.
  mutable bool hasMeantIt = false;  ///< The clause has said "it".
  /// What is meant by a thing that may be "it"
  Thing meant(Thing thing) const;
};

/// A rule for a clause. It reads nothing where the slots don't fit together: then the request isn't
/// understood.
using RequestRule = Rule<std::optional<Reading>(const Fit&, const Context&)>;

std::vector<RequestRule> cuttingRequests();
std::vector<RequestRule> soundRequests();
std::vector<RequestRule> textRequests();
std::vector<RequestRule> editorRequests();
std::vector<RequestRule> questions();
/// What asks for nothing by itself
std::vector<RequestRule> remarks();
/// What only makes sense behind another request: "a bit more", "and Bob too"
std::vector<RequestRule> followUps();

// What is done to things, whatever the wording.

using Read = std::optional<Reading>;
Read does(const Step& step, const Thing& about = {});
Read asks(const QString& prompt, const QString& completion = {});
Read refuses(const char* reason);
/// Each of them by itself. Nothing where one of them can't be done.
Read forEach(const QList<Thing>& things, const std::function<Read(const Thing&)>& read);

Read removed(const Thing& thing, const Context& context);
/// How a level is moved: by an amount with its unit as `text` ("dB", "%", "x", "little", "lot" or none), up,
/// down or to it.
enum class Way { Up, Down, To };
Read moved(const Thing& thing, Way way, const Value* amount, const Context& context);
/// Where a step is done: at a part, or wherever somebody speaks there.
Step inPart(Step step, const Thing& thing, const char* argument);
