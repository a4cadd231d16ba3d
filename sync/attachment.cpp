/*
 * Reads an attachment from its row; being weak, this definition yields to the one in
 * attachment_queue.cpp when both are linked.
 */
#include "sync/attachment.h"

__attribute__((weak)) Attachment Attachment::fromRow(const Row& row) {
  return {row.text("id"),
          row.text("filename"),
          row.optionalText("local_uri"),
          row.integer("timestamp"),
          row.optionalInteger("size"),
          row.text("media_type"),
          AttachmentState(row.integer("state")),
          row.boolean("has_synced"),
          row.text("meta_data")};
}
