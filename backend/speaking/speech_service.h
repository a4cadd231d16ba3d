#pragma once

#include "backend/server/service.h"

/// Speaks replaced words anew: POST /api/speech/ takes a SpeechRequest and gives a SpeechAnswer. It keeps
/// nothing.
class SpeechService : public BackendService {
 public:
  explicit SpeechService(const BackendContext& context) : context_(context) {}
  void addRoutes(httplib::Server& server) override;

 private:
  const BackendContext& context_;
};
