// What asks for nothing by itself, but tells what the rest of a request is about, or what shall stay.
#include "backend/assistant/language/requests.h"

namespace {

// Yields no steps, just what shall stay in `kept`. `meant` is asked first, so that "keep it" holds
// the thing "it" stands for and not the pronoun.
Read keep(const Fit& fit, const Context& context) {
  return Reading{.kept = context.meant(fit.thing("thing"))};
}

Read tell(const Fit& fit, const Context&) {
  Thing thing = fit.thing("thing");
  const QString why = fit.text("why");
  // The capital alone tells a name from a complaint: "Speaker 2 is Jonas" yields nothing here,
  // while "Speaker 2 is loud" goes on as a topic. Emptiness is tested first, since `why[0]` needs
  // a letter.
  if (thing.level == Level::Speaker && !why.isEmpty() && why[0].isUpper())
    return std::nullopt;  // "... is Jonas"
  // In "Bob says um" the ums become Bob's. A part is left as it is, for a `Target` has a speaker
  // of its own.
  if (fit.has("who") && thing.kind != Thing::Kind::Part) thing.speaker = fit.text("who");
  return Reading{.about = thing, .isTopic = true};
}

// An empty reading isn't the same as `std::nullopt`: the words are taken as understood, with
// nothing to do.
Read explain(const Fit&, const Context&) { return Reading{}; }

}  // namespace

std::vector<RequestRule> remarks() {
  return {
      {"keep {thing} [alone|in|there|untouched|where it is|as it is|as they are|as he is|as she is|as "
       "is]|keep {thing:edge} [alone|untouched|as it is]|(keeponly|onlyhear) {thing}|(don't|do not) "
       "(touch|change) {thing} [yet]|{thing} should (stay|keep)|{thing} (stays|stay)|not {thing:control}",
       keep, 1},
      {"[it|this] [{nth}] step is {why}|[fix|thereis] mistakes|(fix|replace) [it|transcript] [in] "
       "[mistakes]|[it] word|swap [order]|(do|accept) it|textonly|[replace] onlythat|[no] i (don't|do not) "
       "like it|(set|replace|rename) [speaker] name|keep others|others is approving|(fix|set|replace) "
       "speaker [there]|remove "
       "others [speakers|everyone]",
       explain, 3},
      {"(it's|that's|it is|it) [toomuch] approving",  // "Put it back, it's funny"
       [](const Fit&, const Context& context) {
         // Without earlier steps there is nothing to approve of, so the words yield nothing then.
         return context.isBegun && context.isFirst && !context.steps.isEmpty() ? Read(Reading{})
                                                                               : std::nullopt;
       },
       3},
  };
}

std::vector<RequestRule> topics() {
  return {
      {"(take|what about|how about) {thing}|(toomuch|lot) [of] {thing}|[why] thereis [toomuch|lot] [of] "
       "{thing} [{why}]|{thing}|(i [don't] like|i hate|hear) {thing}|[why] {thing} "
       "(is|did|isn't|aren't|shouldn't|doesn't|don't|bothers) [not] {why}|{who} (say|make) {thing} "
       "[once|often|every|{why}]|<[in|at] {thing:edge} (is|did|thereis) [toomuch] (pauses|silent) [{time}] "
       "[in]>",
       tell, 3},
  };
}
