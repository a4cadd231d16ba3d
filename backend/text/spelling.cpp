/*
 * Looks words up in one Hunspell dictionary, which is loaded at the first question and kept.
 */
#include "backend/text/spelling.h"

#include <QFile>
#include <QStandardPaths>
#include <hunspell/hunspell.hxx>
#include <mutex>

namespace {

/// Without its files it has no words.
Hunspell& dictionary() {
  const auto file = [](const char* name) {
    return QFile::encodeName(
        QStandardPaths::locate(QStandardPaths::GenericDataLocation, QLatin1String(name)));
  };
  static Hunspell dictionary(file("hunspell/en_US.aff"), file("hunspell/en_US.dic"));
  return dictionary;
}

}  // namespace

bool Spelling::isWord(const QString& word) {
  static std::mutex mutex;
  // Covers the loading and the lookup. `isName` must not hold it, since it calls `isWord`, and the
  // mutex isn't recursive.
  const std::lock_guard lock(mutex);
  return dictionary().spell(word.toStdString());
}

bool Spelling::isName(const QString& word) {
  return !word.isEmpty() && !isWord(word) && isWord(word.front().toUpper() + word.sliced(1));
}
