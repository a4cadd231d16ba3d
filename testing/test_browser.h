#pragma once

#include "core/waiting/shared_result.h"
#include "packages/desktop_sign_in/sign_in_errors.h"
#include "packages/desktop_sign_in/web_authentication.h"

/// A browser in which the test decides what becomes of the sign-in.
class TestBrowser : public WebAuthentication {
 public:
  /// What the identity provider was last asked for.
  SignInRequest request;
  /// Whether the browser opens at all.
  bool opens = true;

  Task<Credentials> login(SignInRequest asked) override {
    request = asked;
    answer_ = {};
    const SharedResult<Credentials> answer = answer_;
    waiting().set(WaitingSignIn{QUrl(QStringLiteral("https://signin.example/authorize?state=1")), opens,
                                asked.linksLeadBack});
    std::exception_ptr failure;
    Credentials credentials;
    try {
      credentials = co_await answer;
    } catch (...) {
      failure = std::current_exception();
    }
    waiting().set(std::nullopt);
    if (failure) std::rethrow_exception(failure);
    co_return credentials;
  }
  void cancel() override { refuse(SignInCancelled(QStringLiteral("cancelled by user"))); }

  void signIn(const QString& subject) {
    answer_.set(Credentials{.userProfile = UserProfile::fromClaims({{"sub", subject.toStdString()}})});
  }
  template <class Failure>
  void refuse(Failure failure) {
    answer_.fail(std::make_exception_ptr(failure));
  }

 private:
  SharedResult<Credentials> answer_;
};
