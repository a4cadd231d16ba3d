#pragma once

#include <QUrl>
#include <functional>
#include <memory>

/// A web socket to the assistant's service. Closed at the latest when this is gone.
class AssistantWire {
 public:
  /// Called on the user-interface thread, never after the wire is gone. It may be let go within each.
  struct Events {
    std::function<void()> opened;
    std::function<void(const QByteArray& frame)> received;
    /// It couldn't be opened, or it broke. Nothing comes any more.
    std::function<void(const QString& reason)> ended;
  };
  virtual ~AssistantWire() = default;
  /// Throws when the text can't be sent.
  virtual void send(const QByteArray& text) = 0;
};

/// Begins to open one.
using OpenAssistantWire =
    std::function<std::unique_ptr<AssistantWire>(QUrl address, QString token, AssistantWire::Events events)>;

/// Over the network. A frame of more than 4 MB closes it.
std::unique_ptr<AssistantWire> openAssistantWire(QUrl address, QString token, AssistantWire::Events events);
