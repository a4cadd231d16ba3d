#pragma once

#include <QtQml/qqmlregistration.h>

#include <QFontMetricsF>
#include <QObject>
#include <algorithm>
#include <cmath>

#include "ui_kit/tokens/text_styles.h"

/// How wide texts are in one line.
class TextMeasure : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// The width of the longest of them, in whole pixels.
  Q_INVOKABLE static double widest(const QStringList& texts, const TextStyle& style) {
    double width = 0;
    for (const QString& text : texts)
      width = std::max(width, QFontMetricsF(style.font).horizontalAdvance(text));
    return std::ceil(width);
  }
};
