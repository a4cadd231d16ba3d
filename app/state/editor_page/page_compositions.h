/*
 * Answers the views from members that follow() refills, so a read asks nothing of the history, and
 * the list and the active id they get come from one history state.
 */
#pragma once

#include "app/state/editing/transcript_edit_cubit.h"
#include "ui_kit/views/editor/model/page/editor_compositions.h"

/// The compositions of an open editor.
class PageCompositions : public EditorCompositions {
  Q_OBJECT

 public:
  explicit PageCompositions(std::shared_ptr<TranscriptEditCubit> editing);

  QList<EditorComposition> list() const override { return list_; }
  QString activeId() const override { return activeId_; }
  QString activeName() const override;

  Task<EditResult> select(QString id) override;
  Task<EditResult> rename(QString id, QString name) override;
  Task<EditResult> duplicate(QString id) override;
  Task<EditResult> remove(QString id) override;

 private:
  void follow();

  std::shared_ptr<TranscriptEditCubit> editing_;
  QList<EditorComposition> list_;
  // Empty while the history has no current commit; activeName() then finds no match and falls back
  // to its fixed name.
  QString activeId_;
};
