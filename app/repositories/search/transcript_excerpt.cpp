#include "app/repositories/search/transcript_excerpt.h"

#include <QRegularExpression>
#include <algorithm>

namespace {

constexpr qsizetype kBefore = 40, kAfter = 90;
/// Holds that much text also where most of it are the ids of people who say little.
constexpr qsizetype kWindow = 1000;
constexpr qsizetype kFirstPiece = 16'000;

const QRegularExpression& marker() {
  static const QRegularExpression pattern(QStringLiteral(R"(\[([0-9a-fA-F-]{20,})\]:?\s*)"));
  return pattern;
}

/// The marker that begins last before this place, or reaches over it.
QRegularExpressionMatch markerBefore(const QString& text, qsizetype place) {
  for (qsizetype at = place; at >= 0; at--) {
    at = text.lastIndexOf(u'[', at);
    if (at < 0) break;
    auto match = marker().match(text, at, QRegularExpression::NormalMatch,
                                QRegularExpression::AnchorAtOffsetMatchOption);
    if (match.hasMatch()) return match;
  }
  return {};
}

/// Where the word is said, not part of an id. -1: nowhere.
qsizetype placeOf(const QString& word, const QString& text) {
  static const QRegularExpression partOfId(QStringLiteral(R"(^[\[\]0-9a-fA-F:-]+$)"));
  qsizetype place = text.indexOf(word, 0, Qt::CaseInsensitive);
  if (!partOfId.match(word).hasMatch()) return place;
  while (place >= 0) {
    const auto before = markerBefore(text, place);
    if (!before.hasMatch() || before.capturedEnd(1) < place) break;
    place = text.indexOf(word, before.capturedEnd(1), Qt::CaseInsensitive);
  }
  return place;
}

QString withoutMarkers(QString text) { return text.remove(marker()).simplified(); }

}  // namespace

bool TranscriptExcerpt::anyIn(const QString& text) const {
  return std::ranges::any_of(words_,
                             [&](const QString& word) { return text.contains(word, Qt::CaseInsensitive); });
}

std::optional<TranscriptExcerpt::Found> TranscriptExcerpt::find(const QString& text,
                                                                const QString& elsewhere) const {
  return findIn(text, elsewhere, true);
}

std::optional<TranscriptExcerpt::Found> TranscriptExcerpt::findInLong(QByteArrayView utf8,
                                                                      const QString& elsewhere) const {
  for (qsizetype length = kFirstPiece; length < utf8.size(); length *= 8)
    if (auto found = findIn(QString::fromUtf8(utf8.first(length)), elsewhere, false)) return found;
  return findIn(QString::fromUtf8(utf8), elsewhere, true);
}

std::optional<TranscriptExcerpt::Found> TranscriptExcerpt::findIn(const QString& text,
                                                                  const QString& elsewhere,
                                                                  bool isWhole) const {
  qsizetype first = -1;
  for (const QString& word : words_) {
    const qsizetype place = placeOf(word, text);
    if (place < 0 && !elsewhere.contains(word, Qt::CaseInsensitive)) return std::nullopt;
    if (place >= 0 && (first < 0 || place < first)) first = place;
  }
  if (first < 0 || (!isWhole && first + kWindow > text.size())) return std::nullopt;

  const qsizetype begin = std::max<qsizetype>(0, first - kWindow);
  QString before = withoutMarkers(text.mid(begin, first - begin));
  if (first > 0 && text[first - 1].isSpace() && !before.isEmpty()) before += u' ';
  QString after = withoutMarkers(text.mid(first, kWindow));
  const bool cutsBefore = begin > 0 || before.size() > kBefore;
  const bool cutsAfter = first + kWindow < text.size() || after.size() > kAfter;
  // Whole words at both ends, where words are apart.
  if (before.size() > kBefore) {
    const qsizetype from = before.size() - kBefore, blank = before.indexOf(u' ', from);
    before = before.mid(blank < 0 ? from : blank + 1);
  }
  if (after.size() > kAfter) after.truncate(std::max(after.lastIndexOf(u' ', kAfter), kAfter / 2));

  QString excerpt = before + after;
  QList<std::pair<qsizetype, qsizetype>> matches;
  for (const QString& word : words_)
    for (qsizetype at = 0; (at = excerpt.indexOf(word, at, Qt::CaseInsensitive)) >= 0; at += word.size())
      matches.append({at, at + word.size()});
  std::ranges::sort(matches);
  QString marked;
  qsizetype done = 0;
  for (const auto& [from, to] : matches) {
    if (from < done) continue;
    marked += excerpt.mid(done, from - done) + u'【' + excerpt.mid(from, to - from) + u'】';
    done = to;
  }
  marked += excerpt.mid(done);
  return Found{(cutsBefore ? "..." : "") + marked + (cutsAfter ? "..." : ""),
               markerBefore(text, first).captured(1)};
}
