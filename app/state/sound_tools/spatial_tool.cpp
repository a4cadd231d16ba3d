/*
 * Shows where each speaker sits and moves them, and switches spatial sound to match. A move
 * changes an angle in the levels, whose listener calls show; that rebuilds the rows and then
 * decides whether the sound has to be switched. Reading the places goes through the same show, but
 * nothing is switched until somebody has moved a speaker since the view appeared.
 */
#include "app/state/sound_tools/spatial_tool.h"

#include <QPointer>

#include "app/state/editing/sound/levels.h"
#include "core/waiting/best_effort.h"

SpatialTool::SpatialTool(std::shared_ptr<TranscriptEditCubit> editing, ToolSpeakers& people)
    : SpeakerTool(std::move(editing), people) {
  connect(&editing_->session(), &EditSession::playbackChanged, this, &SpatialTool::showWhoSpeaks);
  connect(&editing_->session(), &EditSession::stateChanged, this, [this] {
    if (state().history.lastUndoRedoEvent) isTouched_ = false;  // It brings back whether they are heard.
    // Other state changes come here too, so the places are read again only when the data or the
    // mix has a new version.
    if (isShown() && versions_ != std::pair(state().dataVersion, state().sound.mixVersion)) readPlaces();
  });
}

void SpatialTool::appeared() {
  // Without this, merely opening the view could switch spatial sound on or off.
  isTouched_ = false;
  playhead_ = editing_->session().playhead().listen([this](const Playhead&) { showWhoSpeaks(); });
}

void SpatialTool::vanished() {
  playhead_.reset();
  launch(editing_->levels().keepPlaces(editing_->scope()), "keeping the speakers' places");
}

void SpatialTool::takeSpeakers() {
  // The old listeners go first, so an angle isn't listened to twice.
  angles_.clear();
  for (const ToolSpeaker& speaker : people_.list())
    angles_.push_back(editing_->levels().speakerAngle(speaker.id).listen([this](int) { show(); }));
  if (isShown()) readPlaces();
}

void SpatialTool::readPlaces() {
  // Noted before the read starts, so further state changes with the same versions don't start it
  // again.
  versions_ = {state().dataVersion, state().sound.mixVersion};
  launch(read(editing_, speakerIds(), this, reads_.next()), "reading the speakers' places");
}

Task<> SpatialTool::read(std::shared_ptr<TranscriptEditCubit> editing, QStringList ids,
                         QPointer<SpatialTool> tool, Generation::Ticket read) {
  // Stays false when the read fails before this is answered. If only an angle fails afterwards,
  // the answer is kept.
  bool canBeHeard = false;
  try {
    const EditScope scope = editing->scope();
    std::vector<Task<int>> angles;
    for (const QString& id : ids) angles.push_back(editing->levels().getSpeakerSpatial(scope, id));
    canBeHeard = co_await editing->levels().canEnableSpatial(scope);
    // The results are dropped here, because show takes each angle from the levels.
    for (Task<int>& angle : angles) co_await angle;
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("The speakers' places couldn't be read"), error);
  }
  // A newer read has its own ticket, so a late answer to an older one can't overwrite it.
  if (!read.isCurrent()) co_return;
  tool->isLoading_ = false;
  tool->canBeHeard_ = canBeHeard;
  tool->show();
}

void SpatialTool::showWhoSpeaks() {
  const std::optional<qint64> unit = editing_->session().playhead().value().stateIndex;
  const bool isHeard = isShown() && state().playback.isPlaying && unit && *unit >= 0;
  // The playhead reports often, so the rows are rebuilt only when the speaker changes. An empty id
  // stands for nobody.
  if (const QString now = isHeard ? people_.speakerAt(quint32(*unit)) : QString();
      now != std::exchange(speaking_, now))
    show();
}

void SpatialTool::show() {
  std::vector<SpatialSpeakerData> rows;
  for (const ToolSpeaker& speaker : people_.list()) {
    rows.push_back({speaker.id, speaker.name, speaker.color, speaker.isUnlinked,
                    editing_->levels().speakerAngle(speaker.id).value(), speaker.id == speaking_});
  }
  // Must come before switchOnOrOff, which decides by these rows.
  speakers_.assign(std::move(rows));
  Q_EMIT changed();
  switchOnOrOff();
}

bool SpatialTool::canReset() const {
  // An angle of 0 is the middle, so one speaker at 30 among others at 0 is enough.
  return std::ranges::any_of(speakers_.rows(),
                             [](const SpatialSpeakerData& speaker) { return speaker.angleDegrees != 0; });
}

void SpatialTool::move(const QString& speakerId, int degrees) {
  // Moves of the same speaker belong together; turning to another one begins a new movement.
  if (std::exchange(held_, speakerId) != speakerId) takeUp();  // By key.
  // Compared before the move, while the old angle is still there. Once set, it stays set through
  // later moves that change nothing.
  isTouched_ |= editing_->levels().speakerAngle(speakerId).value() != degrees;
  editing_->levels().moveSpeaker(editing_->scope(), speakerId, degrees);
}

/// One change at a time: the last one says what holds.
void SpatialTool::switchOnOrOff() {
  const bool isWanted = canReset();
  // Only switching on needs places that can be heard; switching off is possible without.
  if (!isTouched_ || isSwitching_ || (isWanted && !canBeHeard_)) return;
  if (state().sound.effects.spatialEnabled == isWanted) return;
  isSwitching_ = true;
  launch(setHeard(editing_, isWanted, this), "having the speakers' places heard");
}

Task<> SpatialTool::setHeard(std::shared_ptr<TranscriptEditCubit> editing, bool isHeard,
                             QPointer<SpatialTool> tool) {
  const EditResult result = co_await editing->levels().setSpatialEnabled(editing->scope(), isHeard);
  if (!tool) co_return;
  tool->isSwitching_ = false;
  // The speakers may have moved during the switch, so it is checked again. After any other result
  // it stops, since a failing edit would otherwise be tried over and over.
  if (result == EditResult::Applied) tool->switchOnOrOff();
}

void SpatialTool::takeUp() {
  // What was moved before is kept first, so that the new movement begins after it.
  launch(editing_->levels().keepPlaces(editing_->scope()), "keeping the speakers' places");
  editing_->levels().beginMovement();
}

void SpatialTool::reset() {
  takeUp();
  // Forgets who was moved last, so the next move begins a movement of its own, even for the same
  // speaker.
  held_.clear();
  isTouched_ = true;
  QStringList ids;
  // Copied first, because each move can call show through its listener and replace the rows while
  // they are being walked.
  for (const SpatialSpeakerData& speaker : speakers_.rows()) ids << speaker.id;
  for (const QString& id : ids) editing_->levels().moveSpeaker(editing_->scope(), id, 0);
  launch(editing_->levels().keepPlaces(editing_->scope()), "putting the speakers back into the middle");
}
