/*
 * Builds the paths of shipped files from the program's folder, most likely place first, and leaves
 * it to callers to see which exists.
 */
#include "app/services/engine/platform_assets.h"

#include <QCoreApplication>
#include <QFile>

#include "core/files/files.h"
#include "core/waiting/worker.h"

PlatformAssets::PlatformAssets() : folder_(QCoreApplication::applicationDirPath()) {}

QString PlatformAssets::engineLibraryName() {
#ifdef Q_OS_WIN
  return QStringLiteral("orvoeditor.dll");
#else
  return QStringLiteral("liborvoeditor.so");
#endif
}

QStringList PlatformAssets::orvoEditorLibraryCandidates() const {
  return {folder_ + u'/' + engineLibraryName(), folder_ + "/data/" + engineLibraryName()};
}

QStringList PlatformAssets::vstPluginCandidates(const QString& bundle) const {
  return {folder_ + "/VST3/" + bundle, folder_ + "/data/VST3/" + bundle, packaged("assets/vst3/" + bundle)};
}

QStringList PlatformAssets::enhancementModelCandidates() const {
  return {packaged(QStringLiteral("assets/audio_enhancement/orvo-denoise.onnx"))};
}

QStringList PlatformAssets::musicDetectModelCandidates() const {
  return {packaged(QStringLiteral("assets/music_detect/orvo-music-detect.onnx"))};
}

QString PlatformAssets::packaged(const QString& key) const { return folder_ + "/data/packaged/" + key; }

// Both paths are worked out before the worker starts, so it needs nothing of this object. A file
// on disk wins over the built-in one, whose path is the key after ":/", Qt's prefix for resources.
Task<QByteArray> PlatformAssets::read(QString key) const {
  return onWorker([file = packaged(key), builtIn = QString(":/" + key)] {
    return readFile(QFile::exists(file) ? file : builtIn);
  });
}
