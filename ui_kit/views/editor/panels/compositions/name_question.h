#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>

#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/editor/model/strings/editor_strings.h"

/// Asks for another name of a composition. Nothing comes of a dialog that is left. It stands outside of the
/// menu from which it is asked: that closes.
class NameQuestion : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(EditorStrings strings MEMBER strings_ NOTIFY stringsChanged)

 public:
  using QObject::QObject;

  Q_INVOKABLE void ask(const QString& id, const QString& name) {
    launch(askFor(id, name), "asking for a name");
  }

 Q_SIGNALS:
  void answered(const QString& id, const QString& name);
  void stringsChanged();

 private:
  Task<> askFor(QString id, QString name) {
    const QPointer self(this);
    const auto answer = co_await UIHelpers::showTextInputModal(
        {.title = strings_.renameComposition, .label = strings_.compositionName, .initialValue = name});
    if (self && answer) Q_EMIT answered(id, *answer);
  }

  EditorStrings strings_;
};
