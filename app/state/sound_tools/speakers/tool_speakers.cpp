/*
 * Turns the speaker runs of the transcript into a list of people with names and colours, in order
 * of first appearance. While a tool shows it, each state change of the session reaches follow(),
 * which starts load() only when the ids, the links or the commit differ. load() replaces the list
 * and then signals it, while speakerAt() answers straight from the runs.
 */
#include "app/state/sound_tools/speakers/tool_speakers.h"

#include <QPointer>
#include <algorithm>

ToolSpeakers::ToolSpeakers(std::shared_ptr<TranscriptEditCubit> editing, TimelineDelegate& people)
    : editing_(std::move(editing)), people_(people) {
  connect(&editing_->session(), &EditSession::stateChanged, this, [this] {
    if (shown_ > 0) follow();
  });
}

void ToolSpeakers::beginShowing() {
  ++shown_;
  links_ = -1;  // What people are called may have changed meanwhile.
  follow();
}

void ToolSpeakers::follow() {
  const TranscriptEditState& state = editing_->state();
  const bool isOther = links_ != state.speakerLinksVersion || composition_ != state.history.currentCommitId;
  if (!isOther && transcript_.isSame(state.transcript)) return;
  // Taken over even when the list stays as it is, because speakerAt() reads these runs.
  transcript_ = state.transcript;
  runs_ = transcript_.speakerRuns();
  QStringList ids;
  for (const auto& run : runs_)
    if (!run.speakerId.isEmpty() && !ids.contains(run.speakerId)) ids << run.speakerId;
  // Runs of A, B, A give the ids A, B. If an edit leaves A, B, nobody has to be read again.
  if (!isOther && ids == ids_) return;
  ids_ = ids;
  links_ = state.speakerLinksVersion;
  composition_ = state.history.currentCommitId;
  launch(load(this, ids, loads_.next()), "reading who speaks");
}

Task<> ToolSpeakers::load(QPointer<ToolSpeakers> speakers, QStringList ids, Generation::Ticket load) {
  const auto contacts =
      co_await speakers->people_.loadSpeakerContacts(QSet<QString>(ids.cbegin(), ids.cend()));
  // Another load may have begun during the wait. Only the latest one may write, or an old answer
  // would replace a newer list.
  if (!load.isCurrent()) co_return;
  speakers->list_.clear();
  for (const QString& id : ids) {
    const auto known = contacts.constFind(id);
    const auto contact = known == contacts.cend() ? std::nullopt : std::optional(*known);
    speakers->list_.push_back(speakerOf(id, contact, speakers->people_.getSpeakerColor(id, contact)));
  }
  speakers->isLoading_ = false;
  Q_EMIT speakers->loaded();
}

ToolSpeaker ToolSpeakers::speakerOf(const QString& id, const std::optional<SpeakerContact>& contact,
                                    const QColor& color) {
  const QString name = contact ? contact->displayName : QStringLiteral("Unknown speaker");
  return {id, name, color, !contact};
}

QString ToolSpeakers::speakerAt(quint32 stateIndex) {
  // Finds the first run that starts after the unit, so the one before it holds the answer. With
  // runs starting at 0, 10 and 25, unit 12 stops at 25 and gives the run from 10. A unit before
  // the first run gives an empty id.
  const auto behind = std::ranges::upper_bound(
      runs_, stateIndex, {}, [](const TranscriptSnapshot::SpeakerRun& run) { return run.units.first; });
  return behind == runs_.begin() ? QString() : std::prev(behind)->speakerId;
}
