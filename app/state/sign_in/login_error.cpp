/*
 * Sorts a failed sign-in into one of a few kinds and gives each kind its name for reports and its
 * message for the user. Classification looks at the failure's type first, then searches its text
 * for the phrases in the table, and falls back to Generic. The messages and names come from the
 * same table, so a kind is described in one place.
 */
#include "app/state/sign_in/login_error.h"

#include <QStringList>
#include <algorithm>
#include <vector>

#include "app/l10n/out_of_space.h"
#include "core/files/disk_full.h"
#include "core/http/http_client.h"

namespace {

struct Kind {
  LoginError error;
  const char* name;
  /// Any of them in the failure's text makes it this kind.
  QStringList phrases;
  const char* message;
};

/// The first that matches wins.
const std::vector<Kind>& kinds() {
  // The order matters, as a text can fit several rows. "access_denied: beta_locked" also fits
  // NotAuthorized, so the exact reasons stand above it. Network has the broad phrase "network" and
  // comes after the rest that have phrases.
  static const std::vector<Kind> all = {
      {LoginError::EmailBlocked,
       "emailBlocked",
       {"beta_blocked", "user is blocked"},
       "This account no longer has access to the Tambrel Studio beta. If you think this is a mistake, please "
       "contact Jorv support."},
      {LoginError::EmailNotUnlocked,
       "emailNotUnlocked",
       {"beta_locked"},
       "Sorry, this email address isn't unlocked for beta testing yet. We'll email you as soon as you've "
       "been granted access."},
      {LoginError::EmailUnverified,
       "emailUnverified",
       {"email_unverified"},
       "Please verify your email address before signing in. Open the verification link we emailed you, then "
       "select Sign in. Check your spam folder if it hasn't arrived."},
      {LoginError::NotAuthorized,
       "notAuthorized",
       {"forbidden", "access_denied", "access denied", "did not authorize", "not authorized", "unauthorized"},
       "We couldn't authorize your sign-in. Please try again, or contact support if this keeps happening."},
      {LoginError::WrongClock,
       "wrongClock",
       {"clock may be wrong"},
       "This computer's clock may be wrong. Set its date and time, then select Sign in to try again."},
      {LoginError::DiskFull, "diskFull", {}, kOutOfSpace},
      {LoginError::TimedOut,
       "timedOut",
       {"timeoutexception", "timed out", "timeout", "authorization code not received"},
       "Sign-in took too long to complete. Select Sign in to try again."},
      {LoginError::Network,
       "network",
       {"failed to connect", "connection refused", "connection closed", "connection error", "socketexception",
        "network", "no internet", "offline", "host lookup"},
       "We couldn't connect. Check your internet connection and try again."},
      {LoginError::Generic, "generic", {}, "Something went wrong while signing you in. Please try again."}};
  return all;
}

// The result of the search is used without a check for the end, so each LoginError needs a row,
// even one without phrases.
const Kind& kindOf(LoginError error) { return *std::ranges::find(kinds(), error, &Kind::error); }

}  // namespace

LoginError classifyLoginError(const std::exception& failure) {
  // An HttpFailure of another kind isn't decided here and goes on to the checks below.
  if (const auto* request = dynamic_cast<const HttpFailure*>(&failure)) {
    if (request->kind == HttpFailure::Unreachable) return LoginError::Network;
    if (request->kind == HttpFailure::TimedOut) return LoginError::TimedOut;
  }
  // Has to be asked separately: the DiskFull row has no phrases, so the loop can't find it.
  if (isDiskFull(failure)) return LoginError::DiskFull;
  const QString text = QString::fromUtf8(failure.what());
  // WrongClock is recognised by its wording alone, so its phrase has to change along with that
  // exception's text.
  for (const Kind& kind : kinds())
    if (std::ranges::any_of(
            kind.phrases, [&](const QString& phrase) { return text.contains(phrase, Qt::CaseInsensitive); }))
      return kind.error;
  return LoginError::Generic;
}

QString loginErrorMessage(LoginError error) { return QString::fromUtf8(kindOf(error).message); }
QString loginErrorName(LoginError error) { return QString::fromUtf8(kindOf(error).name); }
