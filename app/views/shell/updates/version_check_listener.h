#pragma once

#include <QPointer>

#include "app/state/version_check/version_check_cubit.h"

/// Shows what the version check found in a dialog, one at a time, and takes it back when it no longer holds.
class VersionCheckListener : public QObject {
  Q_OBJECT

 public:
  explicit VersionCheckListener(VersionCheckCubit* cubit);

 private:
  void follow();
  void show(const char* view, QVariantMap properties);
  static Task<> open(QPointer<VersionCheckListener> self, QUrl view, QVariantMap properties,
                     Cancellation retract);

  VersionCheckCubit* cubit_;
  VersionCheckState told_;
  CancellationSource dialog_;
};
