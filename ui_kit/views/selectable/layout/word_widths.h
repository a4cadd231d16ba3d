#pragma once

#include <QFont>
#include <QFontMetricsF>
#include <QString>
#include <QStringView>
#include <QVarLengthArray>
#include <memory>
#include <unordered_map>

/// How wide words are in one font. A transcript of 100,000 words holds some 5,000 different ones; each is
/// shaped once. Blanks end shaping and kerning, so the width of a line is the sum of its words.
class WordWidths {
 public:
  /// A stretch of a word inside which no line breaks: "twenty-" and "five".
  struct Part {
    int length;
    float width;
    float overhang;  // ink of the last letter beyond its width; it counts at the end of a line
  };
  using Parts = QVarLengthArray<Part, 1>;

  explicit WordWidths(const QFont& font);
  /// Those of the font that was asked for last stay: the next text has mostly the same words.
  static std::shared_ptr<WordWidths> shared(const QFont& font);

  const QFont& font() const { return font_; }
  float blank() const { return blank_; }

  /// The parts of a word without blanks. The reference holds as long as this object.
  const Parts& of(QStringView word);

 private:
  Part measure(const QString& text) const;

  struct Hash {
    using is_transparent = void;
    size_t operator()(QStringView word) const { return qHash(word); }
  };

  QFont font_;
  QFontMetricsF metrics_;
  float blank_;
  std::unordered_map<QString, Parts, Hash, std::equal_to<>> parts_;
};
