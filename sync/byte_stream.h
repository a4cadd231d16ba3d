#pragma once

#include <QByteArray>

#include "core/waiting/task.h"

/// A file's content, piece by piece, so that no file is ever held in memory. Destroying it abandons the rest.
class ByteStream {
 public:
  virtual ~ByteStream() = default;
  /// The next piece; an empty one is the end. Throws what broke the stream.
  virtual Task<QByteArray> next() = 0;
};
