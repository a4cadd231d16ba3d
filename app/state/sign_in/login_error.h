#pragma once

#include <QString>
#include <exception>

/// Why a sign-in failed, as far as it concerns the user. The back end decides the first three.
enum class LoginError {
  EmailNotUnlocked,
  EmailBlocked,
  EmailUnverified,
  NotAuthorized,
  Network,
  TimedOut,
  WrongClock,
  DiskFull,
  Generic
};

LoginError classifyLoginError(const std::exception& failure);
QString loginErrorMessage(LoginError error);
/// For example "notAuthorized".
QString loginErrorName(LoginError error);
