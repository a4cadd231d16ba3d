#pragma once

#include "backend/server/service.h"

/// The maker's web site, as far as the application reads it, the newest version and the changelog, and its
/// user guide. The files version.json and changelog.json in the data folder take the place of the built-in
/// answers.
class WebsiteService : public BackendService {
 public:
  explicit WebsiteService(const BackendContext& context) : context_(context) {}
  void addRoutes(httplib::Server& server) override;

 private:
  QByteArray content(const QString& file, const QByteArray& builtIn) const;
  const BackendContext& context_;
};
