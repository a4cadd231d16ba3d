#pragma once

#include <QString>
#include <optional>
#include <variant>

#include "bridge/transcript/transcript_snapshot.h"
#include "core/values/typed_id.h"
#include "core/values/units.h"

using UnitId = TypedId<struct UnitIdTag>;
/// A pending edit.
using GroupId = TypedId<struct GroupIdTag>;
/// A change that the view of changes found. It lives only in that view; the editing state knows none.
using ChangeId = TypedId<struct ChangeIdTag>;

/// What a marked word belongs to: a pending edit, or a change in the view of changes.
using EditId = std::variant<GroupId, ChangeId>;

/// Words by their place in the shown transcript, from `start` up to, not including, `end`.
struct WordRange {
  int start = 0;
  int end = 0;

  bool isEmpty() const { return end <= start; }
  int length() const { return end - start; }
  bool contains(int word) const { return word >= start && word < end; }
  bool overlaps(WordRange other) const { return start < other.end && other.start < end; }
  /// The smallest range around both.
  WordRange united(WordRange other) const { return {std::min(start, other.start), std::max(end, other.end)}; }
  bool operator==(const WordRange&) const = default;
};

/// One word or pause as the transcript shows it.
struct TranscriptWord {
  QString text;            ///< Empty for a pause.
  qint64 stateIndex = -1;  ///< Its place in the edit. Negative: only the view of changes shows it.
  UnitId unitId;
  Milliseconds start{0};  ///< Times in the edited recording.
  Milliseconds end{0};
  Milliseconds silence{0};  ///< How long a pause is, also one that is to be deleted.
  std::optional<EditId> edit;
  std::optional<GroupId> variantGroupId;  ///< Shared by the words of one synthesised take.
  bool isSilence = false;
  bool paragraphStart = false;
  bool isPendingInsert = false;
  bool isPendingDelete = false;
  bool hasMusic = false;      ///< Music that hasn't been separated plays here.
  bool isProcessing = false;  ///< Its sound is being made.

  bool isAppliedChange() const { return edit && std::holds_alternative<ChangeId>(*edit); }
  std::optional<GroupId> groupId() const {
    const auto* group = edit ? std::get_if<GroupId>(&*edit) : nullptr;
    return group ? std::optional(*group) : std::nullopt;
  }
};
