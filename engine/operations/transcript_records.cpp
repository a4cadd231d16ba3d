#include "engine/operations/transcript_records.h"

namespace engine {

namespace {

/// Fills in a fresh record.
void describe(ApiWordEntry& word, const Unit& unit, const Material& material, int32_t index, uint64_t frame) {
  word.stateIndex = index;
  word.unitId = unit.id;
  word.startMs = millisecondsOf(frame);
  word.endMs = millisecondsOf(frame + unit.heardFrames());
  word.gainDb = unit.gainDb;
  word.paragraphStart = unit.is(kParagraphStart);
  word.isSilence = unit.is(kSilence);
  if (word.isSilence) {
    word.silenceDurationMs = millisecondsOf(unit.frames);
  } else {
    word.text = material.text(unit.text);
  }
  if (unit.group != 0) {
    word.groupId = unit.group;
    word.isPendingInsert = unit.is(kPendingInsert);
    word.isPendingDelete = unit.is(kPendingDelete);
  }
  word.isImported = unit.is(kImported);
  if (word.isImported) word.importFilename = material.source(unit.source).name;
}

/// Whether two neighbours belong to the same speaker, or the same added sound.
bool belongTogether(const Unit& a, const Unit& b) {
  return a.speaker == b.speaker && a.is(kImported) == b.is(kImported) &&
         (!a.is(kImported) || a.source == b.source);
}

/// How many units each group has.
std::vector<qsizetype> groupSizes(const EditList& list) {
  std::vector<qsizetype> sizes;
  Unit last;
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t, uint64_t) {
    if (sizes.empty() || !belongTogether(last, unit)) sizes.push_back(0);
    ++sizes.back();
    last = unit;
  });
  return sizes;
}

}  // namespace

WireList<ApiSpeakerGroup> speakerGroups(const EditList& list, const Material& material,
                                        const std::vector<int32_t>* currentIndexes) {
  const std::vector<qsizetype> sizes = groupSizes(list);
  WireList<ApiSpeakerGroup> groups;
  groups.reserve(qsizetype(sizes.size()));
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t index, uint64_t frame) {
    if (groups.isEmpty() || groups.constLast().words.size() == sizes[size_t(groups.size()) - 1]) {
      ApiSpeakerGroup& group = groups.emplaceBack();
      group.speakerId = material.speaker(unit.speaker);
      group.startMs = millisecondsOf(frame);
      group.isImported = unit.is(kImported);
      if (group.isImported) group.importFilename = material.source(unit.source).name;
      group.words.reserve(sizes[size_t(groups.size()) - 1]);
    }
    ApiSpeakerGroup& group = groups.last();
    ApiWordEntry& word = group.words.emplaceBack();
    describe(word, unit, material, currentIndexes == nullptr ? int32_t(index) : (*currentIndexes)[unit.id],
             frame);
    group.endMs = word.endMs;
    if (word.text.isEmpty() || word.isPendingDelete) return;
    if (!group.text.isEmpty()) group.text += u' ';
    group.text += word.text;
  });
  return groups;
}

std::vector<int32_t> indexesById(const EditList& list, const Material& material) {
  std::vector<int32_t> indexes(material.unitCount(), -1);
  list.forEach(0, list.size(),
               [&](const Unit& unit, uint32_t index, uint64_t) { indexes[unit.id] = int32_t(index); });
  return indexes;
}

}  // namespace engine
