/*
 * Holds the title and the last told loading state for the views, while undo and redo are asked for
 * afresh. The title is set from outside through setTitle(), which isn't part of the EditorDocument
 * interface.
 */
#pragma once

#include "app/state/editing/transcript_edit_cubit.h"
#include "ui_kit/views/editor/model/page/editor_document.h"

/// The recording of an open editor.
class PageDocument : public EditorDocument {
  Q_OBJECT

 public:
  explicit PageDocument(std::shared_ptr<TranscriptEditCubit> editing);

  QString title() const override { return title_; }
  void setTitle(const QString& title);
  bool isLoading() const override { return isLoading_; }
  QString loadingHint() const override { return loadingHint_; }
  bool canUndo() const override;
  bool canRedo() const override;

  Task<EditResult> undo() override;
  Task<EditResult> redo() override;
  Task<> save() override;

  void reportPosition(Seconds position, std::optional<qint64> stateIndex, bool isSeek) override;
  void reportPlaying(bool playing) override;
  void takePlayback() override { editing_->session().playbackTaken().emit(); }
  Task<std::optional<Milliseconds>> playInContext(TimeRange range) override;
  Task<> endPlayInContext() override;

 private:
  bool loads() const;
  void followLoading();

  std::shared_ptr<TranscriptEditCubit> editing_;
  QString title_;
  // Needs editing_, so it has to stay declared after it. Starting from the real state means that
  // the first followLoading() signals a true change, not a mere difference from a default.
  bool isLoading_ = loads();
  QString loadingHint_ = editing_->state().project.loadingHint();
};
