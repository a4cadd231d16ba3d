#pragma once

#include <QHash>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>

#include "core/waiting/task.h"

struct SecureStorageError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

struct SecretStoreUnavailable : SecureStorageError {
  using SecureStorageError::SecureStorageError;
};
struct NoSecretStore : SecretStoreUnavailable {
  NoSecretStore() : SecretStoreUnavailable("this computer has no secret store") {}
};
struct SecretStoreLocked : SecretStoreUnavailable {
  SecretStoreLocked() : SecretStoreUnavailable("the secret store is locked") {}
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

/// The operating system's own store. Throws NoSecretStore where there is none, and SecretStoreLocked when its
/// user doesn't unlock it.
class SystemStorage : public SecureStorage {
 public:
  explicit SystemStorage(QString service) : service_(std::move(service)) {}

  Task<std::optional<QByteArray>> read(QString key) override;
  Task<> write(QString key, QByteArray value) override;
  Task<> remove(QString key) override;

 private:
  const QString service_;
};

/// Keeps secrets in memory from the moment that the store below is missing or stays locked: they are never
/// written in the clear, and nobody is asked twice to unlock it. `unavailable` is told so once.
class FallbackStorage : public SecureStorage {
 public:
  FallbackStorage(std::unique_ptr<SecureStorage> below, std::function<void()> unavailable)
      : below_(std::move(below)), unavailable_(std::move(unavailable)) {}

  Task<std::optional<QByteArray>> read(QString key) override;
  Task<> write(QString key, QByteArray value) override;
  /// Always asks the store below as well, and fails when that stays locked: it may hold an earlier secret.
  Task<> remove(QString key) override;

 private:
  void fallBack();

  std::unique_ptr<SecureStorage> below_;
  std::function<void()> unavailable_;
  bool hasFallenBack_ = false;
  MemoryStorage memory_;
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
