#pragma once

#include "backend/identity/signed_tokens.h"
#include "backend/server/service.h"
#include "backend/uploads/incoming_recordings.h"

/// The object store's own addresses. They open without a bearer token: each holds a signed ticket for one
/// object that runs out.
class ObjectService : public BackendService {
 public:
  /// Seconds that an address is good for.
  static constexpr qint64 lifetime = 3600;

  ObjectService(BackendContext& context, std::shared_ptr<AccountRows> rows,
                std::shared_ptr<ObjectStore> objects, std::shared_ptr<IncomingRecordings> uploads);

  void addRoutes(httplib::Server& server) override;
  void forgetUser(const QString& userId) override { objects_->forget(userId); }
  void forgetFile(const QString& userId, const QString& fileId) override { objects_->remove(userId, fileId); }

  /// Where and how to post an account's file as a form. With `recording` it is a new recording's.
  QString formAddress() const;
  QList<std::pair<QString, QString>> formFields(const QString& owner, const QString& key, qint64 maxBytes,
                                                const IncomingRecording* recording = nullptr) const;
  QString partAddress(const IncomingRecording& recording, qint64 number) const;
  QString downloadAddress(const QString& key) const;

 private:
  QString ticket(const char* use, Json claims) const;
  /// Otherwise nothing, and the answer is 403; so also when the account has been deleted since.
  std::optional<Json> check(const char* use, const QString& ticket, httplib::Response& response) const;

  void receiveForm(httplib::Response& response, const httplib::ContentReader& body);
  void receivePart(const httplib::Request& request, httplib::Response& response,
                   const httplib::ContentReader& body);
  void send(const httplib::Request& request, httplib::Response& response) const;

  BackendContext& context_;
  SignedTokens tickets_;
  std::shared_ptr<AccountRows> rows_;
  std::shared_ptr<ObjectStore> objects_;
  std::shared_ptr<IncomingRecordings> uploads_;
};
