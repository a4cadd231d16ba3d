/*
 * Reads the engine's answers and wakes whoever waits for them. `openReply` takes the status byte
 * and either leaves the decoder at the result or throws; a pending reply keeps that outcome and
 * passes it to the main thread.
 */
#include "bridge/calls/reply.h"

namespace {

/// An error to a call that has none. Users are told the engine's own words, where the bytes hold any; a log
/// shows all there is.
class UnexpectedError : public BridgeError {
 public:
  UnexpectedError(const QByteArray& reply, WireDecoder& decoder)
      : BridgeError(reasonFrom(decoder)),
        text_("The engine answered with an error to a call that has none (" + message.toUtf8() +
              "): " + reply.toHex(' ')) {}
  const char* what() const noexcept override { return text_.constData(); }

 private:
  // Static, since it runs before the base class exists. The base then holds the reason when
  // `text_` is put together.
  static QString reasonFrom(WireDecoder& decoder) {
    try {
      return decoder.get<QString>();
    } catch (const WireError&) {
      return QStringLiteral("The engine gave no reason");
    }
  }

  QByteArray text_;
};

}  // namespace

WireDecoder openReply(const quint8* bytes, qint32 length, OperationError error, WireSide* side) {
  WireDecoder decoder(bytes, length, side);
  auto status = decoder.get<quint8>();
  switch (ReplyStatus(status)) {
    case ReplyStatus::Result:
      return decoder;
    case ReplyStatus::Error:
      if (error == OperationError::CanFail) throw EngineException(decoder.get<QString>());
      throw UnexpectedError(QByteArrayView(bytes, length).toByteArray(), decoder);
    case ReplyStatus::StreamClosed:
      throw BridgeError(QStringLiteral("The engine closed a stream in place of an answer"));
    case ReplyStatus::Panic:
      throw EnginePanicException(decoder.get<QString>());
  }
  // A status outside the enum matches no case and ends up here, 4 for example.
  throw BridgeError(QStringLiteral("Unsupported message (action=%1)").arg(status));
}

void PendingReplyBase::receive(const quint8* bytes, qint32 length) {
  try {
    WireDecoder decoder = openReply(bytes, length, error_, side_);
    read(decoder);
  } catch (...) {
    failure_ = std::current_exception();
  }
  // Result and failure are stored before this is posted, and `finished_` changes only afterwards.
  // The captured pointer keeps the reply alive until then.
  engine_channels::onMainThread([self = shared_from_this()] {
    self->finished_ = true;
    if (self->waiting_) self->waiting_.resume();
  });
}

void PendingReplyBase::fail(std::exception_ptr failure) {
  // Nothing is resumed, as `call` gets here before it starts to wait.
  failure_ = failure;
  finished_ = true;
}
