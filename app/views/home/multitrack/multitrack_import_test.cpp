#include "app/views/home/home_window.h"
#include "app/views/multitrack/page/multitrack_window.h"

TEST(MultitrackImport, SeveralFilesBecomeAPreparationUnlessThatIsRefused) {
  if (EngineBridge::isInitialized()) GTEST_SKIP() << "needs a process of its own";
  const EngineInUse engine;
  HomeWindow home;
  const QPoint here(900, 400);
  home.drop({"/a.wav", "/b.mp4"}, here);
  EXPECT_EQ(home.notices(),
            QStringList("Import cancelled: video files must be imported on their own. Multitrack recordings "
                        "accept audio files only."));
  home.drop(speakInTurns(home.session.folder, 2, 8), here);
  EXPECT_TRUE(home.view->waitFor([&] { return home.navigation->section() == NavigationSection::Multitrack; },
                                 30'000));
  EXPECT_TRUE(home.view->waitFor([&] { return home.view->find("track Guest 2.wav"); }));
  shootBoth(*home.view, "multitrack-section");
}
