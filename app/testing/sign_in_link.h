#pragma once

#include <httplib.h>

#include <QString>
#include <QUrlQuery>

/// A browser waits: the many rounds of a password's digest take long on a busy machine.
inline constexpr time_t kBrowserSeconds = 60;

/// The link by which the browser leads back to the application, once the sign-in page is filled in.
inline QString signInLink(const httplib::Result& answer) {
  if (!answer) return {};
  const QString refresh = QString::fromStdString(answer->get_header_value("Refresh"));
  return refresh.section("url=", 1);
}

/// Fills in the sign-in page as a person does it in the browser, and gives the link that leads back.
inline QString signInAt(const QUrl& page, const QString& email = "ann@example.org",
                        const QString& password = "secret") {
  httplib::Client browser("127.0.0.1", page.port());
  browser.set_read_timeout(kBrowserSeconds);
  httplib::Params form{{"email", email.toStdString()}, {"password", password.toStdString()}};
  for (const auto& [name, value] : QUrlQuery(page).queryItems(QUrl::FullyDecoded))
    form.emplace(name.toStdString(), value.toStdString());
  return signInLink(browser.Post("/authorize", form));
}
