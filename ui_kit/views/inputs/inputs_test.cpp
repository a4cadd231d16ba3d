/*
 * Types, clicks and moves the focus in the kit's text inputs and checks what they submit, show and
 * tell a screen reader. InlineText and Search are fixtures that append each signal to the string
 * `told`, so its order and number are checked along with its text. The other tests build their own
 * views, to compare pixels with plain text, to follow the cursor on a scrolling page, or to read a
 * field through the accessibility interface.
 */
#include <gtest/gtest.h>

#include <QAccessible>
#include <QClipboard>
#include <QGuiApplication>

#include "testing/heard_texts.h"
#include "testing/spoken_texts.h"
#include "testing/view_driver.h"

struct InlineText : testing::Test {
  std::unique_ptr<ViewDriver> view;

  // Builds a new view, with `settings` pasted into the field as further QML. The Loader lets a
  // test destroy the field by setting `there` to false. A submitted text stands in brackets, so
  // that an empty one, "[]", differs from none at all. The handler leaves `given` alone, so what
  // arrives from outside changes only when a test sets it.
  void show(const QByteArray& settings) {
    view = std::make_unique<ViewDriver>(R"(
      import QtQuick
      import Orvo.Kit
      Item {
        id: root
        property string told
        property string given: "Intro"
        property alias there: loader.active
        Loader {
          id: loader
          x: 20; y: 20
          sourceComponent: InlineEditableText {
            objectName: "text"
            text: root.given
            onSubmitted: text => root.told += "[" + text + "]"
            )" + settings + R"(
          }
        }
      })",
                                        QVariantMap{}, QSize(300, 120));
  }
  QString told() const { return view->root()->property("told").toString(); }
  QString shown() const { return view->item("field")->property("text").toString(); }
  // Near the lower right corner of the view of 300 by 120, away from the field's origin at 20, 20.
  void clickElsewhere() { view->click(QPoint(290, 110)); }
  void replaceWith(const QString& text) {
    view->click("text");
    view->key(Qt::Key_A, Qt::ControlModifier);
    // Typing an empty text would leave the selected one in place, so it is deleted with a key.
    text.isEmpty() ? view->key(Qt::Key_Delete) : view->type(text);
  }
};

// revert() stands for the failure of a change that was submitted before. While "Newer" is being
// typed it must not touch the field; once "Newer" has been submitted too, it brings back the given
// text.
TEST_F(InlineText, AChangeThatFailedTakesNothingAlongThatWasTypedSince) {
  show("");
  const QString given = shown();
  const auto fail = [&] { QMetaObject::invokeMethod(view->item("text"), "revert"); };
  replaceWith("New");
  clickElsewhere();
  replaceWith("Newer");
  fail();
  EXPECT_EQ(shown(), "Newer");
  clickElsewhere();
  EXPECT_EQ(told(), "[New][Newer]");
  fail();
  EXPECT_EQ(shown(), given);
}

TEST_F(InlineText, StoresWhatDiffersWhenTheFocusGoes) {
  show("");
  // Spaces around the same text don't count as a difference, so nothing is submitted.
  replaceWith(" Intro ");
  clickElsewhere();
  EXPECT_EQ(told(), "");
  replaceWith("New");
  clickElsewhere();
  EXPECT_EQ(told(), "[New]");
}

// Escape takes the focus in both cases. With singleParagraph it drops what was typed; otherwise
// the text stays and is submitted once.
TEST_F(InlineText, EscapeBringsANameBackAndKeepsADescription) {
  for (const auto& [settings, stored] :
       {std::pair<QByteArray, QString>{"singleParagraph: true", ""}, {"", "[New]"}}) {
    show(settings);
    replaceWith("New");
    view->key(Qt::Key_Escape);
    EXPECT_FALSE(view->item("text")->property("hasFocus").toBool());
    clickElsewhere();
    EXPECT_EQ(told(), stored) << settings.toStdString();
  }
}

// A refused empty text is not submitted, and the field shows the given one again.
TEST_F(InlineText, AnEmptyTextIsRefusedUnlessItIsAllowed) {
  show("");
  replaceWith("");
  clickElsewhere();
  EXPECT_EQ(told(), "");
  EXPECT_EQ(shown(), "Intro");
  show("allowEmpty: true");
  replaceWith("");
  clickElsewhere();
  EXPECT_EQ(told(), "[]");
}

TEST_F(InlineText, ATextThatArrivesWhileTheUserTypesDoesNotReplaceIt) {
  show("maxLines: 1");
  replaceWith("Mine");
  view->root()->setProperty("given", "Theirs");
  EXPECT_EQ(shown(), "Mine");
  // With one line Return submits and leaves the focus where it is, and what was typed wins over
  // the text that arrived meanwhile.
  view->key(Qt::Key_Return);
  EXPECT_EQ(told(), "[Mine]");
  EXPECT_TRUE(view->item("text")->property("hasFocus").toBool());
}

// Nothing was typed, so the field has nothing to submit when it is left and takes over the newer
// text. Submitting "Intro" here would overwrite "Theirs".
TEST_F(InlineText, AFieldThatWasOnlyLookedAtDoesNotUndoAChangeFromOutside) {
  show("");
  view->click("text");
  view->root()->setProperty("given", "Theirs");
  clickElsewhere();
  EXPECT_EQ(told(), "");
  EXPECT_EQ(shown(), "Theirs");
}

TEST_F(InlineText, TypedTextOutlastsAVisitToAnotherWindow) {
  show("");
  replaceWith("Mine");
  // A second window takes the activity from the first. That must neither submit the text nor let a
  // newer one replace it; the submission comes when the field is removed.
  const ViewDriver other("import QtQuick\nItem { width: 50; height: 50 }");
  view->root()->setProperty("given", "Theirs");
  EXPECT_EQ(shown(), "Mine");
  EXPECT_EQ(told(), "");
  view->root()->setProperty("there", false);
  EXPECT_EQ(told(), "[Mine]");
}

TEST_F(InlineText, HiddenWithTheFocusItStoresWhatWasTyped) {
  show("");
  replaceWith("a");
  view->key(Qt::Key_Tab);
  view->item("text")->setVisible(false);
  // One entry, so Tab and hiding together must not submit the text twice.
  EXPECT_EQ(told(), "[a]");
  EXPECT_EQ(shown(), "a");
}

TEST_F(InlineText, RemovedWithTheFocusItStoresWhatWasTyped) {
  show("");
  replaceWith("Last words");
  // The Loader destroys the field here, so it has to submit while it is being taken down.
  view->root()->setProperty("there", false);
  EXPECT_EQ(told(), "[Last words]");
}

TEST_F(InlineText, EnterBeginsANewLineWhereSeveralAreAllowed) {
  show("");
  replaceWith("a");
  view->key(Qt::Key_Return);
  view->type("b");
  EXPECT_EQ(shown(), "a\nb");
}

TEST_F(InlineText, ADoubleClickEditsAndEscapeGivesUp) {
  // "<" marks the beginning of editing and ">" its end. Escape gives "<>" with no text between
  // them, while leaving the field gives "<[Y]>": the text is submitted before editing ends.
  show("doubleTapToEdit: true; maxLines: 1; onEditingChanged: root.told += editing ? '<' : '>'");
  view->doubleClick("text");
  view->type("X");
  EXPECT_EQ(shown(), "X");
  view->key(Qt::Key_Escape);
  EXPECT_EQ(told(), "<>");
  view->doubleClick("text");
  view->type("Y");
  clickElsewhere();
  EXPECT_EQ(told(), "<><[Y]>");
}

struct Search : testing::Test {
  // `finds` switches the count between 12 matches and -1, so the same field can be tested with and
  // without matches to step through. The index counts from 0: 2 is the third match.
  ViewDriver view{R"(
    import QtQuick
    import Orvo.Kit
    Item {
      id: root
      property string told
      SearchField {
        objectName: "search"
        width: 300; autofocus: true; matchCount: root.finds ? 12 : -1; currentMatchIndex: 2
        onChanged: text => root.told += "[" + text + "]"
        onNextMatch: root.told += "next"
        onPreviousMatch: root.told += "previous"
        onClose: root.told += "close"
      }
      property bool finds: false
    })",
                  {},
                  QSize(400, 100)};
  QString told() const { return view.root()->property("told").toString(); }
};

TEST_F(Search, TheClearButtonEmptiesTheBoxAndLeavesTheFocus) {
  view.type("a");
  view.click("clear");
  EXPECT_EQ(told(), "[a][]");
  EXPECT_TRUE(view.item("search")->property("hasFocus").toBool());
}

TEST_F(Search, FindsWithEnterAndEndsWithEscape) {
  view.root()->setProperty("finds", true);
  view.type("a");
  view.key(Qt::Key_Return);
  // Key_Enter is the key of the number pad, which must work like Return; with Shift it goes to the
  // previous match.
  view.key(Qt::Key_Enter, Qt::ShiftModifier | Qt::KeypadModifier);
  view.key(Qt::Key_Escape);
  // Escape empties the box first, which reports an empty text, and then closes.
  EXPECT_EQ(told(), "[a]nextprevious[]close");
  EXPECT_FALSE(view.item("search")->property("hasFocus").toBool());
}

TEST_F(Search, SaysWhichOfHowManyPlacesItShowsOnceTypingRests) {
  SpokenTexts screenReader;
  view.root()->setProperty("finds", true);
  view.type("ab");
  ASSERT_TRUE(view.waitFor([&] { return screenReader.contains("3 of 12"); }));
  view.item("search")->setProperty("currentMatchIndex", 3);
  ASSERT_TRUE(view.waitFor([&] { return screenReader.contains("4 of 12"); }));
  // Just the two positions were spoken, so typing two letters did not cause an announcement for
  // each.
  EXPECT_EQ(screenReader.take(), QStringList({"3 of 12", "4 of 12"}));
}

TEST_F(Search, BeginsWithAClickAnywhereInTheBoxAsThePointerSays) {
  // The field has autofocus, so a click outside comes first; otherwise the later typing would
  // prove nothing about the click on the icon.
  view.click(QPoint(390, 90));
  const QPoint icon = view.item("search")->mapToScene({14, 18}).toPoint();
  view.hover(icon);
  EXPECT_EQ(view.window().cursor().shape(), Qt::IBeamCursor);
  view.click(icon);
  view.type("a");
  EXPECT_EQ(told(), "[a]");
  view.hover("field");
  EXPECT_EQ(view.window().cursor().shape(), Qt::IBeamCursor);
}

TEST_F(Search, TakesTheFocusAgainAfterItWasLeft) {
  view.click(QPoint(390, 90));
  // The "x" is typed while the field has no focus and must not turn up in `told`.
  view.type("x");
  view.item("search")->forceActiveFocus();
  view.type("a");
  EXPECT_EQ(told(), "[a]");
}

TEST(OrvoTextField, ShowsWhatItsValidatorFindsWhenItIsAsked) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    OrvoTextField {
      property bool good: false
      label: "Name"; autofocus: true
      inputFilter: RegularExpressionValidator { regularExpression: /[^:]*/ }
      validator: text => text === "" ? "Enter a name" : undefined
      onSubmitted: good = validate()
    })");
  // The filter refuses the colon, so the text is still empty at Return and the validator's message
  // appears. With "A" the validator returns undefined, and validate() yields true.
  view.type(":");
  view.key(Qt::Key_Return);
  EXPECT_EQ(view.root()->property("errorText"), "Enter a name");
  view.type("A");
  view.key(Qt::Key_Return);
  EXPECT_TRUE(view.root()->property("good").toBool());
}

// Otherwise a text jumps when it begins to be edited.
TEST(EditedText, StandsWhereTextDoes) {
  // The doubled backslash leaves "\n" for the QML string to turn into a line break.
  const std::pair<QByteArray, QByteArray> fields[] = {{"LinesInput", "HHH\\nHHH\\nHHH"},
                                                      {"LineInput", "HHH"}};
  for (const auto& [field, text] : fields)
    for (const char* look : {"headerL", "bodyRegularM", "bodyRegularS"}) {
      const QByteArray body = " { text: '" + text + "'; look: TextStyles." + look + " } ";
      // The input stands at x 0 and an OrvoText with the same text and look at x 100, so the two
      // squares of 100 pixels must be equal pixel by pixel.
      ViewDriver view("import QtQuick\nimport Orvo.Kit\nItem { " + field + body + "Item { x: 100; OrvoText" +
                          body + "} }",
                      {}, QSize(200, 120));
      const QImage picture = view.window().grabWindow();
      EXPECT_EQ(picture.copy(0, 0, 100, 100), picture.copy(100, 0, 100, 100))
          << field.toStdString() << " " << look;
    }
}

TEST_F(InlineText, APasteOfSeveralLinesIntoATitleLeavesTheCursorBehindIt) {
  show("maxLines: 1");
  view->click("text");
  view->key(Qt::Key_End);
  QGuiApplication::clipboard()->setText("one\ntwo");
  view->key(Qt::Key_V, Qt::ControlModifier);
  view->type("X");
  // The line break turns into a space, and the "X" lands behind the pasted text.
  EXPECT_EQ(shown(), "Introone twoX");
  view->key(Qt::Key_Z, Qt::ControlModifier);
  // One undo is for the "X" and one for the paste, so replacing the line break must not need a
  // step of its own.
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_EQ(shown(), "Intro");
}

TEST_F(InlineText, OfAVeryLongTextTheBeginningIsShownAndTheRestIsKept) {
  show("width: 200");
  // The given text has 310,000 characters, of which the field shows the first 10,000. What is
  // submitted must be "New" and then the full text, with the part that was never shown.
  const QString rest = QStringLiteral("b").repeated(300'000);
  view->root()->setProperty("given", QStringLiteral("a").repeated(10'000) + rest);
  EXPECT_EQ(shown().size(), 10'000);
  view->click(QPoint(30, 30));
  view->key(Qt::Key_Home, Qt::ControlModifier);
  view->type("New");
  clickElsewhere();
  EXPECT_EQ(told(), "[New" + view->root()->property("given").toString() + "]");
}

TEST_F(InlineText, ShowsItsBeginningWhenItIsLeft) {
  show("width: 100; singleParagraph: true; minLines: 1; maxLines: 2");
  replaceWith("More words than two lines of this width can show");
  // A negative y means that the field has moved up inside its frame. Without this check the test
  // would also pass if the text never scrolled.
  ASSERT_LT(view->item("field")->mapToItem(view->item("text"), {}).y(), 0);
  clickElsewhere();
  EXPECT_EQ(view->item("field")->mapToItem(view->item("text"), {}).y(), 0);
}

TEST(InlineEditableText, ThePageFollowsTheLineThatIsWritten) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Flickable {
      contentHeight: column.height
      Column {
        id: column
        topPadding: 50
        InlineEditableText { objectName: "text"; width: 200; text: "" }
        Item { width: 1; height: 300 }
      }
    })",
                  {}, QSize(300, 150));
  // The cursor's rectangle is mapped into the page's visible area, so this holds only when the
  // Flickable has scrolled far enough, first down to the last of 13 lines and then back up.
  const auto cursorShows = [&] {
    const QRectF cursor = view.item("field")->property("cursorRectangle").toRectF();
    return view.root()->boundingRect().contains(view.item("field")->mapRectToItem(view.root(), cursor));
  };
  view.click("text");
  for (int i = 0; i < 12; i++) view.key(Qt::Key_Return);
  EXPECT_TRUE(view.waitFor(cursorShows));
  view.key(Qt::Key_Home, Qt::ControlModifier);
  EXPECT_TRUE(view.waitFor(cursorShows));
}

TEST(Names, OfEveryScriptBeginAtTheLeft) {
  // The name is written from right to left, and Qt Quick would by default align such text to the
  // right.
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Column {
      readonly property string name: "שרה כהן"
      width: 300
      OrvoText { width: 300; text: parent.name }
      LineInput { width: 300; text: parent.name }
      LinesInput { width: 300; text: parent.name }
      InlineEditableText { width: 300; text: parent.name }
      BaseCard { width: 300; title: parent.name }
      BaseListItem { width: 300; title: parent.name }
    })");
  int seen = 0;
  for (const QQuickItem* item : view.root()->findChildren<QQuickItem*>()) {
    // Looks for the items that lay out the text themselves, which share this base class in Qt
    // Quick, and skips the controls around them that merely have a text property.
    if (item->property("text") != view.root()->property("name") || !item->inherits("QQuickImplicitSizeItem"))
      continue;
    const QVariant aligned = item->property("effectiveHorizontalAlignment");
    if (!aligned.isValid()) continue;
    EXPECT_EQ(aligned.toInt(), Qt::AlignLeft) << item->metaObject()->className();
    seen++;
  }
  // At least one for each of the six controls; if nothing were found, the loop alone would pass.
  EXPECT_GE(seen, 6);
}

TEST(TextFields, AreReadWordByWordToTheirEnd) {
  // A bare TextInput goes through the same checks as the kit's own fields.
  for (const QByteArray field : {"OrvoTextField {", "SearchField {", "InlineEditableText {",
                                 "TextInput { objectName: 'field'; Accessible.name: 'Words';"}) {
    SCOPED_TRACE(field.toStdString());
    ViewDriver view("import QtQuick\nimport Orvo.Kit\nItem { " + field + " width: 200; text: 'one two' } }",
                    {}, QSize(300, 100));
    view.item("field")->forceActiveFocus();
    view.key(Qt::Key_Home);
    QAccessibleTextInterface* text =
        QAccessible::queryAccessibleInterface(view.item("field"))->textInterface();
    ASSERT_TRUE(text);
    int start = 0, end = 0;
    const auto wordAtCaret = [&] {
      return text->textAtOffset(text->cursorPosition(), QAccessible::WordBoundary, &start, &end);
    };
    EXPECT_EQ(wordAtCaret(), "one ");
    // The first step goes to 4, where "two" begins, and the second to 7, the end of the text. No
    // character follows there, yet the last word must still be read.
    for (int i = 0; i < 2; i++) {
      view.key(Qt::Key_Right, Qt::ControlModifier);
      EXPECT_EQ(wordAtCaret(), "two");
    }
    EXPECT_EQ(text->cursorPosition(), 7);
    EXPECT_EQ(text->textAtOffset(7, QAccessible::LineBoundary, &start, &end), "one two");
    EXPECT_EQ(text->textBeforeOffset(7, QAccessible::WordBoundary, &start, &end), "one ");
    // The middle of the character at 5, the "w", must lead back to 5.
    EXPECT_EQ(text->offsetAtPoint(text->characterRect(5).center()), 5);
  }
}

TEST(FieldLabel, IsSaidOnceThoughItChangedUnseen) {
  const SpokenTexts screenReader;
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item {
      id: root
      property string asked: "Say something"
      property alias shown: panel.visible
      Item {
        id: panel
        OrvoText { text: root.asked }
        LineInput { width: 100; height: 20; Accessible.role: Accessible.EditableText; Accessible.name: "Describe it" }
      }
    })",
                  QVariantMap{}, QSize(300, 120));
  const auto says = [&](const QStringList& expected) {
    return view.waitFor([&] {
      // The window is read anew at each poll, and empty texts are left out of the comparison.
      QStringList said = HeardTexts(view.window()).said;
      said.removeAll(QString());
      return said == expected;
    });
  };
  EXPECT_TRUE(says({"Say something", "Describe it"}));
  view.root()->setProperty("shown", false);
  view.root()->setProperty("asked", "Describe it");
  // Lets the changed text be dealt with while the panel is still hidden. Afterwards the label and
  // the field's name are the same, and "Describe it" may be heard just once.
  QCoreApplication::processEvents();
  view.root()->setProperty("shown", true);
  EXPECT_TRUE(says({"Describe it"}));
}
