#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QQmlEngine>
#include <chrono>
#include <functional>
#include <optional>

#include "core/waiting/clock.h"
#include "ui_kit/data/keyed_list_model.h"

namespace OrvoToastTypes {
Q_NAMESPACE
QML_NAMED_ELEMENT(OrvoToastType)
enum Value { Success, Error, Warning, Info };
Q_ENUM_NS(Value)
}  // namespace OrvoToastTypes
using OrvoToastType = OrvoToastTypes::Value;

/// What a notice may have beside its message.
struct ToastOptions {
  OrvoToastType type = OrvoToastType::Info;
  QString title = {};
  /// Nothing keeps the notice until it is closed.
  std::optional<std::chrono::milliseconds> autoCloseDuration = std::chrono::seconds(4);
  QString actionLabel = {};
  std::function<void()> onAction = {};
  QString leadingIcon = {};
  QColor leadingIconColor = {};
  QColor backgroundColor = {};
  QColor borderColor = {};
  /// Notices with the same key replace each other; without one, notices that look the same do.
  QString dedupeKey = {};
  /// Called once when the notice went by itself or by its close button; not after dismiss(), nor when another
  /// took its place.
  std::function<void()> onDismissed = {};
};

/// One notice as its view draws it.
struct ToastNotice {
  Q_GADGET
  QML_VALUE_TYPE(toastNotice)
  Q_PROPERTY(int item MEMBER item)
  Q_PROPERTY(QString message MEMBER message)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(OrvoToastTypes::Value type MEMBER type)
  Q_PROPERTY(QString actionLabel MEMBER actionLabel)
  Q_PROPERTY(QString leadingIcon MEMBER leadingIcon)
  Q_PROPERTY(QColor leadingIconColor MEMBER leadingIconColor)
  Q_PROPERTY(QColor backgroundColor MEMBER backgroundColor)
  Q_PROPERTY(QColor borderColor MEMBER borderColor)
  Q_PROPERTY(bool loading MEMBER loading)
  Q_PROPERTY(double progress MEMBER progress)
  Q_PROPERTY(int progressTime MEMBER progressTime)
  Q_PROPERTY(bool closable MEMBER closable)

 public:
  int item = 0;
  /// The place on screen, which a notice takes over from the one that it replaces.
  int place = 0;
  QString message, title;
  OrvoToastType type = OrvoToastType::Info;
  QString actionLabel, leadingIcon;
  QColor leadingIconColor, backgroundColor, borderColor;
  bool loading = false;
  double progress = 0;
  int progressTime = 0;
  bool closable = true;

  int key() const { return place; }
  bool operator==(const ToastNotice&) const = default;
};

/// Shows short notices in the corner of the window, from anywhere, without knowing a window:
///
///   OrvoToast::show("Recording deleted", {.type = OrvoToastType::Success});
///
/// An equal notice replaces the one on screen.
class OrvoToast : public KeyedListModel<ToastNotice> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// Names a notice, to dismiss it.
  using Item = int;

  static OrvoToast& instance();
  static OrvoToast* create(QQmlEngine*, QJSEngine*);

  static Item show(const QString& message, ToastOptions options = {});
  static void dismiss(Item item);

  /// Shows a toast from a view: `OrvoToast.notify("Saved", OrvoToastType.Success)`.
  Q_INVOKABLE void notify(const QString& message, OrvoToastTypes::Value type = OrvoToastTypes::Info,
                          const QString& title = {}) {
    show(message, {.type = type, .title = title});
  }

  // For the notice's view.
  Q_INVOKABLE void pressAction(int item);
  Q_INVOKABLE void pressClose(int item);

  /// For tests: forgets every notice, and takes the time from another clock.
  static void reset(Clock& clock = SystemClock::instance());

 private:
  friend class OrvoLoadingToast;
  struct Live {
    Item item = 0;
    QString key = {};
    std::function<void()> onAction = {};
    bool closesAfterAction = false;
    std::function<void()> onDismissed = {};
    /// Takes the place of closing when the close button is pressed.
    std::function<void()> onClose = {};
    Clock::Timer timer = {};
  };

  OrvoToast() = default;
  Item add(ToastNotice notice, Live live);
  std::optional<Live> take(Item item);
  void expire(Item item);

  std::vector<Live> live_;
  Clock* clock_ = &SystemClock::instance();
  Item last_ = 0;
};

struct LoadingToastOptions {
  /// Called by the close button; without it the button closes the notice.
  std::function<void()> onClose = {};
  bool showCloseButton = true;
  std::chrono::milliseconds progressAnimationDuration{800};
};

/// A notice with a spinner, or with a progress bar once there is progress. It stays as long as this lives:
///
///   OrvoLoadingToast notice("Importing files");
///   notice.setProgress(0.3);
class OrvoLoadingToast {
 public:
  explicit OrvoLoadingToast(const QString& message, LoadingToastOptions options = {});
  ~OrvoLoadingToast() { OrvoToast::dismiss(item_); }
  OrvoLoadingToast(OrvoLoadingToast&& other) noexcept : item_(std::exchange(other.item_, 0)) {}
  OrvoLoadingToast& operator=(OrvoLoadingToast&& other) noexcept {
    std::swap(item_, other.item_);
    return *this;
  }

  void change(const std::function<void(ToastNotice&)>& how);
  void setProgress(double progress) {
    change([=](ToastNotice& notice) { notice.progress = progress; });
  }

 private:
  OrvoToast::Item item_;
};
