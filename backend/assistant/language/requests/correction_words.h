#pragma once

#include "backend/assistant/language/grammar/grammar.h"
#include "backend/assistant/language/words/written_forms.h"

/// What the words of a request do where somebody corrects something, before anybody knows what is wrong and
/// what is right.
class CorrectionWords {
 public:
  /// Both must outlive it.
  CorrectionWords(const Grammar& grammar, const KnownRecording& recording);

  /// What a word does where somebody corrects something. Words in a row that do any of it are one verb:
  /// "should have been", "can you make him say", "not from".
  enum Trait : unsigned {
    Negates = 1,
    Is = 2,
    Says = 4,
    Writes = 8,       ///< tells what stands in the text
    Puts = 16,        ///< asks for a text
    IsDue = 32,       ///< "should", "must"
    Lets = 64,        ///< "make him ...", "can he ..."
    Person = 128,     ///< "he", "it"
    Names = 256,      ///< "name", "label"
    Leads = 512,      ///< "from", "in"
    Slight = 1024,    ///< "actually"
    IsFamily = 2048,  ///< "surname"
  };
  /// Without one of these it is no verb.
  static constexpr unsigned kVerbs = Negates | Is | Says | Writes | Puts | IsDue;
  struct Verb {
    int end = 0;
    unsigned traits = 0;
    Span who = {};         ///< the speaker who does it
    bool isHeard = false;  ///< Somebody shall say it.
  };
  /// What is said about the correction, and not in it
  enum class Manner { None, Asked, Heard, Written, First, Last, Everywhere, Spelled };
  /// What begins with a word
  struct Place {
    unsigned traits = 0;
    Span speaker = {};
    std::optional<Verb> verb = {};
    Manner manner = Manner::None;
    int length = 0;  ///< of that
    std::optional<Spelling> spelling = {};
  };

  const Place& operator[](int at) const { return places_[size_t(at)]; }
  /// Without this nobody corrects anything.
  bool mayCorrect() const { return mayCorrect_; }
  /// How many words here only ask for what was told: "can you fix that in the text", "put her name there"
  int askingAt(int at) const { return (*this)[at].manner == Manner::Asked ? (*this)[at].length : 0; }
  /// The speaker whom these words name, and nothing else
  QString speakerIn(Span text) const;
  QString textOf(Span text) const;
  /// A "typo in" it, "the spelling of" it
  static bool isMistake(const Word& word);
  /// What a text may be called: "the year is wrong", "fix the spelling"
  static bool isKindOfText(const Word& word);
  /// Whether it belongs to what people say around a text or a name that they put right. Any other word may be
  /// one itself.
  static bool isAround(const Word& word);

 private:
  unsigned traitsOf(int at) const;
  Span speakerAt(int at) const;
  std::optional<Verb> findVerb(int at) const;
  /// Whether what this text should be comes behind it
  bool isRighted(int text) const;
  int findAsking(int at) const;
  void findManner(int at);

  const Grammar& grammar_;
  const Words& words_;
  const QStringList& speakers_;
  std::vector<Place> places_;
  bool mayCorrect_ = false;
};
