/*
 * Reads the manifest of the packaged models and checks a model file against it. Each manifest
 * entry passes modelFrom, which rejects malformed metadata, so one bad entry fails the whole read.
 * Verification looks the model up by id, hashes the file on a worker and compares digests. Both
 * verification and the telemetry setup put the model's metadata on crash reports through
 * tagReports.
 */
#include "app/services/engine/bundled_models.h"

#include <QCryptographicHash>
#include <QFile>
#include <QRegularExpression>
#include <algorithm>

#include "core/files/files.h"
#include "core/reports/crash_reporter.h"
#include "core/reports/logger.h"
#include "core/values/json.h"
#include "core/waiting/worker.h"

namespace {

bool matches(const QString& text, const char* pattern) {
  // Anchored, so the whole text must match: 64 hex digits inside a longer text are not enough.
  return QRegularExpression(QRegularExpression::anchoredPattern(QLatin1String(pattern)))
      .match(text)
      .hasMatch();
}

BundledModel modelFrom(const QString& id, const Json& json) {
  const BundledModel model{.id = id,
                           .asset = requiredString(json, "asset"),
                           .version = requiredString(json, "version"),
                           .sha256 = requiredString(json, "sha256"),
                           .inferenceContract = requiredString(json, "inference_contract")};
  // The digest must be lower case, because digestOf writes it so and the comparison is exact. A
  // version needs three numbers: "1.2.0" passes, "1.2" doesn't. Only a whole path part ".." is
  // refused, so "assets/a..b.onnx" passes and "assets/../b.onnx" doesn't.
  const bool valid =
      matches(model.sha256, "[0-9a-f]{64}") && matches(model.version, "[0-9]+\\.[0-9]+\\.[0-9]+") &&
      model.asset.startsWith(QLatin1String("assets/")) && model.asset.endsWith(QLatin1String(".onnx")) &&
      !model.asset.contains(u'\\') && !model.asset.split(u'/').contains(QLatin1String("..")) &&
      !model.inferenceContract.isEmpty();
  if (!valid) throw JsonError("Invalid bundled model metadata: " + id.toStdString());
  return model;
}

QString digestOf(const QString& path) {
  QFile file(path);
  QCryptographicHash hash(QCryptographicHash::Sha256);
  // addData reads the file to its end and returns false when reading fails. The path is cut out of
  // the message, which goes into logs and reports.
  if (!file.open(QIODevice::ReadOnly) || !hash.addData(&file))
    throw FileError("the model can't be read: " + file.errorString().remove(path).toStdString());
  return QString::fromLatin1(hash.result().toHex());
}

void tagReports(const BundledModel& model) {
  // The tag names hold the model's id, for example "model.denoise.version", so the models don't
  // overwrite each other's tags.
  for (const auto& [name, value] : model.context())
    CrashReporter::instance().setTag(QStringLiteral("model.%1.%2").arg(model.id, name), value);
}

}  // namespace

std::map<QString, QString> BundledModel::context() const {
  return {{QStringLiteral("version"), version},
          {QStringLiteral("sha256"), sha256},
          {QStringLiteral("asset"), asset},
          {QStringLiteral("inference_contract"), inferenceContract}};
}

Task<QList<BundledModel>> readBundledModels(PlatformAssets assets) {
  const Json manifest = parseJson(co_await assets.read(QStringLiteral("assets/models/models.json")));
  // The ids are the keys of the manifest, so a list or a plain value can't be read.
  if (!manifest.is_object()) throw JsonError("The manifest of the models is no object");
  QList<BundledModel> models;
  for (const auto& [id, json] : manifest.items()) models.append(modelFrom(QString::fromStdString(id), json));
  co_return models;
}

Task<> verifyBundledModel(QString id, QString file, PlatformAssets assets) {
  const QList<BundledModel> models = co_await readBundledModels(assets);
  const auto model = std::ranges::find(models, id, &BundledModel::id);
  if (model == models.end()) throw JsonError("Unknown bundled model: " + id.toStdString());
  CrashReporter& reporter = CrashReporter::instance();
  reporter.addBreadcrumb(QStringLiteral("model.load: Verifying bundled %1 model before native load").arg(id));
  try {
    // Hashing reads the whole file, so it runs on a worker; the closure holds its own copy of the
    // path.
    const QString digest = co_await onWorker([file] { return digestOf(file); });
    if (digest != model->sha256)
      throw std::runtime_error(QStringLiteral("Bundled model %1 checksum mismatch: expected %2, got %3")
                                   .arg(id, model->sha256, digest)
                                   .toStdString());
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Bundled model %1 %2 verification failed").arg(id, model->version),
                     error);
    // These tags hold what the manifest expects; the digest that was found is only in the
    // exception's message.
    CrashEvent details{.tags = {{QStringLiteral("model.id"), id}}};
    for (const auto& [name, value] : model->context())
      details.tags[QStringLiteral("model.%1.%2").arg(id, name)] = value;
    reporter.captureException(error, details);
    // Logged and reported here, but still thrown on, so that the caller doesn't go on to load the
    // model.
    throw;
  }
  // Reached only when the digests are equal; a failed check never sets the "verified" tag.
  tagReports(*model);
  reporter.setTag(QStringLiteral("model.%1.verified").arg(id), QStringLiteral("true"));
}

Task<> configureBundledModelTelemetry(PlatformAssets assets) {
  for (const BundledModel& model : co_await readBundledModels(assets)) tagReports(model);
}
