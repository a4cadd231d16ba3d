/*
 * Answers a request to reverse some or all of what the last turn did, or to have back something
 * that it deleted. takenBack() turns the recorded changes into a plan of undo steps, or into a
 * refusal. takenBackInPart() has PartialUndo settle a fate for the steps of that turn, clause by
 * clause, and then puts the steps that stay behind the undo steps, so that they are done again.
 * wantsWhatWentBack() has WantedBack find the thing asked for and compares it with the words of
 * the last request. Both classes hold references, so the grammar and the last turn must outlive
 * them.
 */
#include "backend/assistant/language/conversation/taking_back.h"

#include "backend/assistant/language/step_objects.h"
#include "backend/assistant/language/words/small_words.h"

namespace {

/// Holds a request against the single things that the last turn did. Every word must be about them.
class PartialUndo {
 public:
  // The steps are copied in the order they were done, since ordinals such as "the second" count
  // them in that order. A step that itself takes something back is left out, so it is neither
  // counted nor done again.
  PartialUndo(const Grammar& grammar, const LastTurn& last) : grammar_(grammar), last_(last) {
    for (const Step& step : last.steps)
      if (!step.takesBack && changesRecording(step)) done_.append({step});
  }

  // The plan is built after all clauses are read, as a later one can change the fate of a step.
  // With the single changes A, B and C, "undo the second" finds B as the first undone one: A is
  // left alone, two changes are taken back, and C is done again.
  std::optional<Understanding> read() {
    constexpr int kLongest = 15;  // in words
    if (!last_.hasChanged || words_.size() > kLongest || !readClauses()) return std::nullopt;
    // A step that nobody named takes the fate in others_. One with undoneWords counts as undone
    // although its own fate is Kept, since it must be taken back before it can be done again with
    // fewer words.
    const auto isUndone = [&](const Done& one) {
      return (one.fate == Fate::Open ? others_ : one.fate) == Fate::Undone || !one.undoneWords.isEmpty();
    };
    const auto first = std::ranges::find_if(done_, isUndone);
    if (first == done_.end()) return std::nullopt;
    const qsizetype kept =
        areSingle() ? first - done_.begin() : 0;  // Nothing happens to what was done before.
    QList<Step> left;
    // From the first undone step on, whatever stays has to be done again in its old order. A step
    // that lost some of its words is done again for the rest of them.
    for (const Done& one : done_.sliced(kept)) {
      QStringList words = soughtBy(one.step);
      for (const QString& word : one.undoneWords) words.removeAll(word);
      if (!isUndone(one) || !one.undoneWords.isEmpty())
        left << (one.undoneWords.isEmpty() ? one.step : seeking(one.step, words));
    }
    // Nothing of the turn would stay, so this is no undo in part, unless something from an earlier
    // turn was named as kept.
    if (kept + left.size() == 0 && !keepsEarlier_) return std::nullopt;
    // 0 stands for the whole turn. It is used where nothing comes before the first undone step, or
    // where steps and changes don't match one to one.
    Understanding back = takenBack(last_, kept > 0 ? done_.size() - kept : 0);
    // A refusal is passed on as it is: where nothing can be taken back, nothing may be done again
    // either.
    if (Plan* const plan = std::get_if<Plan>(&back)) *plan = {plan->steps + left, last_.subject};
    return back;
  }

 private:
  enum class Fate { Open, Undone, Kept };
  struct Done {
    Step step;
    Fate fate = Fate::Open;
    QStringList undoneWords = {};  ///< "the uhs" of "the ums and uhs"
  };

  /// Whether each of them is a change of its own, so that the last ones can be taken back alone.
  bool areSingle() const {
    // Counts from the newest change back to the one that began the turn. If that differs from the
    // number of steps, a count of steps can't say how many changes to take back.
    const auto begun = std::ranges::find_if(last_.changes.crbegin(), last_.changes.crend(),
                                            [](const Change& change) { return !change.isOfSameTurn; });
    return begun != last_.changes.crend() && begun - last_.changes.crbegin() + 1 == done_.size();
  }

  // The loop runs one past the last word, so that the end of the request closes the last clause. A
  // failure in one clause fails the whole request.
  bool readClauses() {
    for (int begin = 0, end = 0; end <= words_.size(); ++end) {
      const bool isEnd = end == words_.size() || words_[end].kind == Word::Kind::Break ||
                         isOneOf(words_[end], "but and except");
      if (!isEnd) continue;
      if (!readClause({begin, end})) return false;
      begin = end + 1;
    }
    return true;
  }

  bool readClause(const Span& clause) {
    constexpr SmallWords small =
        "undo revert restore return back put bring get give take keep leave stay stays fine good great ok "
        "okay the a an it its it's as is like that that's this those these them was were just only please "
        "not no i you can could want wanted meant said too much of both two one ones thing things change "
        "changes edit edits again now out for everything all rest wrong should actually sorry wait first "
        "second last before better nicer how she he they old previous former hmm hm oh ah";
    // The fate is taken from the whole clause before a name in it is settled, because the telling
    // word may come last, as in "put the ums back".
    const Words words = words_.mid(clause.begin, clause.end - clause.begin);
    const bool isOnly = hasAny(words, "only just"), isKept = hasAny(words, "keep leave stay stays");
    if (isOnly && isKept) return false;  // "Keep only Bob"
    const bool isAsBefore =              // "Leave Ann as she was", "the pauses were better before"
        hasAny(words, "was were before") && hasAny(words, "as how like better nicer");
    // Where no case fits, the fate of the clause before carries on: in "undo the level and the
    // cut" both are undone. A "not" turns it round: "only Ann, not Bob" keeps Ann and then undoes
    // Bob.
    if (isKept && !isAsBefore)
      fate_ = Fate::Kept;
    else if (isAsBefore || hasAny(words, "undo back revert restore return"))
      fate_ = Fate::Undone;
    else if (hasAny(words, "not") || (isOfAll_ && clause.begin > 0))  // "Undo everything but the cut"
      fate_ = fate_ == Fate::Undone ? Fate::Kept : Fate::Undone;
    else if (isOnly)
      fate_ = Fate::Kept;
    isOnlyThese_ = isOnly && !isKept;
    // others_ outlasts its clause. "Only Ann" sets it to Undone for whatever isn't named, while
    // "undo everything but the cut" sets it to Undone first and then keeps the cut by name.
    if ((isOfAll_ = hasAny(words, "everything all rest")) || (isOnly && fate_ == Fate::Kept))
      others_ = isOfAll_ ? fate_ : Fate::Undone;
    // A name is skipped as a whole, a small word by itself. "In" passes just beside "back", as in
    // "put it back in", since elsewhere it could begin a place that this class knows nothing of.
    for (int at = clause.begin; at < clause.end;) {
      const int named = nameAt(at, clause.end);
      const bool isSmall = isOneOf(words_[at], small) || (words_[at].is("in") && hasAny(words, "back"));
      if (named < 0 || (named == 0 && !isSmall)) return false;
      at += std::max(1, named);
    }
    return true;
  }

  /// How many words name something that was done; -1 where they name something else.
  int nameAt(int at, int end) {
    const Word& word = words_[at];
    if (isOneOf(word, "everything all")) return 0;
    const bool isHesitation = at == 0 && end == 1 && words_.size() > 1;  // "Hmm, the old name was better"
    if (const Grammar::Fillers fillers = grammar_.fillersAt(at, end); fillers.length > 0 && !isHesitation)
      return settleWords(fillers.words) ? fillers.length : -1;
    // Gives the fate to all steps that match. Where none does, a thing to be kept may come from an
    // earlier turn, which is noted in keepsEarlier_. A thing to be undone can't, so -1 ends the
    // reading.
    const auto settled = [&](int length, const auto& isMeant) {
      bool isAny = false;
      for (Done& one : done_)
        if (isMeant(one.step)) {
          one.fate = fate_;
          isAny = true;
        }
      const bool isEarlier = !isAny && fate_ == Fate::Kept && !isOnlyThese_;  // but "only Ann's"
      keepsEarlier_ |= isEarlier;
      return (isAny && fate_ != Fate::Open) || isEarlier ? length : -1;
    };
    // A person's name that fits no step isn't tried as something else further down: settled()
    // decides here.
    for (const Grammar::Person& person : grammar_.personsIn(at, end))
      if (person.begin == at)
        return settled(person.end - at, [&](const Step& step) {
          return !speakerOf(step).isEmpty() && isSameSpeaker(speakerOf(step), person.name);
        });
    if (const int thing = grammar_.subjectIn(at, end).meaning; thing >= 0 && grammar_.length(at, thing) > 0)
      return settled(grammar_.length(at, thing), [&](const Step& step) { return thingOf(step) == thing; });
    if (isOneOf(word, "him her"))
      return settled(1, [](const Step& step) { return !speakerOf(step).isEmpty(); });
    if (isOneOf(word, "level levels volume loudness gain muted louder quieter"))
      return settled(1, [](const Step& step) {
        return step.level != Level::None || step.arguments.contains("gain_db");
      });
    if (isOneOf(word, "name names label labels"))
      return settled(1,
                     [](const Step& step) { return isTool(step, {"rename_speaker", "rename_composition"}); });
    // Deletions that have a thing of their own are found by that thing above. These words mean the
    // ones without.
    if (isOneOf(word, "cut cuts deletion deletions sentence sentences line lines word words"))
      return settled(1, [](const Step& step) {
        return std::string_view(step.tool).starts_with("delete_") && thingOf(step) < 0;
      });
    // In "the second sentence" the ordinal doesn't count changes. The 0 lets "second" pass as a
    // small word, and "sentence" is looked at next.
    const auto place = ordinalAt(words_, at);
    const int behind = place ? at + place->length : end;
    if (!place || (behind < end && !isOneOf(words_[behind], "one thing edit change only"))) return 0;
    // Ordinals begin at 1, and negative ones count from the end: of three steps, 2 gives index 1
    // and -1 gives index 2.
    const qsizetype index =
        place->value < 0 ? done_.size() + qsizetype(place->value) : qsizetype(place->value) - 1;
    if (index < 0 || index >= done_.size() || fate_ == Fate::Open) return -1;
    done_[index].fate = fate_;
    return place->length;
  }

  // One step can have sought several words. If it sought "um" and "uh", "undo the uhs" leaves "um"
  // in others, so the step stays Kept with "uh" in undoneWords. "Only the ums" leaves "uh" in
  // others, and that is what gets undone. A step whose words are all named takes the fate as a
  // whole.
  bool settleWords(const QStringList& named) {
    bool isAny = false;
    for (Done& one : done_) {
      const QStringList sought = soughtBy(one.step);
      QStringList others = sought;
      for (const QString& word : named) others.removeAll(word);
      if (others.size() == sought.size()) continue;
      isAny = true;
      const bool isOnlyThese = fate_ == Fate::Kept && others_ == Fate::Undone;
      one.fate = others.isEmpty() ? fate_ : Fate::Kept;
      if (!others.isEmpty() && fate_ == Fate::Undone) one.undoneWords += named;
      if (!others.isEmpty() && isOnlyThese) one.undoneWords = others;
    }
    return isAny && fate_ != Fate::Open;
  }

  const Grammar& grammar_;
  // Must stay behind grammar_, as members are initialized in the order of their declaration.
  const Words& words_ = grammar_.words();
  const LastTurn& last_;
  QList<Done> done_;
  Fate fate_ = Fate::Open;     ///< of what is named next
  Fate others_ = Fate::Open;   ///< of what nobody names
  bool isOnlyThese_ = false;   ///< Nothing else was wanted.
  bool isOfAll_ = false;       ///< The clause before spoke of everything.
  bool keepsEarlier_ = false;  ///< What was done before that turn stays.
};

/// Holds a request against what the last one deleted.
class WantedBack {
 public:
  WantedBack(const Grammar& grammar, const LastTurn& last) : grammar_(grammar), last_(last) {}

  /// "Restore | Bob's remark", "could we have | the man with the microphone | back?", "I need | that line |
  /// after all"
  std::optional<Span> thing() const {
    constexpr int kLongest = 9;  // in words
    constexpr SmallWords restoring = "restore recover reinstate retrieve undelete reinsert rescue",
                         bringing = "bring put get give want need have take let miss like keep leave";
    const int size = int(words_.size());
    const auto isEnd = [&](int at) { return at >= size || words_[at].kind == Word::Kind::Break; };
    // A verb that leads to nothing isn't the end: a later one in the request may still have its
    // thing behind it.
    for (int verb = 0; verb < size; ++verb) {
      if (!isOneOf(words_[verb], restoring) && !isOneOf(words_[verb], bringing)) continue;
      // The thing reaches up to "back", "after" or the next break, and may turn out empty, which
      // is ruled out below.
      const Span thing = {verb + 1, [&] {
                            int end = verb + 1;
                            while (!isEnd(end) && !words_[end].is("back") && !words_[end].is("after")) ++end;
                            return end;
                          }()};
      const bool isBack = !isEnd(thing.end) && words_[thing.end].is("back"),
                 isAfterAll =
                     thing.end + 1 < size && words_[thing.end].is("after") && words_[thing.end + 1].is("all");
      int next = thing.end + int(isBack) + (isAfterAll && !isEnd(thing.end) ? 2 : 0);
      while (!isEnd(next) && isOneOf(words_[next], "in there again please now thanks")) ++next;
      // "Restore" is enough by itself, but "get" or "leave" can mean much else and needs "back" or
      // "after all" behind the thing. Apart from a few closing words such as "please", nothing may
      // follow before the next break.
      const bool isRestored = isOneOf(words_[verb], restoring) && (isBack || isEnd(thing.end));
      if ((isRestored || isBack || isAfterAll) && isEnd(next) && !thing.isEmpty() &&
          thing.size() <= kLongest && namesOnly(thing))
        return thing;
    }
    return std::nullopt;
  }
  /// Whether the last request had some of these words, or they could be any.
  bool namesWhatWent(const Span& thing) const {
    constexpr SmallWords any =
        "it that them those these this him her the a my our his their one ones two three sentence sentences "
        "line lines word words text part passage remark comment answer question thing bit cut deletion edit "
        "about with of from in said says where he she they i we";
    const Words said = wordsOf(last_.request);
    // Stays true if the thing has nothing but words from the list above, as "that line" has.
    bool isNamed = true;
    for (int at = thing.begin; at < thing.end; ++at) {
      const QString key = withoutPossessive(words_[at].key);
      if (isOneOf(words_[at], any)) continue;
      // The text of one word can hold several, as a quotation does, so the key is also looked for
      // inside it. The spaces around both keep "art" from matching "part".
      if (std::ranges::any_of(said, [&](const Word& word) {
            return word.key == key || u' ' + plainText(word.text) + u' ' == u' ' + key + u' ' ||
                   (u' ' + plainText(word.text) + u' ').contains(u' ' + key + u' ');
          }))
        return true;
      // The search goes on, as a later word may still be one of the last request.
      isNamed = false;
    }
    return isNamed || (grammar_.roleAt(thing.begin) > 0 && isTool(last_.steps.last(), {"delete_speaker"}));
  }

 private:
  /// "The music" didn't go with the sentence, and "half of it" isn't all.
  bool namesOnly(const Span& thing) const {
    // last() needs the last turn to have at least one step.
    const int named = grammar_.subjectIn(thing.begin, thing.end).meaning;
    if (named >= 0 && named != thingOf(last_.steps.last())) return false;
    for (int at = thing.begin; at < thing.end; ++at)
      if (isOneOf(words_[at], "some half little only just not no but and or") ||
          (isOneOf(words_[at], "bit part") && at + 1 < thing.end && words_[at + 1].is("of")))
        return false;
    return true;
  }

  const Grammar& grammar_;
  const LastTurn& last_;
  const Words& words_ = grammar_.words();
};

}  // namespace

// Goes from the newest change to the oldest, as undo steps work in that order. With changes at 0
// it stops at the change that began the turn, otherwise after that many, even across turns.
Understanding takenBack(const LastTurn& last, qsizetype changes) {
  QList<Step> steps;
  qsizetype taken = 0;
  for (auto change = last.changes.crbegin(); change != last.changes.crend(); ++change) {
    // The steps gathered so far are dropped with the refusal, so a turn is never taken back
    // halfway because of this.
    if (change->isForGood)
      return Refusal{
          QStringLiteral("I can't take that back, so I changed nothing. Tell me what it should be. To "
                         "undo what was done before, ask once more."),
          {}};
    steps += change->before;
    // One change can consist of several edits, and each needs an undo of its own.
    for (int edit = 0; edit < change->edits; ++edit) steps << Step{.tool = "undo", .takesBack = true};
    if (++taken == changes || (changes == 0 && !change->isOfSameTurn)) break;
  }
  // What was done by hand
  for (; taken < std::max<qsizetype>(1, changes); ++taken) steps << Step{.tool = "undo", .takesBack = true};
  return Plan{steps, {}};
}

std::optional<Understanding> takenBackInPart(const Grammar& grammar, const LastTurn& last) {
  return PartialUndo(grammar, last).read();
}

std::optional<bool> wantsWhatWentBack(const Grammar& grammar, const LastTurn& last) {
  const WantedBack wanted(grammar, last);
  const auto thing = wanted.thing();
  return thing ? std::optional(wanted.namesWhatWent(*thing)) : std::nullopt;
}
