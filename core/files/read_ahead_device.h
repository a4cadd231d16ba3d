#pragma once

#include <QFile>
#include <QIODevice>
#include <memory>

#include "core/waiting/task.h"

/// Shows a stretch of a file as if it were the whole file, and never waits for the disk: workers read ahead.
/// A read finds nothing until `readyRead` while they haven't come so far, and fails when the file has ended
/// early.
class ReadAheadDevice : public QIODevice {
 public:
  /// A negative length is the rest of the file. It isn't open when the file has no such stretch.
  ReadAheadDevice(const QString& path, qint64 offset, qint64 length);

  qint64 size() const override { return length_; }
  /// Closes the file as soon as no worker reads it. No more of it is read.
  void letGo() {
    hasFailed_ = true;
    file_.reset();
  }

 protected:
  qint64 readData(char* data, qint64 longest) override;
  qint64 writeData(const char*, qint64) override { return -1; }

 private:
  struct Piece {
    qint64 start = 0;
    QByteArray bytes;

    qint64 end() const { return start + bytes.size(); }
    bool holds(qint64 position) const { return position >= start && position < end(); }
  };
  Task<> fetch(qint64 start);

  std::shared_ptr<QFile> file_;  ///< Belongs to the worker while one reads.
  qint64 offset_ = 0;
  qint64 length_ = 0;
  Piece current_, next_;
  bool isFetching_ = false;
  bool hasFailed_ = false;
};
