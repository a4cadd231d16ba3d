#pragma once

#include <QByteArray>
#include <QHash>
#include <QString>
#include <mutex>
#include <optional>

struct IdentityAccount {
  QString sub;
  QString email;
  QString name;
  QByteArray salt;
  QByteArray passwordHash;
};

/// The people who may sign in, in a file. Called from many threads.
class Accounts {
 public:
  explicit Accounts(QString file);

  /// Nothing when the e-mail address already has an account.
  std::optional<IdentityAccount> create(const QString& email, const QString& name, const QString& password);
  /// Nothing when address or password are wrong.
  std::optional<IdentityAccount> signIn(const QString& email, const QString& password) const;
  std::optional<IdentityAccount> find(const QString& sub) const;
  void remove(const QString& sub);

 private:
  using BySub = QHash<QString, IdentityAccount>;
  /// Counts only once it is in the file. With the mutex held.
  void store(BySub changed);

  const QString file_;
  mutable std::mutex mutex_;
  BySub bySub_;
};
