// The units of the edit, its transcript, and its changes.
#include "core/values/json.h"
#include "engine/operations/execution_context.h"
#include "engine/operations/operations.h"
#include "engine/operations/transcript_records.h"
#include "engine/tools/wordless_sound.h"

namespace engine {

namespace {

// Lets the editor read the wire's ids in place, without copying them. The span owns nothing, so
// the list must outlive it and keep its size while it is in use.
std::span<const uint64_t> idsOf(const WireList<quint64>& ids) {
  static_assert(sizeof(quint64) == sizeof(uint64_t));
  return {reinterpret_cast<const uint64_t*>(ids.constData()), size_t(ids.size())};
}

// The material is asked first, so an id that it doesn't know throws, while a unit that has left
// the edit is still described as it was born. If the edit holds the unit, the edit's own state
// replaces the born one.
OrvoUnitInfo unitInfo(const Editor& editor, quint64 id) {
  const Material& material = *editor.state().material;
  auto unit = material.bornUnit(id);
  if (!unit) throw EngineError("There is no unit " + std::to_string(id));
  if (const auto index = editor.list().indexOf(unit->id)) unit = editor.list()[*index];
  OrvoUnitInfo info;
  const Unit& sound = unit->firstSound();
  info.start = secondsOf(sound.soundStart());
  // The cast makes the sum 64 bits wide before anything is added, and pace() then maps it back to
  // a place in the recording. The duration below comes from the unit's own frames, not from end
  // minus start.
  info.end = secondsOf(sound.pace().recorded(uint64_t(sound.start) + sound.frames));
  info.speakerId = material.speaker(unit->speaker);
  info.audioFileId = material.source(unit->source).id;
  info.durationSeconds = secondsOf(unit->frames);
  info.isSilence = unit->is(kSilence);
  return info;
}

/// What sounds in a silence, although it has no words.
std::vector<Editor::Audible> heardIn(const Editor& editor, quint64 silence) {
  // The number is a place in the edit, not an id: resizeSilenceAndCommit passes its index here.
  return WordlessSound(editor.snapshot()).heardIn(editor.list().checked(silence));
}

// Registers the operations that only read. None of them goes through project.edit, and all run on
// the ordered lane, the same one that the edits below use.
void fillInReads(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<currentUnits>(Lane::Ordered, [](Project& project) {
    WireList<quint64> ids;
    const EditList& list = project.editor().list();
    ids.reserve(list.size());
    list.forEach(0, list.size(), [&](const Unit& unit, uint32_t, uint64_t) { ids.append(unit.id); });
    return ids;
  });
  engine.on<getCurrentState>(Lane::Ordered, [](Project& project) {
    WireList<ApiUnitState> state;
    const EditList& list = project.editor().list();
    state.reserve(list.size());
    list.forEach(0, list.size(), [&](const Unit& unit, uint32_t, uint64_t) {
      ApiUnitState entry = {unit.id, std::nullopt};
      // The status means something only for a unit in a group; for group 0 it is dropped and the
      // edit stays empty. A unit of group 7 with kPendingInsert is reported as an insert of group
      // 7, one without that flag as a delete.
      const auto status = unit.is(kPendingInsert) ? ApiEditStatus::insert : ApiEditStatus::delete_;
      if (unit.group != 0) entry.edit = ApiEdit{status, unit.group, {}};
      state.append(std::move(entry));
    });
    return state;
  });
  engine.on<getSpeakerGroups>(Lane::Ordered, [](Project& project, SpeakerGroupsReply reply) {
    answerSpeakerGroups(reply, project.editor().list(), *project.editor().state().material);
  });
  engine.on<getOriginalSpeakerGroups>(Lane::Ordered, [](Project& project, SpeakerGroupsReply reply) {
    const EditorState& state = project.editor().state();
    // The words come from the original, but their places must be those of the current edit, so the
    // current list is indexed first. A word that the edit no longer holds gets the place -1.
    const auto indexes = indexesById(project.editor().list());
    answerSpeakerGroups(reply, state.original, *state.material, &indexes);
  });
  engine.on<getTranscriptBlocks>(
      Lane::Ordered, [](Project& project, const WireList<quint64>& knownIds, bool original) {
        const Editor& editor = project.editor();
        // The version is always that of the current edit, even when the blocks are those of the
        // original.
        return transcriptBlocks(original ? editor.state().original : editor.list(), *editor.state().material,
                                editor.version(), knownIds);
      });
  engine.on<getStateUnitIds>(Lane::Ordered, [](Project& project, quint64 first, quint64 last) {
    WireList<quint64> ids;
    const EditList& list = project.editor().list();
    // The last place is included, so the end is one further: 2 to 4 becomes the range from 2 up to
    // but without 5. Limiting the value before adding 1 keeps the largest input from wrapping
    // round to 0.
    const auto end = uint32_t(std::min<quint64>(last, UINT32_MAX - 1) + 1);
    // Limited before the cast, since a plain cast would cut 4294967299 down to 3 and answer with
    // units that nobody asked for.
    list.forEach(uint32_t(std::min<quint64>(first, UINT32_MAX)), end,
                 [&](const Unit& unit, uint32_t, uint64_t) { ids.append(unit.id); });
    return ids;
  });
  engine.on<getStateVersion>(Lane::Ordered, [](Project& project) { return project.editor().version(); });
  engine.on<getUnitInfo>(Lane::Ordered,
                         [](Project& project, quint64 unitId) { return unitInfo(project.editor(), unitId); });
}
ENGINE_OPERATIONS(fillInReads)

/// An operation that changes the edit at once: the wire's arguments in their order, the editor's call.
#define COMMITTED(OPERATION, PARAMETERS, CALL)                                        \
  engine.on<OPERATION>(Lane::Ordered, [] PARAMETERS {                                 \
    return project.edit([&](Editor& editor) { return answer(editor, editor.CALL); }); \
  })

void fillInCommittedEdits(EngineDispatch& engine) {
  using namespace editor_operation;
  // The parameters stand in parentheses so that the macro takes them as one argument. The call is
  // pasted behind "editor.", inside a lambda whose parameter is named editor, so its arguments may
  // use that name too. The wire sends `active` last, while the editor takes it first.
  COMMITTED(deleteRangeAndCommit, (Project & project, quint64 first, quint64 last, quint64 active),
            erase(active, {first, last}));
  COMMITTED(replaceWithUnitsAndCommit,
            (Project & project, quint64 first, quint64 last, const WireList<quint64>& ids, quint64 active),
            replaceWithUnits(active, {first, last}, idsOf(ids)));
  COMMITTED(resetRangeAndCommit,
            (Project & project, quint64 first, quint64 last, const WireList<quint64>& ids, quint64 active),
            resetRange(active, {first, last}, idsOf(ids)));
  COMMITTED(restoreUnitsAndCommit,
            (Project & project, const WireList<quint64>& ids, quint64 index, quint64 active),
            insertUnits(active, idsOf(ids), index));
  COMMITTED(restoreWordsAndCommit,
            (Project & project, const WireList<quint64>& words, quint64 first, quint64 end, quint64 active),
            restoreWords(active, idsOf(words), first, end));
  COMMITTED(copyUnitsToPositionAndCommit,
            (Project & project, const WireList<quint64>& ids, quint64 after, quint64 active),
            copyUnits(active, idsOf(ids), after));
  // The single id becomes a temporary list, which lives until the whole return expression is done,
  // and so outlasts the span that insertUnits reads.
  COMMITTED(insertUnitAndCommit, (Project & project, quint64 unitId, quint64 index, quint64 active),
            insertUnits(active, idsOf({unitId}), index));
  COMMITTED(moveUnitAndCommit, (Project & project, quint64 unitId, quint64 index, quint64 active),
            moveUnit(active, unitId, index));
  COMMITTED(removeUnitAndCommit, (Project & project, quint64 unitId, quint64 active),
            removeUnit(active, unitId));
  COMMITTED(assignSpeakerAndCommit,
            (Project & project, quint64 first, quint64 last, const QString& speakerId, quint64 active),
            assignSpeaker(active, {first, last}, speakerId));
  COMMITTED(setParagraphStartAndCommit, (Project & project, quint64 index, bool isStart, quint64 active),
            setParagraphStart(active, index, isStart));
  COMMITTED(insertSilenceAndCommit, (Project & project, quint64 after, quint64 milliseconds, quint64 active),
            addSilence(active, after, milliseconds));
  // heardIn is an argument, so it is worked out before resizeSilence begins and sees the silence
  // at its old size.
  COMMITTED(resizeSilenceAndCommit, (Project & project, quint64 index, quint64 milliseconds, quint64 active),
            resizeSilence(active, index, milliseconds, heardIn(editor, index)));
  // The last argument decides the outcome for all pending changes: true accepts, false rejects.
  COMMITTED(acceptAllAndCommit, (Project & project, quint64 active), settleAll(active, true));
  COMMITTED(rejectAllAndCommit, (Project & project, quint64 active), settleAll(active, false));

  engine.on<cutTimeRangeAndCommit>(Lane::Ordered, [](Project& project, double start, double end,
                                                     quint64 active) {
    return project.edit([&](Editor& editor) {
      // The cut has to run before the answer is put together, because the length in the answer is
      // read from editor.active() and must be the one after the cut.
      const Editor::Committed committed = editor.cutTime(active, start, end);
      return CommittedChange{secondsOf(editor.active().frames()), committed.isChanged, committed.composition};
    });
  });
  // Makes the handler for either outcome. The outer lambda copies `accept`, since the handler is
  // called long after this function has returned; the inner one may use references, as
  // project.edit hands back its result within the call.
  const auto settle = [](bool accept) {
    return [accept](Project& project, quint64 group, quint64 active) {
      return project.edit([&](Editor& editor) {
        // This form of settleGroup takes `active` and reports what it committed, unlike the
        // two-argument form behind acceptGroup and rejectGroup.
        const Editor::Committed committed = editor.settleGroup(active, group, accept);
        return CommittedChange{secondsOf(editor.active().frames()), committed.isChanged,
                               committed.composition};
      });
    };
  };
  engine.on<acceptGroupAndCommit>(Lane::Ordered, settle(true));
  engine.on<rejectGroupAndCommit>(Lane::Ordered, settle(false));
}
#undef COMMITTED
ENGINE_OPERATIONS(fillInCommittedEdits)

void fillInProposedEdits(EngineDispatch& engine) {
  using namespace editor_operation;
  // A proposal takes no `active` and answers with what the editor's propose method returns, not
  // with a CommittedChange. It is settled later, by a call that names its group.
  engine.on<deleteRange>(Lane::Ordered, [](Project& project, quint64 first, quint64 last) {
    return project.edit([&](Editor& editor) { return editor.proposeErase({first, last}); });
  });
  engine.on<insertSilence>(Lane::Ordered, [](Project& project, quint64 after, quint64 milliseconds) {
    return project.edit([&](Editor& editor) { return editor.proposeSilence(after, milliseconds); });
  });
  engine.on<resizeSilence>(Lane::Ordered, [](Project& project, quint64 index, quint64 milliseconds) {
    return project.edit([&](Editor& editor) { return editor.proposeSilenceSize(index, milliseconds); });
  });
  engine.on<textOnlyReplace>(
      Lane::Ordered, [](Project& project, quint64 first, quint64 last, const QString& text) {
        return project.edit([&](Editor& editor) { return editor.proposeText({first, last}, text); });
      });
  engine.on<textOnlyReplaceGuarded>(
      Lane::Ordered, [](Project& project, quint64 first, quint64 last, const QString& text,
                        const std::optional<QString>& context) {
        return project.edit([&](Editor& editor) {
          // The context is checked before anything is proposed and within the same project.edit,
          // so it is compared with the edit as it stood before this call.
          checkContext(editor, context);
          const Editor::GroupId group = editor.proposeText({first, last}, text, true);
          // Taken after the proposal, so the caller receives the context that includes its own
          // change and can send it with the next guarded edit.
          return GuardedEdit{group, QString::fromUtf8(toJsonText(executionContext(editor)))};
        });
      });
  // What settleGroup returns is dropped here, so the caller learns only that the call went
  // through; acceptGroupAndCommit is the one that answers with the change.
  engine.on<acceptGroup>(Lane::Ordered, [](Project& project, quint64 group) {
    project.edit([&](Editor& editor) { editor.settleGroup(group, true); });
  });
  engine.on<rejectGroup>(Lane::Ordered, [](Project& project, quint64 group) {
    project.edit([&](Editor& editor) { editor.settleGroup(group, false); });
  });
  // A compound spans several calls from the application, each with a project.edit of its own, so
  // whatever ties them together has to be kept by the editor between them.
  engine.on<beginCompound>(
      Lane::Ordered, [](Project& project) { project.edit([](Editor& editor) { editor.beginCompound(); }); });
  engine.on<continueCompound>(Lane::Ordered, [](Project& project, qint64 step) {
    project.edit([=](Editor& editor) { editor.continueCompound(step); });
  });
  engine.on<endCompound>(
      Lane::Ordered, [](Project& project) { project.edit([](Editor& editor) { editor.endCompound(); }); });
}
ENGINE_OPERATIONS(fillInProposedEdits)

void fillInWordTiming(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getRecalibrationBounds>(Lane::Ordered, [](Project& project, quint64 index) {
    const WordTiming::Bounds bounds = project.editor().timingBounds(index);
    RecalibrationBounds result;
    // The bounds are optional, and a side without a limit leaves its field as a new record has it.
    // A missing limit is therefore not sent as second 0.
    if (bounds.earliestStart) result.minStartSeconds = secondsOf(*bounds.earliestStart);
    if (bounds.latestEnd) result.maxEndSeconds = secondsOf(*bounds.latestEnd);
    return result;
  });
  engine.on<recalibrateTargetWord>(
      Lane::Ordered, [](Project& project, quint64 index, double start, double end) {
        // The preview goes first, so that it is gone even when retime throws.
        project.preview([](Preview& preview) { preview.timing.reset(); });
        return project.edit([&](Editor& editor) {
          const WordTiming timing = editor.retime(index, start, end);
          return RecalibrationOutcome{SideOutcome(timing.left()), SideOutcome(timing.right()), index};
        });
      });
  engine.on<setTargetWordPreviewRange>(
      Lane::Ordered, [](Project& project, quint64 index, double start, double end) {
        const Editor& editor = project.editor();
        const Unit& word = editor.list().at(index);
        // A word with pieces gets no preview range. The call still answers with the word's place,
        // and a preview set earlier stays as it was.
        if (word.is(kHasPieces)) return secondsOf(editor.list().frameOf(uint32_t(index)));
        // The end is limited to the length of the source first, then the start to that end, so the
        // unsigned difference can't drop below zero. With a source of 48000 frames, a range from
        // 49000 to 50000 becomes first 48000, last 48000 and an empty preview.
        const uint64_t last = std::min(frameAt(end), editor.state().material->source(word.source).frames);
        const uint64_t first = std::min(frameAt(start), last);
        // The preview holds the word's id, not its index, so it doesn't depend on the word's place
        // in the edit.
        project.preview(
            [&](Preview& preview) { preview.timing = {word.id, uint32_t(first), uint32_t(last - first)}; });
        return secondsOf(editor.list().frameOf(uint32_t(index)));
      });
  engine.on<clearTargetWordPreview>(Lane::Ordered, [](Project& project) {
    project.preview([](Preview& preview) { preview.timing.reset(); });
  });
}
ENGINE_OPERATIONS(fillInWordTiming)

void fillInSpeakersAndSounds(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<updateSpeakerDisplayNames>(
      Lane::Ordered, [](Project& project, const QString& namesJson) -> quint32 {
        // With exceptions turned off, malformed text yields a discarded value. That is no object
        // either, so both kinds of bad input end in the same EngineError.
        const Json json = Json::parse(namesJson.toStdString(), nullptr, false);
        if (!json.is_object()) throw EngineError("The names of the speakers are no JSON object");
        QMap<QString, QString> names;
        for (const auto& [id, name] : json.items()) {
          // Entries whose value is no string are skipped without an error: {"a": "Host", "b": 3}
          // names only a.
          if (name.is_string()) names[QString::fromStdString(id)] = name.get<QString>();
        }
        // Goes through project.note, not project.edit as the changes to the units do.
        return project.note([&](Editor& editor) { return editor.nameSpeakers(names); });
      });
  engine.on<importAudioAsUnitFromPath>(
      Lane::Ordered, [](const std::shared_ptr<Project>& project, const QString& path,
                        const std::optional<QString>& name, Reply<quint64> reply) {
        // The answer travels through `reply`, which addSound receives together with the lambda
        // that picks the new unit's id as the value to send. The shared pointer lets addSound hold
        // on to the project for as long as it needs it.
        addSound(project, path, name, reply, [](Editor&, const Unit& unit) { return unit.id; });
      });
}
ENGINE_OPERATIONS(fillInSpeakersAndSounds)

}  // namespace

}  // namespace engine
