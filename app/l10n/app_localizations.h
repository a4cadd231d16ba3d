/*
 * Words the sentences that hold a name, a count, a size or a time, so that QML and C++ say the
 * same thing. QML calls them on the singleton, while C++ calls the static functions directly, as
 * ImportFormats does. The class has no fields, so no call has to come before another. Functions
 * without Q_INVOKABLE can be reached from C++ only. QML looks the others up by name, so renaming
 * one means changing the screens that use it too.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QDateTime>
#include <QObject>

/// The texts of the application's screens that are built from values. Plain texts stand where they are shown.
class AppLocalizations : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  // ---- Editor and transcript
  Q_INVOKABLE static QString editorDeleteCompositionDescription(const QString& name);
  Q_INVOKABLE static QString assistantEditsCount(int count);
  Q_INVOKABLE static QString shortenPausesSaves(const QString& duration);
  Q_INVOKABLE static QString shortenPausesMinutes(int minutes, int seconds);
  // Takes the seconds as text, where shortenPausesMinutes takes whole numbers, so the caller
  // decides how a fraction is written.
  Q_INVOKABLE static QString shortenPausesSeconds(const QString& seconds);
  Q_INVOKABLE static QString shortenPausesFound(int count);
  Q_INVOKABLE static QString shortenPausesTry(const QString& duration);
  Q_INVOKABLE static QString shortenPausesNoneLonger(const QString& duration);
  // The name may be in a script read from the right. The sentence must still count as left to
  // right, or its parts would be shown in the wrong order.
  Q_INVOKABLE static QString importedAudioDeleteDescription(const QString& name);

  // ---- Library, deletion and trash
  Q_INVOKABLE static QString folderDeleteConfirmDescription(const QString& name);
  Q_INVOKABLE static QString folderBulkDeleteConfirmDescription(int count);
  Q_INVOKABLE static QString folderBulkDeleteTitle(int count);
  Q_INVOKABLE static QString contactBulkDeleteDescription(int count);
  // The noun follows the count: 1 gives "Delete 1 Person".
  Q_INVOKABLE static QString contactBulkDeleteTitle(int count);
  Q_INVOKABLE static QString contactDeletePermanentlyDescription(const QString& name);
  Q_INVOKABLE static QString podcastBulkDeleteDescription(int count);
  // Zero takes the plural, as in "Delete 0 Recordings".
  Q_INVOKABLE static QString podcastBulkDeleteTitle(int count);
  Q_INVOKABLE static QString trashBulkDeletePermanentlyDescription(int count);
  Q_INVOKABLE static QString trashEmptyConfirmDescription(int count);

  // ---- Local audio, storage and transfers. `device` is the word for this computer
  Q_INVOKABLE static QString localAudioDownloadingFile(int index, int total);
  // Both arguments are plain integers, so the compiler doesn't notice when they are swapped: the
  // index comes first.
  Q_INVOKABLE static QString localAudioPreparingFile(int index, int total);
  Q_INVOKABLE static QString localAudioDownloadingDescription(const QString& device);
  Q_INVOKABLE static QString localAudioPreparingDescription(const QString& device);
  Q_INVOKABLE static QString outOfSpace();
  // Not invokable, so QML can't call it.
  static QString openingAfterExport();
  Q_INVOKABLE static QString podcastPreviewTitle(const QString& device);
  Q_INVOKABLE static QString projectAudioMissingTitle(const QString& device);
  Q_INVOKABLE static QString transferSpeed(const QString& speed);
  Q_INVOKABLE static QString statusWithTimeLeft(const QString& status, const QString& timeLeft);
  Q_INVOKABLE static QString timeLeftHours(int hours, int minutes);
  Q_INVOKABLE static QString timeLeftWholeHours(int hours);
  Q_INVOKABLE static QString timeLeftMinutes(int minutes);
  Q_INVOKABLE static QString storagePodcastCount(int count);
  Q_INVOKABLE static QString storageAppUsage(const QString& size);
  Q_INVOKABLE static QString storageTotalOnDevice(const QString& total, const QString& device);
  Q_INVOKABLE static QString storageFreeBytes(const QString& size);
  // The title is the user's own text and may look like a placeholder: a title of "%1" has to
  // appear as it is, not be replaced by another argument. All three arguments have the same type,
  // so their order matters.
  Q_INVOKABLE static QString storageRemoveCopyDescription(const QString& size, const QString& device,
                                                          const QString& title);
  Q_INVOKABLE static QString storageRemoveAllDescription(const QString& size, const QString& device,
                                                         int count);

  // ---- Import, language, audio output and version
  Q_INVOKABLE static QString importUnsupportedFileType(const QString& audioTypes, const QString& videoTypes);
  Q_INVOKABLE static QString importAudioError(const QString& error);
  // Expects the types already joined, for example "MP3, WAV, M4A" from ImportFormats.
  Q_INVOKABLE static QString importDropZoneDescription(const QString& types);
  Q_INVOKABLE static QString importStepFailedTitle(const QString& step);
  Q_INVOKABLE static QString importStepOfTotal(int step, int total);
  Q_INVOKABLE static QString languageNoticeTitle(const QString& language);
  Q_INVOKABLE static QString languageNoticePartialTitle(const QString& language);
  Q_INVOKABLE static QString languageNoticePartialDescription(const QString& language);
  /// In English, by its code. Unknown ones are "another language".
  Q_INVOKABLE static QString languageName(const QString& code);
  Q_INVOKABLE static QString audioPinnedDeviceMissing(const QString& device);
  Q_INVOKABLE static QString audioDeviceDisconnectedLabel(const QString& device);
  Q_INVOKABLE static QString audioPlayingThrough(const QString& device);
  Q_INVOKABLE static QString profileVersionLabel(const QString& version);
  Q_INVOKABLE static QString whatsNewVersion(const QString& version);

  // ---- Deleted items

  /// "This contact was deleted yesterday and will be permanently removed in 29 days." `deletedAt` is as the
  /// database stores it.
  Q_INVOKABLE static QString deletedBannerMessage(const QString& deletedAt, const QString& kind) {
    // Reads the clock once for each call, in UTC. A text already on screen doesn't change by
    // itself when the day does.
    return deletedBannerMessage(deletedAt, kind, QDateTime::currentDateTimeUtc());
  }
  // Takes the time as an argument, so that tests can fix it. At 10:00 UTC on 31 March, something
  // deleted on 2 March at 10:00 went 29 days ago and has 1 day left. After 30 days the text says
  // "soon", and an empty `deletedAt` gives a sentence without any days.
  static QString deletedBannerMessage(const QString& deletedAt, const QString& kind, const QDateTime& now);
};
