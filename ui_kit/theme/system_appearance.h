#pragma once

#include <QObject>
#include <memory>

/// What the desktop says about looks, followed while the program runs: light or dark, and whether views may
/// move, which it hands on to Motion. Until the desktop has answered, and where it never does, it counts as
/// light.
class SystemAppearance : public QObject {
  Q_OBJECT

 public:
  static SystemAppearance& instance();

  bool dark() const { return dark_; }

 Q_SIGNALS:
  void darkChanged();

 private:
  SystemAppearance();
  void setDark(bool dark);

  bool dark_ = false;
  std::unique_ptr<QObject> watcher_;
};
