/*
 * Turns an edit list into the two forms in which the application receives a transcript. For
 * speaker groups, one pass finds the borders and another the topic starts, and then each group is
 * built on its own, word by word. For blocks, each leaf of the list that the application doesn't
 * know yet is written out as columns of numbers with a shared table of names. Both forms shorten
 * words by the same rule, and neither changes the list or the material.
 */
#include "engine/operations/transcript_records.h"

#include <unordered_set>

#include "core/values/shown_text.h"

namespace engine {

namespace {

// The flags of a unit are those of a block.
static_assert(int(TranscriptFlag::Silence) == kSilence &&
              int(TranscriptFlag::ParagraphStart) == kParagraphStart &&
              int(TranscriptFlag::Imported) == kImported &&
              int(TranscriptFlag::PendingInsert) == kPendingInsert &&
              int(TranscriptFlag::PendingDelete) == kPendingDelete && int(TranscriptFlag::Music) == kMusic);

// Groups and blocks both take their words from here, so a long word is cut alike in both.
QString shownWord(const Unit& unit, const Material& material) {
  constexpr qsizetype kLongest = 1000;
  return shownText(material.text(unit.text), kLongest);
}

/// Fills in a fresh record.
void describe(ApiWordEntry& word, const Unit& unit, const Material& material, int32_t index, uint64_t frame) {
  word.stateIndex = index;
  word.unitId = unit.id;
  word.startMs = millisecondsOf(frame);
  word.endMs = millisecondsOf(frame + unit.heardFrames());
  word.gainDb = unit.gainDb;
  word.paragraphStart = unit.is(kParagraphStart);
  word.isSilence = unit.is(kSilence);
  // A silence keeps the empty text of a fresh record, and speakerGroup relies on that to leave it
  // out of the group's text.
  if (word.isSilence) {
    word.silenceDurationMs = millisecondsOf(unit.frames);
  } else {
    word.text = shownWord(unit, material);
  }
  if (unit.group != 0) {
    word.groupId = unit.group;
    word.isPendingInsert = unit.is(kPendingInsert);
    word.isPendingDelete = unit.is(kPendingDelete);
  }
  word.hasMusic = unit.is(kMusic);
  word.isImported = unit.is(kImported);
  if (word.isImported) word.importFilename = material.source(unit.source).name;
}

/// Whether two neighbours belong to the same speaker, or the same added sound.
bool belongTogether(const Unit& a, const Unit& b) {
  // The source counts only for added sounds: two imports in a row from different files are split
  // even if their speaker is the same, while recorded words of one speaker stay together across
  // sources.
  return a.speaker == b.speaker && a.is(kImported) == b.is(kImported) &&
         (!a.is(kImported) || a.source == b.source);
}

/// Where each group begins, and last the end of the list.
std::vector<uint32_t> groupBorders(const EditList& list) {
  // Speakers A, A, B give the borders 0, 2, 3, so each group runs from one border up to the next.
  // An empty list gives just 0, which means no groups.
  std::vector<uint32_t> borders;
  const Unit* last = nullptr;
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t index, uint64_t) {
    if (last == nullptr || !belongTogether(*last, unit)) borders.push_back(index);
    last = &unit;
  });
  borders.push_back(list.size());
  return borders;
}

/// The first word of each topic that the edit still holds, with its title.
QHash<uint32_t, QString> topicStarts(const EditList& list, const Material& material) {
  QHash<uint32_t, QString> starts;
  QSet<QString> found;
  if (material.topics().empty()) return starts;
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t index, uint64_t) {
    // A word about to be deleted can't carry a title, so the title moves on to the next word of
    // the topic that stays.
    if (unit.is(kPendingDelete)) return;
    const QString& topic = material.topicOf(unit);
    // Each title is shown once, even if its topic returns later: the topics X, Y, X mark only
    // places 0 and 1.
    if (topic.isEmpty() || found.contains(topic)) return;
    found.insert(topic);
    starts.insert(index, topic);
  });
  return starts;
}

// `to` is not included and must lie beyond `from`, because the first and last word are read
// without a check. The borders from groupBorders always fulfil this.
ApiSpeakerGroup speakerGroup(const EditList& list, uint32_t from, uint32_t to, const Material& material,
                             const UnitIndexes* currentIndexes, const QHash<uint32_t, QString>& topics) {
  ApiSpeakerGroup group = {.speakerId = material.speaker(list[from].speaker)};
  group.words.reserve(to - from);
  list.forEach(from, to, [&](const Unit& unit, uint32_t index, uint64_t frame) {
    ApiWordEntry& word = group.words.emplaceBack();
    // The word's own index serves as its place only if this list is the current edit. Otherwise
    // the place is looked up by id, with -1 for a word that the edit has lost.
    describe(word, unit, material,
             currentIndexes == nullptr ? int32_t(index) : currentIndexes->value(unit.id, -1), frame);
    // Topics are keyed by the place in this list, not by the stateIndex of the record.
    if (const auto topic = topics.constFind(index); topic != topics.cend()) word.topic = *topic;
    // Silences and words about to be deleted stay in `words` but not in the text: "so", a silence,
    // a deleted "well" and "yes" read "so yes".
    if (word.text.isEmpty() || word.isPendingDelete) return;
    if (!group.text.isEmpty()) group.text += u' ';
    group.text += word.text;
  });
  const auto isHeard = [](const ApiWordEntry& word) { return !word.isPendingDelete; };
  const auto hasMusic = [&](const ApiWordEntry& word) { return !isHeard(word) || word.hasMusic; };
  // Words about to be deleted don't count. The first test is needed because the second alone would
  // also hold for a group in which every word is to be deleted.
  group.isMusicLocked =
      std::ranges::any_of(group.words, isHeard) && std::ranges::all_of(group.words, hasMusic);
  const ApiWordEntry& first = group.words.constFirst();
  group.startMs = first.startMs;
  group.endMs = group.words.constLast().endMs;
  group.isImported = first.isImported;
  group.importFilename = first.importFilename;
  return group;
}

/// Puts the units of a leaf into the columns of a block.
class BlockWriter {
 public:
  explicit BlockWriter(const Material& material) : material_(material) {}

  // Works once per writer, since the finished block is moved out at the end; transcriptBlocks
  // makes a new writer for each leaf.
  ApiTranscriptBlock write(const EditList::Leaf& leaf) {
    const std::vector<Unit>& units = leaf.units;
    block_.blockId = leaf.id;
    fill(block_.unitIds, units, [](const Unit& unit) { return unit.id; });
    fill(block_.frames, units, [](const Unit& unit) { return unit.frames; });
    fill(block_.flags, units, [](const Unit& unit) { return quint16(unit.flags & ~kOfSoundOnly); });
    fill(block_.speakerIds, units, [this](const Unit& unit) { return speakerName(unit.speaker); });
    fill(block_.importFilenames, units, [this](const Unit& unit) {
      return unit.is(kImported) ? numberOf(material_.source(unit.source).name) : quint16(0);
    });
    fill(block_.topics, units, [this](const Unit& unit) { return numberOf(material_.topicOf(unit)); });
    fill(block_.groupIds, units, [](const Unit& unit) { return unit.group; });
    fill(block_.gainsDb, units, [](const Unit& unit) { return unit.gainDb; });
    // Relies on fill asking once per unit and in order, as the text is gathered on the way. "so",
    // a silence and "yes" give the text "soyes" with the lengths 2, 0, 3, by which a reader can
    // cut it up again.
    fill(block_.textLengths, units, [this](const Unit& unit) {
      if (unit.is(kSilence)) return qsizetype(0);
      const QString text = shownWord(unit, material_);
      block_.text += text;
      return text.size();
    });
    return std::move(block_);
  }

 private:
  template <class T, class ValueOf>
  static void fill(WireList<T>& column, const std::vector<Unit>& units, ValueOf valueOf) {
    column.resize(qsizetype(units.size()));
    bool hasValues = false;
    T* value = column.data();
    for (const Unit& unit : units) {
      *value = T(valueOf(unit));
      // Tests the value as stored, after its conversion to T, and then steps to the next place.
      hasValues |= *value++ != T(0);
    }
    // A column of nothing but zeros is sent empty, so a reader must take an empty column as zero
    // for every unit.
    if (!hasValues) column.clear();
  }

  quint16 speakerName(uint16_t speaker) {
    // Neighbours mostly share a speaker, so the last answer is kept and the name is looked up
    // again only when the speaker changes.
    if (speaker != lastSpeaker_) {
      lastSpeaker_ = speaker;
      lastName_ = numberOf(material_.speaker(speaker).value_or(QString()));
    }
    return lastName_;
  }

  // Numbers begin at 1, as 0 stands for no name. With A and B in the table, B gives 2 and a new C
  // is appended and gives 3. Speakers, files and topics share the table, so equal strings share a
  // number.
  quint16 numberOf(const QString& name) {
    if (name.isEmpty()) return 0;
    qsizetype place = block_.names.indexOf(name);
    if (place < 0) {
      place = block_.names.size();
      block_.names.append(name);
    }
    return quint16(place + 1);
  }

  const Material& material_;
  ApiTranscriptBlock block_;
  uint16_t lastSpeaker_ = 0;
  quint16 lastName_ = 0;
};

}  // namespace

void answerSpeakerGroups(const SpeakerGroupsReply& reply, const EditList& list, const Material& material,
                         const UnitIndexes* currentIndexes) {
  const std::vector<uint32_t> borders = groupBorders(list);
  const QHash<uint32_t, QString> topics = topicStarts(list, material);
  // There is one border more than there are groups, and never less than one border, so the
  // subtraction can't wrap. The lambda refers to local values and must not be called after this
  // function has returned.
  reply.itemByItem(quint32(borders.size() - 1), [&](quint32 i) {
    return speakerGroup(list, borders[i], borders[i + 1], material, currentIndexes, topics);
  });
}

ApiTranscriptBlocks transcriptBlocks(const EditList& list, const Material& material, uint64_t version,
                                     const WireList<quint64>& knownIds) {
  const std::unordered_set<quint64> known(knownIds.begin(), knownIds.end());
  ApiTranscriptBlocks blocks = {.version = version};
  blocks.blockIds.reserve(qsizetype(list.entries().size()));
  for (const EditList::Entry& entry : list.entries()) {
    blocks.blockIds.append(entry.leaf->id);
    // Every leaf is listed by id, in order, but only unknown ones are written out: with leaves 4,
    // 7, 9 and 4 and 9 known, just 7 is sent in full. This works only if a leaf's id stands for
    // unchanged content.
    if (!known.contains(entry.leaf->id)) blocks.newBlocks.append(BlockWriter(material).write(*entry.leaf));
  }
  return blocks;
}

// Should an id occur twice, the later place replaces the earlier one.
UnitIndexes indexesById(const EditList& list) {
  UnitIndexes indexes;
  indexes.reserve(list.size());
  list.forEach(0, list.size(),
               [&](const Unit& unit, uint32_t index, uint64_t) { indexes.insert(unit.id, int32_t(index)); });
  return indexes;
}

}  // namespace engine
