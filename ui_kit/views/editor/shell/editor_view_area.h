#pragma once

#include "ui_kit/views/editor/model/page/editor_host.h"
#include "ui_kit/views/editor/model/page/editor_notices.h"
#include "ui_kit/views/editor/model/page/sync_source.h"
#include "ui_kit/views/editor/model/strings/keyboard_shortcuts_strings.h"
#include "ui_kit/views/editor/shell/commands/editor_commands.h"
#include "ui_kit/views/editor/shell/levels/level_targets.h"
#include "ui_kit/views/editor/shell/search/search_steps.h"
#include "ui_kit/views/editor/shell/start/editor_start.h"
#include "ui_kit/views/editor/shell/timeline/timeline_coupling.h"
#include "ui_kit/views/toasts/orvo_toast.h"

/// The editor of one recording: makes its parts, and gives the keys to them while the person works in it.
/// EditorView draws it. What it is given outlives it.
class EditorViewArea : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  // All are given before the view is made, and stay.
  Q_PROPERTY(EditorDocument* document MEMBER document_ NOTIFY inputsChanged REQUIRED)
  Q_PROPERTY(EditorCompositions* compositions MEMBER compositions_ NOTIFY inputsChanged REQUIRED)
  Q_PROPERTY(EditorNotices* notices MEMBER notices_ NOTIFY inputsChanged REQUIRED)
  Q_PROPERTY(SyncSource* sync MEMBER sync_ NOTIFY inputsChanged REQUIRED)
  Q_PROPERTY(EditorHost* host MEMBER host_ NOTIFY inputsChanged REQUIRED)
  Q_PROPERTY(TranscriptViewerDelegate* transcript MEMBER transcript_ NOTIFY inputsChanged REQUIRED)
  /// Also gives the levels.
  Q_PROPERTY(TimelineDelegate* timeline MEMBER timeline_ NOTIFY inputsChanged REQUIRED)
  /// The composition to begin with, by its id; empty for the one that was edited last.
  Q_PROPERTY(QString firstComposition MEMBER firstComposition_ NOTIFY inputsChanged)

  Q_PROPERTY(EditorStrings strings MEMBER strings_ NOTIFY stringsChanged)
  Q_PROPERTY(TranscriptMenuStrings menuStrings MEMBER menuStrings_ NOTIFY stringsChanged)
  Q_PROPERTY(KeyboardShortcutsStrings shortcutsStrings MEMBER shortcutsStrings_ NOTIFY stringsChanged)

  // Null until the view is complete.
  Q_PROPERTY(EditorStart* start READ start NOTIFY partsMade)
  /// The window's menu runs these too.
  Q_PROPERTY(EditorCommands* commands READ commands NOTIFY partsMade)
  Q_PROPERTY(SearchSteps* search READ search NOTIFY partsMade)
  Q_PROPERTY(LevelTargets* levels READ levels NOTIFY partsMade)
  Q_PROPERTY(OrvoAudioPlayerState* player READ player NOTIFY partsMade)
  Q_PROPERTY(EditorScrollSync* scrollSync READ scrollSync CONSTANT)
  Q_PROPERTY(double durationSeconds READ durationSeconds NOTIFY durationChanged)
  /// False after the recording couldn't be opened.
  Q_PROPERTY(bool hasEngine READ hasEngine NOTIFY durationChanged)
  /// The transcript's view while there is one.
  Q_PROPERTY(EditorTranscriptViewerArea* viewer READ viewer WRITE setViewer NOTIFY viewerChanged)
  /// The timeline's, too.
  Q_PROPERTY(VideoTimelineArea* lanes READ lanes WRITE setLanes NOTIFY viewerChanged)
  /// Keys belong to the editor while the focus is in here. It comes back when nobody else wants it.
  Q_PROPERTY(QQuickItem* region MEMBER region_ NOTIFY regionChanged)

 public:
  explicit EditorViewArea(QQuickItem* parent = nullptr) : QQuickItem(parent) {}
  ~EditorViewArea() override;

  EditorHost* host() const { return host_; }
  EditorStart* start() const { return start_.get(); }
  EditorCommands* commands() const { return commands_.get(); }
  SearchSteps* search() const { return search_.get(); }
  LevelTargets* levels() const { return levels_.get(); }
  OrvoAudioPlayerState* player() const { return player_.get(); }
  EditorScrollSync* scrollSync() { return &scrollSync_; }
  EditorTranscriptViewerArea* viewer() const { return viewer_; }
  void setViewer(EditorTranscriptViewerArea* viewer);
  VideoTimelineArea* lanes() const { return lanes_; }
  void setLanes(VideoTimelineArea* lanes);
  double durationSeconds() const { return timeline_ ? timeline_->duration().count() : 0; }
  bool hasEngine() const { return timeline_ && timeline_->engine(); }

  /// Stops playback, saves, and emits exited(). Once. Until then the window takes no input: it would be meant
  /// for what comes next.
  Q_INVOKABLE void leave();

  // For the views inside

  /// Offers the choice of who speaks in a segment, beside a view.
  Q_INVOKABLE void changeSpeaker(const TranscriptSegment& segment, QQuickItem* beside);
  Q_INVOKABLE void unlinkSpeaker(const QString& speakerId);
  Q_INVOKABLE void selectComposition(const QString& id);
  Q_INVOKABLE void renameComposition(const QString& id, const QString& name);
  Q_INVOKABLE void duplicateComposition(const QString& id);
  /// Asks first.
  Q_INVOKABLE void deleteComposition(const QString& id);

 Q_SIGNALS:
  void inputsChanged();
  void stringsChanged();
  void partsMade();
  void viewerChanged();
  void regionChanged();
  void durationChanged();
  /// A key can't do anything here: the application sounds the alert.
  void refused();
  /// Everything is saved: the page can go.
  void exited();

 protected:
  void componentComplete() override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;

 private:
  void enterWindow(QQuickWindow* window);
  void wantFocus();
  void takeFocusBack();
  /// The text has the focus, so that screen readers read there; the region does until there is one.
  void focusText();
  /// A slider or another control below the text that has the focus. Null when none has it. The waveform is
  /// none: keys mean what is marked there.
  QQuickItem* focusedControl() const;
  /// False when there is none to leave.
  bool leaveControl();
  /// For a key that a field, or a panel beside the text, left.
  bool useElsewhere(const QKeyEvent& key, bool typing);
  /// From a panel. False when the focus is there already.
  bool returnToText();
  Task<> saveAndLeave();
  Task<> askAndDelete(QString id);

  EditorDocument* document_ = nullptr;
  EditorCompositions* compositions_ = nullptr;
  EditorNotices* notices_ = nullptr;
  SyncSource* sync_ = nullptr;
  EditorHost* host_ = nullptr;
  TranscriptViewerDelegate* transcript_ = nullptr;
  TimelineDelegate* timeline_ = nullptr;
  QString firstComposition_;
  EditorStrings strings_;
  TranscriptMenuStrings menuStrings_;
  KeyboardShortcutsStrings shortcutsStrings_;

  EditorScrollSync scrollSync_;
  std::shared_ptr<OrvoAudioPlayerState> player_;
  std::unique_ptr<EditorStart> start_;
  std::unique_ptr<TimelineCoupling> coupling_;
  std::unique_ptr<EditorCommands> commands_;
  std::unique_ptr<SearchSteps> search_;
  std::unique_ptr<LevelTargets> levels_;
  QPointer<EditorTranscriptViewerArea> viewer_;
  QPointer<VideoTimelineArea> lanes_;
  QPointer<QQuickItem> region_;
  QPointer<QQuickWindow> entered_;
  KeyRouter::Registration keys_, leftKeys_;  ///< The others are those that a control left.
  QMetaObject::Connection presses_;
  bool isLeaving_ = false;
  /// While it saves.
  struct LastWait {
    std::shared_ptr<void> cover;
    Clock::Timer untilTold;
    std::optional<OrvoLoadingToast> notice;
  };
  std::optional<LastWait> lastWait_;
};
