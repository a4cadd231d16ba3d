#pragma once

#include "backend/assistant/language/clauses/moods.h"
#include "backend/assistant/language/conversation/conversation.h"

/// What is said behind another request, and how it goes on from there. Everything that reads a follow-up asks
/// here what its words are: more, something else instead, a remark, or nothing of their own.
class FollowUp {
 public:
  /// All must outlive it.
  FollowUp(const QString& request, const Grammar& grammar, const LastTurn& last,
           const KnownRecording& recording)
      : request_(request), grammar_(grammar), last_(last), recording_(recording) {}

  /// "And ...", "... too", but not "too loud"
  bool joins() const;
  bool corrects() const;
  /// "No, ...", "scratch that, ..."
  bool changesMind() const;
  /// Behind "great, " and "ok cool"
  int begun() const;
  bool has(SmallWords keys) const;
  QString textOf(const Span& part) const;
  bool means(int at, const std::vector<int>& any) const;
  std::vector<Grammar::Person> speakers() const;
  /// Whether nothing is said but these words, what stands in the parts, and what says nothing.
  bool isOnly(SmallWords words, const QList<Span>& parts = {}, SmallWords more = "") const;
  int firstOther(SmallWords words, const QList<Span>& parts, int at, SmallWords more = "") const;
  /// The longest phrase that begins there and says nothing of its own; 0 for none.
  int idle(int at) const;
  /// "And the same for ... as well", "no, I only wanted ..."
  bool isFrame(int at) const;
  bool isQuestion() const;
  /// "It sounds dead now" neither asks for something nor limits what is asked for.
  bool isRemark(Span clause) const;
  /// What stands between marks, and "it should stay in | that's the whole point"
  QList<Span> clausesTo(int last) const;
  /// "Too much", "wrong one"
  bool isReaction(const Span& clause) const;
  /// "..., my listeners sit in cars", "..., otherwise he drowns them out": it only tells why.
  bool isBeside(Span clause) const;
  /// Edits wait for a decision, and nothing else was spoken of.
  bool areOnlyEditsMeant() const {
    return recording_.waitingEdits > 0 && last_.steps.isEmpty() && !recording_.hasSelection;
  }
  /// "It", where nothing is selected
  bool meansSelection(const Step& step) const;
  std::optional<Plan> planOf(const QString& request) const;
  /// `isInstead`: what was done is taken back first.
  Understanding doing(const QList<Step>& steps, bool isInstead = false) const;

 protected:
  const QString& request_;
  const Grammar& grammar_;
  const Moods moods_{grammar_};
  const Words& words_ = grammar_.words();
  const LastTurn& last_;
  const KnownRecording& recording_;
};

/// "Even louder" speaks of nobody called "even", and "go a bit higher" of no version.
bool isOfStranger(const Step& step, const KnownRecording& recording);
/// Words that are looked for as they stand, though nobody put them in quotation marks
bool isFreeText(const Target& target);
/// Whether all that it wants done is named, and known to be there.
bool isClear(const Understanding& understanding, const KnownRecording& recording);
