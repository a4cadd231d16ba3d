// The assistant with its service and the engine, cut off in the middle of an edit: by the wire, and by the
// program's end.
#include <QProcess>
#include <QRegularExpression>

#include "app/state/assistant/editor_assistant_cubit.h"
#include "app/state/editing/session/edit_session.h"
#include "app/state/editor_actions/testing/quiet_output.h"
#include "app/state/open_recording/open_recording.h"
#include "app/testing/journey.h"
#include "testing/wait_for.h"

namespace {

/// Where in the course of a command it happens.
enum class Moment { Never, BeforeBegin, AfterEdit, AfterSave, BeforeAcknowledgement };

/// A wire that breaks once, or ends the program.
struct FragileWire : AssistantWire {
  // The plan for one break. Every wire that a conversation opens shares it, so after a cut the
  // reconnected wire finds hasHappened set and carries its frames until addPause() arms the next
  // break.
  struct Break {
    Moment moment = Moment::Never;
    bool endsProgram = false;
    bool hasHappened = false;
    std::function<void()> cut;

    /// Whether it broke now. A cut wire is deleted by then.
    bool happens(Moment now) {
      // The flag is touched only when the moment matches, and is set before anything is cut, so a
      // second frame of the same kind can't break the wire again.
      if (now != moment || std::exchange(hasHappened, true)) return false;
      // Ends the process without destructors or exit handlers, so nothing gets a chance to tidy up
      // or save. The parent process recognizes the planned end by the 9.
      if (endsProgram) _exit(9);
      // Taken out of the member before it is called, because the owner may open a new wire in
      // response, and that stores its own cut here.
      if (cut) std::exchange(cut, nullptr)();
      return true;
    }
  };
  std::shared_ptr<Break> breaks;
  std::unique_ptr<AssistantWire> wire;
  std::function<void(const QString&)> ended;

  // Frames of the same type without an operation id don't count as a command's and pass
  // undisturbed.
  static bool isOfCommand(const QByteArray& frame, const char* type) {
    const Json json = parseJson(frame);
    return json["type"] == type && optionalString(json, "operation_id").has_value();
  }
  void send(const QByteArray& text) override {
    // The result of a command is on its way out, so the edit is done but the other side never
    // hears of it. After a cut this object may be gone, hence the return without touching a
    // member.
    if (isOfCommand(text, "tool_result") && breaks->happens(Moment::AfterSave)) return;
    if (wire) wire->send(text);
  }
  static OpenAssistantWire opening(std::shared_ptr<Break> breaks) {
    return [breaks](const QUrl& address, const QString& token, Events events) {
      auto fragile = std::make_unique<FragileWire>();
      FragileWire* const self = fragile.get();
      fragile->breaks = breaks;
      // Replaced with each wire that is opened, so a break hits the current one. The events are
      // captured by value, as the owner may delete this wire while it handles the end.
      breaks->cut = [self, events] {
        self->wire.reset();
        events.ended(QStringLiteral("cut"));
      };
      Events own = events;
      own.received = [breaks, events](const QByteArray& frame) {
        const Moment now = isOfCommand(frame, "client_tool_call")  ? Moment::BeforeBegin
                           : isOfCommand(frame, "tool_result_ack") ? Moment::BeforeAcknowledgement
                                                                   : Moment::Never;
        // Asked before happens() so that an ordinary frame, whose moment is Never, can't match a
        // plan that is also Never. The frame that triggers the break is swallowed: a call is lost
        // before it begins, an acknowledgement before it is taken in.
        const bool isBroken = now != Moment::Never && now == breaks->moment && !breaks->hasHappened;
        if (isBroken)
          breaks->happens(now);
        else
          events.received(frame);
      };
      fragile->wire = openAssistantWire(address, token, own);
      return fragile;
    };
  }
};

/// A recording that is open, with its assistant.
struct Conversation {
  std::shared_ptr<FragileWire::Break> breaks = std::make_shared<FragileWire::Break>();
  std::shared_ptr<OpenRecording> recording;
  std::shared_ptr<EditorAssistantCubit> assistant;

  Conversation(Journey& program, const QString& id) {
    recording = OpenRecording::create(program.session, *resultOf(program.library().getFullRecording(id)),
                                      {.analytics = program.analytics, .quitSaves = program.saves});
    // Requests need a transcript to work on, and the audio's analysis must be over before the
    // lengths are compared.
    EXPECT_TRUE(waitFor(
        [&] {
          return !editing().state().transcript.isEmpty() && !editing().state().project.isAnalyzingAudio;
        },
        60'000));
    const auto quiet = std::make_shared<QuietOutput>();
    assistant =
        EditorAssistantCubit::create(recording->editing(), std::make_shared<AudioSettingsCubit>(quiet, quiet),
                                     {.accessToken = [&program] { return program.auth.accessToken(); },
                                      .maintenance = program.maintenance,
                                      .analytics = program.analytics,
                                      .openWire = FragileWire::opening(breaks)});
    recording->setAssistant(assistant);
    resultOf(assistant->connection().connect());
    EXPECT_TRUE(isReady());
  }

  TranscriptEditCubit& editing() const { return *recording->editing(); }
  const EditorAssistantState& state() const { return assistant->state(); }
  // Being connected isn't enough: the session must also be hydrated and no request be running, or
  // the last message might not be the final word on an interrupted edit.
  bool isReady() const {
    return waitFor([&] { return state().isConnected && state().sessionHydrated && !state().isProcessing; },
                   60'000);
  }
  QString lastReply() const {
    return state().messages.isEmpty() || state().messages.last().role != u"assistant"
               ? QString()
               : state().messages.last().content;
  }
  double length() const { return editing().state().transcript.duration().count(); }
  /// The reply to a request that nothing disturbs.
  QString ask(const QString& text) {
    const auto messages = state().messages.size();
    assistant->conversation().submitComposerText(text);
    // Two more messages are the request and its reply. The count alone could be reached while the
    // reply is still being processed.
    EXPECT_TRUE(
        waitFor([&] { return state().messages.size() >= messages + 2 && !state().isProcessing; }, 60'000));
    return lastReply();
  }
  /// Asks for a pause of a second, and is cut off in the middle of it.
  void addPause(Moment moment, bool endsProgram) {
    breaks->moment = moment;
    breaks->endsProgram = endsProgram;
    breaks->hasHappened = false;
    // The pause adds a second, so growth of more than half a second shows that the edit has
    // arrived. From 20 seconds, that is anything above 20.5.
    const double before = length();
    const auto edited = editing().session().refreshed().listen([this, before] {
      if (length() > before + 0.5) breaks->happens(Moment::AfterEdit);
    });
    assistant->conversation().submitComposerText(QStringLiteral("add a 1 second pause after \"program\""));
    // Comes back once the wire is cut. If the break ends the program, it comes back only when the
    // wait has run out.
    EXPECT_TRUE(waitFor([&] { return breaks->hasHappened; }, 60'000)) << "moment " << int(moment);
  }
};

/// The program's other life: it tells how long the recording is and what the chat says, and is cut off again.
[[noreturn]] void liveUntilCutOff(Journey& program) {
  program.goOnWith(qEnvironmentVariable("CUT_DATA"), qEnvironmentVariable("CUT_BACKEND"));
  Conversation talk(program, qEnvironmentVariable("CUT_ID"));
  // Written to stderr, since _exit() doesn't flush what stdio still buffers for stdout. Line
  // breaks are replaced because the parent reads each value as one line.
  fprintf(stderr, "LENGTH %f\nREPLY %s\n", talk.length(),
          talk.lastReply().replace('\n', ' ').toUtf8().constData());
  // An undisturbed question before the next cut shows that the conversation can still be used
  // after the last one.
  fprintf(stderr, "NEXT %s\n", talk.ask("how many words are there").replace('\n', ' ').toUtf8().constData());
  talk.addPause(Moment(qEnvironmentVariableIntValue("CUT_MOMENT")), true);
  // Reached only if the break never came; the parent then sees 1 instead of 9.
  exit(1);
}

constexpr Moment kMoments[] = {Moment::BeforeBegin, Moment::AfterEdit, Moment::AfterSave,
                               Moment::BeforeAcknowledgement};

/// The edit is there once or not at all, and the chat says so, or that it can't tell.
void expectNoFalseClaim(double before, double after, const QString& reply) {
  const double added = after - before;
  // From 20 seconds, 20 and 21 pass. 22 would be an edit done twice, and 20.5 one done by half.
  // The reply is then held against the same difference.
  EXPECT_TRUE(std::abs(added) < 0.01 || std::abs(added - 1) < 0.01) << added;
  if (reply.contains("Added a pause"))
    EXPECT_NEAR(added, 1, 0.01) << reply.toStdString();
  else if (reply.contains("wasn't done"))
    EXPECT_NEAR(added, 0, 0.01) << reply.toStdString();
  else
    EXPECT_TRUE(reply.contains("can't confirm")) << reply.toStdString();
}

}  // namespace

TEST_F(Journey, AssistantCutOffInTheMiddleOfAnEdit) {
  // The test starts its own executable again with this variable set. Such a child must turn off
  // here, before it would make a recording of its own.
  if (qEnvironmentVariableIsSet("CUT_DATA")) liveUntilCutOff(*this);

  speakToFile("Welcome to the program. Today we talk about the history of the city.",
              folder.path("talk.wav"));
  const QString id = resultOf(library().createFromAudioFile(folder.path("talk.wav"))).value();
  ASSERT_TRUE(becomes(id, RecordingStatus::Ready));
  const auto& files = session->state().recordingAttachmentSyncService;
  ASSERT_TRUE(waitFor([&] { return resultOf(files->getSnapshot(id)).filesReady; }));
  double length = 0;
  {
    Conversation talk(*this, id);
    for (const Moment moment : kMoments) {
      SCOPED_TRACE("the wire at " + std::to_string(int(moment)));
      const double before = talk.length();
      talk.addPause(moment, false);
      // The loss of the connection has to be seen first, or isReady() could be satisfied by the
      // state from before the cut.
      ASSERT_TRUE(waitFor([&] { return !talk.state().isConnected; }));
      ASSERT_TRUE(talk.isReady());
      expectNoFalseClaim(before, talk.length(), talk.lastReply());
      // The process lived on through the cut, so doubt is not accepted here. After a restart it
      // is.
      EXPECT_FALSE(talk.lastReply().contains("can't confirm")) << "the program knows";
      EXPECT_TRUE(talk.ask("how many words are there").contains("words"));
    }
    length = talk.length();
    talk.assistant->close();
  }
  // Held beyond endProgram() so that the database can be closed before a child starts on the same
  // folder.
  const auto database = session->db();
  endProgram();
  resultOf(database->close());

  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("CUT_DATA", folder.path("data"));
  environment.insert("CUT_BACKEND", backend->context().address);
  environment.insert("CUT_ID", id);
  environment.insert("TMPDIR", folder.path());
  // One life more than there are moments, because each life judges the cut of the one before: life
  // 1 checks moment 0, and life 4 checks the last. Life 4 is itself cut at the first moment again,
  // which nobody checks.
  for (int life = 0; life <= std::ssize(kMoments); ++life) {
    SCOPED_TRACE("life " + std::to_string(life));
    QProcess program;
    environment.insert("CUT_MOMENT", QString::number(int(kMoments[life % std::ssize(kMoments)])));
    program.setProcessEnvironment(environment);
    program.setProcessChannelMode(QProcess::MergedChannels);
    program.start(QCoreApplication::applicationFilePath(),
                  {"--gtest_filter=Journey.AssistantCutOffInTheMiddleOfAnEdit"});
    ASSERT_TRUE(waitFor([&] { return program.state() == QProcess::NotRunning; }, 120'000));
    const QString told = QString::fromUtf8(program.readAll());
    // Any other code means that the child failed or ended before its planned break.
    ASSERT_EQ(program.exitCode(), 9) << told.toStdString();
    const auto line = [&](const char* name) {
      return QRegularExpression(QString("^%1 (.*)$").arg(name), QRegularExpression::MultilineOption)
          .match(told)
          .captured(1);
    };
    // The first life has no interrupted edit behind it. Later ones compare their length at opening
    // with that of the previous life, which asked for exactly one pause after telling it.
    if (life > 0) expectNoFalseClaim(length, line("LENGTH").toDouble(), line("REPLY"));
    EXPECT_TRUE(line("NEXT").contains("words")) << told.toStdString();
    length = line("LENGTH").toDouble();
  }
}
