/*
 * Checks the cache service against a fake engine in a temporary folder, with the signed-in user as
 * a plain variable that a test changes between calls. The fixture notes the path of each opening
 * and counts the closings. `peaks` stands behind the newest cache, and through its listener a test
 * sends changes as the engine would.
 */
#include "app/services/engine/waveform_cache_service.h"

#include <gtest/gtest.h>

#include <QDir>

#include "app/services/storage/app_paths.h"
#include "testing/fake_engine.h"
#include "testing/temporary_folder.h"

namespace {

struct Peaks {
  QString path;
  std::optional<ChangeSink> listener;
};

struct WaveformCacheServiceTest : testing::Test {
  WaveformCacheServiceTest() {
    AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
    engine.on<cache_operation::newInstance>([this](const QString& path) {
      opened << path;
      peaks = std::make_shared<Peaks>(Peaks{path, {}});
      return engine.handle<WaveformCache>(peaks);
    });
    engine.on<cache_operation::changes>([](Peaks& peaks, const ChangeSink& sink) { peaks.listener = sink; });
    engine.on<cache_operation::close>([this](Peaks&) { ++closed; });
  }

  // Gives the message of the failure. A task that succeeds gives a text that no test expects, so a
  // missing exception shows up as a mismatch.
  template <class T>
  static QString failure(Task<T> task) {
    try {
      resultOf(std::move(task));
    } catch (const std::exception& error) {
      return QString::fromUtf8(error.what());
    }
    return "no failure";
  }

  TemporaryFolder folder;
  FakeEngine engine;
  std::shared_ptr<Peaks> peaks;
  QStringList opened;
  int closed = 0;
  std::optional<QString> user = "ann";
  std::shared_ptr<WaveformCacheService> service =
      std::make_shared<WaveformCacheService>([this] { return user; });
};

TEST_F(WaveformCacheServiceTest, OpensOneCacheForEachAccount) {
  user.reset();
  EXPECT_EQ(failure(service->handle()), "Waveform cache requires an account");
  user = "ann";
  Task<WaveformCache> first = service->handle();
  Task<WaveformCache> second = service->handle();
  EXPECT_EQ(resultOf(std::move(first)), resultOf(std::move(second)));
  EXPECT_EQ(opened, QStringList(AppPaths::waveformCache("ann")));

  resultOf(service->reset());
  EXPECT_EQ(closed, 1);
  user = "ben";
  resultOf(service->handle());
  EXPECT_EQ(opened.last(), AppPaths::waveformCache("ben"));

  resultOf(service->reset(true));
  EXPECT_FALSE(QDir(AppPaths::waveformCacheRoot()).exists());
  resultOf(service->close());
  EXPECT_EQ(failure(service->handle()), "Waveform cache service closed");
}

TEST_F(WaveformCacheServiceTest, ACacheThatIsBeingOpenedAtAResetReachesNobody) {
  // The three calls are made before any result is awaited: the reset overtakes the first opening,
  // and the last call gets a session of its own.
  Task<WaveformCache> early = service->handle();
  Task<> reset = service->reset();
  Task<WaveformCache> late = service->handle();
  EXPECT_EQ(failure(std::move(early)), "Waveform cache session ended");
  resultOf(std::move(reset));
  EXPECT_TRUE(resultOf(std::move(late)));
  // Holds whether or not the engine had begun the early cache: one opened and none closed, or two
  // opened and one closed.
  EXPECT_EQ(opened.size(), closed + 1);
}

TEST_F(WaveformCacheServiceTest, TellsChangesUntilItIsReset) {
  int changes = 0;
  const Subscription listener = service->changes().listen([&] { ++changes; });
  resultOf(service->handle());
  const auto before = peaks;
  before->listener->send(7);
  resultOf(nextTurn());
  EXPECT_EQ(changes, 1);
  resultOf(service->reset());
  // The old listener can still be called, but the reset has cancelled the service's subscription,
  // so the count stays at 1.
  before->listener->send(8);
  resultOf(nextTurn());
  EXPECT_EQ(changes, 1);
}

}  // namespace
