/*
 * Starts a message bus of its own and plays the desktop on it, so that the settings of the
 * machine's real session don't matter. One connection offers the portal, a second one belongs to
 * the class under test. The test waits for the answer to the first question and then for a change.
 */
#include "ui_kit/theme/desktop_portal.h"

#include <gtest/gtest.h>

#include <QDBusVariant>
#include <QDBusVirtualObject>
#include <QProcess>

#include "testing/wait_for.h"

namespace {

/// Answers every question with "dark".
struct DarkDesktop : QDBusVirtualObject {
  QString introspect(const QString&) const override { return {}; }
  bool handleMessage(const QDBusMessage& question, const QDBusConnection& bus) override {
    // Two boxes around the 1, as a read value has them. The change signal further down has one, so
    // both depths of unpacking are tried.
    const QDBusVariant dark(QVariant::fromValue(QDBusVariant(1u)));
    // Argument 0 is the group and 1 the key. The question about animations gets the error.
    return bus.send(question.arguments().value(1) == "color-scheme"
                        ? question.createReply(QVariant::fromValue(dark))
                        : question.createErrorReply("org.freedesktop.portal.Error.NotFound", "unknown"));
  }
};

}  // namespace

TEST(DesktopPortal, ReportsTheSettingNowAndWhenItChanges) {
  QProcess daemon;
  daemon.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
  ASSERT_TRUE(daemon.waitForReadyRead(5000));
  const QString address = QString::fromUtf8(daemon.readLine()).trimmed();

  QDBusConnection desktop = QDBusConnection::connectToBus(address, "desktop");
  DarkDesktop settings;
  // Object and name must both be there before the portal is built, because it asks just once, in
  // its constructor.
  ASSERT_TRUE(desktop.registerVirtualObject("/org/freedesktop/portal/desktop", &settings));
  ASSERT_TRUE(desktop.registerService("org.freedesktop.portal.Desktop"));

  QList<uint> learned;
  DesktopPortal portal(QDBusConnection::connectToBus(address, "program"),
                       [&](DesktopPortal::Setting setting) {
                         if (setting.key == DesktopPortal::colorScheme) learned << setting.value.toUInt();
                       });
  EXPECT_TRUE(waitFor([&] { return learned == QList<uint>{1}; }));

  QDBusMessage change = QDBusMessage::createSignal("/org/freedesktop/portal/desktop",
                                                   "org.freedesktop.portal.Settings", "SettingChanged");
  change << "org.freedesktop.appearance" << "color-scheme" << QVariant::fromValue(QDBusVariant(2u));
  desktop.send(change);
  EXPECT_TRUE(waitFor([&] { return learned == QList<uint>{1, 2}; }));

  // Qt keeps named connections until they are closed by name. They go before the daemon does.
  QDBusConnection::disconnectFromBus("program");
  QDBusConnection::disconnectFromBus("desktop");
  daemon.kill();
  daemon.waitForFinished();
}
