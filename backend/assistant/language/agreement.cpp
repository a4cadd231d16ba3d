/*
 * Holds a finished plan against the words of the request: whether it goes up or down as was said,
 * and whether the things that were named are touched by its steps. One table ties nouns to things;
 * `thingIn` takes the first row that fits, while `isAsSaid` goes through the rows and adds the
 * steps of the changes that are taken back.
 */
#include "backend/assistant/language/agreement.h"

namespace {

// The order matters to `thingIn`: with "the pause in the music", the row of the pauses comes first
// and wins.
const struct {
  Thing thing;
  std::string_view names;
  bool isTakenBack = false;  ///< It is only one where something is taken back.
} kThings[] = {
    {Thing::Pauses, "pause pauses gap gaps silence silences"},
    {Thing::Names, "name names renaming rename"},
    {Thing::Noise, "noise hum hiss"},
    {Thing::Music, "music song jingle"},
    {Thing::Moves, "move"},
    {Thing::Breaths, "breath breaths breathing"},
    {Thing::Unheard, "cough coughs coughing sneeze sneezes click clicks bang"},
    {Thing::Levels, "volume gain loudness level levels louder quieter", true},
    {Thing::Speed, "speed tempo pace faster slower", true},
    {Thing::Texts, "replacement replacing swap correction wording spelling", true},
    {Thing::Fillers, "um ums uh uhs filler fillers hesitations", true},
    {Thing::Cuts, "cut cuts deletion deleting removal sentence sentences line answer question", true}};

/// "Silence Bob" names no silence.
bool isNamed(const Said& said, std::string_view names) {
  // The first word decides alone: if it is one of the names, a second one further on doesn't count
  // either.
  return said.names(names) && !isAny(said.words()[0], names);
}

/// Whether some of it is about that, by what it does or takes back
bool isAbout(const Change& change, Thing thing) {
  // A step with `of` takes something back and counts as what it takes back, not as its own tool.
  return std::ranges::any_of(
      change, [&](const Step& step) { return thingOf(step.of.empty() ? step.tool : step.of) == thing; });
}

/// Above 0 where there is more of something then
int wayOf(const Step& step) {
  if (step.is("shorten_pauses") || step.is("delete_silences")) return -1;
  // A speed of 1.25 gives 0.25, so up; 0.8 gives -0.2, so down. With a factor of 1 and a change of
  // -3 it is -3, so down. Without a speed it is 0, which goes neither way.
  const double change = step.is("change_speed") ? step.arguments.value("speed", 1.0) - 1
                        : step.factor == 0      ? step.level == Level::Speed ? step.change - 1 : step.towards
                                                : step.factor - 1 + step.change;
  return (change > 0) - (change < 0);
}

}  // namespace

Thing thingIn(const Said& said) {
  const auto* const named =
      std::ranges::find_if(kThings, [&](const auto& one) { return isNamed(said, one.names); });
  return named != std::end(kThings) && said.has(named->names) ? named->thing : Thing::Other;
}

bool isOtherWay(const Plan& plan, const Said& said) {
  const int way = said.names("too") && said.way() == 0  // "Bob is too quiet"
                      ? int(said.names("quiet")) - int(said.names("loud"))
                      : said.way();
  // Opposite signs give a product below 0. "Too quiet" is 1, so a step of -1 is the wrong way; a 0
  // on either side never is.
  return std::ranges::any_of(plan.steps, [=](const Step& step) { return way * wayOf(step) < 0; });
}

bool isAsSaid(const Plan& plan, const Said& said, const Context& context) {
  Change changes = plan.steps;
  changes.removeIf([](const Step& step) { return leavesRecording(step.tool); });
  // A plan that neither changes the recording nor takes anything back has nothing to compare.
  if (changes.isEmpty() && plan.takenBack == 0) return true;
  const QList<Change>& last = context.recording.last.changes;
  const auto part = Said(said).amount({Amount::Unit::None, Amount::Unit::Decibels});  // "Give him 2 back"
  // If two of three changes are taken back, "undo everything" isn't met.
  const bool isPart = part && part->number > 1 && said.words().value(part->end).is("back"),
             isAll = plan.takenBack != last.size() && said.names("all everything whole");
  // Wishes for all, for a part or for "again" only speak against a plan without steps, which does
  // nothing but take back.
  if (isOtherWay(plan, said) || (isAny(said.words()[0], "find list select") && !said.hasJoint()) ||
      (plan.steps.isEmpty() ? isAll || isPart || said.names("again")
                            : isAbout(changes, Thing::Pauses) && said.names("short")))
    return false;
  // The latest changes are the ones taken back. The smaller number keeps `last` within the list
  // when the plan takes back more than there is.
  for (const Change& change : last.last(std::min<qsizetype>(plan.takenBack, last.size()))) changes << change;
  // Each thing that is named needs a step: "remove the music and the breaths" fails if only the
  // music is touched.
  return std::ranges::all_of(kThings, [&](const auto& one) {
    return one.isTakenBack || !isNamed(said, one.names) || isAbout(changes, one.thing);
  });
}
