#include "backend/assistant/language/readings.h"
#include "backend/assistant/language/request_families.h"
#include "core/values/level_limits.h"

using namespace readings;

namespace {

/// "Turn off the effects and spatial audio" means both.
bool isOff(const Match& match) {
  return match.text("on|off") == u"off" || (!match.has("on|off") && !match.has("set") && match.isOff);
}

/// A switch that is only named is meant to be on.
Read switches(const char* tool) {
  return [=](const Match& match) { return does({.tool = tool, .arguments = {{"enabled", !isOff(match)}}}); };
}

struct Fader {
  Level level;
  const char* tool;
  const char* name;  ///< as requests call it
  double loudest = kHighestLevel;
};

constexpr Fader kMaster = {Level::Master, "set_master_gain", "master", kHighestMasterLevel};

constexpr Fader kSpeaker = {Level::Speaker, "set_speaker_gain", "speaker"};

constexpr Fader kMusic = {Level::Music, "set_background_music_level", "music"};

constexpr Fader kNoise = {Level::Noise, "set_background_noise_level", "background noise"};

Subject subjectOf(const Fader& fader, const QString& speaker) {
  Subject subject = {.speaker = speaker};
  if (fader.level == Level::Music) subject.meaning = Lexicon::instance().meaning("music");
  if (fader.level == Level::Noise) subject.meaning = Lexicon::instance().meaning("noise");
  return subject;
}

Reading askForLevel(const Fader& fader, const QString& speaker) {
  const QString name = speaker.isEmpty() ? QString::fromLatin1(fader.name) : speaker;
  const QString prompt =
      QStringLiteral("To how many dB? It can be %1 to %2.").arg(number(kLowestLevel), number(fader.loudest));
  return {.question = Question{prompt, {}, QStringLiteral("set %1 to %2").arg(name, QStringLiteral("%1"))}};
}

Reading asksForSpeakersLevel(const Match& match) {
  if (!match.slot("Speaker")->isKnown || match.text("Speaker").isEmpty()) return {.fits = false};
  return askForLevel(kSpeaker, match.text("Speaker"));
}

Reading setFader(const Fader& fader, const QString& speaker, double gainDb) {
  if (!isWithin(gainDb, kLowestLevel, fader.loudest)) return askForLevel(fader, speaker);
  Step step = {.tool = fader.tool, .arguments = {{"gain_db", gainDb}}};
  if (fader.level == Level::Speaker) step.speaker = speaker;
  return does(step, subjectOf(fader, speaker));
}

/// `direction` is 1 for louder, -1 for quieter and 0 for a level that is given.
Reading moveFader(const Fader& fader, const Match& match, int direction) {
  const QString speaker = fader.level == Level::Speaker ? match.text("Speaker") : QString();
  if (fader.level == Level::Speaker && speaker.isEmpty())
    return asks("Whom do you mean?",
                direction > 0 ? QStringLiteral("turn up %1") : QStringLiteral("turn down %1"));
  auto change = match.number("Change");
  for (const char* given : {"Gain", "ToGain", "Number"}) {
    const Slot* const gain = match.slot(given);
    const bool isSigned = gain && (gain->isStep || gain->isBare);  // not "Bob 3"
    if (gain && !isSigned && fader.level != Level::Master && std::string_view(given) == "Number")
      return {.fits = false};
    constexpr double kQuietestMaster = -6;  // "Master at -16" is about its loudness.
    if (gain && !gain->hasUnit && fader.level == Level::Master && gain->number <= kQuietestMaster)
      return {.fits = false};
    if (gain && !gain->isStep) {
      Reading reading = setFader(fader, speaker, gain->number);
      const bool isOpen = gain->isBare && !match.has("set") && !match.has("volume");
      if (isOpen && !reading.steps.isEmpty() && fader.level != Level::Music) {
        reading.steps[0].level = fader.level;
        reading.steps[0].change = gain->number;
        reading.steps[0].isLevelOrChange = true;
      }
      return reading;
    }
    if (gain) {
      change = gain->number;
      direction = 1;
    }
  }
  const Slot* const by = match.slot("Change");
  if (change && std::abs(*change) < 1 && !(by && by->hasUnit))
    return {.fits = false};                                  // "by half" isn't half a dB.
  if (!change && !match.hasOwnVerb) return {.fits = false};  // "Make Bob 2 dB louder, Ann the same"
  if (match.has("full"))                                     // "all the way down"
    return direction < 0 ? setFader(fader, speaker, kLowestLevel) : askForLevel(fader, speaker);
  if (fader.level == Level::Music)
    return asks("How loud should the music be, in dB? It can be -60 to 6.",
                QStringLiteral("set the music to %1"),
                {{QStringLiteral("-6 dB"), QStringLiteral("set the music to -6 dB")},
                 {QStringLiteral("-12 dB"), QStringLiteral("set the music to -12 dB")},
                 {QStringLiteral("-18 dB"), QStringLiteral("set the music to -18 dB")}});
  Step step = {.tool = fader.tool,
               .level = fader.level,
               .change = direction * std::abs(change.value_or(kUsualStep)),
               .remark = change ? QString() : QStringLiteral("I took a step of 3 dB.")};
  if (fader.level == Level::Speaker) step.speaker = speaker;
  Reading reading = does(step, subjectOf(fader, speaker));
  if (match.has("Other")) {
    step.speaker = match.text("Other");
    if (step.speaker->isEmpty() || !match.slot("Other")->isKnown) return {.fits = false};
    reading.steps << step;
  }
  return reading;
}

/// "3 more dB"
Reading moveBy(const Fader& fader, const Match& match, int direction) {
  Match complete = match;
  complete.slots["Change"] = *match.slot("Number");
  complete.slots.erase("Number");
  return moveFader(fader, complete, direction);
}

Read moves(const Fader& fader, int direction) {
  return [=](const Match& match) { return moveFader(fader, match, direction); };
}

Read mutes(const Fader& fader) {
  return [=](const Match& match) { return setFader(fader, match.text("Speaker"), kLowestLevel); };
}

Read remarks(const Fader& fader, int direction) {
  return [=](const Match& match) {
    Reading reading = moveFader(fader, match, direction);
    reading.isRemark = !match.has("Change");
    return reading;
  };
}

Reading reduceBreaths(const Match& match) {
  if (const auto reduction = match.number("Change")) {
    if (!isWithin(std::abs(*reduction), 0, 30))
      return asks("By how many dB? It can be 0 to 30.", QStringLiteral("reduce breaths by %1 dB"));
    return does({.tool = "set_breath_reduction",
                 .arguments = {{"level", "custom"}, {"reduction_db", std::abs(*reduction)}}});
  }
  const QString level = match.has("off") ? match.text("off") : match.text("light|medium|strong");
  if (level.isEmpty())
    return asks("How much?", {},
                {{QStringLiteral("Lightly"), QStringLiteral("reduce breaths lightly")},
                 {QStringLiteral("Moderately"), QStringLiteral("reduce breaths moderately")},
                 {QStringLiteral("Strongly"), QStringLiteral("reduce breaths strongly")}});
  return does({.tool = "set_breath_reduction", .arguments = {{"level", level}}});
}

Read treatsBreaths(const char* action) {
  return [=](const Match& match) {
    return does({.tool = "treat_breaths", .arguments = {{"action", action}}, .places = {placeOf(match)}});
  };
}

Reading setEffect(const Match& match) {
  const QString knob = match.text("exciter|sublift|dravelor");
  auto amount = match.has("ToPercent") ? match.number("ToPercent") : match.number("Amount");
  for (const char* given : {"Number", "to:Number"})
    if (match.has(given)) amount = match.number(given);
  if (match.has("off") || match.has("remove")) amount = 0;
  if (match.has("full")) amount = 1;
  if (amount && *amount > 1) *amount /= 100;  // per cent
  if (!amount || !isWithin(*amount, 0, 1))
    return asks("To how many per cent? It can be 0 to 100.", knob + QStringLiteral(" at %1 percent"));
  return does({.tool = "set_velmor", .arguments = {{knob.toLatin1().constData(), *amount}}});
}

Reading setSpatial(const Match& match) {
  const bool isOff = ::isOff(match) || match.has("remove");
  Json arguments = {{"enabled", !isOff}};
  if (match.has("full") || (match.has("speakers") && !match.has("Amount"))) arguments["spread"] = 1;
  const auto amount = match.has("Number") ? match.number("Number") : match.number("Amount");
  if (amount) arguments["spread"] = *amount > 1 ? *amount / 100 : *amount;
  if (arguments.contains("spread") && !isWithin(arguments["spread"].get<double>(), 0, 1))
    return asks("How wide? It can be 0 to 100 per cent.",
                QStringLiteral("set the spatial spread to %1 percent"));
  return does({.tool = "set_spatial", .arguments = arguments});
}

/// By some per cent from where it is.
Reading moveEffect(const Match& match, int direction) {
  const QString knob = match.text("exciter|sublift|dravelor");
  const auto change = match.number("by:Percent|Percent");
  if (!change)
    return asks("To how many per cent? It can be 0 to 100.", knob + QStringLiteral(" at %1 percent"));
  if (!match.slot("by:Percent|Percent")->isStep)  // "less exciter, 20 %"
    return does({.tool = "set_velmor", .arguments = {{knob.toLatin1().constData(), *change / 100}}});
  return does({.tool = "set_velmor",
               .level = knob == u"exciter"   ? Level::Exciter
                        : knob == u"sublift" ? Level::Sublift
                                             : Level::Dravelor,
               .change = direction * *change});
}

Reading reachLoudness(const Match& match) {
  std::optional<double> lufs = match.number("to:Lufs|Lufs");
  constexpr double kLoudest = -5;  // "Master at minus two" is a level.
  for (const char* bare : {"to:Number", "Number"})
    if (match.has(bare)) lufs = match.number(bare);
  if (!match.has("to:Lufs|Lufs") && lufs && *lufs > kLoudest) return {.fits = false};
  if (lufs && !isWithin(*lufs, -70, 0))
    return asks("To how many LUFS? It can be -70 to 0.", QStringLiteral("bring it to %1 LUFS"));
  return does({.tool = "set_master_gain",
               .arguments = {{"target_lufs", lufs.value_or(-16)}},
               .remark = lufs ? QString() : QStringLiteral("I took -16 LUFS.")});
}

}  // namespace

std::vector<KnownRequest> soundRequests() {
  return {
      // ---- Levels
      {"Bring it to -14 LUFS",
       {"set|normalise|raise|reduce master|volume|it_all* to:Lufs|Lufs loud? Platform?",
        "normalise master|volume", "normalise", "normalise master|volume? to:Number", "loudness+ to:Number",
        "set|raise|reduce? master* loudness+ Number", "set? lufs Number", "set? master+ Number",
        "set|normalise? it_all|everything* podcast_loud+ Platform? to:Lufs|Lufs?",
        "master|volume* to:Lufs|Lufs loud?"},
       reachLoudness},
      {"Raise the master by 2 dB",
       {"set? raise+ master+ volume? full? Change?", "set? raise+ master+ volume? ToGain"},
       moves(kMaster, 1)},
      {"Lower the master by 2 dB",
       {"set? reduce+ master+ volume? full? Change?", "set? reduce+ master+ volume? ToGain",
        "lower_by master+ volume? Change"},
       moves(kMaster, -1)},
      {"Set the master to -2 dB",
       {"set? master+ volume? Gain", "set? master+ volume? Number"},
       moves(kMaster, 0)},
      {"The episode is too quiet",
       {">master+ seems? too+ quiet master* Change?", ">too+ quiet master+ raise* Change"},
       remarks(kMaster, 1)},
      {"The episode is too loud",
       {">master+ seems? too+ loud master* Change?", ">too+ loud master+ reduce* Change"},
       remarks(kMaster, -1)},
      {"Turn Speaker 1 up by 3 dB",
       {"set? raise+ Speaker volume* full? Change?", ">raise Speaker joint Other raise* volume* Change?",
        ">set Speaker joint Other raise+ volume* Change?", "set? raise+ Speaker volume* ToGain"},
       moves(kSpeaker, 1)},
      {"Turn Speaker 1 down by 3 dB",
       {"set? reduce+ Speaker volume* full? Change?", ">reduce Speaker joint Other reduce* volume* Change?",
        ">set Speaker joint Other reduce+ volume* Change?", "set? reduce+ Speaker volume* ToGain",
        "lower_by Speaker volume* Change"},
       moves(kSpeaker, -1)},
      {"Set Speaker 1 to -3 dB",
       {"set? Speaker volume* Gain", "set? Speaker volume* Number"},
       moves(kSpeaker, 0)},
      {"Speaker 1's volume", {">set? Speaker volume"}, asksForSpeakersLevel},
      {"Give Speaker 1 3 dB more",
       {"set? raise+ Speaker volume* Number decibel?"},
       [](const Match& match) { return moveBy(kSpeaker, match, 1); }},
      {"Give Speaker 1 3 dB less",
       {"set? reduce+ Speaker volume* Number decibel?"},
       [](const Match& match) { return moveBy(kSpeaker, match, -1); }},
      {"Unmute Speaker 2",
       {"unmute Speaker"},
       [](const Match& match) { return setFader(kSpeaker, match.text("Speaker"), 0); }},
      {"Turn Speaker 1 up by 10%",
       {"set? raise|reduce+ Speaker volume* by:Percent|Percent"},
       asksForSpeakersLevel},
      {"Mute Speaker 2", {"mute|turning_off Speaker"}, mutes(kSpeaker)},
      {"Speaker 1 is too quiet",
       {">Speaker speaking|seems* volume? too* quiet Change? raise*",
        ">Speaker volume? seems? Change too+ quiet", ">hard_to_hear Speaker too* quiet*"},
       remarks(kSpeaker, 1)},
      {"Speaker 1 is too loud",
       {">Speaker speaking|seems* volume? too* loud Change? reduce*",
        ">Speaker volume? seems? Change too+ loud"},
       remarks(kSpeaker, -1)},
      {"Reset the levels",
       {"reset speakers* volume|loudness+ edits* everywhere*"},
       [](const Match&) {
         return asks(
             "Whose level should go back to 0 dB?", QStringLiteral("set %1 to 0 dB"),
             {{QStringLiteral("That of the whole recording"), QStringLiteral("set the master to 0 dB")}});
       }},
      {"Speaker 1 is drowning out Speaker 2",
       {">Speaker drowns speakers|Speaker"},
       [](const Match& match) {
         Reading reading = moveFader(kSpeaker, match, -1);
         reading.isRemark = true;
         reading.subject = {};  // Nobody knows who "her" is.
         return reading;
       }},
      {"Raise the music",
       {"set? raise+ music+ volume? full? Change?", "set? raise+ music+ volume? ToGain"},
       moves(kMusic, 1)},
      {"Lower the music",
       {"set? reduce+ music+ volume? full? Change?", "set? reduce+ music+ volume? ToGain"},
       moves(kMusic, -1)},
      {"Set the music to -12 dB",
       {"set? music+ volume? Gain", "set? music+ volume? Number"},
       moves(kMusic, 0)},
      {"Mute the music", {"mute|remove|ban music+", "set? off music+"}, mutes(kMusic)},
      {"The music is too loud",
       {"music+ volume? seems? too* loud|intrusive", ">too|too_many music+"},
       remarks(kMusic, -1)},
      {"Raise the background noise by 3 dB",
       {"set? raise+ noise+ volume? full? Change?", "set? raise+ noise+ volume? ToGain"},
       moves(kNoise, 1)},
      {"Lower the background noise by 10 dB",
       {"set? reduce+ noise+ volume? full? Change?", "set? reduce+ noise+ volume? ToGain",
        "lower_by noise+ volume? Change", "set off noise+ Change"},
       moves(kNoise, -1)},
      {"Set the background noise to -20 dB",
       {"set? noise+ volume? Gain", "set? noise+ volume? Number"},
       moves(kNoise, 0)},
      {"Remove the background noise",
       {"mute|remove|fix|ban noise+", "set? off noise+", "denoise everything?", "fix background"},
       mutes(kNoise)},
      {"There's a hiss on Speaker 1's microphone",
       {"noise+ Speaker volume"},
       [](const Match& match) {
         if (!match.slot("Speaker")->isKnown || match.text("Speaker").isEmpty())
           return Reading{.fits = false};
         Reading reading = asks("Shall I remove the background noise of the whole recording?", {},
                                {{QStringLiteral("Yes"), QStringLiteral("remove the background noise")},
                                 {QStringLiteral("No"), QStringLiteral("no")}});
         reading.isRemark = true;
         return reading;
       }},
      {"The background noise is too loud",
       {"noise+ volume? seems? too* loud|unpleasant|intrusive", ">too|too_many noise+"},
       remarks(kNoise, -1)},
      {"Turn noise reduction on",
       {"set? noise_reduction on|off?", "remove noise_reduction"},
       [](const Match& match) {
         const bool isOff = ::isOff(match) || match.has("remove");
         return does(
             {.tool = "set_background_noise_level", .arguments = {{"gain_db", isOff ? 0 : kLowestLevel}}},
             subjectOf(kNoise, {}));
       }},
      {"Noise reduction at 50%",
       {"set? noise_reduction Amount"},
       [](const Match&) { return askForLevel(kNoise, {}); }},
      {"Mute the noise under the selection",
       {"mute|remove|fix|ban noise+ Place", "denoise Place", "set? reduce|raise? noise+ Place Gain",
        "set? reduce noise+ Place Change"},
       [](const Match& match) {
         if (placeOf(match).target.kind == Target::Kind::Everything) return Reading{.fits = false};
         auto gain = match.number("Gain");
         if (const auto change = match.number("Change")) gain = -std::abs(*change);
         if (gain && !isWithin(*gain, kLowestLevel, kHighestLevel))
           return asks("To how many dB? It can be -60 to 6.",
                       QStringLiteral("set the noise in this part to %1"));
         return does({.tool = "set_background_noise_range",
                      .arguments = {{"gain_db", gain.value_or(kLowestLevel)}},
                      .places = {placeOf(match)}});
       }},
      {"Separate the music",
       {"set? separate music+ layer*", "layering music+ layer+", "set? music+ own_track"},
       [](const Match&) { return does({.tool = "separate_background_music"}, subjectOf(kMusic, {})); }},
      {"Put the background noise on its own layer",
       {"set? separate noise+ layer*", "layering noise+ layer+", "set? noise+ own_track"},
       [](const Match&) { return does({.tool = "separate_background_noise"}, subjectOf(kNoise, {})); }},
      {"Even out the speakers",
       {"set? even_out+ speakers+ volume*", ">even_out+ Speaker Speaker+ volume*",
        ">set Speaker Speaker+ volume* even_out+ volume*",
        ">Speaker Speaker+ wished+ volume* even_out+ volume*", ">set Speaker even_out+ Speaker+ volume*",
        "set? auto_level on|off? speakers*", "on|off auto_level", "stop_doing auto_level speakers*",
        "stop_doing even_out speakers"},
       [](const Match& match) {
         const Slot* const speaker = match.slot("Speaker");
         if (speaker && !speaker->isKnown) return Reading{.fits = false};
         const bool isOff = ::isOff(match) || match.has("stop_doing");
         return does({.tool = "set_auto_level", .arguments = {{"enabled", !isOff}}});
       }},
      {"The speakers aren't equally loud",
       {"speakers|Speaker+ volume* uneven+", ">Speaker is too* louder|quieter than Speaker"},
       [](const Match& match) {
         const Slot* const speaker = match.slot(match.has("than") ? "Speaker" : "speakers|Speaker");
         const bool isTold =  // not "vary Bob"
             !match.has("uneven") || speaker->begin <= match.slot("uneven")->begin;
         if ((speaker->meaning < 0 && !speaker->isKnown) || !isTold) return Reading{.fits = false};
         return Reading{.steps = {{.tool = "set_auto_level", .arguments = {{"enabled", true}}}},
                        .isRemark = true,
                        .subject = {.speaker = match.has("than") ? speaker->text : QString()}};
       }},
      {"Fix the loudness of this part",
       {"fix|even_out loudness+ everywhere* Place?", "fix|even_out loudness+ Part", "even_out Part|selection",
        "loudness+ everywhere* Place? uneven+", ">voices volume? uneven+"},
       [](const Match& match) {
         Step step = {.tool = "correct_loudness"};
         if (const auto part = match.target("Part|selection"))
           step.places = {{"target", *part}};
         else if (hasPlace(match))
           step.places = {placeOf(match)};
         else if (!match.has("everywhere"))
           step.places = {{"target", {}, true}};
         Reading reading = does(step);
         reading.isRemark = match.has("uneven");
         return reading;
       }},

      // ---- Treatments
      {"Fix the plosive on \"hello\"",
       {"fix|remove|reduce plosives+ in:Target|selection"},
       [](const Match& match) {
         const Place place = placeOf(match);
         if (place.target.kind == Target::Kind::Everything)
           return does({.tool = "set_plosive_repair", .arguments = {{"enabled", true}}});
         return does({.tool = "repair_plosives", .places = {place}});
       }},
      {"Turn plosive repair on",
       {"set? plosive_repair on|off?", "fix|remove|reduce|ban|too_many plosives+ everywhere*"},
       switches("set_plosive_repair")},
      {"The p's are popping",
       {"popping_ps"},
       [](const Match&) {
         return Reading{.steps = {{.tool = "set_plosive_repair", .arguments = {{"enabled", true}}}},
                        .isRemark = true};
       }},
      {"Switch off word volume correction",
       {"set? word_correction on|off?", "set? word_levelling on|off"},
       switches("set_word_volume_correction")},
      {"Set word levelling to 60%",
       {"set|raise|reduce? word_levelling|word_correction Amount"},
       [](const Match& match) {
         double percent = *match.number("Amount");
         if (percent < 1) percent *= 100;  // "to a half"
         if (!isWithin(percent, 10, 100))
           return asks("To how many per cent? It can be 10 to 100.",
                       QStringLiteral("set word levelling to %1 percent"));
         return does({.tool = "set_word_levelling_amount", .arguments = {{"percent", percent}}});
       }},
      {"Find the breaths",
       {"find breaths+", "how_many breaths+ are_there*", "are_there breaths+"},
       calls("detect_breaths")},
      {"Reduce breaths lightly",
       {"reduce|remove|fix|set? breaths+ only? light|medium|strong everywhere*", "set? breath_control off",
        "set? reduce|fix|too_many breaths+ Change?", "set breaths+"},
       reduceBreaths},
      {"The breathing is too loud",
       {">breaths+ too* loud|intrusive", ">Speaker breaths+ too* loud|intrusive"},
       [](const Match& match) {
         Reading reading = reduceBreaths(match);
         reading.isRemark = true;
         return reading;
       }},
      {"Remove the breaths in this part",
       {"remove|mute|ban breaths+ in:Target|selection?"},
       treatsBreaths("remove")},
      {"Reduce the breaths in this part",
       {"reduce breaths+ in:Target|selection", ">breaths+ in:Target|selection too+ loud"},
       treatsBreaths("reduce")},
      {"Make the breaths in this part louder",
       {"set? raise breaths+ in:Target|selection?"},
       treatsBreaths("increase_volume")},
      {"Shorten the breaths in this part",
       {"shorten breaths+ in:Target|selection?"},
       treatsBreaths("reduce_length")},
      {"Lengthen the breaths in this part",
       {"lengthen breaths+ in:Target|selection?"},
       treatsBreaths("increase_length")},
      {"Restore the breaths in this part",
       {"set? restore+ breaths+ in:Target|selection?"},
       treatsBreaths("restore")},
      {"Keep the breaths in this part", {"keep breaths+ in:Target|selection"}, treatsBreaths("keep")},
      {"Reset the breaths in this part", {"reset breaths+ in:Target|selection"}, treatsBreaths("reset")},
      {"Raise the exciter by 10%",
       {"set? raise+ exciter|sublift|dravelor by:Percent|Percent?"},
       [](const Match& match) { return moveEffect(match, 1); }},
      {"Lower the exciter by 10%",
       {"set? reduce+ exciter|sublift|dravelor by:Percent|Percent?"},
       [](const Match& match) { return moveEffect(match, -1); }},
      {"Exciter at 40%",
       {"set? raise|reduce exciter|sublift|dravelor to:Number",
        "set? raise? reduce? exciter|sublift|dravelor ToPercent", "set? exciter|sublift|dravelor Amount?",
        "set? exciter|sublift|dravelor Number", "set? exciter|sublift|dravelor off",
        "remove exciter|sublift|dravelor", "set? exciter|sublift|dravelor full"},
       setEffect},
      {"Turn the effects off",
       {"set? velmor+ on|off", "remove velmor+", "velmor+"},
       [](const Match& match) {
         if (!match.has("on|off") && !match.has("remove") && !match.isOff) return Reading{.fits = false};
         const bool isOff = match.has("remove") || ::isOff(match);
         return does({.tool = "set_velmor", .arguments = {{"enabled", !isOff}}});
       }},
      {"Reset the effects", {"set? reset+ velmor+"}, calls("set_velmor", {{"reset", true}})},
      {"Enhance the voices automatically",
       {"enhance voices* everything? automatically*", "set|on? automatically+ enhance|velmor+ voices*",
        "set? velmor_auto on? voices*", "set? voices+ enhance+"},
       calls("apply_velmor_auto")},
      {"Clean up the sound",
       {"fix voices|everything+", "set? better+ voices|everything+"},
       [](const Match&) {
         Reading reading =
             asks("What should I clean up?", {},
                  {{QStringLiteral("The background noise"), QStringLiteral("remove the background noise")},
                   {QStringLiteral("Filler words"), QStringLiteral("remove filler words")},
                   {QStringLiteral("The voices"), QStringLiteral("enhance the voices automatically")}});
         reading.isRemark = true;  // "Make it clean, no swearing" says what.
         return reading;
       }},
      {"Turn on spatial audio with full spread",
       {"set? spatial on|off? spread? full?", "set? spatial on|off? spread? Amount",
        "set? spatial on|off? spread Number", "set? spread+ speakers full? Amount?", "set? spread+ Amount",
        "remove spatial"},
       setSpatial},

      {"Is plosive repair on?",
       {"plosive_repair|spatial|velmor|word_correction|auto_level|noise_reduction on|off",
        "are_on+ exciter|sublift|dravelor on|off"},
       calls("get_editor_state")},
  };
}
