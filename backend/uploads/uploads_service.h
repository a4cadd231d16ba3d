#pragma once

#include "backend/uploads/object_service.h"

struct UploadLimits {
  qint64 maxBytes = qint64(10) << 30;
  /// For a recording in parts, whatever the client asks for.
  std::optional<qint64> partSize = {};
};

/// Hands out addresses of the object store, and tells how far the upload of a recording is.
class UploadsService : public BackendService {
 public:
  UploadsService(BackendContext& context, std::shared_ptr<AccountRows> rows,
                 std::shared_ptr<ObjectStore> objects, std::shared_ptr<IncomingRecordings> uploads,
                 UploadLimits limits = {})
      : context_(context), uploads_(uploads), limits_(limits), store_(context, rows, objects, uploads) {}

  void addRoutes(httplib::Server& server) override;
  void forgetUser(const QString& userId) override;
  void forgetFile(const QString& userId, const QString& fileId) override;

 private:
  void presign(const QString& owner, const PresignRequest& request, httplib::Response& response);
  void presignForm(const QString& owner, const PresignRequest& request, httplib::Response& response);
  void begin(const QString& owner, const PresignRequest& request, httplib::Response& response);
  void presignParts(const IncomingRecording& upload, const PresignRequest& request,
                    httplib::Response& response);
  void complete(const IncomingRecording& upload, const PresignRequest& request, httplib::Response& response);
  void job(const httplib::Request& request, httplib::Response& response, const QString& action);

  BackendContext& context_;
  std::shared_ptr<IncomingRecordings> uploads_;
  const UploadLimits limits_;
  ObjectService store_;
};
