#pragma once

#include <QQmlEngine>

#include "app/state/holders/account_holders.h"
#include "app/state/open_recording/open_recording.h"

/// Reads the views of the editor and its export in the background, so that their first opening doesn't wait.
void prepareEditor(QQmlEngine& engine);

/// Opens a recording in the editor, over all pages, and ends when the editor was left. Does nothing while an
/// editor is open. `compositionId` is the one to begin with; empty for the one that was edited last.
Task<> openInEditor(std::shared_ptr<OpenRecording> recording, AccountHolders& account,
                    QString compositionId = {});
