/*
 * Uploads one recording to the object store and then tells the service that it is there. A small
 * file goes in one request; a larger one goes through begin, created, sendParts and complete, and
 * resume enters the same path with a session opened earlier. Up to six workers take parts from
 * next_ and share sent_, addresses_ and failure_ without a lock, so they must not run at the same
 * time on different threads. A failure either leaves the session open with its sent parts
 * remembered, or aborts it.
 */
#include "app/attachments/transfers/recording_upload.h"

#include "core/values/json_or_empty.h"
#include "core/waiting/failure.h"
#include "core/waiting/wait.h"

namespace {

// A file of exactly this size already goes in parts: two of 8 MiB.
constexpr qint64 kPartsFrom = 16 * PartPlan::MiB;
constexpr int kWorkers = 6;
constexpr int kAddressesAtOnce = 100;
// The caller gets the real failure only after the abort, so this limits how long it is held up.
constexpr std::chrono::seconds kLongestAbort{15};

enum class PartError { retryable, presignExpired, fatal, cancelled };

// The order counts: a 403 is caught before the general question, so that the part is tried again
// with a new address, whatever isWorthRepeating would say.
PartError kindOf(std::exception_ptr failure) {
  if (failureAs<Cancelled>(failure)) return PartError::cancelled;
  if (const auto answer = failureAs<HttpFailure>(failure); answer && answer->status == 403)
    return PartError::presignExpired;
  return isWorthRepeating(failure) ? PartError::retryable : PartError::fatal;
}

/// Whether the other side has answered at all.
bool hasAnswer(std::exception_ptr failure) {
  // A failure of another type, or one with status 0, counts as no answer.
  const auto answer = failureAs<HttpFailure>(failure);
  return answer && answer->status != 0;
}

}  // namespace

// Members are set up in the order of their declaration. client_ reads connection_ and progress_
// reads plan_, so the header must declare those two first.
RecordingUpload::RecordingUpload(OrvoApiService service, std::shared_ptr<UploadConnection> connection,
                                 Order order, qint64 size)
    : service_(std::move(service)),
      connection_(std::move(connection)),
      order_(std::move(order)),
      client_(connection_->newClient()),
      plan_{size, PartPlan::wantedPartSize(size)},
      progress_(plan_) {
  QString& title = order_.recording.title;
  // Only the last suffix goes: "talk.v2.m4a" becomes "talk.v2".
  if (title.isEmpty()) title = QFileInfo(order_.path).completeBaseName();
}

Task<QString> RecordingUpload::run(OrvoApiService service, std::shared_ptr<UploadConnection> connection,
                                   Order order) {
  // Measured first, because order is moved away in the next statement.
  const qint64 size = lengthOf(order.path);
  // The object must belong to a shared_ptr, since its coroutines call shared_from_this to stay
  // alive while they are suspended.
  const std::shared_ptr<RecordingUpload> upload(
      new RecordingUpload(std::move(service), std::move(connection), std::move(order), size));
  if (size < kPartsFrom) co_return co_await upload->inOnePiece();
  co_return co_await upload->inParts();
}

// Chooses by what the service knows: no job means a fresh run, a completed upload needs only the
// closing calls, an aborted one is refused, and anything else is sent on, in parts if there is an
// upload id.
Task<> RecordingUpload::resume(OrvoApiService service, std::shared_ptr<UploadConnection> connection,
                               Order order) {
  const QString recordingId = order.recording.id;
  // The result is carried out of the try block because a catch handler can't contain co_await.
  std::optional<JobStatusResponse> job;
  try {
    job = co_await service.getJobStatus(recordingId);
  } catch (const JobNotFoundException&) {  // It never came so far.
  }
  if (!job) {
    co_await run(service, connection, order);
    co_return;
  }
  const UploadSessionInfo left = job->upload.value_or(UploadSessionInfo());
  const QString key = left.s3Key.value_or(QString());
  if (left.status == UploadSessionStatus::completed) {
    // This may be the second call for the same recording, so the callback has to bear a
    // repetition.
    if (order.onRecordingCreated) co_await order.onRecordingCreated(recordingId);
    co_await service.completeUpload(order.cancellation, recordingId, key);
    co_return;
  }
  if (left.status == UploadSessionStatus::aborted) throw std::runtime_error("The upload was given up");
  const qint64 size = lengthOf(order.path);
  const std::shared_ptr<RecordingUpload> upload(
      new RecordingUpload(std::move(service), std::move(connection), std::move(order), size));
  if (!left.uploadId) {
    co_await upload->inOnePiece();
    co_return;
  }
  // Parts stored earlier fit only if the file is cut the same way again, hence the size first and
  // then the count. A file of 100 MiB at 8 MiB has 13 parts; a session with 20 is refused.
  upload->takePartSize(left.partSizeBytes);
  if (left.totalParts != upload->plan_.count()) throw std::runtime_error("The upload has other parts");
  upload->session_ = {*left.uploadId, recordingId, key, {}};
  // Parts in this list are not sent again. inParts puts the list back if it leaves the session
  // open.
  upload->sent_ = upload->connection_->storedParts.take(*left.uploadId);
  co_await upload->inParts();
}

// Runs before any bytes of the file are sent, so the caller learns the id even if the upload
// breaks off later. If the order named no id, whatever the service created is accepted.
Task<> RecordingUpload::created(QString recordingId) {
  const auto self = shared_from_this();
  if (recordingId != chosenId().value_or(recordingId))
    throw std::runtime_error("Upload failed: another recording was created");
  if (order_.onRecordingCreated) co_await order_.onRecordingCreated(recordingId);
}

// No value leaves the choice of the id to the service.
std::optional<QString> RecordingUpload::chosenId() const {
  const QString& id = order_.recording.id;
  return id.isEmpty() ? std::nullopt : std::optional(id);
}

Task<QString> RecordingUpload::inOnePiece() {
  const auto self = shared_from_this();
  const PresignUploadResponse target = co_await service_.getPresignUpload(
      contentTypeOf(order_.extension), order_.extension, PresignType::recording,
      {.recordingId = chosenId(), .title = order_.recording.title}, order_.cancellation);
  if (!target.recordingId) throw std::runtime_error("Presign upload failed: no recording was created");
  co_await created(*target.recordingId);
  // Each attempt posts to the same target, so a repetition does not create another recording.
  co_await connection_->retryTransient<void>(
      QStringLiteral("Single-part upload"),
      [self, target] {
        return self->connection_->postForm(target, self->order_.path, self->order_.onProgress,
                                           self->order_.cancellation);
      },
      order_.cancellation);
  // A cancel that arrives with the last bytes must still keep the service from being told of a
  // complete upload.
  order_.cancellation.throwIfCancelled();
  co_await service_.completeUpload(order_.cancellation, *target.recordingId, target.key);
  co_return *target.recordingId;
}

Task<QString> RecordingUpload::inParts() {
  const auto self = shared_from_this();
  // Has to be read before begin, which fills in the upload id. A failure in begin itself lies
  // outside the try block, so nothing is aborted for it.
  const bool isResumed = !session_.uploadId.isEmpty();
  if (!isResumed) co_await begin();
  std::exception_ptr failure;
  try {
    co_await created(session_.recordingId);
    co_await sendParts();
    order_.cancellation.throwIfCancelled();
    co_await complete();
  } catch (const std::exception& error) {
    failure = std::current_exception();
    // Whoever resumes an upload knows whether it may go on once more, and whether there is a copy of its
    // file.
    if (isResumed || order_.cancellation.reason() == OrvoApiService::leftForLater() ||
        mayGoOnLater(failure) || failureAs<UploadFileMissing>(failure)) {
      // The session stays open, and resume can skip these parts when it finds them under the same
      // upload id.
      connection_->storedParts.insert(session_.uploadId, sent_);
      throw;
    }
    AppLogger::error(QStringLiteral("OrvoApiService: Multipart upload failed, attempting abort"), error);
  }
  // The abort waits until here because it needs co_await, which the handler above can't use.
  if (failure) {
    co_await abort();
    std::rethrow_exception(failure);
  }
  // From here on the parts are joined, so a failure no longer aborts. A later resume finds the
  // upload completed and repeats only the closing calls.
  order_.cancellation.throwIfCancelled();
  co_await service_.completeUpload(order_.cancellation, session_.recordingId, session_.key);
  co_return std::as_const(session_).recordingId;
}

// Needs the session that begin or resume has filled in. Callers add the part numbers or the list
// of parts themselves.
PresignRequest RecordingUpload::request(PresignOperation operation) const {
  return {.type = PresignType::recording,
          .operation = operation,
          .uploadId = session_.uploadId,
          .key = session_.key};
}

Task<> RecordingUpload::begin() {
  const auto self = shared_from_this();
  const HttpResponse answer = co_await connection_->presign({.type = PresignType::recording,
                                                             .operation = PresignOperation::multipartInit,
                                                             .ext = order_.extension,
                                                             .recordingId = chosenId(),
                                                             .contentType = contentTypeOf(order_.extension),
                                                             .title = order_.recording.title,
                                                             .partSizeBytes = plan_.partSize,
                                                             .totalBytes = plan_.fileSize},
                                                            isSuccessStatus, order_.cancellation);
  // Other success codes are refused too, since the body is read as the new session.
  if (answer.status != 200) throw unexpectedAnswer("multipartInit", answer);
  session_ = MultipartInitResponse::fromJson(parseJson(answer.body));
  // The service has the last word on the size. For 1 GiB the plan asks for 10'737'419 bytes, or
  // 100 parts; if the answer is 16 MiB, there are 64.
  takePartSize(session_.partSizeBytes);
}

// A missing size, or one outside the store's limits, leaves the plan as it is. The progress starts
// anew because it has one slot per part: going from 8 to 5 MiB turns 13 parts of a 100 MiB file
// into 20, and reports for the last seven would be dropped. So call this before any part is
// reported.
void RecordingUpload::takePartSize(std::optional<qint64> chosen) {
  if (chosen && PartPlan::isPossible(*chosen)) plan_.partSize = *chosen;
  progress_ = UploadProgressAggregator(plan_);
}

Task<> RecordingUpload::sendParts() {
  const auto self = shared_from_this();
  const Cancellation caller = order_.cancellation;
  caller.throwIfCancelled();
  // The workers have a cancellation of their own: the caller's cancel is passed on to it, while a
  // failed part can stop the others without cancelling the caller's.
  const auto registration =
      caller.onCancel([workers = workers_, caller]() mutable { workers.cancel(caller.reason()); });
  co_await fetchAddresses();
  // fetchAddresses returns quietly when cancelled, so the check is made here.
  workers_.token().throwIfCancelled();

  std::vector<Task<>> running;
  for (qint64 i = 0; i < std::min<qint64>(kWorkers, plan_.count()); i++) running.push_back(work());
  // As work never throws, this loop reaches the end of each worker before a failure is passed on.
  for (Task<>& worker : running) co_await worker;
  // Comes before failure_, so a cancelled upload ends as cancelled and not with the error of some
  // part.
  caller.throwIfCancelled();
  if (failure_) std::rethrow_exception(failure_);
}

/// Best effort: a part without an address asks for its own.
Task<> RecordingUpload::fetchAddresses() {
  const auto self = shared_from_this();
  if (!connection_->presignsBatches) co_return;
  try {
    // Part numbers start at 1 here. 250 parts take three requests: 1 to 100, 101 to 200 and 201 to
    // 250.
    for (qint64 first = 1; first <= plan_.count(); first += kAddressesAtOnce) {
      PresignRequest batch = request(PresignOperation::multipartParts);
      for (qint64 i = first; i <= std::min(first + kAddressesAtOnce - 1, plan_.count()); i++)
        batch.partNumbers.append(i);
      const HttpResponse answer = co_await connection_->presign(batch, isBelowServerError, workers_.token());
      // Taken to mean that batches are not supported. The flag belongs to the connection, so later
      // uploads over it don't ask again.
      if (answer.status == 400 || answer.status == 404) {
        connection_->presignsBatches = false;
        addresses_.clear();
        co_return;
      }
      if (answer.status != 200) throw unexpectedAnswer("multipartParts", answer);
      const Json json = parseJson(answer.body);
      for (const Json& entry : listIn(json, "urls"))
        addresses_.insert(requiredInt(entry, "partNumber"), requiredString(entry, "url"));
    }
  } catch (const std::exception& error) {
    addresses_.clear();
    if (workers_.token().isCancelled()) co_return;
    AppLogger::warning(
        QStringLiteral("OrvoApiService: Batch presign request failed; falling back to per-part "
                       "for this upload only (flag left unchanged)"),
        error);
  }
}

/// Never throws: the first failure is kept, and ends the others.
Task<> RecordingUpload::work() {
  const auto self = shared_from_this();
  while (next_ < plan_.count() && !failure_) {
    // Nothing is awaited between the check and this step, so two workers can't take the same part.
    const qint64 index = next_++;
    // Finds parts kept from an earlier attempt. They are skipped but still reported at full
    // length, so the progress includes them.
    const bool isSent = std::ranges::count(sent_, index + 1, &UploadedPart::partNumber);
    try {
      if (!isSent) sent_.append(co_await sendPart(index));
      report(index, plan_.length(index));
    } catch (...) {
      // Kept before the others are cancelled, so that their cancellations can't take the place of
      // the real cause.
      if (!failure_) failure_ = std::current_exception();
      workers_.cancel(QStringLiteral("part %1 failed terminally").arg(index + 1));
    }
  }
}

// A part sent again after 3 MiB stays silent until it gets beyond 3 MiB, so the caller's total
// doesn't fall.
void RecordingUpload::report(qint64 index, qint64 bytes) {
  if (progress_.report(index, bytes) && order_.onProgress)
    order_.onProgress(progress_.total(), plan_.fileSize);
}

Task<UploadedPart> RecordingUpload::sendPart(qint64 index) {
  const auto self = shared_from_this();
  // Empty if no batch brought an address; sendPartOnce then asks for one and writes it back here,
  // so the next attempt can use it again.
  QString address = addresses_.take(index + 1);
  for (int attempt = 1;; attempt++) {
    std::exception_ptr failure;
    QString text;
    try {
      co_return co_await sendPartOnce(index, &address);
    } catch (const std::exception& error) {
      failure = std::current_exception();
      text = QString::fromUtf8(error.what());
    }
    const PartError kind = kindOf(failure);
    if (kind == PartError::cancelled) std::rethrow_exception(failure);
    if (kind == PartError::fatal || attempt == UploadConnection::attempts) {
      AppLogger::error(
          kind == PartError::fatal
              ? QStringLiteral("OrvoApiService: Part %1 failed with non-retryable error").arg(index + 1)
              : QStringLiteral("OrvoApiService: Part %1 exhausted %2 retries").arg(index + 1).arg(attempt),
          text);
      std::rethrow_exception(failure);
    }
    // A store that refuses an expired address closes the connection while the part is still on its way, and
    // its answer may be lost with it.
    if (kind == PartError::presignExpired || !hasAnswer(failure)) address.clear();
    const auto wait = connection_->waitAfter(attempt);
    AppLogger::warning(
        QStringLiteral("OrvoApiService: Part %1 attempt %2 failed (_PartErrorKind.%3), retrying in %4ms: %5")
            .arg(index + 1)
            .arg(attempt)
            .arg(kind == PartError::retryable ? "retryable" : "presignExpired")
            .arg(wait.count())
            .arg(text));
    bool cancelled = false;
    try {
      co_await connection_->clock().wait(wait, workers_.token());
    } catch (const Cancelled&) {
      cancelled = true;
    }
    // The part's own error goes on, not the cancel. Nothing is lost: sendParts checks the caller
    // first, and a failed sibling has already filled failure_.
    if (cancelled) std::rethrow_exception(failure);
  }
}

Task<UploadedPart> RecordingUpload::sendPartOnce(qint64 index, QString* address) {
  const auto self = shared_from_this();
  lengthOf(order_.path);
  if (address->isEmpty()) {
    PresignRequest part = request(PresignOperation::multipartPart);
    part.partNumber = index + 1;
    const HttpResponse answer = co_await connection_->presign(part, isSuccessStatus, workers_.token());
    *address = requiredString(parseJson(answer.body), "url");
  }
  // The last part may be shorter: 20 MiB at 8 MiB gives 8, 8 and 4.
  const qint64 length = plan_.length(index);
  const HttpResponse answer = co_await connection_->store(
      client_,
      {.method = "PUT",
       .address = *address,
       .body = HttpFileRange{order_.path, plan_.offset(index), length},
       .contentType = "application/octet-stream",
       .uploadProgress = [self, index, length](qint64 sent,
                                               qint64) { self->report(index, std::min(sent, length)); }},
      workers_.token());
  // The etag is kept with its number because completeOnce has to name both for each part.
  co_return UploadedPart{index + 1, QString::fromLatin1(answer.headers.value("etag"))};
}

Task<> RecordingUpload::completeOnce(std::shared_ptr<RecordingUpload> self) {
  PresignRequest request = self->request(PresignOperation::multipartComplete);
  request.recordingId = self->session_.recordingId;
  request.parts = self->sent_;
  const HttpResponse answer =
      co_await self->connection_->presign(request, isSuccessStatus, self->order_.cancellation);
  if (answer.status != 200) throw unexpectedAnswer("multipartComplete", answer);
}

Task<> RecordingUpload::complete() {
  const auto self = shared_from_this();
  // Workers finish in any order, for example 2, 1, 3, while the store expects the list by rising
  // part number.
  std::ranges::sort(sent_, {}, &UploadedPart::partNumber);
  const auto failure = co_await failureOf(connection_->retryTransient<void>(
      QStringLiteral("multipartComplete"), [self] { return completeOnce(self); }, order_.cancellation));
  if (!failure) co_return;
  // The answer may have been lost on its way back.
  if (order_.cancellation.isCancelled() || !co_await isCompleteAtTheService())
    std::rethrow_exception(failure);
  AppLogger::warning(
      QStringLiteral("OrvoApiService: multipartComplete failed but the server reports the upload "
                     "COMPLETED; continuing"),
      textOf(failure));
}

// A check that fails counts as no, so the caller gets the failure of multipartComplete and not
// that of the check.
Task<bool> RecordingUpload::isCompleteAtTheService() {
  const auto self = shared_from_this();
  try {
    const JobStatusResponse job = co_await service_.getJobStatus(session_.recordingId);
    co_return job.upload&& job.upload->status == UploadSessionStatus::completed;
  } catch (const std::exception& error) {
    AppLogger::warning(
        QStringLiteral("OrvoApiService: Job status check after multipartComplete failure also failed"),
        error);
  }
  co_return false;
}

// Lets no std::exception out, so that inParts can pass on the failure that led here. The request
// carries no cancellation, as the order may be cancelled already.
Task<> RecordingUpload::abort() {
  const auto self = shared_from_this();
  try {
    co_await waitAtMost(connection_->presign(request(PresignOperation::multipartAbort), isBelowServerError),
                        kLongestAbort, connection_->clock());
  } catch (const std::exception& error) {
    AppLogger::warning(
        QStringLiteral("OrvoApiService: multipartAbort failed for uploadId=%1").arg(session_.uploadId),
        error);
  }
}
