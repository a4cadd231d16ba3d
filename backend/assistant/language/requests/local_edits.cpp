// A place or a speaker limits what is done to the noise, the breaths and the plosives.
#include "backend/assistant/language/requests/local_edits.h"

#include <array>

#include "backend/assistant/language/requests/readings.h"

namespace {

// Ties one sound to its two tools. `thing` is compared with the lexicon's name for what the
// request is about, `everywhere` is the tool for the whole recording, and `there` is the tool that
// takes a place.
struct Treatment {
  const char* thing;
  const char* everywhere;
  const char* there;
};
constexpr std::array<Treatment, 4> kTreatments = {
    {{"loudness", "set_word_volume_correction", "correct_loudness"},
     {"noise", "set_background_noise_level", "set_background_noise_range"},
     {"breaths", "set_breath_reduction", "treat_breaths"},
     {"plosives", "set_plosive_repair", "repair_plosives"}}};

/// All that one speaker says
Target turnsOf(const QString& speaker) {
  // Without a text, this stands for every turn of the speaker. isOfSpeaker recognizes it by just
  // these fields, so the two have to change together.
  return {.kind = Target::Kind::Text, .speaker = speaker, .isEvery = true, .isTurn = true};
}

// The speaker's name isn't looked at: turns whose speaker is still unknown count, too.
bool isOfSpeaker(const Target& place) { return place.isTurn && place.isEvery && place.text.isEmpty(); }

/// What the tool for a part is told. Nothing, where it can't do the same.
std::optional<Json> argumentsThere(const Step& step) {
  const std::string_view tool = step.tool;
  // For a part, these two tools can be told to do their work, but not to stop it. So "enabled"
  // must be true, and it isn't passed on.
  if (tool == "set_plosive_repair" || tool == "set_word_volume_correction")
    return step.arguments.value("enabled", false) ? std::optional(Json::object()) : std::nullopt;
  // The noise keeps its arguments as they are, and so does a step that already names the tool for
  // a part.
  if (tool != "set_breath_reduction") return step.arguments;
  // Levels become actions, and light and medium end as the same one. A level that is missing or
  // not listed gives nothing, and then doneThere says that the request doesn't fit.
  static const std::map<QString, const char*> actions = {
      {"off", "restore"}, {"light", "reduce"}, {"medium", "reduce"}, {"strong", "remove"}};
  const auto action = actions.find(step.arguments.value("level", QString()));
  return action == actions.end() ? std::nullopt : std::optional(Json{{"action", action->second}});
}

}  // namespace

// Swaps the tool of each step that treats one of the four sounds for the one that takes a place.
// The place comes from the words themselves, or else from the subject. Without any place, the
// steps stay as they are.
Reading doneThere(Reading reading, const Match& match) {
  std::optional<Target> place = match.target("Where");
  // "Everywhere" limits nothing, so it counts as no place at all.
  if (place && place->kind == Target::Kind::Everything) place.reset();
  // Set for "while nobody talks", which can't be found.
  if (place && place->isGone) return {.fits = false};
  const Subject& subject = *match.subject;
  for (Step& step : reading.steps) {
    // Either tool name matches, so that a step which already has the tool for a part gets its
    // place here, too.
    const auto treatment = std::ranges::find_if(kTreatments, [&](const Treatment& treatment) {
      return std::string_view(treatment.everywhere) == step.tool ||
             std::string_view(treatment.there) == step.tool;
    });
    // Steps of other tools pass unchanged, even if a place was told.
    if (treatment == kTreatments.end()) continue;
    // "The p in “power” pops, repair it"
    const bool isSame = subject.meaning >= 0 && Lexicon::instance().name(subject.meaning) == treatment->thing;
    // "A truck goes by behind “hello”, turn that noise off"
    if (!place && (isSame || subject.isElsewhere) && !match.has("everywhere")) place = subject.place;
    // "Ann breathes into the microphone, tone it down": only hers
    const bool isOfPerson =
        std::string_view(treatment->thing) == "breaths" || std::string_view(treatment->thing) == "plosives";
    // True if the sound that the subject is about was taken over from earlier words instead of
    // being said in this request.
    const bool isNamedBefore = std::ranges::any_of(match.slots, [&](const auto& slot) {
      return slot.second.isNamedBefore && slot.second.meaning == subject.meaning;
    });
    // Noise and loudness are left out: that somebody was named along with them doesn't limit them
    // to his turns.
    if (!place && isSame && isOfPerson && isNamedBefore && !subject.isOfLastTurn &&
        !subject.speaker.isEmpty())
      place = turnsOf(subject.speaker);
    if (!place) continue;
    // Has to come before the tool is replaced below, since the arguments are chosen by the old
    // tool's name.
    const auto arguments = argumentsThere(step);
    if (!arguments) return {.fits = false};
    // A stretch from 0 to 0 has no length that could be treated, so it is widened to kBeginning.
    // The remark spells the length out in words and has to agree with that constant.
    if (place->kind == Target::Kind::Time && place->startMs == 0 && place->endMs == 0) {
      place->endMs = readings::kBeginning;
      step.remark = QStringLiteral("I took the first 15 seconds.");
    }
    step.tool = treatment->there;
    step.arguments = *arguments;
    // For all the turns of a speaker, the target stays empty and the flag says so. Who it is goes
    // into the step itself, further down.
    step.places = {{"target", isOfSpeaker(*place) ? Target() : *place, isOfSpeaker(*place)}};
    // A place in the words may belong to somebody. His name counts only if the place is still the
    // one from that slot.
    const Slot* const where = match.slot("Where");
    if (where && !where->owner.isEmpty() && where->target == *place) {
      step.speaker = where->owner;
      step.isForEachTurn = true;
    }
    if (!isOfSpeaker(*place)) continue;
    step.speaker = place->speaker;
    step.isForEachTurn = true;
  }
  if (place && reading.question) return {.fits = false};  // Its answer would be for everywhere.
  // The place goes into the subject, where addWheresOfParts looks for what "there" means. A
  // speaker who is already known there is kept.
  if (place) reading.subject.place = place;
  if (place && reading.subject.speaker.isEmpty()) reading.subject.speaker = place->speaker;
  return reading;
}

// Adds the places that may begin at this word, each with the position behind its last word.
// Several may be found, and they are all kept side by side.
void Clause::addWheres(Candidates& found, int at) {
  addWheresOfParts(found, at);
  // The count is taken before the loop, as the loop itself adds to the list. The shorter reading
  // stays, and the one with "only" is added behind it.
  for (size_t i = 0, count = found.size(); i < count; ++i) {  // "... there only"
    if (found[i].end >= end_ || !words_[found[i].end].is("only")) continue;
    found.push_back(found[i]);
    ++found.back().end;
  }
}

// The order matters: speakers and "there" are tried before the check for "it", "for" and "of",
// which ends the search for most other places.
void Clause::addWheresOfParts(Candidates& found, int at) {
  static const int part = Pattern::choiceOf("Part"), inTarget = Pattern::choiceOf("in:Target"),
                   beyond = Pattern::choiceOf("Beyond");
  const int begin = skip(at, "but only just exactly right especially");
  if (begin >= end_) return;
  // Gets both positions, since a word skipped between them, such as "only", lets a bare name count
  // as a place.
  addWheresOfSpeakers(found, at, begin);
  const bool isThere =  // but not "is there", "in there"
      words_[begin].is("there") && begin > begin_ &&
      !isAny(words_[begin - 1], {"is", "are", "was", "were", "in", "out", "of", "over"});
  // "There" is the place of the subject, or else its target, unless that comes from the last turn.
  // With neither, the target stays empty, and the word still counts as understood.
  if (isThere) {
    const bool isNamed = subject_.target && !subject_.isOfLastTurn;
    found.push_back({begin + 1,
                     0,
                     {.target = subject_.place ? *subject_.place
                                : isNamed      ? *subject_.target
                                               : Target()}});
  }
  static const int ps = meaning("ps");
  // Lets "of" pass the next check when one word for the sound stands right before it. Otherwise
  // "of" can't begin a part.
  const bool isOfWord =
      words_[begin].is("of") && begin > begin_ && length(begin - 1, ps) == 1;  // "the P | of Power"
  if (!isOfWord && isOneOf(words_[begin], "it that them those for of to")) return;
  static const int breaths = meaning("breaths");
  static const int loud = meaning("loud"), filling = meaning("filling");
  // The position behind the last breath, or 0 for none. Loud and filling words after it keep it,
  // and any other word sets it back to 0. Words inside a longer expression for a breath don't
  // reset it, since they lie before that position.
  int breath = 0;  // "He inhales | really loudly | before “hello”"
  for (int next = begin_; next < at; ++next)
    if (const int length = this->length(next, breaths); length > 0)
      breath = std::max(breath, next + length);
    else if (breath <= next && this->length(next, loud) == 0 && this->length(next, filling) == 0)
      breath = 0;
  static const int whenever = meaning("whenever");
  // What follows "whenever" may be an event instead of a speaker or a text.
  if (const int time = length(begin, whenever)) addHappenings(found, begin + time);
  static const int after = meaning("after"), before = meaning("before");
  const bool isBeside = length(begin, after) > 0 || length(begin, before) > 0;
  static const int word = meaning("word");
  const int noun = skip(begin, "the");
  // The text has to reach beyond the noun, or "the word" alone would be a place. Texts that mean
  // every occurrence are left out.
  if (length(noun, word) > 0)  // "The word power | pops"
    for (const Candidate& text : texts(begin))
      if (text.end > noun + 1 && !text.slot.target.isEvery) found.push_back(text);
  // Next to a breath, "before" and "after" mean the pause beside the text, because that is where
  // the breath is.
  if (breath > 0 && isBeside)  // "The gasp before “hello”"
    for (const Candidate& pause : pausePlacesAt(begin))
      if (!pause.slot.target.isOuterPause() &&  // "Before the sentences" is everywhere.
          !isOneOf(words_[pause.end - 1], "sentences words answers questions lines"))
        found.push_back(pause);
  // What else this choice finds is dropped. A stretch of time is the one kind wanted here.
  for (const Candidate& stretch : candidates(beyond, begin))
    if (stretch.slot.target.kind == Target::Kind::Time) found.push_back(stretch);
  for (const int choice : {part, inTarget})
    for (Candidate place : candidates(choice, begin)) {
      // With nothing selected, "on this" can only mean the whole recording. It becomes Everything,
      // which doneThere takes for no limit.
      const bool isPronoun = place.slot.target.kind == Target::Kind::Selection && !grammar_.hasSelection_ &&
                             isAny(words_[begin], {"on", "in", "at", "from"}) &&
                             isAny(words_[place.end - 1], {"it", "that", "this", "them", "those"});
      if (isPronoun) place.slot.target.kind = Target::Kind::Everything;  // "The noise on this"
      found.push_back(std::move(place));
    }
}

/// "Explains the secret", "reads the ad", but not "is louder", "breathes in"
bool Clause::doesSomethingThere(int verb) const {
  // Something has to follow the verb, so "explains" alone isn't enough. A word that the grammar
  // knows as a subject of its own, such as a sound, doesn't count as a deed.
  return verb + 1 < end_ && words_[verb].kind == Word::Kind::Plain &&
         !isOneOf(
             words_[verb],
             "is are was were isn't aren't has have had hasn't will won't can can't could does doesn't do "
             "did didn't should must would comes goes stays leaves gets sounds seems only") &&
         grammar_.subjectIn(verb, verb + 1).meaning < 0;
}

/// "While Bob talks", "behind speaker 3", "on her mic", "only his", "Bob's breaths"
void Clause::addWheresOfSpeakers(Candidates& found, int at, int begin) const {
  // There are two ways through. After a word like "while", the speaker needs a verb behind him.
  // Without one, a preposition, "only", a possessive or a sound has to show that a place is meant.
  static const int whenever = meaning("whenever"), speaking = meaning("speaking"), says = meaning("says"),
                   ownSound = meaning("own sound"), filling = meaning("filling"), about = meaning("about");
  static const std::vector<int> sounds = {meaning("noise"), meaning("breaths"), meaning("plosives"),
                                          meaning("ps"), meaning("pops")};
  // "I can hear a fridge behind Ann" tells whom it disturbs, and not when it's there.
  const bool isOnlyHeard = isAny(words_[begin], {"behind", "under", "around"}) && states();
  // Adds all the turns of one speaker. For a pronoun the name is empty, so it is looked up in the
  // words before this place, and then in the subject.
  const auto add = [&](int end, QString name) {
    // The words still have to be covered by a place, or they would be left over. Everything covers
    // them without limiting the treatment.
    if (isOnlyHeard && end <= end_) found.push_back({end, 0, {.target = {.kind = Target::Kind::Everything}}});
    if (isOnlyHeard) return;
    if (name.isEmpty()) name = grammar_.subjectIn(begin_, at).speaker;  // "Bob's fan is loud when he talks"
    if (name.isEmpty()) name = subject_.speaker;
    if (end <= end_) found.push_back({end, 0, {.target = turnsOf(name)}});
  };
  const int time = length(begin, whenever);
  // The caller has skipped something before this word, such as "only".
  const bool isOnly = begin > at;
  const bool isIntroduced =
      isAny(words_[begin], {"on", "in", "for", "from", "of", "behind", "under", "with", "around", "at"});
  // Where the speaker should stand: in "behind Ann" one word further, in "while Ann talks" behind
  // the whole time expression, and in "Ann's breaths" right here.
  const int who = begin + (time > 0 ? time : int(isIntroduced));
  // "They" doesn't tell one speaker from the others.
  if (who >= end_ || words_[who].kind != Word::Kind::Plain || isAny(words_[who], {"they", "them", "their"}))
    return;
  // "While nobody talks": the verb may come some words later. isGone makes doneThere turn the
  // request down.
  for (int verb = who; time > 0 && isAny(words_[who], {"nobody", "no"}) && verb < end_; ++verb)
    if (const int length = this->length(verb, speaking); length > 0 && verb + length <= end_)
      found.push_back({verb + length, 0, {.target = {.isGone = true}}});  // Nobody here can find that.
  static const int allOf = meaning("all of");
  Candidates speakers;
  // Once "what" or "all of" is found behind the preposition, the words have this one meaning, so
  // the search ends here, even without a match.
  if (const int told = who + (isIntroduced ? length(who, allOf) : 0); told > who && told < end_) {
    addKnownSpeakers(speakers, told);  // "in what he says"
    for (const Candidate& speaker : speakers)
      if (const int verb = length(speaker.end, says)) add(speaker.end + verb, speaker.slot.text);
    return;
  }
  addKnownSpeakers(speakers, who);
  // The pronoun and its verb are one word here, so it is added by hand. It has no name, and `add`
  // looks for one.
  if (isAny(words_[who], {"he's", "she's"})) speakers.push_back({who + 1, 0, {}});
  for (const Candidate& speaker : speakers) {
    const QString& name = speaker.slot.text;
    if (time > 0) {
      // Passes over "is" or "starts", so that "while Bob is talking" is found like "while Bob
      // talks".
      const int verb = skip(speaker.end, "is was are starts");
      // The longer match wins, so that no rest of the expression is left behind.
      const int length = std::max(this->length(verb, speaking), this->length(verb, says));
      const int topic = verb + length;
      const bool isAbout = length > 0 && topic < end_ &&
                           (this->length(topic, about) > 0 || isAny(words_[topic - 1], {"about", "of"}));
      // A topic or another deed picks certain passages. All the turns of the speaker would be too
      // much, so nothing is added for them below.
      if (isAbout || (length == 0 && doesSomethingThere(speaker.end)))  // "while Bob explains the secret"
        addWhatSomebodyDoes(found, who);
      if (length == 0 || isAbout) continue;
      // With a quotation behind the verb, the place is that text and not all that he says.
      const bool isQuoting = verb + length < end_ && words_[verb + length].kind == Word::Kind::Quoted;
      if (!isQuoting) add(verb + length, name);
      Candidates texts;  // "when Ann says “sponsor”"
      if (this->length(verb, says) > 0 && verb + length < end_) addTexts(texts, verb + length);
      for (Candidate& text : texts) {
        // Ties the text to the one who says it, so that the same words of somebody else stay as
        // they are.
        text.slot.target.speaker = name;
        text.slot.target.isThing = false;
        found.push_back(std::move(text));
      }
      continue;
    }
    const bool isOfUser = isAny(words_[who], {"me", "my", "mine"});  // "My breaths" are all that disturb me.
    const int sound = length(speaker.end, ownSound);
    // Looks past words like "always" for the sound that he makes. The step is at least 1, because
    // "keeps" and the like needn't be filling words, and the loop would stand still on them.
    int thing = speaker.end;
    while (thing < end_ &&
           (length(thing, filling) > 0 || isOneOf(words_[thing], "keeps always constantly takes makes")))
      thing += std::max(1, length(thing, filling));
    // "My noise" is left out: it is what disturbs the user, and doesn't tell whose turns are
    // meant.
    const bool isOfSound =
        !isOfUser && std::ranges::any_of(sounds, [&](int sound) { return length(thing, sound) > 0; });
    const bool isOfPart =  // "Bob's answer about patience" isn't all that he says.
        sound == 0 && speaker.slot.isPossessive &&
        std::ranges::any_of(passages(who), [&](const Candidate& part) {
          return part.end > speaker.end && (part.slot.target.isSentence || part.slot.target.isTurn);
        });
    // Such a part is narrower than his turns. addWheresOfParts looks for it among its own choices.
    if (isOfPart) continue;
    const bool isLast = speaker.end == end_ || words_[speaker.end].kind == Word::Kind::Break;
    const bool isObject =  // "fix hers", but not "the noises that are Bob's"
        isLast && speaker.slot.isPossessive && who > begin_ && !isAny(words_[who - 1], {"is", "are"});
    // A name alone is no place. One of these signs has to be there, or "Bob" in any sentence would
    // limit the treatment to him. The end includes "mic" or a similar word, if there is one.
    if (sound > 0 || isOnly || (isIntroduced && !isOfUser) || isOfSound || isObject)
      add(speaker.end + sound, name);
    // "Every breath Ann takes"
    if (speaker.end < end_ && isAny(words_[speaker.end], {"takes", "makes"})) add(speaker.end + 1, name);
  }
}
