#include "backend/identity/signed_tokens.h"

#include <QDateTime>
#include <QFile>
#include <QMessageAuthenticationCode>
#include <QRandomGenerator>

#include "core/files/files.h"

namespace {

constexpr int kSecretBytes = 32;
constexpr auto encoding = QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals;

bool equal(const QByteArray& a, const QByteArray& b) {
  if (a.size() != b.size()) return false;
  int difference = 0;
  for (qsizetype i = 0; i < a.size(); i++) difference |= a[i] ^ b[i];
  return difference == 0;
}

}  // namespace

SignedTokens::SignedTokens(const QString& secretFile) {
  if (QFile file(secretFile); file.exists()) {
    if (file.open(QIODevice::ReadOnly)) secret_ = file.readAll();
    // With an empty one, or the zeros that a crash can leave, anybody could sign.
    if (secret_.size() != kSecretBytes || secret_.count('\0') == kSecretBytes)
      throw FileError("The key that signs in users can't be used. Put back a copy of " +
                      secretFile.toStdString() + ", or remove it: then everybody signs in anew");
    return;
  }
  for (int i = 0; i < kSecretBytes; i++) secret_ += char(QRandomGenerator::system()->bounded(256));
  writeFileAtomically(secretFile, secret_);
  QFile::setPermissions(secretFile, QFile::ReadOwner | QFile::WriteOwner);
}

QByteArray SignedTokens::signature(const QByteArray& text) const {
  return QMessageAuthenticationCode::hash(text, secret_, QCryptographicHash::Sha256).toBase64(encoding);
}

QString SignedTokens::sign(const Json& claims) const {
  const QByteArray text = QByteArray(R"({"alg":"HS256","typ":"JWT"})").toBase64(encoding) + '.' +
                          toJsonText(claims).toBase64(encoding);
  return QString::fromLatin1(text + '.' + signature(text));
}

std::optional<Json> SignedTokens::verify(const QString& token) const {
  const QByteArray bytes = token.toLatin1();
  const qsizetype end = bytes.lastIndexOf('.');
  if (end < 0 || !equal(bytes.mid(end + 1), signature(bytes.left(end)))) return std::nullopt;
  const Json claims = parseJson(QByteArray::fromBase64(bytes.left(end).split('.').value(1), encoding));
  if (optionalInt(claims, "exp").value_or(0) <= QDateTime::currentSecsSinceEpoch()) return std::nullopt;
  return claims;
}
