#include "backend/text/written_text.h"

#include <QHash>
#include <QSet>
#include <algorithm>
#include <limits>

#include "backend/text/spelling.h"
#include "backend/text/spoken_number.h"

namespace {

constexpr qint64 kSentencePause = 450, kBreath = 150;  // ms
constexpr qsizetype kLongSentence = 25;                // words, after which a breath ends an unsigned one

QSet<QString> setOf(const char* words) {
  const QStringList all = QString::fromLatin1(words).split(u' ');
  return {all.begin(), all.end()};
}

/// Written without a full stop, before a name.
bool isTitle(const QString& word) {
  static const QSet<QString> titles = setOf("mr mrs ms dr messrs st");
  return titles.contains(word.toLower());
}

/// Behind these a sentence goes on.
bool needsMore(const QString& word) {
  static const QSet<QString> open =
      setOf("a an the and or but of to by for into than with my our your if as from i uh um");
  return open.contains(word.toLower()) || isTitle(word);
}

/// They have a capital where a sentence begins, and are no name.
bool isLittle(const QString& word) {
  static const QSet<QString> little =
      setOf("in on at that this these those it its he she we you they his her their") +
      setOf("who what which when where why how because so then there here not no yes just now well also") +
      setOf("is are was were do does did don't have has had can could let's it's that's there's") +
      setOf("he's she's you're they're we're after before while until although though since") +
      setOf("once unless whether without would should might must let every each some any all only") +
      setOf("oh ah hey hi hello yeah okay sorry thanks please hmm huh wow");
  return little.contains(word) || (needsMore(word) && word != u"i" && !isTitle(word));
}

/// Whether a sentence that begins so is a question: "How are", "Do you".
bool asks(const QString& first, const QString& second) {
  static const QSet<QString> words = setOf("who what where when why how which"),
                             verbs =
                                 setOf("is are was were do does did have has can could will would should"),
                             people = setOf("i you he she it we they");
  return (words.contains(first) && verbs.contains(second)) ||
         (verbs.contains(first) && people.contains(second));
}

/// A word without its signs.
struct Piece {
  SpokenWord word;
  QChar sign;             ///< The one behind it: "," "." "?" "!" or none.
  bool isCut = false;     ///< The recogniser began anew with it.
  bool opens = false;     ///< It began a sentence with it, or anew: a capital says nothing.
  bool endsHere = false;  ///< A sentence ends with it.

  bool hasCapital() const { return word.text.front().isUpper(); }
  bool hesitates() const { return word.text == u"uh" || word.text == u"um"; }
  /// "But but then": somebody begins anew.
  bool repeats(const Piece& before) const {
    return before.sign.isNull() && word.text.toLower() == before.word.text.toLower();
  }
  bool hasEnd() const { return sign == u'.' || sign == u'?' || sign == u'!'; }
};

qsizetype capitalsOf(const QString& text) {
  return std::ranges::count_if(text, [](QChar letter) { return letter.isUpper(); });
}

QString capitalised(QString text) {
  if (text == text.toLower()) text.front() = text.front().toUpper();  // Not "iPhone".
  return text;
}

bool isSpoken(QChar letter) { return letter.isLetterOrNumber() || letter.isMark() || letter.isSurrogate(); }

/// One sign of those behind a word. Three dots are a pause, and quotation marks are heard by nobody.
QChar signOf(const QString& signs) {
  if (signs.contains(u'?')) return u'?';
  if (signs.contains(u'!')) return u'!';
  if (signs.contains(QLatin1String("..")) || signs.contains(u'…')) return {};
  if (signs.contains(u'.')) return u'.';
  return std::ranges::any_of(signs, [](QChar sign) { return QStringView(u",;:–—").contains(sign); })
             ? u','
             : QChar();
}

/// "U.S." is "US", and "Mr." is "Mr".
Piece bare(const SpokenWord& heard) {
  const QString& text = heard.text;
  qsizetype first = 0, end = text.size();
  while (end > 0 && !isSpoken(text[end - 1]) && text[end - 1] != u'%') end--;
  const auto isAmount = [&](qsizetype at) {
    return at + 1 < end && QStringView(u"-$£€").contains(text[at]) && text[at + 1].isDigit();
  };
  while (first < end && !isSpoken(text[first]) && !isAmount(first)) first++;
  Piece piece{heard, signOf(text.sliced(end))};
  if (first < end && end < text.size() && QStringView(u"'’").contains(text[end])) end++;  // "goin'"
  piece.word.text = text.sliced(first, end - first);
  const QStringList letters = piece.word.text.split(u'.');
  const bool isAbbreviation = std::ranges::all_of(
      letters, [](const QString& letter) { return letter.size() == 1 && letter.front().isLetter(); });
  if (isAbbreviation && (letters.size() > 1 || piece.sign == u'.'))
    piece.word.text.remove(u'.'), piece.sign = {};
  if (isTitle(piece.word.text)) piece.sign = {};
  static const QHash<QString, QString> usual = {{QStringLiteral("to-day"), QStringLiteral("today")},
                                                {QStringLiteral("to-night"), QStringLiteral("tonight")},
                                                {QStringLiteral("to-morrow"), QStringLiteral("tomorrow")},
                                                {QStringLiteral("ok"), QStringLiteral("okay")}};
  if (const auto found = usual.constFind(piece.word.text.toLower()); found != usual.cend())
    piece.word.text = piece.word.text.front().isUpper() ? capitalised(*found) : *found;
  return piece;
}

class Writer {
 public:
  Writer(const QList<SpokenWord>& heard, const std::vector<qsizetype>& cuts) {
    bool opens = true, isCut = false;
    for (qsizetype i = 0; i < heard.size(); i++) {
      isCut |= std::ranges::binary_search(cuts, i);
      Piece piece = bare(heard[i]);
      if (piece.word.text.isEmpty()) {  // A dash
        if (!pieces_.empty() && pieces_.back().sign.isNull()) pieces_.back().sign = piece.sign;
        continue;
      }
      piece.isCut = std::exchange(isCut, false);
      piece.opens = opens || piece.isCut;
      if (!pieces_.empty() && pieces_.back().opens && piece.repeats(pieces_.back())) piece.opens = true;
      opens = piece.hasEnd() || (piece.opens && piece.hesitates());
      if (piece.hasCapital() && !piece.opens && !isLittle(piece.word.text.toLower())) {
        QString& name = names_[piece.word.text.toLower()];
        name = std::max(name, piece.word.text, [](const QString& one, const QString& other) {
          return capitalsOf(one) < capitalsOf(other);  // "PBX" rather than "Pbx"
        });
      }
      pieces_.push_back(std::move(piece));
    }
    keepTurnsWhole();
  }

  QList<SpokenWord> written() {
    findSentences();
    joinNumbers();
    QList<SpokenWord> words;
    bool begins = true;
    for (const Piece& piece : pieces_) {
      SpokenWord word = piece.word;
      word.text = textOf(piece, begins);
      // A hesitation is no part of the sentence: it may go.
      begins = piece.endsHere || (begins && piece.hesitates());
      if (!piece.sign.isNull()) word.text += piece.sign;
      words += word;
    }
    return words;
  }

 private:
  /// Voices are told apart word by word: one or two words at the edge of a turn may belong to the other one's
  /// sentence.
  void keepTurnsWhole() {
    constexpr size_t kMostAstray = 2;
    for (size_t turn = 1; turn < pieces_.size(); turn++) {
      const int before = pieces_[turn - 1].word.speaker, next = pieces_[turn].word.speaker;
      if (before == next || pieces_[turn - 1].hasEnd()) continue;
      size_t first = turn - 1, last = turn;
      while (first > 0 && !pieces_[first - 1].hasEnd() && pieces_[first - 1].word.speaker == before) first--;
      while (last + 1 < pieces_.size() && !pieces_[last].hasEnd() && pieces_[last + 1].word.speaker == next)
        last++;
      const size_t said = turn - first, rest = last + 1 - turn;
      const bool begins = first == 0 || pieces_[first - 1].hasEnd();
      if (begins && said <= kMostAstray && said < rest)
        for (size_t i = first; i < turn; i++) pieces_[i].word.speaker = next;
      else if (pieces_[last].hasEnd() && rest <= kMostAstray && rest < said)
        for (size_t i = turn; i <= last; i++) pieces_[i].word.speaker = before;
    }
  }

  /// Where the recogniser writes no signs for long, pauses tell the sentences apart.
  void findSentences() {
    std::vector<qsizetype> unsignedFor(pieces_.size());  // words between the signs before and behind
    const bool knowsSigns =
        std::ranges::any_of(pieces_, [](const Piece& piece) { return !piece.sign.isNull(); });
    for (size_t first = 0, i = 0; i < pieces_.size(); i++)
      if (!pieces_[i].sign.isNull() || i + 1 == pieces_.size()) {
        const qsizetype count = knowsSigns ? qsizetype(i - first) : std::numeric_limits<qsizetype>::max();
        std::fill(unsignedFor.begin() + ptrdiff_t(first), unsignedFor.begin() + ptrdiff_t(i), count);
        first = i + 1;
      }
    for (size_t first = 0, i = 0; i < pieces_.size(); i++) {
      Piece& piece = pieces_[i];
      piece.endsHere = endsSentence(i, unsignedFor[i] > kLongSentence, qsizetype(i - first) >= kLongSentence);
      if (!piece.endsHere) {
        if (piece.hasEnd()) piece.sign = {};
        continue;
      }
      const auto textAt = [&](size_t place) {
        return place <= i ? pieces_[place].word.text.toLower() : QString();
      };
      if (!piece.hasEnd()) piece.sign = asks(textAt(first), textAt(first + 1)) ? u'?' : u'.';
      first = i + 1;
    }
  }

  bool endsSentence(size_t i, bool isUnsigned, bool isLong) const {
    const Piece& piece = pieces_[i];
    if (i + 1 == pieces_.size() || pieces_[i + 1].word.speaker != piece.word.speaker) return true;
    const Piece& next = pieces_[i + 1];
    const qint64 pause = next.word.start - piece.word.end;
    // What comes last before it begins anew gets a full stop, too.
    const bool isSure = piece.hasEnd() && !(next.isCut && piece.sign == u'.');
    if (!isSure && (needsMore(piece.word.text) || next.repeats(piece))) return false;
    if (piece.hasEnd()) return isSure || !next.word.text.front().isLower();
    const bool seemsToBegin = next.isCut ? next.hasCapital() && piece.sign.isNull()
                                         : next.hasCapital() && isLittle(next.word.text.toLower());
    if (seemsToBegin || !piece.sign.isNull()) return seemsToBegin && pause >= kBreath;
    return isUnsigned && pause >= (isLong ? kBreath : kSentencePause);
  }

  QString textOf(const Piece& piece, bool begins) const {
    const QString& text = piece.word.text;
    const QString small = text.toLower(), name = names_.value(small);
    const bool isKnown = Spelling::isWord(small);
    if (!isKnown && !name.isEmpty()) return name;
    if (begins || small == u"i" || Spelling::isName(small)) return capitalised(text);
    const bool isName = piece.opens ? !isKnown || !name.isEmpty() : !isLittle(small);
    return isName || capitalsOf(text) > 1 ? text : small;
  }

  /// The words from one on that may be one number: up to a sign. The first one may have a comma.
  QStringList phraseFrom(size_t first, bool mayHaveComma) const {
    QStringList phrase;
    for (size_t next = first; next < pieces_.size(); next++) {
      const Piece& piece = pieces_[next];
      phrase += piece.word.text;
      const bool goesOn = piece.sign.isNull() || (mayHaveComma && next == first && piece.sign == u',');
      if (!goesOn || piece.endsHere || phrase.size() == kLongestNumber ||
          pieces_[next + 1].word.speaker != piece.word.speaker)
        break;
    }
    return phrase;
  }

  /// "Until eighteen, ninety nine" is a year. "In fifteen, twenty minutes" and "of sixteen, seventeen" are
  /// two numbers.
  WrittenNumber numberFrom(size_t first) const {
    static const QSet<QString> beforeYears = setOf("in since until before after by from of year");
    if (first > 0 && beforeYears.contains(pieces_[first - 1].word.text.toLower())) {
      const WrittenNumber year = numberAt(phraseFrom(first, true));
      const int value = year.text.toInt(), century = value / 100, rest = value % 100;
      if (century >= 13 && century < 20 && (rest < century || rest > 2 * century)) return year;
    }
    return numberAt(phraseFrom(first, false));
  }

  void joinNumbers() {
    std::vector<Piece> joined;
    for (size_t i = 0; i < pieces_.size();) {
      const WrittenNumber number = numberFrom(i);
      const Piece& last = pieces_[i + size_t(number.words) - 1];
      Piece piece = pieces_[i];
      piece.word.text = number.text;
      piece.word.end = last.word.end;
      for (size_t part = i; part < i + size_t(number.words); part++)
        piece.word.confidence = std::min(piece.word.confidence, pieces_[part].word.confidence);
      piece.sign = last.sign;
      piece.endsHere = last.endsHere;
      joined.push_back(std::move(piece));
      i += size_t(number.words);
    }
    pieces_ = std::move(joined);
  }

  std::vector<Piece> pieces_;
  /// What has a capital in the midst of a sentence, by its text in lower case.
  QHash<QString, QString> names_;
};

}  // namespace

QList<SpokenWord> writtenText(const QList<SpokenWord>& heard, const std::vector<qsizetype>& cuts) {
  return Writer(heard, cuts).written();
}
