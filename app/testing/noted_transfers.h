/*
 * Writes the order of starts, stops, closes and wipe steps into a list that the test owns and that
 * must outlive this object.
 */
#pragma once

#include <QStringList>

#include "app/attachments/account_transfers.h"

/// Transfers of an account that only note what they are asked, and fail where the test says so.
struct NotedTransfers : AccountTransfers {
  explicit NotedTransfers(QStringList& log) : log(log) {}
  QStringList& log;
  // Static, so they reach transfers made later, and stay set from one test to the next until
  // somebody resets them.
  static inline std::exception_ptr startFailure, wipeRefusal;
  static inline std::optional<SharedResult<>> wipeHold;  ///< What a wipe waits for.

  // The note is written before the failure is thrown, so a refused step is in the log too.
  Task<> noted(QString what, std::exception_ptr failure = {}) {
    log << what;
    if (failure) std::rethrow_exception(failure);
    co_return;
  }
  Task<> start() override { return noted("start", startFailure); }
  Task<> stop() override { return noted("stop"); }
  void cancelTransfers() override {}
  Task<> close() override { return noted("close"); }
  Task<> ensureSafeToWipe() override { return noted("safe?", wipeRefusal); }
  Task<> beforeWipe() override {
    log << "before wipe";
    // The copy keeps the result alive while this waits, even if the test resets wipeHold
    // meanwhile.
    if (const auto hold = wipeHold) co_await *hold;
  }
  void forgetLocalState() override {}
  std::shared_ptr<PodcastAttachmentQueue> podcastQueue() const override { return {}; }
  std::shared_ptr<ContactAvatarAttachmentQueue> avatarQueue() const override { return {}; }
  std::shared_ptr<MultitrackAttachmentQueue> multitrackQueue() const override { return {}; }
  std::shared_ptr<RecordingAttachmentSyncService> recordingSync() const override { return {}; }
};
