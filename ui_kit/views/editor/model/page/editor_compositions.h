#pragma once

#include "core/state/edit_result.h"
#include "core/waiting/task.h"
#include "ui_kit/views/editor/model/page/editor_composition.h"

/// The compositions of the recording, and the one that is edited.
class EditorCompositions : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the application")
  /// Under the names that people see: the unedited one is "Original".
  Q_PROPERTY(QList<EditorComposition> list READ list NOTIFY listChanged)
  Q_PROPERTY(QString activeId READ activeId NOTIFY activeChanged)
  Q_PROPERTY(QString activeName READ activeName NOTIFY activeChanged)

 public:
  using QObject::QObject;

  virtual QList<EditorComposition> list() const = 0;
  virtual QString activeId() const = 0;
  virtual QString activeName() const = 0;

  virtual Task<EditResult> select(QString id) = 0;
  virtual Task<EditResult> rename(QString id, QString name) = 0;
  virtual Task<EditResult> duplicate(QString id) = 0;
  /// Nobody is asked any more.
  virtual Task<EditResult> remove(QString id) = 0;

 Q_SIGNALS:
  void listChanged();
  void activeChanged();
};
