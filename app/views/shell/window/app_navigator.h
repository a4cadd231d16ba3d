#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>
#include <QQuickItem>
#include <QVariantMap>
#include <vector>

#include "core/state/observable.h"
#include "core/waiting/task.h"
#include "ui_kit/theme/page_transition.h"

/// Stands in a page that may not simply go when the user opens something below it: a page with a draft, or
/// one that has to save. Answer once per question. A page that closes itself meanwhile has agreed.
///
///   LeaveGuard { onAsked: root.hasDraft ? question.show() : answer(true) }
class LeaveGuard : public QObject {
  Q_OBJECT
  QML_ELEMENT

 public:
  ~LeaveGuard() override { answer(true); }

  Task<bool> mayGo();
  Q_INVOKABLE void answer(bool mayGo);

 Q_SIGNALS:
  void asked();

 private:
  std::optional<SharedResult<bool>> question_;
};

/// The pages that fill the window, one over the other; only the upper one is seen. Its child is the first
/// page and always stays. All of them go with the account, and so do the dialogs over them.
class AppNavigator : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT

 public:
  explicit AppNavigator(QQuickItem* parent = nullptr);
  ~AppNavigator() override;

  /// For who has no view at hand. Null while no account is open.
  static AppNavigator* instance();
  /// The page that lies over the first one. Null when there is none.
  static Observable<QQuickItem*>& upperPage();

  /// Opens a page over the others: `view` as from viewFile(). It closes itself with its signal
  /// `closed(answer: var)`, and the answer is what this returns; nothing when the page went without one.
  /// With `Switched` both pages change places without a zoom.
  Task<QVariant> push(QUrl view, QVariantMap properties = {}, PageArrival arrival = PageArrival::Opened);
  /// Closes every page but the first, without asking.
  Q_INVOKABLE void popToFirst();
  /// Closes every page but the first once each with a LeaveGuard has agreed. When one refuses, all stay, and
  /// this is false.
  Task<bool> returnToFirst();

 protected:
  void componentComplete() override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;
  void geometryChange(const QRectF& now, const QRectF& before) override;

 private Q_SLOTS:
  void pageClosed(const QVariant& answer);

 private:
  struct Page {
    QQuickItem* view;
    PageArrival arrival;
    QPointer<QQuickItem> focusedBefore;
    SharedResult<QVariant> answer;
  };
  /// Closes the upper page.
  void pop(const QVariant& answer);
  void fill();

  std::vector<Page> pages_;
};
