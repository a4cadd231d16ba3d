/*
 * Cuts a short excerpt around the earliest match in a transcript and tells whose voice says it.
 * Matching is done on the searchable form of the text, while the excerpt is cut from the text
 * itself at the same positions, so both forms have to agree character by character. Matches inside
 * speaker ids are passed over, markers are taken out of the excerpt, and the words are then looked
 * up again in what is left to be marked. Long texts go through the same steps in growing pieces.
 */
#include "app/repositories/search/transcript_excerpt.h"

#include <algorithm>

#include "core/values/search_text.h"
#include "core/values/speaker_marker.h"

namespace {

// Counted in characters after the markers are removed, unlike the window below, which is measured
// in the raw text.
constexpr qsizetype kBefore = 40, kAfter = 90;
/// Holds that much text also where most of it are the ids of people who say little.
constexpr qsizetype kWindow = 1000;
// In bytes of UTF-8.
constexpr qsizetype kFirstPiece = 16'000;

/// What somebody says in brackets is shorter than an id.
constexpr qsizetype kShortestId = 20;

/// Where the id of a marker stands.
struct Marker {
  // Half open: a 24-letter id whose bracket is at 10 has start 11 and end 35.
  qsizetype start = 0, end = 0;
};

std::optional<Marker> markerAt(QStringView text, qsizetype bracket) {
  const qsizetype length = speakerIdLength(text.mid(bracket + 1));
  return length < kShortestId ? std::nullopt : std::optional(Marker{bracket + 1, bracket + 1 + length});
}

/// The marker that begins last before this place, or reaches over it.
std::optional<Marker> markerBefore(const QString& text, qsizetype place) {
  // Brackets that hold no id are stepped over to the left. The check for at >= 0 matters because
  // Qt counts a negative start from the end of the text.
  for (qsizetype at = place; at >= 0; at--) {
    at = text.lastIndexOf(u'[', at);
    if (at < 0) break;
    if (const auto marker = markerAt(text, at)) return marker;
  }
  return std::nullopt;
}

/// Where the word is said in a searched text, not part of an id. -1: nowhere.
qsizetype placeOf(const QString& word, const QString& text) {
  qsizetype place = text.indexOf(word);
  while (place >= 0) {
    const auto before = markerBefore(text, place);
    if (!before || before->end < place) break;
    // The match lies inside an id, so the search resumes where the id ends. In a 24-letter id
    // followed by "]: My dad", the hit at 1 is dropped and the one at 31 is returned.
    place = text.indexOf(word, before->end);
  }
  return place;
}

QString withoutMarkers(const QString& text) {
  QString said;
  qsizetype done = 0;
  for (qsizetype at = text.indexOf(u'['); at >= 0; at = text.indexOf(u'[', at + 1)) {
    const auto marker = markerAt(text, at);
    // Something like "[laughs]" isn't a marker and stays in the text, as `done` doesn't move.
    if (!marker) continue;
    said += QStringView(text).mid(done, at - done);
    done = marker->end + 1;
    if (done < text.size() && text[done] == u':') ++done;
    while (done < text.size() && text[done].isSpace()) ++done;
  }
  said += QStringView(text).mid(done);
  // Also trims both ends, which is why findIn puts back the blank between the two halves itself.
  return said.simplified();
}

}  // namespace

bool TranscriptExcerpt::anyIn(const QString& text) const {
  // A plain containment test: unlike findIn, it doesn't pass over ids.
  return std::ranges::any_of(
      words_, [searched = searchText(text)](const QString& word) { return searched.contains(word); });
}

std::optional<TranscriptExcerpt::Found> TranscriptExcerpt::find(const QString& text,
                                                                const QString& elsewhere) const {
  return findIn(text, elsewhere, true);
}

std::optional<TranscriptExcerpt::Found> TranscriptExcerpt::findInLong(QByteArrayView utf8,
                                                                      const QString& elsewhere) const {
  // Reads 16,000 bytes, then 128,000, then 1,024,000 and so on, and finally everything. A piece
  // may end in the middle of a character or a word, so matches close to its end are refused until
  // more is read.
  for (qsizetype length = kFirstPiece; length < utf8.size(); length *= 8)
    if (auto found = findIn(QString::fromUtf8(utf8.first(length)), elsewhere, false)) return found;
  return findIn(QString::fromUtf8(utf8), elsewhere, true);
}

std::optional<TranscriptExcerpt::Found> TranscriptExcerpt::findIn(const QString& text,
                                                                  const QString& elsewhere,
                                                                  bool isWhole) const {
  const QString searched = searchText(text), other = searchText(elsewhere);
  qsizetype first = -1;
  for (const QString& word : words_) {
    const qsizetype place = placeOf(word, searched);
    if (place < 0 && !other.contains(word)) return std::nullopt;
    if (place >= 0 && (first < 0 || place < first)) first = place;
  }
  // There is no excerpt when the words occur only in `elsewhere`. In a piece, a whole window has
  // to follow the match, or the excerpt could end where the piece does.
  if (first < 0 || (!isWhole && first + kWindow > text.size())) return std::nullopt;

  const qsizetype start = text.lastIndexOf(kNextText, first) + 1, next = text.indexOf(kNextText, first);
  const qsizetype begin = std::max(start, first - kWindow), end = next < 0 ? text.size() : next;
  QString before = withoutMarkers(text.mid(begin, first - begin));
  if (first > 0 && text[first - 1].isSpace() && !before.isEmpty()) before += u' ';
  QString after = withoutMarkers(text.mid(first, std::min(kWindow, end - first)));
  // Both have to be worked out before the halves are shortened below, or the dots would be
  // missing.
  const bool cutsBefore = begin > start || before.size() > kBefore;
  const bool cutsAfter = first + kWindow < end || after.size() > kAfter;
  // Whole words at both ends, where words are apart.
  if (before.size() > kBefore) {
    // Of 60 characters, the last 40 begin at 20; with the next blank at 23 the half starts at 24.
    // Without a blank it is cut at 20.
    const qsizetype from = before.size() - kBefore, blank = before.indexOf(u' ', from);
    before = before.mid(blank < 0 ? from : blank + 1);
  }
  // Cuts at the last blank up to 90, but never below 45, so that an early blank or none at all
  // still leaves some text.
  if (after.size() > kAfter) after.truncate(std::max(after.lastIndexOf(u' ', kAfter), kAfter / 2));

  // Removing markers and blanks has shifted the positions, so the matches are looked up anew.
  const QString excerpt = before + after, shown = searchText(excerpt);
  QList<std::pair<qsizetype, qsizetype>> matches;
  for (const QString& word : words_)
    for (qsizetype at = 0; (at = shown.indexOf(word, at)) >= 0; at += word.size())
      matches.append({at, at + word.size()});
  std::ranges::sort(matches);
  QString marked;
  qsizetype done = 0;
  for (const auto& [from, to] : matches) {
    // Overlapping matches must not nest brackets: with "harbour" and "bour", (0, 7) is marked and
    // (3, 7) is skipped.
    if (from < done) continue;
    marked += excerpt.mid(done, from - done) + u'【' + excerpt.mid(from, to - from) + u'】';
    done = to;
  }
  marked += excerpt.mid(done);
  // Without a marker before the match both ends are 0, which yields the empty id that stands for
  // unknown.
  const Marker speaker = markerBefore(text, first).value_or(Marker());
  return Found{(cutsBefore ? "..." : "") + marked + (cutsAfter ? "..." : ""),
               text.mid(speaker.start, speaker.end - speaker.start)};
}
