/*
 * Holds one table with a row for each level a request can move: the tool that sets it, its
 * argument, unit, range and usual step, and where the editor's state tells its value. Callers find
 * a row by its Level, read the present value with valueIn and put it into words with text and
 * range.
 */
#include "backend/assistant/language/controls.h"

#include <algorithm>

namespace {

using enum Control::Unit;

QString number(double value) { return QString::number(value, 'g', 6); }

// These rows share one tool and differ in the name and the key of the value. With a scale of 100,
// a spoken 40 percent stands for 0.4 of the tool's.
Control effect(Level level, const char* name, const char* argument, const char* key) {
  return {level, name, "set_velmor", argument, Percent, 0, 100, 10, "audio", key, 100};
}

}  // namespace

const QList<Control>& controls() {
  static const QList<Control> controls = {
      {Level::Master, "the whole recording", "set_master_gain", "gain_db", Decibels, kLowestLevel,
       kHighestMasterLevel, 3, "audio", "master_gain_db"},
      {Level::Speaker, "the speaker", "set_speaker_gain", "gain_db", Decibels, kLowestLevel, kHighestLevel, 3,
       nullptr, "gain_db"},
      {Level::Music, "the music", "set_background_music_level", "gain_db", Decibels, kLowestLevel,
       kHighestLevel, 3, "separation", "background_music_gain_db"},
      {Level::Noise, "the background noise", "set_background_noise_level", "gain_db", Decibels, kLowestLevel,
       kHighestLevel, 3, "separation", "background_noise_gain_db"},
      {Level::Player, "the player volume", "set_player_volume", "level_percent", Percent, 0, 100, 10,
       "player", "volume_percent"},
      {Level::Speed, "the playback speed", "set_playback_speed", "speed", Factor, 0.5, 2, 0.25, "player",
       "speed"},
      effect(Level::Exciter, "the treble", "exciter", "exciter_amount"),
      effect(Level::Sublift, "the bass", "sublift", "sublift_amount"),
      effect(Level::Dravelor, "the compression", "dravelor", "dravelor_amount"),
      {Level::Part, "that part", "correct_loudness", "change_db", Decibels, kLowestLevel, kHighestWordLevel},
      {Level::Pause, "the pause", "resize_pause", "duration_ms", Milliseconds, 0, 60'000, 500},
  };
  return controls;
}

// The level must have a row: the found entry is used unchecked, and Level::None has none.
const Control& controlOf(Level level) { return *std::ranges::find(controls(), level, &Control::level); }

// A row without a group reads from the speaker; one without a key, such as the pause, gives null.
Json Control::valueIn(const Json& state, const Json& speaker) const {
  const Json* const values = group ? optionalObject(state, group) : &speaker;
  return key && values ? values->value(key, Json()) : Json();
}

// Milliseconds are told in seconds: 1500 becomes "1.5 s".
QString Control::text(double value) const {
  if (unit == Milliseconds) return number(value / 1000) + " s";
  return number(value) + (unit == Decibels ? " dB" : unit == Percent ? "%" : "x");
}

QString Control::range() const { return QStringLiteral("%1 to %2").arg(number(lowest), number(highest)); }
