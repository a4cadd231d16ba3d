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

/// Where each group begins, and last the end of the list.
std::vector<uint32_t> groupBorders(const EditList& list) {
  std::vector<uint32_t> borders;
  const Unit* last = nullptr;
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t index, uint64_t) {
    if (last == nullptr || !belongTogether(*last, unit)) borders.push_back(index);
    last = &unit;
  });
  borders.push_back(list.size());
  return borders;
}

ApiSpeakerGroup speakerGroup(const EditList& list, uint32_t from, uint32_t to, const Material& material,
                             const std::vector<int32_t>* currentIndexes) {
  ApiSpeakerGroup group = {.speakerId = material.speaker(list[from].speaker)};
  group.words.reserve(to - from);
  list.forEach(from, to, [&](const Unit& unit, uint32_t index, uint64_t frame) {
    ApiWordEntry& word = group.words.emplaceBack();
    describe(word, unit, material, currentIndexes == nullptr ? int32_t(index) : (*currentIndexes)[unit.id],
             frame);
    if (word.text.isEmpty() || word.isPendingDelete) return;
    if (!group.text.isEmpty()) group.text += u' ';
    group.text += word.text;
  });
  const ApiWordEntry& first = group.words.constFirst();
  group.startMs = first.startMs;
  group.endMs = group.words.constLast().endMs;
  group.isImported = first.isImported;
  group.importFilename = first.importFilename;
  return group;
}

}  // namespace

void answerSpeakerGroups(const SpeakerGroupsReply& reply, const EditList& list, const Material& material,
                         const std::vector<int32_t>* currentIndexes) {
  const std::vector<uint32_t> borders = groupBorders(list);
  reply.itemByItem(quint32(borders.size() - 1), [&](quint32 i) {
    return speakerGroup(list, borders[i], borders[i + 1], material, currentIndexes);
  });
}

std::vector<int32_t> indexesById(const EditList& list, const Material& material) {
  std::vector<int32_t> indexes(material.unitCount(), -1);
  list.forEach(0, list.size(),
               [&](const Unit& unit, uint32_t index, uint64_t) { indexes[unit.id] = int32_t(index); });
  return indexes;
}

}  // namespace engine
