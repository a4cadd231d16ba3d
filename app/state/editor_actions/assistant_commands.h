#pragma once

#include "app/state/editing/transcript_edit_cubit.h"

/// Asks the engine's store of durable commands, which outlive the program. Throws while the recording isn't
/// open.
Task<Json> assistantCommand(std::shared_ptr<TranscriptEditCubit> editing, Json command);

/// How far a tool is that works for long, from 0 to 1. None for all others.
std::optional<double> assistantJobProgress(const TranscriptEditCubit& editing, const QString& toolName);
