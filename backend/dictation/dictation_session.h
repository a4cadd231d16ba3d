#pragma once

#include <QPointer>
#include <QThreadPool>
#include <memory>

#include "backend/hearing/speech_recognizer.h"
#include "core/waiting/task.h"

class QWebSocket;

/// One dictation: hears what its socket sends, and keeps none of it. The hearing is done by `workers`.
class DictationSession : public std::enable_shared_from_this<DictationSession> {
 public:
  /// Goes on as long as the socket is open.
  static void begin(QWebSocket& socket, QThreadPool& workers);

 private:
  DictationSession(QWebSocket& socket, QThreadPool& workers) : socket_(&socket), workers_(workers) {}

  void take(const QByteArray& sound);
  void stop();
  Task<> hear();
  Task<> hearNext();

  QPointer<QWebSocket> socket_;
  QThreadPool& workers_;
  std::shared_ptr<Dictation> dictation_;
  SpeechSamples unheard_;
  bool isHearing_ = false;
  bool hasStopped_ = false;
};
