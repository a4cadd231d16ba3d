#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QStringList>

/// What can be ticked about a rating, by what it is about ("assistant", "mixer", "velmor", "effects") and the
/// vote ("positive", "negative"). Nothing for everything else.
class FeedbackChipSets : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static QStringList tags(const QString& context, const QString& signal);
};
