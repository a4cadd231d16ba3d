#include "app/attachments/multitrack/preparation_remote.h"

#include <algorithm>

#include "app/attachments/transfers/unexpected_file_size.h"
#include "core/values/json.h"
#include "core/waiting/failure.h"

namespace {
const QString kExtension = QStringLiteral("bin");
}  // namespace

QString PreparationFileOwner::metadata() const {
  return QString::fromUtf8(
      toJsonText({{"owner", ownerId}, {"preparation", preparationId}, {"bytes", bytes}}));
}

PreparationFileOwner PreparationFileOwner::fromMetadata(const QString& metadata) {
  const Json json = parseJson(metadata.toUtf8());
  return {requiredString(json, "owner"), requiredString(json, "preparation"), requiredInt(json, "bytes")};
}

/// The body of a download, which has to be exactly as long as the preparation says.
class PreparationRemote::Download : public ByteStream {
 public:
  Download(std::unique_ptr<HttpStream> body, std::shared_ptr<DownloadHandle> progress,
           std::shared_ptr<UploadBackoffRegistry> backoff, QString fileId, qint64 bytes)
      : body_(std::move(body)),
        progress_(std::move(progress)),
        backoff_(std::move(backoff)),
        fileId_(std::move(fileId)),
        bytes_(bytes) {}
  ~Download() override { progress_->fail(); }

  Task<QByteArray> next() override {
    const QByteArray piece = co_await body_->next();
    received_ += piece.size();
    if (received_ > bytes_) throw UnexpectedFileSize("Unexpected track size");
    if (piece.isEmpty() && received_ < bytes_) throw UnexpectedFileSize("Incomplete track download");
    progress_->update(received_, bytes_);
    if (piece.isEmpty()) {
      backoff_->recordSuccess(fileId_);
      progress_->complete();
    }
    co_return piece;
  }

 private:
  std::unique_ptr<HttpStream> body_;
  std::shared_ptr<DownloadHandle> progress_;
  std::shared_ptr<UploadBackoffRegistry> backoff_;
  QString fileId_;
  qint64 bytes_;
  qint64 received_ = 0;
};

PreparationFileOwner PreparationRemote::begin(const Attachment& attachment) {
  const auto owner = PreparationFileOwner::fromMetadata(attachment.metaData);
  if (owner.ownerId != setup_.repository.ownerId()) throw Cancelled(QStringLiteral("Transfer session ended"));
  setup_.backoff->throwIfWaiting(attachment.id);
  throwIfHeld();
  running_ = {};
  return owner;
}

Task<> PreparationRemote::uploadFile(Attachment attachment) {
  const auto self = shared_from_this();
  begin(attachment);
  const auto service = setup_.service;
  co_await service->uploadFile(
      kExtension, setup_.storage->path(attachment.filename), attachment.id, PresignType::assets,
      {.contentType = QStringLiteral("application/octet-stream"), .cancellation = running_.token()});
  setup_.backoff->recordSuccess(attachment.id);
}

Task<std::unique_ptr<ByteStream>> PreparationRemote::downloadFile(Attachment attachment) {
  const auto self = shared_from_this();
  const PreparationFileOwner owner = begin(attachment);
  const Cancellation cancellation = running_.token();
  co_await throwUnlessRequested(attachment.id, owner.preparationId);
  const auto service = setup_.service;
  const auto answer =
      co_await service->getPresignDownload(kExtension, attachment.id, PresignType::assets, {}, cancellation);
  auto body = co_await openFile(answer.download, cancellation);
  co_return std::make_unique<Download>(
      std::move(body), setup_.downloads->start(attachment.id, owner.preparationId, owner.bytes),
      setup_.backoff, attachment.id, owner.bytes);
}

Task<> PreparationRemote::throwUnlessRequested(QString fileId, QString preparationId) {
  const MultitrackRepository repository = setup_.repository;
  const auto requests = co_await repository.downloadRequests();
  const auto withAudio = requests.constFind(preparationId);
  if (withAudio == requests.cend())
    throw Cancelled(QStringLiteral("Download has not been requested on this device"));
  if (*withAudio) co_return;
  const auto preparations = co_await repository.getAll(MultitrackRepository::WithTrash);
  const bool isProject = std::ranges::any_of(preparations, [&](const MultitrackPreparation& preparation) {
    return preparation.id == preparationId && preparation.project.id == fileId;
  });
  if (!isProject) throw Cancelled(QStringLiteral("Audio download has not been requested on this device"));
}

Task<AfterFailure> PreparationTransferPolicy::downloadFailed(Attachment attachment,
                                                             std::exception_ptr failure) {
  if (failureAs<Cancelled>(failure)) co_return AfterFailure::LeaveUnchanged;
  failures_.report(attachment.id, failure);
  co_return backoff_->deferAfter(attachment.id, failure);
}
