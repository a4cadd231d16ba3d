// Makes a project of a recording, or opens the one that was made, and prints what the engine finds in it or
// exports what it sounds like.
// Usage: bridge_journey <engine library> import <recording> <transcript> <folder>
//        bridge_journey <engine library> load <folder>
//        bridge_journey <engine library> export <folder> <sound file>
// It knows nothing but the bridge.
#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <cstdio>

#include "bridge/engine_bridge.h"

namespace {

void print(const QString& line) { std::puts(qPrintable(line)); }

// An id of 0 prints as "0"; only a missing one prints as "none".
QString text(std::optional<quint64> id) { return id ? QString::number(*id) : QStringLiteral("none"); }

// The handle is taken by value so that the coroutine owns a copy across its waits.
Task<> describe(OrvoEditorHandle project) {
  print(QStringLiteral("%1 s").arg(co_await project.getTotalDuration(), 0, 'f', 3));
  for (const ApiSpeakerGroup& group : co_await project.getSpeakerGroups()) {
    print(group.speakerId.value_or(QString()) + u':');
    for (const ApiWordEntry& word : group.words) {
      // Each arg fills the lowest placeholder left, so the word's text goes last: a "%1" inside it
      // is then not replaced by a later value. A word pending deletion is shown in parentheses.
      print(QStringLiteral("  %1 %2 %3-%4 %5")
                .arg(word.stateIndex)
                .arg(word.unitId)
                .arg(word.startMs)
                .arg(word.endMs)
                .arg(word.isPendingDelete ? u'(' + word.text + u')' : word.text));
    }
  }
  for (const CommitInfo& commit : co_await project.getCommits()) {
    print(QStringLiteral("composition %1 %2 %3 s")
              .arg(commit.commitId)
              .arg(commit.name.value_or(QString()))
              .arg(commit.durationSeconds));
  }
  print(QStringLiteral("active ") + text(co_await project.getActiveCommitId()));
}

// Takes a recording through probing, conversion, import, a few edits and saving, and leaves
// working.wav and saved.orvoproj in the folder, where load looks for them.
Task<> import(QString recording, QString transcript, QDir folder) {
  auto metadata = co_await OrvoEditorHandle::probeAudioMetadata(recording);
  auto activity = co_await OrvoEditorHandle::probeChannelActivity(recording, QStringLiteral("activity"));
  // Either probe may come back empty; stopping here means that no working file is written for such
  // a recording.
  if (!metadata || !activity) throw std::runtime_error("the recording has no sound");
  std::fprintf(stderr, "%s %u Hz %s\n", qPrintable(metadata->codec), metadata->sampleRate,
               qPrintable(activity->layout));

  QString working = folder.filePath(QStringLiteral("working.wav"));
  // This has to finish before the import, which reads the converted file and not the original.
  co_await OrvoEditorHandle::normalizeAudioToWorkingWav(recording, working, QStringLiteral("working"));
  auto imported = co_await OrvoEditorHandle::importRecording(
      working, transcript, folder.path(), {}, QStringLiteral("audio"), QStringLiteral("recording"), {});
  OrvoEditorHandle project = imported.handle;
  const auto units = quint64((co_await project.currentUnits()).size());
  // With 30 units the bounds are 10 and 14, with 5 they are 1 and 2.
  auto cut = co_await project.deleteRangeAndCommit(units / 3, (units - 1) / 2, 0);  // in the middle
  // Undo and redo together exercise the history, with the cut meant to be in place again
  // afterwards.
  co_await project.undo();
  co_await project.redo();
  // The position comes from the count taken before the cut: 30 units give 15.
  co_await project.insertSilenceAndCommit(units / 2, 250, cut.commitId.value_or(0));
  co_await project.deleteRange(0, 0);  // left open: a proposal is saved too

  for (const SavedFile& file : co_await project.saveProject()) {
    if (file.fileType != SavedFileType::orvoProject) continue;
    // QFile::copy refuses to overwrite, so a copy from an earlier run has to go first. If there is
    // none, remove just returns false.
    QFile::remove(folder.filePath(QStringLiteral("saved.orvoproj")));
    if (!QFile::copy(file.path, folder.filePath(QStringLiteral("saved.orvoproj"))))
      throw std::runtime_error("nothing was saved");
  }
  co_await describe(project);
}

Task<OrvoEditorHandle> load(QDir folder) {
  // Needs a folder that import has filled before, since both file names are fixed there.
  return OrvoEditorHandle::loadProject(folder.filePath(QStringLiteral("saved.orvoproj")),
                                       folder.filePath(QStringLiteral("working.wav")), folder.path(), {}, {},
                                       {}, {}, {}, {}, QStringLiteral("audio"), QStringLiteral("recording"));
}

Task<> exportSound(OrvoEditorHandle project, QString path) {
  // The format keeps its dot: "out/song.wav" gives ".wav".
  const QString format = path.mid(path.lastIndexOf(u'.'));
  const auto result = co_await project.exportNormalized({}, true, {}, -16, -1, path, format, 48000, 24, 192);
  print(QStringLiteral("%1 s").arg(result.durationSeconds, 0, 'f', 3));
}

// Catches what the steps throw and turns it into a message on stderr and exit code 1. A missing
// argument reads as an empty string, because value() checks the index.
Task<> run(QStringList arguments) {
  int result = 0;
  try {
    // The bridge has to be initialised before any operation is called.
    co_await EngineBridge::init(EngineLibrary::open(arguments.value(1)));
    if (arguments.value(2) == QLatin1String("import")) {
      co_await import(arguments.value(3), arguments.value(4), QDir(arguments.value(5)));
    } else {
      // Any word other than "import" loads the project, and any but "export" then describes it.
      const OrvoEditorHandle project = co_await load(QDir(arguments.value(3)));
      if (arguments.value(2) == QLatin1String("export")) {
        co_await exportSound(project, arguments.value(4));
      } else {
        co_await describe(project);
      }
    }
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    result = 1;
  }
  std::fflush(stdout);
  // Queued, because exit does nothing before exec has started, and an early failure can get here
  // first.
  QMetaObject::invokeMethod(qApp, [result] { QCoreApplication::exit(result); }, Qt::QueuedConnection);
}

}  // namespace

int main(int argc, char** argv) {
  QCoreApplication application(argc, argv);
  // The task isn't awaited; its outcome reaches the process through the exit code. Whatever waits
  // for the engine continues in the event loop below.
  run(application.arguments());
  return application.exec();
}
