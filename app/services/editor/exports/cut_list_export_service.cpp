/*
 * Exports the edit as three files in one folder: the sound, a timeline that points to the original
 * video, and a guide. runBundleExport() shows the notice and tells the outcome, while write() does
 * the work and reports trouble by throwing. write() holds the project while render() asks the
 * engine for both files under unfinished names. Only when both are rendered do they take their
 * final names, and the guide follows.
 */
#include "app/services/editor/exports/cut_list_export_service.h"

#include "app/services/analytics/analytics_service.h"
#include "app/services/editor/exports/audio_export_service.h"
#include "app/services/editor/exports/unfinished_file.h"
#include "app/services/engine/engine_reports.h"
#include "app/services/telemetry/performance_service.h"
#include "core/files/files.h"
#include "core/waiting/best_effort.h"
#include "core/waiting/worker.h"

namespace {

// The engine's progress fills the bar up to here, and the rest comes when the files are in place.
// At 0.5 from the engine the bar shows 0.475.
constexpr double kShareOfSound = 0.95;

const char* const kGuide =
    R"(WHAT'S IN THIS FOLDER

- %N.otio: the edit as an OpenTimelineIO timeline
- %N.wav: the finished, edited audio

The timeline references your ORIGINAL video by file path, so keep the video nearby (or relink it when your editor prompts). The .otio holds cut points only, with no media embedded. Removed sections collapse the timeline; generated audio (TTS, music) and added pauses show up as gaps over the video. After importing, mute or remove the video clip's own audio so you only hear "%N.wav".

OpenTimelineIO (.otio) is an open interchange format supported across most editors. More info: https://opentimeline.io

────────────────────────────────────────
DaVinci Resolve  (opens .otio directly)
────────────────────────────────────────
1. Create a NEW, empty project so the timeline keeps this edit's frame rate (importing into an existing project can re-conform the clips and drift).
2. File > Import > Timeline… and choose "%N.otio".
3. Relink to your original video and "%N.wav" if prompted.
4. Mute or delete the video's auto-linked audio; keep the "%N.wav" track.

────────────────────────────────────────
Final Cut Pro / Adobe Premiere Pro
────────────────────────────────────────
These don't open .otio directly. The easiest route is to import the .otio into DaVinci Resolve (free), then export the timeline as XML (Final Cut) or AAF (Premiere) and open that in your editor.
Either way, relink media if prompted, then mute/remove the video's own audio and keep "%N.wav".
)";

Task<> writeGuide(QString folder, QString baseName) {
  return onWorker([=] {
    // With the base name "talk", "%N.wav" becomes "talk.wav". The guide holds characters outside
    // ASCII, hence fromUtf8().
    const QString guide = QString::fromUtf8(kGuide).replace(QLatin1String("%N"), baseName);
    writeFileAtomically(folder + u'/' + baseName + " - READ ME.txt", guide.toUtf8());
  });
}

QString counted(quint32 count, const char* what) {
  // 1 gives "1 clip", while 0 and 3 give "0 clips" and "3 clips".
  return QStringLiteral("%1 %2%3").arg(count).arg(QLatin1String(what), count == 1 ? "" : "s");
}

QString successMessage(const CutListExportResult& result) {
  // Gaps are named only when there are some: 3 clips and 1 gap give "Timeline exported (3 clips, 1
  // generated-audio gap)".
  const QString gaps =
      result.gapCount == 0 ? QString() : ", " + counted(result.gapCount, "generated-audio gap");
  return "Timeline exported (" + counted(result.clipCount, "clip") + gaps + u')';
}

/// Both are asked for at once, so that they show the same edit: the user goes on editing meanwhile.
Task<CutListExportResult> render(OrvoEditorHandle editor, CutListExport wanted, QString soundPath,
                                 QString timelinePath) {
  // The task is kept and awaited last. Awaiting it here would put off the sound, and an edit made
  // in between would show in one file only. The engine gets the sound's final name for the
  // timeline, not its unfinished path.
  Task<CutListExportResult> timeline = editor.exportCutList(
      wanted.commitId, wanted.frameRate, wanted.videoPath, wanted.baseName + ".wav", timelinePath);
  const AudioExport sound{
      .commitId = wanted.commitId, .format = QStringLiteral(".wav"), .bitDepth = 24, .loudnessTarget = -16};
  co_await PerformanceService::trackExport([=] { return exportNormalized(editor, sound, soundPath); },
                                           QStringLiteral("cutlist-wav"));
  co_return co_await timeline;
}

}  // namespace

CutListExportService& CutListExportService::instance() {
  static CutListExportService service;
  return service;
}

Task<> CutListExportService::runBundleExport(OrvoEditorHandle editor, CutListExport wanted) {
  begin(QStringLiteral("Exporting timeline…"), {});
  CutListExportResult result;
  try {
    result = co_await write(editor, wanted);
  } catch (const std::exception& error) {
    // Called without a progress, so the bar stays where it was and the export doesn't count as
    // succeeded.
    end();
    AppLogger::error(QStringLiteral("Error exporting cut list"), redactedEngineText(error));
    AnalyticsService::instance().exportFailed(QStringLiteral("render"), QStringLiteral("otio"));
    tellExportFailed(QStringLiteral("Timeline export failed"), error);
    co_return;
  }
  end(1);
  // A bundle has no clip range, hence false.
  AnalyticsService::instance().exportCompleted(false, QStringLiteral("otio"));
  const QString timeline = wanted.folder + u'/' + wanted.baseName + ".otio";
  OrvoToast::show(successMessage(result), {.type = OrvoToastType::Success,
                                           .actionLabel = QStringLiteral("Open location"),
                                           .onAction = [timeline] { openExportLocation(timeline); }});
}

Task<CutListExportResult> CutListExportService::write(OrvoEditorHandle editor, CutListExport wanted) {
  if (!editor) throw std::runtime_error("Editor not initialized");
  const QString target = wanted.folder + u'/' + wanted.baseName;
  // Both live until the end of write(); one that isn't finished by then is discarded, and the
  // older file stays.
  const UnfinishedFile sound(target + ".wav"), timeline(target + ".otio");
  follow(editor, kShareOfSound);
  const CutListExportResult result =
      co_await projects_.holdProjectDuring([=, soundPath = sound.path(), timelinePath = timeline.path()] {
        return render(editor, wanted, soundPath, timelinePath);
      });
  // Reached only after both renders, so a timeline that fails to render can't cost the user the
  // older sound.
  co_await sound.finish();
  co_await timeline.finish();
  // The guide comes after the exported files are in place, so trouble with it can't keep them
  // back.
  co_await bestEffort(writeGuide(wanted.folder, wanted.baseName), QStringLiteral("OTIO README write failed"));
  co_return result;
}
