#include "app/start/testing/window_journey.h"
#include "app/testing/exported_file.h"
#include "testing/heard_texts.h"
#include "ui_kit/window/speech.h"

namespace in_the_window {

TEST_F(Journey, WithKeysAlone) {
  Speech::instance();
  QAccessible::setActive(true);
  const QString talk = folder.path("talk.m4a"), exported = folder.path("city.mp3");
  speakToFile("Welcome to the program. Today we talk about the history of the city.", talk);
  const auto hears = [&](const char* page) {
    const auto all = [&] { return HeardTexts(view->window()); };
    view->waitFor([&] { return all().twice.isEmpty(); });
    EXPECT_EQ(all().twice, QStringList()) << page;
    EXPECT_EQ(all().missingFrom(view->window()), QStringList()) << page;
  };
  openWindow();
  ASSERT_TRUE(shows("signIn"));
  hears("first page");
  view->key(Qt::Key_Return);
  ASSERT_TRUE(view->waitFor([&] { return !page.isEmpty(); }));
  // In the browser, where there is no account yet.
  page.setQuery(page.query() + "&screen_hint=signup");
  fillInTheSignInPage();
  ASSERT_TRUE(shows("importHere"));
  hears("empty home");

  const auto person = FilePicker::answerWith([&](const FileQuestion& question) {
    return QStringList(question.kind == FileQuestion::Save ? exported : talk);
  });
  view->key(Qt::Key_O, Qt::ControlModifier);
  ASSERT_TRUE(says("title", "talk"));
  // It stands there before the recording can be edited, and is gone for a moment in between.
  const auto canEdit = [&] {
    const QQuickItem* const edit = view->item("edit");
    return edit->isVisible() && edit->property("usable").toBool();
  };
  ASSERT_TRUE(shows("edit") && view->waitFor(canEdit, 60'000));
  hears("home");
  // Tab leads to everything, round and round, and Escape back to where one came from.
  const auto tabTo = [&](const QQuickItem* item) {
    for (int i = 0; i < 100 && !item->hasActiveFocus(); i++) view->key(Qt::Key_Tab);
    return item->hasActiveFocus();
  };
  for (const auto& [section, shown] :
       {std::pair("people", "addPerson"), {"user", "logOut"}, {"podcasts", "edit"}}) {
    ASSERT_TRUE(tabTo(view->item(section))) << section;
    view->key(Qt::Key_Return);
    ASSERT_TRUE(shows(shown)) << section;
    EXPECT_TRUE(tabTo(view->item(shown))) << shown;
  }
  view->key(Qt::Key_Escape);
  view->key(Qt::Key_Return);
  ASSERT_TRUE(shows("viewer") && reads("history"));
  hears("editor");

  ASSERT_TRUE(tabTo(view->item("editor_rail_tile_mixer")));
  view->key(Qt::Key_Return);
  EXPECT_TRUE(shows("autoLevel"));
  EXPECT_TRUE(tabTo(view->item("autoLevel")));
  EXPECT_TRUE(tabTo(surface())) << "Tab doesn't come back to the text";

  // A slider that has got the focus gives it back to the text.
  view->key(Qt::Key_Tab);
  view->key(Qt::Key_Escape);
  // The arrow keys begin where the playhead is, at the first word.
  view->key(Qt::Key_Right);
  view->key(Qt::Key_Right, Qt::ShiftModifier);
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(reads("Welcome", false)) << text().toStdString();

  // What is corrected by key is applied by key.
  const auto correct = [&](const QString& corrected) {
    view->key(Qt::Key_Right);
    view->key(Qt::Key_Right, Qt::ShiftModifier);
    const QString before =
        TranscriptUtils::textOf(surface()->transcript(), surface()->selection().selection());
    view->key(Qt::Key_E, Qt::ControlModifier);
    EXPECT_TRUE(surface()->correction()->isOpen()) << before.toStdString();
    view->key(Qt::Key_A, Qt::ControlModifier);
    view->type(corrected);
    EXPECT_EQ(view->item("correctionInput")->property("text"), corrected);
    view->key(Qt::Key_Return);
    EXPECT_TRUE(reads(corrected)) << text().toStdString();
    const OpenEdit& proposed = *surface()->openEdit();
    EXPECT_TRUE(view->waitFor([&] { return proposed.isOpen() && proposed.isRead(); }, 60'000));
    return before;
  };
  const int words = surface()->transcript().wordCount();
  ASSERT_NE(correct("show"), "");
  view->key(Qt::Key_Return);
  EXPECT_TRUE(view->waitFor([&] { return surface()->transcript().wordCount() == words; }, 20'000));

  // One that is left as proposed is no end of the way.
  view->key(Qt::Key_Right);
  correct("now");
  view->key(Qt::Key_Escape);
  EXPECT_FALSE(surface()->openEdit()->isOpen());
  view->key(Qt::Key_Right);
  EXPECT_TRUE(surface()->selection().anchor());

  // The menu of what is selected is walked with the arrow keys, and left for the text.
  view->key(Qt::Key_Right, Qt::ShiftModifier);
  view->key(Qt::Key_Menu);
  ASSERT_TRUE(shows("selectionMenu"));
  EXPECT_TRUE(view->item("selectionMenu")->isAncestorOf(view->window().activeFocusItem()));
  const QQuickItem* first = view->window().activeFocusItem();
  view->key(Qt::Key_Right);
  EXPECT_NE(view->window().activeFocusItem(), first);
  shootBoth("menu-by-key");
  view->key(Qt::Key_Escape);
  EXPECT_TRUE(surface()->hasActiveFocus());

  view->key(Qt::Key_A, Qt::ControlModifier);
  view->key(Qt::Key_E, Qt::ControlModifier | Qt::ShiftModifier);
  ASSERT_TRUE(shows("clipNote"));
  hears("export");
  view->key(Qt::Key_Return);
  ASSERT_TRUE(view->waitFor([&] { return !view->find("clipNote") && QFile::exists(exported); }, 60'000));
  const double length = openEditor()
                            ->property("transcript")
                            .value<TranscriptViewerDelegate*>()
                            ->transcript()
                            .duration()
                            .count();
  EXPECT_NEAR(ExportedFile(exported).format().seconds, length, 0.06);
  EXPECT_LT(length, ExportedFile(talk).format().seconds - 0.2);  // Without "Welcome".

  view->key(Qt::Key_Left, Qt::AltModifier);
  EXPECT_TRUE(view->waitFor([&] { return !view->find("viewer"); }, 20'000));
  EXPECT_TRUE(shows("edit"));
}

}  // namespace in_the_window
