/*
 * Joins an open editor to the window's settings, to the import of audio and to the export popup.
 * Changed settings are passed on as signals; imports and exports are launched, so the caller
 * doesn't wait for them. Each export begins with a copy of exports_, which gets its composition,
 * range or request before the popup is shown.
 */
#include "app/state/editor_page/page_host.h"

#include "app/state/editing/text/staged_audio.h"
#include "core/waiting/finish.h"

PageHost::PageHost(ExportOpening exports, std::shared_ptr<PageSpeakers> speakers,
                   AccountHolders::Window window)
    : exports_(std::move(exports)),
      editing_(exports_.editing),
      speakers_(std::move(speakers)),
      window_(std::move(window)) {
  connect(window_.transcriptFontSize.get(), &CubitBase::stateChanged, this, &PageHost::textSizeChanged);
  connect(window_.timelineExpanded.get(), &CubitBase::stateChanged, this, &PageHost::timelineExpandedChanged);
  connect(window_.audioSettings.get(), &AudioSettingsCubit::levelChanged, this,
          &PageHost::outputLevelChanged);
  connect(&editing_->session(), &CubitBase::stateChanged, this, [this] {
    // The session changes for many reasons that don't touch importing. exchange() keeps the new
    // answer and gives back the old, so the signal goes out when the two differ.
    if (const bool may = mayImport(); may != std::exchange(canImport_, may)) Q_EMIT canImportChanged();
  });
  connect(&editing_->session(), &EditSession::exportsChanged, this, &PageHost::showRequestedExport);
}

void PageHost::refreshOutputs() { launch(window_.audioSettings->refresh(), "reading the audio outputs"); }

bool PageHost::isTimelineExpanded() const {
  return window_.timelineExpanded->isExpanded(editing_->recordingId());
}
void PageHost::setTimelineExpanded(bool expanded) {
  window_.timelineExpanded->setExpanded(editing_->recordingId(), expanded);
}

void PageHost::importAudio() {
  launch(editing_->stagedAudio().pickAndStageAudioFile(editing_->scope()), "importing audio");
}
void PageHost::importBackgroundMusic() {
  launch(finish(editing_->stagedAudio().pickAndImportBackgroundMusic(editing_->scope())),
         "importing background music");
}

void PageHost::exportComposition(const QString& compositionId) {
  // Changed in a copy: set in exports_ itself, the commit would stay for later exports, such as
  // that of a range.
  ExportOpening opening = exports_;
  // An empty id leaves the commit as the shared settings have it. Otherwise the id is the decimal
  // string that PageCompositions gives out.
  if (!compositionId.isEmpty()) opening.commitId = compositionId.toULongLong();
  launch(ExportPopup::show(opening), "Export");
}

void PageHost::exportRange(TimeRange range) {
  ExportOpening opening = exports_;
  opening.clipRange = ExportRange::of(range);
  launch(ExportPopup::show(opening), "Export");
}

void PageHost::showRequestedExport() {
  // The signal tells that the exports' state has changed, which may also mean that no request is
  // there.
  const auto& request = editing_->state().exports.exportRequest;
  if (!request) return;
  ExportOpening opening = exports_;
  opening.clipRange = request->clipRange;
  opening.request = request;
  launch(ExportPopup::show(opening), "Export");
}

void PageHost::openHelp(EditorHelps::Value help) {
  // The tour is run by the window's onboarding, which may be null; hasHelp() has to be asked
  // first, as it offers the tour only when there is one.
  if (help == EditorHelp::GuidedTour)
    window_.onboarding->restart();
  else
    Q_EMIT helpRequested(help);
}
