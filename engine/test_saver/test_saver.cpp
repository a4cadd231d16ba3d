// Works until somebody ends the process. Opens a project, then edits and saves it, and prints each file as
// soon as the engine has told that it is saved; or, with a compressor in place of the transcript, imports
// tracks, reduces their reverb and mixes them.
#include <QCoreApplication>
#include <cstdio>

#include "bridge/engine_bridge.h"
#include "bridge/engine_functions.h"
#include "bridge/handles/multitrack_session.h"

static void print(const QString& line) {
  std::puts(qPrintable(line));
  std::fflush(stdout);
}

static Task<> mixForEver(QStringList arguments) {
  co_await EngineBridge::init(EngineLibrary::open(arguments[1]));
  const MultitrackSession session = co_await MultitrackSession::newInstance();
  co_await session.configureDravelor(arguments[3]);
  for (int i = 0;; ++i) {
    const QString track = QString::number(i), file = arguments[4] + u'/' + track;
    co_await session.attachFile(track, track, arguments[2], file + QStringLiteral(".working.wav"));
    co_await session.setTrackDereverb(track, 1);
    co_await session.renderDereverb();
    co_await session.render(file + QStringLiteral(".mix.wav"));
  }
}

static Task<> saveForEver(QStringList arguments) {
  co_await EngineBridge::init(EngineLibrary::open(arguments[1]));
  const ImportedRecording recording =
      co_await OrvoEditorHandle::importRecording(arguments[2], arguments[3], arguments[4], {}, {}, {}, {});
  while (true) {
    co_await recording.handle.insertSilenceAndCommit(0, 100, 0);
    const WireList<SavedFile> files = co_await recording.handle.saveProject();
    print(files.last().path);
  }
}

int main(int argc, char** argv) {
  QCoreApplication application(argc, argv);
  const QStringList arguments = application.arguments();
  launch(arguments[3].endsWith(QStringLiteral(".vst3")) ? mixForEver(arguments) : saveForEver(arguments),
         "working");
  return application.exec();
}
