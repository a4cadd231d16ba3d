#pragma once

#include <set>
#include <stdexcept>

#include "core/values/json.h"
#include "engine/edit/editor.h"
#include "engine/tools/wordless_sound.h"

namespace engine {

/// Why a call of a tool can't be done as it was asked for. The text is for the caller.
struct ToolError : std::runtime_error {
  explicit ToolError(const QString& text) : runtime_error(text.toStdString()) {}
};

/// A part of an edit. Words are in it as a whole; of a silence at either end it may hold a part.
struct Stretch {
  uint32_t first = 0;  ///< units, by their places in the list
  uint32_t last = 0;
  uint64_t start = 0;  ///< frames on the timeline
  uint64_t end = 0;

  bool contains(uint32_t index) const { return index >= first && index <= last; }
};

struct HeardWord {
  uint32_t index = 0;
  uint32_t text = 0;  ///< Material
  uint16_t speaker = 0;
  bool startsSentence = false;
  bool isSetOff = false;  ///< a mark, a pause, another speaker or paragraph stands before it
  WordFacts facts;

  /// Nothing but punctuation: phrases reach across it.
  bool isPunctuation() const { return facts.word == 0 && facts.endsWithMark; }
};

/// Silences in a row.
struct Pause {
  uint32_t first = 0;
  uint32_t last = 0;
  uint64_t frames = 0;
  uint32_t waitingUnits = 0;  ///< that are part of a pending edit
  bool hasMusic = false;      ///< that hasn't been separated

  void add(const Unit& silence, uint32_t index) {
    first = std::min(first, index);
    last = std::max(last, index);
    frames += silence.frames;
    waitingUnits += silence.group != 0;
    hasMusic |= silence.is(kMusic);
  }
};

/// An edit as it is heard, without pending deletions and with pending insertions: what the assistant's tools
/// see. Any thread; one thread at a time.
class HeardEdit {
 public:
  /// `original` is the recording before any edit.
  HeardEdit(Snapshot edit, EditList original, QMap<QString, QString> speakerNames)
      : edit_(std::move(edit)),
        original_(std::move(original)),
        speakerNames_(std::move(speakerNames)),
        wordless_(edit_) {}

  const Snapshot& edit() const { return edit_; }
  const EditList& list() const { return edit_.list; }

  /// All that can be read, in order.
  const std::vector<HeardWord>& words() const;
  /// Their places in words(), from the first up to the last one inside a stretch.
  std::pair<size_t, size_t> wordsIn(const Stretch& stretch) const;
  /// A silence in which music plays by itself, or somebody is heard, is none to whoever listens.
  bool isPause(const Unit& unit, uint32_t index) const;
  /// Pauses that begin inside the stretch.
  std::vector<Pause> pauses(const std::optional<Stretch>& within = {}) const;
  /// Somebody speaks in this silence, or makes another sound, and no word stands there.
  bool hasWordlessSound(uint32_t silence) const { return wordless_.isIn(silence); }
  /// The pause directly before or behind a unit.
  std::optional<Pause> pauseBefore(uint32_t index) const { return pauseBeside(index, -1); }
  std::optional<Pause> pauseBehind(uint32_t index) const { return pauseBeside(index, 1); }

  /// The words of a phrase, comparable with those of the edit.
  std::vector<WordFacts> wordsOf(const QString& phrase) const;
  /// Where a phrase is said, from its first word to its last.
  std::vector<Stretch> find(const QString& phrase, const std::optional<Stretch>& within = {}) const;
  /// Throws ToolError when there is no such place, or more than one.
  Stretch resolve(const Json& target) const;
  /// The argument of this name; none when it isn't given.
  std::optional<Stretch> resolve(const Json& arguments, const char* name) const;
  Stretch everything() const;
  Stretch between(uint32_t first, uint32_t last) const;
  /// The sentences that a stretch touches.
  Stretch sentencesOf(const Stretch& stretch) const;

  /// Speakers in order of their first appearance, as the transcript counts them: also those whose words wait
  /// to be deleted.
  const std::vector<uint16_t>& speakers() const;
  /// By id, display name or "Speaker n". Throws ToolError when nobody is called that.
  std::set<uint16_t> speakersCalled(const QString& name) const;
  QString labelOf(uint16_t speaker) const;

  QString textOf(const Stretch& stretch) const;
  /// A stretch as replies show it.
  Json spanOf(const Stretch& stretch) const;
  /// Without silences at the ends of which less than half is inside.
  Stretch wholeUnits(const Stretch& stretch) const;

  static constexpr qsizetype kLongestText = 500;

 private:
  std::optional<Pause> pauseBeside(uint32_t index, int step) const;
  bool hasMusicAlone(const Unit& silence) const;
  bool hasAddedMusic(uint32_t silence) const;
  Stretch resolveText(const Json& target, std::optional<uint32_t> behind = {}) const;
  Stretch resolveTime(uint64_t start, uint64_t end) const;
  uint32_t resolveUnit(const Json& id) const;

  const Snapshot edit_;
  const EditList original_;
  const QMap<QString, QString> speakerNames_;
  mutable std::vector<HeardWord> words_;
  mutable std::vector<uint16_t> speakers_;
  mutable WordlessSound wordless_;
};

inline uint64_t framesOf(qint64 milliseconds) { return uint64_t(milliseconds) * kFramesPerMillisecond; }

}  // namespace engine
