/*
 * Keeps one multitrack preparation open in an engine session and in step with what the queue
 * stores. Opening or importing replaces the session; audio is attached track by track, and a
 * render reads what is still missing, reduces reverb, sets up the compressor and then mixes.
 * `session_`, `current_`, `attached_` and `tracks_` belong together and are cleared together by
 * endSession(). Since close() may run during any wait, methods check requireOpen() again after
 * waiting. They also hold shared_from_this() while they run, so the service must be owned by a
 * shared_ptr.
 */
#include "app/services/multitrack/preparation_service.h"

#include <QDir>
#include <QFileInfo>
#include <QScopeGuard>
#include <algorithm>

#include "app/attachments/multitrack/preparation_files.h"
#include "app/l10n/import_formats.h"
#include "app/models/record_stamps.h"
#include "app/services/engine/imports/import_source.h"
#include "app/services/engine/orvo_editor_service.h"
#include "app/services/multitrack/seeded_working_copy.h"
#include "app/services/storage/working_copies.h"
#include "bridge/wire/bridge_errors.h"
#include "core/files/file_clone.h"
#include "core/files/files.h"
#include "core/waiting/best_effort.h"
#include "core/waiting/failure.h"
#include "core/waiting/worker.h"

namespace {

// The refusal in validateFiles() spells this number out, so the two must change together.
constexpr qsizetype kMostTracks = 128;

std::runtime_error failure(const QString& text) { return std::runtime_error(text.toStdString()); }

// Lower case and without the dot: “Take.1.WAV” gives “wav”, a name without a suffix gives an empty
// string. The comparisons with format lists rely on that.
QString extensionOf(const QString& path) { return QFileInfo(path).suffix().toLower(); }

Task<MultitrackSession> createSession() {
  co_await OrvoEditorRuntime::instance().ensureInitialized();
  co_return co_await MultitrackSession::newInstance();
}

Task<std::optional<AudioMetadata>> probeFile(QString path) {
  co_await OrvoEditorRuntime::instance().ensureInitialized();
  co_return co_await OrvoEditorHandle::probeAudioMetadata(path);
}

}  // namespace

// An engine refusal brings its own message; other failures are put into words by textOf().
QString failureText(const std::exception_ptr& failure) {
  const auto refused = failureAs<EngineException>(failure);
  return refused ? refused->message : textOf(failure);
}

// The compressor's path is looked up when it is asked for, not when this is built.
PreparationService::Engine PreparationService::Engine::installed() {
  return {createSession, probeFile,
          [] { return OrvoEditorService::instance().resolveDravelorVstPluginPath(); }};
}

PreparationService::PreparationService(std::shared_ptr<MultitrackAttachmentQueue> queue,
                                       std::shared_ptr<WaveformCacheService> waveforms, Engine engine)
    : queue_(std::move(queue)), waveforms_(std::move(waveforms)), engine_(std::move(engine)) {}

// Called at the start of an operation and again after its waits: close() sets the flag first, so
// whatever resumes later stops here instead of touching an ended session.
void PreparationService::requireOpen() const {
  if (closed_) throw std::runtime_error("Preparation session ended");
}

void PreparationService::requirePreparation() const {
  requireOpen();
  if (!current_) throw std::runtime_error("No preparation is open");
}

// ---- Opening

Task<> PreparationService::endSession() {
  // The state is cleared before the first wait, so whoever runs meanwhile finds no preparation
  // open rather than half of one.
  isDraft_ = false;
  current_.reset();
  tracks_.clear();
  attached_.clear();
  isProcessingReady_ = false;
  // Taking the session out of the member makes a second call return at once, and the session is
  // disposed of once.
  MultitrackSession session = std::exchange(session_, {});
  if (!session) co_return;
  session.cancelDereverb();
  // Stopping is best effort, so that a failure here doesn't keep dispose() from being reached.
  co_await bestEffort(session.pause(), QStringLiteral("Could not stop the old preparation"));
  co_await bestEffort(session.stopWaveforms(), QStringLiteral("Could not let go of the tracks' waveforms"));
  session.dispose();
}

// Ends the old session before it makes the new one. `session_` is set only once the new session
// has its waveform cache, so a failure on the way leaves none.
Task<> PreparationService::startSession() {
  requireOpen();
  co_await endSession();
  MultitrackSession session = co_await engine_.newSession();
  // Until `session_` holds the new session, a throw or a close during the waits would leave it
  // without an owner; the guard disposes of it then.
  auto dispose = qScopeGuard([&] { session.dispose(); });
  requireOpen();
  co_await session.setWaveformCache(co_await waveforms_->handle());
  requireOpen();
  session_ = session;
  dispose.dismiss();
}

// Loads the stored project but attaches no audio: `attached_` is empty afterwards, and
// prepareAudio() reads the tracks when they are needed. The check for the files comes first, so a
// preparation that is still downloading doesn't cost the one that is open.
Task<> PreparationService::open(MultitrackPreparation preparation) {
  const auto self = shared_from_this();
  if (!co_await queue_->filesAvailable({preparation.project}))
    throw FileError("Preparation details are still downloading");
  co_await startSession();
  const QString file = queue_->file(preparation.project);
  const QByteArray project = co_await onWorker([file] { return readFile(file); });
  co_await session_.load(project);
  requireOpen();
  // A preparation linked to a recording must keep its timing, as the recording's edits depend on
  // it.
  if (preparation.recordingId) co_await session_.lockTiming();
  // Set last, so a load that fails leaves nothing that requirePreparation() would accept.
  current_ = preparation;
}

// Makes a draft with one track from a recording's audio. The audio is cloned or copied, a working
// copy is seeded from the recording's, and timing is locked from the start. Nothing goes into the
// store until saveDraft().
Task<MultitrackPreparation> PreparationService::openPodcast(QString audioPath, QString recordingId,
                                                            QString name) {
  const auto self = shared_from_this();
  co_await startSession();
  const PreparationSource source{newId(), name, extensionOf(audioPath), {}};
  // The failure is kept as a value because C++ allows no co_await inside a catch block, and the
  // clean-up has to wait for the queue. The same pattern comes back below.
  const auto problem = co_await failureOf([&]() -> Task<> {
    const QString copy = fileOf(nameOf(source)), working = fileOf(workingCopyOf(source));
    co_await onWorker([folder = QFileInfo(copy).path()] { QDir().mkpath(folder); });
    co_await cloneOrCopyFile(audioPath, copy);
    co_await seedWorkingCopy(audioPath, recordingId, workingCopiesIn(queue_->localStorage()->root()),
                             working);
    requireOpen();
    co_await session_.attachFile(source.id, source.name, copy, working);
    requireOpen();
    co_await session_.lockTiming();
  });
  if (problem) {
    co_await queue_->releaseSources({source});
    std::rethrow_exception(problem);
  }
  // The track is attached already, so prepareAudio() passes over it.
  attached_ << source.id;
  isDraft_ = true;
  current_ = MultitrackPreparation{.id = newId(),
                                   .title = name,
                                   .editedAt = storedNow(),
                                   .revisionId = newId(),
                                   .sources = {source},
                                   .recordingId = recordingId};
  co_return std::as_const(*current_);
}

// Tries the working copy first and fetches the source only if that fails. The id goes into
// `attached_` as the last step, so a track that failed or was cancelled halfway is tried again by
// the next prepareAudio().
Task<> PreparationService::attach(PreparationSource source, Cancellation cancellation) {
  if (!co_await attachWorkingCopy(source)) {
    cancellation.throwIfCancelled();
    const QString file = co_await queue_->sourceFile(source, cancellation);
    cancellation.throwIfCancelled();
    requireOpen();
    co_await session_.attachFile(source.id, source.name, file, fileOf(workingCopyOf(source)));
  }
  // The engine has its working copy now, so the source file needn't take up room any longer.
  co_await queue_->dropSourceFile(source);
  requireOpen();
  attached_ << source.id;
}

/// The engine reads a source only where it has no whole working copy of it. So a long track needs no room for
/// the source itself beside its stored pieces.
Task<bool> PreparationService::attachWorkingCopy(PreparationSource source) {
  const QString copy = fileOf(workingCopyOf(source)), mostlyMissing = fileOf(nameOf(source));
  // Only the file's existence is checked here; whether it is whole shows when the engine attaches
  // it.
  if (!co_await onWorker([copy] { return QFileInfo::exists(copy); })) co_return false;
  requireOpen();
  try {
    co_await session_.attachFile(source.id, source.name, mostlyMissing, copy);
    co_return true;
  } catch (const EngineException&) {  // It is damaged, and will be made again.
  }
  co_return false;
}

void PreparationService::stopAttaching() {
  if (session_) session_.cancelImport();
}

// Without a track id it asks about every source. An unknown id, or no open preparation, gives
// false.
bool PreparationService::needsAudio(const std::optional<QString>& trackId) const {
  return current_ && std::ranges::any_of(current_->sources, [&](const PreparationSource& source) {
           return !attached_.contains(source.id) && (!trackId || source.id == *trackId);
         });
}

// Attaches the sources that aren't attached yet, or just the one asked for. It returns false when
// cancelled and throws when a track fails; with nothing missing it returns true at once.
Task<bool> PreparationService::prepareAudio(std::optional<QString> trackId,
                                            std::function<void(QString)> progress) {
  const auto self = shared_from_this();
  requirePreparation();
  // Each call gets a fresh cancellation, so an earlier cancel doesn't stop this one.
  preparing_ = {};
  const Cancellation token = preparing_.token();
  const auto stopEngine = token.onCancel([this] { stopAttaching(); });
  // A copy, since closing during a wait resets `current_`.
  QList<PreparationSource> missing = current_->sources;
  missing.removeIf([&](const PreparationSource& source) {
    return attached_.contains(source.id) || (trackId && source.id != *trackId);
  });
  for (qsizetype i = 0; i < missing.size(); i++) {
    // Counts only what is missing: with 3 of 5 tracks attached, the first reads “track 1 of 2”.
    if (progress) progress(QStringLiteral("Reading track %1 of %2").arg(i + 1).arg(missing.size()));
    const auto failure = co_await failureOf(attach(missing[i], token));
    // Asked before the failure is looked at, because stopping the engine can make attach() fail,
    // and that is no error to report.
    if (token.isCancelled()) co_return false;
    if (failure) std::rethrow_exception(failure);
  }
  co_return true;
}

// Sets the compressor up once per session; endSession() clears the flag, so a new session is
// configured anew.
Task<> PreparationService::prepareProcessing() {
  const auto self = shared_from_this();
  requireOpen();
  if (isProcessingReady_) co_return;
  const auto compressor = engine_.compressor();
  if (!compressor)
    throw std::runtime_error("The bundled Dravelor is missing. Reinstall the app to use multitrack mixing.");
  co_await session_.configureDravelor(*compressor);
  requireOpen();
  isProcessingReady_ = true;
}

Task<> PreparationService::clear() {
  const auto self = shared_from_this();
  co_await endSession();
}

// The order matters. The closed flag comes first, so resumed operations stop; then running work is
// cancelled; then the mix has to settle, because it still uses the session that endSession()
// disposes of. A second call returns at once, without waiting for the first.
Task<> PreparationService::close() {
  const auto self = shared_from_this();
  if (std::exchange(closed_, true)) co_return;
  cancelPreparing();
  cancelRender();
  if (const MultitrackSession session = session_)
    co_await bestEffort(session.cancelAutoMix(), QStringLiteral("Could not stop the automatic mix"));
  co_await mixing_.settled();
  co_await endSession();
}

// ---- Importing

bool PreparationService::supported(const QString& path) {
  const QString extension = extensionOf(path);
  return extension == u"rf64" || ImportFormats::audioExtensions().contains(extension);
}

// Returns the text of the refusal, or nullopt if the files may be imported. Video is looked for
// first, so a choice with one video among 200 files is refused for the video and not for the
// number.
std::optional<QString> PreparationService::validateFiles(const QStringList& paths) {
  const auto isVideo = [](const QString& path) {
    return ImportFormats::videoExtensions().contains(extensionOf(path));
  };
  if (std::ranges::any_of(paths, isVideo))
    return QStringLiteral(
        "Import cancelled: video files must be imported on their own. Multitrack recordings accept audio "
        "files only.");
  if (paths.isEmpty()) return QStringLiteral("No individual audio tracks found");
  if (paths.size() > kMostTracks) return QStringLiteral("Choose up to 128 tracks");
  if (!std::ranges::all_of(paths, supported))
    return QStringLiteral("Choose WAV, RF64, MP3, M4A, AAC, FLAC or Vorbis OGG audio");
  return std::nullopt;
}

Task<> PreparationService::validateCodecs(QStringList paths) const {
  for (const QString& path : std::as_const(paths)) {
    co_await examineImport(path);
    std::optional<AudioMetadata> audio;
    // A probe that throws is logged and passes, as does one without a result: only a codec
    // reported as “unknown” refuses the file.
    try {
      audio = co_await engine_.probe(path);
    } catch (const std::exception& error) {
      AppLogger::warning(QStringLiteral("Audio probe failed"), error);
    }
    if (audio && audio->codec == u"unknown")
      throw failure(
          QStringLiteral("Could not import “%1”: its audio codec is not supported. Re-export it as WAV, "
                         "MP3, M4A, AAC, FLAC or Vorbis OGG.")
              .arg(QFileInfo(path).fileName()));
  }
}

// Files and codecs are checked before startSession(), so a refused choice leaves the open
// preparation as it was. A cancel by the caller goes through cancelImport() to this import's own
// token, which also stops the engine.
Task<> PreparationService::importFiles(QStringList paths, std::function<void(QString)> progress,
                                       Cancellation cancellation) {
  const auto self = shared_from_this();
  requireOpen();
  if (const auto refusal = validateFiles(paths)) throw failure(*refusal);
  import_ = {};
  const Cancellation token = import_.token();
  const auto byCaller = cancellation.onCancel([this] { cancelImport(); });
  const auto stopEngine = token.onCancel([this] { stopAttaching(); });
  co_await validateCodecs(paths);
  token.throwIfCancelled();
  co_await startSession();
  co_await queue_->whileImporting([=] { return self->importAll(paths, progress, token); });
}

Task<> PreparationService::importAll(QStringList paths, std::function<void(QString)> progress,
                                     Cancellation cancellation) {
  // Gathers each source once its track is in. It gets no revision here, and discardImport() tells
  // by that whether anything was stored.
  MultitrackPreparation made{.id = newId(), .title = QFileInfo(paths.first()).completeBaseName()};
  const auto problem = co_await failureOf([&]() -> Task<> {
    for (qsizetype i = 0; i < paths.size(); i++) {
      cancellation.throwIfCancelled();
      progress(QStringLiteral("Importing track %1 of %2").arg(i + 1).arg(paths.size()));
      made.sources << co_await importTrack(made.id, paths[i], cancellation);
    }
    const QByteArray project = co_await session_.saveBytes();
    cancellation.throwIfCancelled();
    current_ = co_await queue_->save(project, storedNow(), made);
    // A cancel that came during the save still undoes the import; by now `current_` holds the
    // stored preparation.
    cancellation.throwIfCancelled();
  });
  if (!problem) co_return;
  // With `current_` set the stored preparation is deleted, otherwise the files of `made` are
  // discarded. It is passed by value, as discardImport() resets `current_` at its start.
  co_await bestEffort(discardImport(current_.value_or(made)), QStringLiteral("Could not discard an import"));
  std::rethrow_exception(problem);
}

Task<PreparationSource> PreparationService::importTrack(QString preparationId, QString path,
                                                        Cancellation cancellation) {
  const QString name = QFileInfo(path).fileName();
  PreparationSource source;
  std::exception_ptr problem;
  try {
    source = co_await queue_->importSource(preparationId, path, {}, cancellation);
    co_await attach(source, cancellation);
    co_return source;
  } catch (...) {
    problem = std::current_exception();
  }
  // An empty id means that importSource() itself failed, so there is no source to release.
  if (!source.id.isEmpty()) co_await queue_->releaseSources({source});
  // A cancel or a close goes before the track's own failure, so it isn't reported as a file that
  // could not be imported.
  cancellation.throwIfCancelled();
  requireOpen();
  throw failure(QStringLiteral("Could not import “%1”: %2").arg(name, failureText(problem)));
}

Task<> PreparationService::discardImport(MultitrackPreparation unfinished) {
  co_await endSession();
  if (unfinished.revisionId.isEmpty())
    co_await queue_->discardFiles(unfinished.id, unfinished.sources);
  else
    co_await queue_->deletePreparation(unfinished);
}

// ---- Changing tracks

Task<PreparationSnapshot> PreparationService::snapshot() {
  const auto self = shared_from_this();
  requireOpen();
  const QString state = co_await session_.stateJson();
  PreparationSnapshot snapshot = co_await onWorker([state] { return PreparationSnapshot::fromJson(state); });
  // settingsOf() fills the gaps of a change from these, so a snapshot must be taken before the
  // first edit or preview.
  tracks_ = snapshot.tracks;
  co_return snapshot;
}

// Completes a partial change from the last snapshot: one that only sets `muted` goes to the engine
// with the track's present offset and points. With a linked recording a changed offset is ignored.
// The gain has no such fallback and is passed on as it came.
PreparationService::Settings PreparationService::settingsOf(const QString& trackId,
                                                            const TrackChange& change) const {
  const auto track = std::ranges::find(tracks_, trackId, &PreparationTrack::id);
  if (track == tracks_.end()) throw std::invalid_argument("There is no such track");
  return {.offset = current_->recordingId ? track->offset : change.offset.value_or(track->offset),
          .muted = change.muted.value_or(track->muted),
          .points = volumePointsJson(change.points.value_or(track->points)),
          .gain = change.gain};
}

// `tracks_` isn't changed here; the next snapshot() brings it up to date.
Task<> PreparationService::edit(QString trackId, TrackChange change) {
  const auto self = shared_from_this();
  requireOpen();
  const Settings settings = settingsOf(trackId, change);
  co_await session_.editTrack(trackId, settings.offset, settings.muted, settings.points, settings.gain);
}

Task<> PreparationService::preview(QString trackId, TrackChange change) {
  const auto self = shared_from_this();
  requireOpen();
  // A preview keeps the track's muting as it is, whatever the change says.
  change.muted.reset();
  const Settings settings = settingsOf(trackId, change);
  co_await session_.previewTrack(trackId, settings.offset, settings.muted, settings.points, settings.gain);
}

Task<> PreparationService::renameTrack(QString trackId, QString name) {
  const auto self = shared_from_this();
  requireOpen();
  co_await session_.renameTrack(trackId, name);
}

// Takes the track out of the session first and stores the rest after that. If storing fails, the
// session lacks a track that the store still has, so the stored preparation is opened again before
// the failure is passed on.
Task<> PreparationService::removeTrack(QString trackId) {
  const auto self = shared_from_this();
  requirePreparation();
  const auto found = std::ranges::find(current_->sources, trackId, &PreparationSource::id);
  if (found == current_->sources.end()) throw std::invalid_argument("There is no such track");
  // Copies are needed from here on: `found` points into `current_`, which storeWithout() replaces.
  const PreparationSource removed = *found;
  const MultitrackPreparation stored = *current_;
  co_await session_.removeTrack(trackId);
  const auto problem = co_await failureOf(storeWithout(removed));
  if (!problem) co_return;
  // What is open must be what is stored.
  co_await open(stored);
  std::rethrow_exception(problem);
}

Task<> PreparationService::storeWithout(PreparationSource removed) {
  MultitrackPreparation rest = *current_;
  rest.sources.removeOne(removed);
  current_ = co_await queue_->save(co_await session_.saveBytes(), storedNow(), rest);
  attached_.remove(removed.id);
  // Files that the saved preparation still uses are spared. The removal is stored by now, so a
  // failed deletion is only logged as best effort and doesn't bring the track back.
  QSet<QString> kept;
  for (const PreparationFile& file : current_->files()) kept << file.id;
  co_await bestEffort(queue_->discardFiles(current_->id, {removed}, kept),
                      QStringLiteral("Could not delete the files of a removed track"));
}

Task<> PreparationService::setDereverb(std::optional<QString> trackId, int level) {
  const auto self = shared_from_this();
  requireOpen();
  // Clamped before it is narrowed: 7 becomes 4 and -1 becomes 0, where a bare quint8 would turn -1
  // into 255.
  co_await session_.setTrackDereverb(trackId, quint8(std::clamp(level, 0, 4)));
}

Task<bool> PreparationService::renderDereverb() {
  const auto self = shared_from_this();
  requireOpen();
  co_return co_await session_.renderDereverb();
}

Task<bool> PreparationService::autoMix(std::function<bool()> isCancelled, bool muteInactive,
                                       bool dropShortReactions) {
  const auto self = shared_from_this();
  requireOpen();
  co_await session_.prepareAutoMix();
  // `isCancelled` is asked between the steps, not while one of them runs.
  if (isCancelled()) co_return false;
  co_await prepareAudio();
  requireOpen();
  if (isCancelled()) co_return false;
  co_return co_await session_.autoMix(muteInactive, dropShortReactions);
}

// ---- Storing

Task<> PreparationService::save(QString editedAt) {
  const auto self = shared_from_this();
  requirePreparation();
  const MultitrackPreparation changed = *current_;  // Closing, which may come meanwhile, forgets it.
  current_ = co_await queue_->save(co_await session_.saveBytes(), editedAt, changed);
}

Task<> PreparationService::saveDraft() {
  const auto self = shared_from_this();
  requireOpen();
  co_await queue_->whileImporting([self] { return self->storeDraft(); });
}

// Imports the draft's copied file as a proper source and saves the preparation. `current_` and
// `isDraft_` change only after the save, so a failure leaves the draft open, to be saved again or
// discarded.
Task<> PreparationService::storeDraft() {
  if (current_->sources.size() != 1) throw std::logic_error("A draft has one track");
  MultitrackPreparation draft = *current_;
  const PreparationSource seeded = draft.sources.first();
  const auto problem = co_await failureOf([&]() -> Task<> {
    // The source keeps its id, so the session's track and `attached_` still match it.
    draft.sources = {co_await queue_->importSource(draft.id, fileOf(nameOf(seeded)),
                                                   {.sourceId = seeded.id, .name = seeded.name})};
    current_ = co_await queue_->save(co_await session_.saveBytes(), storedNow(), draft);
    isDraft_ = false;
  });
  if (!problem) co_return co_await queue_->dropSourceFile(seeded);
  co_await bestEffort(queue_->discardFiles(draft.id, {}),
                      QStringLiteral("Could not discard a draft's files"));
  std::rethrow_exception(problem);
}

Task<> PreparationService::discardDraft() {
  const auto self = shared_from_this();
  if (!isDraft_) co_return;
  // Copied before endSession() forgets the preparation; the files are released only when the
  // session has let go of them.
  const QList<PreparationSource> sources = current_->sources;
  co_await endSession();
  co_await queue_->releaseSources(sources);
}

// Returns the path of a finished mix. Each stage needs the one before it: audio attached, reverb
// reduced, compressor configured, then the mix.
Task<QString> PreparationService::render() {
  const auto self = shared_from_this();
  requireOpen();
  render_ = {};
  const Cancellation token = render_.token();
  // Stops whichever stage is running. The callback can't wait, so the engine's cancel is launched
  // on its own.
  const auto stopEngine = token.onCancel([this] {
    cancelPreparing();
    if (!session_) return;
    session_.cancelDereverb();
    launch(session_.cancelRender(), "Cancelling the stereo mix");
  });
  const bool isRead = co_await prepareAudio();
  token.throwIfCancelled();
  // Reading can also be cancelled by cancelPreparing() alone, without this render's token.
  if (!isRead) throw Cancelled(QStringLiteral("The mix was cancelled"));
  if (!co_await renderDereverb()) throw std::runtime_error("Room reverb reduction was cancelled");
  requireOpen();
  co_await prepareProcessing();
  token.throwIfCancelled();
  // The fresh id gives each render a file of its own, so an earlier mix isn't overwritten.
  const QString output = fileOf(current_->id + u'.' + newId() + QStringLiteral(".mix.wav"));
  // Run through `mixing_` so that close() can wait for it, with its own copy of the session, as
  // the member may be emptied meanwhile.
  co_await mixing_.run([session = session_, output] { return session.render(output); });
  requireOpen();
  co_return output;
}

Task<> PreparationService::linkRecording(MultitrackPreparation preparation, QString recordingId) {
  const auto self = shared_from_this();
  requireOpen();
  const auto isOpen = [&] { return current_ && current_->id == preparation.id; };
  if (isOpen()) preparation = *current_;  // It may have been saved since.
  const MultitrackPreparation linked = co_await queue_->repository().linkRecording(preparation, recordingId);
  // Asked again after the wait: another preparation may be open by now, and its timing must not be
  // locked.
  if (!isOpen()) co_return;
  current_ = linked;
  co_await session_.lockTiming();
}

Task<> PreparationService::remove(MultitrackPreparation preparation) {
  const auto self = shared_from_this();
  requireOpen();
  // The session ends before the files it may be using are deleted.
  if (current_ && current_->id == preparation.id) co_await endSession();
  co_await queue_->deletePreparation(preparation);
}
