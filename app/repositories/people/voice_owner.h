#pragma once

#include <QString>

/// SQL for the id of the contact whose voice it is in a recording, or NULL. It takes both as SQL.
///
/// What was said of a voice in this recording counts (`speakerIn`), and otherwise what was said of the voice:
/// that is the name that it got first. The newest of several rows, as two computers may write them.
inline QString ownerOfVoice(const QString& voice, const QString& recording) {
  return QStringLiteral(
             "(SELECT contact_id FROM contact_voice_embeddings WHERE embedding_id IN (%1 || ' ' || %2, %1) "
             "ORDER BY length(embedding_id) DESC, created_at DESC, id DESC LIMIT 1)")
      .arg(voice, recording);
}
