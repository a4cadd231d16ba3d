#include "backend/speaking/speech_service.h"

#include "backend/speaking/stock_voice.h"

void SpeechService::addRoutes(httplib::Server& server) {
  server.Post("/api/speech/", [this](const httplib::Request& request, httplib::Response& response) {
    if (!context_.authorize(request, response)) return;
    const auto asked = SpeechRequest::fromJson(parseJson(QByteArray::fromStdString(request.body)));
    try {
      answerJson(response, toJsonText(speak(asked).toJson()));
    } catch (const std::invalid_argument& refusal) {
      answerError(response, 400, QStringLiteral("nothing_to_speak"), QString::fromUtf8(refusal.what()));
    }
  });
}
