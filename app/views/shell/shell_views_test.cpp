#include <gtest/gtest.h>

#include <QClipboard>

#include "app/services/quit_sequence.h"
#include "app/state/sign_in/login_cubit.h"
#include "app/views/shell/quit_overlay_host.h"
#include "testing/test_browser.h"
#include "testing/test_session.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"

namespace {

constexpr QSize windowSize(1300, 768);

/// Saves the window once dark and once light, for people to look at.
void shootBoth(ViewDriver& view, const QString& name) {
  for (const bool dark : {true, false}) {
    Theme::instance().setDark(dark);
    view.shoot(name + (dark ? "-dark" : "-light"));
  }
  Theme::instance().setDark(true);
}

struct SignInPage : testing::Test {
  TestSession session;
  std::shared_ptr<TestBrowser> browser = std::make_shared<TestBrowser>();
  AuthSession auth{browser, session.credentials, session.maintenance, session.analytics};
  std::shared_ptr<LoginCubit> login = std::make_shared<LoginCubit>(auth, session.preferences, session.cubit);
  ViewDriver view{"ShellViews", "LoginPage", {{"login", QVariant::fromValue(login.get())}}, windowSize};

  bool isUsable(const char* button) { return view.item(button)->property("enabled").toBool(); }
};

}  // namespace

TEST_F(SignInPage, LeadsThroughTheBrowserAndBack) {
  shootBoth(view, "sign-in");
  browser->opens = false;
  view.click("signIn");
  EXPECT_FALSE(isUsable("signIn"));
  EXPECT_FALSE(isUsable("signUp"));
  shootBoth(view, "sign-in-without-browser");
  view.click("copyAddress");
  EXPECT_EQ(QGuiApplication::clipboard()->text(), "https://signin.example/authorize?state=1");
  view.click("cancelSignIn");
  EXPECT_TRUE(isUsable("signIn"));
  EXPECT_FALSE(view.item("loginError")->isVisible());

  view.click("signUp");
  browser->refuse(AuthorizationError("access_denied", "beta_locked"));
  EXPECT_TRUE(view.item("loginError")->isVisible());
  shootBoth(view, "sign-in-refused");
}
