#pragma once

#include "app/state/assistant/editor_assistant_cubit.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "app/state/holders/account_holders.h"

/// Opens the page of the tracks that a recording was made of, once the recording is silent and saved.
Task<> openTracksOf(std::shared_ptr<TranscriptEditCubit> editing, QPointer<AccountHolders> account,
                    MultitrackPreparation preparation);

/// The way from a recording's editor to its sound: the tracks that it was made of, or else its audio as the
/// one track of a draft.
class AudioView : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made when a recording is edited")
  Q_PROPERTY(AccountHolders* account READ account CONSTANT)
  /// Without an id when the recording wasn't made of tracks.
  Q_PROPERTY(MultitrackPreparation preparation READ preparation NOTIFY preparationChanged)
  Q_PROPERTY(EditorAssistant* assistant READ assistant CONSTANT)

 public:
  AudioView(std::shared_ptr<TranscriptEditCubit> editing, AccountHolders& account,
            std::shared_ptr<EditorAssistantCubit> assistant, QObject* parent);

  AccountHolders* account() const { return account_; }
  const MultitrackPreparation& preparation() const { return preparation_; }
  EditorAssistant* assistant() const { return assistant_.get(); }
  void setTitle(const QString& title) { title_ = title; }

  Q_INVOKABLE void open() { launch(openNow(), "opening the audio view"); }

 Q_SIGNALS:
  void preparationChanged();
  /// The audio view was left, or couldn't be opened. `toApp`: the editor is to close, too.
  void left(bool toApp);

 private:
  void followPreparations();
  Task<> openNow();
  /// Says whether there is something to show.
  Task<bool> choose();

  const std::shared_ptr<TranscriptEditCubit> editing_;
  const QPointer<AccountHolders> account_;
  const std::shared_ptr<EditorAssistantCubit> assistant_;
  QString title_;
  MultitrackPreparation preparation_;
};
