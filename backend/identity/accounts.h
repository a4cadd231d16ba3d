#pragma once

#include <QByteArray>
#include <QDateTime>
#include <QDir>
#include <QHash>
#include <QString>
#include <functional>
#include <mutex>
#include <optional>

struct IdentityAccount {
  QString sub;
  QString email;
  QString name;
  QByteArray salt;
  QByteArray passwordHash;
  qint64 passwordNumber =
      0;  ///< Rises with each new password: who signed in with an older one signs in anew.
};

/// The people who may sign in, in a file that several programs may use. Called from many threads.
class Accounts {
 public:
  explicit Accounts(QString file);
  static QString fileIn(const QDir& dataFolder);

  /// Nothing when the e-mail address already has an account.
  std::optional<IdentityAccount> create(const QString& email, const QString& name, const QString& password);
  /// Nothing when address or password are wrong.
  std::optional<IdentityAccount> signIn(const QString& email, const QString& password) const;
  std::optional<IdentityAccount> find(const QString& sub) const;
  void remove(const QString& sub);
  /// False when nobody has this address.
  bool setPassword(const QString& email, const QString& password);

 private:
  using BySub = QHash<QString, IdentityAccount>;
  /// What the file holds now. With the mutex held.
  const BySub& all() const;
  /// `edit` returns whether it changed anything, which counts only once it is in the file.
  void change(const std::function<bool(BySub&)>& edit);

  const QString file_;
  mutable std::mutex mutex_;
  mutable BySub bySub_;
  mutable QDateTime read_;  ///< When what was read last had been written.
};
