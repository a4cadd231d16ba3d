// What a request asks for, before anybody has looked at the recording.
#pragma once

#include <QList>
#include <QString>
#include <QStringList>
#include <functional>
#include <memory>
#include <optional>
#include <variant>

#include "backend/assistant/tool_names.h"
#include "core/values/json.h"

/// A part of the recording, as a request names it.
struct Target {
  enum class Kind {
    Selection,  ///< what the user has selected
    Words,      ///< words that are said
    Sentences,  ///< whole ones
    Turns,      ///< what one speaker says in a row
    Time,       ///< from `startMs` to `endMs`; the same twice is a moment
    Between,    ///< from one of the `ends` to the other
    Everything
  };
  static constexpr qint64 kToTheEnd = 1'000'000'000'000;

  Kind kind = Kind::Selection;
  QString text = {};         ///< Said there. Empty: whatever is said.
  bool isQuoted = false;     ///< Just these words, and no description
  bool isTopic = false;      ///< It is only about them: "the sentence about the microphone".
  bool isQuestion = false;   ///< a sentence that asks something
  bool isPassage = false;    ///< "The story about ...": more than a sentence
  bool isAnswer = false;     ///< A turn. Where nobody is named, it is one behind a question.
  QString speaker = {};      ///< who says it, if that is told
  int occurrence = 0;        ///< 1 is the first, -1 the last; 0: there should be but one
  bool isEvery = false;      ///< all that fit
  int count = 1;             ///< so many in a row; 0: as many as belong together
  qint64 startMs = 0;        ///< below 0: counted from the recording's end
  qint64 endMs = kToTheEnd;  ///< Of words: they were there, and are deleted.
  QList<Target> ends = {};
  bool leavesEnds = false;  ///< The parts at the ends don't belong to it: "everything after ..."
  QList<Target> near = {};  ///< the one part in which it is,
  int beside = 0;           ///< or next to which: 1 after it, -1 before

  bool operator==(const Target&) const = default;
  /// Its words were deleted.
  bool isGone() const { return kind == Kind::Words && endMs != kToTheEnd; }
  /// Whether it means another place once the edit has changed.
  bool restsOnTime() const {
    return kind == Kind::Selection || kind == Kind::Time ||
           std::ranges::any_of(ends + near, [](const Target& part) { return part.restsOnTime(); });
  }
};

/// A value that a request moves by some amount. It must be known before.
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
  Part,  ///< Some words are so much louder.
  Pause  ///< the length of the pause at the step's place, in ms
};

struct Step {
  /// An argument that must be looked up. A name that ends in "s" takes a list. Of others the step is done
  /// for each place by itself.
  struct Place {
    std::string_view argument;
    Target target;
    bool takesMany() const { return argument.ends_with('s'); }
    bool operator==(const Place&) const = default;
  };
  std::string_view tool = "";
  Json arguments = Json::object();
  QList<Place> places = {};
  /// Who is there; empty: somebody must be chosen. A level of speakers without one is everybody's.
  std::optional<QString> speaker = {};
  std::optional<QString> composition = {};  ///< the name of one that is there; empty: the open one
  Level level = Level::None;                ///< It gets its present value times `factor`, plus `change`.
  double factor = 1;
  double change = 0;
  double most = 1e9;  ///< "Less noise reduction": not beyond where nothing is reduced
  /// "Bob -3 dB": to that level, or by so much? Where both aren't the same, the user is asked.
  bool mayBeGoal = false;
  int towards = 0;      ///< "Down to 3 dB": -1. It gets `change`, unless that is the other way.
  int side = 0;         ///< of the pieces of music only the first (-1) or the last (1)
  QString remark = {};  ///< what was taken for granted

  // Of what takes a change back:
  std::string_view of = {};  ///< the tool that made it
  QString whose = {};        ///< the speaker to whom it was done
  QList<Step> alone = {};    ///< The same where something else was done since. None: nobody knows how.

  bool is(std::string_view name) const { return name == tool; }
  bool isRead() const { return isReadOnlyTool(tool); }
  bool deletes() const { return tool.starts_with("delete_"); }
  bool operator==(const Step&) const = default;
};

/// "Him" and "her", until it is known who was spoken of before
inline const QString kHim = QStringLiteral("him");

/// What "it" and "him" mean behind a request
struct Topic {
  std::optional<Target> part = {};
  QString speaker = {};
};

/// What puts a change back: the levels and names that were there, or `undo`. A step without a tool: nobody
/// knows how it was.
using Change = QList<Step>;

/// What was asked for, for those who go on from it
struct Asked;

struct Plan {
  QList<Step> steps = {};
  Topic about = {};
  /// So many of the latest changes are taken back first. If the rest can't be done, they come again.
  int takenBack = 0;
  QString refusal = {};                     ///< why it can't be done, or what is only told
  std::shared_ptr<const Asked> asked = {};  ///< last
};

struct Refusal {
  QString reason = {};    ///< Empty: it wasn't understood.
  bool isThanks = false;  ///< What was spoken of before still holds.
};

struct Question;
using Understanding = std::variant<Plan, Question, Refusal>;

struct Question {
  /// A way out, by what its button says
  struct Option {
    QString label;
    std::shared_ptr<const Understanding> meant;
  };
  QString prompt;
  QList<Option> options = {};
  /// What a text comes to that the user types. None: only the options help.
  std::function<std::optional<Plan>(const QString& typed)> completed = {};
};
/// Nothing is done then, whatever else was asked for.
inline Question::Option noneOfThese() {
  return {QStringLiteral("None of these"),
          std::make_shared<const Understanding>(Refusal{QStringLiteral("I changed nothing.")})};
}

/// What the turn before leaves for the next request.
struct LastTurn {
  Plan plan = {};              ///< what was asked for
  QString reply = {};          ///< what it came to
  bool hasChanged = false;     ///< The latest change is its own.
  bool isByHand = false;       ///< Something was edited by hand since.
  QList<Change> changes = {};  ///< of the whole conversation, the latest last
  QList<Change> undone = {};   ///< What does again what was taken back, the latest last
  bool offersNothing = false;  ///< Stopped, or left with a question: "yes" agrees to no edit.
};

struct KnownRecording {
  QStringList speakers = {};
  QStringList compositions = {};
  QString openComposition = {};
  QString breathReduction = {};  ///< "off", "light", ...
  bool hasSelection = false;
  int waitingEdits = 0;  ///< for the user to apply or discard
  QString cut = {};      ///< what they took
  LastTurn last = {};
  /// All `plainText` of the recording without apostrophes, between spaces. It may be missing.
  QString said = {};
};
