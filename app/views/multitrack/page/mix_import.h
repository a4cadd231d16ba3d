#pragma once

#include "app/state/multitrack/multitrack_cubit.h"
#include "app/state/recording/recording_cubit.h"

/// Makes a new recording of a rendered mix, which belongs to the preparation that was `mixed` from then on.
/// Ends as soon as the recording exists, long before its sound is stored by the back end, with its id; with
/// nothing when it was refused, which the user was told. The mix is deleted once nobody needs it.
Task<std::optional<QString>> importMix(RecordingCubit& recordings, MultitrackCubit& multitrack,
                                       MultitrackPreparation mixed, QString mixPath);

/// A file that is left over is no reason to fail.
void deleteTemporaryMix(const QString& path);
