#include "core/files/read_ahead_device.h"

#include <QPointer>
#include <algorithm>

#include "core/waiting/worker.h"

namespace {
constexpr qint64 kPiece = 512 * 1024;
}

ReadAheadDevice::ReadAheadDevice(const QString& path, qint64 offset, qint64 length)
    : file_(std::make_shared<QFile>(path)), offset_(offset) {
  if (!file_->open(QIODevice::ReadOnly | QIODevice::Unbuffered)) return;
  const qint64 rest = file_->size() - offset_;
  length_ = length < 0 ? rest : length;
  if (offset_ >= 0 && length_ >= 0 && length_ <= rest) open(QIODevice::ReadOnly | QIODevice::Unbuffered);
}

qint64 ReadAheadDevice::readData(char* data, qint64 longest) {
  const qint64 position = pos();
  if (position >= length_) return 0;
  if (next_.holds(position)) current_ = std::exchange(next_, {});
  if (!current_.holds(position)) {
    fetch(position);
    return hasFailed_ ? -1 : 0;
  }
  if (!next_.holds(current_.end())) fetch(current_.end());
  const qint64 count = std::min(longest, current_.end() - position);
  std::copy_n(current_.bytes.constData() + (position - current_.start), count, data);
  return count;
}

Task<> ReadAheadDevice::fetch(qint64 start) {
  if (isFetching_ || hasFailed_ || start >= length_) co_return;
  const QPointer<ReadAheadDevice> self(this);
  isFetching_ = true;
  const QByteArray bytes =
      co_await onWorker([file = file_, at = offset_ + start, count = std::min(kPiece, length_ - start)] {
        return file->seek(at) ? file->read(count) : QByteArray();
      });
  if (!self) co_return;
  isFetching_ = false;
  hasFailed_ |= bytes.isEmpty();
  next_ = {start, bytes};
  Q_EMIT readyRead();
}
