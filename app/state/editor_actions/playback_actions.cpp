/*
 * Carries out the assistant's playback requests and describes the player to it as JSON. For a
 * request, a parse function first turns the JSON arguments into a typed value, and a coroutine
 * then acts on it through the editor or the audio settings. Transport and speed changes finish
 * before playerState is read, so their replies show the player after the change. Volume belongs to
 * the assistant's audio settings, not to the open composition, which is why its reply holds the
 * output fields alone.
 */
#include "app/state/editor_actions/playback_actions.h"

#include "app/state/audio_settings/audio_settings_cubit.h"
#include "app/state/editing/playback/transport.h"
#include "app/state/editing/text/text_edits.h"
#include "app/state/editor_actions/action_families.h"
#include "app/state/editor_actions/span_target.h"
#include "app/state/editor_actions/tool_arguments.h"

namespace {

struct GoToWordsArgs {
  UnitSpan target;
  bool play = false;
};

// Adds the output fields to an object the caller has begun, so playerState and setPlayerVolume
// report them under the same keys. With no active device, output_device is still present, as null.
void addOutput(Json& json, const AudioSettingsCubit& audio) {
  json["output_available"] = audio.outputAvailable();
  const auto& device = audio.state().activeDevice;
  json["output_device"] = device ? Json(*device) : Json();
  json["volume_percent"] = audio.outputLevelPercent();
}

// ---- "go_to_words"

GoToWordsArgs parseGoToWords(const Json& arguments) {
  const UnitSpan target = requiredTarget(arguments);
  return {target,
          givenFlag(arguments, "play", {QStringLiteral("play must be true or false.")}).value_or(false)};
}

Task<ActionOutcome> goToWords(ActionContext context, GoToWordsArgs args) {
  const ResolvedSpan span = co_await resolveUnitSpan(context, args.target);
  // Only the start of the resolved span sets the position; its text serves the reply.
  co_await context.editing->text().goToStateIndex(context.scope, span.units.first, args.play);
  if (args.play) {
    // The move itself gives no result here, so a fresh snapshot decides whether playback began. A
    // player that is playing but paused counts as not started.
    const PlaybackSnapshot now = co_await context.engine().playbackSnapshot();
    if (!now.isPlaying || now.isPaused)
      co_return ActionOutcome::refused(QStringLiteral("Playback did not start: the editor is busy."));
  }
  // With play set and the text "hello" this gives: Playing from "hello". A span without text gives
  // "Moved to there" or "Playing from there".
  const QString what = args.play ? QStringLiteral("Playing from") : QStringLiteral("Moved to"),
                where = span.text.isEmpty() ? QStringLiteral("there") : u'"' + span.text + u'"';
  co_return ActionOutcome::ui({{"success", true}, {"description", what + u' ' + where}, {"text", span.text}});
}

// ---- "set_playback"

PlaybackAction parsePlayback(const Json& arguments) {
  // A missing action becomes an empty string, matches none of the three words and ends in the same
  // error as an unknown one.
  const QString action = optionalString(arguments, "action").value_or(QString());
  if (action == u"play") return PlaybackAction::Play;
  if (action == u"pause") return PlaybackAction::Pause;
  if (action == u"stop") return PlaybackAction::Stop;
  throw BadArguments{QStringLiteral("action must be play, pause, or stop.")};
}

Task<ActionOutcome> setPlayback(ActionContext context, PlaybackAction action) {
  const EditResult result = co_await context.editing->transport().setPlayback(context.scope, action);
  const QString done = action == PlaybackAction::Play    ? QStringLiteral("Playback started.")
                       : action == PlaybackAction::Pause ? QStringLiteral("Playback paused.")
                                                         : QStringLiteral(
                                                               "Playback stopped and returned to "
                                                               "the beginning.");
  co_return editResultOutcome(
      result,
      {.description = done,
       .label = QStringLiteral("Controlling playback"),
       .nothingToDo = QStringLiteral("The player is already in the requested state.")},
      co_await playerState(context));
}

// ---- "set_playback_speed"

double parsePlaybackSpeed(const Json& arguments) {
  // The limits stand both in the check and in the message, so change them together.
  return requiredNumber(arguments, "speed", 0.5, 2, {QStringLiteral("speed must be between 0.5 and 2.")});
}

Task<ActionOutcome> setPlaybackSpeed(ActionContext context, double speed) {
  const EditResult result = co_await context.editing->transport().setPlaybackSpeed(context.scope, speed);
  const Json player = co_await playerState(context);
  // The speed the player reports wins over the requested one; the request stands in when the state
  // holds no number. A speed of 1.5 reads as "1.50x".
  const double now = optionalDouble(player, "speed").value_or(speed);
  co_return editResultOutcome(
      result,
      {.description = QStringLiteral("Playback speed set to %1x.").arg(now, 0, 'f', 2),
       .label = QStringLiteral("Setting playback speed"),
       .nothingToDo = QStringLiteral("Playback speed already matches.")},
      player);
}

// ---- "set_player_volume"

double parsePlayerVolume(const Json& arguments) {
  return requiredNumber(arguments, "level_percent", 0, 100,
                        {QStringLiteral("level_percent must be between 0 and 100.")});
}

Task<ActionOutcome> setPlayerVolume(ActionContext context, double percent) {
  AudioSettingsCubit& audio = context.assistant->audioSettings();
  const EditResult result = co_await audio.commitLevelPercent(percent);
  // A refusal leaves before the output is described, so the reply can tell the user to connect a
  // device.
  if (result == EditResult::Refused)
    co_return ActionOutcome::blocked(QStringLiteral(
        "No audio output device is available. Connect or select an output device and try again."));
  // Both the fields and the sentence use the level read back after the commit, not the requested
  // percent.
  Json output;
  addOutput(output, audio);
  co_return editResultOutcome(
      result,
      {.description =
           QStringLiteral("Player volume set to %1%.").arg(decimalText(audio.outputLevelPercent())),
       .label = QStringLiteral("Setting player volume")},
      output);
}

}  // namespace

Task<Json> playerState(ActionContext context) {
  AudioSettingsCubit& audio = context.assistant->audioSettings();
  // The refresh must finish before addOutput reads the device and level below.
  co_await audio.refresh();
  // These keys exist even when nothing is open; null then means unknown, and the engine is not
  // asked.
  Json player = {
      {"is_playing", nullptr}, {"is_paused", nullptr}, {"position_seconds", nullptr}, {"speed", nullptr}};
  if (context.isOpen()) {
    const PlaybackSnapshot now = co_await context.engine().playbackSnapshot();
    // While paused, isPlaying may still be true, so is_playing is reported false and is_paused
    // true. The assignment replaces the whole object, so addOutput has to come after it.
    player = {{"is_playing", now.isPlaying && !now.isPaused},
              {"is_paused", now.isPaused},
              {"position_seconds", now.positionSeconds},
              {"speed", now.speed}};
  }
  addOutput(player, audio);
  co_return player;
}

EditorActionRows playbackActions() {
  // The type a parser returns must fit the second parameter of the handler beside it.
  return {tool("go_to_words", {}, nullptr, parseGoToWords, goToWords),
          tool("set_playback", {}, nullptr, parsePlayback, setPlayback),
          tool("set_playback_speed", {}, nullptr, parsePlaybackSpeed, setPlaybackSpeed),
          tool("set_player_volume", {}, nullptr, parsePlayerVolume, setPlayerVolume)};
}
