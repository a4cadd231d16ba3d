/*
 * Builds and runs the menu of the selected words. entries() makes the entries anew at each call
 * from the selection, the transcript and the actions; fill() and showMore() turn them into items
 * to click, and runMenuAction() finds one for a key. Apart from the pending groups to discard,
 * entries read the selection when they run, not when they are built, so those made by thenHide()
 * do their work first and clear the selection last. The transcript set here has to match the
 * selection, as word numbers are looked up in it.
 */
#include "ui_kit/views/selectable/selection_menus.h"

#include <algorithm>

#include "core/waiting/finish.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/editor/model/correct_validation.h"
#include "ui_kit/views/editor/model/keys/editor_keys.h"
#include "ui_kit/views/editor/model/transcript_utils.h"

void SelectionMenus::open() {
  const WordRange words = selection_.selection();
  if (words.isEmpty() || !actions_) return;
  if (const auto cut = TranscriptUtils::musicCutBy(transcript_, words)) {
    // A selection across segments ends here. One made inside a single segment stays selected,
    // though no menu opens for it.
    if (selection_.isCrossSegment()) selection_.clear();
    Q_EMIT musicCut(*cut);
    return;
  }
  // Only now it counts as made: the playhead and the timeline follow it. One over several segments was told
  // when its drag ended.
  if (!selection_.isCrossSegment()) Q_EMIT selection_.selectionChanged();
  // A volume panel left from the last selection would take the place of this toolbar.
  volumeSpan_.reset();
  isShown_ = true;
  Q_EMIT volumeSpanChanged();
  Q_EMIT shownChanged();
}

void SelectionMenus::dismissContextMenuKeepSelection() {
  if (!isShown_) return;
  isShown_ = false;
  Q_EMIT shownChanged();
}

void SelectionMenus::hideContextMenu() {
  dismissContextMenuKeepSelection();
  selection_.clear();
}

QVariant SelectionMenus::volumeSpanValue() const {
  if (!volumeSpan_) return {};
  const auto pair = [](TimeRange range) { return QVariantList{range.start.count(), range.end.count()}; };
  return QVariantMap{{"words", pair(volumeSpan_->words)}, {"preview", pair(volumeSpan_->preview)}};
}

void SelectionMenus::showVolume() {
  volumeSpan_ = actions_->volumeSpan(selection_.selection());
  // Words without a span get no panel: the menu closes and the selection ends.
  if (!volumeSpan_) return hideContextMenu();
  Q_EMIT volumeSpanChanged();
}

std::vector<GroupId> SelectionMenus::pendingGroups() const {
  std::vector<GroupId> groups;
  // Several edits in the selection can carry the same group. It is listed once, where it first
  // turns up, so that it is discarded once and addDiscard() counts groups, not edits.
  for (const TextEdit& edit : TranscriptUtils::editsIn(transcript_, selection_.selection()))
    if (const auto* group = std::get_if<GroupId>(&edit.id);
        group && std::ranges::find(groups, *group) == groups.end())
      groups.push_back(*group);
  return groups;
}

std::function<void()> SelectionMenus::choice(const Entry& entry) {
  // Copies run, because the entry it comes from can be gone by the time somebody chooses it.
  // chosen() goes out before the entry has changed anything.
  return [this, run = entry.run] {
    Q_EMIT chosen();
    run();
  };
}

std::function<void()> SelectionMenus::thenHide(std::function<void()> run) {
  return [this, run = std::move(run)] {
    if (selection_.hasSelection()) run();  // An open menu can outlive its words.
    // Has to come last: run() reads the selection, and this clears it.
    hideContextMenu();
  };
}

std::function<void()> SelectionMenus::editThenHide(Edit edit, const char* what) {
  // The words are handed over by value when the edit starts, so hiding the menu right after
  // doesn't take them from an edit that is still running.
  return thenHide([this, edit, what] { launch(finish((actions_->*edit)(selection_.selection())), what); });
}

SelectionMenus::Entry SelectionMenus::deleteEntry() {
  return {.icon = "trash",
          .label = strings_.deleteWords,
          // The menu goes with the words, and stays with those that nobody could delete.
          .run = [this] { launch(finish(actions_->deleteWords(selection_.selection())), "deleting words"); },
          .shortcut = EditorKeys::of(EditorCommand::Delete)};
}

SelectionMenus::Entry SelectionMenus::copyEntry() {
  return {.icon = "copy",
          .label = strings_.copy,
          .run = editThenHide(&TextActions::copyWords, "copying words"),
          .shortcut = EditorKeys::of(EditorCommand::Copy)};
}

SelectionMenus::Entry SelectionMenus::resetEntry() {
  return {.icon = "undo",
          .label = strings_.reset,
          .run = editThenHide(&TextActions::reset, "resetting words"),
          .shortcut = EditorKeys::of(EditorCommand::Reset),
          .action = TranscriptMenuAction::Reset,
          .refusedOverMusic = true};
}

SelectionMenus::Entry SelectionMenus::exportEntry(const QString& label) {
  return {.icon = "share",
          .label = label,
          .run =
              [this] {
                actions_->exportClip(selection_.selection());
                dismissContextMenuKeepSelection();
              },
          .shortcut = EditorKeys::of(EditorCommand::ExportSelection),
          .action = TranscriptMenuAction::ExportSelection};
}

SelectionMenus::Entry SelectionMenus::correctEntry() {
  return {.icon = "edit",
          .label = strings_.correct,
          .run = [this] { Q_EMIT correctionRequested(); },
          .shortcut = EditorKeys::of(EditorCommand::Correct),
          .action = TranscriptMenuAction::Correct,
          .refusedOverMusic = true};
}

void SelectionMenus::addPaste(std::vector<Entry>& entries) {
  // Copied units win over text on the clipboard, which is pasted as speech. With neither there is
  // no entry.
  if (actions_->hasCopiedUnits()) {
    entries.push_back({.icon = "paste",
                       .label = strings_.paste,
                       .run = editThenHide(&TextActions::pasteAfter, "pasting words")});
  } else if (actions_->hasClipboardText()) {
    entries.push_back({.icon = "paste",
                       .label = strings_.paste,
                       .run = editThenHide(&TextActions::pasteViaSpeechAfter, "pasting spoken text"),
                       .tooltip = strings_.pasteViaSpeech});
  }
}

void SelectionMenus::addVolume(std::vector<Entry>& entries) {
  if (offersVolume_)
    entries.push_back({.icon = "volume_full",
                       .label = strings_.volume,
                       .run = [this] { showVolume(); },
                       .refusedOverMusic = true});
}

void SelectionMenus::addDiscard(std::vector<Entry>& entries) {
  const std::vector<GroupId> groups = pendingGroups();
  if (groups.empty()) return;
  entries.push_back({.icon = "close",
                     .label = groups.size() > 1 ? strings_.discardAll : strings_.discard,
                     .run = thenHide([this, groups] {
                       for (const GroupId group : groups) actions_->discardGroup(group);
                     })});
}

SelectionMenus::Entries SelectionMenus::entries() {
  if (!selection_.hasSelection() || !actions_) return {};
  // The way of selecting decides here, not the extent: a selection made as a whole gets the list
  // for several segments even when it lies in one.
  return selection_.isCrossSegment() ? crossSegmentEntries() : segmentEntries();
}

SelectionMenus::Entries SelectionMenus::segmentEntries() {
  const WordRange words = selection_.selection();
  int spoken = 0;
  int pauses = 0;
  transcript_.forEach(words, [&](const TranscriptWord& word, int) {
    // Words that a pending edit deletes count as neither. Three spoken words, one of them pending
    // deletion, give spoken 2 and pauses 0.
    if (!word.isPendingDelete) ++(word.isSilence ? pauses : spoken);
  });
  Entries entries;
  auto& [toolbar, more] = entries;
  const Entry adjust = {.icon = "filter_settings_sort",
                        .label = strings_.adjust,
                        .shortcut = EditorKeys::of(EditorCommand::AdjustTiming),
                        .action = TranscriptMenuAction::AdjustTiming};
  // Two pauses alone give 0 and 2, and so a toolbar of two entries and an empty `more`, which
  // makes hasMore() false. With 0 and 0, when all the words are pending deletion, the full menu
  // follows.
  if (spoken == 0 && pauses > 0) {
    toolbar = {deleteEntry(), adjust};
    // The same action as for a single word below: its key opens the counter of the first selected
    // word here, and fixes the word's timing there.
    toolbar.back().run = thenHide([this] { Q_EMIT pauseAdjustRequested(selection_.selection().start); });
    return entries;
  }

  toolbar = {correctEntry(), deleteEntry()};
  addVolume(toolbar);
  if (spoken == 1 && pauses == 0) {
    toolbar.push_back(adjust);
    toolbar.back().tooltip = strings_.adjustTooltip;
    toolbar.back().run = thenHide([this] { actions_->fixWordTiming(selection_.selection()); });
  }
  addDiscard(toolbar);

  more = {copyEntry()};
  addPaste(more);
  more.push_back({.icon = "cut",
                  .label = strings_.cut,
                  .run = editThenHide(&TextActions::cutWords, "cutting words"),
                  .shortcut = EditorKeys::of(EditorCommand::Cut),
                  .refusedOverMusic = true});
  more.push_back({.icon = "plus",
                  .label = strings_.insertSilence,
                  .run = editThenHide(&TextActions::insertSilence, "inserting silence"),
                  .shortcut = EditorKeys::of(EditorCommand::InsertSilence),
                  .refusedOverMusic = true});
  more.push_back({.icon = "user",
                  .label = strings_.changeSpeaker,
                  .run = thenHide([this] { Q_EMIT speakerChangeRequested(selection_.selection()); }),
                  .shortcut = EditorKeys::of(EditorCommand::ChangeSpeaker),
                  .action = TranscriptMenuAction::ChangeSpeaker,
                  .refusedOverMusic = true});
  more.push_back(exportEntry(strings_.exportSelectionTitle));
  if (actions_->canReset()) more.push_back(resetEntry());

  // As long as its music hasn't been separated, a segment can only be read, copied and deleted.
  if (!transcript_.segments()[transcript_.segmentOf(words.start)].isMusicLocked) return entries;
  // The refused entries stay in place and enabled, but now only hide the menu and clear the
  // selection. runMenuAction() still returns true for them.
  for (auto* list : {&toolbar, &more})
    for (Entry& entry : *list)
      if (entry.refusedOverMusic) entry.run = [this] { hideContextMenu(); };
  return entries;
}

SelectionMenus::Entries SelectionMenus::crossSegmentEntries() {
  Entries entries;
  auto& toolbar = entries.toolbar;
  if (actions_->canReset()) toolbar.push_back(resetEntry());
  toolbar.push_back(copyEntry());
  addPaste(toolbar);
  const bool isOneSegment = selection_.segment().has_value();
  const QString text =
      isOneSegment ? TranscriptUtils::correctionText(transcript_, selection_.selection()) : QString();
  toolbar.push_back(correctEntry());
  // Needs both: words of two segments fail the first test, and a text over the limit in one
  // segment fails the second, without a hint.
  toolbar.back().enabled = isOneSegment && isWithinCorrectWordLimit(text);
  if (!isOneSegment) toolbar.back().tooltip = strings_.correctSingleSegmentHint;
  toolbar.push_back(deleteEntry());
  addDiscard(toolbar);
  addVolume(toolbar);
  toolbar.push_back(exportEntry(strings_.exportSelection));
  return entries;
}

bool SelectionMenus::runMenuAction(TranscriptMenuAction action) {
  if (!selection_.hasSelection() || !actions_) return false;
  // However the words were selected: those of one segment can do all that its menu offers.
  const Entries all = selection_.segment() ? segmentEntries() : crossSegmentEntries();
  for (const auto* list : {&all.toolbar, &all.more})
    for (const Entry& entry : *list)
      if (entry.action == action) {
        // An entry that is there but disabled ends the search with false, and nothing runs.
        if (entry.enabled) entry.run();
        return entry.enabled;
      }
  return false;
}

void SelectionMenus::fill(ToolbarItems* toolbar) {
  QList<PopoverToolbarItem*> items;
  for (const Entry& entry : entries().toolbar) {
    // The toolbar is the parent, so the item is deleted with it at the latest.
    auto* item = new PopoverToolbarItem(toolbar);
    item->icon = entry.icon;
    item->label = entry.label;
    item->tooltip = entry.tooltip;
    item->keyBinding = entry.shortcut;
    item->enabled = entry.enabled;
    item->key = QStringLiteral("menu ") + entry.label;
    // Queued, so the entry runs only after the item's click has been dealt with. Run at once, it
    // could hide the menu while the item is still emitting its signal.
    connect(item, &PopoverToolbarItem::triggered, this, choice(entry), Qt::QueuedConnection);
    items << item;
  }
  toolbar->setItems(items);
}

void SelectionMenus::showMore(QQuickItem* beside) {
  std::vector<ActionItem> items;
  for (const Entry& entry : entries().more)
    items.push_back(
        {.icon = entry.icon, .label = entry.label, .onTap = choice(entry), .shortcut = entry.shortcut});
  // Written as a property, because that also emits moreShownChanged(); assigning isMoreShown_
  // directly would leave the view with the old value.
  setProperty("moreShown", true);
  // The list can close after this object is gone, hence the guarded pointer.
  UIHelpers::showActionMenu({std::move(items)}, beside, [self = QPointer(this)] {
    if (self) self->setProperty("moreShown", false);
  });
}
