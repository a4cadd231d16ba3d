#include "engine/operations/transcript_records.h"

namespace engine {

namespace {

qint64 millisecondsOf(uint64_t frames) { return qint64((frames * 1000 + kWorkingRate / 2) / kWorkingRate); }

ApiWordEntry wordOf(const Unit& unit, const Material& material, int32_t index, uint64_t frame) {
  ApiWordEntry word;
  word.stateIndex = index;
  word.unitId = unit.id;
  if (!unit.is(kSilence)) word.text = material.text(unit.text);
  word.startMs = millisecondsOf(frame);
  word.endMs = millisecondsOf(frame + unit.heardFrames());
  word.isPendingInsert = unit.is(kPendingInsert);
  word.isPendingDelete = unit.is(kPendingDelete);
  if (unit.group != 0) word.groupId = unit.group;
  word.paragraphStart = unit.is(kParagraphStart);
  word.isImported = unit.is(kImported);
  if (word.isImported) word.importFilename = material.source(unit.source).name;
  word.isSilence = unit.is(kSilence);
  if (word.isSilence) word.silenceDurationMs = millisecondsOf(unit.frames);
  word.gainDb = unit.gainDb;
  return word;
}

}  // namespace

WireList<ApiSpeakerGroup> speakerGroups(const EditList& list, const Material& material,
                                        const std::vector<int32_t>* currentIndexes) {
  WireList<ApiSpeakerGroup> groups;
  uint16_t speaker = 0;
  uint32_t importedFrom = 0;
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t index, uint64_t frame) {
    const uint32_t imported = unit.is(kImported) ? unit.source : 0;
    if (groups.isEmpty() || unit.speaker != speaker || imported != importedFrom) {
      ApiSpeakerGroup group;
      group.speakerId = material.speaker(unit.speaker);
      group.startMs = millisecondsOf(frame);
      group.isImported = imported != 0;
      if (group.isImported) group.importFilename = material.source(imported).name;
      groups.append(std::move(group));
      speaker = unit.speaker;
      importedFrom = imported;
    }
    ApiSpeakerGroup& group = groups.last();
    const int32_t current = currentIndexes == nullptr ? int32_t(index) : (*currentIndexes)[unit.id];
    group.words.append(wordOf(unit, material, current, frame));
    const ApiWordEntry& word = group.words.constLast();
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
