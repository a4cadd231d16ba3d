#include "backend/identity/identity_service.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QUrl>
#include <QUrlQuery>
#include <QUuid>

#include "backend/identity/web_page.h"
#include "core/files/files.h"
#include "core/wire/account_messages.h"

namespace {

// What the page passes on from the authorisation request to the sign-in.
constexpr const char* passedOn[] = {
    "response_type", "client_id", "redirect_uri", "code_challenge", "code_challenge_method",
    "scope",         "state",     "nonce",        "audience"};
constexpr const char* refusals[] = {"beta_locked", "beta_blocked", "email_unverified"};

QString parameter(const httplib::Request& request, const char* name) {
  return QString::fromStdString(request.get_param_value(name));
}

/// Tokens of earlier versions name none.
qint64 passwordNumberIn(const Json& claims) { return optionalInt(claims, "password").value_or(0); }

/// Whose access token it is. An account that is gone has none, and neither has an older password.
class Verifier : public TokenVerifier {
 public:
  Verifier(std::shared_ptr<Accounts> accounts, std::shared_ptr<SignedTokens> tokens)
      : accounts_(std::move(accounts)), tokens_(std::move(tokens)) {}

  std::optional<Caller> verify(const QString& accessToken) const override {
    const auto claims = tokens_->verify(accessToken);
    if (!claims || optionalString(*claims, "use") != QStringLiteral("access")) return std::nullopt;
    const auto account = accounts_->find(requiredString(*claims, "sub"));
    if (!account || passwordNumberIn(*claims) != account->passwordNumber) return std::nullopt;
    return Caller{account->sub, account->email, account->name, account->passwordNumber};
  }
  bool isKnown(const QString& userId) const override { return accounts_->find(userId).has_value(); }
  bool isStillSignedIn(const Caller& caller) const override {
    const auto account = accounts_->find(caller.userId);
    return account && account->passwordNumber == caller.passwordNumber;
  }

 private:
  std::shared_ptr<Accounts> accounts_;
  std::shared_ptr<SignedTokens> tokens_;
};

/// Sends the browser to the application, which takes the answer. No page follows, so this one says what
/// happened.
void returnToApplication(httplib::Response& response, const QString& to,
                         const QList<QPair<QString, QString>>& answer, const QString& title,
                         const QString& text) {
  QByteArray link = to.toUtf8();
  for (const auto& [name, value] : answer)
    link += (name == answer.first().first ? '?' : '&') + QUrl::toPercentEncoding(name) + '=' +
            QUrl::toPercentEncoding(value);
  response.set_header("Refresh", "0; url=" + link.toStdString());
  answerPage(response, title,
             QStringLiteral("<p>%1 You can close this tab.</p><a class=\"button\" href=\"%2\">Open Tambrel "
                            "Studio</a>")
                 .arg(text, QString::fromUtf8(link).toHtmlEscaped()));
}

/// One field of the form. It keeps what was typed when the form comes again.
QString field(const char* label, const char* name, const QString& attributes, const QString& value = {}) {
  return QStringLiteral("<label>%1<input name=\"%2\" value=\"%3\" %4></label>")
      .arg(QLatin1String(label), QLatin1String(name), value.toHtmlEscaped(), attributes);
}

}  // namespace

IdentityService::IdentityService(BackendContext& context, TokenLifetimes lifetimes)
    : context_(context),
      lifetimes_(lifetimes),
      accounts_(std::make_shared<Accounts>(Accounts::fileIn(context.dataFolder))),
      tokens_(
          std::make_shared<SignedTokens>(context.dataFolder.filePath(QStringLiteral("identity/secret")))) {
  // Nobody else has to read the digests of passwords.
  QFile::setPermissions(context.dataFolder.filePath(QStringLiteral("identity")),
                        QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
  context.tokens = std::make_shared<Verifier>(accounts_, tokens_);
}

void IdentityService::addRoutes(httplib::Server& server) {
  server.Get("/authorize", [this](const httplib::Request& request, httplib::Response& response) {
    if (parameter(request, "redirect_uri") != signInRedirectUrl() ||
        parameter(request, "response_type") != "code")
      return answerError(response, 400, QStringLiteral("invalid_request"));
    showPage(request, response);
  });
  server.Post("/authorize", [this](const auto& request, auto& response) { signIn(request, response); });
  server.Post("/oauth/token", [this](const auto& request, auto& response) { giveTokens(request, response); });
  server.Post("/api/delete-account/", [this](const httplib::Request& request, httplib::Response& response) {
    const auto caller = context_.authorize(request, response);
    if (!caller) return;
    context_.forgetUser(caller->userId);
    answerJson(response, "{}");
  });
}

void IdentityService::showPage(const httplib::Request& request, httplib::Response& response,
                               const QString& problem) const {
  const bool isNew = parameter(request, "screen_hint") == QLatin1String("signup");
  QString fields;
  QByteArray other = isNew ? "screen_hint=" : "screen_hint=signup";  // For who chose the wrong button.
  for (const char* name : passedOn) {
    fields += QStringLiteral("<input type=\"hidden\" name=\"%1\" value=\"%2\">")
                  .arg(QLatin1String(name), parameter(request, name).toHtmlEscaped());
    other += QByteArray("&") + name + '=' + QUrl::toPercentEncoding(parameter(request, name));
  }
  const QString focused = QStringLiteral("required autofocus ");
  const QString email = parameter(request, "email");
  if (isNew)
    fields +=
        field("Name", "name", QStringLiteral("autofocus autocomplete=\"name\""), parameter(request, "name"));
  // The first field that has to be filled in has the caret.
  fields += field("E-mail", "email",
                  (isNew || !email.isEmpty() ? QStringLiteral("required ") : focused) +
                      QStringLiteral("type=\"email\" autocomplete=\"email\""),
                  email);
  fields += field("Password", "password",
                  (isNew || email.isEmpty() ? QStringLiteral("required ") : focused) +
                      QStringLiteral("type=\"password\" autocomplete=\"%1\"")
                          .arg(isNew ? QStringLiteral("new-password") : QStringLiteral("current-password")));
  const QString title = isNew ? QStringLiteral("Create account") : QStringLiteral("Sign in");
  answerPage(
      response, title,
      QStringLiteral("<p class=\"problem\" role=\"alert\">%1</p><form method=\"post\" action=\"/authorize\">"
                     "<input type=\"hidden\" name=\"screen_hint\" value=\"%2\">%3<button>%4</button></form>"
                     "<p><a href=\"/authorize?%5\">%6</a></p>")
              .arg(problem.toHtmlEscaped(), isNew ? QStringLiteral("signup") : QString(), fields, title,
                   QString::fromLatin1(other).toHtmlEscaped(),
                   isNew ? QStringLiteral("I have an account") : QStringLiteral("Create an account")) +
          (isNew
               ? QString()
               : QStringLiteral("<p>Forgot your password? In the folder of Tambrel Studio on this computer, "
                                "<code>./run --new-password</code> sets a new one.</p>")));
}

void IdentityService::signIn(const httplib::Request& request, httplib::Response& response) {
  const QString to = parameter(request, "redirect_uri"), state = parameter(request, "state");
  if (to != signInRedirectUrl()) return answerError(response, 400, QStringLiteral("invalid_request"));
  const QString email = parameter(request, "email").trimmed(), password = parameter(request, "password");
  if (const auto refusal = refusalOf(email))
    return returnToApplication(
        response, to, {{"error", "access_denied"}, {"error_description", *refusal}, {"state", state}},
        QStringLiteral("You aren't signed in"), QStringLiteral("Tambrel Studio tells you why."));
  const bool isNew = parameter(request, "screen_hint") == QLatin1String("signup");
  if (!email.contains(QLatin1Char('@')) || password.isEmpty())
    return showPage(request, response, QStringLiteral("An e-mail address and a password are needed."));
  const auto account = isNew ? accounts_->create(email, parameter(request, "name"), password)
                             : accounts_->signIn(email, password);
  if (!account)
    return showPage(request, response,
                    isNew ? QStringLiteral("This address already has an account.")
                          : QStringLiteral("The address or the password is wrong."));

  const QString code = QUuid::createUuid().toString(QUuid::Id128);
  {
    std::lock_guard lock(mutex_);
    const qint64 now = QDateTime::currentSecsSinceEpoch();
    std::erase_if(grants_, [now](const auto& grant) { return grant.second.expires <= now; });
    grants_[code] = {.sub = account->sub,
                     .clientId = parameter(request, "client_id"),
                     .redirectUrl = to,
                     .challenge = parameter(request, "code_challenge"),
                     .nonce = parameter(request, "nonce"),
                     .scope = parameter(request, "scope"),
                     .audience = parameter(request, "audience"),
                     .expires = now + lifetimes_.code,
                     .passwordNumber = account->passwordNumber};
  }
  returnToApplication(response, to, {{QStringLiteral("code"), code}, {QStringLiteral("state"), state}},
                      isNew ? QStringLiteral("Your account is ready") : QStringLiteral("You are signed in"),
                      QStringLiteral("Go on in Tambrel Studio."));
}

std::optional<QString> IdentityService::refusalOf(const QString& email) const {
  for (const QString refusal : refusals)
    if (email.contains(u'+' + refusal + u'@')) return refusal;
  const QString list = context_.dataFolder.filePath(QStringLiteral("identity/refused.json"));
  if (!QFile::exists(list)) return std::nullopt;
  return optionalString(parseJson(readFile(list)), email.toLower().toUtf8().constData());
}

std::optional<IdentityService::Grant> IdentityService::redeem(const httplib::Request& request) {
  std::lock_guard lock(mutex_);
  const auto found = grants_.find(parameter(request, "code"));
  if (found == grants_.end()) return std::nullopt;
  const Grant grant = found->second;
  grants_.erase(found);  // A code is good for one exchange.
  const QByteArray proof =
      QCryptographicHash::hash(parameter(request, "code_verifier").toUtf8(), QCryptographicHash::Sha256)
          .toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals);
  const bool isGood = grant.expires > QDateTime::currentSecsSinceEpoch() &&
                      grant.clientId == parameter(request, "client_id") &&
                      grant.redirectUrl == parameter(request, "redirect_uri") &&
                      grant.challenge == QString::fromLatin1(proof);
  return isGood ? std::optional(grant) : std::nullopt;
}

std::optional<IdentityService::Grant> IdentityService::renew(const httplib::Request& request) const {
  const auto claims = tokens_->verify(parameter(request, "refresh_token"));
  if (!claims || optionalString(*claims, "use") != QStringLiteral("refresh") ||
      optionalString(*claims, "client_id") != parameter(request, "client_id"))
    return std::nullopt;
  return Grant{.sub = requiredString(*claims, "sub"),
               .clientId = requiredString(*claims, "client_id"),
               .scope = requiredString(*claims, "scope"),
               .audience = requiredString(*claims, "audience"),
               .passwordNumber = passwordNumberIn(*claims)};
}

void IdentityService::giveTokens(const httplib::Request& request, httplib::Response& response) {
  const QString kind = parameter(request, "grant_type");
  if (kind != QLatin1String("authorization_code") && kind != QLatin1String("refresh_token"))
    return answerError(response, 400, QStringLiteral("unsupported_grant_type"));
  const auto grant = kind == QLatin1String("refresh_token") ? renew(request) : redeem(request);
  const auto account = grant ? accounts_->find(grant->sub) : std::nullopt;
  if (!account || grant->passwordNumber != account->passwordNumber)
    return answerError(response, 400, QStringLiteral("invalid_grant"),
                       QStringLiteral("Unknown or invalid refresh token or code."));
  if (const auto refusal = refusalOf(account->email))
    return answerError(response, 401, QStringLiteral("access_denied"), *refusal);

  const qint64 now = QDateTime::currentSecsSinceEpoch();
  const Json common = {{"iss", context_.address + "/"}, {"sub", account->sub}, {"iat", now}};
  Json id = common, access = common;
  access["password"] = account->passwordNumber;
  Json refresh = access;
  access.update({{"use", "access"}, {"aud", grant->audience}, {"exp", now + lifetimes_.accessToken}});
  refresh.update({{"use", "refresh"},
                  {"client_id", grant->clientId},
                  {"scope", grant->scope},
                  {"audience", grant->audience},
                  {"exp", now + 365 * 86400}});
  id.update({{"aud", grant->clientId},
             {"exp", now + 36000},
             {"email", account->email},
             {"email_verified", true},
             {"name", account->name}});
  if (!grant->nonce.isEmpty()) id["nonce"] = grant->nonce;
  answerJson(response, toJsonText({{"access_token", tokens_->sign(access)},
                                   {"token_type", "Bearer"},
                                   {"expires_in", lifetimes_.accessToken},
                                   {"refresh_token", tokens_->sign(refresh)},
                                   {"id_token", tokens_->sign(id)},
                                   {"scope", grant->scope}}));
}
