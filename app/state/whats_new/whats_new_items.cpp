#include "app/state/whats_new/whats_new_items.h"

#include <QHash>

namespace {

QString iconFor(const QString& key) {
  static const QHash<QString, const char*> icons = {{"adjustNoise", "adjust_noise"},
                                                    {"aiAssistant", "ai_assistant_icon"},
                                                    {"velmorAperture", "velmor_aperture"},
                                                    {"audioWave", "audio_wave"},
                                                    {"book", "book"},
                                                    {"cloudUpload", "cloud_upload"},
                                                    {"cut", "cut"},
                                                    {"devices", "devices"},
                                                    {"enhance", "enhance"},
                                                    {"folderPlus", "folder_plus"},
                                                    {"keyboard", "keyboard"},
                                                    {"magicWand", "magic_wand"},
                                                    {"mediaLibrary", "media_library"},
                                                    {"microphone", "microphone"},
                                                    {"refresh", "refresh"},
                                                    {"settingsTools", "settings_tools"},
                                                    {"share", "share"},
                                                    {"spatial", "spatial"},
                                                    {"tour", "tour"},
                                                    {"user", "user"},
                                                    {"usersGroup", "users_group"}};
  return QString::fromLatin1(icons.value(key, "sparkle"));
}

}  // namespace

QList<WhatsNewItem> whatsNewItems(const std::vector<ChangelogRelease>& releases) {
  QList<WhatsNewItem> items;
  for (const ChangelogRelease& release : releases) {
    int number = 0;
    for (const ChangelogHighlight& highlight : release.highlights)
      items.append({.id = release.version + QLatin1Char('/') + QString::number(number++),
                    .title = highlight.title,
                    .body = highlight.body,
                    .icon = iconFor(highlight.icon.value_or(QString())),
                    .learnMoreUrl = highlight.learnMoreUrl.value_or(QString())});
  }
  return items;
}
