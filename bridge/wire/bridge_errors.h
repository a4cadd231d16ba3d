// What can go wrong in a call of the engine.
#pragma once

#include <QString>
#include <exception>

/// A failure of the bridge itself: not opened, an answer that can't be read, a missing entry point.
class BridgeError : public std::exception {
 public:
  explicit BridgeError(QString message) : message(std::move(message)), text_(this->message.toUtf8()) {}
  const char* what() const noexcept override { return text_.constData(); }

  QString message;

 protected:
  BridgeError(QString message, const char* type)
      : message(std::move(message)), text_(QByteArray(type) + '(' + this->message.toUtf8() + ')') {}

 private:
  QByteArray text_;
};

/// The engine refused or failed an operation. `message` is its own text, fit to be shown.
class EngineException : public BridgeError {
 public:
  explicit EngineException(QString message) : BridgeError(std::move(message), "EngineException") {}
};

/// The engine broke down inside an operation. Not an `EngineException`: nobody expects it.
class EnginePanicException : public BridgeError {
 public:
  explicit EnginePanicException(QString message) : BridgeError(std::move(message), "EnginePanicException") {}
};

/// A handle was used after it had been disposed. Nothing was sent.
class DisposedHandleError : public BridgeError {
 public:
  DisposedHandleError()
      : BridgeError(QStringLiteral("The engine object was used after it had been disposed")) {}
};

/// Bytes that don't hold what they should: too few, text that isn't UTF-8, an unknown member of an
/// enumeration.
class WireError : public BridgeError {
 public:
  using BridgeError::BridgeError;
};
