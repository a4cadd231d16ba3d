#pragma once

#include "app/services/online/changelog_service.h"
#include "ui_kit/views/feedback/whats_new.h"

/// The entries of the what's-new dialog: every highlight of these releases, in their order.
QList<WhatsNewItem> whatsNewItems(const std::vector<ChangelogRelease>& releases);
