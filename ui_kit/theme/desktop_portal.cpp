/*
 * Asks the desktop's portal over D-Bus for each followed setting once, and listens for changes.
 * Answers and change signals both end in report(), which drops what isn't followed, unpacks the
 * value and calls the callback. Nothing waits for an answer: it arrives through the event loop.
 */
#include "ui_kit/theme/desktop_portal.h"

#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDBusVariant>
#include <algorithm>
#include <array>
#include <utility>

namespace {

const QString service = QStringLiteral("org.freedesktop.portal.Desktop"),
              path = QStringLiteral("/org/freedesktop/portal/desktop"),
              settingsInterface = QStringLiteral("org.freedesktop.portal.Settings");

/// The settings that we follow, each with its group.
const std::array<std::pair<QString, QString>, 2>& followed() {
  static const std::array<std::pair<QString, QString>, 2> settings = {
      {{QStringLiteral("org.freedesktop.appearance"), DesktopPortal::colorScheme},
       {QStringLiteral("org.gnome.desktop.interface"), DesktopPortal::animations}}};
  return settings;
}

/// A value read from the portal lies in one box more than a changed one.
QVariant unboxed(QVariant value) {
  while (value.canConvert<QDBusVariant>()) value = value.value<QDBusVariant>().variant();
  return value;
}

}  // namespace

DesktopPortal::DesktopPortal(QDBusConnection bus, std::function<void(Setting)> learned)
    : learned_(std::move(learned)) {
  if (!bus.isConnected()) return;
  // Subscribed before the questions go out, so that a change in between isn't missed.
  bus.connect(service, path, settingsInterface, QStringLiteral("SettingChanged"), this,
              SLOT(changeArrived(QDBusMessage)));
  for (const auto& [group, key] : followed()) {
    QDBusMessage question =
        QDBusMessage::createMethodCall(service, path, settingsInterface, QStringLiteral("Read"));
    question << group << key;
    // The portal is the watcher's parent and the connection's context, so an answer that comes
    // after its end calls nothing.
    auto* answer = new QDBusPendingCallWatcher(bus.asyncCall(question), this);
    connect(answer, &QDBusPendingCallWatcher::finished, this, [this, answer, group, key] {
      const QDBusPendingReply<QDBusVariant> reply = *answer;
      // Deleted later because the watcher is still sending the signal that runs this.
      answer->deleteLater();
      // An error, as for a setting that the desktop doesn't know, is passed over in silence.
      if (reply.isValid()) report(group, key, reply.value().variant());
    });
  }
}

void DesktopPortal::changeArrived(const QDBusMessage& change) {
  const QVariantList arguments = change.arguments();
  if (arguments.size() == 3) report(arguments[0].toString(), arguments[1].toString(), arguments[2]);
}

void DesktopPortal::report(const QString& group, const QString& key, const QVariant& value) {
  // Group and key must both match: the same key in another group is dropped.
  if (std::find(followed().begin(), followed().end(), std::pair(group, key)) != followed().end())
    learned_({key, unboxed(value)});
}
