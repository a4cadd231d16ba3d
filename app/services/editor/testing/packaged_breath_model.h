#pragma once

#include <QCryptographicHash>

#include "core/files/files.h"

/// For tests: puts a model for breaths beside the program in this folder. The manifest asks for "the model".
inline void packageBreathModel(const QString& programFolder, const QByteArray& model = "the model") {
  const QString models = programFolder + "/data/packaged/assets/models/";
  const QByteArray digest = QCryptographicHash::hash("the model", QCryptographicHash::Sha256).toHex();
  writeFileAtomically(models + "breath/orvo-breath-detect.onnx", model);
  writeFileAtomically(models + "models.json",
                      R"({"breath":{"asset":"assets/models/breath/orvo-breath-detect.onnx","version":"1.0.0",
                          "inference_contract":"x","sha256":")" +
                          digest + "\"}}");
}
