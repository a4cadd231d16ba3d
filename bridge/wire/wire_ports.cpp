#include "bridge/wire/wire_ports.h"

#include <cstdlib>
#include <future>

#include "bridge/wire/wire_codec.h"

namespace {
quint8* resizeBytes(quint8* bytes, qint32, qint32 capacity) {
  return static_cast<quint8*>(std::realloc(bytes, std::max(capacity, 1)));
}

template <class... Values>
bool postReply(ChangeSink::Post post, qint64 channel, ReplyStatus status, const Values&... values) {
  WireBuffer buffer{.resize = resizeBytes};
  WireEncoder encoder(buffer);
  encoder.put(static_cast<quint8>(status));
  (encoder.put(values), ...);
  bool heard = post && post(channel, buffer.bytes, buffer.length);
  std::free(buffer.bytes);
  return heard;
}
}  // namespace

std::optional<QString> TokenProvider::askAndWait() const {
  auto answered = std::make_shared<std::promise<std::optional<QString>>>();
  ask([answered](std::optional<QString> token, const QString&) { answered->set_value(std::move(token)); });
  return answered->get_future().get();
}

bool ChangeSink::send(quint64 value) const { return postReply(post_, channel_, ReplyStatus::Result, value); }

void ChangeSink::fail(const QString& message) const {
  postReply(post_, channel_, ReplyStatus::Error, message);
}

void ChangeSink::close() const { postReply(post_, channel_, ReplyStatus::StreamClosed); }
