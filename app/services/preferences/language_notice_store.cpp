/*
 * Decides whether a recording needs a notice about its language, and remembers for which
 * recordings it was dismissed. `dismiss()` loads first, then changes the set in memory and writes
 * it only if `loaded_` is set, so a stored value that couldn't be read stays untouched.
 */
#include "app/services/preferences/language_notice_store.h"

#include "app/services/preferences/app_preferences.h"
#include "core/reports/logger.h"

namespace {

const QString key = QStringLiteral("dismissed_language_notice_recording_ids");
const QString english = QStringLiteral("en");

}  // namespace

std::optional<LanguageNotice> LanguageNotice::of(const DetectedLanguages& languages) {
  if (!languages.languageCode) return std::nullopt;
  // A main language other than English settles it. With English, the first other language counts:
  // "en" with {"en", "fr"} gives "fr" as partial.
  if (*languages.languageCode != english) return LanguageNotice{*languages.languageCode, false};
  for (const QString& other : languages.otherLanguageCodes)
    if (other != english) return LanguageNotice{other, true};
  return std::nullopt;
}

LanguageNoticeStore& LanguageNoticeStore::instance() {
  static LanguageNoticeStore store(appPreferences());
  return store;
}

void LanguageNoticeStore::load() {
  if (loaded_) return;
  try {
    const QStringList stored = preferences_.texts(key).value_or(QStringList());
    // United with the set in memory, because dismissals may have been made while earlier reads
    // failed. A failed read is tried again at the next call.
    dismissed_.set(QSet<QString>(stored.begin(), stored.end()).unite(dismissed_.value()));
    loaded_ = true;
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Failed to read dismissed language notices"), error);
  }
}

void LanguageNoticeStore::dismiss(const QString& recordingId) {
  if (recordingId.isEmpty()) return;
  load();
  if (dismissed_.value().contains(recordingId)) return;
  QSet<QString> next = dismissed_.value();
  next.insert(recordingId);
  dismissed_.set(next);
  if (loaded_) preferences_.setTexts(key, QStringList(next.begin(), next.end()));
}
