#pragma once

#include <initializer_list>

/// What became of something that a person or the assistant asked for.
enum class EditResult {
  Applied,      ///< The change was made.
  NothingToDo,  ///< There was nothing to change.
  Refused,      ///< Not now: not ready, or another edit runs.
  Cancelled,
  Failed,
};

/// The result of several together: failed, refused, cancelled, applied, nothing to do, in this order.
inline EditResult worstOf(std::initializer_list<EditResult> results) {
  for (const EditResult worst :
       {EditResult::Failed, EditResult::Refused, EditResult::Cancelled, EditResult::Applied})
    for (const EditResult result : results)
      if (result == worst) return worst;
  return EditResult::NothingToDo;
}
