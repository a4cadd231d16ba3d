/*
 * Turns an Authorization header into a caller, compares Host and Origin with the back end's own
 * address, and writes JSON answers. authorize builds on callerOf and fills in a 401 through
 * answerError, so a handler that gets nothing back has only to return.
 */
#include "backend/server/service.h"

#include "core/values/json.h"

std::optional<Caller> BackendContext::callerOf(const std::string& authorization) const {
  static const std::string scheme = "Bearer ";
  // The scheme is matched with its case and its one space: "bearer x" gives nothing.
  if (!tokens || !authorization.starts_with(scheme)) return {};
  return tokens->verify(QString::fromStdString(authorization.substr(scheme.size())));
}

std::optional<Caller> BackendContext::authorize(const httplib::Request& request,
                                                httplib::Response& response) const {
  const auto caller = callerOf(request.get_header_value("Authorization"));
  if (!caller) answerError(response, 401, QStringLiteral("unauthorized"));
  return caller;
}

bool BackendContext::isMeant(const std::string& host, const std::string& origin) const {
  const std::string own = address.toStdString();
  // Both are compared as whole texts. A missing Origin passes, one that differs doesn't.
  return "http://" + host == own && (origin.empty() || origin == own);
}

void answerJson(httplib::Response& response, const QByteArray& json, int status) {
  response.status = status;
  // In this form the library sends it as it is. Compressing megabytes takes longer than anything else here.
  response.set_content_provider(size_t(json.size()), "application/json",
                                [json](size_t offset, size_t length, httplib::DataSink& sink) {
                                  // The lambda's own copy of the QByteArray keeps the bytes alive,
                                  // as the library asks for them after this function has returned.
                                  return sink.write(json.constData() + offset, length);
                                });
}

void answerError(httplib::Response& response, int status, const QString& code, const QString& description) {
  Json json = {{"error", code}};
  if (!description.isEmpty()) json["error_description"] = description;
  answerJson(response, toJsonText(json), status);
}
