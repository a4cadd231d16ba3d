/*
 * Answers the editor from the window's settings and keeps two things itself: what exports have in
 * common, and the last told answer to whether audio may be imported. A change of speaker is handed
 * to PageSpeakers, and help other than the tour leaves as a signal.
 */
#pragma once

#include "app/state/editor_page/page_speakers.h"
#include "app/state/export/export_popup.h"
#include "app/state/holders/account_holders.h"
#include "ui_kit/views/editor/model/page/editor_host.h"

/// What the program keeps for an open editor, and opens for it.
class PageHost : public EditorHost {
  Q_OBJECT

 public:
  /// `exports`: what all exports of the recording have in common.
  PageHost(ExportOpening exports, std::shared_ptr<PageSpeakers> speakers, AccountHolders::Window window);

  // Reaches the exports that are begun from now on; those begun earlier have their own copy with
  // the title of that time.
  void setTitle(const QString& title) { exports_.title = title; }

  double textSize() const override { return window_.transcriptFontSize->fontSize(); }
  double outputLevel() const override { return window_.audioSettings->outputLevelPercent(); }
  void previewOutputLevel(double percent) override { window_.audioSettings->previewLevel(percent); }
  void commitOutputLevel(double percent) override { window_.audioSettings->commitLevel(percent); }
  void refreshOutputs() override;
  bool isTimelineExpanded() const override;
  void setTimelineExpanded(bool expanded) override;

  bool canImport() const override { return canImport_; }
  void importAudio() override;
  void importBackgroundMusic() override;

  void exportComposition(const QString& compositionId) override;
  void exportRange(TimeRange range) override;
  void changeSpeakerOf(UnitRange words, const TranscriptSegment& segment, QQuickItem* view,
                       QRectF beside) override {
    // Without chosen words the question is about the segment's voice, and its middle is the time
    // by which PageSpeakers finds the run that was meant. With words it is about those alone.
    words.isEmpty() ? speakers_->ask(segment.speakerId, segment.middle(), view, beside)
                    : speakers_->askForWords(words, segment.speakerId, view, beside);
  }

  bool hasHelp(EditorHelps::Value help) const override {
    return help != EditorHelp::GuidedTour || window_.onboarding;
  }
  void openHelp(EditorHelps::Value help) override;

 Q_SIGNALS:
  /// For what has views of its own.
  void helpRequested(EditorHelps::Value help);

 private:
  bool mayImport() const { return editing_->session().accepts(EditNeeds::Alone); }
  /// The assistant has asked for an export.
  void showRequestedExport();

  // Has to stay before editing_, which is copied out of it in the constructor after the argument
  // has been moved in.
  ExportOpening exports_;
  const std::shared_ptr<TranscriptEditCubit> editing_;
  const std::shared_ptr<PageSpeakers> speakers_;
  const AccountHolders::Window window_;
  // Declared after editing_, which mayImport() reads. The constructor's listener compares with
  // this first answer.
  bool canImport_ = mayImport();
};
