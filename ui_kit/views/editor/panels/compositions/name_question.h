#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>

#include "ui_kit/views/dialogs/ui_helpers.h"

/// Asks for another name. Nothing comes of a dialog that is left.
class NameQuestion : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString title MEMBER title_ NOTIFY textsChanged)
  Q_PROPERTY(QString label MEMBER label_ NOTIFY textsChanged)

 public:
  using QObject::QObject;

  Q_INVOKABLE void ask(const QString& name) { launch(askFor(name), "asking for a name"); }

 Q_SIGNALS:
  void answered(const QString& name);
  void textsChanged();

 private:
  Task<> askFor(QString name) {
    const QPointer self(this);
    const auto answer =
        co_await UIHelpers::showTextInputModal({.title = title_, .label = label_, .initialValue = name});
    if (self && answer) Q_EMIT answered(*answer);
  }

  QString title_, label_;
};
