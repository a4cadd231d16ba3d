#pragma once

#include "app/state/assistant/records/editor_chat_message.h"

/// The chat as it was when these messages were stored.
QList<EditorChatMessage> chatFrom(const SessionHistoryMessage& history);
