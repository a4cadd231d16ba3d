#pragma once

#include <QStringList>
#include <functional>
#include <memory>
#include <optional>

#include "core/waiting/task.h"

/// What Home asks of the preparation of recordings with one file for each microphone.
class MultitrackSection {
 public:
  virtual ~MultitrackSection() = default;

  /// It works or saves, and takes no files meanwhile.
  virtual bool isBusy() const = 0;
  virtual void pause() = 0;
  /// Why these files can't be the tracks of one preparation. Nothing when they can.
  virtual std::optional<QString> refusalOf(const QStringList& paths) const = 0;
  /// Makes a preparation of the files and selects it. Gives the text of a failure, if there was one.
  virtual Task<std::optional<QString>> importFiles(QStringList paths, std::function<bool()> isCancelled) = 0;
  virtual void cancelImport() = 0;
};
