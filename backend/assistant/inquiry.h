#pragma once

#include <QMap>

#include "backend/assistant/answers.h"
#include "backend/assistant/language/request.h"
#include "backend/assistant/replies.h"
#include "core/waiting/cancellation.h"
#include "core/waiting/task.h"
#include "core/wire/assistant_messages.h"

/// A part of the recording that was found
struct Place {
  Json target;  ///< just as it was meant
  Json units;   ///< whole ones, which outlast edits
  QString text = {};
  double startMs = 0;
  double endMs = 0;
  QString speaker = {};
  QString sentence = {};  ///< the one that has the words

  static Place of(const Json& span);
  /// Wholly or in part
  bool isIn(const QList<Place>& others) const {
    return std::ranges::any_of(
        others, [&](const Place& other) { return startMs < other.endMs && other.startMs < endMs; });
  }
};

inline constexpr double kEnd = double(Target::kToTheEnd);
/// From one time to another, as tools take it
Json stretch(double startMs, double endMs = kEnd);

/// The editor at the other end, as a turn sees it.
class EditorTools {
 public:
  virtual ~EditorTools() = default;
  virtual bool offers(const QString& tool) const = 0;
  /// Runs a tool there. With `expectsMessageContext` only while the edit is as it was when the user asked.
  /// Throws Cancelled when nobody waits for this turn any more.
  virtual Task<ToolResult> call(QString tool, Json arguments, bool expectsMessageContext) = 0;
};

/// What the user said, and what is known of it already.
struct TurnRequest {
  QString text;
  std::optional<MessageSelection> selection = {};
  bool isSelectionOld = false;             ///< It was there before: "it" needn't be what is selected.
  QMap<QString, Answer> answers = {};      ///< by their questions
  LastTurn last = {};                      ///< What was done before in the same conversation.
  std::optional<Plan> rest = {};           ///< The first steps were done before a question was left open.
  QStringList speakers = {};               ///< whom the editor showed then
  std::optional<AskedQuestion> open = {};  ///< the question that waits for its answer
};

/// The turn can't go on. The reply says why.
struct TurnEnded : std::exception {
  explicit TurnEnded(QString reply, bool isThanks = false) : reply(std::move(reply)), isThanks(isThanks) {}
  QString reply;
  bool isThanks;  ///< What was spoken of before still holds.
};

/// What a turn asks the editor and the user. What was read holds until something is edited.
class Inquiry {
 public:
  Inquiry(TurnRequest& request, EditorTools& editor) : request_(request), editor_(editor) {}

  Task<ToolResult> call(QString tool, Json arguments, bool expectsMessageContext = false);
  /// What a tool tells. Throws TurnEnded when it doesn't.
  Task<Json> read(QString tool, Json arguments = Json::object());
  /// Of "get_editor_state"; empty where the editor doesn't offer it.
  Task<Json> state();
  /// All places that a tool lists, which tells only some at once. `part`: the argument that keeps it to one
  Task<QList<Place>> listed(QString tool, const char* list, Json arguments, const char* part,
                            double endMs = kEnd);
  /// All that is said
  Task<QList<Place>> sentences();
  /// The same as `KnownRecording` has it
  Task<QString> said();

  /// What a request may speak of
  Task<KnownRecording> recording();
  /// Whom the editor shows
  Task<QList<Json>> speakers();
  /// By name or id. Asks whom an empty name means.
  Task<Json> speakerCalled(QString name);
  /// "Call Speaker 3 Tom, and turn Tom down": he isn't shown so yet.
  QMap<QString, Json> renamed;
  /// By name; the open one for an empty name
  Task<Json> compositionCalled(QString name);
  /// Nothing where only a place is chosen
  std::optional<MessageSelection> selection() const {
    const auto& selection = request_.selection;
    return selection && selection->endMs > selection->startMs ? selection : std::nullopt;
  }

  /// An option that the question has, or a text where it takes one. Nobody is asked the same twice. Throws
  /// TurnEnded when the user wants nothing any more.
  Task<Answer> ask(AskedQuestion question);
  /// Whether something is only tried: `ask` throws the question then, and whoever must agree does.
  bool isTrying = false;
  /// Throws TurnEnded unless the user agrees.
  Task<> confirm(QString prompt, QString yes, QString no = QStringLiteral("Keep it"));

 private:
  TurnRequest& request_;
  EditorTools& editor_;
  std::optional<Json> state_;
  std::optional<QList<Place>> sentences_;
};
