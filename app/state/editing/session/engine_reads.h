#pragma once

class EditSession;

/// What every refresh reads: the transcript, compositions, history, takes, and the layers beside the speech.
/// Breaths are read by their own controller.
void addEngineReads(EditSession& session);
