#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QPointer>
#include <QVariant>
#include <functional>
#include <vector>

#include "ui_kit/views/editor/model/strings/transcript_menu_strings.h"
#include "ui_kit/views/editor/model/text_actions.h"
#include "ui_kit/views/menus/action_item.h"
#include "ui_kit/views/selectable/multi_segment_selection_controller.h"
#include "ui_kit/views/toolbar/toolbar_items.h"

/// The menu actions that keys run too.
enum class TranscriptMenuAction { Correct, AdjustTiming, ChangeSpeaker, ExportSelection, Reset };

/// The toolbar above the selected words. It has more to offer for words of one segment than for a selection
/// that was dragged across several.
class SelectionMenus : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the transcript")
  Q_PROPERTY(bool shown READ isShown NOTIFY shownChanged)
  Q_PROPERTY(bool hasMore READ hasMore NOTIFY shownChanged)
  Q_PROPERTY(TranscriptMenuStrings strings READ strings NOTIFY shownChanged)
  /// The list of further entries is open.
  Q_PROPERTY(bool moreShown MEMBER isMoreShown_ NOTIFY moreShownChanged)
  /// Whether there is a panel for the volume of words.
  Q_PROPERTY(bool offersVolume MEMBER offersVolume_ NOTIFY shownChanged)
  /// While it is there, the volume panel takes the toolbar's place.
  Q_PROPERTY(QVariant volumeSpan READ volumeSpanValue NOTIFY volumeSpanChanged)

 public:
  struct Entry {
    QString icon;
    QString label;
    std::function<void()> run = {};
    OrvoShortcut shortcut = {};
    QString tooltip = {};
    bool enabled = true;
    std::optional<TranscriptMenuAction> action = {};
    /// Does nothing in a segment whose music hasn't been separated.
    bool refusedOverMusic = false;
  };
  struct Entries {
    std::vector<Entry> toolbar;
    std::vector<Entry> more;
  };

  explicit SelectionMenus(MultiSegmentSelectionController& selection) : selection_(selection) {}

  void setActions(TextActions* actions) { actions_ = actions; }
  void setStrings(TranscriptMenuStrings strings) { strings_ = std::move(strings); }
  const TranscriptMenuStrings& strings() const { return strings_; }
  void setTranscript(const ShownTranscript& transcript) { transcript_ = transcript; }

  /// Opens for the selection. A selection that cuts through music gets the notice about music in its place.
  void open();
  bool isShown() const { return isShown_; }
  /// Closes the menu; the selection stays.
  Q_INVOKABLE void dismissContextMenuKeepSelection();
  /// Closes it and clears the selection.
  void hideContextMenu();
  /// Runs the entry that has this action. False when there is none now.
  bool runMenuAction(TranscriptMenuAction action);

  Entries entries();

  // For the toolbar's view
  Q_INVOKABLE void fill(ToolbarItems* toolbar);
  Q_INVOKABLE void showMore(QQuickItem* beside);

 Q_SIGNALS:
  /// One of its entries was chosen, and runs next.
  void chosen();
  void shownChanged();
  void moreShownChanged();
  void volumeSpanChanged();
  /// The selected words are to be retyped.
  void correctionRequested();
  /// A pause's own counter is to open.
  void pauseAdjustRequested(int word);
  /// Somebody else spoke these words: the choice opens beside them.
  void speakerChangeRequested(WordRange words);
  /// The selection begins or ends with this word, within music that hasn't been separated.
  void musicCut(int word);

 private:
  bool hasMore() { return !entries().more.empty(); }
  QVariant volumeSpanValue() const;
  using Edit = Task<EditResult> (TextActions::*)(WordRange);

  Entries segmentEntries();
  Entries crossSegmentEntries();
  Entry deleteEntry();
  Entry copyEntry();
  Entry resetEntry();
  Entry correctEntry();
  void addVolume(std::vector<Entry>& entries);
  Entry exportEntry(const QString& label);
  void addPaste(std::vector<Entry>& entries);
  void addDiscard(std::vector<Entry>& entries);
  std::function<void()> choice(const Entry& entry);
  std::function<void()> thenHide(std::function<void()> run);
  /// Starts an edit of the selected words; the view around the text tells its result.
  std::function<void()> editThenHide(Edit edit, const char* what);
  void showVolume();
  std::vector<GroupId> pendingGroups() const;

  MultiSegmentSelectionController& selection_;
  TextActions* actions_ = nullptr;
  TranscriptMenuStrings strings_;
  ShownTranscript transcript_;
  std::optional<VolumeSpan> volumeSpan_;
  bool offersVolume_ = false;
  bool isShown_ = false;
  bool isMoreShown_ = false;
};
