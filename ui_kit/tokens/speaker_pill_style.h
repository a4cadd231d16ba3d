#pragma once

#include "ui_kit/tokens/app_colors_ext.h"
#include "ui_kit/tokens/speaker_palette.h"

/// The colours of one speaker pill on the timeline.
struct SpeakerPillStyle {
  QColor fill, border;
  double borderWidth = 1;
  QColor text;

  static SpeakerPillStyle assigned(bool dark, const QColor& identity) {
    const SpeakerHue& hue = SpeakerPalette::hueForIdentityColor(identity);
    const SpeakerHueTokens& tokens = dark ? hue.dark : hue.light;
    const QColor fill = QColor::fromRgba(tokens.fill);
    return {fill, QColor::fromRgba(tokens.stroke), 1,
            SpeakerPalette::nameOn(fill, QColor::fromRgba(tokens.text))};
  }
  /// For a speaker whom nobody has named yet.
  static SpeakerPillStyle unassigned(const AppColorsExt& roles) {
    return {roles.dark ? roles.bg1 : roles.bg2, roles.borderDefault, 1, roles.textSecondary};
  }
  bool operator==(const SpeakerPillStyle&) const = default;
};
