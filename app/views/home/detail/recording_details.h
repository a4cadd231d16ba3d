#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/services/preferences/language_notice_store.h"
#include "app/state/details/details_body.h"
#include "app/state/details/details_compositions.h"
#include "app/state/details/details_people.h"
#include "app/state/holders/account_holders.h"
#include "app/state/open_recording/open_recording.h"
#include "app/views/import_progress/time_left_builder.h"

/// The recording behind its page: open for as long as the page is there, and longer when it is edited.
class RecordingDetails : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(AccountHolders* account MEMBER account_ WRITE setAccount REQUIRED)
  /// Only the first one counts; the rest is read from its row.
  Q_PROPERTY(Recording initial READ recording WRITE setInitial REQUIRED)
  Q_PROPERTY(Recording recording READ recording NOTIFY recordingChanged)
  Q_PROPERTY(bool canEdit READ canEdit NOTIFY changed)
  Q_PROPERTY(DetailsBodies::Value body READ body NOTIFY changed)
  Q_PROPERTY(LocalAudioProgress localAudio READ localAudio NOTIFY changed)
  /// "Step 1 of 2 · Download · About 3 min left".
  Q_PROPERTY(QString localAudioStep READ localAudioStep NOTIFY changed)
  Q_PROPERTY(bool uploadFailed READ uploadFailed NOTIFY changed)
  /// Its sound is here, and an edit of another computer on its way.
  Q_PROPERTY(bool isBeingUpdated READ isBeingUpdated NOTIFY changed)
  Q_PROPERTY(DetailsCompositions* compositions READ compositions CONSTANT)
  Q_PROPERTY(DetailsPeople* people READ people CONSTANT)
  /// The user may have to be told that English is expected. Empty: not, or no more.
  Q_PROPERTY(QString foreignLanguage READ foreignLanguage NOTIFY languageChanged)
  /// The rest is English.
  Q_PROPERTY(bool foreignInPart READ isForeignInPart NOTIFY languageChanged)

 public:
  void setAccount(AccountHolders* account);
  void setInitial(const Recording& recording);
  const Recording& recording() const { return recording_; }

  bool canEdit() const { return body_ == DetailsBody::Editable; }
  DetailsBody body() const { return body_; }
  const LocalAudioProgress& localAudio() const { return localAudio_; }
  QString localAudioStep() const;
  bool uploadFailed() const { return uploadFailed_; }
  bool isBeingUpdated() const { return isBeingUpdated_; }

  DetailsCompositions* compositions() { return &compositions_; }
  DetailsPeople* people() { return &people_; }
  QString foreignLanguage() const;
  bool isForeignInPart() const { return languageNotice_ && languageNotice_->partial; }
  Q_INVOKABLE void dismissLanguageNotice();

  /// In the editor. Without an id the composition that was edited last.
  Q_INVOKABLE void edit(const QString& compositionId = {});
  /// The tracks that it was made of, on their page.
  Q_INVOKABLE void openTracks(const MultitrackPreparation& preparation);
  Q_INVOKABLE void pause();
  /// From the start, or stops it. Tracks that are heard stop first.
  Q_INVOKABLE void togglePlayback(const QString& compositionId);
  Q_INVOKABLE void exportComposition(const QString& compositionId);
  Q_INVOKABLE void rename(const QString& title);
  Q_INVOKABLE void describe(const QString& summary);

  // What the cards offer.
  Q_INVOKABLE void retry();
  Q_INVOKABLE void retryPreparation();
  Q_INVOKABLE void retryUploads();
  Q_INVOKABLE void download();
  Q_INVOKABLE void cancelDownload();
  // These two ask first.
  Q_INVOKABLE void reset();
  Q_INVOKABLE void removeForGood();

 Q_SIGNALS:
  void recordingChanged();
  void changed();
  void languageChanged();
  /// A title or a description couldn't be stored.
  void updateFailed();

 private:
  Task<> update(RecordingChanges changes);
  Task<> play(QString compositionId);
  void start();
  void read(const Recording& row);
  void followEditing();
  void follow();
  void followLanguage();

  AccountHolders* account_ = nullptr;
  Recording recording_;
  std::shared_ptr<OpenRecording> open_;
  DetailsBody body_ = DetailsBody::Loading;
  LocalAudioProgress localAudio_;
  std::optional<TimeLeftBuilder> timeLeft_;  ///< Only while its sound is on its way.
  bool uploadFailed_ = false;
  bool isBeingUpdated_ = false;
  DetailsCompositions compositions_;
  DetailsPeople people_;
  std::optional<LanguageNotice> languageNotice_;
  Subscription downloads_, dismissedNotices_;
};
