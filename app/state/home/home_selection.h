#pragma once

#include "app/state/home/detail_page.h"
#include "app/state/home/podcast_rows.h"
#include "app/state/multitrack/multitrack_cubit.h"
#include "app/state/navigation/detail_pane_cubit.h"
#include "app/state/navigation/navigation_cubit.h"
#include "app/state/trash/trash_cubit.h"
#include "app/state/trash/trash_selection.h"

/// Keeps the selection in step with Home's navigation: a section begins with its first item selected, and
/// nothing of the one before. Also says what a click on an item does.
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
  /// Shows a recording wherever it was chosen, in the section of recordings.
  Q_INVOKABLE void openRecording(const Recording& recording);
  /// The selected recording is gone: selects another in its place, or nothing for null.
  void replaceSelected(const Recording* next);
  /// Selects nothing, unless the user has left the trash meanwhile.
  void trashEmptied();

  const DetailPage& page() const { return page_; }

 Q_SIGNALS:
  void pageChanged();

 private:
  void updatePage();
  void sectionChanged();
  void recordingsChanged();
  void contactsChanged();
  void trashChanged();
  void noteSelection();
  /// In the list that the section shows. Null when there is none.
  const Recording* firstShown() const;
  void selectFirst();
  void selectInTrash(const TrashSelection& next);
  void select(const Recording& recording, bool byUser = false);
  void select(const Contact& contact);

  Holders holders_;
  std::shared_ptr<MultitrackCubit> multitrack_;
  bool isEmpty_ = true;     ///< The shown list of recordings.
  bool hasPeople_ = false;  ///< The account has any.
  TrashState trash_;        ///< As it was when its selection was looked at last.
  /// What was selected there last. What removes it may have given the selection up already.
  SelectedInTrash selectedInTrash_;
  DetailPage page_;
};
