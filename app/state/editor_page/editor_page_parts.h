/*
 * Gathers what the editor's view needs into one QObject that QML can read but not create. The
 * parts are held by value and share one cubit, and the host, transcript and timeline also share
 * one PageSpeakers, so a change made through one part can be seen by the others. Playing and the
 * hosts are properties with a change signal; the others are constant, and their pointers hold for
 * as long as this object lives. Members are built from top to bottom and destroyed the other way
 * round, and several rely on that order.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/state/editor_page/page_analysis.h"
#include "app/state/editor_page/page_compositions.h"
#include "app/state/editor_page/page_document.h"
#include "app/state/editor_page/page_host.h"
#include "app/state/editor_page/page_meter.h"
#include "app/state/editor_page/page_notices.h"
#include "app/state/editor_page/page_pending_edits.h"
#include "app/state/editor_page/page_sync.h"
#include "app/state/editor_page/page_timeline.h"
#include "app/state/editor_page/page_transcript.h"
#include "app/state/open_recording/editor_assistant.h"
#include "app/state/sound_tools/sound_tools.h"
#include "ui_kit/views/editor/model/strings/editor_strings.h"
#include "ui_kit/views/editor/model/strings/transcript_menu_strings.h"

/// The editor of one recording, as its view sees it: a part for each thing that the view asks for. The
/// editing state is only borrowed. While this lives, the recording plays for the editor; then it is silent.
class EditorPageParts : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made when a recording is edited")
  Q_PROPERTY(EditorDocument* document READ document CONSTANT)
  Q_PROPERTY(EditorCompositions* compositions READ compositions CONSTANT)
  Q_PROPERTY(EditorNotices* notices READ notices CONSTANT)
  Q_PROPERTY(SyncSource* sync READ sync CONSTANT)
  Q_PROPERTY(EditorHost* host READ host CONSTANT)
  Q_PROPERTY(TranscriptViewerDelegate* transcript READ transcript CONSTANT)
  Q_PROPERTY(TimelineDelegate* timeline READ timeline CONSTANT)
  Q_PROPERTY(OutputMeterSource* meter READ meter CONSTANT)
  Q_PROPERTY(PagePendingEdits* pendingEdits READ pendingEdits CONSTANT)
  Q_PROPERTY(SoundTools* soundTools READ soundTools CONSTANT)
  /// Null while there is none.
  Q_PROPERTY(EditorAssistant* assistant READ assistant CONSTANT)
  Q_PROPERTY(EditorStrings strings READ strings CONSTANT)
  Q_PROPERTY(TranscriptMenuStrings menuStrings READ menuStrings CONSTANT)
  Q_PROPERTY(bool playing READ isPlaying NOTIFY playingChanged)
  /// Those who host this recording.
  Q_PROPERTY(QStringList hostContactIds READ hostContactIds NOTIFY hostsChanged)

 public:
  // The assistant may be null. The account's RecordingCubit is kept by reference and has to
  // outlive this object.
  EditorPageParts(const ExportOpening& exports, AccountHolders& account,
                  std::shared_ptr<EditorAssistant> assistant = {});
  ~EditorPageParts() override;

  void setTitle(const QString& title);

  // A reference to the member: whoever needs the cubit longer than the page must copy the pointer.
  const std::shared_ptr<TranscriptEditCubit>& editing() const { return editing_; }
  EditorDocument* document() { return &document_; }
  EditorCompositions* compositions() { return &compositions_; }
  EditorNotices* notices() { return &notices_; }
  SyncSource* sync() { return &sync_; }
  EditorHost* host() { return &host_; }
  TranscriptViewerDelegate* transcript() { return &transcript_; }
  TimelineDelegate* timeline() { return &timeline_; }
  OutputMeterSource* meter() { return &meter_; }
  PagePendingEdits* pendingEdits() { return &pendingEdits_; }
  SoundTools* soundTools() { return &soundTools_; }
  // A bare pointer for QML; assistant_ keeps the object alive as long as the page.
  EditorAssistant* assistant() const { return assistant_.get(); }
  static EditorStrings strings();
  static TranscriptMenuStrings menuStrings();
  // Read from the state at each call and not stored here, so playingChanged needs no value: a
  // binding simply reads again.
  bool isPlaying() const { return editing_->state().playback.isPlaying; }
  const QStringList& hostContactIds() const { return hostContactIds_; }
  /// Makes a guest a host, or a host a guest.
  Q_INVOKABLE void toggleHost(const QString& contactId);

 Q_SIGNALS:
  void playingChanged();
  void hostsChanged();
  void helpRequested(EditorHelps::Value help);

 private:
  // Static, with the pointer by value, because the destructor launches it: the coroutine may still
  // wait when the members are gone.
  static Task<> quiet(std::shared_ptr<TranscriptEditCubit> editing);

  // Stays ahead of the parts, since their constructors take it. The order here decides what is
  // built first, whatever the initializer list says.
  const std::shared_ptr<TranscriptEditCubit> editing_;
  const std::shared_ptr<EditorAssistant> assistant_;
  const std::shared_ptr<PageSpeakers> speakers_;
  PageDocument document_;
  PageCompositions compositions_;
  PageNotices notices_;
  PageSync sync_;
  PageHost host_;
  PageTranscript transcript_;
  PageTimeline timeline_;
  // Takes timeline_ in its constructor and so must stay below it.
  SoundTools soundTools_;
  PageMeter meter_;
  PagePendingEdits pendingEdits_;
  PageAnalysis analysis_;
  // Below speakers_ and timeline_, so the subscriptions are destroyed before what their callbacks
  // use.
  Subscription loaded_, selection_;
  WatchQuery people_;  ///< And whose the voices are.
  RecordingCubit& recordings_;
  // Above hosts_, whose callback writes to it: the list exists before the query starts and
  // outlasts it.
  QStringList hostContactIds_;
  WatchQuery hosts_;
};
