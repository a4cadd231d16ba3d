#include "ui_kit/views/selectable/selection_menus.h"

#include <algorithm>

#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/editor/model/correct_validation.h"
#include "ui_kit/views/editor/model/transcript_utils.h"

namespace {

/// Starts an edit whose result the view around the text tells.
void start(Task<EditResult> edit, const char* what) {
  launch([](Task<EditResult> running) -> Task<> { co_await running; }(std::move(edit)), what);
}

}  // namespace

void SelectionMenus::open() {
  const WordRange words = selection_.selection();
  if (words.isEmpty() || !actions_ || correction_.isOpen()) return;
  if (TranscriptUtils::cutsMusic(transcript_, words)) {
    if (selection_.isCrossSegment()) selection_.clear();
    Q_EMIT musicCut(words.start);
    return;
  }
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
  if (!volumeSpan_) return hideContextMenu();
  Q_EMIT volumeSpanChanged();
}

std::vector<GroupId> SelectionMenus::pendingGroups() const {
  std::vector<GroupId> groups;
  for (const TextEdit& edit : TranscriptUtils::editsIn(transcript_, selection_.selection()))
    if (const auto* group = std::get_if<GroupId>(&edit.id);
        group && std::ranges::find(groups, *group) == groups.end())
      groups.push_back(*group);
  return groups;
}

Task<> SelectionMenus::deleteSelection() {
  if (isDeleting_ || !selection_.hasSelection()) co_return;
  isDeleting_ = true;
  const QPointer<SelectionMenus> self = this;
  const int interaction = selection_.interactionCount();
  const EditResult result = co_await actions_->deleteWords(selection_.selection());
  if (!self) co_return;
  isDeleting_ = false;
  // Whoever selects something else meanwhile keeps it.
  if (result == EditResult::Applied && interaction == selection_.interactionCount()) hideContextMenu();
}

SelectionMenus::Entry SelectionMenus::deleteEntry() {
  return {.icon = "trash",
          .label = strings_.deleteWords,
          .run = [this] { launch(deleteSelection(), "deleting words"); },
          .shortcut = "Delete"};
}

SelectionMenus::Entries SelectionMenus::entries() {
  if (!selection_.hasSelection() || !actions_) return {};
  return selection_.isCrossSegment() ? crossSegmentEntries() : segmentEntries();
}

SelectionMenus::Entries SelectionMenus::segmentEntries() {
  const WordRange words = selection_.selection();
  const bool isLocked = transcript_.segments()[transcript_.segmentOf(words.start)].isMusicLocked;
  int spoken = 0;
  int pauses = 0;
  transcript_.forEach(words, [&](const TranscriptWord& word, int) {
    if (!word.isPendingDelete) ++(word.isSilence ? pauses : spoken);
  });
  // What changes the sound is refused as long as its music hasn't been separated.
  const auto thenHide = [this](std::function<void()> run, bool isRefused = false) {
    return [this, run, isRefused] {
      if (!isRefused) run();
      hideContextMenu();
    };
  };

  Entries entries;
  if (spoken == 0 && pauses > 0) {
    entries.toolbar = {deleteEntry(),
                       {.icon = "filter_settings_sort",
                        .label = strings_.adjust,
                        .run = thenHide([this, words] { Q_EMIT pauseAdjustRequested(words.start); }),
                        .shortcut = "Ctrl+T",
                        .action = TranscriptMenuAction::AdjustTiming}};
    return entries;
  }

  auto& toolbar = entries.toolbar;
  toolbar.push_back({.icon = "edit",
                     .label = strings_.correct,
                     .run =
                         [this, words, isLocked] {
                           if (isLocked || !correction_.begin(transcript_, words)) return hideContextMenu();
                           correction_.isOpen() ? dismissContextMenuKeepSelection() : hideContextMenu();
                         },
                     .shortcut = "Ctrl+E",
                     .action = TranscriptMenuAction::Correct});
  toolbar.push_back(deleteEntry());
  toolbar.push_back({.icon = "volume_full", .label = strings_.volume, .run = [this, isLocked] {
                       isLocked ? hideContextMenu() : showVolume();
                     }});
  if (spoken == 1 && pauses == 0)
    toolbar.push_back({.icon = "filter_settings_sort",
                       .label = strings_.adjust,
                       .run = thenHide([this, words] { actions_->fixWordTiming(words); }),
                       .shortcut = "Ctrl+T",
                       .tooltip = strings_.adjustTooltip,
                       .action = TranscriptMenuAction::AdjustTiming});
  if (const auto groups = pendingGroups(); !groups.empty())
    toolbar.push_back({.icon = "close",
                       .label = groups.size() > 1 ? strings_.discardAll : strings_.discard,
                       .run = thenHide([this, groups] {
                         for (const GroupId group : groups) actions_->discardGroup(group);
                       })});

  auto& more = entries.more;
  const auto edit = [this, words, thenHide](Task<EditResult> (TextActions::*action)(WordRange),
                                            const char* what, bool isRefused = false) {
    return thenHide([this, words, action, what] { start((actions_->*action)(words), what); }, isRefused);
  };
  more.push_back({.icon = "copy",
                  .label = strings_.copy,
                  .run = edit(&TextActions::copyWords, "copying words"),
                  .shortcut = "Ctrl+C"});
  if (actions_->hasCopiedUnits() || actions_->hasClipboardText())
    more.push_back({.icon = "paste",
                    .label = strings_.paste,
                    .run = actions_->hasCopiedUnits()
                               ? edit(&TextActions::pasteAfter, "pasting words")
                               : edit(&TextActions::pasteViaSpeechAfter, "pasting spoken text")});
  more.push_back({.icon = "cut",
                  .label = strings_.cut,
                  .run = edit(&TextActions::cutWords, "cutting words", isLocked),
                  .shortcut = "Ctrl+X"});
  more.push_back({.icon = "plus",
                  .label = strings_.insertSilence,
                  .run = edit(&TextActions::insertSilence, "inserting silence", isLocked),
                  .shortcut = "Ctrl+Shift+I"});
  more.push_back({.icon = "user",
                  .label = strings_.changeSpeaker,
                  .run = thenHide([this, words] { Q_EMIT speakerChangeRequested(words); }, isLocked),
                  .shortcut = "Ctrl+Shift+K",
                  .action = TranscriptMenuAction::ChangeSpeaker});
  more.push_back({.icon = "share",
                  .label = strings_.exportSelectionTitle,
                  .run =
                      [this, words] {
                        actions_->exportClip(words);
                        dismissContextMenuKeepSelection();
                      },
                  .shortcut = "Ctrl+Shift+E",
                  .action = TranscriptMenuAction::ExportSelection});
  if (actions_->canReset())
    more.push_back({.icon = "undo",
                    .label = strings_.reset,
                    .run = edit(&TextActions::reset, "resetting words", isLocked),
                    .shortcut = "Ctrl+Shift+R",
                    .action = TranscriptMenuAction::Reset});
  return entries;
}

SelectionMenus::Entries SelectionMenus::crossSegmentEntries() {
  const WordRange words = selection_.selection();
  const bool isOneSegment = selection_.segment().has_value();
  const auto thenHide = [this](std::function<void()> run) {
    return [this, run] {
      run();
      hideContextMenu();
    };
  };
  const auto edit = [this, words, thenHide](Task<EditResult> (TextActions::*action)(WordRange),
                                            const char* what) {
    return thenHide([this, words, action, what] { start((actions_->*action)(words), what); });
  };

  Entries entries;
  auto& toolbar = entries.toolbar;
  if (actions_->canReset())
    toolbar.push_back({.icon = "undo",
                       .label = strings_.reset,
                       .run = edit(&TextActions::reset, "resetting words"),
                       .shortcut = "Ctrl+Shift+R",
                       .action = TranscriptMenuAction::Reset});
  toolbar.push_back({.icon = "copy",
                     .label = strings_.copy,
                     .run = edit(&TextActions::copyWords, "copying words"),
                     .shortcut = "Ctrl+C"});
  if (actions_->hasCopiedUnits()) {
    toolbar.push_back(
        {.icon = "paste", .label = strings_.paste, .run = edit(&TextActions::pasteAfter, "pasting words")});
  } else if (actions_->hasClipboardText()) {
    toolbar.push_back({.icon = "paste",
                       .label = strings_.paste,
                       .run = edit(&TextActions::pasteViaSpeechAfter, "pasting spoken text"),
                       .tooltip = strings_.pasteViaSpeech});
  }
  toolbar.push_back({.icon = "edit",
                     .label = strings_.correct,
                     .run =
                         [this, words] {
                           if (correction_.begin(transcript_, words) && correction_.isOpen())
                             dismissContextMenuKeepSelection();
                         },
                     .shortcut = "Ctrl+E",
                     .tooltip = isOneSegment ? QString() : strings_.correctSingleSegmentHint,
                     .enabled = isOneSegment &&
                                isWithinCorrectWordLimit(TranscriptUtils::correctionText(transcript_, words)),
                     .action = TranscriptMenuAction::Correct});
  toolbar.push_back(deleteEntry());
  if (const auto groups = pendingGroups(); !groups.empty())
    toolbar.push_back({.icon = "close",
                       .label = groups.size() > 1 ? strings_.discardAll : strings_.discard,
                       .run = thenHide([this, groups] {
                         for (const GroupId group : groups) actions_->discardGroup(group);
                       })});
  toolbar.push_back({.icon = "volume_full", .label = strings_.volume, .run = [this] { showVolume(); }});
  toolbar.push_back({.icon = "share",
                     .label = strings_.exportSelection,
                     .run =
                         [this, words] {
                           actions_->exportClip(words);
                           dismissContextMenuKeepSelection();
                         },
                     .shortcut = "Ctrl+Shift+E",
                     .action = TranscriptMenuAction::ExportSelection});
  return entries;
}

bool SelectionMenus::runMenuAction(TranscriptMenuAction action) {
  if (correction_.isOpen()) return false;
  const Entries all = entries();
  for (const auto* list : {&all.toolbar, &all.more})
    for (const Entry& entry : *list)
      if (entry.action == action) {
        if (entry.enabled) entry.run();
        return entry.enabled;
      }
  return false;
}

void SelectionMenus::fill(ToolbarItems* toolbar) {
  QList<PopoverToolbarItem*> items;
  for (const Entry& entry : entries().toolbar) {
    auto* item = new PopoverToolbarItem(toolbar);
    item->icon = entry.icon;
    item->label = entry.label;
    item->tooltip = entry.tooltip;
    item->keyBinding = OrvoShortcuts::of(entry.shortcut);
    item->enabled = entry.enabled;
    item->key = QStringLiteral("menu ") + entry.label;
    connect(item, &PopoverToolbarItem::triggered, this, entry.run, Qt::QueuedConnection);
    items << item;
  }
  toolbar->setItems(items);
}

void SelectionMenus::showMore(QQuickItem* beside) {
  std::vector<ActionItem> items;
  for (const Entry& entry : entries().more)
    items.push_back({.icon = entry.icon,
                     .label = entry.label,
                     .onTap = entry.run,
                     .shortcut = OrvoShortcuts::of(entry.shortcut)});
  UIHelpers::showActionMenu({std::move(items)}, beside);
}
