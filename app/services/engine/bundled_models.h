#pragma once

#include <map>

#include "app/services/engine/platform_assets.h"

/// A model file that ships with the program: "denoise", "music" or "breath".
struct BundledModel {
  QString id;
  QString asset;  ///< The key of its file among the packaged ones.
  QString version;
  QString sha256;
  QString inferenceContract;  ///< What the engine expects to put in and to get out.

  /// What reports say about it.
  std::map<QString, QString> context() const;
  bool operator==(const BundledModel&) const = default;
};

/// Every model of the manifest, in its order. Throws when the manifest is missing or wrong.
Task<QList<BundledModel>> readBundledModels(PlatformAssets assets = PlatformAssets());
/// Fails unless the file is exactly the model of the manifest. No path reaches the engine before.
Task<> verifyBundledModel(QString id, QString file, PlatformAssets assets = PlatformAssets());
/// Lets all reports say which models are in use. At start, before the engine starts.
Task<> configureBundledModelTelemetry(PlatformAssets assets = PlatformAssets());
