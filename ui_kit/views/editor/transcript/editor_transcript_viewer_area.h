#pragma once

#include <QVariantAnimation>

#include "ui_kit/views/editor/model/marking/editor_mark.h"
#include "ui_kit/views/editor/model/transcript_search.h"
#include "ui_kit/views/editor/transcript/annotations/annotation_review.h"
#include "ui_kit/views/editor/transcript/editing/key_commands.h"
#include "ui_kit/views/editor/transcript/imports/import_drag.h"
#include "ui_kit/views/editor/transcript/pauses/pause_sounds.h"
#include "ui_kit/views/editor/transcript/scrolling/playhead_follower.h"
#include "ui_kit/views/editor/transcript/scrolling/surface_scroll.h"
#include "ui_kit/views/editor/transcript/topics/topics_view.h"
#include "ui_kit/views/editor/transcript/transcript_columns.h"

/// A speaker as a segment's head shows them.
struct TranscriptSpeaker {
  Q_GADGET
  QML_VALUE_TYPE(transcriptSpeaker)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QColor color MEMBER color)
  /// Empty while nobody is linked to the speaker.
  Q_PROPERTY(QString contactId MEMBER contactId)

 public:
  QString name;
  QColor color;
  QString contactId;

  bool operator==(const TranscriptSpeaker&) const = default;
};

/// Puts the parts of the transcript together: each concern has an object of its own, and this tells them what
/// the others and the editing state do. `delegate`, `scrollSync` and `surface` are given once.
class EditorTranscriptViewerArea : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(TranscriptViewerDelegate* delegate MEMBER delegate_ NOTIFY inputsChanged REQUIRED)
  Q_PROPERTY(EditorScrollSync* scrollSync MEMBER sync_ NOTIFY inputsChanged REQUIRED)
  Q_PROPERTY(TranscriptSurface* surface MEMBER surface_ NOTIFY inputsChanged)
  Q_PROPERTY(EditorStrings strings MEMBER strings_ NOTIFY inputsChanged)
  Q_PROPERTY(TranscriptMenuStrings menuStrings MEMBER menuStrings_ NOTIFY inputsChanged)
  /// The editing state has its words.
  Q_PROPERTY(bool editorReady MEMBER editorReady_ NOTIFY inputsChanged)
  /// Shows what differs from the unedited recording.
  Q_PROPERTY(bool showChanges MEMBER showChanges_ NOTIFY inputsChanged)
  /// Names the recording in what is copied.
  Q_PROPERTY(QString copyLabel MEMBER copyLabel_ NOTIFY inputsChanged)
  /// What lies over the transcript's lower part.
  Q_PROPERTY(double bottomPadding MEMBER bottomPadding_ NOTIFY inputsChanged)
  Q_PROPERTY(double maxContentWidth MEMBER maxContentWidth_ NOTIFY columnsChanged)
  Q_PROPERTY(double horizontalPadding MEMBER horizontalPadding_ NOTIFY columnsChanged)
  Q_PROPERTY(QString searchQuery MEMBER searchQuery_ NOTIFY searchChanged)
  Q_PROPERTY(int activeSearchMatchIndex MEMBER activeSearchMatch_ NOTIFY searchChanged)

  Q_PROPERTY(TranscriptColumns columns READ columns NOTIFY columnsChanged)
  Q_PROPERTY(bool loading READ loading NOTIFY contentChanged)
  Q_PROPERTY(bool empty READ empty NOTIFY contentChanged)
  Q_PROPERTY(QString error READ error NOTIFY contentChanged)
  Q_PROPERTY(TopicsView* topics READ topics NOTIFY partsMade)
  Q_PROPERTY(AnnotationReview* annotations READ annotations NOTIFY partsMade)
  Q_PROPERTY(ImportDrag* imports READ imports NOTIFY partsMade)
  /// Where the reviewed annotation's marker stands in the window. Empty while it is out of sight.
  Q_PROPERTY(QRectF annotationPlace READ annotationPlace NOTIFY placesChanged)
  /// Where the pause whose counter is open stands in the window. Empty while it is out of sight.
  Q_PROPERTY(QRectF pausePlace READ pausePlace NOTIFY placesChanged)
  /// While the user has scrolled away from the playhead: -1 it is above, 1 it is below.
  Q_PROPERTY(int playheadDirection READ playheadDirection NOTIFY playheadDirectionChanged)
  /// Counts the changes of speakers: a view that reads speaker() reads this too.
  Q_PROPERTY(int speakersRevision MEMBER speakersRevision_ NOTIFY speakersChanged)

 public:
  explicit EditorTranscriptViewerArea(QQuickItem* parent = nullptr);
  ~EditorTranscriptViewerArea() override;

  // Inputs that no view gives
  void setAnnotations(std::vector<TranscriptUnitAnnotation> annotations);
  void setAnnotationTarget(const std::optional<TranscriptAnnotationTarget>& target);

  /// The commands of keys and menus.
  KeyCommands& keys() { return *keys_; }
  PlayheadFollower& playhead() { return *follower_; }
  /// What is shown: the shell's search looks through the same words.
  const ShownTranscript& transcript() const { return content_->shown(); }
  /// Where the search finds its text, in the order of the words.
  const std::vector<SearchHit>& searchHits() const { return hits_; }
  /// Marks where this text stands, and goes to one of the hits.
  void search(const QString& query, int activeMatch);
  /// For whoever hears `searched()`: another hit is the active one now. The view stays where it is.
  void setActiveSearchMatch(int index) { activeSearchMatch_ = index; }
  /// When the selected words are heard.
  Observable<std::optional<TimeRange>>& selectedTime() { return selectedTime_; }
  /// What is marked in the text: words, a caret, or nothing.
  EditorMark::Kind markKind() const;

  /// What has the keyboard's focus while one edits.
  QQuickItem* text() const { return surface_; }
  /// Lays out the text, which comes with `editorReady`. The window needn't wait for it.
  Task<> prepare() { return surface_->prepare(delegate_->transcript()); }
  bool loading() const { return !content_ || content_->isLoading(); }
  bool empty() const { return !content_ || content_->shown().wordCount() == 0; }
  QString error() const { return content_ ? content_->error() : QString(); }
  TopicsView* topics() const { return topicsView_.get(); }
  AnnotationReview* annotations() const { return review_.get(); }
  ImportDrag* imports() const { return imports_.get(); }
  QRectF annotationPlace() const;
  QRectF pausePlace() const;
  int playheadDirection() const;

  // For the views inside
  Q_INVOKABLE void retry() { content_->load(); }
  Q_INVOKABLE TranscriptSpeaker speaker(const QString& speakerId) const;
  Q_INVOKABLE void scrollTo(double contentY) {
    surface_->scrollTo(contentY, TranscriptSurface::ScrolledBy::User);
  }
  /// Another length for a pause: the first call gives its own in milliseconds, the second takes the new one;
  /// -1 leaves it.
  Q_INVOKABLE int adjustPause(int word);
  Q_INVOKABLE void resizeAdjustedPause(int milliseconds);
  Q_INVOKABLE void returnToPlayhead() { follower_->returnToPlayhead(); }
  Q_INVOKABLE void clearSelection() { keys_->clearSelection(); }
  /// An imported sound was clicked: the next key means it.
  Q_INVOKABLE void placeCaret(int import);
  Q_INVOKABLE void separateMusic(int word) { actions_->separateMusic(word); }

 Q_SIGNALS:
  /// Something else is marked in the text, or that is heard at another time.
  void markChanged();
  void inputsChanged();
  void columnsChanged();
  void searchChanged();
  /// The search has other hits.
  void searched();
  /// Edits have come to rest, and these are the topics now.
  void topicsTold(const std::vector<TranscriptTopic>& topics);
  void contentChanged();
  void partsMade();
  void placesChanged();
  void playheadDirectionChanged();
  void speakersChanged();
  /// Something else is done: what is open beside the text closes.
  void interactionBegan();
  void musicTooltipRequested(int word, const QPointF& place);

  // For the application
  /// Without words: who the segment's speaker is.
  void speakerChangeRequested(const TranscriptSegment& segment, UnitRange words, const QRectF& beside);
  void clipExportRequested(double start, double end);
  void annotationActivated(const TranscriptAnnotationTarget& target);
  void annotationReviewDismissed();
  /// A key can't do anything here: the application sounds the alert.
  void refused();

 protected:
  void componentComplete() override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;
  void geometryChange(const QRectF& now, const QRectF& before) override;

 private:
  TranscriptColumns columns() const;
  void makeParts();
  void connectDelegate();
  void connectSurface();
  void takeInputs();
  void showContent(std::optional<UndoRedoEventType> event);
  bool isSelecting() const;
  /// Shows what has waited until nobody was at work in the text.
  void showWhatWaited();
  void correctAgain();
  void showPlayhead();
  /// Marks the words that are being corrected.
  void showProcessing();
  void placeImport();
  void showUndone(const ShownTranscript::Difference& difference, UndoRedoEventType event);
  /// Whoever goes to another place, or looks for one, leaves what they correct, as with the wheel, and what
  /// was selected.
  void leavePlace();
  void showSearch(bool scrolls);
  void find();
  /// Shows words that nobody has just asked for.
  void revealByItself(WordRange words);
  void showSelectedGroup(std::optional<GroupId> group);
  void selectionChanged();
  /// Keys work where the playhead is seen, or nowhere: a caret that it has left ends.
  void endCaretElsewhere();
  void setAdjustedPause(std::optional<UnitId> pause);
  /// The pause whose counter is open. None once an edit has taken it away.
  std::optional<int> adjustedWord() const;
  void drawFrame();
  /// Whether any of these words can be seen. What happens to them then scrolls nothing: a hand may be on its
  /// way to their neighbours.
  bool isInSight(WordRange words) const;
  /// Brings a word's line to the middle.
  void reveal(int word, ScrollOwner by = ScrollOwner::Reveal);
  /// Brings the whole line at which the keys work into sight, also after the wheel.
  void revealForKeys(int word);

  TranscriptViewerDelegate* delegate_ = nullptr;
  EditorScrollSync* sync_ = nullptr;
  QPointer<TranscriptSurface> surface_;
  EditorStrings strings_;
  TranscriptMenuStrings menuStrings_;
  bool editorReady_ = false, showChanges_ = false;
  QString copyLabel_, searchQuery_;
  int activeSearchMatch_ = 0;
  double bottomPadding_ = 0, maxContentWidth_ = 960, horizontalPadding_ = 0;
  int speakersRevision_ = 0;
  std::vector<TranscriptUnitAnnotation> givenAnnotations_;
  std::optional<TranscriptAnnotationTarget> annotationTarget_;

  Clock& clock_;
  std::unique_ptr<SurfaceScroll> view_;
  std::unique_ptr<ScrollOwnership> scroll_;
  std::unique_ptr<PlayheadFollower> follower_;
  std::unique_ptr<AnnotationReview> review_;
  std::shared_ptr<TranscriptContent> content_;
  std::shared_ptr<TranscriptSpeakers> speakers_;
  std::shared_ptr<PauseSounds> pauseSounds_;
  std::shared_ptr<TranscriptClipboard> clipboard_;
  std::shared_ptr<TextCorrections> corrections_;
  std::shared_ptr<DeletionTrims> trims_;
  std::shared_ptr<SelectionActions> actions_;
  std::shared_ptr<KeyCommands> keys_;
  std::shared_ptr<Topics> topics_;
  std::unique_ptr<TopicsView> topicsView_;
  std::unique_ptr<ImportDrag> imports_;

  std::optional<TranscriptSearch> search_;
  std::optional<QString> hitsFor_;
  std::vector<SearchHit> hits_;
  Observable<std::optional<TimeRange>> selectedTime_;
  std::optional<std::pair<UnitId, UnitId>> failedWords_;  // Their correction opens again.
  std::optional<GroupId> waitingGroup_;  // Selected before its words were here, or while the text was held.
  bool importWaits_ = false;
  std::optional<UnitId> adjustedPause_;
  QVariantAnimation undoMark_;
  WordRange undone_;
  QMetaObject::Connection frames_;  // Of the window that it is in.
};
