/*
 * Scans recordings for breaths and passes presets and treatments between the app and the engine. A
 * scan first needs the packaged model as a file: installModel() reads it, stores it under a name
 * made from its hash and verifies the stored file before its path reaches the engine. The other
 * calls go straight to the handle they are given and translate levels, lists and empty ids on the
 * way.
 */
#include "app/services/editor/editor_breath_service.h"

#include <QCryptographicHash>
#include <QFile>

#include "app/services/engine/bundled_models.h"
#include "app/services/storage/app_paths.h"
#include "bridge/wire/bridge_errors.h"
#include "core/files/files.h"
#include "core/waiting/worker.h"

namespace {

Task<QList<BreathOccurrence>> breathsFrom(Task<WireList<ApiBreathOccurrence>> answer) {
  const WireList<ApiBreathOccurrence> found = co_await answer;
  co_return QList<BreathOccurrence>(found.begin(), found.end());
}

/// As the engine calls it.
QString nameOf(BreathReductionLevel level) { return memberName(level).toLower(); }

BreathReductionLevel levelNamed(const QString& name) {
  // Compares in the engine's spelling, so "strong" finds Strong. A name that fits no level counts
  // as Off.
  for (qint32 index = 0; index < memberCount(memberNames(BreathReductionLevel())); ++index)
    if (nameOf(BreathReductionLevel(index)) == name) return BreathReductionLevel(index);
  return BreathReductionLevel::Off;
}

QString install(const QByteArray& model, const QString& folder) {
  const QByteArray digest = QCryptographicHash::hash(model, QCryptographicHash::Sha256).toHex();
  // The hash in the name gives each version of the model its own file.
  const QString target = folder + "/orvo-breath-detect-" + QString::fromLatin1(digest) + ".onnx";
  // The content is compared too, because a file of the right name may be damaged. Writing
  // atomically keeps a half-written model from appearing under that name.
  if (!QFile::exists(target) || readFile(target) != model) writeFileAtomically(target, model);
  return target;
}

}  // namespace

Task<QList<BreathOccurrence>> EditorBreathService::scan(OpenEditor editor,
                                                        std::function<void(quint64)> started) {
  // Taken before the wait, so the scan carries the number that held when it was asked for.
  const quint64 generation = editor().getBreathScanGeneration();
  // Scans that come at the same time share one installation. A success is kept; after a failure
  // the next scan tries again.
  const QString model = co_await installation_.run([this] { return installModel(); });
  // Asked again, since the project may have been closed during the installation. If this throws,
  // `started` is not called.
  const OrvoEditorHandle engine = editor();
  started(generation);
  co_return co_await breathsFrom(engine.scanBreaths(model, generation));
}

Task<QString> EditorBreathService::installModel() {
  const PlatformAssets assets = assets_;  // The installation may outlive the service.
  const QByteArray model =
      co_await assets.read(QStringLiteral("assets/models/breath/orvo-breath-detect.onnx"));
  // The folder is worked out here, before the worker starts; reading, hashing and writing happen
  // over there.
  const QString target = co_await onWorker(
      [model, folder = AppPaths::environmentRoot() + "/models/breath"] { return install(model, folder); });
  // Checks the installed file, not the packaged bytes, and a failure here keeps its path from the
  // engine.
  co_await verifyBundledModel(QStringLiteral("breath"), target, assets);
  co_return target;
}

Task<QList<BreathOccurrence>> EditorBreathService::getBreaths(OrvoEditorHandle editor) {
  return breathsFrom(editor.getBreaths());
}

Task<QList<BreathOccurrence>> EditorBreathService::getRemovedBreaths(OrvoEditorHandle editor) {
  return breathsFrom(editor.getRemovedBreaths());
}

Task<BreathPreset> EditorBreathService::getPreset(OrvoEditorHandle editor) {
  const ApiBreathPreset preset = co_await editor.getBreathPreset();
  co_return BreathPreset{levelNamed(preset.level), preset.gainDb, preset.minConfidence};
}

Task<CommittedEdit> EditorBreathService::setReduction(OrvoEditorHandle editor, BreathReductionLevel level,
                                                      quint64 activeCommitId) {
  return editor.setBreathReduction(nameOf(level), activeCommitId);
}

Task<CommittedEdit> EditorBreathService::treat(OrvoEditorHandle editor, BreathOccurrence breath,
                                               QString action, quint64 activeCommitId) {
  // A breath without an event id is sent with none, not with an empty one.
  const auto event = breath.eventId.isEmpty() ? std::nullopt : std::optional(breath.eventId);
  return editor.treatBreath(breath.stateIndex, breath.unitId, action, event, activeCommitId);
}

QString EditorBreathService::errorMessage(const std::exception& error) {
  const auto* refusal = dynamic_cast<const EngineException*>(&error);
  return refusal ? refusal->message : QString::fromUtf8(error.what());
}
