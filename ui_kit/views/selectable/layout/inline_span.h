#pragma once

#include <QtGlobal>

/// Room inside the text for what is no text. It stands on one U+FFFC character.
struct InlineSpan {
  enum Kind : quint8 {
    Pause,   ///< The length of a pause.
    Note,    ///< Marks where music begins.
    Marker,  ///< What the view shows beside a word, or in place of a pause.
    Field,   ///< The words are being corrected there.
  };

  int offset = 0;
  float width = 0;
  int word = 0;  ///< The word to which it belongs.
  Kind kind = Pause;

  bool operator==(const InlineSpan&) const = default;
};
