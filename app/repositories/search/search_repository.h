#pragma once

#include <atomic>
#include <memory>

#include "app/models/contact.h"
#include "app/models/folder.h"
#include "app/models/recording.h"
#include "sync/database.h"

/// A recording that was found.
struct RecordingSearchResult {
  Recording recording;  ///< As in lists: without transcript and metadata.
  /// Where it was found, if not in the title. What matches stands between "【" and "】".
  std::optional<QString> snippet;
  bool matchedTitle = false;

  bool operator==(const RecordingSearchResult&) const = default;
};

/// Finds the owner's recordings, people and folders that aren't in the trash, at most 50 of each. What is
/// searched for is text: every word of three letters or more has to occur, in any case.
class SearchRepository {
 public:
  /// Set once nobody waits for the answer any more: the search ends early then.
  using Overtaken = std::shared_ptr<std::atomic<bool>>;

  explicit SearchRepository(std::shared_ptr<Database> database) : database_(std::move(database)) {}

  /// The four newest.
  Task<QList<Recording>> getRecentRecordings(QString ownerId) const;
  /// The best first. With fewer than three letters only titles are searched.
  Task<QList<RecordingSearchResult>> searchRecordings(QString ownerId, QString query,
                                                      Overtaken overtaken = {}) const;
  /// Lets a recording be found by what its text says by now, too, not only by what was heard. `text` is
  /// written as the back end writes it: "[voice]: words", a paragraph in each line.
  Task<> noteText(QString recordingId, QString text) const;
  /// By name, address and job title.
  Task<QList<Contact>> searchContacts(QString ownerId, QString query) const;
  Task<QList<Folder>> searchFolders(QString ownerId, QString query) const;

 private:
  std::shared_ptr<Database> database_;
};
