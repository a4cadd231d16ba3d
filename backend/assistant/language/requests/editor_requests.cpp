/*
 * Turns sentences about playback, history, versions, export and volume into steps for the editor's
 * tools, or into questions and refusals. The table from editorRequests pairs an example sentence
 * with word patterns and a function that receives the match and returns a Reading. These functions
 * combine the slots that a pattern filled with what earlier talk left in match.subject. They run
 * no tool themselves: they describe steps, and the order of the steps counts. A Reading whose fits
 * is false says that the sentence means something else than its entry. Helpers such as goesTo,
 * composes and repeats are factories that return such a function for a given tool or flag.
 */
#include "backend/assistant/language/requests/controls.h"
#include "backend/assistant/language/requests/names.h"
#include "backend/assistant/language/requests/readings.h"
#include "backend/assistant/language/requests/request_families.h"

using namespace readings;

namespace {

/// "Bob's volume is too low, raise it by 4 dB"
bool isOfSpeaker(const Subject& subject) {
  // The speaker must be all that the subject offers: once a meaning, a place or a pause is known
  // too, "it" may refer to that instead, and changing the speaker's gain would hit the wrong
  // thing.
  return !subject.speaker.isEmpty() && subject.meaning < 0 && !subject.target && !subject.pause &&
         !subject.isOfLastTurn && !subject.isElsewhere;
}

/// "Remove the ums and make it louder": no um is meant.
bool hasLoudThing(const Match& match) {
  // A speaker counts as a loud thing only where "just that" is said. Otherwise the answer is
  // false, so that the callers go on to makeLouder, which has its own branch for speakers.
  const Subject& subject = *match.subject;
  if (isOfSpeaker(subject)) return match.has("playback|just_that");  // but "my dad can't follow Bob. Louder!"
  // Looked up once and kept. These are things that get removed, so after them "louder" can't refer
  // to them and the request falls back to the whole recording.
  static const std::vector<int> silent = meanings({"filler", "profanity", "repeats", "silence"});
  return subject.hasThing() && std::ranges::find(silent, subject.meaning) == silent.end();
}

/// The recording, or only what the user hears of it
Reading makeLouder(const Match& match, bool isLouder) {
  // One sign of the listener's own playback is enough: the hearer, the verb "play" chosen over
  // "set", or a "play" of its own.
  const bool isOfPlayer =
      match.hearer == Hearer::User || match.text("play|set") == u"play" || match.has("play");
  static const int master = meaning("master");  // "The whole recording is too loud, take 4 dB off"
  // The master is meant where others hear it, where it is said of everywhere, or where the subject
  // names the master itself and doesn't stem from the last turn.
  const bool isOfMaster = match.hearer == Hearer::Others || match.has("everywhere") ||
                          (match.subject->meaning == master && !match.subject->isOfLastTurn);
  // An amount like "by 4 dB" keeps the player out of this branch, unless a sign of the master is
  // there too. Without such a sign the request goes on to the speaker, or to the question at the
  // end. If both player and master are indicated, the player's control is taken.
  if ((isOfPlayer && !match.has("Change")) || isOfMaster) {
    const Control& control = controlOf(isOfPlayer ? Level::Player : Level::Master);
    const double step = match.number("Change").value_or(control.steps.usual);
    // The direction comes from isLouder alone and the amount loses its sign: "quieter by 4" and
    // "quieter by -4" both give -4. Only the player becomes a new subject; for the master the
    // subject stays empty.
    return does(
        {.tool = control.tool, .level = control.level, .change = isLouder ? std::abs(step) : -std::abs(step)},
        isOfPlayer ? about("player volume") : Subject());
  }
  // "Bob's volume is too low, raise it by 4 dB" arrives here with a speaker and nothing else, and
  // gives a gain of +4 for Bob. Without an amount kUsualStep is used. The speaker is handed on as
  // the subject, so that a further "and a bit more" still has someone to refer to.
  if (const Subject& told = *match.subject; isOfSpeaker(told)) {
    const double change = std::abs(match.number("Change").value_or(kUsualStep));
    return does({.tool = "set_speaker_gain",
                 .speaker = told.speaker,
                 .level = Level::Speaker,
                 .change = isLouder ? change : -change},
                {.speaker = told.speaker});
  }
  // Nothing told what should change, so the user is asked. The texts built here are requests in
  // the user's own language, which is why they are put together from verbs and not from tool
  // names.
  const QString verb = isLouder ? QStringLiteral("raise") : QStringLiteral("lower");
  const QString step =
      QStringLiteral(" by %1 dB").arg(number(std::abs(match.number("Change").value_or(kUsualStep))));
  // The %1 in the second argument stays open for the user's answer, which is why the step was
  // filled in separately. "Raise by 4 dB" gives "raise %1 by 4 dB", and without an amount just
  // "raise %1". The choice for the master carries the step in both cases, the one for the player
  // never does: its level is no matter of dB here.
  return asks(
      isLouder ? "What should be louder?" : "What should be quieter?",
      verb + QStringLiteral(" %1") + (match.has("Change") ? step : QString()),
      {{QStringLiteral("The whole recording"), verb + QStringLiteral(" the master") + step},
       {QStringLiteral("The player, for my ears only"), verb + QStringLiteral(" the player volume")}});
}

/// Who asks where something is gets it.
Read answers(const Read& read) {
  // The wrapped function is captured by value, because the returned one lives on in the table long
  // after this call. The mark is set whatever the inner reading says, even where it doesn't fit.
  return [=](const Match& match) {
    Reading reading = read(match);
    reading.isAnswer = true;
    return reading;
  };
}

// With plays false the position only moves, with true it also starts to play. The flag is passed
// on to the tool and also decides which places are accepted.
Read goesTo(bool plays) {
  return [=](const Match& match) {
    const Place place = placeOf(match);
    // "Play everything" makes sense, but "go to everything" names no position.
    if (!plays && place.target.kind == Target::Kind::Everything) return Reading{.fits = false};
    const bool isClear =  // "Once more from here"
        place.target.isQuoted || (match.hasSelection && place.target.kind == Target::Kind::Selection);
    // A bare "from ..." with no other slot filled is too weak a sign of a wish to play, since such
    // words can belong to another sentence. Quoted words, or a selection that really exists, make
    // it clear enough.
    if (match.slots.size() == 1 && match.has("from:Target") && !isClear) return Reading{.fits = false};
    return does({.tool = "go_to_words", .arguments = {{"play", plays}}, .places = {place}},
                about(place.target));
  };
}

/// "Skip the ad", but not "skip to the ad"
bool skipsOver(const Match& match, const Slot& part) {
  // Without a verb there is nothing to skip with. The verb is checked by the word itself, because
  // the patterns accept it as one of several ways to say "go".
  if (match.verbAt < 0 || !isOneOf((*match.words)[match.verbAt], "skip jump hop leap")) return false;
  // Looks at the words from the verb up to the part, so the part has to come after the verb. One
  // word of direction between them turns the part into a destination: "skip the ad" gives true,
  // "skip to the ad" false.
  return std::none_of(match.words->begin() + match.verbAt, match.words->begin() + part.begin,
                      [](const Word& word) { return isOneOf(word, "to at from into on onto back"); });
}

/// From where somebody begins
Reading playSpeaker(const QString& speaker, bool plays) {
  // No words are given, only the speaker and the first occurrence as a whole turn. So the target
  // is where this speaker's first turn starts, wherever that is in the recording.
  const Target first = {.kind = Target::Kind::Text, .speaker = speaker, .occurrence = 1, .isTurn = true};
  return does({.tool = "go_to_words", .arguments = {{"play", plays}}, .places = {{"target", first}}},
              {.speaker = speaker});
}

/// The name that a version gets. "A better name" is none.
QString newNameIn(const Match& match) {
  // The loop doesn't stop at the first hit: the last slot in the list that is filled decides. It
  // also replaces an earlier good name with an empty one if its own text can't be a name. Quoted
  // text is judged by other rules than unquoted text, and only a clear "No" rejects it, so
  // doubtful names pass. Callers have to expect an empty result.
  QString name;
  for (const char* part :
       {"called:Name|Name", "called:Name", "new_name:Name|Name", "new_name:Name", "should_be:Name", "Name"})
    if (const Slot* const slot = match.slot(part))
      name = likelihoodOfName(slot->text, slot->target.isQuoted ? Naming::Quoted : Naming::Ordered) ==
                     Likelihood::No
                 ? QString()
                 : slot->text;
  return name;
}

// Both strings are captured as bare pointers, so they must outlive the table; pass literals. A
// completion makes the name compulsory: without a name the user is asked for one. Without a
// completion the tool is called with no name, as for duplicating.
Read composes(const char* tool, const char* completion = nullptr) {
  return [=](const Match& match) {
    const QString name = newNameIn(match);
    // "Call it a day", but "call it episode twelve"
    if (match.has("it_all") && match.has("Name") && !match.slot("Name")->target.isQuoted &&
        !match.text("Name")[0].isUpper() &&
        !isOneOf(wordsOf(match.text("Name"))[0], "episode part version draft season chapter backup"))
      return Reading{.fits = false};
    // "It" can stand for something other than the version. If the subject holds a place or
    // something told, and that was neither edited nor of the last turn, the name is meant for that
    // and no version is renamed.
    const Subject& named = *match.subject;  // "The ad is by nobody we know, tag it Announcer"
    if (match.has("it_all") && !named.isOfLastTurn && !named.hasEdited && (named.target || named.told))
      return Reading{.fits = false};
    // The comparison respects case: "the teaser" is a thing that was mentioned, while "The Teaser"
    // may well be a title.
    if (name.startsWith(u"the ")) return Reading{.fits = false};  // "Copy this into the teaser"
    // The completion still contains its %1, which the user's answer fills. The reply "Summer" to
    // "new composition called \"%1\"" gives a complete request for this same table.
    if (name.isEmpty() && completion)
      return asks("What should it be called?", QString::fromLatin1(completion));
    Json arguments = Json::object();
    // The name is left out when there is none, so that the tool gets no empty one.
    if (!name.isEmpty()) arguments["name"] = name;
    // "Make a highlight of this, and call it Summer" makes no other one.
    const bool isOfNew = match.subject->isCopied && !match.hasOwnVerb && !name.isEmpty();
    // If the copy was made just before and this part of the sentence has no verb of its own, the
    // name belongs to that copy. The tool is then swapped for renaming, or a second version would
    // come into being.
    return does({.tool = isOfNew ? "rename_composition" : tool, .arguments = arguments});
  };
}

// Serves both switching and deleting. The tool's name is kept as a pointer and has to be a
// literal; it also decides how strict the check of the version's name is.
Read onComposition(const char* tool) {
  return [=](const Match& match) {
    // "Remove the ums in all versions"
    const Slot* const named = match.slot("Composition");
    // A stranger is a name that no version has, without quotes and all in lower case. One capital
    // letter is enough to pass, since "Teaser" looks like a title and "teaser" like an ordinary
    // word.
    const bool isStranger =
        named && !named->isKnown && !named->target.isQuoted && named->text == named->text.toLower();
    // "Go to 20", "his real name is Robert, use that"
    const bool isNumber =
        isStranger && (numberAt(wordsOf(named->text), 0) ||
                       isOneOf(wordsOf(named->text)[0], "it that this there me us him her them"));
    // Numbers and pronouns never name a version here unless quoted or known. Other strangers may
    // pass for switching, but not for deleting, where a wrong guess would cost more. The
    // string_view is needed: comparing two char pointers would compare addresses.
    if (isNumber || (isStranger && std::string_view(tool) == "delete_composition"))
      return Reading{.fits = false};
    // The first filled slot counts, in the order original, Composition, called:Composition. The
    // subject is marked as elsewhere, and isOfSpeaker and the request to mute check this mark, so
    // that what follows isn't applied to something in the version left behind.
    return does({.tool = tool,
                 .composition = match.has("original")      ? QStringLiteral("Original")
                                : match.has("Composition") ? match.text("Composition")
                                                           : match.text("called:Composition")},
                {.isElsewhere = true});
  };
}

/// One that may not be open. Only the open one can be renamed, so that it is opened for a moment.
Reading renameOther(const Match& match) {
  // The slot is used without a check for null, so each pattern that leads here must contain a
  // Composition that isn't optional. Only known versions are accepted, even if the name is quoted.
  const Slot* const composition = match.slot("Composition");
  if (!composition->isKnown) return {.fits = false};
  const QString name = newNameIn(match);
  if (match.has("now_is") && (name.isEmpty() || !name[0].isUpper()))
    return {.fits = false};  // "Draft is now better"
  // Both places are filled in one call, and the second one is filled with "%1" itself. For "Draft"
  // this leaves rename "Draft" to "%1", ready for the answer.
  if (name.isEmpty())
    return asks("What should it be called?",
                QStringLiteral("rename \"%1\" to \"%2\"").arg(composition->text, QStringLiteral("%1")));
  // The renaming step names no version, because it acts on the open one. That is why the switch
  // has to come before it, and the last switch after it ends the detour.
  return {.steps = {{.tool = "switch_composition", .composition = composition->text},
                    {.tool = "rename_composition", .arguments = {{"name", name}}},
                    {.tool = "switch_composition", .composition = QString()}}};
}

/// A step in another version, which stays open.
Reading inVersion(const Match& match, Step step) {
  // Needs a Composition slot in every pattern that uses it. A version that isn't known is accepted
  // only in quotes. The switch comes first, because the step itself doesn't say which version it
  // is for.
  const Slot& composition = *match.slot("Composition");
  if (!composition.isKnown && !composition.target.isQuoted) return {.fits = false};
  return {.steps = {{.tool = "switch_composition", .composition = composition.text}, std::move(step)}};
}

// Collects what the sentence says into the arguments of the export dialog. Format, rates and
// loudness are all optional, and what isn't said is left out. Also answers "where is the export?",
// wrapped in answers().
Reading openExport(const Match& match) {
  Json arguments = Json::object();
  if (const QString platform = match.text("Platform"); !platform.isEmpty()) arguments["preset"] = platform;
  // Writes the format into the arguments and returns what there is to tell the user about it. It
  // must run before the bitrate is looked at, which depends on the format. A wish for further
  // settings replaces this remark.
  QString remark = setFormat(match, arguments);
  if (match.has("file_details")) remark = QStringLiteral("Choose the other settings there.");
  const auto rate = match.number("Number");
  // A number with an unclear unit is a sample rate if it is less than 3 away from 46, so between
  // 43 and 49. That takes in 44.1 (1.9 away) and 48 (2 away), and leaves 128 to the bitrate.
  const bool isSampleRate =  // "48k", but "128k"
      rate && (match.has("kilohertz") || match.text("kilohertz|kbps") == u"kilohertz" ||
               (match.has("kilohertz|kbps") && std::abs(*rate - 46) < 3));
  // Without a unit the number needs a format beside it and has to lie from 64 to 320, both
  // included. So "mp3 192" sets a bitrate, but "mp3 2" doesn't.
  const bool isBitrate =  // "mp3 192"
      rate && !isSampleRate &&
      (match.has("kbps") || match.has("kilohertz|kbps") ||
       (match.has("Format") && *rate >= 64 && *rate <= 320));
  // Only an mp3 gets a bitrate, and a missing format counts as mp3. With WAV the number is dropped
  // without a word.
  if (isBitrate && arguments.value("audio_format", "mp3") == "mp3") arguments["bitrate_kbps"] = whole(*rate);
  // Said in kilohertz, passed on in hertz: 48 becomes 48000.
  if (isSampleRate) arguments["sample_rate_hz"] = whole(*rate * 1000);
  // "Export it to -16" has no unit and fills to:Number; the other patterns fill a slot for LUFS.
  // From here on both are treated alike.
  const Slot* const loudness = match.slot(match.has("to:Number") ? "to:Number" : "to:Lufs|Lufs");
  const bool isOfMaster =  // "-16 LUFS, and export it"
      loudness && match.has("export") && loudness->begin < match.slot("export")->begin;
  // A loudness said before the word "export" is a request of its own about the master, so it
  // mustn't vanish into the dialog. A number above kLoudestTarget isn't taken for a loudness
  // either. In both cases the whole reading is given up, not only the number.
  if (loudness && (isOfMaster || loudness->number > kLoudestTarget)) return {.fits = false};
  if (loudness) arguments["loudness"] = number(loudness->number) + QStringLiteral(" LUFS");
  // Set only where the selection was named. The argument is never sent as false.
  if (match.has("selection") || match.text("everything|selection") == u"selection")
    arguments["selection"] = true;
  return does({.tool = "open_export", .arguments = arguments, .remark = remark});
}

/// Where the remark before was about how loud something is said
std::optional<Target> partIn(const Subject& subject) {
  // A place is handed out only if the remark was about loudness and isn't of the last turn.
  // Otherwise "louder" would land on a place that was mentioned for another reason.
  const bool isOfLoudness = subject.meaning == meaning("loudness") && !subject.isOfLastTurn;
  return isOfLoudness ? subject.place : std::nullopt;
}

/// "Louder", "only that louder"
Reading makePartLouder(const Match& match) {
  // Tried before makeLouder by both "louder" and "quieter". It brings a part to its usual level
  // and can't do a given number of dB, so an amount ends it at once. A place from an earlier
  // remark comes before the selection.
  const bool isThat = match.text("playback|just_that") == u"just that";
  if (match.has("Change")) return {.fits = false};
  if (const auto part = partIn(*match.subject)) return levelPart(*part);
  // "Only that" points at the selection by itself. Plain "louder" does so only if nothing hints at
  // the player, at everywhere or at a thing from earlier talk.
  const bool isOfSelection =  // "Louder", where something is selected
      isThat || (match.hearer == Hearer::Unknown && !match.has("only_heard") && !match.has("everywhere") &&
                 match.text("play|set") != u"play" && !hasLoudThing(match));
  // The empty target stands for the selection, so it may only be passed on where something is
  // selected.
  return isOfSelection && match.hasSelection ? levelPart({}) : Reading{.fits = false};
}

// Sorts requests about one part into three outcomes: a gain for a speaker, levelling of the part's
// words, or a refusal that explains how to do it by hand. Whatever doesn't look like a part is
// left to other requests.
Reading changePartVolume(const Match& match) {
  const bool isSelection = match.text("selection|Target") == u"selection";
  // In "turn the music down in the first minute" the place is in in:Target, so that slot goes
  // before the general one.
  auto part = match.target(match.has("in:Target") ? "in:Target" : "selection|Target");
  // "That" with nothing selected points at nothing on the screen. The place from an earlier remark
  // about loudness steps in, if there is one.
  const bool isThat = part && part->kind == Target::Kind::Selection && !match.hasSelection;
  if (isThat && partIn(*match.subject)) part = partIn(*match.subject);  // "..., make that sentence louder"
  // What isn't a place by its form may be a speaker's name.
  const bool isPart =
      isSelection ||
      (part && (part->isSentence || part->isTurn || part->isQuoted || part->kind == Target::Kind::Time ||
                part->kind == Target::Kind::Between || part->kind == Target::Kind::Several));
  if (!isPart) return {.fits = false};
  // These forms state something ("this part is too quiet") and don't order it. The mark is carried
  // into the Reading, and it also decides below whether a range of time may be levelled.
  const bool isRemark = match.has("quiet|loud") || match.has("deafening") || match.has("hard_to_hear") ||
                        match.has("shouts|whispers") || match.has("surroundings");
  const QString way = match.text("raise|reduce");
  // All that one speaker says is the same as the speaker's own level, for which there is a tool.
  // It needs the word for "every" and a direction, and no target level, as the tool is given a
  // change and not a level.
  if (const QString speaker = speakerOfPart(*part);  // "Make everything that Bob says louder"
      !speaker.isEmpty() && part->isEvery && !way.isEmpty() && !match.has("ToGain")) {
    const double change = std::abs(match.number("Change").value_or(kUsualStep));
    return does({.tool = "set_speaker_gain",
                 .speaker = speaker,
                 .level = Level::Speaker,
                 .change = way == u"raise" ? change : -change},
                {.speaker = speaker});
  }
  // Amounts, muting, and music or a speaker within a part ask for more than levelling can do. They
  // end in the refusal below.
  const bool isExact = match.has("Change") || match.has("ToGain") || match.has("Gain") || match.has("mute") ||
                       match.has("music|Speaker");
  // Two kinds of time: a range has a length, while 0 to 0 is the mark for the very start, as in
  // "the beginning".
  const bool isTime = part->kind == Target::Kind::Time && part->startMs != part->endMs;
  const bool isStart = part->kind == Target::Kind::Time && part->startMs == 0 && part->endMs == 0;
  // In "a little less top" the word "top" was read as the start. It is recognised by "more" or
  // "less" standing directly before it, as the last word of the raise|reduce slot.
  const Slot *const named = match.slot("selection|Target"), *const more = match.slot("raise|reduce");
  const bool isOfTone =  // "A little less top"
      isStart && named && more && more->end == named->begin &&
      isAny((*match.words)[more->end - 1], {"more", "less"});
  if (isOfTone) return {.fits = false};
  // Example: "turn the first ten seconds up" has a time from 0 to 10000 and is no remark, so it is
  // refused. "The first ten seconds are too quiet" has the same time but is a remark, so the part
  // is levelled.
  const bool isOfWords =  // "Turn the first ten seconds up" wants more than their usual level.
      (part->kind == Target::Kind::Selection && match.hasSelection) || part->kind == Target::Kind::Text ||
      part->kind == Target::Kind::Between || isStart || (isTime && isRemark);
  if (isOfWords && !isExact) {
    Reading reading = levelPart(*part);
    reading.isRemark = isRemark;
    reading.subject.target = part;
    // Such sentences only describe. The steps are removed but the target stays in the subject, so
    // that a following "make that louder" has a place to go to.
    const bool isOnlyTold =  // "The last sentence nearly disappears"
        match.has("shouts|whispers") || match.has("hard_to_hear") || match.has("surroundings");
    if (isOnlyTold) reading.steps.clear();
    return reading;
  }
  return {.refusal = QStringLiteral("I can't change the volume of a part, but you can: select its words, and "
                                    "choose \"Volume\" in their menu."),
          .isRemark = isRemark};
}

/// "Undo twice"
Read repeats(const char* tool) {
  // Makes one step for each time, so three undos are three equal steps in one reading. The tool's
  // name is kept as a pointer and has to be a literal.
  return [=](const Match& match) {
    constexpr double kMost = 20;
    // One of the two slots must be filled, since both are read without a check. Patterns that use
    // this therefore need a Number or a Factor that isn't optional.
    const double times = match.has("Number") ? *match.number("Number") : *match.number("Factor");
    const bool isOnce = times == 1 && match.has("Factor");  // "Go back to 1x" is about the speed.
    // Only whole numbers from 1 to 20 pass. 2.5 or 21 aren't rounded or cut down, the request just
    // doesn't fit.
    if (isOnce || !isWithin(times, 1, kMost) || times != std::floor(times)) return Reading{.fits = false};
    return Reading{.steps = QList<Step>(qsizetype(times), Step{.tool = tool})};
  };
}

constexpr char kNoMeaning[] =
    "I can find words, speakers, pauses and times, but I can't judge what is said. Select the part, or quote "
    "its words.";

constexpr char kHelp[] =
    "I edit the recording on request: cut words, times and speakers, shorten pauses, replace words, set "
    "levels, "
    "treat breaths and noise, play, find and count. Try \"Remove filler words\" or \"Cut the first 10 "
    "seconds\".";

/// "Play this part at 90 % speed" leaves the recording as it is.
Reading playAtSpeed(const Match& match) {
  // A percentage wins over a factor, and both end up as a factor: 90 % becomes 0.9.
  std::optional<double> speed = match.number("to:Factor|Factor");
  if (match.text("to:Factor|Factor") == u"twice") return {.fits = false};  // "Play this twice"
  if (const auto percent = match.number("to:Percent|Percent")) speed = *percent / 100;
  // Patterns with the word for the selection have no Part, so this is empty for them, and an empty
  // target is used further down. A Part that turns out to be a mere "it" is rejected.
  const auto part = match.target("Part");
  const bool isPronoun = part && part->kind == Target::Kind::Selection;  // "it": the recording
  // From half to double speed, both included. Outside of that the request doesn't fit and isn't
  // clamped.
  if (!speed || !isWithin(*speed, 0.5, 2) || isPronoun) return {.fits = false};
  // The speed is set first, so that playing begins with it. It changes the player's setting, which
  // no step here sets back afterwards.
  return {.steps = {{.tool = "set_playback_speed", .arguments = {{"speed", *speed}}},
                    {.tool = "go_to_words",
                     .arguments = {{"play", true}},
                     .places = {{"target", part.value_or(Target())}}}}};
}

}  // namespace

// Functions look up slots by the spelling in the pattern, without the marks for repetition:
// "kilohertz" and "kilohertz|kbps" are two different slots. Whoever renames or regroups a slot in
// a pattern must change the lookups too. A slot that is dereferenced without a check has to be in
// every pattern of its entry.
std::vector<KnownRequest> editorRequests() {
  return {
      // ---- The player
      {"Play from \"hello\"",
       {">play in:Target|Target", ">play everything|it_all|playback in:Target", ">play only? selection",
        ">from:Target", ">play only* end* from:Target"},
       goesTo(true)},
      {"Play what Speaker 1 says",
       {">play all_of? Speaker says*", ">go in:Speaker", ">go Speaker"},
       [](const Match& match) {  // from where he begins
         // The patterns for playing and for "go Speaker" fill Speaker, the other one in:Speaker,
         // so one of the two is there.
         const Slot& speaker = *match.slot(match.has("Speaker") ? "Speaker" : "in:Speaker");
         // Unknown names are left to requests that look for words. "Skip Bob" means to pass him
         // over, which would be the opposite of going to where he begins.
         if (!speaker.isKnown || speaker.text.isEmpty() || skipsOver(match, speaker))
           return Reading{.fits = false};
         return playSpeaker(speaker.text, match.has("play"));
       }},
      {"Play the end", {">play end seems*", ">how_does end seems"}, answers([](const Match&) {
         // A negative start counts from the end of the recording, so this plays the last ten
         // seconds.
         constexpr qint64 kLast = -10'000;
         return does({.tool = "go_to_words",
                      .arguments = {{"play", true}},
                      .places = {{"target", {.kind = Target::Kind::Time, .startMs = kLast}}}});
       })},
      {"From the top",
       {">play? from? start"},
       [](const Match& match) {
         // Both words are optional in the pattern, so a lone "start" matches as well. That says
         // too little to jump back to the beginning.
         if (!match.has("play") && !match.has("from")) return Reading{.fits = false};
         return does({.tool = "go_to_words",
                      .arguments = {{"play", true}},
                      .places = {{"target", {.kind = Target::Kind::Time, .startMs = 0, .endMs = 0}}}});
       }},
      {"Play this part at 0.9 speed",
       {">play selection speed? to:Percent|Percent speed?", ">play selection speed? to:Factor|Factor speed?",
        ">play Part speed? to:Percent|Percent speed?", ">play Part speed? to:Factor|Factor speed?"},
       playAtSpeed},
      {"Go to 1:30",
       {">go in:Target|Target", ">go new_name:Target", ">go to? end", ">go right_there+"},
       [](const Match& match) {
         // The match is const, so a copy is completed instead. All forms of the request are
         // brought into its slots, and goesTo at the end reads them as if they had been said that
         // way.
         Match complete = match;
         if (match.has("right_there")) {  // "Where do we speak of Lisbon? Take me there"
           // "Take me there" needs a place from earlier talk. Without one there is nowhere to go.
           if (!match.subject->target) return Reading{.fits = false};
           complete.slots["Target"].target = *match.subject->target;
         }
         if (match.has("new_name:Target")) complete.slots["Target"] = *match.slot("new_name:Target");
         // The pointer leads into the copy, so what is changed through it reaches goesTo.
         if (Slot* const part = match.has("in:Target|Target") ? &complete.slots["in:Target|Target"] : nullptr;
             part && skipsOver(match, *part)) {
           Target& target = part->target;  // "Skip the first ten seconds"
           // Only a stretch of time with a length can be skipped. "Skip the first ten seconds" is
           // 0 to 10000 and becomes 10000 to 10000, so the position lands right behind it. Without
           // a known end there is nothing to land on.
           if (target.kind != Target::Kind::Time || target.endMs <= target.startMs)
             return Reading{.fits = false};
           target.startMs = target.endMs;
         }
         // One second before the end, as negative times count from there.
         if (match.has("end"))
           complete.slots["Target"].target = {.kind = Target::Kind::Time, .startMs = -1000};
         return goesTo(false)(complete);
       }},
      {"Go back 10 seconds",
       {">back_by Duration", ">ahead_by Duration", ">Duration back_by", ">Duration ahead_by",
        ">back_by some_time", ">ahead_by some_time"},
       [](const Match& match) {
         constexpr double kUsual = 10'000;
         // A missing Duration, as in "go back a bit", counts as ten seconds. Durations are in
         // milliseconds, so "back 10 seconds" gives -10000, and "ahead" the same with a plus.
         const auto by = qint64(match.number("Duration").value_or(kUsual)) * (match.has("back_by") ? -1 : 1);
         // Start and end are the same, which makes this a point and not a range. Both are counted
         // from the playhead, so a negative value here means backwards and not "from the end".
         return does(
             {.tool = "go_to_words",
              .arguments = {{"play", false}},
              .places = {
                  {"target",
                   {.kind = Target::Kind::Time, .startMs = by, .endMs = by, .isFromPlayhead = true}}}});
       }},
      {"Play",
       {"play playback? at_playhead|from_there*", "resume playback? at_playhead*"},
       [](const Match& match) {  // "Where is Lisbon mentioned? I want to hear it."
         const Subject& subject = *match.subject;
         // "Speaker 3 down 6, and play it from there"
         if (match.text("at_playhead|from_there") == u"from there" && !subject.speaker.isEmpty() &&
             !subject.target)
           return playSpeaker(subject.speaker, true);
         // After a removal the place from earlier talk is gone, so "play it" can only mean to
         // start the player. If the place is still there, "it" refers to the place, and the plain
         // play doesn't fit.
         const bool isGone = subject.hasEdited && subject.verb == meaning("remove");
         return subject.target && !isGone && match.has("playback")
                    ? Reading{.fits = false}
                    : does({.tool = "set_playback", .arguments = {{"action", "play"}}});
       }},
      {"Pause",
       {"pause_playback playback? a_moment?", "stop_playback playback? a_moment?",
        ">pause_playback playback? a_moment Few"},
       [](const Match& match) {  // "I hear myself breathing, make it stop", "pause for a second after Lisbon"
         // "Pause for a second after Lisbon" asks for silence in the recording and doesn't stop
         // the player. It is told by the first word of Few; the space at the end keeps words like
         // "include" or "attic" from matching.
         static const QRegularExpression kPlace(QStringLiteral("^(after|before|between|in|at|when|where) "));
         const Subject& subject = *match.subject;
         // "Make it stop" after talk of a thing is about that thing, unless it has been dealt with
         // and the user isn't complaining about it.
         const bool isOfThing = subject.hasThing() && (!subject.isDone || subject.isComplaint);
         return isOfThing || kPlace.match(match.text("Few")).hasMatch()
                    ? Reading{.fits = false}
                    : does({.tool = "set_playback", .arguments = {{"action", "pause"}}});
       }},

      {"Unmute the playback",
       {"unmute_alone"},
       [](const Match& match) {
         // After talk of a thing or a speaker, "unmute" is about them. Otherwise the player goes
         // to 100 percent; the level it had before muting isn't kept here.
         return match.subject->hasThing() || !match.subject->speaker.isEmpty()
                    ? Reading{.fits = false}
                    : does({.tool = "set_player_volume", .arguments = {{"level_percent", 100}}});
       }},
      {"Mute the playback",
       {"mute playback", "mute_alone a_moment*"},
       [](const Match& match) {
         const Subject& subject = *match.subject;
         const bool isOther =  // "Mute yourself"
             match.cost > 0 || match.hasSelection || !subject.speaker.isEmpty();
         // "The music is too loud, mute it", "the fan disturbs when Ann talks, mute it there"
         const Slot* const alone = match.slot("mute_alone");  // "Separate the noise", "now mute it"
         // Counts the words of the slot: "mute" alone is one word and means the player, while
         // "mute it" has two and points back to the thing from before.
         const bool isOfLast = subject.meaning >= 0 && alone && alone->end - alone->begin > 1;
         const bool isSelected = match.hasSelection && match.cost > 0;  // "it": what is selected
         // Naming the playback only outweighs isOther. A pause, a thing, another version or a
         // selection from the other tests rules the player out even then.
         if (isSelected || subject.pause || subject.hasThing() || isOfLast || subject.isElsewhere ||
             (isOther && !match.has("playback")))
           return Reading{.fits = false};
         return does({.tool = "set_player_volume", .arguments = {{"level_percent", 0}}});
       }},

      // ---- Pending edits and history
      {"Apply the edits",
       {"praise? apply edits|those+", "praise? adopt edits", ">praise? putting edits in", "save_up edits",
        "apply_alone"},
       calls("accept_pending")},
      {"Discard the edits",
       {"reject_alone", "reject", "reject edits|those+", "remove edits+", "unwanted edits+"},
       calls("reject_pending")},
      {"Delete this",
       {"remove", ">remove something"},
       [](const Match& match) {
         // A thing from earlier talk is what "delete it" means, so another request has to take it.
         if (match.subject->hasThing()) return Reading{.fits = false};
         // "Delete something" is vague, so the selection isn't removed for it; the user is asked
         // instead.
         if (match.hasSelection && !match.has("something"))
           return does({.tool = "delete_between", .places = {{"target", {.kind = Target::Kind::Selection}}}});
         return asks("What should I delete?", QStringLiteral("delete %1"));
       }},
      {"Delete 3 seconds",
       {">remove Duration"},
       [](const Match&) {
         // A length alone doesn't say where to cut. The answer "0:10 to 0:13" completes the text
         // to "delete from 0:10 to 0:13".
         return asks("From when to when should I cut?", QStringLiteral("delete from %1"));
       }},
      {"Bring it back",
       {"bringing_back"},
       [](const Match&) {
         // "Bring it back" can be meant either way, so neither is guessed. The second text of each
         // choice is a request that this table reads again.
         Reading reading = asks("Undo the last edit, or redo what was undone?", {},
                                {{QStringLiteral("Undo"), QStringLiteral("undo")},
                                 {QStringLiteral("Redo"), QStringLiteral("redo")}});
         reading.isRemark = true;
         return reading;
       }},
      {"Undo everything",
       {"undo_all"},
       [](const Match&) {
         // There is no step that undoes everything, so the user chooses how far to go. The choices
         // are worded as requests of this table; if the patterns for them change, these texts have
         // to be checked too.
         return asks("How far shall I go back?", {},
                     {{QStringLiteral("Only the last edit"), QStringLiteral("undo")},
                      {QStringLiteral("The edits that wait for review"), QStringLiteral("discard the edits")},
                      {QStringLiteral("Open the original version"), QStringLiteral("open the original")}});
       }},
      {"Undo", {"undo last_edit*", "undo last"}, calls("undo")},
      {"Undo the last 3 edits", {"undo last? Number last_edit*", "undo last_edit* Factor"}, repeats("undo")},
      {"Redo", {"redo last_edit*", "restore last_edit+ undone"}, calls("redo")},
      {"Redo 3 edits", {"redo last? Number last_edit*", "redo last_edit* Factor"}, repeats("redo")},
      {"Looks good",
       {"praise+ edits|those*", "dislike edits|those|selection+"},
       [](const Match&) { return Reading{.isRemark = true}; }},

      // ---- Compositions
      {"Go back to the original",
       {">switch to? original+", ">switch to? Composition composition?", ">switch composition Composition",
        ">switch composition called:Composition", "find original", ">Composition composition? is_wanted"},
       onComposition("switch_composition")},
      {"What versions do I have?",
       {"what|find|read|how_many composition+ are_there*", ">are_there composition called:Name",
        ">what composition called", "are_there+ other_versions* composition+",
        ">other_versions composition went", "which_open"},
       calls("list_compositions")},
      {"How long is the version \"Final Cut\"?",
       {">how_long composition? Composition composition?",
        ">when|where_is other_versions? Composition composition? went*",
        ">other_versions? Composition composition? went",
        ">what went other_versions? Composition composition?", ">am_i_in Composition composition?",
        ">am_i_in|which_open Composition or_else Second", ">are_there Composition went*",
        ">what? Composition composition? how_long"},
       [](const Match& match) {
         // The list of versions answers all of these questions. The check keeps out sentences
         // where some other word landed in the slot, such as "when was the interview?".
         const Slot& composition = *match.slot("Composition");
         return composition.isKnown || composition.target.isQuoted ? does({.tool = "list_compositions"})
                                                                   : Reading{.fits = false};
       }},
      {"Play the version \"Final Cut\"",
       {">play composition? Composition composition?"},
       [](const Match& match) {
         return inVersion(match, {.tool = "set_playback", .arguments = {{"action", "play"}}});
       }},
      {"New composition called Final Cut",
       {">create? fresh composition for:Few? called:Name|Name?", ">create composition called:Name|Name?",
        ">create fresh* called:Name"},
       composes("create_composition", "new composition called \"%1\"")},
      {"Rename this version to \"Final Cut\"",
       {">rename this_composition|the_copy new_name:Name|Name?", ">rename it_all new_name:Name",
        ">rename it_all Name", ">set name_word this_composition new_name:Name",
        ">set this_composition name_word new_name:Name", ">set this_composition name_word Name",
        ">this_composition should_be? called:Name", ">this_composition name_word should_be|is Name"},
       composes("rename_composition", "rename this version to \"%1\"")},
      {"Rename \"Draft\" to \"Final Cut\"",
       {">rename Composition composition? new_name:Name?", ">rename composition Composition new_name:Name?",
        ">rename|assign composition? Composition composition? name_word? Name",
        ">composition? Composition composition? should_be? called:Name",
        ">set|replace|assign name_word composition? Composition composition? new_name:Name",
        ">set|replace composition? Composition composition? name_word new_name:Name",
        ">Composition composition? rename new_name:Name", ">Composition composition? now_is Name",
        ">composition? Composition composition? should_be:Name in_the_list+",
        ">rename|replace Composition composition? new_name:Name in_the_list+"},
       renameOther},
      {"Change a name",
       {"rename|replace|fix name_word", "rename speaker_word*"},
       [](const Match& match) {
         // If earlier talk was of a speaker or a thing, the name is theirs and another request
         // knows whom to rename. The question is only for when nobody is known.
         if (match.subject->hasThing() || !match.subject->speaker.isEmpty()) return Reading{.fits = false};
         return asks("Whose name shall I change?", QStringLiteral("rename %1"),
                     {{QStringLiteral("This version's"), QStringLiteral("rename this version")}});
       }},
      {"Duplicate this version",
       {">duplicate this_composition|it_all|what_i_have? called:Name?",
        ">duplicate this_composition|it_all? new_name:Name",
        "duplicate this_composition|it_all|what_i_have|selection? precaution+ called:Name?",
        "duplicate|save_up|keep|set this_composition|it_all|what_i_have? as_version+ precaution*",
        "create? fresh* composition precaution+", ">create? fresh composition called:Name|Name? of_this_one"},
       composes("duplicate_composition")},
      {"Do it on a copy",
       {"on_a_copy+"},
       [](const Match&) { return Reading{.steps = {{.tool = "duplicate_composition"}}, .isOnCopy = true}; }},
      {"Duplicate the version \"Final Cut\"",
       {">duplicate composition? Composition composition? called:Name?",
        ">duplicate composition? Composition composition? new_name:Name"},
       [](const Match& match) {
         // The name is optional here. inVersion opens the version first, since the step to
         // duplicate doesn't name one.
         Step copy = {.tool = "duplicate_composition"};
         if (const QString name = newNameIn(match); !name.isEmpty()) copy.arguments["name"] = name;
         return inVersion(match, copy);
       }},
      {"Delete the composition \"Final Cut\"",
       {">remove Composition composition", ">remove composition Composition",
        ">remove composition called:Composition"},
       onComposition("delete_composition")},
      {"Delete this version",
       {">remove this_composition"},
       [](const Match&) { return does({.tool = "delete_composition", .composition = QString()}); }},
      {"Delete the versions \"Draft\" and \"Teaser\"",
       {">remove composition? Composition composition? joint Second composition?"},
       [](const Match& match) {
         Reading reading;
         // Both names have to hold, and one failure spoils the reading, so that never just one of
         // two versions is deleted. The word "version" in the sentence vouches for names that
         // aren't known: "delete the versions Draft and Teaser" passes, "delete Draft and Teaser"
         // needs both to exist.
         for (const char* part : {"Composition", "Second"}) {
           const Slot& composition = *match.slot(part);
           reading.fits &= composition.isKnown || match.has("composition");
           reading.steps << Step{.tool = "delete_composition", .composition = composition.text};
         }
         return reading;
       }},
      {"Delete all other versions",
       {">remove all_of* other_versions* composition+ except Anything",
        ">remove all_of* other_versions composition"},
       [](const Match&) {
         // Versions are deleted one by one and by name. The answer "Teaser" gives the request to
         // delete the version "Teaser".
         return asks("Which version shall I delete?", QStringLiteral("delete the version \"%1\""));
       }},
      {"I only need the version \"Final Cut\"",
       {">keep_just composition? Composition composition?"},
       [](const Match& match) {
         // The sentence names the version to keep, not the ones to go, so nothing is deleted on
         // the strength of it. An unknown name needs both quotes and the word "version" to count.
         Reading reading = asks("Which version shall I delete?", QStringLiteral("delete the version \"%1\""));
         const Slot& composition = *match.slot("Composition");
         reading.fits = composition.isKnown || (match.has("composition") && composition.target.isQuoted);
         reading.isRemark = true;
         return reading;
       }},
      {"Delete \"Final Cut\"",
       {">remove other_versions? Composition", ">Composition composition? remove"},
       [](const Match& match) {
         const Slot& composition = *match.slot("Composition");
         // Without the word "version", quoted text is more likely to be words spoken in the
         // recording. So only an unquoted name of an existing version is taken.
         if (!composition.isKnown || composition.target.isQuoted) return Reading{.fits = false};
         return does({.tool = "delete_composition", .composition = composition.text});
       }},
      {"Upload it to Spotify",
       {">uploading everything|it_all? onto* Platform"},
       [](const Match& match) {
         return Reading{.refusal =
                            QStringLiteral("I can't upload anything. Ask me to \"Export for %1\": then the "
                                           "file gets the right settings, and you upload it there.")
                                .arg(match.text("Platform"))};
       }},
      {"Export an mp3 for Spotify",
       {"export+ file_word* only? selection? everything|it_all* Format? quality* on? Platform? to:Lufs|Lufs? "
        "deadline*",
        "export+ file_word* everything? selection? Format? quality* Number kilohertz",
        "export+ file_word* everything? selection? Format? Platform? Number kbps",
        "export+ everything|it_all* to:Number", "create file_word* Format quality* everything|selection?",
        "create file_word* Format everything? Number kbps",
        "file_word* Format quality* everything|selection? on? Platform?", "file_word* Format Number kbps?",
        "create|set|taking file_word+ Format? Platform export*",
        "recipient wants it_all* file_word* Format to:Lufs|Lufs?",
        ">set|save_up|export everything|it_all+ Format? into_folder+",
        "export+ everything|it_all|master* Format? file_details* Number? kilohertz|kbps?",
        ">file_word* Format towards:Few", ">take_along+ towards:Few? Format"},
       openExport},
      {"Export a FLAC file",
       {"export|create|set? file_word* everything|it_all* other_format+ quality* file_word* Platform?",
        ">recipient wants it_all* file_word* other_format"},
       [](const Match& match) {
         // The platform is carried into both choices, or it would be lost with the question. For
         // Spotify the first one reads "export an mp3 for Spotify".
         const QString platform = match.text("Platform");
         const QString rest = platform.isEmpty() ? QString() : QStringLiteral(" for ") + platform;
         return asks("The export writes MP3 or WAV files. Which one shall it be?", {},
                     {{QStringLiteral("MP3"), QStringLiteral("export an mp3") + rest},
                      {QStringLiteral("WAV, which loses nothing"), QStringLiteral("export a wav") + rest}});
       }},
      {"Export the version \"Final Cut\" as an mp3",
       {">export composition? Composition composition? Format?",
        ">export|switch|create file_word* Format composition? Composition composition?",
        ">export composition? Composition composition? not_said Second Format?"},
       [](const Match& match) {
         // The step gets its name first, because setFormat writes into the step's own arguments
         // while its result becomes the remark.
         Step step = {.tool = "open_export"};
         step.remark = setFormat(match, step.arguments);
         return inVersion(match, step);
       }},
      {"Export the version \"Final Cut\" as FLAC",
       {">export composition? Composition composition? other_format+"},
       [](const Match& match) {
         // The same check as in inVersion, made here because this way leads to a question and not
         // through that function.
         const Slot& composition = *match.slot("Composition");
         if (!composition.isKnown && !composition.target.isQuoted) return Reading{.fits = false};
         const QString rest = QStringLiteral("export the version \"%1\" as ").arg(composition.text);
         return asks("The export writes MP3 or WAV files. Which one shall it be?", {},
                     {{QStringLiteral("MP3"), rest + QStringLiteral("an mp3")},
                      {QStringLiteral("WAV, which loses nothing"), rest + QStringLiteral("a wav")}});
       }},
      {"Export the first minute as an mp3",
       {"export+ only? Part Format?"},
       [](const Match& match) {
         // The whole recording or an empty target isn't a part; openExport handles those
         // sentences.
         const Target part = *match.target("Part");
         if (part.kind == Target::Kind::Everything || part == Target()) return Reading{.fits = false};
         Step step = {.tool = "open_export", .places = {{"target", part}}};
         step.remark = setFormat(match, step.arguments);
         return does(step);
       }},
      {"Export the transcript as text",
       {"export|create|set|insert? transcript text_file with_names*", "export transcript with_names*",
        "export|create|set|insert? subtitles+ Platform? text_file*", "set? transcript text_file",
        "export|create|set|insert text_file with_names*"},
       [](const Match&) {
         return does({.tool = "open_export",
                      .remark = QStringLiteral("Choose the transcript there: it can be text, which other "
                                               "programs open, or subtitles.")});
       }},
      {"I'd like to give feedback",
       {"how_to? give+ feedback+ makers* no_words*", "how_to? give+ makers+", "feedback",
        ">give+ makers+ Anything", ">makers+ should_know Anything", "when feedback|makers",
        "how_to feedback+ makers*"},
       answers(calls("ask_for_feedback"))},
      {"Where is the export?",
       {">how_to|when|where_is export|take_along+ file_word* everything|it_all* Format? towards:Few?",
        ">how_to|where_is carry+ device+", ">how_to create file_word* Format"},
       answers(openExport)},

      {"What can you do?", {"help"}, refuses(kHelp)},
      {"Who are you?",
       {"about_me+"},
       refuses(
           "I'm this editor's assistant: a program on your computer, and no person. I know requests about "
           "your recording, and carry them out. I don't know what it is about.")},
      {"How are you?", {"how_are_you+"}, refuses("Fine, thank you. What shall I do?")},
      {"Do you understand me?",
       {"hearing_me+"},
       refuses("I read what you type or dictate here. Tell me what you want, like \"Remove filler words\".")},

      {"Make it louder",
       {"play|set? louder+ volume? playback|just_that? Change? even_out* only_heard*"},
       [](const Match& match) {
         // Levelling a part is tried first, as it is the narrower meaning. Only if that fails may
         // the request go to the whole recording, the player or a speaker, and not if a loud thing
         // or "just that" points elsewhere.
         if (Reading reading = makePartLouder(match); reading.fits) return reading;
         const bool isOther = hasLoudThing(match) || match.text("playback|just_that") == u"just that";
         return isOther ? Reading{.fits = false} : makeLouder(match, true);
       }},
      {"Make it quieter",
       {"play|set? quieter+ volume? playback|just_that? Change? even_out* only_heard*", "lower_by Change",
        ">play playback? quiet only_heard*"},
       [](const Match& match) {
         // The same call as for "louder": levelling brings a part to its usual level and so needs
         // no direction. From there on only the flag for makeLouder differs.
         if (Reading reading = makePartLouder(match); reading.fits) return reading;
         const bool isOther = hasLoudThing(match) || match.text("playback|just_that") == u"just that";
         return isOther ? Reading{.fits = false} : makeLouder(match, false);
       }},
      {"This is too quiet",
       {">selection too+ quiet|loud"},
       [](const Match& match) {
         // "This" has to be something selected, which the empty target then stands for.
         if (!match.hasSelection) return Reading{.fits = false};
         Reading reading = levelPart({});
         reading.isRemark = true;
         return reading;
       }},
      {"It's too quiet",
       {">it_all|volume|loudness? too+ quiet|loud everywhere*", ">it_all|volume|loudness deafening+",
        ">it_all? hard_to_hear it_all?", ">hard_to_hear whatever",
        ">it_all? too|a_lot* quieter|louder than other_podcasts"},
       [](const Match& match) {
         // With a selection the complaint is about that place, and the level of the whole
         // recording mustn't change for it.
         if (match.hasSelection && match.has("hard_to_hear")) return Reading{.fits = false};
         // Whoever compares with other podcasts thinks of the audience, so the hearer is set to
         // others in a copy, which leads makeLouder to the master. "Quieter than others" is a
         // complaint, so it raises the level.
         if (match.has("quieter|louder")) {
           Match complete = match;
           complete.hearer = Hearer::Others;
           return makeLouder(complete, match.text("quieter|louder") == u"quieter");
         }
         Reading reading = makeLouder(match, match.text("quiet|loud") != u"loud");
         reading.isRemark = true;
         return reading;
       }},

      {"Bleep \"hello\"",
       {">bleeping word* Text", ">bleeping profanity+"},
       [](const Match& match) {
         const Slot* const text = match.slot("Text");
         // Several words without quotes are seldom the words to bleep, unless "word" is said. The
         // article is taken off first, so that "the hello" still counts as one word.
         if (match.text("bleeping").isEmpty() || (text && !text->target.isQuoted && !match.has("word") &&
                                                  withoutArticle(text->text).contains(u' ')))
           return Reading{.fits = false};
         // Cutting is offered in place of bleeping, and only after a yes. Without a Text the
         // sentence was about swear words in general, so the offer is to remove those.
         const QString request = text ? QStringLiteral("delete \"%1\"").arg(text->text)
                                      : QStringLiteral("remove bad or offensive words");
         return Reading{
             .question =
                 whether(QStringLiteral("I can't bleep or mute single words. Shall I cut them?"), request)};
       }},

      // ---- What nobody here can do
      {"Record my voice",
       {">recording_sound+ Anything?"},
       refuses("I can't record. Record with another program, and import its file here.")},
      {"Make this part louder",
       {"set? raise|reduce+ volume? only* selection|Target Change?",
        ">selection|Target Vaguely raise|reduce+", "set? raise|reduce+ volume? selection|Target ToGain",
        "set? volume? selection|Target Gain", "mute selection|Target", "selection|Target too+ quiet|loud",
        ">selection|Target seems+ quiet|loud", ">selection|Target deafening+",
        ">hard_to_hear selection|Target too* quiet*", ">selection|Target too* shouts|whispers",
        ">selection|Target too* quieter|louder than surroundings",
        "set? raise|reduce+ music|Speaker volume? in:Target Change?", "mute music|Speaker in:Target"},
       changePartVolume},
      {"Remove off-topic parts",
       {"remove|fix|find|keep|only|trim|move|create|set|read* by_meaning+ in:Target?",
        "Anything? by_meaning+ Anything?"},
       [](const Match& match) {
         // "What's between 0:28 and 0:36 is advertising, remove it" says where.
         static const QRegularExpression kPlace(QStringLiteral("\\d:\\d|[\"“”]"));
         // A time like 0:28 or a quotation mark tells where the part is, so nothing has to be
         // judged by its meaning and another request can cut it.
         const bool isPlaced = match.text("Anything").contains(kPlace);
         return isPlaced ? Reading{.fits = false} : Reading{.refusal = QString::fromLatin1(kNoMeaning)};
       }},
      {"Summarise the episode",
       {"Anything? rewriting+ Anything?"},
       refuses("I can't write texts or say things in other words. I edit the recording as it is.")},
      {"Add a chapter",
       {"Anything? chapters+ Anything?"},
       refuses("There are no chapters here, and I can't make any.")},
      {"Send it to a colleague",
       {">sending audience+", ">asking_others audience+ wished* reviewing+ everything* precaution* deadline*",
        ">asking_others Speaker wished* reviewing+ everything* precaution* deadline*",
        ">audience+ wished+ reviewing+ everything* precaution* deadline*", "outside_opinion+ audience*"},
       [](const Match&) {
         return does(
             {.tool = "open_export",
              .remark = QStringLiteral("I can't send anything. Save the file, and send it yourself.")});
       }},
      {"Send it by email",
       {"Anything? elsewhere+ Anything?"},
       [](const Match& match) {  // "Mp3 please, I have to mail it"
         static const QRegularExpression kFile(QStringLiteral("\\b(mp3|wav)\\b"),
                                               QRegularExpression::CaseInsensitiveOption);
         // The file type is looked for in the free text around the wish. It is put in lower case,
         // the spelling in which the export compares formats. With a type the dialog opens,
         // without one there is only the refusal.
         const QRegularExpressionMatch file = kFile.match(match.text("Anything"));
         if (file.hasMatch())
           return does(
               {.tool = "open_export",
                .arguments = {{"audio_format", file.captured(1).toLower()}},
                .remark = QStringLiteral("I can't send anything. Save the file, and send it yourself.")});
         return Reading{
             .refusal = QStringLiteral("I can't do that. I can edit this recording, and open its export.")};
       }},
      {"Make the letters bigger",
       {"set|replace|raise|reduce|create? text_size+"},
       refuses("I can't change how large the text is shown. I edit the recording.")},
      {"Translate it to Spanish", {"Anything? translation+ Anything?"}, refuses("I can't translate.")},
      {"Cut the cough from 0:10 to 0:12",
       {">remove|mute other_sounds+ in:Part|Part", ">other_sounds+ in:Part|Part remove"},
       [](const Match& match) {
         const Target part = *match.target("in:Part|Part");
         // The noise itself can't be found, but a span of time can be cut. "At 0:10" has the same
         // start and end and nothing to delete, so it doesn't fit here.
         const bool isRange = part.kind == Target::Kind::Time && part.startMs != part.endMs;
         return isRange ? does({.tool = "delete_between", .places = {{"target", part}}})
                        : Reading{.fits = false};
       }},
      {"Remove the coughs",
       {"remove|mute|reduce|fix|ban|trim|shorten other_sounds+ Place?",
        "remove|mute|reduce|fix|ban other_sounds+ in:Target",
        "remove|mute|reduce|fix|ban Speaker other_sounds+"},
       refuses("I can't find sounds of that kind. Select the place, or tell me from when to when it is.")},
      {"Reduce the echo",
       {"remove|fix|set? reduce? reverb+ in:Target|Target?", "everything|it_all|speakers* reverb+",
        ">everything|it_all|speakers|Speaker* seems like_in echoing_room"},
       refuses(
           "I can't reduce echo myself, but the audio view can: look for \"Room reverb reduction\" there.")},
      {"Add sound effects",
       {"insert|create|set new_sounds+ Anything?", "insert music+ Vaguely? Anything?"},
       refuses("I can't make new sounds. You can import an audio file into the recording.")},
  };
}
