/*
 * Records calls as lines of text, the name followed by its arguments, and can give each call a
 * prepared answer. Fakes pass their arguments to add or answer, which turn them into text through
 * the overloads below; a test sets result and hold beforehand and reads the lines with take.
 */
#pragma once

#include <QStringList>
#include <optional>

#include "core/state/edit_result.h"
#include "core/values/typed_id.h"
#include "core/waiting/shared_result.h"
#include "core/waiting/task.h"

/// What a fake was asked for, and what it answers.
struct CallLog {
  QStringList calls;
  // Neither add nor answer reads this; a fake passes it on as the answer of its edits.
  EditResult result = EditResult::Applied;
  /// While it is there, answers wait for it.
  std::optional<SharedResult<>> hold;

  template <class... Parts>
  void add(const char* name, const Parts&... parts) {
    // Each part is put after a space, so a call without parts is just its name. Pass texts as
    // QString: a bare char literal would convert to bool first and be noted as "true".
    QString call = QString::fromLatin1(name);
    ((call += u' ' + text(parts)), ...);
    calls << call;
  }
  /// Notes the call and answers it.
  template <class Answer, class... Parts>
  Task<Answer> answer(Answer answer, const char* name, const Parts&... parts) {
    // Noted before the wait, so a test can see a call that is still held. The parts are references
    // and are read only here, as the caller's values may be gone after a suspension.
    add(name, parts...);
    // Waits on a copy, so hold can be cleared or replaced meanwhile. The answer was copied at the
    // call too and doesn't follow later changes.
    if (auto until = hold) co_await *until;
    co_return answer;
  }
  // Empties the list as it returns it, so the next check sees only newer calls.
  QStringList take() { return std::exchange(calls, {}); }

 private:
  static QString text(const QString& value) { return value; }
  // Being no template, this wins over the integral overload for a bool, which would otherwise be
  // noted as 1 or 0.
  static QString text(bool value) { return value ? QStringLiteral("true") : QStringLiteral("false"); }
  // Keeps six significant digits, so 1234567.0 is noted as "1.23457e+06".
  static QString text(double value) { return QString::number(value); }
  template <class Number>
    requires std::is_integral_v<Number>
  static QString text(Number value) {
    return QString::number(value);
  }
  template <class Rep, class Period>
  static QString text(std::chrono::duration<Rep, Period> value) {
    // Only the count is noted, in the duration's own unit: 100 milliseconds give "100".
    return QString::number(value.count());
  }
  template <class Tag>
  static QString text(TypedId<Tag> id) {
    return id.text();
  }
  // Takes types with start and end as data members; those with first and last() go to the next
  // overload.
  template <class Range>
    requires requires(Range range) { range.end - range.start; }
  static QString text(const Range& range) {
    return text(range.start) + u'-' + text(range.end);
  }
  template <class Range>
    requires requires(Range range) { range.last() - range.first; }
  static QString text(const Range& range) {
    return text(range.first) + u'-' + text(range.last());
  }
  template <class Value>
  static QString text(const std::optional<Value>& value) {
    // "none" keeps an empty optional apart from one that holds 0 or an empty text.
    return value ? text(*value) : QStringLiteral("none");
  }
};
