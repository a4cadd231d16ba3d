/*
 * Writes milliseconds as seconds, with one decimal only while below ten seconds.
 */
#include "ui_kit/views/editor/model/pause_label.h"

QString pauseLabel(Milliseconds length) {
  const qint64 ms = length.count();
  if (ms > 0 && ms < 100) return QStringLiteral("<0.1s");
  return QString::number(double(ms) / 1000, 'f', ms < 10000 ? 1 : 0) + u's';
}
