#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QQmlEngine>
#include <QUrl>
#include <functional>

/// Opens the product's web pages in the user's browser: the one place that knows them.
class ExternalLinks : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static void openChangelog();
  static QUrl changelogBetween(const QString& from, const QString& to);
  Q_INVOKABLE static void openChangelogBetween(const QString& from, const QString& to);
  Q_INVOKABLE static void openUserGuide();
  Q_INVOKABLE static void openFeedback();
  Q_INVOKABLE static void openPrivacy();
  Q_INVOKABLE static void openTerms();
  Q_INVOKABLE static void openContact();
  Q_INVOKABLE static void openDownloadPage();
  Q_INVOKABLE static void openOpenTimeline();
  /// An address that came from outside, as in the changelog. Only https is opened.
  Q_INVOKABLE static void openForeign(const QString& address);
  /// A new message in the user's mail program. Nothing happens where there is none.
  Q_INVOKABLE static void openMail(const QString& emailAddress);

  /// For tests: takes the addresses in place of the browser while the result lives.
  using Browser = std::function<bool(const QUrl&)>;
  [[nodiscard]] static std::shared_ptr<void> openWith(Browser browser);

 private:
  static bool hand(const QUrl& address);
  static void open(const QUrl& address);
};
