#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQmlComponent>
#include <QQuickItem>

#include "ui_kit/views/overlay/modal_host.h"

/// A dialog that a view declares. Its content is made when it opens and is gone when it has closed. The
/// content ends it with `UIHelpers.close(root, answer)`:
///
///   AdaptiveModal {
///       id: reset
///       onClosed: answer => { if (answer === true) root.reset(); }
///       ConfirmationModal { title: "Reset?"; ... }
///   }
class AdaptiveModal : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_CLASSINFO("DefaultProperty", "content")
  Q_PROPERTY(QQmlComponent* content MEMBER content_ NOTIFY changed)
  /// 0: as wide as the content.
  Q_PROPERTY(double width MEMBER width_ NOTIFY changed)
  /// Whether Escape and a click on the dimmed window end it, without an answer.
  Q_PROPERTY(bool dismissible MEMBER dismissible_ NOTIFY changed)
  Q_PROPERTY(bool shown READ isShown NOTIFY shownChanged)

 public:
  explicit AdaptiveModal(QObject* parent = nullptr) : QObject(parent) {}
  /// The dialog's content can't outlive the view that declared it.
  ~AdaptiveModal() override { close(); }

  bool isShown() const { return host_ != nullptr; }
  Q_INVOKABLE void show();
  Q_INVOKABLE void close(const QVariant& answer = {});

 Q_SIGNALS:
  void changed();
  void shownChanged();
  /// `answer` is undefined when the dialog was left without one.
  void closed(const QVariant& answer);

 private:
  QQmlComponent* content_ = nullptr;
  double width_ = 0;
  bool dismissible_ = true;
  QPointer<ModalHost> host_;
};
