// The program itself, as a process.
#include <gtest/gtest.h>
#include <signal.h>

#include <QRegularExpression>

#include "app/program/testing/running_program.h"
#include "testing/built_file.h"

using Sight = RunningProgram::Sight;

namespace {

/// Its own limits add up to more only when a save or the engine hangs.
constexpr int longestEnd = 9000;

// One case of the test below: how the back end answers, which user is remembered, and what the
// window must show before it is closed.
struct Moment {
  const char* name;
  Sight sight;
  /// Empty: the back end is silent.
  QByteArray versionAnswer = {};
  QString user = {};
};

// googletest finds this by argument-dependent lookup, so it has to stay in the namespace of
// Moment. A failure then prints the case's name instead of its bytes.
void PrintTo(const Moment& moment, std::ostream* to) { *to << moment.name; }

struct ClosingTheWindow : testing::TestWithParam<Moment> {};

}  // namespace

TEST_P(ClosingTheWindow, EndsTheProcess) {
  const Moment& moment = GetParam();
  RunningProgram program;
  // Preferences and answers have to be in place before the process starts, since they decide which
  // sight comes up.
  program.rememberUser(moment.user);
  moment.versionAnswer.isEmpty() ? program.silenceBackend() : program.answerVersion(moment.versionAnswer);
  program.process.start();
  // An assertion that stops the test: without the wanted sight, closing the window would check
  // some other moment.
  ASSERT_TRUE(program.shows(moment.sight)) << program.output();
  program.screen.askToClose(program.window());
  program.screen.askToClose(program.window());  // People click again.
  // Ending in time is not enough: `ends` also wants a normal exit with code 0, so a crash while
  // closing fails here.
  EXPECT_TRUE(program.ends(longestEnd)) << program.output();
  // Qt's warnings about QML name their place as file and line, like "Page.qml:12". Standard error
  // is merged into the output, so one such warning fails the case.
  EXPECT_FALSE(QByteArray::fromStdString(program.output()).contains(".qml:"));
}

// The last argument makes the names part of the tests' names, so they may hold only letters,
// digits and underscores, and each must be unique.
INSTANTIATE_TEST_SUITE_P(
    Program, ClosingTheWindow,
    testing::Values(
        Moment{"WhileItLoads", Sight::LoadingScreen},
        Moment{"WhileAnAccountIsOpened", Sight::LoadingScreen, {}, "ann"},
        Moment{"OnTheSignInPage", Sight::SignInPage, R"({"latest_app_version": "0.1"})"},
        Moment{"WhenTheSessionHasExpired", Sight::Dialog, R"({"latest_app_version": "0.1"})", "ann"},
        Moment{"WhenAnUpdateIsOffered", Sight::Dialog, R"({"latest_app_version": "99"})"},
        Moment{"WhenAnUpdateIsRequired", Sight::Dialog, R"({"latest_app_version": "99", "api_version": 3})"},
        Moment{"DuringMaintenance", Sight::Dialog, R"({"maintenance_mode": true})", "ann"}),
    [](const auto& moment) { return moment.param.name; });

// The second round also shows that the sign-in page comes up without any answer from the back end.
TEST(Program, ASignalEndsItInOrderEvenIfTheBackEndIsSilent) {
  for (const Sight sight : {Sight::LoadingScreen, Sight::SignInPage}) {
    RunningProgram program;
    program.silenceBackend();
    program.process.start();
    ASSERT_TRUE(program.shows(sight)) << program.output();
    // Unhandled, SIGTERM would kill the process, which QProcess reports as a crash. `ends` is
    // therefore true only if the program catches the signal and exits with 0.
    kill(pid_t(program.process.processId()), SIGTERM);
    EXPECT_TRUE(program.ends(longestEnd)) << program.output();
  }
}

TEST(Program, ASecondStartHandsItsLinkToTheFirstAndEnds) {
  RunningProgram program;
  program.process.start();
  ASSERT_TRUE(program.shows(Sight::SignInPage)) << program.output();
  QProcess second;
  // The second start shares the first one's home and screen. Only PATH has to be the real one
  // again, because xdg-open is a shell script that calls other tools.
  QProcessEnvironment environment = program.process.processEnvironment();
  environment.insert("PATH", qEnvironmentVariable("PATH"));
  // This makes xdg-open take its generic way instead of asking a certain desktop's opener. With
  // `false` as the browser, a link that finds no handler fails rather than opening a real browser.
  environment.insert("XDG_CURRENT_DESKTOP", "X-Generic");
  environment.insert("BROWSER", "false");
  second.setProcessEnvironment(environment);
  // As a browser does it, unless the program lies where the desktop's plainest opener can't follow.
  const bool hasPlainPath = QRegularExpression("^[\\w/.+-]+$").match(builtFile("tambrel_studio")).hasMatch();
  second.start(hasPlainPath ? "xdg-open" : builtFile("tambrel_studio"), {"com.tambrelstudio.desktop:///x"});
  EXPECT_TRUE(second.waitForFinished(30'000));
  EXPECT_EQ(second.exitCode(), 0) << second.readAllStandardError().toStdString();
  // The first must survive the handover: the second start neither replaces nor ends it.
  EXPECT_EQ(program.process.state(), QProcess::Running);
  program.screen.askToClose(program.window());
  EXPECT_TRUE(program.ends(longestEnd)) << program.output();
}

// Two checkouts with scripts in place of the real programs run the real tools/start. They share a
// data folder, and so one back end, until the first ends.
TEST(Program, WhoStartsItBeforeItHasEndedGetsABackEndToo) {
  const TemporaryFolder home;
  const auto write = [&](const QString& place, const QByteArray& commands) {
    writeFileAtomically(home.path(place), "#!/bin/bash\n" + commands);
    QFile::setPermissions(home.path(place), QFile::ReadOwner | QFile::ExeOwner);
  };
  const auto backEndsStarted = [&] { return readFile(home.path("starts")).count("runs"); };

  QProcess first, second;
  for (const auto& [start, checkout] : {std::pair(&first, QString("one/")), {&second, QString("other/")}}) {
    // With `exec`, sleep takes the shell's place, so a signal to the process ends it and leaves no
    // child behind.
    write(checkout + "build/dev/backend/program/tambrel_backend",
          "echo runs >>../starts; echo http; exec sleep 60");
    // This program stays open until its input closes. `read` fails at that point, and `|| true`
    // turns this into the exit code 0 that is checked at the end.
    write(checkout + "build/dev/tambrel_studio", "echo open; read -r || true");
    ASSERT_TRUE(QDir(home.path(checkout)).mkdir("tools"));
    ASSERT_TRUE(QFile::link(builtFile("../../tools/start"), home.path(checkout + "tools/start")));
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("XDG_DATA_HOME", home.path("data"));
    start->setProcessEnvironment(environment);
    start->start(home.path(checkout + "tools/start"), QStringList());
    // Waiting here keeps the order: the first is open with its back end before the second starts.
    ASSERT_TRUE(waitFor([&] { return start->readAllStandardOutput().contains("open"); }));
  }
  EXPECT_EQ(backEndsStarted(), 1);
  first.closeWriteChannel();
  // The second is still open and started no back end of its own. Once the first has ended, it must
  // get one, which is the second line in the file.
  EXPECT_TRUE(waitFor([&] { return backEndsStarted() == 2; }));
  second.closeWriteChannel();
  for (QProcess* ended : {&first, &second}) {
    EXPECT_TRUE(waitFor([&] { return ended->state() == QProcess::NotRunning; }));
    EXPECT_EQ(ended->exitCode(), 0);
  }
}
