#include "engine/speech/speech_backend.h"

#include <QDeadlineTimer>
#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTimer>
#include <future>

#include "bridge/wire/engine_failures.h"
#include "engine/media/engine_error.h"

namespace engine {

namespace {

using namespace std::chrono_literals;
constexpr auto kLongestWait = 60s;
constexpr auto kLook = 20ms;                 ///< between two looks whether the job was cancelled
constexpr qint64 kLargestAnswer = 64 << 20;  ///< seven takes of the longest text

struct HttpAnswer {
  int status = 0;
  QByteArray body;
};

HttpAnswer post(const QString& address, const std::optional<QString>& token, const QByteArray& body,
                const Job& job) {
  QNetworkRequest request(QUrl(address + QStringLiteral("/api/speech/")));
  request.setHeader(QNetworkRequest::ContentTypeHeader, QStringLiteral("application/json"));
  request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
  if (token) request.setRawHeader("Authorization", "Bearer " + token->toUtf8());

  QNetworkAccessManager network;
  const std::unique_ptr<QNetworkReply> reply(network.post(request, body));
  const QDeadlineTimer limit(kLongestWait);
  QEventLoop loop;
  QTimer look;
  QObject::connect(&look, &QTimer::timeout, reply.get(), [&] {
    if (job.isCancelled() || limit.hasExpired()) reply->abort();
  });
  QObject::connect(reply.get(), &QNetworkReply::downloadProgress, reply.get(), [&](qint64 received, qint64) {
    if (received > kLargestAnswer) reply->abort();
  });
  QObject::connect(reply.get(), &QNetworkReply::finished, &loop, &QEventLoop::quit);
  look.start(kLook);
  if (!reply->isFinished()) loop.exec();

  job.throwIfCancelled(kSpeechCancelled);
  if (limit.hasExpired()) throw EngineError("The back end took too long to speak");
  const HttpAnswer answer{reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(),
                          reply->readAll()};
  if (answer.status == 0) throw EngineError(std::string(kSpeechOffline) + ": the back end can't be reached");
  if (reply->error() == QNetworkReply::OperationCanceledError)
    throw EngineError("The back end's answer is too large");
  return answer;
}

}  // namespace

void SpeechBackend::set(const QString& address, const std::optional<QString>& token,
                        const TokenProvider& provider) {
  const std::lock_guard lock(mutex_);
  settings_ = {address, token, provider};
}

SpeechBackend::Settings SpeechBackend::settings() {
  const std::lock_guard lock(mutex_);
  return settings_;
}

std::optional<QString> SpeechBackend::freshToken(const TokenProvider& provider, const Job& job) {
  if (!provider) return std::nullopt;
  const auto given = std::make_shared<std::promise<std::optional<QString>>>();
  auto token = given->get_future();
  provider.ask([given](const std::optional<QString>& answer, const QString&) { given->set_value(answer); });
  const QDeadlineTimer limit(kLongestWait);
  while (token.wait_for(kLook) != std::future_status::ready) {
    job.throwIfCancelled(kSpeechCancelled);
    if (limit.hasExpired()) return std::nullopt;
  }
  return token.get();
}

SpeechAnswer SpeechBackend::speak(const SpeechRequest& request, const Job& job) {
  const Settings now = settings();
  if (now.address.isEmpty()) throw EngineError("No back end is known that could speak");
  const QByteArray body = toJsonText(request.toJson());
  HttpAnswer answer = post(now.address, now.token, body, job);
  if (answer.status == 401) {
    if (const auto token = freshToken(now.provider, job)) {
      {
        const std::lock_guard lock(mutex_);
        settings_.token = token;
      }
      answer = post(now.address, token, body, job);
    }
  }
  if (answer.status != 200)
    throw EngineError("The back end can't speak this: it answered " + std::to_string(answer.status));
  try {
    SpeechAnswer speech = SpeechAnswer::fromJson(parseJson(answer.body));
    const qsizetype pieces = request.text.simplified().count(u' ') + 1;
    const bool isWhole = speech.takes.size() == request.takes.size() &&
                         std::ranges::all_of(speech.takes, [=](const SpokenTake& take) {
                           return take.words.size() == pieces && !take.sound.isEmpty();
                         });
    if (isWhole) return speech;
  } catch (const JsonError&) {
  }
  throw EngineError("The back end's speech can't be read");
}

}  // namespace engine
