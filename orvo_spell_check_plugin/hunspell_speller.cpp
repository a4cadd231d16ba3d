/*
 * Checks spelling through Hunspell on platforms other than Windows. The factory turns a language
 * tag into the paths of two dictionary files and gives a speller only when both exist and Qt can
 * convert to and from their encoding. The speller cuts a UTF-16 text into words with a regular
 * expression and asks Hunspell about them in the dictionary's own encoding. Added words go into
 * the running Hunspell object and into a file in the home directory, which the constructor reads
 * back the next time.
 */
#ifndef _WIN32

#include <QDir>
#include <QFile>
#include <QLocale>
#include <QRegularExpression>
#include <QStandardPaths>
#include <QStringConverter>
#include <hunspell/hunspell.hxx>

#include "orvo_spell_check_plugin/speller.h"

std::u16string toUtf16(const std::string& text) { return QString::fromStdString(text).toStdU16String(); }
std::string toUtf8(const std::u16string& text) { return QString::fromStdU16String(text).toStdString(); }

namespace {

/// Letters with the marks on them, and apostrophes between letters.
const QRegularExpression wordPattern(QStringLiteral("[\\p{L}\\p{M}\\p{N}_]+(?:['’][\\p{L}\\p{M}\\p{N}_]+)*"),
                                     QRegularExpression::UseUnicodePropertiesOption);
// Digits and underscores belong to wordPattern so that "2nd" is found whole and can then be
// skipped by this one. Without them there, "nd" would be checked alone and marked.
const QRegularExpression notAWord(QStringLiteral("[\\p{N}_]"),
                                  QRegularExpression::UseUnicodePropertiesOption);

class HunspellSpeller : public Speller {
 public:
  HunspellSpeller(const QString& affixes, const QString& words, const QString& ownWords)
      : hunspell_(QFile::encodeName(affixes), QFile::encodeName(words)),
        encode_(hunspell_.get_dic_encoding()),
        decode_(hunspell_.get_dic_encoding()),
        ownWords_(ownWords) {
    // When the file can't be opened, for instance because no word was ever added, the speller
    // works with the dictionary alone.
    QFile file(ownWords);
    if (!file.open(QIODevice::ReadOnly)) return;
    for (const auto& word : QString::fromUtf8(file.readAll()).split(QLatin1Char('\n'), Qt::SkipEmptyParts))
      hunspell_.add(toDictionary(word));
  }

  // The converters are invalid when Qt doesn't know the encoding that the dictionary names, so
  // create() asks this before it hands the speller out.
  bool isReadable() const { return encode_.isValid() && decode_.isValid(); }

  std::vector<SpellingError> check(const std::u16string& text) override {
    std::vector<SpellingError> errors;
    auto words = wordPattern.globalMatch(QString::fromStdU16String(text));
    while (words.hasNext()) {
      const auto word = words.next();
      if (word.captured().contains(notAWord) || hunspell_.spell(toDictionary(word.captured()))) continue;
      // Captured places already count UTF-16 units: in "😀 teh" the emoji takes two and the space
      // one, so the start is 3.
      errors.push_back({.start = uint32_t(word.capturedStart()), .length = uint32_t(word.capturedLength())});
    }
    return errors;
  }

  std::vector<std::u16string> suggest(const std::u16string& word) override {
    std::vector<std::u16string> suggestions;
    for (const auto& suggestion : hunspell_.suggest(toDictionary(QString::fromStdU16String(word)))) {
      const QString text = decode_(QByteArray::fromStdString(suggestion));
      suggestions.push_back(text.toStdU16String());
    }
    return suggestions;
  }

  void add(const std::u16string& word) override {
    // Line breaks inside the word become spaces, since the file holds one word per line.
    const auto text = QString::fromStdU16String(word).simplified();
    if (text.isEmpty()) return;
    hunspell_.add(toDictionary(text));
    QFile file(ownWords_);
    if (file.open(QIODevice::Append)) file.write(text.toUtf8() + '\n');
  }

  void ignore(const std::u16string& word) override {
    hunspell_.add(toDictionary(QString::fromStdU16String(word)));
  }

 private:
  // Turns ’ into ' before encoding, so "Don’t" is looked up as "Don't". Checking, suggesting,
  // adding and ignoring all pass through here and so agree on the form of a word.
  std::string toDictionary(QString word) {
    const QByteArray bytes = encode_(word.replace(QChar(u'’'), QLatin1Char('\'')));
    return bytes.toStdString();
  }

  // Must stay above the two converters: members are made in this order, and theirs needs the
  // encoding name from here.
  Hunspell hunspell_;
  QStringEncoder encode_;
  QStringDecoder decode_;
  QString ownWords_;
};

class HunspellFactory : public SpellerFactory {
 public:
  std::unique_ptr<Speller> create(const std::u16string& languageTag) override {
    // The tag becomes part of a file name, so "../../etc/passwd" is turned away here, for its dots
    // and slashes, before a path is built.
    static const QRegularExpression tagPattern(QStringLiteral("^[A-Za-z0-9-]{2,35}$"));
    auto name = QString::fromStdU16String(languageTag);
    if (!tagPattern.match(name).hasMatch()) return nullptr;
    name.replace(QLatin1Char('-'), QLatin1Char('_'));
    const auto file = [&name](const char* ending) {
      return QStandardPaths::locate(QStandardPaths::GenericDataLocation,
                                    QStringLiteral("hunspell/") + name + QLatin1String(ending));
    };
    // For "en-US" these are hunspell/en_US.aff and hunspell/en_US.dic; locate() gives an empty
    // path for a file it doesn't find.
    const auto affixes = file(".aff"), words = file(".dic");
    if (affixes.isEmpty() || words.isEmpty()) return nullptr;
    // The list of own words that other programs with this speller keep too.
    auto speller = std::make_unique<HunspellSpeller>(
        affixes, words, QDir::home().filePath(QStringLiteral(".hunspell_") + name));
    if (!speller->isReadable()) return nullptr;
    return speller;
  }

  std::u16string defaultLanguage() override {
    // Qt writes "de_DE" where callers use "de-DE"; create() turns the hyphen back for the file
    // names.
    const auto name = QLocale::system().name();
    if (name.size() < 4) return u"en-US";  // "C"
    return QString(name).replace(QLatin1Char('_'), QLatin1Char('-')).toStdU16String();
  }
};

}  // namespace

std::unique_ptr<SpellerFactory> systemSpellerFactory() { return std::make_unique<HunspellFactory>(); }

#endif
