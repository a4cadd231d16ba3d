#include "ui_kit/views/selectable/transcript_surface.h"

#include <gtest/gtest.h>

#include <QAccessible>
#include <QClipboard>
#include <QGuiApplication>
#include <QPainter>

#include "testing/view_driver.h"
#include "ui_kit/tokens/brand_theme_palette.h"
#include "ui_kit/views/editor/model/in_editor_copy_marker.h"
#include "ui_kit/views/editor/model/testing/fake_text_actions.h"
#include "ui_kit/views/editor/model/testing/words.h"

namespace {

struct Surface : testing::Test {
  FakeTextActions actions;
  ViewDriver view{"Selectable",
                  "SelectableTranscript",
                  {{"leftPadding", 40}, {"rightPadding", 40}, {"topPadding", 16}},
                  {700, 400}};
  TranscriptSurface& surface = *qobject_cast<TranscriptSurface*>(view.root());

  Surface() {
    surface.setActions(&actions);
    view.hover(QPoint(690, 390));  // Where the last test left the pointer no move would be one.
  }
  ~Surface() override { surface.setActions(nullptr); }

  void show(const QString& text) { surface.setTranscript(transcriptOf(text)); }
  QPoint at(int word) {
    return surface.mapToScene(surface.fromColumn(surface.flow().wordRect(word)).center()).toPoint();
  }
  /// Waits until the frame is drawn in which everything has its place.
  void settle() { view.window().grabWindow(); }
};

}  // namespace

TEST_F(Surface, WordsAreClickedSelectedAndDeletedFromTheMenu) {
  show("a: one two three b: four five");
  view.click(at(1));
  EXPECT_EQ(actions.log.take(), QStringList{"wordTapped 1"});
  view.drag(at(1), at(3));
  EXPECT_EQ(surface.selection().selection(), (WordRange{1, 4}));
  view.rightClick(at(2));
  view.click("menu Delete");
  EXPECT_TRUE(view.waitFor([&] { return actions.log.calls == QStringList{"deleteWords 1-4"}; }));
  EXPECT_TRUE(view.find("selectionMenu"));
  show("a: one");
  EXPECT_TRUE(view.waitFor([&] { return !view.find("selectionMenu"); }));
  EXPECT_FALSE(surface.selection().hasSelection());
}

TEST_F(Surface, OnlyTheUsersScrollingClosesTheMenu) {
  show("a: one two " + QString("word ").repeated(3000));
  view.doubleClick(at(1));
  view.rightClick(at(1));
  ASSERT_TRUE(view.waitFor([&] { return view.find("selectionMenu"); }));
  surface.scrollTo(2000, TranscriptSurface::ScrolledBy::View);
  settle();
  ASSERT_TRUE(view.find("selectionMenu"));
  EXPECT_NEAR(view.middle("selectionMenu").x(), 350, 30);  // At the upper edge, where its words went.
  surface.scrollTo(2100, TranscriptSurface::ScrolledBy::User);
  EXPECT_TRUE(view.waitFor([&] { return !view.find("selectionMenu"); }));
  EXPECT_TRUE(surface.selection().hasSelection());
}

TEST_F(Surface, AWordIsCorrectedInItsPlace) {
  show("we met on monday evening");
  const int behind = at(4).x();
  view.rightClick(at(3));
  view.click("menu Correct");
  ASSERT_TRUE(view.waitFor([&] { return view.find("correctionInput"); }));
  ASSERT_TRUE(view.waitFor([&] { return view.item("correctionInput")->hasActiveFocus(); }));
  view.type("Wednesday");  // The word is selected: typing replaces it.
  settle();
  EXPECT_GT(at(4).x(), behind + 20);
  view.wheel(at(4), {0, -120});
  EXPECT_TRUE(surface.correction()->isOpen()) << "the text ends there already";
  view.type(" or so");
  EXPECT_EQ(surface.correction()->text(), "Wednesday or so");
  view.type(" on");  // A fourth word.
  EXPECT_EQ(surface.correction()->text(), "Wednesday or so ");
  // The toolbar leaves the focus in the field.
  view.click("regenerateAudio");
  EXPECT_TRUE(view.item("correctionInput")->hasActiveFocus());
  view.key(Qt::Key_Return);
  EXPECT_EQ(actions.log.take().last(), "correct 3-4 Wednesday or so true");
  EXPECT_TRUE(view.waitFor([&] { return !view.find("correctionInput"); }));
  settle();
  EXPECT_EQ(at(4).x(), behind);
}

TEST_F(Surface, ACorrectionStaysWithItsWordsWhileAnEditMovesThem) {
  show("one two three");
  surface.selection().select({1, 2});
  surface.beginCorrection();
  surface.setTranscript(ShownTranscript(makeTranscript(unitsOf("two three", 2))));
  surface.correction()->setText("second");
  surface.correction()->submit();
  EXPECT_EQ(actions.log.take().last(), "correct 0-1 second false");
}

TEST_F(Surface, ARightClickKeepsWhatACorrectionHasAndOffersToPaste) {
  show("we met on monday evening");
  surface.selection().select({3, 4});
  surface.beginCorrection();
  ASSERT_TRUE(view.waitFor([&] { return view.find("correctionInput"); }));
  view.type("friday");
  settle();
  const QRectF field =
      view.item("correctionField")->mapRectToScene(view.item("correctionField")->boundingRect());
  view.rightClick(field.topLeft().toPoint() + QPoint(2, 2));  // Its edge is no word of the text.
  view.rightClick("correctionInput");
  EXPECT_EQ(surface.correction()->text(), "friday");
  view.click("actionSelect all");
  QGuiApplication::clipboard()->setText(embedCopyMarker("tuesday", generateCopyId(), "Episode"));
  view.rightClick("correctionInput");
  view.click("actionPaste");
  view.key(Qt::Key_Return);
  EXPECT_EQ(actions.log.take().last(), "correct 3-4 tuesday false");
}

TEST_F(Surface, PastingIntoACorrectionLeavesOutTheMarker) {
  show("one two");
  surface.selection().select({0, 1});
  surface.beginCorrection();
  ASSERT_TRUE(view.waitFor([&] { return view.find("correctionInput"); }));
  QGuiApplication::clipboard()->setText(embedCopyMarker("new\n word", generateCopyId(), "Episode"));
  view.key(Qt::Key_V, Qt::ControlModifier);
  EXPECT_EQ(surface.correction()->text(), "new word");
  // What is refused leaves the selected text where it is.
  view.key(Qt::Key_A, Qt::ControlModifier);
  QGuiApplication::clipboard()->setText("one two three four");
  view.key(Qt::Key_V, Qt::ControlModifier);
  EXPECT_EQ(surface.correction()->text(), "new word");
  view.key(Qt::Key_Z, Qt::ControlModifier);
  view.key(Qt::Key_Escape);
  EXPECT_FALSE(surface.correction()->isOpen());
  EXPECT_EQ(surface.selection().selection(), (WordRange{0, 1}));
}

TEST_F(Surface, AnEditsPopoverGoesOutOfSightWithItsWordsAndReturns) {
  actions.previews[{1}] = {.groupId = {1}, .count = 2};
  show("a: one -two- +too+ " + QString("word ").repeated(2000));
  view.rightClick(at(1));
  ASSERT_TRUE(view.waitFor([&] { return view.find("applyEdit"); }));
  surface.scrollTo(1000, TranscriptSurface::ScrolledBy::User);
  EXPECT_TRUE(view.waitFor([&] { return !view.find("applyEdit"); }));
  surface.scrollTo(0, TranscriptSurface::ScrolledBy::User);
  ASSERT_TRUE(view.waitFor([&] { return view.find("applyEdit"); }));
  actions.takeRange = TimeRange{Seconds(0), Seconds(9)};
  view.click("takePicker");
  view.click("play1");
  view.click("takePicker");  // Nobody hears a take whose list is closed.
  view.click("takePicker");
  view.click("take2");
  EXPECT_EQ(actions.log.take(),
            (QStringList{"selectGroup 1", "playTake 1 1", "endTakes 1", "selectTake 1 2"}));
  EXPECT_TRUE(view.waitFor([&] { return !view.find("applyEdit"); }));
}

TEST_F(Surface, TheTopLineStaysWhenWordsAboveItOrTheWidthChange) {
  QList<TranscriptUnitRecord> units = unitsOf("a: " + QString("some more words ").repeated(1000));
  surface.setTranscript(ShownTranscript(makeTranscript(units)));
  surface.scrollTo(700, TranscriptSurface::ScrolledBy::View);
  const auto topUnit = [&] {
    return surface.transcript().word(*surface.flow().firstWordBelow(surface.columnY(0))).unitId;
  };
  const UnitId before = topUnit();
  units.remove(3, 100);
  surface.setTranscript(ShownTranscript(makeTranscript(units)));
  EXPECT_NEAR(double(topUnit().value), double(before.value), 12);  // It may stand on the line beside it now.
  surface.setWidth(500);
  EXPECT_NEAR(double(topUnit().value), double(before.value), 24);
  EXPECT_LT(surface.contentY(), 700);
}

TEST_F(Surface, EditsThatAreProposedAllOverMoveNeitherTheTopLineNorTheSelection) {
  QList<TranscriptUnitRecord> units = unitsOf("a: " + QString("some more words um ").repeated(1000));
  surface.setTranscript(ShownTranscript(makeTranscript(units)));
  const int word = 2001;
  surface.scrollTo(surface.offsetOf(surface.flow().lineTop(word)), TranscriptSurface::ScrolledBy::View);
  surface.selection().select({word, word + 1});
  const double before = surface.contentY();
  for (int um = 3; um < units.size(); um += 4) {
    units[um].groupId = quint64(um);
    units[um].isPendingDelete = true;
  }
  surface.setTranscript(ShownTranscript(makeTranscript(units)));
  EXPECT_EQ(surface.contentY(), before);
  EXPECT_EQ(surface.selection().selection(), (WordRange{word, word + 1}));
}

TEST_F(Surface, AnAddedSoundBetweenSelectedWordsIsShownAsSelected) {
  QQmlComponent component(qmlEngine(&surface));
  component.setData(R"(
    import QtQuick
    import Orvo.EditorModel
    Item {
      readonly property Component chip: Item {
        required property transcriptSegment segment
        property bool selected
        objectName: segment.importFilename
      }
    })",
                    QUrl("qrc:/parts.qml"));
  const std::unique_ptr<QObject> parts(component.create());
  ASSERT_TRUE(parts) << component.errorString().toStdString();
  surface.setProperty("importChip", parts->property("chip"));
  QList<TranscriptUnitRecord> units = unitsOf("ann: one two three four");
  units.insert(1, {.id = 8, .isImported = true, .importFilename = "jingle"});
  units.insert(4, {.id = 9, .isImported = true, .importFilename = "applause"});
  surface.setTranscript(ShownTranscript(makeTranscript(units)));
  settle();
  const auto isSelected = [&](const QString& sound) {
    settle();
    return view.item(sound)->property("selected").toBool();
  };
  view.drag(at(0), at(2));
  EXPECT_TRUE(isSelected("jingle"));
  EXPECT_FALSE(isSelected("applause"));
  view.click(at(3));
  EXPECT_FALSE(isSelected("jingle"));
}

TEST_F(Surface, ViewsStandAboveSegmentsAndBesideWords) {
  QQmlComponent component(qmlEngine(&surface));
  component.setData(R"(
    import QtQuick
    import Orvo.EditorModel
    Item {
      readonly property Component head: Text {
        required property transcriptSegment segment
        objectName: "head" + segment.index
        text: segment.speakerId
      }
      readonly property Component marker: Rectangle {
        required property string unitId
        objectName: "marker" + unitId
        width: 12; height: 12
      }
    })",
                    QUrl("qrc:/parts.qml"));
  const std::unique_ptr<QObject> parts(component.create());
  ASSERT_TRUE(parts) << component.errorString().toStdString();
  surface.setProperty("head", parts->property("head"));
  surface.setProperty("marker", parts->property("marker"));
  show("ann: one two bob: three " + QString("cy: | four dan: | five ").repeated(30));
  const qreal before = surface.flow().wordRect(2).left();
  surface.setMarkers({{{2}, 16}});
  settle();
  EXPECT_EQ(view.item("head1")->property("text"), "bob");
  EXPECT_LT(view.item("head1")->y(), at(2).y());
  EXPECT_GT(view.item("marker2")->x(), at(1).x());
  EXPECT_EQ(surface.flow().wordRect(2).left(), before);
  // A view out of sight is used again for what came into sight.
  surface.scrollTo(1500, TranscriptSurface::ScrolledBy::User);
  settle();
  EXPECT_FALSE(view.find("head1"));
  show("eve: one");
  settle();
  EXPECT_EQ(view.item("head0")->property("text"), "eve");
}

TEST_F(Surface, APauseIsDraggedLongerAndAnswersTheMenu) {
  show("one 1s two");
  view.hover(at(1));
  EXPECT_EQ(surface.cursor().shape(), Qt::SizeHorCursor);
  view.drag(at(1), at(1) + QPoint(40, 0));
  EXPECT_EQ(actions.log.take(), QStringList{"resizeSilence 1 1800"});
  int adjusted = -1;
  QObject::connect(&surface, &TranscriptSurface::pauseAdjustRequested, [&](int word) { adjusted = word; });
  view.rightClick(at(1));
  view.click("menu Adjust");
  EXPECT_TRUE(view.waitFor([&] { return adjusted == 1; }));
}

TEST_F(Surface, ThePausesLengthCanBeReadOnALightPage) {
  show("one 1s two");
  const AppColorsExt light = AppColorsExt::forBrightness(false);
  const PlacedLine line = surface.colors().linesBetween(surface.flow(), 0, 100, light).at(0);
  QImage page(1, 1, QImage::Format_RGB32);
  page.fill(light.bg0);
  QPainter(&page).fillRect(page.rect(), QColor::fromRgba(line.look.spans.at(0).color));
  EXPECT_GT(contrast(page.pixelColor(0, 0), light.bg0), 3);
}

TEST_F(Surface, APauseLeavesNothingOnTheLineBeforeItsNewLength) {
  QString text = "a:";
  for (int edit = 1; edit <= 50; edit++)
    text += u' ' + QString(edit % 7 + 1, u'm') + QStringLiteral(" -1s-%1 +0.5s+%1").arg(edit);
  show(text);
  const QImage picture = view.window().grabWindow();
  int broken = 0;
  for (int word = 0; word < 150; word += 3) {
    if (surface.flow().lineTop(word) == surface.flow().lineTop(word + 2)) continue;
    broken++;
    const QPoint end = at(word) + QPoint(int(surface.flow().wordRect(word).width() / 2) + 1, 0);
    for (int x = 0; x < 12; x++)
      EXPECT_EQ(picture.pixelColor(end + QPoint(x, 0)), picture.pixelColor(1, end.y())) << x;
  }
  EXPECT_GT(broken, 0);
}

TEST_F(Surface, APauseIsLetGoWhenOtherWordsArriveMeanwhile) {
  const auto units = unitsOf("one 1s two 2s three");
  surface.setTranscript(ShownTranscript(makeTranscript(units)));
  const QPoint pause = at(1);
  view.press(pause);
  view.hover(pause + QPoint(20, 0));
  surface.setTranscript(ShownTranscript(makeTranscript(units.mid(2))));  // Another pause stands there now.
  view.hover(pause + QPoint(40, 0));
  view.release(pause + QPoint(40, 0));
  EXPECT_EQ(actions.log.take(), QStringList());
}

TEST_F(Surface, AClickMeansTheWordThatWasPressedAlsoWhenOthersGoMeanwhile) {
  const auto units = unitsOf("one two three four five");
  surface.setTranscript(ShownTranscript(makeTranscript(units)));
  const QPoint place = at(3);
  view.press(place);
  surface.setTranscript(ShownTranscript(makeTranscript(units.mid(1))));
  view.release(place);
  EXPECT_EQ(actions.log.take(), QStringList{"wordTapped 2"});
  view.press(at(2));
  surface.setTranscript(ShownTranscript(makeTranscript(units.mid(0, 3))));
  view.release(at(2));
  EXPECT_EQ(actions.log.take(), QStringList());
}

TEST_F(Surface, ScreenReadersGetTextCaretAndSelection) {
  show("a: one two b: three");
  QAccessibleInterface* reader = QAccessible::queryAccessibleInterface(&surface);
  ASSERT_TRUE(reader && reader->textInterface());
  QAccessibleTextInterface& text = *reader->textInterface();
  EXPECT_EQ(text.text(0, text.characterCount()), "one two\nthree");
  view.click(at(1));
  EXPECT_EQ(text.cursorPosition(), 4);
  surface.selection().select({1, 3});
  int start = 0, end = 0;
  text.selection(0, &start, &end);
  EXPECT_EQ(text.text(start, end), "two\nthree");
  EXPECT_EQ(text.textAtOffset(5, QAccessible::WordBoundary, &start, &end), "two");
  EXPECT_EQ(text.textAfterOffset(5, QAccessible::WordBoundary, &start, &end), "three");
  EXPECT_EQ(text.textBeforeOffset(5, QAccessible::WordBoundary, &start, &end), "one");
  EXPECT_EQ(text.offsetAtPoint(text.characterRect(9).center()), 9);
  text.setSelection(0, 0, 3);
  EXPECT_EQ(surface.selection().selection(), (WordRange{0, 1}));

  show("one 1.5s two");
  int adjusted = -1;
  QObject::connect(&surface, &TranscriptSurface::pauseAdjustRequested, [&](int word) { adjusted = word; });
  QAccessibleInterface* pause = reader->child(reader->childCount() - 1);
  ASSERT_TRUE(pause && pause->actionInterface());
  EXPECT_EQ(pause->text(QAccessible::Name), "1.5s silence");
  pause->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
  EXPECT_EQ(adjusted, 1);
}

TEST_F(Surface, WordsThatArriveEndADragOfADeletionsHandle) {
  actions.trims[{1}] = {{1}, {1, 2}, {0, 4}};
  show("one -two- three four");
  view.hover(at(1));
  const QRectF knob = surface.property("trimEnd").toRectF();
  view.press(surface.mapToScene(knob.center()).toPoint());
  view.hover(at(3));
  show("one -two- three four five");
  view.release(at(3));
  EXPECT_EQ(actions.log.take(), (QStringList{"trimMoved 1 1-3", "trimCancelled 1"}));
}
