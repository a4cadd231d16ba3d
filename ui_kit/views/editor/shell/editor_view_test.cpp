#include "testing/result_of.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/editor/shell/testing/shown_editor.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

struct Editor : ShownEditor {
  /// On the waveform.
  QPoint atTime(double seconds) const {
    const auto& lanes = *editor->lanes();
    return lanes.mapToScene({lanes.geometry().xOf(Seconds(seconds)), lanes.mediaStrip().center().y()})
        .toPoint();
  }
};

}  // namespace

TEST_F(Editor, Pictures) {
  open();
  shoot("editor");
  view->key(Qt::Key_Slash, Qt::ControlModifier);
  shoot("editor-shortcuts");
}

TEST_F(Editor, KeysWorkOnTheTextUnlessOneTypes) {
  open();
  view->key(Qt::Key_A, Qt::ControlModifier);
  EXPECT_TRUE(editor->viewer()->selectedTime().value());
  document.undoable = true;
  view->click("openSearch");
  ASSERT_TRUE(view->waitFor([&] { return isTyping(&view->window()); }));
  view->type("th");
  view->key(Qt::Key_Backspace);
  EXPECT_EQ(transcript.text(), "ann: one two three bob: four five");
  EXPECT_EQ(editor->search()->query(), "t");
  // What the search gives up comes back to the text.
  view->key(Qt::Key_Escape);
  ASSERT_TRUE(
      view->waitFor([&] { return editor->property("region").value<QQuickItem*>()->hasActiveFocus(); }));
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(document.log.calls.contains("undo"));
}

TEST_F(Editor, InTheFullScreenItLeavesEscapeToTheWindowOnceNothingIsSelected) {
  open();
  int left = 0;
  const auto windowsOwn = WindowServices::of(&view->window()).keys->addLate([&](const QKeyEvent& key, bool) {
    left += key.type() == QEvent::KeyPress && key.key() == Qt::Key_Escape;
    return true;
  });
  const auto escape = [&] { view->key(Qt::Key_Escape); };
  escape();
  EXPECT_EQ(left, 0);
  view->window().showFullScreen();
  view->key(Qt::Key_A, Qt::ControlModifier);
  escape();
  EXPECT_EQ(left, 0) << "it ends the selection";
  escape();
  EXPECT_EQ(left, 1);
}

TEST_F(Editor, AControlThatHasTheFocusTakesItsOwnKeysAndNoneOfTheText) {
  open();
  document.undoable = true;
  view->key(Qt::Key_Tab);
  const QQuickItem* slider = view->window().activeFocusItem();
  ASSERT_TRUE(slider && slider != &surface()) << "a control takes the focus from the text";
  view->key(Qt::Key_A, Qt::ControlModifier);
  view->key(Qt::Key_Backspace);
  view->key(Qt::Key_Delete);
  view->type("x");
  EXPECT_EQ(transcript.text(), "ann: one two three bob: four five");
  EXPECT_EQ(view->window().activeFocusItem(), slider);
  EXPECT_FALSE(timeline.mark().time());
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(document.log.take().contains("undo"));

  // From a field that was reached by way of the controls one comes back to the text, too.
  view->key(Qt::Key_F, Qt::ControlModifier);
  ASSERT_TRUE(view->waitFor([&] { return isTyping(&view->window()); }));
  view->key(Qt::Key_Escape);
  EXPECT_TRUE(view->waitFor([&] { return view->window().activeFocusItem() == &surface(); }));
}

TEST_F(Editor, KeysReachItsTextAlsoWhileItComesUp) {
  transcript.show("ann: one two three");
  document.loading = true;
  document.hint = "Opening soon";
  load();
  EXPECT_TRUE(view->item("loadingHint")->isVisible());
  document.loading = false;
  document.hint.clear();
  Q_EMIT document.loadingChanged();
  view->key(Qt::Key_A, Qt::ControlModifier);
  view->type("so");
  ASSERT_TRUE(view->waitFor([&] { return editor->viewer(); }));
  view->type("on");
  EXPECT_TRUE(view->waitFor([&] { return surface().correction()->text() == "soon"; }));
}

TEST_F(Editor, ComposedLettersReachItsTextWithoutAClick) {
  open();
  EXPECT_TRUE(view->waitFor([&] { return QGuiApplication::focusObject() == &surface(); }));
}

TEST_F(Editor, WhatIsTypedBehindTheKeyOfTheSearchIsSearched) {
  open();
  view->key(Qt::Key_A, Qt::ControlModifier);
  view->key(Qt::Key_F, Qt::ControlModifier);
  view->type("two");
  EXPECT_EQ(editor->search()->query(), "two");
  // Also when it is open already: in place of the old text.
  view->click(view->middle("viewer"));
  ASSERT_TRUE(view->waitFor([&] { return !isTyping(&view->window()); }));
  view->key(Qt::Key_F, Qt::ControlModifier);
  view->type("four");
  EXPECT_EQ(editor->search()->query(), "four");
  EXPECT_EQ(transcript.text(), "ann: one two three bob: four five");
}

TEST_F(Editor, ARangeOfTheTimelineTakesTheWordsPlaceAndIsDeletedFirst) {
  open();
  view->key(Qt::Key_A, Qt::ControlModifier);
  timeline.setMark(EditorMark::Kind::Range, TimeRange{Seconds(10), Seconds(20)});
  EXPECT_FALSE(editor->viewer()->selectedTime().value());
  EXPECT_EQ(timeline.mark().range(), (TimeRange{Seconds(10), Seconds(20)}));
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(timeline.log.calls.contains("cutTimeRange 10-20"));
  EXPECT_EQ(timeline.mark().kind(), EditorMark::Kind::Nothing);
  view->key(Qt::Key_A, Qt::ControlModifier);
  view->key(Qt::Key_Left);  // A caret.
  timeline.setMark(EditorMark::Kind::Range, TimeRange{Seconds(10), Seconds(20)});
  view->key(Qt::Key_Delete);
  EXPECT_EQ(transcript.text(), "ann: one two three bob: four five");
}

TEST_F(Editor, KeysMeanWhatWasMarkedLast) {
  open();
  const QString all = transcript.text();
  const auto cuts = [&] {
    QStringList calls = timeline.log.take();
    calls.removeIf([](const QString& call) { return !call.startsWith("cut"); });
    return calls;
  };
  // A click on a word, or on an edit, ends the range below.
  view->drag(atTime(10), atTime(20));
  ASSERT_TRUE(timeline.mark().range());
  view->click(at(1));
  EXPECT_EQ(timeline.mark().kind(), EditorMark::Kind::Caret);
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(view->waitFor([&] { return transcript.text() == "ann: one three bob: four five"; }));
  EXPECT_EQ(cuts(), QStringList());

  // So does Escape, wherever the hand has left the keys.
  transcript.show("ann: one two three bob: four five");
  view->drag(atTime(10), atTime(20));
  ASSERT_TRUE(timeline.mark().range());
  view->key(Qt::Key_Escape);
  view->key(Qt::Key_Delete);
  EXPECT_EQ(cuts(), QStringList());

  // And the range ends the caret: Ctrl+C copies the words that it holds, Ctrl+X takes them.
  transcript.show("ann: one two three bob: four five");
  view->click(at(4));
  transcript.log.take();
  timeline.shown = transcript.shown;
  Q_EMIT timeline.dataChanged();
  timeline.setMark(EditorMark::Kind::Range, TimeRange{Seconds(0.35), Seconds(0.95)});
  view->key(Qt::Key_C, Qt::ControlModifier);
  EXPECT_EQ(transcript.log.take().filter("copy").value(0).section(' ', 0, 1), "copyUnitsForStateRange 1-2");
  view->key(Qt::Key_I, Qt::ControlModifier | Qt::ShiftModifier);
  EXPECT_EQ(transcript.log.take().filter("insert"), QStringList("insertSilence 2"));
  view->key(Qt::Key_X, Qt::ControlModifier);
  EXPECT_TRUE(view->waitFor([&] { return transcript.text() == "ann: one bob: four five"; }));
  EXPECT_FALSE(timeline.mark().range());
}

TEST_F(Editor, NoticesLeaveTheTimelineFree) {
  open();
  OrvoToast::show("Export successful!", {.type = OrvoToastType::Success});
  ASSERT_TRUE(view->waitUntilInSight("toastText"));
  const QQuickItem* notice = view->item("toastText");
  const VideoTimelineArea& lanes = *editor->lanes();
  EXPECT_LT(notice->mapToScene({0, notice->height() + 16}).y(), lanes.mapToScene({}).y());
}

TEST_F(Editor, DeleteMeansTheMusicWhoseMenuIsOpen) {
  timeline.clips.background = {{"tune", {Seconds(10), Seconds(30)}, {Seconds(0), Seconds(20)}}};
  timeline.clips.separated = {{"own", {Seconds(10), Seconds(30)}}};
  open();
  const auto deletes = [&](TimelineLane lane) {
    view->doubleClick(at(1));
    const auto& lanes = *editor->lanes();
    const auto band = lanes.geometry().band(lane);
    const QPointF clip(lanes.geometry().xOf(Seconds(20)), band.top + band.height / 2);
    view->click(lanes.mapToScene(clip).toPoint());
    for (int i = 0; i < 3; i++) view->key(Qt::Key_Delete);  // It is held a little.
    EXPECT_EQ(transcript.log.take().filter("delete"), QStringList());
    return timeline.log.take().filter("delete").join(' ');
  };
  EXPECT_EQ(deletes(TimelineLane::BackgroundMusic), "deleteBackgroundClip tune");
  // The recording's own stays, and one hears why.
  EXPECT_EQ(deletes(TimelineLane::Music), "");
  EXPECT_EQ(OrvoToast::instance().rowCount(), 1);
}

TEST_F(Editor, ARangeStaysOnItsSoundAndGoesWithIt) {
  open();
  QList<TranscriptUnitRecord> words;
  for (quint64 id = 1; id <= 6; id++)
    words << TranscriptUnitRecord{.id = id, .text = "w", .durationMs = 10'000};
  quint64 version = 1;
  const auto show = [&](const QList<TranscriptUnitRecord>& edited) {
    timeline.shown = makeTranscript(edited, ++version);
    Q_EMIT timeline.dataChanged();
  };
  show(words);
  view->drag(atTime(33), atTime(36));
  const auto start = [&] { return timeline.mark().range().value_or(TimeRange()).start.count(); };
  ASSERT_NEAR(start(), 33, 0.1);
  show(words.sliced(1));  // An edit before it, and the way back.
  EXPECT_NEAR(start(), 23, 0.1);
  show(words);
  EXPECT_NEAR(start(), 33, 0.1);
  words.removeAt(3);
  show(words);
  view->key(Qt::Key_Delete);
  EXPECT_EQ(timeline.log.take().filter("cut"), QStringList());
}

TEST_F(Editor, ARangeThatNobodyCanSeeIsNotMarked) {
  open();
  view->drag(atTime(10), atTime(20));
  ASSERT_TRUE(timeline.mark().range());
  host.expanded = false;
  Q_EMIT host.timelineExpandedChanged();
  EXPECT_TRUE(view->waitFor([&] { return !timeline.mark().range(); }));
}

TEST_F(Editor, OpensWithRoomForAllLanes) {
  timeline.noise = true;
  timeline.holdsContacts.emplace();  // As in an account's database, they come later.
  open();
  EXPECT_TRUE(view->waitFor([&] { return editor->lanes()->height() == 146 + 32 + 16; }));
  timeline.holdsContacts->set();
}

TEST_F(Editor, KeysComeBackWithAnyClickOutsideOfAText) {
  open();
  QQmlComponent file(view->window().engine());
  file.setData(R"(
    import QtQuick
    import Orvo.EditorFrame
    Item {
      property Component tools: EditorTabs {
        initialTabId: "answers"
        EditorTab {
          tabId: "answers"; label: "Answers"; stretches: true
          Column {
            ListView {
              width: 200; height: 100; model: 1
              delegate: TextEdit { objectName: "answer"; readOnly: true; selectByMouse: true; text: "It is done." }
            }
            TextEdit { objectName: "question"; width: 200; height: 30 }
          }
        }
      }
    })",
               QUrl("qrc:/inline.qml"));
  const std::unique_ptr<QObject> holder(file.create());
  editor->setProperty("tabs", holder->property("tools"));
  document.undoable = true;
  const auto undoes = [&] {
    document.log.take();
    view->key(Qt::Key_Z, Qt::ControlModifier);
    return document.log.take().contains("undo");
  };
  view->click("answer");
  EXPECT_FALSE(undoes()) << "keys belong to the text";
  view->click(atTime(30));
  EXPECT_TRUE(view->waitFor(undoes));
  view->click("answer");
  view->click("editor_tab_answers");  // Beside the text.
  EXPECT_TRUE(view->waitFor(undoes));
  // Only the search is asked for from anywhere.
  view->click("question");
  EXPECT_FALSE(undoes());
  view->key(Qt::Key_F, Qt::ControlModifier);
  view->type("two");
  EXPECT_EQ(editor->search()->query(), "two");
  EXPECT_EQ(view->item("question")->property("text"), "");
  editor->setProperty("tabs", QVariant::fromValue<QQmlComponent*>(nullptr));
  EXPECT_TRUE(view->waitFor([&] { return !view->find("answer"); }));
}

TEST_F(Editor, AnotherCompositionLeavesItsViewsAsTheyAre) {
  compositions.all << EditorComposition{"7", "Teaser"};
  open();
  const QPointer viewer(editor->viewer());
  const QPointer lanes(editor->lanes());
  view->key(Qt::Key_A, Qt::ControlModifier);
  document.loading = true;
  Q_EMIT document.loadingChanged();
  compositions.active = "7";
  Q_EMIT compositions.activeChanged();
  document.loading = false;
  Q_EMIT document.loadingChanged();
  EXPECT_EQ(editor->viewer(), viewer);
  EXPECT_EQ(editor->lanes(), lanes);
  EXPECT_TRUE(viewer && viewer->selectedTime().value());
}

TEST_F(Editor, ALevelGoesWithItsComposition) {
  compositions.all << EditorComposition{"7", "Teaser"};
  open();
  ASSERT_FALSE(editor->lanes()->boxes().empty());
  const QPointF ann = editor->lanes()->boxes().front().place.center();
  view->click(editor->lanes()->mapToScene(ann).toPoint());
  view->click("Adjust");
  const QPoint handle = view->middle("handle");
  timeline.log.take();
  view->press(handle);
  view->hover(handle + QPoint(20, 0));
  Q_EMIT compositions.activeChanged();  // Any of them got another length.
  EXPECT_EQ(timeline.log.take().join(' ').left(16), "previewLevel ann");
  compositions.active = "7";
  Q_EMIT compositions.activeChanged();
  view->release(handle + QPoint(30, 0));
  EXPECT_TRUE(view->waitFor([&] { return !view->find("speakerGain"); }));
  EXPECT_EQ(timeline.log.take(), QStringList());
}

TEST_F(Editor, BuildsItsTextWhenTheChosenCompositionIsThere) {
  compositions.all << EditorComposition{"7", "Teaser"};
  compositions.log.hold.emplace();
  load({1300, 768}, "7");
  EXPECT_EQ(compositions.log.take(), QStringList("select 7"));
  // The one that was edited last goes, the other one comes.
  for (const bool loads : {true, false}) {
    document.loading = loads;
    Q_EMIT document.loadingChanged();
  }
  view->window().grabWindow();
  EXPECT_FALSE(editor->viewer());
  std::exchange(compositions.log.hold, std::nullopt)->set();
  EXPECT_TRUE(view->waitFor([&] { return editor->viewer(); }));
  EXPECT_EQ(compositions.log.take(), QStringList());
}

TEST_F(Editor, TheNextHitIsTheFirstOneBehindTheLastThatWasShown) {
  open();
  transcript.show("ann: so one so two so three so four");
  view->click("openSearch");
  ASSERT_TRUE(view->waitFor([&] { return isTyping(&view->window()); }));
  view->type("so");
  const auto word = [&] { return editor->viewer()->searchHits()[size_t(editor->search()->current())].word; };
  ASSERT_EQ(editor->search()->count(), 4);
  editor->search()->next();
  EXPECT_EQ(word(), 2);
  resultOf(transcript.deleteAtIndices({2, 3}, {}));  // "one two so three": the next one stands at 3 now.
  editor->search()->next();
  EXPECT_EQ(word(), 3);
  resultOf(transcript.deleteAtIndices({0, 1}, {}));
  EXPECT_EQ(word(), 2) << "an edit elsewhere changes nothing";
  editor->search()->next();
  EXPECT_EQ(word(), 4);
}

TEST_F(Editor, LeavesOnceAndAfterTheSave) {
  open();
  int left = 0;
  QObject::connect(editor, &EditorViewArea::exited, editor, [&] { left++; });
  document.log.hold.emplace();
  view->click("back");
  view->click("back");
  EXPECT_EQ(document.log.calls.count("save"), 1);
  EXPECT_EQ(left, 0);
  document.log.hold->set();
  EXPECT_TRUE(view->waitFor([&] { return left == 1; }));
}

TEST_F(Editor, NothingReachesItWhileItSavesAndThatIsToldWhenItTakesLong) {
  open();
  document.undoable = true;
  Q_EMIT document.historyChanged();
  const auto isTold = [] {
    return std::ranges::any_of(OrvoToast::instance().rows(), [](const ToastNotice& notice) {
      return notice.message == "Saving your edits";
    });
  };
  bool isLeft = false;
  QObject::connect(editor, &EditorViewArea::exited, editor, [&] { isLeft = true; });
  view->key(Qt::Key_A, Qt::ControlModifier);
  document.log.hold.emplace();
  view->click("back");
  view->key(Qt::Key_Delete);
  view->click("undo");
  view->click(at(1));
  view->key(Qt::Key_Backspace);
  EXPECT_TRUE(view->waitFor(isTold));
  EXPECT_EQ(transcript.text(), "ann: one two three bob: four five");
  EXPECT_FALSE(document.log.calls.contains("undo"));
  EXPECT_FALSE(isLeft);
  document.log.hold->set();
  EXPECT_TRUE(view->waitFor([&] { return isLeft; }));
  EXPECT_FALSE(isTold());
}

TEST_F(Editor, TheBusyNoticeKeepsTheMouseAwayUntilItIsClosed) {
  open();
  document.undoable = true;
  Q_EMIT document.historyChanged();
  notices.notice = {.shown = true, .label = "Scanning", .canCancel = true};
  Q_EMIT notices.busyChanged();
  shoot("editor-busy");
  view->click("undo");
  EXPECT_FALSE(document.log.calls.contains("undo"));
  view->click("loadingToastClose");
  EXPECT_EQ(notices.log.take(), QStringList{"cancel"});
  view->click("undo");
  EXPECT_TRUE(document.log.calls.contains("undo"));
}

TEST_F(Editor, WhereOneEditsOnNoButtonIsBehindTheBusyNotice) {
  open();
  notices.notice = {.shown = true, .label = "Detecting breaths", .canCancel = true, .blocksInput = false};
  Q_EMIT notices.busyChanged();
  ASSERT_TRUE(view->waitUntilInSight("loadingToastClose"));
  view->click("composition");
  EXPECT_TRUE(view->waitFor([&] { return view->find("composition" + compositions.active); }));
}

TEST_F(Editor, AFailedCorrectionIsToldInPlaceOfWhatRuns) {
  open();
  notices.notice = {.shown = true, .label = "Applying correction…", .canCancel = true};
  Q_EMIT notices.busyChanged();
  notices.reason = "No voice could be made.";
  Q_EMIT notices.failureChanged();
  ASSERT_EQ(OrvoToast::instance().rowCount(), 1);
  const ToastNotice told = OrvoToast::instance().rows()[0];
  EXPECT_EQ(told.message, notices.reason);
  OrvoToast::instance().pressClose(told.item);
  EXPECT_EQ(notices.log.take(), QStringList{"dismissFailure"});
}

TEST_F(Editor, ADeletedCompositionIsAskedForFirst) {
  compositions.all << EditorComposition{"7", "Teaser"};
  open();
  auto no = UIHelpers::answerWith([](const QString&) { return "Cancel"; });
  editor->deleteComposition("7");
  EXPECT_FALSE(compositions.log.calls.contains("remove 7"));
  no.reset();
  const auto yes = UIHelpers::answerWith([](const QString&) { return "Delete"; });
  editor->deleteComposition("7");
  EXPECT_TRUE(view->waitFor([&] { return compositions.log.calls.contains("remove 7"); }));
}

TEST_F(Editor, EscapeClosesTheChoiceOfCompositions) {
  open();
  view->click("composition");
  ASSERT_TRUE(view->waitFor([&] { return view->find("composition" + compositions.active); }));
  view->key(Qt::Key_Escape);
  EXPECT_TRUE(view->waitFor([&] { return !view->find("composition" + compositions.active); }));
}

TEST_F(Editor, ShowsTheBarOfProposedEdits) {
  open();
  QQmlComponent page(view->window().engine());
  page.setData("import QtQuick\nItem { property Component bar: Item { objectName: 'bar' } }",
               QUrl("qrc:/inline.qml"));
  QObject* owner = page.create();
  owner->setParent(view->root());
  editor->setProperty("pendingEdits", owner->property("bar"));
  EXPECT_TRUE(view->waitFor([&] { return view->find("bar"); }));
}

TEST_F(Editor, EscapeInAMenuLeavesTheKeysInTheField) {
  open();
  view->click("openSearch");
  ASSERT_TRUE(view->waitFor([&] { return isTyping(&view->window()); }));
  UIHelpers::showActionMenu({{{.label = "Paste"}}}, view->item("openSearch"));
  view->key(Qt::Key_Escape);
  EXPECT_EQ(PickerPopover::shownCount(), 0);
  EXPECT_TRUE(isTyping(&view->window()));
}

TEST_F(Editor, CanBeClosedAtAnyMomentAndOpenedAgain) {
  open();
  QQmlComponent component(view->window().engine(), QUrl("qrc:/qt/qml/Orvo/EditorShell/EditorView.qml"));
  const QVariantMap inputs{
      {"document", QVariant::fromValue(&document)}, {"compositions", QVariant::fromValue(&compositions)},
      {"notices", QVariant::fromValue(&notices)},   {"sync", QVariant::fromValue(&sync)},
      {"host", QVariant::fromValue(&host)},         {"transcript", QVariant::fromValue(&transcript)},
      {"timeline", QVariant::fromValue(&timeline)}};
  for (int i = 0; i < 6; i++) {
    std::unique_ptr<EditorViewArea> again(
        qobject_cast<EditorViewArea*>(component.createWithInitialProperties(inputs)));
    again->setSize({1300, 768});
    again->setParentItem(view->window().contentItem());
    if (i % 2 == 0) ASSERT_TRUE(view->waitFor([&] { return again->lanes() != nullptr; }));
    view->window().grabWindow();
    again.reset();
    view->window().grabWindow();
  }
}
