#include "core/values/semver.h"

#include <gtest/gtest.h>

TEST(Semver, OrdersVersions) {
  const struct {
    const char *a, *b;
    int order;
  } cases[] = {
      {"1.2.3", "V1.2.3+45", 0},
      {"1.2", "1.2.0", 0},
      {"1.10.0", "1.9.9", 1},
      {"1.2.3-beta.2", "1.2.3-beta.10", -1},
      {"1.2.3-beta", "1.2.3", -1},
      {"1.2.3-1", "1.2.3-alpha", -1},
      {"1.2.3-alpha", "1.2.3-alpha.1", -1},
      {"1.2.3.9", "1.2.3.1", 0},
  };
  for (const auto& [a, b, order] : cases) {
    EXPECT_EQ(compareSemver(a, b) > 0, order > 0) << a << " " << b;
    EXPECT_EQ(compareSemver(b, a) > 0, order < 0) << a << " " << b;
  }
}
