#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>
#include <limits>
#include <optional>

/// The base of progress bars: screen readers hear how far it is, and each new percentage.
class ProgressArea : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  /// From 0 to 1; not a number while nobody knows.
  Q_PROPERTY(double value READ value WRITE setValue NOTIFY progressed)

 public:
  explicit ProgressArea(QQuickItem* parent = nullptr);

  double value() const { return value_; }
  void setValue(double value);
  /// Whole ones. Empty while nobody knows.
  std::optional<int> percent() const;

 Q_SIGNALS:
  /// Not by the name for which Qt listens: it would tell screen readers of every frame.
  void progressed();

 private:
  double value_ = std::numeric_limits<double>::quiet_NaN();
};
