// Opens a project, then edits and saves it until somebody ends the process. Prints the path of each project
// file as soon as the engine has told that it is saved.
#include <QCoreApplication>
#include <cstdio>

#include "bridge/engine_bridge.h"
#include "bridge/engine_functions.h"

static Task<> saveForEver(QStringList arguments) {
  co_await EngineBridge::init(EngineLibrary::open(arguments[1]));
  const ImportedRecording recording =
      co_await OrvoEditorHandle::importRecording(arguments[2], arguments[3], arguments[4], {}, {}, {}, {});
  while (true) {
    co_await recording.handle.insertSilenceAndCommit(0, 100, 0);
    const WireList<SavedFile> files = co_await recording.handle.saveProject();
    std::puts(qPrintable(files.last().path));
    std::fflush(stdout);
  }
}

int main(int argc, char** argv) {
  QCoreApplication application(argc, argv);
  launch(saveForEver(application.arguments()), "saving");
  return application.exec();
}
