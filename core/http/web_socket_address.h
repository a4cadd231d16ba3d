#pragma once

#include <QUrl>

/// Of a web socket that an HTTP service has at this path.
inline QUrl webSocketAddress(QUrl service, const QString& path) {
  service.setScheme(service.scheme() == u"https" ? QStringLiteral("wss") : QStringLiteral("ws"));
  service.setPath(service.path() + path);
  return service;
}
