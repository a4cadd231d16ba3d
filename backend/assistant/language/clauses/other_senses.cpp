#include "backend/assistant/language/clauses/other_senses.h"

#include "backend/assistant/language/words/small_words.h"

namespace {

/// One word of a clause, held against what stands around it.
class OtherSense {
 public:
  OtherSense(const Grammar& grammar, const Span& clause, int at)
      : grammar_(grammar), begin_(clause.begin), end_(clause.end), at_(at) {}

  /// "Apply yourself", "please mute yourself", but not "apply them yourself": nobody edits the assistant.
  bool isOfAssistant() const {
    return isBefore("yourself yourselves") &&
           (at_ == begin_ || isBehind("please just now and then to you can could will would"));
  }

  using Check = bool (OtherSense::*)() const;
  /// What a meaning has to be asked; null for most of them
  static Check checkOf(int meaning) {
    static const std::vector<Check> checks = [] {
      std::vector<Check> checks(size_t(Lexicon::instance().size()));
      for (const auto& [name, check] :
           std::initializer_list<std::pair<const char*, Check>>{{"switch", &OtherSense::isEpisode},
                                                                {"find", &OtherSense::isEpisode},
                                                                {"go", &OtherSense::isEpisode},
                                                                {"read", &OtherSense::isEpisode},
                                                                {"pause playback", &OtherSense::isOnePause},
                                                                {"silence", &OtherSense::isNoSilence},
                                                                {"halve", &OtherSense::isLength},
                                                                {"sparing part", &OtherSense::isDegree},
                                                                {"highlight", &OtherSense::isNoHighlight},
                                                                {"lines", &OtherSense::isOneLine},
                                                                {"on the left", &OtherSense::isLeftOut},
                                                                {"seating", &OtherSense::isLeftOut},
                                                                {"remove", &OtherSense::isNoRemoval},
                                                                {"move", &OtherSense::isDropped},
                                                                {"insert", &OtherSense::isDropped},
                                                                {"trim", &OtherSense::isNextScene},
                                                                {"shorten", &OtherSense::isNextScene},
                                                                {"reduce", &OtherSense::isNoReduction},
                                                                {"raise", &OtherSense::isNoRaise},
                                                                {"back on", &OtherSense::isBackUp},
                                                                {"apply", &OtherSense::isAdvice},
                                                                {"apply alone", &OtherSense::isAdvice},
                                                                {"loud", &OtherSense::isAloud},
                                                                {"silent start", &OtherSense::isInTotal},
                                                                {"colour", &OtherSense::isAir},
                                                                {"enhance", &OtherSense::isAir}})
        checks[size_t(::meaning(name))] = check;
      return checks;
    }();
    return checks[size_t(meaning)];
  }

 private:
  bool isAt(int at, SmallWords words) const {
    return at >= 0 && at < words_.size() && isOneOf(words_[at], words);
  }
  bool isBehind(SmallWords words) const { return at_ > begin_ && isAt(at_ - 1, words); }
  bool isBefore(SmallWords words) const { return at_ + 1 < end_ && isAt(at_ + 1, words); }
  bool endsWith(SmallWords ends) const {
    int last = end_ - 1;
    while (last > at_ && words_[last].kind == Word::Kind::Break) --last;
    return last > at_ && isOneOf(words_[last], ends);
  }

  /// "The show is too long", "they want a tight | show, so ..."
  bool isEpisode() const {
    const bool isLast = at_ + 1 == words_.size() || words_[at_ + 1].kind == Word::Kind::Break;
    return isAt(at_, "show") && at_ > (isLast ? 0 : begin_) && words_[at_ - 1].kind == Word::Kind::Plain &&
           !isAt(at_ - 1, "please just now then and to you can could me us also let's");
  }
  /// "Exactly the right pause", "good pause"
  bool isOnePause() const {
    return isAt(at_, "pause") &&
           (isAt(at_ - 1, "the a this that good nice great perfect lovely") || isAt(at_ - 2, "the a an"));
  }
  /// "Pause of 2 seconds" is one pause, and "..., and pause" is none.
  bool isNoSilence() const {
    return (at_ == begin_ && isAt(at_, "pause") && isBefore("of")) ||
           isPauseOrdered(words_, {begin_, end_}, at_);
  }
  /// "Half a second"
  bool isLength() const { return durationAt(words_, at_).has_value(); }
  /// "It's not that funny" spares nothing, "not that one" does.
  bool isDegree() const {
    return isAt(at_, "not") && at_ + 2 < end_ && isAt(at_ + 1, "that so very too as") &&
           !isAt(at_ + 2, "one sentence line bit part word");
  }
  /// "Teaser is now Promo", but not "make a teaser of it"; "clip the rest to 900 ms"
  bool isNoHighlight() const {
    const bool isVersion = grammar_.compositionLength(at_) > 0 &&
                           (at_ == begin_ || isAt(at_ - 1, "the my our this that version"));
    return isVersion || (isAt(at_, "clip") && isBefore("the it them those these everything"));
  }
  /// "Drop Bob a line"; "Ann's part after “winter”" is the next one, not all that she says from there on.
  bool isOneLine() const {
    return isBehind("a") || (isAt(at_, "part line bit") && isBefore("after before") && at_ > begin_ &&
                             words_[at_ - 1].key.endsWith(u"'s"));
  }
  /// "Have Ann left out"
  bool isLeftOut() const { return isAt(at_, "left") && isBefore("out in over behind off alone"); }
  /// "Let's cut to the ad" deletes nothing, "cut to the first minute" does.
  bool isNextScene() const {
    int to = at_ + 1;  // "Cut straight | to Bob"
    while (to < end_ && isAt(to, "straight right over back directly away down")) ++to;
    return isAt(at_, "cut trim shorten") && to + 1 < end_ && isAt(to, "to") &&
           words_[to + 1].kind != Word::Kind::Quoted &&
           !ordinalAt(words_, to + 1 + int(words_[to + 1].is("the"))) && !numberAt(words_, to + 1);
  }
  /// "Cut Bob short", "throw the ad in", "noise about a strike", "clear selection"
  bool isNoRemoval() const {
    return isNextScene() || isBehind("a an") || isDroppedIn() || (isAt(at_, "cut") && endsWith("short")) ||
           (isAt(at_, "throw toss chuck") && endsWith("in around")) || isTrial() ||
           (isAt(at_, "clear") && endsWith("selection"));
  }
  /// "Drop it in after the tip", "drop it at the end": that puts it there.
  bool isDroppedIn() const {
    if (!isAt(at_, "drop")) return false;
    if (isBefore("it them that this") && isAt(at_ + 2, "at in into right behind before after")) return true;
    for (int next = at_ + 1; next + 1 < end_; ++next)
      if (isAt(next, "in") && isAt(next + 1, "after before at between behind right")) return true;
    return false;
  }
  bool isDropped() const { return isAt(at_, "drop") && !isBefore("in") && !isDroppedIn(); }
  /// "Try things out", "figure this out"
  bool isTrial() const {
    constexpr SmallWords trying = "try trying tried test testing figure figuring find sort help speak freak";
    return isAt(at_, "out") && at_ > begin_ &&
           hasAny(words_.mid(std::max(begin_, at_ - 3), at_ - std::max(begin_, at_ - 3)), trying);
  }
  /// "Bob let me down"
  bool isNoReduction() const {
    return isNextScene() || (isAt(at_, "down") && at_ > begin_ + 1 && isAt(at_ - 2, "let lets"));
  }
  /// "Ann turned up", "catch me up", "bring up the export", "raise the bar"
  bool isNoRaise() const {
    return (at_ + 1 >= end_ && isAt(at_, "up") && isBehind("turned")) ||
           (at_ + 2 >= end_ && isAt(at_, "turned") && at_ > begin_) ||
           (at_ > begin_ + 1 && isAt(at_ - 2, "catch")) ||
           (isAt(begin_, "bring pull") && endsWith("export settings")) ||
           endsWith("bar stakes question issue eyebrow eyebrows money");
  }
  /// "How long does it run in total?", but not "the run-in"
  bool isInTotal() const {
    return isAt(at_, "run") && isBefore("in") && at_ + 2 < end_ && isAt(at_ + 2, "total all full");
  }
  /// "It made me laugh out loud"
  bool isAloud() const { return isAt(at_, "loud") && isBehind("out"); }
  /// "Back up Bob"
  bool isBackUp() const { return at_ == begin_ && isAt(at_, "back") && isBefore("up"); }
  /// "Keep it short", "keep at it", "apply for it"
  bool isAdvice() const {
    return (isAt(at_, "keep") && (endsWith("short simple real brief") || isBefore("at"))) ||
           (isAt(at_, "apply") && isBefore("myself ourselves for"));
  }
  /// "More air between the sentences" is a pause.
  bool isAir() const {
    const auto holds = [&](SmallWords words) { return hasAny(words_.mid(at_, end_ - at_), words); };
    return holds("air") && holds("between after before");
  }

  const Grammar& grammar_;
  const Words& words_ = grammar_.words();
  const int begin_;
  const int end_;
  const int at_;
};

}  // namespace

bool isMeantOtherwise(const Grammar& grammar, const Span& clause, int at, int meaning) {
  const OtherSense sense(grammar, clause, at);
  const OtherSense::Check check = OtherSense::checkOf(meaning);
  return sense.isOfAssistant() || (check != nullptr && (sense.*check)());
}

bool isPauseOrdered(const Words& words, const Span& clause, int at) {
  const auto isJoint = [&](int word) {
    return !clause.has(word) || words[word].kind == Word::Kind::Break || isOneOf(words[word], "and then");
  };
  return words[at].is("pause") && isJoint(at - 1) && isJoint(at + 1);
}
