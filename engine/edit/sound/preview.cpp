/*
 * Lays the values of a dragged control over a snapshot and returns the result. The take is spliced
 * in first, so gain and timing, which look their unit up by id, find the units that it brings.
 * Levels and speaker settings go into a new mix, as the one in the snapshot is shared.
 */
#include "engine/edit/sound/preview.h"

#include "engine/edit/words/spoken_units.h"

namespace engine {

namespace {

template <class Change>
void changeUnit(EditList& list, uint32_t id, Change change) {
  // An id that the list no longer has changes nothing.
  const auto index = list.indexOf(id);
  if (!index) return;
  list = list.changeRange(*index, *index + 1, [&](Unit& unit) {
    change(unit);
    return EditList::Change::Replace;
  });
}

}  // namespace

Snapshot Preview::over(Snapshot edit) const {
  if (take) {
    if (const auto place = spokenBy(take->group, edit.list, *edit.material))
      edit.list = edit.list.splice(place->first, place->end, EditList::of(take->units));
  }
  if (gain) {
    changeUnit(edit.list, gain->unitId,
               [&](Unit& unit) { changeSound(unit, [&](Unit& sound) { sound.gainDb = gain->gainDb; }); });
  }
  if (timing) {
    changeUnit(edit.list, timing->unitId, [&](Unit& unit) {
      // The pace is read before start, length and flags change and is set again last, so the unit
      // keeps it. Without kHasPieces, soundOf() goes by the unit's own start and length instead of
      // its first piece.
      const Pace pace = unit.pace();
      unit.start = timing->start;
      unit.frames = timing->frames;
      unit.set(kHasPieces, false);
      unit.set(kPace, false);
      unit.setPace(pace);
    });
  }
  // With nothing to change in the mix, the snapshot keeps the one it shares and no copy is made.
  if (speakerDb.empty() && speakerAngles.empty() && clipDb.empty() && !levels) return edit;
  Mix mix = *edit.mix;
  for (const auto& [speaker, gainDb] : speakerDb) mix.speakerDb[speaker] = gainDb;
  for (const auto& [speaker, angle] : speakerAngles) mix.speakerAngles[speaker] = angle;
  for (MusicClip& clip : mix.music) {
    if (const auto gainDb = clipDb.find(clip.id); gainDb != clipDb.end()) clip.gainDb = gainDb->second;
  }
  if (levels) mix.levels = *levels;
  edit.mix = std::make_shared<const Mix>(std::move(mix));
  return edit;
}

}  // namespace engine
