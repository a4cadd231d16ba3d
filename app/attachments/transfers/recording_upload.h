#pragma once

#include "app/attachments/transfers/part_plan.h"
#include "app/attachments/transfers/upload_connection.h"

/// The upload of one new recording: in one request, or from 16 MiB on in parts that six workers send.
class RecordingUpload : public std::enable_shared_from_this<RecordingUpload> {
 public:
  struct Order {
    Cancellation cancellation;
    QString extension;
    QString path;
    HttpRequest::Progress onProgress;
    std::function<Task<>(QString)> onRecordingCreated;
    NewRecording recording;
  };
  /// See OrvoApiService::uploadRecording.
  static Task<QString> run(OrvoApiService service, std::shared_ptr<UploadConnection> connection, Order order);
  /// See OrvoApiService::resumeRecording.
  static Task<> resume(OrvoApiService service, std::shared_ptr<UploadConnection> connection, Order order);

 private:
  RecordingUpload(OrvoApiService service, std::shared_ptr<UploadConnection> connection, Order order,
                  qint64 size);

  Task<QString> inOnePiece();
  Task<QString> inParts();
  /// The service has made the recording.
  Task<> created(QString recordingId);
  std::optional<QString> chosenId() const;

  Task<> begin();
  /// The service has the last word about the size of the parts.
  void takePartSize(std::optional<qint64> chosen);
  Task<> sendParts();
  Task<> fetchAddresses();
  Task<> work();
  Task<UploadedPart> sendPart(qint64 index);
  Task<UploadedPart> sendPartOnce(qint64 index, QString* address);
  Task<> complete();
  static Task<> completeOnce(std::shared_ptr<RecordingUpload> self);
  Task<bool> isCompleteAtTheService();
  Task<> abort();

  PresignRequest request(PresignOperation operation) const;
  void report(qint64 index, qint64 bytes);

  OrvoApiService service_;
  std::shared_ptr<UploadConnection> connection_;
  Order order_;
  HttpClient client_;
  PartPlan plan_;
  UploadProgressAggregator progress_;

  MultipartInitResponse session_;
  /// Ends every worker: when the caller cancels, or when one part has failed for good.
  CancellationSource workers_;
  std::exception_ptr failure_;
  qint64 next_ = 0;
  QHash<qint64, QString> addresses_;  ///< By part number, as far as they were fetched ahead.
  QList<UploadedPart> sent_;
};
