// What asks for nothing by itself, but tells what the rest of a request is about, or what shall stay.
#include "backend/assistant/language/requests.h"

namespace {

Read keep(const Fit& fit, const Context& context) {
  const bool isSpeaker = fit.thing("thing") == Thing() && !fit.text("thing").isEmpty();
  if (isSpeaker)
    return Reading{
        .kept = Thing{.kind = Thing::Kind::Level, .speaker = fit.text("thing"), .level = Level::Speaker}};
  return Reading{.kept = context.meant(fit.thing("thing"))};
}

Read tell(const Fit& fit, const Context&) {
  const Thing thing = fit.thing("thing");
  if (thing.speaker.startsWith(QStringLiteral("Speaker "))) return std::nullopt;  // That tells his name.
  return Reading{.about = thing, .isTopic = true};
}

Read explain(const Fit&, const Context&) { return Reading{}; }

}  // namespace

std::vector<RequestRule> remarks() {
  return {
      {"keep {thing} [alone|in|there|untouched|where it is|as it is|as they are|as he is|as she is|as "
       "is]|(don't|do not) "
       "(touch|change) {thing}|{thing} should (stay|keep)|{thing} (stays|stay)|not {thing:who}",
       keep, 1},
      {"take {thing}|thereis [toomuch|lot] [of] {thing} [in it]|(toomuch|lot) [of] {thing}|(i don't like|i "
       "hate) {thing}|{thing} bothers {why:why}|{thing}|{thing} is [not] {why:why}|{thing} (isn't|aren't) "
       "{why:why}",
       tell, 3},
      {"[it|this] [{nth}] step is {why:why}|i (don't|do not) (need|want|like) (it|them|this)|we (don't|do "
       "not) (need|want) (it|them|this)|(because|since|as) {why}|[fix|thereis] mistakes",
       explain, 3},
  };
}
