#pragma once

#include <QHash>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>

#include "core/task.h"

struct SecureStorageError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// Keeps secrets under short names. Failures are SecureStorageErrors.
class SecureStorage {
 public:
  virtual ~SecureStorage() = default;
  virtual Task<std::optional<QByteArray>> read(QString key) = 0;
  virtual Task<> write(QString key, QByteArray value) = 0;
  /// Fine when there is none.
  virtual Task<> remove(QString key) = 0;
};

/// Forgotten with the process.
class MemoryStorage : public SecureStorage {
 public:
  Task<std::optional<QByteArray>> read(QString key) override;
  Task<> write(QString key, QByteArray value) override;
  Task<> remove(QString key) override;

 private:
  QHash<QString, QByteArray> values_;
};

/// The operating system's own store. Where there is none, secrets stay in memory: they are never written in
/// the clear. `unavailable` is told so once.
class SystemStorage : public SecureStorage {
 public:
  SystemStorage(QString service, std::function<void()> unavailable);

  Task<std::optional<QByteArray>> read(QString key) override;
  Task<> write(QString key, QByteArray value) override;
  Task<> remove(QString key) override;

 private:
  void giveUp();

  const QString service_;
  std::function<void()> unavailable_;
  std::unique_ptr<MemoryStorage> memory_;
};

/// Spreads long values over several entries, for a store whose entries hold only `most` bytes. A write that
/// breaks off leaves the old value.
class SplittingStorage : public SecureStorage {
 public:
  SplittingStorage(std::unique_ptr<SecureStorage> below, int most) : below_(std::move(below)), most_(most) {}

  Task<std::optional<QByteArray>> read(QString key) override;
  Task<> write(QString key, QByteArray value) override;
  Task<> remove(QString key) override;

 private:
  std::unique_ptr<SecureStorage> below_;
  const int most_;
};
