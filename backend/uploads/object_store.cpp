#include "backend/uploads/object_store.h"

#include <unistd.h>

#include <QFileInfo>
#include <QUuid>
#include <cstdio>

#include "core/files/files.h"

namespace {

const QString kETag = QStringLiteral(".etag");

QString folderOf(const QString& owner) {
  return QString::fromLatin1(
      QCryptographicHash::hash(owner.toUtf8(), QCryptographicHash::Sha256).toHex().left(16));
}

}  // namespace

IncomingBytes::IncomingBytes(const QString& path, qint64 offset, qint64 most) : file_(path), most_(most) {
  // Read and write: anything less would empty a file that other parts are being written to.
  errno = 0;
  if (!file_.open(QIODevice::ReadWrite | QIODevice::Unbuffered) || !file_.seek(offset))
    error_ = errno ? errno : EIO;
}

bool IncomingBytes::write(const char* data, size_t size) {
  if (size_ + qint64(size) > most_) return false;
  errno = 0;
  if (!error_ && file_.write(data, qint64(size)) != qint64(size)) error_ = errno ? errno : EIO;
  hash_.addData(QByteArrayView(data, qsizetype(size)));
  size_ += qint64(size);
  return true;
}

QByteArray IncomingBytes::finish() {
  // The sender may drop its own copy as soon as it has its answer.
  if (!error_ && fdatasync(file_.handle()) != 0) error_ = errno;
  if (error_) throw FileError("an incoming file can't be written", error_);
  file_.close();
  return hash_.result().toHex();
}

ObjectStore::ObjectStore(QDir folder) : folder_(std::move(folder)) {
  if (!folder_.mkpath(QStringLiteral("incoming"))) throw FileError("the object store's folder can't be made");
  // Files in one piece that were on their way when the program ended. Those in parts go on.
  for (const QString& name : QDir(folder_.filePath(QStringLiteral("incoming"))).entryList(QDir::Files))
    if (!name.contains(QLatin1Char('-'))) drop(name);
}

QString ObjectStore::keyOf(const QString& owner, const QString& fileId, const QString& extension) {
  return folderOf(owner) + QLatin1Char('/') + safeFileName(fileId, extension.toLower());
}

QString ObjectStore::incomingPath(const QString& name) const {
  return folder_.filePath(QStringLiteral("incoming/") + name);
}

void ObjectStore::finish(const QString& incomingName, const QString& key, const QByteArray& eTag) {
  const QString target = folder_.filePath(key);
  if (!QFileInfo(target).dir().mkpath(QStringLiteral("."))) throw FileError("an object can't be kept");
  const QByteArray from = QFile::encodeName(incomingPath(incomingName)), to = QFile::encodeName(target);
  const std::lock_guard lock(replacing_);
  QFile::remove(target + kETag);  // Better none than that of other content.
  if (std::rename(from.constData(), to.constData()) != 0) throw FileError("an object can't be kept", errno);
  writeFileAtomically(target + kETag, eTag);
}

void ObjectStore::put(const QString& key, const QByteArray& content) {
  const QString name = QUuid::createUuid().toString(QUuid::Id128);
  IncomingBytes bytes(incomingPath(name), 0, content.size());
  bytes.write(content.constData(), size_t(content.size()));
  finish(name, key, bytes.finish());
}

std::optional<StoredObject> ObjectStore::find(const QString& key) const {
  const QString path = folder_.filePath(key);
  const auto content = std::make_shared<QFile>(path);
  const std::lock_guard lock(replacing_);
  if (!content->exists()) return std::nullopt;
  if (!content->open(QIODevice::ReadOnly)) throw FileError("an object can't be read");
  return StoredObject{path, content, QFile::exists(path + kETag) ? readFile(path + kETag) : QByteArray()};
}

QStringList ObjectStore::idsOf(const QString& owner) const {
  QStringList ids;
  for (const QString& name : QDir(folder_.filePath(folderOf(owner))).entryList(QDir::Files))
    ids << name.section(QLatin1Char('.'), 0, 0);
  ids.removeDuplicates();
  return ids;
}

void ObjectStore::remove(const QString& owner, const QString& fileId) {
  const QDir folder(folder_.filePath(folderOf(owner)));
  const std::lock_guard lock(replacing_);
  for (const QString& name :
       folder.entryList({fileId + QStringLiteral(".*")}, QDir::Files | QDir::CaseSensitive))
    if (!QFile::remove(folder.filePath(name))) throw FileError("an object can't be deleted");
}

void ObjectStore::forget(const QString& owner) {
  QDir(folder_.filePath(folderOf(owner))).removeRecursively();
}
