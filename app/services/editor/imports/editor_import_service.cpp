/*
 * Takes a file from the dialog through checks and a conversion to WAV into the open project as a
 * unit. `orNothing` wraps the whole chain: a refusal has shown its own notice and comes back as
 * nothing, while an exception ends there as a general notice, or silently when the project was
 * closed. The editor is asked for anew before each engine call, so a closed project stops the
 * chain at the next step.
 */
#include "app/services/editor/imports/editor_import_service.h"

#include <QFileInfo>
#include <QScopeGuard>

#include "app/l10n/app_localizations.h"
#include "app/l10n/import_formats.h"
#include "app/services/engine/audio_job.h"
#include "app/services/engine/engine_reports.h"
#include "app/services/engine/imports/import_source.h"
#include "app/services/preferences/picker_directory_store.h"
#include "app/services/telemetry/performance_service.h"
#include "bridge/wire/bridge_errors.h"
#include "core/reports/logger.h"
#include "core/values/in_quotes.h"
#include "core/waiting/clock.h"
#include "packages/file_picker/file_picker.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

using namespace std::chrono_literals;

/// A chosen file as the engine can take it.
struct ConvertedFile {
  QString name;
  QString wavPath;
  // Keeps the WAV on disk while a copy of this struct lives; the engine must have read it before
  // the last one goes.
  std::shared_ptr<void> temporary;
};

// The log gets the title alone. The detail, which can hold the file's name, goes only to the
// toast.
void refuse(const QString& title, const QString& detail) {
  AppLogger::warning("EditorImport: " + title);
  OrvoToast::show(detail, {.type = OrvoToastType::Error, .title = title});
}

Task<std::optional<QString>> pickFile() {
  // Until the dialog is there, which a slow drive can delay, the button can be pressed again.
  static bool isAsking = false;
  if (std::exchange(isAsking, true)) co_return std::nullopt;
  // Made after the check above, so that a call that was turned away doesn't clear the flag of the
  // one still asking. It also resets the flag when the dialog or the folder lookup throws.
  const auto done = qScopeGuard([] { isAsking = false; });
  PickerDirectoryStore& folders = PickerDirectoryStore::instance();
  const auto folder = co_await folders.resolve(PickerScope::MediaImport);
  const QStringList files = co_await FilePicker::open({.folder = folder.value_or(QString())});
  if (files.isEmpty()) co_return std::nullopt;
  folders.rememberFile(PickerScope::MediaImport, files.first());
  co_return files.first();
}

bool refuseUnsupported(const QString& path) {
  if (ImportFormats::isSupported(path)) return false;
  const QString extension = importExtensionOf(path);
  AppLogger::warning("Unsupported import file type: ." + extension);
  OrvoToast::show(
      QStringLiteral("Unsupported file type: .%1. Choose an audio file (%2) or video (%3).")
          .arg(extension, ImportFormats::importAllAudioFormats(), ImportFormats::importAllVideoFormats()),
      {.type = OrvoToastType::Error});
  return true;
}

void refuseEmpty(const QString& fileName) {
  refuse(QStringLiteral("That file has no audio"), emptyAudioImportDetail(fileName));
}

void refuseUnreadable(const QString& fileName) {
  refuse(QStringLiteral("Couldn't read that file"),
         inStraightQuotes(fileName) +
             QLatin1String(" could not be decoded as audio. Check that the export is complete and in one of "
                           "the supported formats, then import it again."));
}

/// Tells how far the conversion is, unless it has ended meanwhile.
Task<> readProgress(OpenEditor editor, ImportListener listener, std::weak_ptr<void> conversion) {
  ImportProgress progress;
  try {
    progress = co_await editor().getImportProgress();
  } catch (const std::exception&) {  // The next look may tell.
    co_return;
  }
  // The answer can come in after the end was reported, and passing it on would set the listener
  // back.
  if (conversion.expired()) co_return;
  // Caps a count that overshoots: 30 of 120 gives 0.25, 130 of 120 gives 1. It is called only when
  // the total isn't 0, so nothing is divided by zero.
  const auto fraction = [&] { return std::min(1.0, double(progress.done) / double(progress.total)); };
  listener.progressed(ImportStage::Converting,
                      progress.total == 0 ? std::nullopt : std::optional(fraction()));
}

Task<> convertToEditorWorkingWav(OpenEditor editor, QString source, QString target, ImportListener listener) {
  listener.progressed(ImportStage::Converting, 0);
  // Just a sign of life. It goes when this coroutine ends, by return or by exception, and each
  // look still waiting for its answer then finds its weak pointer expired. The timer must not hold
  // a strong one.
  const auto conversion = std::make_shared<char>();
  const auto looking = SystemClock::instance().every(100ms, [=, running = std::weak_ptr<void>(conversion)] {
    launch(readProgress(editor, listener, running), "EditorImport");
  });
  co_await editor().transcodeToEditorWorkingWav(source, target);
  listener.progressed(ImportStage::Converting, 1);
}

/// Nothing when the user left the dialog, or was told what is wrong with the file.
Task<std::optional<ConvertedFile>> pickAndConvertToWav(OpenEditor editor, ImportListener listener) {
  const auto source = co_await pickFile();
  if (!source || refuseUnsupported(*source)) co_return std::nullopt;
  const QFileInfo file(*source);
  const QString extension = importExtensionOf(*source);
  try {
    co_await examineImport(*source);
  } catch (const ImportRefused& refusal) {
    refuse(refusal.title, refusal.detail);
    co_return std::nullopt;
  }
  if (co_await importedAudioIsEmpty(*source, extension)) {
    refuseEmpty(file.fileName());
    co_return std::nullopt;
  }
  // Cuts off the last extension only: "Jingle.final.MP3" becomes "Jingle.final".
  const QString name = file.completeBaseName();
  // Comes after the checks of the source, but promises no result: the conversion can still fail or
  // yield no sound.
  listener.accepted(name);

  const QString wav = newImportedSound();
  // Takes hold of the path before anything is written there, so a partial WAV goes with this
  // object on every early exit below.
  ConvertedFile converted{name, wav, temporaryFile(wav)};
  try {
    co_await PerformanceService::trackAudioTranscode(
        [=] { return convertToEditorWorkingWav(editor, *source, wav, listener); }, extension, file.size());
  } catch (const BridgeError& error) {
    // A conversion that was stopped by closing the project fails like one of a broken file. Asking
    // here lets the exception pass on to `orNothing`, before a notice blames the file.
    editor();  // Throws Cancelled when the project was closed, which ends its conversions.
    AppLogger::error(QStringLiteral("Error converting to WAV"), redactedEngineText(error));
    refuseUnreadable(file.fileName());
    co_return std::nullopt;
  }
  // A source that isn't empty can still decode to no sound, which only the finished WAV shows.
  if (co_await importedAudioIsEmpty(wav, QStringLiteral("wav"))) {
    refuseEmpty(file.fileName());
    co_return std::nullopt;
  }
  listener.progressed(ImportStage::Staging, std::nullopt);
  co_return converted;
}

Task<std::optional<ImportedAudioFile>> prepareAudioFile(OpenEditor editor, ImportListener listener) {
  // Stays alive until this coroutine returns, and with it the WAV that the engine reads below.
  const auto file = co_await pickAndConvertToWav(editor, listener);
  if (!file) co_return std::nullopt;
  const quint64 unit = co_await editor().importAudioAsUnitFromPath(file->wavPath, file->name);
  ImportedAudioFile imported{.name = file->name, .unitId = unit};
  // The unit is in the project by now, so a failed look at its length must not fail the import.
  // The duration just stays empty.
  try {
    imported.durationSeconds = (co_await editor().getUnitInfo(unit)).durationSeconds;
  } catch (const BridgeError& error) {
    AppLogger::warning(QStringLiteral("Failed to get unit info for import"), redactedEngineText(error));
  }
  co_return imported;
}

/// Nothing when it fails, which the user is told. A project that was closed meanwhile is no failure.
template <class T>
Task<std::optional<T>> orNothing(Task<std::optional<T>> import, const char* what) {
  QString failure;
  try {
    // Must be awaited inside the `try`: handing the task on would carry its exceptions past the
    // handlers below.
    co_return co_await import;
  } catch (const Cancelled&) {
    co_return std::nullopt;
  } catch (const BridgeError& error) {
    failure = error.message;
  } catch (const std::exception& error) {
    failure = QString::fromUtf8(error.what());
  }
  AppLogger::error(QString::fromLatin1(what), redactedEngineText(failure));
  OrvoToast::show(AppLocalizations::importAudioError(failure), {.type = OrvoToastType::Error});
  co_return std::nullopt;
}

}  // namespace

Task<std::optional<ImportedAudioFile>> EditorImportService::pickAndPrepareAudioFile(OpenEditor editor,
                                                                                    ImportListener listener) {
  return orNothing(prepareAudioFile(editor, listener), "Error preparing audio import");
}
