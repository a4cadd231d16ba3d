#include "backend/identity/accounts.h"

#include <QFile>
#include <QPasswordDigestor>
#include <QRandomGenerator>
#include <QUuid>

#include "core/files/files.h"
#include "core/values/json.h"

namespace {

QByteArray randomBytes(int count) {
  QByteArray bytes(count, 0);
  for (char& byte : bytes) byte = char(QRandomGenerator::system()->bounded(256));
  return bytes;
}

QByteArray digest(const QString& password, const QByteArray& salt) {
  return QPasswordDigestor::deriveKeyPbkdf2(QCryptographicHash::Sha256, password.toUtf8(), salt, 100'000, 32);
}

}  // namespace

Accounts::Accounts(QString file) : file_(std::move(file)) {
  if (!QFile::exists(file_)) return;
  for (const Json& entry : parseJson(readFile(file_))) {
    const auto bytes = [&entry](const char* key) {
      return QByteArray::fromBase64(requiredString(entry, key).toLatin1());
    };
    const IdentityAccount account{requiredString(entry, "sub"), requiredString(entry, "email"),
                                  requiredString(entry, "name"), bytes("salt"), bytes("passwordHash")};
    bySub_.insert(account.sub, account);
  }
}

void Accounts::store(BySub changed) {
  Json all = Json::array();
  for (const IdentityAccount& account : std::as_const(changed))
    all.push_back({{"sub", account.sub},
                   {"email", account.email},
                   {"name", account.name},
                   {"salt", QString::fromLatin1(account.salt.toBase64())},
                   {"passwordHash", QString::fromLatin1(account.passwordHash.toBase64())}});
  writeFileAtomically(file_, toJsonText(all));
  bySub_ = std::move(changed);
}

std::optional<IdentityAccount> Accounts::create(const QString& email, const QString& name,
                                                const QString& password) {
  const QByteArray salt = randomBytes(16);
  const IdentityAccount account{QStringLiteral("auth0|") + QUuid::createUuid().toString(QUuid::Id128), email,
                                name.isEmpty() ? email.section(QLatin1Char('@'), 0, 0) : name, salt,
                                digest(password, salt)};
  std::lock_guard lock(mutex_);
  for (const IdentityAccount& other : bySub_)
    if (other.email.compare(email, Qt::CaseInsensitive) == 0) return std::nullopt;
  BySub changed = bySub_;
  changed.insert(account.sub, account);
  store(std::move(changed));
  return account;
}

std::optional<IdentityAccount> Accounts::signIn(const QString& email, const QString& password) const {
  std::optional<IdentityAccount> account;
  {
    std::lock_guard lock(mutex_);
    for (const IdentityAccount& other : bySub_)
      if (other.email.compare(email, Qt::CaseInsensitive) == 0) account = other;
  }
  if (!account || digest(password, account->salt) != account->passwordHash) return std::nullopt;
  return account;
}

std::optional<IdentityAccount> Accounts::find(const QString& sub) const {
  std::lock_guard lock(mutex_);
  const auto found = bySub_.constFind(sub);
  return found == bySub_.cend() ? std::nullopt : std::optional(*found);
}

void Accounts::remove(const QString& sub) {
  std::lock_guard lock(mutex_);
  BySub changed = bySub_;
  if (changed.remove(sub)) store(std::move(changed));
}
