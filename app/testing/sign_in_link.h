#pragma once

#include <httplib.h>

#include <QString>

/// The link by which the browser leads back to the application, once the sign-in page is filled in.
inline QString signInLink(const httplib::Result& answer) {
  const QString refresh = QString::fromStdString(answer->get_header_value("Refresh"));
  return refresh.section("url=", 1);
}
