#pragma once

#include <QString>
#include <QStringList>
#include <optional>

/// Looks for words in texts in which "[voice id]" stands before what somebody says. An id is no text.
class TranscriptExcerpt {
 public:
  /// Stands between texts of which no excerpt shows two.
  static constexpr QChar kNextText = u'\f';

  /// `words` as `searchText` gives them.
  explicit TranscriptExcerpt(QStringList words) : words_(std::move(words)) {}

  struct Found {
    QString text;     ///< About 130 characters, each match between "【" and "】".
    QString voiceId;  ///< Who says it. Empty: unknown.
  };
  /// Where the first of the words occurs. Nothing when one of them occurs neither here nor in `elsewhere`.
  std::optional<Found> find(const QString& text, const QString& elsewhere = {}) const;
  /// Finds the place in a long text in UTF-8, of which only as much is read as it takes.
  std::optional<Found> findInLong(QByteArrayView utf8, const QString& elsewhere = {}) const;

  bool anyIn(const QString& text) const;

 private:
  /// `isWhole`: nothing comes after the text. Else a match too near to its end is none yet.
  std::optional<Found> findIn(const QString& text, const QString& elsewhere, bool isWhole) const;

  QStringList words_;
};
