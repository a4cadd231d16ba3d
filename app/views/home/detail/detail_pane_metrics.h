#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <algorithm>

/// How wide the pages of Home's right pane are, by the pane's width.
class DetailPaneMetrics : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  /// Stays free below the last row of a page: the feedback button lies over the window's corner.
  Q_PROPERTY(int bottomRoom READ bottomRoom CONSTANT)

 public:
  /// What stays free on both sides.
  Q_INVOKABLE static double horizontalGutterFor(double paneWidth) {
    return paneWidth > 0 ? std::clamp(0.04 * paneWidth, 24.0, 48.0) : 48;
  }
  Q_INVOKABLE static double contentMaxWidthFor(bool narrow, double paneWidth) {
    return std::clamp(paneWidth - 2 * horizontalGutterFor(paneWidth), 0.0, narrow ? 800.0 : 1040.0);
  }
  static int bottomRoom() { return 64; }
};
