#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

/// One thing that is new in a version.
struct WhatsNewItem {
  Q_GADGET
  QML_VALUE_TYPE(whatsNewItem)
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString body MEMBER body)
  Q_PROPERTY(QString icon MEMBER icon)
  Q_PROPERTY(QString learnMoreUrl MEMBER learnMoreUrl)

 public:
  QString id = {};
  QString title = {};
  QString body = {};
  QString icon = QStringLiteral("sparkle");
  /// Empty: there is no page about it.
  QString learnMoreUrl = {};

  bool operator==(const WhatsNewItem&) const = default;
};

/// The texts of the what's-new dialog.
struct WhatsNewStrings {
  Q_GADGET
  QML_VALUE_TYPE(whatsNewStrings)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString subtitle MEMBER subtitle)
  Q_PROPERTY(QString versionLabel MEMBER versionLabel)
  Q_PROPERTY(QString learnMore MEMBER learnMore)
  Q_PROPERTY(QString seeAllChanges MEMBER seeAllChanges)
  Q_PROPERTY(QString done MEMBER done)
  Q_PROPERTY(QString caughtUpTitle MEMBER caughtUpTitle)
  Q_PROPERTY(QString caughtUpBody MEMBER caughtUpBody)

 public:
  QString title, subtitle;
  /// Names the version that is shown, like "Version 2.3.0". Empty: none is.
  QString versionLabel;
  QString learnMore, seeAllChanges, done, caughtUpTitle, caughtUpBody;

  bool operator==(const WhatsNewStrings&) const = default;
};
