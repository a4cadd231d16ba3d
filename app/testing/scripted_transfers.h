#pragma once

#include "app/attachments/account_file_transfers.h"
#include "app/testing/no_audio_normalizer.h"
#include "testing/scripted_cloud.h"

/// For a TestSession whose files go into this cloud and come out of it.
inline MakeAccountTransfers transfersWith(ScriptedCloud& cloud) {
  return AccountFileTransfers::maker(
      {std::make_shared<OrvoApiService>(
           OrvoApiService::Setup{.address = [&cloud] { return cloud.server.url(); },
                                 .token = []() -> Task<QString> { co_return QStringLiteral("token"); }}),
       std::make_shared<NoAudioNormalizer>()});
}
