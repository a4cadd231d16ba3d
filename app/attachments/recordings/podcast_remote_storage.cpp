#include "app/attachments/recordings/podcast_remote_storage.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <QRegularExpression>

#include "core/files/files.h"
#include "core/reports/logger.h"
#include "core/waiting/failure.h"
#include "core/waiting/worker.h"

namespace {

constexpr int kLongestSilenceWhenComparing = 30'000;

/// The digest that an ETag is for a file that was uploaded in one piece.
std::optional<QByteArray> md5FromEtag(QByteArray etag) {
  if (etag.startsWith("W/")) etag.remove(0, 2);
  etag = etag.replace('"', "").toLower();
  static const QRegularExpression digest(QStringLiteral("^[0-9a-f]{32}$"));
  return digest.match(QString::fromLatin1(etag)).hasMatch() ? std::optional(etag) : std::nullopt;
}

/// From "bytes 0-0/1234".
std::optional<qint64> contentRangeTotal(const QByteArray& range) {
  bool isNumber = false;
  const qint64 total = range.mid(range.lastIndexOf('/') + 1).toLongLong(&isNumber);
  return isNumber ? std::optional(total) : std::nullopt;
}

Task<QByteArray> digestOf(std::unique_ptr<ByteStream> content, QCryptographicHash::Algorithm algorithm) {
  const auto hash = std::make_shared<QCryptographicHash>(algorithm);
  for (QByteArray piece = co_await content->next(); !piece.isEmpty(); piece = co_await content->next())
    co_await onWorker([hash, piece] { hash->addData(piece); });
  co_return hash->result().toHex();
}

class BodyPieces : public ByteStream {
 public:
  explicit BodyPieces(std::unique_ptr<HttpStream> body) : body_(std::move(body)) {}
  Task<QByteArray> next() override { return body_->next(); }

 private:
  std::unique_ptr<HttpStream> body_;
};

}  // namespace

/// The body of a download. The transfer is forgotten with it, unless its file was saved.
class PodcastRemoteStorage::Download : public ByteStream {
 public:
  Download(std::shared_ptr<PodcastRemoteStorage> remote, QString filename, std::shared_ptr<Transfer> transfer,
           std::unique_ptr<HttpStream> body)
      : remote_(std::move(remote)),
        filename_(std::move(filename)),
        transfer_(std::move(transfer)),
        body_(std::move(body)),
        total_(body_->length()) {}
  ~Download() override { remote_->forget(filename_, transfer_); }

  Task<QByteArray> next() override {
    std::exception_ptr failure;
    try {
      const QByteArray piece = co_await body_->next();
      received_ += piece.size();
      if (!piece.isEmpty()) {
        transfer_->progress->update(received_, total_);
        co_return piece;
      }
      if (total_ && received_ != *total_) throw AttachmentDownloadError();
    } catch (...) {
      failure = std::current_exception();
    }
    co_await remote_->checkWanted(transfer_->asset);
    if (failure) std::rethrow_exception(failure);
    co_return QByteArray();
  }

 private:
  std::shared_ptr<PodcastRemoteStorage> remote_;
  QString filename_;
  std::shared_ptr<Transfer> transfer_;
  std::unique_ptr<HttpStream> body_;
  std::optional<qint64> total_;
  qint64 received_ = 0;
};

PodcastRemoteStorage::PodcastRemoteStorage(Setup setup)
    : CloudStorage(setup.clock),
      setup_(std::move(setup)),
      files_(setup_.storageRoot, QStringLiteral("attachments")) {}

PresignType PodcastRemoteStorage::presignType(PodcastAssetKind kind) {
  switch (kind) {
    case PodcastAssetKind::Audio:
      return PresignType::orvo_audio;
    case PodcastAssetKind::Units:
      return PresignType::orvo_units;
    case PodcastAssetKind::Project:
      return PresignType::orvoproj;
    case PodcastAssetKind::Transcript:
      return PresignType::transcript;
    case PodcastAssetKind::Avatar:
      return PresignType::assets;
    case PodcastAssetKind::WorkingCopy:
      break;
  }
  throw std::logic_error("Working copies are local");
}

// ---- Up

Task<> PodcastRemoteStorage::uploadFile(Attachment attachment) {
  const auto self = shared_from_this();
  const PodcastFilesRepository repository = setup_.repository;
  const PodcastAsset asset = PodcastAsset::fromMetadata(attachment.id, attachment.metaData);
  setup_.backoff->throwIfWaiting(asset.id);
  if (co_await repository.uploadError(asset.id)) throw PodcastUploadSuspended();
  throwIfHeld();

  const auto transfer = std::make_shared<Transfer>(Transfer{asset, {}, {}});
  transfers_[attachment.filename] = transfer;
  const auto failure =
      co_await failureOf(send(asset, files_.path(attachment.filename), transfer->cancellation.token()));
  forget(attachment.filename, transfer);
  if (!failure) {
    co_await repository.markUploaded(attachment);
    setup_.backoff->recordSuccess(asset.id);
    co_return;
  }
  if (const auto reason = terminalUploadReason(failure)) {
    AppLogger::error("Upload refused for " + asset.id + " (" + *reason + ")", textOf(failure));
    const auto row = co_await repository.getAttachment(asset.id);
    const bool isSavedAnew = row && row->timestamp != attachment.timestamp;
    if (!isSavedAnew) co_await repository.setUploadError(asset.id, *reason);
  }
  std::rethrow_exception(failure);
}

Task<> PodcastRemoteStorage::send(PodcastAsset asset, QString path, Cancellation cancellation) {
  const auto service = setup_.service;
  if (asset.kind == PodcastAssetKind::Avatar)
    co_await service->uploadAsset(asset.extension, path, asset.id, cancellation);
  else
    co_await service->uploadFile(asset.extension, path, asset.id, presignType(asset.kind),
                                 {.recordingId = asset.recordingId, .cancellation = cancellation});
}

// ---- Down

Task<std::unique_ptr<ByteStream>> PodcastRemoteStorage::downloadFile(Attachment attachment) {
  const auto self = shared_from_this();
  const PodcastAsset asset = PodcastAsset::fromMetadata(attachment.id, attachment.metaData);
  setup_.backoff->throwIfWaiting(asset.id);
  co_await checkWanted(asset);
  throwIfHeld();
  const auto transfer = std::make_shared<Transfer>(Transfer{asset, {}, {}});
  transfers_[attachment.filename] = transfer;
  std::exception_ptr failure;
  try {
    co_return co_await startDownload(attachment.filename, transfer);
  } catch (...) {
    failure = std::current_exception();
  }
  forget(attachment.filename, transfer);
  co_await checkWanted(asset);  // What was broken off is no failure.
  std::rethrow_exception(failure);
}

Task<std::unique_ptr<ByteStream>> PodcastRemoteStorage::startDownload(QString filename,
                                                                      std::shared_ptr<Transfer> transfer) {
  const PodcastAsset& asset = transfer->asset;
  const auto answer = co_await setup_.service->getPresignDownload(
      asset.extension, asset.id, presignType(asset.kind), asset.recordingId, transfer->cancellation.token());
  co_await checkWanted(asset);
  auto body = co_await openFile(answer.download, transfer->cancellation.token());
  transfer->progress =
      setup_.downloads->start(asset.id, asset.recordingId.value_or(asset.id), body->length());
  co_return std::make_unique<Download>(shared_from_this(), filename, transfer, std::move(body));
}

Task<> PodcastRemoteStorage::checkWanted(PodcastAsset asset) {
  const auto self = shared_from_this();
  if (asset.kind == PodcastAssetKind::Avatar) co_return;
  const bool isRefused =
      isAllCancelled() || !asset.recordingId || cancelledRecordings_.contains(*asset.recordingId);
  if (isRefused || !co_await setup_.repository.isEnabled(*asset.recordingId))
    throw PodcastDownloadCancelled();
}

Task<> PodcastRemoteStorage::beforeCommit(QString filename) {
  const auto self = shared_from_this();
  const auto transfer = transfers_.find(filename);
  const bool isDownload = transfer != transfers_.end() && transfer->second->progress;
  if (isDownload) co_await checkWanted(transfer->second->asset);
}

Task<> PodcastRemoteStorage::didSave(QString filename, qint64 bytes) {
  const auto self = shared_from_this();
  const auto found = transfers_.find(filename);
  if (found == transfers_.end() || !found->second->progress) co_return;
  const auto transfer = found->second;
  transfers_.erase(found);
  const PodcastAsset& asset = transfer->asset;
  setup_.backoff->recordSuccess(asset.id);
  if (asset.kind != PodcastAssetKind::Avatar) {
    co_await setup_.repository.recordFile(asset, bytes, true);
    if (asset.recordingId) co_await setup_.repository.clearDownloadErrors(*asset.recordingId);
  }
  transfer->progress->complete();
}

void PodcastRemoteStorage::forget(const QString& filename, const std::shared_ptr<Transfer>& transfer) {
  const auto found = transfers_.find(filename);
  if (found == transfers_.end() || found->second != transfer) return;
  transfers_.erase(found);
  if (transfer->progress) transfer->progress->fail();
}

// ---- Breaking off

void PodcastRemoteStorage::cancelRunning() {
  const auto transfers = transfers_;
  for (const auto& [filename, transfer] : transfers) transfer->cancellation.cancel();
}

void PodcastRemoteStorage::cancelRecordings(const QSet<QString>& recordingIds) {
  cancelledRecordings_ += recordingIds;
  const auto transfers = transfers_;
  for (const auto& [filename, transfer] : transfers)
    if (transfer->asset.recordingId && recordingIds.contains(*transfer->asset.recordingId))
      transfer->cancellation.cancel();
}

bool PodcastRemoteStorage::isMissingRemote(std::exception_ptr failure) {
  const auto answer = failureAs<HttpFailure>(failure);
  return answer && (answer->status == 403 || answer->status == 404);
}

// ---- Comparing

Task<bool> PodcastRemoteStorage::verifyRemoteCopy(PodcastAsset asset) {
  const auto self = shared_from_this();
  try {
    if (!co_await isSameInCloud(asset)) co_return false;
    co_await setup_.repository.markUploaded(asset.id);
    co_return true;
  } catch (const std::exception&) {
  }
  co_return false;
}

Task<bool> PodcastRemoteStorage::isSameInCloud(PodcastAsset asset) {
  const QString path = files_.path(asset.filename());
  const qint64 length = co_await onWorker([path] {
    const QFileInfo file(path);
    if (!file.isFile()) throw FileError("The file isn't here");
    return file.size();
  });
  const auto answer = co_await setup_.service->getPresignDownload(asset.extension, asset.id,
                                                                  presignType(asset.kind), asset.recordingId);
  const auto ask = [&](QList<QPair<QByteArray, QByteArray>> headers) {
    return http().open({.address = answer.download,
                        .headers = std::move(headers),
                        .limit = kLongestSilenceWhenComparing,
                        .bulk = true,
                        .signedIn = false});
  };
  // One byte is enough where the store tells the digest of the whole.
  auto body = co_await ask({{"Range", "bytes=0-0"}});
  if (body->status() == 206) {
    const auto total = contentRangeTotal(body->headers().value("content-range"));
    if (total && *total != length) co_return false;
    if (const auto md5 = md5FromEtag(body->headers().value("etag")))
      if (co_await digestOf(readFilePieces(path), QCryptographicHash::Md5) == *md5) co_return true;
  }
  if (body->status() == 206 || body->status() == 416) body = co_await ask({});
  if (body->status() != 200 || body->length().value_or(length) != length) co_return false;
  const QByteArray remote =
      co_await digestOf(std::make_unique<BodyPieces>(std::move(body)), QCryptographicHash::Sha256);
  co_return remote == co_await digestOf(readFilePieces(path), QCryptographicHash::Sha256);
}
