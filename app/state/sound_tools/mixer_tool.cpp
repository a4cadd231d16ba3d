#include "app/state/sound_tools/mixer_tool.h"

#include <QPointer>
#include <cmath>

#include "app/state/editing/sound/levels.h"
#include "app/state/editing/sound/treatments.h"
#include "core/waiting/best_effort.h"

namespace {

bool isTurned(double gainDb) { return std::abs(gainDb) >= 0.05; }

}  // namespace

MixerTool::MixerTool(std::shared_ptr<TranscriptEditCubit> editing, ToolSpeakers& people)
    : SpeakerTool(std::move(editing), people) {
  connect(&editing_->session(), &EditSession::busyChanged, this, &MixerTool::changed);
  connect(&editing_->session(), &EditSession::soundChanged, this, [this] {
    if (isShown() && mixVersion_ != state().sound.mixVersion) readGains();
    Q_EMIT changed();
  });
}

void MixerTool::takeSpeakers() {
  gains_.clear();
  for (const ToolSpeaker& speaker : people_.list())
    gains_.push_back(editing_->levels().speakerGain(speaker.id).listen([this](Decibels) { show(); }));
  if (isShown()) readGains();
}

void MixerTool::readGains() {
  mixVersion_ = state().sound.mixVersion;
  launch(read(editing_, speakerIds(), this, reads_.next()), "reading the speakers' levels");
}

Task<> MixerTool::read(std::shared_ptr<TranscriptEditCubit> editing, QStringList ids,
                       QPointer<MixerTool> tool, Generation::Ticket read) {
  double master = 0;
  const auto readAll = [](std::shared_ptr<TranscriptEditCubit> editing, QStringList ids,
                          double& master) -> Task<> {
    std::vector<Task<Decibels>> gains;
    for (const QString& id : ids) gains.push_back(editing->levels().getSpeakerGain(editing->scope(), id));
    for (Task<Decibels>& gain : gains) co_await gain;
    master = (co_await editing->levels().getMasterGain(editing->scope())).value;
  };
  co_await bestEffort(readAll(editing, ids, master), QStringLiteral("The levels couldn't be read"));
  if (!read.isCurrent()) co_return;
  tool->isLoading_ = false;
  tool->masterDb_ = master;
  tool->show();
}

void MixerTool::show() {
  std::vector<MixerSpeakerData> rows;
  for (const ToolSpeaker& speaker : people_.list()) {
    const double kept = editing_->levels().speakerGain(speaker.id).value().value;
    rows.push_back(
        {speaker.id, speaker.name, speaker.color, speaker.isUnlinked, held_.shown(speaker.id, kept)});
  }
  speakers_.assign(std::move(rows));
  Q_EMIT changed();
}

bool MixerTool::canReset() const {
  return isTurned(masterDb_) || std::ranges::any_of(speakers_.rows(), [](const MixerSpeakerData& speaker) {
           return isTurned(speaker.gainDb);
         });
}

QString MixerTool::masterText() const {
  if (!isTurned(masterDb_)) return {};
  return QStringLiteral("The whole mix is %1 dB %2.")
      .arg(std::abs(masterDb_), 0, 'f', 1)
      .arg(masterDb_ < 0 ? QStringLiteral("quieter") : QStringLiteral("louder"));
}

void MixerTool::previewGain(const QString& speakerId, double gainDb) {
  held_.hold(speakerId, gainDb);
  editing_->levels().setSpeakerGainLive(editing_->scope(), speakerId, {gainDb});
  show();
}

void MixerTool::commitGain(const QString& speakerId, double gainDb) {
  const quint64 change = held_.hold(speakerId, gainDb);
  launch(commit(editing_, speakerId, {gainDb}, this, change), "setting a speaker's level");
}

Task<> MixerTool::commit(std::shared_ptr<TranscriptEditCubit> editing, QString speakerId, Decibels gain,
                         QPointer<MixerTool> tool, quint64 change) {
  co_await editing->levels().setSpeakerGain(editing->scope(), speakerId, gain);
  if (!tool) co_return;
  tool->held_.answered(speakerId, change);
  tool->show();
}

void MixerTool::reset() {
  QStringList ids;
  for (const MixerSpeakerData& speaker : speakers_.rows()) {
    ids << speaker.id;
    editing_->levels().setSpeakerGainLive(editing_->scope(), speaker.id, {0});
  }
  launch(resetAll(editing_, ids), "putting the speakers back to 0 dB");
}

Task<> MixerTool::resetAll(std::shared_ptr<TranscriptEditCubit> editing, QStringList ids) {
  EditScope scope = editing->scope();
  scope.asked = editing->session().deeds().now();  // One step.
  Levels& levels = editing->levels();
  for (const QString& id : ids) co_await levels.setSpeakerGain(scope, id, {0});
  if (co_await levels.getMasterGain(scope) != Decibels{0}) co_await levels.setMasterGain(scope, {0});
}

void MixerTool::toggleAutoLevel() {
  const auto toggle = [](std::shared_ptr<TranscriptEditCubit> editing) -> Task<> {
    const bool isOn = editing->state().sound.treatments.autoLevelEnabled;
    co_await editing->treatments().setAutoLevelEnabled(editing->scope(), !isOn);
  };
  launch(toggle(editing_), "balancing the speakers");
}
