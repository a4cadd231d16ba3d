#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>
#include <QQuickItem>
#include <QVariantMap>
#include <vector>

#include "core/state/observable.h"
#include "core/waiting/task.h"

/// The pages that fill the window, one over the other; only the upper one is seen. Its child is the first
/// page and always stays. All of them go with the account.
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
  Task<QVariant> push(QUrl view, QVariantMap properties = {});
  /// Closes every page but the first.
  Q_INVOKABLE void popToFirst();

 protected:
  void componentComplete() override;
  void geometryChange(const QRectF& now, const QRectF& before) override;

 private Q_SLOTS:
  void pageClosed(const QVariant& answer);

 private:
  struct Page {
    QQuickItem* view;
    QPointer<QQuickItem> focusedBefore;
    SharedResult<QVariant> answer;
  };
  /// Closes the upper page.
  void pop(const QVariant& answer);
  void fill();

  std::vector<Page> pages_;
};
