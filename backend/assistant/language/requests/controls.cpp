/*
 * Keeps one table of the levels that spoken or typed requests can move, and turns their values
 * into text. Each row joins the words people use to the tool that is called, its argument, its
 * limits and the place in the editor's state where the current value stands. controls() builds the
 * table once and hands out the same list afterwards; controlOf() searches it from the top, so the
 * order of rows matters where two share a level.
 */
#include "backend/assistant/language/requests/controls.h"

#include <algorithm>

namespace {

using enum Control::Unit;

// "A bit" and no word of degree both move 10 points here, "a lot" moves 30: from 50, "a lot less"
// leads to 20.
constexpr Control::Steps kPercentSteps = {10, 10, 30};

// At most six significant digits and no trailing zeros, so 0.5 stays "0.5", 100 is "100", and the
// noise of binary fractions is rounded away.
QString number(double value) { return QString::number(value, 'g', 6); }

Control player(const char* names, const char* called, bool isVague) {
  return {.level = Level::Player,
          .names = names,
          .called = called,
          .silenced = "mute|turning_off|lowest",
          .tool = "set_player_volume",
          .argument = "level_percent",
          .unit = Percent,
          .lowest = 0,
          .highest = 100,
          .normal = 100,
          .steps = kPercentSteps,
          .group = "player",
          .key = "volume_percent",
          .isVague = isVague};
}

// `name` serves three times: as the pattern, as the spoken name and as the argument of the shared
// tool. The scale of 100 means that 0.3 of the tool's is 30 for people. There is no normal value,
// unlike the 0 that a row gets by default.
Control effect(Level level, const char* name, const char* key) {
  return {.level = level,
          .names = name,
          .called = name,
          .silenced = "remove|ban|off|lowest",
          .besides = "velmor*",
          .tool = "set_velmor",
          .argument = name,
          .unit = Percent,
          .lowest = 0,
          .highest = 100,
          .normal = std::nullopt,
          .steps = kPercentSteps,
          .group = "audio",
          .key = key,
          .scale = 100};
}

}  // namespace

// A field that a row leaves out takes the default from Control: decibels, the common limits, a
// normal of 0 and steps of 3, 3 and 6.
const QList<Control>& controls() {
  static const QList<Control> controls = {
      {.level = Level::Master,
       .names = "master+",
       .called = "the master",
       .tool = "set_master_gain",
       .highest = kHighestMasterLevel,
       .group = "audio",
       .key = "master_gain_db"},
      {.level = Level::Speaker,
       .names = "Speaker|everyone|everyone_else",
       .called = "Speaker 1",
       .silenced = "mute|turning_off",
       .tool = "set_speaker_gain",
       .key = "gain_db"},
      {.level = Level::Music,
       .names = "music+",
       .called = "the music",
       .makers = "instrument",
       .silenced = "mute|remove|ban|off|lowest|unheard",
       .tool = "set_background_music_level",
       .group = "separation",
       .key = "background_music_gain_db"},
      {.level = Level::Noise,
       .names = "noise+",
       .called = "the background noise",
       .makers = "noise_maker",
       .silenced = "mute|remove|fix|ban|off|lowest|unheard",
       .besides = "Where* noise_maker|sounding|only*",
       .tool = "set_background_noise_level",
       .group = "separation",
       .key = "background_noise_gain_db"},
      player("player_volume+", "the player volume", false),
      player("plain_volume+", "the volume", true),
      {.level = Level::Speed,
       .names = "playback|speed+",
       .called = "the playback speed",
       .tool = "set_playback_speed",
       .argument = "speed",
       .unit = Factor,
       .lowest = 0.5,
       .highest = 2,
       .normal = 1,
       .steps = {0.1, 0.25, 0.5},
       .group = "player",
       .key = "speed"},
      effect(Level::Exciter, "exciter", "exciter_amount"),
      effect(Level::Sublift, "sublift", "sublift_amount"),
      effect(Level::Dravelor, "dravelor", "dravelor_amount"),
      {.level = Level::WordLevelling,
       .names = "word_levelling+",
       .called = "word levelling",
       .silenced = "lowest",
       .tool = "set_word_levelling_amount",
       .argument = "percent",
       .unit = Percent,
       .lowest = 10,
       .highest = 100,
       .normal = std::nullopt,
       .steps = kPercentSteps},
  };
  return controls;
}

// The level must have a row, as the result of the search is dereferenced unchecked. For
// Level::Player, which has two, this gives the first, the one that isn't vague.
const Control& controlOf(Level level) { return *std::ranges::find(controls(), level, &Control::level); }

// Expects the value as people say it, since `scale` isn't applied here: 1.5 becomes "1.5x" for a
// factor.
QString Control::text(double value) const {
  return number(value) + (unit == Decibels  ? QStringLiteral(" dB")
                          : unit == Percent ? QStringLiteral("%")
                                            : QStringLiteral("x"));
}

QString Control::range() const { return QStringLiteral("%1 to %2").arg(number(lowest), number(highest)); }
