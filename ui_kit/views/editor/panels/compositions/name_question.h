#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>

#include "ui_kit/views/dialogs/ui_helpers.h"

/// Asks for another name of a composition. Nothing comes of a dialog that is left. It stands outside of the
/// menu from which it is asked: that closes.
class NameQuestion : public QObject {
  Q_OBJECT
  QML_ELEMENT

 public:
  using QObject::QObject;

  Q_INVOKABLE void ask(const QString& id, const QString& name) {
    launch(askFor(id, name), "asking for a name");
  }

 Q_SIGNALS:
  void answered(const QString& id, const QString& name);

 private:
  Task<> askFor(QString id, QString name) {
    const QPointer self(this);
    const auto answer = co_await UIHelpers::showTextInputModal({.title = QStringLiteral("Rename composition"),
                                                                .label = QStringLiteral("Composition name"),
                                                                .initialValue = name});
    if (self && answer) Q_EMIT answered(id, *answer);
  }
};
