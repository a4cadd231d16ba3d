/*
 * Builds the English sentences that need a value put in, such as a name, a count, a size or a
 * date. Small helpers at the top choose between singular and plural and hold the sentences shared
 * by several confirmations, so the deletion texts stay alike. The methods keep no state apart from
 * the constant table in languageName. Sizes and speeds arrive as finished text, while
 * deletedBannerMessage works out its days itself.
 */
#include "app/l10n/app_localizations.h"

#include <QHash>

#include "app/l10n/out_of_space.h"
#include "core/values/in_quotes.h"
#include "core/values/time_format_utils.h"

namespace {

// Zero takes the plural form, as in "0 items". Both words are passed in full because some pairs,
// such as "Person" and "People", don't differ by an "s".
QString plural(int count, const char* one, const char* other) {
  return QString::fromUtf8(count == 1 ? one : other);
}
/// "1 item", "3 items".
QString counted(int count, const char* one, const char* other) {
  return QString::number(count) + QLatin1Char(' ') + plural(count, one, other);
}
/// "this item", "these 3 items".
QString these(int count, const char* one, const char* other) {
  return (count == 1 ? QStringLiteral("this ") : QStringLiteral("these %1 ").arg(count)) +
         plural(count, one, other);
}

// The noun and the pronoun follow the same count: 1 gives "this recording? It will be", 3 gives
// "these 3 recordings? They will be".
QString intoTheTrash(int count, const char* one, const char* other) {
  return QStringLiteral(
             "Are you sure you want to delete %1? %2 will be moved to Recently Deleted and can be restored "
             "later.")
      .arg(these(count, one, other), plural(count, "It", "They"));
}
QString deletedForGood(const QString& what) {
  return QStringLiteral("Are you sure you want to permanently delete %1? This action cannot be undone.")
      .arg(what);
}

// The basis for the days left in deletedBannerMessage. It sets the wording, and nothing here
// removes an item.
constexpr int daysInTrash = 30;

}  // namespace

// ---- Editor and transcript

QString AppLocalizations::editorDeleteCompositionDescription(const QString& name) {
  // The text continues the quoted name, so it starts with a space and in lower case.
  return inStraightQuotes(name) +
         QStringLiteral(" will be deleted from this recording. It won't go to Recently Deleted.");
}
QString AppLocalizations::assistantEditsCount(int count) { return QStringLiteral("Edits (%1)").arg(count); }
QString AppLocalizations::shortenPausesSaves(const QString& duration) {
  return QStringLiteral("Saves ") + duration;
}
QString AppLocalizations::shortenPausesMinutes(int minutes, int seconds) {
  // Chained arg calls work here since a number can't bring in a new placeholder. 125 seconds come
  // in as 2 and 5 and read "2 min 5 s", without a leading zero.
  return QStringLiteral("%1 min %2 s").arg(minutes).arg(seconds);
}
QString AppLocalizations::shortenPausesSeconds(const QString& seconds) {
  return seconds + QStringLiteral(" s");
}
QString AppLocalizations::shortenPausesFound(int count) { return QStringLiteral("%1 found").arg(count); }
QString AppLocalizations::shortenPausesTry(const QString& duration) {
  return QStringLiteral("Try ") + duration;
}
QString AppLocalizations::shortenPausesNoneLonger(const QString& duration) {
  return QStringLiteral("No pauses over ") + duration;
}
QString AppLocalizations::importedAudioDeleteDescription(const QString& name) {
  return inStraightQuotes(name) +
         QStringLiteral(" will be removed from this recording. You can undo it straight after.");
}

// ---- Library, deletion and trash

QString AppLocalizations::folderDeleteConfirmDescription(const QString& name) {
  return QStringLiteral(
             "If you continue, %1 will be permanently removed. This will unassign all content from the "
             "folder but won't delete the content itself.")
      .arg(inStraightQuotes(name));
}
QString AppLocalizations::folderBulkDeleteConfirmDescription(int count) {
  return QStringLiteral(
             "If you continue, %1 will be permanently removed. This will unassign all content from %2 but "
             "won't delete the content itself.")
      .arg(these(count, "folder", "folders"), plural(count, "it", "them"));
}
QString AppLocalizations::folderBulkDeleteTitle(int count) {
  return QStringLiteral("Delete ") + counted(count, "Folder", "Folders");
}
QString AppLocalizations::contactBulkDeleteDescription(int count) {
  return intoTheTrash(count, "profile", "profiles");
}
QString AppLocalizations::contactBulkDeleteTitle(int count) {
  // Titles keep the number even for one: "Delete 1 Person", "Delete 3 People". The words are
  // capitalised, unlike those in the descriptions.
  return QStringLiteral("Delete ") + counted(count, "Person", "People");
}
QString AppLocalizations::contactDeletePermanentlyDescription(const QString& name) {
  return deletedForGood(inStraightQuotes(name));
}
QString AppLocalizations::podcastBulkDeleteDescription(int count) {
  return intoTheTrash(count, "recording", "recordings");
}
QString AppLocalizations::podcastBulkDeleteTitle(int count) {
  return QStringLiteral("Delete ") + counted(count, "Recording", "Recordings");
}
QString AppLocalizations::trashBulkDeletePermanentlyDescription(int count) {
  return deletedForGood(these(count, "item", "items"));
}
QString AppLocalizations::trashEmptyConfirmDescription(int count) {
  // counted fits here because the sentence needs no "this" or "these": 1 gives "delete 1 item", 3
  // gives "delete 3 items".
  return QStringLiteral("This will permanently delete %1. This action cannot be undone.")
      .arg(counted(count, "item", "items"));
}

// ---- Local audio, storage and transfers. `device` is the word for this computer

QString AppLocalizations::localAudioDownloadingFile(int index, int total) {
  // The index is shown as given, so the first file must come in as 1, not 0.
  return QStringLiteral("Downloading file %1 of %2").arg(index).arg(total);
}
QString AppLocalizations::localAudioPreparingFile(int index, int total) {
  return QStringLiteral("Preparing file %1 of %2").arg(index).arg(total);
}
QString AppLocalizations::localAudioDownloadingDescription(const QString& device) {
  return QStringLiteral("Getting this recording’s audio onto this %1 so you can play, edit and export.")
      .arg(device);
}
QString AppLocalizations::localAudioPreparingDescription(const QString& device) {
  return QStringLiteral("Making the audio ready for the editor. This only happens once on this %1.")
      .arg(device);
}
// The wording sits in the constant kOutOfSpace, to be changed there and not here; its bytes are
// read as UTF-8.
QString AppLocalizations::outOfSpace() { return QString::fromUtf8(kOutOfSpace); }

QString AppLocalizations::openingAfterExport() { return QStringLiteral("Opening once the export finishes…"); }
QString AppLocalizations::podcastPreviewTitle(const QString& device) {
  return QStringLiteral("Audio isn't stored on this ") + device;
}
QString AppLocalizations::projectAudioMissingTitle(const QString& device) {
  return QStringLiteral("Some audio isn't on this %1 yet").arg(device);
}
// The speed is a size with its unit already in it: "2 MB" becomes "2 MB/s".
QString AppLocalizations::transferSpeed(const QString& speed) { return speed + QStringLiteral("/s"); }
QString AppLocalizations::statusWithTimeLeft(const QString& status, const QString& timeLeft) {
  return status + QStringLiteral(" · ") + timeLeft;
}
QString AppLocalizations::timeLeftHours(int hours, int minutes) {
  // Zero minutes would read "About 2 hr 0 min left"; timeLeftWholeHours has the form for that, and
  // the caller picks.
  return QStringLiteral("About %1 hr %2 min left").arg(hours).arg(minutes);
}
QString AppLocalizations::timeLeftWholeHours(int hours) {
  return QStringLiteral("About %1 hr left").arg(hours);
}
QString AppLocalizations::timeLeftMinutes(int minutes) {
  return QStringLiteral("About %1 min left").arg(minutes);
}
QString AppLocalizations::storagePodcastCount(int count) { return counted(count, "Recording", "Recordings"); }
QString AppLocalizations::storageAppUsage(const QString& size) {
  return QStringLiteral("Tambrel Studio ") + size;
}
QString AppLocalizations::storageTotalOnDevice(const QString& total, const QString& device) {
  // A fragment in lower case that needs a figure before it, as in "of 500 GB on this laptop".
  return QStringLiteral("of %1 on this %2").arg(total, device);
}
QString AppLocalizations::storageFreeBytes(const QString& size) { return size + QStringLiteral(" free"); }
QString AppLocalizations::storageRemoveCopyDescription(const QString& size, const QString& device,
                                                       const QString& title) {
  // One arg call with three strings fills the places in a single pass. Chained calls would search
  // the text already inserted, and a "%2" or "%3" within an earlier value would then be taken for
  // a placeholder.
  return QStringLiteral(
             "This frees up %1 on your %2. The transcript, summary and edits of “%3” stay, so you can "
             "download the audio again later.")
      .arg(size, device, title);
}
QString AppLocalizations::storageRemoveAllDescription(const QString& size, const QString& device, int count) {
  // The third value is a whole clause whose own %1 is filled before the outer call: 1 gives "Your
  // recording stays", 5 gives "All 5 recordings stay".
  return QStringLiteral(
             "This frees %1 on this %2. %3 in your library. Download any of them again whenever you want to "
             "play, edit or export.")
      .arg(size, device,
           count == 1 ? QStringLiteral("Your recording stays")
                      : QStringLiteral("All %1 recordings stay").arg(count));
}

// ---- Import, language, audio output and version

QString AppLocalizations::importUnsupportedFileType(const QString& audioTypes, const QString& videoTypes) {
  return QStringLiteral("Please upload %1 or %2.").arg(audioTypes, videoTypes);
}
QString AppLocalizations::importAudioError(const QString& error) {
  return QStringLiteral("Error importing audio: ") + error;
}
QString AppLocalizations::importDropZoneDescription(const QString& types) {
  // The types open the sentence, so their text sets its first letter: "MP3, WAV" gives "MP3, WAV
  // or a video file."
  return types + QStringLiteral(" or a video file. We transcribe it, then you edit by text.");
}
QString AppLocalizations::importStepFailedTitle(const QString& step) {
  return step + QStringLiteral(" failed");
}
QString AppLocalizations::importStepOfTotal(int step, int total) {
  return QStringLiteral("Step %1 of %2").arg(step).arg(total);
}
QString AppLocalizations::languageNoticeTitle(const QString& language) {
  return QStringLiteral("This recording appears to be in ") + language;
}
QString AppLocalizations::languageNoticePartialTitle(const QString& language) {
  return QStringLiteral("Parts of this recording appear to be in ") + language;
}
QString AppLocalizations::languageNoticePartialDescription(const QString& language) {
  return QStringLiteral(
             "Tambrel Studio is tuned for English, so the %1 parts of the transcript may be less accurate.")
      .arg(language);
}
QString AppLocalizations::languageName(const QString& code) {
  // Built at the first call and kept. The lookup is exact: "de" matches, while "DE" or "pt-BR" get
  // the fallback. So does "en", since the table has no English entry.
  static const QHash<QString, QString> names = {
      {QStringLiteral("ar"), QStringLiteral("Arabic")},
      {QStringLiteral("bg"), QStringLiteral("Bulgarian")},
      {QStringLiteral("cs"), QStringLiteral("Czech")},
      {QStringLiteral("da"), QStringLiteral("Danish")},
      {QStringLiteral("de"), QStringLiteral("German")},
      {QStringLiteral("el"), QStringLiteral("Greek")},
      {QStringLiteral("es"), QStringLiteral("Spanish")},
      {QStringLiteral("et"), QStringLiteral("Estonian")},
      {QStringLiteral("fi"), QStringLiteral("Finnish")},
      {QStringLiteral("fr"), QStringLiteral("French")},
      {QStringLiteral("hi"), QStringLiteral("Hindi")},
      {QStringLiteral("hr"), QStringLiteral("Croatian")},
      {QStringLiteral("hu"), QStringLiteral("Hungarian")},
      {QStringLiteral("is"), QStringLiteral("Icelandic")},
      {QStringLiteral("it"), QStringLiteral("Italian")},
      {QStringLiteral("ja"), QStringLiteral("Japanese")},
      {QStringLiteral("ko"), QStringLiteral("Korean")},
      {QStringLiteral("lt"), QStringLiteral("Lithuanian")},
      {QStringLiteral("lv"), QStringLiteral("Latvian")},
      {QStringLiteral("mt"), QStringLiteral("Maltese")},
      {QStringLiteral("nl"), QStringLiteral("Dutch")},
      {QStringLiteral("no"), QStringLiteral("Norwegian")},
      {QStringLiteral("pl"), QStringLiteral("Polish")},
      {QStringLiteral("pt"), QStringLiteral("Portuguese")},
      {QStringLiteral("ro"), QStringLiteral("Romanian")},
      {QStringLiteral("ru"), QStringLiteral("Russian")},
      {QStringLiteral("sk"), QStringLiteral("Slovak")},
      {QStringLiteral("sl"), QStringLiteral("Slovenian")},
      {QStringLiteral("sv"), QStringLiteral("Swedish")},
      {QStringLiteral("tr"), QStringLiteral("Turkish")},
      {QStringLiteral("uk"), QStringLiteral("Ukrainian")},
      {QStringLiteral("zh"), QStringLiteral("Chinese")},
  };
  return names.value(code, QStringLiteral("another language"));
}
QString AppLocalizations::audioPinnedDeviceMissing(const QString& device) {
  // inSentence also shapes the device's name in the label below, while audioPlayingThrough takes
  // the name as it is.
  return QStringLiteral(
             "%1 is not connected, so playback is using your system output for now. It will move back "
             "automatically once that device is reconnected.")
      .arg(inSentence(device));
}
QString AppLocalizations::audioDeviceDisconnectedLabel(const QString& device) {
  return inSentence(device) + QStringLiteral(" (not connected)");
}
QString AppLocalizations::audioPlayingThrough(const QString& device) {
  return QStringLiteral("Playing through ") + device;
}
QString AppLocalizations::profileVersionLabel(const QString& version) {
  return QStringLiteral("Version ") + version;
}
// Goes through the profile's label so that both places show a version in the same words.
QString AppLocalizations::whatsNewVersion(const QString& version) { return profileVersionLabel(version); }

// ---- Deleted items

QString AppLocalizations::deletedBannerMessage(const QString& deletedAt, const QString& kind,
                                               const QDateTime& now) {
  const auto time = TimeFormatUtils::parseStored(deletedAt);
  // A stored time that can't be parsed gives this shorter sentence, without any days.
  if (!time) return QStringLiteral("This %1 has been deleted.").arg(kind);
  // Counts full spans of 24 hours, not calendar days: deleted at 23:00 and seen at 08:00 the next
  // morning is 9 hours, so still "today". A time in the future, as from a clock that runs ahead,
  // counts as 0. The division is done in 64 bits, and the cast to int comes after it.
  const int days = int(std::max<qint64>(0, time->msecsTo(now) / (24 * 60 * 60 * 1000)));
  const int left = daysInTrash - days;
  const QString when = days == 0   ? QStringLiteral("today")
                       : days == 1 ? QStringLiteral("yesterday")
                                   : QStringLiteral("%1 days ago").arg(days);
  // After 12 days 30 - 12 = 18 are left, giving "in 18 days"; after 29 it is "in 1 day". From day
  // 30 on the number is 0 or negative, and "soon" takes its place.
  const QString removal =
      left > 0 ? QStringLiteral("in ") + counted(left, "day", "days") : QStringLiteral("soon");
  // With the kind "recording" and 1 day gone: "This recording was deleted yesterday and will be
  // permanently removed in 29 days."
  return QStringLiteral("This %1 was deleted %2 and will be permanently removed %3.")
      .arg(kind, when, removal);
}
