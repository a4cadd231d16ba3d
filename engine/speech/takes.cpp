/*
 * Finds the spoken takes a pending group can choose from, and turns a back end's words into units
 * of an edit. take() and chosen() both go through of(), which throws for a group without speech
 * and otherwise fills in a group nobody has added, from what lies in the edit. unitsOf() stands
 * apart: it lays words end to end over one sound.
 */
#include "engine/speech/takes.h"

#include "engine/edit/words/spoken_units.h"
#include "engine/media/engine_error.h"

namespace engine {

Takes::Group& Takes::of(uint64_t group, const Editor& editor) {
  const EditList& list = editor.list();
  const Material& material = *editor.state().material;
  const auto span = spokenBy(group, list, material);
  // This comes before the look into groups_, so a group that was added but has no speech in this
  // edit throws too.
  if (!span) throw EngineError("There is no speech in the pending edit " + std::to_string(group));
  const auto [place, isNew] = groups_.try_emplace(group);
  if (!isNew) return place->second;
  Take saved{material.source(list[span->first].source).name.toInt(), {}};
  for (uint32_t i = span->first; i < span->end; ++i) saved.units.push_back(list[i]);
  // A word that only got another spelling is there twice, with the same sound.
  int replaced = 0;
  // Say two words were spoken anew and a third was only respelled: three pending deletes count 3,
  // the respelled twin takes 1 off, and 2 are left.
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t index, uint64_t) {
    const bool isNew = index >= span->first && index < span->end;
    if (unit.group != group || unit.is(kSilence) || isNew) return;
    replaced += unit.is(kPendingDelete) ? 1 : -1;
  });
  place->second = {{std::move(saved)}, uint32_t(std::max(0, replaced)), std::nullopt};
  return place->second;
}

const Takes::Take& Takes::take(uint64_t group, uint64_t index, const Editor& editor) {
  const Group& found = of(group, editor);
  if (index >= found.takes.size()) throw EngineError("There is no take " + std::to_string(index));
  return found.takes[index];
}

uint32_t Takes::chosen(uint64_t group, const Editor& editor) {
  const std::vector<Take>& takes = of(group, editor).takes;
  const EditList& list = editor.list();
  // of() has thrown by now if the group has no speech, so the span is there.
  const uint32_t source = list[spokenBy(group, list, *editor.state().material)->first].source;
  const auto take = std::ranges::find_if(
      takes, [=](const Take& candidate) { return candidate.units.front().source == source; });
  return take == takes.end() ? 0 : uint32_t(take - takes.begin());
}

std::vector<Unit> unitsOf(const QList<SpokenWord>& words, uint32_t source, Material& material,
                          const Unit& like) {
  const auto frames = uint32_t(material.source(source).frames);
  std::vector<Unit> units;
  std::vector<QString> texts;
  QString silent;
  for (const SpokenWord& word : words) {
    const auto start = uint32_t(std::min<qint64>(word.start * kFramesPerMillisecond, frames));
    if (word.end > word.start && start < frames) {
      units.push_back({.source = source, .start = start, .speaker = like.speaker, .gainDb = like.gainDb});
      texts.push_back(silent + word.text);
      silent.clear();
    } else if (texts.empty()) {
      silent += word.text + u' ';
    } else {
      texts.back() += u' ' + word.text;
    }
  }
  if (units.empty()) throw EngineError("The back end's speech can't be read");
  // The words share the sound without gaps: with starts at 100 and 4000 in 9000 frames, the units
  // become 0 to 4000 and 4000 to 9000.
  units.front().start = 0;
  for (size_t i = 0; i < units.size(); ++i) {
    units[i].frames = (i + 1 < units.size() ? units[i + 1].start : frames) - units[i].start;
    units[i].text = material.textNumber(texts[i]);
  }
  return units;
}

}  // namespace engine
