#pragma once

#include <QtQml/qqmlregistration.h>

#include <QFont>
#include <QObject>
#include <QStringList>

/// Cuts a label where the query occurs in it, in any case: plain text, match, plain text, match, ... Plain
/// pieces may be empty.
QStringList highlightSearchMatch(const QString& label, const QString& query);

/// Lays those pieces out in one line.
class SearchMatch : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  /// Before and behind each match.
  Q_PROPERTY(int padding READ padding CONSTANT)

 public:
  static int padding() { return 2; }
  /// What the whole label needs, in whole pixels.
  Q_INVOKABLE static double widthOf(const QString& label, const QString& query, const QFont& font);
  /// The pieces as far as they fit. Where some don't, the last one is plain and ends in an ellipsis.
  Q_INVOKABLE static QStringList pieces(const QString& label, const QString& query, const QFont& font,
                                        double width);
};
