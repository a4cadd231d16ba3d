/*
 * Numbers the sounds, texts, speakers and units that edits refer to. Texts and speakers are looked
 * up in a hash first, so an equal one gets its old number again. Units live in two places: those
 * of a stored project in `restored_`, sorted by id and possibly with gaps, later ones in `units_`,
 * at their id less `restoredIds_`. Restoring after adding would shift that offset and with it the
 * ids of added units.
 */
#include "engine/edit/material.h"

#include <algorithm>
#include <ranges>
#include <unordered_set>

#include "engine/media/engine_error.h"

namespace engine {

Material::Material() {
  // Number 0 always stands for none.
  sources_.add({});
  // Unlike a plain add, this also enters the text in `textNumbers_`, so that it isn't added again
  // when asked for.
  textNumber(QString());
  speakers_.add({});
  units_.add({});
}

uint32_t Material::addSource(Source source) {
  if (sources_.size() == kMostSounds) throw EngineError("The project has too many sounds");
  return sources_.add(std::move(source));
}

uint32_t Material::textNumber(const QString& text) {
  const auto known = textNumbers_.constFind(text);
  if (known != textNumbers_.cend()) return *known;
  const uint32_t number = texts_.add(text);
  textNumbers_.insert(text, number);
  return number;
}

std::optional<QString> Material::speaker(uint16_t number) const {
  return number == 0 ? std::nullopt : std::optional(speakers_[number]);
}

uint16_t Material::speakerNumber(const QString& id) {
  const auto known = speakerNumbers_.constFind(id);
  if (known != speakerNumbers_.cend()) return *known;
  // Entry 0 counts too, so 65535 is the last number given and the cast below loses nothing.
  if (speakers_.size() > UINT16_MAX) throw EngineError("There are too many speakers");
  const auto number = uint16_t(speakers_.add(id));
  speakerNumbers_.insert(id, number);
  return number;
}

const QString& Material::topicOf(const Unit& unit) const {
  static const QString none;
  if (topics_.empty() || unit.is(kSilence) || unit.source == 0 || source(unit.source).isImported) return none;
  // By its middle: its start may have been corrected.
  const Unit& sound = unit.firstSound();
  const uint64_t middle = sound.pace().recorded(sound.start + sound.frames / 2);
  // With topics at 1000 and 5000, a middle of 4000 finds the second and steps back to the first;
  // 500 lies before both and has none.
  const auto next = std::ranges::upper_bound(topics_, middle, {}, &Topic::start);
  return next == topics_.begin() ? none : std::prev(next)->title;
}

std::optional<Unit> Material::bornUnit(uint64_t id) const {
  if (id > restoredIds_)
    return id < unitCount() ? std::optional(units_[uint32_t(id) - restoredIds_]) : std::nullopt;
  const auto unit = std::ranges::lower_bound(restored_, id, {}, &Unit::id);
  return unit != restored_.end() && unit->id == id ? std::optional(*unit) : std::nullopt;
}

Unit Material::addUnit(Unit unit) {
  // Read before the add, while the count is still the next free id: if 100 was the highest
  // restored one, this is 101, kept at `units_[1]`.
  unit.id = unitCount();
  units_.add(unit);
  return unit;
}

void Material::restoreUnits(uint32_t highestId, const std::vector<EditList>& lists) {
  std::unordered_set<const EditList::Leaf*> seen;
  std::vector<bool> isKnown(size_t(highestId) + 1);
  for (const Unit& unit : restored_) isKnown[unit.id] = true;
  // Where lists differ, the last one tells how a unit came into being.
  for (const EditList& list : lists | std::views::reverse) {
    for (const EditList::Entry& entry : list.entries()) {
      // Lists can share leaves; each leaf is read once.
      if (!seen.insert(entry.leaf.get()).second) continue;
      for (Unit unit : entry.leaf->units) {
        if (unit.id > highestId)
          throw EngineError("The project can't be deserialized: a unit is out of place");
        if (isKnown[unit.id]) continue;
        isKnown[unit.id] = true;
        unit.settle();
        restored_.push_back(unit);
      }
    }
  }
  // bornUnit() does a binary search here and needs this order.
  if (!std::ranges::is_sorted(restored_, {}, &Unit::id)) std::ranges::sort(restored_, {}, &Unit::id);
  restoredIds_ = highestId;
}

}  // namespace engine
