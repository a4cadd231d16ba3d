#include "bridge/transcript/transcript_unit.h"

TranscriptBlock::TranscriptBlock(ApiTranscriptBlock record) : units(std::move(record)) {
  const auto count = quint32(units.unitIds.size());
  heardFrames.reserve(count + 1);
  textStarts.reserve(count + 1);
  quint64 frames = 0;
  quint32 textEnd = 0;
  const auto belongsToNext = [this](quint32 unit) {
    return valueOf(units.speakerIds, unit) == valueOf(units.speakerIds, unit + 1) &&
           valueOf(units.importFilenames, unit) == valueOf(units.importFilenames, unit + 1) &&
           (valueOf(units.flags, unit) & quint16(TranscriptFlag::Imported)) ==
               (valueOf(units.flags, unit + 1) & quint16(TranscriptFlag::Imported));
  };
  for (quint32 unit = 0; unit < count; ++unit) {
    const quint16 flags = valueOf(units.flags, unit);
    allFlags |= flags;
    heardFrames.push_back(frames);
    textStarts.push_back(textEnd);
    if (!(flags & quint16(TranscriptFlag::PendingDelete))) frames += valueOf(units.frames, unit);
    textEnd += valueOf(units.textLengths, unit);
    if (unit > 0 && !belongsToNext(unit - 1)) runStarts.push_back(unit);
  }
  heardFrames.push_back(frames);
  textStarts.push_back(textEnd);
}

bool TranscriptUnit::belongsTo(const TranscriptUnit& other) const {
  const auto hasSame = [&](auto names) {
    return block().nameOf(units().*names, offset_) == other.block().nameOf(other.units().*names, other.offset_);
  };
  return isImported() == other.isImported() && hasSame(&ApiTranscriptBlock::speakerIds) &&
         hasSame(&ApiTranscriptBlock::importFilenames);
}

bool TranscriptUnit::showsSame(const TranscriptUnit& other) const {
  const auto equal = [&](auto list) {
    return TranscriptBlock::valueOf(units().*list, offset_) ==
           TranscriptBlock::valueOf(other.units().*list, other.offset_);
  };
  using Block = ApiTranscriptBlock;
  return id() == other.id() && equal(&Block::frames) && equal(&Block::flags) && equal(&Block::groupIds) &&
         equal(&Block::variantGroupIds) && equal(&Block::gainsDb) && text() == other.text() &&
         topic() == other.topic() && belongsTo(other);
}
