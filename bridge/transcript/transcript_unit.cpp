/*
 * Works out once for each block where its units start in time and text, and compares units that
 * may stand in different blocks. The constructor sums up lengths, so a unit reads its time and
 * text from two neighbouring entries. Names are referred to by numbers that hold within one block,
 * so comparing two units goes by the names' text.
 */
#include "bridge/transcript/transcript_unit.h"

TranscriptBlock::TranscriptBlock(ApiTranscriptBlock record) : units(std::move(record)) {
  const auto count = quint32(units.unitIds.size());
  heardFrames.reserve(count + 1);
  textStarts.reserve(count + 1);
  quint64 frames = 0;
  quint32 textEnd = 0;
  // Reads the unit behind `unit` too, so it must not be asked about the last one.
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
    // A pending deletion adds no time, yet its text counts below. Frames of 4800, 4800 (deleted)
    // and 2400 give 0, 4800, 4800 and 7200.
    if (!(flags & quint16(TranscriptFlag::PendingDelete))) frames += valueOf(units.frames, unit);
    textEnd += valueOf(units.textLengths, unit);
    // Unit 0 is never listed, since its predecessor isn't in this block.
    if (unit > 0 && !belongsToNext(unit - 1)) runStarts.push_back(unit);
  }
  heardFrames.push_back(frames);
  textStarts.push_back(textEnd);
}

namespace {

/// Whether two units have the same of their blocks' names, without a copy: tens of thousands are compared at
/// once.
bool hasSameName(const ApiTranscriptBlock& a, quint32 unit, const ApiTranscriptBlock& b, quint32 other,
                 WireList<quint16> ApiTranscriptBlock::* names) {
  const quint16 one = TranscriptBlock::valueOf(a.*names, unit);
  const quint16 two = TranscriptBlock::valueOf(b.*names, other);
  // 0 stands for no name and matches only another 0; other numbers count from 1.
  return one == 0 || two == 0 ? one == two : QStringView(a.names[one - 1]) == b.names[two - 1];
}

}  // namespace

bool TranscriptUnit::belongsTo(const TranscriptUnit& other) const {
  using Block = ApiTranscriptBlock;
  return isImported() == other.isImported() &&
         hasSameName(units(), offset_, other.units(), other.offset_, &Block::speakerIds) &&
         hasSameName(units(), offset_, other.units(), other.offset_, &Block::importFilenames);
}

bool TranscriptUnit::showsSame(const TranscriptUnit& other) const {
  const auto equal = [&](auto list) {
    return TranscriptBlock::valueOf(units().*list, offset_) ==
           TranscriptBlock::valueOf(other.units().*list, other.offset_);
  };
  using Block = ApiTranscriptBlock;
  // Numbers are compared first and texts later, as the first difference ends it.
  return id() == other.id() && equal(&Block::frames) && equal(&Block::flags) && equal(&Block::groupIds) &&
         equal(&Block::variantGroupIds) && equal(&Block::gainsDb) && text() == other.text() &&
         hasSameName(units(), offset_, other.units(), other.offset_, &Block::topics) && belongsTo(other);
}
