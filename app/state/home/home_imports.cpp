#include "app/state/home/home_imports.h"

#include <QFileInfo>
#include <QPointer>

#include "app/l10n/app_localizations.h"
#include "app/l10n/import_formats.h"
#include "packages/file_picker/file_picker.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {
void tellError(const QString& message) { OrvoToast::show(message, {.type = OrvoToastType::Error}); }

void refuseFormat() {
  const auto refusal = ImportFormats::importUnsupportedFileTypeToast();
  OrvoToast::show(refusal.message, {.type = OrvoToastType::Error, .title = refusal.title});
}
}  // namespace

ImportDropOutcome ImportDropOutcome::of(const QStringList& paths) {
  QStringList files;
  for (const QString& path : paths)
    if (!path.trimmed().isEmpty() && !QFileInfo(path).isDir()) files << path;
  if (files.isEmpty()) return {paths.isEmpty() ? Nothing : OnlyFolders};
  if (files.size() > 1) return {Multiple, files};
  return {ImportFormats::isSupported(files.first()) ? Accepted : Unsupported, files};
}

HomeImports::HomeImports(std::shared_ptr<NavigationCubit> navigation,
                         std::shared_ptr<RecordingCubit> recordings, Preferences& preferences,
                         OtherSections others)
    : navigation_(std::move(navigation)),
      recordings_(std::move(recordings)),
      folders_(preferences),
      others_(std::move(others)) {
  connect(navigation_.get(), &CubitBase::stateChanged, this, &HomeImports::changed);
  connect(recordings_.get(), &CubitBase::stateChanged, this, &HomeImports::changed);
}

bool HomeImports::isBusyElsewhere() const { return others_.isMultitrackBusy && others_.isMultitrackBusy(); }
bool HomeImports::isAvailable() const { return !recordings_->isImportStarting(); }

bool HomeImports::acceptsDrops() const {
  const auto section = navigation_->section();
  return isAvailable() && !isBusyElsewhere() &&
         (section == NavigationSection::Podcasts || section == NavigationSection::Multitrack ||
          section == NavigationSection::Folder);
}

void HomeImports::dropFiles(const QList<QUrl>& files) {
  if (!isAvailable() || isBusyElsewhere()) return void(OrvoToast::show("An import is already starting."));
  if (!acceptsDrops()) return void(OrvoToast::show("Go to Recordings to import a file."));
  QStringList paths;
  for (const QUrl& file : files)
    if (file.isLocalFile()) paths << file.toLocalFile();
  launch(import(ImportDropOutcome::of(paths), "drop"), "Import");
}

Task<QStringList> HomeImports::ask(bool several) {
  const QPointer<HomeImports> self(this);  // The account may close while the user chooses.
  const auto folder = co_await folders_.resolve(PickerScope::MediaImport);
  const QStringList paths = co_await FilePicker::open(
      {.title = "Import recording", .folder = folder.value_or(QString()), .several = several});
  if (!self) co_return {};
  if (!paths.isEmpty()) folders_.rememberFile(PickerScope::MediaImport, paths.first());
  co_return paths;
}

Task<> HomeImports::choose() {
  if (!isAvailable() || isBusyElsewhere()) co_return;
  const auto chosen = ImportDropOutcome::of(co_await ask(true));
  if (chosen.kind != ImportDropOutcome::Nothing) co_await import(chosen, "picker");
}

Task<> HomeImports::import(ImportDropOutcome chosen, QString source) {
  switch (chosen.kind) {
    case ImportDropOutcome::Nothing:
      co_return;
    case ImportDropOutcome::OnlyFolders:
      co_return tellError("Drop a file, not a folder.");
    case ImportDropOutcome::Unsupported:
      co_return refuseFormat();
    case ImportDropOutcome::Accepted:
      folders_.rememberFile(PickerScope::MediaImport, chosen.paths.first());
      co_return co_await importOne(chosen.paths.first(), source);
    case ImportDropOutcome::Multiple:
      if (!others_.importMultitrack) co_return tellError("Import one file at a time.");
      folders_.rememberFile(PickerScope::MediaImport, chosen.paths.first());
      co_return co_await others_.importMultitrack(chosen.paths);
  }
}

Task<> HomeImports::importOne(QString path, QString source) {
  // Where the user is now: the recording belongs there, wherever he goes meanwhile.
  const QString folderId = navigation_->folderId();
  try {
    co_await recordings_->createFromAudioFile(path, {.analyticsSource = source,
                                                     .onFirstVisible =
                                                         [this, folderId](QString) {
                                                           if (folderId.isEmpty())
                                                             navigation_->showSelectedPodcast();
                                                           else
                                                             navigation_->showSelectedPodcastIn(folderId);
                                                         },
                                                     .folderId = folderId});
  } catch (const std::exception& error) {
    tellError(AppLocalizations::importAudioError(QString::fromUtf8(error.what())));
  }
}

Task<> HomeImports::chooseInPlaceOf(Recording failed) {
  const auto recordings = recordings_;
  const auto chosen = ImportDropOutcome::of(co_await ask(false));
  if (chosen.kind == ImportDropOutcome::Unsupported) refuseFormat();
  if (chosen.kind != ImportDropOutcome::Accepted) co_return;
  try {
    const auto id = co_await recordings->createFromAudioFile(
        chosen.paths.first(), {.folderId = failed.folderId.value_or(QString())});
    if (id) co_await recordings->deleteRecording(failed.id);
  } catch (const std::exception& error) {
    tellError("Failed to retry import: " + QString::fromUtf8(error.what()));
  }
}
