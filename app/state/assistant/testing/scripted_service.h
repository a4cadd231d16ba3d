#pragma once

#include <QUrlQuery>
#include <algorithm>

#include "app/state/assistant/connection/assistant_wire.h"
#include "core/values/json.h"

/// The assistant's service as a test plays it: it says what the test says, and notes what it hears.
class ScriptedService {
 public:
  bool isReachable = true;
  bool failsToHear = false;  ///< Sending to it throws.
  QList<Json> heard;
  QUrl address;  ///< Of the newest connection.
  QString token;
  int connections = 0;

  OpenAssistantWire wire() {
    return [this](const QUrl& to, const QString& by, AssistantWire::Events events) {
      address = to;
      token = by;
      ++connections;
      events_ = events;
      auto end = std::make_unique<End>(*this);
      end_ = end.get();
      QMetaObject::invokeMethod(
          &loop_,
          [this, events, wanted = end_, isReachable = isReachable] {
            if (end_ != wanted) return;
            isReachable ? events.opened() : events.ended("refused");
          },
          Qt::QueuedConnection);
      return end;
    };
  }
  bool isConnected() const { return end_ != nullptr; }

  void say(const Json& frame) { sayRaw(toJsonText(frame)); }
  void sayRaw(const QByteArray& frame) {
    if (end_) AssistantWire::Events(events_).received(frame);
  }
  /// The connection breaks.
  void drop() {
    if (end_) AssistantWire::Events(events_).ended("lost");
  }
  /// What it heard of this type, oldest first.
  QList<Json> heardOf(const char* type) const {
    QList<Json> those;
    std::ranges::copy_if(heard, std::back_inserter(those),
                         [&](const Json& frame) { return frame["type"] == type; });
    return those;
  }

 private:
  struct End : AssistantWire {
    explicit End(ScriptedService& service) : service(service) {}
    ~End() override {
      if (service.end_ == this) service.end_ = nullptr;
    }
    void send(const QByteArray& text) override {
      if (service.failsToHear) throw std::runtime_error("the line is dead");
      service.heard += parseJson(text);
    }
    ScriptedService& service;
  };

  QObject loop_;
  AssistantWire::Events events_;
  End* end_ = nullptr;
};
