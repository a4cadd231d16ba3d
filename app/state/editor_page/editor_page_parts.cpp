/*
 * Puts together the parts of one editor page and ties them to the recording's editing state.
 * Construction builds the parts over one shared cubit, subscribes to loading, contacts and hosts,
 * and wakes what the editor needs: separated sound, waveforms and the speakers' names. Destruction
 * does the reverse and launches a task that pauses playback and cancels the waveforms. That task
 * holds the cubit itself, because the page is gone before it ends.
 */
#include "app/state/editor_page/editor_page_parts.h"

#include "app/l10n/app_localizations.h"
#include "app/repositories/people/recording_contact_repository.h"
#include "app/state/editing/playback/transport.h"
#include "app/state/editing/playback/waveforms.h"
#include "app/state/editing/sound/separation.h"
#include "core/waiting/best_effort.h"

// Works for a recording that is open and for one that still opens. In the second case the body
// returns early, and the listener in loaded_ asks for the speakers' names later. The callbacks
// capture this, so what they use, such as speakers_, has to be built before them.
EditorPageParts::EditorPageParts(const ExportOpening& exports, AccountHolders& account,
                                 std::shared_ptr<EditorAssistant> assistant)
    : editing_(exports.editing),
      assistant_(std::move(assistant)),
      speakers_(std::make_shared<PageSpeakers>(editing_, exports.people, account.sharedContacts())),
      document_(editing_),
      compositions_(editing_),
      notices_(editing_),
      sync_(editing_, {account.session()->db(), account.session()->getUserId().value_or(QString())}),
      host_(exports, speakers_, account.window()),
      transcript_(editing_, speakers_, account.telemetry()),
      timeline_(editing_, speakers_),
      soundTools_(editing_, timeline_),
      meter_(editing_),
      pendingEdits_(editing_),
      analysis_(editing_),
      loaded_(editing_->session().loaded().listen(
          [this](const EditScope&) { launch(speakers_->syncNames(), "naming the speakers"); })),
      people_(ContactRepository(account.session()->db())
                  .watchSpeakers(editing_->recordingId(), {},
                                 [this](const QHash<QString, Contact>&) { speakers_->linksChanged(); })),
      recordings_(*account.recordings()),
      hosts_(RecordingContactRepository(account.session()->db())
                 .watchHostIds(editing_->recordingId(), [this](QStringList ids) {
                   // The list is replaced before the signal goes out, so a binding that reads
                   // hostContactIds in answer gets the new hosts.
                   hostContactIds_ = std::move(ids);
                   Q_EMIT hostsChanged();
                 })) {
  document_.setTitle(exports.title);
  // The parts are members and not separate allocations, so a delete by the garbage collector of
  // the QML engine would corrupt memory. CppOwnership rules that out for this object and the ones
  // listed below.
  QJSEngine::setObjectOwnership(this, QJSEngine::CppOwnership);
  for (QObject* part : std::initializer_list<QObject*>{&document_, &compositions_, &notices_, &sync_, &host_,
                                                       &transcript_, &timeline_, &meter_, &pendingEdits_})
    QJSEngine::setObjectOwnership(part, QJSEngine::CppOwnership);
  connect(&editing_->session(), &EditSession::playbackChanged, this, &EditorPageParts::playingChanged);
  connect(&host_, &PageHost::helpRequested, this, &EditorPageParts::helpRequested);
  // Without an assistant nobody needs the marked time, and selection_ stays empty.
  if (assistant_)
    selection_ =
        timeline_.mark().listen([this] { assistant_->setCurrentSelection(timeline_.mark().time()); });
  const EditScope scope = editing_->scope();
  // A recording that still opens hears of it then.
  launch(editing_->separation().setStemFillPaused(scope, false), "preparing separated sound");
  // What follows needs an open session. An open one gets the names asked for here, as its loading
  // may be over already.
  if (!editing_->session().isOpen()) return;
  // The counterpart of cancelWaveforms in quiet(), for a recording that an earlier page has left.
  launch(editing_->waveforms().resumeWaveforms(scope), "bringing the waveforms back");
  launch(speakers_->syncNames(), "naming the speakers");
}

EditorPageParts::~EditorPageParts() {
  // The assistant is shared and may outlive the page, so it must not keep a selection that no
  // longer shows.
  if (assistant_) assistant_->setCurrentSelection({});
  if (editing_->session().isOpen()) launch(quiet(editing_), "leaving the editor");
}

void EditorPageParts::setTitle(const QString& title) {
  document_.setTitle(title);
  host_.setTitle(title);
}

void EditorPageParts::toggleHost(const QString& contactId) {
  launch(recordings_.toggleHost(contactId, editing_->recordingId()), "changing a host");
}

Task<> EditorPageParts::quiet(std::shared_ptr<TranscriptEditCubit> editing) {
  const EditScope scope = editing->scope();
  // The state says "not playing" before the first wait, without waiting for the pause. The
  // waveforms are cancelled once the pause has ended.
  editing->transport().updatePlayingState(false);
  co_await bestEffort(editing->transport().pausePlayback(scope),
                      QStringLiteral("Playback couldn't be stopped"));
  co_await bestEffort(editing->waveforms().cancelWaveforms(scope),
                      QStringLiteral("Waveforms couldn't be stopped"));
}

EditorStrings EditorPageParts::strings() {
  EditorStrings strings;
  strings.importAudio = QStringLiteral("Import Audio");
  strings.importBackgroundMusic = QStringLiteral("Import Background Music");
  strings.unknownSpeaker = QStringLiteral("Unknown");
  // Passing "%1" as the argument leaves a placeholder in the finished sentence, to be filled with
  // arg() afterwards.
  strings.deleteDescription = AppLocalizations::editorDeleteCompositionDescription(QStringLiteral("%1"));
  strings.monitorVolume = QStringLiteral("Monitor volume");
  strings.editorNotInitialised = QStringLiteral("Editor not initialised");
  return strings;
}

TranscriptMenuStrings EditorPageParts::menuStrings() {
  TranscriptMenuStrings strings;
  strings.insertSilence = QStringLiteral("Insert Silence");
  return strings;
}
