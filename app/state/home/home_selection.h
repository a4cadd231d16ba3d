#pragma once

#include "app/state/home/detail_page.h"
#include "app/state/home/podcast_rows.h"
#include "app/state/multitrack/multitrack_cubit.h"
#include "app/state/navigation/detail_pane_cubit.h"
#include "app/state/navigation/navigation_cubit.h"
#include "app/state/trash/trash_cubit.h"
#include "app/state/trash/trash_selection.h"

/// The one place that decides what Home shows. Whoever wants a thing seen calls `open...`, whoever removes
/// things tells it before and after; nobody selects by hand.
///
/// A section begins with its first item selected, and nothing of the one before.
class HomeSelection : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made with the account's state holders")
  /// What the right pane shows.
  Q_PROPERTY(DetailPage page READ page NOTIFY pageChanged)

 public:
  struct Holders {
    std::shared_ptr<NavigationCubit> navigation;
    std::shared_ptr<DetailPaneCubit> detailPane;
    std::shared_ptr<RecordingCubit> recordings;
    std::shared_ptr<ContactCubit> contacts;
    std::shared_ptr<TrashCubit> trash;
  };
  HomeSelection(Holders holders, std::shared_ptr<MultitrackCubit> multitrack);

  /// A click on a recording's card. Ctrl and Shift select several; `list` is where the card stands. Without
  /// it, in the trash.
  Q_INVOKABLE void clickRecording(const Recording& recording, PodcastRows* list);
  /// A click on a person in the list that the section shows. Ctrl and Shift select several.
  Q_INVOKABLE void clickContact(const Contact& contact);
  /// The arrow keys: what stands so many places further down in the section's list, as a click on it selects
  /// it. `list` as above; without it, the trash or the people.
  Q_INVOKABLE void selectBeside(int places, PodcastRows* list);

  // ---- Showing a thing, wherever it was chosen. No other page lies over it.

  /// In the section of recordings.
  Q_INVOKABLE void openRecording(const Recording& recording);
  /// In the section of people.
  void openPerson(const Contact& contact);
  void openFolder(const QString& folderId);
  /// In the section of tracks. Nothing while others are imported or mixed.
  Q_INVOKABLE void openPreparation(const MultitrackPreparation& preparation);
  /// Somebody was made or changed. The list of people shows who it was, other sections stay as they are.
  void personSaved(const Contact& contact);

  // ---- Removing things

  /// Recordings or people that are to be removed.
  struct Removal {
    QStringList ids;
    NavigationState place = {};     ///< Where that was asked for.
    bool affectsSelection = false;  ///< The list there has to select another one.
    QStringList visible = {};       ///< That list, as it was.
  };
  /// Call it before they go. `visible` are the ids of the list that shows them; without it, the section's.
  Removal removalOf(const QStringList& ids, QStringList visible = {}) const;
  /// They are gone. Their pages close, and the next one takes the selection over, unless the user has chosen
  /// something else meanwhile. What isn't in the section's list leaves its selection alone.
  void removed(const Removal& removal);
  /// Something in the trash was recovered or deleted for good: closes its page, if that is the one shown.
  void leftTrash(const QString& id);
  /// Selects nothing, unless the user has left the trash meanwhile.
  void trashEmptied();

  const DetailPage& page() const { return page_; }

 Q_SIGNALS:
  void pageChanged();

 private:
  void updatePage();
  void sectionChanged();
  void recordingsChanged();
  /// Whatever took recordings out of the list, they are no longer selected together with others.
  void deselectUnlisted();
  void contactsChanged();
  /// In the list or in the trash.
  void peopleChanged(const QList<Contact>& before, const QList<Contact>& now);
  /// Another computer deleted them. Who is only in the trash keeps the page, which says so.
  Task<> removedElsewhere(Removal people);
  void trashChanged();
  /// Tracks that became a recording have no card any more, whichever computer mixed them.
  void followMix();
  /// Other tracks follow those that were deleted. Without any, the recordings do.
  void leaveDeletedTracks();
  void noteSelection();
  /// In the list that the section shows. Null when there is none.
  const Recording* firstShown() const;
  void selectFirst();
  void selectInTrash(const TrashSelection& next);
  QStringList shownIds() const;
  /// In the section's list, which may be the trash.
  QStringList listedRecordings() const;
  /// What follows those that went, of what is listed now: others may have gone or come since they were to go.
  /// Empty: none is left.
  QString nextAfter(const Removal& removal) const;
  void select(const Recording& recording, bool byUser = false);
  void select(const Contact& contact);
  /// The user did, and sees it.
  void choose(const Recording& recording);
  void choose(const Contact& contact);
  /// Of what the right pane shows or is about to show, as the lists know it.
  QString shownId() const;
  Task<> selectPreparation(MultitrackPreparation preparation);

  Holders holders_;
  std::shared_ptr<MultitrackCubit> multitrack_;
  bool isEmpty_ = true;     ///< The shown list of recordings.
  bool hasPeople_ = false;  ///< The account has any.
  QString awaited_;         ///< The preparation that is being opened.
  QString shownTracks_;     ///< The preparation that the page has shown last.
  QList<Contact> listedPeople_;
  TrashState trash_;  ///< As it was when its selection was looked at last.
  /// What was selected there last. What removes it may have given the selection up already.
  SelectedInTrash selectedInTrash_;
  DetailPage page_;
};
