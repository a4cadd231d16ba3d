/*
 * Puts one fake object in the place of the people, trash and multitrack sections and checks what
 * Home asks of it and shows. Tests steer it through its public fields. An import stays pending
 * until its shared result is set, which leaves time to look at the notice shown meanwhile.
 */
#include <gtest/gtest.h>

#include "app/views/home/home_window.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

/// People, the trash and multitrack in one, noting what Home asks of them.
struct NotedSections : TrashSection, PeopleSection, MultitrackSection {
  QStringList calls;
  int trashed = 2;
  bool busy = false;
  SharedResult<std::optional<QString>> imported;

  void clearSelection() override {}
  // One override answers for each base that declares it, so the people section and the trash leave
  // the same note.
  void selectFirst() override { calls << "select first"; }
  int count() const override { return trashed; }
  bool isEmptying() const override { return false; }
  Task<> empty() override {
    trashed = 0;
    // Comes after the count has dropped to 0, so that whoever reads it on this signal gets the new
    // number.
    Q_EMIT changed();
    co_return;
  }
  bool isBusy() const override { return busy; }
  void pause() override {}
  std::optional<QString> refusalOf(const QStringList& paths) const override {
    return paths.contains("/b.mp4") ? std::optional<QString>("No videos") : std::nullopt;
  }
  Task<std::optional<QString>> importFiles(QStringList, std::function<bool()>) override {
    co_return co_await imported;
  }
  // A cancelled import ends with the same nullopt as a successful one, so Home has to tell the two
  // apart by itself.
  void cancelImport() override { imported.set(std::nullopt); }
};

// A base of its own, because bases are constructed in the order in which they are listed: noted
// must exist before it is passed to HomeWindow.
struct Sections {
  std::shared_ptr<NotedSections> noted = std::make_shared<NotedSections>();
};

struct WithAllSections : testing::Test, Sections, HomeWindow {
  WithAllSections() : HomeWindow({noted, noted, noted}) {}
};

}  // namespace

TEST_F(WithAllSections, TheSidebarLeadsToEachAndEmptiesTheTrash) {
  add("1", "Pilot");
  ASSERT_TRUE(shows("Pilot"));
  view->click("people");
  EXPECT_FALSE(account->recordings()->hasSelectedPodcast());
  view->click("trash");
  EXPECT_EQ(noted->calls, QStringList({"select first", "select first"}));
  view->click("user");
  navigation->selectProfileMenuItem("language");
  EXPECT_EQ(account->selection()->page().kind, DetailPageKind::Language);
  shootBoth("home-all-sections");

  const auto answers = UIHelpers::answerWith([](const QString&) { return QStringLiteral("Empty"); });
  view->rightClick("trash");
  ASSERT_TRUE(view->waitFor([&] { return view->find("actionEmpty"); }));
  view->click("actionEmpty");
  EXPECT_TRUE(view->waitFor([&] { return !view->item("trash")->property("actionsEnabled").toBool(); }));
}

TEST_F(WithAllSections, SeveralFilesBecomeAPreparationUnlessThatIsRefusedOrCancelled) {
  const QPoint here(900, 400);
  drop({"/a.wav", "/b.mp4"}, here);
  drop({"/a.wav", "/b.wav"}, here);
  noted->busy = true;
  drop({"/c.wav"}, here);
  EXPECT_EQ(notices(),
            QStringList({"No videos", "Importing multitrack files", "An import is already starting."}));
  // Row 1 is the second notice, that of the running import. Closing it cancels the import, and
  // Home must stay on the podcasts.
  OrvoToast::instance().pressClose(OrvoToast::instance().rows()[1].item);
  EXPECT_TRUE(view->waitFor([&] { return !notices().contains("Importing multitrack files"); }));
  EXPECT_TRUE(navigation->isOnPodcasts());

  noted->busy = false;
  // The result set by the cancellation is still there, so this import needs no further help to
  // finish, and this time Home moves on to Multitrack.
  drop({"/a.wav", "/b.wav"}, here);
  EXPECT_TRUE(view->waitFor([&] { return navigation->section() == NavigationSection::Multitrack; }));
}
