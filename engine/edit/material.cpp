#include "engine/edit/material.h"

#include "engine/media/engine_error.h"

namespace engine {

Material::Material() {
  // Number 0 always stands for none.
  sources_.add({});
  textNumber(QString());
  speakers_.add({});
  units_.add({});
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
  if (speakers_.size() > UINT16_MAX) throw EngineError("There are too many speakers");
  const auto number = uint16_t(speakers_.add(id));
  speakerNumbers_.insert(id, number);
  return number;
}

std::optional<Unit> Material::bornUnit(uint64_t id) const {
  if (id == 0 || id >= units_.size() || units_[uint32_t(id)].id != id) return std::nullopt;
  return units_[uint32_t(id)];
}

Unit Material::addUnit(Unit unit) {
  unit.id = units_.size();
  units_.add(unit);
  return unit;
}

void Material::restoreUnits(uint32_t highestId, const std::vector<EditList>& lists) {
  std::vector<Unit> units(size_t(highestId) + 1);
  for (const EditList& list : lists) {
    list.forEach(0, list.size(), [&](Unit unit, uint32_t, uint64_t) {
      if (unit.id > highestId) throw EngineError("The project can't be deserialized: a unit is out of place");
      unit.settle();
      units[unit.id] = unit;
    });
  }
  for (uint32_t id = units_.size(); id <= highestId; ++id) units_.add(units[id]);
}

}  // namespace engine
