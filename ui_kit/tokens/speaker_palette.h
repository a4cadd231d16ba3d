#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QObject>
#include <array>

struct SpeakerHueTokens {
  QRgb stroke, fill, text;
};

/// One of the eight hues by which people are told apart.
struct SpeakerHue {
  QRgb identity;
  SpeakerHueTokens dark, light;
};

/// Folds any colour onto one of the eight speaker hues.
class SpeakerPalette : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  static const std::array<SpeakerHue, 8> hues;

  /// The hue that holds this very colour, else the one whose identity colour is nearest.
  Q_INVOKABLE static int indexForColor(const QColor& color);
  Q_INVOKABLE static QColor canonicalIdentityColor(const QColor& color);
  static const SpeakerHue& hueForIdentityColor(const QColor& color) { return hues[indexForColor(color)]; }
  /// The colour of the initials on an avatar that is filled with the identity colour.
  Q_INVOKABLE static QColor avatarTextForIdentityColor(bool dark, const QColor& color);
  /// The colour of a name: the speaker's own, but darker where it couldn't be read on a light background.
  Q_INVOKABLE static QColor nameOn(const QColor& background, const QColor& color);
};
