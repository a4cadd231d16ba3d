#include <gtest/gtest.h>

#include "app/views/home/home_window.h"

namespace {

struct NotedMultitrack : MultitrackSection {
  bool busy = false;
  SharedResult<std::optional<QString>> imported;

  bool isBusy() const override { return busy; }
  void pause() override {}
  std::optional<QString> refusalOf(const QStringList& paths) const override {
    return paths.contains("/b.mp4") ? std::optional<QString>("No videos") : std::nullopt;
  }
  Task<std::optional<QString>> importFiles(QStringList, std::function<bool()>) override {
    co_return co_await imported;
  }
  void cancelImport() override { imported.set(std::nullopt); }
};

struct HomeWithMultitrack : testing::Test, HomeWindow {
  std::shared_ptr<NotedMultitrack> multitrack;
  explicit HomeWithMultitrack(std::shared_ptr<NotedMultitrack> noted = std::make_shared<NotedMultitrack>())
      : HomeWindow(noted), multitrack(noted) {}
};

}  // namespace

TEST_F(HomeWithMultitrack, SeveralFilesBecomeAPreparationUnlessThatIsRefusedOrCancelled) {
  const QPoint here(900, 400);
  drop({"/a.wav", "/b.mp4"}, here);
  drop({"/a.wav", "/b.wav"}, here);
  multitrack->busy = true;
  drop({"/c.wav"}, here);
  EXPECT_EQ(notices(),
            QStringList({"No videos", "Importing multitrack files", "An import is already starting."}));
  OrvoToast::instance().pressClose(OrvoToast::instance().rows()[1].item);
  EXPECT_TRUE(view->waitFor([&] { return !notices().contains("Importing multitrack files"); }));
  EXPECT_TRUE(navigation->isOnPodcasts());

  multitrack->busy = false;
  drop({"/a.wav", "/b.wav"}, here);
  EXPECT_TRUE(view->waitFor([&] { return navigation->section() == NavigationSection::Multitrack; }));
}
