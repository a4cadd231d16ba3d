/*
 * Joins the rows of the action families into one table, built at the first call and kept, and
 * finds actions in it by name. Rows keep the order in which the families are listed, so reordering
 * those changes what the assistant is told first.
 */
#include "app/state/editor_actions/editor_action_registry.h"

#include <algorithm>

#include "app/state/editor_actions/action_families.h"

const std::vector<EditorActionRegistration>& EditorActionRegistry::registrations() {
  static const EditorActionRows kRows = [] {
    EditorActionRows rows;
    for (const auto& family :
         {transcriptActions, backgroundActions, playbackActions, mixActions, exportActions, treatmentActions,
          breathActions, reviewActions, compositionActions, textActions, speakerActions, engineToolActions})
      std::ranges::move(family(), std::back_inserter(rows));
    return rows;
  }();
  return kRows;
}

const EditorActionRegistration* EditorActionRegistry::registrationFor(const QString& name) {
  const auto found = std::ranges::find_if(
      registrations(), [&](const EditorActionRegistration& row) { return name == QLatin1String(row.name); });
  // The pointer stays valid, as the table is static and const.
  return found == registrations().end() ? nullptr : &*found;
}
