#include "app/attachments/multitrack/preparation_files.h"

#include <QDir>
#include <QRegularExpression>
#include <algorithm>

namespace {

/// The source whose cache this is, or an empty text.
QString sourceOfCache(const QString& name) {
  static const QRegularExpression cache(QStringLiteral(
      R"(^([0-9a-f-]{36})\.(?:working\.)?dereverb_\d\.cache\.wav(?:\.json|\.tmp|\.part-\d+-\d+)?$)"));
  return cache.match(name).captured(1);
}

bool isOurs(const QString& name) {
  static const QRegularExpression ours(QStringLiteral(
      R"(^[0-9a-f-]{36}\.(?:bin|wav|rf64|mp3|m4a|aac|flac|ogg|working\.wav|[0-9a-f-]{36}\.mix\.wav)$)"));
  return ours.match(name).hasMatch();
}

bool isMix(const QString& name) { return name.contains(QLatin1String(".mix.wav")); }

QStringList filesIn(const QString& folder, const std::function<bool(const QString&)>& isMeant) {
  QStringList names = QDir(folder).entryList(QDir::Files | QDir::Hidden, QDir::Unsorted);
  names.removeIf([&](const QString& name) { return !isMeant(name); });
  return names;
}

QSet<QString> idsOf(const QList<PreparationSource>& sources) {
  QSet<QString> ids;
  for (const PreparationSource& source : sources) ids.insert(source.id);
  return ids;
}

}  // namespace

QString nameOf(const PreparationFile& file) { return file.id + QStringLiteral(".bin"); }
QString nameOf(const PreparationSource& source) { return source.id + u'.' + source.ext; }
QString workingCopyOf(const PreparationSource& source) { return source.id + QStringLiteral(".working.wav"); }

QSet<QString> namesOf(const MultitrackPreparation& preparation) {
  QSet<QString> names;
  for (const PreparationFile& file : preparation.files()) names.insert(nameOf(file));
  for (const PreparationSource& source : preparation.sources)
    names << nameOf(source) << workingCopyOf(source);
  return names;
}

QStringList reverbCachesIn(const QString& folder, const QList<PreparationSource>& sources) {
  return filesIn(folder,
                 [ids = idsOf(sources)](const QString& name) { return ids.contains(sourceOfCache(name)); });
}

QStringList mixesIn(const QString& folder, const QString& preparationId) {
  return filesIn(folder,
                 [&](const QString& name) { return name.startsWith(preparationId + u'.') && isMix(name); });
}

QStringList unusedIn(const QString& folder, const QList<MultitrackPreparation>& preparations,
                     const QStringList& mixesInUse) {
  QSet<QString> used, sources;
  for (const MultitrackPreparation& preparation : preparations) {
    used += namesOf(preparation);
    sources += idsOf(preparation.sources);
  }
  return filesIn(folder, [&](const QString& name) {
    if (const QString source = sourceOfCache(name); !source.isEmpty()) return !sources.contains(source);
    return isOurs(name) && !used.contains(name) && !mixesInUse.contains(name);
  });
}

bool areWhole(const QString& folder, const QList<PreparationFile>& files) {
  return std::ranges::all_of(files, [&](const PreparationFile& file) {
    const QFileInfo stored(folder + u'/' + nameOf(file));
    return stored.isFile() && stored.size() == file.bytes;
  });
}
