#pragma once

#include "app/attachments/recordings/podcast_attachment_queue.h"
#include "app/services/engine/saved_files/editor_saved_files_writer.h"

/// Lets the engine's saved files go up with the account's other files. Without a queue they wait.
SavedFilesAccount savedFilesAccount(const std::shared_ptr<PodcastAttachmentQueue>& queue);
