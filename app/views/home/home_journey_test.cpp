/*
 * Takes one recording through the whole program by way of window events: a spoken file is dropped,
 * imported and titled, its card is dragged into a new folder, and both are found again after a
 * restart. Window holds the page and is bound to the account, so it is reset before the program
 * ends and made anew from the account of the next start.
 */
#include <QMimeData>

#include "app/views/home/journey.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"

namespace {

struct Window {
  explicit Window(AccountHolders& account)
      : view("HomeViews", "HomePage", {{"account", QVariant::fromValue(&account)}}, QSize(1300, 768)) {}

  // Qt Quick delivers a drop only to items that accepted the drag before, hence the enter event.
  // Both are sent synchronously, so the file data may live on the stack.
  void drop(const QString& path, QPoint at) {
    QMimeData file;
    file.setUrls({QUrl::fromLocalFile(path)});
    QDragEnterEvent enter(at, Qt::CopyAction, &file, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&view.window(), &enter);
    QDropEvent drop(at, Qt::CopyAction, &file, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&view.window(), &drop);
  }
  QString text(const QString& name) {
    const QQuickItem* item = view.find(name);
    return item ? item->property("text").toString() : QString();
  }
  void shootBoth(const QString& name) {
    for (const bool dark : {true, false}) {
      Theme::instance().setDark(dark);
      view.shoot(name + (dark ? "-dark" : "-light"));
    }
    Theme::instance().setDark(true);
  }

  ViewDriver view;
};

}  // namespace

TEST_F(Journey, Home) {
  speakToFile("Welcome to the show. Today we talk about the history of the city.", folder.path("talk.m4a"));
  auto window = std::make_unique<Window>(*account);
  ASSERT_TRUE(window->view.waitFor([&] { return window->view.find("importHere"); }));

  window->drop(folder.path("talk.m4a"), QPoint(900, 400));
  QSet<QString> seen;
  ASSERT_TRUE(window->view.waitFor(
      [&] {
        // Steps pass while the title is awaited, so they are gathered at each look. 11 characters
        // are just "Step 3 of 4", without what follows.
        seen << window->text("eyebrow").left(11);
        return window->text("title") == "Welcome to the show today we";
      },
      60'000));
  EXPECT_TRUE(seen.contains("Step 3 of 4"));

  window->view.click("createFirstFolder");
  ASSERT_TRUE(window->view.waitFor([&] { return window->view.find("folderName"); }));
  window->view.type("City");
  window->view.key(Qt::Key_Return);
  ASSERT_TRUE(window->view.waitFor([&] { return window->view.find("folder City"); }));
  // The id is made by the import, so it is read from the selection.
  const QString card = "card " + library().selectedPodcast().id;
  window->view.drag(window->view.middle(card), window->view.middle("folder City"), 8);
  window->view.click("folder City");
  EXPECT_TRUE(window->view.waitFor([&] { return window->view.find(card) && window->view.find("title"); }));
  window->shootBoth("journey-folder");
  QTest::qWait(500);  // Everything has gone to the back end, as when a person closes the window.

  // The next start finds it there, without the back end.
  window.reset();
  endProgram();
  backend.reset();
  startProgram();
  window = std::make_unique<Window>(*account);
  ASSERT_TRUE(window->view.waitFor([&] { return window->view.find("folder City"); }));
  window->view.click("folder City");
  EXPECT_TRUE(window->view.waitFor([&] { return window->text("title") == "Welcome to the show today we"; }));
  window.reset();
}
