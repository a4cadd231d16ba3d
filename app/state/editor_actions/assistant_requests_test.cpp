// The assistant's service and the editor's tools together, with the real engine: whatever is asked for in
// plain words must come to the right edit, question or refusal.
#include "app/state/editor_actions/testing/assistant_requests.h"

#include <QRegularExpression>
#include <iostream>

#include "app/state/editing/history/compositions.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/sound/levels.h"
#include "app/state/editing/text/speakers.h"
#include "app/state/editing/text/text_edits.h"
#include "app/state/editor_actions/testing/recording_assistant.h"
#include "app/testing/account_database.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/testing/never_edits.h"
#include "backend/assistant/tool_names.h"
#include "backend/assistant/turn.h"
#include "backend/text/spoken_kinds.h"
#include "core/wire/engine_tools.h"

namespace {

struct Request {
  QString text, given;
  QStringList expected;
  QStringList arguments;
  bool isPlain = false;  ///< Nothing else may come of it.
  QString button = {};   ///< pressed when a question comes

  bool wantsEdit() const { return !expected.contains(u"ask") && !expected.contains(u"decline"); }
  QString answer() const { return given.startsWith(u"answer=") ? given.mid(7) : button; }
  /// What was asked for just before
  QStringList before() const {
    return given.startsWith(u"after=") ? given.mid(6).split(QStringLiteral(" // ")) : QStringList();
  }
};

/// The lines of the table; of another one of the same form, when ASSISTANT_REQUESTS names its file.
QStringList tableLines() {
  const QString other = qEnvironmentVariable("ASSISTANT_REQUESTS");
  return QString::fromUtf8(other.isEmpty() ? QByteArray(kAssistantRequests) : readFile(other))
      .split(u'\n', Qt::SkipEmptyParts);
}

QList<Request> requests() {
  QList<Request> requests;
  bool arePlain = false;
  for (const QString& line : tableLines()) {
    const QStringList cells = line.split(u'\t');
    arePlain |= line.startsWith(u"#!");
    if (line.startsWith(u'#') || cells.size() < 4 || cells[0] == u"request") continue;
    requests << Request{cells[0], cells[1], cells[2].split(u'|'),
                        cells[3].split(QStringLiteral("; "), Qt::SkipEmptyParts), arePlain};
  }
  return requests;
}

/// Who speaks in a table's recording. "Speaker 3" has no name yet.
QStringList speakersIn(const QStringList& lines) {
  QStringList names;
  for (const QString& line : lines)
    if (const QString name = line.mid(3).section(u':', 0, 0);
        line.startsWith(u"#> ") && !names.contains(name))
      names << name;
  return names;
}

/// The recording that a table describes. At its end Bob may say "um" some more times, and Ann "yes".
Transcript talk(const QStringList& lines, int* milliseconds, int hesitations = 0) {
  const QStringList names = speakersIn(lines);
  Transcript transcript{"en", 0, {}, {}};
  for (int i = 1; i <= names.size(); ++i)
    transcript.speakers << QStringLiteral("11111111-0000-4000-8000-%1").arg(i, 12, 10, QChar(u'0'));
  int at = 0;
  for (const QString& line : lines) {
    if (!line.startsWith(u"#> ")) continue;
    const qsizetype colon = line.indexOf(u':');
    const auto speaker = int(names.indexOf(line.mid(3, colon - 3)));
    for (const QString& word : line.mid(colon + 1).split(u' ', Qt::SkipEmptyParts)) {
      if (word.startsWith(u'[')) {
        at += int(word.mid(1, word.size() - 2).toDouble() * 1000);
        continue;
      }
      transcript.words.append({word, at, at + 500, speaker, 1});
      at += 500;
    }
  }
  for (int i = 0; i < 2 * hesitations; ++i, at += 500)
    transcript.words.append({i % 2 == 0 ? "Um." : "Yes.", at, at + 500, i % 2 == 0 ? 1 : 0, 1});
  transcript.duration = *milliseconds = at;
  return transcript;
}

QString plain(QString text) {
  static const QRegularExpression kMarks(QStringLiteral("[^a-z0-9 ]"));
  return text.toLower().remove(kMarks).simplified();
}

/// The editor as a turn of the service sees it.
struct Editor : Assisted<TenWordRecording>, EditorTools {
  struct Call {
    QString tool;
    Json arguments;
    Json result;
    QString target;  ///< what was said there
  };
  QList<Call> calls;
  QStringList questions, buttons;
  QString answer;           ///< chosen when a question comes
  bool isCutWanted = true;  ///< also where it is told how much goes
  LastTurn last;            ///< what the next request may go on from
  LastTurn done;
  QSet<quint64> goneBefore;
  bool refusesEdits = false;
  int hesitations = 0;
  QStringList table = tableLines();
  AccountDatabase account;  ///< tells what the analysis has found

  void SetUp() override {
    OrvoToast::reset(clock);
    AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
    AppPaths::setActiveAccountId(QStringLiteral("ann"));
    int milliseconds = 0;
    writeFileAtomically(folder.path("talk.json"), talk(table, &milliseconds, hesitations).toFile());
    const ImportedRecording imported = resultOf(TenWordRecording::editor.importOrReloadRecording(
        {.recordingId = QStringLiteral("r"),
         .audioPath = writeSound(QStringLiteral("talk.wav"), (milliseconds + 999) / 1000),
         .transcriptPath = folder.path("talk.json"),
         .projectDir = folder.path("project"),
         .audioFileId = QStringLiteral("original"),
         .generation = SavedFilesGeneration::capture(QStringLiteral("r"))}));
    resultOf(session.refresh(session.open(imported.handle)));
    const QStringList speakers = talk(table, &milliseconds).speakers;
    for (qsizetype i = 0; i < speakers.size(); ++i)
      if (const QString name = speakersIn(table)[i]; !name.startsWith(u"Speaker "))
        assistant->contacts[speakers[i]] = name;
    resultOf(editing->speakers().syncSpeakerDisplayNames(editing->scope(), assistant->contacts));
    const Json found = {{"filler_words", kFillers}, {"swear_words", kSwearWords}};
    account.run("INSERT INTO recordings(id, owner_id, ai_metadata) VALUES ('r', 'ann', ?)",
                {QString::fromUtf8(toJsonText(found))});
    editing->setSyncDependencies({.userId = "ann", .database = account.database()});
    for (const char* name : {"Draft", "Teaser"}) Assisted::call("create_composition", {{"name", name}});
    Assisted::call("switch_composition", {{"commit_id", 1}});
    Assisted::call("set_speaker_gain", {{"speaker_name", "Bob"}, {"gain_db", -2}});
    assistant->audio->commitLevelPercent(80);
  }

  void TearDown() override {
    editing->setSyncDependencies({});
    Assisted::TearDown();
  }

  bool offers(const QString& tool) const override {
    return EditorActionRegistry::registrationFor(tool) != nullptr;
  }

  Task<ToolResult> call(QString tool, Json arguments, bool) override {
    if (tool == u"ask_user") co_return asked(arguments);
    ToolResult result = {.toolCallId = "1"};
    const QString target = arguments.contains("target") ? wordsOf(arguments["target"]) : QString();
    const QByteArray name = tool.toLatin1();
    if (refusesEdits && !isReadOnlyTool(tool)) {
      result.result = {{"status", "blocked"}, {"success", false}, {"reason", "The editor is busy."}};
    } else if (tool == u"ask_for_feedback" || needsModel(tool)) {
      result.result = {{"status", "applied"}, {"success", true}, {"description", "It is done"}};
    } else {
      const ToolArguments parsed = EditorActionRegistry::registrationFor(tool)->parser(arguments, *assistant);
      if (parsed.error) {
        result.error = parsed.error;
      } else {
        result.result = (co_await start(name, arguments, context())).toWire();
        if (const Json* error = optionalObject(result.result, "error"))
          result.error = optionalString(*error, "message");
        if (QString::fromUtf8(toJsonText(result.result)).contains(QStringLiteral("model is not installed")))
          result = {.toolCallId = "1", .result = {{"status", "applied"}, {"description", "It is done"}}};
      }
    }
    calls << Call{tool, arguments, result.result, target};
    co_return result;
  }

  /// Its model may be missing on this machine.
  static bool needsModel(const QString& tool) {
    return tool == u"separate_background_music" || tool == u"separate_background_noise";
  }

  ToolResult asked(const Json& arguments) {
    const Json& question = arguments["questions"][0];
    const QString prompt = question["prompt"].get<QString>();
    if (isCutWanted && prompt.startsWith(QStringLiteral("That cuts ")))
      return {.toolCallId = "1",
              .result = {{"answers", {{{"question_id", question["id"]}, {"selected_option_ids", {"0"}}}}}}};
    questions << prompt;
    for (const Json& option : question["options"]) buttons << option["label"].get<QString>();
    for (const Json& option : question["options"])
      if (!answer.isEmpty() && option["label"].get<QString>().startsWith(answer))
        return {.toolCallId = "1",
                .result = {{"answers",
                            {{{"question_id", question["id"]}, {"selected_option_ids", {option["id"]}}}}}}};
    return {.toolCallId = "1", .error = "Cancelled by user"};
  }

  /// The reply; none when a question stayed open.
  std::optional<QString> say(const Request& request) {
    calls.clear();
    questions.clear();
    buttons.clear();
    answer = request.answer();
    isCutWanted = request.wantsEdit();
    TurnRequest turn = {.text = request.text, .last = last};
    if (request.given == u"selection") {
      const Json match =
          Assisted::call("find_text", {{"text", "Sorry, the microphone slipped"}})["matches"][0];
      assistant->selected = ExportRange{match["start_ms"].get<quint64>(), match["end_ms"].get<quint64>()};
      turn.selection = MessageSelection{match["start_ms"].get<qint64>(), match["end_ms"].get<qint64>()};
    }
    const auto running = std::make_shared<Turn>(turn, *this);
    std::optional<QString> reply;
    try {
      reply = resultOf(running->run());
    } catch (const Cancelled&) {
    }
    done = running->done();
    return reply;
  }

  /// Asks for something, so that the next request may go on from it.
  void sayBefore(const QString& text) {
    say({text, {}, {}, {}});
    last = done;
    goneBefore = goneUnits();
  }

  QStringList edits() const {
    QStringList edits;
    for (const Call& call : calls)
      if (!isReadOnlyTool(call.tool)) edits << call.tool;
    return edits;
  }
  /// Whether a call changed the recording by its own account. Unknown where one did something else, or needs
  /// what this machine may lack.
  std::optional<bool> hasApplied() const {
    static const QStringList others = {"set_playback",
                                       "set_playback_speed",
                                       "set_player_volume",
                                       "switch_composition",
                                       "set_velmor",
                                       "set_auto_level",
                                       "apply_velmor_auto",
                                       "detect_breaths",
                                       "redo",
                                       "set_background_noise_level"};
    bool hasApplied = false;
    for (const Call& call : calls) {
      if (others.contains(call.tool) || needsModel(call.tool)) return std::nullopt;
      static const QStringList harmless = {"open_export", "go_to_words", "ask_for_feedback"};
      hasApplied |= !isReadOnlyTool(call.tool) && !harmless.contains(call.tool) &&
                    optionalString(call.result, "status") == u"applied";
    }
    return hasApplied;
  }
  double length() const { return resultOf(session.engine(me()).getTotalDuration()); }
  QSet<quint64> goneUnits() const {
    QSet<quint64> gone;
    for (const TranscriptUnit& unit : state().transcript)
      if (unit.isPendingDelete()) gone << unit.id();
    return gone;
  }
  /// The words that wait to be deleted, but for these.
  QString goneWords(const QSet<quint64>& others = {}) const {
    QStringList gone;
    for (const TranscriptUnit& unit : state().transcript)
      if (unit.isPendingDelete() && !unit.isSilence() && !others.contains(unit.id()))
        gone << unit.text().toString();
    return plain(gone.join(u' '));
  }
  /// All that an edit could have changed.
  Json everything() {
    Json state = Assisted::call("get_editor_state");
    state["text"] = Assisted::call("read_transcript")["text"];
    // Where there is a sound card, playback that was asked for goes on.
    for (const char* playback : {"is_playing", "position_seconds"}) state["player"].erase(playback);
    return state;
  }
  QString wordsOf(const Json& target) {
    const Json found = Assisted::call("resolve_targets", {{"targets", {target}}});
    return plain(found["targets"][0].value("text", QString()));
  }
};

/// "resolve_targets+go_to_words": each must have been called, in this order, and no other edit.
bool isAsExpected(const QStringList& expected, const Editor& editor, const std::optional<QString>& reply) {
  for (const QString& way : expected) {
    if (way == u"ask" && !editor.questions.isEmpty() && editor.edits().isEmpty()) return true;
    if (way == u"decline" && reply && editor.questions.isEmpty() && editor.edits().isEmpty()) return true;
    const auto cuts = [](const QString& tool) {
      return tool.startsWith(u"delete_") || tool == u"keep_only" || tool == u"remove_adjacent_repeats";
    };
    if (way == u"cut" && !editor.edits().isEmpty() && std::ranges::all_of(editor.edits(), cuts)) return true;
    QStringList wanted = way.split(u'+'), edits;
    for (const QString& tool : wanted)
      if (!isReadOnlyTool(tool)) edits << tool;
    for (const Editor::Call& call : editor.calls)
      if (!wanted.isEmpty() && call.tool == wanted.first()) wanted.removeFirst();
    const bool isTold = !edits.isEmpty() || (reply && editor.questions.isEmpty());
    if (wanted.isEmpty() && edits == editor.edits() && isTold) return true;
  }
  return false;
}

/// "-3", or ">0" and "<0" where any such number will do
bool isNumber(double number, const QString& expected) {
  const double value = expected.mid(int(expected.startsWith(u'<') || expected.startsWith(u'>'))).toDouble();
  return expected.startsWith(u'<')   ? number < value
         : expected.startsWith(u'>') ? number > value
                                     : std::abs(number - value) < 0.02;
}

struct AssistantRequests : Editor {
  void expectArgument(const QString& argument, const QString& tools, double change, const QString& reply) {
    const QString name = argument.section(u'=', 0, 0), value = argument.section(u'=', 1);
    if (name == u"says") {
      EXPECT_TRUE(reply.contains(value, Qt::CaseInsensitive)) << reply.toStdString();
    } else if (name == u"length") {
      EXPECT_TRUE(isNumber(change, value)) << change;
    } else if (name == u"gone") {
      const QString gone = goneWords(goneBefore);
      EXPECT_TRUE(std::ranges::any_of(value.split(QStringLiteral(" / ")), [&](const QString& one) {
        const QStringList ends = one.split(QStringLiteral("..."));
        return ends.size() == 1 ? gone == one : gone.startsWith(ends[0]) && gone.endsWith(ends[1]);
      })) << gone.toStdString();
    } else if (name == u"reads") {
      const QString text = plain(Assisted::call("read_transcript")["text"].get<QString>());
      EXPECT_TRUE(std::ranges::any_of(value.split(QStringLiteral(" / ")), [&](const QString& one) {
        return text.contains(one);
      })) << text.toStdString();
    } else {
      QStringList given;
      const bool isThere = std::ranges::any_of(calls, [&](const Call& call) {
        const auto found = call.arguments.find(name.toStdString());
        if (found == call.arguments.end() || !tools.contains(call.tool)) return false;  // Others only look.
        const QString text = name == u"target"    ? call.target
                             : found->is_string() ? found->get<QString>()
                                                  : QString::fromUtf8(toJsonText(*found));
        given << text;
        if (name == u"target") return text.contains(value);
        return text == value || (found->is_number() && isNumber(found->get<double>(), value));
      });
      EXPECT_TRUE(isThere) << (argument + " among " + given.join(u", ")).toStdString();
    }
  }
};

/// The reply tells of its edits that wait when there are some, and names the words that are gone.
void expectTrue(const QString& reply, const Editor& editor, bool areOthers) {
  const bool waits = reply.contains(QStringLiteral("apply or discard"));
  EXPECT_EQ(waits, editor.state().history.hasPendingEdits && !areOthers) << reply.toStdString();
  static const QRegularExpression kDeleted(QStringLiteral("Deleted \"([^\"…]+)"));
  if (const auto deleted = kDeleted.match(reply); waits && deleted.hasMatch()) {
    EXPECT_TRUE(editor.goneWords().contains(plain(deleted.captured(1)))) << reply.toStdString();
  }
}

int failuresSoFar() {
  return testing::UnitTest::GetInstance()->current_test_info()->result()->total_part_count();
}

/// An editor that many requests share.
struct OpenEditor : AssistantRequests {
  OpenEditor() { SetUp(); }
  ~OpenEditor() override { TearDown(); }
  void TestBody() override {}
  /// Whether it came to what was expected
  bool expect(const Request& request);
  /// Whether one of the buttons that were shown comes to it
  bool hasButtonFor(Request request) {
    for (const QString& button : QStringList(buttons)) {
      restore();
      request.button = button;
      if (const int failures = failuresSoFar(); expect(request) && failuresSoFar() == failures) return true;
    }
    return false;
  }
  /// Takes back what was asked for, as far as that can be.
  void restore() {
    Assisted::call("reject_pending");
    while (state().history.canUndo() && state().history.compositions.size() > 3) Assisted::call("undo");
    last = {};
    goneBefore.clear();
    assistant->selected.reset();
  }
  Json contents() {
    Json contents = everything();
    contents.erase("undo_redo");
    return contents;
  }
  /// As the table names it
  QString outcome() const {
    const QStringList steps = (questions.isEmpty() ? QStringList() : QStringList("ask")) + edits();
    return steps.isEmpty() ? QStringLiteral("decline") : steps.join(u'+');
  }
};

bool OpenEditor::expect(const Request& request) {
  SCOPED_TRACE(request.text.toStdString());
  if (request.given == u"pending") Assisted::call("delete_between", {{"target", {{"text", "scale"}}}});
  for (const QString& text : request.before()) sayBefore(text);
  const double before = length();
  const Json stateBefore = everything();
  const auto reply = say(request);
  QStringList called;
  for (const Call& call : calls) called << call.tool + QString::fromUtf8(toJsonText(call.arguments));
  const QString said =
      called.join(u'\n') + u'\n' + questions.join(u'\n') + u'\n' + reply.value_or("no reply");
  if (!isAsExpected(request.expected, *this, reply)) return false;
  const bool hasChanged = everything() != stateBefore || request.given.isEmpty();
  const bool areOthers = std::ranges::all_of(everything()["pending_groups"], [&](const Json& edit) {
    return std::ranges::count(stateBefore["pending_groups"], edit["group_id"],
                              [](const Json& other) { return other["group_id"]; }) > 0;
  });
  if (reply && hasChanged && !edits().contains(u"redo")) expectTrue(*reply, *this, areOthers);
  if (const auto applied = hasApplied())
    EXPECT_EQ(*applied, everything() != stateBefore) << said.toStdString();
  const bool isDone = !edits().isEmpty() || !request.expected.contains(u"ask");
  for (const QString& argument : isDone ? request.arguments : QStringList())
    expectArgument(argument, request.expected.join(u'+'), length() - before, reply.value_or(QString()));
  return true;
}

/// So many of a hundred may be taken for another edit: none of them stands among the examples from which the
/// assistant has learned.
constexpr int kMostWrong = 4;
constexpr int kShares = 8;  // So many run at the same time.
class EachAssistantRequest : public testing::TestWithParam<int> {};

TEST_P(EachAssistantRequest, ComesToItsEditOrToAQuestion) {
  const QList<Request> all = requests();
  const bool isMeasured = qEnvironmentVariableIsSet("ASSISTANT_REQUESTS");
  int wanted = 0, done = 0, byButton = 0;
  QStringList wrong;
  std::unique_ptr<OpenEditor> editor;
  Json untouched;
  for (qsizetype i = GetParam(); i < all.size(); i += kShares) {
    const bool needsHistory = all[i].expected.contains(u"undo") || all[i].expected.contains(u"redo");
    if (!editor || needsHistory || editor->contents() != untouched) {
      editor.reset();  // There is one engine.
      editor = std::make_unique<OpenEditor>();
      untouched = editor->contents();
    }
    const int failures = failuresSoFar();
    const bool isRight = editor->expect(all[i]) && failuresSoFar() == failures;
    wanted += all[i].wantsEdit();
    done += isRight && all[i].wantsEdit();
    EXPECT_TRUE(isRight || !all[i].isPlain) << all[i].text.toStdString();
    const QString outcome = QStringList{all[i].text,
                                        all[i].given,
                                        all[i].expected.join(u'|'),
                                        editor->outcome(),
                                        editor->goneWords(editor->goneBefore),
                                        (editor->questions + editor->buttons).join(QStringLiteral(" / "))}
                                .join(u'\t');
    const bool isWrong = !isRight && !std::ranges::all_of(editor->edits(), leavesRecording),
               hasButton = isMeasured && !isRight && all[i].wantsEdit() && editor->hasButtonFor(all[i]);
    byButton += hasButton;
    if (isWrong) wrong << all[i].text;
    if (isMeasured || failuresSoFar() > failures)  // One line for each, however many expectations it missed.
      std::cout << (isRight     ? "RIGHT"
                    : isWrong   ? "WRONG"
                    : hasButton ? "BUTTON"
                                : "MISSED")
                << '\t' << outcome.toStdString() << std::endl;
    editor->restore();
  }
  std::cout << done << " of " << wanted << " were done at once, " << byButton
            << " by a button; others: " << wrong.join(u'\n').toStdString() << std::endl;
  EXPECT_GE(2 * done, wanted);
  EXPECT_LE(100 * wrong.size(), kMostWrong * all.size() / kShares);
}
INSTANTIATE_TEST_SUITE_P(All, EachAssistantRequest, testing::Range(0, kShares));

/// The editor's lists hold 50 places at most.
struct AssistantInALongTalk : AssistantRequests {
  AssistantInALongTalk() { hesitations = 60; }
};

TEST_F(AssistantInALongTalk, FindsAllThatSomebodySays) {
  say({"delete Bob's last sentence", {}, {}, {}});
  EXPECT_EQ(goneWords(), "um");
  Assisted::call("reject_pending");
  say({"remove Bob's ums", {}, {}, {}});
  EXPECT_EQ(goneWords().count("um"), hesitations);
}

/// Passages that are named by what they are, and not by their words
struct AssistantInAnInterview : AssistantRequests {
  AssistantInAnInterview() {
    table =
        QStringList{"#> Ann Lee: [1] Hello and welcome. [0.5] My guest is Bob. [0.5]",
                    "#> Bob: Hi Ann, thanks for having me. [0.5]",
                    "#> Ann Lee: How did you learn to sail? [0.5]",
                    "#> Bob: If we if we had wind, my uncle taught me. [0.5] My phone was always wet. [0.5]",
                    "#> Ann Lee: And what does a boat cost? [0.5]",
                    "#> Bob: Forty euros a month. [0.5] Call me on oh two oh, seven seven one. [0.5]",
                    "#> Ann Lee: Sorry, my phone is ringing. [0.5] Ahoy, Bob, and goodbye. [1]"};
  }
};

TEST_F(AssistantInAnInterview, FindsWhatIsMeant) {
  const struct {
    const char *request, *button, *gone;
  } cases[] = {
      {"Please delete the phone number.", "", "call me on oh two oh seven seven one"},
      {"remove the price", "", "forty euros a month"},
      {"take out the bit where Ann's phone rings", "0:32", "sorry my phone is ringing"},
      {"delete Bob's first answer", "", "if we if we had wind my uncle taught me my phone was always wet"},
      {"cut Ann's questions", "", "how did you learn to sail and what does a boat cost"},
      {"remove the false start \"if we if we had wind\"", "", "if we"},
      {"cut the intro", "0:01  Hello and welcome. My guest is Bob.", "hello and welcome my guest is bob"},
      {"delete the outro", "0:32", "sorry my phone is ringing ahoy bob and goodbye"}};
  for (const auto& [request, button, gone] : cases) {
    say({request, QStringLiteral("answer=") + QString::fromUtf8(button), {}, {}});
    EXPECT_EQ(goneWords(), gone) << request << questions.join(u'\n').toStdString();
    Assisted::call("reject_pending");
  }
}

TEST_F(AssistantRequests, AreToldTheLengthThatThePlayerShows) {
  const OrvoEditorHandle& engine = session.engine(session.scope());
  const double talk = resultOf(engine.getTotalDuration());
  resultOf(engine.importBackgroundMusicClip(writeSound("music.wav", 13), talk - 1, "music"));
  resultOf(session.refresh(session.scope()));
  const auto reply = say({"how long is the episode?", {}, {}, {}});
  EXPECT_TRUE(reply && reply->startsWith(QStringLiteral("The recording is 1:20 minutes long")))
      << reply.value_or("no reply").toStdString();
  say({"cut the last 5 seconds", {}, {}, {}});  // There is only music.
  EXPECT_EQ(edits(), QStringList());
}

/// An intro, and a bed that lies below it.
TEST_F(AssistantRequests, TurnEachPieceOfMusicDownAndBringItBack) {
  const OrvoEditorHandle& engine = session.engine(session.scope());
  for (const double gain : {0.0, -15.0}) {
    const QString clip =
        resultOf(engine.importBackgroundMusicClip(writeSound("music.wav", 2), 5 - gain, "music"));
    resultOf(engine.setBackgroundClipGainDb(clip, gain));
  }
  resultOf(session.refresh(session.scope()));
  const auto levels = [&] { return Assisted::call("get_editor_state")["separation"]["music_levels"]; };
  const Json before = levels();
  ASSERT_EQ(before.size(), 2u);
  for (const char* request : {"turn the music down by 6 dB", "mute the music"}) {
    sayBefore(request);
    EXPECT_NE(levels(), before) << request;
    const auto reply = say({"undo that", {}, {}, {}});
    EXPECT_EQ(levels(), before) << request << reply.value_or("no reply").toStdString();
  }
  last = {};
  for (const auto& [request, first, second] : {std::tuple("turn the music at the end down by 4 dB", 0, -19),
                                               std::tuple("mute the intro music", -60, -19)}) {
    say({request, {}, {}, {}});
    EXPECT_EQ(levels().begin().value(), first) << request;
    EXPECT_EQ(std::prev(levels().end()).value(), second) << request;
  }
}

TEST_F(AssistantRequests, ThatOnlyLookLikeEditsChangeNothing) {
  const Json before = everything();
  const QStringList lines = QString::fromUtf8(kNeverEdits).split(u'\n', Qt::SkipEmptyParts);
  QStringList wrong;
  for (const QString& line : lines) {
    if (line.startsWith(u'#')) continue;
    say({line.section(u'\t', 0, 0), line.section(u'\t', 1, 1), {"ask"}, {}});
    if (edits().isEmpty()) continue;
    wrong << line + u'\t' + edits().join(u'+');
    while (everything() != before && state().history.canUndo()) Assisted::call("undo");
  }
  std::cout << wrong.join(u'\n').toStdString() << std::endl;
  EXPECT_LE(100 * wrong.size(), kMostWrong * lines.size());
}

/// Who sees an edit applied, and says "undo that", wants back what it took.
TEST_F(AssistantRequests, UndoWhatWasAppliedWithTheApplying) {
  const Json text = everything()["text"];
  sayBefore("delete the first sentence");
  EXPECT_NE(everything()["text"], text);
  Assisted::call("accept_pending");
  last.changes << Change{Step{.tool = "undo"}};  // As the service notes what was done by hand
  last.hasChanged = false;
  last.isByHand = true;
  sayBefore("undo that");
  EXPECT_EQ(everything()["text"], text);
  say({"redo", {}, {}, {}});
  EXPECT_NE(everything()["text"], text);
  EXPECT_FALSE(state().history.hasPendingEdits);
}

TEST_F(AssistantRequests, ApplyOnlyTheEditThatIsNamed) {
  Assisted::call("delete_phrases", {{"phrases", {"you know"}}});
  const Json waiting = Assisted::call("get_editor_state")["pending_groups"];
  ASSERT_GT(waiting.size(), 1u);
  say({"apply the first edit", {}, {}, {}});
  const Json left = Assisted::call("get_editor_state")["pending_groups"];
  ASSERT_EQ(left.size(), waiting.size() - 1);
  EXPECT_EQ(left[0], waiting[1]);
}

TEST_F(AssistantRequests, TellHowMuchGoesBeforeItDoes) {
  const std::pair<const char*, const char*> cases[] = {
      {"delete everything Bob says", "That cuts 32 s, with all that Bob says. Shall I?"},
      {"delete everything before \"Buy a scale\"", "That cuts 58 s. Shall I?"}};
  for (const auto& [request, question] : cases) {
    say({request, {}, {"ask"}, {}});
    EXPECT_EQ(questions, QStringList(question));
    EXPECT_EQ(edits(), QStringList());
  }
}

TEST_F(AssistantRequests, KnowTheSentencesOfTheRecordingWhereTheirEndsAreCut) {
  Assisted::call("delete_between", {{"target", {{"text", "Kitchen Radio. Um"}}}});
  Assisted::call("accept_pending");
  say({"delete the sentence about sourdough", {}, {}, {}});
  EXPECT_EQ(goneWords(), "today we talk about sourdough");
}

TEST_F(AssistantRequests, AskOnceWhichPassageIsMeant) {
  const struct {
    const char *request, *button, *gone;
  } cases[] = {
      {"Good, that stays, but take out the bit about the winter and the baking.", "0:15  I I started",
       "i i started baking in 2019 you know during a long winter"},
      {"And cut Bob's whole answer about the scale.", "Delete “Buy a scale.", "buy a scale weigh everything"},
      {"I want delete the question about beginners and also the answer of Bob.", "Delete “What is your",
       "what is your best tip for beginners"}};
  for (const auto& [request, button, gone] : cases) {
    say({request, QStringLiteral("answer=") + QString::fromUtf8(button), {}, {}});
    EXPECT_EQ(goneWords(), gone) << request;
    EXPECT_LE(questions.size(), 1) << request;
    Assisted::call("reject_pending");
  }
}

/// The same question about another part is another one.
TEST_F(AssistantRequests, AskAboutEachPartThatIsNamed) {
  say({"delete the sentence about the starter and the sentence about today", "answer=All", {}, {}});
  EXPECT_EQ(questions.size(), 2);
}

TEST_F(AssistantRequests, TakeOfAStretchOnlyWhatIsNamed) {
  const std::pair<const char*, const char*> cases[] = {
      {"cut the ad in the first minute",
       "before we go on this episode is sponsored by flower power use the code crumb at checkout"},
      {"delete the question in the last 20 seconds", "what is your best tip for beginners"}};
  for (const auto& [request, gone] : cases) {
    say({request, {}, {}, {}});
    EXPECT_EQ(goneWords(), gone) << request;
    Assisted::call("reject_pending");
  }
}

/// What a button would ask is asked with it.
TEST_F(AssistantRequests, OfferEachAnswerToWhatAButtonWouldAsk) {
  const struct {
    const char *request, *button, *outcome;
  } cases[] = {
      {"remove one \"today\"", "Delete \"today\": 1:0", "delete_between"},
      {"Give the nameless one a name: Tom", "Rename a speaker to \"Tom\": Speaker 3", "rename_speaker"}};
  for (const auto& [request, button, outcome] : cases) {
    say({request, QStringLiteral("answer=") + QString::fromUtf8(button), {}, {}});
    EXPECT_EQ(questions.size(), 1) << questions.join(u'\n').toStdString()
                                   << buttons.join(u'\n').toStdString();
    EXPECT_EQ(edits(), QStringList(outcome));
    EXPECT_LE(buttons.size(), 15);
  }
  EXPECT_EQ(goneWords(), "today");
  const auto renaming = std::ranges::find(calls, QStringLiteral("rename_speaker"), &Call::tool);
  EXPECT_EQ(renaming->arguments["old_speaker_name"], "11111111-0000-4000-8000-000000000003");
}

/// A word that is only spelled nearly so wasn't named.
TEST_F(AssistantRequests, AskBeforeTheyEditWhatIsOnlySpelledNearlySo) {
  const struct {
    const char *request, *button;
  } cases[] = {{"remove the word trick", "“brick”"},
               {"delete the word micorphone", "“microphone”"},
               {"replace \"trick\" by \"stone\"", "“brick”"},
               {"in Bob's text, replace \"trick\" by \"stone\"", "“brick”"},
               {"insert a 2 second pause after \"ratio\"", "“Radio”"},
               {"delete \"damn\" before \"trick\"", "“brick”"},
               {"delete everything after \"trick\"", "“brick”"},
               {"delete the sentence with \"trick\"", "“brick”"},
               {"delete the sentence about the trick", "0:2"},
               {"delete the part about the cello", "0:02"}};
  for (const auto& [request, button] : cases) {
    SCOPED_TRACE(request);
    say({request, {}, {"ask"}, {}});
    EXPECT_EQ(edits(), QStringList());
    say({request, QStringLiteral("answer=") + QString::fromUtf8(button), {}, {}});
    EXPECT_EQ(questions.size(), 1) << questions.join(u'\n').toStdString();
    EXPECT_EQ(edits().size(), 1);
    Assisted::call("undo");
  }
  say({"go to the word trick", {}, {}, {}});
  EXPECT_EQ(edits(), QStringList("go_to_words"));
}

/// Bob was called Tom before, and isn't any more: Tom isn't Ann because a button would call her so.
TEST_F(AssistantRequests, EditNobodyByANameThatIsOnlyOffered) {
  sayBefore("call Bob Tom");
  Assisted::call("rename_speaker", {{"old_speaker_name", "Tom"}, {"new_speaker", "Bob"}});
  say({"Hm, is Ann called Tom? And he is so quiet", "answer=Turn Tom", {}, {}});
  EXPECT_EQ(edits(), QStringList());
}

TEST_F(AssistantRequests, GiveBackNoMoreNoiseThanWasTaken) {
  const char* const less = "less noise reduction please";
  EXPECT_EQ(say({less, {}, {}, {}}), "The background noise isn't reduced, so I changed nothing.");
  EXPECT_EQ(edits(), QStringList());
  for (const char* const request : {"turn the background noise down by 2 dB", less}) sayBefore(request);
  EXPECT_EQ(Assisted::call("get_editor_state")["separation"]["background_noise_gain_db"], 0);
}

TEST_F(AssistantRequests, BringBackWhatWasCutBeforeOthers) {
  for (const char* request : {"Restore \"Buy a scale\" after all.", "undo the edit about the scale",
                              "discard the edit with the scale"}) {
    Assisted::call("reject_pending");
    for (const char* cut : {"delete \"Buy a scale\"", "delete the first sentence"}) sayBefore(cut);
    say({request, "answer=Bring back", {}, {}});
    EXPECT_EQ(goneWords(), "welcome to kitchen radio") << request;
  }
  say({"undo the edit about the carrot", {}, {"ask"}, {}});
  EXPECT_EQ(edits(), QStringList());
  last = done;
  say({"Please bring back everything that has been cut.", "answer=Bring back all", {}, {}});
  EXPECT_EQ(goneWords(), "");
}

TEST_F(AssistantRequests, LeaveWhatTheyWereToReplaceWhereTheyCantBeDone) {
  sayBefore("replace \"brick\" by \"stone\"");
  const Json before = everything();
  const auto reply = say({"with Ann's voice please", {}, {}, {}});
  EXPECT_TRUE(reply && reply->contains(QStringLiteral("doesn't say")))
      << reply.value_or("no reply").toStdString();
  EXPECT_EQ(everything(), before);
}

TEST_F(AssistantRequests, TellOfNothingToDoOnlyWhereNothingWasDone) {
  const std::pair<const char*, const char*> cases[] = {
      {"remove the ums in the first minute but not Bob's",
       "Deleted 1 occurrence of \"um\".\n\nIt waits for your review: apply or discard it."},
      {"remove the ums except Ann's", "There are no filler words to remove."}};
  for (const auto& [request, reply] : cases) EXPECT_EQ(say({request, {}, {}, {}}), reply);
}

/// A button takes back no more and no less than it says.
TEST_F(AssistantRequests, CallTheEditThatTheyWouldTakeBack) {
  for (const char* cut : {"delete the first sentence", "delete the ad"}) sayBefore(cut);
  say({"the second edit was wrong", "answer=Discard the second edit", {}, {}});
  EXPECT_EQ(goneWords(), "welcome to kitchen radio");
}

TEST_F(AssistantRequests, TellWhatTheyWroteAsItIs) {
  const auto reply = say({"replace \"brick\" by \"3 pauses\"", {}, {}, {}});
  EXPECT_TRUE(reply && reply->contains(QStringLiteral("3 pauses")))
      << reply.value_or("no reply").toStdString();
}

TEST_F(AssistantRequests, AreNeverCalledDoneWhenTheEditorRefuses) {
  refusesEdits = true;
  for (const Request& request : requests()) {
    const auto reply = say(request);
    if (edits().isEmpty()) continue;
    SCOPED_TRACE(request.text.toStdString());
    EXPECT_EQ(edits().size(), 1) << "it goes on after a refusal";
    EXPECT_TRUE(reply && reply->contains(QStringLiteral("That didn't work: The editor is busy.")))
        << reply.value_or("no reply").toStdString();
    EXPECT_FALSE(reply->contains(QStringLiteral("review"))) << reply->toStdString();
  }
  EXPECT_EQ(goneWords(), "");
}

}  // namespace
