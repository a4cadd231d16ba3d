#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QStringList>

/// Cuts a label where the query occurs in it, in any case: plain text, match, plain text, match, ... Plain
/// pieces may be empty.
QStringList highlightSearchMatch(const QString& label, const QString& query);

class SearchMatch : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static QStringList pieces(const QString& label, const QString& query) {
    return highlightSearchMatch(label, query);
  }
};
