#pragma once

#include "app/state/details/open_recording.h"
#include "app/state/holders/account_holders.h"

/// Opens a recording in the editor, over all pages, and ends when the editor was left. Does nothing while an
/// editor is open. `compositionId` is the one to begin with; empty for the one that was edited last.
Task<> openInEditor(std::shared_ptr<OpenRecording> recording, AccountHolders& account,
                    QString compositionId = {});
