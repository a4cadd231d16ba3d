#pragma once

#include <QtQml/qqmlregistration.h>

#include <QString>

/// A named version of the edit, as lists of them show it.
struct EditorComposition {
  Q_GADGET
  QML_VALUE_TYPE(editorComposition)
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(double durationSeconds MEMBER durationSeconds)
  Q_PROPERTY(bool isOriginal MEMBER isOriginal)

 public:
  QString id;  ///< The number of its commit.
  QString name;
  double durationSeconds = 0;
  bool isOriginal = false;  ///< The first one, before any edit.

  bool operator==(const EditorComposition&) const = default;
};
