#pragma once

#include "app/state/holders/account_holders.h"

/// Opens the multitrack page over all others, for the selected preparation, and ends when it was left. True
/// when the user went all the way back: an editor of the recording that opened it closes, too.
Task<bool> openMultitrackEditor(AccountHolders& account, bool fromPodcastEditor = false);
