/*
 * Turns an editor's state into the bytes of a project file and back, and does the same for the
 * small file that names an added sound. A sealed file is a magic word, a version and compressed
 * content. The encoder gathers the edit lists in a buffer of their own while it numbers the leaves
 * they share, then puts the material and those leaves in front. The decoder can so check each
 * reference against what it has already read. Values are read in the order they are written, with
 * the version deciding which are there, so a change on one side needs its match on the other.
 */
#include "engine/project/project_file.h"

#include <QDataStream>
#include <QIODevice>
#include <cmath>
#include <functional>
#include <unordered_map>
#include <unordered_set>

#include "bridge/wire/engine_failures.h"
#include "core/files/files.h"
#include "engine/edit/sound/music_edges.h"
#include "engine/media/engine_error.h"

namespace engine {

namespace {

// Eight characters each, as kMagicBytes says: the terminating zero of the literal isn't written.
constexpr char kProjectMagic[] = "ORVOPROJ";
constexpr char kUnitsMagic[] = "ORVOUNIT";
/// 2: places of the speakers. 3: breaths. 4: separated parts. 5: pauses lack their middle, copies have levels
/// of their own. 6: levelled words. 7: words with several stretches of sound. 8: levelled speakers. 9: words
/// at a pace of their own, and without their plosives. 10: glides beside music. 11: music under a voice has a
/// level. 12: each composition has its own separated noise. Earlier versions are still read.
constexpr quint32 kVersion = 12;
constexpr size_t kMagicBytes = 8;
constexpr quint32 kMostUnits = 1 << 26;  ///< a damaged number must not ask for gigabytes

using Leaf = EditList::Leaf;
using Leaves = std::vector<std::shared_ptr<const Leaf>>;

// The numbers of a unit travel as they lie in memory.
static_assert(std::endian::native == std::endian::little && std::is_trivially_copyable_v<Unit>);

// Takes the units by value, since a leaf's own are const and shared, and the flag may be cleared
// only in what is written.
void writeUnits(QDataStream& stream, std::vector<Unit> units) {
  for (Unit& unit : units) unit.isHeir = 0;  // To earlier versions it is part of the group's number.
  stream << quint32(units.size());
  // The memory layout of Unit is thereby part of the format: another size or order of its fields
  // would make existing files unreadable.
  stream.writeRawData(reinterpret_cast<const char*>(units.data()), int(units.size() * sizeof(Unit)));
}

// The version lands in bytes 8 to 11, and the packed content starts at byte 12 with the four bytes
// in which qCompress puts the unpacked length. Level 1 favours speed over size.
QByteArray seal(const char* magic, const QByteArray& content) {
  QByteArray file(magic, kMagicBytes);
  QDataStream stream(&file, QIODevice::Append);
  stream << kVersion;
  file.append(qCompress(content, 1));
  return file;
}

// What unseal returns has a version from 1 to kVersion and content that isn't empty.
struct Unsealed {
  quint32 version = 0;
  QByteArray content;
};

Unsealed unseal(const char* magic, const QByteArray& file, const char* what) {
  const std::string name = what;
  const auto fail = [&] { throw EngineError("The " + name + " file is damaged: it " + kUnreadable); };
  if (!file.startsWith(magic)) fail();
  // If the file ends right after the magic word, nothing can be read and the version stays 0,
  // which is refused below.
  QDataStream stream(file.mid(kMagicBytes, 4));
  quint32 version = 0;
  stream >> version;
  if (version == 0) fail();
  // Project files and units files share this version, so raising it makes both kinds unreadable to
  // a program with a lower one.
  if (version > kVersion)
    throw EngineError("The " + name + " file was written by a later version: " + std::to_string(version));
  // The first four bytes tell the length: a damaged one must not ask for gigabytes.
  const QByteArray packed = file.mid(kMagicBytes + 4);
  QDataStream head(packed);
  quint32 length = 0;
  head >> length;
  // Deflate shrinks data to about 1/1032 at best, so a true length stays under the factor 1100.
  // With 1,000 packed bytes, a claim of more than 1,100,000 is refused before any memory is asked
  // for.
  const QByteArray content = length > 1100ull * quint64(packed.size()) ? QByteArray() : qUncompress(packed);
  if (content.isEmpty()) fail();
  return {version, content};
}

[[noreturn]] void failDamaged() {
  throw EngineError(std::string("The project file is damaged: it ") + kUnreadable);
}

/// Numbers the leaves of all lists, each once.
class LeafWriter {
 public:
  // Returns the count of a list's leaves and then their numbers. A leaf keeps the number of its
  // first appearance, so lists that share leaves store them once: A, B and then B, C become 0, 1
  // and 1, 2, with three leaves to write.
  QByteArray numbersOf(const EditList& list) {
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream << quint32(list.entries().size());
    for (const EditList::Entry& entry : list.entries()) {
      const auto [place, isNew] = numbers_.try_emplace(entry.leaf.get(), quint32(numbers_.size()));
      // Holding the leaf also keeps its address from being reused, which matters because numbers_
      // goes by address.
      if (isNew) leaves_.push_back(entry.leaf);
      stream << place->second;
    }
    return bytes;
  }

  // Call it after the last numbersOf, or leaves that are numbered later would be missing. The
  // units of all leaves come first and the pieces in a second pass, so files before version 7 are
  // the same up to that pass.
  void write(QDataStream& stream) const {
    stream << quint32(leaves_.size());
    for (const auto& leaf : leaves_) writeUnits(stream, leaf->units);
    for (const auto& leaf : leaves_) {
      const auto hasPieces = [](const Unit& unit) { return unit.is(kHasPieces); };
      stream << quint32(std::ranges::count_if(leaf->units, hasPieces));
      for (size_t i = 0; i < leaf->units.size(); ++i) {
        if (!hasPieces(leaf->units[i])) continue;
        // Pieces are found again by the place of their unit within the leaf, as the pointers in
        // the raw units mean nothing to a reader.
        stream << quint32(i);
        const std::span<const Unit> pieces = leaf->units[i].sounds();
        writeUnits(stream, {pieces.begin(), pieces.end()});
      }
    }
  }

 private:
  std::unordered_map<const Leaf*, quint32> numbers_;
  Leaves leaves_;
};

// Never returns an empty vector. The limit of 4096 is checked before memory is taken, and a stream
// that has ended gives a size of 0 and fails too.
std::vector<Unit> readUnits(QDataStream& stream) {
  quint32 size = 0;
  stream >> size;
  if (size == 0 || size > 4096) failDamaged();
  std::vector<Unit> units(size);
  const int bytes = int(size * sizeof(Unit));
  if (stream.readRawData(reinterpret_cast<char*>(units.data()), bytes) != bytes) failDamaged();
  for (Unit& unit : units) unit.set(kHasPieces, false);  // Their numbers were those of another process.
  return units;
}

// Gives units their pieces back, which also restores the flag that readUnits cleared. A damaged
// count can't run on, because past the end of the stream readUnits throws.
void readPieces(QDataStream& stream, std::vector<Unit>& units) {
  quint32 count = 0;
  stream >> count;
  for (quint32 i = 0; i < count; ++i) {
    quint32 index = 0;
    stream >> index;
    const std::vector<Unit> pieces = readUnits(stream);
    // Summed in 64 bits, so that a total beyond what 32 bits hold is noticed instead of wrapping
    // round.
    uint64_t frames = 0;
    for (const Unit& piece : pieces) frames += piece.frames;
    if (index >= units.size() || units[index].is(kSilence) || frames > UINT32_MAX) failDamaged();
    units[index] = withSoundOf(pieces, units[index]);
  }
}

Leaves readLeaves(QDataStream& stream, quint32 version) {
  quint32 count = 0;
  stream >> count;
  std::vector<std::vector<Unit>> all;
  for (quint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
    all.push_back(readUnits(stream));
    // In a pause, text is a number of frames and not the number of a text. With 500 there and 200
    // frames, it becomes 200.
    for (Unit& unit : all.back())  // A shortened pause lacked its end then: it still does.
      if (version < 5 && unit.is(kSilence)) unit.text = std::min(unit.text, unit.frames);
  }
  Leaves leaves;
  for (std::vector<Unit>& units : all) {
    if (version >= 7) readPieces(stream, units);
    leaves.push_back(std::make_shared<const Leaf>(std::move(units)));
  }
  return leaves;
}

// The set of seen numbers belongs to one list: two lists may both name leaf 3, but one list may
// not name it twice.
EditList readList(QDataStream& stream, const Leaves& leaves) {
  quint32 count = 0;
  stream >> count;
  Leaves own;
  std::unordered_set<quint32> seen;  // A leaf that comes again and again would make billions of few units.
  for (quint32 i = 0; i < count; ++i) {
    quint32 number = 0;
    stream >> number;
    if (number >= leaves.size() || stream.status() != QDataStream::Ok || !seen.insert(number).second)
      failDamaged();
    own.push_back(leaves[number]);
  }
  return EditList::ofLeaves(own);
}

// The number of parameters isn't written. The reader takes as many as EffectSettings has, so
// changing that number changes the format.
void write(QDataStream& stream, const EffectSettings& effect) {
  stream << effect.isEnabled;
  for (const float value : effect.parameters) stream << value;
}

/// Reads numbers that are used in calculations: each must be one.
template <class... Numbers>
void readNumbers(QDataStream& stream, Numbers&... numbers) {
  (stream >> ... >> numbers);
  // A read past the end yields 0, which passes here. The stream's status keeps the failure, and
  // decodeProject checks it at the end.
  if (!(std::isfinite(numbers) && ...)) failDamaged();
}

void read(QDataStream& stream, EffectSettings& effect) {
  stream >> effect.isEnabled;
  for (float& value : effect.parameters) readNumbers(stream, value);
}

// A gain is written even where there is none, with a flag before it, so every treatment has the
// same fields and a gain of 0 dB differs from no gain.
void write(QDataStream& stream, const BreathMix& breaths) {
  stream << breaths.level << breaths.gainDb << breaths.minConfidence << quint32(breaths.treatments.size());
  for (const auto& [key, treatment] : breaths.treatments)
    stream << key.first << key.second << treatment.isKept << treatment.gainDb.has_value()
           << treatment.gainDb.value_or(0);
}

BreathMix readBreathMix(QDataStream& stream, const Material& material) {
  BreathMix breaths;
  quint32 count = 0;
  stream >> breaths.level >> breaths.gainDb >> breaths.minConfidence >> count;
  bool isFinite = std::isfinite(breaths.gainDb) && std::isfinite(breaths.minConfidence);
  for (quint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
    BreathMix::Key key;
    BreathMix::Treatment treatment;
    bool hasGain = false;
    float gainDb = 0;
    stream >> key.first >> key.second >> treatment.isKept >> hasGain >> gainDb;
    if (hasGain) treatment.gainDb = gainDb;
    // Infinite or NaN gains are only noted here, and the whole mix is refused after the loop.
    isFinite &= std::isfinite(gainDb);
    if (soundNumber(key.first) >= material.sourceCount()) failDamaged();
    breaths.treatments[key] = treatment;
  }
  if (!isFinite) failDamaged();
  return breaths;
}

void write(QDataStream& stream, const FoundBreaths& found) {
  stream << quint32(found.size());
  for (const auto& [source, breaths] : found) {
    stream << source << quint32(breaths.size());
    for (const Breath& breath : breaths) stream << breath.start << breath.end << breath.confidence;
  }
}

// Within a sound, breaths must be in order, not empty, apart from each other and inside the sound.
// After 100 to 200, one from 200 to 260 passes and one from 150 to 260 fails.
FoundBreaths readFoundBreaths(QDataStream& stream, const Material& material) {
  FoundBreaths found;
  quint32 count = 0;
  stream >> count;
  for (quint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
    quint32 source = 0, breathCount = 0;
    stream >> source >> breathCount;
    if (source >= material.sourceCount()) failDamaged();
    std::vector<Breath>& breaths = found[source];
    // Starts anew for each sound, as the places of breaths count from the sound's own beginning.
    uint32_t last = 0;
    for (quint32 j = 0; j < breathCount && stream.status() == QDataStream::Ok; ++j) {
      Breath breath;
      stream >> breath.start >> breath.end >> breath.confidence;
      if (breath.start < last || breath.start >= breath.end || breath.end > material.source(source).frames ||
          !std::isfinite(breath.confidence))
        failDamaged();
      last = breath.end;
      breaths.push_back(breath);
    }
  }
  return found;
}

/// Music had a level only where nobody speaks over it. Now the piece has it from end to end.
void levelWholePieces(EditorState& state) {
  // Parts and mixes are shared as const, so they are changed as copies and then put in place of
  // the old ones.
  SoundParts parts = *state.parts;
  parts.wordless = parts.clips;
  joinMusic(parts, *state.material);
  std::vector<PlaceRange> clips;
  for (const auto& clip : parts.clips.all()) clips.push_back(clip.range);
  for (Composition& composition : state.compositions) {
    Mix mix = *composition.mix;
    Stretches<float>& levels = mix.levels.music;
    for (const PlaceRange& spokenOver : outside(clips, parts.wordless)) {
      // A gap takes the level that holds just before it, or else the one just after, or else stays
      // without. With a clip from 0 to 100, wordless up to 40 and from 60, and -6 dB before 40,
      // the stretch from 40 to 60 gets -6 dB.
      const float* const before = levels.at(spokenOver.start - 1);
      const float* const level = before != nullptr ? before : levels.at(spokenOver.end);
      // The level is copied first because the pointer leads into the very stretches that set
      // changes.
      if (level != nullptr) levels.set(spokenOver, float(*level));
    }
    // Needs separatedNoise to be filled already, so decodeProject hands out the noise of earlier
    // versions before it calls this.
    for (const PlaceRange& clip : clips) mix.levels.separatedNoise.clear(clip);
    composition.mix = std::make_shared<const Mix>(std::move(mix));
  }
  state.parts = std::make_shared<const SoundParts>(std::move(parts));
}

// Only stretches of float carry a value in the file. For other types the range is all there is.
template <class Value>
void write(QDataStream& stream, const Stretches<Value>& stretches) {
  stream << quint32(stretches.all().size());
  for (const auto& stretch : stretches.all()) {
    stream << quint64(stretch.range.start) << quint64(stretch.range.end);
    if constexpr (std::is_same_v<Value, float>) stream << stretch.value;
  }
}

// Stretches must be in order and may touch but not overlap, and each must lie within the one sound
// in which it starts. In a sound of 48,000 frames, an end at 48,000 passes and one at 48,001
// fails.
template <class Value>
void read(QDataStream& stream, Stretches<Value>& stretches, const Material& material) {
  quint32 count = 0;
  stream >> count;
  SoundPlace last = 0;
  for (quint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
    quint64 start = 0, end = 0;
    Value value = {};
    stream >> start >> end;
    if constexpr (std::is_same_v<Value, float>) {
      stream >> value;
      // kRemoved is the one level that needn't be finite. NaN fails, since it equals nothing.
      if (!std::isfinite(value) && value != PartLevels::kRemoved) failDamaged();
    }
    const uint32_t source = sourceOf(start);
    if (start < last || start >= end || soundNumber(source) >= material.sourceCount() ||
        end > placeIn(source, material.source(source).frames))
      failDamaged();
    last = end;
    stretches.append({start, end}, value);
  }
}

void write(QDataStream& stream, const PartLevels& levels) {
  stream << levels.noiseDb << levels.repairsPlosives;
  for (const auto* const part : {&levels.noise, &levels.music, &levels.speech}) write(stream, *part);
  write(stream, levels.separatedNoise);
}

// Before version 12 separatedNoise isn't in the stream here. It stays as it was made until
// decodeProject fills it from the parts.
void read(QDataStream& stream, PartLevels& levels, const Material& material, quint32 version) {
  stream >> levels.noiseDb >> levels.repairsPlosives;
  if (!std::isfinite(levels.noiseDb)) failDamaged();
  for (auto* const part : {&levels.noise, &levels.music, &levels.speech}) read(stream, *part, material);
  if (version >= 12) read(stream, levels.separatedNoise, material);
}

void write(QDataStream& stream, const SoundParts& parts) {
  for (const auto* const part :
       {&parts.music, &parts.musicAlone, &parts.separatedMusic, &parts.clips, &parts.glides, &parts.wordless})
    write(stream, *part);
}

/// `noise`: what earlier versions separated in all compositions.
SoundParts readParts(QDataStream& stream, const Material& material, quint32 version, MarkedStretches& noise) {
  SoundParts parts;
  for (auto* const part : {&parts.music, &parts.musicAlone, &parts.separatedMusic, &parts.clips})
    read(stream, *part, material);
  if (version < 12) read(stream, noise, material);
  if (version >= 10) read(stream, parts.glides, material);
  if (version >= 11) read(stream, parts.wordless, material);
  return parts;
}

void write(QDataStream& stream, const std::map<uint16_t, float>& bySpeaker) {
  stream << quint32(bySpeaker.size());
  for (const auto& [speaker, value] : bySpeaker) stream << speaker << value;
}

// Leaves out the words and speakerDbBefore: encodeProject writes them for all compositions after
// the parts, and decodeProject adds them to the finished mixes.
void write(QDataStream& stream, const Mix& mix) {
  stream << mix.masterDb;
  write(stream, mix.speakerDb);
  stream << quint32(mix.music.size());
  for (const MusicClip& clip : mix.music) {
    stream << clip.id << clip.name << clip.source << clip.timelineStart << clip.sourceIn << clip.sourceOut
           << clip.gainDb;
  }
  write(stream, mix.exciter);
  write(stream, mix.compressor);
  stream << mix.isSpatial;
  write(stream, mix.speakerAngles);
  write(stream, *mix.breaths);
  write(stream, mix.levels);
}

void write(QDataStream& stream, const std::shared_ptr<const WordLevels>& words) {
  stream << bool(words);
  if (!words) return;
  stream << words->amount.has_value() << words->amount.value_or(0);
  write(stream, words->gains);
}

// If a speaker comes twice, the later value counts.
void read(QDataStream& stream, std::map<uint16_t, float>& bySpeaker, const Material& material) {
  quint32 count = 0;
  stream >> count;
  for (quint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
    quint16 speaker = 0;
    stream >> speaker;
    if (speaker >= material.speakerCount()) failDamaged();
    readNumbers(stream, bySpeaker[speaker]);
  }
}

// Null means that the words aren't levelled. The amount is read even if the flag says that there
// is none, because its place in the stream is always taken.
std::shared_ptr<const WordLevels> readWordLevels(QDataStream& stream, const Material& material) {
  bool areLevelled = false, hasAmount = false;
  stream >> areLevelled;
  if (!areLevelled) return nullptr;
  WordLevels words;
  float amount = 0;
  stream >> hasAmount;
  readNumbers(stream, amount);
  if (hasAmount) words.amount = amount;
  read(stream, words.gains, material);
  return std::make_shared<const WordLevels>(std::move(words));
}

// Each version's additions follow the older fields, so a version 1 file ends its mix after the
// compressor. What a version lacks keeps the value that Mix starts with, apart from the two
// effects below.
Mix readMix(QDataStream& stream, const Material& material, quint32 version) {
  Mix mix;
  quint32 count = 0;
  readNumbers(stream, mix.masterDb);
  read(stream, mix.speakerDb, material);
  stream >> count;
  for (quint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
    MusicClip clip;
    stream >> clip.id >> clip.name >> clip.source;
    readNumbers(stream, clip.timelineStart, clip.sourceIn, clip.sourceOut, clip.gainDb);
    if (clip.source >= material.sourceCount()) failDamaged();
    mix.music.push_back(clip);
  }
  read(stream, mix.exciter);
  read(stream, mix.compressor);
  if (version < 2) {  // Nothing could be set then: all parameters are zeros.
    mix.exciter = kRestingExciter;
    mix.compressor = kRestingCompressor;
    return mix;
  }
  stream >> mix.isSpatial;
  read(stream, mix.speakerAngles, material);
  if (version >= 3) mix.breaths = std::make_shared<const BreathMix>(readBreathMix(stream, material));
  if (version >= 4) read(stream, mix.levels, material, version);
  return mix;
}

// Topics must be sorted by their start. Equal starts pass.
std::vector<Topic> readTopics(QDataStream& stream) {
  quint32 count = 0;
  stream >> count;
  std::vector<Topic> topics;
  for (quint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
    Topic& topic = topics.emplace_back();
    stream >> topic.start >> topic.title;
  }
  if (!std::ranges::is_sorted(topics, {}, &Topic::start)) failDamaged();
  return topics;
}

/// Whether a unit refers to nothing that isn't there.
bool isSound(const Unit& unit, const Material& material) {
  if (unit.is(kHasPieces)) {
    return unit.text < material.textCount() &&
           std::ranges::all_of(unit.sounds(), [&](const Unit& piece) { return isSound(piece, material); });
  }
  // Sound 0 may be named only by a plain 0: a source that has other bits set but the sound number
  // 0 is refused.
  return (unit.source == 0 || soundNumber(unit.source) != 0) &&
         soundNumber(unit.source) < material.sourceCount() && unit.speaker < material.speakerCount() &&
         (unit.is(kSilence) || unit.text < material.textCount()) && std::isfinite(unit.gainDb) &&
         (unit.sourceFrames() == 0 || unit.pace().recorded(uint64_t(unit.start) + unit.sourceFrames()) <=
                                          material.source(unit.source).frames);
}

}  // namespace

QByteArray encodeProject(const EditorState& state) {
  const Material& material = *state.material;
  // Leaves get their numbers while the lists are written, but must come before them in the file.
  // So the lists wait in a buffer of their own.
  LeafWriter leaves;
  QByteArray lists;
  QDataStream body(&lists, QIODevice::WriteOnly);
  const auto writeList = [&](const EditList& list) {
    const QByteArray numbers = leaves.numbersOf(list);
    // Written raw, because the stream operator for a QByteArray would put a length in front that
    // readList doesn't expect.
    body.writeRawData(numbers.constData(), int(numbers.size()));
  };
  writeList(state.original);
  body << quint32(state.compositions.size());
  for (const Composition& composition : state.compositions) {
    body << composition.id << composition.name.has_value() << composition.name.value_or(QString())
         << qint64(composition.createdAt);
    writeList(composition.list);
    write(body, *composition.mix);
  }
  body << state.active << state.nextComposition << state.nextGroup << state.speakerNames;
  // Sorted by group, so the order in the file doesn't depend on that of groupTools.
  const auto groups = std::map<quint32, QString>(state.groupTools.begin(), state.groupTools.end());
  body << quint32(groups.size());
  for (const auto& [group, tool] : groups) body << group << tool;
  body << quint32(material.topics().size());
  for (const Topic& topic : material.topics()) body << topic.start << topic.title;
  write(body, *state.breaths);
  write(body, *state.parts);
  for (const Composition& composition : state.compositions) write(body, composition.mix->words);
  for (const Composition& composition : state.compositions) {
    const auto& before = composition.mix->speakerDbBefore;
    body << before.has_value();
    if (before) write(body, *before);
  }
  // Counted once for both loops over the sounds. If one were added in between, the table would
  // name a sound whose values are missing here, and the reader would lose its place.
  const uint32_t sourceCount = material.sourceCount();
  for (uint32_t i = 1; i < sourceCount; ++i) {
    const Source& source = material.source(i);
    write(body, source.beside);
    body << source.besideDb << source.gainDb;
  }

  QByteArray content;
  QDataStream stream(&content, QIODevice::WriteOnly);
  // The material grows while this is written: what was counted first is what is written.
  const auto writeAll = [&](uint32_t count, auto write) {
    stream << count;
    for (uint32_t i = 1; i < count; ++i) write(i);
  };
  writeAll(sourceCount, [&](uint32_t i) {
    const Source& source = material.source(i);
    stream << source.id << source.unitsId << source.name << source.isImported << quint64(source.frames);
  });
  writeAll(material.textCount(), [&](uint32_t i) { stream << material.text(i).toUtf8(); });
  writeAll(material.speakerCount(), [&](uint32_t i) { stream << *material.speaker(uint16_t(i)); });
  stream << material.unitCount();
  leaves.write(stream);
  // The lists follow the leaves without a length, as the reader goes straight on in the same
  // stream. Nothing may be written through the stream after this.
  content.append(lists);
  return seal(kProjectMagic, content);
}

// Throws EngineError for a damaged file or one of a later version. Loops stop when the stream
// fails, and the check near the end turns that into an error, so no half-read state is returned.
EditorState decodeProject(const QByteArray& file) {
  const auto [version, content] = unseal(kProjectMagic, file, "project");
  QDataStream stream(content);
  EditorState state;
  state.material = std::make_shared<Material>();
  Material& material = *state.material;
  const auto isFine = [&] { return stream.status() == QDataStream::Ok; };

  quint32 count = 0;
  stream >> count;
  for (quint32 i = 1; i < count && isFine(); ++i) {
    Source source;
    quint64 frames = 0;
    stream >> source.id >> source.unitsId >> source.name >> source.isImported >> frames;
    if (frames > UINT32_MAX) failDamaged();  // No sound is longer than 24 hours.
    source.frames = frames;
    // An added sound's files are named after it.
    if (source.isImported && !(isSafeId(source.id) && isSafeId(source.unitsId))) failDamaged();
    material.addSource(std::move(source));
  }
  stream >> count;
  for (quint32 i = 1; i < count && isFine(); ++i) {
    QByteArray text;
    stream >> text;
    // Units refer to texts by number, so texts are entered in the order in which they were
    // written. The same holds for sounds and speakers.
    material.textNumber(QString::fromUtf8(text));
  }
  stream >> count;
  for (quint32 i = 1; i < count && isFine(); ++i) {
    QString speaker;
    stream >> speaker;
    material.speakerNumber(speaker);
  }
  quint32 unitCount = 0;
  stream >> unitCount;
  if (unitCount > kMostUnits) failDamaged();
  const Leaves leaves = readLeaves(stream, version);
  // Every unit is checked before a list is built from the leaves. Ids run from 1 to unitCount - 1.
  for (const auto& leaf : leaves) {
    for (const Unit& unit : leaf->units) {
      if (unit.id == 0 || unit.id >= unitCount || !isSound(unit, material)) failDamaged();
    }
  }

  state.original = readList(stream, leaves);
  stream >> count;
  std::vector<EditList> lists;
  for (quint32 i = 0; i < count && isFine(); ++i) {
    Composition composition;
    bool hasName = false;
    QString name;
    qint64 createdAt = 0;
    stream >> composition.id >> hasName >> name >> createdAt;
    // The name is in the stream even if there is none. Only the flag tells an unnamed composition
    // from one with an empty name.
    if (hasName) composition.name = name;
    composition.createdAt = createdAt;
    composition.list = readList(stream, leaves);
    composition.mix = std::make_shared<const Mix>(readMix(stream, material, version));
    lists.push_back(composition.list);
    state.compositions.push_back(std::move(composition));
  }
  stream >> state.active >> state.nextComposition >> state.nextGroup >> state.speakerNames >> count;
  for (quint32 i = 0; i < count && isFine(); ++i) {
    quint32 group = 0;
    QString tool;
    stream >> group >> tool;
    state.groupTools[group] = tool;
  }
  if (!stream.atEnd()) material.setTopics(readTopics(stream));  // Older files have none.
  if (version >= 3) state.breaths = std::make_shared<const FoundBreaths>(readFoundBreaths(stream, material));
  MarkedStretches noise;
  if (version >= 4)
    state.parts = std::make_shared<const SoundParts>(readParts(stream, material, version, noise));
  // Runs a reader once for each composition, in the order of the file, if the file is of version
  // `since` or later. Mixes are const once shared, so each is copied, changed and replaced.
  const auto readOn = [&](quint32 since, const std::function<void(Mix&)>& read) {
    for (size_t i = 0; version >= since && i < state.compositions.size() && isFine(); ++i) {
      Mix mix = *state.compositions[i].mix;
      read(mix);
      state.compositions[i].mix = std::make_shared<const Mix>(std::move(mix));
    }
  };
  // Reads nothing from the stream: it gives each composition a copy of the noise that versions 4
  // to 11 kept for all of them together.
  if (version < 12) readOn(4, [&](Mix& mix) { mix.levels.separatedNoise = noise; });
  readOn(6, [&](Mix& mix) { mix.words = readWordLevels(stream, material); });
  readOn(8, [&](Mix& mix) {
    bool areLevelled = false;
    stream >> areLevelled;
    // An empty map is still a value here, so the flag and not the number of speakers decides
    // whether there is one.
    if (areLevelled) read(stream, mix.speakerDbBefore.emplace(), material);
  });
  // A sound's beside may lead to any other sound, so it can be checked only now that all are
  // known, not while the table is read.
  for (uint32_t i = 1; version >= 9 && i < material.sourceCount() && isFine(); ++i) {
    Source source = material.source(i);
    read(stream, source.beside, material);
    readNumbers(stream, source.besideDb, source.gainDb);
    material.setSource(i, std::move(source));
  }
  const bool hasActive =
      std::ranges::find(state.compositions, state.active, &Composition::id) != state.compositions.end();
  // Comes after everything is read, as it needs the complete parts and each composition's own
  // noise.
  if (version < 11 && isFine()) levelWholePieces(state);
  // The order of the tests matters: without compositions hasActive is false, so front() isn't
  // reached on an empty vector.
  if (!isFine() || !hasActive || state.compositions.front().id != Editor::kRaw || unitCount == 0)
    failDamaged();
  lists.push_back(state.original);
  // The last id in use is one less than the count. A count of 0, refused above, would wrap round
  // to 4,294,967,295.
  material.restoreUnits(unitCount - 1, lists);
  return state;
}

// The magic word differs from a project's, so neither decoder accepts the other's files.
QByteArray encodeSoundUnits(const SoundUnits& units) {
  QByteArray content;
  QDataStream stream(&content, QIODevice::WriteOnly);
  stream << units.audioId << units.name;
  return seal(kUnitsMagic, content);
}

SoundUnits decodeSoundUnits(const QByteArray& file) {
  QDataStream stream(unseal(kUnitsMagic, file, "units").content);
  SoundUnits units;
  stream >> units.audioId >> units.name;
  return units;
}

}  // namespace engine
