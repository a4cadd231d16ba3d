#include "backend/program/services.h"

#include "backend/assistant/assistant_service.h"
#include "backend/dictation/dictation_service.h"
#include "backend/identity/identity_service.h"
#include "backend/identity/website_service.h"
#include "backend/processing/processing_service.h"
#include "backend/processing/voice_sample.h"
#include "backend/rows/rows_service.h"
#include "backend/speaking/speech_service.h"
#include "backend/speech/moonshine.h"
#include "backend/uploads/uploads_service.h"

std::vector<std::unique_ptr<BackendService>> makeBackendServices(BackendContext& context) {
  const QDir& folder = context.dataFolder;
  const auto rows = std::make_shared<AccountRows>(folder.filePath(QStringLiteral("rows.db")));
  const auto objects = std::make_shared<ObjectStore>(folder.filePath(QStringLiteral("objects")));
  const auto recordings =
      std::make_shared<IncomingRecordings>(folder.filePath(QStringLiteral("uploads.db")), rows, objects);
  for (const QString& owner : rows->owners()) rows->filesStored(owner, objects->idsOf(owner));

  std::vector<std::unique_ptr<BackendService>> services;
  services.push_back(std::make_unique<IdentityService>(context));  // First: the others ask whose a token is.
  services.push_back(std::make_unique<WebsiteService>(context));
  services.push_back(std::make_unique<RowsService>(context, rows));
  services.push_back(std::make_unique<UploadsService>(context, rows, objects, recordings));
  services.push_back(std::make_unique<ProcessingService>(context, rows, objects, recordings));
  services.push_back(std::make_unique<SpeechService>(
      context, [=](const QString& owner, const QString& recordingId, const QString& speakerId, qint64 most,
                   const std::function<bool()>& goesOn) {
        return voiceSample(*objects, *recordings, owner, rows->soundOf(owner, recordingId), speakerId, most,
                           goesOn);
      }));
  // Loading the recogniser takes seconds, for which nobody should have to wait with a correction.
  services.push_back(std::make_unique<AssistantService>(context, &Moonshine::installed));
  services.push_back(std::make_unique<DictationService>());
  return services;
}
