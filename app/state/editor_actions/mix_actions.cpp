/*
 * Carries out the assistant's actions on sound: separating music and noise, setting levels and
 * gains, placing speakers, and switching effects and treatments. A parser checks the JSON
 * arguments and gives a typed value, which the action awaits its edits with. Most actions then
 * read the state again and report it beside the result, so the answer shows what holds now and not
 * just what was asked. Actions of several steps also tell when just some of them went through. The
 * row functions at the end tie names, specs, parsers and actions together.
 */
#include "app/state/editor_actions/mix_actions.h"

#include <cmath>

#include "app/state/editing/sound/effects.h"
#include "app/state/editing/sound/levels.h"
#include "app/state/editing/sound/separation.h"
#include "app/state/editing/sound/treatments.h"
#include "app/state/editor_actions/action_families.h"
#include "app/state/editor_actions/span_target.h"
#include "app/state/editor_actions/speaker_actions.h"
#include "app/state/editor_actions/tool_arguments.h"
#include "core/values/level_limits.h"

namespace {

QString onOrOff(bool enabled) { return enabled ? QStringLiteral("on") : QStringLiteral("off"); }

// Expects current to be read after the edit. The description names what was requested, while the
// nothing-to-do text names what holds.
ActionOutcome toggleOutcome(EditResult result, bool current, const QString& label, bool requested,
                            const char* key) {
  return editResultOutcome(result,
                           {.description = QStringLiteral("%1 turned %2").arg(label, onOrOff(requested)),
                            .label = label,
                            .nothingToDo = QStringLiteral("%1 is already %2").arg(label, onOrOff(current))},
                           {{key, current}});
}

// ---- Separation

Task<ActionOutcome> separate(ActionContext context, bool isMusic) {
  // Exactly one of the two flags is true: the first asks for music, the second for noise.
  const SeparationResult found =
      co_await context.editing->separation().applySeparation(context.scope, isMusic, !isMusic);
  // Read after the separation, so the payload describes the recording as it is now. A failure
  // carries it too, with the counts of regions authored.
  Json payload = co_await separationState(context);
  payload["music_regions_authored"] = found.musicRegionsAuthored;
  payload["noise_regions_authored"] = found.noiseRegionsAuthored;
  if (!found.error.isEmpty()) payload["error"] = found.error;
  const QString what = isMusic ? QStringLiteral("background music") : QStringLiteral("background noise");
  if (found.result == EditResult::Failed)
    co_return ActionOutcome::failed(
        QStringLiteral("Could not finish separating %1: %2").arg(what, found.error), payload);
  co_return editResultOutcome(
      found.result,
      {.description = QStringLiteral("Separated the %1 so its level can be changed. It sounds the same until "
                                     "its level changes.")
                          .arg(what),
       .label = QStringLiteral("Separating ") + what,
       .nothingToDo =
           QStringLiteral("No new %1 regions to separate; eligible regions may already be separated.")
               .arg(what)},
      payload);
}

Task<ActionOutcome> separateMusic(ActionContext context) { return separate(std::move(context), true); }
Task<ActionOutcome> separateNoise(ActionContext context) { return separate(std::move(context), false); }

// ---- Background levels

double parseBackgroundLevel(const Json& arguments) {
  // The message spells the limits out, so it has to change together with kLowestLevel and
  // kHighestLevel.
  return requiredNumber(arguments, "gain_db", kLowestLevel, kHighestLevel,
                        {QStringLiteral("gain_db must be between -60 and 6.")});
}

/// A level that was so before
EditResult withoutChange(EditResult result, Decibels before, Decibels now) {
  // Applied with -12 before and -12 after becomes NothingToDo. Failures, refusals and
  // cancellations pass through, whatever the levels are. The comparison is exact, without a
  // tolerance.
  return result == EditResult::Applied && before.value == now.value ? EditResult::NothingToDo : result;
}

/// Noise that isn't separated yet is separated first. False when it was before. Ends the action when there is
/// none to change.
Task<bool> requireNoise(ActionContext context) {
  // Looks the state up at each call, because the separation awaited below may change it.
  const auto background = [&]() -> const BackgroundState& { return context.state().sound.background; };
  if (background().hasBackgroundNoise) co_return false;
  const SeparationResult found =
      co_await context.editing->separation().applySeparation(context.scope, false, true);
  // Thrown and not returned, since the bool result has no room for an outcome.
  if (found.result == EditResult::Failed)
    throw ActionEnded{
        ActionOutcome::failed(QStringLiteral("Could not separate the background noise: ") + found.error)};
  if (!background().hasBackgroundNoise)
    throw ActionEnded{
        // A separation that was applied but left no noise is told as nothing to do. Any other
        // result keeps its meaning.
        editResultOutcome(found.result == EditResult::Applied ? EditResult::NothingToDo : found.result,
                          {.label = QStringLiteral("Separating background noise"),
                           .nothingToDo = QStringLiteral("No background noise was found to change.")})};
  // The caller has to know of the new separation: one action then counts it as a change, the other
  // renews its context.
  co_return true;
}

Task<ActionOutcome> setNoiseLevelInTurn(ActionContext context, double gainDb) {
  const auto background = [&]() -> const BackgroundState& { return context.state().sound.background; };
  const bool isNew = co_await requireNoise(context);
  // Read after requireNoise, since a separation in it may have altered the level.
  const Decibels before{background().backgroundNoiseGlobalDb};
  // After a new separation the old level is taken as one above the highest, 7 where the limit is
  // 6. No request can equal that, so the result stays Applied even if the level is the same: the
  // separation was itself a change.
  const EditResult result =
      withoutChange(co_await context.editing->levels().setBackgroundNoiseGlobalDb(context.scope, {gainDb}),
                    isNew ? Decibels{kHighestLevel + 1} : before, {background().backgroundNoiseGlobalDb});
  Json payload = co_await separationState(context);
  // Only a new separation whose level then wasn't set goes on past this. There the answer must
  // tell that the separation took place although the level step did not succeed.
  if (!isNew || result == EditResult::Applied || result == EditResult::NothingToDo)
    co_return editResultOutcome(
        result,
        {.description = QStringLiteral("Background-noise level set to %1 dB.")
                            .arg(decimalText(background().backgroundNoiseGlobalDb)),
         .label = QStringLiteral("Setting background-noise level"),
         .nothingToDo = QStringLiteral("The background noise was already at ") + decibelText(gainDb)},
        payload);
  Json separated = {{"noise_separated", true}};
  separated.update(payload);
  if (result == EditResult::Cancelled) co_return ActionOutcome::cancelled(separated);
  const auto unchanged = QStringLiteral(
      "Separated the background noise, but did not change its level: the editor did not apply "
      "it. The noise sounds as before until its level changes.");
  co_return result == EditResult::Failed ? ActionOutcome::failed(unchanged, separated)
                                         : ActionOutcome::refused(unchanged, separated);
}

Task<ActionOutcome> setBackgroundNoiseLevel(ActionContext context, double gainDb) {
  context.engine();
  // Separation and level run inside one turn. The lambda copies gainDb, so it doesn't depend on
  // this function's variables.
  co_return co_await inOneTurn(context,
                               [=](ActionContext turn) { return setNoiseLevelInTurn(turn, gainDb); });
}

struct NoiseRangeArgs {
  UnitSpan target;
  std::optional<double> gainDb;  ///< None: that of the whole recording.
};

NoiseRangeArgs parseNoiseRange(const Json& arguments) {
  const UnitSpan target = requiredTarget(arguments);
  // Null is allowed here, unlike in parseBackgroundLevel, and leaves gainDb empty, which later
  // clears the level of these words.
  return {target,
          givenNumber(arguments, "gain_db", kLowestLevel, kHighestLevel,
                      {QStringLiteral("gain_db must be between -60 and 6, or null."),
                       QStringLiteral("Send null to return the words to the recording-wide level.")})};
}

Task<ActionOutcome> setNoiseRangeInTurn(ActionContext context, NoiseRangeArgs args) {
  // Without a gain, requireNoise isn't called, so going back to the recording's level can't start
  // a separation. After a new separation the context is renewed before the words are looked up in
  // it.
  if (args.gainDb && co_await requireNoise(context)) co_await renewContext(context);
  const ResolvedSpan span = co_await resolveUnitSpan(context, args.target);
  // The level is stored for a stretch of playback time, so the words are first turned into
  // milliseconds by the current transcript.
  const ExportRange range = spanPlaybackRangeMs(context.state().transcript, span);
  // An empty optional means the recording's level, which is different from 0 dB.
  const EditResult result = co_await context.editing->levels().setBackgroundNoiseRangeDb(
      context.scope, {Milliseconds(range.startMs), Milliseconds(range.endMs)},
      args.gainDb ? std::optional(Decibels{*args.gainDb}) : std::nullopt);
  const QString level = args.gainDb ? QStringLiteral(" set to ") + decibelText(*args.gainDb)
                                    : QStringLiteral(" is back to the recording's level");
  co_return editResultOutcome(
      result,
      {.description = QStringLiteral("Background noise in \"%1\"%2").arg(span.text, level),
       .label = QStringLiteral("Setting the background noise for those words"),
       .nothingToDo = QStringLiteral("The background noise in those words was already at that level")},
      {{"text", span.text}, {"gain_db", args.gainDb ? Json(*args.gainDb) : Json()}});
}

Task<ActionOutcome> setBackgroundNoiseRange(ActionContext context, NoiseRangeArgs args) {
  context.engine();
  co_return co_await inOneTurn(context, [=](ActionContext turn) { return setNoiseRangeInTurn(turn, args); });
}

/// One of them.
struct MusicLevelArgs {
  // Exactly one of the three is set by parseMusicLevel, and setBackgroundMusicLevel relies on it
  // when it reads gainDb without a check.
  std::optional<double> gainDb;    ///< for all music
  std::optional<double> changeDb;  ///< of each piece
  std::optional<MusicLevels> levels;
};

MusicLevelArgs parseMusicLevel(const Json& arguments) {
  MusicLevelArgs args;
  // change_db goes before levels, and levels before gain_db. With change_db 3 and gain_db -10, the
  // music is changed by 3 and the -10 isn't looked at.
  if (given(arguments, "change_db")) {
    // The way from one end of the scale to the other: 6 - (-60) = 66.
    constexpr double kMost = kHighestLevel - kLowestLevel;
    args.changeDb = requiredNumber(arguments, "change_db", -kMost, kMost,
                                   {QStringLiteral("change_db must be between -66 and 66.")});
  } else if (const Json* const levels = given(arguments, "levels")) {
    // Serves for a value that isn't an object as well as for a level in it that is missing its
    // number or out of range.
    const BadArguments otherwise{
        QStringLiteral("levels must be what get_editor_state tells as music_levels.")};
    if (!levels->is_object()) throw otherwise;
    args.levels.emplace();
    // Each level is looked up again by its own id, so that requiredNumber applies the same limits
    // to it as to a single gain.
    for (const auto& [id, level] : levels->items())
      args.levels->append({QString::fromStdString(id),
                           requiredNumber(*levels, id.c_str(), kLowestLevel, kHighestLevel, otherwise)});
  } else {
    args.gainDb = parseBackgroundLevel(arguments);
  }
  return args;
}

Task<ActionOutcome> setBackgroundMusicLevel(ActionContext context, MusicLevelArgs args) {
  const auto background = [&]() -> const BackgroundState& { return context.state().sound.background; };
  // Music counts here whether it was separated or imported, as the message suggests both ways to
  // get some.
  if (!background().hasAnyBackgroundMusic())
    co_return ActionOutcome::blocked(
        QStringLiteral("There is no background music: separate it first, or import a music file."));
  Levels& levels = context.editing->levels();
  // Only the chosen branch is called, so one edit is made and awaited.
  const EditResult result =
      co_await (args.changeDb ? levels.raiseBackgroundMusic(context.scope, {*args.changeDb})
                : args.levels ? levels.setMusicLevels(context.scope, *args.levels)
                              : levels.setBackgroundMusicGlobalDb(context.scope, {*args.gainDb}));
  // Read after the edit. For gain_db the description quotes this value and not the requested one.
  const double now = background().backgroundMusicGlobalDb;
  // Two pieces are described as being back at their levels; a single one is told with its own
  // gain.
  const QString done =
      args.changeDb  ? QStringLiteral("Background music changed by ") + signedDecibelText(*args.changeDb)
      : !args.levels ? QStringLiteral("Background music set to ") + decibelText(now)
      : args.levels->size() > 1
          ? QStringLiteral("Background music is back at its levels")
          : QStringLiteral("That piece of music is set to ") + decibelText(args.levels->first().gainDb);
  co_return editResultOutcome(
      result, {.description = done, .label = QStringLiteral("Setting the background-music level")},
      {{"background_music_db", now}});
}

// ---- Speakers and master

double requiredGain(const Json& arguments, double loudest, const QString& hint) {
  // The type is checked apart from the range, so text gets another message than a number that is
  // too high. Both carry the caller's hint.
  const Json* gain = given(arguments, "gain_db");
  if (!gain || !gain->is_number())
    throw BadArguments{QStringLiteral("gain_db must be a number (in dB)."), hint};
  return requiredNumber(
      arguments, "gain_db", kLowestLevel, loudest,
      {QStringLiteral("gain_db must be between %1 and %2.").arg(kLowestLevel).arg(loudest), hint});
}

double parseMasterGain(const Json& arguments) {
  // The master has an upper limit of its own; speakers use kHighestLevel.
  return requiredGain(arguments, kHighestMasterLevel,
                      QStringLiteral("Send gain_db as a plain number, negative to attenuate. "
                                     "measure_loudness returns one ready to pass here."));
}

Task<ActionOutcome> setMasterGain(ActionContext context, double gainDb) {
  Levels& levels = context.editing->levels();
  // The gain is read before and after, so an edit that was applied without moving it is told as
  // nothing to do. The payload holds the value read last.
  const Decibels before = co_await levels.getMasterGain(context.scope);
  const EditResult result = co_await levels.setMasterGain(context.scope, {gainDb});
  const Decibels now = co_await levels.getMasterGain(context.scope);
  co_return editResultOutcome(
      withoutChange(result, before, now),
      {.description = QStringLiteral("Master gain set to ") + signedDecibelText(gainDb),
       .label = QStringLiteral("Setting the master gain"),
       .nothingToDo = QStringLiteral("The master gain was already ") + signedDecibelText(gainDb)},
      {{"master_gain_db", now.value}});
}

struct SpeakerGainArgs {
  double gainDb = 0;
  /// An id or a name.
  QString speaker;
};

SpeakerGainArgs parseSpeakerGain(const Json& arguments) {
  const double gainDb = requiredGain(
      arguments, kHighestLevel, QStringLiteral("Send gain_db as a plain number, negative to attenuate."));
  // Trimmed first, so an id of blanks counts as missing and the name is used. If both are there,
  // the id wins.
  const QString id = givenText(arguments, "speaker_id").value_or(QString()).trimmed();
  const QString name = givenText(arguments, "speaker_name").value_or(QString()).trimmed();
  if (id.isEmpty() && name.isEmpty())
    throw BadArguments{
        QStringLiteral("Provide either speaker_id (embedding id) or speaker_name (display name).")};
  return {gainDb, id.isEmpty() ? name : id};
}

/// The speaker isn't clear: the assistant learns who there is.
ActionOutcome unclearSpeaker(const KnownSpeakers& speakers, const QString& query, const QStringList& found) {
  // Several matches offer just those to choose from; no match offers all known speakers.
  const bool isAmbiguous = !found.isEmpty();
  QStringList ids = found;
  // Sorting a copy keeps the candidates below in the order in which they were found.
  ids.sort();
  const QStringList candidates = speakers.choicesOf(isAmbiguous ? found : speakers.ids());
  const QString message = (isAmbiguous ? QStringLiteral("Multiple speakers match \"%1\": %2.")
                                       : QStringLiteral("No speaker matches \"%1\". Available: %2."))
                              .arg(query, candidates.join(QStringLiteral(", ")));
  Json details = {{"query", query}, {"candidates", candidates}};
  if (isAmbiguous) details["embedding_ids"] = ids;
  const char* hint =
      isAmbiguous
          ? "Ask the user which speaker they meant, then call set_speaker_gain again with that exact display "
            "name — or pass speaker_id with one of the embedding_ids below if two speakers share a name."
          : "Ask the user to confirm the speaker, or run get_editor_state to enumerate available speakers "
            "(it also returns embedding_ids you can pass as speaker_id).";
  // The message stands in the outcome and again in the error object, beside the hint on how to
  // call again.
  return ActionOutcome::blocked(
      message,
      {{"error",
        {{"kind", "ambiguous_speaker"}, {"message", message}, {"retry_hint", hint}, {"details", details}}}});
}

Task<ActionOutcome> setSpeakerGain(ActionContext context, SpeakerGainArgs args) {
  context.engine();
  const KnownSpeakers speakers = co_await KnownSpeakers::load(context);
  const QStringList found = speakers.match(args.speaker);
  // Anything but one match ends the action before a gain has been touched.
  if (found.size() != 1) co_return unclearSpeaker(speakers, args.speaker, found);
  const QString& id = found.first();
  const QString name = speakers.labelFor(id);
  Levels& levels = context.editing->levels();
  // Has to be read before the gain is set, since the state no longer shows it afterwards.
  const bool wasAutomatic = context.state().sound.treatments.autoLevelEnabled;  // That ends with it.
  const Decibels before = co_await levels.getSpeakerGain(context.scope, id);
  const EditResult result = co_await levels.setSpeakerGain(context.scope, id, {args.gainDb});
  const Decibels now = co_await levels.getSpeakerGain(context.scope, id);
  // With auto-level on before, the result stands even if the gain is the same, because ending
  // auto-level is a change too.
  co_return editResultOutcome(
      wasAutomatic ? result : withoutChange(result, before, now),
      {.description = QStringLiteral("Speaker gain set to ") + signedDecibelText(args.gainDb),
       .label = QStringLiteral("Setting the gain for ") + name,
       .nothingToDo = name + QStringLiteral(" was already at ") + signedDecibelText(args.gainDb)},
      {{"speaker_id", id}, {"display_name", name}, {"gain_db", now.value}});
}

// ---- Places in the room

struct SpatialArgs {
  bool enabled = false;
  // None leaves the speakers where they are and only the switch is set.
  std::optional<double> spread;
};

SpatialArgs parseSpatial(const Json& arguments) {
  const BadArguments otherwise{QStringLiteral("enabled must be boolean; spread must be between 0 and 1.")};
  return {requiredFlag(arguments, "enabled", otherwise), givenNumber(arguments, "spread", 0, 1, otherwise)};
}

/// Evenly from left to right, on the grid of places that there are.
int angleOf(qsizetype speaker, qsizetype count, double spread) {
  // A single speaker stays in the middle. This also keeps the division below from having zero as
  // its divisor.
  if (count == 1) return 0;
  // Runs from -45 for the first speaker to 45 for the last: three speakers get -45, 0 and 45.
  const double even = double(speaker) * 90 / double(count - 1) - 45;
  // Scaled by the spread and rounded to steps of 15. With three speakers and a spread of 0.5,
  // -22.5 / 15 is -1.5; lround takes halves away from zero, so the first one lands at -30 and the
  // last at 30.
  return 15 * int(std::lround(even * spread / 15));
}

struct Spread {
  // Stays NothingToDo unless a speaker was moved or the first problem came before any move.
  EditResult result = EditResult::NothingToDo;
  bool hasStopped = false;
  // Starts as an object, so that without any placement the answer holds {} and not null.
  Json angles = Json::object();
};

// Places the speakers one after another and stops at the first that can't be placed. Those placed
// before it stay where they were put.
Task<Spread> spreadSpeakers(ActionContext context, QStringList speakers, double spread) {
  Levels& levels = context.editing->levels();
  Spread placed;
  for (qsizetype i = 0; i < speakers.size(); ++i) {
    const EditResult result =
        co_await levels.setSpeakerSpatial(context.scope, speakers[i], angleOf(i, speakers.size(), spread));
    // Read back before the result is judged, so the answer also has the actual angle of the
    // speaker at which it stopped.
    placed.angles[speakers[i].toStdString()] = co_await levels.getSpeakerSpatial(context.scope, speakers[i]);
    placed.hasStopped = result != EditResult::Applied && result != EditResult::NothingToDo;
    if (placed.hasStopped) {
      // Applied is kept if an earlier speaker was moved. Applied and then Failed gives Applied
      // with hasStopped, which setSpatial tells as partial; Failed at the first speaker gives
      // Failed.
      if (placed.result != EditResult::Applied) placed.result = result;
      break;
    }
    // A later NothingToDo doesn't hide that an earlier speaker moved.
    if (result == EditResult::Applied) placed.result = result;
  }
  co_return placed;
}

Task<ActionOutcome> setSpatial(ActionContext context, SpatialArgs args) {
  Levels& levels = context.editing->levels();
  levels.beginMovement();
  // Asked only when switching on, so spatial audio can be switched off even where it couldn't be
  // enabled.
  if (args.enabled && !co_await levels.canEnableSpatial(context.scope))
    co_return ActionOutcome::blocked(QStringLiteral(
        "Spatial audio is unavailable. Separate detected music first; spatial audio also requires the local "
        "spatial resources."));
  Spread placed;
  if (args.spread) {
    // The order of the ids decides the places: the first goes to the left end, the last to the
    // right.
    const QStringList speakers = (co_await KnownSpeakers::load(context)).ids();
    if (speakers.isEmpty())
      co_return ActionOutcome::blocked(QStringLiteral("No speakers are available for spatial placement."));
    placed = co_await spreadSpeakers(context, speakers, *args.spread);
  }
  const bool hasMoved = placed.result == EditResult::Applied;
  // Ends before the switch is touched. With some speakers moved it is a failure marked partial;
  // with none moved, the result of the speaker that stopped it is told.
  if (placed.hasStopped) {
    const Json result = {{"speaker_angles", placed.angles}, {"partial", hasMoved}};
    if (hasMoved)
      co_return ActionOutcome::failed(
          QStringLiteral(
              "Speaker spread stopped after partial updates. Check the current speaker positions."),
          result);
    co_return editResultOutcome(placed.result, {.label = QStringLiteral("Setting speaker spread")}, result);
  }

  // Comes after the placement, so the speakers are at their new places when the switch is set.
  const EditResult switched = co_await levels.setSpatialEnabled(context.scope, args.enabled);
  Json result = {{"spatial_enabled", context.state().sound.effects.spatialEnabled},
                 {"speaker_angles", placed.angles}};
  // The speakers have moved already, so a switch that didn't follow is told as a partial failure.
  if (hasMoved && switched != EditResult::Applied && switched != EditResult::NothingToDo) {
    result["partial"] = true;
    co_return ActionOutcome::failed(
        QStringLiteral("Speaker positions changed, but the spatial audio switch could not be updated."),
        result);
  }
  // If the switch was already right, the placement decides. Moved speakers then count as applied;
  // without a spread, placed is still NothingToDo and so is the whole.
  co_return editResultOutcome(switched == EditResult::NothingToDo ? placed.result : switched,
                              {.description = QStringLiteral("Spatial audio settings updated"),
                               .label = QStringLiteral("Setting spatial audio"),
                               .nothingToDo = QStringLiteral("Spatial audio settings already match")},
                              result);
}

// ---- The two effects

struct VelmorArgs {
  // Picks the description in setVelmor; the values that a reset stands for are filled in by the
  // parser.
  bool reset = false;
  // None is not the same as false: setVelmor switches the effects on when this is missing.
  std::optional<bool> enabled;
  std::optional<double> sublift, exciter, dravelor;
};

VelmorArgs parseVelmor(const Json& arguments) {
  const BadArguments noFlag{QStringLiteral("enabled and reset must be booleans.")};
  const auto knob = [&](const char* key) {
    return givenNumber(arguments, key, 0, 1,
                       {QStringLiteral("%1 must be a finite number from 0 to 1.").arg(QLatin1String(key))});
  };
  VelmorArgs args;
  args.enabled = givenFlag(arguments, "enabled", noFlag);
  args.reset = givenFlag(arguments, "reset", noFlag).value_or(false);
  args.sublift = knob("sublift");
  args.exciter = knob("exciter");
  args.dravelor = knob("dravelor");
  // Tests whether a value was sent, not what it is, so enabled: false or an amount of 0 counts as
  // a value.
  const bool hasValues = args.enabled || args.sublift || args.exciter || args.dravelor;
  if (args.reset && hasValues)
    throw BadArguments{QStringLiteral("Pass reset alone to restore the Velmor defaults.")};
  if (!args.reset && !hasValues)
    throw BadArguments{
        QStringLiteral("Pass reset: true, or at least one of: enabled (bool), sublift, exciter, dravelor "
                       "(numeric 0..1)."),
        QStringLiteral("Send the knobs as numbers between 0 and 1, and enabled as a JSON boolean.")};
  // Writes the reset out as ordinary settings, switched off with all three amounts at 0, so
  // setVelmor needs no path of its own for it.
  if (args.reset) {
    args.enabled = false;
    args.sublift = args.exciter = args.dravelor = 0;
  }
  return args;
}

Json velmorState(const EffectsState& effects) {
  // The joint switch counts as on only when both effects are on.
  return {{"effects_enabled", effects.velmorEnabled && effects.dravelorEnabled},
          {"velmor_enabled", effects.velmorEnabled},
          {"sublift_amount", effects.subliftAmount},
          {"exciter_amount", effects.exciterAmount},
          {"dravelor_enabled", effects.dravelorEnabled},
          {"dravelor_amount", effects.dravelorAmount}};
}

/// Who is told that it didn't work finds all as it was.
ActionOutcome effectsNotReady() {
  return ActionOutcome::blocked(QStringLiteral("The effects aren't ready, so nothing was changed."));
}

Task<ActionOutcome> setVelmor(ActionContext context, VelmorArgs args) {
  Effects& effects = context.editing->effects();
  // Comes before any change, so that the refusal can truthfully say that nothing was changed.
  if (!effects.areReady()) co_return effectsNotReady();
  effects.beginMovement();
  // An amount that is to be heard switches them on.
  EditResult worst = co_await effects.setAllEffectsEnabled(context.scope, args.enabled.value_or(true));
  // The comparison adds 1 if the switch itself was changed and 0 otherwise, so the switch counts
  // as one control.
  int changed = worst == EditResult::Applied;
  // Counts a change and keeps the worst result so far, so a later success can't cover an earlier
  // failure.
  const auto add = [&](EditResult result) {
    changed += result == EditResult::Applied;
    worst = worstOf({worst, result});
  };
  // An amount that wasn't sent is skipped and keeps its value.
  if (args.sublift) add(effects.setSubliftAmount(context.scope, *args.sublift));
  if (args.exciter) add(effects.setExciterAmount(context.scope, *args.exciter));
  if (args.dravelor) add(effects.setDravelorAmount(context.scope, *args.dravelor));
  // The amount setters give their results at once, without being awaited. One flush after the last
  // of them covers them all, before the state is read for the answer.
  co_await effects.flushMixSettings(context.scope);

  Json payload = {{"controls_changed", changed}};
  payload.update(velmorState(context.state().sound.effects));
  // Marks an answer in which at least one control changed although the result as a whole isn't
  // Applied.
  if (changed > 0 && worst != EditResult::Applied) payload["partial"] = true;
  co_return editResultOutcome(
      worst,
      {.description = args.reset ? QStringLiteral("Velmor reset to default amounts and disabled")
                                 : QStringLiteral("Velmor updated"),
       .label = QStringLiteral("Updating the Velmor settings"),
       .nothingToDo = QStringLiteral("The Velmor settings were already what you asked for")},
      payload);
}

Task<ActionOutcome> applyVelmorAuto(ActionContext context) {
  if (!context.editing->effects().areReady()) co_return effectsNotReady();
  context.editing->effects().beginMovement();
  const EditResult result = co_await context.editing->effects().autoEnhance(context.scope);
  // Awaited before the state is read below, as in setVelmor.
  co_await context.editing->effects().flushMixSettings(context.scope);
  co_return editResultOutcome(result,
                              {.description = QStringLiteral("VELMOR Auto is on"),
                               .label = QStringLiteral("VELMOR Auto"),
                               .nothingToDo = QStringLiteral("VELMOR Auto was already on")},
                              velmorState(context.state().sound.effects));
}

// ---- Treatments of the whole recording

Task<ActionOutcome> setAutoLevel(ActionContext context, bool enabled) {
  // Must be read before the edit, because the texts below depend on whether the switch itself
  // moved.
  const bool before = context.state().sound.treatments.autoLevelEnabled;
  const EditResult result =
      co_await context.editing->treatments().setAutoLevelEnabled(context.scope, enabled);
  const bool now = context.state().sound.treatments.autoLevelEnabled;
  // Nothing to do can mean two things. If the switch was already so, that is told. If it went from
  // off to on and no fader had to move, the text says that it is on and the speakers were level.
  const QString nothing =
      now == before ? QStringLiteral("Speaker auto-level was already ") + onOrOff(enabled)
      : enabled
          ? QStringLiteral("Speaker auto-level is on. The speakers were already level, so no fader moved")
          : QStringLiteral(
                "Speaker auto-level is off. It had not moved any fader, so none needed putting back");
  co_return editResultOutcome(
      result,
      {.description = enabled ? QStringLiteral("Speakers levelled against each other")
                              : QStringLiteral("Speaker faders put back where they were"),
       .label = QStringLiteral("Speaker auto-level"),
       .nothingToDo = nothing},
      {{"auto_level_enabled", now}});
}

Task<ActionOutcome> setPlosiveRepair(ActionContext context, bool enabled) {
  const EditResult result =
      co_await context.editing->treatments().setPlosiveRepairEnabled(context.scope, enabled);
  // The arguments are worked out after the edit was awaited, so the state passed is the new one.
  co_return toggleOutcome(result, context.state().sound.treatments.plosiveRepairEnabled,
                          QStringLiteral("Plosive repair"), enabled, "plosive_repair_enabled");
}

Task<ActionOutcome> setWordVolumeCorrection(ActionContext context, bool enabled) {
  const EditResult result =
      co_await context.editing->treatments().setWordVolumeCorrectionEnabled(context.scope, enabled);
  co_return toggleOutcome(result, context.state().sound.treatments.wordVolumeCorrectionEnabled,
                          QStringLiteral("Word volume correction"), enabled,
                          "word_volume_correction_enabled");
}

double parseLevellingAmount(const Json& arguments) {
  return requiredNumber(arguments, "percent", 10, 100, {QStringLiteral("percent must be 10 to 100.")});
}

Task<ActionOutcome> setWordLevellingAmount(ActionContext context, double percent) {
  // The treatment takes a share, so 10 to 100 percent becomes 0.1 to 1.
  const EditResult result =
      co_await context.editing->treatments().setWordVolumeCorrectionAmount(context.scope, percent / 100);
  // Rounded for the answer only: 62.5 is told as 63, while 0.625 is what was set.
  const qint64 rounded = std::llround(percent);
  co_return editResultOutcome(
      result,
      {.description = QStringLiteral("Word levelling set to %1%").arg(rounded),
       .label = QStringLiteral("Word levelling")},
      {{"word_volume_correction_enabled", context.state().sound.treatments.wordVolumeCorrectionEnabled},
       {"amount_percent", rounded}});
}

}  // namespace

// Gathers the state of the background sound for the answers of the actions above. It makes no
// edit.
Task<Json> separationState(ActionContext context) {
  std::optional<StemCacheStatus> stems;
  // Without an open engine the status stays empty; the state is then "unknown" and the seconds are
  // null.
  if (context.isOpen()) stems = co_await context.engine().getStemCacheStatus();
  Json music = Json::object();
  // Maps each clip's id to its gain, the same form that parseMusicLevel takes as levels, so an
  // answer can be sent back to restore them. Without music it stays an empty object.
  if (context.state().sound.background.hasAnyBackgroundMusic())
    for (const MusicLevel& level : co_await context.editing->levels().getMusicLevels(context.scope))
      music[level.clipId.toStdString()] = level.gainDb;
  // Taken after the last co_await, so the fields below come from one and the same state.
  const BackgroundState& background = context.state().sound.background;
  Json state = {{"has_separated_music", background.hasSeparatedMusicClips},
                {"has_background_noise", background.hasBackgroundNoise},
                {"background_noise_gain_db", background.backgroundNoiseGlobalDb},
                {"background_music_gain_db", background.backgroundMusicGlobalDb},
                {"music_levels", music},
                {"render_state", stems ? memberName(stems->state) : QStringLiteral("unknown")},
                {"render_filled_seconds", stems ? Json(stems->filledSecs) : Json()},
                {"render_total_seconds", stems ? Json(stems->totalSecs) : Json()}};
  // The key is there only when a reason is known, so a reader has to expect it to be missing.
  if (stems && stems->blockedReason) state["render_blocked_reason"] = *stems->blockedReason;
  co_return state;
}

// A treatment is committed as baked, while a value keeps the default policy.
constexpr EditorActionSpec kValue{}, kTreatment{.commitPolicy = CommitPolicy::baked};

// In each row, what the parser returns is the second argument of the action, so the two types must
// fit. Rows without a parser run actions that take just the context.
EditorActionRows backgroundActions() {
  return {
      tool("separate_background_music", kTreatment, "effects", separateMusic),
      tool("separate_background_noise", kTreatment, "effects", separateNoise),
      tool("set_background_noise_level", kTreatment, "effects", parseBackgroundLevel,
           setBackgroundNoiseLevel),
      tool("set_background_noise_range", kValue, "effects", parseNoiseRange, setBackgroundNoiseRange),
      tool("set_background_music_level", kValue, "effects", parseMusicLevel, setBackgroundMusicLevel),
  };
}

// The whole family uses kValue, and set_auto_level shares its parser with the two switches of
// treatmentActions.
EditorActionRows mixActions() {
  return {
      tool("set_spatial", kValue, "spatial", parseSpatial, setSpatial),
      tool("set_master_gain", kValue, "mixer", parseMasterGain, setMasterGain),
      tool("set_speaker_gain", kValue, "mixer", parseSpeakerGain, setSpeakerGain),
      tool("set_velmor", kValue, "velmor", parseVelmor, setVelmor),
      tool("apply_velmor_auto", kValue, "velmor", applyVelmorAuto),
      tool("set_auto_level", kValue, "mixer", parseEnabled, setAutoLevel),
  };
}

// Unlike set_auto_level, which also belongs to the treatments in the state, these rows carry the
// baked policy.
EditorActionRows treatmentActions() {
  return {
      tool("set_plosive_repair", kTreatment, "effects", parseEnabled, setPlosiveRepair),
      tool("set_word_volume_correction", kTreatment, "effects", parseEnabled, setWordVolumeCorrection),
      tool("set_word_levelling_amount", kTreatment, "effects", parseLevellingAmount, setWordLevellingAmount),
  };
}
