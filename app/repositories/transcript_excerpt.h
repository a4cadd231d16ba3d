#pragma once

#include <QString>
#include <QStringList>
#include <optional>

/// Looks for words in texts in which "[voice id]" stands before what somebody says. An id is no text.
class TranscriptExcerpt {
 public:
  explicit TranscriptExcerpt(QStringList words) : words_(std::move(words)) {}

  struct Found {
    QString text;     ///< About 130 characters, each match between "【" and "】".
    QString voiceId;  ///< Who says it. Empty: unknown.
  };
  /// Where the first of the words occurs. Nothing when one of them occurs neither here nor in `elsewhere`.
  std::optional<Found> find(const QString& text, const QString& elsewhere = {}) const;

  bool anyIn(const QString& text) const;

 private:
  QStringList words_;
};
