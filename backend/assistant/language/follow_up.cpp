/*
 * Turns a short remark behind an earlier request into a full request in words, such as "the same
 * for Ann" after "mute Bob" into "mute Ann". FollowUp splits both texts into words, and read()
 * tries its readers in a fixed order until one gives a result. Most of them allow just a list of
 * small words besides the part they look for, and then swap that part into the earlier text. If
 * the earlier request left edits in the history, a correction undoes them first; level changes
 * aren't there and are countered by the opposite request. asksWhatWasDone() stands apart and needs
 * just the request.
 */
#include "backend/assistant/language/follow_up.h"

#include <QSet>
#include <algorithm>
#include <cmath>

#include "backend/assistant/language/words.h"

namespace {

/// Some words of a request, and what they say.
struct Part {
  // An index into a list of words, not into the text. The end is exclusive, so two equal numbers
  // make an empty part.
  int begin = 0;
  int end = 0;
  // What the words come to: an amount, an ordinal, or a speaker as speakersIn() numbers them.
  double value = 0;
};

// Splits at single spaces. Where a list spans several literals they are joined as they are, so
// each needs a space at the seam, or two words melt into one.
QSet<QString> wordSet(const char* words) {
  const QStringList list = QString::fromLatin1(words).split(u' ');
  return {list.begin(), list.end()};
}

// Holds one request and the one before for a single reading. It changes nothing, and its results
// are new strings.
class FollowUp {
 public:
  FollowUp(const QString& request, const LastRequest& last, const QStringList& speakers)
      : request_(request),
        words_(wordsOf(request)),
        last_(last),
        before_(wordsOf(last.text)),
        speakers_(speakers) {}

  // The first reader with a result wins, so the order is part of the meaning: a named speaker or
  // place is heard before a bare amount, and undoing comes last, when nothing more exact was
  // found.
  std::optional<QString> read() const {
    // Later readers look at the first word of either text without checking, so both must have one.
    if (words_.isEmpty() || before_.isEmpty()) return std::nullopt;
    if (const auto request = withOtherSpeaker()) return request;
    if (const auto request = withAllOthers()) return request;
    if (const auto request = withOtherPlace()) return request;
    if (const auto request = withOtherAmount()) return request;
    if (const auto request = withOtherMeasure()) return request;
    if (const auto request = withOtherEnd()) return request;
    if (const auto request = withMore()) return request;
    const bool isUnwanted = wantsBack() || likedItBefore();
    // Wanting it back makes sense only if the last request changed something.
    if (isUnwanted && (last_.edits > 0 || last_.settings > 0)) return takenBack();
    return std::nullopt;
  }

  // Takes a level change back by asking for its reverse: "make Bob louder" gives "make Bob
  // quieter". It needs exactly one changed setting and no edits, as a single reversed request
  // couldn't make up for more.
  std::optional<QString> levelTakenBack() const {
    // "Turn Bob up to 0 dB" doesn't tell where he was.
    static const QSet<QString> absolute = wordSet("to at set full max maximum way");
    const bool isStep =
        std::ranges::none_of(before_, [&](const Word& word) { return absolute.contains(word.key); });
    if (last_.edits > 0 || last_.settings != 1 || !isStep || !isOfLevel()) return std::nullopt;
    const QString request = opposite(last_.text);
    // An unchanged text means that no word could be turned round. Sending it would make the change
    // a second time.
    return request == last_.text ? std::nullopt : std::optional(request);
  }

 private:
  static QString textAt(const QString& text, const Words& words, const Part& part) {
    // The text must be the one the words were split from, since they carry its character
    // positions. The part must not be empty, because its last word is read at end - 1.
    const qsizetype begin = words[part.begin].begin;
    return text.mid(begin, words[part.end - 1].end - begin);
  }
  // Swaps words in the last request and keeps the rest as typed: with the part of "Bob", "make Bob
  // louder" becomes "make Ann louder". The positions are those of the old text, so the result has
  // to be split again before another swap.
  QString replaced(const Part& part, const QString& text) const {
    const qsizetype begin = before_[part.begin].begin, end = before_[part.end - 1].end;
    return last_.text.left(begin) + text + last_.text.mid(end);
  }
  /// "Bob's", in the request before
  bool isPossessive(const Part& speaker) const {
    // Looks at the text as typed, with the straight and the curly apostrophe.
    const QString name = textAt(last_.text, before_, speaker);
    return name.endsWith(u"'s") || name.endsWith(u"’s");
  }
  QString takenBack() const {
    // Three edits give "undo the last 3 edits", as one request may have made several. One edit, or
    // settings alone, gives a plain "undo".
    return last_.edits > 1 ? QStringLiteral("undo the last %1 edits").arg(last_.edits)
                           : QStringLiteral("undo");
  }
  /// What isn't in the history is only set anew.
  QString instead(const QString& request) const {
    return last_.edits == 0 ? request : takenBack() + QStringLiteral(", then ") + request;
  }

  /// Levels aren't in the history: who wants one back asks for the opposite.
  bool isOfLevel() const {
    static const QSet<QString> levels =
        wordSet("louder quieter softer up down raise lower boost increase reduce");
    // Words like "up" and "down" also occur in requests that cut something, so a request that left
    // edits never counts as one about levels.
    return last_.edits == 0 &&
           std::ranges::any_of(before_, [&](const Word& word) { return levels.contains(word.key); });
  }
  /// The last request, the other way round, by this many dB
  QString opposite(const QString& request) const {
    // The order matters for "lower", which stands in two pairs: the earlier one decides, so it
    // turns into "raise" and not "boost".
    static const QList<std::pair<const char*, const char*>> pairs = {{"louder", "quieter"},
                                                                     {"raise", "lower"},
                                                                     {"up", "down"},
                                                                     {"boost", "lower"},
                                                                     {"increase", "reduce"}};
    QString text = request;
    for (const Word& word : wordsOf(request))
      for (const auto& [one, other] : pairs) {
        // "Softer" is in no pair of its own. It is caught in the first round, where it turns into
        // "louder".
        const char* const turned = word.is(one) ? other : word.is(other) || word.is("softer") ? one : nullptr;
        // Only the first word that can be turned is swapped, because its positions no longer fit
        // after that. A word already written like its counterpart is passed over.
        if (turned != nullptr && word.text.compare(QLatin1String(turned), Qt::CaseInsensitive) != 0)
          return text.left(word.begin) + QLatin1String(turned) + text.mid(word.end);
      }
    return text;
  }

  bool has(const QSet<QString>& keys) const {
    return std::ranges::any_of(words_, [&](const Word& word) { return keys.contains(word.key); });
  }
  /// Whether nothing else is said than these words, and what stands in the parts.
  bool isOnly(const QSet<QString>& keys, const QList<Part>& parts) const {
    // Commas and other breaks are always allowed. One unknown word is enough to fail, which keeps
    // a new request from being taken for a remark on the last one.
    for (int at = 0; at < words_.size(); ++at) {
      const bool isInPart =
          std::ranges::any_of(parts, [&](const Part& part) { return at >= part.begin && at < part.end; });
      if (!isInPart && words_[at].kind != Word::Kind::Break && !keys.contains(words_[at].key)) return false;
    }
    return true;
  }

  // Finds speakers by number or by name and gives each a value that can be compared across texts.
  // Numbers are negative and names positive, so "Speaker 2" (-2) is never taken for the second
  // name in the list (2).
  QList<Part> speakersIn(const Words& words) const {
    QList<Part> found;
    for (int at = 0; at < words.size(); ++at) {
      const auto number = words[at].is("speaker") ? numberAt(words, at + 1) : std::nullopt;
      if (number) {
        // The part covers the word "speaker" and its number, so that both are replaced together.
        found.append({at, at + 1 + number->length, -number->value});
        continue;
      }
      for (int speaker = 0; speaker < speakers_.size(); ++speaker) {
        // Any word of a name will do, so "Ann Miller" is found by "Ann" as well as by "Miller",
        // and each of these words gives a part of its own.
        const QStringList names = plainText(speakers_[speaker]).split(u' ');
        QString key = words[at].key;
        for (const char* ending : {"'s", "'"})
          if (key.endsWith(QLatin1String(ending))) key.chop(qsizetype(qstrlen(ending)));
        // Unnamed speakers are left to the branch above: "Speaker 1" split into words would
        // otherwise match any "speaker". If two share a name, the first in the list is taken.
        if (names.first() != u"speaker" && names.contains(key)) {
          found.append({at, at + 1, double(speaker + 1)});
          break;
        }
      }
    }
    return found;
  }

  /// "The same for Ann", "no, I meant Ann", "not Bob, Ann"
  std::optional<QString> withOtherSpeaker() const {
    // Both lists are allowed, but they lead to different results. A word that corrects means the
    // first speaker was wrong and that change has to go; the joining ones leave it in place.
    static const QSet<QString>
        joining = wordSet(
            "the same thing for with to and please also too as well now do that this it what about how goes "
            "applies thanks can you then next again could would ok okay yes"),
        correcting = wordSet(
            "no not i meant mean we sorry oops wait actually instead wrong one person "
            "speaker rather but thought was nope should have been is");
    const QList<Part> named = speakersIn(words_), before = speakersIn(before_);
    // With two speakers in the last request it would be open which one to replace.
    if (before.size() != 1 || named.isEmpty() || !isOnly(joining + correcting, named)) return std::nullopt;
    // In "not Bob, Ann" the speaker from before is skipped, and the first other one is meant.
    const auto other =
        std::ranges::find_if(named, [&](const Part& part) { return part.value != before[0].value; });
    // A name alone says neither "also" nor "instead", so it is left unread.
    if (other == named.end() || words_.size() == 1) return std::nullopt;
    QString name = textAt(request_, words_, *other);
    // "Cut Bob's last sentence" and "the same for Ann" have to give "Ann's".
    if (isPossessive(before[0]) && !name.contains(u"'s") && !name.contains(u"’s"))
      name += QStringLiteral("'s");
    const QString request = replaced(before[0], name);
    bool corrects = false;
    // Words within a speaker's part don't count. "Speaker" is on the correcting list, and "the
    // same for Speaker 2" would otherwise undo the first change.
    for (int at = 0; at < words_.size(); ++at)
      corrects |= correcting.contains(words_[at].key) && std::ranges::none_of(named, [&](const Part& part) {
                    return at >= part.begin && at < part.end;
                  });
    if (!corrects) return request;
    // "Make Bob louder" and "no, Ann" give "make Bob quieter, then make Ann louder". Other changes
    // go through the history.
    return isOfLevel() ? opposite(last_.text) + QStringLiteral(", then ") + request : instead(request);
  }

  /// "Do the same for the others"
  std::optional<QString> withAllOthers() const {
    static const QSet<QString> small = wordSet(
                                   "ok okay now and then please can could you do that this the same thing it "
                                   "for to with also too as well "
                                   "all of them speaker speakers people voices guests persons thanks"),
                               others = wordSet("other others rest else everyone everybody");
    const QList<Part> before = speakersIn(before_);
    if (before.size() != 1 || !has(others) || !isOnly(small + others, {})) return std::nullopt;
    QStringList requests;
    for (const QString& speaker : speakers_) {
      // Each name is read like a request, which gives it the same kind of value as the speaker
      // found in the last one. The comparison then works for numbered and named speakers alike.
      const QList<Part> other = speakersIn(wordsOf(speaker));
      if (other.isEmpty() || other[0].value == before[0].value) continue;
      // With Bob, Ann and Tim, "mute Bob" grows to "mute Ann, then mute Tim". Bob is left out, as
      // his part is done.
      requests << replaced(before[0], isPossessive(before[0]) ? speaker + QStringLiteral("'s") : speaker);
    }
    if (requests.isEmpty()) return std::nullopt;
    return requests.join(QStringLiteral(", then "));
  }

  /// "Wrong one, I wanted the first"
  std::optional<QString> withOtherPlace() const {
    static const QSet<QString> small = wordSet(
        "no not wrong one i we wanted want meant mean the that was it sorry oops wait actually rather "
        "instead "
        "of them but should have been is please word sentence pause");
    static const QSet<QString> correcting = wordSet("no not wrong wanted meant sorry oops instead rather");
    const auto ordinalsIn = [](const Words& words) {
      QList<Part> found;
      for (int at = 0; at < words.size(); ++at)
        if (const auto ordinal = ordinalAt(words, at)) found.append({at, at + 1, ordinal->value});
      return found;
    };
    const QList<Part> before = ordinalsIn(before_), named = ordinalsIn(words_);
    // A single ordinal shows which word to swap. Without a correcting word, "the first" may just
    // as well be an addition, and without edits there is nothing to put right.
    if (before.size() != 1 || last_.edits == 0 || !has(correcting)) return std::nullopt;
    const auto other =
        std::ranges::find_if(named, [&](const Part& part) { return part.value != before[0].value; });
    if (other == named.end()) return std::nullopt;
    // Words that the last request had in quotes may be repeated here, though they are on no list
    // of small words.
    QList<Part> known = named;
    for (int at = 0; at < words_.size(); ++at)  // '... the first "thanks"'
      if (std::ranges::any_of(before_, [&](const Word& word) {
            return word.kind == Word::Kind::Quoted && plainText(word.text) == plainText(words_[at].text);
          }))
        known.append({at, at + 1});
    if (!isOnly(small, known)) return std::nullopt;
    return instead(replaced(before[0], textAt(request_, words_, *other)));
  }

  struct Amount : Part {
    enum Kind { Decibels, Percent, Duration, Number } kind;
  };
  // The last amount in the words wins, which suits "not 5 dB, 3 dB".
  static std::optional<Amount> amountIn(const Words& words) {
    std::optional<Amount> last;
    for (int at = 0; at < words.size(); ++at) {
      // Moves on to the end of what it took, so that the number within "3 dB" isn't read again by
      // itself. The result stops the chain of || below.
      const auto take = [&](const std::optional<Quantity>& quantity, Amount::Kind kind) {
        if (quantity) last = {{at, at + quantity->length, quantity->value}, kind};
        if (quantity) at += quantity->length - 1;
        return quantity.has_value();
      };
      if (words[at].is("a") || words[at].is("an")) continue;
      // The number in "Speaker 2" belongs to the name and is no amount.
      if (at > 0 && words[at - 1].is("speaker")) continue;
      // Amounts with a unit are tried first. A bare number comes last, or it would swallow the "3"
      // of "3 dB" and lose the unit.
      take(decibelsAt(words, at), Amount::Decibels) || take(percentAt(words, at), Amount::Percent) ||
          take(durationAt(words, at), Amount::Duration) || take(numberAt(words, at), Amount::Number);
    }
    return last;
  }
  /// "Still too long, make them 0.3"
  std::optional<QString> withOtherAmount() const {
    static const QSet<QString> small = wordSet(
        "no not still too long short loud quiet much little make them it that this to by of only just rather "
        "better more like let's say set at maybe try than enough instead please sorry i meant mean actually "
        "wait make be should do a bit even seconds second pauses gaps use go with take or so percent db "
        "another needs need that's is give he she him her");
    const auto amount = amountIn(words_);
    if (!amount || words_.size() < 2) return std::nullopt;
    QList<Part> known = speakersIn(words_);  // "Bob needs another 2 dB"
    const QList<Part> spoken = speakersIn(before_);
    // A speaker may be named again, but only the one from before. Anybody else makes it a new
    // request.
    if (std::ranges::any_of(
            known, [&](const Part& part) { return spoken.size() != 1 || part.value != spoken[0].value; }))
      return std::nullopt;
    if (!isOnly(small, known << *amount)) return std::nullopt;
    const bool isMore = has({QStringLiteral("more"), QStringLiteral("another")});
    // "Half" is a share of the earlier amount, which withOtherMeasure() works out.
    if (isHalf(*amount)) return std::nullopt;
    QString text = textAt(request_, words_, *amount);
    const auto before = amountIn(before_);
    // A bare number takes its unit from the last request, and pauses are in seconds even if no
    // length was given: "make them 0.3" becomes "0.3 seconds".
    const bool isOfTime = before && before->kind == Amount::Duration;
    const bool isOfPauses = hasPauses();
    if (amount->kind == Amount::Number && (isOfTime || isOfPauses)) text += QStringLiteral(" seconds");
    if (amount->kind == Amount::Number && before && before->kind == Amount::Decibels)
      text += QStringLiteral(" dB");
    if (amount->kind == Amount::Number && before && before->kind == Amount::Percent) text += u'%';
    // The level has already moved, so just the difference is asked for. "Make Bob louder by 5 dB"
    // and "make it 3 dB" come to 3 - 5 = -2, which gives "make Bob quieter by 2 dB". "Another 2
    // dB" is a difference already and is taken whole.
    if (isOfLevel() && (amount->kind == Amount::Decibels || amount->kind == Amount::Number)) {
      // Assumed to have been applied where the last request named no amount, so "only 2 dB" after
      // "make Bob louder" goes back by 1 dB.
      constexpr double kUsualStep = 3;  // dB
      const double known = before ? before->value : kUsualStep;
      const double more = isMore ? amount->value : amount->value - known;
      const QString step = QString::number(std::abs(more)) + QStringLiteral(" dB");
      const QString request = before ? replaced(*before, step) : last_.text + QStringLiteral(" by ") + step;
      return more < 0 ? opposite(request) : request;
    }
    // Outside of levels the amount replaces the old one, and "2 seconds more" isn't a new total.
    if (isMore) return std::nullopt;
    if (before) return instead(replaced(*before, text));
    // Pauses are brought to a length, other things changed by an amount: "shorten the pauses" gets
    // " to 0.3 seconds" at its end.
    return instead(last_.text + (isOfPauses ? QStringLiteral(" to ") : QStringLiteral(" by ")) + text);
  }
  bool hasPauses() const {
    static const QSet<QString> pauses = wordSet("pause pauses gap gaps silence silences breaks");
    return std::ranges::any_of(before_, [&](const Word& word) { return pauses.contains(word.key); });
  }
  bool isHalf(const Amount& amount) const { return words_[amount.begin].is("half") && amount.value == 0.5; }

  /// "Too much, half of it", "a bit less", "even more", "still too quiet"
  std::optional<QString> withOtherMeasure() const {
    static const QSet<QString>
        rising = wordSet("louder up raise boost increase"),
        small = wordSet(
            "that's that this is it was too a bit little touch of the still now even not "
            "so quite please do make only just and once by step some enough ok okay yes "
            "way far go no half less much more again further louder quieter quiet loud "
            "softer higher lower up down soft shorter longer long short them they're "
            "they are pauses gaps him her he she he's she's sounds seems rather be");
    if (!isOnly(small, {})) return std::nullopt;
    if (isOfLevel()) {
      // The same word means more or less depending on the direction taken before: "louder" goes on
      // after a raise and goes back after a lowering.
      const bool wasRaised =
          std::ranges::any_of(before_, [&](const Word& word) { return rising.contains(word.key); });
      // The plain words are complaints and ask for the reverse: "still too quiet" wants it up,
      // "too loud" wants it down.
      const bool wantsUp = has(wordSet("louder higher up quiet soft")),
                 wantsDown = has(wordSet("quieter softer lower down loud"));
      const bool wantsLess = has(wordSet("half less much")) || (wasRaised ? wantsDown : wantsUp);
      const bool wantsMore = has(wordSet("more again further enough")) || (wasRaised ? wantsUp : wantsDown);
      // Less is checked first and wins if both are heard. For more, the last request is simply
      // made again.
      if (!wantsLess) return wantsMore ? std::optional(last_.text) : std::nullopt;
      const auto before = amountIn(before_);
      constexpr double kUsualHalf = 1.5;  // dB
      // "Make Bob louder by 4 dB" and "half of it" give "make Bob quieter by 2 dB". Without an
      // amount it goes back 1.5 dB, half of the step that withOtherAmount() assumes.
      const QString half = QStringLiteral("%1 dB").arg(before ? before->value / 2 : kUsualHalf);
      return opposite(before ? replaced(*before, half) : last_.text + QStringLiteral(" by ") + half);
    }
    if (!hasPauses() || last_.edits == 0) return std::nullopt;
    // Here too the plain words are complaints: "still too long" wants shorter pauses, "too short"
    // longer ones. If both or neither are heard, it stays unread.
    const bool isShorter = has(wordSet("shorter long more again enough further")),
               isLonger = has(wordSet("longer short much less"));
    if (isShorter == isLonger) return std::nullopt;
    const auto before = amountIn(before_);
    // Only an amount behind "to" is the length that the pauses got. Another one, as in "pauses
    // over 2 seconds", picks the pauses and must stay.
    const bool hasTarget = before && before->begin > 0 && before_[before->begin - 1].is("to");
    constexpr double kUsualPause = 500;  // ms
    // Halves or doubles the length in milliseconds: "to 0.5 seconds" is 500, and "still too long"
    // makes it 250, written as "0.25 seconds". The last request starts from the original pauses
    // again, so it is undone first.
    const double length = (hasTarget ? before->value : kUsualPause) * (isShorter ? 0.5 : 2);
    const QString text = QStringLiteral("%1 seconds").arg(length / 1000);
    return instead(hasTarget ? replaced(*before, text) : last_.text + QStringLiteral(" to ") + text);
  }

  /// "No, Tim", "Faro, not Porto": another name or text for what the last request ended in
  std::optional<QString> withOtherEnd() const {
    static const QSet<QString> small = wordSet(
        "no not sorry i meant mean its it's his her the name is to instead actually rather should be "
        "wait oops wrong spelled please call him them called");
    // Searches from the back, so that in a request with several such words the last one marks
    // where the end begins.
    int to = int(before_.size()) - 1;
    while (to > 0 && !before_[to].is("to") && !before_[to].is("with") && !before_[to].is("called")) --to;
    if (to <= 0 || to + 1 >= before_.size()) return std::nullopt;
    const Part end = {to + 1, int(before_.size())};
    const QString old = plainText(textAt(last_.text, before_, end));
    Part other;  // The words that aren't small, in one piece, but for the old ones.
    for (int at = 0; at < words_.size(); ++at) {
      const bool isQuoted = words_[at].kind == Word::Kind::Quoted;
      if (words_[at].kind == Word::Kind::Break || (!isQuoted && small.contains(words_[at].key))) continue;
      // The old end may be repeated, as "Porto" is in "Faro, not Porto", and mustn't be taken for
      // the new one.
      if (plainText(words_[at].text) == old) continue;
      // An end of 0 means that nothing was found yet. A word that doesn't directly follow the ones
      // before makes two pieces, and then it is unclear which is meant.
      if (other.end > 0 && other.end != at) return std::nullopt;
      if (other.end == 0) other.begin = at;
      other.end = at + 1;
    }
    constexpr int kLongestEnd = 3;
    const bool isCorrecting = has(wordSet("no not sorry meant mean instead actually rather wait oops wrong"));
    if (!isCorrecting || other.end == 0 || other.end - other.begin > kLongestEnd) return std::nullopt;
    const QString text = textAt(request_, words_, other);
    // Without quotes, a lower-case start speaks against a name, so ordinary words aren't put in by
    // mistake.
    const bool isName = words_[other.begin].kind == Word::Kind::Quoted || !text[0].isLower();
    if (!isName) return std::nullopt;  // "Sorry, wrong window"
    // Such a renaming isn't in the history, and the speaker already has the wrong name. So "rename
    // Bob to Tom" and "no, Tim" give "rename Tom to Tim".
    const bool isOfSpeaker = before_[0].is("rename") || before_[0].is("call");
    if (isOfSpeaker && last_.edits == 0)
      return QStringLiteral("rename %1 to %2").arg(textAt(last_.text, before_, end), text);
    return instead(replaced(end, text));
  }

  /// "And the last 5 seconds", "also the swear words"
  std::optional<QString> withMore() const {
    static const QSet<QString> joints = wordSet("and also plus"), closings = wordSet("too also please"),
                               verbs = wordSet("delete remove cut drop shorten tighten mute find keep"),
                               asking =
                                   wordSet("why how what when where who which is are did do does can could");
    int begin = 0, end = int(words_.size());
    bool isJoined = false;
    // Strips the joining words off both ends and notes on the way whether one was there. "Please"
    // is stripped too but joins nothing: "the ad, please" isn't read as an addition.
    const auto isIdle = [&](int at, const QSet<QString>& idle) {
      isJoined |= idle.contains(words_[at].key) && !words_[at].is("please");
      return idle.contains(words_[at].key) || words_[at].kind == Word::Kind::Break;
    };
    while (begin < end && isIdle(begin, joints)) ++begin;
    while (end > begin && isIdle(end - 1, closings)) --end;
    constexpr int kLongestObject = 6;
    static const QSet<QString> chatting =
        wordSet("thanks thank ok okay yes no hello bye great cool nice good sorry now then");
    // What remains has to look like a short object. "And thanks" or "and why is it so quiet" also
    // start with a joint but ask for no further edit.
    const bool isMore = isJoined && begin < end && !chatting.contains(words_[begin].key) && end > begin &&
                        end - begin <= kLongestObject && !asking.contains(words_[begin].key);
    const auto verb =
        std::ranges::find_if(before_, [&](const Word& word) { return verbs.contains(word.key); });
    // The verb has to be among the first four words, where a request names its deed. Further back
    // it may belong to something else.
    if (!isMore || verb == before_.end() || verb - before_.begin() > 3) return std::nullopt;
    // Only the verb is carried over: "cut the first sentence" and "and the last 5 seconds" give
    // "cut the last 5 seconds". The first change stays as it is.
    return verb->text + u' ' + textAt(request_, words_, {begin, end});
  }

  /// "Put the sentence back", "turn it off again"
  bool wantsBack() const {
    static const QSet<QString> verbs = wordSet("put bring get want give restore have switch turn"),
                               back = wordSet("back restore");
    // "No, keep it" takes the change back, but only in a few words, since a longer sentence with
    // "keep" is likely to be a request of its own.
    const bool isKept = has(wordSet("keep")) && has(wordSet("no actually wait")) && words_.size() <= 5;
    const bool isOffAgain = has({QStringLiteral("off")}) && has({QStringLiteral("again")});
    // "Off" needs "again" beside it: "turn it off" alone is an order and no wish to go back.
    return isKept || (has(verbs) && (has(back) || isOffAgain) && words_.size() <= kLongest);
  }

  /// "I liked it better before", "go back to how it was"
  bool likedItBefore() const {
    static const QSet<QString>
        liking = wordSet("liked better preferred prefer nicer like"),
        before = wordSet("before previously earlier was old previous"),
        small = wordSet(
            "i we it that this the how way as sounded much more hmm well no actually think to one "
            "version sorry oh thought a bit lot so far honestly first");
    return has(liking) && has(before) && isOnly(liking + before + small, {});
  }

  static constexpr qsizetype kLongest = 12;  ///< in words
  // The references keep nothing alive, so an object must not outlast the arguments it was made
  // from. Both functions below use theirs up within one expression.
  const QString& request_;
  const Words words_;
  const LastRequest& last_;
  const Words before_;
  const QStringList& speakers_;
};

}  // namespace

std::optional<QString> followUp(const QString& request, const LastRequest& last,
                                const QStringList& speakers) {
  return FollowUp(request, last, speakers).read();
}

std::optional<QString> levelTakenBack(const LastRequest& last) {
  // The request and the speakers may be empty here, because this way looks at the last request
  // alone.
  return FollowUp({}, last, {}).levelTakenBack();
}

// Recognizes two questions: whether it worked, and what was done. Each word must be on the list
// for its question, so "What did you hear Bob say?" isn't one of them.
bool asksWhatWasDone(const QString& request) {
  static const QSet<QString> small = wordSet(
      "what exactly did you just now do change edit delete cut remove "
      "shorten have done changed was that there so tell me");
  static const QSet<QString> success = wordSet(
      "did it that this work worked is was done are you finished ready and now so ok okay has have been "
      "already everything all go well fine successful");
  const Words words = wordsOf(request);
  const auto is = [&](const char* key) {
    return std::ranges::any_of(words, [&](const Word& word) { return word.is(key); });
  };
  const auto isAll = [&](const QSet<QString>& keys) {
    return std::ranges::all_of(
        words, [&](const Word& word) { return word.kind == Word::Kind::Break || keys.contains(word.key); });
  };
  const bool isOutcome = is("work") || is("worked") || is("done") || is("finished") || is("successful");
  // The question mark tells "Is it done?" from a statement like "it is done". With at most two
  // words, as in "all done?", it isn't counted.
  if (isOutcome && words.size() > 2 && request.trimmed().endsWith(u'?') && isAll(success)) return true;
  // This one is clear from its words and needs no question mark: "tell me what you have changed"
  // counts too.
  return is("what") && is("you") && (is("did") || is("have")) && isAll(small);
}
