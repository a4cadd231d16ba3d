#pragma once

#include "backend/speaking/speech_service.h"
#include "backend/uploads/incoming_recordings.h"

/// Some minutes of what a speaker says in a processed recording. Decodes its sound.
VoiceSample voiceSample(const ObjectStore& objects, IncomingRecordings& recordings, const QString& owner,
                        const QString& recordingId, const QString& speakerId);
