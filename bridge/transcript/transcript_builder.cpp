/*
 * Lays plain unit records out as the column-wise blocks that the engine would send, and makes a
 * snapshot from them. Each unit adds one entry to the columns of the current block; its text is
 * joined to the block's text, with the length kept beside it, and its names become numbers into
 * the block's own list.
 */
#include "bridge/transcript/transcript_builder.h"

#include <atomic>

namespace {

// 400 units make blocks of 192, 192 and 16.
constexpr qsizetype kBlockSize = 192;

quint16 flagsOf(const TranscriptUnitRecord& unit) {
  const auto bit = [](bool isSet, TranscriptFlag flag) { return isSet ? quint16(flag) : quint16(0); };
  return bit(unit.isSilence, TranscriptFlag::Silence) |
         bit(unit.startsParagraph, TranscriptFlag::ParagraphStart) |
         bit(unit.isImported, TranscriptFlag::Imported) |
         bit(unit.isPendingInsert, TranscriptFlag::PendingInsert) |
         bit(unit.isPendingDelete, TranscriptFlag::PendingDelete) |
         bit(unit.hasMusic, TranscriptFlag::Music) | bit(unit.isProcessing, TranscriptFlag::Processing);
}

// Numbers count from 1, as 0 stands for no name. Speakers, files and topics share one list, so
// equal names get the same number within a block, but not across blocks.
quint16 numberOf(const QString& name, WireList<QString>& names) {
  if (name.isEmpty()) return 0;
  qsizetype place = names.indexOf(name);
  if (place < 0) {
    place = names.size();
    names.append(name);
  }
  return quint16(place + 1);
}

}  // namespace

ApiTranscriptBlocks makeTranscriptBlocks(const QList<TranscriptUnitRecord>& units, quint64 version) {
  // Shared by all calls, so that blocks of different transcripts don't get the same id: `updated`
  // would keep the older block of the two.
  static std::atomic<quint64> lastBlock = 0;
  ApiTranscriptBlocks blocks = {.version = version};
  for (qsizetype i = 0; i < units.size(); ++i) {
    if (i % kBlockSize == 0) {
      blocks.newBlocks.append({.blockId = ++lastBlock});
      blocks.blockIds.append(lastBlock);
    }
    const TranscriptUnitRecord& unit = units[i];
    ApiTranscriptBlock& block = blocks.newBlocks.last();
    block.unitIds.append(unit.id == 0 ? quint64(i) + 1 : unit.id);
    // 48 frames to the millisecond: the default of 300 ms gives 14400.
    block.frames.append(quint32(unit.durationMs * 48));
    block.flags.append(flagsOf(unit));
    block.text += unit.text;
    block.textLengths.append(quint32(unit.text.size()));
    block.speakerIds.append(numberOf(unit.speakerId, block.names));
    block.importFilenames.append(numberOf(unit.importFilename, block.names));
    block.topics.append(numberOf(unit.topic, block.names));
    block.groupIds.append(unit.groupId);
    block.variantGroupIds.append(unit.variantGroupId);
    block.gainsDb.append(unit.gainDb);
  }
  return blocks;
}

TranscriptSnapshot makeTranscript(const QList<TranscriptUnitRecord>& units, quint64 version) {
  // An empty snapshot holds no blocks to reuse, so the reply has to bring every block it lists, as
  // it does here.
  return TranscriptSnapshot().updated(makeTranscriptBlocks(units, version));
}
