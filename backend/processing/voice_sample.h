#pragma once

#include "backend/speaking/speech_service.h"
#include "backend/uploads/incoming_recordings.h"

/// What a speaker says in a processed recording, up to `most` milliseconds. Decodes its sound.
VoiceSample voiceSample(const ObjectStore& objects, IncomingRecordings& recordings, const QString& owner,
                        const QString& recordingId, const QString& speakerId, qint64 most,
                        const std::function<bool()>& goesOn);
