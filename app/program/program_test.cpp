// The program itself, as a process.
#include <gtest/gtest.h>
#include <signal.h>

#include <QElapsedTimer>
#include <QProcess>
#include <QTcpServer>
#include <QThread>

#include "testing/temporary_folder.h"

namespace {

struct Program {
  TemporaryFolder home;
  /// A back end that takes every call and never answers.
  QTcpServer silence;
  QProcess process;

  Program() {
    silence.listen(QHostAddress::LocalHost);
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    for (const char* name : {"HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_CONFIG_HOME", "XDG_RUNTIME_DIR"})
      environment.insert(name, home.path());
    environment.insert("QT_QPA_PLATFORM", "offscreen");
    environment.insert("QT_QUICK_BACKEND", "software");
    environment.insert("TAMBREL_BACKEND", QString("http://127.0.0.1:%1").arg(silence.serverPort()));
    process.setProcessEnvironment(environment);
    process.setProcessChannelMode(QProcess::MergedChannels);
  }
  void start(const QStringList& arguments = {}) {
    process.start(TAMBREL_STUDIO, arguments);
    ASSERT_TRUE(process.waitForStarted());
  }
  /// It tells the desktop of itself once everything is set up.
  bool runs() const { return QFile::exists(home.path("applications/com.tambrelstudio.desktop.desktop")); }
  void waitUntilItRuns() {
    for (int i = 0; i < 1000 && !runs(); i++) QThread::msleep(10);
    ASSERT_TRUE(runs()) << process.readAll().toStdString();
  }
};

}  // namespace

TEST(Program, EndsInOrderAtAnyMomentEvenIfTheBackEndIsSilent) {
  for (const int milliseconds : {0, 3500}) {
    Program program;
    program.start();
    program.waitUntilItRuns();
    QThread::msleep(milliseconds);
    QElapsedTimer ending;
    ending.start();
    kill(pid_t(program.process.processId()), SIGTERM);
    ASSERT_TRUE(program.process.waitForFinished(20'000)) << "after " << milliseconds << " ms";
    EXPECT_LT(ending.elapsed(), 9000);
    EXPECT_EQ(program.process.exitStatus(), QProcess::NormalExit);
    EXPECT_EQ(program.process.exitCode(), 0) << program.process.readAll().toStdString();
  }
}

TEST(Program, ASecondStartHandsItsLinkToTheFirstAndEnds) {
  Program program;
  program.start();
  program.waitUntilItRuns();
  QProcess second;
  second.setProcessEnvironment(program.process.processEnvironment());
  second.start(TAMBREL_STUDIO, {"com.tambrelstudio.desktop:///x"});
  EXPECT_TRUE(second.waitForFinished(10'000));
  EXPECT_EQ(second.exitCode(), 0);
  EXPECT_EQ(program.process.state(), QProcess::Running);
  kill(pid_t(program.process.processId()), SIGTERM);
  EXPECT_TRUE(program.process.waitForFinished(20'000));
}
