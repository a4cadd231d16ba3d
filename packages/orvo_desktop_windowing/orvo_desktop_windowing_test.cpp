/*
 * Checks the sizing, the question before closing and the full-screen states on real windows.
 * Closing goes on in a later turn of the event loop, so those tests let events run before they
 * look at the window.
 */
#include "packages/orvo_desktop_windowing/orvo_desktop_windowing.h"

#include <gtest/gtest.h>

#include <QScreen>
#include <QTest>

#include "testing/wait_for.h"

TEST(OrvoDesktopWindowing, TheWindowFitsIntoTheWorkArea) {
  struct {
    QSize workArea, size;
  } const cases[] = {
      {{1280, 720}, {1280, 720}}, {{2560, 1400}, {1300, 768}}, {{1920, 700}, {1300, 700}}, {{}, {1300, 768}}};
  // Covers a smaller area, a larger one, one that is only too low, and an empty one.
  for (const auto& [workArea, size] : cases)
    EXPECT_EQ(OrvoDesktopWindowing::fittedWindowSize(workArea), size);
}

TEST(OrvoDesktopWindowing, TheFrameFitsToo) {
  QWindow window;
  OrvoDesktopWindowing::configureMainWindow(window);
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowExposed(&window, 30'000));
  ASSERT_FALSE(window.frameMargins().isNull());
  // Holds on a screen narrower than 1300 plus the frame: the content then gets the work area less
  // the frame, and the two add up to the full width.
  EXPECT_EQ(window.frameGeometry().width(), window.screen()->availableSize().width());
}

TEST(OrvoDesktopWindowing, ClosingAsksOnceAndOnlyAYesClosesTheWindow) {
  QWindow window;
  int asked = 0;
  std::vector<SharedResult<bool>> answers(3);
  OrvoDesktopWindowing::interceptWindowClose(
      window, [&]() -> Task<bool> { co_return co_await answers[size_t(asked++)]; });
  window.show();
  window.close();
  window.close();
  // The second request came while the first question was open.
  EXPECT_EQ(asked, 1);
  answers[0].set(false);
  // Lets the refusal finish, without which the next request wouldn't ask.
  QCoreApplication::processEvents();
  EXPECT_TRUE(window.isVisible());

  window.close();
  EXPECT_EQ(asked, 2);
  // A question that fails counts as a yes.
  answers[1].fail(std::make_exception_ptr(std::runtime_error("no way to ask")));
  EXPECT_TRUE(waitFor([&] { return !window.isVisible(); }));
}

// The answer comes while the close request is still being handled, so the second close has to wait
// a turn.
TEST(OrvoDesktopWindowing, AnAnswerThatIsKnownAtOnceClosesTheWindowToo) {
  QWindow window;
  OrvoDesktopWindowing::interceptWindowClose(window, []() -> Task<bool> { co_return true; });
  window.show();
  OrvoDesktopWindowing::closeWindow(window);
  EXPECT_TRUE(waitFor([&] { return !window.isVisible(); }));
}

TEST(OrvoDesktopWindowing, FullScreenIsToldAndLeadsBackToTheSizeBefore) {
  QWindow window;
  window.show();
  OrvoDesktopWindowing::toggleMaximize(window);
  std::optional<bool> isFullScreen;
  OrvoDesktopWindowing::watchFullScreen(window, [&isFullScreen](bool is) { isFullScreen = is; });
  EXPECT_EQ(isFullScreen, false);
  OrvoDesktopWindowing::toggleFullScreen(window);
  EXPECT_EQ(isFullScreen, true);
  // Has no effect in full screen; if it had, the window wouldn't be maximized at the end.
  OrvoDesktopWindowing::toggleMaximize(window);
  OrvoDesktopWindowing::toggleFullScreen(window);
  EXPECT_EQ(isFullScreen, false);
  EXPECT_EQ(window.windowStates(), Qt::WindowMaximized);
}
