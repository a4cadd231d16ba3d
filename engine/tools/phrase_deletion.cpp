/*
 * Turns a list of phrases into a plan of cuts and a tally for the reply. The search runs over the
 * whole edit first and gives its matches in order of place. The loop then drops those outside the
 * asked range or of another speaker, lets the filler guard hold back doubtful ones, and hands the
 * rest to addCut with a neighbouring pause where that is free. The cuts depend on ascending order,
 * because the end of the last one decides whether a pause can still be taken.
 */
#include "engine/tools/phrase_deletion.h"

#include <algorithm>
#include <unordered_map>

namespace engine {

namespace {

struct Phrase {
  QString text;
  std::vector<WordFacts> words;
  // Matches inside the asked range and of the asked speaker. It can exceed staged plus guardKept,
  // since a match for which addCut adds no draft is counted here alone.
  uint64_t found = 0;
  uint64_t staged = 0;
  uint64_t guardKept = 0;

  /// Its words also mean something: only what is set off is a filler.
  bool isOrdinarySpeech() const {
    return std::ranges::any_of(words, [](const WordFacts& word) { return word.hesitation == 0; });
  }
};

/// Finds phrases, the longer ones first, so that none takes words from a longer one.
class PhraseSearch {
 public:
  PhraseSearch(const HeardEdit& edit, std::vector<Phrase>& phrases, bool matchesDrawnOut)
      : words_(edit.words()), phrases_(phrases), matchesDrawnOut_(matchesDrawnOut) {
    // Phrases are matched against this list, so "you, know" is found as "you know" even if the
    // comma is an entry of its own.
    for (size_t i = 0; i < words_.size(); ++i)
      if (!words_[i].isPunctuation()) said_.push_back(uint32_t(i));
    isTaken_.resize(said_.size());
  }

  struct Match {
    Phrase* phrase = nullptr;
    size_t first = 0;  ///< of the heard words
    size_t end = 0;
  };
  std::vector<Match> matches() {
    std::vector<Match> matches;
    size_t longest = 0;
    for (const Phrase& phrase : phrases_) longest = std::max(longest, phrase.words.size());
    // Stops above zero, so a phrase without words is never looked up and front() is not called on
    // an empty list.
    for (size_t length = longest; length > 0; --length) {
      std::unordered_multimap<uint32_t, Phrase*> byFirstWord;
      for (Phrase& phrase : phrases_) {
        if (phrase.words.size() == length) byFirstWord.emplace(keyOf(phrase.words.front()), &phrase);
      }
      if (byFirstWord.empty()) continue;
      for (size_t at = 0; at + length <= said_.size(); ++at) {
        if (factsAt(at).word == 0) continue;
        const auto [first, end] = byFirstWord.equal_range(keyOf(factsAt(at)));
        // Phrases can share a first word, so each candidate is compared in full. The first that
        // fits gets the match; if a phrase is listed twice, a place still counts for one of them.
        const auto match =
            std::find_if(first, end, [&](const auto& entry) { return isAt(*entry.second, at); });
        if (match == end) continue;
        // Later starts, and the shorter phrases of later rounds, fail in isAt on these words.
        // Hence "you know what" keeps its "you know" from being matched again.
        std::fill_n(isTaken_.begin() + ptrdiff_t(at), length, true);
        // The end is one behind the last matched word, counted among all heard words: punctuation
        // between the words is inside, punctuation after them is not.
        matches.push_back({match->second, said_[at], said_[at + length - 1] + 1});
      }
    }
    // Matches were collected by length, but the caller needs them by place.
    std::ranges::sort(matches, {}, &Match::first);
    return matches;
  }

 private:
  const WordFacts& factsAt(size_t said) const { return words_[said_[said]].facts; }

  /// "umm" has the key of "um".
  uint32_t keyOf(const WordFacts& word) const {
    // Hesitations are keyed downwards from the top of the range, to stay apart from low word
    // numbers: hesitation 1 becomes 4294967294.
    return matchesDrawnOut_ && word.hesitation != 0 ? UINT32_MAX - word.hesitation : word.word;
  }

  // The caller makes sure that the whole phrase fits in behind `at`; there is no check of the
  // bounds here.
  bool isAt(const Phrase& phrase, size_t at) const {
    for (size_t i = 0; i < phrase.words.size(); ++i) {
      if (isTaken_[at + i] || keyOf(factsAt(at + i)) != keyOf(phrase.words[i])) return false;
    }
    return true;
  }

  const std::vector<HeardWord>& words_;
  std::vector<uint32_t> said_;  ///< Their places, without punctuation that stands alone.
  std::vector<Phrase>& phrases_;
  const bool matchesDrawnOut_;
  std::vector<bool> isTaken_;
};

/// "You know, Ann?" may ask what she knows: a "do" is easily missed.
bool opensQuestion(const std::vector<HeardWord>& words, size_t first) {
  if (!words[first].startsSentence) return false;
  // The word before the next sentence start ends this sentence. Without a next one, end() - 1 is
  // the last word of the edit.
  const auto next = std::find_if(words.begin() + ptrdiff_t(first) + 1, words.end(),
                                 [](const HeardWord& word) { return word.startsSentence; });
  return (next - 1)->facts.asks;
}

/// Nobody says it: hesitations are heard in music, too. One that runs into a word reaches out of it.
bool isHeardInMusic(const HeardEdit& edit, uint32_t first, uint32_t last) {
  // True when nothing of the units' places is left outside the wordless parts. A hesitation that
  // reaches out of them even a little is taken as spoken.
  return outside(placesOf(edit.list(), first, last + 1), edit.edit().parts->wordless).empty();
}

/// The words, and between two pauses also the shorter one: the longer one is pause enough.
Stretch withSparePause(const HeardEdit& edit, uint32_t first, uint32_t last, uint32_t lastCut) {
  const auto before = edit.pauseBefore(first);
  const auto behind = edit.pauseBehind(last);
  // A pause that begins before lastCut may already belong to the previous cut, and one with
  // pending units is left to that edit.
  const bool isBeforeFree = before && before->first >= lastCut && before->waitingUnits == 0;
  if (isBeforeFree && behind && behind->waitingUnits == 0) {
    // With 300 ms before and 500 ms behind, the 300 go with the words and the 500 stay. When both
    // are equal, the one before goes.
    if (before->frames <= behind->frames) return edit.between(before->first, last);
    return edit.between(first, behind->last);
  }
  return edit.between(first, last);
}

}  // namespace

ToolPlan deletePhrases(const HeardEdit& edit, const Json& arguments) {
  const bool isFillerSafe = optionalBool(arguments, "filler_safe").value_or(false);
  const bool isOnlyListed = optionalBool(arguments, "only_listed").value_or(false);
  const auto within = edit.resolve(arguments, "within");
  const auto name = optionalString(arguments, "speaker");
  const std::set<uint16_t> speakers = name ? edit.speakersCalled(*name) : std::set<uint16_t>();
  std::vector<Phrase> phrases;
  for (const Json& phrase : arguments["phrases"]) {
    const auto text = phrase.get<QString>();
    phrases.push_back({text, edit.wordsOf(text)});
  }

  ToolPlan plan;
  if (isFillerSafe) plan.groupName = QStringLiteral("delete_fillers");
  const std::vector<HeardWord>& words = edit.words();
  uint32_t lastCut = 0;  // Up to here everything is decided.
  // Drawn-out forms count as the same hesitation only for the filler search that isn't bound to
  // the listed forms.
  for (const auto& [phrase, first, end] :
       PhraseSearch(edit, phrases, isFillerSafe && !isOnlyListed).matches()) {
    const bool isInside =
        !within || (words[first].index >= within->first && words[end - 1].index <= within->last);
    if (!isInside || (name && !speakers.contains(words[first].speaker))) continue;
    ++phrase->found;
    // The word behind the match must be set off as well; the end of the transcript counts as that.
    const bool isSetOff = words[first].isSetOff && (end == words.size() || words[end].isSetOff);
    // Pure hesitations skip the tests for ordinary speech, but the one for music holds for both
    // kinds.
    if (isFillerSafe && ((phrase->isOrdinarySpeech() && (!isSetOff || opensQuestion(words, first))) ||
                         isHeardInMusic(edit, words[first].index, words[end - 1].index))) {
      ++phrase->guardKept;
      continue;
    }
    const size_t staged = plan.drafts.size();
    const Stretch stretch = withSparePause(edit, words[first].index, words[end - 1].index, lastCut);
    addCut(edit, stretch, plan);
    // Without a new draft nothing was cut, so neither the count nor lastCut may move on.
    if (plan.drafts.size() == staged) continue;
    ++phrase->staged;
    lastCut = stretch.last + 1;
  }

  Json list = Json::array();
  Phrase totals;
  for (const Phrase& phrase : phrases) {
    list.push_back({{"phrase", phrase.text},
                    {"found", phrase.found},
                    {"staged", phrase.staged},
                    {"guard_kept", phrase.guardKept}});
    totals.found += phrase.found;
    totals.staged += phrase.staged;
    totals.guardKept += phrase.guardKept;
  }
  plan.details["phrases"] = std::move(list);
  plan.details["totals"] = {
      {"found", totals.found}, {"staged", totals.staged}, {"guard_kept", totals.guardKept}};
  // The reason is chosen whether or not there are drafts. The last case means that phrases were
  // found, so "not in the transcript" would be wrong.
  if (isFillerSafe && !isOnlyListed) {
    plan.reasonForNothing = QStringLiteral("There are no filler words to remove.");
  } else if (totals.found == 0) {
    plan.reasonForNothing = QStringLiteral("None of these words are in the transcript.");
  } else {
    plan.reasonForNothing = QStringLiteral("These words are no fillers where they stand.");
  }
  plan.description = totals.staged == 1 ? QStringLiteral("Deleted 1 occurrence.")
                                        : QStringLiteral("Deleted %1 occurrences.").arg(totals.staged);
  return plan;
}

}  // namespace engine
