/*
 * Follows the desktop's choice of light or dark and its wish for little motion. On Windows each
 * notice makes the watcher read both settings anew, elsewhere the portal delivers them one at a
 * time. Either way they end in setDark() and Motion, which signal only a value that differs.
 */
#include "ui_kit/theme/system_appearance.h"

#include "ui_kit/theme/motion.h"

#ifdef Q_OS_WIN
#include <windows.h>

#include <QCoreApplication>
#include <QEvent>
#include <QSettings>
#include <functional>

namespace {

/// Windows tells every window when a setting of its looks changed, not which one.
class SettingsWatcher : public QObject {
 public:
  // The application object must exist by now, so instance() may not be called earlier. Reading at
  // once means that the state is known when the constructor ends.
  explicit SettingsWatcher(std::function<void()> read) : read_(std::move(read)) {
    QCoreApplication::instance()->installEventFilter(this);
    read_();
  }
  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::ThemeChange || event->type() == QEvent::ApplicationPaletteChange) read_();
    // False lets the event go on to its receiver.
    return false;
  }

 private:
  std::function<void()> read_;
};

}  // namespace

SystemAppearance::SystemAppearance() {
  watcher_ = std::make_unique<SettingsWatcher>([this] {
    const QSettings settings(
        QStringLiteral(
            "HKEY_CURRENT_USER\\Software\\Microsoft\\Windows\\CurrentVersion\\Themes\\Personalize"),
        QSettings::NativeFormat);
    // A missing entry counts as 1, which is light.
    setDark(settings.value(QStringLiteral("AppsUseLightTheme"), 1).toInt() == 0);
    // Stays TRUE if the call fails, and motion then isn't reduced.
    BOOL animates = TRUE;
    SystemParametersInfoW(SPI_GETCLIENTAREAANIMATION, 0, &animates, 0);
    Motion::instance().setReduced(!animates);
  });
}

#else
#include "ui_kit/theme/desktop_portal.h"

SystemAppearance::SystemAppearance() {
  watcher_ =
      std::make_unique<DesktopPortal>(QDBusConnection::sessionBus(), [this](DesktopPortal::Setting setting) {
        // Only 1 is dark; any other value, such as 2, counts as light.
        if (setting.key == DesktopPortal::colorScheme) setDark(setting.value.toUInt() == 1);
        if (setting.key == DesktopPortal::animations) Motion::instance().setReduced(!setting.value.toBool());
      });
}
#endif

SystemAppearance& SystemAppearance::instance() {
  static SystemAppearance appearance;
  return appearance;
}

void SystemAppearance::setDark(bool dark) {
  if (dark == dark_) return;
  dark_ = dark;
  Q_EMIT darkChanged();
}
