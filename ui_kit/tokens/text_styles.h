#pragma once

#include <QtQml/qqmlregistration.h>

#include <QFont>
#include <QObject>
#include <QQmlEngine>
#include <QStringList>

/// Font, exact line height and the distance by which a line's glyphs move down inside that height.
struct TextStyle {
  Q_GADGET
  QML_VALUE_TYPE(textStyle)
  Q_PROPERTY(QFont font MEMBER font)
  Q_PROPERTY(double lineHeight MEMBER lineHeight)
  Q_PROPERTY(double glyphShift MEMBER glyphShift)

 public:
  QFont font;
  double lineHeight = 0;
  double glyphShift = 0;

  bool operator==(const TextStyle&) const = default;
};

// clang-format off
#define ORVO_TEXT_STYLES(X) \
  X(headerXL,       24, Medium,   1.25) \
  X(headerL,        20, Medium,   1.3) \
  X(headerM,        18, Medium,   1.35) \
  X(headerS,        16, Medium,   1.4) \
  X(bodyRegularM,   14, Normal,   1.4) \
  X(bodyRegularS,   12, Normal,   1.35) \
  X(bodyRegularXS,  10, Normal,   1.3) \
  X(bodyMediumM,    14, Medium,   1.4) \
  X(bodyMediumS,    12, Medium,   1.35) \
  X(bodyMediumXS,   10, Medium,   1.3) \
  X(bodySemiBoldM,  14, DemiBold, 1.4) \
  X(bodySemiBoldS,  12, DemiBold, 1.35) \
  X(bodySemiBoldXS, 10, DemiBold, 1.3) \
  X(transcriptL,    18, Normal,   1.85) \
  X(transcriptM,    16, Normal,   1.8)
// clang-format on

/// The text styles of the design system. They hold no colour.
class TextStyles : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
#define X(name, size, weight, height) Q_PROPERTY(TextStyle name MEMBER name CONSTANT)
  ORVO_TEXT_STYLES(X)
#undef X

 public:
  static TextStyles& instance();
  static TextStyles* create(QQmlEngine*, QJSEngine*);

  /// The width of the widest of these texts, each on one line.
  Q_INVOKABLE static double widest(const TextStyle& style, const QStringList& texts);

#define X(name, size, weight, height) TextStyle name;
  ORVO_TEXT_STYLES(X)
#undef X

 private:
  TextStyles();
};
