/*
 * Turns a transcript into text, lines and rectangles, and finds words from points. A change goes
 * through three steps: rendered_ is updated for the words that differ, breaks_ for the text that
 * differs, then breakLines sets lines_, segments_ and height_ anew for the whole transcript. Until
 * that last step the lines' starts don't fit the text, so the setters end with it; prepareMore
 * leaves it out, and takeOver makes up for it in the flow that receives the result. Queries go
 * from a point to a line, a character and a word, or the other way, and shape a line when they
 * need positions within it.
 */
#include "ui_kit/views/selectable/transcript_flow.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "ui_kit/views/editor/model/pause_label.h"

namespace {
constexpr float kLabelPadding = 8;
constexpr float kLabelRule = 16;
constexpr int kNoteBlanks = 6;
// The limit is checked before a shape is added, so up to 401 are held.
constexpr size_t kShapesKept = 400;
constexpr int kFirstPart = 2000, kLargestPart = 30'000;  ///< words
/// Below this most words would have to be cut, one by one. A view has no width before it has its place.
constexpr qreal kNarrowestColumn = 160;
}  // namespace

TranscriptFlow::TranscriptFlow(Style style)
    : style_(std::move(style)), widths_(WordWidths::shared(style_.font)) {
  // Holds a pointer to this flow, so spanWidths_ stays where it is when takeOver moves the text
  // and its breaks to another one.
  spanWidths_.pause = [this](const TranscriptWord& word) { return pauseWidth(word); };
  // Depends on the font, so setStyle has to work it out again.
  spanWidths_.note = kNoteBlanks * widths_->blank();
}

// Each call appends words behind those that rendered_ has. Nothing compares the transcript with
// that of the call before, so it must be the same one until the answer is false. The parts grow
// with what is done: 40,000 words stand at 2,000, 4,000, 8,000, 16,000, 32,000 and 40,000 after
// six calls.
bool TranscriptFlow::prepareMore(const ShownTranscript& transcript) {
  transcript_ = transcript;
  const int from = rendered_.wordCount(), all = transcript.wordCount();
  // The first words are new to the font; most of those behind them have come before.
  const int part = std::clamp(from, kFirstPart, kLargestPart);
  if (from < all) renderAgain({{from, from, std::min(all, from + part)}});
  return rendered_.wordCount() < all;
}

// Empties the prepared flow into this one. That needs the same two fonts, because words and pause
// labels were measured with them, and a flow that has no words yet. Otherwise nothing changes, and
// setTranscript lays out the whole text itself.
void TranscriptFlow::takeOver(TranscriptFlow& prepared) {
  const bool isSameFont =
      prepared.style_.font == style_.font && prepared.style_.labelFont == style_.labelFont;
  if (!isSameFont || transcript_.wordCount() > 0) return;
  transcript_ = prepared.transcript_;
  rendered_ = std::move(prepared.rendered_);
  breaks_ = std::move(prepared.breaks_);
  breakLines();
  // The prepared text knows nothing of this flow's markers. Taking them out first makes setMarkers
  // see each of them as new; compared with themselves they would cause no change.
  setMarkers(std::exchange(spanWidths_.markers, {}));
}

ShownTranscript::Differences TranscriptFlow::setTranscript(const ShownTranscript& transcript) {
  auto differences = transcript.differencesFrom(transcript_);
  if (prepared_) {
    // prepared_ is empty before the inner call, which therefore takes the ordinary way and renders
    // just what differs from the prepared text. The answer still compares with the transcript from
    // before this call.
    takeOver(*std::exchange(prepared_, {}));
    setTranscript(transcript);
    return differences;
  }
  const auto field = fieldAfter(differences);
  // Has to come before transcript_ is exchanged, since setField renders the field's words again by
  // their old places.
  if (!field) setField({}, 0);
  const ShownTranscript older = std::exchange(transcript_, transcript);
  // The new transcript is kept even when no word differs.
  if (differences.empty()) return differences;
  // `field` has a value here: without one, setField has just emptied field_.words.
  if (!field_.words.isEmpty()) field_.words = *field;
  renderAgain(withPauses(differences, older));
  breakLines();
  return differences;
}

// Each difference counts places as they are once those before it are applied, so the range passes
// through them in order and stays lost once a step has lost it.
std::optional<WordRange> TranscriptFlow::fieldAfter(const ShownTranscript::Differences& differences) const {
  std::optional field = field_.words;
  for (const auto& difference : differences)
    if (field) field = difference.moved(*field);
  return field;
}

// pauseWidth asks whether a whole group sets only pauses. An edit to one word of a group can
// change that answer for pauses far away, so these are added as differences of one word each,
// which replace a word by itself and move no others.
ShownTranscript::Differences TranscriptFlow::withPauses(ShownTranscript::Differences differences,
                                                        const ShownTranscript& older) const {
  // Whether an edit is only about a pause depends on all of its words, also on those that stand elsewhere.
  if (differences.front().newEnd - differences.front().start == transcript_.wordCount()) return differences;
  std::unordered_set<GroupId> groups;
  const auto collect = [&](const TranscriptWord& word, int) {
    if (const auto group = word.groupId()) groups.insert(*group);
  };
  int moved = 0;
  for (const auto& [start, oldEnd, newEnd] : differences) {
    // Start and old end already include the shift by earlier differences. Taking `moved` off gives
    // the places in the older transcript: after two inserted words, 10 there was 8.
    older.forEach({start - moved, oldEnd - moved}, collect);
    transcript_.forEach({start, newEnd}, collect);
    moved += newEnd - oldEnd;
  }
  // Only these first ones are sorted, so the search below must not reach those that are appended.
  const size_t told = differences.size();
  for (const GroupId group : groups) {
    if (older.setsOnlyPauses(group) == transcript_.setsOnlyPauses(group)) continue;
    for (const WordRange& words : transcript_.wordsOf(group))
      for (int word = words.start; word < words.end; ++word) {
        // Taken anew for each word, because push_back may move the elements.
        const auto end = differences.begin() + told;
        const auto next =
            std::upper_bound(differences.begin(), end, word,
                             [](int at, const auto& difference) { return at < difference.newEnd; });
        if (next == end || word < next->start) differences.push_back({word, word + 1, word + 1});
      }
  }
  // At the same start, a pure deletion has to come before the replaced word: {5, 7, 5} removes two
  // words, and only then is 5 the word that {5, 6, 6} means.
  std::ranges::sort(differences, {}, [](const auto& each) { return std::pair(each.start, each.newEnd); });
  return differences;
}

void TranscriptFlow::renderAgain(const ShownTranscript::Differences& differences) {
  // The inner update runs first; what it returns tells breaks_ which part of the text is another
  // one.
  breaks_.update(rendered_, rendered_.update(transcript_, differences, spanWidths_, field_), *widths_);
}

void TranscriptFlow::rewrite(ShownTranscript::Difference difference) {
  renderAgain({difference});
  breakLines();
}

// The text doesn't depend on the width, so new line breaks are enough. Widths of 0 and 160 give
// the same column.
void TranscriptFlow::setWidth(qreal width) {
  width = std::max(width, kNarrowestColumn);
  if (width == width_) return;
  width_ = width;
  breakLines();
}

void TranscriptFlow::setStyle(Style style) {
  if (style == style_) return;
  const bool isOtherFont = style.font != style_.font || style.labelFont != style_.labelFont;
  style_ = std::move(style);
  if (!isOtherFont) return breakLines();
  widths_ = WordWidths::shared(style_.font);
  spanWidths_.note = kNoteBlanks * widths_->blank();
  // Both caches are keyed without the font, so their entries would be found again and be wrong.
  labelWidths_.clear();
  shapes_.clear();
  // Replaces all rendered words by all words of the transcript.
  rewrite({0, rendered_.wordCount(), transcript_.wordCount()});
}

// Renders the words whose marker came, went or changed its width. The new map is kept even if no
// shown word is concerned, and counts for words that are rendered later.
void TranscriptFlow::setMarkers(QHash<UnitId, float> widths) {
  const QHash<UnitId, float> before = std::exchange(spanWidths_.markers, std::move(widths));
  const QHash<UnitId, float>& now = spanWidths_.markers;
  // Tells a missing marker from one of width 0, which hides a pause.
  constexpr float kNone = -1;
  ShownTranscript::Differences differences;
  for (const TranscriptUnit& unit : transcript_.snapshot()) {
    if (before.value({unit.id()}, kNone) == now.value({unit.id()}, kNone)) continue;
    if (const auto word = transcript_.wordOfState(unit.index()))
      differences.push_back({*word, *word + 1, *word + 1});
  }
  if (differences.empty()) return;
  renderAgain(differences);
  breakLines();
}

void TranscriptFlow::setField(WordRange words, qreal width) {
  if (words == field_.words && words.isEmpty()) return;
  if (words == field_.words) {
    if (field_.width == float(width)) return;
    // The same words with another width: the text stays, so the width is changed in place, in
    // rendered_ for shaping and in breaks_ for breaking. Both must get the same value.
    field_.width = float(width);
    const int offset = rendered_.place(words.start).start;
    rendered_.setSpanWidth(rendered_.spanFrom(offset), field_.width);
    breaks_.setSpanWidth(offset, field_.width);
    return breakLines();
  }
  const WordRange before = field_.words;
  // Set before the words are rendered, so that the first rewrite brings the old ones back and the
  // second puts the field in.
  field_ = {words, float(width)};
  if (!before.isEmpty()) rewrite({before.start, before.end, before.end});
  if (!words.isEmpty()) rewrite({words.start, words.end, words.end});
}

// Of a pause's old and new length one gets no room: the old one if the group sets only pauses,
// else the new one. A label 21.3 wide gets 22 + 8 = 30 pixels; one of 10 gets the least, 16 + 8 =
// 24.
float TranscriptFlow::pauseWidth(const TranscriptWord& word) {
  // A proposal that is only about a pause's length shows the new one alone.
  const auto group = word.groupId();
  const bool isItsLength = group && transcript_.setsOnlyPauses(*group);
  if ((word.isPendingDelete && isItsLength) || (word.isPendingInsert && !isItsLength)) return 0;
  const QString label = pauseLabel(word.silence);
  if (const auto known = labelWidths_.find(label); known != labelWidths_.end()) return known->second;
  const auto width = float(QFontMetricsF(style_.labelFont).horizontalAdvance(label));
  return labelWidths_[label] = std::ceil(std::max(kLabelRule, width)) + kLabelPadding;
}

// Stacks the segments from the top. With the default style, a segment of two lines and a blank one
// between them ends at 34 + 28.8 + 16 + 28.8 = 107.6, and the next begins at 147.6. Imported
// segments get no lines. Tops and starts grow from line to line, which the binary searches rely
// on.
void TranscriptFlow::breakLines() {
  lines_.clear();
  segments_.clear();
  const QString& text = rendered_.text();
  const auto& segments = transcript_.segments();
  // The character at `from` of a segment's first word still belongs to the range of the segment
  // before, hence the + 1.
  const auto startOf = [&](size_t segment) {
    if (segment == segments.size()) return int(text.size());
    return segment == 0 ? 0 : rendered_.place(segments[segment].words.start).from + 1;
  };
  qreal top = 0;
  for (size_t i = 0; i < segments.size(); ++i) {
    SegmentPlace place = {top, top, top + style_.importHeight};
    if (!segments[i].isImported) {
      place.textTop = place.bottom = top + style_.headHeight;
      const int start = startOf(i);
      breaks_.breakLines(text, start, startOf(i + 1), float(width_), *widths_, [&](int from, int to) {
        const bool isBlank = from > start && to == from + 1 && text[from] == u'\n';
        lines_.push_back({place.bottom, from});
        place.bottom += isBlank ? style_.blankHeight : style_.lineHeight;
      });
    }
    segments_.push_back(place);
    top = place.bottom + style_.gap;
  }
  // Includes the gap behind the last segment.
  height_ = top;
}

int TranscriptFlow::segmentAt(qreal y) const {
  const auto next = std::upper_bound(segments_.begin(), segments_.end(), y,
                                     [](qreal at, const SegmentPlace& place) { return at < place.top; });
  return std::max(0, int(next - segments_.begin()) - 1);
}

int TranscriptFlow::lineEnd(int line) const {
  return line + 1 < int(lines_.size()) ? lines_[line + 1].start : int(rendered_.text().size());
}

int TranscriptFlow::lineOf(int offset) const {
  const auto next = std::upper_bound(lines_.begin(), lines_.end(), offset,
                                     [](int at, const Line& line) { return at < line.start; });
  return std::max(0, int(next - lines_.begin()) - 1);
}

// Needs at least one line; callers check that first.
int TranscriptFlow::lineAt(qreal y) const {
  const auto next = std::upper_bound(lines_.begin(), lines_.end(), y,
                                     [](qreal at, const Line& line) { return at < line.top; });
  const int line = std::max(0, int(next - lines_.begin()) - 1);
  // Between two segments the nearer one counts.
  const qreal below = y - (lines_[line].top + style_.lineHeight);
  // With the default style, a line at 100 ends at 128.8 and the next segment's first line is at
  // 202.8. A height of 160 is 31.2 below and 42.8 above, so the upper line counts; at 170 it is
  // the lower one.
  return next != lines_.end() && below > 0 && next->top - y < below ? line + 1 : line;
}

std::vector<InlineSpan> TranscriptFlow::spansOf(int line) const {
  const auto& all = rendered_.spans();
  std::vector<InlineSpan> found;
  const int start = lines_[line].start;
  const int end = lineEnd(line);
  for (size_t i = rendered_.spanFrom(start); i < all.size() && all[i].offset < end; ++i) {
    found.push_back(all[i]);
    found.back().offset -= start;
  }
  return found;
}

// The key is the line's text and its spans' widths, not its number, so a line that moves to
// another place keeps its shape.
std::shared_ptr<const ShapedLine> TranscriptFlow::shaped(int line) {
  const int start = lines_[line].start;
  const auto spans = spansOf(line);
  QString key = rendered_.text().mid(start, lineEnd(line) - start);
  const qsizetype size = key.size();
  // In eighths of a pixel, so that a field that is resized a little is shaped again.
  for (const InlineSpan& span : spans) key += QChar(ushort(span.width * 8));
  if (const auto known = shapes_.find(key); known != shapes_.end()) return known->second;
  // Callers that still hold a shape keep it alive through their pointer.
  if (shapes_.size() > kShapesKept) shapes_.clear();
  return shapes_[key] = std::make_shared<ShapedLine>(key.left(size), spans, style_.font);
}

int TranscriptFlow::characterAt(QPointF point) {
  if (lines_.empty()) return 0;
  const int line = lineAt(point.y());
  const int start = lines_[line].start;
  // A point beside the text stays on its own line instead of reaching the next one's first
  // character.
  return std::clamp(start + shaped(line)->characterAt(point.x()), start, std::max(start, lineEnd(line) - 1));
}

QRectF TranscriptFlow::characterRect(int offset) {
  if (lines_.empty()) return {};
  const int line = lineOf(offset);
  const int at = offset - lines_[line].start;
  const auto extent = shaped(line)->extentsOf(at, at + 1);
  // A character without extent gets a rectangle of no width, where a caret would stand.
  if (extent.isEmpty()) return {shaped(line)->xOf(at), lines_[line].top, 0, style_.lineHeight};
  return {extent[0].left, lines_[line].top, extent[0].right - extent[0].left, style_.lineHeight};
}

// Looks from the word at the point in both directions for one that isn't to be deleted. If the
// word itself stands, both searches end at once and agree.
std::optional<int> TranscriptFlow::nearestWord(QPointF point, std::optional<int> from) {
  if (lines_.empty()) return {};
  const int offset = characterAt(point), word = rendered_.wordAt(offset);
  const auto standing = [&](int at, int step) -> std::optional<int> {
    while (at >= 0 && at < transcript_.wordCount() && transcript_.word(at).isPendingDelete) at += step;
    return at >= 0 && at < transcript_.wordCount() ? std::optional(at) : std::nullopt;
  };
  const auto before = standing(word, -1), behind = standing(word, 1);
  if (!before || !behind) return before ? before : behind;
  if (from) return *from <= *before ? before : behind;
  const RenderedText::Place place = rendered_.place(word);
  // For a word from 10 to 13, offset 11 gives 22 against 23 and counts as before the middle, 12 as
  // behind it.
  const bool isBehind = 2 * offset >= place.start + place.end;
  // On the same line, as near as possible, on the point's side.
  const auto distance = [&](int at) {
    // Compared from left to right. With words 4 and 5 to be deleted and the point on 4, word 3 is
    // one away and word 6 two, so 3 wins if both are on the point's line.
    return std::tuple(lineOf(rendered_.place(at).start) != lineOf(offset), std::abs(at - word),
                      (at > word) != isBehind);
  };
  return distance(*behind) < distance(*before) ? behind : before;
}

std::optional<int> TranscriptFlow::wordAt(QPointF point) {
  const auto word = nearestWord(point);
  if (!word) return {};
  const qreal slop = style_.lineHeight / 2;
  const auto touched = boxes({*word, *word + 1}, point.y() - slop, point.y() + slop);
  const bool isNear = std::any_of(touched.begin(), touched.end(), [&](const QRectF& box) {
    return box.adjusted(-slop, -slop, slop, slop).contains(point);
  });
  return isNear ? word : std::nullopt;
}

std::optional<int> TranscriptFlow::editedWordAt(QPointF point) {
  if (lines_.empty()) return {};
  // All of the line's text: letters that are joined, such as "ff", have no border between them.
  const int line = lineAt(point.y());
  const QRectF text(0, lines_[line].top, shaped(line)->xOf(lineEnd(line) - lines_[line].start),
                    style_.lineHeight);
  if (!text.contains(point)) return {};
  const int offset = characterAt(point), index = rendered_.wordAt(offset);
  const TranscriptWord word = transcript_.word(index);
  if (!word.edit) return {};
  // An insertion's own blanks belong to it, the blank behind a deletion only when the deletion goes on.
  const bool isBehind = offset >= rendered_.place(index).end && !word.isPendingInsert;
  if (isBehind && (index + 1 >= transcript_.wordCount() || transcript_.word(index + 1).edit != word.edit))
    return {};
  return index;
}

std::optional<int> TranscriptFlow::firstWordBelow(qreal y) const {
  const auto line =
      std::lower_bound(lines_.begin(), lines_.end(), y, [](const Line& l, qreal at) { return l.top < at; });
  if (line == lines_.end()) return {};
  // The line may begin with the rest of a word from the line above, which is passed over. The word
  // found can also stand on a later line.
  for (int word = rendered_.wordAt(line->start); word < transcript_.wordCount(); ++word)
    if (rendered_.place(word).start >= line->start && !transcript_.word(word).isPendingDelete) return word;
  return {};
}

// The half of the nearest word that the point is on decides the side. Words to be deleted are
// skipped, so behind them the gap is before the next word that stays. The caret is midway between
// both words on one line, else at the nearest word's edge.
std::optional<TranscriptFlow::Gap> TranscriptFlow::gapAt(QPointF point) {
  const auto nearest = nearestWord(point);
  if (!nearest) return {};
  const QRectF word = wordRect(*nearest);
  const bool isAfter = point.x() > word.center().x();
  const int count = transcript_.wordCount();
  const int step = isAfter ? 1 : -1;
  int neighbour = *nearest + step;
  while (neighbour >= 0 && neighbour < count && transcript_.word(neighbour).isPendingDelete)
    neighbour += step;
  Gap gap = {isAfter ? neighbour : *nearest,
             {isAfter ? word.right() : word.left(), word.center().y()},
             word.height()};
  if (neighbour >= 0 && neighbour < count) {
    const QRectF other = wordRect(neighbour);
    if (std::abs(other.top() - word.top()) < 0.5)
      gap.caret.setX(isAfter ? (word.right() + other.left()) / 2 : (other.right() + word.left()) / 2);
  }
  return gap;
}

qreal TranscriptFlow::lineTop(int word) const {
  return lines_.empty() ? 0 : lines_[lineOf(rendered_.place(word).start)].top;
}

QRectF TranscriptFlow::wordRect(int word) { return rectOnLine(word, rendered_.place(word).start); }

QRectF TranscriptFlow::lastRect(int word) {
  // The last character is at end - 1; the maximum keeps a word without characters at its start.
  return rectOnLine(word, std::max(rendered_.place(word).start, rendered_.place(word).end - 1));
}

QRectF TranscriptFlow::rectOnLine(int word, int offset) {
  if (lines_.empty()) return {};
  const qreal top = lines_[lineOf(offset)].top;
  QRectF all;
  // A height of one pixel limits the boxes to this line. Text of mixed direction can give several,
  // which are joined.
  for (const QRectF& box : boxes({word, word + 1}, top, top + 1)) all |= box;
  return all.isEmpty() ? characterRect(offset) : all;
}

std::vector<QRectF> TranscriptFlow::boxes(WordRange words, qreal top, qreal bottom) {
  std::vector<QRectF> result;
  // Ranges beyond the rendered words give no boxes, as in an empty transcript.
  if (words.isEmpty() || lines_.empty() || words.end > rendered_.wordCount()) return result;
  const int start = rendered_.place(words.start).start;
  const int end = rendered_.place(words.end - 1).end;
  const int last = lineOf(std::max(start, end - 1));
  // Starts at the later of the words' first line and the line at `top`, so lines out of view
  // aren't shaped.
  for (int i = std::max(lineOf(start), lineAt(top)); i <= last && lines_[i].top < bottom; ++i) {
    const Line& line = lines_[i];
    const int from = std::max(start, line.start);
    const int to = std::min(end, lineEnd(i));
    if (from >= to) continue;
    for (const auto& [left, right] : shaped(i)->extentsOf(from - line.start, to - line.start))
      result.emplace_back(left, line.top, right - left, style_.lineHeight);
  }
  return result;
}

QRectF TranscriptFlow::spanRect(int word, InlineSpan::Kind kind) {
  const auto& all = rendered_.spans();
  const int end = rendered_.roomEnd(word);
  // Spans are in the order of the text, so the search ends where the word's room does.
  for (size_t i = rendered_.spanFrom(rendered_.place(word).from); i < all.size() && all[i].offset < end; ++i)
    if (all[i].word == word && all[i].kind == kind) return characterRect(all[i].offset);
  return {};
}
