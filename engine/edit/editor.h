#pragma once

#include <QMap>
#include <QString>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/edit/edit_list.h"
#include "engine/edit/history.h"
#include "engine/edit/material.h"
#include "engine/edit/sound/layers.h"
#include "engine/edit/sound/mix.h"
#include "engine/edit/words/word_timing.h"

namespace engine {

/// A saved version of the edit.
struct Composition {
  uint32_t id = 0;
  std::optional<QString> name;
  int64_t createdAt = 0;  ///< seconds since 1970
  EditList list;          ///< with its pending edits
  std::shared_ptr<const Mix> mix = std::make_shared<const Mix>();

  uint64_t frames() const { return mix->framesWith(list); }
};

/// Everything of an edit that a project file keeps. A copy is a few pointers.
struct EditorState {
  std::shared_ptr<Material> material;
  EditList original;  ///< the recording before any edit
  std::vector<Composition> compositions;
  uint32_t active = 0;
  uint32_t nextComposition = 1;
  uint32_t nextGroup = 1;
  std::map<uint32_t, QString> groupTools;  ///< what proposed the pending groups from this one on
  QMap<QString, QString> speakerNames;
  std::shared_ptr<const FoundBreaths> breaths = std::make_shared<const FoundBreaths>();
  std::shared_ptr<const SoundParts> parts = std::make_shared<const SoundParts>();
};

/// What a listener, a drawing or an export needs of the edit at one moment. Stays as it is while the edit
/// goes on.
struct Snapshot {
  EditList list;
  std::shared_ptr<const Material> material;
  std::shared_ptr<const Mix> mix;
  uint32_t composition = 0;
  uint64_t version = 0;
  std::shared_ptr<const FoundBreaths> breaths = std::make_shared<const FoundBreaths>();
  std::shared_ptr<const SoundParts> parts = std::make_shared<const SoundParts>();
  EditList original = {};  ///< the recording before any edit
  /// What there is of the noise and the thumps. Null: nothing.
  std::shared_ptr<const Layers> layers = nullptr;

  uint64_t frames() const { return mix->framesWith(list); }
};

/// A separated clip of the edit. Throws as failWithoutClip() does.
PartClip clipOf(const Snapshot& edit, const QString& id);

/// The edit of one project: its compositions, their pending edits and their history. One thread at a time
/// works on it; others get a snapshot.
///
/// Positions are indexes into the active composition's list; ranges include their last index. An edit takes
/// the composition that it is meant for. In the raw composition (id 0) it makes a new one, which is active
/// from then on: the raw one stays as it was recorded. Throws EngineError for what can't be done.
class Editor {
 public:
  static constexpr uint32_t kRaw = 0;

  struct Committed {
    bool isChanged = false;
    std::optional<uint64_t> composition;  ///< the active one, when it is another than the edit was meant for
  };
  struct PendingGroup {
    uint32_t id = 0;
    QString tool;
    uint64_t inserts = 0;
    uint64_t deletes = 0;
  };
  struct Range {
    uint64_t first = 0;
    uint64_t last = 0;
  };
  /// What is heard in a silence, between two of its frames.
  struct Audible {
    uint32_t start = 0;
    uint32_t end = 0;
  };
  using GroupId = std::optional<uint64_t>;

  Editor(std::shared_ptr<Material> material, EditList original);
  explicit Editor(EditorState state);

  const EditorState& state() const { return state_; }
  const EditList& list() const { return active().list; }
  const Composition& active() const { return state_.compositions[activeIndex_]; }
  const History& history() const { return histories_.at(state_.active); }
  Snapshot snapshot() const;
  /// The snapshot of a composition that needn't be active.
  Snapshot snapshotOf(uint64_t composition) const;
  /// Changes with every change of the edit. No two editors of a process ever have the same.
  uint64_t version() const { return version_; }
  /// Of the editor that has or had this version: none of this process has another's.
  static uint32_t numberOf(uint64_t version) { return uint32_t(version >> 32); }

  // Committed edits.
  Committed erase(uint64_t composition, Range range);
  Committed cutTime(uint64_t composition, double startSeconds, double endSeconds);
  Committed replaceWithUnits(uint64_t composition, Range range, std::span<const uint64_t> unitIds);
  /// Puts the recording's own units back in place of the range. Refused while the range has pending edits.
  Committed resetRange(uint64_t composition, Range range, std::span<const uint64_t> unitIds);
  /// Brings words of the recording back in place of the units from `first` up to `end`, with the pauses that
  /// went along. Without words only these units go, with the pauses that they had brought.
  Committed restoreWords(uint64_t composition, std::span<const uint64_t> words, uint64_t first, uint64_t end);
  Committed copyUnits(uint64_t composition, std::span<const uint64_t> unitIds, uint64_t after);
  Committed insertUnits(uint64_t composition, std::span<const uint64_t> unitIds, uint64_t at);
  /// Puts the unit before the one that stands at `to` now.
  Committed moveUnit(uint64_t composition, uint64_t unitId, uint64_t to);
  Committed removeUnit(uint64_t composition, uint64_t unitId);
  Committed assignSpeaker(uint64_t composition, Range range, const QString& speakerId);
  Committed setParagraphStart(uint64_t composition, uint64_t index, bool isStart);
  Committed addSilence(uint64_t composition, uint64_t after, uint64_t milliseconds);
  /// What is heard there stays, as a silence of its own: only the others around it get shorter.
  Committed resizeSilence(uint64_t composition, uint64_t index, uint64_t milliseconds,
                          std::span<const Audible> heard = {});

  /// Lets `change(mix)` say how breaths are heard.
  template <class Change>
  Committed changeBreaths(uint64_t composition, Change change) {
    begin(composition);
    BreathMix next = *active().mix->breaths;
    change(next);
    return commitBreaths(composition, list(), std::move(next));
  }
  /// Treats one breath, of which so many frames are heard from now on: the others are cut from its middle.
  /// Throws for one that another edit has cut.
  Committed treatBreath(uint64_t composition, BreathPlace place, uint32_t frames,
                        const BreathMix::Treatment& treatment);

  /// Null: all words are as loud as they were recorded.
  Committed levelWords(uint64_t composition, std::shared_ptr<const WordLevels> levels);

  // Proposed edits: they wait in a pending group, and are heard as if accepted. None is made where there is
  // nothing to do.
  GroupId proposeErase(Range range);
  GroupId proposeSilence(uint64_t after, uint64_t milliseconds);
  GroupId proposeSilenceSize(uint64_t index, uint64_t milliseconds);
  /// Other words for the same sound. An empty text only takes the words' own away. None is made for a range
  /// that has pending edits. With `keepsMarks` the punctuation around the old words stays where the new text
  /// has none.
  GroupId proposeText(Range range, const QString& text, bool keepsMarks = false);

  /// A pending group in the making. Places are those of the present list.
  struct Draft {
    std::vector<std::pair<uint32_t, uint32_t>> erased;  ///< first and last unit of each part
    struct Insertion {
      uint32_t before = 0;
      std::vector<Unit> units;  ///< they get ids of their own
    };
    std::vector<Insertion> inserted;
  };
  /// Makes a group of each draft, named after the tool; together they are one step of the history. Units that
  /// wait in another group are left out.
  /// `compound` is the one in which it was asked for.
  std::vector<uint64_t> propose(const QString& tool, std::span<const Draft> drafts, StepKind kind,
                                uint32_t compound = 0);

  /// Puts other units in place of some that a pending group inserts. They get ids of their own.
  void replaceProposed(Range range, std::vector<Unit> units, StepKind kind);

  std::vector<PendingGroup> pendingGroups() const;
  bool hasPendingGroups() const;
  void settleGroup(uint64_t group, bool accept);
  Committed settleGroup(uint64_t composition, uint64_t group, bool accept);
  Committed settleAll(uint64_t composition, bool accept);

  // Compositions.
  uint64_t createComposition(const std::optional<QString>& name);
  uint64_t duplicate(uint64_t composition, const QString& name, bool activate);
  void rename(uint64_t composition, const QString& name);
  void activate(uint64_t composition);
  /// Returns the composition that is active afterwards.
  uint64_t remove(uint64_t composition);

  /// What can be taken back in all compositions, and how steps and copies go on being numbered.
  struct Past {
    std::map<uint32_t, History> histories;
    int64_t nextStep = 1;
    uint32_t nextSeries = 1;
    uint32_t nextCopy = 1;
    std::vector<Composition> compositions;  ///< their music knows the words that were taken out under it
  };
  /// It outlives the editor of a project that is closed.
  Past past() const { return {histories_, nextStep_, nextSeries_, nextCopy_, state_.compositions}; }
  /// Goes on where an earlier editor of the same edit ended. Before anybody else has the material.
  void resume(Past past);

  // History of the active composition. Fails with `kNothingToUndo` and `kNothingToRedo`.
  void undo();
  /// Takes back this step alone, if it can be told from those that were made after it.
  void undo(int64_t step);
  void redo();
  /// What is recorded from here to endCompound() becomes one step.
  void beginCompound() { compound_ = nextSeries_++; }
  void endCompound();
  /// What is recorded from here to endCompound() was asked for before what has been taken back since: that
  /// can still be made again. It is a part of this step, if there is such a one.
  void continueCompound(int64_t step);
  /// The compound that is open now, for what was asked for in it and is recorded later; 0: none.
  uint32_t compound() const { return compound_; }

  /// Speakers that aren't among them have no name from now on. Returns how many changed.
  uint32_t nameSpeakers(const QMap<QString, QString>& names);

  /// Changes gains, effects, levels and added music of the active composition. That is a step of the history.
  template <class Change>
  void changeMix(Change change, StepKind kind = StepKind::Other) {
    const std::shared_ptr<const Mix> before = active().mix;
    Mix mix = *before;
    change(mix);
    if (mix == *before) return;
    mix.clipEdits += mix.music != before->music || mix.levels != before->levels;
    record(kind, list(), 1);
    activeForChange().mix = std::make_shared<const Mix>(std::move(mix));
  }
  /// In all compositions. That is no step, and none takes it back: `change(mix)` changes what they lead to as
  /// well.
  template <class Change>
  void changeMixes(Change change) {
    for (Composition& composition : state_.compositions) changeMix(composition, change);
  }
  void setGain(Range range, float gainDb);

  /// How far the borders of a word may move.
  WordTiming::Bounds timingBounds(uint64_t index) const;
  /// Corrects them, in seconds of its source, in every composition and every step of the history. That is no
  /// step of its own.
  WordTiming retime(uint64_t index, double startSeconds, double endSeconds);

  /// What a search found in some sounds. That is no step of the history.
  void setBreaths(const FoundBreaths& found);

  /// Takes the place of the music that was heard in a sound before, unless that has been separated and there
  /// are levels.
  void setMusic(uint32_t source, std::span<const PlaceRange> music, std::span<const PlaceRange> alone);
  /// Separates the music that is heard in some places, each stretch of it whole: in all compositions, and as
  /// no step of the history. Returns how many stretches are new.
  uint32_t separateMusic(std::span<const PlaceRange> places);
  /// The same for the noise of the active composition. That is a step.
  uint32_t separateNoise(std::span<const PlaceRange> places);
  /// Lets a sound that was just added for a correction have its noise separated as the word beside it has,
  /// and as loud: in all compositions, and as no step of the history.
  void separateNoiseAsIn(const Unit& word, uint32_t speech);
  /// The parts of some places whose noise isn't separated there, or was removed.
  std::vector<PlaceRange> unseparatedNoise(std::span<const PlaceRange> places) const;

  /// A unit for a sound that was added; it is part of no composition yet.
  Unit addSound(Source source);

 private:
  static uint64_t firstVersion();
  Composition& activeForChange() { return state_.compositions[activeIndex_]; }
  template <class Change>
  void changeMix(Composition& composition, Change change) {
    std::shared_ptr<const Mix> before, after;  // Steps share most of them with the next one.
    const auto replace = [&](std::shared_ptr<const Mix>& mix) {
      if (mix != before) {
        before = after = mix;
        editMix(after, change);
      }
      mix = after;
    };
    const auto now = composition.mix;
    replace(composition.mix);
    histories_[composition.id].changeMixes(replace);
    if (composition.mix != now) ++version_;
  }
  /// As part of an edit, and of its step.
  template <class Change>
  static void editMix(std::shared_ptr<const Mix>& mix, Change change) {
    Mix next = *mix;
    change(next);
    if (next != *mix) mix = std::make_shared<const Mix>(std::move(next));
  }
  size_t indexOfComposition(uint64_t id) const;
  const EditList& begin(uint64_t composition);
  Committed commit(uint64_t composition, StepKind kind, EditList next, uint64_t count);
  /// Into `list`, which the edit is but for what makes room for them.
  Committed put(uint64_t composition, const EditList& list, uint64_t at, EditList units);
  Committed commitBreaths(uint64_t composition, EditList next, BreathMix breaths);
  void record(StepKind kind, EditList next, uint64_t count, uint32_t series = 0);
  History::Edit current() const;
  void take(History::Edit edit);
  void moveMusic(const EditList& next);
  /// The first one stays the pause that it was.
  EditList withPauseInParts(const EditList& list, uint32_t pause, std::vector<Unit> parts) const;
  EditList withPauseInParts(const EditList& list, BreathPlace& place) const;
  void setParts(SoundParts parts);
  EditList settled(Range groups, bool accept) const;
  EditList settled(uint64_t group, bool accept) const;
  void separateFromRaw();
  uint64_t add(Composition composition, bool activate);

  Range checked(Range range) const;
  uint32_t newGroup(const QString& tool);
  struct NewSilence {
    uint32_t index = 0;
    Unit unit;
  };
  NewSilence newSilence(uint64_t after, uint64_t milliseconds);
  EditList unitsFor(std::span<const uint64_t> unitIds, const EditList& rest, bool asRecorded = false);
  struct Copy {
    Unit original, copy;
  };
  void copyLevels(std::span<const Copy> copies);

  EditorState state_;
  std::map<uint32_t, History> histories_;
  size_t activeIndex_ = 0;
  /// The composition that the last edit of the raw one made. An edit that was sent before its sender knew of
  /// it still belongs there.
  std::optional<uint32_t> madeFromRaw_;
  uint64_t version_ = firstVersion();
  int64_t nextStep_ = 1;
  uint32_t nextSeries_ = 1;
  uint32_t nextCopy_ = 1;
  uint32_t compound_ = 0;  ///< the series that is open
  std::optional<History::Edit> beforeOlder_;
};

}  // namespace engine
