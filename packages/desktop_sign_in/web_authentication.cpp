/*
 * Signs a user in by OAuth's authorization code flow with PKCE. login() draws the random texts,
 * builds the provider's address and hands it to waitForAnswer(), which listens for the link that
 * leads back; login() then reads the link's query and exchanges its code at the token endpoint.
 * The wait hangs on one shared result that the matching link, the timer or giveUp() settles. The
 * object keeps the latest such result, so that a new sign-in or cancel() can end the wait.
 */
#include "packages/desktop_sign_in/web_authentication.h"

#include <QCryptographicHash>
#include <QRandomGenerator>
#include <chrono>

#include "packages/desktop_sign_in/sign_in_errors.h"

using namespace std::chrono_literals;

namespace {

constexpr auto longestWait = 300s;

/// Letters that need no escaping in an address, drawn by the system's secure generator.
QString randomText(int length) {
  static const QString letters =
      QStringLiteral("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~");
  QString text;
  // bounded() leaves out its upper end: with 66 letters it draws 0 to 65.
  for (int i = 0; i < length; i++) text += letters[QRandomGenerator::system()->bounded(int(letters.size()))];
  return text;
}

// The address carries only this hash; the verifier itself follows with the code. SHA-256 gives 32
// bytes, which are 44 letters in Base64 and 43 without the closing "=".
QString challengeOf(const QString& verifier) {
  return QString::fromLatin1(QCryptographicHash::hash(verifier.toLatin1(), QCryptographicHash::Sha256)
                                 .toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals));
}

QUrl parseLink(QString text) {
  // Takes off a pair of single quotes: 'a:b' has five letters, and mid(1, 3) leaves a:b.
  if (text.startsWith(QLatin1Char('\''))) text = text.mid(1, text.size() - 2);
  return QUrl(text);
}

// The query isn't compared, because the answer arrives in it.
bool leadsTo(const QUrl& link, const QUrl& redirect) {
  return link.scheme() == redirect.scheme() && link.authority() == redirect.authority() &&
         link.path() == redirect.path();
}

/// A blank may arrive as "+".
QString wordsOf(const QUrlQuery& query, const char* name) {
  // Read in its encoded form, so that a real plus sign survives: "a+b%2Bc" becomes "a b%2Bc" and
  // then "a b+c".
  QString encoded = query.queryItemValue(QLatin1String(name), QUrl::FullyEncoded);
  return QUrl::fromPercentEncoding(encoded.replace(u'+', u' ').toLatin1());
}

QUrl authorizationAddress(const SignInRequest& request, const QString& verifier, const QString& state,
                          const QString& nonce) {
  FormFields parameters = {{"response_type", "code"},
                           {"client_id", request.tenant.clientId},
                           {"redirect_uri", request.redirectUrl},
                           {"code_challenge", challengeOf(verifier)},
                           {"code_challenge_method", "S256"},
                           {"scope", request.scopes.join(u' ')},
                           {"state", state},
                           {"nonce", nonce}};
  // An audience among the extra parameters is passed over, so that the address holds just the
  // request's own.
  for (const auto& parameter : request.parameters)
    if (parameter.first != QLatin1String("audience")) parameters.append(parameter);
  parameters.append({"audience", request.audience});
  QUrl address(request.tenant.address("/authorize"));
  address.setQuery(QString::fromLatin1(formEncoded(parameters)), QUrl::StrictMode);
  return address;
}

}  // namespace

DesktopWebAuthPlatform::DesktopWebAuthPlatform(EventStream<QString>& links, OpenBrowser openBrowser,
                                               Clock& clock)
    : links_(links), openBrowser_(std::move(openBrowser)), clock_(clock), endpoint_(clock) {}

Task<Credentials> DesktopWebAuthPlatform::login(SignInRequest request) {
  // Must come before waitForAnswer() replaces answer_, or the earlier wait could no longer be
  // reached.
  giveUp(QStringLiteral("another sign-in began"));
  // PKCE allows a verifier of 43 to 128 letters. The state is compared when a link arrives; the
  // nonce goes into the address and later to the endpoint.
  const QString verifier = randomText(128), state = randomText(32), nonce = randomText(32);
  const QUrlQuery answer =
      co_await waitForAnswer(request, authorizationAddress(request, verifier, state, nonce), state);
  // A refusal comes back as a link too and has no code, so it is looked for first.
  if (answer.hasQueryItem(QStringLiteral("error")))
    throw AuthorizationError(wordsOf(answer, "error"), wordsOf(answer, "error_description"));
  const QString code = answer.queryItemValue(QStringLiteral("code"), QUrl::FullyDecoded);
  if (code.isEmpty()) throw SignInError(QStringLiteral("The sign-in's answer holds no code"));
  // The provider hashes the verifier and compares it with the challenge from the address. The
  // redirect address has to be the same as there.
  const FormFields form = {{"grant_type", "authorization_code"},
                           {"code", code},
                           {"redirect_uri", request.redirectUrl},
                           {"code_verifier", verifier},
                           {"client_id", request.tenant.clientId}};
  Credentials asked;
  asked.scopes = request.scopes;
  co_return co_await endpoint_.request(request.tenant, form, asked, nonce);
}

Task<QUrlQuery> DesktopWebAuthPlatform::waitForAnswer(SignInRequest request, QUrl address, QString state) {
  const QUrl redirect(request.redirectUrl);
  // Its copies share one outcome: the listener, the timer, answer_ and the wait below all mean the
  // same result.
  const SharedResult<QUrlQuery> answer;
  answer_ = answer;
  const auto subscription = links_.listen([answer, redirect, state](const QString& text) {
    const QUrl link = parseLink(text);
    const QUrlQuery query(link);
    // Any page can open the program's links: only the answer to this very sign-in counts.
    if (leadsTo(link, redirect) && query.queryItemValue(QStringLiteral("state"), QUrl::FullyDecoded) == state)
      answer.set(query);
  });
  const auto limit =
      clock_.startTimer(longestWait, [answer] { answer.fail(std::make_exception_ptr(SignInTimedOut())); });
  // Set before the browser is launched, since openBrowser() may have to correct it. When links
  // don't lead back, the user gets the address at once and no browser is tried.
  waiting().set(WaitingSignIn{address, request.linksLeadBack, request.linksLeadBack});
  if (request.linksLeadBack) launch(openBrowser(address, answer), "Opening the browser");
  std::exception_ptr failure;
  QUrlQuery query;
  try {
    query = co_await answer;
  } catch (...) {
    // Kept instead of thrown on, so that the entry in waiting() is cleared after success and
    // failure alike. The address tells two sign-ins apart because each has its own state in it.
    failure = std::current_exception();
  }
  // Unless a newer sign-in waits now.
  if (waiting().value() && waiting().value()->address == address) waiting().set(std::nullopt);
  if (failure) std::rethrow_exception(failure);
  co_return query;
}

Task<> DesktopWebAuthPlatform::openBrowser(QUrl address, SharedResult<QUrlQuery> answer) {
  const bool opened = co_await openBrowser_(address);
  // A late "not opened" must not bring back a sign-in that has ended, nor cover a newer one;
  // giveUp() has settled the older answer by then.
  if (!opened && !answer.isReady()) waiting().set(WaitingSignIn{address, false});
}

void DesktopWebAuthPlatform::giveUp(const QString& reason) {
  // Empties answer_ before failing the result, so that whatever runs in consequence finds no old
  // wait there.
  if (const auto answer = std::exchange(answer_, std::nullopt))
    answer->fail(std::make_exception_ptr(SignInCancelled(reason)));
}
