#pragma once

#include "app/attachments/account_file_transfers.h"
#include "app/testing/no_audio_normalizer.h"
#include "app/testing/scripted_uploads.h"
#include "testing/scripted_cloud.h"

/// For a TestSession whose files go into this cloud and come out of it.
inline MakeAccountTransfers transfersWith(
    ScriptedCloud& cloud,
    std::shared_ptr<LocalAudioNormalizer> normalizer = std::make_shared<NoAudioNormalizer>()) {
  return AccountFileTransfers::maker({uploadsTo(cloud.server), std::move(normalizer)});
}
