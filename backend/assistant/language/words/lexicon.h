#pragma once

#include <QByteArray>
#include <QHash>
#include <QSet>
#include <cstring>
#include <vector>

#include "backend/assistant/language/words/words.h"

/// Words and phrases that mean the same, under one name: "remove" is also "cut out" and "get rid of". A new
/// wording of a known request is mostly a new phrase here.
class Lexicon {
 public:
  static const Lexicon& instance();

  struct Found {
    int meaning;
    int length;  ///< in words
  };
  /// All meanings of the phrases that begin at each word.
  std::vector<std::vector<Found>> meaningsIn(const Words& words) const;

  /// Whether some phrase has this very word.
  bool has(const QString& word) const { return vocabulary_.contains(word); }
  /// How many phrases have it.
  int uses(const QString& word) const { return vocabulary_.value(word); }
  const QHash<QString, int>& vocabulary() const { return vocabulary_; }

  /// What is said where a word tells what is talked about: "sponsored" in an "ad". Mostly nothing is known.
  QStringList saidOf(const QString& word) const { return said_.value(word); }

  /// Words for the same: "loaf" for "bread". Mostly none is known.
  QStringList alike(const QString& word) const { return alike_.value(word); }

  /// The number of a name. Throws std::logic_error for one that isn't there.
  int meaning(const QByteArray& name) const;
  int size() const { return int(names_.size()); }
  const QByteArray& name(int meaning) const { return names_[size_t(meaning)]; }

 private:
  Lexicon();

  struct Phrase {
    std::vector<QString> words;
    int meaning;
  };
  std::vector<std::vector<Found>> meaningsOf(const QStringList& keys) const;
  /// "Clean that up": where the second word of a verb like "clean up" stands, when its object is between. 0
  /// for nowhere.
  int particleOf(const std::vector<QString>& verb, const QStringList& keys, int at) const;

  /// The known word that this is a form of: "capping"
  QString baseOf(const QString& word) const;

  std::vector<QByteArray> names_;
  QHash<QByteArray, int> numbers_;               ///< of the names
  QHash<QString, std::vector<Phrase>> phrases_;  ///< By their first two words, or the only one.
  QHash<QString, std::vector<Phrase>> pairs_;    ///< Those of two words, by the first.
  QSet<QString> openings_;                       ///< Words with which some phrase begins
  QHash<QString, int> vocabulary_;               ///< How many phrases have each word.
  QHash<QString, QStringList> said_;
  QHash<QString, QStringList> alike_;
};

inline int meaning(const char* name) {
  return Lexicon::instance().meaning(QByteArray::fromRawData(name, qsizetype(std::strlen(name))));
}
std::vector<int> meanings(std::initializer_list<const char*> names);
/// Meanings of one kind, to ask whether another is of it
class MeaningSet {
 public:
  MeaningSet(const std::vector<int>& meanings);
  bool has(int meaning) const { return meaning >= 0 && has_[size_t(meaning)]; }
  bool hasAny(const std::vector<Lexicon::Found>& phrases) const {
    return std::ranges::any_of(phrases, [&](const Lexicon::Found& one) { return has(one.meaning); });
  }

 private:
  std::vector<bool> has_;
};
inline QString nameOf(int meaning) { return QString::fromLatin1(Lexicon::instance().name(meaning)); }
