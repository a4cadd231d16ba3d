#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/edit/unit.h"

namespace engine {

/// The units of an edit in their order: an immutable value. A copy is one pointer, so every step of the
/// history and every thread has its own. An edit makes a new list that shares all leaves it didn't touch.
class EditList {
 public:
  /// Up to 256 consecutive units, and what can be told of them without looking at each.
  struct Leaf {
    explicit Leaf(std::vector<Unit> content);

    const uint64_t id = nextId();  ///< no other leaf of this process ever has it
    std::vector<Unit> units;
    uint64_t heardFrames = 0;
    uint32_t lowestId = UINT32_MAX, highestId = 0;
    uint32_t lowestGroup = UINT32_MAX, highestGroup = 0;
    bool hasSoft = false;  ///< Unit::isSoft

    bool hasGroups() const { return highestGroup > 0; }

   private:
    static uint64_t nextId();
  };
  /// A leaf and what stands before it.
  struct Entry {
    std::shared_ptr<const Leaf> leaf;
    uint32_t firstIndex = 0;
    uint64_t firstFrame = 0;
  };

  EditList() = default;
  static EditList of(std::span<const Unit> units);
  static EditList ofLeaves(std::span<const std::shared_ptr<const Leaf>> leaves);

  uint32_t size() const { return spine_->size; }
  bool isEmpty() const { return size() == 0; }
  uint64_t frames() const { return spine_->frames; }
  /// Whether any of them is one: Unit::isSoft.
  bool hasSoft() const { return spine_->hasSoft; }
  const std::vector<Entry>& entries() const { return spine_->entries; }
  const Unit& operator[](uint32_t index) const;
  /// For an index from outside: both throw EngineError when no unit has it.
  uint32_t checked(uint64_t index) const;
  const Unit& at(uint64_t index) const { return (*this)[checked(index)]; }

  /// The frame at which a unit begins; the length of the whole for an index past the end.
  uint64_t frameOf(uint32_t index) const;
  /// The unit that is heard at a frame.
  std::optional<uint32_t> indexAt(uint64_t frame) const;
  std::optional<uint32_t> indexOf(uint64_t unitId) const;

  /// From unit `first` on, `old` has given way to `fresh`. All else is the same.
  struct Difference {
    uint32_t first = 0;
    std::vector<Unit> old, fresh;
  };
  Difference differenceTo(const EditList& next) const;

  /// Where the sound at a frame of this list is heard in a list that was made from it: what stands behind a
  /// change moves with it, and what was taken out leads to the place where it was.
  uint64_t placeIn(const EditList& next, uint64_t frame) const;

  /// This list without the edit that led from `before` to `after`, one of those that it came of. None when a
  /// later one has changed what that had put in.
  std::optional<EditList> without(const EditList& before, const EditList& after) const;

  /// The one edit: the units from `from` up to `to` are replaced by those of `middle`.
  EditList splice(uint32_t from, uint32_t to, const EditList& middle) const;
  EditList slice(uint32_t from, uint32_t to) const;
  EditList erase(uint32_t from, uint32_t to) const { return splice(from, to, {}); }
  EditList insert(uint32_t at, const EditList& units) const { return splice(at, at, units); }

  enum class Change { Keep, Replace, Drop };
  /// Lets `change(unit)` rewrite or drop the units from `from` up to `to`.
  template <class Function>
  EditList changeRange(uint32_t from, uint32_t to, Function change) const {
    return rewrite([=](const Entry& entry) { return entry.firstIndex < to && endOf(entry) > from; },
                   [&](Unit& unit, uint32_t index) {
                     return index >= from && index < to ? change(unit) : Change::Keep;
                   });
  }
  /// Changes the units of pending groups, from the lowest to the highest id.
  template <class Function>
  EditList changeGroups(uint32_t lowest, uint32_t highest, Function change) const {
    return rewrite(
        [=](const Entry& entry) {
          return entry.leaf->hasGroups() && entry.leaf->lowestGroup <= highest &&
                 entry.leaf->highestGroup >= lowest;
        },
        [&](Unit& unit, uint32_t) {
          return unit.group >= lowest && unit.group <= highest && unit.group != 0 ? change(unit)
                                                                                  : Change::Keep;
        });
  }

  /// Lets write(unit, index, units) append any units in the place of each one from `from` up to `to`. It
  /// returns whether these aren't just the unit as it was.
  template <class Function>
  EditList rewriteRange(uint32_t from, uint32_t to, Function write) const {
    auto spine = std::make_shared<Spine>();
    spine->entries.reserve(entries().size());
    std::vector<Unit> units;
    for (const Entry& entry : entries()) {
      if (entry.firstIndex >= to || endOf(entry) <= from) {
        spine->add(entry.leaf);
        continue;
      }
      units.clear();
      bool isChanged = false;
      uint32_t index = entry.firstIndex;
      for (const Unit& unit : entry.leaf->units) {
        if (index >= from && index < to) {
          isChanged |= write(unit, index, units);
        } else {
          units.push_back(unit);
        }
        ++index;
      }
      isChanged ? spine->add(units) : spine->add(entry.leaf);
    }
    return EditList(std::move(spine));
  }

  /// Calls use(unit, index, firstFrame) for the units from `from` up to `to`.
  template <class Function>
  void forEach(uint32_t from, uint32_t to, Function use) const {
    if (from >= std::min(to, size())) return;
    for (size_t i = entryAt(from); i < entries().size() && entries()[i].firstIndex < to; ++i) {
      uint32_t index = entries()[i].firstIndex;
      uint64_t frame = entries()[i].firstFrame;
      for (const Unit& unit : entries()[i].leaf->units) {
        if (index >= from && index < to) use(unit, index, frame);
        ++index;
        frame += unit.heardFrames();
      }
    }
  }

  /// Whether both are the same list, not only equal ones.
  bool isSame(const EditList& other) const { return spine_ == other.spine_; }

 private:
  struct Spine {
    std::vector<Entry> entries;
    uint32_t size = 0;
    uint64_t frames = 0;
    bool hasSoft = false;

    void add(std::shared_ptr<const Leaf> leaf);
    void add(std::span<const Unit> units);
  };
  class Builder;

  explicit EditList(std::shared_ptr<const Spine> spine) : spine_(std::move(spine)) {}

  static uint32_t endOf(const Entry& entry) { return entry.firstIndex + uint32_t(entry.leaf->units.size()); }
  size_t entryAt(uint32_t index) const;
  uint64_t placeAroundChange(const EditList& next, uint64_t frame) const;

  template <class Wanted, class Function>
  EditList rewrite(Wanted isWanted, Function change) const {
    auto spine = std::make_shared<Spine>();
    spine->entries.reserve(entries().size());
    bool isChanged = false;
    for (const Entry& entry : entries()) {
      if (!isWanted(entry)) {
        spine->add(entry.leaf);
        continue;
      }
      std::vector<Unit> units;
      units.reserve(entry.leaf->units.size());
      bool isLeafChanged = false;
      uint32_t index = entry.firstIndex;
      for (Unit unit : entry.leaf->units) {
        const Change result = change(unit, index++);
        isLeafChanged |= result != Change::Keep;
        if (result != Change::Drop) units.push_back(unit);
      }
      spine->add(isLeafChanged ? std::make_shared<const Leaf>(std::move(units)) : entry.leaf);
      isChanged |= isLeafChanged;
    }
    return isChanged ? EditList(std::move(spine)) : *this;
  }

  static const std::shared_ptr<const Spine>& emptySpine();

  std::shared_ptr<const Spine> spine_ = emptySpine();
};

}  // namespace engine
