#include "backend/identity/accounts.h"

#include <QFileInfo>
#include <QLockFile>
#include <QPasswordDigestor>
#include <QRandomGenerator>
#include <QUuid>
#include <algorithm>
#include <tuple>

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

auto belongsTo(const QString& email) {
  return [email](const IdentityAccount& account) {
    return account.email.compare(email, Qt::CaseInsensitive) == 0;
  };
}

}  // namespace

Accounts::Accounts(QString file) : file_(std::move(file)) {
  std::lock_guard lock(mutex_);
  all();
}

QString Accounts::fileIn(const QDir& dataFolder) {
  return dataFolder.filePath(QStringLiteral("identity/accounts.json"));
}

const Accounts::BySub& Accounts::all() const {
  const QFileInfo now(file_);
  if (!now.isFile() || now.lastModified() == read_) return bySub_;
  BySub found;
  for (const Json& entry : parseJson(readFile(file_))) {
    const auto bytes = [&entry](const char* key) {
      return QByteArray::fromBase64(requiredString(entry, key).toLatin1());
    };
    const IdentityAccount account{
        requiredString(entry, "sub"),  requiredString(entry, "email"),
        requiredString(entry, "name"), bytes("salt"),
        bytes("passwordHash"),         optionalInt(entry, "passwordNumber").value_or(0)};
    found.insert(account.sub, account);
  }
  bySub_ = std::move(found);
  read_ = now.lastModified();
  return bySub_;
}

void Accounts::change(const std::function<bool(BySub&)>& edit) {
  std::lock_guard lock(mutex_);
  QLockFile others(file_ + QStringLiteral(".lock"));
  others.lock();
  BySub changed = all();
  if (!edit(changed)) return;
  Json entries = Json::array();
  for (const IdentityAccount& account : std::as_const(changed))
    entries.push_back({{"sub", account.sub},
                       {"email", account.email},
                       {"name", account.name},
                       {"salt", QString::fromLatin1(account.salt.toBase64())},
                       {"passwordHash", QString::fromLatin1(account.passwordHash.toBase64())},
                       {"passwordNumber", account.passwordNumber}});
  writeFileAtomically(file_, toJsonText(entries));
  bySub_ = std::move(changed);
  read_ = QFileInfo(file_).lastModified();
}

std::optional<IdentityAccount> Accounts::create(const QString& email, const QString& name,
                                                const QString& password) {
  const QByteArray salt = randomBytes(16);
  const IdentityAccount account{QStringLiteral("auth0|") + QUuid::createUuid().toString(QUuid::Id128), email,
                                name.isEmpty() ? email.section(QLatin1Char('@'), 0, 0) : name, salt,
                                digest(password, salt)};
  bool isNew = false;
  change([&](BySub& accounts) {
    isNew = std::ranges::none_of(accounts, belongsTo(email));
    if (isNew) accounts.insert(account.sub, account);
    return isNew;
  });
  return isNew ? std::optional(account) : std::nullopt;
}

std::optional<IdentityAccount> Accounts::signIn(const QString& email, const QString& password) const {
  std::optional<IdentityAccount> account;
  {
    std::lock_guard lock(mutex_);
    const auto found = std::ranges::find_if(all(), belongsTo(email));
    if (found != bySub_.cend()) account = *found;
  }
  if (!account || digest(password, account->salt) != account->passwordHash) return std::nullopt;
  return account;
}

std::optional<IdentityAccount> Accounts::find(const QString& sub) const {
  std::lock_guard lock(mutex_);
  const auto found = all().constFind(sub);
  return found == bySub_.cend() ? std::nullopt : std::optional(*found);
}

void Accounts::remove(const QString& sub) {
  change([&](BySub& accounts) { return accounts.remove(sub); });
}

bool Accounts::setPassword(const QString& email, const QString& password) {
  const QByteArray salt = randomBytes(16), hash = digest(password, salt);
  bool isKnown = false;
  change([&](BySub& accounts) {
    const auto found = std::ranges::find_if(accounts, belongsTo(email));
    isKnown = found != accounts.end();
    if (!isKnown) return false;
    std::tie(found->salt, found->passwordHash) = std::pair(salt, hash);
    ++found->passwordNumber;
    return true;
  });
  return isKnown;
}
