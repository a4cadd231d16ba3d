/*
 * Holds what the user chooses in the export dialog and carries out the export as sound, timeline
 * or transcript. run() lets one submission through at a time and then hands over to the method for
 * the chosen type. Sound and timeline exports are launched and go on by themselves, with their
 * progress read from the shared statuses in services_; a transcript is written while run() waits.
 * The edit, the clip and the chosen type can change during a wait, so values that must stay fixed
 * are copied first and the others are checked again afterwards.
 */
#include "app/state/export/export_dialog.h"

#include <QScopeGuard>
#include <cmath>

#include "app/l10n/byte_format.h"
#include "app/services/engine/engine_reports.h"
#include "app/services/storage/account_storage.h"
#include "app/state/editing/export/export_requests.h"
#include "app/state/editing/project/file_sync.h"
#include "app/state/editing/project/project_saver.h"
#include "app/state/editing/sound/effects.h"
#include "app/state/editing/text/speakers.h"
#include "app/state/export/export_names.h"
#include "app/state/export/export_place.h"

namespace {

void tellFailure(const QString& message) { OrvoToast::show(message, {.type = OrvoToastType::Error}); }

}  // namespace

ExportDialog::ExportDialog(ExportOpening opening, ExportServices services)
    : opening_(std::move(opening)),
      services_(services),
      video_(std::make_shared<SourceVideo>(opening_.editing->recordingId(), services.preferences)) {
  // Starts as the default so that reopen() can tell by comparison whether the user has typed
  // another name.
  fileName_ = defaultFileName();
  if (opening_.request) audio_.apply(*opening_.request);
  // Length, size and file name are computed from the audio settings and the history whenever they
  // are read, so a change in either is passed on as a change of this dialog.
  connect(&audio_, &CubitBase::stateChanged, this, &CubitBase::stateChanged);
  connect(&opening_.editing->session(), &EditSession::historyChanged, this, &CubitBase::stateChanged);
  listening_.push_back(
      opening_.editing->session().closing().listen([this](const EditScope&) { left_.cancel(); }));
  // Both statuses are listened to whatever type is chosen; visibleExport() decides at reading time
  // which of them counts.
  for (ExportStatus* each : std::initializer_list<ExportStatus*>{&services_.audio, &services_.timeline}) {
    listening_.push_back(each->progress.listen([this](double) { Q_EMIT progressChanged(); }));
    listening_.push_back(each->isExporting.listen([this](bool) { Q_EMIT progressChanged(); }));
    listening_.push_back(each->isPreparing.listen([this](bool) { Q_EMIT progressChanged(); }));
  }
}

void ExportDialog::reopen(ExportOpening opening) {
  // Has to be worked out before opening_ is replaced, because defaultFileName() reads it. A name
  // that is still the old default then follows the new opening, while a typed one stays.
  const bool isUntouched = fileName_ == defaultFileName();
  // The same request can come in again with a later opening. Comparing the nonce keeps it from
  // being applied twice and overwriting what the user has changed since.
  const bool isNewRequest =
      opening.request && (!opening_.request || opening.request->nonce != opening_.request->nonce);
  opening_ = std::move(opening);
  clip_ = clipOf(opening_);
  if (isUntouched) fileName_ = defaultFileName();
  // apply() runs only for a new request, and an unknown preset leaves the type alone. A clip
  // forces the type to audio, the only one setType() accepts for it.
  if ((isNewRequest && audio_.apply(*opening_.request)) || isClip()) type_ = ExportTypes::Audio;
  Q_EMIT stateChanged();
  Q_EMIT progressChanged();
}

void ExportDialog::close() {
  CubitBase::close();
  video_->close();
  // The callbacks capture this, so they are dropped on closing.
  listening_.clear();
  left_.cancel();
}

// ---- What the user reads and chooses

void ExportDialog::setType(ExportTypes::Value type) {
  if (isClip() && type != ExportTypes::Audio) return;
  type_ = type;
  Q_EMIT stateChanged();
  Q_EMIT progressChanged();
}

void ExportDialog::setFileName(const QString& name) {
  if (name != std::exchange(fileName_, name)) Q_EMIT stateChanged();
}

std::optional<quint64> ExportDialog::composition() const {
  // A commit named by the opening wins and stays put; otherwise this follows the current commit,
  // and is null when there is none.
  return opening_.commitId ? opening_.commitId : opening_.editing->state().history.currentCommitId;
}

std::optional<ExportDialog::Clip> ExportDialog::clipOf(const ExportOpening& opening) {
  if (!opening.clipRange) return std::nullopt;
  const auto at = [](quint64 milliseconds) { return Seconds(Milliseconds(qint64(milliseconds))); };
  // Keeps the transcript as it was at the opening along with the times, since in() needs both to
  // find where the same words are after later edits.
  return Clip{{at(opening.clipRange->startMs), at(opening.clipRange->endMs)},
              opening.editing->state().transcript};
}

std::optional<ExportRange> ExportDialog::Clip::in(const TranscriptSnapshot& now) const {
  const auto heard = now.timeNow(time, transcript);
  return heard ? std::optional(ExportRange::of(*heard)) : std::nullopt;
}

Milliseconds ExportDialog::duration() const {
  const TranscriptEditState& state = opening_.editing->state();
  // A clip that is no longer found is passed as a default range. As nullopt it would look like an
  // export without a clip.
  const auto clip = clip_ ? std::optional(clip_->in(state.transcript).value_or(ExportRange())) : std::nullopt;
  return resolveExportDuration(clip, opening_.commitId, state.history.compositions,
                               state.history.duration().count());
}

QString ExportDialog::length() const { return formatExportDuration(duration(), isClip()); }

QString ExportDialog::defaultFileName() const {
  return defaultExportFileName(
      resolveExportCompositionName(composition(), opening_.editing->state().history.compositions),
      opening_.title);
}

QString ExportDialog::baseName() const {
  const QString name = fileName_.trimmed();
  // A name of nothing but spaces counts as empty and gives the default.
  return name.isEmpty() ? defaultFileName() : name;
}

bool ExportDialog::hasProposals() const {
  const HistoryState& history = opening_.editing->state().history;
  // Pending edits matter only when the current commit is the one exported; for an older
  // composition this is false.
  return history.hasPendingEdits && composition() == history.currentCommitId;
}

QStringList ExportDialog::facts() const {
  if (type_ == ExportTypes::Timeline) return {QStringLiteral("OTIO Bundle")};
  if (type_ == ExportTypes::Transcript) return {subtitles_ ? QStringLiteral("SRT") : QStringLiteral("TXT")};
  const qint64 bytes = audio_.estimatedBytes(duration());
  // Drops the dot, so ".mp3" reads as "MP3". An estimate of zero or less is shown as "--".
  return {audio_.format().mid(1).toUpper(), length(),
          bytes > 0 ? ByteFormat::formatBytes(bytes) : QStringLiteral("--")};
}

const ExportStatus* ExportDialog::visibleExport() const {
  const ExportStatus* status = nullptr;
  if (type_ == ExportTypes::Audio) status = &services_.audio;
  if (type_ == ExportTypes::Timeline) status = &services_.timeline;
  // Null for a transcript, which has no status, and also when the export that is running is of the
  // other type: a running sound export doesn't show while the timeline is chosen.
  return status && status->isExporting.value() ? status : nullptr;
}

QString ExportDialog::progressLabel() const {
  const ExportStatus* running = visibleExport();
  if (!running) return {};
  const bool isAudio = type_ == ExportTypes::Audio;
  if (running->isPreparing.value())
    return isAudio ? QStringLiteral("Preparing export...") : QStringLiteral("Preparing export…");
  return isAudio ? QStringLiteral("Exporting") : QStringLiteral("Exporting timeline…");
}

double ExportDialog::progress() const {
  const ExportStatus* running = visibleExport();
  // NaN stands for no figure, both when nothing is running and while the export is being prepared.
  // NaN isn't equal even to itself, so test it with std::isnan.
  return running && !running->isPreparing.value() ? running->progress.value() : std::nan("");
}

// ---- Exporting

bool ExportDialog::isExporting() const {
  return services_.audio.isExporting.value() || services_.timeline.isExporting.value();
}

void ExportDialog::submitFromEnter() {
  // Stricter than run(), which still lets a transcript through during a sound or timeline export;
  // the Enter key starts nothing then.
  if (!isExporting()) submit();
}

Task<> ExportDialog::run() {
  const auto self = alive(this);
  // The guard that resets isSubmitting_ is made only after this line, so a second call that is
  // turned away here can't end the submission of the first.
  if (isClosed() || std::exchange(isSubmitting_, true)) co_return;
  Q_EMIT stateChanged();
  const auto done = qScopeGuard([this] {
    isSubmitting_ = false;
    Q_EMIT stateChanged();
  });
  if (duration().count() == 0)
    co_return tellFailure(QStringLiteral("There is nothing to export: everything is deleted"));
  const ExportTypes::Value type = type_;  // Another view may be chosen during the waits.
  // Comes before the isExporting() check because a transcript doesn't use either status and can be
  // saved while another export runs.
  if (type == ExportTypes::Transcript) co_return co_await exportTranscript();
  if (isExporting()) co_return;
  // Keeps the same edit through both waits, even if reopen() replaces opening_ in between.
  const auto editing = opening_.editing;
  co_await editing->effects().flushMixSettings(editing->scope());  // What was turned last is heard already.
  co_await editing->files().catchUp();
  if (isClosed()) co_return;
  if (type == ExportTypes::Audio) co_return co_await exportAudio();
  if (!video_->isChosen()) co_return tellFailure(QStringLiteral("Pick the original video file first"));
  co_await exportTimeline();
}

Task<> ExportDialog::exportAudio() {
  try {
    AudioExport wanted = audio_.wanted();
    // Fixed before the waits, so the export is of the composition that was current at submission
    // and not of one that came later.
    wanted.commitId = composition();
    const auto clip = clip_;
    const auto findClip = [&] { wanted.clipRange = clip->in(opening_.editing->state().transcript); };
    if (clip) findClip();
    const QString name = audioExportName(baseName(), wanted.format, isClip());
    co_await opening_.editing->saver().saveDraftsForExport();
    if (isClosed()) co_return;
    const auto path = co_await chooseExportFile(PickerDirectoryStore(services_.preferences),
                                                QStringLiteral("Export Audio"), name);
    if (!path) co_return;
    // The assistant may have gone on with the edit until the file had its name.
    if (clip && composition() == wanted.commitId) findClip();
    // If the composition has changed since, the first range is kept, as it was measured when
    // wanted.commitId was current: submitted at commit 7 with 8 current now, the range from 7 is
    // used. A null range can't be passed on, because it would no longer limit the export to the
    // clip.
    if (clip && !wanted.clipRange)
      co_return tellFailure(QStringLiteral("The selection is no longer part of the edit"));
    services_.audio.beginPreparing();
    left_.cancel();
    // Not waited for, so run() ends here and isSubmitting_ is cleared while the export goes on.
    // From then on isExporting() is what holds back another sound or timeline export.
    launch(services_.audio.runEngineExport(opening_.editing->exports().editor(), wanted, *path), "Export");
  } catch (const std::exception& error) {
    // The error may come before or after beginPreparing(), so the status is reset in either case.
    services_.audio.cancelExportUi();
    AppLogger::error(QStringLiteral("Error preparing export"), redactedEngineText(error));
    opening_.editing->session().services().analytics.exportFailed(QStringLiteral("prepare"),
                                                                  QStringLiteral("unknown"));
    tellExportFailed(QStringLiteral("Export failed"), error);
  }
}

Task<> ExportDialog::exportTimeline() {
  try {
    CutListExport wanted{.commitId = composition(), .baseName = timelineExportStem(baseName())};
    co_await opening_.editing->saver().saveDraftsForExport();
    co_await video_->settled();
    // The choice of video was checked in run(), but may have changed while it settled. Path and
    // frame rate are read only after that wait, so that they belong to the same video.
    if (isClosed() || !video_->isChosen()) co_return;
    wanted.videoPath = video_->state().path;
    wanted.frameRate = video_->state().frameRate;
    // Tested before the user is asked for a folder. The throw goes to the handler below, which
    // resets the status and shows the message.
    if (!co_await isReachable(wanted.videoPath)) throw std::runtime_error("The source video is gone");
    const auto folder = co_await chooseExportFolder(PickerDirectoryStore(services_.preferences),
                                                    QStringLiteral("Choose a folder for the timeline export"),
                                                    CutListExport::fileNames(wanted.baseName));
    if (!folder) co_return;
    wanted.folder = *folder;
    services_.timeline.beginPreparing();
    left_.cancel();
    launch(services_.timeline.runBundleExport(opening_.editing->exports().editor(), wanted), "Export");
  } catch (const std::exception& error) {
    services_.timeline.cancelExportUi();
    AppLogger::error(QStringLiteral("Error preparing cut list export"), redactedEngineText(error));
    tellExportFailed(QStringLiteral("Timeline export failed"), error);
  }
}

Task<> ExportDialog::exportTranscript() {
  const QString extension = subtitles_ ? QStringLiteral("srt") : QStringLiteral("txt");
  // What is shown now: another part or composition may be, once the file has its name.
  const auto commitId = composition();
  const auto clipRange = opening_.clipRange;
  const auto words = quint32(wordsOnScreen_);
  const bool isColored = speakerColors_;
  AnalyticsService& analytics = opening_.editing->session().services().analytics;
  try {
    const QString title =
        subtitles_ ? QStringLiteral("Save Subtitles As") : QStringLiteral("Save Transcription As");
    const auto path = co_await chooseExportFile(PickerDirectoryStore(services_.preferences), title,
                                                transcriptExportName(baseName(), extension));
    if (!path) co_return;
    co_await opening_.editing->saver().saveDraftsForExport();
    Speakers& speakers = opening_.editing->speakers();
    // Done before the export because exportSubtitles() is given colours but no names.
    co_await speakers.syncSpeakerDisplayNames(
        opening_.editing->scope(),
        co_await opening_.people.loadNamesForSpeakerIds(speakers.transcriptSpeakerIds()));
    // The map stays empty when colours aren't wanted, which also saves loading the audio segments.
    const auto colors = isColored ? co_await speakerColors() : QMap<QString, QString>();
    co_await opening_.editing->exports().editor().exportSubtitles(commitId, extension, *path, words, colors,
                                                                  clipRange);
    analytics.exportCompleted(clipRange.has_value(), extension);
    left_.cancel();
    OrvoToast::show(QStringLiteral("Export successful"),
                    {.type = OrvoToastType::Success,
                     .actionLabel = QStringLiteral("Open location"),
                     .onAction = [path = *path] { openExportLocation(path); }});
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Error exporting transcription"), redactedEngineText(error));
    analytics.exportFailed(QStringLiteral("render"), extension);
    tellExportFailed(QStringLiteral("Export failed"), error);
  }
}

/// The first colour of each speaker decides.
Task<QMap<QString, QString>> ExportDialog::speakerColors() const {
  QMap<QString, QString> colors;
  for (const AudioSegment& segment :
       co_await opening_.people.loadAudioSegments(opening_.editing->state().transcript))
    if (!segment.speakerId.isEmpty() && segment.speakerId != QLatin1String("Unknown") &&
        !colors.contains(segment.speakerId))
      colors.insert(segment.speakerId, segment.color.name().toUpper());
  co_return colors;
}
