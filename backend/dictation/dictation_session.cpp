/*
 * Turns the sound that arrives on one socket into answers with the words so far. Frames gather in
 * unheard_, from which a single hear() loop takes up to five seconds at a time and has them
 * recognised on the worker pool. A stop makes the loop work off what is left, mark its last answer
 * as final and close the socket.
 */
#include "backend/dictation/dictation_session.h"

#include <QWebSocket>
#include <algorithm>
#include <cstring>

#include "core/waiting/worker.h"
#include "core/wire/dictation.h"

namespace {

constexpr size_t kStep = kDictationRate;             ///< An answer a second.
constexpr size_t kLongestStep = 5 * kDictationRate;  ///< So that it can end soon.
constexpr size_t kMostUnheard = 600 * kDictationRate;

}  // namespace

void DictationSession::begin(QWebSocket& socket, QThreadPool& workers) {
  socket.setMaxAllowedIncomingMessageSize(kLongestDictationFrame);
  socket.setMaxAllowedIncomingFrameSize(kLongestDictationFrame);
  // The two handlers below own the session, so it lasts as long as their connections. A running
  // hear() holds it too.
  const std::shared_ptr<DictationSession> session(new DictationSession(socket, workers));
  QObject::connect(&socket, &QWebSocket::binaryMessageReceived, &socket,
                   [session](const QByteArray& sound) { session->take(sound); });
  QObject::connect(&socket, &QWebSocket::textMessageReceived, &socket, [session](const QString& text) {
    try {
      DictationStop::fromJson(parseJson(text.toUtf8()));
      session->stop();
    } catch (const JsonError&) {
      // Such a frame is dropped, and the connection lives on.
    }
  });
}

void DictationSession::take(const QByteArray& sound) {
  if (hasStopped_) return;
  const size_t samples = size_t(sound.size()) / sizeof(qint16);
  // Sound that comes in faster than it is heard piles up to ten minutes at most.
  if (unheard_.size() + samples > kMostUnheard)
    return socket_->close(QWebSocketProtocol::CloseCodeTooMuchData);
  const size_t known = unheard_.size();
  unheard_.resize(known + samples);
  std::memcpy(unheard_.data() + known, sound.constData(), samples * sizeof(qint16));
  // Only one loop may run, as each step continues the dictation the previous one left. A running
  // loop finds the new sound by itself.
  if (unheard_.size() >= kStep && !isHearing_) launch(hear(), "DictationSession");
}

void DictationSession::stop() {
  // A second stop does nothing, and a running loop sees the flag when its current step is done.
  if (std::exchange(hasStopped_, true) || isHearing_) return;
  launch(hear(), "DictationSession");
}

Task<> DictationSession::hear() {
  const auto self = shared_from_this();
  isHearing_ = true;
  bool hasFailed = false;
  try {
    while (socket_ && (hasStopped_ || unheard_.size() >= kStep)) co_await hearNext();
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("DictationSession: the speech can't be recognised"), error);
    hasFailed = true;
  }
  isHearing_ = false;
  if (hasFailed && socket_) socket_->close(QWebSocketProtocol::CloseCodeBadOperation);
}

Task<> DictationSession::hearNext() {
  // With seven seconds waiting, one step takes five and the next takes two.
  const auto taken = unheard_.begin() + ptrdiff_t(std::min(unheard_.size(), kLongestStep));
  const SpeechSamples sound(unheard_.begin(), taken);
  unheard_.erase(unheard_.begin(), taken);
  // If the stop comes while a worker hears the last samples, one more step runs with no sound,
  // just to finish.
  const bool isLast = hasStopped_ && unheard_.empty();
  // The worker gets copies, since unheard_ may grow meanwhile. The first step also creates the
  // dictation there, and it is kept below for the next one.
  const auto work = [dictation = dictation_, sound, isLast]() mutable {
    if (!dictation) dictation = Dictation::create();
    QString words = dictation->hear(sound);
    if (isLast) words = dictation->finish();
    return std::pair(dictation, words);
  };
  const auto [dictation, words] = co_await onWorker(work, &workers_);
  dictation_ = dictation;
  if (!socket_) co_return;
  socket_->sendTextMessage(QString::fromUtf8(toJsonText(DictatedWords{words, isLast}.toJson())));
  if (!isLast) co_return;
  // Clearing socket_ is what ends the loop in hear(), whose condition stays true after a stop.
  const QPointer<QWebSocket> socket = std::exchange(socket_, nullptr);
  socket->close();
}
