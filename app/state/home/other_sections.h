#pragma once

#include <QObject>
#include <QStringList>
#include <functional>
#include <memory>
#include <optional>

#include "core/waiting/task.h"

/// What Home asks of the list of people.
class PeopleSection {
 public:
  virtual ~PeopleSection() = default;

  virtual void clearSelection() = 0;
  /// Nothing happens when there is nobody.
  virtual void selectFirst() = 0;
};

/// What Home asks of the trash.
class TrashSection : public QObject {
  Q_OBJECT

 public:
  /// Recordings, people and multitrack preparations together.
  virtual int count() const = 0;
  virtual bool isEmptying() const = 0;
  /// Removes everything in it for good. An item that fails doesn't keep the others.
  virtual Task<> empty() = 0;
  /// The trash is shown now: selects its first item, or nothing.
  virtual void selectFirst() = 0;

 Q_SIGNALS:
  void changed();
};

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

/// The parts of the program to which Home leads, beside recordings and folders. Home shows nothing of one
/// that isn't given.
struct OtherSections {
  std::shared_ptr<PeopleSection> people = {};
  std::shared_ptr<TrashSection> trash = {};
  std::shared_ptr<MultitrackSection> multitrack = {};
};
