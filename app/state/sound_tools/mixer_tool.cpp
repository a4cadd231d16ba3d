#include "app/state/sound_tools/mixer_tool.h"

#include <QPointer>
#include <cmath>

#include "app/state/editing/sound/levels.h"
#include "app/state/editing/sound/treatments.h"
#include "core/values/level_limits.h"
#include "core/waiting/best_effort.h"

namespace {

constexpr double kAtZeroDb = 0.05;

double faderDb(double gainDb) { return std::clamp(gainDb, kLowestLevel, kHighestLevel); }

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
  const auto readAll = [](std::shared_ptr<TranscriptEditCubit> editing, QStringList ids) -> Task<> {
    std::vector<Task<Decibels>> gains;
    for (const QString& id : ids) gains.push_back(editing->levels().getSpeakerGain(editing->scope(), id));
    for (Task<Decibels>& gain : gains) co_await gain;
  };
  co_await bestEffort(readAll(editing, ids), QStringLiteral("The speakers' levels couldn't be read"));
  if (!read.isCurrent()) co_return;
  tool->isLoading_ = false;
  tool->show();
}

void MixerTool::show() {
  std::vector<MixerSpeakerData> rows;
  for (const ToolSpeaker& speaker : people_.list()) {
    const double kept = editing_->levels().speakerGain(speaker.id).value().value;
    rows.push_back({speaker.id, speaker.name, speaker.initials, speaker.color, speaker.isUnlinked,
                    held_.shown(speaker.id, kept)});
  }
  speakers_.assign(std::move(rows));
  Q_EMIT changed();
}

bool MixerTool::canReset() const {
  return std::ranges::any_of(speakers_.rows(), [](const MixerSpeakerData& speaker) {
    return std::abs(speaker.gainDb) >= kAtZeroDb;
  });
}

void MixerTool::previewGain(const QString& speakerId, double gainDb) {
  held_.hold(speakerId, faderDb(gainDb));
  editing_->levels().setSpeakerGainLive(editing_->scope(), speakerId, {faderDb(gainDb)});
  show();
}

void MixerTool::commitGain(const QString& speakerId, double gainDb) {
  const quint64 change = held_.hold(speakerId, faderDb(gainDb));
  launch(commit(editing_, speakerId, {faderDb(gainDb)}, this, change), "setting a speaker's level");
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
  const EditScope scope = editing->scope();
  for (const QString& id : ids) co_await editing->levels().setSpeakerGain(scope, id, {0});
}

void MixerTool::toggleAutoLevel() {
  const auto toggle = [](std::shared_ptr<TranscriptEditCubit> editing) -> Task<> {
    const bool isOn = editing->state().sound.treatments.autoLevelEnabled;
    co_await editing->treatments().setAutoLevelEnabled(editing->scope(), !isOn);
  };
  launch(toggle(editing_), "balancing the speakers");
}
