/*
 * Runs one stay in the editor as a single coroutine. It claims the recording, stops what is
 * playing, builds the page's parts and the audio view around the recording's edit cubit, pushes
 * the page and waits there until it was left; then it takes the wiring down again. The assistant
 * outlives the stay, because it is kept at the recording and picked up by the next opening.
 * Reading the large views ahead of time is separate from this and leaves its components with the
 * QML engine.
 */
#include "app/views/editor/recording_editor.h"

#include "app/services/preferences/recently_opened_store.h"
#include "app/state/assistant/editor_assistant_cubit.h"
#include "app/state/editing/playback/transport.h"
#include "app/state/editor_page/editor_page_parts.h"
#include "app/views/editor/audio_view.h"
#include "app/views/shell/external_links.h"
#include "app/views/shell/updates/whats_new_dialog.h"
#include "app/views/shell/window/app_navigator.h"
#include "core/waiting/best_effort.h"
#include "ui_kit/views/overlay/create_view.h"

namespace {

void openHelp(EditorHelp help) {
  if (help == EditorHelp::UserGuide) ExternalLinks::openUserGuide();
  if (help == EditorHelp::SendFeedback) ExternalLinks::openFeedback();
  if (help == EditorHelp::WhatsNew) launch(WhatsNewDialog::show(), "telling what is new");
}

/// The conversation goes on from one opening of the editor to the next.
std::shared_ptr<EditorAssistantCubit> assistantOf(OpenRecording& recording, AccountHolders& account) {
  const auto former = std::dynamic_pointer_cast<EditorAssistantCubit>(recording.assistant());
  // The former assistant is good only for the very cubit that it edits through. Once the recording
  // has another one, a new assistant is made and takes its place at the recording.
  if (former && former->core().editing() == recording.editing()) return former;
  const AccountHolders::Window& window = account.window();
  const auto assistant = EditorAssistantCubit::create(
      recording.editing(), window.audioSettings,
      {.accessToken = [user = account.sharedAccount()] { return user->accessToken(); }});
  assistant->speakers().setSpeakerDependencies(
      {.session = window.session,
       .contacts = account.sharedContacts(),
       .openPerson = [home = QPointer(account.selection())](const Contact& contact) {
         // The conversation can outlive the selection. The QPointer is null by then, and the
         // request is dropped instead of reaching a destroyed object.
         if (home) home->openPerson(contact);
       }});
  recording.setAssistant(assistant);
  return assistant;
}

}  // namespace

void prepareEditor(QQmlEngine& engine) {
  // Large views. Another thread reads them; who opens one that isn't read yet waits for it.
  for (const auto& [module, type] :
       {std::pair("EditorViews", "EditorPage"), {"ExportViews", "ExportPopup"}}) {
    const QString name = QStringLiteral("prepared") + type;
    // The object name marks a view that is already being read or is ready, so a second call makes
    // no second component.
    if (!engine.findChild<QQmlComponent*>(name))
      (new QQmlComponent(&engine, viewFile(module, type), QQmlComponent::Asynchronous, &engine))
          ->setObjectName(name);
  }
}

Task<> openInEditor(std::shared_ptr<OpenRecording> recording, AccountHolders& account,
                    QString compositionId) {
  AppNavigator* navigator = AppNavigator::instance();
  if (!navigator) co_return;
  // Claimed before anything else is touched: when this gives nothing, the call ends without
  // pausing playback or changing the list of recently opened recordings.
  auto editor = recording->enterEditor();
  if (!editor) co_return;
  const auto editing = recording->editing();
  RecentlyOpenedStore::instance().push(editing->recordingId());
  if (editing->state().playback.isPlaying)
    launch(editing->transport().pausePlayback(editing->scope()), "pausing a composition");
  launch(account.multitrack()->pause(), "pausing a recording's tracks");

  const auto assistant = assistantOf(*recording, account);
  const auto parts =
      new EditorPageParts(ExportOpening::of(editing, account, recording->title()), account, assistant);
  QObject::connect(parts, &EditorPageParts::helpRequested, parts, openHelp);
  QObject::connect(recording.get(), &OpenRecording::titleChanged, parts, &EditorPageParts::setTitle);
  const auto audioView = new AudioView(editing, account, assistant, parts);
  audioView->setTitle(recording->title());
  QObject::connect(recording.get(), &OpenRecording::titleChanged, audioView, &AudioView::setTitle);
  QObject::connect(recording.get(), &OpenRecording::editorOutdated, navigator, &AppNavigator::popToFirst);
  co_await navigator->push(viewFile(QStringLiteral("EditorViews"), QStringLiteral("EditorPage")),
                           {{QStringLiteral("parts"), QVariant::fromValue(parts)},
                            {QStringLiteral("audioView"), QVariant::fromValue(audioView)},
                            {QStringLiteral("firstComposition"), compositionId}});
  editor.reset();  // It can be opened again at once.
  recording->disconnect(parts);
  recording->disconnect(audioView);
  // Both ends of this connection can outlive the page, so it wouldn't end by itself. Each
  // reopening would add one more, and `popToFirst` would run once for each of them.
  recording->disconnect(navigator);
  parts->deleteLater();  // Behind the view that is bound to it, which goes in the same way.

  assistant->connection().disconnectIfIdle();
  // The session may have been closed while the page was open, and then there is no playback left
  // to reset.
  if (!editing->session().isOpen()) co_return;
  // The cubit is a parameter and not a capture, since a coroutine keeps its parameters in its own
  // frame over every suspension, while captures live only as long as the lambda object.
  const auto atNormalSpeed = [](std::shared_ptr<TranscriptEditCubit> each) -> Task<> {
    co_await each->transport().playAtNormalSpeed(each->scope());
  };
  co_await bestEffort(atNormalSpeed(editing), QStringLiteral("Playback speed reset failed"));
}
