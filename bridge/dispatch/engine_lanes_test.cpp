/*
 * Checks that one object's ordered work keeps its order while other objects and jobs go on beside
 * it.
 */
#include "bridge/dispatch/engine_lanes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <future>

namespace {

struct Project {
  std::vector<int> order;
};

TEST(EngineLanes, AnObjectsWorkRunsInOrderAndJobsBesideIt) {
  EngineLanes lanes;
  auto project = std::make_shared<Project>();
  std::promise<void> go, done;
  // Blocks the project's lane until the job below sets `go`, so the hundred numbers pile up behind
  // it. If another object or a job waited for this lane, the test would hang.
  lanes.run(Lane::Ordered, project, [&] { go.get_future().wait(); });
  for (int i = 0; i < 100; ++i)
    lanes.run(Lane::Ordered, project, [&project, i] { project->order.push_back(i); });
  lanes.run(Lane::Ordered, project, [&] { done.set_value(); });
  // Neither another object nor a job waits for the blocked one.
  lanes.run(Lane::Ordered, std::make_shared<Project>(),
            [&] { lanes.run(Lane::Pool, project, [&] { go.set_value(); }); });
  done.get_future().wait();
  ASSERT_EQ(project->order.size(), 100u);
  EXPECT_TRUE(std::is_sorted(project->order.begin(), project->order.end()));
  lanes.shutDown(1000);
}

}  // namespace
