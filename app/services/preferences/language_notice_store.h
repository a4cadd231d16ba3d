#pragma once

#include <QSet>

#include "app/models/detected_languages.h"
#include "core/state/observable.h"
#include "core/state/preferences.h"

/// A recording holds a language other than English.
struct LanguageNotice {
  QString languageCode;
  /// The recording is in English, and also holds this language.
  bool partial = false;

  static std::optional<LanguageNotice> of(const DetectedLanguages& languages);
  bool operator==(const LanguageNotice&) const = default;
};

/// The recordings for which the user has seen that notice.
class LanguageNoticeStore {
 public:
  explicit LanguageNoticeStore(Preferences& preferences) : preferences_(preferences) {}
  static LanguageNoticeStore& instance();

  Observable<QSet<QString>>& dismissed() { return dismissed_; }

  void load();
  void dismiss(const QString& recordingId);

 private:
  Preferences& preferences_;
  Observable<QSet<QString>> dismissed_;
  bool loaded_ = false;
};
