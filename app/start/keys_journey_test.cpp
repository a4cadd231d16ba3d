#include "app/start/testing/window_journey.h"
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

  const auto person = FilePicker::answerWith(
      [&](const FileQuestion&) { return QStringList(QFile::exists(exported) ? exported : talk); });
  view->key(Qt::Key_O, Qt::ControlModifier);
  ASSERT_TRUE(says("title", "talk"));
  ASSERT_TRUE(shows("edit"));
  hears("home");
  view->key(Qt::Key_Tab);  // Into the title, and out of it.
  view->key(Qt::Key_Escape);
  view->key(Qt::Key_Return);
  ASSERT_TRUE(shows("viewer") && reads("history"));
  hears("editor");

  // A slider that has got the focus gives it back to the text.
  view->key(Qt::Key_Tab);
  view->key(Qt::Key_Escape);
  // The arrow keys begin where the playhead is, at the first word.
  view->key(Qt::Key_Right);
  view->key(Qt::Key_Right, Qt::ShiftModifier);
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(reads("Welcome", false)) << text().toStdString();

  // What is corrected by key is applied by key.
  view->key(Qt::Key_Right);
  view->key(Qt::Key_Right, Qt::ShiftModifier);
  const QString before = TranscriptUtils::textOf(surface()->transcript(), surface()->selection().selection());
  ASSERT_NE(before, "");
  view->key(Qt::Key_E, Qt::ControlModifier);
  ASSERT_TRUE(surface()->correction()->isOpen());
  view->key(Qt::Key_A, Qt::ControlModifier);
  view->type("show");
  EXPECT_EQ(view->item("correctionInput")->property("text"), "show");
  view->key(Qt::Key_Return);
  EXPECT_TRUE(reads("show")) << text().toStdString();
  EXPECT_TRUE(view->waitFor([&] { return surface()->openEdit()->isOpen(); }, 60'000));
  view->key(Qt::Key_Return);
  EXPECT_TRUE(reads(before + " show", false)) << text().toStdString();

  view->key(Qt::Key_A, Qt::ControlModifier);
  view->key(Qt::Key_E, Qt::ControlModifier | Qt::ShiftModifier);
  ASSERT_TRUE(shows("clipNote"));
  hears("export");
  view->key(Qt::Key_Escape);
  EXPECT_TRUE(view->waitFor([&] { return !view->find("clipNote"); }));

  view->key(Qt::Key_Left, Qt::AltModifier);
  EXPECT_TRUE(view->waitFor([&] { return !view->find("viewer"); }, 20'000));
  EXPECT_TRUE(shows("edit"));
}

}  // namespace in_the_window
