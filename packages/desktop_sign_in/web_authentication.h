#pragma once

#include <QUrlQuery>

#include "core/state/observable.h"
#include "packages/desktop_sign_in/token_endpoint.h"

struct SignInRequest {
  Tenant tenant;
  QString audience;
  QStringList scopes;
  /// Where the provider sends the browser afterwards: a link that this program opens.
  QString redirectUrl;
  /// Added to the authorisation address, in this order.
  FormFields parameters = {};
  /// False when the computer couldn't be told to open the program's links. No browser is opened then.
  bool linksLeadBack = true;
};

/// A sign-in that waits for the browser. When the browser didn't open, the user can open `address` by hand.
struct WaitingSignIn {
  QUrl address;
  bool browserOpened = true;
  bool linksLeadBack = true;
  bool operator==(const WaitingSignIn&) const = default;
};

/// Signs somebody in through the browser.
class WebAuthentication {
 public:
  virtual ~WebAuthentication() = default;
  /// Throws a SignInError or HttpFailure. A second sign-in cancels the first.
  virtual Task<Credentials> login(SignInRequest request) = 0;
  /// Ends the wait for the browser.
  virtual void cancel() {}
  Observable<std::optional<WaitingSignIn>>& waiting() { return waiting_; }

 private:
  Observable<std::optional<WaitingSignIn>> waiting_;
};

/// Opens the system's browser at the provider's page and waits, at most 300 s, for the link that leads back.
/// The code it carries is exchanged for credentials with a proof that only this run of the program has.
class DesktopWebAuthPlatform : public WebAuthentication {
 public:
  /// False as soon as it is known that the page didn't open. The sign-in doesn't wait for the answer.
  using OpenBrowser = std::function<Task<bool>(QUrl)>;

  /// `links` are the links with which this program is opened.
  DesktopWebAuthPlatform(EventStream<QString>& links, OpenBrowser openBrowser,
                         Clock& clock = SystemClock::instance());

  Task<Credentials> login(SignInRequest request) override;
  void cancel() override { giveUp(QStringLiteral("cancelled by user")); }

 private:
  Task<QUrlQuery> waitForAnswer(SignInRequest request, QUrl address, QString state);
  Task<> openBrowser(QUrl address, SharedResult<QUrlQuery> answer);
  void giveUp(const QString& reason);

  EventStream<QString>& links_;
  OpenBrowser openBrowser_;
  Clock& clock_;
  TokenEndpoint endpoint_;
  std::optional<SharedResult<QUrlQuery>> answer_;
};
