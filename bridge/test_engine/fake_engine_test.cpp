// A program of its own: a process has one engine, and the other tests open one from a file.
#include "testing/fake_engine.h"

#include <gtest/gtest.h>

namespace {

struct Project {};

TEST(FakeEngine, DoesWhatItIsTold) {
  FakeEngine engine;
  engine.on<editor_operation::deleteRange>(
      [](Project&, quint64 from, quint64 to) { return std::optional<quint64>(to - from); });
  auto handle = engine.handle<OrvoEditorHandle>(std::make_shared<Project>());
  EXPECT_EQ(resultOf(handle.deleteRange(3, 8)), 5u);
  EXPECT_THROW(resultOf(handle.undo()), EngineException);
}

}  // namespace
