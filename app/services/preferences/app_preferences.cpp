/*
 * Gives the one shared Preferences on `preferences.json` in the application data folder, whose
 * path is fixed at the first call.
 */
#include "app/services/preferences/app_preferences.h"

#include <QStandardPaths>

Preferences& appPreferences() {
  static Preferences preferences(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) +
                                 QStringLiteral("/preferences.json"));
  return preferences;
}
