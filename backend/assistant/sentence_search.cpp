#include "backend/assistant/sentence_search.h"

#include <QRegularExpression>
#include <QSet>
#include <algorithm>

#include "backend/assistant/language/hints.h"

namespace {

/// Whoever describes more than that isn't searched for all of it.
constexpr qsizetype kMostWords = 30;
/// What a passage is called by what it is, and how that sounds. Intro and outro are told by their place.
constexpr struct {
  const char* names;
  const char* said;
} kKinds[] = {
    {"phone number|telephone number|mobile number|cell number|number",
     R"((?:\b(?:oh|zero|one|two|three|four|five|six|seven|eight|nine|double|triple)\b\W*|\d[ -]*){5,})"},
    {"email address|mail address", R"(@|\bat\b.*\bdot\b)"},
    {"web address|website|url|link", R"(\bdot [a-z]|[a-z]\.[a-z]|\bwww\b)"},
    {"address|home address", R"(\b(?:street|road|lane|avenue|live at)\b)"},
    {"price|prices", R"([$£€]|\b(?:euros?|dollars?|pounds?|francs?|bucks|quid|cents|pence)\b)"},
    {"intro|outro", ""}};

}  // namespace

bool isIdle(const QString& word) {
  static const QStringList words =
      QStringLiteral(
          "a an the this that these those it its it's he she they him her them his their we us our i me my "
          "you your one ones is are was were be been has have had having do does did can will would should "
          "to of in on at by for from with about and or but not no so very much many more most really just "
          "only also too where when what who which how while as if then than there here all any some part "
          "bit thing section segment passage moment sentence line word words mention mentions mentioning "
          "mentioned talk talks talking talked tell tells telling told say says saying said explain "
          "explains speak speaks describes describe story whole first second third last")
          .split(u' ');
  static const QSet<QString> idle(words.begin(), words.end());
  return idle.contains(word);
}

QStringList spokenWords(const QString& text) { return plainText(text).split(u' ', Qt::SkipEmptyParts); }

QString asSaid(const QString& text, const QStringList& spoken) {
  QSet<QString> said;
  for (const QString& sentence : spoken)
    for (const QString& word : spokenWords(sentence)) said << word;
  QStringList right;
  const QStringList words = spokenWords(text);
  for (const QString& word : words.first(std::min(kMostWords, words.size()))) {
    QStringList alike;
    for (const QString& other : std::as_const(said))
      if (other == word || (!said.contains(word) && isMisspelled(word, other))) alike << other;
    if (alike.size() != 1) return {};
    right << alike;
  }
  return right.join(u' ');
}

bool isKindOfPassage(const QString& name) {
  return std::ranges::any_of(
      kKinds, [&](const auto& kind) { return QString::fromLatin1(kind.names).split(u'|').contains(name); });
}

QRegularExpression soundOfKind(const QString& name) {
  for (const auto& [names, said] : kKinds)
    if (QString::fromLatin1(names).split(u'|').contains(name))
      return QRegularExpression(QString::fromUtf8(said), QRegularExpression::CaseInsensitiveOption);
  return {};
}
