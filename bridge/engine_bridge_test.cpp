/*
 * Tests the bridge from the caller's side against a test engine in a shared library: connecting,
 * calls and their failures, handles, change streams and token callbacks. Most tests load a project
 * or create a cache and run each task to its end with `resultOf`. The connection can't be undone,
 * so tests in one process share it, and the test of connecting needs a process where nothing has
 * connected yet.
 */
#include "bridge/engine_bridge.h"

#include <gtest/gtest.h>

#include "bridge/change_stream.h"
#include "bridge/engine_functions.h"
#include "bridge/token_task.h"
#include "bridge/wire/bridge_errors.h"
#include "testing/built_file.h"
#include "testing/result_of.h"
#include "testing/wait_for.h"

namespace {

void connect() {
  if (!EngineBridge::isInitialized())
    resultOf(
        EngineBridge::init(EngineLibrary::open(builtFile("bridge/test_engine/libbridge_test_engine.so"))));
}

template <class T>
QString failure(Task<T> task) {
  // `resultOf` rethrows what the task failed with; its text becomes the return value, so a test
  // can compare it.
  try {
    resultOf(std::move(task));
  } catch (const std::exception& error) {
    return QString::fromUtf8(error.what());
  }
  return QStringLiteral("no failure");
}

/// A project with so many words. With an empty path it can't be loaded.
Task<OrvoEditorHandle> load(const QString& path = QStringLiteral("3")) {
  connect();
  return OrvoEditorHandle::loadProject(path, {}, {}, {}, {}, {}, {}, {}, {}, {}, {});
}

// Asks through a static operation, so counting needs no handle that would itself keep a project
// alive.
quint64 liveProjects() { return OrvoEditorHandle::audioJobProgress(QString())->framesDone; }

TEST(EngineBridge, ConnectsOnceAndOnlyToAnEngineOfTheSameInterface) {
  if (EngineBridge::isInitialized()) GTEST_SKIP() << "needs a process of its own";
  // Without a connection an asynchronous call fails through its task, while a synchronous one
  // throws at the call itself.
  EXPECT_TRUE(failure(takeLastPanic()).contains(u"has not been initialised"));
  EXPECT_THROW(OrvoEditorHandle::audioJobProgress(QString()), BridgeError);
  EXPECT_THROW(EngineLibrary::open(QStringLiteral("/nowhere/engine.so")), BridgeError);

  EXPECT_TRUE(failure(EngineBridge::init(
                          EngineLibrary::open(builtFile("bridge/test_engine/libbridge_other_engine.so"))))
                  .contains(u"different interface"));
  EXPECT_FALSE(EngineBridge::isInitialized());

  connect();
  // Calls `init` directly, because `connect` does nothing once the bridge is connected.
  EXPECT_TRUE(failure(EngineBridge::init(
                          EngineLibrary::open(builtFile("bridge/test_engine/libbridge_test_engine.so"))))
                  .contains(u"twice"));
  EXPECT_EQ(resultOf(takeLastPanic()), std::nullopt);
}

TEST(EngineBridge, NamesAnEntryPointThatTheLibraryLacks) {
  try {
    EngineLibrary::open(builtFile("bridge/test_engine/libbridge_other_engine.so")).find("orvo_engine_call");
    ADD_FAILURE();
  } catch (const BridgeError& error) {
    EXPECT_TRUE(error.message.contains(u"orvo_engine_call"));
    EXPECT_TRUE(error.message.contains(builtFile("bridge/test_engine/libbridge_other_engine.so")));
  }
}

TEST(EngineCall, CarriesArgumentsAndResults) {
  auto project = resultOf(load());
  // The id is 2^63 + 1, too large for a signed 64-bit number. It must come back as
  // 9223372036854775809 and not as a negative number.
  auto info = resultOf(project.getUnitInfo(0x8000000000000001));
  EXPECT_EQ(info.auxiliaryText, QStringLiteral("9223372036854775809"));
  EXPECT_EQ(info.attributes.value(QStringLiteral("a")), QStringLiteral("ü"));
  auto groups = resultOf(project.getSpeakerGroups());
  ASSERT_EQ(groups.size(), 1);
  EXPECT_EQ(groups[0].words[0].text, QStringLiteral("müde"));
  EXPECT_EQ(groups[0].words[2].endMs, 850);
}

TEST(EngineCall, ReportsEachKindOfFailure) {
  EXPECT_EQ(failure(load(QString())), QStringLiteral("EngineException(Project file not found)"));
  auto project = resultOf(load());
  EXPECT_EQ(failure(project.undo()), QStringLiteral("EngineException(The engine can't do this yet: undo)"));
  EXPECT_THROW(resultOf(project.getMasterGainDb()), EnginePanicException);
  // These two have no error of their own: the bare bytes of the text must still be seen.
  const QString unexpected = failure(project.awaitDetectors());
  // The bytes are expected as spaced hex, beginning with "6e 6f 20" for "no ".
  EXPECT_TRUE(unexpected.endsWith(QString(QByteArray("no detectors").toHex(' '))));
  EXPECT_TRUE(unexpected.contains(u"(no detectors)"));
  EXPECT_THROW(project.getBreathScanProgress(), BridgeError);
}

TEST(EngineCall, APanicIsReportedOnce) {
  auto project = resultOf(load());
  // Panics are kept only after this call; without it `takeLastPanic` would have nothing to return.
  resultOf(installPanicHook());
  failure(project.getMasterGainDb());
  EXPECT_EQ(resultOf(takeLastPanic()), QStringLiteral("getMasterGainDb: out of tune"));
  EXPECT_EQ(resultOf(takeLastPanic()), std::nullopt);
}

TEST(EngineCall, AnswersMayComeInAnyOrder) {
  auto project = resultOf(load());
  // This call stays open while the later `getStateVersion` is answered. The renaming then
  // completes it, with the new name as its result.
  auto first = project.executeAssistantTool(QString());  // answered by the renaming
  EXPECT_EQ(resultOf(project.getStateVersion()), 1u);
  EXPECT_FALSE(first.isReady());
  auto second = project.renameCommit(0, QStringLiteral("late"));
  EXPECT_EQ(resultOf(std::move(first)), QStringLiteral("late"));
  resultOf(std::move(second));
}

TEST(EngineCall, ACallThatTheEngineDropsFails) {
  auto project = resultOf(load());
  auto dropped = project.executeAssistantTool(QString());
  // Gives back the test's own reference to the project. The open call must then fail instead of
  // waiting for ever.
  project = {};
  EXPECT_TRUE(failure(std::move(dropped)).contains(u"given up"));
}

TEST(EngineHandle, KeepsItsObjectUntilTheLastReferenceIsGone) {
  auto project = resultOf(load());
  // The number includes the project just loaded, so it must fall to `live - 1` once that is gone.
  quint64 live = liveProjects();
  {
    OrvoEditorHandle copy = project;
    auto running = project.getStateVersion();
    // Copies share their state: disposing one disposes `copy` as well, and the second `dispose`
    // must not give back another count.
    project.dispose();
    project.dispose();
    EXPECT_TRUE(copy.isDisposed());
    EXPECT_EQ(resultOf(std::move(running)), 1u);  // the call had a count of its own
    EXPECT_THROW(resultOf(copy.getStateVersion()), DisposedHandleError);
    EXPECT_THROW(copy.getBreathScanGeneration(), DisposedHandleError);
  }
  // Polled, since the engine may let go of the object a little after the result has arrived.
  EXPECT_TRUE(waitFor([&] { return liveProjects() == live - 1; }));
  {
    // Never disposed: leaving the scope must give the count back. Meanwhile the number is `live -
    // 1 + 1`, which is `live`.
    auto forgotten = resultOf(load());
    EXPECT_EQ(liveProjects(), live);
  }
  EXPECT_TRUE(waitFor([&] { return liveProjects() == live - 1; }));
}

TEST(EngineHandle, TravelsAsAnArgument) {
  auto project = resultOf(load());
  auto cache = resultOf(WaveformCache::newInstance(QStringLiteral("peaks")));
  resultOf(project.setWaveformCache(cache));
  // Reading "peaks" back through the project shows that the engine received the very cache that
  // was passed.
  EXPECT_EQ(resultOf(project.getUnitInfo(1)).audioFileId, QStringLiteral("peaks"));
  cache.dispose();
  EXPECT_THROW(resultOf(project.setWaveformCache(cache)), DisposedHandleError);
}

// Records what a stream delivers and how often it ends. The callbacks hold `this`, so a `Heard` is
// declared before its stream and thus destroyed after it.
struct Heard {
  QList<quint64> items;
  int ends = 0;
  QString error;

  void listenTo(ChangeStream& stream) {
    stream.listen([this](quint64 item) { items.append(item); },
                  [this](std::exception_ptr reason) {
                    ++ends;
                    try {
                      // A null reason is a normal end and leaves `error` empty.
                      if (reason) std::rethrow_exception(reason);
                    } catch (const std::exception& failure) {
                      error = QString::fromUtf8(failure.what());
                    }
                  });
  }
};

TEST(ChangeStream, DeliversEveryItemUntilTheEngineEndsIt) {
  connect();
  auto cache = resultOf(WaveformCache::newInstance(QString()));
  Heard heard, later;
  ChangeStream changes = cache.changes(), next = cache.changes();
  later.listenTo(next);
  EXPECT_TRUE(waitFor([&] { return later.items.size() == 2; }));
  // Checked without waiting: `listen` must hand over the stored items before it returns.
  heard.listenTo(changes);
  EXPECT_EQ(heard.items, (QList<quint64>{7, 7})) << "what came before anyone listened has waited";
  resultOf(cache.close());
  EXPECT_TRUE(waitFor([&] { return later.ends == 1; }));
  EXPECT_EQ(later.error, QString());
}

TEST(ChangeStream, EndsWithAnErrorAndNeverAfterCancel) {
  connect();
  auto cache = resultOf(WaveformCache::newInstance(QStringLiteral("broken")));
  Heard heard, cancelled, refused;
  ChangeStream changes = cache.changes();
  heard.listenTo(changes);
  ChangeStream stopped = cache.changes();
  cancelled.listenTo(stopped);
  // Cancelled at once, so neither an item nor the coming error may reach this listener.
  stopped.cancel();
  EXPECT_TRUE(waitFor([&] { return heard.ends == 1; }));
  EXPECT_EQ(heard.error, QStringLiteral("EngineException(the disk is gone)"));
  cache.dispose();
  // Asking a disposed cache for changes doesn't throw; the listener gets the failure as the end of
  // the stream.
  ChangeStream late = cache.changes();
  refused.listenTo(late);
  EXPECT_TRUE(refused.error.contains(u"disposed"));
  EXPECT_TRUE(cancelled.items.isEmpty());
  EXPECT_EQ(cancelled.ends, 0);
}

TEST(ChangeStream, AListenerMayCancelIt) {
  connect();
  auto cache = resultOf(WaveformCache::newInstance(QString()));
  ChangeStream changes = cache.changes();
  auto calls = std::make_shared<int>(0);
  changes.listen([&changes, calls, watched = std::weak_ptr(calls)](quint64) {
    // Copied to the stack, because the captured `watched` would go with the listener if `cancel`
    // destroyed it. The test and the listener hold one reference each, so the count is 2 while the
    // listener lives and would be 1 without it.
    const std::weak_ptr<int> mine = watched;
    ++*calls;
    changes.cancel();
    EXPECT_GT(mine.use_count(), 1) << "the listener lives until it returns";
  });
  resultOf(cache.close());
  // A cache like this sends two items to a stream; cancelling during the first must hold back the
  // second.
  EXPECT_EQ(*calls, 1);
}

TEST(TokenProvider, AnswersTheEngineAndIsLetGo) {
  auto project = resultOf(load());
  // Each provider's function holds a copy, so the use count shows whether one is still kept
  // somewhere.
  auto alive = std::make_shared<int>();
  auto ask = [&](Task<std::optional<QString>> (*read)()) {
    resultOf(project.setTtsConfig(QString(), {}, tokenFrom([alive, read] { return read(); }), true));
    return resultOf(project.assistantCommand(QString()));
  };
  EXPECT_EQ(ask([]() -> Task<std::optional<QString>> { co_return QStringLiteral("secret"); }),
            QStringLiteral("secret"));
  EXPECT_EQ(ask([]() -> Task<std::optional<QString>> { co_return std::nullopt; }),
            QStringLiteral("no token"));
  // The `co_return` is never reached but makes the lambda a coroutine, so the exception ends up in
  // its task and isn't thrown at the caller.
  EXPECT_EQ(ask([]() -> Task<std::optional<QString>> {
              throw std::runtime_error("signed out");
              co_return std::nullopt;
            }),
            QStringLiteral("no token"));
  // Only the test's own reference is left when all providers are gone. The engine reports that by
  // a message, hence the wait.
  EXPECT_TRUE(waitFor([&] { return alive.use_count() == 1; }));
}

}  // namespace
