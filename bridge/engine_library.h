// The engine library as an opened file.
#pragma once

#include <QString>
#include <functional>

/// Finds the engine's entry points by name. Copies are the same library; it stays loaded until the process
/// ends.
class EngineLibrary {
 public:
  /// Loads the library at `path`. Throws `BridgeError` with the system's reason.
  static EngineLibrary open(const QString& path);
  /// The engine that is linked into this program, for tests that fill in operations of their own
  /// (bridge/dispatch/engine_dispatch.h).
  static EngineLibrary linked();

  /// Throws `BridgeError` when the library has no such entry point.
  void* find(const char* name) const;

 private:
  using Lookup = std::function<void*(const char* name, QString& reason)>;
  EngineLibrary(QString origin, Lookup lookup) : origin_(std::move(origin)), lookup_(std::move(lookup)) {}

  QString origin_;
  Lookup lookup_;
};
