/*
 * Holds the requests about loudness, breaths, plosives and effects as a table of examples,
 * patterns and readers, with the longer readers as functions before it. A reader takes the slots
 * of a matched pattern and gives back steps, a question, a refusal, or fits = false when the words
 * turn out to mean something else. What is only told, such as "the p's are popping", is marked
 * with isRemark. Readers that can be limited to a place hand their reading to doneThere together
 * with the match. A reading only describes what is to be done; nothing is carried out here.
 */
#include "backend/assistant/language/grammar/remarks.h"
#include "backend/assistant/language/requests/local_edits.h"
#include "backend/assistant/language/requests/names.h"
#include "backend/assistant/language/requests/readings.h"
#include "backend/assistant/language/requests/request_families.h"
#include "core/values/level_limits.h"

using namespace readings;

namespace {

/// "Turn off the effects and spatial audio" means both.
bool isOff(const Match& match) {
  // An explicit "off" decides at once. Only without on, off and `set` is the state taken over from
  // the subject, so a thing with a verb of its own isn't switched off along with the one before
  // it.
  return match.text("on|off") == u"off" ||
         (!match.has("on|off") && !match.has("set") && match.subject->isOff);
}

/// All words of the recording, or those of one part
Reading evenOutWords(const Match& match) {
  // A selection counts only if the request has neither `everywhere` nor a place of its own. The
  // match is const, so the empty Where slot goes into a copy; without it, doneThere would see a
  // request that names no place.
  const bool isSelected = match.hasSelection && !match.has("everywhere") && !match.has("Where");
  Match complete = match;
  if (isSelected) complete.slots["Where"] = Slot();
  return doneThere(
      does({.tool = "set_word_volume_correction", .arguments = {{"enabled", true}}}, about("loudness")),
      complete);
}

/// From 0 to 1: "a little to the left", "30 % to the left"
double spreadIn(const Match& match) {
  // An amount is read as per cent: 30 gives 0.3. Without one, "a bit" gives 0.5 and anything else
  // the full 1. The range isn't checked here, so 150 comes back as 1.5 and the callers have to
  // turn it down.
  constexpr double kSlight = 0.5;
  if (const auto amount = match.number("Percent|Number")) return *amount / 100;
  return match.text("Vaguely") == u"a bit" ? kSlight : 1;
}

/// From left to right; -1 for somebody who isn't there
qsizetype seatOf(const Slot& speaker, const Match& match) {
  // An exact name, whatever its case, wins over one that is merely similar, so that nobody gets
  // the seat of somebody else who is there. If what speakerLike gives isn't in the list, indexOf
  // makes it -1.
  for (qsizetype seat = 0; seat < match.speakers.size(); ++seat)
    if (match.speakers[seat].compare(speaker.text, Qt::CaseInsensitive) == 0) return seat;
  return match.speakers.indexOf(speakerLike(speaker.text, match.speakers));
}

/// "Ann a little to the left, Bob to the right": they can only be spread out in their order.
Reading seatSpeakers(const Match& match) {
  // Both slots are used without a check, so each pattern of the row has to fill Speaker and Other.
  const Slot &left = *match.slot("Speaker"), &right = *match.slot("Other");
  if (!left.isKnown || !right.isKnown || left.text.isEmpty() || right.text.isEmpty()) return {.fits = false};
  // Seats count from 0 at the left. With Ann, Bob and Cleo, "Ann left, Cleo right" is 0 and 2 and
  // goes on, while "Bob left, Ann right" is 1 and 0 and leads to the question, as does one person
  // on both sides. With no speakers in the list every seat is -1, and the check for that keeps the
  // question from coming up.
  if (seatOf(left, match) >= seatOf(right, match) && !match.speakers.isEmpty())
    return shallI("I can only spread them out from left to right, in the order in which they speak. Shall I?",
                  "turn on spatial audio with full spread");
  const double spread = spreadIn(match);
  // A spread of 0 would put nobody to a side, so the range starts at 0.01 here and not at 0 as in
  // setSpatial.
  if (!isWithin(spread, 0.01, 1)) return {.fits = false};
  return does({.tool = "set_spatial",
               .arguments = {{"enabled", true}, {"spread", spread}},
               .remark = match.speakers.size() > 2 ? QStringLiteral("From left to right, they are now %1.")
                                                         .arg(match.speakers.join(QStringLiteral(", ")))
                                                   : QString()});
}

/// Only the first one can be at the left, and the last one at the right.
Reading seatSpeaker(const Match& match) {
  const Slot &speaker = *match.slot("Speaker"), &side = *match.slot("on_the_left|on_the_right");
  // "Left" may also say that somebody went away. So it takes a verb, a wish, or a side of more
  // than one word: "on the left" has three and counts.
  const bool isAsked =  // not "Ann left"
      match.has("seating") || match.has("wished") || match.isWished || side.end - side.begin > 1;
  if (!speaker.isKnown || speaker.text.isEmpty() || !isAsked) return {.fits = false};
  const QStringList& speakers = match.speakers;
  const qsizetype place = seatOf(speaker, match);
  // The left is seat 0 and the right is the last one. With three speakers, seat 1 is neither, so
  // placing the one in the middle leads to the question.
  if (!speakers.isEmpty() && place != (side.text == u"on the left" ? 0 : speakers.size() - 1))
    return shallI("I can only spread them out from left to right, in the order in which they speak. Shall I?",
                  "turn on spatial audio with full spread");
  const double spread = spreadIn(match);
  if (!isWithin(spread, 0.01, 1)) return {.fits = false};
  return does({.tool = "set_spatial", .arguments = {{"enabled", true}, {"spread", spread}}});
}

/// A switch that is only named is meant to be on.
Read switches(const char* tool) {
  // The state comes from isOff, so a switch that is named without on or off still goes off if the
  // subject was switched off and no `set` stands with it.
  return [=](const Match& match) { return does({.tool = tool, .arguments = {{"enabled", !isOff(match)}}}); };
}

// Stopping comes first, then an amount in dB, then a level in words. The place isn't looked at
// here; the callers pass the reading on to doneThere.
Reading reduceBreaths(const Match& match) {
  if (match.has("stop_doing") || match.has("stop_doing|undo|reset"))
    return does({.tool = "set_breath_reduction", .arguments = {{"level", "off"}}});
  if (const auto reduction = match.number("Change")) {
    // The sign of the change doesn't matter: -6 and 6 both give a reduction of 6 dB. Below 1 or
    // above 30 it asks back, and the answer goes in for the %1 of the completion.
    if (!isWithin(std::abs(*reduction), 1, 30))  // "by half" is no half dB
      return asks("By how many dB? It can be 0 to 30.", QStringLiteral("reduce breaths by %1 dB"));
    return does({.tool = "set_breath_reduction",
                 .arguments = {{"level", "custom"}, {"reduction_db", std::abs(*reduction)}}});
  }
  // "Off" goes before light, medium and strong. Raising or reducing the breath control itself then
  // replaces either one. If no word has given a level by the end, removing means strong and
  // everything else medium.
  QString level = match.has("off") ? match.text("off") : match.text("light|medium|strong");
  if (match.has("breath_control") && match.has("raise|reduce"))  // "stronger breath reduction"
    level = match.text("raise|reduce") == u"raise" ? QStringLiteral("strong") : QStringLiteral("light");
  if (level.isEmpty()) level = match.has("remove") ? QStringLiteral("strong") : QStringLiteral("medium");
  return does({.tool = "set_breath_reduction", .arguments = {{"level", level}}});
}

// The readers made here differ only in `action`. The target starts as the whole recording, and
// doneThere gets the match to deal with a place that it names.
Read treatsBreaths(const char* action) {
  return [=](const Match& match) {
    return doneThere(does({.tool = "treat_breaths",
                           .arguments = {{"action", action}},
                           .places = {{"target", {.kind = Target::Kind::Everything}}}}),
                     match);
  };
}

/// What "it" is behind a remark, and where; `step` is what helps, if nothing else is asked for. Words that
/// are too loud or too quiet are levelled.
Read tellsWhere(const char* thing, const std::optional<Step>& step = {}) {
  // The step is copied into the returned reader, but of `thing` only the pointer is, so it has to
  // live as long as the table; the rows pass literals. They also have to fill Where, since
  // subject.place is used without a check.
  return [=](const Match& match) {
    Subject subject = about(thing);
    subject.place = match.target("Where");
    // A pause is described by the text beside it, its first `near`, so that text is what gets
    // judged below.
    const Target& named = subject.place->isPause() ? subject.place->near.front() : *subject.place;
    const Slot* const who = match.slot("Speaker|anybody|voices|loudness|it_all");
    // A name that is no known speaker and no word with a meaning, such as "voices". It is accepted
    // only together with `seems` or `too`.
    const bool isStranger = who && who->meaning < 0 && !who->isKnown && !who->text.isEmpty();
    if (isStranger && !match.has("seems") && !match.has("too"))
      return Reading{.fits = false};  // "Line up the ad"
    // Loose text doesn't count as a place, since it may just be the rest of a sentence. Quoted
    // text, a whole sentence or another kind of target does, and for breaths a pause counts even
    // beside loose text. The string_view is needed because == on two char pointers would compare
    // addresses.
    const bool isPlace =              // not "Ann is shouting in my ear"
        named.kind != Target::Kind::Everything &&
        (named.isQuoted || named.isSentence || named.kind != Target::Kind::Text ||
         (subject.place->isPause() && std::string_view(thing) == "breaths"));
    Reading reading = {.fits = isPlace, .isRemark = true, .subject = subject};
    // The step is added only where something is called loud. "There's a breath before “hello”"
    // alone gives a subject and no steps, so that a request behind it can say what to do.
    if (isPlace && step && match.has("loud")) reading.steps = doneThere(does(*step), match).steps;
    const bool isOnlyTold =  // "Bob whispers there", and not that he is too quiet
        std::ranges::any_of(match.slots, [](const auto& slot) {
          return slot.second.text == u"whispers" || slot.second.text == u"shouts";
        });
    // A pause has no words to level, and a target that stands for every such place isn't levelled
    // on the strength of a remark. Where levelling applies, it replaces the steps from above.
    const bool isLevelled = isPlace && !isOnlyTold && !subject.place->isPause() && !named.isEvery &&
                            std::string_view(thing) == "loudness";
    if (isLevelled) reading.steps = levelPart(*subject.place).steps;
    return reading;
  };
}

/// A remark counts only where nothing else is asked for.
Read repairsPlosives(bool isRemark) {
  // Taken by value, because Where may be erased from it. Both special cases below hold only for
  // remarks; a request keeps its place as it was said.
  return [=](Match match) {
    const auto place = match.target("Where");
    // Told of the whole recording, `pops` means plosives only if p's are named or it says that
    // there are some.
    const bool isOfAll =  // "The recording blasts at you" is about how loud it is.
        isRemark && place && place->kind == Target::Kind::Everything && match.has("pops") &&
        !match.has("ps") && !match.has("there_is");
    if (isOfAll) return Reading{.fits = false};
    // "His p's pop" is told of all that he says, and a switch repairs them.
    if (isRemark && place && place->isTurn && place->isEvery && place->text.isEmpty())
      match.slots.erase("Where");
    Reading reading = doneThere(
        does({.tool = "set_plosive_repair", .arguments = {{"enabled", true}}}, about("plosives")), match);
    reading.isRemark = isRemark;
    return reading;
  };
}

// Two sentences that only sound alike are sorted out first: a tale of how people sat, and a stereo
// that is turned up or down. Then come on or off, the spread in words, and last an amount, which
// overwrites what the words gave.
Reading setSpatial(const Match& match) {
  const bool isTold =  // "Ann and Bob sat face to face"
      match.has("spread") && !match.isWished && hasAny(*match.words, "sat met stood") &&
      !hasAny(*match.words, "if like should");
  const bool isDevice =  // "Turn the stereo down"
      hasAny(*match.words, "turn") && hasAny(*match.words, "stereo") && hasAny(*match.words, "up down");
  if (isTold || isDevice) return {.fits = false};
  // The `::` is needed, because the variable already hides the function of the same name within
  // its own initializer.
  const bool isOff = ::isOff(match) || match.has("remove|ban");
  Json arguments = {{"enabled", !isOff}};
  constexpr double kSlight = 0.5;
  // "Full", or speakers without an amount, gives a spread of 1, or 0.5 with "a bit". If only
  // spatial audio is named, no spread is sent at all, just the switch.
  if (match.has("full") || (match.has("speakers|Speaker") && !match.has("Amount")))
    arguments["spread"] = match.text("Vaguely") == u"a bit" ? kSlight : 1;
  const Slot* const way = match.slot("set|raise|reduce");
  // Raising or reducing isn't enough for a change; isDifference has to find one in the amount too.
  // "Raise the spread to 40 %" names the target and goes on.
  const bool isChange =  // "10 % more spread": nobody knows how wide it is now.
      way && way->text != u"set" && match.has("Amount") && isDifference(match, *match.slot("Amount"), way);
  if (isChange)
    return asks("How wide? It can be 0 to 100 per cent.",
                QStringLiteral("set the spatial spread to %1 percent"));
  const auto amount = match.has("Number") ? match.number("Number") : match.number("Amount");
  // The number may be a share or per cent: 0.4 stays as it is and 40 becomes 0.4. 150 becomes 1.5
  // and is asked about below, as is anything negative.
  if (amount) arguments["spread"] = *amount > 1 ? *amount / 100 : *amount;
  if (arguments.contains("spread") && !isWithin(arguments["spread"].get<double>(), 0, 1))
    return asks("How wide? It can be 0 to 100 per cent.",
                QStringLiteral("set the spatial spread to %1 percent"));
  return does({.tool = "set_spatial", .arguments = arguments});
}

// Sorts out what only looks like a request for loudness, then finds the number, then checks it.
// Both early exits count the slots, so a new slot in one of the patterns can change what they
// catch.
Reading reachLoudness(const Match& match) {
  if (match.has("it_all") && match.slots.size() == 2 && !match.isWished)  // "I need this at -16 LUFS"
    return {.fits = false};
  // "My slot is 45 seconds, make it fit" tells no loudness.
  if (const Slot* bare = match.slot("normalise");
      bare && match.slots.size() == 1 && bare->end - bare->begin == 3)
    return {.fits = false};
  // A number with its unit is read first, but a bare one replaces it if the pattern has filled
  // such a slot.
  std::optional<double> lufs = match.number("to:Lufs|Lufs");
  for (const char* bare : {"to:Number", "Number"})
    if (match.has(bare)) lufs = match.number(bare);
  // Without the unit, anything above -5 is taken for a level in dB: -2 doesn't fit, -14 does. With
  // it, -2 LUFS passes and lies within the range below, while 3 LUFS is asked about.
  if (!match.has("to:Lufs|Lufs") && lufs && *lufs > kLoudestTarget) return {.fits = false};
  if (lufs && !isWithin(*lufs, -70, 0))
    return asks("To how many LUFS? It can be -70 to 0.", QStringLiteral("bring it to %1 LUFS"));
  // Without a number the target is -16, and the remark says so, since nobody has named it.
  return does({.tool = "set_master_gain",
               .arguments = {{"target_lufs", lufs.value_or(-16)}},
               .remark = lufs ? QString() : QStringLiteral("I took -16 LUFS.")});
}

}  // namespace

// Each row has an example, its patterns and its reader. A slot is asked for by the text that the
// pattern has for it, so `set` and `set|raise|reduce` are different slots, and whoever rewords a
// pattern has to change the lookups in its reader too. Several readers use a slot without a check
// and count on their patterns to fill it.
std::vector<KnownRequest> soundRequests() {
  return {
      // ---- Levels
      {"Bring it to -14 LUFS",
       {"set|normalise|raise|reduce master|volume|it_all* to:Lufs|Lufs loud? Platform?",
        "normalise master|volume", "normalise", "normalise master|volume? to:Number", "loudness+ to:Number",
        "set|raise|reduce? master* loudness+ Number", "set? lufs Number", "set? master+ Number",
        "set|normalise|raise|reduce? it_all|everything|loudness* podcast_loud+ Platform? to:Lufs|Lufs?",
        "set|normalise|raise|reduce? master|it_all* loudness+ Platform asked_for*",
        "set|raise|reduce master+ to:Number", "master|volume* to:Lufs|Lufs loud?", ">it_all to:Lufs|Lufs",
        ">Lufs"},
       reachLoudness},
      {"Reset the levels",
       {"reset speakers* volume|loudness+ edits* everywhere*"},
       [](const Match&) {
         // The answer goes in for %1, so "Ann" gives "set Ann to 0 dB". The option for the whole
         // recording brings a complete request of its own, which speaks of the master.
         return asks(
             "Whose level should go back to 0 dB?", QStringLiteral("set %1 to 0 dB"),
             {{QStringLiteral("That of the whole recording"), QStringLiteral("set the master to 0 dB")}});
       }},
      {"There's a hiss on Speaker 1's microphone",
       {"noise+ Speaker volume"},
       [](const Match& match) {
         // A name that isn't known may be no speaker at all, and then the row doesn't fit.
         if (!match.slot("Speaker")->isKnown || match.text("Speaker").isEmpty())
           return Reading{.fits = false};
         // What is told concerns one microphone, but the noise is removed from the whole
         // recording. So it is offered as a question, with the request that a yes stands for.
         Reading reading = shallI("Shall I remove the background noise of the whole recording?",
                                  "remove the background noise");
         reading.isRemark = true;
         return reading;
       }},
      {"Turn noise reduction on",
       {"set? noise_reduction on|off? Where*", "remove noise_reduction"},
       [](const Match& match) {
         // Removing the reduction is the same as switching it off. Off puts the noise back to 0
         // dB, on brings it down to kLowestLevel.
         const bool isOff = ::isOff(match) || match.has("remove");
         return doneThere(does({.tool = "set_background_noise_level",
                                .arguments = {{"gain_db", isOff ? 0 : kLowestLevel}}},
                               about("noise")),
                          match);
       }},
      {"Noise reduction at 50%",
       {"set? noise_reduction Amount"},
       [](const Match&) {
         // The amount isn't converted into a gain; dB are asked for instead, and the answer
         // completes a request for the noise level itself.
         return asks("To how many dB? It can be -60 to 6.", QStringLiteral("set the background noise to %1"));
       }},
      {"Separate the music",
       {"set? separate music|noise|instrument+ layer*", "layering music|noise+ layer+",
        "set? music|noise+ layer* own_track"},
       [](const Match& match) {
         // Only the first pattern knows instruments, so its slot has a different name; the other
         // two patterns fill the shorter one.
         Slot thing = *match.slot(match.has("music|noise") ? "music|noise" : "music|noise|instrument");
         // Instruments count as music from here on, so that only two texts are left to compare.
         if (thing.text == u"instrument") thing.text = QStringLiteral("music");
         static const int noise = meaning("noise");  // "The music bed" is nothing but music.
         // isMixed stays set only if noise really is among the meanings of the words. It then
         // gives both steps, music first; otherwise the text picks one of them.
         thing.isMixed &=
             std::ranges::any_of(Lexicon::instance().meaningsIn(*match.words), [](const auto& found) {
               return std::ranges::find(found, noise, &Lexicon::Found::meaning) != found.end();
             });
         // about looks the meaning up at once, so the temporary bytes of the text have to last
         // only for this call.
         Reading reading = {.subject = about(thing.text.toLatin1().constData())};
         if (thing.isMixed || thing.text == u"music")
           reading.steps << Step{.tool = "separate_background_music"};
         if (thing.isMixed || thing.text == u"noise")
           reading.steps << Step{.tool = "separate_background_noise"};
         return reading;
       }},
      {"Even out the speakers",
       {"set? even_out+ speakers+ volume*", "set speakers+ volume* automatically+",
        ">even_out+ Speaker volume* Speaker+ volume*", ">even_out+ Speaker volume* to:Speaker volume*",
        ">set|raise|reduce Speaker volume* raise|reduce+ even_out+ Speaker",
        ">raise|reduce Speaker volume* even_out+ Speaker", ">set Speaker Speaker+ volume* even_out+ volume*",
        ">Speaker Speaker+ wished+ volume* even_out+ volume*", ">set Speaker even_out+ Speaker+ volume*",
        ">Speaker Speaker+ volume* even_out+ volume*", "set? auto_level on|off? speakers*",
        "on|off auto_level", "stop_doing auto_level speakers*", "stop_doing even_out speakers",
        "stop_doing set speakers+ volume+ automatically*"},
       [](const Match& match) {
         const Slot* const speaker = match.slot("Speaker");
         if (speaker && !speaker->isKnown) return Reading{.fits = false};
         // A statement has the name before `even_out` and no verb or wish that asks for anything.
         // With the order turned round, as in "even out Ann and Bob", it is a request.
         const bool isTold =  // "Ann and Bob are equally loud"
             speaker && match.has("even_out") && !match.has("wished") && !match.has("set") &&
             !match.has("set|raise|reduce") && speaker->begin < match.slot("even_out")->begin;
         if (isTold && !match.isWished && !match.has("raise|reduce")) return Reading{.fits = false};
         // "Put Bob's level up until he is like Ann" leaves Ann as she is.
         const bool isOfOne = match.has("raise|reduce") || match.text("set|raise|reduce") == u"raise" ||
                              match.text("set|raise|reduce") == u"reduce";
         // Auto level works on all speakers, so a wish to move one of them towards another isn't
         // carried out but answered with this offer.
         if (isOfOne) return shallI("I can only even out all speakers. Shall I?", "even out the speakers");
         // "Turn the effects off and even out the speakers" isn't about both.
         const bool isOff = match.has("stop_doing") || (!match.has("even_out") && ::isOff(match));
         return does({.tool = "set_auto_level", .arguments = {{"enabled", !isOff}}});
       }},
      {"The speakers aren't equally loud",
       {"speakers|Speaker+ volume* uneven+",
        ">one_of_them is? too|a_lot* louder|quieter+ than* other_of_them*",
        ">one_of_them|other_of_them is? too* loud|quiet+ joint? other_of_them is? too* loud|quiet+",
        ">one_of_them is? too* shouts|whispers+ joint? other_of_them is? too* shouts|whispers|loud|quiet+",
        ">one_of_them is? too* loud|quiet|shouts|whispers+ joint? other_of_them contrary",
        ">keeping_on adjusting whenever* other_of_them* speaking*",
        ">Speaker is too* louder|quieter than Speaker",
        ">Speaker is too* louder|quieter than everyone|speakers|the_rest",
        ">anybody|title is? too* louder|quieter than Speaker",
        ">Speaker is? too|a_bit+ loud|quiet than Speaker"},
       [](const Match& match) {
         if (match.has("one_of_them") && match.isWished) return Reading{.fits = false};  // Which one?
         // These patterns have no slot that is sure to hold a speaker, so they have to be dealt
         // with before one is used without a check below.
         if (match.has("one_of_them") || match.has("one_of_them|other_of_them") || match.has("adjusting"))
           return Reading{.steps = {{.tool = "set_auto_level", .arguments = {{"enabled", true}}}},
                          .isRemark = true};
         // A comparison has the name in a slot of its own, while the pattern with `uneven` shares
         // it with words for all speakers.
         const Slot* const speaker = match.slot(match.has("than") ? "Speaker" : "speakers|Speaker");
         // A word with a meaning, such as "speakers", may stand anywhere, but a name has to come
         // before `uneven`: "Bob varies" tells something, "vary Bob" doesn't belong here.
         const bool isTold =  // not "vary Bob"
             !match.has("uneven") || speaker->meaning >= 0 || speaker->begin <= match.slot("uneven")->begin;
         if ((speaker->meaning < 0 && !speaker->isKnown && !speaker->text.isEmpty()) || !isTold)
           return Reading{.fits = false};
         // The step is the same either way. Only a comparison is about one person, so only there
         // does the subject get a name.
         return Reading{.steps = {{.tool = "set_auto_level", .arguments = {{"enabled", true}}}},
                        .isRemark = true,
                        .subject = {.speaker = match.has("than") ? speaker->text : QString()}};
       }},
      {"One of them is too quiet",
       {">somebody seems* too+ quiet|loud", ">somebody is? too* whispers|shouts+"},
       [](const Match& match) {
         // The two patterns fill different slots, so both are looked at. Loud or shouting gives a
         // change of -3 dB, quiet or whispering one of 3 dB.
         const bool isLoud =
             match.text("quiet|loud") == u"loud" || match.text("whispers|shouts") == u"shouts";
         return Reading{.steps = {{.tool = "set_speaker_gain",
                                   .speaker = QString(),  // Who it is must be asked.
                                   .level = Level::Speaker,
                                   .change = isLoud ? -kUsualStep : kUsualStep}},
                        .isRemark = true};
       }},
      {"Tame the dynamics", {"reduce|fix|even_out dynamics+ Vaguely*"}, evenOutWords},
      {"Fix the loudness of this part",
       {"fix|even_out loudness+ everywhere* Place?", "set? even_out+ each_word+",
        "even_out loud_bits|quiet_bits+", "fix|even_out loudness+ Part", "even_out Part|selection",
        "set? raise|reduce? even_out+ Part|selection surroundings*",
        "set|perform? loudness_correction+ everywhere* Place?", "loudness_correction Part|selection",
        "loudness+ everywhere* Place? uneven+", ">voices volume? uneven+", ">each_word uneven+"},
       [](const Match& match) {
         // A single word "level" behind "that", "this" or "the" is a noun and asks for nothing to
         // be evened out. The test for begin > 0 keeps the look at the word before it from
         // reaching index -1.
         const Slot* const even = match.slot("even_out");  // "Bring the recording to that level"
         if (even && even->end == even->begin + 1 && even->begin > 0 &&
             (*match.words)[even->begin].is("level") &&
             isOneOf((*match.words)[even->begin - 1], "that this the"))
           return Reading{.fits = false};
         // placeOf doesn't know the slot `Part|selection`, so it is read here. Otherwise such a
         // request would end up with the whole recording as its place.
         const auto part = match.target("Part|selection");
         const bool isPlaced = part || hasPlace(match);
         const Place place = part ? Place{"target", *part} : placeOf(match);
         const Target& target = place.target;
         // A time whose start and end are the same is a single moment. It counts as a place only
         // with "at", "around" or "near".
         if (isPlaced && target.kind == Target::Kind::Time && target.startMs == target.endMs &&
             !hasAny(*match.words, "at around near"))
           return Reading{.fits = false};  // "Get it down to 30 seconds" is a length.
         // With a place, correct_loudness works on that part. Without one, evenOutWords switches
         // the correction of words on and looks after a selection itself.
         Reading reading =
             isPlaced ? does({.tool = "correct_loudness", .places = {place}}) : evenOutWords(match);
         reading.isRemark = match.has("uneven");
         return reading;
       }},

      {"Some words are loud and others quiet",
       {"Anything? alternately+ Anything? shouts+ Anything? whispers+ Anything?",
        "alternately+ Where* too* whispers+ joint? alternately* too* shouts+",
        "alternately+ Where* too* shouts+ whispers+", "alternately+ too* shouts|whispers+",
        "Speaker|anybody+ alternately+ too* shouts|whispers+", "set? reduce+ loud_bits raise+ quiet_bits",
        "set? reduce+ loud_bits", "set? raise+ quiet_bits"},
       [](const Match& match) {
         // "One person is loud and the other one quiet" isn't about words.
         static const QRegularExpression kPerson(
             QStringLiteral(
                 "\\b(one|other|another) (person|speaker|voice|guy|man|woman|guest|host|of us|of them)\\b"),
             QRegularExpression::CaseInsensitiveOption);
         // Anything catches what stands around the loud and the quiet. If persons are named there,
         // this is about speakers and not about words. The expression is static, so it is compiled
         // only once.
         if (match.text("Anything").contains(kPerson)) return Reading{.fits = false};
         Reading reading = evenOutWords(match);
         reading.isRemark = true;
         return reading;
       }},
      {"Is it at -16 LUFS?",
       {"how_far+ everything|it_all|recipient* wants|normalise* loudness* to:Lufs|Lufs Platform*",
        "how_loud|are_on+ everything|it_all* to:Lufs|Lufs", ">how_far loudness with:Lufs",
        "how_far+ loudness+ to:Number"},
       [](const Match& match) {
         // The first of these slots with a number below -5 gives the target; -5 itself doesn't
         // pass. "Is it at -16 LUFS?" is measured against -16 and sets nothing.
         for (const char* part : {"to:Lufs|Lufs", "with:Lufs", "to:Number"})
           if (const auto lufs = match.number(part); lufs && *lufs < kLoudestTarget)
             return does({.tool = "measure_loudness", .arguments = {{"target_lufs", *lufs}}});
         return Reading{.fits = false};
       }},

      {"They want -16 LUFS",
       {">recipient|anybody wants to:Lufs|Lufs", ">recipient|anybody wants to:Number|Number",
        ">target_is to:Lufs|Lufs for:Few?", ">off_target to:Lufs|Lufs normalise*", ">reach_it"},
       [](const Match& match) {
         if (match.has("reach_it"))  // What that is stands in the remark before.
           return Reading{.fits = asksForLoudness(*match.subject), .subject = *match.subject};
         // Each remaining pattern fills one of these two slots, and the number is used without a
         // check below. A new pattern here has to fill one of them too.
         const auto lufs = match.number(match.has("to:Lufs|Lufs") ? "to:Lufs|Lufs" : "to:Number|Number");
         if (*lufs > kLoudestTarget) return Reading{.fits = false};
         // What others want is told and not asked for, so the recording is only measured against
         // it.
         return Reading{.steps = {{.tool = "measure_loudness", .arguments = {{"target_lufs", *lufs}}}},
                        .isRemark = true};
       }},

      // ---- Treatments
      {"Turn plosive repair on",
       {"set? plosive_repair on|off? everywhere|everything*"},
       switches("set_plosive_repair")},
      {"De-pop Speaker 1",
       {">plosive_repair Speaker", ">breath_control Speaker light|medium|strong*"},
       [](const Match& match) {
         const Slot& speaker = *match.slot("Speaker");
         if (!speaker.isKnown || speaker.text.isEmpty()) return Reading{.fits = false};
         Match there = match;  // all that is said by that one
         // No pattern of this row has a Where, so the slot is made by hand: every turn of the
         // speaker, with no text to narrow it down. doneThere then gets it like a place that was
         // said.
         there.slots["Where"].target = {
             .kind = Target::Kind::Text, .speaker = speaker.text, .isEvery = true, .isTurn = true};
         // reduceBreaths gets the match as it was, since it reads only the strength; the place
         // goes in through `there`.
         return doneThere(match.has("breath_control")
                              ? reduceBreaths(match)
                              : does({.tool = "set_plosive_repair", .arguments = {{"enabled", true}}}),
                          there);
       }},
      {"Stop repairing plosives",
       {"stop_doing fix|remove plosives+"},
       calls("set_plosive_repair", {{"enabled", false}})},
      {"Start repairing plosives",
       {">on fix|remove plosives+ automatically*", ">plosives on"},
       calls("set_plosive_repair", {{"enabled", true}})},
      {"Fix the plosive on \"hello\"",
       {"fix|remove|reduce|mute|ban|unheard+ plosives+ ps* everywhere* Where*",
        "set? fix|remove|reduce|mute|ban|unheard+ plosives|pops+ whenever* anybody* says* ps+ everywhere* "
        "Where*",
        "fix|remove|reduce|mute+ ps+ Where"},
       repairsPlosives(false)},
      {"The p's are popping",
       {">pops+ whenever Speaker|anybody says ps", ">whenever Speaker|anybody says ps it_all* pops+ wildly*",
        ">whenever Speaker|anybody says ps it_all* plosives+", "popping_ps wildly* Where*",
        "ps+ too* pops|loud|unpleasant+ wildly* Where*", "too_many plosives+ Where*",
        "plosives+ too* loud|intrusive|unpleasant Where*", "there_is? plosives+ Where",
        "there_is pops+ Where", ">Where pops+ wildly*", "plosives+ wildly+"},
       repairsPlosives(true)},
      {"Switch off word volume correction",
       {"set? word_correction on|off?", "set? word_levelling on|off"},
       switches("set_word_volume_correction")},
      {"Find the breaths",
       {"find|where_said+ anybody|Speaker* breaths+ precaution* in_it*",
        "how_many breaths+ are_there* Speaker? takes*", ">are_there|are_on+ anybody* breaths+ in_it* loud*",
        "breathing_heard breaths+ in_it+", ">when breaths+ too* loud*"},
       calls("detect_breaths")},
      {"There's a breath before \"hello\"",
       {"there_is breaths+ loud* Where", ">Speaker|anybody takes* breaths+ too* loud* Where",
        ">breathing_heard Speaker|anybody breaths+ too* loud* Where"},
       tellsWhere("breaths", Step{.tool = "set_breath_reduction", .arguments = {{"level", "medium"}}})},
      {"There's a hum under \"hello\"",
       {">there_is|anybody noise|noise_maker+ sounding* Where"},
       tellsWhere("noise")},
      {"There's a hum",
       {">there_is noise+ sounding* everywhere|everything*", ">noise+ sounding+ everywhere|everything+"},
       [](const Match& match) {
         if (hasAny(*match.words, "about")) return Reading{.fits = false};  // "There's a buzz about the show"
         // This is only told, so the noise goes down by 3 dB instead of all the way to
         // kLowestLevel, as it does when the reduction is switched on.
         return Reading{
             .steps = {{.tool = "set_background_noise_level", .level = Level::Noise, .change = -3}},
             .isRemark = true,
             .subject = about("noise")};
       }},
      {"Remove the thump on \"hello\"",
       {">set? fix|remove|reduce|mute pops+ Where", ">Where opens_with|closes_with? pops+ wildly*"},
       [](const Match& match) {
         // Where is used without a check, so both patterns have to fill it. The thump counts as a
         // plosive only on text of at least two characters that is neither a turn nor a pause.
         const Target place = *match.target("Where");
         // Elsewhere it may be a door.
         if (place.kind != Target::Kind::Text || place.isTurn || place.isPause() || place.text.size() < 2)
           return Reading{.fits = false};
         // With a verb this is a request, without one a remark. Either way repairsPlosives makes
         // the reader, which is called at once with the same match.
         return repairsPlosives(!match.has("fix|remove|reduce|mute"))(match);
       }},
      {"It gets quiet at \"hello\"",
       {">Speaker|anybody|voices|loudness|it_all volume* seems* too* "
        "quieter|louder|quiet|loud|whispers|shouts "
        "Where",
        ">Where Speaker|anybody|it_all|volume seems* too* quiet|loud"},
       tellsWhere("loudness")},
      {"Reduce breaths lightly",
       {"reduce|remove|fix|set|go? breaths+ only? light|medium|strong everywhere* Where*",
        "set? breath_control off everywhere*", "set? breath_control+ on? everywhere|everything*",
        "set? reduce|fix|too_many breaths+ not_all* Change? everywhere* Where*", "stop_doing reduce breaths+",
        "stop_doing|undo|reset breath_control+", "raise|reduce breath_control+",
        "set? only? breath_control+ light|medium|strong everywhere|everything*",
        "breaths|breath_control+ light|medium|strong enough"},
       [](Match match) {
         // Here "strong" tells how somebody breathes and not how much to reduce. Taking the slot
         // out, for which the match comes by value, lets reduceBreaths fall back to medium.
         const bool isTold =  // "Ann breathes heavily"
             match.has("Where") && match.text("light|medium|strong") == u"strong" &&
             !match.has("reduce|remove|fix|set|go") && !match.has("set");
         if (isTold) match.slots.erase("light|medium|strong");
         Reading reading = doneThere(reduceBreaths(match), match);
         // reduceBreaths gives no subject, so the breaths are entered here for a later "it". Only
         // the meaning is written; the rest of the subject stays as doneThere has left it.
         reading.subject.meaning = about("breaths").meaning;
         reading.isRemark = isTold || match.text("reduce|fix|too_many") == u"too many";
         return reading;
       }},
      {"The breathing is too loud",
       {"anybody* breaths+ too* loud|intrusive|unpleasant+ Where*",
        "breathing_heard+ anybody* breaths+ wildly* Where*", "anybody* breaths+ wildly+ Where*",
        "lower_by breaths+ Change Where*", "too_many breaths+ Where*",
        "breaths+ drowns each_word|voices|speech|speakers+ Where*"},
       [](const Match& match) {
         // These patterns have no slot for a level, so it comes out as medium unless a Change
         // gives the dB.
         Reading reading = doneThere(reduceBreaths(match), match);
         reading.subject.meaning = about("breaths").meaning;
         reading.isRemark = true;
         return reading;
       }},
      {"Remove the breaths in this part",
       {"remove|mute|ban|off breaths+ everywhere* Where*",
        "set? unheard+ anybody* breaths+ everywhere* Where*"},
       treatsBreaths("remove")},
      {"Reduce the breaths in this part",
       {"set? reduce breaths+ Where"},
       [](const Match& match) {  // A switch reduces all of them.
         // The whole recording is turned down here, so that the row with the general reduction can
         // take it; that one also knows light, medium and strong. For a part, treatsBreaths makes
         // a reader that is called at once.
         return match.target("Where")->kind == Target::Kind::Everything ? Reading{.fits = false}
                                                                        : treatsBreaths("reduce")(match);
       }},
      {"Make the breaths in this part louder",
       {"set? raise breaths+ Where*"},
       treatsBreaths("increase_volume")},
      {"Shorten the breaths in this part", {"shorter breaths+ Where*"}, treatsBreaths("reduce_length")},
      {"Lengthen the breaths in this part", {"lengthen breaths+ Where*"}, treatsBreaths("increase_length")},
      {"Restore the breaths in this part", {"set? restore+ breaths+ Where*"}, treatsBreaths("restore")},
      {"Keep the breaths in this part", {"keep breaths+ Where"}, treatsBreaths("keep")},
      {"Reset the breaths in this part", {"reset breaths+ Where"}, treatsBreaths("reset")},
      {"Turn the effects off",
       {"set? velmor+ on|off", "remove velmor+", "velmor+"},
       [](const Match& match) {
         // The bare name says nothing about on or off. It fits only where the subject was switched
         // off, and is then switched off with it.
         if (!match.has("on|off") && !match.has("remove") && !match.subject->isOff)
           return Reading{.fits = false};
         const bool isOff = match.has("remove") || ::isOff(match);
         return does({.tool = "set_velmor", .arguments = {{"enabled", !isOff}}});
       }},
      {"Reset the effects", {"set? reset+ velmor+"}, calls("set_velmor", {{"reset", true}})},
      {"Enhance the voices automatically",
       {"enhance voices* everything? automatically*", "set|on? automatically+ enhance|velmor+ voices*",
        "set? velmor_auto on? voices*", "find|set? own_choice+ velmor+ state*",
        "find|set? well_chosen+ velmor+ state+", "set|insert? voices+ enhance+",
        "set|insert? speakers+ enhance+",
        "set|insert|raise+ colour+ voices|speakers|everything|it_all* Vaguely*",
        "set? colour* radio_people+ voices|colour*",
        "set? speakers|voices|anybody* wished* seems+ likened* radio_people+"},
       [](const Match& match) {
         // A lone "radio" with a verb of switching and with "on" or "off" is a device in the room.
         // The slot may be missing, as only some of the patterns have it.
         const Slot* const people = match.slot("radio_people");
         const bool isDevice =  // "Put the radio on"
             people && people->end - people->begin == 1 && (*match.words)[people->begin].is("radio") &&
             hasAny(*match.words, "turn switch put") && hasAny(*match.words, "on off");
         return isDevice ? Reading{.fits = false} : does({.tool = "apply_velmor_auto"});
       }},
      {"Make the voices nicer",
       {">set? speaking_voices+ wished* better+", ">set? better+ speaking_voices+"},
       [](const Match& match) {  // "The voices are better now" asks for nothing.
         // Without a verb or a wish, the two slots have to touch, in whichever order. "Better
         // voices" is a request; a word in between, such as "are", makes it a statement.
         const Slot &voices = *match.slot("speaking_voices"), &better = *match.slot("better");
         const bool isAsked = match.has("set") || match.has("wished") || match.isWished ||
                              voices.end == better.begin || better.end == voices.begin;
         return isAsked ? does({.tool = "apply_velmor_auto"}) : Reading{.fits = false};
       }},
      {"The voices sound dull",
       {">speakers|voices|anybody+ seems+ too* dull+",
        ">speakers|voices|anybody|everything+ lacking+ colour+",
        ">colour|exciter|sublift+ lacking+ everywhere|everything|voices|speakers*",
        ">voices|speakers is? too* muffled|thin+", ">it_all? too* muffled+",
        ">speakers|voices|anybody|it_all* seems|is|speaking* likened+ spoken_from* muffler+"},
       [](const Match&) {
         // No slot is looked at: whichever complaint matches gets the same step, and the subject
         // is the speakers even if only "it" was said.
         return Reading{
             .steps = {{.tool = "apply_velmor_auto"}}, .isRemark = true, .subject = about("speakers")};
       }},
      {"Make Speaker 1 louder, but not louder than Speaker 2",
       {"set? raise|reduce+ Speaker+ volume* Vaguely* not_louder_than", ">Speaker not_louder_than Speaker"},
       [](const Match&) { return shallI("Shall I even out the speakers?", "even out the speakers"); }},
      {"Speaker 1 sounds dull",
       {">Speaker volume* seems+ too* dull+", ">Speaker volume* lacking+ colour+",
        ">Speaker volume* seems|is|speaking* likened+ spoken_from* muffler+",
        "set|insert? enhance|colour|exciter|sublift+ Speaker volume*"},
       [](const Match& match) {
         // An unknown name doesn't fit. For a known one the step isn't taken at once, since it
         // would change the other voices as well.
         if (!match.slot("Speaker")->isKnown) return Reading{.fits = false};
         Reading reading = shallI("Shall I enhance all voices? I can't do it for one alone.",
                                  "enhance the voices automatically");
         // The first three patterns tell how somebody sounds and are remarks. The last one asks
         // for something, with a word such as `enhance`, and has none of these slots.
         reading.isRemark = match.has("seems") || match.has("lacking") || match.has("likened");
         return reading;
       }},
      {"Clean up the sound",
       {"fix voices|everything+", "set? better+ voices|everything+"},
       [](const Match& match) {
         // If the subject is the loudness of some place, cleaning up means levelling that place,
         // unless isOfLastTurn is set. This has to come before the question, which knows nothing
         // of places.
         const Subject& told = *match.subject;  // "This part is quieter than the rest, adjust it"
         if (told.meaning == meaning("loudness") && told.place && !told.isOfLastTurn)
           return levelPart(*told.place);
         // The request doesn't say what to clean. There is no completion, since each option brings
         // a whole request of its own.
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
        "set? spatial on|off? spread Number",
        "set|separate? spread+ spatial* speakers|Speaker* seated* full? Amount? Vaguely*",
        "set|raise|reduce? spread|spatial+ Amount", "remove|ban spatial"},
       setSpatial},
      {"Turn on spatial audio in this part",
       {"set? spatial|spread+ speakers|voices|Speaker* on|off* full? Where"},
       [](const Match& match) {
         // A part is a sentence, quoted text, a default Target or a time that has some length. A
         // single moment or loose text is none, and then the row doesn't fit.
         const Target place = *match.target("Where");
         const bool isPart = place.isSentence || place.isQuoted || place == Target() ||
                             (place.kind == Target::Kind::Time && place.startMs != place.endMs);
         // set_spatial is given no place in any of these readers, so a part is refused openly
         // instead of being widened to the whole recording without a word.
         return isPart ? Reading{.refusal = QStringLiteral(
                                     "I can spread the speakers out in the whole recording, but not in a "
                                     "part of it, so I changed nothing.")}
                       : Reading{.fits = false};
       }},
      {"Put Speaker 1 on the left and Speaker 2 on the right",
       {">seems* seated* seating? Speaker wished? Vaguely? Percent|Number? on_the_left joint? Other wished? "
        "Vaguely? "
        "to:Percent|Percent|to:Number|Number? on_the_right",
        ">seating? Speaker wished? on_the_left Percent|Number? joint? Other wished? on_the_right "
        "to:Percent|Percent|to:Number|Number?"},
       seatSpeakers},
      {"Speaker 1 on the left",
       {">seating? Speaker volume? wished? speaking|seems? Vaguely? Percent|Number? on_the_left|on_the_right "
        "Percent|Number?"},
       seatSpeaker},
      {"Bring the voices closer together",
       {"set? speakers|voices|Speaker|everyone+ too* nearer_the_middle+"},
       [](const Match&) {
         // "Closer together" names no width, and the present one isn't known here, so the width is
         // asked for and completes a request for an absolute spread.
         return asks("How wide? It can be 0 to 100 per cent.",
                     QStringLiteral("set the spatial spread to %1 percent"));
       }},
      {"All voices come from one spot",
       {">everything|speakers|voices|everyone|both|it_all+ seems|is* too* one_spot+"},
       [](const Match&) {
         // There is no amount to read in such a complaint, so the full spread of 1 is taken, and
         // it stays a remark.
         return Reading{.steps = {{.tool = "set_spatial", .arguments = {{"enabled", true}, {"spread", 1}}}},
                        .isRemark = true,
                        .subject = about("spatial")};
       }},
      {"I hear one left and one right",
       {">breathing_heard|there_is spread+"},
       [](const Match&) { return Reading{.isRemark = true, .subject = about("spatial")}; }},
      {"Put the voices in the middle",
       {"set|merge|seating? speakers|voices|everyone|both|everything|it_all* centred+"},
       [](const Match& match) {  // "Mono", but not "in the middle there's an ad"
         // "In the middle" alone isn't enough: with no other slot, only the word "mono" counts.
         // Centring is done by switching spatial audio off, so no spread is sent.
         const Slot& centred = *match.slot("centred");
         return match.slots.size() > 1 || (*match.words)[centred.begin].is("mono")
                    ? does({.tool = "set_spatial", .arguments = {{"enabled", false}}})
                    : Reading{.fits = false};
       }},

      {"Is plosive repair on?",
       {"plosive_repair|spatial|velmor|word_correction|auto_level|noise_reduction on|off",
        "read+ plosive_repair|spatial|velmor|word_correction|auto_level|noise_reduction are_on on|off",
        "are_on+ exciter|sublift|dravelor on|off",
        "are_there+ plosive_repair|spatial|velmor|word_correction|auto_level|noise_reduction on|off"},
       calls("get_editor_state")},
  };
}
