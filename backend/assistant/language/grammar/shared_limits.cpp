/*
 * Finds a limit that a request gives once but means for several of its edits, and writes the
 * request anew with the limit at each of them. Reading starts with the owner in the first edit,
 * goes on to a limit that closes the last edit, and ends with one that opens the first. Edits are
 * spans of word indices, while text is inserted at the character positions of those words. The
 * methods change only copies of the request and work from the back, so that positions further
 * ahead stay valid.
 */
#include "backend/assistant/language/grammar/shared_limits.h"

#include <span>

namespace {

using Reach = ListedEdit::Reach;

class Reader {
 public:
  Reader(const QString& request, const Grammar& grammar, const std::vector<ListedEdit>& edits)
      : request_(request), grammar_(grammar), words_(grammar.words()), edits_(edits) {}

  std::optional<SharedLimit> read() const {
    if (edits_.size() < 2) return std::nullopt;
    if (auto owned = ofOwner()) return owned;
    const ListedEdit& last = edits_.back();
    int at = last.begin;
    while (at < last.end && !isLimit(at, last.end)) ++at;
    if (at == last.end) return beforeFirst();
    // Steps back over the marks, even those between the last two edits, but not into the edit
    // before. In ", but only in the first minute" these are the break, "but" and "only".
    int end = at;  // of what it stands behind
    while (end > edits_[edits_.size() - 2].end && isMark(end - 1)) --end;
    // If words of the last edit remain in front of the marks, it is an edit with a limit behind
    // it; otherwise it is no more than the limit.
    if (end > last.begin) return behindLast({end, at});
    if (last.reach != Reach::Part && !words_[at].is("without")) return std::nullopt;
    return at - end == 1 && words_[end].is("and") ? again(at) : alone({end, at});
  }

 private:
  bool isBreak(int at) const { return words_[at].kind == Word::Kind::Break; }
  /// What sets a limit off from the edit before it
  bool isMark(int at) const { return isBreak(at) || isOneOf(words_[at], "and but both each all only just"); }
  bool hasAny(const Span& range, SmallWords list) const {
    return std::any_of(words_.begin() + range.begin, words_.begin() + range.end,
                       [&](const Word& word) { return isOneOf(word, list); });
  }
  bool hasVerb(const Span& range) const {
    for (int at = range.begin; at < range.end; ++at)
      if (grammar_.doesSomething(at)) return true;
    return hasAny(range, "make put bring set");
  }

  /// "..., but only | Bob's"
  std::optional<Grammar::Person> ownerAt(int begin, int end) const {
    const std::vector<Grammar::Person> persons = grammar_.personsIn(begin, end);
    const bool isOwner = begin > 0 && isOneOf(words_[begin - 1], "only just") && persons.size() == 1 &&
                         persons[0].isPossessive && persons[0].begin == begin && persons[0].end == end;
    return isOwner ? std::optional(persons[0]) : std::nullopt;
  }

  /// "In the first minute", "for Bob", "while Ann talks", "without the ums", and nothing else
  bool isLimit(int begin, int end) const {
    const Word& first = words_[begin];
    if (first.is("without")) return true;
    // The break has to come right before "both" or "each". Such a limit may name a thing, which
    // rules out the other introduced ones below.
    const bool isOfEach = begin > 1 && isOneOf(words_[begin - 1], "both each") && isBreak(begin - 2);
    if (ownerAt(begin, end)) return true;
    const bool isIntroduced = isOneOf(first, "while when whenever until after before between") ||
                              (isOneOf(first, "for of") && grammar_.namesSpeaker(begin + 1)) ||
                              (grammar_.limitsPlace(begin) && !isOneOf(first, "only by for")) ||
                              (isOfEach && isOneOf(first, "at to by in as only"));
    return isIntroduced && (isOfEach || grammar_.subjectIn(begin, end).meaning < 0) && !hasVerb({begin, end});
  }

  /// "Ann's ums and pauses" are all hers, but not "Ann's ums and the pauses".
  std::optional<SharedLimit> ofOwner() const {
    const ListedEdit& first = edits_.front();
    const auto owners = grammar_.personsIn(first.begin, first.end);
    if (owners.size() != 1 || !owners[0].isPossessive || first.reach != Reach::Limited) return std::nullopt;
    const auto isMeant = [&](const ListedEdit& edit) {
      // Its first word has to name a thing by itself, as "pauses" does. An edit with a verb or a
      // limit of its own isn't the owner's.
      return edit.reach == Reach::Everywhere && !hasVerb(edit) &&
             grammar_.subjectIn(edit.begin, edit.begin + 1).meaning >= 0;
    };
    const QString owner = grammar_.textOf(owners[0].begin, owners[0].end);
    QString request = request_;
    for (size_t i = edits_.size(); i-- > 1;)
      if (isMeant(edits_[i])) request.insert(words_[edits_[i].begin].begin, owner + u' ');
    return request == request_ ? std::nullopt : std::optional(SharedLimit{owner, request, {}});
  }

  /// "... and shorten the pauses, but only in the first minute", "... and as WAV, both without Bob"
  std::optional<SharedLimit> behindLast(const Span& marks) const {
    const ListedEdit& last = edits_.back();
    const bool isOfEach = hasAny(marks, "both each"), isOfFile = words_[marks.end].is("without");
    if (!isOfEach && last.reach != (isOfFile ? Reach::File : Reach::Limited)) return std::nullopt;
    // "The pauses, but only in ..." is set off, "the pauses only in ..." isn't: there the limit
    // may belong to the last edit alone.
    const bool isSetOff = marks.begin < marks.end && !isOneOf(words_[marks.begin], "only just");
    const bool sharesVerb = !hasVerb({last.begin, marks.end});  // "... and the pauses for Bob"
    const std::span others(edits_.begin(), edits_.end() - 1);
    const auto isMeant = [&](const ListedEdit& edit) {
      if (isOfEach || isOfFile) return isOfEach || edit.reach == Reach::File;
      return edit.reach == Reach::Everywhere || (isSetOff && edit.reach == Reach::Level);
    };
    if (std::ranges::none_of(others, isMeant)) return std::nullopt;
    const auto owner = ownerAt(marks.end, last.end);
    const QString limit = owner ? QStringLiteral("of ") + owner->name : grammar_.textOf(marks.end, last.end);
    const auto withOthers = [&](const QString& addition) {
      QString request = request_;
      // The marks go, and the limit follows the last edit directly. This happens behind the other
      // edits, so added can still use their positions. "Remove the ums and shorten the pauses, but
      // only in the first minute" becomes "Remove the ums in the first minute and shorten the
      // pauses in the first minute".
      const qsizetype from = words_[marks.begin - 1].end;
      request.replace(from, words_[last.end - 1].end - from, u' ' + limit);
      return added(request, others, addition, isMeant);
    };
    // "Remove the ums and shorten the pauses in the first minute" can be meant both ways. atLast
    // then puts "everywhere" behind "ums", so that the limit holds for the pauses alone.
    return SharedLimit{limit, withOthers(limit),
                       isSetOff || sharesVerb ? QString() : withOthers(QStringLiteral("everywhere"))};
  }

  /// "..., but only in the first minute": no edit of its own
  std::optional<SharedLimit> alone(const Span& marks) const {
    const std::span before(edits_.begin(), edits_.end() - 1);
    const bool isOfFile = before.back().reach == Reach::File;
    const auto isMeant = [&](const ListedEdit& edit) {
      if (isOfFile) return edit.reach == Reach::File;
      // The edit right before the limit takes it whatever its reach is; those further ahead only
      // if they are Everywhere or Level.
      return edit.reach == Reach::Everywhere || edit.reach == Reach::Level || edit.end == before.back().end;
    };
    if (!isOfFile && before.back().reach != Reach::Everywhere && !hasAny(marks, "but only just both each"))
      return std::nullopt;  // "Cut the ad, from 0:30 to 0:40"
    const QString limit = grammar_.textOf(marks.end, edits_.back().end);
    return SharedLimit{limit, added(request_.left(words_[marks.begin - 1].end), before, limit, isMeant), {}};
  }

  /// "The ums in the first minute | and after 2:00"
  std::optional<SharedLimit> again(int place) const {
    const ListedEdit& edit = edits_[edits_.size() - 2];
    int limit = edit.begin;
    while (limit < edit.end && !isLimit(limit, edit.end)) ++limit;
    if (edit.reach != Reach::Limited || limit == edit.begin || limit == edit.end) return std::nullopt;
    QString request = request_;
    // Repeats what stands before the first limit, so that "after 2:00" gets "the ums" as well. The
    // text stays empty, since these are two limits and not a shared one.
    request.insert(words_[place].begin, grammar_.textOf(edit.begin, limit) + u' ');
    return SharedLimit{{}, request, {}};
  }

  /// "In the first minute, remove the ums and shorten the pauses"
  std::optional<SharedLimit> beforeFirst() const {
    const ListedEdit& first = edits_.front();
    int verb = first.begin;
    while (verb < first.end && !grammar_.doesSomething(verb)) ++verb;
    int end = verb;
    while (end > first.begin && isBreak(end - 1)) --end;
    const auto isMeant = [](const ListedEdit& edit) {
      return edit.reach == Reach::Everywhere || edit.reach == Reach::Level;
    };
    const std::span others(edits_.begin() + 1, edits_.end());
    if (first.reach != Reach::Limited || verb == first.end || end == first.begin ||
        !isLimit(first.begin, end) || std::ranges::none_of(others, isMeant))
      return std::nullopt;
    const QString limit = grammar_.textOf(first.begin, end);
    return SharedLimit{limit, added(request_, others, limit, isMeant), {}};
  }

  // Needs the edits in the order of the text and none of them empty, as it inserts behind the last
  // word of each, from the last edit to the first.
  QString added(QString request, std::span<const ListedEdit> edits, const QString& addition,
                const auto& isMeant) const {
    for (size_t i = edits.size(); i-- > 0;)
      if (isMeant(edits[i])) request.insert(words_[edits[i].end - 1].end, u' ' + addition);
    return request;
  }

  const QString& request_;
  const Grammar& grammar_;
  const Words& words_;
  const std::vector<ListedEdit>& edits_;
};

}  // namespace

// The words of the grammar have to come from this very request, because their positions are used
// to change it. The Reader keeps references only and lives just for this call.
std::optional<SharedLimit> sharedLimitIn(const QString& request, const Grammar& grammar,
                                         const std::vector<ListedEdit>& edits) {
  return Reader(request, grammar, edits).read();
}
